/*
 * Turns a finger's way across the strip into a position that a BaseItemController can follow.
 * OnTouchBegan stores where strip and finger are, OnTouchMoved derives m_DragPositionOffset from
 * these two points, and OnTouchEnded closes the gesture. Each hands itself to the controller,
 * which can read the offset and both states during the call.
 */
#include "presentation/scrolling/scroll_touch_controller.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "presentation/scrolling/base_item_controller.h"

#include <cmath>

namespace Plumo {

REGISTER_TYPE(ScrollTouchController)

void ScrollTouchController::Describe(engine::Type<ScrollTouchController>& type) {
    type.Inherits<BaseTouchable>();
    type.Field("m_ScrollItemController", &ScrollTouchController::m_ScrollItemController);
    type.Field("m_DraggingOutsideCancels", &ScrollTouchController::m_DraggingOutsideCancels);
    type.Field("m_AssignedCamera", &ScrollTouchController::m_AssignedCamera);
    type.Field("m_HandleMutipleTouch", &ScrollTouchController::m_HandleMutipleTouch);
    type.Field("m_CancelPreviousTouches", &ScrollTouchController::m_CancelPreviousTouches);
    type.Field("m_DragDeltaTolerance", &ScrollTouchController::m_DragDeltaTolerance);
    type.Field("m_TouchFactor", &ScrollTouchController::m_TouchFactor);
}

void ScrollTouchController::OnCreate() {
    if (m_ScrollItemController) RegisterObserver(m_ScrollItemController.Get());
}

void ScrollTouchController::OnStart() {
    if (!m_AssignedCamera) m_AssignedCamera = engine::Camera::ForLayer(engine::Layers::GUI);
    RegisterTouchComponent();
}

void ScrollTouchController::RegisterTouchComponent() {
    RegisterTouches(m_TouchComponent, *this,
                    m_ScrollItemController ? m_ScrollItemController->TouchPriority()
                                           : TouchHandler::DEFAULT_PRIORITY,
                    {false, m_HandleMutipleTouch, m_CancelPreviousTouches});
}

void ScrollTouchController::CancelTouches() {
    if (m_TouchComponent) m_TouchComponent->getTouchHandler().CancelAllTouches();
}

// Uses the strip's own screen depth, so that a finger's way on the screen becomes the same way on
// the strip's plane, with a perspective camera too.
engine::Vector3 ScrollTouchController::WorldPoint(const TouchEvent& evt) const {
    const float depth = m_AssignedCamera->WorldToScreen(m_StripPosition).z;
    return m_AssignedCamera->ScreenToWorld({evt.position, depth});
}

bool ScrollTouchController::OnTouchBegan(const TouchEvent& evt) {
    if (!m_ScrollItemController || !m_AssignedCamera || m_ScrollItemController->IsItemContainerDragged() ||
        m_ScrollItemController->ContainerCount() == 0)
        return false;
    m_TouchState = TouchStates::TouchStart;
    m_TouchSubState = TouchSubStates::TouchFail;
    // Must come before WorldPoint, which takes its depth from m_StripPosition.
    m_StripPosition = m_DragPositionOffset = Owner().Position();
    m_LastTouchedPosition = WorldPoint(evt);
    return m_ScrollItemController->OnTouchStart(*this);
}

void ScrollTouchController::OnTouchMoved(const TouchEvent& evt) {
    using enum TouchSubStates;
    if (!m_ScrollItemController || !m_AssignedCamera) return;
    if (m_ScrollItemController->IsItemContainerDragged()) {
        m_TouchSubState = TouchFail;
        m_ScrollItemController->OnTouchMoved(*this);
        return;
    }
    const engine::Vector2 delta(WorldPoint(evt) - m_LastTouchedPosition);
    // Measured from the touchdown, not from the last event, so no error adds up. With a factor of
    // 2, a finger 30 units to the right puts the offset 60 to the right of the strip.
    m_DragPositionOffset = m_StripPosition + engine::Vector3(delta * m_TouchFactor, 0);
    // The event that finds the finger outside still reaches the controller below, once; later ones
    // end here.
    if (m_TouchSubState == TouchOutside) return;
    if (m_DraggingOutsideCancels && !IsTouchInsideCollider(evt)) {
        m_TouchSubState = TouchOutside;
    } else if (m_TouchSubState == TouchFail) {
        const int axis = m_ScrollItemController->IsVertical() ? 1 : 0;
        // The length counts in both directions, but some of it must be along the list. With a
        // tolerance of 10, (6, 8) is exactly 10 and still waits; in a vertical list (12, 0) never
        // starts a scroll.
        if (delta[axis] == 0 || glm::length(delta) <= m_DragDeltaTolerance[axis]) return;
        m_TouchState = TouchStates::TouchMove;
        m_TouchSubState = TouchScroll;
    }
    m_ScrollItemController->OnTouchMoved(*this);
}

void ScrollTouchController::OnTouchEnded(const TouchEvent&) {
    m_TouchState = TouchStates::TouchEnd;
    // The sub-state is reset only after this call, so the controller can still tell a scroll from
    // a tap.
    if (m_ScrollItemController) m_ScrollItemController->OnTouchEnd(*this);
    m_TouchState = TouchStates::TouchFail;
    m_TouchSubState = TouchSubStates::TouchFail;
}

bool ScrollTouchController::IsTouchInsideCollider(const TouchEvent& evt) const {
    // Needs the controller and the camera, which OnTouchMoved has checked. Without a collider no
    // finger counts as outside.
    const auto* collider = FindComponent<engine::Collider>();
    if (!collider) return true;
    const engine::Bounds& bounds = collider->WorldBounds();
    const int across = m_ScrollItemController->IsVertical() ? 0 : 1;
    return evt.position[across] >= m_AssignedCamera->WorldToScreen(bounds.Min)[across] &&
           evt.position[across] <= m_AssignedCamera->WorldToScreen(bounds.Max)[across];
}

} // namespace Plumo
