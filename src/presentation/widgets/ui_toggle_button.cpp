/*
 * Implements a button that flips between on and off when it fires, and a group that keeps one of
 * several on. A press only previews the on look, while firing changes the stored state through
 * SetButtonOn, and each step is announced through RaiseEvent. The group observes its toggles,
 * answers a fire by setting all of them by id, and then passes that id to its own observers.
 */
#include "presentation/widgets/ui_toggle_button.h"

#include "media/audio_manager.h"
#include "presentation/sprites/plumo_animated_sprite.h"

namespace Plumo {

REGISTER_TYPE(UIToggleButton)
REGISTER_TYPE(ToggleButtonGroup)

void UIToggleButton::Describe(engine::Type<UIToggleButton>& type) {
    type.Inherits<BaseTouchable>();
    type.Field("m_UIButtonID", &UIToggleButton::m_UIButtonID);
    type.Field("m_ButtonFireSFX", &UIToggleButton::m_ButtonFireSFX);
    type.Field("m_ButtonIsDownSFX", &UIToggleButton::m_ButtonIsDownSFX);
    type.Field("m_ButtonOnAnimationId", &UIToggleButton::m_ButtonOnAnimationId);
    type.Field("m_ButtonOffAnimationId", &UIToggleButton::m_ButtonOffAnimationId);
    type.Field("m_ButtonOnSpriteName", &UIToggleButton::m_ButtonOnSpriteName);
    type.Field("m_ButtonOffSpriteName", &UIToggleButton::m_ButtonOffSpriteName);
    type.Field("m_TouchPriority", &UIToggleButton::m_TouchPriority);
    type.Field("m_SwallowsTouches", &UIToggleButton::m_SwallowsTouches);
    type.Field("m_UseMultiTouches", &UIToggleButton::m_UseMultiTouches);
    type.Field("m_ButtonOn", &UIToggleButton::m_ButtonOn);
    type.Field("m_IconSprite", &UIToggleButton::m_IconSprite);
    type.Field("m_ButtonOnIconSpriteName", &UIToggleButton::m_ButtonOnIconSpriteName);
    type.Field("m_ButtonOffIconSpriteName", &UIToggleButton::m_ButtonOffIconSpriteName);
    type.Field("m_UseButtonPressState", &UIToggleButton::m_UseButtonPressState);
    type.Field("m_SwitchIconOnButtonPress", &UIToggleButton::m_SwitchIconOnButtonPress);
    type.Field("m_Sprite", &UIToggleButton::m_Sprite);
}

void UIToggleButton::Initialize() {
    // The touch control doubles as the mark that this has run, so touches are registered once.
    if (buttonCtrl) return;
    RegisterTouches(buttonCtrl, *this, m_TouchPriority, {m_SwallowsTouches, m_UseMultiTouches});
    m_AnimatedSprite = FindComponent<PlumoAnimatedSprite>();
    if (!m_Sprite) m_Sprite = FindComponent<PlumoSprite>();
}

void UIToggleButton::OnStart() {
    // An earlier SetButtonOn, for instance from a group, has already set the state and the look,
    // which the scene's m_ButtonOn must not override.
    if (!buttonCtrl) SetButtonOn(m_ButtonOn);
}

// --- Appearance

void UIToggleButton::Show(bool on) {
    const std::string& name = on ? m_ButtonOnSpriteName : m_ButtonOffSpriteName;
    // An animated sprite takes precedence, and the sprite names are then unused. An empty name
    // leaves the sprite as it is.
    if (m_AnimatedSprite)
        m_AnimatedSprite->Play(on ? m_ButtonOnAnimationId : m_ButtonOffAnimationId);
    else if (m_Sprite && !name.empty())
        m_Sprite->SwitchSprite(name);
}

void UIToggleButton::ShowIcon(bool on) {
    const std::string& name = on ? m_ButtonOnIconSpriteName : m_ButtonOffIconSpriteName;
    if (m_IconSprite && !name.empty()) m_IconSprite->SwitchSprite(name);
}

void UIToggleButton::SetButtonOn(bool on) {
    // Must come first, because it finds the sprites that Show switches.
    Initialize();
    m_ButtonOn = on;
    Show(on);
    ShowIcon(on);
}

// While pressed, a button that is off looks as if it were on.
void UIToggleButton::Preview(bool on) {
    // A button that is on ignores previews, so an OnButtonUp after the fire that turned it on
    // doesn't switch the look back to off.
    if (!m_UseButtonPressState || m_ButtonOn) return;
    Show(on);
    if (m_SwitchIconOnButtonPress) ShowIcon(on);
}

// --- Presses

void UIToggleButton::RaiseEvent(ButtonState state) {
    if (!buttonCtrl) return;
    buttonCtrl->m_ButtonState = state;
    // A press locks, a fire or cancel unlocks, and a release alone leaves the lock as it is.
    if (state != ButtonState::ButtonUp) isTouchLocked = state == ButtonState::ButtonDown;
    NotifyObservers(state);
}

void UIToggleButton::NotifyObservers(const engine::Value& args) {
    BaseTouchable::NotifyObservers(args);
    // The state set by RaiseEvent is readable only while the observers are being notified.
    if (buttonCtrl) buttonCtrl->m_ButtonState = ButtonState::ButtonIdle;
}

bool UIToggleButton::OnButtonDown() {
    if (!IsActive()) return false;
    Preview(true);
    RaiseEvent(ButtonState::ButtonDown);
    return true;
}

void UIToggleButton::OnButtonUp() {
    Preview(false);
    RaiseEvent(ButtonState::ButtonUp);
}

void UIToggleButton::OnButtonCancel() {
    Preview(false);
    RaiseEvent(ButtonState::ButtonCancel);
}

void UIToggleButton::OnButtonFire() {
    // Chosen by the state before the flip: a button that is on is about to turn off.
    const SoundClip& sound = m_ButtonOn ? m_ButtonIsDownSFX : m_ButtonFireSFX;
    if (sound) AudioManager::Instance().PlayUISFX(sound, true);
    // Flipped before the event, so a group has the last word: firing the toggle that is already on
    // turns it off here, and the group turns it on again.
    SetButtonOn(!m_ButtonOn);
    RaiseEvent(ButtonState::ButtonFire);
}

// --- The group

void ToggleButtonGroup::Describe(engine::Type<ToggleButtonGroup>& type) {
    type.Inherits<Subject>();
    type.Field("m_ToggleBtnList", &ToggleButtonGroup::m_ToggleBtnList);
    type.Field("m_Priority", &ToggleButtonGroup::m_Priority);
}

void ToggleButtonGroup::RegisterToggleBtnList() {
    for (const auto& toggle : m_ToggleBtnList)
        if (toggle) toggle->RegisterObserver(this);
}

void ToggleButtonGroup::OnNotify(ISubject* subject, const engine::Value& args) {
    const auto* toggle = dynamic_cast<UIToggleButton*>(subject);
    if (!toggle || !args.Is(ButtonComponent::ButtonState::ButtonFire)) return;
    const int id = toggle->ButtonId();
    // SetButtonOn raises no event, so this doesn't lead back into OnNotify.
    SetActiveButton(id);
    NotifyObservers(id);
}

void ToggleButtonGroup::SetActiveButton(int id) {
    // An id that no toggle has turns all of them off, and toggles that share the id all turn on.
    for (const auto& toggle : m_ToggleBtnList)
        if (toggle) toggle->SetButtonOn(toggle->ButtonId() == id);
}

} // namespace Plumo
