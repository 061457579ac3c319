#pragma once
// A scroll view: a column or a row of pictures, texts and buttons that a finger drags. It has momentum and stops at its
// ends; shaders clip what lies outside of the window. The window is a box collider on the same object; the content has
// one that encloses it.
//
// Observers are notified with a TouchPhase: Began, Moved after each movement, Ended.
#include "core/patterns/observer.h"
#include "presentation/touch/touch_components.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class BoxCollider;
class Camera;
} // namespace engine

namespace Plumo {

class UIButton;

class ScrollableView : public Subject, public ITouchable {
public:
    static constexpr float kMaxSpeed = 300;            // of the momentum, in units per second
    static constexpr float kAutoMoveSpeedTrigger = 50; // below it there is no momentum
    static constexpr float kMouvementTrigger = 10;     // how far a finger goes before it drags
    static constexpr float DECELERATION = 400;

    static void Describe(engine::Type<ScrollableView>& type);

    void SnapTopOrLeft();
    void SnapBottomOrRight();
    void MoveWithDelta(float delta); // to the right or up
    virtual void Refresh();          // after the window has changed

    // Edges in the world, on the scroll axis.
    float GetScrollingObjectTopOrLeft() const;
    float GetScrollingObjectBottomOrRight() const;
    float GetScrollViewTopOrLeft() const;
    float GetScrollViewBottomOrRight() const;

    void OnStart() override;
    void OnFrame() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

protected:
    virtual void UpdateBoundingBox();
    virtual void ClipBoxToScreen(); // makes the window smaller where it reaches beyond the screen
    virtual void UpdateClipingShader();

private:
    int Axis() const { return m_IsVertical ? 1 : 0; }
    float ScrollRange() const; // by how much the content is longer than its window
    float TouchPosition(const TouchEvent& evt) const;
    void SnapBy(float distance);
    void CancelButtons();
    void DisableHiddenButtons();

    engine::Ref<engine::SceneObject> m_ScrollingObject;
    std::vector<engine::Ref<UIButton>> m_ButtonsToCancelOnMove;
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Interface6;
    bool m_IsVertical = true;
    bool m_IsClipBoxToScreen = false;
    engine::Ref<engine::SceneObject> m_ParentRoot; // the place from which the screen is measured
    bool m_HandleMultiTouches = true;
    std::string m_VerticalClipShader = "Plumo Studios/Clip Height Alpha";
    std::string m_HorizontalClipShader = "Plumo Studios/Clip Width Alpha";
    std::string m_VerticalTextClipShader = "Plumo Studios/Clipped Height 3D Text Shader";
    std::string m_HoriontalTextClipShader = "Plumo Studios/Clipped Width 3D Text Shader";

    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    engine::Ref<engine::BoxCollider> m_BoxCollider, m_ScrollingObjectCollider;
    engine::Vector3 m_ScrollingObjectHalfSize{0}, m_ScrollingObjectBoundCenter{0};
    engine::Vector3 m_LastPosition{0}; // of the window when it was last refreshed
    float m_LastTouchPosition = 0;     // on the scroll axis, in the world
    double m_LastTouchTime = 0;
    float m_DragSpeed = 0; // of the finger, then of the momentum
    bool m_IsDragging = false, m_IsAutoMoving = false;
    bool m_HasStoppedScroll = false; // the finger stopped the list: it presses no button
};

} // namespace Plumo
