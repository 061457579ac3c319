/*
 * Lays out a carousel's containers along one axis, fills them with entries of the list and tracks
 * which entry is nearest the centre. InitContainers builds the layout in a fixed order: contents,
 * padding, scrollability, positions, then the drag that brings the wanted entry into place.
 * Touches, frames and scroll requests go on to a replaceable behaviour object, which does the
 * moving. Two arrays run parallel to the containers, one with the entry that each container shows
 * and one with its offset from the drag position.
 */
#include "presentation/scrolling/scroll_item_controller.h"

#include "core/texts/text.h"
#include "engine/objects/log.h"
#include "presentation/scrolling/item_container.h"
#include "presentation/scrolling/momentum_scroll_behaviour.h"
#include "presentation/scrolling/one_slide_scroll_behaviour.h"
#include "presentation/scrolling/scroll_data.h"
#include "presentation/scrolling/scroll_touch_controller.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Plumo {

REGISTER_TYPE(ScrollItemController)

void ScrollItemController::Describe(engine::Type<ScrollItemController>& type) {
    type.Inherits<BaseItemController>();
    type.Field("m_MaxScrollableAngleInDegrees", &ScrollItemController::m_MaxScrollableAngleInDegrees);
    type.Field("m_IsLoopable", &ScrollItemController::m_IsLoopable);
    type.Field("m_SnapItems", &ScrollItemController::m_SnapItems);
    type.Field("m_ScrollBehaviourType", &ScrollItemController::m_ScrollBehaviourType);
    type.Field("m_ForceAlignToCenter", &ScrollItemController::m_ForceAlignToCenter);
    type.Field("m_ScrollVelocity", &ScrollItemController::m_ScrollVelocity);
    type.Field("m_SnapSpeed", &ScrollItemController::m_SnapSpeed);
    type.Field("m_Decceleration", &ScrollItemController::m_Decceleration);
    type.Field("m_IgnoreTapOnScrollingMomentum", &ScrollItemController::m_IgnoreTapOnScrollingMomentum);
    type.Field("m_AreLimitItemsCentered", &ScrollItemController::m_AreLimitItemsCentered);
    type.Field("m_VelocityThreshold", &ScrollItemController::m_VelocityThreshold);
    type.Field("m_ScrollThreshold", &ScrollItemController::m_ScrollThreshold);
    type.Field("m_UseFixedSpacing", &ScrollItemController::m_UseFixedSpacing);
    type.Field("m_EvenlySpaceNonScrollable", &ScrollItemController::m_EvenlySpaceNonScrollable);
}

// --- Settings

void ScrollItemController::SetScrollVelocity(float velocity) {
    m_ScrollVelocity = std::abs(velocity);
    if (m_ScrollBehaviour) m_ScrollBehaviour->SetScrollVelocity(m_ScrollVelocity);
}

void ScrollItemController::SetSnapSpeed(float speed) {
    // A negative speed becomes 0 here, whereas the velocity setters take its magnitude: -5 gives
    // 0, not 5.
    m_SnapSpeed = std::max(speed, 0.0f);
    if (m_ScrollBehaviour) m_ScrollBehaviour->SetSnapSpeed(m_SnapSpeed);
}

void ScrollItemController::SetDecceleration(float deceleration) {
    m_Decceleration = std::abs(deceleration);
    if (auto* momentum = dynamic_cast<MomentumScrollBehaviour*>(m_ScrollBehaviour.get()))
        momentum->SetDecceleration(m_Decceleration);
}

void ScrollItemController::SetIgnoreTapOnScrollingMomentum(bool ignore) {
    m_IgnoreTapOnScrollingMomentum = ignore;
    if (auto* momentum = dynamic_cast<MomentumScrollBehaviour*>(m_ScrollBehaviour.get()))
        momentum->SetIgnoreTapOnScrollingMomentum(ignore);
}

void ScrollItemController::SetVelocityThreshold(float velocity) {
    m_VelocityThreshold = std::abs(velocity);
    if (auto* slide = dynamic_cast<OneSlideScrollBehaviour*>(m_ScrollBehaviour.get()))
        slide->SetVelocityThreshold(m_VelocityThreshold);
}

