// What the grown-ups' screens cost, without rasterising: run build/release/bench/bench_canvas from the project's root.
//
//     A still canvas allocates nothing and lays out nothing. A legal text of 600 lines scrolls at under 2 ms a frame. A dialog
//     is there in under 50 ms and holds no frame for more than 15.
#include "allocations.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/scroll_view.h"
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

namespace {

struct Stage {
    explicit Stage(const std::string& objects) {
        Files.Write("scenes/Stage.json", "{ \"objects\": [" + objects + "] }");
        Resources::SetFolders({Files.Folder(), "content", "build/content"});
        Window::Open({.Width = 1024, .Height = 768, .IsVisible = false});
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -500});
        camera.AddComponent<Camera>();
        Scenes::Load("Stage");
        // The canvas looks for a camera of the screen, the benchmark draws through one of its own.
        SceneObject& drawn = SceneObject::Create("Drawn");
        drawn.SetPosition({0, 0, -500});
        Target = &drawn.AddComponent<Camera>();
        Target->SetTarget(RenderTexture::Create(1024, 768));
        for (int i = 0; i < 3; ++i) Draw();
    }
    ~Stage() { glFinish(); }
    void Draw() {
        Engine.Frame();
        Target->Render();
    }

    TemporaryContent Files;
    Runtime Engine;
    Camera* Target;
};

std::string LegalText() {
    std::string text = R"({ "name": "Canvas", "canvas": "WORLD", "children": [
        { "name": "View", "rect": ["center", 700, 600], "components": [{ "type": "ScrollView", "m_Content": "lines" }, { "type": "RectMask" }], "children": [
        { "name": "Lines", "id": "lines", "rect": ["top", 0, 100], "column": 4, "components": [{ "type": "SizeFitter" }], "children": [)";
    for (int i = 0; i < 600; ++i)
        text += std::string(i ? "," : "") + R"({ "name": "Line", "label": { "m_Size": 24, "m_Value": "§ )" +
                std::to_string(i) +
                R"( We keep as little as we can, and nothing that tells who somebody is." } })";
    return text + "] }] }] }";
}

void ScrollingLegalText(benchmark::State& state) {
    Stage stage(LegalText());
    auto& view = *Scenes::FindFirst<ScrollView>();
    float position = 1;
    for (auto _ : state) {
        position = position < 0.01f ? 1 : position - 0.0005f;
        view.SetNormalizedPosition(HEIGHT, position);
        stage.Draw();
    }
}
BENCHMARK(ScrollingLegalText)->Unit(benchmark::kMillisecond);

void StillLegalText(benchmark::State& state) {
    Stage stage(LegalText());
    const AllocationCounter counter(state);
    for (auto _ : state) stage.Engine.Frame(); // nothing changes
}
BENCHMARK(StillLegalText)->Unit(benchmark::kMillisecond);

void LayingOutLegalText(benchmark::State& state) {
    Stage stage(LegalText());
    auto& view = Scenes::FindFirst<ScrollView>()->Viewport();
    float width = 700;
    for (auto _ : state) {
        view.SetSize(WIDTH, width = 1300 - width); // every line is broken anew
        stage.Engine.Frame();
    }
}
BENCHMARK(LayingOutLegalText)->Unit(benchmark::kMillisecond);

void OpeningADialog(benchmark::State& state) {
    Stage stage("");
    for (auto _ : state) {
        Scenes::Load("DialogPrompt");
        stage.Draw();
        state.PauseTiming();
        Scenes::Unload("DialogPrompt");
        stage.Draw();
        state.ResumeTiming();
    }
}
BENCHMARK(OpeningADialog)->Unit(benchmark::kMillisecond);

} // namespace
BENCHMARK_MAIN();
