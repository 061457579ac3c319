#pragma once
// Variants of UIButton.
#include "core/time/timer.h"
#include "presentation/widgets/ui_button.h"

namespace Plumo {

// Bounces every few seconds to draw attention.
class PunchButton : public UIButton {
public:
    static constexpr int PUNCH_VIBRATO = 4;
    static constexpr float PUNCH_ELASTICITY = 0.5f;

    static void Describe(engine::Type<PunchButton>& type);
    void OnStart() override;
    void OnFrame() override { m_Timer.Update(); }

private:
    void Punch();

    float m_Interval = 15;
    float m_PunchAmount = 1.1f;
    float m_PunchDuration = 1;
    Timer m_Timer;
};

// Has a second pair of sprites.
class CameraButton : public UIButton {
public:
    static void Describe(engine::Type<CameraButton>& type);
    void SwapAssets(); // shows with the next press

private:
    std::string m_AlternatePushDownButton, m_AlternatePushUpButton;
};

// One area whose left and right halves press two buttons. Notifies its observers with the direction, NONE when the
// finger leaves.
class UIDirectionalButton : public BaseTouchable, public ITouchable {
public:
    enum class eDirection { NONE, LEFT, RIGHT };

    static void Describe(engine::Type<UIDirectionalButton>& type);
    eDirection Direction() const { return m_CurrentDirection; }

    void OnStart() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

private:
    void UpdateDirection(const TouchEvent& evt);
    eDirection DirectionAt(engine::Vector2 point) const;

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Critical;
    bool m_SwallowsTouches = true;
    bool m_UseMultiTouches = true;
    engine::Ref<UIButton> m_ButtonLeft, m_ButtonRight;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    eDirection m_CurrentDirection = eDirection::NONE;
};
ENUM_NAMES(UIDirectionalButton::eDirection, NONE, LEFT, RIGHT)

} // namespace Plumo
