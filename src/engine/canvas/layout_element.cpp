/*
 * Measures and arranges rows, columns and grids, and lets single rectangles override or fit their
 * size. Layout measures from the leaves up, so a group finds its children's requests ready. It
 * arranges from the root down, so a group knows its own size when it hands each child a position
 * and a size. Widths are arranged before heights are measured, which a grid needs to count its
 * columns. The setters end in MarkChanged, because Layout passes over rectangles that are not
 * marked.
 */
#include "engine/canvas/layout_element.h"

#include <algorithm>

namespace engine {

REGISTER_TYPE(LayoutElement)
REGISTER_TYPE(Row)
REGISTER_TYPE(Column)
REGISTER_TYPE(Grid)
REGISTER_TYPE(SizeFitter)
REGISTER_TYPE(AspectFitter)

static void MarkChanged(const Component& component) {
    if (auto* rect = component.FindComponent<RectTransform>()) rect->MarkChanged();
}

// --- Elements

void LayoutElement::Describe(Type<LayoutElement>& type) {
    type.Inherits<Component>();
    type.Requires<RectTransform>();
    type.Field("m_Preferred", &LayoutElement::m_Preferred);
    type.Field("m_Min", &LayoutElement::m_Min);
    type.Field("m_Flex", &LayoutElement::m_Flex);
    type.Key("layout", "m_Preferred"); // "layout": [320, 96]
}

void LayoutElement::Change(Vector2& sizes, eLayoutAxis axis, float size) {
    if (sizes[axis] == size) return;
    sizes[axis] = size;
    // Called for its effect: it marks the rectangle, which is all that a new size needs.
    OnEnable();
}

void LayoutElement::Override(eLayoutAxis axis, SizeRequest& total) const {
    // A negative setting leaves the measured value alone. A set preferred size also caps the
    // minimum: measured as 50 and 200 with a preferred size of 40, both become 40.
    if (m_Min[axis] >= 0) total.Min = m_Min[axis];
    if (m_Preferred[axis] >= 0) {
        total.Preferred = m_Preferred[axis];
        total.Min = std::min(total.Min, total.Preferred);
    }
    if (m_Flex[axis] >= 0) total.Flex = m_Flex[axis];
}

void LayoutElement::OnEnable() { MarkChanged(*this); }

// --- Groups

void LayoutGroup::Describe(Type<LayoutGroup>& type) {
    type.Inherits<Component>();
    type.Requires<RectTransform>();
    type.Field("m_Spacing", &LayoutGroup::m_Spacing);
    type.Field("m_Padding", &LayoutGroup::m_Padding);
    type.Field("m_Align", &LayoutGroup::m_Align);
}

// The qualified name is needed, since the member of the same name hides the free function.
void LayoutGroup::MarkChanged() { engine::MarkChanged(*this); }
void LayoutGroup::OnEnable() { MarkChanged(); }

std::vector<RectTransform*> LayoutGroup::LaidOutChildren() const {
    std::vector<RectTransform*> children;
    // Hierarchy order is layout order. Inactive children and those that ignore layout take up no
    // room, not even a gap.
    for (const SceneObject* child : Owner().Children()) {
        auto* rect = child->IsActive() ? child->FindComponent<RectTransform>() : nullptr;
        if (rect && !rect->IgnoresLayout()) children.push_back(rect);
    }
    return children;
}

float LayoutGroup::Inset(eLayoutAxis axis, float left) const {
    // 0: left or top; 1: middle; 2: right or bottom.
    const int place = axis == WIDTH ? int(m_Align) % 3 : int(m_Align) / 3;
    // The alignment counts through a 3 by 3 table, row by row. With 30 units left, value 5 is
    // column 2 and row 1, so the inset is 30 in width and 15 in height. A negative rest, as in a
    // grid that is too large, lets centred content overflow on both sides.
    return left * float(place) / 2;
}

// --- Rows and columns

void Row::Describe(Type<Row>& type) {
    type.Inherits<LayoutGroup>();
    type.Key("row", "m_Spacing");
}

void Column::Describe(Type<Column>& type) {
    type.Inherits<LayoutGroup>();
    type.Key("column", "m_Spacing");
}

SizeRequest LinearGroup::Measure(eLayoutAxis axis) {
    SizeRequest total;
    const auto children = LaidOutChildren();
    for (const RectTransform* child : children) {
        const SizeRequest& request = child->GetSizeRequest(axis);
        // Along the group the requests add up; across it the largest one counts.
        if (axis == m_Along)
            total = {total.Min + request.Min, total.Preferred + request.Preferred, total.Flex + request.Flex};
        else
            total = {std::max(total.Min, request.Min), std::max(total.Preferred, request.Preferred),
                     std::max(total.Flex, request.Flex)};
    }
    // Three children have two gaps. With preferred sizes of 100, a spacing of 10 and a padding of
    // 20 in total, the group asks for 300 + 20 + 20 = 340. Without children only the padding
    // remains.
    const float between = axis == m_Along && !children.empty() ? m_Spacing * float(children.size() - 1) : 0;
    total.Min += PaddingOf(axis) + between;
    total.Preferred += PaddingOf(axis) + between;
    return total;
}

void LinearGroup::Arrange(eLayoutAxis axis) {
    const auto children = LaidOutChildren();
    if (children.empty()) return;
    const float inner = Own().Size()[axis] - PaddingOf(axis);
    if (axis != m_Along) {
        // Across the group each child fills the room inside the padding, whatever it asked for.
        for (RectTransform* child : children) child->SetInset(axis, Before(axis), std::max(inner, 0.0f));
        return;
    }
    SizeRequest all;
    for (const RectTransform* child : children) {
        const SizeRequest& request = child->GetSizeRequest(axis);
        all = {all.Min + request.Min, all.Preferred + request.Preferred, all.Flex + request.Flex};
    }
    // The gaps are taken off first, so `space` is what the children can share. Only room beyond
    // all preferred sizes counts as left.
    const float space = inner - m_Spacing * float(children.size() - 1),
                left = std::max(space - all.Preferred, 0.0f);
    // 1: all get their preferred size; 0: their minimum. Where even that is too much, `shrink` scales it down.
    const float share =
        all.Preferred > all.Min ? std::clamp((space - all.Min) / (all.Preferred - all.Min), 0.0f, 1.0f) : 1;
    // Two children with a minimum of 50 and a preferred size of 100 in a space of 150 get a share
    // of 0.5, so 75 each. In a space of 80 the share is 0 and shrink is 0.8, so they get 40 each.
    const float shrink = all.Min > space && all.Min > 0 ? std::max(space, 0.0f) / all.Min : 1;
    // Flexible children use up the whole rest, so there is nothing to align when one is present.
    float at = Before(axis) + (all.Flex > 0 ? 0 : Inset(axis, left));
    for (RectTransform* child : children) {
        const SizeRequest& request = child->GetSizeRequest(axis);
        float size = (request.Min + (request.Preferred - request.Min) * share) * shrink;
        // With 60 left and flex values of 1 and 2, the children grow by 20 and 40.
        if (all.Flex > 0) size += left * request.Flex / all.Flex;
        child->SetInset(axis, at, size);
        at += size + m_Spacing;
    }
}

// --- Grids

void Grid::Describe(Type<Grid>& type) {
    type.Inherits<LayoutGroup>();
    type.Field("m_CellSize", &Grid::m_CellSize);
    type.Field("m_Gaps", &Grid::m_Gaps);
    type.Field("m_Constraint", &Grid::m_Constraint);
    type.Field("m_Count", &Grid::m_Count);
    type.Key("grid", "m_CellSize");
}

void Grid::SetCellSize(Vector2 size) {
    if (size == m_CellSize) return;
    m_CellSize = size;
    MarkChanged();
}

void Grid::SetGaps(Vector2 gaps) {
    if (gaps == m_Gaps) return;
    m_Gaps = gaps;
    MarkChanged();
}

int Grid::Columns(float width) const {
    const int cells = int(LaidOutChildren().size()), count = std::max(m_Count, 1);
    if (m_Constraint == eConstraint::COLUMNS) return count;
    // Rounds up: 10 cells in 4 rows need 3 columns. The result is at least 1 in each mode, because
    // callers divide by it.
    if (m_Constraint == eConstraint::ROWS) return std::max((cells + count - 1) / count, 1);
    const float step = std::max(m_CellSize.x + m_Gaps.x, 1e-3f);
    // The last column has no gap after it, so one gap is added before dividing. A width of 340
    // with a padding of 20, cells of 100 and gaps of 10 gives 330 / 110 = 3 columns. The small
    // extra keeps rounding errors from losing a column that just fits.
    return std::clamp(int((width - PaddingOf(WIDTH) + m_Gaps.x + 1e-3f) / step), 1, std::max(cells, 1));
}

SizeRequest Grid::Measure(eLayoutAxis axis) {
    const int cells = int(LaidOutChildren().size());
    // A flexible grid asks for the width of a single row.
    const bool isFlexible = axis == WIDTH && m_Constraint == eConstraint::FLEXIBLE;
    // For heights the width is already arranged, so the columns counted here are those that
    // Arrange will use.
    const int columns = isFlexible ? std::max(cells, 1) : Columns(Own().Width());
    const int count = axis == WIDTH ? columns : (cells + columns - 1) / columns;
    const auto sizeOf = [&](int lines) {
        return PaddingOf(axis) +
               (lines > 0 ? m_CellSize[axis] * float(lines) + m_Gaps[axis] * float(lines - 1) : 0);
    };
    // A flexible grid can shrink to one column, so its minimum width is one cell plus padding.
    // Seven cells of 100 with gaps of 10 and a padding of 20 ask for 120 at least and prefer 780.
    return {sizeOf(isFlexible ? std::min(count, 1) : count), sizeOf(count), 0};
}

void Grid::Arrange(eLayoutAxis axis) {
    const auto children = LaidOutChildren();
    const int columns = Columns(Own().Width()), cells = int(children.size());
    // Only columns in use count for the alignment: two cells in a grid of four columns are aligned
    // as a block of two.
    const int lines = axis == WIDTH ? std::min(columns, cells) : (cells + columns - 1) / columns;
    const float used = m_CellSize[axis] * float(lines) + m_Gaps[axis] * float(std::max(lines - 1, 0));
    const float begin = Before(axis) + Inset(axis, Own().Size()[axis] - PaddingOf(axis) - used);
    for (int i = 0; i < cells; ++i) {
        // Cells fill row by row: with 3 columns, cell 4 lands in column 1 and row 1, counted from
        // 0.
        const int line = axis == WIDTH ? i % columns : i / columns;
        children[size_t(i)]->SetInset(axis, begin + float(line) * (m_CellSize[axis] + m_Gaps[axis]),
                                      m_CellSize[axis]);
    }
}

// --- Fitters

void SizeFitter::Describe(Type<SizeFitter>& type) {
    type.Inherits<Component>();
    type.Requires<RectTransform>();
    type.Field("m_Horizontal", &SizeFitter::m_Horizontal);
    type.Field("m_Vertical", &SizeFitter::m_Vertical);
}

void SizeFitter::OnEnable() { MarkChanged(*this); }

void SizeFitter::Arrange(eLayoutAxis axis) {
    const eFit fit = axis == WIDTH ? m_Horizontal : m_Vertical;
    if (fit == eFit::NONE) return;
    auto& rect = *FindComponent<RectTransform>();
    // Uses the request that Layout has just measured for this same rectangle, so the result
    // follows its content.
    rect.SetSize(axis,
                 fit == eFit::MIN ? rect.GetSizeRequest(axis).Min : rect.GetSizeRequest(axis).Preferred);
}

void AspectFitter::Describe(Type<AspectFitter>& type) {
    type.Inherits<Component>();
    type.Requires<RectTransform>();
    type.Field("m_Mode", &AspectFitter::m_Mode);
    type.Field("m_Ratio", &AspectFitter::m_Ratio);
}

void AspectFitter::OnEnable() { MarkChanged(*this); }

void AspectFitter::Arrange(eLayoutAxis axis) {
    auto& rect = *FindComponent<RectTransform>();
    if (axis != HEIGHT || m_Ratio <= 0) return; // both sides are known then
    if (m_Mode == eMode::WIDTH_RULES) rect.SetSize(HEIGHT, rect.Width() / m_Ratio);
    // This width is set after the widths were arranged, so children that depend on it need another
    // pass.
    if (m_Mode == eMode::HEIGHT_RULES) rect.SetSize(WIDTH, rect.Height() * m_Ratio);
    const RectTransform* parent = rect.Parent();
    if (!parent || m_Mode == eMode::WIDTH_RULES || m_Mode == eMode::HEIGHT_RULES) return;
    const Vector2 outer = parent->Size();
    const bool isWider = outer.x > outer.y * m_Ratio;
    // With a ratio of 2 in a parent of 400 by 100, FIT_IN_PARENT takes the full height and gives
    // 200 by 100, which stays inside. The remaining mode takes the full width and gives 400 by
    // 200, which covers the parent.
    rect.SetSize(isWider == (m_Mode == eMode::FIT_IN_PARENT) ? Vector2(outer.y * m_Ratio, outer.y)
                                                             : Vector2(outer.x, outer.x / m_Ratio));
}

} // namespace engine
