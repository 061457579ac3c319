/*
 * Implements three layout helpers: one switches layout components off when a layout pass has
 * completed, one divides a row between an image and its neighbour, and one fits a grid's cells to
 * its parent. The row works in two stages: its sizes are computed on size changes and while
 * heights are measured, then applied after the base class has arranged the children. The grid
 * helper remembers the cell size and gaps it first found and puts them back when it is disabled.
 */
#include "ui/layout/layout_parts.h"

#include <algorithm>

namespace PlumoStudios::PlumoUI {

using engine::Vector2;

REGISTER_TYPE(LayoutFinalizer)
REGISTER_TYPE(SplitLayoutGroup)
REGISTER_TYPE(GridLayoutGroupScaler)

// --- Finalizer

void LayoutFinalizer::Describe(engine::Type<LayoutFinalizer>& type) {
    type.Inherits<Component>();
    type.Field("m_ComponentsMask", &LayoutFinalizer::m_ComponentsMask);
    type.Field("m_IncludeChildren", &LayoutFinalizer::m_IncludeChildren);
    type.Field("m_IncludeSelf", &LayoutFinalizer::m_IncludeSelf);
}

void LayoutFinalizer::OnCreate() {
    m_CanvasElementEvents = &Owner().GetOrAddComponent<CanvasElementEvents>();
}

void LayoutFinalizer::OnEnable() {
    // Subscribed only while enabled; OnDisable removes the same object and method pair.
    m_CanvasElementEvents->LayoutCompleted.Replace(this, &LayoutFinalizer::FinalizeLayout);
}

void LayoutFinalizer::OnDisable() {
    if (m_CanvasElementEvents)
        m_CanvasElementEvents->LayoutCompleted.Remove(this, &LayoutFinalizer::FinalizeLayout);
}

template <class T> void LayoutFinalizer::Disable(eComponentMask kind) {
    // A kind is handled when its bit is set in the mask. With 12, which is 4 + 8, size fitters and
    // layout elements are disabled, while 12 & 16 is 0 and leaves groups alone. The default has
    // all 31 lower bits set and so matches each kind.
    if (!(int(m_ComponentsMask) & int(kind))) return;
    const auto found = m_IncludeChildren ? Owner().FindAllInChildren<T>(true) : Owner().FindComponents<T>();
    // Without m_IncludeSelf, components on this very object are spared. If m_IncludeChildren is
    // off as well, nothing is left to disable.
    for (T* component : found)
        if (m_IncludeSelf || &component->Owner() != &Owner()) component->SetEnabled(false);
}

void LayoutFinalizer::FinalizeLayout() {
    Disable<engine::AspectFitter>(eComponentMask::AspectRatioFitter);
    Disable<engine::SizeFitter>(eComponentMask::ContentSizeFitter);
    Disable<engine::LayoutElement>(eComponentMask::LayoutElement);
    Disable<engine::LayoutGroup>(eComponentMask::LayoutGroup);
}

// --- Split rows

void SplitLayoutGroup::Describe(engine::Type<SplitLayoutGroup>& type) {
    type.Inherits<Row>();
    type.Field("m_Image", &SplitLayoutGroup::m_Image);
    type.Field("m_ParentRectTransform", &SplitLayoutGroup::m_ParentRectTransform);
    type.Field("m_LeftTransform", &SplitLayoutGroup::m_LeftTransform);
    type.Field("m_RightTransform", &SplitLayoutGroup::m_RightTransform);
    type.Field("m_LeftChildren", &SplitLayoutGroup::m_LeftChildren);
    type.Field("m_RightChildren", &SplitLayoutGroup::m_RightChildren);
    type.Field("m_WidthRatio", &SplitLayoutGroup::m_WidthRatio);
    type.Field("m_DefaultInverseRatio", &SplitLayoutGroup::m_DefaultInverseRatio);
}

void SplitLayoutGroup::OnCreate() {
    const auto sprite = m_Image ? m_Image->GetSprite() : nullptr;
    // Height by width: a sprite of 400 by 300 gives 0.75. A missing image, a missing sprite or a
    // zero width falls back to the default, which also avoids dividing by zero. The ratio is read
    // once, at creation.
    m_ImageAspectRatio =
        sprite && sprite->Size.x > 0 ? sprite->Size.y / sprite->Size.x : m_DefaultInverseRatio;
}

void SplitLayoutGroup::RecalculateContainerSize() {
    if (!m_ParentRectTransform) return;
    // The gap is taken off before the split. A parent 820 wide with spacing 20 and ratio 0.75 has
    // a span of 800, so the image is 600 wide and the remainder 200. With an aspect ratio of 0.5
    // both are 300 high.
    const float span = m_ParentRectTransform->Width() - m_Spacing, width = span * m_WidthRatio;
    m_ImageSize = {width, width * m_ImageAspectRatio};
    m_RemainderSize = {span - width, m_ImageSize.y};
}

engine::SizeRequest SplitLayoutGroup::Measure(engine::eLayoutAxis axis) {
    engine::SizeRequest request = Row::Measure(axis);
    if (axis != engine::HEIGHT) return request;
    RecalculateContainerSize();
    // Only the preferred height is replaced. Without a parent rectangle m_ImageSize is never
    // computed, so the row's own request stands.
    if (m_ParentRectTransform) request.Preferred = m_ImageSize.y;
    return request;
}

void SplitLayoutGroup::Arrange(engine::eLayoutAxis axis) {
    Row::Arrange(axis);
    UpdateTransformSizes();
}

void SplitLayoutGroup::UpdateTransformSizes() {
    if (!m_ParentRectTransform) return;
    const auto active = [](const Rects& rects) {
        return int(
            std::ranges::count_if(rects, [](const auto& rect) { return rect && rect->Owner().IsActive(); }));
    };
    const int left = active(m_LeftChildren), right = active(m_RightChildren);
    const int allLeft = int(m_LeftChildren.size()), allRight = int(m_RightChildren.size());
    Vector2 leftSize = m_ImageSize, rightSize = m_RemainderSize;
    if (left != allLeft || right != allRight) {
        if (left == 0 && allRight > 0)
            m_WidthRatio = float(right) / float(allRight * allRight);
        else if (right == 0 && allLeft > 0)
            m_WidthRatio = float(left) / float(allLeft * allLeft);
        const float all = m_ParentRectTransform->Width(), span = all - m_Spacing, width = span * m_WidthRatio;
        const float height = width * m_ImageAspectRatio;
        // A side without active children gets no width and the other takes the parent's whole
        // width, including the gap. If both still have some, they share the span as usual; if
        // neither has, both widths are 0.
        leftSize = {left == 0 ? 0 : right == 0 ? all : width, height};
        rightSize = {right == 0 ? 0 : left == 0 ? all : span - width, height};
    }
    // The base class has placed them by their old sizes.
    float at = Before(engine::WIDTH);
    for (const auto& [side, size] : {std::pair(m_LeftTransform, leftSize), {m_RightTransform, rightSize}}) {
        if (!side) continue;
        side->SetSize(size);
        // A side that ignores layout still gets its size but keeps its position.
        if (!side->IgnoresLayout()) side->SetInset(engine::WIDTH, at, size.x);
        // An empty left side adds neither width nor gap, so the right side then begins at the
        // row's start.
        if (size.x > 0) at += size.x + m_Spacing;
    }
}

// --- Flexible grids

void GridLayoutGroupScaler::Describe(engine::Type<GridLayoutGroupScaler>& type) {
    type.Inherits<Component>();
    type.Field("m_ParentRectTransform", &GridLayoutGroupScaler::m_ParentRectTransform);
}

void GridLayoutGroupScaler::OnEnable() {
    if (!m_LayoutGroup) return;
    // A zero vector marks a value that has not been captured yet, so enabling again keeps the
    // first non-zero size.
    if (m_InitialCellSize == Vector2(0)) m_InitialCellSize = m_LayoutGroup->CellSize();
    if (m_InitialSpacing == Vector2(0)) m_InitialSpacing = m_LayoutGroup->Gaps();
}

void GridLayoutGroupScaler::OnDisable() {
    if (!m_LayoutGroup) return;
    m_LayoutGroup->SetCellSize(m_InitialCellSize);
    m_LayoutGroup->SetGaps(m_InitialSpacing);
}

void GridLayoutGroupScaler::OnSizeChanged() {
    if (!IsActiveAndEnabled() || !m_LayoutGroup || !m_ParentRectTransform) return;
    const int columns = m_LayoutGroup->Count();
    // Only a fixed column count is handled, and a count below 1 must not reach the division.
    if (m_LayoutGroup->Constraint() != engine::Grid::eConstraint::COLUMNS || columns < 1) return;
    const float edge =
        m_ParentRectTransform->Width() / float(columns) - m_LayoutGroup->Gaps().x * float(columns) * 0.5f;
    m_LayoutGroup->SetCellSize(Vector2(edge));
    // The gaps grow by the same factor as the cells, counted from the first values so that
    // repeated resizing does not multiply them up: cells going from 100 to 150 turn a gap of 10
    // into 15. An initial width of 0 would make the factor meaningless.
    if (m_InitialCellSize.x > 0) m_LayoutGroup->SetGaps(m_InitialSpacing * (edge / m_InitialCellSize.x));
}

} // namespace PlumoStudios::PlumoUI
