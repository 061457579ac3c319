#pragma once
// The clips of the cat's face: blinks while it is stroked, drowsier ones later, and a meow when the stroking stops. Once
// asleep it stays asleep.
#include "core/patterns/observer.h"
#include "core/time/timer.h"

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class TibbetHeadAnimation final : public SubjectObserver {
public:
    static constexpr float DELAY_ANIMATION = 0.75f; // seconds until it meows

    static void Describe(engine::Type<TibbetHeadAnimation>& type);
    TibbetHeadAnimation();

    void OnMeowAnimation(); // for the event in "InactivityMeow"

    void OnFrame() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    void StartAnimation();
    void FallAsleep();

    engine::Ref<engine::ClipPlayer> m_Animation;
    bool m_Sleepy = false, m_GameOver = false;
    Timer m_DelayMeowTimer{DELAY_ANIMATION};
};

} // namespace Plumo
