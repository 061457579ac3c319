#include "core/time/pause_manager.h"

#include "engine/objects/runtime.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(PausableBehaviour)

engine::Event<> PauseManager::Paused;
engine::Event<> PauseManager::Resumed;

static void ForgetHandlers() {
    PauseManager::Paused.Clear();
    PauseManager::Resumed.Clear();
}
RESET_HOOK(ForgetHandlers)

PausableComponent::PausableComponent(engine::Object* owner, std::string identifier)
    : m_PausableObj(dynamic_cast<IPausable*>(owner))
    , m_identifier(std::move(identifier)) {
    if (!m_PausableObj)
        throw engine::ArgumentError("The owner of a PausableComponent must implement IPausable");
    PauseManager::Instance().RegisterListener(this);
}

void PausableComponent::Unregister() {
    if (!PauseManager::IsInstanceNull()) PauseManager::Instance().UnregisterListener(this);
    m_PausableObj = nullptr;
}

void PausableComponent::PauseBegin() {
    if (m_PausableObj) m_PausableObj->OnPause();
    m_isPaused = true;
}

void PausableComponent::PauseEnd() {
    if (m_PausableObj) m_PausableObj->OnResume();
    m_isPaused = false;
}

void PauseManager::Pause() {
    if (m_IsPaused) return;
    Paused();
    m_IsPaused = true;
    for (size_t i = 0; i < m_Listeners.size(); ++i)
        if (auto* listener = m_Listeners[i].Get()) listener->PauseBegin();
}

void PauseManager::Resume() {
    if (!m_IsPaused) return;
    for (size_t i = 0; i < m_Listeners.size(); ++i)
        if (auto* listener = m_Listeners[i].Get()) listener->PauseEnd();
    m_IsPaused = false;
    Resumed();
}

void PauseManager::RegisterListener(PausableComponent* pausable) { m_Listeners.push_back(pausable); }

void PauseManager::UnregisterListener(PausableComponent* pausable) {
    const auto found = std::find(m_Listeners.begin(), m_Listeners.end(), pausable);
    if (found != m_Listeners.end()) m_Listeners.erase(found);
}

void PauseManager::Clear() {
    Singleton::Clear();
    m_Listeners.clear();
}

void PausableBehaviour::OnEnable() {
    PauseManager::Paused.Add(this, &PausableBehaviour::OnPaused);
    PauseManager::Resumed.Add(this, &PausableBehaviour::OnResumed);
}

void PausableBehaviour::OnDisable() {
    PauseManager::Paused.Remove(this, &PausableBehaviour::OnPaused);
    PauseManager::Resumed.Remove(this, &PausableBehaviour::OnResumed);
}

bool WaitIfPaused::Step() { return !PauseManager::IsInstanceNull() && PauseManager::Instance().IsPaused(); }

} // namespace Plumo
