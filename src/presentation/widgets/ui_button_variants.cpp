/*
 * Implements two variants of UIButton, one that bounces on a timer and one that exchanges its
 * sprite names, and a touch area that drives two other buttons. The touch area converts each touch
 * position to a half of its collider and passes on only changes of half. When the touch ends, it
 * cancels the held button and reports NONE.
 */
#include "presentation/widgets/ui_button_variants.h"

#include "engine/animation/tween.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/objects/log.h"
#include "engine/sound/audio.h"

#include <utility>

namespace Plumo {

REGISTER_TYPE(PunchButton)
REGISTER_TYPE(CameraButton)
REGISTER_TYPE(UIDirectionalButton)

void PunchButton::Describe(engine::Type<PunchButton>& type) {
    type.Inherits<UIButton>();
    type.Field("m_Interval", &PunchButton::m_Interval);
    type.Field("m_PunchAmount", &PunchButton::m_PunchAmount);
    type.Field("m_PunchDuration", &PunchButton::m_PunchDuration);
}

void PunchButton::OnStart() {
    UIButton::OnStart();
    m_Timer.SetHandlingPauseManager(true);
    m_Timer.m_OnDone.Add(this, &PunchButton::Punch);
    m_Timer.Start(m_Interval);
}

void PunchButton::Punch() {
    // The default m_PunchAmount of 1.1 gives 0.55 in x and y, while z stays 1 whatever the amount.
    const engine::Vector3 amount(0.5f * m_PunchAmount, 0.5f * m_PunchAmount, 1);
    engine::Tweens::PunchScale(Owner(), amount, m_PunchDuration, PUNCH_VIBRATO, PUNCH_ELASTICITY);
    // The next interval counts from the start of this punch, not from its end, so m_PunchDuration
    // must stay below m_Interval for the button to rest in between.
    m_Timer.Restart();
}

void CameraButton::Describe(engine::Type<CameraButton>& type) {
    type.Inherits<UIButton>();
    type.Field("m_AlternatePushDownButton", &CameraButton::m_AlternatePushDownButton);
    type.Field("m_AlternatePushUpButton", &CameraButton::m_AlternatePushUpButton);
    type.Method("SwapAssets", &CameraButton::SwapAssets);
}

void CameraButton::SwapAssets() {
    // Swapping keeps both pairs of names, so a second call restores the first pair.
    std::swap(m_ButtonUpSpriteName, m_AlternatePushUpButton);
    std::swap(m_ButtonDownSpriteName, m_AlternatePushDownButton);
}

// --- Left and right

void UIDirectionalButton::Describe(engine::Type<UIDirectionalButton>& type) {
    type.Inherits<BaseTouchable>();
    type.Field("m_TouchPriority", &UIDirectionalButton::m_TouchPriority);
    type.Field("m_SwallowsTouches", &UIDirectionalButton::m_SwallowsTouches);
    type.Field("m_UseMultiTouches", &UIDirectionalButton::m_UseMultiTouches);
    type.Field("m_ButtonLeft", &UIDirectionalButton::m_ButtonLeft);
    type.Field("m_ButtonRight", &UIDirectionalButton::m_ButtonRight);
}

void UIDirectionalButton::OnStart() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {m_SwallowsTouches, m_UseMultiTouches});
}

UIDirectionalButton::eDirection UIDirectionalButton::DirectionAt(engine::Vector2 point) const {
    const engine::Bounds& bounds = FindComponent<engine::Collider>()->WorldBounds();
    if (!bounds.ContainsXY(point)) return eDirection::NONE;
    // The centre line belongs to the right: with bounds from 0 to 10, x = 4.9 gives LEFT and x = 5
    // gives RIGHT.
    return point.x < bounds.Center().x ? eDirection::LEFT : eDirection::RIGHT;
}

void UIDirectionalButton::UpdateDirection(const TouchEvent& evt) {
    const eDirection direction = DirectionAt(
        engine::Vector2(engine::Camera::ForLayer(engine::Layers::GUI)->ScreenToWorld({evt.position, 0})));
    engine::Log::Info("Dir: " + std::string(engine::NameOf(direction)));
    // Moves within the same half stop here, so a held button isn't pressed again with every move.
    if (direction == m_CurrentDirection) return;
    const auto press = [](UIButton& button, bool down) {
        if (down)
            button.OnButtonDown();
        else
            button.OnButtonCancel();
    };
    // Both buttons are called on every change. Sliding from left to right cancels the left one,
    // then presses the right one; leaving the area cancels both.
    press(*m_ButtonLeft, direction == eDirection::LEFT);
    press(*m_ButtonRight, direction == eDirection::RIGHT);
    m_CurrentDirection = direction;
    NotifyObservers(direction);
}

bool UIDirectionalButton::OnTouchBegan(const TouchEvent& evt) {
    UpdateDirection(evt);
    return true;
}

void UIDirectionalButton::OnTouchMoved(const TouchEvent& evt) { UpdateDirection(evt); }

void UIDirectionalButton::OnTouchEnded(const TouchEvent&) {
    if (m_CurrentDirection == eDirection::RIGHT) m_ButtonRight->OnButtonCancel();
    if (m_CurrentDirection == eDirection::LEFT) m_ButtonLeft->OnButtonCancel();
    // Reset before notifying, so an observer that calls Direction() already gets NONE.
    m_CurrentDirection = eDirection::NONE;
    NotifyObservers(m_CurrentDirection);
}

} // namespace Plumo
