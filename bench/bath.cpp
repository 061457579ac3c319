// The bath's most expensive frames must take under 4 ms, without rasterising. The child is covered with lather, and
// the shower runs over it for a minute. The dirt doesn't come off, so that the activity doesn't end early.
#include "activities/care/bath/bath_activity_view.h"
#include "activities/care/grooming/custom_tools.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/render_texture.h"
#include "engine/graphics/window.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

using namespace engine;
using namespace Plumo;

namespace {

void Showering(benchmark::State& state) {
    Window::Open({.Width = 1024, .Height = 768, .IsVisible = false});
    Runtime runtime({.Content = {"content", "build/content"}, .Seed = 1});
    Scenes::Load("BathActivity");
    // Everything below takes the view, its controller and its tools as present, so the activity
    // has to be up by the end of these frames.
    runtime.Frames(600);
    auto* view = dynamic_cast<BathActivityView*>(FlowManager::Instance().CurrentView());
    auto& dirt = *view->FindComponent<GroomingActivityController>()->DirtController();
    // Each of the two large numbers is 1,048,576, against 1,200 frames of rubbing with the soap
    // and 3,600 with the shower.
    for (const auto& piece : dirt.DirtPieces()) piece->Init({}, "water", 1 << 20, 1 << 20);
    auto* soap = view->FindInChildren<CustomSoap>();
    auto* shower = view->FindInChildren<CustomActivityShower>();

    // A picture so small that next to nothing is rasterised.
    auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    camera.Owner().SetPosition(Camera::Main()->Owner().Position());
    camera.SetLayers({Layers::DEFAULT});
    camera.SetAspect(4.0f / 3);
    // 16 x 12 keeps the aspect of 4:3 set above, so the same part of the scene is drawn as in a
    // large picture.
    camera.SetTarget(RenderTexture::Create(16, 12));

    // Positions count from the middle of the 1024 x 768 window: {0, 0} becomes (512, 384). A frame
    // follows each touch, so that no two touches fall into the same one.
    const auto touch = [&](Input::eTouch kind, Vector2 position) {
        Input::Touch(1, kind, position + Vector2(512, 384));
        runtime.Frame();
    };
    // Sways 120 to either side of x and between -20 and 300 in y. One sway takes about 90 frames
    // across and 209 up and down, so the path shifts from round to round and covers an area, not a
    // line.
    const auto rub = [&](int frame, float x) {
        touch(Input::eTouch::MOVE, {x + std::sin(frame * 0.07f) * 120, 140 + std::cos(frame * 0.03f) * 160});
    };
    touch(Input::eTouch::DOWN, Vector2(soap->FindComponent<Collider>()->WorldBounds().Center()));
    for (int frame = 0; frame < 1200; ++frame) rub(frame, 0);
    // The soap is let go before the shower is taken, since both are held by the same finger, 1.
    touch(Input::eTouch::UP, {0, 0});
    shower->EnableShowerHead();
    touch(Input::eTouch::DOWN, Vector2(shower->FindComponent<Collider>()->WorldBounds().Center()));

    camera.Render(); // uploads the textures, which happens only once

    // The benchmark itself reports an average, but the limit is for the worst frame, so that one
    // is kept by hand.
    double longest = 0;
    size_t drops = 0, bubbles = 0;
    int frame = 0;
    for (auto _ : state) {
        const auto begin = std::chrono::steady_clock::now();
        rub(frame++, 150);
        camera.Render();
        longest = std::max(
            longest,
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count());
        // The peaks are kept, because the numbers in the last frame may be lower.
        drops = std::max(drops, shower->NbDrops());
        bubbles = std::max(bubbles, soap->NbDrops());
    }
    state.counters["longest ms"] = longest;
    state.counters["bubbles"] = double(bubbles);
    state.counters["drops"] = double(drops);
    state.counters["draw calls"] = Drawing::Statistics().Calls;
}
// A fixed number of frames, one minute at 60 a second, so that each run has the same load.
BENCHMARK(Showering)->Iterations(3600)->Unit(benchmark::kMicrosecond);

} // namespace

BENCHMARK_MAIN();
