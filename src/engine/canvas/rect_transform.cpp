/*
 * Works out a rectangle's size and position from its anchors, pivot, size delta and offset, and
 * writes the position into its object's transform. Place does the computing: it needs the parent's
 * size, so an unplaced parent is placed first, and Resize then passes a changed size on to the
 * children. m_Offset and m_Written belong together, since whatever the transform has moved away
 * from m_Written counts as part of the offset. Mark flags stale layout from a rectangle up to its
 * root, which is handed to Layout.
 */
#include "engine/canvas/rect_transform.h"

#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/layout.h"

#include <cmath>

namespace engine {

REGISTER_TYPE(RectTransform)

void RectTransform::Describe(Type<RectTransform>& type) {
    type.Inherits<Component>();
    type.Field("m_AnchorMin", &RectTransform::m_AnchorMin);
    type.Field("m_AnchorMax", &RectTransform::m_AnchorMax);
    type.Field("m_Pivot", &RectTransform::m_Pivot);
    type.Field("m_SizeDelta", &RectTransform::m_SizeDelta);
    type.Field("m_IgnoresLayout", &RectTransform::m_IgnoresLayout);
    type.Property("m_Offset", &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition);
    type.Key("rect", &RectTransform::ReadRect);
}

// "top left", "right", "center"
static bool ReadSide(std::string_view text, Vector2& side) {
    side = Vector2(0.5f);
    while (!text.empty()) {
        const std::string_view word = text.substr(0, text.find(' '));
        // The last word has no space behind it, hence the min: "top left" first drops 4
        // characters, then the 4 that remain and not 5.
        text.remove_prefix(std::min(text.size(), word.size() + 1));
        if (word == "left" || word == "right")
            side.x = word == "right";
        else if (word == "top" || word == "bottom")
            side.y = word == "top";
        else if (word != "center")
            return false;
    }
    return true;
}

void RectTransform::ReadRect(const Value& value, ContentReader& reader) {
    const List& parts = detail::ReadList(value, reader);
    const auto number = [&](size_t i) {
        return i < parts.size() && parts[i].IsNumber() ? float(parts[i].Number()) : 0;
    };
    if (parts.empty() || !parts[0].IsText() || !ReadSide(parts[0].Text(), m_Pivot))
        reader.Fail("a rectangle begins with its side, such as \"top left\"");
    m_AnchorMin = m_AnchorMax = m_Pivot;
    m_SizeDelta = {number(1), number(2)};
    // A size of zero or less, or none at all, stretches that axis: ["center", -96, -64] in a
    // parent of 800 x 600 becomes 704 x 536.
    for (int axis = 0; axis < 2; ++axis)
        if (m_SizeDelta[axis] <= 0) {
            m_AnchorMin[axis] = 0;
            m_AnchorMax[axis] = 1;
        }
    m_Offset = {number(3), number(4)};
    m_IgnoresLayout = true;
}

// --- Position and size

RectTransform* RectTransform::Parent() const {
    if (m_IsPlaced) return m_Parent.Get();
    const SceneObject* above = Owner().Parent();
    return above ? above->FindComponent<RectTransform>() : nullptr;
}

Vector2 RectTransform::Size() const {
    if (!m_IsPlaced) const_cast<RectTransform*>(this)->Place(); // asked for before OnCreate
    return m_Size;
}

Vector2 RectTransform::AnchoredPosition() const {
    // With m_Offset 10 and m_Written 50, an object that now stands at 55 has the position 15.
    // Before the first placement the transform doesn't count.
    return m_IsPlaced ? m_Offset + Vector2(Owner().LocalPosition()) - m_Written : m_Offset;
}

void RectTransform::Place() {
    const bool isNew = !m_IsPlaced;
    if (isNew) m_Parent = Parent();
    RectTransform* parent = m_Parent.Get();
    // An unplaced parent places itself here and this child along with it. The rest of this run
    // then arrives at the same values again.
    const Vector2 outer = parent ? parent->Size() : GuiCanvas::AvailableSize(*this);
    const Vector2 size = glm::max(outer * (m_AnchorMax - m_AnchorMin) + m_SizeDelta, Vector2(0));
    if (parent) {
        // Has to come before m_Written is replaced, or movements by other code would be lost.
        m_Offset = AnchoredPosition();
        // Local positions start at the parent's pivot. With a parent 800 wide, its pivot at 0.5,
        // both anchors at 1 and an offset of -10, x is 800 * 0.5 - 10 = 390.
        m_Written = outer * (glm::mix(m_AnchorMin, m_AnchorMax, m_Pivot) - parent->m_Pivot) + m_Offset;
        Owner().SetLocalPosition({m_Written, Owner().LocalPosition().z});
    }
    // Not earlier, because AnchoredPosition must return a new rectangle's offset unchanged; not
    // later, because children ask for Size(), which would start Place again.
    m_IsPlaced = true;
    Resize(size);
    if (!isNew) return;
    for (const SceneObject* child : Owner().Children()) // also inactive ones, which get no OnCreate yet
        if (auto* rect = child->FindComponent<RectTransform>(); rect && !rect->m_IsPlaced) rect->Place();
}

void RectTransform::Resize(Vector2 size) {
    // The comparison is with the last size that was accepted, so steps too small to count add up
    // until they do.
    constexpr float NOTHING = 0.01f;
    const bool wider = std::abs(size.x - m_Size.x) >= NOTHING,
               higher = std::abs(size.y - m_Size.y) >= NOTHING;
    if (!wider && !higher) return;
    m_Size = size;
    Layout::AddResized(*this);
    const uint8_t below = uint8_t((wider ? ARRANGE_X | ARRANGE_Y : 0) | (higher ? ARRANGE_Y : 0));
    if (Layout::IsRunning())
        m_Stale |= below; // the running pass arranges the children next
    else
        Mark(below);
    if (wider) Mark(Layout::IsLayingOutHeights() ? ALL : MEASURE_Y); // a text's height depends on its width
    for (const SceneObject* child : Owner().Children())
        if (auto* rect = child->FindComponent<RectTransform>(); rect && rect->m_IsPlaced) rect->Place();
}

void RectTransform::SetAnchors(Vector2 min, Vector2 max) {
    if (min == m_AnchorMin && max == m_AnchorMax) return;
    m_Offset = AnchoredPosition();
    m_AnchorMin = min;
    m_AnchorMax = max;
    if (m_IsPlaced) {
        // The offset has just absorbed any movement. An offset of 10 moved by 5 is 15 now, and
        // without this line Place would make it 20.
        m_Written = Owner().LocalPosition();
        Place();
    }
}

void RectTransform::SetAnchoredPosition(Vector2 position) {
    if (m_IsPlaced) {
        // Moves just the transform. m_Offset and m_Written stay, and their difference to the
        // transform yields the new position.
        Owner().SetLocalPosition(Owner().LocalPosition() + Vector3(position - AnchoredPosition(), 0));
    } else {
        m_Offset = position;
    }
}

void RectTransform::SetSizeDelta(Vector2 delta) {
    if (delta == m_SizeDelta) return;
    m_SizeDelta = delta;
    if (m_IsPlaced) Place();
}

void RectTransform::SetSize(eLayoutAxis axis, float size) {
    Vector2 delta = m_SizeDelta;
    // The anchors' share of the size is constant, so the difference goes into the delta: at size
    // 704 with delta -96, asking for 600 gives -200.
    delta[axis] += size - Size()[axis];
    SetSizeDelta(delta);
}

void RectTransform::SetSize(Vector2 size) {
    SetSize(WIDTH, size.x);
    SetSize(HEIGHT, size.y);
}

Rect RectTransform::LocalRect() const {
    const Vector2 size = Size(), corner = -size * m_Pivot;
    return {corner.x, corner.y, size.x, size.y};
}

std::array<Vector3, 4> RectTransform::WorldCorners() const {
    const Rect rect = LocalRect();
    const float right = rect.x + rect.width, top = rect.y + rect.height;
    return {Owner().ToWorld({rect.x, rect.y, 0}), Owner().ToWorld({rect.x, top, 0}),
            Owner().ToWorld({right, top, 0}), Owner().ToWorld({right, rect.y, 0})};
}

bool RectTransform::Contains(Vector3 worldPoint) const {
    return LocalRect().Contains(Vector2(Owner().ToLocal(worldPoint)));
}

// --- Layout

void RectTransform::SetInset(eLayoutAxis axis, float inset, float size) {
    // Insets count from the left or from the top, and y points up, so the anchor is 0 for widths
    // and 1 for heights.
    const float side = axis == HEIGHT;
    m_Offset = AnchoredPosition();
    m_AnchorMin[axis] = m_AnchorMax[axis] = side;
    m_SizeDelta[axis] = size;
    // An inset of 20 and a size of 100 with the pivot at 0.5 give x = 70. An inset of 8 and a size
    // of 40 give y = -28, below the upper side.
    m_Offset[axis] = axis == WIDTH ? inset + size * m_Pivot.x : -inset - size * (1 - m_Pivot.y);
    m_Written = Owner().LocalPosition(); // or Place would add other code's movements twice
    Place();
}

// Marks all ancestors, too: layout finds changes from the root down, and marking stops at an ancestor that is marked already.
void RectTransform::Mark(uint8_t stale) {
    for (RectTransform* rect = this; rect; rect = rect->Parent()) {
        // The starting rectangle is exempt: its flags begin as ALL and Resize may set them
        // directly, so they don't prove that the ancestors are marked.
        if ((rect->m_Stale & stale) == stale && rect != this) return;
        if (!rect->Owner().IsActive()) return; // OnEnable marks it then
        rect->m_Stale |= stale;
        if (!rect->Parent()) Layout::Add(*rect);
    }
}

void RectTransform::MarkChanged() { Mark(ALL); }

void RectTransform::OnCreate() {
    if (!m_IsPlaced) Place();
}

void RectTransform::OnEnable() { Mark(ALL); }

void RectTransform::OnDisable() {
    // Starts at the parent, since Mark would return at once if this object is inactive.
    if (m_Parent) m_Parent->Mark(ALL);
}

void RectTransform::OnHierarchyChanged() {
    // Asks the hierarchy, because Parent() would return the parent remembered by Place.
    const SceneObject* above = Owner().Parent();
    RectTransform* parent = above ? above->FindComponent<RectTransform>() : nullptr;
    if (parent != m_Parent.Get()) {
        if (m_Parent) m_Parent->Mark(ALL);
        m_Offset = AnchoredPosition();
        m_Written = Owner().LocalPosition();
        m_Parent = parent;
        Place();
    }
    Mark(ALL);
}

} // namespace engine
