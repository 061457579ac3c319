/*
 * Switches the pause and tells two groups about it: subscribers of the static events, such as
 * PausableBehaviour, and the registered PausableComponents, which pass it on to their owners.
 * Pause and Resume mirror each other, so event handlers find IsPaused false and listeners find it
 * true.
 */
#include "core/time/pause_manager.h"

#include "engine/objects/runtime.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(PausableBehaviour)

void PauseManager::Pause() {
    // Pauses don't nest: one Resume ends the pause, however often Pause was called.
    if (m_IsPaused) return;
    Paused();
    m_IsPaused = true;
    for (size_t i = 0; i < m_Listeners.size(); ++i) // the list may change meanwhile
        if (auto* listener = m_Listeners[i].Get()) listener->PauseBegin();
}

void PauseManager::Resume() {
    if (!m_IsPaused) return;
    for (size_t i = 0; i < m_Listeners.size(); ++i)
        if (auto* listener = m_Listeners[i].Get()) listener->PauseEnd();
    m_IsPaused = false;
    Resumed();
}

void PauseManager::UnregisterListener(PausableComponent* pausable) {
    // One that isn't registered is ignored.
    const auto found = std::ranges::find(m_Listeners, pausable);
    if (found != m_Listeners.end()) m_Listeners.erase(found);
}

void PausableBehaviour::OnEnable() {
    PauseManager::Paused.Add(this, &PausableBehaviour::OnPaused);
    PauseManager::Resumed.Add(this, &PausableBehaviour::OnResumed);
}

void PausableBehaviour::OnDisable() {
    PauseManager::Paused.Remove(this, &PausableBehaviour::OnPaused);
    PauseManager::Resumed.Remove(this, &PausableBehaviour::OnResumed);
}

// The cast goes sideways, from Object to an unrelated interface, so it has to be dynamic. A null
// owner fails the check as well.
PausableComponent::PausableComponent(engine::Object* owner, std::string identifier)
    : m_PausableObj(dynamic_cast<IPausable*>(owner))
    , m_identifier(std::move(identifier)) {
    if (!m_PausableObj)
        throw engine::ArgumentError("The owner must implement IPausable to use a PausableComponent.");
    PauseManager::Instance().RegisterListener(this);
}

void PausableComponent::Unregister() {
    if (!PauseManager::IsInstanceNull()) PauseManager::Instance().UnregisterListener(this);
    // From here on PauseBegin and PauseEnd change the flag but no longer reach the owner.
    m_PausableObj = nullptr;
}

void PausableComponent::PauseBegin() {
    if (m_PausableObj) m_PausableObj->OnPause();
    // Set after the call: during OnPause the owner still reads false here, and during OnResume
    // still true.
    m_isPaused = true;
}

void PausableComponent::PauseEnd() {
    if (m_PausableObj) m_PausableObj->OnResume();
    m_isPaused = false;
}

} // namespace Plumo
