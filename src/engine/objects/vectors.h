#pragma once
// Types for geometry and colours. Vectors, quaternions and matrices are glm's.
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include <cstdint>

namespace engine {

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;
using Matrix = glm::mat4;

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    bool operator==(const Color&) const = default;
};

// The same with 8 bits a channel.
struct Color32 {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    bool operator==(const Color32&) const = default;
};

Color32 ToColor32(const Color& color); // clamps, rounds to the nearest
// Multiplies two colours, 255 meaning 1.
inline Color32 Multiply(Color32 a, Color32 b) {
    const auto times = [](uint32_t x, uint32_t y) { return uint8_t((x * y + 127) / 255); };
    return {times(a.r, b.r), times(a.g, b.g), times(a.b, b.b), times(a.a, b.a)};
}
Color ToColor(const Color32& color);

// Left, bottom, width and height.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool Contains(Vector2 point) const {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }
    bool operator==(const Rect&) const = default;
};

// An axis-aligned box. An empty one (Min > Max) contains nothing and grows to whatever is added.
struct Bounds {
    Vector3 Min{3.4e38f}, Max{-3.4e38f};

    static Bounds Around(Vector3 center, Vector3 size) {
        return {center - size * 0.5f, center + size * 0.5f};
    }
    bool IsEmpty() const { return Min.x > Max.x; }
    Vector3 Center() const { return (Min + Max) * 0.5f; }
    Vector3 Size() const { return IsEmpty() ? Vector3(0) : Max - Min; }
    void Add(Vector3 point) {
        Min = glm::min(Min, point);
        Max = glm::max(Max, point);
    }
    void Add(const Bounds& other) {
        Min = glm::min(Min, other.Min);
        Max = glm::max(Max, other.Max);
    }
    bool Contains(Vector3 p) const {
        return p.x >= Min.x && p.x <= Max.x && p.y >= Min.y && p.y <= Max.y && p.z >= Min.z && p.z <= Max.z;
    }
    bool ContainsXY(Vector2 p) const { return p.x >= Min.x && p.x <= Max.x && p.y >= Min.y && p.y <= Max.y; }
    bool OverlapsXY(const Bounds& o) const {
        return Min.x <= o.Max.x && Max.x >= o.Min.x && Min.y <= o.Max.y && Max.y >= o.Min.y;
    }
};

struct Ray {
    Vector3 Origin{0}, Direction{0, 0, 1}; // the direction has length 1
};

// Clamped; the end is returned exactly at t >= 1.
Vector3 Lerp(Vector3 from, Vector3 to, float t);
float Lerp(float from, float to, float t);
Color Lerp(const Color& from, const Color& to, float t);
// Whether the squared distance is below 1e-10.
bool NearlyEqual(Vector3 a, Vector3 b);

// Degrees about x, y and z (turned about z first, then x, then y), and back; angles come back in 0..360.
Quaternion FromAngles(Vector3 degrees);
Vector3 ToAngles(const Quaternion& rotation);
Vector3 WrapAngles(Vector3 degrees); // the same angles in 0..360

} // namespace engine
