#pragma once
// One finger's event of one frame. Copied by value everywhere.
#include "engine/objects/names.h"
#include "engine/objects/vectors.h"

namespace Plumo {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };
ENUM_NAMES(TouchPhase, Began, Moved, Stationary, Ended, Canceled)

struct TouchEvent {
    int fingerId = 0;
    engine::Vector2 position{0};      // in pixels, y points up
    engine::Vector2 deltaPosition{0}; // since the frame before
    float deltaTime = 0;              // seconds since this finger's event before
    int tapCount = 0;
    TouchPhase phase = TouchPhase::Began;

    engine::Vector3 WorldPoint() const; // as the main camera sees it, at depth 0
};

} // namespace Plumo
