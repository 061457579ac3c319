/*
 * Gathers facts about the age gates one by one and logs them in events, each with its own list of
 * keys. Callers add what they know beforehand; the methods here fill in defaults, the duration and
 * whether the app is installed. The facts stay from one event to the next until they are cleared,
 * so a new gate should begin with ClearAgeGateTelemetry.
 */
#include "services/telemetry/age_gate_telemetry.h"

#include "engine/objects/clock.h"
#include "engine/objects/per_run.h"
#include "network/user/network_utilities.h"
#include "services/telemetry/plumo_telemetry.h"

#include <cmath>
#include <initializer_list>

namespace Plumo::Telemetry {

using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::StoredParameters;

static engine::PerRun<StoredParameters> s_Facts;
static engine::PerRun<double> s_GateOpened;

void AgeGateTelemetry::AddProperty(std::string_view key, std::string_view value) { s_Facts.Set(key, value); }
void AgeGateTelemetry::ClearAgeGateTelemetry() { s_Facts.Clear(); }

static void Log(const char* event, std::initializer_list<const char*> keys) {
    StoredParameters parameters;
    for (const char* key : keys) {
        const std::string* fact = s_Facts.Find(key);
        // A missing fact is sent as "Unknown", so events of one name have the same keys each time.
        parameters.Set(key, fact ? *fact : "Unknown");
    }
    PlumoTelemetry::LogEvent(event, parameters);
}
static void AddMissing(const char* key, const char* value) {
    // The default becomes a fact itself: later events see it too, until AddProperty replaces it or
    // the facts are cleared.
    if (!s_Facts.Find(key)) s_Facts.Set(key, value);
}
static std::string NameOfApp() {
    const std::string* name = s_Facts.Find(AgeGateTelemetry::AppName);
    return name ? *name : std::string();
}

std::string AgeGateTelemetry::IsAppInstalled(std::string_view app) {
    return PlumoNetwork::AppFilter::IsAppInstalled(app) ? "true" : "false";
}

// --- The gate before settings and offers

void AgeGateTelemetry::OpenGate() {
    // CloseGate counts from this time, so this must be called before it.
    s_GateOpened = std::floor(engine::Clock::Utc());
    Log("OpenGate", {EntryPoint, EntryPointDetails, REWARD_GATE_LAYOUT, REWARD_GATE_TYPE, IS_REWARDED});
}

void AgeGateTelemetry::CloseGate() {
    // Both times are rounded down before the subtraction, which gives whole seconds: opened at
    // 100.9 and closed at 103.2 makes 3.
    AddProperty(Duration, std::to_string(int64_t(std::floor(engine::Clock::Utc()) - s_GateOpened)));
    s_GateOpened = 0;
    AddMissing(Attempts, "0");
    Log("CloseGate", {EntryPoint, EntryPointDetails, REWARD_GATE_LAYOUT, REWARD_GATE_TYPE, IS_REWARDED,
                      Attempts, Duration, CloseReason});
}

void AgeGateTelemetry::AttemptAgeGate() {
    AddMissing(Attempts, "0");
    AddMissing(EntryPointDetails, "N/A");
    for (const char* key : {ImageAttempts, CorrectImage, HubType, CreativeName, AppName})
        AddMissing(key, "NotCrossPromo");
    const std::string app = NameOfApp();
    // Settings and store are no apps that could be installed, so they get "N/A".
    const bool isApp = app != SETTINGS_NAME && app != STORE_NAME;
    AddProperty(AppCurrentlyInstalled, isApp ? IsAppInstalled(app) : "N/A");
    Log("AttemptGate", {EntryPoint, EntryPointDetails, GateType, AppName, Attempts, ImageAttempts,
                        CorrectImage, HubType, CreativeName, AppCurrentlyInstalled, Duration, AttemptResult});
}

// --- The gate before another app's store page

void AgeGateTelemetry::OpenExitGate() {
    // Looked up at opening and again at closing, as the app may have been installed in between;
    // the later answer replaces the earlier one.
    AddProperty(AppCurrentlyInstalled, IsAppInstalled(NameOfApp()));
    Log("OpenExitGate",
        {EntryPoint, EntryPointDetails, AppName, HubType, CreativeName, AppCurrentlyInstalled});
}

void AgeGateTelemetry::CloseExitGate() {
    AddMissing(PARENT_POSITION_NUMBER, "0");
    AddMissing(Attempts, "0");
    AddProperty(AppCurrentlyInstalled, IsAppInstalled(NameOfApp()));
    // Unlike CloseGate, this works out no duration: it logs the fact as it was added, or
    // "Unknown".
    Log("CloseExitGate",
        {EntryPoint, EntryPointDetails, AppName, HubType, CreativeName, Attempts, FirstAttemptCorrectAnswer,
         FirstAttemptImagesShown, SecondAttemptCorrectAnswer, SecondAttemptImagesShown,
         PARENT_POSITION_NUMBER, AppCurrentlyInstalled, Duration, CloseReason});
}

} // namespace Plumo::Telemetry
