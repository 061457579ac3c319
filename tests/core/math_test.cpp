// Lines, triangles, areas of any outline, and formulas given as text.
#include "core/math/math_evaluator.h"
#include "core/math/polygon.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace engine;
using namespace PlumoStudios::Math;

// Compares plane geometry and text formulas with results worked out by hand, mostly as tables of
// cases run in one loop. The polygon test is the exception: it loads a scene from temporary files,
// then moves vertices of that one polygon, so its later steps build on the state the earlier ones
// left.
TEST(Geometry, FindsLineIntersections) {
    struct Case {
        Line First, Second;
        Vector2 Expected; // NaN: none
    };
    // NaN equals nothing, not even itself, so the loop accepts an expected miss through isnan.
    const Vector2 nowhere(NAN);
    // The second and third cases swap the same two lines, since a vertical line has no slope
    // whichever side it is on; parallel lines meet nowhere.
    const Case CASES[] = {
        {{{0, 0}, {4, 4}}, {{0, 4}, {4, 0}}, {2, 2}},  {{{2, 0}, {2, 5}}, {{0, 1}, {4, 3}}, {2, 2}},
        {{{0, 1}, {4, 3}}, {{2, 0}, {2, 5}}, {2, 2}},  {{{0, 0}, {1, 1}}, {{0, 1}, {1, 2}}, nowhere},
        {{{0, 0}, {0, 1}}, {{1, 0}, {1, 1}}, nowhere},
    };
    for (const Case& c : CASES) {
        const Vector2 found = Line::GetIntersection(c.First, c.Second);
        EXPECT_TRUE(found == c.Expected || (std::isnan(found.x) && std::isnan(c.Expected.x)))
            << found.x << " " << found.y;
    }
    const Vector2 foot = Line::GetNormalIntersectOnLine({0, 0}, {4, 4}, {0, 4});
    EXPECT_NEAR(foot.x, 2, 1e-5);
    EXPECT_NEAR(foot.y, 2, 1e-5);
    EXPECT_TRUE(std::isinf(Line({2, 0}, {2, 5}).GetY(2)));
    EXPECT_EQ(Line({2, 0}, {2, 5}).GetX(3), 2);
    EXPECT_EQ(Line({0, 1}, {4, 3}).GetX(2), 2);
    // (4, 2) is off the line, which has y = 3 there, yet counts: only the ranges of the two ends
    // matter, here x 0 to 4 and y 1 to 3.
    EXPECT_TRUE(Line::IsWithinSegment({4, 3}, {0, 1}, {4, 2}));
    EXPECT_FALSE(Line::IsWithinSegment({4, 3}, {0, 1}, {2, 4}));
    EXPECT_NEAR(Line::Dot({{0, 0}, {3, 0}}, {{1, 1}, {1, 9}}), 0, 1e-6);
}

TEST(Geometry, OutlinesAreTriangulated) {
    // Three indices make one triangle, and they run clockwise whichever way the outline winds.
    // Crossing sides or fewer than three points give no triangles.
    const std::pair<std::vector<Vector2>, std::vector<uint32_t>> CASES[] = {
        {{{0, 0}, {0, 1}, {1, 1}, {1, 0}}, {0, 1, 2, 2, 3, 0}},
        {{{0, 0}, {1, 0}, {1, 1}, {0, 1}}, {3, 2, 1, 1, 0, 3}},
        {{{1, 0}, {-0.5f, 0.8660254f}, {-0.5f, -0.8660254f}}, {1, 0, 2}},
        {{{0, 0}, {1, 1}, {1, 0}, {0, 1}}, {}}, // its sides cross
        {{{0, 0}, {1, 1}}, {}},
    };
    for (const auto& [outline, expected] : CASES) EXPECT_EQ(Triangulate(outline), expected);
}