void ScrollItemController::SetScrollThreshold(float fraction) {
    m_ScrollThreshold = std::clamp(fraction, OneSlideScrollBehaviour::MIN_SCROLL_THRESHOLD,
                                   OneSlideScrollBehaviour::MAX_SCROLL_THRESHOLD);
    if (auto* slide = dynamic_cast<OneSlideScrollBehaviour*>(m_ScrollBehaviour.get()))
        slide->SetScrollThreshold(m_ScrollThreshold);
}

void ScrollItemController::SetScrollBehaviour(std::shared_ptr<Plumo::ScrollBehaviour> behaviour) {
    m_ScrollBehaviour = std::move(behaviour);
    // Must precede InitBehaviour, which would otherwise replace the given behaviour with a
    // built-in one.
    m_ScrollBehaviourType = eScrollBehaviour::CUSTOM;
    if (!IsInitialized()) return;
    InitBehaviour();
    // The flag lives in the behaviour, so a new one has to be told again whether the list scrolls.
    DetectIsScrollable();
}

// Makes a fresh behaviour for a built-in type, so a scroll that the old one was running is gone
// after a forced Initialize. A custom one is kept and attached to this carousel again.
void ScrollItemController::InitBehaviour() {
    switch (m_ScrollBehaviourType) {
    case eScrollBehaviour::STANDARD:
        m_ScrollBehaviour = std::make_shared<Plumo::ScrollBehaviour>(*this);
        break;
    case eScrollBehaviour::MOMENTUM:
        m_ScrollBehaviour = std::make_shared<MomentumScrollBehaviour>(*this);
        break;
    case eScrollBehaviour::ONESLIDE:
        m_ScrollBehaviour = std::make_shared<OneSlideScrollBehaviour>(*this);
        break;
    case eScrollBehaviour::CUSTOM:
        if (m_ScrollBehaviour) m_ScrollBehaviour->Initialize(*this);
        break;
    }
}

int ScrollItemController::ItemCount() const { return ScrollData() ? ScrollData()->Count() : 0; }

bool ScrollItemController::IsScrollable() const {
    return m_ScrollBehaviour && m_ScrollBehaviour->IsScrollable();
}

bool ScrollItemController::IsScrolling() const {
    return m_ScrollBehaviour && m_ScrollBehaviour->IsScrolling();
}

bool ScrollItemController::IsScrollingMomentum() const {
    const auto* momentum = dynamic_cast<const MomentumScrollBehaviour*>(m_ScrollBehaviour.get());
    return momentum && momentum->IsScrollingMomentum();
}

bool ScrollItemController::IsItemControllerMoved() const {
    return m_ScrollBehaviour && m_ScrollBehaviour->IsScrollControllerMoved();
}

bool ScrollItemController::IsItemContainerDragged() const {
    return m_ScrollBehaviour && m_ScrollBehaviour->IsItemContainerDragged();
}

// --- Layout

void ScrollItemController::Initialize(bool force) {
    if (IsInitialized() && !force) return;
    BaseItemController::Initialize(force);
    m_MaxScrollableAngleRatio = std::tan(glm::radians(m_MaxScrollableAngleInDegrees));
    InitBehaviour();
}

void ScrollItemController::AdjustContainerSize(int newNbItemContainerAmount) {
    BaseItemController::AdjustContainerSize(newNbItemContainerAmount);
    // Both arrays must keep the length of m_ItemContainers, since a container's index is used for
    // them without a range check of their own. Their contents are reset: until Show runs, each
    // slot refers to entry 0.
    m_ScrollItemReferenceIndex.assign(m_ItemContainers.size(), 0);
    m_ScrollItemContainersOffset.assign(m_ItemContainers.size(), 0);
}

void ScrollItemController::InitContainers(int startItemIndex, bool) {
    EnableItemContainers(true);
    if (ItemCount() == 0) return;
    // With -1, FindSelectedComponent stays silent if container 0 turns out nearest, so a rebuild
    // there doesn't announce a selection.
    m_SelectedIndex = -1;
    // Filled first, because the paddings and the scroll test below measure the containers with
    // their entries.
    UpdateAllContainerImages(startItemIndex);
    AssignPadding();
    DetectIsScrollable();
    // Shares the free room so that the gaps before, between and after the entries are equal. A
    // window of 1000 with three entries of 200 leaves 400, and 400 / 4 gives gaps of 100.
    if (!IsScrollable() && m_EvenlySpaceNonScrollable)
        m_PaddingPerItem =
            (Clipping().End - Clipping().Begin - GetTotalColliderSpace()) / float(ContainerCount() + 1);
    else if (IsScrollable() && m_IsLoopable && ContainerCount() == ItemCount())
        PadLoop();
    AdjustItemContainerPosition();
    if (m_ScrollBehaviour) {
        m_ScrollBehaviour->Initialize(*this);
        m_ScrollBehaviour->ResetBounds();
    }
    // Moves the list through the behaviour, which therefore has to be initialized by now; the
    // selection follows, as it depends on the final positions.
    CenterItemContainers(startItemIndex);
    FindSelectedComponent();
}

