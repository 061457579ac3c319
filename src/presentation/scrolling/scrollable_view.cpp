/*
 * Moves one object behind a window, by finger and then by momentum, and keeps its edges from
 * leaving a gap. The window is this object's box collider, the content's size comes from the
 * collider of m_ScrollingObject, and both are compared in world coordinates. Drags and momentum go
 * through MoveWithDelta, which corrects an overshoot with SnapBy. OnFrame also watches for changes
 * in size or position and then renews the clipping. OnStart has to run first, as it finds the
 * colliders.
 */
#include "presentation/scrolling/scrollable_view.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/text_mesh.h"
#include "engine/objects/clock.h"
#include "presentation/scrolling/for_each_in_children.h"
#include "presentation/widgets/ui_button.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

REGISTER_TYPE(ScrollableView)

void ScrollableView::Describe(engine::Type<ScrollableView>& type) {
    type.Inherits<Subject>();
    type.Field("m_ScrollingObject", &ScrollableView::m_ScrollingObject);
    type.Field("m_ButtonsToCancelOnMove", &ScrollableView::m_ButtonsToCancelOnMove);
    type.Field("m_TouchPriority", &ScrollableView::m_TouchPriority);
    type.Field("m_IsVertical", &ScrollableView::m_IsVertical);
    type.Field("m_IsClipBoxToScreen", &ScrollableView::m_IsClipBoxToScreen);
    type.Field("m_ParentRoot", &ScrollableView::m_ParentRoot);
    type.Field("m_HandleMultiTouches", &ScrollableView::m_HandleMultiTouches);
    type.Field("m_VerticalClipShader", &ScrollableView::m_VerticalClipShader);
    type.Field("m_HorizontalClipShader", &ScrollableView::m_HorizontalClipShader);
    type.Field("m_VerticalTextClipShader", &ScrollableView::m_VerticalTextClipShader);
    type.Field("m_HoriontalTextClipShader", &ScrollableView::m_HoriontalTextClipShader);
}

void ScrollableView::OnStart() {
    // Buttons below get the touches, too. Only the last finger scrolls.
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority,
                    {.Swallows = false, .Multiple = m_HandleMultiTouches, .CancelsPrevious = true});
    m_BoxCollider = FindComponent<engine::BoxCollider>();
    // The scrolling object and its collider are required, whereas a missing m_BoxCollider only
    // leaves the view inert. Refresh precedes the snap because it may clip the window and so shift
    // the edge to snap to.
    m_ScrollingObjectCollider = m_ScrollingObject->FindComponent<engine::BoxCollider>();
    Refresh();
    SnapTopOrLeft();
}

// --- Edges

static float Edge(const engine::Collider& collider, int axis, bool isMax) {
    // Along y the list begins at the maximum, along x at the minimum; hence m_IsVertical picks the
    // side for top or left, and its opposite for bottom or right.
    return (isMax ? collider.WorldBounds().Max : collider.WorldBounds().Min)[axis];
}
float ScrollableView::GetScrollingObjectTopOrLeft() const {
    return Edge(*m_ScrollingObjectCollider, Axis(), m_IsVertical);
}
float ScrollableView::GetScrollingObjectBottomOrRight() const {
    return Edge(*m_ScrollingObjectCollider, Axis(), !m_IsVertical);
}
float ScrollableView::GetScrollViewTopOrLeft() const { return Edge(*m_BoxCollider, Axis(), m_IsVertical); }
float ScrollableView::GetScrollViewBottomOrRight() const {
    return Edge(*m_BoxCollider, Axis(), !m_IsVertical);
}

float ScrollableView::ScrollRange() const {
    // How far the content can travel: 900 units in a window of 600 leave 300. Zero or less means
    // that it fits, and then it neither scrolls nor takes touches.
    return m_ScrollingObjectCollider->WorldBounds().Size()[Axis()] -
           m_BoxCollider->WorldBounds().Size()[Axis()];
}

// --- Movement

void ScrollableView::SnapBy(float distance) {
    // Reaching an end goes through here as well, so this is also what ends momentum there.
    m_IsAutoMoving = false;
    engine::Vector3 position = m_ScrollingObject->Position();
    position[Axis()] += distance;
    position[1 - Axis()] = Owner().Position()[1 - Axis()];
    m_ScrollingObject->SetPosition(position);
    DisableHiddenButtons();
}

void ScrollableView::SnapTopOrLeft() {
    // A window top at 300 and a content top at 250 give a move of +50.
    if (m_BoxCollider) SnapBy(GetScrollViewTopOrLeft() - GetScrollingObjectTopOrLeft());
}

