#pragma once
// A carousel that scrolls: entries are lined up between a begin and an end point, a finger on its strip (see
// ScrollTouchController) moves them, and the one nearest the centre point is selected. Its ScrollBehaviour decides how
// it moves, and what happens when the finger is lifted.
//
//     carousel.ScrollTo(800, "Teddy", true, false);   scrolls there
//     carousel.SnapToItem("Teddy");                   jumps there
//
// Slots are recycled: one that leaves at one end shows the next entry at the other, so a thousand entries cost no more
// than twenty. Slots must cover the distance from begin to end and one entry more. The strip has to be nearer to the
// camera than the slots.
#include "presentation/scrolling/base_item_controller.h"

#include <memory>

namespace Plumo {

class ScrollBehaviour;

class ScrollItemController : public BaseItemController {
public:
    enum class eScrollBehaviour { STANDARD, MOMENTUM, ONESLIDE, CUSTOM };

    static void Describe(engine::Type<ScrollItemController>& type);

    // --- Settings. Speeds are in units per second.
    bool IsLoopable() const { return m_IsLoopable; }
    void SetIsLoopable(bool loops) { m_IsLoopable = loops; }
    // Whether it stops with the selected entry on the centre point.
    bool SnapItems() const { return m_SnapItems; }
    void SetSnapItems(bool snaps) { m_SnapItems = snaps; }
    bool UseFixedSpacing() const { return m_UseFixedSpacing; }
    void SetUseFixedSpacing(bool use) { m_UseFixedSpacing = use; }
    bool EvenlySpaceNonScrollable() const { return m_EvenlySpaceNonScrollable; }
    void SetEvenlySpaceNonScrollable(bool spread) { m_EvenlySpaceNonScrollable = spread; }
    bool ForceAlignToCenter() const { return m_ForceAlignToCenter; }
    void SetForceAlignToCenter(bool force) { m_ForceAlignToCenter = force; }
    float ScrollVelocity() const { return m_ScrollVelocity; } // of scrolls started by code
    void SetScrollVelocity(float velocity);
    float SnapSpeed() const { return m_SnapSpeed; } // after a release; 0: at once
    void SetSnapSpeed(float speed);
    float Decceleration() const { return m_Decceleration; } // of momentum
    void SetDecceleration(float deceleration);
    bool IgnoreTapOnScrollingMomentum() const { return m_IgnoreTapOnScrollingMomentum; }
    void SetIgnoreTapOnScrollingMomentum(bool ignore);
    bool AreLimitItemsCentered() const { return m_AreLimitItemsCentered; } // for ONESLIDE, like the next two
    void SetAreLimitItemsCentered(bool centered) { m_AreLimitItemsCentered = centered; }
    float VelocityThreshold() const { return m_VelocityThreshold; }
    void SetVelocityThreshold(float velocity);
    float ScrollThreshold() const { return m_ScrollThreshold; }
    void SetScrollThreshold(float fraction);

    eScrollBehaviour ScrollBehaviourType() const { return m_ScrollBehaviourType; }
    // Takes effect from InitBehaviour on.
    void SetScrollBehaviourType(eScrollBehaviour type) { m_ScrollBehaviourType = type; }
    Plumo::ScrollBehaviour* ScrollBehaviour() const { return m_ScrollBehaviour.get(); }
    void SetScrollBehaviour(std::shared_ptr<Plumo::ScrollBehaviour> behaviour); // for CUSTOM

    // --- State
    bool IsScrollable() const;
    bool IsScrolling() const;
    bool IsScrollingMomentum() const override;
    bool IsItemControllerMoved() const override;
    bool IsItemContainerDragged() const override;
    int CurrentDataItemIndex() const { return m_CurrentDataItemIndex; }
    int PreviousDataItemIndex() const { return m_PreviousDataItemIndex; } // the previous selection
    ScrollDataItem* GetSelectedComponent() override;
    virtual int GetSelectedComponentIndex();

    // --- Scrolling to an entry. Indices are those of the list.
    virtual void ScrollTo(float velocity, int index, bool scrollToClosest, bool ignoreCurrentIndex);
    virtual void ScrollTo(float velocity, std::string_view name, bool scrollToClosest,
                          bool ignoreCurrentIndex);
    virtual bool CanScrollToIndex(int index) const;
    virtual void ScrollToNext() { ScrollBy(1); }
    virtual void ScrollToPrevious() { ScrollBy(-1); }
    virtual void ScrollToNearest() { ScrollBy(0); }
    void SnapToItem(int index) override;
    void SnapToItem(std::string_view name) override;
    virtual void ScrollLoop(float velocity, bool upward); // endlessly; only if the list is loopable
    virtual void StopScroll();
    void Scroll360Momentum() override;

    virtual void ResetScrollController(); // after the list has changed
    virtual void UpdateItemContainersList(ItemContainer& newContainer, const ItemContainer& oldContainer);

