// Reading a 5 MB document, compared with RapidJSON's own document reader.
#include "core/documents/json.h"

#include <benchmark/benchmark.h>
#include <rapidjson/document.h>

#include <random>

using namespace PlumoStudios::JsonUtilities;

// Built at the first call and kept. The fixed seed gives the same text in every run, so that
// results can be compared.
static const std::string& Document() {
    static const std::string document = [] {
        std::mt19937 random(1);
        const auto number = [&](int below) { return int(random() % unsigned(below)); };
        std::string text = "[";
        // The size is checked before a campaign is added, so the text ends at most one campaign
        // above 5,000,000 bytes.
        while (text.size() < 5'000'000) {
            Table campaign{{"Id", number(1000000)},
                           {"Name", "Campaign " + std::to_string(number(100000))},
                           {"Enabled", number(2) == 0},
                           {"Weight", number(1000) / 7.0},
                           {"StoreUrl", "https://store.example.com/apps/details?id=com.plumo.app" +
                                            std::to_string(number(99))},
                           {"Locales", engine::List{"en-US", "fr-FR", "zh-Hans-CN", "es-419"}}};
            engine::List frames;
            // Between 0 and 11 frames, so empty lists occur as well.
            for (int i = number(12); i > 0; --i)
                frames.push_back(Table{
                    {"x", number(4096)}, {"y", number(4096)}, {"w", number(512) / 2.0}, {"h", number(512)}});
            campaign.Set("Frames", frames);
            // A size of 1 means that only the bracket is there, and the first campaign gets no
            // comma.
            if (text.size() > 1) text += ", ";
            text += toJson(campaign);
        }
        return text + "]";
    }();
    return document;
}

static void ReadOurs(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(PlumoJson::jsonDecode(Document()));
    state.SetBytesProcessed(int64_t(state.iterations()) * int64_t(Document().size()));
}
BENCHMARK(ReadOurs)->Unit(benchmark::kMillisecond);

static void ReadRapidJson(benchmark::State& state) {
    for (auto _ : state) {
        rapidjson::Document document;
        // Without this flag RapidJSON converts numbers faster but may miss the last digits, which
        // the sevenths in Weight would show.
        document.Parse<rapidjson::kParseFullPrecisionFlag>(Document().c_str());
        benchmark::DoNotOptimize(document.HasParseError());
    }
    state.SetBytesProcessed(int64_t(state.iterations()) * int64_t(Document().size()));
}
BENCHMARK(ReadRapidJson)->Unit(benchmark::kMillisecond);

static void WriteOurs(benchmark::State& state) {
    // Decoded before the loop, so that only writing is timed. The bytes reported below are those
    // of the text that was read, not of the one written.
    const Value value = PlumoJson::jsonDecode(Document());
    for (auto _ : state) benchmark::DoNotOptimize(PlumoJson::jsonEncode(value));
    state.SetBytesProcessed(int64_t(state.iterations()) * int64_t(Document().size()));
}
BENCHMARK(WriteOurs)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
