#pragma once
// A carousel shows a long list through a few slots: as many as fit, never more than there are entries. This base class
// creates the slots, assigns entries to them, sets their size, and forwards their notifications; ScrollItemController
// adds the scrolling.
//
// Its observers are given a ScrollTouchController (a finger on the strip), an ItemContainer (a finger on a slot), a
// UIButton (one inside a slot) or an eNotifyState. An ItemManager turns them into one call for each event.
#include "core/patterns/observer.h"
#include "media/sound_clip.h"
#include "presentation/touch/touch_handler.h"

#include <string>
#include <vector>

namespace Plumo {

class ItemContainer;
class ScrollData;
class ScrollDataItem;
class ScrollTouchController;
class UIButton;

class BaseItemController : public SubjectObserver {
public:
    enum class eNotifyState { ITEM_SELECTED, ITEM_SNAPPED, SCROLL_FINISHED, SCROLL_STARTED };

    static void Describe(engine::Type<BaseItemController>& type);

    Plumo::ScrollData* ScrollData() const { return m_ScrollData.Get(); }
    virtual void SetScrollData(Plumo::ScrollData* data); // null keeps the list
    float FixedPadding() const { return m_FixedPadding; }
    void SetFixedPadding(float padding) { m_FixedPadding = padding; }

    const std::vector<engine::Ref<ItemContainer>>& ItemContainers() const { return m_ItemContainers; }
    int ContainerCount() const { return int(m_ItemContainers.size()); }
    ItemContainer* Container(int index) const; // null outside the list
    engine::SceneObject& ItemContainersParent();
    engine::SceneObject* BeginClippingPoint() const { return m_BeginClippingPoint.Get(); }
    engine::SceneObject* EndClippingPoint() const { return m_EndClippingPoint.Get(); }
    engine::SceneObject& CenterPoint();
    bool IsVertical() const { return m_IsVertical; }
    bool FirstItemAtBegin() const { return m_FirstItemAtBegin; }
    bool DetectButtonsInItemContainer() const { return m_DetectsButtonsInItemContainer; }
    engine::Vector2 FixedColliderSize() const { return m_FixedColliderSize; }
    TouchHandler::Priority TouchPriority() const { return m_TouchPriority; }
    const std::string& LayerMask() const { return m_LayerMask; }
    void SetLayerMask(std::string layer);

    int SelectedIndex() const { return m_SelectedIndex; }
    virtual ScrollDataItem* GetSelectedComponent();          // null for an empty list
    int GetItemIndexByItemId(std::string_view itemId) const; // 0 when there is none
    int GetItemIndexByScrollDataItem(const ScrollDataItem* item) const;

    virtual bool IsScrollingMomentum() const { return false; }
    virtual bool IsItemControllerMoved() const { return false; } // slots take no touches then
    virtual bool AllowInputOnControllerMove() const { return m_AllowInputOnControllerMove; }
    virtual bool IsItemContainerDragged() const { return false; }

    bool IsInitialized() const { return m_IsInitialized; }
    virtual void Initialize(bool force);
    virtual void InitContainers(int startItemIndex, bool isSnapping);
    virtual void ClearScrollController(); // every entry gets its display object back, hidden
    virtual void AdjustNbItemContainer(int newNbItemContainerAmount); // below 0: as the list needs
    virtual void AdjustContainerSize(int newNbItemContainerAmount);
    virtual void UpdateAllContainerImages(int startIndex);
    virtual void UpdateContainerImage(int index);
    virtual void FindSelectedComponent() { m_SelectedIndex = 0; }

    // For carousels that scroll.
    virtual void SnapToItem(int index) {}
    virtual void SnapToItem(std::string_view name) {}
    virtual void Scroll360Momentum() {}
    virtual bool OnTouchStart(ScrollTouchController&) { return false; } // true: the strip claims the finger
    virtual void OnTouchMoved(ScrollTouchController&) {}
    virtual void OnTouchEnd(ScrollTouchController&) {}

    void OnCreate() override;

protected:
    virtual ItemContainer& CreateItemContainer(const std::string& itemContainerName);
    virtual void CreateItemContainers();
    virtual void EnableItemContainers(bool isEnabled);
    virtual void RemoveScrollDataItem(ItemContainer& container);
    virtual void SwapItemContainerData(ItemContainer& container, ScrollDataItem* dataItem);
    virtual void UpdateItemContainerData(ItemContainer& container, ScrollDataItem* dataItem);
    virtual void AdjustItemObjectsColliderSize(ItemContainer& container, const ScrollDataItem* dataItem);
    // The size and centre that a slot's collider needs for an entry. Values that are unknown stay unchanged.
    virtual void GetScrollDataItemColliderInfo(const ScrollDataItem* dataItem,
                                               const engine::SceneObject* toBeDisplayed,
                                               engine::Vector3& colliderSize,
                                               engine::Vector3& colliderCenter);
    virtual void AdjustItemContainerPosition() {}
    virtual void PlayRandomSelectionSFX();

    virtual void HandleItemContainerTouchEvents(ItemContainer& itemContainer, const engine::Value& args);
    virtual void OnItemContainerTouchStart(ItemContainer&) {}
    virtual void OnItemContainerTouchMoved(ItemContainer&) {}
    virtual void OnItemContainerTouchEnd(ItemContainer&) {}
    virtual void OnItemContainerButtonClick(UIButton& button);

    int m_SelectedIndex = -1;
    std::vector<engine::Ref<ItemContainer>> m_ItemContainers;
    std::vector<SoundClip> m_SFXSelectionItems;

private:
    void ApplyLayerMask();

    engine::Ref<Plumo::ScrollData> m_ScrollData, m_InitialScrollData;
    bool m_IsInitialized = false;
    engine::Ref<engine::SceneObject> m_ItemContainersParent; // created when missing, like the centre point
    int m_NbItemContainer = 10;
    bool m_FirstItemAtBegin = true;
    engine::Vector2 m_FixedColliderSize{0}; // 0: the entry's size
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Interface6;
    bool m_HandleMultipleTouch = true;
    bool m_AllowInputOnControllerMove = false;
    float m_MoveThreshold = 0;
    engine::Ref<engine::SceneObject> m_BeginClippingPoint, m_EndClippingPoint, m_CenterPoint;
    bool m_IsVertical = false;
    std::string m_LayerMask = "GUI"; // a layer's name
    bool m_DetectsButtonsInItemContainer = false;
    bool m_LogButtonEvents = false;
    float m_FixedPadding = 50;
};
ENUM_NAMES(BaseItemController::eNotifyState, ITEM_SELECTED, ITEM_SNAPPED, SCROLL_FINISHED, SCROLL_STARTED)

} // namespace Plumo
