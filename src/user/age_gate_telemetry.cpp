/*
 * Collects properties of the age gates in one shared set and logs a chosen part of it with each
 * event. Callers add what they know first; the event methods then fill gaps with defaults, work
 * out durations and installed apps, and log. OpenGate stores the time from which CloseGate
 * computes the duration. Defaults and computed values go into the same set, so they remain for
 * later events until it is cleared.
 */
#include "user/age_gate_telemetry.h"

#include "engine/objects/clock.h"
#include "engine/objects/runtime_scoped.h"
#include "services/telemetry/event_parameters.h"
#include "user/network_utilities.h"

#include <cmath>

namespace Plumo::Telemetry {

using PlumoStudios::Telemetry::EventParameters;

static engine::RuntimeScoped<EventParameters> s_Parameters;
static engine::RuntimeScoped<double> s_GateOpened;

void AgeGateTelemetry::AddProperty(std::string_view key, std::string_view value) {
    s_Parameters.Set(key, value);
}
void AgeGateTelemetry::ClearAgeGateTelemetry() { s_Parameters.Clear(); }

std::string AgeGateTelemetry::IsAppInstalled(std::string_view app) {
    return PlumoNetwork::AppFilter::IsAppInstalled(app) ? "true" : "false";
}

// --- The gate before settings and offers

void AgeGateTelemetry::OpenGate() {
    // Rounded down to a whole second, as CloseGate does with its own time, so that the difference
    // is a whole number.
    s_GateOpened = std::floor(engine::Clock::Utc());
    s_Parameters.Log("OpenGate",
                     {EntryPoint, EntryPointDetails, REWARD_GATE_LAYOUT, REWARD_GATE_TYPE, IS_REWARDED});
}

void AgeGateTelemetry::CloseGate() {
    // Opened at 100.9 and closed at 103.2 gives 103 - 100, logged as "3". OpenGate must have run
    // before, as the time is 0 otherwise.
    AddProperty(Duration, std::to_string(int64_t(std::floor(engine::Clock::Utc()) - s_GateOpened)));
    s_GateOpened = 0;
    // Fills in a count when the gate added none, so that the event reports "0" rather than
    // "Unknown". A count that was added stays.
    s_Parameters.SetMissing(Attempts, "0");
    s_Parameters.Log("CloseGate", {EntryPoint, EntryPointDetails, REWARD_GATE_LAYOUT, REWARD_GATE_TYPE,
                                   IS_REWARDED, Attempts, Duration, CloseReason});
}

void AgeGateTelemetry::AttemptAgeGate() {
    s_Parameters.SetMissing(Attempts, "0");
    s_Parameters.SetMissing(EntryPointDetails, "N/A");
    // These describe a gate that promotes another app. Other gates don't set them, and the default
    // makes that visible in the event.
    for (const char* key : {ImageAttempts, CorrectImage, HubType, CreativeName, AppName})
        s_Parameters.SetMissing(key, "NotCrossPromo");
    const std::string app = s_Parameters.Get(AppName);
    // For "Settings" and "Store" there is no app to look for, so the event gets "N/A" instead of
    // "false".
    const bool isApp = app != SETTINGS_NAME && app != STORE_NAME;
    AddProperty(AppCurrentlyInstalled, isApp ? IsAppInstalled(app) : "N/A");
    s_Parameters.Log("AttemptGate",
                     {EntryPoint, EntryPointDetails, GateType, AppName, Attempts, ImageAttempts, CorrectImage,
                      HubType, CreativeName, AppCurrentlyInstalled, Duration, AttemptResult});
}

// --- The gate before another app's store page

void AgeGateTelemetry::OpenExitGate() {
    AddProperty(AppCurrentlyInstalled, IsAppInstalled(s_Parameters.Get(AppName)));
    s_Parameters.Log("OpenExitGate",
                     {EntryPoint, EntryPointDetails, AppName, HubType, CreativeName, AppCurrentlyInstalled});
}

void AgeGateTelemetry::CloseExitGate() {
    s_Parameters.SetMissing(PARENT_POSITION_NUMBER, "0");
    s_Parameters.SetMissing(Attempts, "0");
    // Asked again rather than taken from OpenExitGate, so the event tells whether the app is
    // installed at the time of closing.
    AddProperty(AppCurrentlyInstalled, IsAppInstalled(s_Parameters.Get(AppName)));
    s_Parameters.Log("CloseExitGate", {EntryPoint, EntryPointDetails, AppName, HubType, CreativeName,
                                       Attempts, FirstAttemptCorrectAnswer, FirstAttemptImagesShown,
                                       SecondAttemptCorrectAnswer, SecondAttemptImagesShown,
                                       PARENT_POSITION_NUMBER, AppCurrentlyInstalled, Duration, CloseReason});
}

} // namespace Plumo::Telemetry
