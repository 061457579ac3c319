/*
 * Plays with simulated fingers by sending touch events to the engine's input, for rehearsals. A
 * finger keeps its last position and sends the next events from there, and its methods are meant
 * to be called once a frame. A drag counts frames from its press; zero means that the finger is
 * up, and moves are then ignored.
 */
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
Vector2 PixelOf(const engine::Component& component) {
    const auto* collider = component.FindInChildren<engine::Collider>();
    return PixelOf(collider ? collider->WorldBounds().Center() : component.Owner().Position());
}

static constexpr uint64_t TAPPING_FINGER = 7777;

void SimulatedTap::Press(Vector2 position) {
    m_Position = position;
    Input::Touch(TAPPING_FINGER, Input::eTouch::DOWN, position);
}

bool SimulatedTap::Release() {
    if (!m_Position) return false;
    Input::Touch(TAPPING_FINGER, Input::eTouch::UP, *m_Position);
    m_Position.reset();
    return true;
}

// Each number has its own touch: SimulatedDrag{1} is finger 7801.
static constexpr uint64_t DRAGGING_FINGER = 7800; // and those after it

bool SimulatedDrag::Press(Vector2 position) {
    if (m_Frames == 0) {
        // An earlier step may have ended without lifting it.
        Input::Touch(DRAGGING_FINGER + m_Number, Input::eTouch::UP, position);
        Input::Touch(DRAGGING_FINGER + m_Number, Input::eTouch::DOWN, m_Position = position);
    }
    // Called on its own, this returns false, false and then true, so the game has had frames to
    // react before the finger moves.
    return m_Frames++ > 1;
}

void SimulatedDrag::Step(Vector2 delta) {
    constexpr float SPEED = 5; // pixels a frame
    if (m_Frames == 0) return;
    ++m_Frames;
    // Shortens the way but keeps its direction: (30, 40) is 50 pixels long and becomes (3, 4).
    if (glm::length(delta) > SPEED) delta *= SPEED / glm::length(delta);
    Input::Touch(DRAGGING_FINGER + m_Number, Input::eTouch::MOVE, m_Position += delta);
}

bool SimulatedDrag::MoveTo(Vector2 position) {
    Step(position - m_Position);
    return glm::distance(m_Position, position) < 1;
}

bool SimulatedDrag::Drag(Vector2 from, Vector2 to) {
    if (!Press(from) || !MoveTo(to)) return false;
    Release();
    return true;
}

void SimulatedDrag::Rub(Vector2 position, std::optional<Vector2> tip) {
    constexpr float RADIUS = 18.f / 768, ANGLE_STEP = 0.15f; // of the screen's shorter side, radians a frame
    // One circle takes about 42 frames, 2π / 0.15. On a screen whose shorter side is 768 pixels,
    // its radius is 18.
    const float angle = float(m_Frames) * ANGLE_STEP;
    const float radius = RADIUS * float(std::min(engine::Screen::Width(), engine::Screen::Height()));
    // Moves the finger by what the tip still lacks, so that the tip follows the circle and not the
    // finger.
    Step(position + radius * Vector2(std::cos(angle), std::sin(angle)) - tip.value_or(m_Position));
}

void SimulatedDrag::Release() {
    if (m_Frames > 0) Input::Touch(DRAGGING_FINGER + m_Number, Input::eTouch::UP, m_Position);
    m_Frames = 0;
}

} // namespace Plumo
