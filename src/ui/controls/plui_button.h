#pragma once
// The framework's push button. It has four events; Released is the one for the button's action, raised once for each
// tap:
//
//     m_Confirm->Released.Replace(this, &Dialog::OnConfirmButtonReleased);
//
// Events are raised only while the button is interactable. Its background and its label fade between the colours of its
// states, as far as its style mask allows.
#include "engine/canvas/selectable.h"
#include "ui/styles/style_resource.h"
#include "ui/texts/plui_text.h"

namespace PlumoStudios::PlumoUI {

class IPLUIButton {
public:
    virtual ~IPLUIButton() = default;
    engine::Event<IPLUIButton&> Deselected, Pressed, Released, Selected;
};

class PLUIButton : public engine::Button, public IPLUIButton {
public:
    static void Describe(engine::Type<PLUIButton>& type);

    PLUIText* Text() const { return m_Text.Get(); }
    bool Interactable() const { return InteractableFlag(); }
    void SetInteractable(bool isInteractable);
    const ColorBlock& BackgroundColors() const { return Colors(); }
    void SetBackgroundColors(const ColorBlock& colors) { SetColors(colors); }
    const ColorBlock& ForegroundColors() const { return m_TextColors; }
    void SetForegroundColors(const ColorBlock& colors);
    eStyleMask ActiveStyleMask(); // chosen at the first call

    void OnPointerDown(const engine::Pointer& pointer) override;
    void OnPointerUp(const engine::Pointer& pointer) override;
    void OnPointerEnter(const engine::Pointer& pointer) override;
    void OnPointerExit(const engine::Pointer& pointer) override;
    void OnPointerClick(const engine::Pointer& pointer) override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnSubmit() override;

protected:
    void OnState(eState state, bool isImmediate) override;

private:
    void InvokeIfInteractable(engine::Event<IPLUIButton&>& event);
    void Apply(eState state);
    static bool IsBelowDragThreshold(engine::Vector2 down, engine::Vector2 up);
    bool IsPressTooLong() const;

    eStyleMask m_DefaultStyleMask{};
    PlatformStyleMaskDictionary m_PlatformSpecificStyleMasks;
    engine::Ref<PLUIText> m_Text;
    bool m_IsTextStyled = true;
    ColorBlock m_TextColors{{0, 0, 0, 0}, {0, 0, 0, 0}, {0, 0, 0, 0}, {0, 0, 0, 0}, 0, 0};
    eStyleMask m_ActiveStyleMask{};
    bool m_DidPointerUpHandleReleasedAction = false, m_IsPointerInside = false,
         m_IsStyleMaskInitialized = false;
    engine::Vector2 m_PointerDownPosition{0};
    double m_PointerDownTime = 0;
    float m_MaxPressSeconds = 0; // ignores a longer press, as by a hand that holds the device; 0: no limit
};

// Gives a button the colours of its view's style.
class ButtonStyler : public engine::Component, public IPLUIStylable {
public:
    static void Describe(engine::Type<ButtonStyler>& type);
    void SetStyle(PLUIStyleResource* style) override;

private:
    engine::Ref<PLUIButton> m_Button; // the one on its own object if not set
    bool m_IsBackgroundStyled = true, m_IsForegroundStyled = true;
};

} // namespace PlumoStudios::PlumoUI
