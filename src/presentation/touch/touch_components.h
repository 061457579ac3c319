#pragma once
// Touch components translate the raw events of fingers into what a scene component wants to hear: touches,
// taps, a button's press and fire, a drag.
//
// The scene component makes the one it needs in OnCreate or OnStart and keeps it in a std::unique_ptr:
//
//     RegisterTouches(m_Touch, *this, m_TouchPriority, {.Multiple = true});
//
// It needs a collider on its object. Nothing is left to do at its end: a touch component whose owner was
// destroyed hears no more, and leaves the touch manager when it is freed together with its owner. It may be
// freed anywhere, in its own calls too ("placed, so no more touches"): it hears nothing from then on.
#include "engine/objects/object.h"
#include "presentation/touch/touch_handler.h"

#include <memory>
#include <new>
#include <string>

namespace engine {
class Camera;
class Component;
} // namespace engine

namespace Plumo {

class ITouchable {
public:
    virtual ~ITouchable() = default;
    virtual bool OnTouchBegan(const TouchEvent& evt) = 0; // true: take the finger
    virtual void OnTouchMoved(const TouchEvent&) {}
    virtual void OnTouchEnded(const TouchEvent&) {} // cancelled fingers too
};

class ITappable {
public:
    virtual ~ITappable() = default;
    virtual bool OnTapped(const TouchEvent& evt) = 0;
};

class IButton {
public:
    virtual ~IButton() = default;
    virtual bool OnButtonDown() = 0; // true: take the finger; repeated at every move over the button
    virtual void OnButtonUp() = 0;   // the finger slid off
    virtual void OnButtonFire() = 0;
    virtual void OnButtonCancel() = 0;
};

// What its handler does with fingers.
struct TouchFlags {
    bool Swallows = true;  // a claimed finger is not offered to what lies below
    bool Multiple = false; // takes a finger beside others too, such as a palm that rests on the screen
    bool CancelsPrevious = false;
};

class BaseTouchComponent : public engine::Object, public ITouchHandler {
public:
    ~BaseTouchComponent() override;
    // `delete`, that of a smart pointer too, only takes it out of the game: the call that it is in still
    // works with its members. It is destroyed at the end of the frame.
    static void operator delete(BaseTouchComponent* dropped, std::destroying_delete_t);

    void FingerMove(const TouchEvent&) override {}
    void FingerEnd(const TouchEvent&) override {}
    void FingerCancel(const TouchEvent& evt) override { FingerEnd(evt); } // an end like any other
    engine::SceneObject* Owner() const override;
    TouchHandler& getTouchHandler() { return m_TouchHandler; }
    // Whether the owner is there, and the finger was over it at its last move
    bool IsOver(int fingerId) const;

    // Without a touch manager only the priority is set: whoever needs touches then registers again.
    void RegisterTouchComponent(TouchHandler::Priority priority = TouchHandler::DEFAULT_PRIORITY);
    void RegisterTouchComponent(TouchHandler::Priority priority, const TouchFlags& flags);
    void UnregisterTouchComponent();

protected:
    explicit BaseTouchComponent(engine::Component& owner);

    engine::Ref<engine::Component> m_Owner;
    TouchHandler m_TouchHandler;
};

// Makes a touch component for its owner, in place of the one that it had, and registers it.
template <class Kind> void RegisterTouches(std::unique_ptr<Kind>& touch, engine::Component& owner,
                                           TouchHandler::Priority priority, const TouchFlags& flags = {}) {
    touch = std::make_unique<Kind>(owner);
    touch->RegisterTouchComponent(priority, flags);
}

// Passes touches on to an ITouchable. A cancelled finger ends like any other.
//
// What is carried about (m_IsCarried) is held by one finger, and the owner hears of no other. One that lies on it too takes
// it by moving on, not by resting there (it trembles) or moving along. It is let go when the last finger on it is lifted.
class TouchableComponent final : public BaseTouchComponent {
public:
    enum class TouchableComponentState { TouchBegan, TouchMoved, TouchEnded, TouchCancel };

    explicit TouchableComponent(engine::Component& owner, bool swallowsTouches = true);

    bool m_IsCarried = false;

    TouchableComponentState State() const { return m_TouchComponentState; }
    bool IsInHand() const { return m_TouchHandler.Claims(m_Finger); } // of what is carried

