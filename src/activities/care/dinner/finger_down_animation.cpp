/*
 * Runs a clip by touch, as a small state machine: playing alone means forward, complete alone
 * means ended, and both together mean rewinding. A touch sets the clip going, a release sets its
 * speed to 0, and the frame update watches for the end, where Complete notifies the observers.
 * With automatic reset the clip then waits, runs backwards, and takes touches again once it is
 * back at its beginning.
 */
#include "activities/care/dinner/finger_down_animation.h"

#include "core/time/pause_manager.h"
#include "engine/animation/clip_player.h"
#include "media/audio_manager.h"

namespace Plumo {

REGISTER_TYPE(FingerDownAnimation)

void FingerDownAnimation::Describe(engine::Type<FingerDownAnimation>& type) {
    type.Inherits<Subject>();
    type.Field("m_TouchPriority", &FingerDownAnimation::m_TouchPriority);
    type.Field("m_Animation", &FingerDownAnimation::m_Animation);
    type.Field("m_AnimationName", &FingerDownAnimation::m_AnimationName);
    type.Field("m_AutoReset", &FingerDownAnimation::m_AutoReset);
    type.Field("m_AutoCompletePercentage", &FingerDownAnimation::m_AutoCompletePercentage);
    type.Field("m_OnFingerDownSFX", &FingerDownAnimation::m_OnFingerDownSFX);
}

void FingerDownAnimation::OnCreate() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = true});
}

bool FingerDownAnimation::OnTouchBegan(const TouchEvent&) {
    if (m_IsComplete || !m_IsEnabled) {
        StopSound();
        return false;
    }
    if (m_IsPlaying) return true; // goes on as long as any finger rests there
    auto* clip = m_Animation ? m_Animation->Find(m_AnimationName) : nullptr;
    if (!clip) { // without a clip it is complete at once
        Complete();
        return true;
    }
    // The speed is still 0 after a release and negative after a rewind.
    clip->Speed = 1;
    m_Animation->Play(m_AnimationName);
    m_IsPlaying = true;
    AudioManager& audio = AudioManager::Instance();
    // The tag is shared by all objects of this class, so they have one loop together, and
    // StopSound ends it for all of them.
    if (m_OnFingerDownSFX && !audio.IsLoopingSFXPlaying(LIQUID_TAG))
        audio.PlayLoopingSFX(LIQUID_TAG, m_OnFingerDownSFX, 1, true);
    return true;
}

void FingerDownAnimation::OnTouchEnded(const TouchEvent& evt) {
    if (!m_IsPlaying || m_IsComplete) return; // it may already be rewinding
    // The finger that is leaving still counts here, so more than one means that another holds on.
    // A phase other than Ended pauses the clip even then.
    const bool isHeldByAnother = m_TouchableComponent->getTouchHandler().m_ClaimedTouches.size() > 1;
    if (isHeldByAnother && evt.phase == TouchPhase::Ended) return;
    m_Animation->Find(m_AnimationName)->Speed = 0;
    m_IsPlaying = false;
    StopSound();
}

void FingerDownAnimation::OnFrame() {
    if (!m_IsPlaying || !m_Animation || PauseManager::Instance().IsPaused()) return;
    const auto& clip = (*m_Animation)[m_AnimationName];
    const bool hasStopped = !m_Animation->IsPlaying(m_AnimationName);
    // With a length of 4 s and a percentage of 0.5, it is complete at 2 s.
    if (!m_IsComplete && (hasStopped || clip.Time >= clip.Length() * m_AutoCompletePercentage)) {
        Complete();
    } else if (hasStopped) { // back at its beginning
        m_IsPlaying = m_IsComplete = false;
        m_IsEnabled = true;
    }
}

void FingerDownAnimation::Complete() {
    m_IsPlaying = false;
    // Both flags change before the observers run, so these already see a clip that neither plays
    // nor accepts touches.
    m_IsComplete = true;
    StopSound();
    NotifyObservers();
    if (m_AutoReset) StartRoutine(ResetLater());
}

engine::Routine FingerDownAnimation::ResetLater() {
    m_IsEnabled = false;
    co_await engine::Seconds(RESET_TIME);
    Reset();
}

void FingerDownAnimation::Reset() {
    auto* clip = m_Animation ? m_Animation->Find(m_AnimationName) : nullptr;
    if (!clip) return;
    m_IsEnabled = false;
    clip->Speed = -RESET_SPEED;
    // Starts from the end even if the clip was only partly played. A clip of 4 s takes 2 s to
    // rewind.
    clip->Time = clip->Length();
    m_Animation->Play(m_AnimationName);
    m_IsPlaying = m_IsComplete = true; // stays complete, so that rewinding notifies nobody
    StopSound();
}

void FingerDownAnimation::StopSound() {
    // Also reached from OnDestroy, when the audio manager may be gone already.
    if (!AudioManager::IsInstanceNull() && AudioManager::Instance().IsLoopingSFXPlaying(LIQUID_TAG))
        AudioManager::Instance().StopLoopingSFX(LIQUID_TAG, false);
}

void FingerDownAnimation::OnDestroy() {
    Subject::OnDestroy();
    StopSound();
}

} // namespace Plumo