void ScrollableView::SnapBottomOrRight() {
    if (m_BoxCollider) SnapBy(GetScrollViewBottomOrRight() - GetScrollingObjectBottomOrRight());
}

void ScrollableView::MoveWithDelta(float delta) {
    if (!m_BoxCollider) return;
    engine::Vector3 position = m_ScrollingObject->Position();
    position[Axis()] += delta;
    m_ScrollingObject->SetPosition(position);
    const float outwards = m_IsVertical ? 1 : -1; // from the end to the begin
    // The move is made first and corrected afterwards. In a horizontal list with the window's left
    // edge at 0 and the content's at 20, 20 * -1 is below 0: there is a gap, and the snap moves
    // the content back by 20. Content that fits is pinned to the begin.
    if (ScrollRange() <= 0 || (GetScrollingObjectTopOrLeft() - GetScrollViewTopOrLeft()) * outwards < 0)
        SnapTopOrLeft();
    else if ((GetScrollingObjectBottomOrRight() - GetScrollViewBottomOrRight()) * outwards > 0)
        SnapBottomOrRight();
    DisableHiddenButtons();
    NotifyObservers(TouchPhase::Moved);
}

// Constant deceleration, integrated exactly: the same distance at any frame rate.
void ScrollableView::OnFrame() {
    // A touch that catches the moving list must not press a button. The cancelling waits for the
    // frame because the buttons get the same touch, perhaps later than this view.
    if (std::exchange(m_HasStoppedScroll, false)) CancelButtons();
    if (m_IsAutoMoving) {
        // Time ends where the speed reaches 0, or the list would turn back. At speed 100 and a
        // deceleration of 1000, a frame of 0.2 s counts as 0.1 s and moves the list by 5.
        const float time = std::min(engine::Clock::Delta(), std::abs(m_DragSpeed) / DECELERATION);
        const float slower = m_DragSpeed - std::copysign(DECELERATION * time, m_DragSpeed);
        const float distance = (m_DragSpeed + slower) / 2 * time;
        m_DragSpeed = slower;
        // Set before the move, so that a snap at the end of the list can clear it again.
        m_IsAutoMoving = std::abs(slower) > 0.01f;
        MoveWithDelta(distance);
    }
    if (!m_BoxCollider) return;
    // Copies, since UpdateBoundingBox overwrites both. The centre is relative to the object's
    // position, so scrolling alone does not count as a change.
    const engine::Vector3 half = m_ScrollingObjectHalfSize, center = m_ScrollingObjectBoundCenter;
    UpdateBoundingBox();
    const bool hasGrown = !engine::NearlyEqual(half, m_ScrollingObjectHalfSize) ||
                          !engine::NearlyEqual(center, m_ScrollingObjectBoundCenter);
    // The clip edges in the shaders are world coordinates and go stale when the window moves.
    if (hasGrown || Owner().Position() != m_LastPosition) Refresh();
    // A move by 0 only checks the edges again, for instance when the content has become shorter;
    // observers get a Moved for it.
    if (hasGrown) MoveWithDelta(0);
}

// --- Fingers

float ScrollableView::TouchPosition(const TouchEvent& evt) const {
    const engine::Camera* camera = engine::Camera::ForLayer(Owner().Layer());
    return camera ? camera->ScreenToWorld({evt.position, 0})[Axis()] : 0;
}

bool ScrollableView::OnTouchBegan(const TouchEvent& evt) {
    // Has to be read before the next line clears m_IsAutoMoving.
    m_HasStoppedScroll = m_IsAutoMoving;
    m_IsDragging = m_IsAutoMoving = false;
    m_DragSpeed = 0;
    m_LastTouchPosition = TouchPosition(evt);
    NotifyObservers(TouchPhase::Began);
    return m_BoxCollider && ScrollRange() > 0;
}

void ScrollableView::OnTouchMoved(const TouchEvent& evt) {
    const float finger = TouchPosition(evt), distance = finger - m_LastTouchPosition;
    const double now = engine::Clock::Now();
    if (!m_IsDragging) {
        // The last position stays at the touchdown until the trigger is passed, so small steps add
        // up. The way up to there is not applied, which avoids a jump: with a trigger of 10, a
        // finger at 4, 8 and 12 starts the drag at 12, and going on to 15 moves the list by 3.
        if (std::abs(distance) <= kMouvementTrigger) return;
        m_IsDragging = true;
        CancelButtons();
    } else {
        const auto time = float(now - m_LastTouchTime);
        // With no time passed the former speed stays, which also avoids dividing by 0.
        if (time > 0)
            m_DragSpeed = std::clamp(distance / time, -kMaxSpeed, kMaxSpeed); // two fingers may share a frame
        MoveWithDelta(distance);
    }
    m_LastTouchPosition = finger;
    m_LastTouchTime = now;
}

