/*
 * Moves a carousel's containers along one axis, either after a finger or by itself towards an
 * entry. A few containers serve the whole list: m_TopIndex and m_BottomIndex mark the first and
 * the last, and Recycle carries the one that leaves the window to the other side with a new entry.
 * Update divides each frame into steps, and CheckScrollEnd tests after each whether the target is
 * reached. Container indices and entry indices are different numbers; SelectedItem converts the
 * selected one. Initialize has to run first, as it sets the two bounds.
 */
#include "presentation/scrolling/scroll_behaviour.h"

#include "core/time/pause_manager.h"
#include "engine/objects/clock.h"
#include "presentation/scrolling/item_container.h"
#include "presentation/scrolling/scroll_data.h"
#include "presentation/scrolling/scroll_item_controller.h"
#include "presentation/scrolling/scroll_touch_controller.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

using eNotifyState = BaseItemController::eNotifyState;

ScrollBehaviour::ScrollBehaviour(ScrollItemController& scrollCtrl)
    : m_ScrollVelocity(scrollCtrl.ScrollVelocity())
    , m_CurrentVelocity(scrollCtrl.ScrollVelocity())
    , m_SnapSpeed(scrollCtrl.SnapSpeed())
    , m_ScrollItemController(&scrollCtrl) {}

// An empty list never scrolls, which also protects the divisions by the number of entries further
// down.
bool ScrollBehaviour::IsScrollable() const { return m_IsScrollable && Carousel().ItemCount() > 0; }

void ScrollBehaviour::Initialize(ScrollItemController& scrollItemController) {
    // A second call changes nothing, even with another controller.
    if (m_IsInitialized) return;
    m_IsInitialized = true;
    m_ScrollItemController = &scrollItemController;
    ResetScrollState();
    m_TopIndex = scrollItemController.GetTopIndex();
    m_BottomIndex = scrollItemController.GetBottomIndex();
}

// Fits containers that stand in the order of their indices again, with 0 first. Recycling turns
// this order round like a ring.
void ScrollBehaviour::ResetBounds() {
    m_TopIndex = 0;
    m_BottomIndex = Carousel().ContainerCount() - 1;
}

// Stops a scroll without notifying anyone. Speed, direction, target and positions stay as they
// are.
void ScrollBehaviour::ResetScrollState() {
    m_ItemContainerTouched = m_IsItemContainerDragged = false;
    m_IsScrolling = m_IsScrollLooping = m_IgnoreScrollOnIndex = false;
    m_IsScrollControllerMoved = m_IsFollowingFinger = false;
}

void ScrollBehaviour::ResetScrollPreviousPosition(engine::Vector2 position) {
    m_PreviousPosition = {position, 0};
}

// A speed of 0 turns off the gradual snap: HasSnapScroll is then false, and a list that snaps is
// put in place in one move by OnScrollFinished.
void ScrollBehaviour::SetSnapSpeed(float speed) { m_SnapSpeed = std::max(speed, 0.0f); }

void ScrollBehaviour::Notify(const engine::Value& notification) const {
    Carousel().NotifyObservers(notification);
}

int ScrollBehaviour::SelectedItem() const {
    return Carousel().ScrollItemReferenceIndex(Carousel().SelectedIndex());
}

bool ScrollBehaviour::HasSnapScroll() const { return m_SnapSpeed > 0 && Carousel().SnapItems(); }

// Upwards means towards higher entries. That is the positive direction on the axis of a vertical
// list, but the negative one on a horizontal list.
bool ScrollBehaviour::IsUpwards() const { return (m_ScrollDirectionModifier > 0) == Carousel().IsVertical(); }

void ScrollBehaviour::SetUpwards(bool upwards) {
    m_ScrollDirectionModifier = upwards == Carousel().IsVertical() ? 1 : -1;
}

// --- Following a finger

void ScrollBehaviour::BeginDrag(const ScrollTouchController& touch) {
    // Has to be read before the reset clears it.
    const bool wasScrolling = m_IsScrolling;
    ResetScrollState();
    m_IsScrollControllerMoved = wasScrolling; // a finger that stops the list taps nothing
    m_PreviousPosition = m_ScrollStartPosition = touch.DragPositionOffSet();
    m_PreviousTime = m_ScrollStartTime = engine::Clock::Now();
    // Containers are placed at the finger's position plus their offset. Taking the offsets anew at
    // this position keeps the list from jumping: with the finger at 300, a container at 100 has
    // -200, and at 340 it goes to 140.
    Carousel().ResetScrollItemContainerOffset(m_PreviousPosition[Carousel().Axis()]);
    m_IsFollowingFinger = true;
}