TEST(Geometry, APolygonContainsThePointsInsideItsOutline) {
    Runtime runtime;
    TemporaryContent files(
        {{"scenes/Area.json",
          R"({"objects": [{"name": "Area", "position": [100, 0], "components": [{"type": "Polygon",
        "m_Vertices": [[0, 0], [20, 0], [20, 20], [10, 5], [0, 20]], "m_Render": true, "m_UseColliderDepth": true}]}]})"}});
    Resources::SetFolders({files.Folder()});
    Scenes::Load("Area");
    auto& polygon = *Scenes::FindFirst<Polygon>();
    const auto& collider = *polygon.FindComponent<Collider>();
    // In local terms x = 102 is 2, where the notch starts at y = 20 - 1.5 * 2 = 17, so 15 is
    // inside; at its tip, x = 10, it starts at 5.
    for (const auto& [place, isInside] :
         {std::pair(Vector2(102, 15), true), {{110, 3}, true}, {{110, 15}, false}, {{90, 5}, false}}) {
        EXPECT_EQ(polygon.IsInside({place, 0}), isInside) << place.x << " " << place.y;
        EXPECT_EQ(collider.Contains(place), isInside) << place.x << " " << place.y;
    }
    for (int i = 0; i < 200; ++i) EXPECT_TRUE(polygon.IsInside({polygon.GetRandomPoint(), 0}));
    EXPECT_EQ(polygon.FindComponent<MeshRenderer>()->SharedMesh()->Triangles().size(), 9u);

    EXPECT_NEAR(polygon.Length(), 40 + 2 * std::hypot(10, 15), 1e-3); // its last side is open
    EXPECT_EQ(polygon.GetWorldSpaceVertices()[1], Vector3(120, 0, 0));
    auto& renderer = *polygon.FindComponent<MeshRenderer>();
    for (const bool isSeen : {false, true}) {
        polygon.SetRender(isSeen);
        EXPECT_EQ(renderer.IsEnabled(), isSeen);
    }

    polygon.SetVertice(3, {10, 50}); // removes the notch
    polygon.Refresh();
    EXPECT_TRUE(polygon.IsInside({110, 15, 0}));
    // The side from (0, 20) to (30, 30) now crosses the one from (20, 20) to (10, 50) at (18, 26),
    // and an invalid outline contains nothing.
    polygon.SetVertice(0, {30, 30});
    polygon.Refresh();
    EXPECT_FALSE(polygon.IsValid());
    EXPECT_FALSE(polygon.IsInside({110, 15, 0}));
}

TEST(Geometry, PointsAreProjectedOntoAPlane) {
    const Vector3 place(1, 2, 3);
    const std::pair<PlaneType, Vector2> CASES[] = {
        {PlaneType::XY, {1, 2}}, {PlaneType::YZ, {2, 3}}, {PlaneType::XZ, {1, 3}}};
    for (const auto& [plane, expected] : CASES) EXPECT_EQ(Plane::ToVector2(place, plane), expected);
    const auto circle = Polygon::GenerateUnitCircle(12);
    EXPECT_EQ(circle.size(), 12u);
    EXPECT_NEAR(circle[3].y, 1, 1e-6);
    // The modulo includes the side from the last point back to the first.
    for (size_t i = 0; i < 12; ++i)
        EXPECT_NEAR(glm::distance(circle[i], circle[(i + 1) % 12]), 2 * std::sin(M_PI / 12), 1e-6);
}

TEST(Formulas, AreEvaluated) {
    // Powers group from the left, (2^3)^2 = 64, and a sign binds tighter than a power, (-2)^2 = 4.
    // A comma is a decimal point, blanks vanish, and an unclosed bracket is accepted.
    const std::pair<const char*, float> CASES[] = {
        {"3+4*2", 11},  {"(1+2)*3", 9}, {"10/4", 2.5f}, {"2^3^2", 64}, {"-3+5", 2},
        {"2*-3", -6},   {"3 - -2", 5},  {"1,5*2", 3},   {"4/0", -1},   {"2 3", 23},
        {"2(3)", 3},    {"2x3", 3},     {"(2)-1", 1},   {"((2+1", 3},  {"7)", 7},
        {"7)1.2.3", 7}, {"8-3-2", 3},   {"2*3^2", 18},  {"-2^2", 4},
    };
    LogCapture log;
    for (const auto& [equation, expected] : CASES)
        EXPECT_FLOAT_EQ(MathEvaluator::EvaluateEquation(equation), expected) << equation;
    const std::string lines = log.Take();
    EXPECT_NE(lines.find("error: Divide by Zero!!! Common!"), std::string::npos);
    EXPECT_NE(lines.find("error: Equation invalid: 1.2.3 is not a float!"), std::string::npos);
    for (const char* equation : {"", "+", "(", "a", "3*-(2)"})
        EXPECT_THROW(MathEvaluator::EvaluateEquation(equation), InvalidOperation);
}
