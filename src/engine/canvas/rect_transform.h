#pragma once
// A rectangle on a canvas. Its sides are attached to anchors: points in the rectangle of the parent object, as fractions of
// that rectangle's size.
//
//     "rect": ["top right", 96, 96]        side, width, height, x, y
//     "rect": ["center", -96, -64]         the parent's size, less that much
//
// It writes x and y of its object's transform at once; z, rotation and scale are free. Where other code moves the object,
// that becomes part of the offset, until a row or column places it again. Moving never causes layout. A size that comes from
// anchors is known in OnCreate already, one that comes from a row, column or fitter after layout.
//
// An object without a "rect" fills its parent, or is laid out by the parent's row or column.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <array>

namespace engine {

enum eLayoutAxis { WIDTH, HEIGHT };

// What a rectangle asks for along one axis: its minimum and preferred size, and its share of the space that is left over.
struct SizeRequest {
    float Min = 0, Preferred = 0, Flex = 0;
};

class RectTransform : public Component {
public:
    static void Describe(Type<RectTransform>& type);

    RectTransform* Parent() const; // null for a canvas

    // --- Position and size
    Vector2 Size() const; // in its object's units
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    Vector2 Pivot() const { return m_Pivot; }    // the point that lies on the object's position, 0..1
    Rect LocalRect() const;                      // in the object's space
    std::array<Vector3, 4> WorldCorners() const; // lower left, upper left, upper right, lower right
    bool Contains(Vector3 worldPoint) const;

    Vector2 AnchorMin() const { return m_AnchorMin; }
    Vector2 AnchorMax() const { return m_AnchorMax; }
    void SetAnchors(Vector2 min, Vector2 max); // keeps AnchoredPosition and SizeDelta
    Vector2 AnchoredPosition() const;          // of the pivot, from the point between the anchors
    void SetAnchoredPosition(Vector2 position);
    Vector2 SizeDelta() const { return m_SizeDelta; } // what is added to the distance of the anchors
    void SetSizeDelta(Vector2 delta);
    // Keeps the anchors.
    void SetSize(eLayoutAxis axis, float size);
    void SetSize(Vector2 size);

    // --- Layout
    bool IgnoresLayout() const { return m_IgnoresLayout; } // rows, columns and grids ignore it
    const SizeRequest& GetSizeRequest(eLayoutAxis axis) const { return m_Requests[axis]; } // as measured last
    // From the parent's left or upper side; for rows, columns and the like.
    void SetInset(eLayoutAxis axis, float inset, float size);
    // To be called when something changed on which its layout depends.
    void MarkChanged();

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnHierarchyChanged() override;

private:
    friend class GuiCanvas;
    friend class Layout;
    enum : uint8_t { MEASURE_X = 1, MEASURE_Y = 2, ARRANGE_X = 4, ARRANGE_Y = 8, ALL = 15 };

    void ReadRect(const Value& value, ContentReader& reader);
    void Place();
    void Resize(Vector2 size);
    void Mark(uint8_t stale);

    Vector2 m_AnchorMin{0}, m_AnchorMax{1}, m_Pivot{0.5f}, m_SizeDelta{0}, m_Offset{0};
    bool m_IgnoresLayout = false;

    Ref<RectTransform> m_Parent;
    Vector2 m_Size{0}, m_Written{0}; // what it last wrote into the transform
    SizeRequest m_Requests[2];
    uint8_t m_Stale = ALL; // dirty flags: what layout has to redo, here or below
    bool m_IsPlaced = false, m_IsListed = false, m_IsResized = false;
};

} // namespace engine