bool ScrollBehaviour::OnScrollTouchStart(ScrollTouchController& touch) {
    BeginDrag(touch);
    Notify(&touch);
    return IsScrollable();
}

void ScrollBehaviour::OnScrollTouchMoved(ScrollTouchController& touch) {
    if (!m_IsFollowingFinger) BeginDrag(touch); // other code has moved the list meanwhile
    const int axis = Carousel().Axis();
    const engine::Vector3 drag = touch.DragPositionOffSet(), step = drag - m_PreviousPosition;
    // Compares this step alone, not the whole drag. With a ratio of 0.5 on a horizontal list, a
    // step of (10, 3) scrolls, as 3 < 5, and (10, 6) doesn't. A step of length 0 fails as well.
    m_IsWithinDragAngle =
        IsScrollable() && touch.TouchSubState() != ScrollTouchController::TouchSubStates::TouchFail &&
        std::abs(step[1 - axis]) < std::abs(step[axis]) * Carousel().MaxScrollableAngleRatio();
    if (m_IsWithinDragAngle) {
        // Only the first step that scrolls releases the buttons, since the flag is set below.
        if (!m_IsScrollControllerMoved) Carousel().ReleaseButtons();
        DistanceTo(drag) < 0 ? MoveUpwards(drag)
                             : MoveDownwards(drag); // includes earlier steps outside the angle
        // Also when the list is at its end: it follows when the finger moves back, and this touch can't become a tap.
        m_IsFollowingFinger = m_IsScrollControllerMoved = true;
    }
    // Keeps the last two events, so that ReleaseSpeed measures the latest step and not the average
    // of the whole drag. The old values must move on before they are overwritten.
    m_ScrollStartPosition = m_PreviousPosition;
    m_ScrollStartTime = m_PreviousTime;
    m_PreviousPosition = drag;
    m_PreviousTime = engine::Clock::Now();
    Carousel().FindSelectedComponent();
    if (m_IsScrollControllerMoved) Notify(&touch);
}

// A finger that is lifted before its next move event was due counts as still moving; otherwise it has rested.
float ScrollBehaviour::ReleaseSpeed(const ScrollTouchController& touch) const {
    const float distance = (touch.DragPositionOffSet() - m_ScrollStartPosition)[Carousel().Axis()];
    const double step = m_PreviousTime - m_ScrollStartTime, since = engine::Clock::Now() - m_PreviousTime;
    // With 8 units and 0.016 seconds between the last two events, a finger lifted 0.01 seconds
    // later gives 8 / 0.016 = 500. One that rests for 0.3 seconds gives 8 / 0.316, about 25.
    const double time = since < step * 1.5 ? step : step + since;
    return time > 0 ? float(distance / time) : 0;
}

void ScrollBehaviour::OnScrollTouchEnd(ScrollTouchController& touch) {
    // Observers hear of the touch's end before the start or finish that Settle may report.
    Notify(&touch);
    Settle();
}

void ScrollBehaviour::OnItemContainerTouchStart(ItemContainer& itemContainer) {
    m_ItemContainerTouched = true;
    Notify(&itemContainer);
}

void ScrollBehaviour::OnItemContainerTouchMoved(ItemContainer& itemContainer) {
    if (itemContainer.TouchSubState() == ItemContainer::TouchSubStates::TouchDrag)
        m_IsItemContainerDragged = true;
    Notify(&itemContainer);
}

void ScrollBehaviour::OnItemContainerTouchEnd(ItemContainer& itemContainer) {
    // Cleared first, so that observers find the slot released already.
    m_ItemContainerTouched = m_IsItemContainerDragged = false;
    Notify(&itemContainer);
}

// --- Moving the containers

float ScrollBehaviour::DistanceTo(engine::Vector3 position) const {
    // One container is enough, as all move by the same distance. Without any the result is 0.
    for (int i = 0; i < Carousel().ContainerCount(); ++i)
        if (const ItemContainer* container = Carousel().Container(i))
            return Carousel().Along(position + Carousel().ScrollItemContainersOffset(i) -
                                    container->Owner().Position());
    return 0;
}

