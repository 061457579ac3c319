// What a language costs: at start, when it is switched, and for each text and font that is looked up.
#include "core/start/core_services.h"
#include "engine/graphics/text_mesh.h"
#include "engine/host/files.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "localization/localization_service.h"
#include "localization/reference_data.h"
#include "temporary_content.h"

#include <benchmark/benchmark.h>

using namespace Plumo;
using Localization::Locales::Locale;

static void LoadReferenceData(benchmark::State& state) {
    const engine::Runtime runtime({.Content = {"content", "build/content"}});
    Localization::Locales::ReferenceData data;
    for (auto _ : state) data.Load();
}
BENCHMARK(LoadReferenceData)->Unit(benchmark::kMicrosecond);

static void WithService(benchmark::State& state, void (*measure)(benchmark::State&, ILocalizationService&)) {
    engine::Log::SetListener([](engine::eLogLevel, std::string_view) {});
    const TemporaryContent data; // of its own: the last run's language is no part of this one
    engine::Files::SetFolder(data.Folder());
    engine::Runtime runtime({.Content = {"content", "build/content"}});
    engine::Scenes::Load("Languages");
    while (!CoreServices::Get<ILocalizationService>()) runtime.Frame();
    measure(state, *CoreServices::Get<ILocalizationService>());
}

// With the texts of a whole card on screen.
static void Switch(benchmark::State& state, ILocalizationService& service) {
    const auto french = Locale::Parse("fr"), chinese = Locale::Parse("zh-Hant");
    for (auto _ : state) {
        service.SetLocale(french);
        service.SetLocale(chinese);
    }
}
BENCHMARK_CAPTURE(WithService, SwitchTwice, Switch)->Unit(benchmark::kMicrosecond);

static void GetText(benchmark::State& state, ILocalizationService& service) {
    for (auto _ : state) benchmark::DoNotOptimize(service.GetText("QUIT_CONFIRMATION_MESSAGE", ""));
}
BENCHMARK_CAPTURE(WithService, GetText, GetText);

static void GetFont(benchmark::State& state, ILocalizationService& service) {
    service.SetLocale(Locale::Parse("zh-Hant"));
    for (auto _ : state)
        benchmark::DoNotOptimize(service.GetFont(service.GetLocale(), engine::Font::Default()));
}
BENCHMARK_CAPTURE(WithService, GetFont, GetFont);

BENCHMARK_MAIN();
