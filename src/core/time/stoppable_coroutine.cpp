#include "core/time/stoppable_coroutine.h"

#include "core/time/pause_manager.h"

namespace Plumo {

bool StoppableCoroutine::Step() {
    if (m_IsPausable && PauseManager::Instance().IsPaused()) return !m_Stop;
    return !m_Stop && m_Enumerator->Step();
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
