/*
 * Turns the end of a touch into a scroll to one entry. OnScrollTouchStart stores the selected
 * entry and the finger's offset; OnScrollTouchEnd compares them with the present ones and picks
 * the same entry or a neighbour as the target for ScrollTo. Speed and drag are both signed along
 * the list, where a negative value leads to the next entry.
 */
#include "presentation/scrolling/one_slide_scroll_behaviour.h"

#include "presentation/scrolling/item_container.h"
#include "presentation/scrolling/scroll_data.h"
#include "presentation/scrolling/scroll_item_controller.h"
#include "presentation/scrolling/scroll_touch_controller.h"

#include <cmath>

namespace Plumo {

OneSlideScrollBehaviour::OneSlideScrollBehaviour(ScrollItemController& scrollItemController)
    : ScrollBehaviour(scrollItemController)
    , m_AreLimitItemsCentered(scrollItemController.AreLimitItemsCentered())
    , m_VelocityThreshold(scrollItemController.VelocityThreshold()) {
    // Goes through the setter for its limits: a fraction of 0.8 becomes 0.5.
    SetScrollThreshold(scrollItemController.ScrollThreshold());
}

bool OneSlideScrollBehaviour::OnScrollTouchStart(ScrollTouchController& touch) {
    // The selection must be up to date before it is stored, because the end of the touch uses it
    // to tell whether the drag has already changed the entry.
    Carousel().FindSelectedComponent();
    m_StartItemIndex = SelectedItem();
    m_DragStart = Carousel().Along(touch.DragPositionOffSet());
    return ScrollBehaviour::OnScrollTouchStart(touch);
}

void OneSlideScrollBehaviour::OnScrollTouchEnd(ScrollTouchController& touch) {
    Carousel().FindSelectedComponent();
    int target = SelectedItem();
    bool isAtEnd = false;
    if (target == m_StartItemIndex) { // otherwise the drag has brought the next entry already
        const float speed = ReleaseSpeed(touch) * (Carousel().IsVertical() ? -1 : 1); // along the list
        const float drag = Carousel().Along(touch.DragPositionOffSet()) - m_DragStart;
        // With a space of 400 and a fraction of 0.25, a slow drag of -120 passes the threshold of
        // 100 and brings the next entry; one of -80 returns to the same. The touch's own tolerance
        // is the lower limit.
        const float threshold = std::max(Carousel().GetSelectedItemSpace() * m_ScrollThreshold,
                                         touch.DragDeltaTolerance()[Carousel().Axis()]);
        const bool isSwipe = std::abs(speed) >= m_VelocityThreshold;
        const float move = isSwipe ? speed : std::abs(drag) >= threshold ? drag : 0;
        // There is no neighbour beyond the end of a list that doesn't loop, so the target stays. A
        // slow drag there still scrolls back to it.
        if (!Carousel().IsLoopable() && target == (move < 0 ? Carousel().ItemCount() - 1 : 0))
            isAtEnd = isSwipe;
        else if (move != 0)
            target = move < 0 ? Carousel().GetNextDataIndex(target) : Carousel().GetPreviousDataIndex(target);
    }
    // After a swipe beyond its end, a list that doesn't snap rests where it was left.
    if (!isAtEnd || Carousel().SnapItems()) ScrollTo(m_ScrollVelocity, target, true, false);
    Notify(&touch);
}

void OneSlideScrollBehaviour::StopScroll() {
    // Stopping between two entries would leave neither centred, so a snapping list goes on to the
    // selected one.
    if (HasSnapScroll())
        ScrollTo(m_SnapSpeed, SelectedItem(), true, false);
    else
        ScrollBehaviour::StopScroll();
}

float OneSlideScrollBehaviour::Overscroll(const ItemContainer& last, bool upwards) const {
    if (!m_AreLimitItemsCentered) return ScrollBehaviour::Overscroll(last, upwards);
    // Measures from the centre instead of the window's edge. Going upwards, a last entry 30 units
    // after the centre gives -30, so the list may still move; at 0 it is centred and has reached
    // its limit.
    const float move =
        Carousel().Along(last.Owner().Position()) - Carousel().Along(Carousel().CenterPoint().Position());
    return upwards ? -move : move;
}

} // namespace Plumo
