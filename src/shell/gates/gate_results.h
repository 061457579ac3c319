#pragma once
// The result of a gate as an event of its own, for places that report it themselves. How old the first player to be asked
// says to be is reported once per installation.
#include "shell/gates/gate_configuration.h"

namespace PlumoStudios::AgeGates {

struct TelemetryEvents {
    static void LogResult(const std::string& contextName, const std::string& location,
                          eChallengeType challengeType, eResult result, int failedAttempts,
                          const std::string& telemetryLocation = "");
    static void LogMixedGateEvents();
};

} // namespace PlumoStudios::AgeGates
