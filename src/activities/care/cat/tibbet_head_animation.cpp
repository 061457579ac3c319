/*
 * Chooses the clips of the face from two kinds of notification: touches, and the sleepiness
 * reported by the animation controller. A touch picks a blinking or a drowsy clip and cancels the
 * meow, while a rest or a release starts the timer that leads to it. The end of the game overrides
 * both and is never undone here.
 */
#include "activities/care/cat/tibbet_head_animation.h"

#include "activities/care/cat/scrubbing.h"
#include "activities/care/cat/scrubbing_animation_controller.h"
#include "engine/animation/clip_player.h"
#include "flow/game_definitions.h"
#include "media/audio_manager.h"
#include "presentation/touch/touch_manager.h"

namespace Plumo {

using eTouch = Scrubbing::eTouchScrubEvent;
using eSleepy = ScrubbingAnimationController::eSleepyState;

REGISTER_TYPE(TibbetHeadAnimation)

void TibbetHeadAnimation::Describe(engine::Type<TibbetHeadAnimation>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Animation", &TibbetHeadAnimation::m_Animation);
    type.Method("OnMeowAnimation", &TibbetHeadAnimation::OnMeowAnimation);
}

TibbetHeadAnimation::TibbetHeadAnimation() {
    m_DelayMeowTimer.m_OnDone.Add(this, &TibbetHeadAnimation::StartAnimation);
}

void TibbetHeadAnimation::OnFrame() {
    // Once the game is over the timer no longer advances, so a meow that was still due doesn't
    // wake the cat.
    if (!m_GameOver) m_DelayMeowTimer.Update();
}

void TibbetHeadAnimation::OnNotify(ISubject*, const engine::Value& args) {
    if (args.Is(eSleepy::SLEEPY)) m_Sleepy = true;
    if (args.Is(eSleepy::NOTSLEEPY)) m_Sleepy = false;
    // Handled before the check below, so that the sleeping clip starts even though later touches
    // are ignored.
    if (args.Is(GameConstants::MINI_GAME_OVER)) FallAsleep();
    if (m_GameOver) return;
    if (args.Is(eTouch::Begin) || args.Is(eTouch::Srubbing)) {
        m_DelayMeowTimer.Stop();
        m_Animation->CrossFade(m_Sleepy ? "FallingAsleepPose3" : "BlinkScratching");
    }
    // A resting finger can report NotSrubbing repeatedly; the check keeps those reports from
    // starting a running timer again and putting off the meow.
    if (args.Is(eTouch::End) || (args.Is(eTouch::NotSrubbing) && !m_DelayMeowTimer.IsStarted()))
        m_DelayMeowTimer.Start();
}

void TibbetHeadAnimation::FallAsleep() {
    // Set before the touches are cancelled, so that an End notification caused by the cancelling
    // can't start the meow timer.
    m_GameOver = true;
    m_Animation->CrossFade("EyesCloseIdle");
    TouchManager::Instance().CancelAllTouches();
}

void TibbetHeadAnimation::StartAnimation() {
    AudioManager::Instance().StopSFX(); // the purring
    m_Animation->CrossFade("InactivityMeow");
    // The meow plays once, and the queued default clip then takes over the face.
    if (m_Animation->DefaultClip()) m_Animation->Queue(m_Animation->DefaultClip()->Name);
}

void TibbetHeadAnimation::OnMeowAnimation() {
    AudioManager::Instance().PlayRandomSFX({"Tobik_KT_SFX_Activity_Tibbet_Meow_1",
                                            "Tobik_KT_SFX_Activity_Tibbet_Meow_2",
                                            "Tobik_KT_SFX_Activity_Tibbet_Meow_3"},
                                           false, 0);
}

} // namespace Plumo
