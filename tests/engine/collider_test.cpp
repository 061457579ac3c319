/*
 * Checks which points, rays and spheres meet a collider, in what order the answers come, and when
 * two overlapping colliders are told of each other. Make builds an object with one component, and
 * Names turns the answers of a query into a line of text to compare. Overlaps go through a shared
 * string: OverlapRecorder appends to it, and the fixture's Overlaps empties it, runs frames and
 * returns what has come in. A static handler lets a test act in the middle of such a report, so
 * the fixture has to clear it at the end.
 */
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"

#include <gtest/gtest.h>

#include <functional>

using namespace engine;

namespace {

// The position is relative to the parent. The component is returned rather than the object, which
// can be reached through Owner().
template <class T> T& Make(const char* name, Vector3 position = Vector3(0), SceneObject* parent = nullptr) {
    SceneObject& object = SceneObject::Create(name, parent);
    object.SetLocalPosition(position);
    return object.AddComponent<T>();
}

std::string Names(const auto& hits) {
    std::string names;
    for (const auto& hit : hits) {
        if (!names.empty()) names += " ";
        // Ray and sphere casts give hits with a Target and a Distance, point queries plain
        // pointers without a distance. The distance is cut to a whole number, so 136.26 reads
        // "thick@136".
        if constexpr (requires { hit.Target; })
            names += hit.Target->Name() + "@" + std::to_string(int(hit.Distance));
        else
            names += hit->Name();
    }
    return names;
}

std::string s_Overlaps;

class OverlapRecorder : public Component {
public:
    static void Describe(Type<OverlapRecorder>& type) { type.Inherits<Component>(); }
    void OnOverlap(Collider& other) override {
        s_Overlaps += Name() + "<" + other.Name() + " ";
        // The handler may destroy this very component, so it runs last: nothing of the object is
        // touched after it, and both names are already recorded.
        if (s_Handler) s_Handler(*this, other);
    }
    static std::function<void(OverlapRecorder&, Collider&)> s_Handler;
};
std::function<void(OverlapRecorder&, Collider&)> OverlapRecorder::s_Handler;
REGISTER_TYPE(OverlapRecorder)

class ColliderTest : public testing::Test {
protected:
    // The handler is static and refers to local variables of the test that set it, so it must not
    // outlive that test. This body runs before m_Runtime is destroyed, so nothing that happens
    // then can reach it either.
    ~ColliderTest() override { OverlapRecorder::s_Handler = nullptr; }
    std::string Overlaps(int frames = 1) {
        s_Overlaps.clear();
        m_Runtime.Frames(frames);
        return s_Overlaps;
    }
    Runtime m_Runtime;
};

} // namespace

TEST_F(ColliderTest, ShapesFollowTheirObjects) {
    SceneObject& parent = SceneObject::Create("parent");
    parent.SetLocalScale({2, 2, 1});
    parent.SetLocalPosition({100, 0, 0});
    auto& box = Make<BoxCollider>("box", {0, 10, 5}, &parent);
    auto& ball = Make<SphereCollider>("ball", {0, 10, 5}, &parent);
    auto& pill = Make<CapsuleCollider>("pill", {0, 10, 5}, &parent);
    auto& star = Make<PolygonCollider2D>("star", {0, 10, 5}, &parent);
    box.SetBox({1, 0, 0}, {4, 2, 6});
    ball.SetRadius(3);
    pill.SetRadius(1);
    pill.SetHeight(8);
    star.SetPoints({{0, 0}, {6, 0}, {6, 6}, {3, 1}, {0, 6}}); // a notch from above

    // The parent doubles x and y and moves by 100, so each object sits at (100, 20). The box, with
    // its centre at 1 and a size of 4 by 2, covers x 98 to 106 and y 18 to 22; turned by 90
    // degrees its centre goes to (100, 22). The pill's height of 8 includes the round ends: it
    // reaches from y 12 to 28, and (101.9, 27.9) is outside at the rounded corner. The star's
    // notch comes down to (106, 22), so (106, 26) is outside.
    const struct {
        Collider& Asked;
        float Angle;
        std::vector<Vector2> In, Out;
    } cases[] = {
        {box, 0, {{102, 20}, {105.9f, 21.9f}, {98.1f, 18.1f}}, {{106.1f, 20}, {102, 22.1f}}},
        {box, 90, {{100, 22}, {101.9f, 25.9f}}, {{103, 20}, {100, 26.1f}}},
        {ball, 0, {{100, 20}, {104, 24}, {94.1f, 20}}, {{105, 25}}},
        {pill, 0, {{100, 27.9f}, {101.9f, 20}}, {{102.1f, 20}, {101.9f, 27.9f}}},
        {pill, 90, {{107.9f, 20}}, {{100, 22.1f}}},
        {star, 0, {{101, 21}, {100.2f, 30}, {111.8f, 30}}, {{106, 26}, {99, 21}}},
    };
    for (const auto& [asked, angle, in, out] : cases) {
        asked.Owner().SetLocalAngles({0, 0, angle});
        for (const Vector2 point : in)
            EXPECT_TRUE(asked.Contains(point)) << asked.Name() << angle << ": " << point.x << ", " << point.y;
        for (const Vector2 point : out)
            EXPECT_FALSE(asked.Contains(point))
                << asked.Name() << angle << ": " << point.x << ", " << point.y;
    }
    box.Owner().SetLocalAngles(Vector3(0));
    parent.SetActive(false);
    EXPECT_FALSE(box.Contains({102, 20}));
    // The parent moves while it is inactive, so the bounds have to come from the present
    // transform: x is 200 + 2 - 4 = 198 at the least. Depth is not scaled, hence z from 2 to 8.
    parent.SetLocalPosition({200, 0, 0});
    EXPECT_EQ(box.WorldBounds().Min, Vector3(198, 18, 2)) << "right for inactive ones too";
    EXPECT_EQ(box.WorldBounds().Max, Vector3(206, 22, 8));
}

