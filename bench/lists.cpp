// What a scrolling list costs: a thousand entries must cost no more than twenty, and allocate nothing.
#include "allocations.h"
#include "engine/graphics/camera.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "presentation/scrolling/scroll_item_controller.h"
#include "temporary_content.h"

#include <benchmark/benchmark.h>

#include <sstream>

using namespace engine;
using namespace Plumo;

namespace {

// The parts find each other by id: a touch on the strip goes to the carousel, which takes its
// entries from the list. The clipping points at -512 and 512 make the visible part 1024 wide,
// however many entries there are.
std::string Scene(int64_t entries) {
    std::ostringstream scene;
    scene
        << R"({"objects": [{"name": "Camera", "id": "camera", "position": [0, 0, -500], "components": [{"type": "Camera"}]},
        {"name": "TouchManager", "components": [{"type": "TouchManager", "m_Cameras": ["camera"]}]},
        {"name": "Begin", "id": "begin", "position": [-512, 0]}, {"name": "End", "id": "end", "position": [512, 0]},
        {"name": "Carousel", "id": "carousel", "components": [{"type": "ScrollItemController", "m_InitialScrollData": "list", "m_IsLoopable": true,
          "m_BeginClippingPoint": "begin", "m_EndClippingPoint": "end", "m_FixedPadding": 20}]},
        {"name": "Strip", "position": [0, 0, -50], "components": [{"type": "BoxCollider", "m_Size": [1024, 200, 1]},
          {"type": "ScrollTouchController", "m_ScrollItemController": "carousel"}]},
        {"name": "List", "id": "list", "components": [{"type": "ScrollData"}], "children": [)";
    for (int64_t i = 0; i < entries; ++i)
        scene
            << (i ? "," : "") << R"({"name": "Entry )" << i
            << R"(", "components": [{"type": "ScrollDataItem", "m_ItemId": ")" << i
            << R"(", "m_ToBeDisplayed": "./Look"}], "children": [{"name": "Look", "sprite": "Widgets/ButtonUp"}]})";
    scene << "]}]}";
    return scene.str();
}

struct List {
    // Members are initialised in the order of their declaration, so the scene's file is written
    // before the runtime gets its folder.
    explicit List(int64_t entries)
        : Files({{"scenes/List.json", Scene(entries)}})
        , Engine({.Content = {Files.Folder(), "content", "build/content"}}) {
        Scenes::Load("List");
        Engine.Frame();
        Carousel = Scenes::FindObject("Carousel")->FindComponent<ScrollItemController>();
        Carousel->ScrollLoop(20000, true); // everything is seen once
        Engine.RunFor(10);
        // Glide only runs frames, so the movement it measures is started here.
        Carousel->ScrollLoop(1200, true);
        Engine.Frame();
    }
    TemporaryContent Files;
    Runtime Engine;
    Ref<ScrollItemController> Carousel;
};

void Glide(benchmark::State& state) {
    List list(state.range(0));
    // Declared after the list, so that neither building the scene nor tearing it down is counted.
    const AllocationCounter counter(state);
    for (auto _ : state) list.Engine.Frame();
}
BENCHMARK(Glide)->Arg(20)->Arg(1000)->Unit(benchmark::kMicrosecond);

void Drag(benchmark::State& state) {
    List list(state.range(0));
    // The press gets a frame of its own before the first move, and both come before the counter.
    Input::Touch(1, Input::eTouch::DOWN, {20, 384});
    list.Engine.Frame();
    int x = 0;
    const AllocationCounter counter(state);
    for (auto _ : state) {
        // The finger goes to and fro without a jump: x = 1000 puts it at 1020, x = 1010 at 1010,
        // and x = 1990 at 30, from where it returns to 20. So it stays within the strip's 1024 and
        // needn't be lifted.
        x = (x + 10) % 2000;
        Input::Touch(1, Input::eTouch::MOVE, {20 + std::min(x, 2000 - x), 384});
        list.Engine.Frame();
    }
}
// The same work with 20 and 1,000 entries, so that a cost which grows with the list shows up side
// by side.
BENCHMARK(Drag)->Arg(20)->Arg(1000)->Unit(benchmark::kMicrosecond);

} // namespace

BENCHMARK_MAIN();