void ScrollItemController::UpdateAllContainerImages(int startItemIndex) {
    const int items = ItemCount();
    if (items == 0) return;
    // Keeps the last container on the last entry at most: with 10 entries and 4 containers a start
    // of 8 becomes 6, showing 6 to 9. A looping list keeps 8 and shows 8, 9, 0, 1.
    if (!m_IsLoopable) startItemIndex = std::clamp(startItemIndex, 0, std::max(items - ContainerCount(), 0));
    for (int i = 0; i < ContainerCount(); ++i) Show(i, (startItemIndex + i) % items);
}

void ScrollItemController::Show(int container, int dataIndex) {
    m_ScrollItemReferenceIndex[size_t(container)] = dataIndex;
    UpdateContainerImage(container);
}

void ScrollItemController::UpdateContainerImage(int index) {
    ItemContainer* container = Container(index);
    ScrollDataItem* item = ScrollData() ? ScrollData()->At(ScrollItemReferenceIndex(index)) : nullptr;
    if (!container) return;
    if (!item) return RemoveScrollDataItem(*container); // the entry is gone
    SwapItemContainerData(*container, item);
    UpdateItemContainerData(*container, item);
    if (m_UseFixedSpacing) AdjustItemObjectsColliderSize(*container, item);
}

void ScrollItemController::AssignPadding() {
    // Without fixed spacing the padding is the free room divided among the shown entries, and
    // negative when they are longer than the window: 4 entries of 300 in 1000 give -200 / 4 = -50.
    // The lower bound of 1 avoids a division by zero.
    m_PaddingPerItem = m_UseFixedSpacing ? FixedPadding()
                                         : (Clipping().End - Clipping().Begin - GetTotalColliderSpace()) /
                                               float(std::max(GetVisibleCount(), 1u));
}

void ScrollItemController::DetectIsScrollable() {
    if (m_ScrollBehaviour)
        m_ScrollBehaviour->SetIsScrollable(CalculateScrollerDistance() > Clipping().End - Clipping().Begin);
}

float ScrollItemController::CalculateScrollerDistance() {
    // Straight after AssignPadding this exceeds the window just when the entries do: 1200 - 50 * 3
    // = 1050 against 1000 for four entries of 300.
    if (!m_UseFixedSpacing)
        return GetTotalColliderSpace() + m_PaddingPerItem * (float(GetVisibleCount()) - 1);
    const float scale = ItemContainersParent().Scale()[Axis()];
    float distance = 0;
    for (int i = 0; i < ItemCount(); ++i) {
        const ScrollDataItem* item = ScrollData()->At(i);
        engine::Vector3 size(0), center(0);
        // Measures the list's entries rather than the containers, which may be fewer. Collider
        // sizes are multiplied by the parent's scale, and one padding counts per entry: three of
        // size 100 at scale 2 with padding 10 give 3 * 210 = 630.
        if (item) GetScrollDataItemColliderInfo(item, item->m_ToBeDisplayed.Get(), size, center);
        distance += m_PaddingPerItem + size[Axis()] * scale;
    }
    return distance;
}

float ScrollItemController::GetTotalColliderSpace() const {
    float space = 0;
    for (const auto& container : m_ItemContainers)
        if (container && container->ScrollDataItem() && container->ScrollDataItem()->ShowInTray())
            space += ExtentOf(*container).End - ExtentOf(*container).Begin;
    return space;
}

unsigned ScrollItemController::GetVisibleCount() const {
    if (!ScrollData()) return 0;
    return unsigned(std::ranges::count_if(ScrollData()->ComponentList(),
                                          [](const auto& item) { return item && item->ShowInTray(); }));
}

