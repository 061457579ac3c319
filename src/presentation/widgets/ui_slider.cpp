/*
 * Keeps a ratio, a value and a handle position in step. Touches, step buttons and direct calls all
 * end in SetRatio, which derives the value, moves the handle and notifies the observers. OnCreate
 * has to run first, because it measures the markers that placing the handle and reading touches
 * depend on.
 */
#include "presentation/widgets/ui_slider.h"

#include "engine/graphics/camera.h"
#include "engine/objects/clock.h"
#include "presentation/widgets/ui_button.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(UISlider)

void UISlider::Describe(engine::Type<UISlider>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_MinButton", &UISlider::m_MinButton);
    type.Field("m_MinBound", &UISlider::m_MinBound);
    type.Field("m_MinValue", &UISlider::m_MinValue);
    type.Field("m_MaxButton", &UISlider::m_MaxButton);
    type.Field("m_MaxBound", &UISlider::m_MaxBound);
    type.Field("m_MaxValue", &UISlider::m_MaxValue);
    type.Field("m_ValueVelocity", &UISlider::m_ValueVelocity);
    type.Field("m_Slider", &UISlider::m_Slider);
    type.Field("m_TouchPriority", &UISlider::m_TouchPriority);
    type.Field("m_SwallowsTouches", &UISlider::m_SwallowsTouches);
    type.Field("m_Camera", &UISlider::m_Camera);
    type.Field("m_InitialRatio", &UISlider::m_InitialRatio);
    type.Field("m_IsHorizontal", &UISlider::m_IsHorizontal);
    type.Field("m_UseMultiTouches", &UISlider::m_UseMultiTouches);
}

void UISlider::OnCreate() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority,
                    {.Swallows = m_SwallowsTouches, .Multiple = m_UseMultiTouches, .CancelsPrevious = true});
    if (!m_Camera) m_Camera = engine::Camera::ForLayer(engine::Layers::GUI);
    if (m_MinButton && m_MaxButton) {
        m_MinButton->ButtonDownResponse.Add(this, &UISlider::StepDown);
        m_MaxButton->ButtonDownResponse.Add(this, &UISlider::StepUp);
        m_SubjectsList.push_back(m_MinButton);
        m_SubjectsList.push_back(m_MaxButton);
    }
    // Measured once in the slider's space, so the slider itself may move later, but a marker moved
    // relative to it goes unnoticed.
    m_MinLocalPosition = Owner().ToLocal(m_MinBound->Position());
    m_MaxLocalPosition = Owner().ToLocal(m_MaxBound->Position());
    // Comes after the measuring, since SetRatio places the handle between the markers.
    SetRatio(m_InitialRatio);
}

void UISlider::SetRatio(float ratio) {
    m_Ratio = std::clamp(ratio, 0.0f, 1.0f);
    // With a range of 10 to 20, a ratio of 0.25 gives 12.5.
    m_CurrentValue = m_MinValue + (m_MaxValue - m_MinValue) * m_Ratio;
    engine::Vector3 position = engine::Lerp(m_MinLocalPosition, m_MaxLocalPosition, m_Ratio);
    (m_IsHorizontal ? position.y : position.x) = 0;
    // Keeps the handle's own depth instead of the markers'.
    position.z = m_Slider->LocalPosition().z;
    m_Slider->SetPosition(Owner().ToWorld(position));
    NotifyObservers(m_CurrentValue);
}

void UISlider::SetCurrentValue(float value) {
    const float range = m_MaxValue - m_MinValue;
    // An empty range would divide by zero, so it gives ratio 0. Values outside the range are
    // clamped by SetRatio.
    SetRatio(range == 0 ? 0 : (value - m_MinValue) / range);
}

// Scaled by the frame time: at the default velocity of 0.4, a frame of 0.02 seconds moves the
// ratio by 0.008.
void UISlider::StepDown() { SetRatio(m_Ratio - m_ValueVelocity * engine::Clock::Delta()); }

void UISlider::StepUp() { SetRatio(m_Ratio + m_ValueVelocity * engine::Clock::Delta()); }

void UISlider::UpdateRatio(const TouchEvent& evt) {
    const int axis = m_IsHorizontal ? 0 : 1;
    const engine::Vector3 point = Owner().ToLocal(m_Camera->ScreenToWorld({evt.position, 0}));
    const float length = m_MaxLocalPosition[axis] - m_MinLocalPosition[axis];
    // Also works when the maximum's marker has the lower coordinate: with markers at 2 and -2, a
    // touch at 1 gives -1 / -4 = 0.25.
    SetRatio(length == 0 ? 0 : (point[axis] - m_MinLocalPosition[axis]) / length);
}

bool UISlider::OnTouchBegan(const TouchEvent& evt) {
    UpdateRatio(evt);
    return true;
}

void UISlider::OnTouchMoved(const TouchEvent& evt) { UpdateRatio(evt); }

} // namespace Plumo
