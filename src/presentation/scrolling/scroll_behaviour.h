#pragma once
// Moves the containers of a carousel: with a finger, to an entry, or endlessly. It stops the list at its ends, recycles
// a container that has left one end for the next entry at the other, and notifies the carousel's observers.
//
// Upwards means that later entries come into view, in both orientations: to the left, or up.
//
// Invariant: a container's position is the drag position plus its offset. Each kind of movement begins by calculating
// the offsets from the present positions, so that no container jumps.
#include "engine/objects/object.h"
#include "engine/objects/value.h"
#include "engine/objects/vectors.h"

namespace Plumo {

class ItemContainer;
class ScrollItemController;
class ScrollTouchController;

class ScrollBehaviour : public engine::Object {
public:
    explicit ScrollBehaviour(ScrollItemController& scrollCtrl);

    virtual bool IsScrollable() const; // the list is longer than its window
    virtual void SetIsScrollable(bool isScrollable) { m_IsScrollable = isScrollable; }
    virtual float Displacement() const; // of this step, on the scroll axis

    bool IsScrolling() const { return m_IsScrolling; } // without a finger
    bool IsScrollLooping() const { return m_IsScrollLooping; }
    bool IsScrollControllerMoved() const { return m_IsScrollControllerMoved; } // since it last rested
    bool IsItemContainerTouched() const { return m_ItemContainerTouched; }
    bool IsItemContainerDragged() const { return m_IsItemContainerDragged; }
    bool IsWinthinDragAngle() const { return m_IsWithinDragAngle; }
    bool IsInitialized() const { return m_IsInitialized; }
    int TopIndex() const { return m_TopIndex; } // the containers at the list's begin and end
    int BottomIndex() const { return m_BottomIndex; }
    int ScrollToIndex() const { return m_ScrollingToIndex; }
    int ScrollDirection() const { return int(m_ScrollDirectionModifier); } // on the scroll axis: 1 or -1
    float CurrentVelocity() const { return m_CurrentVelocity; }
    float ScrollVelocity() const { return m_ScrollVelocity; }
    void SetScrollVelocity(float velocity) { m_ScrollVelocity = velocity; }
    float SnapSpeed() const { return m_SnapSpeed; }
    void SetSnapSpeed(float speed);
    bool IsHandlingPauseManager() const { return m_IsHandlingPauseManager; } // holds still during the pause
    void SetIsHandlingPauseManager(bool handles) { m_IsHandlingPauseManager = handles; }

    virtual void Initialize(ScrollItemController& scrollItemController);
    virtual void ResetBounds();
    virtual void ResetScrollState();
    virtual void ResetScrollPreviousPosition(engine::Vector2 position);
    virtual void Update(); // every frame

    virtual void ScrollTo(float velocity, int index, bool scrollToClosest, bool ignoreCurrentIndex);
    virtual void ScrollLoop(float velocity, bool upward);
    virtual void StopScroll() { OnScrollFinished(); }
    // To a drag position; false when the list ended before it.
    virtual bool MoveUpwards(engine::Vector3 positionOffset) { return Move(positionOffset, true); }
    virtual bool MoveDownwards(engine::Vector3 positionOffset) { return Move(positionOffset, false); }

    virtual bool OnScrollTouchStart(ScrollTouchController& touch);
    virtual void OnScrollTouchMoved(ScrollTouchController& touch);
    virtual void OnScrollTouchEnd(ScrollTouchController& touch);
    virtual void OnItemContainerTouchStart(ItemContainer& itemContainer);
    virtual void OnItemContainerTouchMoved(ItemContainer& itemContainer);
    virtual void OnItemContainerTouchEnd(ItemContainer& itemContainer);

protected:
    virtual void Scroll(); // one step of a scroll without a finger
    virtual void CheckScrollEnd();
    virtual void CheckScrollDirection(bool scrollToClosest);
    virtual void OnScrollFinished();
    virtual void SnapToSelectedComponent();
    virtual void OnSnapped();
    virtual bool CanMove(engine::Vector3 position, bool upwards);
    virtual void MoveItemContainersByPositionOffset(engine::Vector3 position);
    virtual void SwitchItemContainers(engine::Vector3 position, bool upwards);
    virtual void OffsetContainers(float distance, engine::Vector3 containerOffset); // on the scroll axis

    ScrollItemController& Carousel() const { return *m_ScrollItemController; }
    void Notify(const engine::Value& notification) const;
    int SelectedItem() const; // the entry nearest the centre
    bool HasSnapScroll() const;
    // The speed at which a finger that is lifted now was moving, on the scroll axis.
    float ReleaseSpeed(const ScrollTouchController& touch) const;
    void Settle();              // ends the scroll; a list that snaps first scrolls to an entry
    void Start(float velocity); // starts a scroll without a finger
    bool IsUpwards() const;
    void SetUpwards(bool upwards);
    // How far the last entry (upwards) or the first one has moved beyond its limit.
    virtual float Overscroll(const ItemContainer& last, bool upwards) const;

    float m_StepTime = 0;
    double m_PreviousTime = 0, m_ScrollStartTime = 0; // of the last drag sample, and of the one before
    engine::Vector3 m_PreviousPosition{0}, m_ScrollStartPosition{0};
    bool m_IsScrolling = false;
    bool m_IsWithinDragAngle = false;
    bool m_ItemContainerTouched = false, m_IsItemContainerDragged = false;
    float m_ScrollVelocity = 1136, m_CurrentVelocity = 1136, m_SnapSpeed = 0; // units a second
    float m_ScrollDirectionModifier = -1;

private:
    void BeginDrag(const ScrollTouchController& touch); // stops the list below the finger
    float DistanceTo(engine::Vector3 position) const;   // of the containers, along the list
    bool Move(engine::Vector3 position, bool upwards);
    bool Recycle(engine::Vector3 position, bool upwards);

    engine::Ref<ScrollItemController> m_ScrollItemController;
    bool m_IsInitialized = false;
    bool m_IsScrollable = true;
    bool m_IsScrollControllerMoved = false;
    bool m_IsFollowingFinger = false; // containers stand where the finger has put them
    bool m_IsScrollLooping = false;
    bool m_IgnoreScrollOnIndex = false; // passes its target once before it stops there
    bool m_IsHandlingPauseManager = false;
    int m_TopIndex = 0, m_BottomIndex = 0;
    int m_ScrollingToIndex = 0;
};

} // namespace Plumo
