/*
 * Carries a screen from loading to unloading. OpenView, GainFocus, CloseView and LoseFocus share
 * one pattern: keep the parameters, set the state and tell the observers, pass the call to the
 * components, then start a sequence. By default the sequence ends at once in OnViewOpened,
 * OnFocusGain, OnViewClosed or OnFocusLost, which set the final state and report to the flow
 * manager before the components hear of it. Telemetry runs from the opening to the unloading, also
 * while the focus is lost.
 */
#include "flow/view.h"

#include "flow/flow_manager.h"
#include "services/telemetry/plumo_telemetry.h"

namespace Plumo {

using namespace engine;
using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::TelemetryContext;

REGISTER_TYPE(View)
REGISTER_TYPE(ViewComponent)

void ViewComponent::OnDestroy() {
    SubjectObserver::OnDestroy();
    m_View = nullptr;
}

View::View() = default;
View::~View() = default;

void View::Describe(Type<View>& type) { type.Inherits<SubjectObserver>(); }

void View::OnCreate() {
    m_IsLoading = InitialLoadingState();
    // Without this a second OnCreate would list the components twice. A component that is added
    // below the view later isn't in the list and gets no calls.
    m_ViewComponents.clear();
    for (ViewComponent* component : Owner().FindAllInChildren<ViewComponent>(true)) {
        component->SetCurrentView(this);
        m_ViewComponents.push_back(component);
    }
}

const Value& View::GetParameter(std::string_view key) const { return std::as_const(m_Parameters)[key]; }

// Two packs are needed: a hook takes const Table&, while the argument's type is deduced as Table,
// and one pack can't be both.
template <class... Parameters, class... Arguments>
void View::Forward(void (ViewComponent::*hook)(Parameters...), const Arguments&... arguments) {
    const auto components = m_ViewComponents; // a callback may destroy others, or this view
    for (const Ref<ViewComponent>& component : components)
        if (component) (component.Get()->*hook)(arguments...);
}

void View::SetState(eStateId state) {
    m_StateId = state;
    NotifyObservers(m_Parameters);
}

void View::OnViewLoaded(const Table& parameters) {
    m_IsLoaded = true;
    m_Parameters = parameters;
    SetState(eStateId::LOADED);
    Forward(&ViewComponent::OnViewLoaded, parameters);
    // Set last: observers and components that were called above still read the old keys.
    m_FromViewKey = FlowManager::Instance().LastActiveViewKey();
    m_FromActionKey = FlowManager::Instance().LastUsedActionKey();
}

void View::OpenView(const Table& parameters) {
    m_Parameters = parameters;
    SetState(eStateId::OPENING);
    Forward(&ViewComponent::OpenView, parameters);
    StartOpeningSequence();
}

// Regaining the focus has no state of its own: observers see OPENING and then OPENED, as when the
// view opens.
void View::GainFocus(const Table& parameters) {
    m_Parameters = parameters;
    SetState(eStateId::OPENING);
    Forward(&ViewComponent::GainFocus, parameters);
    StartFocusGainingSequence();
}

void View::CloseView(const Table& parameters) {
    m_Parameters = parameters;
    SetState(eStateId::CLOSING);
    Forward(&ViewComponent::CloseView, parameters);
    StartClosingSequence();
}

void View::LoseFocus(const Table& parameters) {
    m_Parameters = parameters;
    SetState(eStateId::FOCUS_LOSING);
    Forward(&ViewComponent::LoseFocus, parameters);
    StartFocusLosingSequence();
}

// Stores nothing: GetParameter still answers from the call before the action.
void View::HandleAction(const std::string& action, const Table& parameters) {
    Forward(&ViewComponent::HandleAction, action, parameters);
}

bool View::OnTriggerAction(const std::string& action, Table& parameters) {
    bool isAllowed = true;
    const auto components = m_ViewComponents;
    for (const Ref<ViewComponent>& component : components) // ask all, even after a refusal
        if (component && !component->OnTriggerAction(action, parameters)) isAllowed = false;
    return isAllowed;
}

void View::OnViewLoading(const Table& parameters) { Forward(&ViewComponent::OnViewLoading, parameters); }

// An override that also calls this one reports the view as opened at once, before its own
// animation is over.
void View::StartOpeningSequence() {
    Forward(&ViewComponent::StartOpeningSequence);
    OnViewOpened();
}
void View::StartFocusGainingSequence() {
    Forward(&ViewComponent::StartFocusGainingSequence);
    OnFocusGain();
}
void View::StartClosingSequence() {
    Forward(&ViewComponent::StartClosingSequence);
    OnViewClosed();
}
void View::StartFocusLosingSequence() {
    Forward(&ViewComponent::StartFocusLosingSequence);
    OnFocusLost();
}

void View::OnViewOpened() {
    SetState(eStateId::OPENED);
    FlowManager::Instance().OnViewOpenedOrFocusGained();
    Forward(&ViewComponent::OnViewOpened);
    StartTelemetry();
}

void View::OnFocusGain() {
    SetState(eStateId::OPENED);
    FlowManager::Instance().OnViewOpenedOrFocusGained();
    Forward(&ViewComponent::OnFocusGain);
}

void View::OnViewClosed() {
    SetState(eStateId::CLOSED);
    // The flow manager may be gone when a view closes; the components are still told, and the view
    // is still unloaded.
    if (!FlowManager::IsInstanceNull()) FlowManager::Instance().OnViewClosedOrFocusLost(m_Parameters);
    Forward(&ViewComponent::OnViewClosed);
    Unload();
}

// The flag is cleared before OnUnload runs, so a second call, such as one after OnViewClosed, does
// nothing.
void View::Unload() {
    if (std::exchange(m_IsLoaded, false)) OnUnload();
}

void View::OnFocusLost() {
    SetState(eStateId::FOCUS_LOST);
    FlowManager::Instance().OnViewClosedOrFocusLost(m_Parameters);
    Forward(&ViewComponent::OnFocusLost);
}

void View::StartTelemetry() {
    const auto node = FlowManager::Instance().CurrentViewNode();
    if (!node) return;
    // Made for an untracked node too: OnUnload asks it whether there is anything to end.
    m_TelemetryContext = std::make_shared<TelemetryContext>(node->ContextName, node->TrackTelemetry);
    if (!node->TrackTelemetry) return;
    PlumoTelemetry::StartContext(m_TelemetryContext);
    PlumoTelemetry::StartTimedEvent(node->ContextName);
}

void View::OnUnload() {
    if (!m_TelemetryContext || !m_TelemetryContext->TrackTelemetry()) return;
    // The name comes from the context kept since the opening, as the flow manager may be at
    // another node by now. A view that never opened has no context and ends nothing.
    PlumoTelemetry::EndTimedEvent(m_TelemetryContext->ContextName());
    PlumoTelemetry::EndContext();
}

} // namespace Plumo
