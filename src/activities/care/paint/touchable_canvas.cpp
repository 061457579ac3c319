/*
 * Paints with fingers: a touch goes from the screen through the camera into the world and from
 * there to a pixel of the canvas. Each finger has a slot, found by its id, that keeps its last
 * position, so several fingers draw separate strokes. The beginning of a touch stamps one point,
 * and each move joins the last position to the new one. OnCreate makes the slots before OnStart
 * registers for touches.
 */
#include "activities/care/paint/touchable_canvas.h"

#include "engine/graphics/camera.h"
#include "presentation/screen/camera_manager.h"
#include "presentation/touch/touch_manager.h"

namespace Plumo {

using engine::Vector2;
using engine::Vector3;

REGISTER_TYPE(TouchableCanvas)

void TouchableCanvas::Describe(engine::Type<TouchableCanvas>& type) {
    type.Inherits<Canvas>();
    type.Field("m_TouchPriority", &TouchableCanvas::m_TouchPriority);
    type.Field("m_SwallowsTouches", &TouchableCanvas::m_SwallowsTouches);
    type.Field("m_HandleMultipleTouch", &TouchableCanvas::m_HandleMultipleTouch);
    type.Field("m_CancelPreviousTouches", &TouchableCanvas::m_CancelPreviousTouches);
    type.Field("m_UseSmoothLine", &TouchableCanvas::m_UseSmoothLine);
    type.Field("m_CameraKey", &TouchableCanvas::m_CameraKey);
    type.Field("m_TouchOffset", &TouchableCanvas::m_TouchOffset);
}

void TouchableCanvas::OnCreate() {
    Canvas::OnCreate();
    m_Fingers.resize(size_t(TouchManager::Instance().MaxTouchesCount()));
}

void TouchableCanvas::OnStart() {
    Canvas::OnStart();
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority,
                    {m_SwallowsTouches, m_HandleMultipleTouch, m_CancelPreviousTouches});
}

void TouchableCanvas::SetAcceptsTouches(bool accepts) {
    m_AcceptsTouches = accepts;
    // The flag is read only when a touch begins, so touches already under way have to be cancelled
    // here.
    if (!accepts && m_TouchableComponent) m_TouchableComponent->getTouchHandler().CancelAllTouches();
}

TouchableCanvas::Finger* TouchableCanvas::FindFinger(const TouchEvent& evt) {
    // A negative id becomes a huge number here and fails the comparison like one that is too
    // large. The touch is then still accepted, but draws nothing.
    const size_t id = size_t(evt.fingerId);
    return id < m_Fingers.size() ? &m_Fingers[id] : nullptr;
}

Vector2 TouchableCanvas::ToTexturePosition(Vector2 screen, bool& isInside, Finger& finger) const {
    finger.WorldPoint = m_TouchCamera->ScreenToWorld(Vector3(screen, 0));
    // The offset shifts only the painted place; WorldPoint stays where the finger is.
    return WorldPositionToTexturePosition(Vector2(finger.WorldPoint) + m_TouchOffset, isInside);
}

bool TouchableCanvas::OnTouchBegan(const TouchEvent& evt) {
    if (!m_AcceptsTouches) return false;
    // The camera is looked up at the first touch and kept. If none is found, the touch is refused
    // and the next one tries again.
    if (!m_TouchCamera) {
        m_TouchCamera =
            m_CameraKey.empty() ? engine::Camera::Main() : CameraManager::Instance().Find(m_CameraKey);
        if (!m_TouchCamera) return false;
    }
    if (Finger* finger = FindFinger(evt)) {
        finger->Position = ToTexturePosition(evt.position, finger->IsInside, *finger);
        if (finger->IsInside) {
            OnStrokeBegan(finger->Position);
            RenderLine(finger->Position, finger->Position);
        }
    }
    NotifyObservers(eTouch::TouchBegan);
    return true;
}

void TouchableCanvas::OnTouchMoved(const TouchEvent& evt) {
    Finger* finger = FindFinger(evt);
    if (!finger || !m_TouchCamera) return;
    bool isInside = false;
    const Vector2 position = ToTexturePosition(evt.position, isInside, *finger);
    // One end on the surface is enough. The other is then the nearest pixel on the border, so a
    // stroke reaches the edge when the finger leaves and starts there when it returns.
    if (isInside || finger->IsInside) {
        if (m_UseSmoothLine)
            RenderSmoothLine(finger->Position, position, finger->Directions);
        else
            RenderLine(finger->Position, position);
        // The next piece starts at another place on the border, and the old direction would bend
        // it wrongly.
        if (!isInside) finger->Directions = {};
    }
    finger->IsInside = isInside;
    finger->Position = position;
    NotifyObservers(eTouch::TouchMoved);
}

void TouchableCanvas::OnTouchEnded(const TouchEvent&) { NotifyObservers(eTouch::TouchEnded); }

} // namespace Plumo
