#pragma once
// Touch components translate raw touch events into the callbacks that a scene component needs: touches, taps, a
// button's press and fire, a drag.
//
// The scene component makes the one it needs in OnCreate or OnStart and keeps it in a std::unique_ptr:
//
//     RegisterTouches(m_Touch, *this, m_TouchPriority, {.Multiple = true});
//
// It needs a collider on its object, and no cleaning up: a touch component whose owner was destroyed gets no more
// events, and is unregistered when it is freed together with its owner. It may be freed at any time, even in its own
// callbacks ("placed, so no more touches"), and gets no events from then on.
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
    virtual void OnButtonUp() = 0;   // the finger has left the button
    virtual void OnButtonFire() = 0;
    virtual void OnButtonCancel() = 0;
};

// How its handler treats fingers.
struct TouchFlags {
    bool Swallows = true;  // a claimed finger is not offered to what lies below
    bool Multiple = false; // accepts a finger while others are down, such as a palm that rests on the screen
    bool CancelsPrevious = false;
};

class BaseTouchComponent : public engine::Object, public ITouchHandler {
public:
    ~BaseTouchComponent() override;
    // `delete`, also by a smart pointer, only unregisters the component, because it may be running a callback that
    // still uses its members. It is destroyed at the end of the frame.
    static void operator delete(BaseTouchComponent* released, std::destroying_delete_t);

    void FingerMove(const TouchEvent&) override {}
    void FingerEnd(const TouchEvent&) override {}
    void FingerCancel(const TouchEvent& evt) override { FingerEnd(evt); } // an end like any other
    engine::SceneObject* Owner() const override;
    TouchHandler& getTouchHandler() { return m_TouchHandler; }
    // Whether the owner is there, and the finger was over it at its last move
    bool IsOver(int fingerId) const;

    // Without a touch manager this only sets the priority: register again when there is one.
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
// With m_HasSingleHolder, one finger holds the object, and the owner gets no events of others. Another finger on the object
// takes it over by moving faster than the first, but not while it rests (it trembles). The object is released when the
// last finger on it is lifted.
class TouchableComponent final : public BaseTouchComponent {
public:
    enum class TouchableComponentState { TouchBegan, TouchMoved, TouchEnded, TouchCancel };

    explicit TouchableComponent(engine::Component& owner, bool swallowsTouches = true);

    bool m_HasSingleHolder = false;

    TouchableComponentState State() const { return m_TouchComponentState; }
    bool IsHeld() const { return m_TouchHandler.Claims(m_Holder); } // only with m_HasSingleHolder

    bool FingerBegin(const TouchEvent& evt) override;
    void FingerMove(const TouchEvent& evt) override;
    void FingerEnd(const TouchEvent& evt) override;
    void FingerCancel(const TouchEvent& evt) override;

private:
    static constexpr int NONE = -1;
    bool IsFollowed(const TouchEvent& evt) const { return !m_HasSingleHolder || evt.fingerId == m_Holder; }
    int NextHolder(const TouchEvent& lifted) const; // another finger that is on the object now, or NONE

    engine::Ref<ITouchable> m_DraggableObj;
    TouchableComponentState m_TouchComponentState = TouchableComponentState::TouchCancel;
    int m_Holder = NONE; // the finger that holds the object
};

ENUM_NAMES(TouchableComponent::TouchableComponentState, TouchBegan, TouchMoved, TouchEnded, TouchCancel)

// A button that several fingers press waits for the last one, except fingers that rest on it. A finger that has rested
// fires nothing when it is lifted.
class ButtonComponent final : public BaseTouchComponent {
public:
    enum class ButtonState { ButtonIdle, ButtonDown, ButtonUp, ButtonCancel, ButtonFire };

    explicit ButtonComponent(engine::Component& owner);

    ButtonState m_ButtonState = ButtonState::ButtonIdle; // the owner's to set
    float m_CancelThreshold = 0; // pixels that a finger may move before its press is cancelled; 0: any

    void Cancel(); // releases its fingers; the owner gets one cancel

    bool FingerBegin(const TouchEvent& evt) override;
    void FingerMove(const TouchEvent& evt) override;
    void FingerEnd(const TouchEvent& evt) override;
    void FingerCancel(const TouchEvent& evt) override;

private:
    engine::Ref<IButton> m_ButtonObj;
    engine::Vector2 m_FingerBeginPosition{0};
};
ENUM_NAMES(ButtonComponent::ButtonState, ButtonIdle, ButtonDown, ButtonUp, ButtonCancel, ButtonFire)

// Passes the touches of one finger at a time on to an ITouchable. Other fingers are offered to what lies below.
class SliderComponent final : public BaseTouchComponent {
public:
    explicit SliderComponent(engine::Component& owner);

    bool FingerBegin(const TouchEvent& evt) override;
    void FingerMove(const TouchEvent& evt) override;
    void FingerEnd(const TouchEvent& evt) override;

private:
    engine::Ref<ITouchable> m_DraggableObj;
};

// Moves its owner's object with one finger, on the chosen axes. A finger that rests is replaced by the next one.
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
