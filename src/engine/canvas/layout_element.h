#pragma once
// Layout components: size hints for single elements, rows, columns and grids, and fitters that size a rectangle by its content
// or aspect ratio. Disabling one leaves everything where it is.
//
//     "column": 24                              its children one below the other, 24 units apart
//     "row": { "m_Spacing": 12, "m_Padding": [20, 20, 8, 8], "m_Align": "MIDDLE_RIGHT" }
//     "layout": [320, 96]                     preferred width and height
#include "engine/canvas/layout.h"
#include "engine/graphics/text_mesh.h"

namespace engine {

// Size hints. They override those of the text, image or row on the same object; -1 overrides nothing.
class LayoutElement : public Component {
public:
    static void Describe(Type<LayoutElement>& type);

    float Preferred(eLayoutAxis axis) const { return m_Preferred[axis]; }
    void SetPreferred(eLayoutAxis axis, float size) { Change(m_Preferred, axis, size); }
    float Min(eLayoutAxis axis) const { return m_Min[axis]; }
    float Flex(eLayoutAxis axis) const { return m_Flex[axis]; } // its share of the space that is left over
    void Override(eLayoutAxis axis, SizeRequest& total) const;

    void OnEnable() override;

private:
    void Change(Vector2& sizes, eLayoutAxis axis, float size);
    Vector2 m_Preferred{-1}, m_Min{-1}, m_Flex{-1};
};

// Base of rows, columns and grids. They lay out the active children whose RectTransform doesn't ignore layout.
class LayoutGroup : public Component, public IMeasured, public IArranging {
public:
    static void Describe(Type<LayoutGroup>& type);

    float Spacing() const { return m_Spacing; }

    void OnEnable() override;

protected:
    void MarkChanged();
    std::vector<RectTransform*> LaidOutChildren() const;
    float PaddingOf(eLayoutAxis axis) const {
        return axis == WIDTH ? m_Padding.x + m_Padding.y : m_Padding.z + m_Padding.w;
    }
    float Before(eLayoutAxis axis) const { return axis == WIDTH ? m_Padding.x : m_Padding.z; }
    // The offset that aligns content when so much space is left over.
    float Inset(eLayoutAxis axis, float left) const;
    RectTransform& Own() const { return *FindComponent<RectTransform>(); }

    float m_Spacing = 0;
    Vector4 m_Padding{0}; // left, right, top, bottom
    eTextAnchor m_Align = eTextAnchor::MIDDLE_CENTER;
};

// Children get their preferred sizes, and flexible ones share the rest. Where space is short, all shrink towards their
// minimum, and then below it. On the other axis they fill the group.
class LinearGroup : public LayoutGroup {
public:
    SizeRequest Measure(eLayoutAxis axis) override;
    void Arrange(eLayoutAxis axis) override;

protected:
    explicit LinearGroup(eLayoutAxis along)
        : m_Along(along) {}

private:
    eLayoutAxis m_Along;
};

class Row : public LinearGroup {
public:
    static void Describe(Type<Row>& type);
    Row()
        : LinearGroup(WIDTH) {}
};

class Column : public LinearGroup {
public:
    static void Describe(Type<Column>& type);
    Column()
        : LinearGroup(HEIGHT) {}
};

// Cells of one size, line by line: as many beside each other as fit, or a fixed number of columns or rows.
class Grid : public LayoutGroup {
public:
    enum class eConstraint { FLEXIBLE, COLUMNS, ROWS };
    static void Describe(Type<Grid>& type);

    Vector2 CellSize() const { return m_CellSize; }
    void SetCellSize(Vector2 size);
    Vector2 Gaps() const { return m_Gaps; }
    void SetGaps(Vector2 gaps);
    eConstraint Constraint() const { return m_Constraint; }
    int Count() const { return m_Count; }

    SizeRequest Measure(eLayoutAxis axis) override;
    void Arrange(eLayoutAxis axis) override;

private:
    int Columns(float width) const;

    Vector2 m_CellSize{100}, m_Gaps{0};
    eConstraint m_Constraint = eConstraint::FLEXIBLE;
    int m_Count = 2;
};
ENUM_NAMES(Grid::eConstraint, FLEXIBLE, COLUMNS, ROWS)

// Makes its rectangle as large as its content asks for.
class SizeFitter : public Component, public IArranging {
public:
    enum class eFit { NONE, MIN, PREFERRED };
    static void Describe(Type<SizeFitter>& type);
    void Arrange(eLayoutAxis axis) override;
    bool SizesItself() const override { return true; }
    void OnEnable() override;

private:
    eFit m_Horizontal = eFit::NONE, m_Vertical = eFit::PREFERRED;
};
ENUM_NAMES(SizeFitter::eFit, NONE, MIN, PREFERRED)

// Keeps an aspect ratio: width divided by height.
class AspectFitter : public Component, public IArranging {
public:
    enum class eMode { WIDTH_RULES, HEIGHT_RULES, FIT_IN_PARENT, COVER_PARENT };
    static void Describe(Type<AspectFitter>& type);
    void Arrange(eLayoutAxis axis) override;
    bool SizesItself() const override { return true; }
    void OnEnable() override;

private:
    eMode m_Mode = eMode::WIDTH_RULES;
    float m_Ratio = 1;
};
ENUM_NAMES(AspectFitter::eMode, WIDTH_RULES, HEIGHT_RULES, FIT_IN_PARENT, COVER_PARENT)

} // namespace engine
