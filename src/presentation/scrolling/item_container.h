#pragma once
// A slot of a carousel: shows one entry of the list at a time, tells a tap from a scroll, and forwards the
// notifications of buttons inside the entry. Observers are notified of touches without an argument, and of button
// events with the button.
#include "core/patterns/observer.h"
#include "presentation/touch/touch_components.h"

#include <memory>
#include <string>

namespace engine {
class BoxCollider;
class Camera;
struct Bounds;
} // namespace engine

namespace Plumo {

class BaseItemController;
class ScrollDataItem;

class ItemContainer : public SubjectObserver, public ITouchable {
public:
    enum class TouchStates { TouchStart, TouchMove, TouchEnd, TouchFail }; // TouchFail: not touched
    enum class TouchSubStates { TouchFail, TouchTap, TouchDrag };          // drags are for derived slots

    static void Describe(engine::Type<ItemContainer>& type);

    // What it shows. The display object belongs to the entry and is only borrowed.
    Plumo::ScrollDataItem* ScrollDataItem() const { return m_ScrollDataItem.Get(); }
    void SetScrollDataItem(Plumo::ScrollDataItem* item);
    engine::SceneObject* Item() const { return m_Item.Get(); }
    void SetItem(engine::SceneObject* item) { m_Item = item; }
    bool HoldsItem() const;                 // until another slot borrows it
    void AssignItemAsScrollDataItemChild(); // gives it back
    const std::string& ItemId() const;      // the entry's; empty without one
    const engine::Bounds& Bounds() const;   // in the world

    TouchStates TouchState() const { return m_TouchState; }
    TouchSubStates TouchSubState() const { return m_TouchSubState; }
    engine::Vector3 CurrentTouchedPosition() const { return m_CurrentTouchedPosition; }

    BaseItemController* ScrollController() const { return m_ScrollController.Get(); }
    void SetScrollController(BaseItemController* controller); // it observes the slot
    void SetTouchPriority(TouchHandler::Priority priority);
    void SetHandleMultipleTouch(bool handle) { m_HandleMultipleTouch = handle; } // before it starts
    bool DetectButtons() const { return m_DetectButtons; }
    void ReleaseButtons();              // from the fingers that hold them
    void SetDetectButtons(bool detect); // otherwise nothing inside the slot gets touches
    float MoveThreshold() const { return m_MoveThreshold; }
    void SetMoveThreshold(float fractionOfScreen) { m_MoveThreshold = fractionOfScreen; }
    bool IsAnimating() const { return m_IsAnimating; } // takes no touches then
    void SetIsAnimating(bool isAnimating) { m_IsAnimating = isAnimating; }

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnStart() override;

protected:
    virtual void CheckEndTapAction(const TouchEvent& evt);
    virtual void PlayTapSFX();
    virtual void ResetTouchStates();
    virtual void OnScrollDataItemChanged(Plumo::ScrollDataItem&) {}
    virtual void OnItemChanged(Plumo::ScrollDataItem*, Plumo::ScrollDataItem*) {} // the old one, the new one

    bool CanTouchStart() const;
    bool CanTouchMove() const;
    bool CanTouchEnd() const;

    TouchStates m_TouchState = TouchStates::TouchEnd;
    TouchSubStates m_TouchSubState = TouchSubStates::TouchFail;
    engine::Ref<engine::Camera> m_AssignedCamera; // the UI camera when not given
    std::unique_ptr<TouchableComponent> m_TouchableComponent;

private:
    engine::Ref<Plumo::ScrollDataItem> m_ScrollDataItem;
    engine::Ref<engine::SceneObject> m_Item;
    engine::Ref<BaseItemController> m_ScrollController;
    mutable engine::Ref<engine::BoxCollider> m_Collider;
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Interface6;
    bool m_HandleMultipleTouch = true;
    bool m_DetectButtons = false;
    bool m_IsAnimating = false;
    float m_MoveThreshold = 0; // how far a finger may move on a tap, as a fraction of the screen; 0: any
    engine::Vector2 m_TouchBeginPosition{0};
    engine::Vector3 m_CurrentTouchedPosition{0}; // in the world
};
ENUM_NAMES(ItemContainer::TouchStates, TouchStart, TouchMove, TouchEnd, TouchFail)
ENUM_NAMES(ItemContainer::TouchSubStates, TouchFail, TouchTap, TouchDrag)

} // namespace Plumo
