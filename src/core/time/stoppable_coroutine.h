#pragma once
// A routine that can be stopped from outside and is suspended while the game is paused:
//
//     m_IdleCoroutine = StartStoppableCoroutine(this, Idle());
//     m_IdleCoroutine->Stop();
//
// A wait that ends during the pause is restarted, so that not all waiting routines continue at once after the pause.
#include "engine/objects/component.h"

#include <memory>

namespace Plumo {

class StoppableCoroutine final : public engine::IRoutine {
public:
    StoppableCoroutine(std::shared_ptr<engine::IRoutine> routine, bool isPausable)
        : m_Enumerator(std::move(routine))
        , m_IsPausable(isPausable) {}

    // It ends at its next step, without running further.
    void Stop() { m_Stop = true; }

    bool Step() override;
    engine::Wait Current() const override { return m_Wait; }
    void Reset() override { m_Enumerator->Reset(); }

    // To wait for it in another routine.
    engine::Ref<engine::RunningRoutine> Running;

private:
    std::shared_ptr<engine::IRoutine> m_Enumerator;
    engine::Wait m_Wait;
    double m_WaitLength = 0; // of a wait for seconds
    bool m_IsPausable;
    bool m_Stop = false;
};

// Runs the first step now, unless the game is paused.
std::shared_ptr<StoppableCoroutine> StartStoppableCoroutine(engine::Component* component,
                                                            engine::Routine routine, bool isPausable = true);

} // namespace Plumo
