#pragma once
// Plays the clip in which the cat falls asleep: forward while the cat is stroked, paused for a moment after that, and then
// slowly backwards. The clip's events call ToggleSleepy where the lids get heavy, and OnFinish at its end.
#include "core/patterns/observer.h"

#include <string>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class ScrubbingAnimationController final : public SubjectObserver {
public:
    static constexpr float IDLE_DRAG_TIME = 1.5f; // seconds before it wakes up again
    static constexpr const char* PURR_SFX = "Tobik_KT_SFX_Activity_Tibbet_Purring";

    enum class eSleepyState { SLEEPY, NOTSLEEPY };

    static void Describe(engine::Type<ScrubbingAnimationController>& type);

    bool IsAsleep() const { return m_GameEnded; }
    void OnFinish();     // notifies observers of MINI_GAME_OVER, if the cat is being stroked
    void ToggleSleepy(); // notifies observers of the new eSleepyState

    void OnStart() override;
    void OnFrame() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    void OnStroked();

    engine::Ref<engine::ClipPlayer> m_Animations;
    std::string m_PrimaryAnimation;
    float m_RewindSpeed = 0.2f;   // relative to the speed of falling asleep
    float m_SrubbingLength = 1;   // seconds that the clip takes at full speed
    float m_TotalDragTime = 1;    // seconds of stroking until the cat sleeps
    float m_TimeOfDrag = 0;       // seconds of stroking so far
    float m_IdleScrubTime = 1.6f; // seconds since the last stroke
    bool m_IsScrubbing = false, m_GameEnded = false, m_Sleepy = false;
};
ENUM_NAMES(ScrubbingAnimationController::eSleepyState, SLEEPY, NOTSLEEPY)

} // namespace Plumo
