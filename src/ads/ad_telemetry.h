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
    std::string EventName; // reported as "UNKNOWN" if empty, like ServiceName
    AdConfig::AdEntry Entry;
    std::string ServiceName;
    bool IncludeMediationData = false; // type, location and service as parameters, not in the name
    std::string AdDuration;
};

namespace AdvertisementTelemetry {
inline constexpr const char* AD_PROMPT = "ADPROMPT";
PlumoStudios::Telemetry::TelemetryEvent GetTelemetryEvent(const AdTelemetryData& data);
void SaveAdCount(AdConfig::AdType type); // counts a watched advertisement
} // namespace AdvertisementTelemetry

// Counts the minutes for which the game has been in the foreground.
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

// Times in whole seconds since 1970, and the seconds that have passed since such a time.
namespace AdUtils {
double GetUnixTimestamp();
double GetSecondsSinceDisplayed(double lastShownTime); // negative for a time in the future
double GetSecondsSinceInitialization(double initializationTime);
double GetValidatedSecondsSinceDisplayed(double lastShownTime); // by ValidatedTime, not the device's clock
// As a float, as it is saved: precise to about two minutes only.
float GetValidatedUnixTimestamp();
} // namespace AdUtils

} // namespace Plumo::Advertisements
