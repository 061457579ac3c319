// What touches, overlap reports, clips and tweens cost a frame, each compared with a plain loop that does the same work
// without objects. A touch among 2,000 objects must take under 0.2 ms; an idle frame allocates nothing.
#include "allocations.h"
#include "engine/animation/clip_player.h"
#include "engine/animation/tween.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scene_object.h"

#include <benchmark/benchmark.h>

#include <cmath>

using namespace engine;

namespace {

// Puts index i on a grid of 50 columns, 20 apart both ways, with a depth that cycles through 0 to
// 6. Index 123, for example, lands at x 460, y 40 and z 4. The division by 50 is of integers, so a
// whole row shares one y.
Vector3 Place(int i) { return {float(i % 50) * 20, float(i / 50) * 20, float(i % 7)}; }

// Colliders with a size of their own, or with their renderer's bounds; at rest, or all moved since the last touch.
void TouchAmong2000(benchmark::State& state) {
    // Both flags come from the ArgsProduct below, which makes four runs out of them.
    const bool areDrawn = state.range(0), areMoving = state.range(1);
    Runtime runtime;
    std::vector<SceneObject*> objects;
    const auto quad = Mesh::CreateQuad({24, 24});
    for (int i = 0; i < 2000; ++i) {
        SceneObject& object = SceneObject::Create("toy");
        object.SetLocalPosition(Place(i));
        if (areDrawn) object.AddComponent<MeshRenderer>().SetSharedMesh(quad);
        auto& box = object.AddComponent<BoxCollider>();
        // Without a renderer there are no bounds to take over, so the size is set here. A width of
        // 24 on a grid of 20 makes neighbours overlap.
        if (!areDrawn) box.SetSize({24, 24, 1});
        objects.push_back(&object);
    }
    int frame = 0;
    // Created after the objects, so that building the scene stays out of the allocation count.
    const AllocationCounter counter(state);
    for (auto _ : state) {
        // Odd frames add 1 to z and even frames take it away again, so the objects never drift,
        // however long the run lasts.
        const Vector3 step(0, 0, ++frame % 2 ? 1 : -1);
        if (areMoving)
            for (SceneObject* object : objects) object->SetLocalPosition(object->LocalPosition() + step);
        // The ray runs along z while its x sweeps from 0 to 999; y 300 is the row of objects 750
        // to 799.
        benchmark::DoNotOptimize(Colliders::RayCast({{float(frame % 1000), 300, -100}, {0, 0, 1}}));
    }
}
BENCHMARK(TouchAmong2000)
    ->ArgNames({"drawn", "moving"})
    ->ArgsProduct({{0, 1}, {0, 1}})
    ->Unit(benchmark::kMicrosecond);

// Scans all boxes by x and y alone and collects the indices of those under the point, unsorted by
// depth. The list is new in each round, so its allocations are part of the time.
void PlainTouchAmong2000(benchmark::State& state) {
    std::vector<Bounds> boxes;
    for (int i = 0; i < 2000; ++i) boxes.push_back(Bounds::Around(Place(i), {24, 24, 1}));
    int frame = 0;
    for (auto _ : state) {
        std::vector<size_t> hits;
        const Vector2 point(float(++frame % 1000), 300);
        for (size_t i = 0; i < boxes.size(); ++i)
            if (boxes[i].ContainsXY(point)) hits.push_back(i);
        benchmark::DoNotOptimize(hits);
    }
}
BENCHMARK(PlainTouchAmong2000)->Unit(benchmark::kMicrosecond);

void Drops400AgainstTwoTriggers(benchmark::State& state) {
    Runtime runtime;
    std::vector<SceneObject*> drops;
    for (int i = 0; i < 402; ++i) {
        SceneObject& object = SceneObject::Create("drop");
        auto& ball = object.AddComponent<SphereCollider>();
        // The first two objects are the large triggers, which stay where they are; the other 400
        // are small balls that go into the list of drops.
        ball.SetRadius(i < 2 ? 60 : 8);
        ball.SetTrigger(i < 2);
        object.SetLocalPosition(Place(i));
        if (i >= 2) drops.push_back(&object);
    }
    // A first report before counting begins, so that the overlaps of the starting positions are
    // not charged to the loop.
    Colliders::ReportOverlaps();
    const AllocationCounter counter(state);
    for (auto _ : state) {
        for (SceneObject* drop : drops) {
            const Vector3 position = drop->LocalPosition();
            // A drop sinks by 1 a round and returns to 200 once it has reached 0, so drops keep
            // entering and leaving the triggers near the origin.
            drop->SetLocalPosition({position.x, position.y > 0 ? position.y - 1 : 200, position.z});
        }
        Colliders::ReportOverlaps();
    }
}
BENCHMARK(Drops400AgainstTwoTriggers)->Unit(benchmark::kMicrosecond);

void PlainDrops400AgainstTwoCircles(benchmark::State& state) {
    std::vector<Vector3> drops;
    // Indices 0 and 1 are left out because they are the places of the two large circles.
    for (int i = 2; i < 402; ++i) drops.push_back(Place(i));
    for (auto _ : state) {
        int hits = 0;
        for (Vector3& drop : drops) {
            drop.y = drop.y > 0 ? drop.y - 1 : 200;
            for (const Vector3 wind : {Place(0), Place(1)}) {
                const Vector2 way = Vector2(drop) - Vector2(wind);
                // Two circles touch when their centres are closer than the sum of the radii, 60 +
                // 8; comparing squares saves the root. A drop at (60, 40) misses the first circle,
                // with 5200 against 4624, but hits the second at (20, 0), with 3200.
                hits += way.x * way.x + way.y * way.y < 68 * 68;
            }
        }
        benchmark::DoNotOptimize(hits);
    }
}
BENCHMARK(PlainDrops400AgainstTwoCircles)->Unit(benchmark::kMicrosecond);

std::shared_ptr<Clip> Bobbing() {
    auto clip = std::make_shared<Clip>();
    clip->Name = "bob";
    clip->Wrap = eWrap::LOOP;
    Curve wave{{{0, 0}, {0.5f, 10}, {1, 0}}};
    wave.Smooth();
    for (const char* field : {"position", "rotation", "scale"}) {
        Clip::Track& track = clip->Tracks.emplace_back();
        track.Field = field;
        track.Curves = {wave, wave};
    }
    clip->Complete();
    return clip;
}

// Whole frames of the loop, with nothing else in the scene.
void Clips500PlayingFrame(benchmark::State& state) {
    Runtime runtime;
    // All 500 players share this one clip.
    const auto clip = Bobbing();
    for (int i = 0; i < 500; ++i) {
        auto& player = SceneObject::Create("bird").AddComponent<ClipPlayer>();
        player.AddClip(clip);
        player.Play("bob");
    }
    // Frames before the loop keep the work of starting the players out of the time and the count.
    runtime.Frames(3);
    const AllocationCounter counter(state);
    for (auto _ : state) runtime.Frame();
}
BENCHMARK(Clips500PlayingFrame)->Unit(benchmark::kMicrosecond);

void PlainClips500(benchmark::State& state) {
    Runtime runtime;
    std::vector<SceneObject*> birds;
    for (int i = 0; i < 500; ++i) birds.push_back(&SceneObject::Create("bird"));
    float time = 0;
    for (auto _ : state) {
        time += 1 / 60.0f;
        for (SceneObject* bird : birds) {
            // A cosine with a period of one second passes through 0, 10 and 0 at 0, 0.5 and 1
            // second, like the keys in Bobbing. The results still go into real scene objects, so
            // the cost of setting transforms is on both sides of the comparison.
            const float wave = 5 - 5 * std::cos(time * 6.2832f);
            bird->SetLocalPosition({wave, wave, 0});
            bird->SetLocalAngles({wave, wave, 0});
            bird->SetLocalScale({wave, wave, 1});
        }
    }
}
BENCHMARK(PlainClips500)->Unit(benchmark::kMicrosecond);

void Tweens500Frame(benchmark::State& state) {
    Runtime runtime;
    for (int i = 0; i < 500; ++i)
        Tweens::MoveLocal(SceneObject::Create("star"), {100, 100, 0}, 1).PingPong(-1);
    runtime.Frames(3);
    const AllocationCounter counter(state);
    for (auto _ : state) runtime.Frame();
}
BENCHMARK(Tweens500Frame)->Unit(benchmark::kMicrosecond);

void IdleFrame(benchmark::State& state) {
    Runtime runtime;
    for (int i = 0; i < 500; ++i) {
        SceneObject& object = SceneObject::Create("furniture");
        object.AddComponent<BoxCollider>().SetTrigger(i < 2);
        // The player gets no clip, so it has nothing to play and the loop measures the bare upkeep
        // of its components.
        object.AddComponent<ClipPlayer>();
    }
    runtime.Frames(3);
    const AllocationCounter counter(state);
    for (auto _ : state) runtime.Frame();
}
BENCHMARK(IdleFrame)->Unit(benchmark::kMicrosecond);

} // namespace

BENCHMARK_MAIN();
