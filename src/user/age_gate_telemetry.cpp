#include "user/age_gate_telemetry.h"

#include "engine/objects/clock.h"
#include "engine/objects/runtime_scoped.h"
#include "services/telemetry/telemetry_facts.h"
#include "user/network_utilities.h"

#include <cmath>

namespace Plumo::Telemetry {

using PlumoStudios::Telemetry::TelemetryFacts;

static engine::RuntimeScoped<TelemetryFacts> s_Facts;
static engine::RuntimeScoped<double> s_GateOpened;

void AgeGateTelemetry::AddProperty(std::string_view key, std::string_view value) { s_Facts.Set(key, value); }
void AgeGateTelemetry::ClearAgeGateTelemetry() { s_Facts.Clear(); }

std::string AgeGateTelemetry::IsAppInstalled(std::string_view app) {
    return PlumoNetwork::AppFilter::IsAppInstalled(app) ? "true" : "false";
}

// --- The gate before settings and offers

void AgeGateTelemetry::OpenGate() {
    s_GateOpened = std::floor(engine::Clock::Utc());
    s_Facts.Log("OpenGate",
                {EntryPoint, EntryPointDetails, REWARD_GATE_LAYOUT, REWARD_GATE_TYPE, IS_REWARDED});
}

void AgeGateTelemetry::CloseGate() {
    AddProperty(Duration, std::to_string(int64_t(std::floor(engine::Clock::Utc()) - s_GateOpened)));
    s_GateOpened = 0;
    s_Facts.SetMissing(Attempts, "0");
    s_Facts.Log("CloseGate", {EntryPoint, EntryPointDetails, REWARD_GATE_LAYOUT, REWARD_GATE_TYPE,
                              IS_REWARDED, Attempts, Duration, CloseReason});
}

void AgeGateTelemetry::AttemptAgeGate() {
    s_Facts.SetMissing(Attempts, "0");
    s_Facts.SetMissing(EntryPointDetails, "N/A");
    for (const char* key : {ImageAttempts, CorrectImage, HubType, CreativeName, AppName})
        s_Facts.SetMissing(key, "NotCrossPromo");
    const std::string app = s_Facts.Get(AppName);
    const bool isApp = app != SETTINGS_NAME && app != STORE_NAME;
    AddProperty(AppCurrentlyInstalled, isApp ? IsAppInstalled(app) : "N/A");
    s_Facts.Log("AttemptGate",
                {EntryPoint, EntryPointDetails, GateType, AppName, Attempts, ImageAttempts, CorrectImage,
                 HubType, CreativeName, AppCurrentlyInstalled, Duration, AttemptResult});
}

// --- The gate before another app's store page

void AgeGateTelemetry::OpenExitGate() {
    AddProperty(AppCurrentlyInstalled, IsAppInstalled(s_Facts.Get(AppName)));
    s_Facts.Log("OpenExitGate",
                {EntryPoint, EntryPointDetails, AppName, HubType, CreativeName, AppCurrentlyInstalled});
}

void AgeGateTelemetry::CloseExitGate() {
    s_Facts.SetMissing(PARENT_POSITION_NUMBER, "0");
    s_Facts.SetMissing(Attempts, "0");
    AddProperty(AppCurrentlyInstalled, IsAppInstalled(s_Facts.Get(AppName)));
    s_Facts.Log("CloseExitGate", {EntryPoint, EntryPointDetails, AppName, HubType, CreativeName, Attempts,
                                  FirstAttemptCorrectAnswer, FirstAttemptImagesShown,
                                  SecondAttemptCorrectAnswer, SecondAttemptImagesShown,
                                  PARENT_POSITION_NUMBER, AppCurrentlyInstalled, Duration, CloseReason});
}

} // namespace Plumo::Telemetry
