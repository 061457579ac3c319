/*
 * Runs a list of states one at a time. OnCreate makes the context known to its states, OnFrame
 * updates the current one, and a state that is done goes through FinishCurrentState, which ends it
 * and looks up the next one by id. An empty or unknown id leaves no current state; OnFrame then
 * does nothing until SetCurrentState finds one.
 */
#include "flow/state_machine.h"

#include "core/time/pause_manager.h"

namespace Plumo {

using namespace engine;

REGISTER_TYPE(CustomState)
REGISTER_TYPE(CustomContext)

void CustomState::Describe(Type<CustomState>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_CurrentState", &CustomState::m_StateId);
    type.Field("m_NextState", &CustomState::m_NextState);
}

void CustomState::SetDone(bool isDone) {
    m_IsDone = isDone;
    if (isDone && m_CurrentContext) m_CurrentContext->FinishCurrentState();
}

void CustomContext::Describe(Type<CustomContext>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_States", &CustomContext::m_States);
}

void CustomContext::OnCreate() {
    for (const Ref<CustomState>& state : m_States)
        if (state) state->SetCurrentContext(this);
}

void CustomContext::OnFrame() {
    if (PauseManager::Instance().IsPaused()) return;
    if (!m_CurrentState) return;
    m_CurrentState->UpdateState();
    // UpdateState may have ended the state through SetDone; m_CurrentState is then already the
    // next one or null, so it is tested again.
    if (m_CurrentState && m_CurrentState->IsDone()) FinishCurrentState();
}

void CustomContext::FinishCurrentState() {
    const Ref<CustomState> ended = m_CurrentState;
    if (!ended) return;
    ended->OnEnd();
    NotifyObservers(ended.Get());
    m_CurrentState = ended ? GetState(ended->GetNextStateId()) : nullptr;
    if (!m_CurrentState) return;
    // OnBegin may call SetDone(true) and so move m_CurrentState on; this Ref keeps the state that
    // is to be announced.
    const Ref<CustomState> next = m_CurrentState;
    next->OnBegin();
    if (next) NotifyObservers(next.Get());
}

void CustomContext::SetCurrentState(std::string_view id) {
    if (m_CurrentState) m_CurrentState->OnEnd();
    m_CurrentState = GetState(id);
    if (m_CurrentState) m_CurrentState->OnBegin();
}

CustomState* CustomContext::GetState(std::string_view id) const {
    if (id.empty()) return nullptr;
    for (const Ref<CustomState>& state : m_States)
        if (state && state->StateId() == id) return state.Get();
    return nullptr;
}

} // namespace Plumo
