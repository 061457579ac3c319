#pragma once
// What is reported about advertisements, and the times that their rules go by.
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
    bool IncludeMediationData = false; // as parameters; else they are part of the name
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
double GetSecondsSinceDisplayed(double lastShownTime);          // negative when that lies ahead
double GetValidatedSecondsSinceDisplayed(double lastShownTime); // by the clock that nobody can move
// As it is saved: steps of about two minutes.
float GetValidatedUnixTimestamp();
} // namespace AdUtils

} // namespace Plumo::Advertisements
