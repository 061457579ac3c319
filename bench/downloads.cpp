// What the maker's other games cost the game's own thread: under 8 ms in any frame, while fifty pictures of 512 x 512 arrive
// and when the hub opens over the title.
#include "engine/graphics/texture.h"
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/objects/vectors.h"
#include "engine/rehearsal.h"
#include "other_games/downloads/content_provider.h"
#include "other_games/hub/hub_ad_service.h"
#include "servers/document_server.h"
#include "servers/file_server.h"
#include "temporary_content.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <random>

using namespace Plumo::PlumoNetwork;

// CPU time of the calling thread, in seconds. Waiting, and the work of other threads, don't count.
static double Now() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

static void FiftyPicturesArrive(benchmark::State& state) {
    engine::Log::SetListener([](engine::eLogLevel, std::string_view) {});
    TemporaryContent served;
    FileServer server(served.Folder());
    std::vector<std::string> addresses;
    engine::Picture picture(512, 512);
    std::minstd_rand chance;
    for (int i = 0; i < 50; ++i) {
        // The noise in red, 0 to 15, keeps the PNG files from shrinking to almost nothing. Green
        // tells the pictures apart and reaches 49 * 5 = 245, which still fits its byte.
        for (engine::Color32& c : picture.Pixels)
            c = {uint8_t(chance() >> 12 & 15), uint8_t(i * 5), 200, 255};
        const std::string name = "/prod/" + std::to_string(i) + ".png";
        // Write takes a path without the leading slash, hence substr(1), while the folder and the
        // address are joined to the name with it. Save then puts the picture where the empty file
        // was.
        served.Write(name.substr(1), "");
        picture.Save(served.Folder() + name);
        addresses.push_back(server.Url(name));
    }
    // Filled by all ten runs, so the counters below speak of the worst frame of any run, not of an
    // average.
    std::vector<double> frames;
    for (auto _ : state) {
        const TemporaryContent data; // the last run's files are no part of this one
        engine::Files::SetFolder(data.Folder());
        // Declared after the folder and so destroyed before it: the folder outlives whatever the
        // runtime still does at its end.
        engine::Runtime runtime;
        PlumoNetworkContentProvider::Download(addresses, {}, false);
        std::vector<std::shared_ptr<engine::Texture>> textures;
        while (textures.empty()) {
            const double begin = Now();
            runtime.Frame();
            // Fetching the textures ends the loop, as the list is no longer empty. It happens
            // before the time is taken, so its cost counts towards this last frame.
            if (PlumoNetworkContentProvider::ActiveRequestsCount() == 0)
                for (const std::string& address : addresses)
                    textures.push_back(PlumoNetworkContentProvider::GetTextureForRemoteURI(address));
            frames.push_back(Now() - begin);
        }
    }
    // Longest first. Each run adds at least one frame, so frames[0] exists.
    std::ranges::sort(frames, std::greater<>());
    state.counters["longest ms"] = frames[0] * 1000;
    state.counters["frames over 1 ms"] =
        double(std::ranges::count_if(frames, [](double f) { return f > 1e-3; }));
    state.counters["frames"] = double(frames.size());
}
BENCHMARK(FiftyPicturesArrive)->Unit(benchmark::kMillisecond)->Iterations(10);

// The frame in which it opens: its templates are read, its screen is made and filled.
static void HubOpens(benchmark::State& state) {
    // Swallows the log, so that printing is no part of the measured time.
    engine::Log::SetListener([](engine::eLogLevel, std::string_view) {});
    DocumentServer documents(SAMPLES);
    FileServer pictures(SAMPLES "/files");
    for (auto _ : state) {
        TemporaryContent data;
        engine::Files::SetFolder(data.Folder());
        // The settings point to the local servers before the scene is loaded, so that services
        // which read them at their start find them.
        auto& settings = engine::Device::Edit().Settings;
        settings["DataServerClientSettings.m_Url"] = documents.Url();
        settings["DataServerClientSettings.m_PublicKey"] = documents.PublicKey();
        settings["PlumoNetworkSettings.m_ContentUrl"] = pictures.Url("");
        engine::Runtime runtime({.Content = {"content", "build/content"}});
        engine::Scenes::Load("Initialization");
        data.Write("script", "view LANDING_PAGE 30\nwait 6\ntap ContinueButton\nview MAIN_MENU 20\nwait 2\n");
        engine::Rehearsal rehearsal({data.Folder() + "/script", data.Folder()});
        double opening = 0;
        const auto end = rehearsal.Run([&] {
            // The hub opens somewhere during the script, so each frame compares before and after.
            // Only the frame in which the hub goes from hidden to showing is kept.
            const bool wasShowing = PlumoNetworkHubAdService::MorePlumoHubIsShowing();
            const double begin = Now();
            runtime.Frame();
            if (!wasShowing && PlumoNetworkHubAdService::MorePlumoHubIsShowing()) opening = Now() - begin;
        });
        // A script can pass without the hub ever showing. That leaves opening at 0, which would
        // otherwise be reported as a splendid time.
        if (end != engine::Rehearsal::eEnd::PASSED || opening == 0)
            return state.SkipWithError("it didn't open");
        // Only that one frame is reported. Starting the servers, loading and the script's waits
        // stay out of it.
        state.SetIterationTime(opening);
    }
}
BENCHMARK(HubOpens)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(3);

BENCHMARK_MAIN();
