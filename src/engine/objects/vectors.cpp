/*
 * Converts colours between floats and bytes, blends values, and turns angles into quaternions and
 * back. FromAngles multiplies three single-axis turns; ToAngles takes such a product apart,
 * relying on that order and on a quaternion of length 1. WrapAngles then brings the result into
 * range, so a turn of -30 about x comes back as 330.
 */
#include "engine/objects/vectors.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>

namespace engine {

// Clamping comes first, since converting a float beyond the byte's range is undefined. The added
// 0.5 turns truncation into rounding: 0.5 gives 127.5 + 0.5 = 128.
static uint8_t Channel(float value) { return uint8_t(std::clamp(value, 0.0f, 1.0f) * 255.0f + 0.5f); }

Color32 ToColor32(const Color& c) { return {Channel(c.r), Channel(c.g), Channel(c.b), Channel(c.a)}; }
Color ToColor(const Color32& c) { return {c.r / 255.0f, c.g / 255.0f, c.b / 255.0f, c.a / 255.0f}; }

float Lerp(float from, float to, float t) {
    if (t >= 1) return to;
    return t > 0 ? from + (to - from) * t : from;
}

Vector3 Lerp(Vector3 from, Vector3 to, float t) {
    if (t >= 1) return to;
    return t > 0 ? from + (to - from) * t : from;
}

Color Lerp(const Color& from, const Color& to, float t) {
    return {Lerp(from.r, to.r, t), Lerp(from.g, to.g, t), Lerp(from.b, to.b, t), Lerp(from.a, to.a, t)};
}

bool NearlyEqual(Vector3 a, Vector3 b) {
    const Vector3 difference = a - b;
    return glm::dot(difference, difference) < 1e-10f;
}

Quaternion FromAngles(Vector3 degrees) {
    const Vector3 half = glm::radians(degrees) * 0.5f;
    const Quaternion x(std::cos(half.x), std::sin(half.x), 0, 0);
    const Quaternion y(std::cos(half.y), 0, std::sin(half.y), 0);
    const Quaternion z(std::cos(half.z), 0, 0, std::sin(half.z));
    return y * x * z;
}

Vector3 WrapAngles(Vector3 degrees) {
    for (int i = 0; i < 3; ++i) {
        if (degrees[i] >= 0 && degrees[i] < 360) continue;
        degrees[i] = std::fmod(degrees[i], 360.0f);
        if (degrees[i] < 0) degrees[i] += 360;
        // A tiny negative such as -1e-9 plus 360 rounds to exactly 360 in a float, which is
        // outside the range.
        if (degrees[i] >= 360) degrees[i] = 0;
    }
    return degrees;
}

Vector3 ToAngles(const Quaternion& q) {
    // Rounding can push the sine slightly past 1, where asin would give NaN.
    const float sine = std::clamp(2 * (q.w * q.x - q.y * q.z), -1.0f, 1.0f);
    Vector3 angles;
    angles.x = std::asin(sine);
    if (std::abs(sine) > 0.99999f) { // gimbal lock, looking straight up or down: y gets the whole rotation
        angles.y = 2 * std::atan2(q.y, q.w);
        angles.z = 0;
    } else {
        angles.y = std::atan2(2 * (q.w * q.y + q.x * q.z), 1 - 2 * (q.x * q.x + q.y * q.y));
        angles.z = std::atan2(2 * (q.w * q.z + q.x * q.y), 1 - 2 * (q.x * q.x + q.z * q.z));
    }
    return WrapAngles(glm::degrees(angles));
}

} // namespace engine