    bool FingerBegin(const TouchEvent& evt) override;
    void FingerMove(const TouchEvent& evt) override;
    void FingerEnd(const TouchEvent& evt) override;
    void FingerCancel(const TouchEvent& evt) override;

private:
    static constexpr int NONE = -1;
    bool IsFollowed(const TouchEvent& evt) const { return !m_IsCarried || evt.fingerId == m_Finger; }
    int FingerAfter(const TouchEvent& lifted) const; // another that lies on it now, or NONE

    engine::Ref<ITouchable> m_DraggableObj;
    TouchableComponentState m_TouchComponentState = TouchableComponentState::TouchCancel;
    int m_Finger = NONE; // that holds it
};

ENUM_NAMES(TouchableComponent::TouchableComponentState, TouchBegan, TouchMoved, TouchEnded, TouchCancel)

// Pressed by several fingers it waits for the last one, but not for one that rests: that fires nothing when lifted.
class ButtonComponent final : public BaseTouchComponent {
public:
    enum class ButtonState { ButtonIdle, ButtonDown, ButtonUp, ButtonCancel, ButtonFire };

    explicit ButtonComponent(engine::Component& owner);

    ButtonState m_ButtonState = ButtonState::ButtonIdle; // the owner's to set
    float m_CancelThreshold = 0; // pixels that a finger may move before its press is cancelled; 0: any

    void Cancel(); // lets go of its fingers; the owner hears of it once

    bool FingerBegin(const TouchEvent& evt) override;
    void FingerMove(const TouchEvent& evt) override;
    void FingerEnd(const TouchEvent& evt) override;
    void FingerCancel(const TouchEvent& evt) override;

private:
    engine::Ref<IButton> m_ButtonObj;
    engine::Vector2 m_FingerBeginPosition{0};
};
ENUM_NAMES(ButtonComponent::ButtonState, ButtonIdle, ButtonDown, ButtonUp, ButtonCancel, ButtonFire)

// Passes the touches of one finger at a time on to an ITouchable. Another one is offered to what lies below.
class SliderComponent final : public BaseTouchComponent {
public:
    explicit SliderComponent(engine::Component& owner);

    bool FingerBegin(const TouchEvent& evt) override;
    void FingerMove(const TouchEvent& evt) override;
    void FingerEnd(const TouchEvent& evt) override;

private:
    engine::Ref<ITouchable> m_DraggableObj;
};

// Moves its owner's object with one finger, on the chosen axes. One that rests gives way to the next.
class DraggableComponent final : public BaseTouchComponent {
public:
    enum class eDragAxis { X_AXIS, Y_AXIS, Z_AXIS, XY_AXIS, XZ_AXIS, YZ_AXIS, ALL_AXIS };

    explicit DraggableComponent(engine::Component& owner); // seen by the main camera
    DraggableComponent(engine::Component& owner, engine::Camera* camera);

    eDragAxis Axis() const { return m_Axis; }
    void SetAxis(eDragAxis axis) { m_Axis = axis; }

    bool FingerBegin(const TouchEvent& evt) override;
    void FingerMove(const TouchEvent& evt) override;
    void FingerEnd(const TouchEvent& evt) override;

private:
    engine::Vector3 WorldPoint(const TouchEvent& evt) const;

    engine::Ref<engine::Camera> m_AssignedCamera;
    engine::Ref<ITouchable> m_DraggableObj;
    engine::Vector3 offSet{0};      // from finger to object on dragged axes, the object's place on the others
    engine::Vector3 screenPoint{0}; // z: the depth at which it is dragged
    eDragAxis m_Axis = eDragAxis::ALL_AXIS;
};
ENUM_NAMES(DraggableComponent::eDragAxis, X_AXIS, Y_AXIS, Z_AXIS, XY_AXIS, XZ_AXIS, YZ_AXIS, ALL_AXIS)

// One call for each finger that lands. A tapped finger stays claimed until it is lifted.
class TappableComponent final : public BaseTouchComponent {
public:
    explicit TappableComponent(engine::Component& owner);

    bool FingerBegin(const TouchEvent& evt) override;

private:
    engine::Ref<ITappable> m_TappableObj;
};

// Takes every finger, so that nothing of lower priority beneath its collider is touched.
class BlockingComponent final : public BaseTouchComponent {
public:
    explicit BlockingComponent(engine::Component& owner);

    bool FingerBegin(const TouchEvent&) override { return true; }
};

} // namespace Plumo
