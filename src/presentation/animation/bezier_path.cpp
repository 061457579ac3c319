/*
 * Turns cubic control points into a line of path points and answers questions about places on that
 * line instead of on the curves. Sample picks the way of spacing and hands each inner point to a
 * visitor: PreCalculatePoints collects them, and Add looks for the nearest one. GetPointOnPath
 * walks the line, and the search for the nearest ratio and the distance measurement are built on
 * it. Edits refresh m_Length but not the path points, so the two agree again only after
 * PreCalculatePoints. The helper functions of path editors and TweenPath are independent of this.
 */
#include "presentation/animation/bezier_path.h"

#include "core/math/geometry.h"
#include "core/math/vectors.h"
#include "engine/objects/log.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(BezierPath)
REGISTER_TYPE(TweenPath)

void BezierPath::Describe(Type<BezierPath>& type) {
    // The strings are the keys in the path's data, so they must stay when a member is renamed.
    // Path points and length are missing because they are derived.
    type.Inherits<Component>();
    type.Field("m_CurveType", &BezierPath::m_CurveType);
    type.Field("m_CurveDefinition", &BezierPath::m_CurveDefinition);
    type.Field("m_SegmentCount", &BezierPath::m_SegmentCount);
    type.Field("m_PointDistance", &BezierPath::m_PointDistance);
    type.Field("m_ExtendOffset", &BezierPath::m_ExtendOffset);
    type.Field("m_Points", &BezierPath::m_Points);
    type.Field("m_Precision", &BezierPath::m_Precision);
}

void BezierPath::OnCreate() {
    // The precision is a divisor and the number of steps per segment, so zero would break the
    // sampling and a huge value would make it slow.
    m_Precision = std::clamp(m_Precision, 100, 1000);
    if (m_Points.empty()) CreateDefaultControlPoints();
    UpdateLength();
    PreCalculatePoints();
}

void BezierPath::CreateDefaultControlPoints() {
    // An arch of width 1. Its top is at 0.75, not 1: at t = 0.5 each of the two handles has a
    // weight of 0.375.
    m_Points = {{0, 0, 0}, {0.25f, 1, 0}, {0.75f, 1, 0}, {1, 0, 0}};
    UpdateLength();
}

// --- From control points to path points

Vector3 BezierPath::PointAt(size_t segment, float t) const {
    // Neighbouring segments share an anchor: segment 0 uses points 0 to 3, segment 1 points 3 to
    // 6.
    const Vector3* p = &m_Points[segment * BEZIER_INCREMENT];
    return PlumoStudios::Math::Bezier::Cubic(t, p[0], p[1], p[2], p[3]);
}

float BezierPath::GetSegmentLength(size_t startIndex, size_t endIndex) const {
    double length = 0; // hundreds of small steps
    // Both indices count control points, and the start must be an anchor. With 7 points, 0 to 6
    // covers the segments at 0 and 3; leftover points that don't fill a segment are ignored.
    for (size_t first = startIndex; first + BEZIER_INCREMENT <= endIndex; first += BEZIER_INCREMENT) {
        Vector3 last = m_Points[first];
        for (int i = 1; i <= m_Precision; ++i) {
            const Vector3 next = PointAt(first / BEZIER_INCREMENT, float(i) / float(m_Precision));
            length += double(glm::distance(last, next));
            last = next;
        }
    }
    return float(length);
}

void BezierPath::UpdateLength() {
    // Without this test, size() - 1 would wrap around to a huge index.
    m_Length = m_Points.empty() ? 0 : GetSegmentLength(0, m_Points.size() - 1);
}

void BezierPath::PreCalculatePoints() {
    m_PathPoints.clear();
    if (m_Points.empty()) return;
    // Sample visits just the points between the ends, so both ends are added here.
    m_PathPoints.push_back(m_Points.front());
    Sample([this](Vector3 point, size_t, float) { m_PathPoints.push_back(point); });
    m_PathPoints.push_back(m_Points.back());
}

void BezierPath::Sample(const Visit& visit) {
    if (m_CurveDefinition == eCurveDefinition::LEGACY) return LegacyForPointPerSegment(visit);
    // The length is measured anew, as m_Length may be older than the control points. A path of 200
    // units in 50 parts gets a distance of 4. Callers must have ruled out an empty path.
    if (m_CurveDefinition == eCurveDefinition::SEGMENT)
        m_PointDistance = GetSegmentLength(0, m_Points.size() - 1) / float(std::max(m_SegmentCount, 1));
    ForPointPerDistance(visit);
}