bool ScrollBehaviour::Move(engine::Vector3 position, bool upwards) {
    // The first check holds a list that is at its end already. The second one, after moving and
    // recycling, catches a move that went too far and puts it back. False means that the end is
    // reached and the scroll state is reset, which also stops Update's steps.
    if (CanMove(position, upwards)) {
        MoveItemContainersByPositionOffset(position);
        SwitchItemContainers(position, upwards);
        if (CanMove(position, upwards)) return true;
    }
    ResetScrollState();
    return false;
}

void ScrollBehaviour::MoveItemContainersByPositionOffset(engine::Vector3 position) {
    m_IsScrollControllerMoved = true;
    const int axis = Carousel().Axis();
    for (int i = 0; i < Carousel().ContainerCount(); ++i) {
        const ItemContainer* container = Carousel().Container(i);
        if (!container) continue;
        engine::Vector3 moved = container->Owner().Position();
        // Sets the place from the offset rather than adding a step, so rounding errors don't add
        // up. The other coordinates stay.
        moved[axis] = position[axis] + Carousel().ScrollItemContainersOffset(i);
        container->Owner().SetPosition(moved);
    }
}

float ScrollBehaviour::Overscroll(const ItemContainer& last, bool upwards) const {
    // How far the list has gone beyond its limit, negative while there is room. With a window that
    // ends at 800 and a padding of 10, a last container that ends at 900 gives -110, and one that
    // ends at 780 gives 10.
    const auto extent = Carousel().ExtentOf(last), clipping = Carousel().Clipping();
    const float padding = Carousel().PaddingPerItem();
    return upwards ? clipping.End - extent.End - padding : extent.Begin - padding - clipping.Begin;
}

// At an end, places the list exactly at its limit, so that it follows at once when the finger moves back.
bool ScrollBehaviour::CanMove(engine::Vector3 position, bool upwards) {
    if (!m_ScrollItemController) return false;
    const ItemContainer* last = Carousel().Container(upwards ? m_BottomIndex : m_TopIndex);
    // A list that loops has no end. Any other can't move without its last container.
    if (Carousel().IsLoopable() || !last) return Carousel().IsLoopable();
    const int end = upwards ? Carousel().ItemCount() - 1 : 0;
    // While the outermost container shows some other entry, more entries are to come.
    if (Carousel().ScrollItemReferenceIndex(upwards ? m_BottomIndex : m_TopIndex) != end) return true;
    const float overscroll = Overscroll(*last, upwards);
    if (overscroll < 0) return true;
    // OffsetContainers subtracts on the axis, and upwards is negative there for a horizontal list,
    // hence the change of sign.
    OffsetContainers(upwards == Carousel().IsVertical() ? overscroll : -overscroll, position);
    return false;
}

void ScrollBehaviour::OffsetContainers(float distance, engine::Vector3 containerOffset) {
    const int axis = Carousel().Axis();
    for (const auto& container : Carousel().ItemContainers()) {
        if (!container) continue;
        engine::Vector3 moved = container->Owner().Position();
        moved[axis] -= distance;
        container->Owner().SetPosition(moved);
    }
    // The offsets have to match the corrected places, or the next move would undo the correction.
    Carousel().ResetScrollItemContainerOffset(containerOffset[axis]);
}

// A finger may cross the whole screen in one frame.
void ScrollBehaviour::SwitchItemContainers(engine::Vector3 position, bool upwards) {
    // Bounds the loop in case a container keeps counting as outside the window.
    const int limit = 2 * Carousel().ItemCount();
    for (int i = 0; i < limit && Recycle(position, upwards); ++i) {
    }
}

