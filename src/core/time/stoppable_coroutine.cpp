/*
 * Wraps a routine and passes its steps and waits through, except during a pause, when the inner
 * routine isn't stepped and its last wait is repeated.
 */
#include "core/time/stoppable_coroutine.h"

#include "core/time/pause_manager.h"
#include "engine/objects/clock.h"

namespace Plumo {

bool StoppableCoroutine::Step() {
    // Tested before the pause, so a stopped routine also ends while the game is paused.
    if (m_Stop) return false;
    if (!m_IsPausable || !PauseManager::Instance().IsPaused()) {
        if (!m_Enumerator->Step()) return false;
        m_Wait = m_Enumerator->Current();
        m_WaitLength = m_Wait.Until - engine::Clock::Now();
    } else if (m_Wait.Kind == engine::Wait::eKind::SECONDS) {
        // A wait from 10 to 12 has length 2. Ending in a pause, it is set to 14; after a resume at
        // 13 the routine continues at 14.
        m_Wait.Until = engine::Clock::Now() + m_WaitLength; // the same wait again
    }
    return true;
}

std::shared_ptr<StoppableCoroutine> StartStoppableCoroutine(engine::Component* component,
                                                            engine::Routine routine, bool isPausable) {
    if (!component) throw engine::ArgumentNull("component");
    auto wrapper = std::make_shared<StoppableCoroutine>(std::make_shared<engine::Routine>(std::move(routine)),
                                                        isPausable);
    wrapper->Running = component->StartRoutine(std::shared_ptr<engine::IRoutine>(wrapper));
    return wrapper;
}

} // namespace Plumo