void BezierPath::LegacyForPointPerSegment(const Visit& visit) const {
    for (size_t segment = 0; segment < SegmentCount(); ++segment)
        for (int i = 1; i < m_SegmentCount; ++i) {
            // Equal steps of t are not equal steps of length, since a curve runs faster where its
            // control points are further apart.
            const float t = float(i) / float(m_SegmentCount);
            visit(PointAt(segment, t), segment * BEZIER_INCREMENT, t);
        }
}

BezierPath::Points BezierPath::GeneratePointsForPerDistance(const Points& controlPoints) const {
    Points points;
    // Segment s starts at index s * m_Precision, and its last anchor is left to the next segment,
    // so no point is doubled. ForPointPerDistance computes segment and ratio from the index, so an
    // override has to keep this layout.
    for (size_t segment = 0; segment < SegmentCount(); ++segment)
        for (int i = 0; i < m_Precision; ++i)
            points.push_back(PointAt(segment, float(i) / float(m_Precision)));
    points.push_back(controlPoints.back());
    return points;
}

void BezierPath::ForPointPerDistance(const Visit& visit) const {
    // With a distance of zero the inner loop below would never advance. NaN is turned away as
    // well.
    if (!(m_PointDistance > 0)) return;
    const Points line = GeneratePointsForPerDistance(m_Points);
    const auto precision = size_t(m_Precision);
    Vector3 from = line.front();
    // Carries the way over from piece to piece. With a distance of 5 and straight pieces of 3, the
    // first piece leaves 3, so the point lies 2 into the second; the remaining 1 and the third
    // piece make 4, and the next point lies 1 into the fourth, at 10.
    float carried = 0; // since the last path point
    for (size_t k = 0; k + 1 < line.size(); ++k) {
        const Vector3 next = line[k + 1];
        const float piece = glm::distance(line[k], next);
        // A loop, because one piece can hold several path points when the distance is short.
        for (float remaining = glm::distance(from, next); m_PointDistance - carried <= remaining;
             remaining = glm::distance(from, next)) {
            const float need = m_PointDistance - carried;
            // Rounding can place the last step just before the end, which the caller adds itself.
            // A thousandth of the distance is the tolerance.
            if (k + 2 == line.size() && remaining - need < m_PointDistance * 1e-3f)
                return; // this point would coincide with the end
            from += (next - from) / remaining * need;
            carried = 0;
            // Measured from the start of the piece, not from the last path point. With a precision
            // of 100, k = 250 and half a piece give control point 6 and the ratio 0.505.
            const float along = piece > 0 ? std::min(1.0f, glm::distance(from, line[k]) / piece) : 0;
            visit(from, k / precision * BEZIER_INCREMENT, (float(k % precision) + along) / float(precision));
        }
        carried += glm::distance(from, next);
        from = next;
    }
}

// --- Points on the path

BezierPath::Points BezierPath::PathWorldPoints() const {
    Points points = m_PathPoints;
    for (Vector3& point : points) point = Owner().ToWorld(point);
    return points;
}

Vector3 BezierPath::GetPointOnPath(float ratio, eSpace space) const {
    if (!IsPreCalculated()) throw InvalidOperation("the path was not calculated yet");
    // Ratios outside 0..1 end up at the nearer end, which GetNearestPoint relies on.
    Vector3 point = ratio >= 1 ? m_PathPoints.back() : m_PathPoints.front();
    if (ratio > 0 && ratio < 1) {
        float remaining = m_Length * ratio;
        // The chords can add up to less than m_Length, which is measured in finer steps. For a
        // ratio just below 1 the walk may then run out, and the end is the answer.
        point = m_PathPoints.back();
        for (size_t k = 1; k < m_PathPoints.size(); ++k) {
            const float chord = glm::distance(m_PathPoints[k - 1], m_PathPoints[k]);
            if (chord >= remaining) {
                // With a length of 200 and chords of 4, the ratio 0.25 asks for 50: twelve chords
                // use up 48, and the point is halfway along the thirteenth.
                point = chord > 0 ? glm::mix(m_PathPoints[k - 1], m_PathPoints[k], remaining / chord)
                                  : m_PathPoints[k];
                break;
            }
            remaining -= chord;
        }
    }
    return space == eSpace::WORLD ? Owner().ToWorld(point) : point;
}

