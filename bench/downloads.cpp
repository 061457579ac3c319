// What it costs the game's own thread that fifty pictures of 512 x 512 arrive: the longest frame.
#include "engine/host/files.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "engine/objects/vectors.h"
#include "engine/picture/texture.h"
#include "network/downloads/content_provider.h"
#include "pack.h"
#include "servers/file_server.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <random>

using namespace Plumo::PlumoNetwork;

static double Now() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

static void FiftyPicturesArrive(benchmark::State& state) {
    engine::Log::SetListener([](engine::eLogLevel, std::string_view) {});
    Pack served;
    FileServer server(served.Folder());
    std::vector<std::string> addresses;
    engine::Picture picture(512, 512);
    std::minstd_rand chance;
    for (int i = 0; i < 50; ++i) {
        for (engine::Color32& c : picture.Pixels)
            c = {uint8_t(chance() >> 12 & 15), uint8_t(i * 5), 200, 255};
        const std::string name = "/prod/" + std::to_string(i) + ".png";
        served.Write(name.substr(1), "");
        picture.Save(served.Folder() + name);
        addresses.push_back(server.Url(name));
    }
    std::vector<double> frames;
    for (auto _ : state) {
        const Pack data; // the last run's files are no part of this one
        engine::Files::SetFolder(data.Folder());
        engine::Runtime runtime;
        PlumoNetworkContentProvider::Download(addresses, {}, false);
        std::vector<std::shared_ptr<engine::Texture>> textures;
        while (textures.empty()) {
            const double begin = Now();
            runtime.Frame();
            if (PlumoNetworkContentProvider::ActiveRequestsCount() == 0)
                for (const std::string& address : addresses)
                    textures.push_back(PlumoNetworkContentProvider::GetTextureForRemoteURI(address));
            frames.push_back(Now() - begin);
        }
    }
    std::ranges::sort(frames, std::greater<>());
    state.counters["longest ms"] = frames[0] * 1000;
    state.counters["frames over 1 ms"] =
        double(std::ranges::count_if(frames, [](double f) { return f > 1e-3; }));
    state.counters["frames"] = double(frames.size());
}
BENCHMARK(FiftyPicturesArrive)->Unit(benchmark::kMillisecond)->Iterations(10);

BENCHMARK_MAIN();
