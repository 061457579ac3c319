#include "core/time/pause_manager.h"

#include "engine/objects/runtime.h"

namespace Plumo {

REGISTER_TYPE(PausableBehaviour)

void PauseManager::Pause() {
    if (m_IsPaused) return;
    Paused();
    m_IsPaused = true;
}

void PauseManager::Resume() {
    if (!m_IsPaused) return;
    m_IsPaused = false;
    Resumed();
}

void PausableBehaviour::OnEnable() {
    PauseManager::Paused.Add(this, &PausableBehaviour::OnPaused);
    PauseManager::Resumed.Add(this, &PausableBehaviour::OnResumed);
}

void PausableBehaviour::OnDisable() {
    PauseManager::Paused.Remove(this, &PausableBehaviour::OnPaused);
    PauseManager::Resumed.Remove(this, &PausableBehaviour::OnResumed);
}

} // namespace Plumo