// A looping list that is hardly longer than its window would show a gap while an entry is recycled: its entries are
// spaced farther apart.
void ScrollItemController::PadLoop() {
    float largest = 0;
    for (const auto& container : m_ItemContainers)
        if (container) largest = std::max(largest, ExtentOf(*container).End - ExtentOf(*container).Begin);
    // Window plus widest entry is the length needed. For 1000 + 300 and a list of 1100, 200 is
    // missing, so four containers get 50 more each; a list that is long enough keeps its padding.
    const float missing = Clipping().End - Clipping().Begin + largest - CalculateScrollerDistance();
    m_PaddingPerItem += std::max(missing, 0.0f) / float(ContainerCount());
}

void ScrollItemController::AdjustItemContainerPosition() {
    float edge = Clipping().Begin;
    for (int i = 0; i < ContainerCount(); ++i) {
        if (!Container(i)) continue;
        // Chains the containers, each from the end of the one before; the first stands one padding
        // from the window's begin.
        Place(i, edge + m_PaddingPerItem);
        edge = ExtentOf(*Container(i)).End;
    }
    ResetScrollItemContainerOffset();
}

// Puts an entry at the begin, or on the centre point, as far as the ends of the list allow.
void ScrollItemController::CenterItemContainers(int startingIndex) {
    if (!m_ScrollBehaviour) return;
    const int index = GetItemContainerIndex(startingIndex);
    if (const ItemContainer* container = Container(index); container && IsScrollable()) {
        // Positive when the container stands beyond its goal, which calls for moving the list
        // upwards. A begin at 500 with padding 20 and a window from 0 gives 480; the horizontal
        // drag is then -480 and the container ends up at 20, unless the list stops earlier.
        const float delta = FirstItemAtBegin()
                                ? ExtentOf(*container).Begin - m_PaddingPerItem - Clipping().Begin
                                : FromCenter(index);
        engine::Vector3 drag(0);
        drag[Axis()] = IsVertical() ? delta : -delta;
        delta < 0 ? m_ScrollBehaviour->MoveDownwards(drag) : m_ScrollBehaviour->MoveUpwards(drag);
    }
    // Makes the present positions the new base, so the drag just made isn't counted twice.
    ResetScrollItemContainerOffset();
    m_ScrollBehaviour->ResetScrollState();
}

void ScrollItemController::ClearScrollController() {
    if (m_ScrollBehaviour) m_ScrollBehaviour->ResetScrollState();
    BaseItemController::ClearScrollController();
}

void ScrollItemController::ResetScrollController() {
    Initialize(false);
    ClearScrollController();
    AdjustNbItemContainer(-1);
    InitContainers(0, false);
}

void ScrollItemController::UpdateItemContainersList(ItemContainer& newContainer,
                                                    const ItemContainer& oldContainer) {
    Initialize(false);
    // The new container takes over the slot of the old one, so the entry index and offset in the
    // parallel arrays stay valid.
    for (auto& container : m_ItemContainers)
        if (container == &oldContainer) container = &newContainer;
}

// --- Positions of containers

ScrollItemController::Extent ScrollItemController::ExtentOf(const ItemContainer& container) const {
    const engine::Bounds& bounds = container.Bounds();
    // A vertical list runs downwards, so its begin is at the larger y, hence the swap of Max and
    // Min.
    return {Along(IsVertical() ? bounds.Max : bounds.Min), Along(IsVertical() ? bounds.Min : bounds.Max)};
}

ScrollItemController::Extent ScrollItemController::Clipping() const {
    return {Along(BeginClippingPoint()->Position()), Along(EndClippingPoint()->Position())};
}

int ScrollItemController::ScrollItemReferenceIndex(int container) const {
    return Container(container) ? m_ScrollItemReferenceIndex[size_t(container)] : -1;
}

void ScrollItemController::ResetScrollItemContainerOffset(float dragPosition) {
    for (int i = 0; i < ContainerCount(); ++i)
        if (const ItemContainer* container = Container(i))
            m_ScrollItemContainersOffset[size_t(i)] = container->Owner().Position()[Axis()] - dragPosition;
}

