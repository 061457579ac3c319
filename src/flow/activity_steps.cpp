#include "flow/activity_steps.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/host/device.h"
#include "engine/host/input.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

using engine::Input;
using engine::Vector2;

Vector2 PixelOf(engine::Vector3 world) { return Vector2(engine::Camera::Main()->WorldToScreen(world)); }
Vector2 PixelOf(const engine::Component& thing) {
    const auto* collider = thing.FindInChildren<engine::Collider>();
    return PixelOf(collider ? collider->WorldBounds().Center() : thing.Owner().Position());
}

static constexpr uint64_t TAPPING_FINGER = 7777;

void StepTap::Press(Vector2 place) {
    m_Place = place;
    Input::Touch(TAPPING_FINGER, Input::eTouch::DOWN, place);
}

bool StepTap::Release() {
    if (!m_Place) return false;
    Input::Touch(TAPPING_FINGER, Input::eTouch::UP, *m_Place);
    m_Place.reset();
    return true;
}

static constexpr uint64_t DRAGGING_FINGER = 7800; // and those after it

bool StepHand::Take(Vector2 place) {
    if (m_Frames == 0) Input::Touch(DRAGGING_FINGER + m_Number, Input::eTouch::DOWN, m_Place = place);
    return m_Frames++ > 1;
}

void StepHand::Step(Vector2 way) {
    constexpr float SPEED = 5; // pixels a frame
    if (m_Frames == 0) return;
    ++m_Frames;
    if (glm::length(way) > SPEED) way *= SPEED / glm::length(way);
    Input::Touch(DRAGGING_FINGER + m_Number, Input::eTouch::MOVE, m_Place += way);
}

bool StepHand::MoveTo(Vector2 place) {
    Step(place - m_Place);
    return glm::distance(m_Place, place) < 1;
}

bool StepHand::Drag(Vector2 from, Vector2 to) {
    if (!Take(from) || !MoveTo(to)) return false;
    Drop();
    return true;
}

void StepHand::Rub(Vector2 place, std::optional<Vector2> tip) {
    constexpr float PART = 18.f / 768, TURN = 0.15f; // of the screen's shorter side, radians a frame
    const float angle = float(m_Frames) * TURN;
    const float radius = PART * float(std::min(engine::Screen::Width(), engine::Screen::Height()));
    Step(place + radius * Vector2(std::cos(angle), std::sin(angle)) - tip.value_or(m_Place));
}

void StepHand::Drop() {
    if (m_Frames > 0) Input::Touch(DRAGGING_FINGER + m_Number, Input::eTouch::UP, m_Place);
    m_Frames = 0;
}

} // namespace Plumo
