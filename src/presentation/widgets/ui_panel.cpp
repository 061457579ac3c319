/*
 * Slides a panel between its displayed position and that position plus an offset. Show and Hide
 * make sure the displayed position is known, set the hidden flag and start an interpolation that
 * replaces a running one. The flag tells where the panel is heading, and the completion callback
 * receives it when a slide ends.
 */
#include "presentation/widgets/ui_panel.h"

#include "media/audio_manager.h"

namespace Plumo {

REGISTER_TYPE(UIPanel)

void UIPanel::Describe(engine::Type<UIPanel>& type) {
    type.Inherits<Observer>();
    type.Field("m_HiddenPositionDiff", &UIPanel::m_HiddenPositionDiff);
    type.Field("m_AnimationDuration", &UIPanel::m_AnimationDuration);
    type.Field("m_IsLocal", &UIPanel::m_IsLocal);
    type.Field("m_HideOnStart", &UIPanel::m_HideOnStart);
    type.Field("m_HiddenAtStart", &UIPanel::m_HiddenAtStart);
    type.Field("m_SFXShow", &UIPanel::m_SFXShow);
    type.Field("m_SFXHide", &UIPanel::m_SFXHide);
    type.Field("m_EaseType", &UIPanel::m_EaseType);
}

void UIPanel::OnStart() {
    Observer::OnStart();
    Initialize();
}

void UIPanel::Initialize() {
    if (m_IsInitialized) return;
    // Set before the Hide below, which calls Initialize again and would otherwise recurse.
    m_IsInitialized = true;
    const engine::Vector3 position = m_IsLocal ? Owner().LocalPosition() : Owner().Position();
    // The hidden place is displayed plus difference, so a panel standing hidden at y = -200 with a
    // difference of -200 is displayed at y = 0.
    m_DisplayedPosition = m_HiddenAtStart ? position - m_HiddenPositionDiff : position;
    // A panel that already stands hidden needs only the flag. Otherwise the duration of 0 makes
    // Animate place it at once, without a slide.
    if (m_HiddenAtStart)
        m_IsHidden = true;
    else if (m_HideOnStart)
        Hide(0, false, true, false);
}

static void PlaySound(const SoundClip& clip) {
    if (clip) AudioManager::Instance().PlaySFX(clip);
}

void UIPanel::Show(bool playSFX, bool canPause, bool useUnscaledTime) {
    Initialize();
    if (playSFX) PlaySound(m_SFXShow);
    m_IsHidden = false;
    Animate(m_DisplayedPosition, m_AnimationDuration, canPause, useUnscaledTime);
}

void UIPanel::Hide(bool playSFX, bool canPause, bool useUnscaledTime) {
    Hide(m_AnimationDuration, playSFX, canPause, useUnscaledTime);
}

void UIPanel::Hide(float duration, bool playSFX, bool canPause, bool useUnscaledTime) {
    Initialize();
    if (playSFX) PlaySound(m_SFXHide);
    // Set before Animate stops a running slide, so a Show interrupted here reports hidden to the
    // callback.
    m_IsHidden = true;
    Animate(m_DisplayedPosition + m_HiddenPositionDiff, duration, canPause, useUnscaledTime);
}

void UIPanel::HideImmediate(bool stopAnimation) {
    Initialize();
    if (stopAnimation && m_CurrentAnimation) m_CurrentAnimation->StopAnimation();
    Place(m_DisplayedPosition + m_HiddenPositionDiff);
    m_IsHidden = true;
}

void UIPanel::Place(engine::Vector3 position) {
    if (m_IsLocal)
        Owner().SetLocalPosition(position);
    else
        Owner().SetPosition(position);
}

void UIPanel::Animate(engine::Vector3 target, float duration, bool canPause, bool useUnscaledTime) {
    if (m_CurrentAnimation) m_CurrentAnimation->StopAnimation();
    if (duration <= 0) {
        Place(target);
        return;
    }
    const engine::Vector3 angles = m_IsLocal ? Owner().LocalAngles() : Owner().Angles();
    auto& slide = InterpolationAnimation::InterpolateObject(
        Owner(), target, angles, Owner().LocalScale(), duration, m_EaseType,
        {this, &UIPanel::InterpolationCompleteDelegate}, canPause, useUnscaledTime);
    // Must match the space in which the target was computed, and be set before the slide starts.
    slide._IsLocal = m_IsLocal;
    slide.StartAnimation();
    m_CurrentAnimation = &slide;
}

void UIPanel::InterpolationCompleteDelegate(engine::SceneObject&) {
    // Cleared before the callback, which may call Show or Hide; clearing afterwards would lose the
    // reference to the new slide.
    m_CurrentAnimation = nullptr;
    if (m_PanelAnimationCompleteDelegate) m_PanelAnimationCompleteDelegate(m_IsHidden);
}

} // namespace Plumo
