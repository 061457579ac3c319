/*
 * Small helpers for the network code: times, durations, rounding, asset addresses and the list of
 * installed apps. The last two read the configuration and the user from PlumoNetworkService and
 * give an empty text while these are missing.
 */
#include "user/network_utilities.h"

#include "core/texts/text.h"
#include "core/time/date_time.h"
#include "engine/objects/clock.h"
#include "services/validated_time.h"
#include "user/network_configuration.h"
#include "user/network_service.h"
#include "user/network_user.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Plumo::PlumoNetwork {

REGISTER_TYPE(LifecycleHelper)

double Timestamp::GetUnixTimestamp() { return std::trunc(GetUnixTimestampUnTruncated()); }
double Timestamp::GetUnixTimestampUnTruncated() { return engine::Clock::Utc(); }
double Timestamp::GetUTCDateTime() { return ValidatedTime::UtcTime(); }
// The start of the current day in UTC: with days of 86400 seconds, 90000 gives 86400.
double Timestamp::GetDateTime() { return std::floor(GetUTCDateTime() / DateTime::DAY) * DateTime::DAY; }

static double Now(bool unTruncated) {
    return unTruncated ? Timestamp::GetUnixTimestampUnTruncated() : Timestamp::GetUnixTimestamp();
}

void DurationTracker::Begin(bool unTruncated) { m_StartTime = Now(unTruncated); }
double DurationTracker::End(bool unTruncated) {
    m_EndTime = 0;
    return Now(unTruncated) - std::exchange(m_StartTime, 0);
}
double DurationTracker::CurrentTimeElapsed(bool unTruncated) {
    m_EndTime = Now(unTruncated);
    return m_EndTime - m_StartTime;
}

double MathExtensions::Truncate(double value) { return std::trunc(value); }
// Rounds despite its name: 1.239 gives 1.24, where the function below gives 1.23.
float MathExtensions::TruncateToTwoDecimals(float value) {
    return float(std::round(double(value) * PERCENTAGE) / PERCENTAGE);
}
float MathExtensions::TruncateTwoDecimalsNoRounding(float value) {
    return std::trunc(PERCENTAGE * value) / PERCENTAGE;
}

std::string URIExtensions::BuildAssetURI(std::string_view assetName) {
    const PlumoNetworkConfiguration* configuration = PlumoNetworkService::Configuration();
    return configuration ? ReplaceAll(configuration->BaseURI, "{0}", assetName) : std::string();
}

std::string AppFilter::ListOfInstalledApps() {
    const PlumoNetworkUser* user = PlumoNetworkService::User();
    return user ? user->UserTelemetry().ListOfInstalledApps : std::string();
}

bool AppFilter::IsAppInstalled(std::string_view app) {
    const std::string apps = ListOfInstalledApps();
    // Compares whole codes, so "AB" isn't found in "ABC,D".
    return !app.empty() && Contains(Split(apps, ","), app);
}

void AppFilter::MoveInstalledToEnd(std::vector<std::string>& apps) {
    // Stable, so both groups keep their order: with B installed, A, B, C becomes A, C, B.
    std::ranges::stable_partition(apps, [](const std::string& app) { return !IsAppInstalled(app); });
}

} // namespace Plumo::PlumoNetwork
