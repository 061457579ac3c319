/*
 * Turns the stored user record and the state of the device into telemetry events.
 * PlumoNetworkUser::LogInitEvents drives the main path: LogInstall runs first, decides whether
 * this is a first installation and keeps the answer in s_IsFirstInstall, and Launch reads that
 * flag two seconds later. The two search advertisement reports read it as well, and each leaves a
 * saved mark so that a finished report isn't repeated. After the launch, ResumeLaunch listens for
 * pauses and reports a return that took long enough, with the same basic parameters as a launch.
 */
#include "user/network_telemetry.h"

#include "core/documents/json.h"
#include "core/texts/digest.h"
#include "core/texts/text.h"
#include "core/time/date_time.h"
#include "engine/host/device.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "platform/hardware_manager.h"
#include "platform/store_localization.h"
#include "platform/utils.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"
#include "user/hardware_settings.h"
#include "user/network_api.h"
#include "user/network_configuration.h"
#include "user/network_service.h"
#include "user/network_user.h"
#include "user/network_utilities.h"

#include <cmath>
#include <cstdlib>

namespace Plumo::PlumoNetwork::Telemetry {

using PlumoStudios::JsonUtilities::PlumoJson;
using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::StoredParameters;

static constexpr const char* FIRST_LAUNCH_DATE_KEY = "PlumoNetworkFirstLaunchDate";
static constexpr const char* UNKNOWN = "Unknown";

// LogInstall is the one place that can make this true; CheckFirstInstall only clears it. It isn't
// saved, so the order within a run matters: whatever reads it before LogInstall gets false.
static engine::RuntimeScoped<bool> s_IsFirstInstall; // found out in an installation's first run, else false

// The day is that of UTC, so near midnight it can differ from the date that the player sees.
static std::string Today() { return DateTime::ToDateText(Timestamp::GetUTCDateTime()); }
static const char* BoolText(bool value) { return value ? "true" : "false"; }

// --- Installations and launches

void PlumoNetworkTelemetry::SetConnectionStatus(StoredParameters& eventProperties) {
    // Indexed by the number of the reachability below: the order must follow
    // engine::eReachability, and a new value there needs an entry here, or the index runs past the
    // end.
    static constexpr const char* TYPES[] = {"No Connection", "cellular", "wifi"};
    const engine::eReachability network = engine::Device::Profile().Reachability;
    eventProperties.Set("connection_status", network == engine::eReachability::NONE ? "offline" : "online");
    eventProperties.Set("connection_type", TYPES[int(network)]);
}

// The first call fixes the date and later calls return the stored one, so the date is that of the
// first report that asked for it.
std::string PlumoNetworkTelemetry::InitialLaunchDate() {
    SaveManager& saved = SaveManager::Instance();
    if (!saved.ContainsKey(FIRST_LAUNCH_DATE_KEY)) saved.Save(FIRST_LAUNCH_DATE_KEY, Today());
    return saved.Load(FIRST_LAUNCH_DATE_KEY, Today());
}

// Needs the counts that LoadTelemetryData has already raised for this run, so
// InitializeUserTelemetry must come before it.
void PlumoNetworkTelemetry::LogInstall() {
    PlumoNetworkUser* user = PlumoNetworkService::User();
    if (!user || !user->IsNewInstallation()) return;
    PlumoNetworkTracking& record = user->UserTelemetry();
    // A restored id means that the user had the game before, even if the record counts no other installation. If this
    // isn't the first launch, the id was created in a run that ended before this function, so it still counts as new.
    const bool isIdNew = record.PlumoIDCreated || !SaveManager::Instance().IsFirstLaunch();
    // A fresh record holds 1 installation and 1 launch here, which gives "FirstInstall". A record
    // carried over from an earlier installation with 1 and 5 has become 2 and 6, which gives
    // "Reinstall".
    s_IsFirstInstall = isIdNew && record.TotalNbInstall <= 1 && record.TotalNbLaunch <= 1;
    // A restored id with a record that knows of one installation: the count goes from 1 to 2, so
    // that the event doesn't report a reinstallation with a total of 1.
    if (!isIdNew && record.TotalNbInstall <= 1) ++record.TotalNbInstall;

    StoredParameters parameters({{"projectID", record.ProjectID},
                                 {"plumoID", record.PlumoID},
                                 {"icloud_enabled", ToText(record.iCloudEnabled)},
                                 {"total_nb_install", std::to_string(record.TotalNbInstall)},
                                 {"reinstall", BoolText(!s_IsFirstInstall)},
                                 {"install_date", Today()}});
    SetConnectionStatus(parameters);
    PlumoTelemetry::LogEvent(s_IsFirstInstall ? "FirstInstall" : "Reinstall", parameters);
    // From here on this is the date of the present installation, also after a reinstallation;
    // FirstTimeInstallDate keeps the older one. PostAttributionTokenEvent and LogIdentifySource
    // send it, and the save below also keeps the count corrected above.
    record.InitialInstallDate = Today();
    user->SaveTelemetry();
}

// Shared by Launch and ResumeLaunch::LogTelemetry. Building the parameters also saves the initial
// launch date if there is none yet, so it needs a SaveManager.
static StoredParameters LaunchParameters(const PlumoNetworkTracking& record) {
    return StoredParameters({{"projectID", record.ProjectID},
                             {"plumoID", record.PlumoID},
                             {"initial_launch_date", PlumoNetworkTelemetry::InitialLaunchDate()},
                             {"total_nb_install", std::to_string(record.TotalNbInstall)},
                             {"total_nb_launch", std::to_string(record.TotalNbLaunch)}});
}

// Runs from a delayed call, so the user and the SaveManager are tested again here.
void PlumoNetworkTelemetry::Launch() {
    PlumoNetworkUser* user = PlumoNetworkService::User();
    if (!user || SaveManager::IsInstanceNull()) return;
    const bool isFirst = user->IsNewInstallation();
    PlumoNetworkTracking& record = user->UserTelemetry();
    // The count is 0 when the record was damaged and began anew while the mark of the first
    // installation was still stored: LoadTelemetryData then adds nothing.
    if (record.TotalNbInstall == 0) record.TotalNbInstall = 1;

    StoredParameters parameters = LaunchParameters(record);
    // In an installation's first run exactly one of these two is "true"; in later runs both are
    // "false".
    parameters.Set("launch_from_first_install", BoolText(isFirst && s_IsFirstInstall));
    parameters.Set("launch_from_reinstall", BoolText(isFirst && !s_IsFirstInstall));
    SetConnectionStatus(parameters);
    SetHardwareInfoProperties();
    PlumoTelemetry::LogEvent("Launch", parameters);
}

// --- Search advertisements

static engine::RuntimeScoped<std::shared_ptr<engine::HttpRequest>> s_TokenRequest;

// Lowers the flag and never raises it: a second installation or a second launch rules out a first
// installation.
static void CheckFirstInstall(const PlumoNetworkTracking& record) {
    if (record.TotalNbInstall > 1 || record.TotalNbLaunch > 1) s_IsFirstInstall = false;
}

// Any status but 200 leaves the mark unset, so a later call of PostAttributionTokenEvent sends a
// token again.
static void OnTokenPosted(engine::HttpRequest& request) {
    if (request.Status() == 200)
        SaveManager::Instance().Save(PlumoNetworkTelemetry::ATTRIBUTION_TOKEN_SENT, true);
}

// Gives up silently without a user, settings or an API address, and leaves no mark then, so that a
// later call can still succeed. The mark comes with the answer, in OnTokenPosted, and not when the
// request is sent.
void PlumoNetworkTelemetry::PostAttributionTokenEvent(const std::string& token) {
    const PlumoNetworkUser* user = PlumoNetworkService::User();
    const PlumoNetworkSettings* settings = PlumoNetworkInitializer::Settings();
    if (!user || !settings || settings->m_ApiUrl.empty()) return;
    if (SaveManager::Instance().Load(ATTRIBUTION_TOKEN_SENT, false)) return;
    const PlumoNetworkTracking& record = user->UserTelemetry();
    CheckFirstInstall(record);
    const char* stage = record.ProjectID == "QWT" ? "dev" : "live"; // the network's own test project
    // The format supplies the slash after the API address, so the setting should end without one.
    // The id and the project are encoded because they stand in the query.
    const std::string url =
        Format("{0}/{1}/v1/ios-search-ads-attribution?id={2}&app={3}", settings->m_ApiUrl, stage,
               PercentEncoded(user->PlumoNetworkID()), PercentEncoded(record.ProjectID));
    const engine::Table body{{"token", token},
                             {"is_dev", ToText(PlumoNetworkAPI::IsInternalDevice())},
                             {"icloud_enabled", ToText(record.iCloudEnabled)},
                             {"plumoID", record.PlumoID},
                             {"projectID", record.ProjectID},
                             {"type", "UA"},
                             {"source", "SearchAds"},
                             {"total_nb_install", std::to_string(record.TotalNbInstall)},
                             {"reinstall", BoolText(!s_IsFirstInstall)},
                             {"install_date", record.InitialInstallDate}};
    // The static pointer keeps a share in the request after this function has returned; another
    // post replaces it.
    s_TokenRequest = PlumoNetworkAPI::Post(url, *PlumoJson::jsonEncode(body));
    s_TokenRequest->OnDone.Add(&OnTokenPosted);
}

// The mark is saved after the event is logged: a run that ends between the two reports again
// instead of losing the report.
void PlumoNetworkTelemetry::LogIdentifySource() {
    static constexpr const char* LOGGED_KEY = "LoggedIdentifySource";
    const PlumoNetworkUser* user = PlumoNetworkService::User();
    if (!user || SaveManager::Instance().Load(LOGGED_KEY, false)) return;
    const PlumoNetworkTracking& record = user->UserTelemetry();
    CheckFirstInstall(record);
    PlumoTelemetry::LogEvent("IdentifySource", {{"projectID", record.ProjectID},
                                                {"plumoID", record.PlumoID},
                                                {"type", "UA"},
                                                {"source", "SearchAds"},
                                                {"icloud_enabled", ToText(record.iCloudEnabled)},
                                                {"total_nb_install", std::to_string(record.TotalNbInstall)},
                                                {"reinstall", BoolText(!s_IsFirstInstall)},
                                                {"install_date", record.InitialInstallDate}});
    SaveManager::Instance().Save(LOGGED_KEY, true);
}

// --- The device

// Rounds up values slightly below a percentage: 0.57f is less than 0.57, but 57%.
static std::string Percent(double fraction) { return std::to_string(int(fraction * 100 + 0.001)) + "%"; }
// Whole units of 1048576 bytes, the rest dropped: 1572864 bytes give "1".
static std::string Megabytes(int64_t bytes) { return std::to_string(bytes / 1048576); }

// The offset is the local time less UTC, in seconds. Rounding removes the small error of
// subtracting two large doubles, and the parts are taken from the absolute value so that the minus
// sign appears once: 19800 gives "UTC05:30:00" and -12600 gives "UTC-03:30:00".
static std::string TimeZone() {
    const double utc = Timestamp::GetUTCDateTime();
    const int offset = int(std::lround(DateTime::ToLocal(utc) - utc)), seconds = std::abs(offset);
    return Format("UTC{0}{1:00}:{2:00}:{3:00}", offset < 0 ? "-" : "", seconds / 3600, seconds / 60 % 60,
                  seconds % 60);
}

static std::string_view BatteryState(const engine::DeviceProfile& device) {
    using enum engine::eBatteryState;
    // A device that still charges at level 1 is reported as full.
    const bool isFull = device.BatteryState == Charging && device.BatteryLevel == 1;
    return engine::NameOf(isFull ? Full : device.BatteryState);
}

// Reduces the many names of devices to a few kinds. "Bluetooth" is looked for first, so a name
// with both words counts as Bluetooth; a name that fits no kind is returned unchanged.
std::string PlumoNetworkTelemetry::GetAudioOutputEntry() {
    const std::string name = Utils::GetDeviceAudioOutput();
    if (name.empty()) return UNKNOWN;
    if (name == "Speaker" || name == "Speakers") return "Device";
    for (const char* kind : {"Bluetooth", "Headphone"})
        if (name.find(kind) != name.npos) return kind;
    return name;
}

void PlumoNetworkTelemetry::SetHardwareInfoProperties() {
    const engine::DeviceProfile& device = engine::Device::Profile();
    const std::string architecture = Utils::GetAndroidDeviceArchitecture();
    // Both storage figures below come from the free space: 32 GiB free of 128 GiB give "32768" and
    // "25%". A total of 0 counts as unknown, which also keeps the division from a zero divisor.
    const int64_t total = Utils::GetTotalDeviceSpace(), free = Utils::GetAvailableFreeSpace();
    const auto orUnknown = [](bool isKnown, const std::string& text) { return isKnown ? text : UNKNOWN; };
    PlumoTelemetry::SetUserProperties(
        {{"DEVICE_RAM", orUnknown(device.MemoryMegabytes > 0, std::to_string(device.MemoryMegabytes))},
         {"DEVICE_ARCHITECTURE", orUnknown(!architecture.empty(), architecture)},
         {"DEVICE_TOTAL_STORAGE", orUnknown(total > 0, Megabytes(total))},
         {"DEVICE_CURRENT_STORAGE", Megabytes(free)},
         {"DEVICE_REMAINING_STORAGE", total > 0 ? Percent(double(free) / double(total)) : UNKNOWN},
         {"DEVICE_TIMEZONE", TimeZone()},
         {"DEVICE_BATTERY_STATE", BatteryState(device)},
         {"DEVICE_BATTERY_LEVEL", device.BatteryLevel < 0 ? "NoBattery" : Percent(device.BatteryLevel)},
         {"DEVICE_ASPECTRATIO", PlumoNetworkHardwareSettings::GetAspectRatio()},
         {"DEVICE_VOLUME_SOURCE", GetAudioOutputEntry()},
         {"DEVICE_VOLUME_LEVEL", Percent(Utils::GetDeviceVolume())}});
}

bool PlumoNetworkTelemetry::GetIsLandscape() { return !HardwareManager::IsPortrait(); }

// --- Returns from the background

static engine::RuntimeScoped<double> s_ToBackgroundTimeStamp; // 0 in the foreground

void ResumeLaunch::Init() {
    // Removing the handler first keeps it registered once, however often Init is called.
    LifecycleHelper::OnApplicationPaused.Remove(&ResumeLaunch::OnApplicationPaused);
    LifecycleHelper::OnApplicationPaused.Add(&ResumeLaunch::OnApplicationPaused);
}

void ResumeLaunch::OnApplicationPaused(bool isPaused) {
    const double now = Timestamp::GetUTCDateTime();
    // Read before the next line overwrites it. The stored time is cleared on every return, even
    // when no configuration is there, so an old pause can't be measured twice.
    const double left = s_ToBackgroundTimeStamp;
    s_ToBackgroundTimeStamp = isPaused ? now : 0;
    const PlumoNetworkConfiguration* configuration = PlumoNetworkService::Configuration();
    // A time of 0 means that the pause wasn't seen, for example because it began before Init.
    if (isPaused || left == 0 || !configuration) return;
    // With an interval of 1800 seconds, a pause at 1000 and a return at 2900 are reported as 1900
    // seconds; a return at 2700 is not reported.
    if (now - left >= configuration->ResumeLaunchInterval) LogTelemetry(now - left);
}

// Names the place where the player comes back, by the view on top. No view gives an empty key,
// which ends as "GameLoop" like every key not listed.
static std::string_view EntryPoint() {
    const View* view = FlowManager::ViewOnTop();
    const std::string_view key = view ? view->Key() : std::string_view();
    if (key == "LANDING_PAGE" || key == "CROSS_PROMO_DRAWER") return "LandingPage";
    if (key == "SETTINGS") return "Settings";
    if (key == "AGE_GATE") return "AgeGate";
    return "GameLoop";
}

void ResumeLaunch::LogTelemetry(double durationInBackground) {
    const PlumoNetworkUser* user = PlumoNetworkService::User();
    if (!user) return;
    StoredParameters parameters = LaunchParameters(user->UserTelemetry());
    // The duration arrives in seconds and is sent in minutes, rounded to two decimals: 1900
    // becomes 31.67.
    const float minutes = MathExtensions::TruncateToTwoDecimals(float(durationInBackground / 60));
    parameters.Set("duration_minimized", Format("{0}", minutes));
    PlumoNetworkTelemetry::SetConnectionStatus(parameters);
    parameters.Set("resume_entry_point", EntryPoint());
    PlumoTelemetry::LogEvent("ResumeLaunch", parameters);
}

// --- The player

std::string_view PlayerDefinition::CountryTierByLocale() {
    // The codes are found as parts of a text. The commas keep two neighbours from forming a false
    // code: "AUCAGB" would contain "UC". The first match wins, so a country should stand in one
    // row only.
    static constexpr std::pair<std::string_view, const char*> TIERS[] = {
        {"US", "T1US"}, {"AU,CA,GB", "T1EN"}, {"DE,FR,IT", "T1EU"}, {"CN,HK,MO,TW", "T1ZH"}};
    // An empty code would be found in the first row, hence the test in the loop.
    const std::string& country = StoreLocalization::Locale().CountryCode;
    for (const auto& [countries, tier] : TIERS)
        if (!country.empty() && countries.find(country) != countries.npos) return tier;
    return "TROW";
}

} // namespace Plumo::PlumoNetwork::Telemetry
