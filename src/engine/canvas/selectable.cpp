/*
 * Turns pointer and selection events into the looks and values of buttons, toggles, sliders and
 * scrollbars. The event handlers of Selectable set flags, State derives one state from them, and
 * Show passes it to OnState when it differs from the one shown last. Sliders and scrollbars
 * display their value by moving the anchors of their fill and handle, and read a finger as a
 * fraction of the handle's track. Their setters and that of Toggle return early when nothing
 * changes, so controls that update each other come to rest.
 */
#include "engine/canvas/selectable.h"

#include "engine/canvas/event_system.h"
#include "engine/canvas/gui_canvas.h"
#include "engine/graphics/camera.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

REGISTER_TYPE(Selectable)
REGISTER_TYPE(Button)
REGISTER_TYPE(Toggle)
REGISTER_TYPE(ToggleGroup)
REGISTER_TYPE(Slider)
REGISTER_TYPE(Scrollbar)

Vector3 Pointer::WorldPosition() const {
    // Without a camera, screen and world coordinates are taken to be the same.
    return Camera ? Camera->ScreenToWorld({Position, 0}) : Vector3(Position, 0);
}

void Control::Describe(Type<Control>& type) { type.Inherits<Component>(); }
bool Control::CanBeUsed() const { return CanvasGroup::IsInteractable(Owner()); }

void ColorBlock::Describe(Type<ColorBlock>& type) {
    type.Field("m_NormalColor", &ColorBlock::m_NormalColor);
    type.Field("m_HighlightedColor", &ColorBlock::m_HighlightedColor);
    type.Field("m_PressedColor", &ColorBlock::m_PressedColor);
    type.Field("m_DisabledColor", &ColorBlock::m_DisabledColor);
    type.Field("m_ColorMultiplier", &ColorBlock::m_ColorMultiplier);
    type.Field("m_FadeDuration", &ColorBlock::m_FadeDuration);
}

void Navigation::Describe(Type<Navigation>& type) {
    type.Field("m_Mode", &Navigation::m_Mode);
    type.Field("m_SelectOnUp", &Navigation::m_SelectOnUp);
    type.Field("m_SelectOnDown", &Navigation::m_SelectOnDown);
    type.Field("m_SelectOnLeft", &Navigation::m_SelectOnLeft);
    type.Field("m_SelectOnRight", &Navigation::m_SelectOnRight);
}

// --- States

void Selectable::Describe(Type<Selectable>& type) {
    type.Inherits<Control>();
    type.Requires<RectTransform>();
    type.Field("m_Colors", &Selectable::m_Colors);
    type.Field("m_Navigation", &Selectable::m_Navigation);
    type.Field("m_TargetGraphic", &Selectable::m_TargetGraphic);
    type.Field("m_PressedSprite", &Selectable::m_PressedSprite);
    type.Field("m_IsInteractable", &Selectable::m_IsInteractable);
}

bool Selectable::IsInteractable() const { return m_IsInteractable && CanvasGroup::IsInteractable(Owner()); }

void Selectable::SetInteractableFlag(bool isInteractable) {
    if (isInteractable != m_IsInteractable) Change(m_IsInteractable, isInteractable);
}

Selectable::eState Selectable::State() const {
    if (!IsInteractable()) return eState::DISABLED;
    // A press counts only while the pointer is inside: dragging off releases the look, and coming
    // back restores it. DISABLED goes before everything else.
    if (m_IsPressed && m_IsInside) return eState::PRESSED;
    return m_IsInside || m_IsSelected ? eState::HIGHLIGHTED : eState::NORMAL;
}

void Selectable::Show(bool isImmediate) {
    const eState state = State();
    // An immediate call goes through even for the same state, because the graphic may not show
    // that state yet.
    if (state == m_Shown && !isImmediate) return;
    m_Shown = state;
    OnState(state, isImmediate);
}

void Selectable::RefreshState() {
    // The state also depends on CanvasGroup, and a change there sets none of the flags here, so it
    // has to be compared anew.
    if (IsActiveAndEnabled()) Show(false);
}

const Color& Selectable::ColorOf(const ColorBlock& colors, eState state) {
    return state == eState::DISABLED      ? colors.m_DisabledColor
           : state == eState::PRESSED     ? colors.m_PressedColor
           : state == eState::HIGHLIGHTED ? colors.m_HighlightedColor
                                          : colors.m_NormalColor;
}

void Selectable::OnState(eState state, bool isImmediate) {
    Graphic* graphic = m_TargetGraphic.Get();
    if (!graphic) return;
    Color color = ColorOf(m_Colors, state);
    const float more = m_Colors.m_ColorMultiplier;
    // The multiplier applies to alpha as well, so a value below 1 also makes the graphic more
    // transparent.
    color = {color.r * more, color.g * more, color.b * more, color.a * more};
    graphic->FadeTint(color, isImmediate ? 0 : m_Colors.m_FadeDuration);
    if (m_PressedSprite) ShowSprite(state);
}

