// A frame of painting must take under 4 ms, without rasterising: 100 stamps along a fast finger's bent path, and the test
// which of a shape's 1,300 checkpoints they cover. Stamps are two pixels large, so that next to nothing is rasterised.
// The checkpoints stay uncovered, which is the most expensive case.
#include "activities/care/paint/canvas_evaluation.h"
#include "engine/graphics/window.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "temporary_content.h"

#include <benchmark/benchmark.h>

using namespace engine;
using namespace Plumo;

namespace {

constexpr const char* STAGE = R"({ "objects": [{ "name": "Canvas", "components": [
    { "type": "MeshRenderer", "m_Mesh": "Quad 360x360", "m_Material": "Shape" },
    { "type": "Canvas", "m_Renderer": ".", "m_TexturePropertyName": "_SrcTex", "m_BrushTexture": "Dot" },
    { "type": "CanvasEvaluation", "m_Canvas": ".", "m_TextureRenderer": ".", "m_BrushWidthApproximation": 0.01 }] }] })";

void Painting(benchmark::State& state) {
    const TemporaryContent files{{"scenes/Stage.json", STAGE}, {"resources/README.txt", ""}};
    Picture(2, 2, {255, 255, 255, 255}).Save(files.Folder() + "/resources/Dot.png");
    Picture(90, 90, {255, 255, 255, 255}).Save(files.Folder() + "/resources/Shape.png");
    Runtime runtime({.Content = {files.Folder()}});
    Window::Open({.Width = 64, .Height = 64, .IsVisible = false});
    Scenes::Load("Stage");
    runtime.Frame();
    auto* canvas = Scenes::FindFirst<Canvas>();
    auto* evaluation = Scenes::FindFirst<CanvasEvaluation>();

    for (auto _ : state) {
        StrokeDirections directions;
        for (const Vector2 to : {Vector2(150, 0), Vector2(106, 106)}) { // 300 pixels, with a turn
            const Vector2 from = to.y > 0 ? Vector2(250, 100) : Vector2(100, 100);
            canvas->RenderSmoothLine(from, from + to, directions);
            evaluation->TestHits(from - 256.0f, from + to - 256.0f);
        }
    }
    state.counters["checkpoints"] = double(evaluation->CheckPointCount());
    state.counters["hit"] = evaluation->HitCount();
}
BENCHMARK(Painting)->Unit(benchmark::kMicrosecond);

} // namespace

BENCHMARK_MAIN();
