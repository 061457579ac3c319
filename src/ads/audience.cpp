// The part of AdvertisementHelper for attempts, warnings, and the player's age and country.
#include "ads/ad_telemetry.h"
#include "ads/advertisement_configuration.h"
#include "ads/advertisement_helper.h"
#include "core/texts/text.h"
#include "core/time/date_time.h"
#include "engine/objects/clock.h"
#include "services/configuration/data_server_cache.h"
#include "services/configuration/data_server_client.h"
#include "services/saving/save_manager.h"
#include "services/saving/user_preferences.h"
#include "services/telemetry/plumo_telemetry.h"

#include <map>

namespace Plumo::Advertisements {

using PlumoStudios::AgeGates::eChallengeType;
using PlumoStudios::DataServerClientModule::DataServerClient;
using PlumoStudios::DataServerClientModule::DataServerClientLocale;

namespace {

constexpr const char* LAST_COUNTRY_INITIALIZED = "_LastCountryInitialized";
constexpr const char* BIRTH_YEAR = "BIRTHYEAR";
constexpr const char* UNDERAGE = "UNDERAGE";

// The attempts at locations that were used in this run. They are saved under the locations' names.
engine::RuntimeScoped<std::map<std::string, int>> s_LocationAttemptCount;

// An empty code counts as unknown too. CheckCountryChange asks this of both the new and the saved
// country, so that a missing code doesn't pass for a move abroad.
bool IsUnknownCountryCode(const std::string& code) {
    return code.empty() || DataServerClientLocale::IsUnknownCountryCode(code);
}

} // namespace

// --- Locations

// Events that are reported during an attempt don't request another advertisement: that would be an endless loop.
void AdvertisementHelper::ShowTelemetryInterstitial(std::string_view eventName,
                                                    std::string_view locationPrefix) {
    const AdvertisementHelperConfiguration& configuration = Configuration();
    // ADIMPRESSION is refused by name, even if the configuration lists it and no attempt is
    // running.
    if (configuration.Enabled && !IsAttemptingToShowAd() && eventName != "ADIMPRESSION" &&
        Contains(configuration.ListOfEnabledTelemetryLocations, eventName))
        ShowAdvertisement(std::string(eventName), 0, std::string(locationPrefix));
}

// Looks up with find, so that asking about a location doesn't add an entry. The result is 0 until
// IncreaseAttempt has counted there in this run.
int AdvertisementHelper::AttemptCount(const std::string& location) {
    const auto found = s_LocationAttemptCount.find(location);
    return found == s_LocationAttemptCount.end() ? 0 : found->second;
}

int AdvertisementHelper::IncreaseAttempt() {
    const std::string& location = LocationBeingShown();
    if (location.empty()) return 0;
    SaveManager& saved = SaveManager::Instance();
    int& count = s_LocationAttemptCount[location];
    // The saved number takes precedence over the one in memory, which is only the fallback: a
    // saved 4 becomes 5, and a location without a saved number starts at 0 and becomes 1.
    count = saved.Load(location, count) + 1;
    saved.Save(location, count);
    return count;
}

bool AdvertisementHelper::ShouldShowAdvertisementWarning() {
    // Counted before the configuration is checked, so the number also rises while warnings are
    // disabled.
    const int attempt = IncreaseAttempt();
    const AdvertisementHelperConfiguration& configuration = Configuration();
    if (!configuration.AdvertisementWarningEnabled) return false;
    if (configuration.AdvertisementWarningShowOnce) return attempt == 1;
    const int frequency = configuration.AdvertisementWarningFrequency;
    // A frequency of 3 gives true at attempts 3, 6 and 9. The check for at least 1 comes first
    // because a remainder by zero is undefined.
    return frequency >= 1 && attempt % frequency == 0;
}

void AdvertisementHelper::OnAdPromptShown(const std::string& location) {
    if (location.empty()) return;
    AdConfig::AdEntry entry;
    // The prompt isn't tied to a type of advertisement, so the entry's type is emptied, whatever
    // it starts with.
    entry.Type.clear();
    entry.Location = ToUpper(location);
    PlumoStudios::Telemetry::PlumoTelemetry::LogEvent(
        AdvertisementTelemetry::GetTelemetryEvent({AdvertisementTelemetry::AD_PROMPT, entry}));
}

// --- Age and country

int AdvertisementHelper::AdulthoodAge() { return Configuration().AdulthoodAge; }

bool AdvertisementHelper::IsUnderage() {
    const int year = DateTime::ToDate(DateTime::ToLocal(engine::Clock::Utc())).Year;
    // Without a saved birth year the current year stands in for it, which makes the age 0 and so
    // below any positive limit. Only years are compared: with a limit of 18, someone born in 2007
    // stops being underage on 1 January 2025, local time.
    return year - SaveManager::Instance().Load(BIRTH_YEAR, year) < AdulthoodAge();
}

void AdvertisementHelper::UpdateUnderageStatus() { SaveManager::Instance().Save(UNDERAGE, IsUnderage()); }

// Deletes the saved birth year and the counted attempts in another country, which may have other laws.
void AdvertisementHelper::CheckCountryChange(const std::string& newCountry) {
    if (IsUnknownCountryCode(newCountry)) return;
    SaveManager& saved = SaveManager::Instance();
    // On the first run the new country is its own fallback, so the two are equal and nothing is
    // deleted.
    const std::string last = saved.Load(LAST_COUNTRY_INITIALIZED, newCountry);
    if (!IsUnknownCountryCode(last) && last != newCountry) {
        // The map supplies the names of the saved entries, so it has to be cleared after this
        // loop, not before.
        for (const auto& [location, count] : s_LocationAttemptCount) saved.Remove(location);
        s_LocationAttemptCount.clear();
        for (const char* key : {BIRTH_YEAR, UNDERAGE, "AdvertisementWarningFrequency"}) saved.Remove(key);
    }
    // Saved only after the comparison, which needs the previous country. An unknown code returns
    // earlier and so doesn't overwrite the last known one.
    saved.Save(LAST_COUNTRY_INITIALIZED, newCountry);
}

std::vector<std::string> AdvertisementHelper::CountriesFilteredByAction(const std::string& action) {
    const engine::Value filter = Configuration().FilterActions[action];
    // An action without a filter is read as an empty table and gives an empty list, which callers
    // treat as "not configured".
    return Read(filter.Or(engine::Table()), "Countries", std::vector<std::string>());
}

bool AdvertisementHelper::IsAdvertisementMixedAudienceGateEnabledByCountry() {
    const std::string& country = DataServerClient::ClientCountryCode();
    const auto enabled = CountriesFilteredByAction("EnabledMixedAudienceAgeGate");
    // A list of enabled countries takes precedence: if it holds only "US", the gate is off in
    // "DE", whatever the disabled list says. Without it the gate is on everywhere except in the
    // disabled countries, and with both lists empty it is on everywhere.
    return enabled.empty() ? !Contains(CountriesFilteredByAction("DisabledMixedAudienceAgeGate"), country)
                           : Contains(enabled, country);
}

bool AdvertisementHelper::CanToggleAdvertisement() {
    const AdvertisementHelperConfiguration& configuration = Configuration();
    // Age matters only if the configured challenge is the age gate; with another challenge an
    // underage player doesn't rule out the toggle.
    return configuration.CanToggleAdvertisement && HasAdServicesInRegistry() && !IsUsing3rdPartySDK() &&
           (configuration.ChallengeType != eChallengeType::AGE || !IsUnderage());
}

bool AdvertisementHelper::HasUserDisabledAds() {
    const auto& isOffered = IsToggleOffered;
    // Calling an empty std::function throws, hence the test before the call. The saved preference
    // counts only while the toggle is available: a player who switched advertisements off earlier
    // isn't treated as having done so once the toggle is withdrawn.
    return CanToggleAdvertisement() && (!isOffered || isOffered()) &&
           !PlumoStudios::Settings::Configurations::UserPreferences::AdvertisementsEnabled();
}

} // namespace Plumo::Advertisements