// At equal distance the collider made later comes first, as "over near" does before "near". Rays
// and spheres find none of the 2D boxes although these lie in their way, and point queries find
// nothing else, the one with the smaller z first.
TEST_F(ColliderTest, QueriesAnswerNearestFirst) {
    Make<BoxCollider>("far", {0, 0, 50}).SetSize({10, 10, 0});
    Make<BoxCollider>("near", {0, 0, 20}).SetSize({10, 10, 0});
    Make<BoxCollider>("over near", {0, 0, 20}).SetSize({10, 10, 0});
    Make<SphereCollider>("thick", {0, 0, 40}).SetRadius(4);
    Make<BoxCollider>("aside", {20, 0, 20}).SetSize({10, 10, 0});
    Make<BoxCollider>("behind", {0, 0, -200}).SetSize({10, 10, 0});
    Make<BoxCollider>("ignored").Owner().SetLayer(Layers::IGNORED);
    auto& gui = Make<BoxCollider>("gui", {0, 0, 30});
    gui.SetSize({10, 10, 0});
    gui.Owner().SetLayer(Layers::GUI);
    Make<BoxCollider>("hidden").Owner().SetActive(false);
    Make<BoxCollider>("off").SetEnabled(false);
    Make<BoxCollider2D>("flat far", {0, 0, 9}).SetBox({0, 0}, {10, 10});
    Make<BoxCollider2D>("flat near", {0, 0, -9}).SetBox({0, 0}, {10, 10});

    const Ray ray{{1, 1, -100}, {0, 0, 1}};
    EXPECT_EQ(Names(Colliders::RayCast(ray)), "over near@120 near@120 gui@130 thick@136 far@150");
    EXPECT_EQ(Names(Colliders::RayCast(ray, {Layers::GUI})), "gui@130");
    // The ray is at x = 0 when it reaches z = 20, after 20 * sqrt(5) / 2 = 22.4. At z = 50 it is
    // at x = 15, past the edge of "far" at 5.
    EXPECT_EQ(Names(Colliders::RayCast({{-10, 0, 0}, glm::normalize(Vector3(1, 0, 2))})),
              "over near@22 near@22")
        << "a slanted ray";
    // This ray starts in the middle of the ignored, the hidden and the disabled box, and none of
    // them answers.
    EXPECT_EQ(Names(Colliders::RayCast({{0, 0, 0}, {1, 0, 0}})), "");
    EXPECT_EQ(Names(Colliders::FindAtPoint({4, 4})), "flat near flat far");
    EXPECT_EQ(Names(Colliders::FindAtPoint({6, 0})), "");
    // The numbers are the depth of a shape's front less the sphere's radius: 120 - 6 = 114, and
    // 140 - 4 - 6 = 130 for "thick". The layer leaves out "gui".
    EXPECT_EQ(Names(Colliders::SphereCast({10, 0, -100}, 6, {Layers::DEFAULT})),
              "aside@114 over near@114 near@114 thick@130 far@144");
}

