/*
 * Scrolls by moving the content's transform inside the viewport. Drags, glides, spring-back and
 * the scrollbar all end in MoveBy, which doesn't limit the movement; ShowBar then updates the bar
 * and reports the new position. OnLateFrame takes over once the finger is lifted, using the
 * velocity that OnDrag collected, and pulls the content back while Overscroll isn't zero. The bar
 * reports its changes to OnBarMoved, which has to tell those made by ShowBar from those made by a
 * finger.
 */
#include "engine/canvas/scroll_view.h"

#include "engine/objects/clock.h"

#include <algorithm>
#include <cmath>

namespace engine {

REGISTER_TYPE(ScrollView)

static constexpr float DRAG = 2.5f; // friction: the speed falls by a factor of exp(-DRAG) a second

void ScrollView::Describe(Type<ScrollView>& type) {
    type.Inherits<Control>();
    type.Requires<RectTransform>();
    type.Field("m_Content", &ScrollView::m_Content);
    type.Field("m_Viewport", &ScrollView::m_Viewport);
    type.Field("m_Scrollbar", &ScrollView::m_Scrollbar);
    type.Field("m_IsHorizontal", &ScrollView::m_IsHorizontal);
    type.Field("m_IsVertical", &ScrollView::m_IsVertical);
    type.Key("scroll", "m_Content");
}

RectTransform& ScrollView::Viewport() const {
    return m_Viewport ? *m_Viewport : *FindComponent<RectTransform>();
}

// --- Where the content stands

static Rect ContentIn(const RectTransform& viewport, const RectTransform& content) {
    const Rect rect = content.LocalRect();
    const Vector3 scale = content.Owner().LocalScale();
    // Only the lower left corner is converted. The size is scaled by the content's own scale, so
    // rotation isn't accounted for.
    const Vector2 corner(viewport.Owner().ToLocal(content.Owner().ToWorld({rect.x, rect.y, 0})));
    return {corner.x, corner.y, rect.width * scale.x, rect.height * scale.y};
}

Vector2 ScrollView::ScrollRange() const {
    if (!m_Content) return Vector2(0);
    const Rect content = ContentIn(Viewport(), *m_Content);
    const Vector2 more = Vector2(content.width, content.height) - Viewport().Size();
    return {m_IsHorizontal ? std::max(more.x, 0.0f) : 0, m_IsVertical ? std::max(more.y, 0.0f) : 0};
}

bool ScrollView::CanScroll() const {
    constexpr float NOTHING = 0.5f;
    const Vector2 range = ScrollRange();
    return IsActiveAndEnabled() && (range.x > NOTHING || range.y > NOTHING);
}

Vector2 ScrollView::Overscroll() const {
    if (!m_Content) return Vector2(0);
    const Rect view = Viewport().LocalRect(), content = ContentIn(Viewport(), *m_Content);
    // Positive means pulled too far right or up, negative too far left or down. For content of
    // 1000 in a view of 600 starting at 0, begin 30 gives 30, begin -430 gives 570 - 600 = -30,
    // and anything from -400 to 0 gives 0.
    const auto overscroll = [](float begin, float length, float from, float size, bool holdsEnd) {
        if (length <= size)
            return holdsEnd ? begin + length - from - size : begin - from; // at the top or left when it fits
        return begin > from ? begin - from : std::min(begin + length - from - size, 0.0f);
    };
    return {m_IsHorizontal ? overscroll(content.x, content.width, view.x, view.width, false) : 0,
            m_IsVertical ? overscroll(content.y, content.height, view.y, view.height, true) : 0};
}

Vector2 ScrollView::NormalizedPosition() const {
    if (!m_Content) return {0, 1};
    const Rect view = Viewport().LocalRect(), content = ContentIn(Viewport(), *m_Content);
    const Vector2 range = ScrollRange();
    // Not clamped, so overscrolled content lies outside 0..1. With a range of 400, the content's
    // lower side at -400 gives 1, the top, and at 0 gives 0.
    return {range.x > 0 ? (view.x - content.x) / range.x : 0,
            range.y > 0 ? (view.y - content.y) / range.y : 1};
}

void ScrollView::SetNormalizedPosition(eLayoutAxis axis, float position) {
    if (!m_Content) return;
    Vector2 delta(0);
    // Content moves against the position: going from 1 to 0.25 with a range of 400 lifts it by
    // 300.
    delta[axis] = (NormalizedPosition()[axis] - position) * ScrollRange()[axis];
    MoveBy(delta);
}

void ScrollView::MoveBy(Vector2 delta) {
    if (!m_Content || delta == Vector2(0)) return;
    SceneObject& object = m_Content->Owner();
    // `delta` is in the viewport's units, which the content's parent is expected to share.
    object.SetLocalPosition(object.LocalPosition() + Vector3(delta, 0));
    ShowBar();
}

void ScrollView::ShowBar() {
    const Vector2 position = NormalizedPosition();
    if (m_Scrollbar) {
        const float range = ScrollRange().y, all = range + Viewport().Height();
        m_Scrollbar->Owner().SetActive(range > 0.5f); // hidden when all of the content is visible
        // A view of 600 on content of 1000 shows 0.6 of it.
        m_Scrollbar->SetVisibleFraction(all > 0 ? Viewport().Height() / all : 1);
        m_Scrollbar->SetValue(position.y);
    }
    if (position == m_Shown) return;
    // Stored before the event, so that a handler that scrolls further isn't overwritten with this
    // older position.
    m_Shown = position;
    ValueChanged(position);
}

void ScrollView::OnBarMoved(float value) {
    // The bar can't show more than 1, so the position is clamped for the comparison, too. At 1.075
    // the bar's 1 would otherwise look like a finger's move and end the spring-back.
    if (std::abs(value - std::clamp(NormalizedPosition().y, 0.0f, 1.0f)) < 1e-4f) return; // set by ShowBar
    Stop();
    SetNormalizedPosition(HEIGHT, value);
}

void ScrollView::OnEnable() {
    if (m_Scrollbar) m_Scrollbar->ValueChanged.Replace(this, &ScrollView::OnBarMoved);
}

void ScrollView::GlideBy(float height) {
    // A speed v that fades by exp(-DRAG * t) covers v / DRAG in total, so 100 units need a speed
    // of 250.
    if (m_IsVertical) m_Velocity.y += height * DRAG;
}

// --- Fingers

Vector2 ScrollView::PointOf(const Pointer& pointer) const {
    // Measured in the viewport, which stays put, as the content moves along with the finger.
    return Vector2(Viewport().Owner().ToLocal(pointer.WorldPosition()));
}

void ScrollView::OnBeginDrag(const Pointer& pointer) {
    m_IsDragged = true;
    m_Last = PointOf(pointer);
    Stop();
}

void ScrollView::OnDrag(const Pointer& pointer) {
    const Vector2 point = PointOf(pointer);
    Vector2 delta = point - m_Last;
    m_Last = point;
    if (!m_IsHorizontal) delta.x = 0;
    if (!m_IsVertical) delta.y = 0;
    // Pulled 60 past the end of a view of 600, content follows at 1 - 180 / 600 = 0.7 of the
    // finger's speed; from 180 on, at 0.1. Movement back towards the end isn't slowed.
    const Vector2 overscroll = Overscroll(), size = Viewport().Size();
    for (int axis = 0; axis < 2; ++axis) // the farther past its end, the less it follows the finger
        if (overscroll[axis] * delta[axis] > 0)
            delta[axis] *= std::max(1 - std::abs(overscroll[axis]) * 3 / size[axis], 0.1f);
    MoveBy(delta);
    const float time = std::max(Clock::UnscaledDelta(), 1e-4f);
    // Smooths the uneven steps of a finger: at 60 frames a second a new step weighs a third, and
    // from 0.05 seconds a frame it replaces the old speed.
    m_Velocity = glm::mix(m_Velocity, delta / time, std::min(time * 20, 1.0f));
}

void ScrollView::OnEndDrag(const Pointer&) { m_IsDragged = false; }

void ScrollView::OnLateFrame() {
    // m_SeenRange starts at -1, which no range equals, so the first frame brings the bar up to
    // date.
    if (const Vector2 range = ScrollRange(); range != m_SeenRange) { // content or viewport were resized
        m_SeenRange = range;
        ShowBar();
    }
    const float time = Clock::UnscaledDelta();
    if (m_IsDragged) {
        m_Velocity *= std::exp(-time * 6); // no glide after a finger that rested before it was lifted
        return;
    }
    const Vector2 overscroll = Overscroll();
    if (m_Velocity == Vector2(0) && overscroll == Vector2(0)) return;
    // Exponential decay never arrives at zero. These limits end the glide and the spring-back, so
    // that the early return above can take effect.
    constexpr float SLOW = 8, NEAR = 0.25f; // units a second, units
    Vector2 delta = m_Velocity * time;
    m_Velocity *= std::exp(-time * DRAG);
    for (int axis = 0; axis < 2; ++axis) {
        if (overscroll[axis] != 0) {
            // The glide ends as soon as the content is past its end; from here on the spring alone
            // moves it, by about a fifth of the remaining way per frame at 60 frames a second.
            m_Velocity[axis] = 0;
            delta[axis] = std::abs(overscroll[axis]) < NEAR ? -overscroll[axis]
                                                            : -overscroll[axis] * (1 - std::exp(-time * 14));
        } else if (std::abs(m_Velocity[axis]) < SLOW) {
            m_Velocity[axis] = 0;
        }
    }
    MoveBy(delta);
}

} // namespace engine
