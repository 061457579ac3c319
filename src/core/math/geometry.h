#pragma once
// Points on curves, lines and triangles in the plane. A result that doesn't exist is NaN.
#include "engine/objects/names.h"
#include "engine/objects/vectors.h"

#include <vector>

namespace PlumoStudios::Math {

using engine::Vector2;
using engine::Vector3;

// t isn't clamped.
namespace Bezier {
template <class Vector> Vector Cubic(float t, Vector p0, Vector p1, Vector p2, Vector p3) {
    const float u = 1 - t;
    return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
}
template <class Vector> Vector Quadratic(float t, Vector p0, Vector p1, Vector p2) {
    const float u = 1 - t;
    return u * u * p0 + 2 * u * t * p1 + t * t * p2;
}
} // namespace Bezier

enum class PlaneType { XY, YZ, XZ };
ENUM_NAMES(PlaneType, XY, YZ, XZ)

namespace Plane {
Vector2 ToVector2(Vector3 vertice, PlaneType planeType);
}

// y = M x + B, or x = Constant for a vertical one. Members that don't apply are NaN.
struct Line {
    Line(Vector2 p1, Vector2 p2);

    bool IsVertical() const;
    float GetY(float X) const;
    float GetX(float Y) const;

    // Within the box that two points span.
    static bool IsWithinSegment(Vector2 start, Vector2 end, Vector2 P);
    static bool IsWithinSegment(const Line& line, Vector2 P) { return IsWithinSegment(line.P1, line.P2, P); }
    // The point on the line through A and B that is nearest to P.
    static Vector2 GetNormalIntersectOnLine(Vector2 A, Vector2 B, Vector2 P);
    static Vector2 GetIntersection(Vector2 A, Vector2 B, Vector2 C, Vector2 D) {
        return GetIntersection({A, B}, {C, D});
    }
    static Vector2 GetIntersection(const Line& line1, const Line& line2);
    static float Dot(const Line& line1, const Line& line2); // the cosine between them

    Vector2 P1, P2;
    float M, B, Constant;
};

namespace Triangle {
bool IsInside(Vector2 A, Vector2 B, Vector2 C, Vector2 P); // counter-clockwise; its edges belong to it
Vector2 GetRandomPoint(Vector2 A, Vector2 B, Vector2 C);   // uniformly distributed
} // namespace Triangle

// Cuts an outline into triangles, three indices each, clockwise. Empty when its sides cross, or with fewer than three points.
std::vector<uint32_t> Triangulate(const std::vector<Vector2>& vertices);

} // namespace PlumoStudios::Math
