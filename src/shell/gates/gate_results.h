#pragma once
// Telemetry events with a gate's result, for callers that report it themselves. Whether the player is under age is reported
// once per installation, after the first gate that asked for an age.
#include "shell/gates/gate_configuration.h"

namespace PlumoStudios::AgeGates {

struct TelemetryEvents {
    static void LogResult(const std::string& contextName, const std::string& location,
                          eChallengeType challengeType, eResult result, int failedAttempts,
                          const std::string& telemetryLocation = "");
    static void LogMixedGateEvents();
};

} // namespace PlumoStudios::AgeGates