// Recycles the container that leaves the window: it goes behind the last one and shows the next entry.
bool ScrollBehaviour::Recycle(engine::Vector3 position, bool upwards) {
    ScrollItemController& carousel = Carousel();
    const int leaving = upwards ? m_TopIndex : m_BottomIndex, last = upwards ? m_BottomIndex : m_TopIndex;
    if (!carousel.Container(leaving) || !carousel.Container(last)) return false;
    const auto extent = carousel.ExtentOf(*carousel.Container(leaving)), clipping = carousel.Clipping();
    // A container that still touches the window stays.
    if (upwards ? extent.End >= clipping.Begin : extent.Begin <= clipping.End) return false;
    const int shown = carousel.ScrollItemReferenceIndex(last);
    const int next = upwards ? carousel.GetNextDataIndex(shown) : carousel.GetPreviousDataIndex(shown);
    // An index that wraps round, as from 9 to 0 when going upwards, is the end of a list that
    // doesn't loop.
    if (!carousel.IsLoopable() && (next > shown) != upwards) return false;

    // Shows the entry before measuring, because the size may depend on it.
    carousel.Show(leaving, next);
    const auto size = carousel.ExtentOf(*carousel.Container(leaving));
    const auto neighbour = carousel.ExtentOf(*carousel.Container(last));
    const float padding = carousel.PaddingPerItem();
    // Place takes the beginning. Going downwards, a neighbour that begins at 200, a padding of 10
    // and a size of 100 give 90, so the container ends at 190.
    carousel.Place(leaving,
                   upwards ? neighbour.End + padding : neighbour.Begin - padding - size.End + size.Begin);
    // The moved container needs a new offset, or the next move would put it back where it was. It
    // then becomes the last one, and the one after it the first to leave.
    carousel.ResetScrollItemContainerOffset(position[carousel.Axis()]);
    (upwards ? m_BottomIndex : m_TopIndex) = leaving;
    (upwards ? m_TopIndex : m_BottomIndex) =
        upwards ? carousel.GetNextIndex(leaving) : carousel.GetPreviousIndex(leaving);
    return true;
}

// --- Scrolling without a finger

// Uses short steps of similar length at any frame rate: a flick always scrolls equally far, and a slow frame skips no
// entry.
void ScrollBehaviour::Update() {
    if (!m_IsScrolling) return;
    if (!IsScrollable()) return ResetScrollState(); // the list has become short under it
    // Returns without a reset, so the scroll goes on after the pause.
    if (m_IsHandlingPauseManager && !PauseManager::IsInstanceNull() && PauseManager::Instance().IsPaused())
        return;
    constexpr float STEPS_A_SECOND = 120;
    const float time = engine::Clock::Delta();
    // A frame of 1/60 second has 2 steps and one of 1/30 has 4. Very short frames still get one.
    const int steps = std::max(1, int(std::lround(time * STEPS_A_SECOND)));
    m_StepTime = time / float(steps);
    // Measures from the present positions in each frame, because floats lose precision far from 0.
    m_PreviousPosition[Carousel().Axis()] = 0;
    Carousel().ResetScrollItemContainerOffset();
    // A step that ends the scroll clears m_IsScrolling and thus skips the rest.
    for (int i = 0; i < steps && m_IsScrolling; ++i) Scroll();
}

float ScrollBehaviour::Displacement() const {
    return m_ScrollDirectionModifier * std::abs(m_CurrentVelocity) * m_StepTime;
}

void ScrollBehaviour::Scroll() {
    m_PreviousPosition[Carousel().Axis()] += Displacement();
    IsUpwards() ? MoveUpwards(m_PreviousPosition) : MoveDownwards(m_PreviousPosition);
    CheckScrollEnd();
}

// Leaves the direction alone, so callers have to set it. Clearing m_IsFollowingFinger makes a
// finger that is still down begin a new drag with its next move.
void ScrollBehaviour::Start(float velocity) {
    m_CurrentVelocity = std::abs(velocity);
    m_IsScrolling = true;
    m_IsFollowingFinger = false;
}

void ScrollBehaviour::ScrollTo(float velocity, int index, bool scrollToClosest, bool ignoreCurrentIndex) {
    if (!IsScrollable()) return;
    const int items = Carousel().ItemCount();
    // Outside the range, a looping list wraps to the opposite end and any other stops at the
    // nearer one: with 10 entries, -1 becomes 9 or 0, and 10 becomes 0 or 9.
    if (index < 0 || index >= items) index = (index < 0) == Carousel().IsLoopable() ? items - 1 : 0;
    m_IsScrollLooping = false;
    m_ScrollingToIndex = index;
    // Lets the scroll start on its own target and run until it has left that entry and come back
    // to it.
    m_IgnoreScrollOnIndex = ignoreCurrentIndex;
    Start(velocity);
    CheckScrollDirection(scrollToClosest);
    // CheckScrollDirection clears m_IsScrolling if the target is centred already. Then no start is
    // reported, and Settle, which calls this, sees that it has to finish.
    if (m_IsScrolling)
        Notify(eNotifyState::SCROLL_STARTED);
    else
        ResetScrollState(); // it is at the target already
}

