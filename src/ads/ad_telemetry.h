#pragma once
// Telemetry events about advertisements, and the clocks that their rules use.
#include "ads/ad_entry.h"
#include "core/time/timer.h"

#include <string>

namespace PlumoStudios::Telemetry {
class TelemetryEvent;
}

namespace Plumo::Advertisements {

struct AdTelemetryData {
    std::string EventName; // empty: "UNKNOWN", as for the service
    AdConfig::AdEntry Entry;
    std::string ServiceName;
    bool IncludeMediationData = false; // type, location and service as parameters, not in the name
    std::string AdDuration;
};

namespace AdvertisementTelemetry {
inline constexpr const char* AD_PROMPT = "ADPROMPT";
PlumoStudios::Telemetry::TelemetryEvent GetTelemetryEvent(const AdTelemetryData& data);
void SaveAdCount(AdConfig::AdType type); // one more was watched
} // namespace AdvertisementTelemetry

// Counts the minutes in which the game was on the screen.
class PlayTimeTracker final : public engine::Object {
public:
    static constexpr const char* TOTAL_PLAY_TIME = "TotalPlayTime";
    PlayTimeTracker();
    void StartTimer();

private:
    void OnUpdate() { m_AdTimer.Update(); }
    void SaveTimer();
    Timer m_AdTimer{60, true};
};

// Whole seconds since 1970, and since such a moment.
namespace AdUtils {
double GetUnixTimestamp();
double GetSecondsSinceDisplayed(double lastShownTime); // negative when that lies ahead
double GetSecondsSinceInitialization(double initializationTime);
double GetValidatedSecondsSinceDisplayed(double lastShownTime); // by ValidatedTime, not the device's clock
// As it is saved: a float, which is only precise to about two minutes.
float GetValidatedUnixTimestamp();
} // namespace AdUtils

} // namespace Plumo::Advertisements
