/*
 * Keeps the network's record of the user: reads it from its stored JSON text, brings counts and
 * dates up to date at the start of a run, and passes them to the telemetry. One table of members
 * serves both writing and reading. The constructor loads the record, InitializeUserTelemetry
 * counts this run and saves, BuildUserProperties publishes the figures, and LogInitEvents sends
 * the events. That order matters, because the installation and launch events read counts that the
 * earlier steps have set. Changes live in memory until SaveTelemetry writes the whole record.
 */
#include "user/network_user.h"

#include "core/documents/json.h"
#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "core/time/date_time.h"
#include "core/time/delay_call.h"
#include "services/saving/persistent_data.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"
#include "user/network_telemetry.h"
#include "user/network_utilities.h"
#include "user/search_ad_attribution.h"

#include <variant>

namespace Plumo::PlumoNetwork {

using com::plumo::saving::cloud::PersistentData;
using PlumoStudios::JsonUtilities::JsonConvert::Deserialize;
using PlumoStudios::JsonUtilities::JsonConvert::Serialize;
using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::StoredParameters;
using Telemetry::PlumoNetworkTelemetry;
using Telemetry::SearchAdAttributionDetailsListener;

// Tells a new installation from a later run. Only the record's key is registered for the cloud
// here, so a record can be present while this mark is missing: that is a reinstallation.
static constexpr const char* FIRST_INSTALL_KEY = "PlumoNetworkFirstInstall";

// --- The record as a text

namespace {
using Tracking = PlumoNetworkTracking;
// A name in the stored text and the field it belongs to. A field of a fifth type needs another
// alternative in the variant.
struct sMember {
    const char* Name;
    std::variant<std::string Tracking::*, bool Tracking::*, int32_t Tracking::*, float Tracking::*> Field;
};
// The stored name is the field's own name, so renaming a field loses its stored value.
#define MEMBER(NAME) {#NAME, &Tracking::NAME}
// A field that isn't listed here is neither written nor read. Reading goes by name, so the order
// doesn't matter for it.
const sMember MEMBERS[] = {MEMBER(PlumoID),
                           MEMBER(ProjectID),
                           MEMBER(PlumoIDCreated),
                           MEMBER(TotalNbInstall),
                           MEMBER(TotalNbLaunch),
                           MEMBER(iCloudEnabled),
                           MEMBER(ReInstall),
                           MEMBER(FirstTimeInstallDate),
                           MEMBER(InitialInstallDate),
                           MEMBER(ReInstallDate),
                           MEMBER(SearchAdDataAvailable),
                           MEMBER(TotalAdsSeen),
                           MEMBER(ListOfInstalledApps),
                           MEMBER(EntitlementPurchaseCount),
                           MEMBER(TotalRevenue),
                           MEMBER(StoreExposed),
                           MEMBER(NbDaysSinceInitialInstall),
                           MEMBER(NbDaysSinceReInstall),
                           MEMBER(TotalRewardedAdsCached),
                           MEMBER(TotalRewardedAdsViewed),
                           MEMBER(TotalRewardedAdButtonTaps),
                           MEMBER(TotalCurrencyFromRewardedAds),
                           MEMBER(RewardedAdsEligible),
                           MEMBER(TotalEntitlementRevenue),
                           MEMBER(TotalNonSubRevenue),
                           MEMBER(TotalNonSubPurchaseCount),
                           MEMBER(TotalConsumableRevenue),
                           MEMBER(ConsumablePurchaseCount),
                           MEMBER(TotalSubRevenue)};
#undef MEMBER
} // namespace

// Amounts are rounded to two decimals, except TotalRevenue.
std::string PlumoNetworkTracking::ToJson() const {
    engine::Table members;
    for (const sMember& member : MEMBERS) {
        engine::Value value = std::visit(
            [&](auto field) {
                // A copy, so rounding changes the text and not the record. The branch is compiled
                // for floats only, and purchase counts kept as floats pass through it too.
                auto now = this->*field;
                if constexpr (std::is_same_v<decltype(now), float>)
                    if (field != &Tracking::TotalRevenue) now = MathExtensions::TruncateToTwoDecimals(now);
                return engine::Value(detail::AsValue(now));
            },
            member.Field);
        // Only empty texts are left out; 0 and false are written.
        if (!value.Is(""))
            members.Append(member.Name, std::move(value)); // a date that isn't known is left out
    }
    return Serialize(members);
}

// Names in the text that the table doesn't list are ignored, and so vanish with the next save.
PlumoNetworkTracking PlumoNetworkTracking::FromJson(const std::string& text) {
    const engine::Value value = Deserialize(text);
    if (!value.IsTable()) throw engine::FormatError("no JSON object");
    PlumoNetworkTracking record;
    for (const sMember& member : MEMBERS)
        std::visit(
            [&](auto field) {
                auto& now = record.*field;
                // The fallback is the empty value of the type and not the initializer in the
                // struct: a missing ListOfInstalledApps becomes "" and not "Unknown".
                now = Read(value.Members(), member.Name, std::remove_cvref_t<decltype(now)>());
            },
            member.Field);
    return record;
}

// --- The user

static PlumoNetworkTracking LoadRecord() {
    const std::string text = SaveManager::Instance().Load(PlumoNetworkUser::SAVE_KEY, "");
    // Nothing stored yet: the record starts with the initializers of the struct.
    if (text.empty()) return {};
    try {
        return PlumoNetworkTracking::FromJson(text);
    } catch (const std::exception&) {
        Dorizuv::LogWarning("PLNW", "The stored user record is damaged; a new one begins.");
        // The constructor calls this, so an exception let through would leave no user at all. The
        // counts restart at 0.
        return {};
    }
}

PlumoNetworkUser::PlumoNetworkUser() {
    SaveManager::Instance().AddCloudKey(SAVE_KEY, false);
    m_UserTelemetry = LoadRecord();
}

void PlumoNetworkUser::SaveTelemetry() const {
    // LoadRecord reads this key through SaveManager, so both ways must lead to the same store.
    PersistentData::SaveString(SAVE_KEY, m_UserTelemetry.ToJson());
}

// The id must be set before this, since LoadTelemetryData copies it into the record. The project
// comes from the caller and replaces the one in the stored text.
void PlumoNetworkUser::InitializeUserTelemetry(const std::string& projectID) {
    m_UserTelemetry.ProjectID = projectID;
    SearchAdAttributionDetailsListener::Instance().Result.Replace(
        this, &PlumoNetworkUser::OnSearchAdResultReceived);
    LoadTelemetryData();
    // The launch just counted exists only in memory until this save.
    SaveTelemetry();
}

void PlumoNetworkUser::OnAdSeenByUser() {
    ++m_UserTelemetry.TotalAdsSeen;
    PlumoTelemetry::SetUserProperty("total_ads_seen", std::to_string(m_UserTelemetry.TotalAdsSeen));
    SaveTelemetry();
}

static bool IsMissing(const std::string& date) { return date.empty() || EqualsIgnoringCase(date, "UNKNOWN"); }

// Whole days from that date to today. Without such a date it stays as it was.
static void CountDays(const std::string& date, int32_t& days) {
    // Both dates are starts of days, so the division gives whole days: from "2024-01-31" to
    // February 2 it is 2. An unreadable date is logged and must not stop the start.
    try {
        if (!date.empty())
            days = int32_t((Timestamp::GetDateTime() - DateTime::ParseDate(date)) / DateTime::DAY);
    } catch (const engine::FormatError&) {
        Dorizuv::LogWarning("PLNW", "A stored date can't be read.");
    }
}

// Must run once: a second call would count another launch and, finding the mark saved by the
// first, would make m_IsNewInstallation false before LogInstall reads it.
void PlumoNetworkUser::LoadTelemetryData() {
    SaveManager& saved = SaveManager::Instance();
    PlumoNetworkTracking& record = m_UserTelemetry;
    m_IsNewInstallation = !saved.ContainsKey(FIRST_INSTALL_KEY);
    if (m_IsNewInstallation) {
        saved.Save(FIRST_INSTALL_KEY, true);
        // A fresh record goes from 0 to 1; one carried over with 1 goes to 2 and is treated as a
        // reinstallation below.
        ++record.TotalNbInstall;
    }
    const std::string today = DateTime::ToDateText(Timestamp::GetUTCDateTime());
    if (IsMissing(record.InitialInstallDate)) record.InitialInstallDate = today;
    // Needs InitialInstallDate, filled in above. From the second installation on, that date may
    // belong to a later installation, because LogInstall overwrites it, so it isn't taken as the
    // first.
    if (IsMissing(record.FirstTimeInstallDate))
        record.FirstTimeInstallDate = record.TotalNbInstall < 2 ? record.InitialInstallDate : today;
    if (m_IsNewInstallation && record.TotalNbInstall > 1) record.ReInstallDate = today;
    // Counted after the dates are settled. Without a reinstallation ReInstallDate is empty and its
    // count stays as it was.
    CountDays(record.FirstTimeInstallDate, record.NbDaysSinceInitialInstall);
    CountDays(record.ReInstallDate, record.NbDaysSinceReInstall);
    // Makes 1 in the very first run, the value that LogInstall expects of a first installation.
    ++record.TotalNbLaunch;
    record.iCloudEnabled = saved.iCloudEnabled();
    record.PlumoID = m_PlumoNetworkID;
}

void PlumoNetworkUser::BuildUserProperties() const {
    const PlumoNetworkTracking& record = m_UserTelemetry;
    const std::string& apps = record.ListOfInstalledApps;
    StoredParameters properties;
    properties.Set("list_app_current", apps);
    // One more than the commas: "A,B,C" has two and gives 3. An empty list would give 1, hence the
    // test.
    if (!apps.empty())
        properties.Set("nb_app_current", std::to_string(1 + std::count(apps.begin(), apps.end(), ',')));
    if (!record.ProjectID.empty()) properties.Set("project_name", record.ProjectID);
    if (!record.PlumoID.empty()) properties.Set("plumo_id", record.PlumoID);
    const auto set = [&](const char* key, auto number) { properties.Set(key, Format("{0}", number)); };
    const auto setSum = [&](const char* key, float sum) {
        set(key, MathExtensions::TruncateToTwoDecimals(sum));
    };
    setSum("APP_TOTAL_CONSUMABLE_REVENUE", record.TotalConsumableRevenue);
    setSum("APP_TOTAL_NONSUB_REVENUE", record.TotalNonSubRevenue);
    // This count is a float in the record, so it takes the same way as the sums.
    setSum("APP_TOTAL_NONSUB_PURCHASE", record.TotalNonSubPurchaseCount);
    setSum("APP_TOTAL_ENTITLEMENT_REVENUE", record.TotalEntitlementRevenue);
    set("NB_DAYS_SINCE_INITIAL_INSTALL", record.NbDaysSinceInitialInstall);
    set("NB_DAYS_SINCE_REINSTALL", record.NbDaysSinceReInstall);
    set("total_ads_seen", record.TotalAdsSeen);
    properties.Set("app_orientation", PlumoNetworkTelemetry::GetIsLandscape() ? "Landscape" : "Portrait");
    PlumoTelemetry::SetUserProperties(properties);
    // This function leaves the record as it is; the save keeps what others have changed through
    // UserTelemetry() since the last one.
    SaveTelemetry();
}

void PlumoNetworkUser::OnSearchAdResultReceived(const engine::Table&, bool userClickedSearchAd) {
    // One result is enough, so the handler takes itself off first.
    SearchAdAttributionDetailsListener::Instance().Result.Remove(this,
                                                                 &PlumoNetworkUser::OnSearchAdResultReceived);
    // Holds whether the user clicked an advertisement, not merely whether a result arrived.
    m_UserTelemetry.SearchAdDataAvailable = userClickedSearchAd;
    PlumoNetworkTelemetry::LogIdentifySource();
    SaveTelemetry();
}

void PlumoNetworkUser::LogInitEvents() {
    // Must come first: it sets the first installation flag and the installation date that the
    // later reports send.
    PlumoNetworkTelemetry::LogInstall();
    SearchAdAttributionDetailsListener::Instance().OnUserReady();
    DelayCall::BySeconds(2, {this, &PlumoNetworkUser::LogLaunch});
}

void PlumoNetworkUser::LogLaunch() {
    PlumoNetworkTelemetry::Launch();
    // Listening starts after the launch event, so a return within the first two seconds isn't
    // reported as a resumed launch.
    Telemetry::ResumeLaunch::Init();
}

std::string_view PlumoNetworkUser::PlayerTierByLocale() const {
    return Telemetry::PlayerDefinition::CountryTierByLocale();
}
std::string_view PlumoNetworkUser::PlayerSpendingTier() const {
    return Telemetry::RevenueDefinition::GetPlayerSpendingTier(m_UserTelemetry.TotalRevenue);
}

} // namespace Plumo::PlumoNetwork
