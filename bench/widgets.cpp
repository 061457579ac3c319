// What buttons and sprites cost: a touch event among 2,000 buttons must take under 0.2 ms. A scene of 500 sprites, whose
// textures are loaded already, must load in 10 ms. An idle frame allocates nothing.
#include "allocations.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/host/input.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/touch/touch_manager.h"
#include "presentation/widgets/ui_button.h"
#include "temporary_content.h"

#include <benchmark/benchmark.h>

#include <sstream>

using namespace engine;
using namespace Plumo;

namespace {

// The set-up the benchmarks here share. Engine is initialised ahead of the constructor's body,
// which already creates scene objects and so needs a runtime. Each benchmark makes its own Stage
// and thus starts with a fresh engine.
struct Stage {
    Stage()
        : Engine({.Content = {"content", "build/content"}}) {
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -500});
        camera.AddComponent<Camera>();
        // Called for its effect alone: the touch manager has to exist before touches arrive.
        TouchManager::Instance();
    }
    void AddButtons(int count) {
        auto* atlas = Resources::LoadAsset<PlumoSpriteAtlasData>("Atlases/Widgets");
        for (int i = 0; i < count; ++i) {
            SceneObject& object = SceneObject::Create("Button");
            // Rows of 50, with 20 between columns and 18 between rows. Button 123 stands at x -40,
            // y -344 and z 4; 2,000 buttons reach from -500 to 480 across and from -380 to 322 in
            // height.
            object.SetPosition({i % 50 * 20 - 500, i / 50 * 18 - 380, i % 7});
            object.AddComponent<PlumoSprite>().SwitchCollectionAndSprite(atlas, "ButtonUp");
            object.AddComponent<BoxCollider>();
            object.AddComponent<UIButton>();
        }
        Engine.Frames(2);
    }
    Runtime Engine;
};

void IdleFrame(benchmark::State& state) {
    Stage stage;
    stage.AddButtons(2000);
    stage.Engine.Frames(10);
    const AllocationCounter counter(state);
    for (auto _ : state) stage.Engine.Frame();
}
BENCHMARK(IdleFrame)->Unit(benchmark::kMicrosecond);

// A press, a move and a release, each a whole frame; twenty buttons lie under the finger.
void TouchAmongButtons(benchmark::State& state) {
    Stage stage;
    stage.AddButtons(2000);
    for (auto _ : state) {
        // All three events carry the number 1, which makes them one touch. The finger is up again
        // at the end of a round, so the next press starts afresh. The reported time covers three
        // frames.
        Input::Touch(1, Input::eTouch::DOWN, {500, 400});
        stage.Engine.Frame();
        Input::Touch(1, Input::eTouch::MOVE, {505, 400});
        stage.Engine.Frame();
        Input::Touch(1, Input::eTouch::UP, {505, 400});
        stage.Engine.Frame();
    }
}
BENCHMARK(TouchAmongButtons)->Unit(benchmark::kMicrosecond);

void LoadFiveHundredSprites(benchmark::State& state) {
    TemporaryContent files;
    {
        std::ostringstream scene;
        scene << R"({"objects": [)";
        const char* names[] = {"FullStar", "SparkDot", "ButtonUp", "Hand"};
        // The comma goes before every sprite but the first, as JSON allows none at the end. The
        // four names take turns: sprite 5 is a SparkDot.
        for (int i = 0; i < 500; ++i)
            scene << (i ? "," : "") << R"({"name": "Sprite)" << i << R"(", "position": [)" << i
                  << R"(, 0], "components": [
                {"type": "PlumoSprite", "m_AtlasData": "Atlases/Widgets", "m_CurrentSprite": ")"
                  << names[i % 4] << "\"}]}";
        scene << "]}";
        files.Write("scenes/Many.json", scene.str());
    }
    Stage stage;
    // Replaces the folders that Stage set, so the two content folders are listed again beside the
    // temporary one.
    Resources::SetFolders({files.Folder(), "content", "build/content"});
    // This unmeasured load brings in the textures, so that the timed ones find them loaded.
    Scenes::Load("Many");
    for (auto _ : state) {
        Scenes::Load("Many");
        // Clearing up stays out of the time, and unloading in each round keeps the sprites from
        // piling up.
        state.PauseTiming();
        Scenes::Unload("Many");
        stage.Engine.Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(LoadFiveHundredSprites)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
