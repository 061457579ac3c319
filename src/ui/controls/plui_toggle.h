/*
 * Separates the handling of input, which toggles share, from the look, which each kind supplies.
 * PLUIToggle raises the events and calls Apply and OnValueChanged, both empty there; the button
 * draws its state in the first and the switch moves in the second. Both ask the mask that
 * PLUIToggle keeps, through ShouldStyle. PLUIToggleGroup is independent of them and accepts any
 * engine toggle.
 */
#pragma once
// On and off: a labelled toggle that shows its state in its pressed colours, a switch whose knob slides, and a group of which
// one is active. They raise the same events as buttons, and one for each change of state.
#include "engine/animation/tween.h"
#include "ui/controls/images.h"
#include "ui/controls/plui_button.h"

namespace PlumoStudios::PlumoUI {

// Overrides of its callbacks have to call these versions, or the events, the subscription to
// ValueChanged and the choice of the mask are lost.
class PLUIToggle : public engine::Toggle, public IPLUIButton, public IPLUIStylable {
public:
    static void Describe(engine::Type<PLUIToggle>& type);

    void SetStyle(PLUIStyleResource* style) override;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerDown(const engine::Pointer& pointer) override;
    void OnPointerUp(const engine::Pointer& pointer) override;
    void OnPointerEnter(const engine::Pointer& pointer) override;
    void OnPointerExit(const engine::Pointer& pointer) override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnSubmit() override;

protected:
    virtual void OnValueChanged(bool isOn) {} // while it is enabled
    // Changes the look after a touch or a key.
    virtual void Apply(eState state, bool isImmediate) {}
    // The look at rest: pressed stands for on, so the state stays visible when nothing touches the
    // toggle.
    void Reset(bool isImmediate = false) { Apply(IsOn() ? eState::PRESSED : eState::NORMAL, isImmediate); }
    // Takes one of the style resource's tests, such as PLUIStyleResource::ShouldStyleText. Before
    // SetStyle has run, it is asked about eStyleMask::Default.
    bool ShouldStyle(bool (*isStyled)(eStyleMask)) const { return isStyled(m_ActiveStyleMask); }
    PLUIStyleResource* Style() const { return m_Style.Get(); }

private:
    void InvokeIfInteractable(engine::Event<IPLUIButton&>& event);

    engine::Ref<PLUIStyleResource> m_Style;
    // The active mask isn't among the described fields, since SetStyle derives it from the other
    // two settings.
    eStyleMask m_DefaultStyleMask = eStyleMask::Default, m_ActiveStyleMask = eStyleMask::Default;
    PlatformStyleMaskDictionary m_PlatformSpecificStyleMasks;
    bool m_IsPointerInside = false;
};

class PLUIToggleButton : public PLUIToggle {
public:
    static void Describe(engine::Type<PLUIToggleButton>& type);

    // Without a label the getters return an empty text, no font and the normal style, and the
    // setters do nothing.
    std::string Text() const { return m_Text ? m_Text->Value() : ""; }
    void SetText(std::string text);
    std::shared_ptr<engine::Font> Font() const { return m_Text ? m_Text->GetFontData().m_Font : nullptr; }
    void SetFont(std::shared_ptr<engine::Font> font);
    eFontStyle FontStyle() const { return m_Text ? m_Text->FontStyle() : eFontStyle::NORMAL; }
    void SetFontStyle(eFontStyle style);

    void SetStyle(PLUIStyleResource* style) override;
    void OnCreate() override;
    void OnEnable() override;

protected:
    void OnState(eState state, bool isImmediate) override;
    // The argument isn't needed because Reset asks IsOn() itself.
    void OnValueChanged(bool) override { Reset(); }
    void Apply(eState state, bool isImmediate) override;

private:
    engine::Ref<PLUIText> m_Text;
    ColorBlock m_BackgroundColors, m_TextColors;
};

class PLUIToggleSwitch : public PLUIToggle {
public:
    static void Describe(engine::Type<PLUIToggleSwitch>& type);

    void SetStyle(PLUIStyleResource* style) override;
    void DarkenHighlightedStates();
    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;

protected:
    void OnValueChanged(bool isOn) override;

private:
    engine::Vector3 TargetPosition() const;
    void SnapKnob();
    // The fraction is 0 at the off end and 1 at the on end, whichever way the knob moves.
    void Slide(float fraction);

    engine::Ref<PLUIImage> m_Background, m_Foreground;
    engine::Ref<engine::RectTransform> m_OffPositionAnchor, m_OnPositionAnchor, m_StateIndicator;
    engine::eEase m_EaseType = engine::eEase::IN_QUAD;
    float m_AnimationDuration = 0.2f;
    // While m_IsInitialized is false, the next change snaps the knob instead of sliding it.
    bool m_IsInitialized = false, m_WasOnInAwake = false;
    Color m_BackgroundColorActive, m_BackgroundColorInactive;
};

class PLUIToggleGroup : public engine::ToggleGroup {
public:
    engine::Event<engine::Toggle*> ActiveToggleChanged; // null when none is on
    void AddToggle(engine::Toggle* toggle);
    void RemoveToggle(engine::Toggle* toggle);
    engine::Toggle* GetActiveToggle() const { return FirstOn(); }

private:
    void OnToggleValueChanged(bool);
    std::vector<engine::Ref<engine::Toggle>> m_Added;
    // The toggle reported last. AddToggle doesn't set it, so one that is already on is reported
    // only when a toggle in the group changes.
    engine::Ref<engine::Toggle> m_SelectedToggle;
};

} // namespace PlumoStudios::PlumoUI
