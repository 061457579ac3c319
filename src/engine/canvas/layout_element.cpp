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
    type.Field("m_Least", &LayoutElement::m_Least);
    type.Field("m_Growth", &LayoutElement::m_Growth);
    type.Key("layout", "m_Preferred"); // "layout": [320, 96]
}

void LayoutElement::Change(Vector2& wishes, eExtent axis, float wish) {
    if (wishes[axis] == wish) return;
    wishes[axis] = wish;
    OnEnable();
}

void LayoutElement::Overrule(eExtent axis, Room& room) const {
    if (m_Least[axis] >= 0) room.Least = m_Least[axis];
    if (m_Preferred[axis] >= 0) {
        room.Wanted = m_Preferred[axis];
        room.Least = std::min(room.Least, room.Wanted);
    }
    if (m_Growth[axis] >= 0) room.Growth = m_Growth[axis];
}

void LayoutElement::OnEnable() { MarkChanged(*this); }
void LayoutElement::OnDisable() {}

// --- Groups

void LayoutGroup::Describe(Type<LayoutGroup>& type) {
    type.Inherits<Component>();
    type.Requires<RectTransform>();
    type.Field("m_Spacing", &LayoutGroup::m_Spacing);
    type.Field("m_Padding", &LayoutGroup::m_Padding);
    type.Field("m_Align", &LayoutGroup::m_Align);
}

void LayoutGroup::MarkChanged() { engine::MarkChanged(*this); }
void LayoutGroup::OnEnable() { MarkChanged(); }

std::vector<RectTransform*> LayoutGroup::Turns() const {
    std::vector<RectTransform*> turns;
    for (const SceneObject* child : Owner().Children()) {
        auto* rect = child->IsActive() ? child->FindComponent<RectTransform>() : nullptr;
        if (rect && !rect->IsFree()) turns.push_back(rect);
    }
    return turns;
}