TEST_F(ColliderTest, ABoxWithoutSizeCoversWhatIsDrawn) {
    auto& box = Make<BoxCollider>("box");
    EXPECT_EQ(box.Size(), Vector3(1)) << "nothing is drawn";
    auto& renderer = box.Owner().AddComponent<MeshRenderer>();
    renderer.SetSharedMesh(Mesh::CreateQuad({20, 10}));
    EXPECT_TRUE(box.Contains({9.9f, 4.9f}));
    // A new mesh changes the box at once, so its size must not be remembered from the query
    // before.
    renderer.SetSharedMesh(Mesh::CreateQuad({4, 4}));
    EXPECT_FALSE(box.Contains({9.9f, 4.9f}));
    DestroyNow(&renderer);
    // With the renderer gone the size is 1 again, and the box covers x 2.5 to 3.5 around its new
    // centre.
    box.SetCenter({3, 0, 0});
    EXPECT_TRUE(box.Contains({3.4f, 0.4f}));
}

// A pair is reported when its overlap begins, not while it lasts, and only if at least one of the
// two is a trigger. Switching a collider off forgets its pairs, so switching it on again over the
// same neighbour counts as a new beginning.
TEST_F(ColliderTest, AnOverlapIsReportedOnceToBoth) {
    auto& wind = Make<SphereCollider>("wind");
    wind.SetRadius(5);
    wind.SetTrigger(true);
    wind.Owner().AddComponent<OverlapRecorder>();
    auto& drop = Make<SphereCollider>("drop", {20, 0, 700});
    auto& twin = Make<SphereCollider>("twin", {20, 0, 0});
    drop.Owner().AddComponent<OverlapRecorder>();
    twin.Owner().AddComponent<OverlapRecorder>();

    EXPECT_EQ(Overlaps(), "") << "drop and twin overlap, but neither is a trigger";
    drop.Owner().SetLocalPosition({5.4f, 0, 700});
    EXPECT_EQ(Overlaps(), "wind<drop drop<wind ") << "depth does not count";
    EXPECT_EQ(Overlaps(3), "");
    wind.Owner().SetLocalPosition({15, 0, 0});
    EXPECT_EQ(Overlaps(), "wind<twin twin<wind ");
    wind.Owner().SetActive(false);
    EXPECT_EQ(Overlaps(), "");
    wind.Owner().SetActive(true);
    EXPECT_EQ(Overlaps(), "wind<twin twin<wind ") << "switched on over it";
    drop.Owner().SetLocalPosition({15, 0, 0});
    drop.SetTrigger(true);
    EXPECT_EQ(Overlaps(), "drop<wind wind<drop ") << "once, though both are triggers";
    EXPECT_EQ(Overlaps(), "");
}

// What counts is that the reports survive each action. Of the six balls in one place two are
// triggers, which makes nine pairs, and each ball has two recorders, so a handler can destroy
// objects and components whose own turn is still to come.
TEST_F(ColliderTest, HandlersMayDestroyColliders) {
    const std::pair<const char*, std::function<void(OverlapRecorder&, Collider&)>> actions[] = {
        {"the other", [](OverlapRecorder&, Collider& other) { DestroyNow(&other.Owner()); }},
        {"itself", [](OverlapRecorder& self, Collider&) { DestroyNow(&self.Owner()); }},
        {"itself later", [](OverlapRecorder& self, Collider&) { Destroy(&self.Owner()); }},
        {"the collider", [](OverlapRecorder&, Collider& other) { DestroyNow(&other); }},
        {"nothing; it deactivates the other",
         [](OverlapRecorder&, Collider& other) { other.Owner().SetActive(false); }},
        {"its sibling component",
         [](OverlapRecorder& self, Collider&) { DestroyNow(self.Owner().FindComponent<OverlapRecorder>()); }},
        {"nothing; it makes more",
         [](OverlapRecorder&, Collider&) {
             Make<SphereCollider>("new").Owner().AddComponent<OverlapRecorder>();
         }},
    };
    for (const auto& [name, action] : actions) {
        SCOPED_TRACE(name);
        Scene& scene = Scenes::Create("meeting");
        Scenes::SetActive(scene);
        int left = 20;
        OverlapRecorder::s_Handler = [&](OverlapRecorder& self, Collider& other) {
            // The limit lets 19 actions through. Without it the case that makes more would go on,
            // since each new ball overlaps the triggers and is reported in turn.
            if (--left > 0) action(self, other);
        };
        for (int i = 0; i < 6; ++i) {
            auto& ball = Make<SphereCollider>("ball");
            ball.SetTrigger(i % 3 == 0);
            ball.Owner().AddComponent<OverlapRecorder>();
            ball.Owner().AddComponent<OverlapRecorder>();
        }
        EXPECT_NE(Overlaps(3), "");
        Scenes::Unload(scene);
        // Unloading is completed by a frame; without this one, balls of the last case could still
        // meet those of the next.
        m_Runtime.Frame();
    }
}
