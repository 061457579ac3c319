/*
 * Lets a list run on at a speed that falls at a fixed rate. A released drag,
 * ScrollAtMomemtumVelocity or Scroll360 starts it; the base class then calls Scroll for each short
 * step, and CheckScrollEnd slows the list down. Such a run has no target index, so
 * m_IsScrollingMomentum decides which test for the end applies. When the speed is used up or the
 * list ends, Settle snaps to an entry or reports the finish.
 */
#include "presentation/scrolling/momentum_scroll_behaviour.h"

#include "presentation/scrolling/item_container.h"
#include "presentation/scrolling/scroll_item_controller.h"
#include "presentation/scrolling/scroll_touch_controller.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

MomentumScrollBehaviour::MomentumScrollBehaviour(ScrollItemController& scrollItemController)
    : ScrollBehaviour(scrollItemController)
    , m_Decceleration(scrollItemController.Decceleration())
    , m_IgnoreTapOnScrollingMomentum(scrollItemController.IgnoreTapOnScrollingMomentum()) {}

void MomentumScrollBehaviour::ResetScrollState() {
    ScrollBehaviour::ResetScrollState();
    m_IsScrollingMomentum = m_IsScrolling360 = false;
    m_RemainingDistanceToAutoScroll = 0;
}

void MomentumScrollBehaviour::ScrollTo(float velocity, int index, bool scrollToClosest,
                                       bool ignoreCurrentIndex) {
    // With the flags cleared, CheckScrollEnd looks for the target index instead of slowing down.
    // The base call does nothing for a list that can't scroll, so the flags stay as well.
    if (IsScrollable()) m_IsScrollingMomentum = m_IsScrolling360 = false;
    ScrollBehaviour::ScrollTo(velocity, index, scrollToClosest, ignoreCurrentIndex);
}

void MomentumScrollBehaviour::OnScrollTouchEnd(ScrollTouchController& touch) {
    if (m_IsWithinDragAngle && touch.TouchSubState() == ScrollTouchController::TouchSubStates::TouchScroll)
        StartScrollMomentum(touch);
    else
        Settle();
    m_IsWithinDragAngle = false;
    Notify(&touch);
}

void MomentumScrollBehaviour::StartScrollMomentum(const ScrollTouchController& touch) {
    const float speed = ReleaseSpeed(touch);
    if (speed != 0)
        ScrollAtMomemtumVelocity(speed);
    else
        Settle();
}

void MomentumScrollBehaviour::ScrollAtMomemtumVelocity(float momentumVelocity) {
    Start(momentumVelocity);
    // Start keeps only the size of the speed, so its sign has to be stored as the direction.
    m_ScrollDirectionModifier = momentumVelocity > 0 ? 1 : -1;
    m_IsScrollingMomentum = true;
}

void MomentumScrollBehaviour::Scroll360() {
    if (!IsScrollable()) return;
    const float distance = Carousel().CalculateScrollerDistance();
    // The speed that is used up after exactly this distance: 1000 units at a decceleration of 500
    // need sqrt(2 * 1000 * 500) = 1000 units a second.
    ScrollAtMomemtumVelocity(std::sqrt(2 * distance * m_Decceleration));
    m_RemainingDistanceToAutoScroll = distance;
    m_IsScrolling360 = true;
}

void MomentumScrollBehaviour::Scroll() {
    // Reaching an end clears m_IsScrollingMomentum during the move. This copy lets CheckScrollEnd
    // notice that and settle, rather than compare with a target left by an earlier scroll.
    m_HadMomentum = m_IsScrollingMomentum;
    ScrollBehaviour::Scroll();
}

void MomentumScrollBehaviour::CheckScrollEnd() {
    if (m_IsScrollingMomentum)
        Deccelerate();
    else if (m_HadMomentum)
        Settle(); // the list has ended
    else
        ScrollBehaviour::CheckScrollEnd();
}

void MomentumScrollBehaviour::Deccelerate() {
    Carousel().FindSelectedComponent();
    if (m_IsScrolling360) { // the speed follows from the remaining distance
        m_RemainingDistanceToAutoScroll =
            std::max(m_RemainingDistanceToAutoScroll - m_CurrentVelocity * m_StepTime, 0.0f);
        m_CurrentVelocity = std::sqrt(2 * m_RemainingDistanceToAutoScroll * m_Decceleration);
    }
    m_CurrentVelocity -= m_Decceleration * m_StepTime;
    if (m_CurrentVelocity > 0) return;
    m_CurrentVelocity = 0;
    // m_IsScrolling must be false before Settle, which otherwise takes the list as still moving
    // and reports no finish.
    m_IsScrollingMomentum = m_IsScrolling360 = m_IsScrolling = false;
    Settle();
}

void MomentumScrollBehaviour::OnItemContainerTouchEnd(ItemContainer& itemContainer) {
    const bool hadMomentum = m_IsScrollingMomentum;
    m_ItemContainerTouched = m_IsItemContainerDragged = false;
    if (hadMomentum) {
        // A list that has moved swallows the tap and runs on. One that hasn't yet is stopped, and
        // the setting decides whether the tap counts.
        if (IsScrollControllerMoved()) return;
        ResetScrollState();
        if (m_IgnoreTapOnScrollingMomentum) return;
    }
    Notify(&itemContainer);
}

} // namespace Plumo
