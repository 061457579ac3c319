// What an evening costs: start, changes of view and memory, while a script taps through the game as a child does.
//
//     From launch to a title that takes touches, both films skipped: under 0.6 s. A frame counts at least the 1/60 s that it
//     takes on a screen, except for those between two views.
//     No frame of a change of view keeps the main thread busy for more than 15 ms, without rasterising. This needs a window: xvfb-run -s "-screen 0 2560x1600x24" build/release/bench/bench_evening
//     Under 5 MB more after the fiftieth view than after the tenth, textures and sounds under 120 MB.
#include "engine/graphics/texture.h"
#include "engine/graphics/window.h"
#include "engine/host/files.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "engine/sound/audio.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <functional>

#include <unistd.h>

using namespace engine;

namespace {

constexpr const char* TO_THE_TITLE = R"(
view NATIVE_MOVIE_PLAYER 10
tap SkipButton
wait 0.1
view NATIVE_MOVIE_PLAYER 10
tap SkipButton
view LANDING_PAGE 10
)";
constexpr const char* TO_THE_HOUSE = R"(
tap ContinueButton
view MAIN_MENU 20
tap PlayButton
view PLAY_MENU 20
wait 16
)";
constexpr const char* THERE_AND_BACK = R"(
choose
wait 4
picture there.png
back
wait 1
tap Panel/ConfirmButton
view PLAY_MENU 20
wait 3
picture house.png
)";

double Now(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

class Evening {
public:
    explicit Evening(WindowOptions window = {.Width = 1366, .Height = 768, .IsVisible = false}) {
        std::filesystem::remove_all(m_Folder);
        Files::SetFolder(m_Folder);
        Window::Open(window);
        m_Runtime = std::make_unique<Runtime>(RuntimeOptions{.Content = {"content", "build/content"}});
        Scenes::Load("Initialization");
    }
    ~Evening() {
        m_Runtime.reset();
        Window::Close();
        std::filesystem::remove_all(m_Folder);
    }

    // False when the script fails. `frame` gets the main thread's CPU time and the duration of each frame.
    using Listener = std::function<void(double work, double seconds)>;
    bool Walk(const std::string& script, const Listener& frame = {}) {
        const std::string file = m_Folder + ".txt";
        std::ofstream(file) << script;
        Rehearsal rehearsal({file, m_Folder});
        const Rehearsal::eEnd end = rehearsal.Run([&] {
            const double work = Now(CLOCK_THREAD_CPUTIME_ID), begin = Now(CLOCK_MONOTONIC);
            m_Runtime->Frame();
            if (frame) frame(Now(CLOCK_THREAD_CPUTIME_ID) - work, Now(CLOCK_MONOTONIC) - begin);
            Window::Present();
        });
        std::filesystem::remove(file);
        return end == Rehearsal::eEnd::PASSED;
    }

private:
    const std::string m_Folder =
        std::filesystem::temp_directory_path() / ("bench_evening_" + std::to_string(getpid()));
    std::unique_ptr<Runtime> m_Runtime;
};

double Megabytes(size_t bytes) { return double(bytes) / 1048576; }
double ResidentMegabytes() {
    size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return Megabytes(resident * size_t(sysconf(_SC_PAGESIZE)));
}

void LaunchToTitle(benchmark::State& state) {
    for (auto _ : state) {
        const double begin = Now(CLOCK_MONOTONIC);
        Evening evening;
        double onScreen = Now(CLOCK_MONOTONIC) - begin;
        const auto count = [&](double, double seconds) {
            onScreen += Window::WasVsyncSkipped() ? seconds : std::max(seconds, 1 / 60.);
        };
        if (!evening.Walk(TO_THE_TITLE, count)) return state.SkipWithError("the title was not reached");
        state.SetIterationTime(onScreen);
    }
}
BENCHMARK(LaunchToTitle)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

void LongestFrame(benchmark::State& state) {
    if (!std::getenv("DISPLAY")) return state.SkipWithError("there is no display");
    for (auto _ : state) {
        Evening evening({.Width = int(state.range(0)), .Height = int(state.range(1))});
        std::vector<double> frames;
        const auto keep = [&](double work, double) { frames.push_back(work); };
        if (!evening.Walk(TO_THE_TITLE) ||
            !evening.Walk(std::string(TO_THE_HOUSE) + THERE_AND_BACK + THERE_AND_BACK, keep))
            return state.SkipWithError("the walk failed");
        std::ranges::sort(frames, std::greater<>());
        state.SetIterationTime(frames[0]);
        state.counters["fifth_ms"] = frames[4] * 1000;
        state.counters["median_ms"] = frames[frames.size() / 2] * 1000;
    }
}
BENCHMARK(LongestFrame)
    ->Args({1024, 768})
    ->Args({2560, 1600})
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

// From the house map into an activity and back, until fifty views were shown.
void FiftyViews(benchmark::State& state) {
    for (auto _ : state) {
        Evening evening;
        bool isThere = evening.Walk(std::string(TO_THE_TITLE) + TO_THE_HOUSE);
        double all = 0, assets = 0, atTenth = 0;
        for (int view = 2; isThere && view <= 50; view += 2) {
            isThere = evening.Walk(THERE_AND_BACK, [&](double work, double) { all += work; });
            assets = std::max(assets, Megabytes(Texture::TotalBytes() + AudioClip::BytesInUse()));
            if (view == 10) atTenth = ResidentMegabytes();
        }
        if (!isThere) return state.SkipWithError("the walk failed");
        state.SetIterationTime(all / 50);
        state.counters["assets_MB"] = assets;
        state.counters["growth_MB"] = ResidentMegabytes() - atTenth;
        state.counters["resident_MB"] = ResidentMegabytes();
    }
}
BENCHMARK(FiftyViews)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace

BENCHMARK_MAIN();
