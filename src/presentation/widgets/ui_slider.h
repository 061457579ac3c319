#pragma once
// A handle between two markers. Observers are notified of the value (a number) after every change, even if it
// stays the same.
#include "core/patterns/observer.h"
#include "presentation/touch/touch_components.h"

#include <memory>

namespace engine {
class Camera;
}

namespace Plumo {

class UIButton;

class UISlider : public SubjectObserver, public ITouchable {
public:
    static void Describe(engine::Type<UISlider>& type);

    float Ratio() const { return m_Ratio; } // 0..1 from the minimum's marker to the maximum's
    virtual void SetRatio(float ratio);
    float CurrentValue() const { return m_CurrentValue; }
    void SetCurrentValue(float value);

    void OnCreate() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;

protected:
    virtual void UpdateRatio(const TouchEvent& evt);

    engine::Ref<UIButton> m_MinButton, m_MaxButton; // step buttons; they work when both are there
    engine::Ref<engine::SceneObject> m_MinBound, m_MaxBound, m_Slider;
    float m_MinValue = 0, m_MaxValue = 1;
    float m_ValueVelocity = 0.4f; // of a step button, in ratio per second
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Interface6;
    bool m_SwallowsTouches = true;
    bool m_UseMultiTouches = true;
    engine::Ref<engine::Camera> m_Camera; // the UI camera when not given
    float m_InitialRatio = 0.5f;
    bool m_IsHorizontal = true;

private:
    void StepDown();
    void StepUp();

    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    float m_Ratio = 0.5f, m_CurrentValue = 0.5f;
    engine::Vector3 m_MinLocalPosition{0}, m_MaxLocalPosition{0}; // of the markers, in the slider's space
};

} // namespace Plumo
