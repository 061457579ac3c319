#pragma once
// Helpers that the parts of the maker's network share: times, durations, rounding, the URLs of its files, and which
// of the maker's apps are on the device. (A downloaded texture's sprite is engine::Sprite::Whole.)
#include "core/patterns/singleton.h"
#include "engine/objects/runtime_scoped.h"

#include <string>
#include <string_view>
#include <vector>

namespace Plumo::PlumoNetwork {

// Whole seconds by the device's clock, for durations; dates by the trusted time.
namespace Timestamp {
double GetUnixTimestamp();
double GetUnixTimestampUnTruncated(); // with its fraction
double GetUTCDateTime();              // as in core/time/date_time.h
double GetDateTime();                 // the day's beginning
} // namespace Timestamp

// Measures one duration at a time, in seconds. End without Begin gives the time since 1970.
class DurationTracker {
public:
    void Begin(bool unTruncated);
    double End(bool unTruncated);
    double CurrentTimeElapsed(bool unTruncated);

private:
    double m_StartTime = 0, m_EndTime = 0;
};

// Raises an event when the application goes to the background (true) and comes back (false).
class LifecycleHelper final : public SingletonComponent<LifecycleHelper> {
public:
    inline static engine::RuntimeScoped<engine::Event<bool>> OnApplicationPaused;
    static void Init() { PrewarmInstance(); }
    void OnPause(bool isPaused) override { OnApplicationPaused(isPaused); }
};

namespace MathExtensions {
inline constexpr int PERCENTAGE = 100;
double Truncate(double value);                    // toward zero
float TruncateToTwoDecimals(float value);         // rounds, halves away from zero
float TruncateTwoDecimalsNoRounding(float value); // toward zero
} // namespace MathExtensions

namespace URIExtensions {
// The URL of the network's file of that name; empty while the network has no URL.
std::string BuildAssetURI(std::string_view assetName);
} // namespace URIExtensions

namespace AppFilter {
std::string ListOfInstalledApps();         // three-letter codes, joined by ","; empty without a user
bool IsAppInstalled(std::string_view app); // by its code
void MoveInstalledToEnd(std::vector<std::string>& apps);
} // namespace AppFilter

} // namespace Plumo::PlumoNetwork
