#include "presentation/animation/pulse_hint.h"

#include "core/time/pause_manager.h"
#include "engine/animation/clip.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/fade_group.h"
#include "engine/objects/clock.h"
#include "media/vo_controller.h"

namespace Plumo {

using namespace engine;

REGISTER_TYPE(PulseHint)
REGISTER_TYPE(HintHand)

void PulseHint::Describe(Type<PulseHint>& type) {
    type.Field("m_HintAnimation", &PulseHint::m_HintAnimation);
    type.Field("m_HintAnimationName", &PulseHint::m_HintAnimationName);
    type.Field("m_InactivityDelay", &PulseHint::m_InactivityDelay);
}

void PulseHint::StartHint(float delay) {
    if (m_HintPlaying) StopHint(); // otherwise a pose in mid-pulse would be saved as the original one
    // While the clip of a tap plays, the pose at that clip's end is saved.
    const auto* current = m_HintAnimation ? m_HintAnimation->Current() : nullptr;
    auto* tap = current ? m_HintAnimation->Find(current->GetClip()->Name) : nullptr;
    const float time = tap ? std::exchange(tap->Time, tap->Length()) : 0;
    if (tap) m_HintAnimation->Sample();
    m_InitialPosition = Owner().LocalPosition();
    m_InitialScale = Owner().LocalScale();
    m_InitialAngles = Owner().LocalAngles();
    if (tap) {
        tap->Time = time;
        m_HintAnimation->Sample();
    }
    m_Timer = delay;
    m_Stopped = false;
}

// Shows the clip's beginning, where its rings and hands are hidden, unless it has ended by itself.
void PulseHint::HideClip() {
    if (!m_HintAnimation || !m_HintAnimation->IsPlaying()) return;
    m_HintAnimation->Rewind(m_HintAnimationName);
    m_HintAnimation->Sample(m_HintAnimationName);
}

void PulseHint::StopHint() {
    if (m_HintPlaying) HideClip();
    if (m_HintAnimation) m_HintAnimation->Stop(m_HintAnimationName); // not the clip of a tap
    m_Stopped = true;
    if (!std::exchange(m_HintPlaying, false)) return;
    Owner().SetLocalPosition(m_InitialPosition);
    Owner().SetLocalScale(m_InitialScale);
    Owner().SetLocalAngles(m_InitialAngles);
}

float PulseHint::Length() const {
    const auto* clip = m_HintAnimation ? m_HintAnimation->Find(m_HintAnimationName) : nullptr;
    return clip ? clip->Length() : 0;
}

void PulseHint::StartAnimation() {
    if (!m_HintAnimation || m_HintAnimationName.empty() || !m_HintAnimation->HasClip(m_HintAnimationName) ||
        m_HintAnimation->IsPlaying(m_HintAnimationName))
        return;
    m_HintAnimation->Play(m_HintAnimationName);
    m_HintPlaying = true;
}

void PulseHint::OnFrame() {
    if (m_Stopped || PauseManager::Instance().IsPaused() || VOController::Instance().IsSuspended()) return;
    if (m_HintPlaying) {
        if (m_HintAnimation && m_HintAnimation->IsPlaying(m_HintAnimationName)) return;
        HideClip(); // the clip of a tap has taken its place
        m_HintPlaying = false;
        m_Timer = m_InactivityDelay;
    } else if (m_Timer < 0) {
        StartAnimation();
    } else {
        m_Timer -= Clock::Delta();
    }
}

void HintHand::Describe(Type<HintHand>& type) {
    type.Inherits<Component>();
    type.Requires<FadeGroup>();
}

void HintHand::OnLateFrame() {
    FindComponent<FadeGroup>()->SetAlpha(VOController::Instance().IsSuspended() ? 0 : 1);
}

} // namespace Plumo