void ScrollBehaviour::ScrollLoop(float velocity, bool upward) {
    if (!IsScrollable()) return;
    Start(velocity);
    // Makes CheckScrollEnd skip the target, so the scroll runs until something stops it.
    m_IsScrollLooping = true;
    SetUpwards(upward);
}

void ScrollBehaviour::CheckScrollDirection(bool scrollToClosest) {
    constexpr float TOLERANCE = 0.01f;
    Carousel().FindSelectedComponent();
    const int item = SelectedItem(), items = Carousel().ItemCount();
    if (item == m_ScrollingToIndex) {
        // The right entry may still be off centre. A positive distance lies after the centre, so
        // the list must go upwards.
        const float distance = Carousel().FromCenter(Carousel().SelectedIndex());
        if (std::abs(distance) < TOLERANCE)
            m_IsScrolling = m_IgnoreScrollOnIndex;
        else
            SetUpwards(distance > 0);
    } else if (!Carousel().IsLoopable()) {
        SetUpwards(m_ScrollingToIndex > item);
    } else if (!scrollToClosest) {
        SetUpwards(true);
    } else {
        // Steps to the target when going upwards. With 10 entries, from 8 to 1 it is (1 - 8 + 10)
        // % 10 = 3, less than half, so upwards is shorter; from 1 to 8 it is 7, so downwards is.
        const int ahead = (m_ScrollingToIndex - item + items) % items;
        if (2 * ahead != items)
            SetUpwards(2 * ahead < items);
        else if (m_ScrollingToIndex > item)
            SetUpwards(true); // otherwise it keeps its direction
    }
}

void ScrollBehaviour::CheckScrollEnd() {
    if (!m_IsScrollLooping) {
        // Uses the selection from before this step, so a passed centre shows as a change of sign:
        // going upwards, 3 units before a step of 5 become -2, and the scroll ends.
        const float distance = Carousel().FromCenter(Carousel().SelectedIndex());
        if (SelectedItem() != m_ScrollingToIndex)
            m_IgnoreScrollOnIndex = false;
        else if (IsUpwards() ? distance <= 0 : distance >= 0)
            m_IsScrolling = m_IgnoreScrollOnIndex;
    }
    Carousel().FindSelectedComponent();
    if (!m_IsScrolling) OnScrollFinished();
}

void ScrollBehaviour::Settle() {
    // If this starts a scroll, CheckScrollEnd reports the finish later. Otherwise the next line
    // does so at once.
    if (HasSnapScroll()) ScrollTo(m_SnapSpeed, SelectedItem(), true, false);
    if (!m_IsScrolling) OnScrollFinished();
}

void ScrollBehaviour::OnScrollFinished() {
    if (Carousel().SnapItems()) SnapToSelectedComponent();
    // Resets before notifying, so that a scroll which an observer starts in response isn't wiped
    // out.
    ResetScrollState();
    Notify(eNotifyState::SCROLL_FINISHED);
}

void ScrollBehaviour::SnapToSelectedComponent() {
    Carousel().FindSelectedComponent();
    if (!Carousel().Container(Carousel().SelectedIndex())) return;
    const int axis = Carousel().Axis();
    const float distance = Carousel().FromCenter(Carousel().SelectedIndex());
    // With offsets taken at this position, changing it by the distance moves the containers by
    // just that much. For a horizontal list, an entry 12 units after the centre needs a change of
    // -12.
    Carousel().ResetScrollItemContainerOffset(m_PreviousPosition[axis]);
    m_PreviousPosition[axis] += Carousel().IsVertical() ? distance : -distance;
    distance > 0 ? MoveUpwards(m_PreviousPosition) : MoveDownwards(m_PreviousPosition);
    // Reported even if the entry was centred already and nothing moved.
    OnSnapped();
}

void ScrollBehaviour::OnSnapped() { Notify(eNotifyState::ITEM_SNAPPED); }

} // namespace Plumo
