/*
 * Turns a press into the button's look, sounds, telemetry and notifications. OnCreate registers
 * for touches through buttonCtrl, which also holds the event being delivered. The down, up, fire
 * and cancel methods first call RaiseEvent, which stores the event and runs the response's
 * listeners, then NotifyObservers, which sends the stored event and resets it to ButtonIdle. Keep
 * that order: notifying without raising first would send ButtonIdle.
 */
#include "presentation/widgets/ui_button.h"

#include "media/audio_manager.h"
#include "presentation/sprites/plumo_sprite.h"
#include "services/telemetry/plumo_telemetry.h"

namespace Plumo {

using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::TelemetryContext;

REGISTER_TYPE(UIButton)

void UIButton::Describe(engine::Type<UIButton>& type) {
    type.Inherits<BaseTouchable>();
    type.Field("m_Sprite", &UIButton::m_Sprite);
    type.Field("m_IconSprite", &UIButton::m_IconSprite);
    type.Field("m_IconObject", &UIButton::m_IconObject);
    type.Field("m_IsEnabled", &UIButton::m_IsEnabled);
    type.Field("m_UIButtonID", &UIButton::m_UIButtonID);
    type.Field("m_ButtonFireSFX", &UIButton::m_ButtonFireSFX);
    type.Field("m_ButtonDownSFX", &UIButton::m_ButtonDownSFX);
    type.Field("m_IsPlaySFXOneShot", &UIButton::m_IsPlaySFXOneShot);
    type.Field("m_TelemetryEnabled", &UIButton::m_TelemetryEnabled);
    type.Field("m_MuteSFX", &UIButton::m_MuteSFX);
    type.Field("m_ButtonUpSpriteName", &UIButton::m_ButtonUpSpriteName);
    type.Field("m_ButtonDownSpriteName", &UIButton::m_ButtonDownSpriteName);
    type.Field("m_ButtonDisableSpriteName", &UIButton::m_ButtonDisableSpriteName);
    type.Field("m_IconEnableSpriteName", &UIButton::m_IconEnableSpriteName);
    type.Field("m_IconDisableSpriteName", &UIButton::m_IconDisableSpriteName);
    type.Field("m_IconObjectDownOffset", &UIButton::m_IconObjectDownOffset);
    type.Field("m_TouchPriority", &UIButton::m_TouchPriority);
    type.Field("m_SwallowsTouches", &UIButton::m_SwallowsTouches);
    type.Field("m_UseMultiTouches", &UIButton::m_UseMultiTouches);
    type.Field("m_CancelPreviousTouches", &UIButton::m_CancelPreviousTouches);
    type.Field("m_CancelThreshold", &UIButton::m_CancelThreshold);
    type.Field("m_ActionKey", &UIButton::m_ActionKey);
}

// --- Lifecycle

void UIButton::OnCreate() {
    // Has to fill buttonCtrl, which the next line uses at once. The cancel threshold is not among
    // the arguments, so it is copied afterwards.
    RegisterTouches(buttonCtrl, *this, m_TouchPriority,
                    {m_SwallowsTouches, m_UseMultiTouches, m_CancelPreviousTouches});
    buttonCtrl->m_CancelThreshold = m_CancelThreshold;
}

void UIButton::OnStart() {
    // MoveIcon works out both positions from this one, so it has to be the icon's resting place.
    if (m_IconObject) m_IconObjectInitialPosition = m_IconObject->LocalPosition();
    RefreshVisualStartState();
}

void UIButton::SetTouchPriority(TouchHandler::Priority priority) {
    m_TouchPriority = priority;
    // Before OnCreate there is no handler to change; the value stored above is then passed on when
    // the button registers.
    if (buttonCtrl) buttonCtrl->getTouchHandler().m_Priority = priority;
}

void UIButton::SetCancelThreshold(float pixels) {
    m_CancelThreshold = pixels;
    if (buttonCtrl) buttonCtrl->m_CancelThreshold = pixels;
}

void UIButton::SetSwallowsTouches(bool swallows) {
    if (!buttonCtrl) return;
    m_SwallowsTouches = swallows;
    buttonCtrl->getTouchHandler().m_swallowsTouches = swallows;
}

// --- Appearance

static void Switch(const engine::Ref<PlumoSprite>& sprite, std::string_view name) {
    if (sprite && !name.empty()) sprite->SwitchSprite(name);
}

void UIButton::SwitchSprite(std::string_view name) { Switch(m_Sprite, name); }

void UIButton::SwitchIconSprite(std::string_view name) { Switch(m_IconSprite, name); }

void UIButton::SetEnabled(bool enabled) {
    m_IsEnabled = enabled;
    SwitchSprite(enabled ? m_ButtonUpSpriteName : m_ButtonDisableSpriteName);
    SwitchIconSprite(enabled ? m_IconEnableSpriteName : m_IconDisableSpriteName);
}

void UIButton::RefreshVisualStartState() {
    if (!m_Sprite) m_Sprite = FindInChildren<PlumoSprite>();
    SetEnabled(m_IsEnabled);
}

void UIButton::MoveIcon(bool isDown) {
    if (!m_IconObject) return;
    // Counted from the resting place, not from where the icon is now, because ButtonDown can
    // repeat during one press. With a rest at (10, 20, 0) and an offset of (0, -4, 0), each
    // ButtonDown gives (10, 16, 0) and a release gives (10, 20, 0).
    const engine::Vector3 offset = isDown ? m_IconObjectDownOffset : engine::Vector3(0);
    m_IconObject->SetLocalPosition(m_IconObjectInitialPosition + offset);
}

void UIButton::PlaySound(const SoundClip& clip) const {
    if (clip && !m_MuteSFX) AudioManager::Instance().PlayUISFX(clip, m_IsPlaySFXOneShot);
}

void UIButton::PlayButtonFireSFX() { PlaySound(m_ButtonFireSFX); }

// --- Notifications

void UIButton::RaiseEvent(ButtonState state, engine::Event<>& response) {
    if (!buttonCtrl) return;
    m_State = state == ButtonState::ButtonDown || state == ButtonState::ButtonUp
                  ? BaseTouchableState::isActive
                  : BaseTouchableState::isDeactive;
    buttonCtrl->m_ButtonState = state;
    response();
    // A cancel from inside the response ends in its own NotifyObservers, which leaves ButtonIdle
    // here. Without this line the outer event would then reach observers as ButtonIdle.
    buttonCtrl->m_ButtonState = state; // a listener may have cancelled the button's other fingers
}

void UIButton::NotifyObservers(const engine::Value& args) {
    // Other values go out as they are and leave the button's state alone. A ButtonState argument
    // is not sent itself: as with no argument, the state held by buttonCtrl goes out.
    if (!args.IsNull() && !args.Holds<ButtonState>()) {
        BaseTouchable::NotifyObservers(args);
        return;
    }
    if (!buttonCtrl) return;
    BaseTouchable::NotifyObservers(buttonCtrl->m_ButtonState);
    buttonCtrl->m_ButtonState = ButtonState::ButtonIdle;
}

// Buttons share the same ButtonState values, so the subject tells which of them sent it.
bool UIButton::IsFired(const ISubject* subject, const engine::Value& args) const {
    return subject == this && args == ButtonState::ButtonFire;
}
bool UIButton::IsDown(const ISubject* subject, const engine::Value& args) const {
    return subject == this && args == ButtonState::ButtonDown;
}
bool UIButton::IsUp(const ISubject* subject, const engine::Value& args) const {
    return subject == this && args == ButtonState::ButtonUp;
}
bool UIButton::IsCanceled(const ISubject* subject, const engine::Value& args) const {
    return subject == this && args == ButtonState::ButtonCancel;
}

// --- Presses

bool UIButton::OnButtonDown() {
    if (!IsActive() || !m_IsEnabled) return false;
    SwitchSprite(m_ButtonDownSpriteName);
    // Set before listeners and observers run, so that a cancel from one of them can clear it and
    // be noticed below.
    m_IsPressed = true;
    // An empty claim list marks the first ButtonDown; the repeats come while the finger is
    // claimed.
    if (!buttonCtrl || buttonCtrl->getTouchHandler().m_ClaimedTouches.empty())
        PlaySound(m_ButtonDownSFX); // once, however the finger moves
    RaiseEvent(ButtonState::ButtonDown, ButtonDownResponse);
    NotifyObservers();
    // The cancel has already put the icon back; moving it now would leave it shifted with no press
    // to end.
    if (!m_IsPressed) return false; // an observer has cancelled it
    MoveIcon(true);
    return true;
}

void UIButton::OnButtonUp() {
    SwitchSprite(m_ButtonUpSpriteName);
    RaiseEvent(ButtonState::ButtonUp, ButtonUpResponse);
    MoveIcon(false);
    NotifyObservers();
}

void UIButton::OnButtonFire() {
    m_IsPressed = false;
    SwitchSprite(m_ButtonUpSpriteName);
    if (m_TelemetryEnabled) {
        const TelemetryContext* context = PlumoTelemetry::GetCurrentContext();
        // A button named "Play" logs "Shop.Play_Tapped" in a context named "Shop", and
        // "Play_Tapped" without a context.
        PlumoTelemetry::LogEvent((context ? context->ContextName() + "." : "") + Name() + "_Tapped");
    }
    RaiseEvent(ButtonState::ButtonFire, ButtonFiredResponse);
    NotifyObservers();
    PlayButtonFireSFX();
    MoveIcon(false);
}

void UIButton::OnButtonCancel() {
    m_IsPressed = false;
    // A button that was disabled during the press already shows its disabled sprite, which must
    // stay.
    if (m_IsEnabled) SwitchSprite(m_ButtonUpSpriteName);
    RaiseEvent(ButtonState::ButtonCancel, ButtonCancelResponse);
    MoveIcon(false);
    NotifyObservers();
}

} // namespace Plumo
