/*
 * Reports how a gate ended to telemetry. Each result goes out twice: as an event whose name holds
 * the challenge type and the result, and as an event that carries them as parameters. The first
 * result of an AGE challenge also sends the under-age events, and a flag in the save data keeps
 * later results from repeating them.
 */
#include "shell/gates/gate_results.h"

#include "ads/advertisement_helper.h"
#include "core/texts/text.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"

namespace PlumoStudios::AgeGates {

using Telemetry::PlumoTelemetry;
using Telemetry::TelemetryEvent;

// These strings end up in event names and parameters, so changing one also changes what the
// telemetry is grouped by. A cancelled gate is reported as "Closed".
static const char* ResultName(eResult result) {
    switch (result) {
    case eResult::SUCCESS: return "Success";
    case eResult::FAILED: return "Failed";
    case eResult::CANCELLED: return "Closed";
    }
    return "";
}

void TelemetryEvents::LogResult(const std::string& contextName, const std::string& location,
                                eChallengeType challengeType, eResult result, int failedAttempts,
                                const std::string& telemetryLocation) {
    const std::string type(engine::NameOf(challengeType)), name = ResultName(result);
    // A context such as "ShopAgeGate" is shortened to "AgeGate", while "Shop" stays as it is.
    TelemetryEvent event(contextName.find("AgeGate") != contextName.npos ? "AgeGate" : contextName);
    if (!location.empty()) event.AddParameter("Location", location);
    event.AddParameter("Age Gate Result", name);
    event.AddParameter("Failed Attempts", std::to_string(failedAttempts));
    event.AddParameter("Challenge Type", type);
    // With the location "Shop", a solved AGE gate logs "Shop.AgeGate.AGE.Success"; without one the
    // name starts at "AgeGate", with no leading dot.
    const std::string prefix = telemetryLocation.empty() ? "" : telemetryLocation + ".";
    PlumoTelemetry::LogEvent(prefix + "AgeGate." + type + "." + name, event.GetParameters());
    PlumoTelemetry::LogEvent(event);

    constexpr const char* MIXED_GATE_TELEMETRY_SENT = "MixedGateTelemetrySent";
    Plumo::SaveManager& saved = Plumo::SaveManager::Instance();
    // Any result counts here, a failed or cancelled one too. LogMixedGateEvents doesn't look at
    // the flag itself, so a direct call sends its events each time.
    if (challengeType != eChallengeType::AGE || saved.ContainsKey(MIXED_GATE_TELEMETRY_SENT)) return;
    saved.Save(MIXED_GATE_TELEMETRY_SENT, true);
    LogMixedGateEvents();
}

void TelemetryEvents::LogMixedGateEvents() {
    const bool isUnderage = Plumo::Advertisements::AdvertisementHelper::IsUnderage();
    PlumoTelemetry::LogEvent(isUnderage ? "MixedGate.UnderAge" : "MixedGate.OverAge");
    PlumoTelemetry::LogEvent("MixedGate", {{"IsUnderage", Plumo::ToText(isUnderage)}});
}

} // namespace PlumoStudios::AgeGates