void ScrollItemController::Place(int container, float leadingEdge) {
    engine::SceneObject& object = Container(container)->Owner();
    engine::Vector3 position = object.Position();
    // The object's origin needn't be the centre of its bounds; this difference lets the alignment
    // below act on the centre.
    const engine::Vector3 aside = position - Container(container)->Bounds().Center();
    // Moves by the distance between the edges: a begin at 100 that should be at 120 gives 20,
    // added to x, or subtracted from y as the list runs down.
    const float delta = leadingEdge - ExtentOf(*Container(container)).Begin;
    position[Axis()] += IsVertical() ? -delta : delta;
    object.SetPosition(position);
    // Read after SetPosition, so that writing it back keeps the new place along the list.
    engine::Vector3 local = object.LocalPosition();
    local[1 - Axis()] = GetScrollItemContainerAdjustment(Container(container)) + aside[1 - Axis()];
    object.SetLocalPosition(local);
}

float ScrollItemController::GetScrollItemContainerAdjustment(const ItemContainer* container) const {
    const ScrollDataItem* item = container ? container->ScrollDataItem() : nullptr;
    if (!item || item->m_Alignment == ScrollDataItem::eAlignment::CENTER) return 0;
    // Half the size is added so that the near edge, not the centre, keeps the padding: 10 and a
    // size of 80 give 50, or -50 for RIGHT_OR_TOP.
    const float away = item->m_AlignmentPadding + container->Bounds().Size()[1 - Axis()] / 2;
    return item->m_Alignment == ScrollDataItem::eAlignment::RIGHT_OR_TOP ? -away : away;
}

float ScrollItemController::FromCenter(int container) {
    const ItemContainer* found = Container(container);
    if (!found) return std::numeric_limits<float>::max();
    return Along(found->Owner().Position()) - Along(CenterPoint().Position());
}

float ScrollItemController::GetSelectedItemSpace() {
    const ItemContainer* selected = Container(m_SelectedIndex);
    if (!selected) return 0;
    const engine::Bounds& bounds = selected->Bounds();
    return 2 * (bounds.Size()[Axis()] + (selected->Owner().Position() - bounds.Center())[Axis()] +
                m_PaddingPerItem * 0.5f);
}

// Both this and GetItemContainersAfter compare strictly, so a container exactly at the position is
// in neither. The result follows the order of the containers, not their distance.
std::vector<ItemContainer*> ScrollItemController::GetItemContainersBefore(engine::Vector3 position) const {
    std::vector<ItemContainer*> found;
    for (const auto& container : m_ItemContainers)
        if (container && Along(container->Owner().Position()) < Along(position))
            found.push_back(container.Get());
    return found;
}

std::vector<ItemContainer*> ScrollItemController::GetItemContainersAfter(engine::Vector3 position) const {
    std::vector<ItemContainer*> found;
    for (const auto& container : m_ItemContainers)
        if (container && Along(container->Owner().Position()) > Along(position))
            found.push_back(container.Get());
    return found;
}

static ItemContainer* NearestOf(const ScrollItemController& carousel,
                                const std::vector<ItemContainer*>& containers, engine::Vector3 position,
                                std::string_view excludedId) {
    ItemContainer* nearest = nullptr;
    float distance = 0;
    for (ItemContainer* container : containers) {
        const float gap = std::abs(carousel.Along(container->Owner().Position()) - carousel.Along(position));
        // The distance means nothing until a first candidate is found, hence the test of nearest;
        // on a tie the earlier container stays.
        if (container->ItemId() == excludedId || (nearest && gap >= distance)) continue;
        nearest = container;
        distance = gap;
    }
    return nearest;
}

ItemContainer* ScrollItemController::GetItemContainerBefore(engine::Vector3 position,
                                                            std::string_view excludedId) const {
    return NearestOf(*this, GetItemContainersBefore(position), position, excludedId);
}

ItemContainer* ScrollItemController::GetItemContainerAfter(engine::Vector3 position,
                                                           std::string_view excludedId) const {
    return NearestOf(*this, GetItemContainersAfter(position), position, excludedId);
}

// --- Selection