void Selectable::ShowSprite(eState state) const {
    // The target may be another kind of graphic, which has no sprite to exchange. States other
    // than PRESSED share the normal sprite.
    if (auto* image = dynamic_cast<Image*>(m_TargetGraphic.Get()))
        image->SetSprite(state == eState::PRESSED && m_PressedSprite ? m_PressedSprite : m_NormalSprite);
}

void Selectable::SetSprites(std::shared_ptr<Sprite> normal, std::shared_ptr<Sprite> pressed) {
    // A null sprite keeps the present one.
    if (normal) m_NormalSprite = std::move(normal);
    if (pressed) m_PressedSprite = std::move(pressed);
    ShowSprite(State());
}

void Selectable::OnCreate() {
    if (!m_TargetGraphic) m_TargetGraphic = FindComponent<Graphic>();
    // Remembers the image's own sprite before a press replaces it; releasing the button has to
    // bring it back.
    if (const auto* image = dynamic_cast<Image*>(m_TargetGraphic.Get())) m_NormalSprite = image->GetSprite();
}

void Selectable::OnEnable() { Show(true); }

void Selectable::OnDisable() {
    // Otherwise it would come back highlighted or pressed when it is enabled again.
    m_IsInside = m_IsPressed = m_IsSelected = false;
    // Passes NORMAL directly, since State() could answer DISABLED here.
    if (m_TargetGraphic) OnState(eState::NORMAL, true);
    m_Shown = eState::NORMAL;
}

void Selectable::Change(bool& flag, bool value) {
    // Handlers needn't check whether the flag really changed: Show compares the resulting states.
    flag = value;
    Show(false);
}

void Selectable::OnPointerEnter(const Pointer&) { Change(m_IsInside, true); }
void Selectable::OnPointerExit(const Pointer&) { Change(m_IsInside, false); }
void Selectable::OnPointerDown(const Pointer&) { Change(m_IsPressed, true); }
void Selectable::OnPointerUp(const Pointer&) { Change(m_IsPressed, false); }
void Selectable::OnSelect() { Change(m_IsSelected, true); }
void Selectable::OnDeselect() { Change(m_IsSelected, false); }

// --- Buttons

void Button::Describe(Type<Button>& type) {
    type.Inherits<Selectable>();
    type.Key("button", "m_Colors");
    type.Field("m_Click", &Button::m_Click);
}

void Button::Click() {
    // Guards clicks, submits and calls from code alike.
    if (!IsInteractable()) return;
    Clicked();
    m_Click();
}

void Button::OnPointerClick(const Pointer&) { Click(); }
void Button::OnSubmit() { Click(); }

// --- Toggles

void Toggle::Describe(Type<Toggle>& type) {
    type.Inherits<Selectable>();
    type.Field("m_IsOn", &Toggle::m_IsOn);
    type.Field("m_Mark", &Toggle::m_Mark);
    type.Field("m_Group", &Toggle::m_Group);
}

void Toggle::ShowMark(float fadeSeconds) const {
    // The mark stays active and is only faded by its alpha.
    if (m_Mark) m_Mark->FadeTint({1, 1, 1, m_IsOn ? 1.0f : 0.0f}, fadeSeconds);
}

// Applies no group rule and raises no event. Its callers, SetIsOn and ToggleGroup::Register, do
// that.
void Toggle::Change(bool isOn) {
    m_IsOn = isOn;
    ShowMark(0.1f);
}

void Toggle::SetIsOn(bool isOn) {
    if (isOn == m_IsOn) return;
    // Disabled toggles aren't registered, so the group's rule doesn't bind them.
    ToggleGroup* group = m_Group && m_Group->Has(*this) ? m_Group.Get() : nullptr;
    Toggle* before = group ? group->FirstOn(this) : nullptr;
    // Keeps the last toggle of a group on, unless the group allows none.
    if (group && !isOn && !before && !group->AllowsNone()) return;
    // Callbacks may destroy this toggle, so it is checked again before its own event.
    const Ref<Toggle> self = this;
    // If A is on and B is switched on, B turns on, A turns off, A reports false and B reports
    // true. A's callback thus finds B on already.
    Change(isOn); // before the callbacks of the other one
    if (isOn && before) {
        before->Change(false);
        before->ValueChanged(false);
    }
    // If a callback switched this toggle back, the nested call has reported that, and this value
    // is out of date.
    if (self && m_IsOn == isOn) ValueChanged(isOn);
}

void Toggle::SetGroup(ToggleGroup* group) {
    if (group == m_Group.Get()) return;
    if (m_Group) m_Group->Unregister(*this);
    m_Group = group;
    // A disabled toggle registers later, in OnEnable.
    if (group && IsActiveAndEnabled()) group->Register(*this);
}

