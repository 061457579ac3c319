#pragma once
// The telemetry of the maker's network: installations, launches, returns after a long time, the device, and whether a
// search advertisement led here. Counts and dates are those of the network's user. Without a user nothing is
// reported.
#include "engine/objects/event.h"
#include "services/telemetry/telemetry_parameters.h"

#include <string>
#include <string_view>

namespace Plumo::PlumoNetwork::Telemetry {

class PlumoNetworkTelemetry {
public:
    static constexpr const char* ATTRIBUTION_TOKEN_SENT = "AttributionTokenSent"; // saved as true

    static void LogInstall(); // "FirstInstall" or "Reinstall", in an installation's first run
    static void Launch();
    static std::string InitialLaunchDate(); // "2024-01-31"; of this installation
    static void SetConnectionStatus(PlumoStudios::Telemetry::StoredParameters& eventProperties);
    static void SetHardwareInfoProperties();
    static bool GetIsLandscape();
    static std::string GetAudioOutputEntry(); // "Device", "Headphone", "Bluetooth", ...

    // --- A search advertisement led here; each once an installation
    static void PostAttributionTokenEvent(const std::string& token); // until the network has taken one
    static void LogIdentifySource();
};

// Reports returns from the background after the time that the network's configuration names.
class ResumeLaunch {
public:
    static void Init();

private:
    static void OnApplicationPaused(bool isPaused);
    static void LogTelemetry(double durationInBackground);
};

namespace PlayerDefinition {
std::string_view CountryTierByLocale(); // "T1EN"; by the store's country
} // namespace PlayerDefinition

namespace RevenueDefinition {
// Nothing is for sale in this game, so everybody is in the lowest tier.
inline std::string_view GetPlayerSpendingTier(float totalRevenue) { return "P00"; }
} // namespace RevenueDefinition

} // namespace Plumo::PlumoNetwork::Telemetry
