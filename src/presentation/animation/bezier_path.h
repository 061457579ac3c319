#pragma once
// A path through cubic curves, in its object's space:
//
//     { "type": "BezierPath", "m_CurveDefinition": "SEGMENT", "m_Points": [[0, 0], [40, 90], [160, 90], [200, 0]] }
//
// Three control points are added for each further segment: two handles and the next anchor. PreCalculatePoints makes a
// line of path points from them, evenly spaced except with LEGACY. The path uses this line to find the point at a given
// ratio, or the ratio nearest to a point such as a finger. After changing control points, call it again.
#include "engine/host/input.h"
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <functional>

namespace Plumo {

enum class eSpace { WORLD, SELF };

class BezierPath : public engine::Component {
public:
    using Points = std::vector<engine::Vector3>;
    enum class eCurveType { SMOOTH, BROKEN }; // for path editors
    enum class eCurveDefinition {
        LEGACY,  // m_SegmentCount parts per segment, of unequal length
        SEGMENT, // m_SegmentCount equal parts of the whole path
        DISTANCE // a point every m_PointDistance units
    };
    static constexpr size_t MIN_POINT_COUNT = 4, BEZIER_INCREMENT = 3;
    static constexpr float RATIO_INCREMENT = 0.01f;

    static void Describe(engine::Type<BezierPath>& type);

    engine::Callback<> m_OnBezierUpdated; // for path editors
    void OnBezierFinishedUpdatedInEditor() const {
        if (m_OnBezierUpdated.IsAlive()) m_OnBezierUpdated();
    }

    eCurveType m_CurveType = eCurveType::SMOOTH;
    eCurveDefinition m_CurveDefinition = eCurveDefinition::LEGACY;
    int m_SegmentCount = 50;
    float m_PointDistance = 1; // SEGMENT writes it
    float m_ExtendOffset = 1;  // from an added anchor to its handles

    Points& ControlPoints() { return m_Points; }
    const Points& PathPoints() const { return m_PathPoints; }
    Points PathWorldPoints() const;
    float Length() const { return m_Length; }
    bool IsPreCalculated() const { return !m_PathPoints.empty(); }

    virtual void PreCalculatePoints();
    // Ratios are 0..1 of the length.
    virtual engine::Vector3 GetPointOnPath(float ratio, eSpace space = eSpace::WORLD) const;
    virtual float GetNearestPoint(engine::Vector3 point, float ratioIncrement = RATIO_INCREMENT,
                                  eSpace space = eSpace::WORLD) const;
    virtual float GetPointDistance(float ratio, float ratioIncrement = RATIO_INCREMENT) const; // in the world
    virtual void UpdateLength();
    virtual void OnPathUpdated() { UpdateLength(); }

    // --- Editing
    void Add(engine::Vector3 point); // adds an anchor at the nearest place of the path, and keeps its shape
    void Extend();                   // adds a segment
    void Extend(float distance);     // adds an anchor at that ratio of the path to the last segment
    void Reduce();                   // removes the last segment
    // Makes a single segment from two or three nodes: start, apex (optional), end.
    void GenerateFourPointBezier(const Points& nodes, float apexHeight = 0, eSpace space = eSpace::SELF);

    struct Segment {
        engine::Vector3 P0, P1, P2, P3;
    };
    static std::pair<Segment, Segment> SplitBezier(const Segment& segment, float t);

    void OnCreate() override;

protected:
    virtual void CreateDefaultControlPoints();
    virtual Points GeneratePointsForPerDistance(const Points& controlPoints) const; // close together
    float GetSegmentLength(size_t startIndex, size_t endIndex) const;

private:
    // Called with each path point between the ends, the index of its segment's first control point, and its ratio in the
    // segment.
    using Visit = std::function<void(engine::Vector3 point, size_t pointIndex, float ratioInSegment)>;
    void Sample(const Visit& visit);
    void LegacyForPointPerSegment(const Visit& visit) const;
    void ForPointPerDistance(const Visit& visit) const;
    engine::Vector3 PointAt(size_t segment, float t) const;
    size_t SegmentCount() const { return m_Points.empty() ? 0 : (m_Points.size() - 1) / BEZIER_INCREMENT; }

    Points m_Points, m_PathPoints;
    float m_Length = 0;
    int m_Precision = 100; // samples per segment
};
ENUM_NAMES(BezierPath::eCurveType, SMOOTH, BROKEN)
ENUM_NAMES(BezierPath::eCurveDefinition, LEGACY, SEGMENT, DISTANCE)

// An operation of a path editor, active while its key is held: it runs once when the key is pressed, and for each position
// that is pointed at. It ends when it returns NaN.
class BezierHelperFunction {
public:
    using EventFunction = std::function<engine::Vector3()>;
    using PositionFunction = std::function<engine::Vector3(engine::Vector3)>;
    BezierHelperFunction(engine::eKey shortcutKeyCode, std::string functionName,
                         EventFunction eventFunction = nullptr, PositionFunction positionFunction = nullptr);

    const std::string& FunctionName() const { return m_FunctionName; }
    engine::eKey ShortcutKeyCode() const { return m_ShortcutKeyCode; }
    bool IsBeingUsed() const { return m_IsBeingUsed; }
    engine::Vector3 OutputPosition() const { return m_OutputPosition; }

    void ProcessHelperFunction(engine::eKey heldKey);
    void ProcessHelperFunction(engine::Vector3 position);
    void CheckFunctionRelease(engine::eKey heldKey) { m_IsBeingUsed &= heldKey == m_ShortcutKeyCode; }

private:
    bool IsOutputValid() const;

    engine::eKey m_ShortcutKeyCode;
    bool m_IsBeingUsed = false;
    engine::Vector3 m_OutputPosition{0};
    EventFunction m_EventFunction;
    PositionFunction m_PositionFunction;
    std::string m_FunctionName;
};

// A named list of points for a movement.
class TweenPath : public engine::Component {
public:
    static void Describe(engine::Type<TweenPath>& type);
    std::vector<engine::Vector3> GetWorldSpaceNodes() const;

    std::vector<engine::Vector3> m_PathPoints;
    bool m_IsLocal = false;
    std::string m_PathName;
};

} // namespace Plumo