void Toggle::OnEnable() {
    Selectable::OnEnable();
    ShowMark(0);
    // Comes last, because registering may switch the toggle off again and fade the mark that was
    // just shown.
    if (m_Group) m_Group->Register(*this);
}

void Toggle::OnDisable() {
    // The group doesn't switch on another toggle in its place, so it may be left with none on.
    if (m_Group) m_Group->Unregister(*this);
    Selectable::OnDisable();
}

void Toggle::OnPointerClick(const Pointer&) {
    // Only input is checked. SetIsOn called from code also works on a toggle that isn't
    // interactable.
    if (IsInteractable()) SetIsOn(!m_IsOn);
}

void Toggle::OnSubmit() {
    if (IsInteractable()) SetIsOn(!m_IsOn);
}

void ToggleGroup::Describe(Type<ToggleGroup>& type) {
    type.Inherits<Component>();
    type.Field("m_AllowsNone", &ToggleGroup::m_AllowsNone);
}

Toggle* ToggleGroup::FirstOn(const Toggle* except) const {
    for (const auto& toggle : m_Toggles)
        if (toggle && toggle != except && toggle->IsOn()) return toggle.Get();
    return nullptr;
}

bool ToggleGroup::Has(const Toggle& toggle) const {
    return std::ranges::find(m_Toggles, &toggle, &Ref<Toggle>::Get) != m_Toggles.end();
}

void ToggleGroup::Register(Toggle& toggle) {
    if (Has(toggle)) return;
    // The newcomer gives way: when another toggle is on already, that one stays on and this one is
    // switched off, with an event.
    const bool isSecond = toggle.IsOn() && FirstOn(&toggle);
    m_Toggles.push_back(&toggle);
    if (!isSecond) return;
    toggle.Change(false);
    toggle.ValueChanged(false);
}

void ToggleGroup::Unregister(Toggle& toggle) {
    // Also drops references that have become empty.
    std::erase_if(m_Toggles, [&](const auto& known) { return !known || known == &toggle; });
}

// --- Sliders

static bool IsReversed(eDirection direction) {
    // Coordinates grow to the right and up, so these two directions count against them.
    return direction == eDirection::RIGHT_TO_LEFT || direction == eDirection::TOP_TO_BOTTOM;
}
static eLayoutAxis AxisOf(eDirection direction) {
    return direction == eDirection::LEFT_TO_RIGHT || direction == eDirection::RIGHT_TO_LEFT ? WIDTH : HEIGHT;
}

// Anchors a rectangle between two fractions of its parent's width or height.
static void StretchAnchors(RectTransform& rect, eLayoutAxis axis, float from, float to) {
    // Starts from the present anchors to leave the other axis as it is.
    Vector2 min = rect.AnchorMin(), max = rect.AnchorMax();
    min[axis] = from;
    max[axis] = to;
    rect.SetAnchors(min, max);
}

// A finger's position along the track of a handle: 0..1, or beyond it.
static float RatioAt(const RectTransform& track, eLayoutAxis axis, const Pointer& pointer) {
    const Rect rect = track.LocalRect();
    const Vector2 local(track.Owner().ToLocal(pointer.WorldPosition()));
    const float length = axis == WIDTH ? rect.width : rect.height;
    // On a track from -100 with a length of 200, a finger at 50 gives 150 / 200 = 0.75. A track
    // without length gives 0 instead of a division by zero.
    return length > 0 ? (local[axis] - (axis == WIDTH ? rect.x : rect.y)) / length : 0;
}

void Slider::Describe(Type<Slider>& type) {
    type.Inherits<Selectable>();
    type.Field("m_MinValue", &Slider::m_MinValue);
    type.Field("m_MaxValue", &Slider::m_MaxValue);
    type.Field("m_Value", &Slider::m_Value);
    type.Field("m_IsWhole", &Slider::m_IsWhole);
    type.Field("m_Direction", &Slider::m_Direction);
    type.Field("m_Fill", &Slider::m_Fill);
    type.Field("m_Handle", &Slider::m_Handle);
}

float Slider::NormalizedValue() const {
    return m_MaxValue > m_MinValue ? (m_Value - m_MinValue) / (m_MaxValue - m_MinValue) : 0;
}

void Slider::SetValue(float value) {
    // Rounds before clamping, so rounding can't lead out of the range. The max keeps the upper
    // limit from falling below the lower one, which std::clamp doesn't permit.
    value = std::clamp(m_IsWhole ? std::round(value) : value, m_MinValue, std::max(m_MinValue, m_MaxValue));
    // NaN passes through std::clamp and equals nothing, so it needs its own test to keep it out of
    // m_Value.
    if (value == m_Value || std::isnan(value)) return;
    m_Value = value;
    ShowValue();
    ValueChanged(value);
}

