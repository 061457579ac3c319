/*
 * Drives one clip from touch notifications. OnNotify only records whether the cat is being stroked
 * and for how long; OnFrame then sets the clip's speed from that state to run, hold or rewind it.
 * The clip's position and the stroking time are kept in proportion, and reaching the end during a
 * stroke ends the game for good.
 */
#include "activities/care/cat/scrubbing_animation_controller.h"

#include "activities/care/cat/scrubbing.h"
#include "engine/animation/clip_player.h"
#include "engine/objects/clock.h"
#include "flow/game_definitions.h"
#include "media/audio_manager.h"

namespace Plumo {

using eTouch = Scrubbing::eTouchScrubEvent;

REGISTER_TYPE(ScrubbingAnimationController)

void ScrubbingAnimationController::Describe(engine::Type<ScrubbingAnimationController>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Animations", &ScrubbingAnimationController::m_Animations);
    type.Field("m_PrimaryAnimation", &ScrubbingAnimationController::m_PrimaryAnimation);
    type.Field("m_RewindSpeed", &ScrubbingAnimationController::m_RewindSpeed);
    type.Field("m_SrubbingLength", &ScrubbingAnimationController::m_SrubbingLength);
    type.Field("m_TotalDragTime", &ScrubbingAnimationController::m_TotalDragTime);
    type.Method("OnFinish", &ScrubbingAnimationController::OnFinish);
    type.Method("ToggleSleepy", &ScrubbingAnimationController::ToggleSleepy);
}

// At speed 0 the clip is playing but stays on its first frame until OnFrame gives it a speed.
void ScrubbingAnimationController::OnStart() {
    SubjectObserver::OnStart();
    (*m_Animations)[m_PrimaryAnimation].Speed = 0;
    m_Animations->Play(m_PrimaryAnimation);
}

void ScrubbingAnimationController::OnNotify(ISubject*, const engine::Value& args) {
    if (args.Is(eTouch::Srubbing)) OnStroked();
    // Only the change from stroking to rest resets the idle time, so a finger that keeps resting
    // doesn't prolong the pause.
    if (m_IsScrubbing && (args.Is(eTouch::NotSrubbing) || args.Is(eTouch::End))) {
        m_IdleScrubTime = 0;
        m_IsScrubbing = false;
    }
}

void ScrubbingAnimationController::OnStroked() {
    m_TimeOfDrag += engine::Clock::Delta();
    m_IsScrubbing = true;
    if (!AudioManager::Instance().IsSFXPlaying(PURR_SFX)) AudioManager::Instance().PlaySFX(PURR_SFX);
}

void ScrubbingAnimationController::OnFrame() {
    if (m_GameEnded) return;
    auto& clip = (*m_Animations)[m_PrimaryAnimation];
    // A clip of 6 s with m_SrubbingLength 3 runs at speed 2, and with m_RewindSpeed 0.2 it rewinds
    // at -0.4.
    const float speed = clip.Length() / m_SrubbingLength;
    if (m_IsScrubbing) {
        if (clip.Time >= clip.Length()) return OnFinish(); // the clip ended between two strokes
        // Never stops the clip during a stroke, even if it is ahead of m_TimeOfDrag.
        if (clip.Time < clip.Length() * m_TimeOfDrag / m_TotalDragTime) clip.Speed = speed;
        return;
    }
    const bool isHeld = m_IdleScrubTime <= IDLE_DRAG_TIME;
    if (isHeld) m_IdleScrubTime += engine::Clock::Delta();
    clip.Speed = isHeld || clip.Time <= 0 ? 0 : -m_RewindSpeed * speed;
    // The inverse of the comparison above: a 6 s clip rewound to 3 s, with a total of 10 s, leaves
    // 5 s of stroking done.
    m_TimeOfDrag = m_TotalDragTime * clip.Time / clip.Length(); // the next stroke continues from here
}

void ScrubbingAnimationController::OnFinish() {
    // If the end is reached while the finger rests, nothing is reported; OnFrame calls again once
    // a stroke finds the clip still at its end.
    if (!m_IsScrubbing) return;
    m_GameEnded = true;
    NotifyObservers(GameConstants::MINI_GAME_OVER);
}

// Each call flips the state, so the first one reports SLEEPY and the second NOTSLEEPY.
void ScrubbingAnimationController::ToggleSleepy() {
    m_Sleepy = !m_Sleepy;
    NotifyObservers(m_Sleepy ? eSleepyState::SLEEPY : eSleepyState::NOTSLEEPY);
}

} // namespace Plumo
