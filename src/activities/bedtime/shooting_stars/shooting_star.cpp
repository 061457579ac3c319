/*
 * Flies a star along its track, lets it be caught and tells observers how the flight ended. Begin
 * places it and calls Fly, which starts the tween, the looping sound and the fade-in.
 * FadeController's callback then makes it catchable, and OnFrame counts down to the fade-out. A
 * tap in between leads to TAPPED, and the end of the tween to END; a tap kills the tween, so only
 * one of the two is reported. m_CurrentState ties these callbacks together.
 */
#include "activities/bedtime/shooting_stars/shooting_star.h"

#include "core/time/pause_manager.h"
#include "engine/animation/clip_player.h"
#include "engine/animation/tween.h"
#include "engine/objects/clock.h"
#include "flow/fade_controller.h"
#include "flow/game_definitions.h"
#include "media/audio_manager.h"

namespace Plumo {

using engine::Vector3;

REGISTER_TYPE(ShootingStarsTrack)
REGISTER_TYPE(ShootingStarsStar)

void ShootingStarsTrack::Describe(engine::Type<ShootingStarsTrack>& type) {
    type.Field("m_Start", &ShootingStarsTrack::m_Start);
    type.Field("m_End", &ShootingStarsTrack::m_End);
}

void ShootingStarsStar::Describe(engine::Type<ShootingStarsStar>& type) {
    type.Field("m_TouchPriority", &ShootingStarsStar::m_TouchPriority);
    type.Field("m_StarAnimation", &ShootingStarsStar::m_StarAnimation);
    type.Field("m_StarMovingAnimationName", &ShootingStarsStar::m_StarMovingAnimationName);
    type.Field("m_TapAnimationName", &ShootingStarsStar::m_TapAnimationName);
    type.Field("m_TapIdleAnimationName", &ShootingStarsStar::m_TapIdleAnimationName);
}

void ShootingStarsStar::OnCreate() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = true});
    // A star with Id 42 gets the tag StarLoop42.
    m_LoopSFXTag = STAR_SFX_TAG_BASE + std::to_string(Owner().Id());
}

// Stops only the sound of this star: others may still be flying.
void ShootingStarsStar::OnDestroy() {
    if (!AudioManager::IsInstanceNull()) StopFlyingSound();
    Subject::OnDestroy();
}

void ShootingStarsStar::StopFlyingSound() {
    AudioManager& audio = AudioManager::Instance();
    // A caught star has stopped its sound already when OnDestroy asks again, hence the check.
    if (audio.IsLoopingSFXPlaying(m_LoopSFXTag)) audio.StopLoopingSFX(m_LoopSFXTag, false);
}

void ShootingStarsStar::Begin() {
    if (!m_Track) return;
    const Vector3 start = m_Track->Start();
    Owner().SetParent(&m_Track->Owner(), false);
    Owner().SetLocalAngles(Vector3(0));
    Owner().SetLocalScale(Vector3(1));
    Owner().SetPosition({start.x, start.y, MOVING_DEPTH});
    Fly();
}

void ShootingStarsStar::Fly() {
    const Vector3 end = m_Track->End();
    AudioManager::Instance().PlayLoopingSFX(m_LoopSFXTag, STAR_FLYING_SFX);
    m_CurrentState = eState::FADING_IN;
    engine::Tweens::Kill(&Owner());
    engine::Tweens::Move(Owner(), {end.x, end.y, MOVING_DEPTH}, engine::PerSecond(SPEED))
        .Ease(engine::eEase::LINEAR)
        .OnComplete({this, &ShootingStarsStar::OnEnd});
    if (m_StarAnimation && !m_StarMovingAnimationName.empty())
        m_StarAnimation->Play(m_StarMovingAnimationName);
    FadeController& fades = FadeController::Instance();
    fades.m_FadeToComplete.Replace(this, &ShootingStarsStar::OnCompletelyFadeIn);
    // If FadeToColor returns false the star becomes MOVING at once, since OnTap would ignore it
    // while it waits in FADING_IN.
    if (!fades.FadeToColor(FadeController::WHITE, FADE_TIME, &Owner())) m_CurrentState = eState::MOVING;
    // The fade-out should end with the flight: 1000 units at 200 a second take 5 s, so it starts
    // after 4.5 s. A track of 100 units or less gives zero or less, and the first unpaused frame
    // starts it.
    m_TimerBeforeFadingOut = glm::distance(m_Track->Start(), end) / SPEED - FADE_TIME;
}

void ShootingStarsStar::OnCompletelyFadeIn(engine::SceneObject* faded) {
    // The callback hangs on the shared controller, so it may also be called for the fade of
    // another object.
    if (faded != &Owner()) return;
    FadeController::Instance().m_FadeToComplete.Remove(this, &ShootingStarsStar::OnCompletelyFadeIn);
    // A star already FADING_OUT must not go back to MOVING: it could be caught again, and OnFrame
    // would start a second fade.
    if (m_CurrentState == eState::FADING_IN) m_CurrentState = eState::MOVING;
}

void ShootingStarsStar::OnFrame() {
    const bool isFlying = m_CurrentState == eState::FADING_IN || m_CurrentState == eState::MOVING;
    if (!isFlying || PauseManager::Instance().IsPaused()) return;
    m_TimerBeforeFadingOut -= engine::Clock::Delta();
    if (m_TimerBeforeFadingOut > 0) return;
    m_CurrentState = eState::FADING_OUT;
    FadeController::Instance().FadeFromColor(FadeController::WHITE, FADE_TIME, &Owner());
}

bool ShootingStarsStar::OnTouchBegan(const TouchEvent&) {
    OnTap();
    // False leaves the touch unclaimed, so that something behind the star can have it too.
    return false;
}

void ShootingStarsStar::OnTap() {
    if (m_CurrentState == eState::TAPPED) { // it moves, but isn't counted again
        AudioManager::Instance().PlaySFX(GameConstants::STIR_SFX);
        return GoToSleep();
    }
    if (m_CurrentState != eState::MOVING) return;
    AudioManager::Instance().PlaySFX(STAR_TAPPED_SFX);
    StopFlyingSound();
    // TAPPED also ends the countdown in OnFrame, so a caught star doesn't fade out.
    m_CurrentState = eState::TAPPED;
    engine::Tweens::Kill(&Owner());
    GoToSleep();
    NotifyObservers(m_CurrentState);
}

void ShootingStarsStar::GoToSleep() {
    if (m_StarAnimation && !m_TapAnimationName.empty()) m_StarAnimation->Play(m_TapAnimationName);
    if (m_StarAnimation && !m_TapIdleAnimationName.empty()) m_StarAnimation->Queue(m_TapIdleAnimationName);
}

void ShootingStarsStar::OnEnd() {
    m_CurrentState = eState::END;
    NotifyObservers(m_CurrentState);
    StopFlyingSound();
}

} // namespace Plumo
