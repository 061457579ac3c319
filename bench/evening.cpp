// What the way through the evening costs: from launch to a title that takes touches in under 2 s, splash
// skipped; a change of view in under 250 ms beside its fades; under 5 MB more at the fiftieth view than at
// the tenth, textures and sounds under 120 MB.
//
// Every frame is drawn once the view has changed, so that its textures are decoded and uploaded; a software
// renderer's own work is in the figures. A frame of the launch counts at least the 1/60 s that it takes on a
// screen.
#include "engine/host/files.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/picture/drawing.h"
#include "engine/picture/texture.h"
#include "engine/picture/window.h"
#include "engine/sound/audio.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "presentation/touch/touch_manager.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include <malloc.h>
#include <unistd.h>

using namespace engine;
using namespace Plumo;

namespace {

class Evening {
public:
    Evening() {
        std::filesystem::remove_all(m_Folder);
        Files::SetFolder(m_Folder);
        Window::Open({.Width = 1366, .Height = 768, .IsVisible = false});
        m_Runtime = std::make_unique<Runtime>(RuntimeOptions{.Content = {"content", "build/content"}});
        Scenes::Load("Initialization");
    }
    ~Evening() {
        m_Runtime.reset();
        std::filesystem::remove_all(m_Folder);
    }

    // Seconds that the work of a frame took.
    double Frame() {
        const auto begin = std::chrono::steady_clock::now();
        m_Runtime->Frame();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    }
    static bool IsOpen(const std::string& key) {
        if (FlowManager::IsInstanceNull()) return false;
        const FlowManager& flow = FlowManager::Instance();
        const View* view = flow.CurrentView();
        return view && view->Key() == key && view->State() == View::eStateId::OPENED && !flow.IsBusy() &&
               TouchManager::Instance().IsHandlingTouches();
    }
    // Work and time on a screen until the view takes touches.
    struct Cost {
        double Work = 0, OnScreen = 0;
    };
    Cost Reach(const std::string& key) {
        Cost cost;
        for (int i = 0; i < 1200; ++i) {
            const double work = Frame();
            cost.Work += work;
            cost.OnScreen += std::max(work, 1 / 60.);
            if (!IsOpen(key)) continue;
            const auto begin = std::chrono::steady_clock::now();
            Drawing::Capture();
            const double drawn =
                std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
            return {cost.Work + drawn, cost.OnScreen + drawn};
        }
        throw std::runtime_error(key + " was not reached");
    }
    Cost Go(const std::string& action, const std::string& key) {
        const auto begin = std::chrono::steady_clock::now();
        FlowManager::Instance().TriggerAction(action);
        const double triggered =
            std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
        const Cost cost = Reach(key);
        return {cost.Work + triggered, cost.OnScreen + triggered};
    }

    double SkipSplash() { // by its own way on, as the button does
        double onScreen = 0;
        while (FlowManager::IsInstanceNull() || !FlowManager::Instance().CurrentView() ||
               FlowManager::Instance().IsBusy())
            onScreen += std::max(Frame(), 1 / 60.);
        const Cost cost = Go("GO_TO_LANDING_PAGE", "LANDING_PAGE");
        return onScreen + cost.OnScreen;
    }

private:
    const std::string m_Folder =
        std::filesystem::temp_directory_path() / ("bench_evening_" + std::to_string(getpid()));
    std::unique_ptr<Runtime> m_Runtime;
};

double Megabytes(size_t bytes) { return double(bytes) / 1048576; }
double ResidentMegabytes() { // of what is in use, not of what the allocator keeps
    malloc_trim(0);
    size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return Megabytes(resident * size_t(sysconf(_SC_PAGESIZE)));
}

void LaunchToTitle(benchmark::State& state) {
    for (auto _ : state) {
        const auto begin = std::chrono::steady_clock::now();
        Evening evening;
        double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
        seconds += evening.SkipSplash();
        seconds += evening.Go("NEXT_ACTION", "MAIN_MENU").OnScreen;
        state.SetIterationTime(seconds);
    }
}
BENCHMARK(LaunchToTitle)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

// House map, activity, house map, another one, and now and then the title. The tenth view and the fiftieth are the same.
void FiftyViews(benchmark::State& state) {
    constexpr std::pair<const char*, const char*> WAY[] = {
        {"GO_TO_PLAY_MENU", "PLAY_MENU"}, {"GO_TO_SHEEP", "SHEEP"},
        {"GO_TO_PLAY_MENU", "PLAY_MENU"}, {"GO_TO_DINNER", "DINNER"},
        {"GO_TO_PLAY_MENU", "PLAY_MENU"}, {"GO_TO_STORY", "STORY"},
        {"GO_TO_PLAY_MENU", "PLAY_MENU"}, {"CLOSE", "MAIN_MENU"}};
    static_assert(40 % std::size(WAY) == 0);
    for (auto _ : state) {
        Evening evening;
        evening.SkipSplash();
        evening.Go("NEXT_ACTION", "MAIN_MENU");
        double all = 0, longest = 0, assets = 0, atTenth = 0;
        for (int view = 1; view <= 50; ++view) {
            const auto& [action, key] = WAY[size_t(view - 1) % std::size(WAY)];
            const double work = evening.Go(action, key).Work;
            all += work;
            longest = std::max(longest, work);
            for (int i = 0; i < 60; ++i) evening.Frame();
            assets = std::max(assets, Megabytes(Texture::TotalBytes() + AudioClip::BytesInUse()));
            if (view == 10) atTenth = ResidentMegabytes();
        }
        state.SetIterationTime(all / 50);
        state.counters["longest_ms"] = longest * 1000;
        state.counters["assets_MB"] = assets;
        state.counters["growth_MB"] = ResidentMegabytes() - atTenth;
        state.counters["resident_MB"] = ResidentMegabytes();
    }
}
BENCHMARK(FiftyViews)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(3);

} // namespace

BENCHMARK_MAIN();