float BezierPath::GetNearestPoint(Vector3 point, float ratioIncrement, eSpace space) const {
    float nearest = 0, shortest = std::numeric_limits<float>::max();
    if (!(ratioIncrement > 0)) return 0;
    // Goes one step beyond 1 so that the end is tested even if the steps miss it: 0.3 gives 0,
    // 0.3, 0.6, 0.9 and 1.2, and the last is cut to 1 on return. The result is as coarse as the
    // increment, and of equally near places the first wins.
    for (float ratio = 0; ratio < 1 + ratioIncrement; ratio += ratioIncrement) {
        const Vector3 delta = GetPointOnPath(ratio, space) - point;
        if (glm::dot(delta, delta) >= shortest) continue;
        shortest = glm::dot(delta, delta);
        nearest = ratio;
    }
    return std::min(nearest, 1.0f);
}

float BezierPath::GetPointDistance(float ratio, float ratioIncrement) const {
    float distance = 0;
    // Counts whole steps: a ratio of 0.25 with steps of 0.1 is measured up to 0.2. Unlike Length,
    // this includes the object's scale.
    for (float r = ratioIncrement; ratioIncrement > 0 && r <= ratio; r += ratioIncrement)
        distance += glm::distance(GetPointOnPath(r - ratioIncrement), GetPointOnPath(r));
    return distance;
}

// --- Editing

std::pair<BezierPath::Segment, BezierPath::Segment> BezierPath::SplitBezier(const Segment& segment, float t) {
    // Repeated interpolation: the last result is the curve's point at t, and the intermediate ones
    // are the handles of two curves that together trace the old one. The values 0, 4, 8, 12 at t =
    // 0.5 give 0, 2, 4, 6 and 6, 8, 10, 12.
    const Vector3 a = glm::mix(segment.P0, segment.P1, t), b = glm::mix(segment.P1, segment.P2, t),
                  c = glm::mix(segment.P2, segment.P3, t);
    const Vector3 ab = glm::mix(a, b, t), bc = glm::mix(b, c, t), middle = glm::mix(ab, bc, t);
    return {{segment.P0, a, ab, middle}, {middle, bc, c, segment.P3}};
}

void BezierPath::Add(Vector3 point) {
    if (m_Points.size() < MIN_POINT_COUNT) return;
    float shortest = std::numeric_limits<float>::max(), t = 0;
    // Stands for no sample found, and fails the range check below.
    size_t first = m_Points.size();
    Sample([&](Vector3 sample, size_t pointIndex, float ratioInSegment) {
        if (glm::distance(sample, point) >= shortest) return;
        shortest = glm::distance(sample, point);
        first = pointIndex;
        t = ratioInSegment;
    });
    if (first + BEZIER_INCREMENT >= m_Points.size()) return;
    const auto segment = m_Points.begin() + ptrdiff_t(first);
    const auto [before, after] = SplitBezier({segment[0], segment[1], segment[2], segment[3]}, t);
    // The old handles are replaced before the insertion, which may invalidate the iterator. Four
    // points become seven: start, two handles, the new anchor, two handles, end.
    segment[1] = before.P1;
    segment[2] = after.P2;
    m_Points.insert(segment + 2, {before.P2, before.P3, after.P1});
    OnPathUpdated();
}

void BezierPath::Extend() {
    if (m_Points.size() < MIN_POINT_COUNT) return;
    const Vector3 last = m_Points.back(), delta = last - m_Points[m_Points.size() - 2];
    // A last handle that lies on the end gives no direction, and normalizing a zero vector would
    // give NaN.
    const Vector3 ahead = glm::length(delta) > 0 ? glm::normalize(delta) : Vector3(0),
                  offset(m_ExtendOffset, 0, 0);
    // A path that ends upwards at (0, 10), with an offset of 1, gets the handles (-1, 11) and (-1,
    // 12) and the new end (-2, 13).
    const Vector3 first = last + ahead - offset, second = first + ahead;
    m_Points.insert(m_Points.end(), {first, second, second + ahead - offset});
    OnPathUpdated();
}

