/*
 * Gives toggles a look that follows both the input and the on state, and lets a group report its
 * active member. PLUIToggle turns callbacks into events and calls the virtual Apply, which
 * PLUIToggleButton fills with colour fades; Reset returns to the look of on or off.
 * PLUIToggleSwitch leaves Apply empty and moves its knob when the value changes. ShouldStyle
 * depends on the mask that PLUIToggle::SetStyle chooses, so the overrides of SetStyle call the
 * base class before they ask it.
 */
#include "ui/controls/plui_toggle.h"

#include "presentation/sprites/colors.h"

#include <algorithm>

namespace PlumoStudios::PlumoUI {

REGISTER_TYPE(PLUIToggle)
REGISTER_TYPE(PLUIToggleButton)
REGISTER_TYPE(PLUIToggleSwitch)
REGISTER_TYPE(PLUIToggleGroup)

void PLUIToggle::Describe(engine::Type<PLUIToggle>& type) {
    type.Inherits<Toggle>();
    type.Field("m_Style", &PLUIToggle::m_Style);
    type.Field("m_DefaultStyleMask", &PLUIToggle::m_DefaultStyleMask);
    type.Field("m_PlatformSpecificStyleMasks", &PLUIToggle::m_PlatformSpecificStyleMasks);
}

void PLUIToggle::SetStyle(PLUIStyleResource* style) {
    m_Style = style;
    // The mask is chosen for a null style too, so ShouldStyle can be used even if no style is set.
    m_ActiveStyleMask = m_PlatformSpecificStyleMasks.Choose(m_DefaultStyleMask);
}

void PLUIToggle::InvokeIfInteractable(engine::Event<IPLUIButton&>& event) {
    if (IsInteractable()) event(*this);
}

void PLUIToggle::OnCreate() {
    Toggle::OnCreate();
    // The call is virtual: a derived toggle takes its colours from the style here, before the rest
    // of its own OnCreate runs.
    SetStyle(m_Style.Get());
}

void PLUIToggle::OnEnable() {
    Toggle::OnEnable();
    // A pointer to a virtual method calls the override, so derived toggles don't need to subscribe
    // themselves.
    ValueChanged.Replace(this, &PLUIToggle::OnValueChanged);
}

void PLUIToggle::OnDisable() {
    ValueChanged.Remove(this, &PLUIToggle::OnValueChanged);
    Toggle::OnDisable();
}

void PLUIToggle::OnPointerEnter(const engine::Pointer& pointer) {
    Toggle::OnPointerEnter(pointer);
    m_IsPointerInside = true;
    // Unlike PLUIButton, a toggle raises no Selected when the pointer enters; that is left to
    // OnSelect.
    Apply(eState::HIGHLIGHTED, false);
}

void PLUIToggle::OnPointerExit(const engine::Pointer& pointer) {
    Toggle::OnPointerExit(pointer);
    m_IsPointerInside = false;
    // A toggle that is on goes back to its pressed colours, not to the normal ones.
    Reset();
}

void PLUIToggle::OnPointerDown(const engine::Pointer& pointer) {
    Toggle::OnPointerDown(pointer);
    InvokeIfInteractable(Pressed);
    Apply(eState::PRESSED, false);
}

void PLUIToggle::OnPointerUp(const engine::Pointer& pointer) {
    Toggle::OnPointerUp(pointer);
    // There is no limit on distance or time as in PLUIButton; a release inside that isn't a drag
    // is enough.
    if (m_IsPointerInside && !pointer.IsDrag) InvokeIfInteractable(Released);
    Reset();
}

void PLUIToggle::OnSelect() {
    Toggle::OnSelect();
    InvokeIfInteractable(Selected);
    Apply(eState::HIGHLIGHTED, false);
}

void PLUIToggle::OnDeselect() {
    Toggle::OnDeselect();
    InvokeIfInteractable(Deselected);
    // Deselecting asks for the resting look at once, where the other callbacks let it fade.
    Reset(true);
}

void PLUIToggle::OnSubmit() {
    Toggle::OnSubmit();
    InvokeIfInteractable(Released);
    Apply(eState::PRESSED, false);
}

// --- PLUIToggleButton

void PLUIToggleButton::Describe(engine::Type<PLUIToggleButton>& type) {
    type.Inherits<PLUIToggle>();
    type.Field("m_Text", &PLUIToggleButton::m_Text);
    type.Field("m_BackgroundColors", &PLUIToggleButton::m_BackgroundColors);
    type.Field("m_TextColors", &PLUIToggleButton::m_TextColors);
}

void PLUIToggleButton::SetText(std::string text) {
    if (m_Text) m_Text->SetValue(std::move(text));
}

void PLUIToggleButton::SetFont(std::shared_ptr<engine::Font> font) {
    if (!m_Text) return;
    // The font data is copied, changed in one member and written back, so its other settings stay
    // as they are.
    engine::FontData data = m_Text->GetFontData();
    data.m_Font = std::move(font);
    m_Text->SetFontData(std::move(data));
}

void PLUIToggleButton::SetFontStyle(eFontStyle style) {
    if (m_Text) m_Text->SetStyle(style);
}

void PLUIToggleButton::Apply(eState state, bool isImmediate) {
    if (state == eState::DISABLED) state = eState::NORMAL; // there are no colours for a disabled toggle
    engine::Graphic* graphic = TargetGraphic();
    // Background and label are tested against the mask separately, so a platform can style one and
    // leave the other alone.
    if (graphic && ShouldStyle(PLUIStyleResource::ShouldStyleBackground))
        graphic->FadeTint(ColorOf(m_BackgroundColors, state),
                          isImmediate ? 0 : m_BackgroundColors.m_FadeDuration);
    if (!m_Text || !ShouldStyle(PLUIStyleResource::ShouldStyleText)) return;
    m_Text->SetColor(Color());
    m_Text->FadeTint(ColorOf(m_TextColors, state), isImmediate ? 0 : m_TextColors.m_FadeDuration);
}

void PLUIToggleButton::SetStyle(PLUIStyleResource* style) {
    PLUIToggle::SetStyle(style);
    if (!style) return;
    const bool colorsBackground = ShouldStyle(PLUIStyleResource::ShouldStyleBackground);
    // If the mask leaves the background out, the default block is harmless, because Apply asks the
    // same mask before it reads the colours.
    m_BackgroundColors = colorsBackground ? style->ToggleButtonColors() : ColorBlock();
    if (ShouldStyle(PLUIStyleResource::ShouldStyleText)) {
        m_TextColors = style->ToggleButtonTextColors();
        // The label takes the new normal colour without a fade; Reset then fades it to the pressed
        // one if the toggle is on.
        if (m_Text) m_Text->FadeTint(m_TextColors.m_NormalColor, 0);
    }
    Reset();
}

void PLUIToggleButton::OnCreate() {
    PLUIToggle::OnCreate();
    m_BackgroundColors = Colors(); // the control's own, until it is styled again
}

void PLUIToggleButton::OnEnable() {
    PLUIToggle::OnEnable();
    // The value may have changed while the toggle was disabled and OnValueChanged wasn't
    // subscribed.
    Reset();
}

void PLUIToggleButton::OnState(eState state, bool isImmediate) {
    PLUIToggle::OnState(state, isImmediate);
    // While the toggle is on, whatever state the base class reports is shown as pressed, DISABLED
    // included. OnPointerEnter calls Apply itself and can still highlight it.
    Apply(IsOn() ? eState::PRESSED : state, false);
}

// --- Switches

void PLUIToggleSwitch::Describe(engine::Type<PLUIToggleSwitch>& type) {
    type.Inherits<PLUIToggle>();
    type.Field("m_Background", &PLUIToggleSwitch::m_Background);
    type.Field("m_Foreground", &PLUIToggleSwitch::m_Foreground);
    type.Field("m_OffPositionAnchor", &PLUIToggleSwitch::m_OffPositionAnchor);
    type.Field("m_OnPositionAnchor", &PLUIToggleSwitch::m_OnPositionAnchor);
    type.Field("m_StateIndicator", &PLUIToggleSwitch::m_StateIndicator);
    type.Field("m_EaseType", &PLUIToggleSwitch::m_EaseType);
    type.Field("m_AnimationDuration", &PLUIToggleSwitch::m_AnimationDuration);
    type.Field("m_BackgroundColorActive", &PLUIToggleSwitch::m_BackgroundColorActive);
    type.Field("m_BackgroundColorInactive", &PLUIToggleSwitch::m_BackgroundColorInactive);
}

void PLUIToggleSwitch::OnCreate() {
    PLUIToggle::OnCreate();
    // OnStart compares this with the value it finds then.
    m_WasOnInAwake = IsOn();
    if (auto* group = FindComponent<engine::ToggleGroup>()) group->SetAllowsNone(true);
    SnapKnob();
}

void PLUIToggleSwitch::OnEnable() {
    PLUIToggle::OnEnable();
    // A slide that is still running would move the knob away again after the snap.
    engine::Tweens::Kill(this);
    SnapKnob(); // it may have been switched while it was inactive
}

// A toggle that code has switched before its first frame was never visible in its old state, so its next
// change isn't animated.
void PLUIToggleSwitch::OnStart() { m_IsInitialized = IsOn() == m_WasOnInAwake; }

void PLUIToggleSwitch::OnValueChanged(bool isOn) {
    // This holds for a change that comes before OnStart, and for the first one after OnStart has
    // found a different value.
    if (!m_IsInitialized) {
        m_IsInitialized = true;
        SnapKnob();
        return;
    }
    if (!m_StateIndicator) return;
    engine::Tweens::Kill(this);
    // The fraction is 0 at the off anchor and 1 at the on anchor, so switching off runs it
    // backwards. With the default IN_QUAD, half the time of switching on brings the knob a quarter
    // of the way.
    engine::Tweens::Number(isOn ? 0 : 1, isOn ? 1 : 0, m_AnimationDuration, {this, &PLUIToggleSwitch::Slide})
        .Ease(m_EaseType);
}

engine::Vector3 PLUIToggleSwitch::TargetPosition() const {
    const auto& anchor = IsOn() ? m_OnPositionAnchor : m_OffPositionAnchor;
    // Without its anchor the knob goes to the origin, whereas Slide moves it only if both anchors
    // are set.
    return anchor ? anchor->Owner().Position() : engine::Vector3(0);
}

void PLUIToggleSwitch::SnapKnob() {
    // Colour and position both depend on the knob being set: without it, only SetStyle colours the
    // background.
    if (!m_StateIndicator) return;
    m_StateIndicator->Owner().SetPosition(TargetPosition());
    if (m_Background && ShouldStyle(PLUIStyleResource::ShouldStyleBackground))
        m_Background->SetColor(IsOn() ? m_BackgroundColorActive : m_BackgroundColorInactive);
}

void PLUIToggleSwitch::Slide(float fraction) {
    if (m_Background && ShouldStyle(PLUIStyleResource::ShouldStyleBackground))
        m_Background->SetColor(engine::Lerp(m_BackgroundColorInactive, m_BackgroundColorActive, fraction));
    // The anchors are read at each step, so the knob still ends in the right place if a layout
    // moves them during the slide.
    if (m_StateIndicator && m_OffPositionAnchor && m_OnPositionAnchor)
        m_StateIndicator->Owner().SetPosition(engine::Lerp(m_OffPositionAnchor->Owner().Position(),
                                                           m_OnPositionAnchor->Owner().Position(), fraction));
}

void PLUIToggleSwitch::SetStyle(PLUIStyleResource* style) {
    PLUIToggle::SetStyle(style);
    if (!style || !ShouldStyle(PLUIStyleResource::ShouldStyleBackground)) return;
    // The switch reads the block in its own way: the normal colour means on and the disabled
    // colour means off.
    m_BackgroundColorActive = style->ToggleSwitchColors().m_NormalColor;
    m_BackgroundColorInactive = style->ToggleSwitchColors().m_DisabledColor;
    if (m_Foreground) m_Foreground->SetColor(ToColor(style->NeutralColor()));
    if (m_Background) m_Background->SetColor(IsOn() ? m_BackgroundColorActive : m_BackgroundColorInactive);
}

void PLUIToggleSwitch::DarkenHighlightedStates() {
    ColorBlock colors = Colors();
    // Worked out from the present off colour, so call this after SetStyle, and again after a
    // change of style.
    colors.m_HighlightedColor = Plumo::ColorExtensions::Darken(m_BackgroundColorInactive, 0.5f);
    SetColors(colors);
}

// --- Groups

void PLUIToggleGroup::AddToggle(engine::Toggle* toggle) {
    // A toggle that was added twice would report each change twice.
    if (!toggle || std::ranges::find(m_Added, toggle, &engine::Ref<engine::Toggle>::Get) != m_Added.end())
        return;
    Register(*toggle);
    toggle->ValueChanged.Add(this, &PLUIToggleGroup::OnToggleValueChanged);
    m_Added.push_back(toggle);
}

void PLUIToggleGroup::RemoveToggle(engine::Toggle* toggle) {
    const auto found = std::ranges::find(m_Added, toggle, &engine::Ref<engine::Toggle>::Get);
    // Toggles that weren't added through AddToggle are left registered.
    if (!toggle || found == m_Added.end()) return;
    m_Added.erase(found);
    Unregister(*toggle);
    toggle->ValueChanged.Remove(this, &PLUIToggleGroup::OnToggleValueChanged);
}

void PLUIToggleGroup::OnToggleValueChanged(bool) {
    engine::Toggle* active = GetActiveToggle();
    // Switching from one toggle to another can change both, and both changes arrive here. If the
    // new one is already active at the first call, the second finds nothing to report.
    if (active == m_SelectedToggle.Get()) return;
    // Stored before the event, so a listener that switches another toggle is compared with the new
    // value.
    m_SelectedToggle = active;
    ActiveToggleChanged(active);
}

} // namespace PlumoStudios::PlumoUI
