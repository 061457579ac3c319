/*
 * Animates the hub button and picks the moment at which its icon changes. The button calls
 * StartEffect when the next icon is due; the effect then runs a routine or a tween and calls
 * ChangeIcon on the way. ChangeIcon asks CanSwitchIcon and sends SWITCH_ICON, which makes the
 * button show the new icon and restart its cycle. The panel slides the button and reports each
 * stage as a status, from which the button knows whether it is moving or visible. The remaining
 * types open the hub on a press and place the button at its anchor.
 */
#include "other_games/button/hub_button_effects.h"

#include "ads/advertisement_helper.h"
#include "core/texts/dorizuv.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/particles.h"
#include "engine/objects/log.h"
#include "other_games/button/hub_button.h"
#include "other_games/button/hub_button_manager.h"
#include "presentation/touch/touch_manager.h"

#include <algorithm>

namespace Plumo::PlumoNetwork::Hub::Button {

using engine::NextFrame;
using engine::Vector2;
using engine::Vector3;

REGISTER_TYPE(PlumoNetworkHubButtonUIEffect)
REGISTER_TYPE(PlumoNetworkHubButtonUIBlurbBalloon)
REGISTER_TYPE(PlumoNetworkHubButtonUIBlurbWave)
REGISTER_TYPE(PlumoNetworkHubButtonUIShine)
REGISTER_TYPE(PlumoNetworkHubButtonUISparkle)
REGISTER_TYPE(PlumoNetworkHubButtonUISpinner)
REGISTER_TYPE(PlumoNetworkHubButtonUIPunchScale)
REGISTER_TYPE(PlumoNetworkHubButtonUIPanel)
REGISTER_TYPE(PlumoNetworkHubButtonUI)
REGISTER_TYPE(PlumoNetworkHubButtonUIAnchorScale)

void PlumoNetworkHubButtonUIEffect::OnCreate() {
    m_PlumoNetworkHubButton = FindComponent<PlumoNetworkHubButton>();
    // Only logged: the effect goes on without a button, and ChangeIcon tests for it each time.
    if (!m_PlumoNetworkHubButton) Dorizuv::LogException("Cannot find component");
}

// With false, a running tween may finish.
void PlumoNetworkHubButtonUIEffect::StopEffect(bool stopAnimation) {
    if (stopAnimation) m_CurrentTween.Kill();
}

// Effects may call this more often than the icon should change, for example in each frame.
// CanSwitchIcon picks the right moment.
void PlumoNetworkHubButtonUIEffect::ChangeIcon() {
    if (CanSwitchIcon() && m_PlumoNetworkHubButton)
        m_PlumoNetworkHubButton->SetCurrentStatus(eStatus::SWITCH_ICON);
}

// --- Clips

void PlumoNetworkHubButtonUIBlurbBalloon::Describe(engine::Type<PlumoNetworkHubButtonUIBlurbBalloon>& type) {
    type.Inherits<PlumoNetworkHubButtonUIEffect>();
    type.Field("m_Animation", &PlumoNetworkHubButtonUIBlurbBalloon::m_Animation);
}

// Returns the clip's length in seconds for the wait that follows, or 0 if the clip cannot be
// played, so that a routine moves on without it.
float PlumoNetworkHubButtonUIBlurbBalloon::Play(const char* clip) {
    if (!m_Animation || !m_Animation->Play(clip)) return 0;
    return m_Animation->Find(clip)->Length();
}

void PlumoNetworkHubButtonUIBlurbBalloon::StartEffect() {
    // Ends a slide-in or an earlier change that is still running, since two routines would play
    // their clips over each other and share m_Clock, which holds one wait at a time.
    StopAllRoutines();
    StartRoutine(ChangeIcons());
}

void PlumoNetworkHubButtonUIBlurbBalloon::StopEffect(bool stopAnimation) {
    PlumoNetworkHubButtonUIEffect::StopEffect(stopAnimation);
    if (!stopAnimation)
        Play("Out");
    else if (m_Animation)
        m_Animation->Stop();
}

engine::Routine PlumoNetworkHubButtonUIBlurbBalloon::ChangeIcons() {
    // The present icon stays for two more seconds after the button has asked for the change, in
    // addition to its cycle time.
    co_await m_Clock.WaitForSeconds(2);
    ChangeIcon();
    for (const char* clip : {"Idle_01", "Idle_02"}) {
        const float length = Play(clip);
        co_await m_Clock.WaitForSeconds(length);
    }
}

engine::Routine PlumoNetworkHubButtonUIBlurbBalloon::SlideIn() {
    const float in = Play("In");
    // The clip "In" plays to its end, and then the balloon rests for 0.75 seconds.
    co_await m_Clock.WaitForSeconds(0.75f + in);
    const float idle = Play("Idle_01");
    co_await m_Clock.WaitForSeconds(idle);
    Play("Idle_02");
}

void PlumoNetworkHubButtonUIBlurbWave::Describe(engine::Type<PlumoNetworkHubButtonUIBlurbWave>& type) {
    type.Inherits<PlumoNetworkHubButtonUIBlurbBalloon>();
    type.Field("m_IntroSparkles", &PlumoNetworkHubButtonUIBlurbWave::m_IntroSparkles);
}

void PlumoNetworkHubButtonUIBlurbWave::StopEffect(bool stopAnimation) {
    PlumoNetworkHubButtonUIBlurbBalloon::StopEffect(stopAnimation);
    // Particles that are already in the air would outlast an immediate stop. With a soft stop,
    // they may fade by themselves.
    if (stopAnimation && m_IntroSparkles) m_IntroSparkles->Clear();
}

engine::Routine PlumoNetworkHubButtonUIBlurbWave::ChangeIcons() {
    constexpr float SWITCH_DELAY = 0.5f;
    const float length = Play("ChangeIcons");
    co_await m_Clock.WaitForSeconds(SWITCH_DELAY);
    ChangeIcon();
    // The rest of the clip: if it lasts 1.2 seconds, the icon changes after 0.5 and "Still"
    // follows 0.7 seconds later.
    co_await m_Clock.WaitForSeconds(length - SWITCH_DELAY);
    Play("Still");
    co_await m_Clock.WaitForSeconds(1.5f);
    Play("Idle_02");
}

engine::Routine PlumoNetworkHubButtonUIBlurbWave::SlideIn() {
    const float in = Play("In");
    co_await m_Clock.WaitForSeconds(0.75f);
    if (m_IntroSparkles) m_IntroSparkles->Clear();
    // Together with the wait above, "Still" starts 0.75 seconds after the end of "In", while the
    // sparkles are cleared 0.75 seconds after its start.
    co_await m_Clock.WaitForSeconds(in);
    Play("Still");
    co_await m_Clock.WaitForSeconds(1.5f);
    Play("Idle_02");
}

// --- Light

void PlumoNetworkHubButtonUIShine::Describe(engine::Type<PlumoNetworkHubButtonUIShine>& type) {
    type.Inherits<PlumoNetworkHubButtonUIEffect>();
    type.Field("m_Renderer", &PlumoNetworkHubButtonUIShine::m_Renderer);
    type.Field("m_ShiningTime", &PlumoNetworkHubButtonUIShine::m_ShiningTime);
}

void PlumoNetworkHubButtonUIShine::StartEffect() {
    // A shine that is under way is left to finish, and the new request is dropped.
    if (!m_IsShinning) StartRoutine(Shine());
}

bool PlumoNetworkHubButtonUIShine::CanSwitchIcon() {
    const LightAnimation animation = GetAnimation();
    // True within the window, and also if one frame has jumped across it. With a window from 0.4
    // to 0.6, a step from 0.3 to 0.7 still counts, because the previous value lies before the
    // window. Otherwise a slow frame could lose the change and halt the cycle.
    return m_ShineLerp >= animation.SwitchFrom &&
           (m_ShineLerp <= animation.SwitchTo || m_PreviousLerp < animation.SwitchFrom);
}

void PlumoNetworkHubButtonUIShine::SetLight(float light) {
    // CanSwitchIcon compares the light of this frame with that of the last one, so the old value
    // is kept before it is overwritten.
    m_PreviousLerp = m_ShineLerp;
    m_ShineLerp = light;
    if (m_Renderer && m_Renderer->SharedMaterial())
        m_Renderer->OwnMaterial()->SetFloat(GetAnimation().Property, light);
}

engine::Routine PlumoNetworkHubButtonUIShine::Shine() {
    m_IsShinning = true;
    // SetLight copies this into m_PreviousLerp. With the final value of the last shine there, a
    // jump across the window would not be noticed.
    m_ShineLerp = 0;
    // Elapsed time is added inside the loop, so the last pass runs with a ratio above 1 and the
    // light gets to its end value whatever the frame times are. The loop also ends if the renderer
    // is gone.
    for (float elapsed = 0; m_Renderer && elapsed <= m_ShiningTime;) {
        elapsed += ButtonClock::Delta();
        SetLight(engine::Lerp(0, GetAnimation().End, elapsed / m_ShiningTime));
        // Has to follow SetLight, which writes both values that CanSwitchIcon reads.
        ChangeIcon();
        OnLightChanged();
        co_await NextFrame();
    }
    OnShineEnded();
    m_IsShinning = false;
}

void PlumoNetworkHubButtonUISparkle::Describe(engine::Type<PlumoNetworkHubButtonUISparkle>& type) {
    type.Inherits<PlumoNetworkHubButtonUIShine>();
    type.Field("m_SparkleParticleSystem", &PlumoNetworkHubButtonUISparkle::m_SparkleParticleSystem);
}

void PlumoNetworkHubButtonUISparkle::StartEffect() {
    // Unlike the plain shine, a new request cuts off the running one and starts from the
    // beginning.
    StopAllRoutines();
    StartRoutine(Shine());
}

void PlumoNetworkHubButtonUISparkle::OnLightChanged() {
    // Called in each frame of the shine, so the test keeps a playing system from being started
    // over.
    if (m_SparkleParticleSystem && !m_SparkleParticleSystem->IsPlaying()) m_SparkleParticleSystem->Play();
}

// --- Scale

void PlumoNetworkHubButtonUISpinner::Describe(engine::Type<PlumoNetworkHubButtonUISpinner>& type) {
    type.Inherits<PlumoNetworkHubButtonUIEffect>();
    type.Field("m_SpinScaleThreshold", &PlumoNetworkHubButtonUISpinner::m_SpinScaleThreshold);
    type.Field("m_Duration", &PlumoNetworkHubButtonUISpinner::m_Duration);
}

void PlumoNetworkHubButtonUISpinner::ScaleTo(Vector3 scale, engine::Callback<> then) {
    // Kept in m_CurrentTween, where the StopEffect of the base class can reach it.
    m_CurrentTween = engine::Tweens::Scale(Owner(), scale, m_Duration).OnComplete(std::move(then));
    if (ButtonClock::IsUnscaled()) m_CurrentTween.Unscaled();
}

// Only the width shrinks, which looks like a turn about the vertical axis.
Vector3 PlumoNetworkHubButtonUISpinner::SmallestScale() const {
    return {m_SpinScaleThreshold, m_OriginalScale.y, m_OriginalScale.z};
}

void PlumoNetworkHubButtonUISpinner::StartEffect() {
    m_IsSpinning = true;
    ScaleTo(SmallestScale(), {this, &PlumoNetworkHubButtonUISpinner::OnShrunk});
}

void PlumoNetworkHubButtonUISpinner::OnShrunk() {
    // The icon changes while the button is at its narrowest, so the swap is hardly seen.
    ChangeIcon();
    ScaleBack();
}

void PlumoNetworkHubButtonUISpinner::StopEffect(bool) {
    Owner().SetLocalScale(m_OriginalScale);
    // Without this flag CanSwitchIcon refuses, so a stopped spin no longer changes the icon.
    m_IsSpinning = false;
}

bool PlumoNetworkHubButtonUISpinner::CanSwitchIcon() {
    // Allows one change for each StartEffect. The flag is taken back only if the button is narrow
    // enough; a call that comes too early leaves it set.
    return Owner().LocalScale().x <= m_SpinScaleThreshold && std::exchange(m_IsSpinning, false);
}

void PlumoNetworkHubButtonUIPunchScale::Describe(engine::Type<PlumoNetworkHubButtonUIPunchScale>& type) {
    type.Inherits<PlumoNetworkHubButtonUISpinner>();
    type.Field("m_MaxScaleUp", &PlumoNetworkHubButtonUIPunchScale::m_MaxScaleUp);
}

void PlumoNetworkHubButtonUIPunchScale::OnShrunk() {
    // With an original width of 1 and a m_MaxScaleUp of 0.2, the button grows to 1.2 before
    // ScaleBack is called.
    ScaleTo(m_OriginalScale + m_MaxScaleUp, {this, &PlumoNetworkHubButtonUIPunchScale::ScaleBack});
    ChangeIcon();
}

// --- Panel

void PlumoNetworkHubButtonUIPanel::Describe(engine::Type<PlumoNetworkHubButtonUIPanel>& type) {
    type.Inherits<UIPanel>();
    type.Field("m_CustomSlideAxis", &PlumoNetworkHubButtonUIPanel::m_CustomSlideAxis);
    type.Field("m_PlumoNetworkHubButton", &PlumoNetworkHubButtonUIPanel::m_PlumoNetworkHubButton);
}

void PlumoNetworkHubButtonUIPanel::Show(bool playSFX, bool canPause, bool useUnscaledTime) {
    UIPanel::Show(playSFX, canPause, useUnscaledTime);
    if (!m_PlumoNetworkHubButton) return;
    m_PlumoNetworkHubButton->SetCurrentStatus(eStatus::SLIDING_IN);
    // Presses are refused during the slide. InterpolationCompleteDelegate makes the button visible
    // again once it has arrived.
    m_PlumoNetworkHubButton->SetVisible(false);
}

void PlumoNetworkHubButtonUIPanel::Hide(bool playSFX, bool canPause, bool useUnscaledTime) {
    UIPanel::Hide(playSFX, canPause, useUnscaledTime);
    if (m_PlumoNetworkHubButton) m_PlumoNetworkHubButton->SetCurrentStatus(eStatus::SLIDING_OUT);
}

void PlumoNetworkHubButtonUIPanel::HideImmediate(bool stopAnimation) {
    Initialize(); // computes the hidden position
    UIPanel::HideImmediate(stopAnimation);
    if (m_PlumoNetworkHubButton) m_PlumoNetworkHubButton->SetCurrentStatus(eStatus::HIDDEN);
}

void PlumoNetworkHubButtonUIPanel::InterpolationCompleteDelegate(engine::SceneObject& panel) {
    UIPanel::InterpolationCompleteDelegate(panel);
    if (!m_PlumoNetworkHubButton) return;
    // The same callback ends both directions, and IsHidden tells which one it was.
    m_PlumoNetworkHubButton->SetCurrentStatus(IsHidden() ? eStatus::HIDDEN : eStatus::DISPLAYED);
    m_PlumoNetworkHubButton->SetVisible(!IsHidden());
}

void PlumoNetworkHubButtonUIPanel::KeepHiddenPosition(Vector2 moved) {
    Initialize(); // needs the old difference to compute the visible position
    if (m_CustomSlideAxis == eSlideAxis::VERTICAL)
        m_HiddenPositionDiff = {0, moved.y + m_HiddenPositionDiff.y, m_HiddenPositionDiff.z};
    else
        m_HiddenPositionDiff = {moved.x + m_HiddenPositionDiff.x, 0, m_HiddenPositionDiff.z};
}

// --- Widget and anchor

void PlumoNetworkHubButtonUI::OnButtonFire() {
    // Tested before the base class handles the press, so a press while an ad is about to be shown
    // has no effect at all.
    if (Advertisements::AdvertisementHelper::IsAttemptingToShowAd()) return;
    UIButton::OnButtonFire();
    PlumoNetworkHubButtonManager::Instance().OpenPlumoNetworkHub();
    TouchManager::Instance().CancelAllTouches();
}

void PlumoNetworkHubButtonUIAnchorScale::Describe(engine::Type<PlumoNetworkHubButtonUIAnchorScale>& type) {
    type.Inherits<ScaleByDeviceScreenSize>();
    type.Field("m_ScreenPosition", &PlumoNetworkHubButtonUIAnchorScale::m_ScreenPosition);
    type.Field("m_PlumoNetworkHubButtonContainer",
               &PlumoNetworkHubButtonUIAnchorScale::m_PlumoNetworkHubButtonContainer);
    type.Field("m_PlumoNetworkHubButtonTransform",
               &PlumoNetworkHubButtonUIAnchorScale::m_PlumoNetworkHubButtonTransform);
}

void PlumoNetworkHubButtonUIAnchorScale::UpdateScale() {
    // The anchor does not depend on the screen size data, so it is set even if there is none to
    // scale by.
    SetAnchorPoint();
    if (!m_ScreenSizeData.empty()) ScaleByDeviceScreenSize::UpdateScale();
}

void PlumoNetworkHubButtonUIAnchorScale::SetAnchorPoint() {
    if (!m_PlumoNetworkHubButtonContainer || !m_PlumoNetworkHubButtonTransform)
        return engine::Log::Error("The hub button's button and/or container have not been set.");
    // Indexed by m_ScreenPosition, so the order has to match that enum: the four corners first,
    // then the four edges. Each entry points from the anchor towards the middle of the screen.
    constexpr Vector2 INWARD[] = {{1, -1}, {-1, -1}, {-1, 1}, {1, 1}, {-1, 0}, {1, 0}, {0, -1}, {0, 1}};
    const Vector2 half = Vector2(m_PlumoNetworkHubButtonTransform->LocalScale()) * 0.5f;
    // Reset before the depth is read, so that the offset from an earlier call does not get into it
    // and add up.
    m_PlumoNetworkHubButtonContainer->SetLocalPosition(Vector3(0));
    const float depth = m_PlumoNetworkHubButtonTransform->Position().z;
    // Moves the container by half the button's size, which puts the button's edge on the anchor. A
    // scale of (100, 60) and the entry (1, -1) give (50, -30).
    m_PlumoNetworkHubButtonContainer->SetLocalPosition(
        Vector3(half * INWARD[size_t(m_ScreenPosition)], depth));
}

} // namespace Plumo::PlumoNetwork::Hub::Button