void BezierPath::Extend(float distance) {
    if (m_Points.size() < MIN_POINT_COUNT) return;
    // Needs calculated path points, or GetPointOnPath throws.
    const Vector3 anchor = GetPointOnPath(distance, eSpace::SELF), offset(m_ExtendOffset, 0, 0);
    // Placed before the last handle and the end, so the last segment is divided wherever on the
    // path the anchor lies.
    m_Points.insert(m_Points.end() - 2, {anchor - offset, anchor, anchor + offset});
    OnPathUpdated();
}

void BezierPath::Reduce() {
    // At least seven points are needed, so that one whole segment is left.
    if (m_Points.size() < MIN_POINT_COUNT + BEZIER_INCREMENT) return;
    m_Points.resize(m_Points.size() - BEZIER_INCREMENT);
    OnPathUpdated();
}

void BezierPath::GenerateFourPointBezier(const Points& nodes, float apexHeight, eSpace space) {
    if (nodes.size() < 2)
        return Log::Error("There are not enough nodes in the list to generate a bezier curve (minimum of 2 "
                          "nodes required).");
    if (nodes.size() > 3)
        return Log::Warning(
            "The node list has a valid count for a bezier curve; no node generation is required.");
    const Vector3 start = nodes.front(), end = nodes.back();
    const Vector3 apex = nodes.size() == 3
                             ? nodes[1]
                             : Vector3((start.x + end.x) / 2, start.y + apexHeight, (start.z + end.z) / 2);
    const Vector3 origin = space == eSpace::WORLD ? Owner().Position() : Vector3(0);
    // Handles two thirds of the way to the apex make the cubic equal to a quadratic curve with the
    // apex as its control point. The curve therefore doesn't reach the apex: from (0, 0) to (6, 0)
    // with a height of 3 the handles are (2, 2) and (4, 2), and the top is at 1.5.
    m_Points = {start, start + (apex - start) * (2 / 3.0f), end + (apex - end) * (2 / 3.0f), end};
    for (Vector3& point : m_Points) point -= origin;
    UpdateLength();
}

// --- BezierHelperFunction

BezierHelperFunction::BezierHelperFunction(eKey shortcutKeyCode, std::string functionName,
                                           EventFunction eventFunction, PositionFunction positionFunction)
    : m_ShortcutKeyCode(shortcutKeyCode)
    , m_EventFunction(std::move(eventFunction))
    , m_PositionFunction(std::move(positionFunction))
    , m_FunctionName(std::move(functionName)) {}

bool BezierHelperFunction::IsOutputValid() const { return !IsNaN(m_OutputPosition); }

void BezierHelperFunction::ProcessHelperFunction(eKey heldKey) {
    // Another key changes nothing here; ending the operation on release is up to
    // CheckFunctionRelease.
    if (heldKey != m_ShortcutKeyCode) return;
    if (m_EventFunction) m_OutputPosition = m_EventFunction();
    // Without an event function the key alone activates the operation; with one, a NaN result
    // keeps it from starting.
    m_IsBeingUsed = !m_EventFunction || IsOutputValid();
}

void BezierHelperFunction::ProcessHelperFunction(Vector3 position) {
    if (!m_IsBeingUsed) return;
    if (m_PositionFunction)
        m_OutputPosition = m_PositionFunction(position);
    else
        m_IsBeingUsed = IsOutputValid();
}

// --- TweenPath

void TweenPath::Describe(Type<TweenPath>& type) {
    type.Inherits<Component>();
    type.Field("m_PathPoints", &TweenPath::m_PathPoints);
    type.Field("m_IsLocal", &TweenPath::m_IsLocal);
    type.Field("m_PathName", &TweenPath::m_PathName);
}

std::vector<Vector3> TweenPath::GetWorldSpaceNodes() const {
    std::vector<Vector3> nodes = m_PathPoints;
    // Points that aren't local are taken to be in world space already. Local ones follow the
    // object, so the result holds for its position at the time of the call.
    for (Vector3& node : nodes)
        if (m_IsLocal) node = Owner().ToWorld(node);
    return nodes;
}

} // namespace Plumo
