// Reporting an event must stay under 5 microseconds, without an allocation, once the analytics client has started.
#include "allocations.h"
#include "engine/objects/runtime.h"
#include "services/configuration/configuration_manager.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/analytics_client.h"
#include "services/telemetry/event_catalogue.h"
#include "services/telemetry/metrix.h"

using namespace Plumo;

// The game writes events at the end of a frame; here that happens after every hundredth event, unmeasured.
template <class Function> static void Report(benchmark::State& state, Function&& report) {
    // A full batch goes through before counting starts, so that first-time allocations, and those
    // for room for a hundred events, are not blamed on the reports in the loop.
    for (int i = 0; i < 100; ++i) report();
    Telemetry::Metrix::AnalyticsClient::Flush();
    const AllocationCounter counter(state);
    int count = 0;
    for (auto _ : state) {
        report();
        if (++count % 100 != 0) continue;
        state.PauseTiming();
        // PauseTiming stops the clock but not the allocation count. The count is therefore kept
        // before the flush and put back after it, which leaves just the allocations of the
        // reports.
        const size_t allocations = s_Allocations;
        Telemetry::Metrix::AnalyticsClient::Flush();
        s_Allocations = allocations;
        state.ResumeTiming();
    }
}

static void PlainEvent(benchmark::State& state) {
    Report(state, [] { Telemetry::InGameActivity_Payoff_Received(); });
}
BENCHMARK(PlainEvent);

static void EventWithParameters(benchmark::State& state) {
    Report(state, [] { Telemetry::InGameHome_Button("COUNTING_SHEEP", "the children's bedroom"); });
}
BENCHMARK(EventWithParameters);

// Reports the start again and again, with no matching end in between.
static void TimedEvent(benchmark::State& state) {
    Report(state, [] { Telemetry::InGameTime_Activity_Cat_Start(); });
}
BENCHMARK(TimedEvent);

// Unlike in Report, the flush is inside the measured time here, so a round is the price of a
// hundred events together with writing them.
static void WriteHundredEvents(benchmark::State& state) {
    for (auto _ : state) {
        for (int i = 0; i < 100; ++i) Telemetry::InGameActivity_Select("COUNTING_SHEEP");
        Telemetry::Metrix::AnalyticsClient::Flush();
    }
}
BENCHMARK(WriteHundredEvents)->Unit(benchmark::kMicrosecond);

static void ReadTunable(benchmark::State& state) {
    // Fetched before the loop, so that the lookup of the value is timed without that of the
    // instance.
    auto& numbers = PlumoStudios::Configurations::ConfigurationManager::Instance();
    const AllocationCounter counter(state);
    for (auto _ : state) benchmark::DoNotOptimize(numbers.GetFloatValue("ItemMoveBackSpeed", 800));
}
BENCHMARK(ReadTunable);

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    engine::Runtime runtime({.Content = {"content"}});
    SaveManager::PrewarmInstance();
    PlumoStudios::Telemetry::PlumoTelemetry::Initialize();
    Telemetry::Metrix::MetrixWrapper::Load();
    // The set-up above and one whole frame are over before any benchmark runs, which keeps
    // start-up work out of the first results.
    runtime.Frame();
    benchmark::RunSpecifiedBenchmarks();
}