float LayoutGroup::Inset(eExtent axis, float left) const {
    // 0: left or top; 1: middle; 2: right or bottom.
    const int place = axis == WIDTH ? int(m_Align) % 3 : int(m_Align) / 3;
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

Room LinearGroup::Measure(eExtent axis) {
    Room room;
    const auto turns = Turns();
    for (const RectTransform* turn : turns) {
        const Room& asked = turn->GetRoom(axis);
        if (axis == m_Along)
            room = {room.Least + asked.Least, room.Wanted + asked.Wanted, room.Growth + asked.Growth};
        else
            room = {std::max(room.Least, asked.Least), std::max(room.Wanted, asked.Wanted),
                    std::max(room.Growth, asked.Growth)};
    }
    const float between = axis == m_Along && !turns.empty() ? m_Spacing * float(turns.size() - 1) : 0;
    room.Least += PaddingOf(axis) + between;
    room.Wanted += PaddingOf(axis) + between;
    return room;
}

void LinearGroup::Arrange(eExtent axis) {
    const auto turns = Turns();
    if (turns.empty()) return;
    const float inner = Own().Size()[axis] - PaddingOf(axis);
    if (axis != m_Along) {
        for (RectTransform* turn : turns) turn->SetInset(axis, Before(axis), std::max(inner, 0.0f));
        return;
    }
    Room all;
    for (const RectTransform* turn : turns) {
        const Room& asked = turn->GetRoom(axis);
        all = {all.Least + asked.Least, all.Wanted + asked.Wanted, all.Growth + asked.Growth};
    }
    const float room = inner - m_Spacing * float(turns.size() - 1), left = std::max(room - all.Wanted, 0.0f);
    // 1: all get their wanted size; 0: their least size. Where even that is too much, `shrink` scales it down.
    const float share =
        all.Wanted > all.Least ? std::clamp((room - all.Least) / (all.Wanted - all.Least), 0.0f, 1.0f) : 1;
    const float shrink = all.Least > room && all.Least > 0 ? std::max(room, 0.0f) / all.Least : 1;
    float at = Before(axis) + (all.Growth > 0 ? 0 : Inset(axis, left));
    for (RectTransform* turn : turns) {
        const Room& asked = turn->GetRoom(axis);
        float size = (asked.Least + (asked.Wanted - asked.Least) * share) * shrink;
        if (all.Growth > 0) size += left * asked.Growth / all.Growth;
        turn->SetInset(axis, at, size);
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
    const int cells = int(Turns().size()), count = std::max(m_Count, 1);
    if (m_Constraint == eConstraint::COLUMNS) return count;
    if (m_Constraint == eConstraint::ROWS) return std::max((cells + count - 1) / count, 1);
    const float step = std::max(m_CellSize.x + m_Gaps.x, 1e-3f);
    return std::clamp(int((width - PaddingOf(WIDTH) + m_Gaps.x + 1e-3f) / step), 1, std::max(cells, 1));
}

Room Grid::Measure(eExtent axis) {
    const int cells = int(Turns().size());
    // A flexible grid asks for the width of a single row.
    const bool isFlexible = axis == WIDTH && m_Constraint == eConstraint::FLEXIBLE;
    const int columns = isFlexible ? std::max(cells, 1) : Columns(Own().Width());
    const int count = axis == WIDTH ? columns : (cells + columns - 1) / columns;
    const auto room = [&](int lines) {
        return PaddingOf(axis) +
               (lines > 0 ? m_CellSize[axis] * float(lines) + m_Gaps[axis] * float(lines - 1) : 0);
    };
    return {room(isFlexible ? std::min(count, 1) : count), room(count), 0};
}

void Grid::Arrange(eExtent axis) {
    const auto turns = Turns();
    const int columns = Columns(Own().Width()), cells = int(turns.size());
    const int lines = axis == WIDTH ? std::min(columns, cells) : (cells + columns - 1) / columns;
    const float used = m_CellSize[axis] * float(lines) + m_Gaps[axis] * float(std::max(lines - 1, 0));
    const float begin = Before(axis) + Inset(axis, Own().Size()[axis] - PaddingOf(axis) - used);
    for (int i = 0; i < cells; ++i) {
        const int line = axis == WIDTH ? i % columns : i / columns;
        turns[size_t(i)]->SetInset(axis, begin + float(line) * (m_CellSize[axis] + m_Gaps[axis]),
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

void SizeFitter::Arrange(eExtent axis) {
    const eFit fit = axis == WIDTH ? m_Horizontal : m_Vertical;
    if (fit == eFit::FREE) return;
    auto& rect = *FindComponent<RectTransform>();
    rect.SetSize(axis, fit == eFit::LEAST ? rect.GetRoom(axis).Least : rect.GetRoom(axis).Wanted);
}

void AspectFitter::Describe(Type<AspectFitter>& type) {
    type.Inherits<Component>();
    type.Requires<RectTransform>();
    type.Field("m_Mode", &AspectFitter::m_Mode);
    type.Field("m_Ratio", &AspectFitter::m_Ratio);
}

void AspectFitter::OnEnable() { MarkChanged(*this); }

void AspectFitter::Arrange(eExtent axis) {
    auto& rect = *FindComponent<RectTransform>();
    if (axis != HEIGHT || m_Ratio <= 0) return; // both sides are known then
    if (m_Mode == eMode::WIDTH_RULES) rect.SetSize(HEIGHT, rect.Width() / m_Ratio);
    if (m_Mode == eMode::HEIGHT_RULES) rect.SetSize(WIDTH, rect.Height() * m_Ratio);
    const RectTransform* parent = rect.Parent();
    if (!parent || m_Mode == eMode::WIDTH_RULES || m_Mode == eMode::HEIGHT_RULES) return;
    const Vector2 outer = parent->Size();
    const bool isWider = outer.x > outer.y * m_Ratio;
    rect.SetSize(isWider == (m_Mode == eMode::FIT_IN_PARENT) ? Vector2(outer.y * m_Ratio, outer.y)
                                                             : Vector2(outer.x, outer.x / m_Ratio));
}

} // namespace engine