void ScrollableView::OnTouchEnded(const TouchEvent&) {
    constexpr double REST = 0.1; // a finger that has rested starts no momentum
    // The speed is that of the last step alone, so it says nothing about a finger held still
    // since; the time check covers that. m_IsDragging must be read before it is cleared.
    m_IsAutoMoving = m_IsDragging && std::abs(m_DragSpeed) > kAutoMoveSpeedTrigger &&
                     engine::Clock::Now() - m_LastTouchTime < REST;
    m_IsDragging = false;
    NotifyObservers(TouchPhase::Ended);
}

void ScrollableView::CancelButtons() {
    for (const auto& button : m_ButtonsToCancelOnMove)
        if (button && button->IsEnabled()) button->CancelButton();
}

// Disables buttons outside of the window.
void ScrollableView::DisableHiddenButtons() {
    // Goes by the button's position, not its size: one that is half visible is off if its position
    // lies outside. The flag is written both ways, so a handler disabled elsewhere is enabled
    // again while inside.
    for (const auto& button : m_ButtonsToCancelOnMove)
        if (TouchHandler* handler = button ? button->GetTouchHandler() : nullptr)
            handler->m_IsEnabled =
                m_BoxCollider->WorldBounds().ContainsXY(engine::Vector2(button->Owner().Position()));
}

// --- The window

void ScrollableView::UpdateBoundingBox() {
    if (m_IsClipBoxToScreen) ClipBoxToScreen();
    const engine::Bounds& bounds = m_ScrollingObjectCollider->WorldBounds();
    m_ScrollingObjectHalfSize = bounds.Size() * 0.5f;
    m_ScrollingObjectBoundCenter = bounds.Center() - m_ScrollingObject->Position();
}

void ScrollableView::ClipBoxToScreen() {
    const engine::Camera* camera = engine::Camera::ForLayer(Owner().Layer());
    if (!camera) return;
    const engine::Vector2 screen(camera->Size() * camera->Aspect(), camera->Size()); // half of it
    engine::Vector3 center = m_BoxCollider->Center(), size = m_BoxCollider->Size();
    const engine::Vector3 origin = m_ParentRoot ? m_ParentRoot->Position() : engine::Vector3(0);
    const engine::Vector3 middle = Owner().Position() - origin + center;
    for (int axis = 0; axis < 2; ++axis) {
        // With half a screen of 320, a middle of 100 and a size of 500, the high edge is 30 too
        // far: the centre moves by -15 and the size becomes 470, so the high edge lands on 320 and
        // the low one stays at -150. Each call starts from the box the last one left, so the box
        // only shrinks.
        const float lowExcess = middle[axis] - size[axis] / 2 + screen[axis];
        const float highExcess = middle[axis] + size[axis] / 2 - screen[axis];
        const float excess = lowExcess < 0 ? lowExcess : std::max(highExcess, 0.0f); // one side of each axis
        center[axis] -= excess / 2;
        size[axis] -= std::abs(excess);
    }
    if (size != m_BoxCollider->Size()) m_BoxCollider->SetBox(center, size);
}

void ScrollableView::Refresh() {
    if (!m_BoxCollider) return;
    // Comes first because clipping can change the window edges that the shaders are given.
    UpdateBoundingBox();
    UpdateClipingShader();
    m_LastPosition = Owner().Position();
}

void ScrollableView::UpdateClipingShader() {
    const auto pictures = engine::Shader::Find(m_IsVertical ? m_VerticalClipShader : m_HorizontalClipShader);
    const auto texts =
        engine::Shader::Find(m_IsVertical ? m_VerticalTextClipShader : m_HoriontalTextClipShader);
    ForEachInChildren<engine::Renderer>(*m_ScrollingObject, [&](engine::Renderer& renderer) {
        const auto& material = renderer.OwnMaterial();
        if (!material) return;
        // Without a text shader, texts take the one for pictures; if that is missing too, the
        // material keeps its shader and still gets the edges. Renderers added later get theirs at
        // the next Refresh.
        const bool isText = texts && renderer.FindComponent<engine::TextMesh>();
        if (const auto& shader = isText ? texts : pictures) material->SetShader(shader);
        // In a horizontal list these two hold the left and the right edge.
        material->SetFloat("_PositionTop", GetScrollViewTopOrLeft());
        material->SetFloat("_PositionBottom", GetScrollViewBottomOrRight());
    });
}

} // namespace Plumo