void Slider::ShowValue() {
    const bool isReversed = IsReversed(m_Direction);
    const float ratio = isReversed ? 1 - NormalizedValue() : NormalizedValue();
    const eLayoutAxis axis = AxisOf(m_Direction);
    // From right to left, a normalized value of 0.25 gives the ratio 0.75: the fill spans 0.75 to
    // 1, and the handle sits at 0.75.
    if (m_Fill) StretchAnchors(*m_Fill, axis, isReversed ? ratio : 0, isReversed ? 1 : ratio);
    if (m_Handle) StretchAnchors(*m_Handle, axis, ratio, ratio);
}

void Slider::OnCreate() {
    Selectable::OnCreate();
    // Positions fill and handle for the loaded value without raising ValueChanged.
    ShowValue();
}

static const RectTransform& TrackOf(const Ref<RectTransform>& handle, const Component& control) {
    // The handle's anchors are fractions of its parent, so a finger has to be measured on that
    // same rectangle.
    const RectTransform* track = handle ? handle->Parent() : nullptr;
    return track ? *track : *control.FindComponent<RectTransform>();
}

void Slider::OnPointerDown(const Pointer& pointer) {
    Selectable::OnPointerDown(pointer);
    const eLayoutAxis axis = AxisOf(m_Direction);
    const float ratio = IsReversed(m_Direction) ? 1 - NormalizedValue() : NormalizedValue();
    const bool isHeld = m_Handle && m_Handle->Contains(pointer.WorldPosition());
    // Keeps the grabbed spot under the finger: a handle at 0.5 touched at 0.53 gives 0.03, and
    // dragging to 0.63 then sets 0.6. A touch beside the handle gives 0, so the first drag brings
    // the handle to the finger.
    m_GrabOffset = isHeld ? RatioAt(TrackOf(m_Handle, *this), axis, pointer) - ratio : 0;
}

void Slider::OnDrag(const Pointer& pointer) {
    if (!IsInteractable()) return;
    // The grab offset was taken along the track, so it must be subtracted before the ratio is
    // reversed.
    float ratio = RatioAt(TrackOf(m_Handle, *this), AxisOf(m_Direction), pointer) - m_GrabOffset;
    if (IsReversed(m_Direction)) ratio = 1 - ratio;
    SetValue(m_MinValue + std::clamp(ratio, 0.0f, 1.0f) * (m_MaxValue - m_MinValue));
}

// --- Scrollbars

void Scrollbar::Describe(Type<Scrollbar>& type) {
    type.Inherits<Selectable>();
    type.Field("m_Axis", &Scrollbar::m_Axis);
    type.Field("m_Handle", &Scrollbar::m_Handle);
}

void Scrollbar::ShowValue() {
    // The handle covers m_Fraction of the track and travels over the rest: at a fraction of 0.6,
    // value 0.5 spans 0.2 to 0.8 and value 1 spans 0.4 to 1.
    const float begin = m_Value * (1 - m_Fraction);
    if (m_Handle) StretchAnchors(*m_Handle, m_Axis, begin, begin + m_Fraction);
}

void Scrollbar::SetValue(float value) {
    value = std::clamp(value, 0.0f, 1.0f);
    // Also ends the round trip with a ScrollView, whose ShowBar sets the value that the view is
    // told about in turn.
    if (value == m_Value) return;
    m_Value = value;
    ShowValue();
    ValueChanged(value);
}

void Scrollbar::SetVisibleFraction(float ratio) {
    ratio = std::clamp(ratio, 0.0f, 1.0f);
    if (ratio == m_Fraction) return;
    m_Fraction = ratio;
    // Only the handle's length and place change. The value stays, so there is no event.
    ShowValue();
}

void Scrollbar::OnPointerDown(const Pointer& pointer) {
    Selectable::OnPointerDown(pointer);
    // Drags work by differences from this point, so a touch beside the handle doesn't make it
    // jump.
    m_Finger = RatioAt(TrackOf(m_Handle, *this), m_Axis, pointer);
}

void Scrollbar::OnDrag(const Pointer& pointer) {
    // Updated even when the bar can't be used, or the handle would leap once it can.
    const float before = std::exchange(m_Finger, RatioAt(TrackOf(m_Handle, *this), m_Axis, pointer));
    // At a fraction of 0.6 the handle has 0.4 of the track to travel, so a finger's 0.1 changes
    // the value by 0.25 and the handle by 0.1. At a fraction of 1 there is no way to go, and the
    // divisor would be zero.
    if (IsInteractable() && m_Fraction < 1) SetValue(m_Value + (m_Finger - before) / (1 - m_Fraction));
}

} // namespace engine
