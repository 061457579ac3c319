/*
 * Derives the insets and sizes from the engine's safe area and screen size, which are asked for
 * anew on each call. Dividing by the screen size turns pixels into fractions.
 */
#include "platform/screen_safe_area.h"

#include "engine/host/device.h"

#include <algorithm>

namespace Plumo::Hardware::ScreenSafeArea {

static engine::Vector2 ScreenSize() {
    // At least 1, because the normalized values divide by it.
    return {std::max(engine::Screen::Width(), 1), std::max(engine::Screen::Height(), 1)};
}

engine::Rect GetSafeArea() { return engine::Screen::SafeArea(); }

glm::ivec2 Insets() {
    const engine::Rect area = GetSafeArea();
    return {int(area.x), int(area.y)};
}

glm::ivec2 Size() {
    const engine::Rect area = GetSafeArea();
    return {int(area.width), int(area.height)};
}

engine::Vector2 NormalizedInsets() { return engine::Vector2(Insets()) / ScreenSize(); }

engine::Vector2 NormalizedSize() {
    const engine::Rect area = GetSafeArea();
    return engine::Vector2(area.width, area.height) / ScreenSize();
}

glm::ivec2 SymmetricInsets() {
    const engine::Rect area = GetSafeArea();
    // On a screen 1000 wide with a safe area from 40 to 980, near is 40 and far is 1000 - 940 - 40
    // = 20, so both sides get 40.
    const engine::Vector2 near(Insets()),
        far = ScreenSize() - engine::Vector2(area.width, area.height) - near;
    return glm::ivec2(glm::max(near, far));
}

engine::Vector2 NormalizedSymmetricInsets() { return engine::Vector2(SymmetricInsets()) / ScreenSize(); }
// The inset is taken off on both sides: 0.04 leaves 0.92.
engine::Vector2 NormalizedSymmetricSize() { return 1.0f - 2.0f * NormalizedSymmetricInsets(); }

} // namespace Plumo::Hardware::ScreenSafeArea
