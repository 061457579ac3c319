// The save file with 1,000 values: writing it with its backup must take under 2 ms, reading it under 5 ms.
// Compared with what the disk alone takes for the same two files.
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/objects/runtime.h"
#include "services/saving/save_manager.h"

#include <benchmark/benchmark.h>

using namespace Plumo;

static constexpr int KEYS = 1000;
// Must name the file that Filled leaves behind, because Load and DiskAlone read it from there.
static constexpr const char* FILE_PATH = "files/SaveManager/appSaveFile.ssf";

// Stores 334 integers, 333 floats and 333 texts, then writes the file with the Save that takes no
// arguments. The manager is a single shared instance, so a further call overwrites the same keys.
static SaveManager& Filled() {
    SaveManager& saved = SaveManager::Instance();
    for (int i = 0; i < KEYS; ++i) {
        const std::string key = "Main_Menu_Value_" + std::to_string(i);
        saved.AddEncryptedKey(key);
        if (i % 3 == 0)
            saved.Save(key, i);
        else if (i % 3 == 1)
            saved.Save(key, float(i) / 7);
        else
            saved.Save(key, "a text of a usual length " + key);
    }
    saved.Save();
    return saved;
}

static void Save(benchmark::State& state) {
    SaveManager& saved = Filled();
    int round = 0;
    for (auto _ : state) {
        // Filled stored 0 under this key and round starts at 1, so the file never gets written
        // with unchanged values.
        saved.Save("Main_Menu_Value_0", ++round);
        saved.Save();
    }
}
BENCHMARK(Save)->Unit(benchmark::kMillisecond);

static void Load(benchmark::State& state) {
    Filled();
    for (auto _ : state) {
        // A new object in each round, so that nothing read earlier can be reused.
        SignedSaveFile file(FILE_PATH, {engine::Device::Id()});
        file.Load();
        benchmark::DoNotOptimize(file.IsTrusted());
    }
}
BENCHMARK(Load)->Unit(benchmark::kMillisecond);

static void DiskAlone(benchmark::State& state) {
    Filled();
    // Read once outside the loop, since the loop is to time writing alone: the same text twice,
    // for the file and its backup.
    const std::string text = *engine::Files::Read(FILE_PATH);
    for (auto _ : state) {
        engine::Files::Write("one", text);
        engine::Files::Write("two", text);
    }
}
BENCHMARK(DiskAlone)->Unit(benchmark::kMillisecond);

static void SaveOneValue(benchmark::State& state) {
    SaveManager& saved = Filled();
    int round = 0;
    for (auto _ : state) saved.Save("Main_Menu_Value_0", ++round);
}
BENCHMARK(SaveOneValue);

int main(int argc, char** argv) {
    // Lives in main so that it exists before the first benchmark and outlasts the last one.
    engine::Runtime runtime;
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
