// The frame-rate display must take under 0.1 ms a frame, drawing included, and nothing when it is switched off. Run
// build/release/bench/bench_tools from the project's root.
#include "allocations.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/render_texture.h"
#include "engine/graphics/window.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "temporary_content.h"

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

using namespace engine;

// Measures frames of a scene whose objects are given as JSON text in tools. The three captures
// below differ in that text alone, so the display's cost is the difference from WithoutDisplay.
static void Frames(benchmark::State& state, const char* tools) {
    const TemporaryContent files{{"scenes/Stage.json", std::string("{ \"objects\": [") + tools + "] }"}};
    Window::Open({.Width = 1024, .Height = 768, .IsVisible = false});
    Runtime runtime({.Content = {files.Folder(), "build/content"}});
    Scenes::Load("Stage");
    runtime.Frames(60);
    const SceneObject* object = Scenes::FindObject("GuiCamera");
    // None of the scenes below names this camera, so it may be absent; the loop then measures the
    // frames alone.
    Camera* camera = object ? object->FindComponent<Camera>() : nullptr;
    if (camera) camera->SetTarget(RenderTexture::Create(1024, 768));
    {
        // The inner block ends the counter's life before glFinish is called.
        const AllocationCounter counter(state);
        for (auto _ : state) {
            runtime.Frame();
            if (camera && camera->IsEnabled()) camera->Render();
        }
    }
    // Waits for the drawing commands still queued, outside the measured loop, so that they do not
    // run on into the next benchmark.
    glFinish();
}
BENCHMARK_CAPTURE(Frames, WithoutDisplay, R"({ "name": "Empty" })")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Frames, SwitchedOff, R"({ "name": "Rate", "components": [{ "type": "ShowFPS" }] })")
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Frames, FrameRate,
                  R"({ "name": "Rate", "components": [{ "type": "ShowFPS", "m_ShowFPS": true }] })")
    ->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
