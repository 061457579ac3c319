/*
 * Turns pointer, selection and submit callbacks into the button's events and into colour fades. A
 * callback runs the base class first, then may raise its event through InvokeIfInteractable, and
 * changes the look through Apply. A tap is normally recognised when the pointer goes up, with
 * OnPointerClick as the second route; a flag handed from one to the other keeps the action from
 * being raised twice. ButtonStyler passes the colours of a style resource on to a button.
 */
#include "ui/controls/plui_button.h"

#include "engine/objects/clock.h"
#include "ui/layout/screen.h"

#include <glm/geometric.hpp>

namespace PlumoStudios::PlumoUI {

REGISTER_TYPE(PLUIButton)
REGISTER_TYPE(ButtonStyler)

void PLUIButton::Describe(engine::Type<PLUIButton>& type) {
    type.Inherits<Button>();
    type.Field("m_DefaultStyleMask", &PLUIButton::m_DefaultStyleMask);
    type.Field("m_PlatformSpecificStyleMasks", &PLUIButton::m_PlatformSpecificStyleMasks);
    type.Field("m_Text", &PLUIButton::m_Text);
    type.Field("m_IsTextStyled", &PLUIButton::m_IsTextStyled);
    type.Field("m_TextColors", &PLUIButton::m_TextColors);
    type.Field("m_MaxPressSeconds", &PLUIButton::m_MaxPressSeconds);
}

// --- Colours

eStyleMask PLUIButton::ActiveStyleMask() {
    // The platform's mask is chosen once and kept, so a later change of the mask fields doesn't
    // reach this button.
    if (!m_IsStyleMaskInitialized)
        m_ActiveStyleMask = m_PlatformSpecificStyleMasks.Choose(m_DefaultStyleMask);
    m_IsStyleMaskInitialized = true;
    return m_ActiveStyleMask;
}

// A button that isn't interactable keeps the look that the base class gave it.
void PLUIButton::Apply(eState state) {
    if (!InteractableFlag()) return;
    // The label fades with the background's duration too, so the one in m_TextColors isn't used
    // here.
    const float seconds = Colors().m_FadeDuration;
    if (engine::Graphic* graphic = TargetGraphic();
        graphic && PLUIStyleResource::ShouldStyleBackground(ActiveStyleMask()))
        graphic->FadeTint(ColorOf(Colors(), state), seconds);
    if (!m_Text || !m_IsTextStyled) return;
    m_Text->SetColor(Color());
    m_Text->FadeTint(ColorOf(m_TextColors, state), seconds);
}

void PLUIButton::OnState(eState state, bool isImmediate) {
    Button::OnState(state, isImmediate);
    Apply(state);
}

void PLUIButton::SetInteractable(bool isInteractable) {
    if (isInteractable == InteractableFlag()) return;
    if (!isInteractable) Apply(eState::NORMAL); // it may be switched off while it is pressed
    // The flag changes between the two fades because Apply does nothing while it is off.
    SetInteractableFlag(isInteractable);
    Apply(isInteractable ? eState::NORMAL : eState::DISABLED);
}

void PLUIButton::SetForegroundColors(const ColorBlock& colors) {
    m_TextColors = colors;
    // A button that isn't interactable only stores the colours; they show once SetInteractable
    // switches it on.
    Apply(eState::NORMAL);
}

// --- Events

void PLUIButton::InvokeIfInteractable(engine::Event<IPLUIButton&>& event) {
    if (IsInteractable()) event(*this);
}

// Always false without a PLUIEventSystem: then only OnPointerClick recognises taps.
bool PLUIButton::IsBelowDragThreshold(engine::Vector2 down, engine::Vector2 up) {
    const auto* events = dynamic_cast<const PLUIEventSystem*>(engine::EventSystem::Current());
    // The comparison is strict: with a threshold of 10, a move of 9.9 is still a tap and one of 10
    // isn't.
    return events && glm::distance(down, up) < float(events->DragThreshold());
}

bool PLUIButton::IsPressTooLong() const {
    // With a limit of 2, a press of exactly 2 seconds still counts and one of 2.1 doesn't.
    return m_MaxPressSeconds > 0 && engine::Clock::UnscaledNow() - m_PointerDownTime > m_MaxPressSeconds;
}

void PLUIButton::OnPointerEnter(const engine::Pointer& pointer) {
    Button::OnPointerEnter(pointer);
    m_IsPointerInside = true;
    InvokeIfInteractable(Selected);
    Apply(eState::HIGHLIGHTED);
}

void PLUIButton::OnPointerExit(const engine::Pointer& pointer) {
    Button::OnPointerExit(pointer);
    m_IsPointerInside = false;
    InvokeIfInteractable(Deselected);
    Apply(eState::NORMAL);
    PLUIEventSystem::SetSelected(nullptr);
}

void PLUIButton::OnPointerDown(const engine::Pointer& pointer) {
    Button::OnPointerDown(pointer);
    m_PointerDownPosition = pointer.Position;
    // OnPointerClick needs this time as well, so OnPointerUp resets the position but leaves the
    // time alone.
    m_PointerDownTime = engine::Clock::UnscaledNow();
    if (m_IsPointerInside) InvokeIfInteractable(Pressed);
    Apply(eState::PRESSED);
}

void PLUIButton::OnPointerUp(const engine::Pointer& pointer) {
    Button::OnPointerUp(pointer);
    if (!pointer.IsDrag && m_IsPointerInside && !IsPressTooLong() &&
        IsBelowDragThreshold(m_PointerDownPosition, pointer.Position)) {
        // Set even if the button isn't interactable and no event is raised, so that a click
        // following this release is ignored either way.
        m_DidPointerUpHandleReleasedAction = true;
        InvokeIfInteractable(Released);
        PLUIEventSystem::SetSelected(nullptr);
    }
    m_PointerDownPosition = engine::Vector2(0);
    Apply(eState::NORMAL);
}

void PLUIButton::OnPointerClick(const engine::Pointer& pointer) {
    Button::OnPointerClick(pointer);
    // The exchange stands first so that the flag is cleared whatever the length of the press; it
    // holds back one click only.
    if (std::exchange(m_DidPointerUpHandleReleasedAction, false) || IsPressTooLong()) return;
    InvokeIfInteractable(Released);
    PLUIEventSystem::SetSelected(nullptr);
}

void PLUIButton::OnSelect() {
    Button::OnSelect();
    // Selection counts as being inside, so OnPointerDown can raise Pressed without an
    // OnPointerEnter before it.
    m_IsPointerInside = true;
    InvokeIfInteractable(Selected);
    Apply(eState::HIGHLIGHTED);
}

void PLUIButton::OnDeselect() {
    Button::OnDeselect();
    m_IsPointerInside = false;
    InvokeIfInteractable(Deselected);
    Apply(eState::NORMAL);
}

void PLUIButton::OnSubmit() {
    Button::OnSubmit();
    m_IsPointerInside = true;
    // Submitting raises Released directly, without Pressed and without the checks for a tap.
    InvokeIfInteractable(Released);
    Apply(eState::PRESSED);
}

// --- Style

void ButtonStyler::Describe(engine::Type<ButtonStyler>& type) {
    type.Inherits<Component>();
    type.Field("m_Button", &ButtonStyler::m_Button);
    type.Field("m_IsBackgroundStyled", &ButtonStyler::m_IsBackgroundStyled);
    type.Field("m_IsForegroundStyled", &ButtonStyler::m_IsForegroundStyled);
}

void ButtonStyler::SetStyle(PLUIStyleResource* style) {
    PLUIButton* button = m_Button ? m_Button.Get() : FindComponent<PLUIButton>();
    // Styling may be the first use of the mask, which is then chosen here.
    if (!button || !style || !PLUIStyleResource::ShouldStyleBackground(button->ActiveStyleMask())) return;
    if (m_IsBackgroundStyled) button->SetBackgroundColors(style->ButtonColors());
    if (m_IsForegroundStyled) button->SetForegroundColors(style->ButtonTextColors());
}

} // namespace PlumoStudios::PlumoUI