void ScrollItemController::FindSelectedComponent() {
    const bool isFirst = m_SelectedIndex == -1;
    const int before = std::max(m_SelectedIndex, 0);
    m_SelectedIndex = before;
    // Starts from the present selection and demands a strictly smaller distance, so a tie doesn't
    // make the selection jump.
    for (int i = 0; i < ContainerCount(); ++i)
        if (std::abs(FromCenter(i)) < std::abs(FromCenter(m_SelectedIndex))) m_SelectedIndex = i;
    const int item = ScrollItemReferenceIndex(m_SelectedIndex);
    const bool isOther = item >= 0 && item != m_CurrentDataItemIndex;
    if (isOther) m_PreviousDataItemIndex = std::exchange(m_CurrentDataItemIndex, item);
    // Observers hear of a new container, and also of the same container once it shows another
    // entry, as after recycling. A first search that stays at container 0 is not reported.
    if (m_SelectedIndex == before && (isFirst || !isOther)) return;
    NotifyObservers(eNotifyState::ITEM_SELECTED);
    if (!m_SFXSelectionItems.empty()) PlayRandomSelectionSFX();
}

ScrollDataItem* ScrollItemController::GetSelectedComponent() {
    const int item = GetSelectedComponentIndex();
    return ScrollData() ? ScrollData()->At(item) : nullptr;
}

int ScrollItemController::GetSelectedComponentIndex() {
    Initialize(false);
    if (m_SelectedIndex == -1) FindSelectedComponent();
    return ScrollItemReferenceIndex(m_SelectedIndex);
}

// --- Indices, wrapping around

int ScrollItemController::GetNextIndex(int index) const {
    return index + 1 < ContainerCount() ? index + 1 : 0;
}

int ScrollItemController::GetPreviousIndex(int index) const {
    return index > 0 ? index - 1 : ContainerCount() - 1;
}

int ScrollItemController::GetNextDataIndex(int index) const {
    return index + 1 < ItemCount() ? index + 1 : 0;
}

int ScrollItemController::GetPreviousDataIndex(int index) const {
    // With five entries 0 leads to 4. In an empty list 0 becomes -1, for which At returns null.
    return index > 0 || ItemCount() == 0 ? index - 1 : ItemCount() - 1;
}

int ScrollItemController::Outermost(float direction) const {
    int outermost = 0;
    float farthest = -std::numeric_limits<float>::max();
    for (int i = 0; i < ContainerCount(); ++i) {
        const ItemContainer* container = Container(i);
        // A direction of 1 looks towards the end of the list and -1 towards its begin, where the
        // signs flip: of 100, 300 and 500, -100 is then the greatest. A missing container equals
        // farthest and so fails the strict test.
        const float position = container ? Along(container->Owner().Position()) * direction : farthest;
        if (position > farthest) {
            outermost = i;
            farthest = position;
        }
    }
    return outermost;
}

int ScrollItemController::GetItemContainerIndex(int dataIndex) const {
    const auto found = std::ranges::find(m_ScrollItemReferenceIndex, dataIndex);
    // 0 stands for container 0 as well as for an entry that isn't shown; callers can't tell the
    // two apart.
    return found == m_ScrollItemReferenceIndex.end() ? 0 : int(found - m_ScrollItemReferenceIndex.begin());
}

// --- Scrolling to an entry

bool ScrollItemController::CanScrollToIndex(int index) const {
    // A looping list lets indices outside the list through to the behaviour, such as those
    // ScrollBy makes at its ends.
    return ScrollData() && ContainerCount() > 1 && (m_IsLoopable || (index >= 0 && index < ItemCount()));
}

void ScrollItemController::ScrollTo(float velocity, int index, bool scrollToClosest,
                                    bool ignoreCurrentIndex) {
    if (m_ScrollBehaviour && CanScrollToIndex(index))
        m_ScrollBehaviour->ScrollTo(velocity, index, scrollToClosest, ignoreCurrentIndex);
}

void ScrollItemController::ScrollTo(float velocity, std::string_view name, bool scrollToClosest,
                                    bool ignoreCurrentIndex) {
    const int index = ScrollData() ? ScrollData()->GetIndex(name) : -1;
    // Tested here because a looping carousel would accept the -1 of an unknown name in
    // CanScrollToIndex.
    if (index >= 0)
        ScrollTo(velocity, index, scrollToClosest, ignoreCurrentIndex);
    else
        engine::Log::Warning("Invalid index to scroll to");
}

