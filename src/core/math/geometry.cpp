/*
 * Works on points, lines and triangles in the plane without keeping any state between calls. A
 * line gets its slope form once, on construction, and the line queries then branch on whether it
 * is vertical, with NaN standing for an answer that doesn't exist. Triangulation builds on the
 * triangle test: it walks a counter-clockwise ring of indices, cuts off corners that hold no other
 * point, and turns the result clockwise at the end.
 */
#include "core/math/geometry.h"

#include "engine/objects/random.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace PlumoStudios::Math {

static constexpr float NOT_A_NUMBER = std::numeric_limits<float>::quiet_NaN();
static constexpr float INFINITE = std::numeric_limits<float>::infinity();

static float Cross(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }

Vector2 Plane::ToVector2(Vector3 vertice, PlaneType planeType) {
    switch (planeType) {
    case PlaneType::XY: return {vertice.x, vertice.y};
    case PlaneType::YZ: return {vertice.y, vertice.z};
    case PlaneType::XZ: return {vertice.x, vertice.z};
    }
    return Vector2(0);
}

// --- Lines

Line::Line(Vector2 p1, Vector2 p2)
    : P1(p1)
    , P2(p2)
    , M(NOT_A_NUMBER)
    , B(NOT_A_NUMBER)
    , Constant(NOT_A_NUMBER) {
    // Equal x values would divide by zero below, so such a line keeps only its x, and M and B stay
    // NaN.
    if (p2.x - p1.x == 0) {
        Constant = p1.x;
    } else {
        M = (p2.y - p1.y) / (p2.x - p1.x);
        B = p1.y - p1.x * M;
    }
}

// Constant is checked too, because a line built from NaN points has all three members NaN and
// isn't vertical.
bool Line::IsVertical() const { return std::isnan(M) && std::isnan(B) && !std::isnan(Constant); }

float Line::GetY(float X) const {
    // On the line itself every y fits, which infinity stands for; beside it there is none.
    if (IsVertical()) return X == Constant ? INFINITE : NOT_A_NUMBER;
    return M * X + B;
}

float Line::GetX(float Y) const { return IsVertical() ? Constant : (Y - B) / M; }

bool Line::IsWithinSegment(Vector2 start, Vector2 end, Vector2 P) {
    // Sorting the corners first makes the order of start and end irrelevant.
    const Vector2 low = glm::min(start, end), high = glm::max(start, end);
    return P.x >= low.x && P.x <= high.x && P.y >= low.y && P.y <= high.y;
}

Vector2 Line::GetNormalIntersectOnLine(Vector2 A, Vector2 B, Vector2 P) {
    // n is the slope of the perpendicular through P. For A (0, 0), B (2, 2) and P (2, 0), m is 1
    // and n is -1, so x is 2 / 2 = 1 and the result is (1, 1).
    const float m = (B.y - A.y) / (B.x - A.x), n = -1 / m;
    const float x = (m * A.x - A.y - (n * P.x - P.y)) / (m - n);
    return {x, n * x - (n * P.x - P.y)};
}

Vector2 Line::GetIntersection(const Line& line1, const Line& line2) {
    if (line1.IsVertical() && line2.IsVertical()) return Vector2(NOT_A_NUMBER);
    if (line1.IsVertical()) return {line1.Constant, line2.GetY(line1.Constant)};
    if (line2.IsVertical()) return {line2.Constant, line1.GetY(line2.Constant)};
    // Equal slopes give NaN even when both are the same line, and this keeps the division below
    // from having a zero divisor.
    if (line1.M == line2.M) return Vector2(NOT_A_NUMBER);
    const float x = (line2.B - line1.B) / (line1.M - line2.M);
    return {x, line2.B + line2.M * x};
}

float Line::Dot(const Line& line1, const Line& line2) {
    const auto direction = [](const Line& line) {
        const Vector2 delta = line.P2 - line.P1;
        // Two equal points have no direction; the zero vector makes the cosine 0 instead of NaN.
        return glm::length(delta) > 0 ? glm::normalize(delta) : Vector2(0);
    };
    return glm::dot(direction(line1), direction(line2));
}

// --- Triangles

bool Triangle::IsInside(Vector2 A, Vector2 B, Vector2 C, Vector2 P) {
    return Cross(C - B, P - B) >= 0 && Cross(B - A, P - A) >= 0 && Cross(A - C, P - C) >= 0;
}

Vector2 Triangle::GetRandomPoint(Vector2 A, Vector2 B, Vector2 C) {
    float r1 = engine::Random::Float(0, 1), r2 = engine::Random::Float(0, 1);
    // The two factors span a parallelogram, and its far half is folded back into the triangle: 0.9
    // and 0.6 become 0.1 and 0.4.
    if (r1 + r2 >= 1) {
        r1 = 1 - r1;
        r2 = 1 - r2;
    }
    return A + r1 * (B - A) + r2 * (C - A);
}

// Ear clipping: cuts off one convex corner after another that has no other point in it. Every outline whose sides
// don't cross has two such ears, so a whole round without one means that its sides cross.
std::vector<uint32_t> Triangulate(const std::vector<Vector2>& vertices) {
    if (vertices.size() < 3) return {};
    std::vector<uint32_t> ring(vertices.size()), triangles; // the ring runs counter-clockwise
    std::iota(ring.begin(), ring.end(), 0);
    float area = 0;
    for (size_t i = 0; i < vertices.size(); ++i)
        area += Cross(vertices[i ? i - 1 : vertices.size() - 1], vertices[i]);
    // The sum is twice the signed area, positive for a counter-clockwise outline. The ear test
    // relies on that direction.
    if (!(area > 0)) std::ranges::reverse(ring);

    const auto isEar = [&](size_t u, size_t v, size_t w) {
        const Vector2 a = vertices[ring[u]], b = vertices[ring[v]], c = vertices[ring[w]];
        // Rejects corners that bend inwards and those whose three points lie on one line.
        if (Cross(b - a, c - a) < std::numeric_limits<float>::denorm_min()) return false;
        for (size_t p = 0; p < ring.size(); ++p)
            if (p != u && p != v && p != w && Triangle::IsInside(a, b, c, vertices[ring[p]])) return false;
        return true;
    };
    size_t v = ring.size() - 1;
    // Two rounds over the remaining corners without a cut end the search with an empty result.
    for (size_t attempts = 2 * ring.size(); ring.size() > 2; --attempts) {
        if (attempts == 0) return {};
        const size_t u = v >= ring.size() ? 0 : v;
        v = u + 1 >= ring.size() ? 0 : u + 1;
        const size_t w = v + 1 >= ring.size() ? 0 : v + 1;
        if (!isEar(u, v, w)) continue;
        triangles.insert(triangles.end(), {ring[u], ring[v], ring[w]});
        ring.erase(ring.begin() + ptrdiff_t(v));
        attempts = 2 * ring.size() + 1; // this round counts as well
    }
    // Reversing the whole list also reverses each triangle. The square (0, 0), (1, 0), (1, 1), (0,
    // 1) is cut into 3 0 1 and 1 2 3, which become 3 2 1 and 1 0 3.
    std::ranges::reverse(triangles);
    return triangles;
}

} // namespace PlumoStudios::Math
