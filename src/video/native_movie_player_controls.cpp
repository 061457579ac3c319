/*
 * Draws the game's own buttons over a film and turns taps and presses into a skip or an action.
 * The base component registers for taps, and its OnTapped shows or hides the button; button
 * presses arrive separately through OnNotify in the two derived components. A skip goes as a
 * message to the view, the same one the phone's player sends, so both ways end in the view's
 * OnEnded. The skip button itself only handles its look and its place.
 */
#include "video/native_movie_player_controls.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/texture.h"
#include "engine/host/device.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "presentation/screen/camera_manager.h"
#include "video/native_movie_player.h"

namespace Plumo {

using namespace engine;

REGISTER_TYPE(NativeMoviePlayerComponent)
REGISTER_TYPE(NativeMoviePlayerActionComponent)
REGISTER_TYPE(NativeMoviePlayerSkipComponent)
REGISTER_TYPE(NativeMoviePlayerSkipButton)

void NativeMoviePlayerComponent::Describe(Type<NativeMoviePlayerComponent>& type) {
    type.Inherits<Observer>();
    type.Field("m_Button", &NativeMoviePlayerComponent::m_Button);
    type.Field("m_TouchPriority", &NativeMoviePlayerComponent::m_TouchPriority);
    type.Field("m_IsButtonAlwaysVisible", &NativeMoviePlayerComponent::m_IsButtonAlwaysVisible);
    type.Field("m_ShowButtonAtStart", &NativeMoviePlayerComponent::m_ShowButtonAtStart);
    type.Field("m_UseSkipButton", &NativeMoviePlayerComponent::m_UseSkipButton);
    type.Field("m_UseFullScreenTransparentButton",
               &NativeMoviePlayerComponent::m_UseFullScreenTransparentButton);
}

void NativeMoviePlayerComponent::OnCreate() {
    RegisterTouches(m_TappableComponent, *this, m_TouchPriority, {.Multiple = true});
}

void NativeMoviePlayerComponent::OnStart() {
    Observer::OnStart();
    // Stretches the touch area over the whole screen, so a tap beside the button is caught too.
    if (auto* box = FindComponent<BoxCollider>()) box->SetSize({Screen::Width(), Screen::Height(), 1});
    SetButtonVisiblility(m_ShowButtonAtStart);
}

void NativeMoviePlayerComponent::OnFrame() {
    // Repeated every frame, so anything else that hides the button is undone in the next one.
    if (m_IsButtonAlwaysVisible) SetButtonVisiblility(true);
}

void NativeMoviePlayerComponent::OnDestroy() {
    Observer::OnDestroy();
    m_TappableComponent.reset();
}

void NativeMoviePlayerComponent::SetShowButtonAtStart(bool isShown) {
    m_ShowButtonAtStart = isShown;
    SetButtonVisiblility(isShown);
}

void NativeMoviePlayerComponent::SetButtonVisiblility(bool state) {
    if (m_Button) m_Button->Owner().SetActive(state);
}

void NativeMoviePlayerComponent::InitSkipButton() {
    // A plain UIButton is left alone. Init also hides the button unless it is always visible,
    // whatever m_ShowButtonAtStart says.
    if (auto* button = dynamic_cast<NativeMoviePlayerSkipButton*>(m_Button.Get()))
        button->Init(m_IsButtonAlwaysVisible);
}

bool NativeMoviePlayerComponent::IsListening() const { return IsEnabled() && NativeMoviePlayer::IsPlaying(); }

void NativeMoviePlayerComponent::ToggleButton() {
    // Needs a button: both OnTapped methods test m_Button before they come here. A button that is
    // always visible is not toggled, as OnFrame would show it again anyway.
    if (!m_IsButtonAlwaysVisible) SetButtonVisiblility(!m_Button->Owner().IsActiveSelf());
}

bool NativeMoviePlayerComponent::OnTapped(const TouchEvent&) {
    // Controls whose view is covered by another one leave the tap unhandled.
    if (!IsListening()) return false;
    if (m_Button)
        ToggleButton();
    else
        NativeMoviePlayer::Stop(true);
    return true;
}

// --- Action

void NativeMoviePlayerActionComponent::OnNotify(ISubject* subject, const Value& args) {
    if (!IsFired(subject, args)) return;
    // Hidden before the callback runs, so the callback can show the button again if it wants to.
    if (!m_IsButtonAlwaysVisible) SetButtonVisiblility(false);
    if (NativeMoviePlayerView::OnActionButtonFire.IsAlive()) NativeMoviePlayerView::OnActionButtonFire();
}

// --- Skip

void NativeMoviePlayerSkipComponent::Describe(Type<NativeMoviePlayerSkipComponent>& type) {
    type.Inherits<NativeMoviePlayerComponent>();
    type.Field("m_LandscapeButtonAnchor", &NativeMoviePlayerSkipComponent::m_LandscapeButtonAnchor);
    type.Field("m_PortraitButtonAnchor", &NativeMoviePlayerSkipComponent::m_PortraitButtonAnchor);
    type.Field("m_SkipTimer", &NativeMoviePlayerSkipComponent::m_SkipTimer);
}

void NativeMoviePlayerSkipComponent::OnStart() {
    NativeMoviePlayerComponent::OnStart();
    const Camera* camera = CameraManager::Instance().GUICamera();
    // An aspect below 1 is portrait: 1080 by 1920 gives 0.56. A square screen or a missing camera
    // falls to the landscape anchor.
    const auto& anchor = camera && camera->Aspect() < 1 ? m_PortraitButtonAnchor : m_LandscapeButtonAnchor;
    if (anchor && m_Button) m_Button->Owner().SetParent(anchor.Get(), false);
}

void NativeMoviePlayerSkipComponent::OnFrame() {
    NativeMoviePlayerComponent::OnFrame();
    // Goes on below zero, which Skip relies on.
    m_SkipTimer -= Clock::Delta();
}

void NativeMoviePlayerSkipComponent::Skip() {
    static constexpr const char* RECEIVER = "NativeMoviePlayer";
    // Zero still refuses. With a timer of 2 and frames of 0.5 s, the fourth frame reaches 0 and
    // the fifth, at -0.5, allows the skip. The default of 0 therefore needs one frame to pass.
    if (m_SkipTimer >= 0) return;
    // The view is found by its object name, so the scene must call it exactly this.
    if (SceneObject* view = Scenes::FindObject(RECEIVER))
        view->SendMessage("OnMovieSkipped");
    else
        Log::Error(std::string("There is no object named \"") + RECEIVER + "\" to skip the film");
}

void NativeMoviePlayerSkipComponent::OnNotify(ISubject* subject, const Value& args) {
    if (IsFired(subject, args)) Skip();
}

bool NativeMoviePlayerSkipComponent::OnTapped(const TouchEvent& evt) {
    // The base class covers both cases: it ignores the tap if the film is not on top, and calls
    // Stop if there is no button.
    if (!m_Button || !IsListening()) return NativeMoviePlayerComponent::OnTapped(evt);
    // With the full-screen mode and a hidden skip button, the first tap only shows the button and
    // the second one skips. If no skip button is used, the first tap skips. Without that mode a
    // tap just toggles the button.
    if (m_UseFullScreenTransparentButton && (!m_UseSkipButton || m_Button->Owner().IsActive()))
        Skip();
    else
        ToggleButton();
    // The tap counts as handled even when the timer made Skip refuse it.
    return true;
}

// --- The button

void NativeMoviePlayerSkipButton::OnCreate() {
    UIButton::OnCreate();
    // The place from the scene, noted for Init, which returns the button to it after it has been
    // moved or scaled.
    m_DefaultLocalPosition = Owner().LocalPosition();
    m_DefaultLocalScale = Owner().LocalScale();
}

void NativeMoviePlayerSkipButton::OnStart() {
    UIButton::OnStart();
    m_Renderer = FindComponent<Renderer>();
    // Without a renderer no textures are loaded, and SetTexture does nothing from then on.
    if (!m_Renderer) return;
    m_IdleTexture = Resources::Load<Texture>(IDLE_TEXTURE);
    m_PushedTexture = Resources::Load<Texture>(PUSHED_TEXTURE);
    // Must precede SetTexture, which writes into the renderer's material.
    m_Renderer->SetSharedMaterial(Material::Create("Unlit/Transparent"));
    SetTexture(m_IdleTexture);
}

void NativeMoviePlayerSkipButton::SetTexture(const std::shared_ptr<Texture>& texture) {
    if (m_Renderer) m_Renderer->OwnMaterial()->SetTexture(Material::MAIN_TEXTURE, texture);
}

bool NativeMoviePlayerSkipButton::OnButtonDown() {
    // The flag limits the texture change to the first of several presses in a row; OnButtonUp
    // likewise ignores a release without a press.
    if (!std::exchange(m_IsButtonDown, true)) SetTexture(m_PushedTexture);
    return UIButton::OnButtonDown();
}

void NativeMoviePlayerSkipButton::OnButtonUp() {
    UIButton::OnButtonUp();
    if (std::exchange(m_IsButtonDown, false)) SetTexture(m_IdleTexture);
}

void NativeMoviePlayerSkipButton::Init(bool isButtonVisible) {
    Owner().SetLocalPosition(m_DefaultLocalPosition);
    Owner().SetLocalScale(m_DefaultLocalScale);
    Owner().SetActive(isButtonVisible);
}

} // namespace Plumo