void ScrollItemController::ScrollBy(int items) {
    if (!Container(m_SelectedIndex)) FindSelectedComponent();
    // From entry 3, -2 leads to 1. In a list of 10 that doesn't loop, one step on from 9 asks for
    // 10, which CanScrollToIndex refuses, so nothing moves.
    ScrollTo(m_ScrollVelocity, ScrollItemReferenceIndex(m_SelectedIndex) + items, true, false);
}

void ScrollItemController::SnapToItem(int index) {
    Initialize(false);
    // Checked before anything is cleared, so a bad index leaves the entries as they stand. A good
    // one rebuilds the layout around the entry instead of scrolling there.
    if (index < 0 || index >= ItemCount()) return;
    ClearScrollController();
    InitContainers(index, true);
}

void ScrollItemController::SnapToItem(std::string_view name) {
    const int index = ScrollData() ? ScrollData()->GetIndex(name) : -1;
    if (index >= 0)
        SnapToItem(index);
    else
        engine::Log::Warning(Format("SnapToItem: Invalid index to snap to, requested name was: {0}", name));
}

void ScrollItemController::ScrollLoop(float velocity, bool upward) {
    if (m_ScrollBehaviour && m_IsLoopable)
        m_ScrollBehaviour->ScrollLoop(velocity == 0 ? m_ScrollVelocity : std::abs(velocity), upward);
}

void ScrollItemController::StopScroll() {
    if (m_ScrollBehaviour) m_ScrollBehaviour->StopScroll();
}

void ScrollItemController::Scroll360Momentum() {
    if (auto* momentum = dynamic_cast<MomentumScrollBehaviour*>(m_ScrollBehaviour.get()))
        momentum->Scroll360();
}

// --- Its ScrollBehaviour, which observers may replace during a call

void ScrollItemController::OnFrame() {
    // The local copy shares ownership, so the behaviour stays alive until Update returns even if
    // an observer makes SetScrollBehaviour drop the member's reference. The touch handlers below
    // do the same.
    if (const auto behaviour = m_ScrollBehaviour) behaviour->Update();
}

bool ScrollItemController::OnTouchStart(ScrollTouchController& touch) {
    const auto behaviour = m_ScrollBehaviour;
    return behaviour && behaviour->OnScrollTouchStart(touch);
}

void ScrollItemController::OnTouchMoved(ScrollTouchController& touch) {
    if (const auto behaviour = m_ScrollBehaviour) behaviour->OnScrollTouchMoved(touch);
}

// A touch that only stopped the list ends a scroll, too: the list may have to snap to an entry. A finger that left the
// strip leaves the list where it was.
void ScrollItemController::OnTouchEnd(ScrollTouchController& touch) {
    const auto behaviour = m_ScrollBehaviour;
    using enum ScrollTouchController::TouchSubStates;
    const auto state = touch.TouchSubState();
    // The behaviour ends a touch that scrolled, or a failed one if the list has moved since it
    // last rested. Any other touch, or one without a behaviour, goes straight to the observers.
    if (behaviour && (state == TouchScroll || (state == TouchFail && behaviour->IsScrollControllerMoved())))
        behaviour->OnScrollTouchEnd(touch);
    else
        NotifyObservers(&touch);
}

void ScrollItemController::ReleaseButtons() {
    for (const auto& container : m_ItemContainers)
        if (container) container->ReleaseButtons();
}

void ScrollItemController::OnItemContainerTouchStart(ItemContainer& itemContainer) {
    if (const auto behaviour = m_ScrollBehaviour) behaviour->OnItemContainerTouchStart(itemContainer);
}

void ScrollItemController::OnItemContainerTouchMoved(ItemContainer& itemContainer) {
    if (const auto behaviour = m_ScrollBehaviour) behaviour->OnItemContainerTouchMoved(itemContainer);
}

void ScrollItemController::OnItemContainerTouchEnd(ItemContainer& itemContainer) {
    if (const auto behaviour = m_ScrollBehaviour) behaviour->OnItemContainerTouchEnd(itemContainer);
}

void ScrollItemController::OnNotify(ISubject* subject, const engine::Value& args) {
    // The base class handles the notification first; it is then treated as a touch event if a
    // container sent it. A null subject fails the cast and ends here.
    BaseItemController::OnNotify(subject, args);
    if (auto* itemContainer = dynamic_cast<ItemContainer*>(subject))
        HandleItemContainerTouchEvents(*itemContainer, args);
}

} // namespace Plumo
