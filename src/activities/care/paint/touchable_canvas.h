#pragma once
// A canvas that fingers paint on, several at once. A finger that comes down on the surface leaves a dot, then draws as it
// moves; one that slides off draws up to the edge, and from the edge when it comes back. Observers are notified of each
// finger's TouchBegan, TouchMoved and TouchEnded.
//
// It needs a collider, which may be larger than the surface.
#include "activities/care/paint/canvas.h"
#include "presentation/touch/touch_components.h"

namespace Plumo {

class TouchableCanvas : public Canvas, public ITouchable {
public:
    using eTouch = TouchableComponent::TouchableComponentState;

    static void Describe(engine::Type<TouchableCanvas>& type);

    // While it doesn't, new fingers are refused; those that paint are ended at once.
    bool AcceptsTouches() const { return m_AcceptsTouches; }
    void SetAcceptsTouches(bool accepts);

    // Of the first finger, or another one.
    bool WasLastTouchInsideTexture(int finger = 0) const { return m_Fingers.at(size_t(finger)).IsInside; }
    engine::Vector2 LastCanvasPosition(int finger = 0) const { return m_Fingers.at(size_t(finger)).Position; }
    engine::Vector3 LastTouchPositionOfSelectedCamera(int finger = 0) const { // in the world, by m_CameraKey
        return m_Fingers.at(size_t(finger)).WorldPoint;
    }

    void OnCreate() override;
    void OnStart() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

protected:
    // A finger came down on the surface; its dot follows.
    virtual void OnStrokeBegan(engine::Vector2 canvasPosition) {}

private:
    struct Finger {
        engine::Vector2 Position{0};   // in the texture's pixels
        engine::Vector3 WorldPoint{0}; // without m_TouchOffset
        bool IsInside = false;
        StrokeDirections Directions;
    };
    Finger* FindFinger(const TouchEvent& evt);
    engine::Vector2 ToTexturePosition(engine::Vector2 screen, bool& isInside, Finger& finger) const;

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Lowest;
    bool m_SwallowsTouches = false, m_HandleMultipleTouch = true, m_CancelPreviousTouches = true;
    bool m_UseSmoothLine = true;
    std::string m_CameraKey;          // which registered camera shows the surface; empty: the main one
    engine::Vector2 m_TouchOffset{0}; // from the finger to the painted point, in the world
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    engine::Ref<engine::Camera> m_TouchCamera;
    std::vector<Finger> m_Fingers; // by id
    bool m_AcceptsTouches = true;
};

} // namespace Plumo
