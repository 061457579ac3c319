/*
 * Opens and closes a layout element by animating its preferred size, and lets a toggle drive it.
 * Open shows the toggle objects, measures the content in UpdateConstraints and starts a tween
 * whose fractions UpdateSize turns into sizes; Close runs the fraction backwards, and OnClosed
 * hides the objects at the end. IsOpen and IsClosed read the state from the preferred height, so
 * code that sets this height also changes the state. PLUIExpandableSection ties a toggle's value
 * to Open and Close.
 */
#include "ui/layout/expandable.h"

#include "engine/host/device.h"
#include "ui/layout/screen.h"

#include <algorithm>

namespace PlumoStudios::PlumoUI {

using engine::Vector2;

REGISTER_TYPE(PLUILayoutElement)
REGISTER_TYPE(PLUIExpandableLayoutElement)
REGISTER_TYPE(PLUIExpandableSectionOverlay)
REGISTER_TYPE(PLUIExpandableSection)

void PLUIExpandableLayoutElement::Describe(engine::Type<PLUIExpandableLayoutElement>& type) {
    using Element = PLUIExpandableLayoutElement;
    type.Inherits<PLUILayoutElement>();
    type.Field("m_MatchContentWidth", &Element::m_MatchContentWidth);
    type.Field("m_MatchContentHeight", &Element::m_MatchContentHeight);
    type.Field("m_CloseEaseType", &Element::m_CloseEaseType);
    type.Field("m_CloseDuration", &Element::m_CloseDuration);
    type.Field("m_ClosedHeight", &Element::m_ClosedHeight);
    type.Field("m_ClosedWidth", &Element::m_ClosedWidth);
    type.Field("m_OpenEaseType", &Element::m_OpenEaseType);
    type.Field("m_OpenDuration", &Element::m_OpenDuration);
    type.Field("m_OpenedHeight", &Element::m_OpenedHeight);
    type.Field("m_OpenedWidth", &Element::m_OpenedWidth);
    type.Field("m_ToggleObjects", &Element::m_ToggleObjects);
}

bool PLUIExpandableLayoutElement::IsOpen() const {
    const float height = Preferred(engine::HEIGHT);
    // Partway through an animation the element is neither open nor closed: between 40 and 200, a
    // height of 120 matches neither test. An opened height of 0 doesn't count as open.
    return height > 0 && height == m_OpenedHeight;
}

bool PLUIExpandableLayoutElement::IsClosed() const {
    const float height = Preferred(engine::HEIGHT);
    // UpdateConstraints uses -1 for no height of its own, and that counts as closed.
    return height == -1 || height == m_ClosedHeight;
}

void PLUIExpandableLayoutElement::OnCreate() {
    m_CanvasElementEvents = FindComponent<CanvasElementEvents>();
    // This overwrites the durations of the scene for this object; Open and Close still go through
    // Animate.
    if (engine::Device::Profile().MemoryMegabytes < RAM_THRESHOLD_FOR_ANIMATIONS)
        m_OpenDuration = m_CloseDuration = 0;
}

void PLUIExpandableLayoutElement::OnEnable() {
    PLUILayoutElement::OnEnable();
    if (m_CanvasElementEvents)
        m_CanvasElementEvents->LayoutCompleted.Replace(this, &PLUIExpandableLayoutElement::OnLayoutCompleted);
}

void PLUIExpandableLayoutElement::OnDisable() {
    if (m_CanvasElementEvents)
        m_CanvasElementEvents->LayoutCompleted.Remove(this, &PLUIExpandableLayoutElement::OnLayoutCompleted);
    PLUILayoutElement::OnDisable();
}

void PLUIExpandableLayoutElement::OnLateFrame() {
    // Clearing the mark as it is read gives one check for a finished layout, not one in each
    // frame.
    if (!std::exchange(m_WasLayoutRebuilt, false)) return;
    // Closed can therefore be raised without a call of Close, when a layout finds the element
    // closed.
    if (IsClosed()) OnClosed();
}

void PLUIExpandableLayoutElement::SetToggleObjectsActive(bool isActive) {
    for (const auto& object : m_ToggleObjects)
        if (object) object->SetActive(isActive);
}

void PLUIExpandableLayoutElement::UpdateSize(float fraction) {
    // With a closed height of 40 and an opened one of 200, a fraction of 0.25 gives 80.
    SetPreferred(engine::HEIGHT, engine::Lerp(m_ClosedHeight, m_OpenedHeight, fraction));
    SetPreferred(engine::WIDTH, engine::Lerp(m_ClosedWidth, m_OpenedWidth, fraction));
}

void PLUIExpandableLayoutElement::Animate(float from, float to, float seconds, engine::eEase ease,
                                          void (PLUIExpandableLayoutElement::*completed)()) {
    // Two tweens at once would both write the size, as when Close follows Open quickly.
    engine::Tweens::Kill(this);
    engine::Tweens::Number(from, to, seconds, {this, &PLUIExpandableLayoutElement::UpdateSize})
        .Ease(ease)
        .OnComplete({this, completed});
}

void PLUIExpandableLayoutElement::Open() {
    // Raised before the measuring, so a listener can still change the content and have it counted.
    OpenStarted();
    // The objects are switched on first so that UpdateConstraints lays out the element with them
    // active.
    SetToggleObjectsActive(true);
    UpdateConstraints();
    Animate(0, 1, m_OpenDuration, m_OpenEaseType, &PLUIExpandableLayoutElement::OnOpened);
}

void PLUIExpandableLayoutElement::Close() {
    Animate(1, 0, m_CloseDuration, m_CloseEaseType, &PLUIExpandableLayoutElement::OnClosed);
}

void PLUIExpandableLayoutElement::OnClosed() {
    SetToggleObjectsActive(false);
    // The selection may be on one of the objects that were just hidden.
    PLUIEventSystem::SetSelected(nullptr);
    Closed();
}

void PLUIExpandableLayoutElement::UpdateConstraints() {
    // Has to be read before the height is reset, since IsOpen is false at -1.
    const bool wasOpen = IsOpen();
    // The old height would otherwise have a say in the layout that measures the content.
    SetPreferred(engine::HEIGHT, -1);
    auto* root = FindComponent<engine::RectTransform>();
    if (root && (m_MatchContentWidth || m_MatchContentHeight)) {
        engine::Layout::Now(*root);
        Vector2 contentSize(0);
        // Width and height are maximised separately and may come from different rectangles: 300 by
        // 50 and 100 by 200 give 300 by 200. Sizes aren't added up, so stacked children count in
        // full only through a parent whose preferred size covers them.
        for (const auto* rect : Owner().FindAllInChildren<engine::RectTransform>())
            contentSize = glm::max(contentSize, Vector2(rect->GetSizeRequest(engine::WIDTH).Preferred,
                                                        rect->GetSizeRequest(engine::HEIGHT).Preferred));
        if (m_MatchContentWidth) m_OpenedWidth = contentSize.x;
        if (m_MatchContentHeight) m_OpenedHeight = contentSize.y;
    }
    // A negative size, such as -1 for none, would make UpdateSize start or end below zero.
    for (float* size : {&m_ClosedWidth, &m_ClosedHeight, &m_OpenedWidth, &m_OpenedHeight})
        *size = std::max(*size, 0.0f);
    // An element that wasn't open keeps the height of -1 and so still counts as closed; after
    // Open, the tween sets it.
    if (!wasOpen) return;
    SetPreferred(engine::HEIGHT, m_OpenedHeight);
    SetPreferred(engine::WIDTH, m_OpenedWidth);
}

// --- Sections

void PLUIExpandableSectionOverlay::Describe(engine::Type<PLUIExpandableSectionOverlay>& type) {
    type.Inherits<Component>();
    type.Field("m_Images", &PLUIExpandableSectionOverlay::m_Images);
}

void PLUIExpandableSectionOverlay::SetColor(const Color& color) {
    m_Color = color;
    for (const auto& image : m_Images)
        if (image) image->SetColor(color);
}

// A null style keeps the present colour.
void PLUIExpandableSectionOverlay::SetStyle(PLUIStyleResource* style) {
    if (style) SetColor(ToColor(style->BackgroundColor()));
}

void PLUIExpandableSection::Describe(engine::Type<PLUIExpandableSection>& type) {
    type.Inherits<Component>();
    type.Field("m_Expandable", &PLUIExpandableSection::m_Expandable);
    type.Field("m_ContentOverlay", &PLUIExpandableSection::m_ContentOverlay);
    type.Field("m_Toggle", &PLUIExpandableSection::m_Toggle);
    type.Field("m_StateIndicator", &PLUIExpandableSection::m_StateIndicator);
}

void PLUIExpandableSection::OnEnable() {
    if (m_Toggle) m_Toggle->ValueChanged.Replace(this, &PLUIExpandableSection::OnToggleValueChanged);
}

void PLUIExpandableSection::OnDisable() {
    if (m_Toggle) m_Toggle->ValueChanged.Remove(this, &PLUIExpandableSection::OnToggleValueChanged);
}

void PLUIExpandableSection::OnToggleValueChanged(bool isOn) {
    // The indicator moves one sprite on at each change and isn't told the value. It stays in step
    // with two sprites, if the one shown first fits the toggle's first value.
    if (m_StateIndicator) m_StateIndicator->Next();
    if (m_Expandable) isOn ? m_Expandable->Open() : m_Expandable->Close();
}

} // namespace PlumoStudios::PlumoUI
