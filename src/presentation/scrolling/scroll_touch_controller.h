#pragma once
// The touch area that scrolls a carousel. It lies in front of the slots, which get the same touches. Once a finger has
// moved far enough, the list follows it exactly.
#include "presentation/touch/base_touchable.h"
#include "presentation/touch/touch_components.h"

#include <memory>

namespace engine {
class Camera;
}

namespace Plumo {

class BaseItemController;

class ScrollTouchController : public BaseTouchable, public ITouchable {
public:
    enum class TouchStates { TouchStart, TouchMove, TouchEnd, TouchFail };
    enum class TouchSubStates {
        TouchFail,
        TouchScroll,
        TouchOutside
    }; // no scroll (yet), a scroll, one that left the strip

    static void Describe(engine::Type<ScrollTouchController>& type);

    TouchStates TouchState() const { return m_TouchState; }
    TouchSubStates TouchSubState() const { return m_TouchSubState; }
    // Where the strip would be if it followed the finger.
    engine::Vector3 DragPositionOffSet() const { return m_DragPositionOffset; }
    void SetDragPositionOffSet(engine::Vector3 position) { m_DragPositionOffset = position; }
    engine::Vector2 DragDeltaTolerance() const { return m_DragDeltaTolerance; }

    void CancelTouches();
    virtual void RegisterTouchComponent();
    virtual void UnregisterTouchComponent() { m_TouchComponent = nullptr; }

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;
    void OnCreate() override;
    void OnStart() override;

protected:
    virtual bool IsTouchInsideCollider(const TouchEvent& evt) const; // across the list only

private:
    engine::Vector3 WorldPoint(const TouchEvent& evt) const; // at the strip's depth

    engine::Ref<BaseItemController> m_ScrollItemController;
    bool m_DraggingOutsideCancels = true;
    engine::Ref<engine::Camera> m_AssignedCamera; // the UI camera when not given
    bool m_HandleMutipleTouch = true;
    bool m_CancelPreviousTouches = true;
    engine::Vector2 m_DragDeltaTolerance{10, 10};
    float m_TouchFactor = 1; // by which a finger's movement is multiplied

    std::unique_ptr<TouchableComponent> m_TouchComponent;
    engine::Vector3 m_LastTouchedPosition{0}; // where the finger came down, in the world
    engine::Vector3 m_StripPosition{0};       // at that moment
    engine::Vector3 m_DragPositionOffset{0};
    TouchStates m_TouchState = TouchStates::TouchStart;
    TouchSubStates m_TouchSubState = TouchSubStates::TouchFail;
};
ENUM_NAMES(ScrollTouchController::TouchStates, TouchStart, TouchMove, TouchEnd, TouchFail)
ENUM_NAMES(ScrollTouchController::TouchSubStates, TouchFail, TouchScroll, TouchOutside)

} // namespace Plumo