    // --- For behaviours. Along the list means to the right, or downwards; that is where indices grow.
    int ItemCount() const; // 0 without a list
    int Axis() const { return IsVertical() ? 1 : 0; }
    float Along(engine::Vector3 position) const { return IsVertical() ? -position.y : position.x; }
    struct Extent {
        float Begin, End;
    };
    Extent ExtentOf(const ItemContainer& container) const;
    Extent Clipping() const; // from the begin point to the end point
    float PaddingPerItem() const { return m_PaddingPerItem; }
    float MaxScrollableAngleRatio() const { return m_MaxScrollableAngleRatio; }
    int ScrollItemReferenceIndex(int container) const; // what it shows; -1 outside the list
    void Show(int container, int dataIndex);
    // The container's position on the scroll axis when the drag position is 0.
    float ScrollItemContainersOffset(int container) const {
        return m_ScrollItemContainersOffset[size_t(container)];
    }
    void ResetScrollItemContainerOffset(float dragPosition = 0); // from their present positions
    void Place(int container, float leadingEdge); // on the scroll axis; across it, in line with the others
    float FromCenter(int container);              // its distance along the list; huge without a container
    void FindSelectedComponent() override;
    void ReleaseButtons(); // cancels held buttons when the list scrolls

    virtual int GetNextIndex(int index) const;
    virtual int GetPreviousIndex(int index) const;
    virtual int GetNextDataIndex(int index) const;
    virtual int GetPreviousDataIndex(int index) const;
    virtual int GetTopIndex() const { return Outermost(-1); }
    virtual int GetBottomIndex() const { return Outermost(1); }
    virtual int GetItemContainerIndex(int dataIndex) const;
    virtual float GetSelectedItemSpace();
    virtual float CalculateScrollerDistance(); // the length of the whole list
    virtual float GetTotalColliderSpace() const;
    unsigned GetVisibleCount() const;
    float GetScrollItemContainerAdjustment(const ItemContainer* container) const;
    std::vector<ItemContainer*> GetItemContainersBefore(engine::Vector3 position) const;
    std::vector<ItemContainer*> GetItemContainersAfter(engine::Vector3 position) const;
    ItemContainer* GetItemContainerBefore(engine::Vector3 position, std::string_view excludedId) const;
    ItemContainer* GetItemContainerAfter(engine::Vector3 position, std::string_view excludedId) const;

    void Initialize(bool force) override;
    void InitContainers(int startItemIndex, bool isSnapping) override;
    void ClearScrollController() override;
    void AdjustContainerSize(int newNbItemContainerAmount) override;
    void UpdateAllContainerImages(int startItemIndex) override;
    void UpdateContainerImage(int index) override;
    bool OnTouchStart(ScrollTouchController& touch) override;
    void OnTouchMoved(ScrollTouchController& touch) override;
    void OnTouchEnd(ScrollTouchController& touch) override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnFrame() override;

protected:
    virtual void InitBehaviour();
    virtual void DetectIsScrollable();
    virtual void AssignPadding();
    virtual void CenterItemContainers(int startingIndex);
    void AdjustItemContainerPosition() override;
    void OnItemContainerTouchStart(ItemContainer& itemContainer) override;
    void OnItemContainerTouchMoved(ItemContainer& itemContainer) override;
    void OnItemContainerTouchEnd(ItemContainer& itemContainer) override;

private:
    void PadLoop();
    int Outermost(float direction) const;
    void ScrollBy(int items);

    std::shared_ptr<Plumo::ScrollBehaviour> m_ScrollBehaviour; // a call may replace it while it works
    std::vector<int> m_ScrollItemReferenceIndex;               // one for each container, like the next
    std::vector<float> m_ScrollItemContainersOffset;
    int m_PreviousDataItemIndex = 0, m_CurrentDataItemIndex = 0;
    float m_MaxScrollableAngleRatio = 0;
    float m_PaddingPerItem = 0;

    float m_MaxScrollableAngleInDegrees = 30; // between a finger's way and the list
    bool m_IsLoopable = false, m_SnapItems = false, m_ForceAlignToCenter = false;
    eScrollBehaviour m_ScrollBehaviourType = eScrollBehaviour::STANDARD;
    float m_ScrollVelocity = 1136, m_SnapSpeed = 0, m_Decceleration = 5000;
    bool m_IgnoreTapOnScrollingMomentum = false, m_AreLimitItemsCentered = false;
    float m_VelocityThreshold = 1136, m_ScrollThreshold = 0.25f;
    bool m_UseFixedSpacing = true;
    bool m_EvenlySpaceNonScrollable = true; // a short list is spread between the two points
};
ENUM_NAMES(ScrollItemController::eScrollBehaviour, STANDARD, MOMENTUM, ONESLIDE, CUSTOM)

} // namespace Plumo
