/*
 * Reads the settings shared by the ad services from a JSON document into
 * AdvertisementHelperConfiguration. LoadFromJsonFile does the main pass, hands the cooldowns to
 * LoadIntervals, which also depends on how often the user has launched the application, and builds
 * one ConditionalRule per item of the rule list. Service names read from lists are converted to
 * upper case, because the helper compares them exactly.
 */
#include "ads/advertisement_configuration.h"

#include "core/documents/json_file.h"
#include "core/texts/dorizuv.h"
#include "user/network_service.h"
#include "user/network_user.h"

#include <map>

namespace Plumo::Advertisements {

using engine::Table;
using engine::Value;
using PlumoStudios::Configurations::Read;

REGISTER_TYPE(AdvertisementHelperConfiguration)

static std::vector<std::string> ToUpperAll(std::vector<std::string> texts) {
    for (std::string& text : texts) text = ToUpper(text);
    return texts;
}

AdvertisementAdConfig::ConditionalRule
AdvertisementAdConfig::ConditionalRule::FromHashtable(const Table& table) {
    ConditionalRule rule;
    const auto read = [&](const char* key, std::vector<std::string>& texts) {
        // The current value is the default, so a missing key keeps the names from the header.
        texts = Read(table, key, texts);
    };
    read("LocationsCheckedForCondition", rule.LocationsCheckedForCondition);
    read("SkipDisplayForTheseLocations", rule.SkipDisplayForTheseLocations);
    read("ServicesToCheck", rule.ServicesToCheck);
    // Only names from the document are converted; the built-in ones keep their mixed case.
    if (table.Contains("ServicesToCheck")) rule.ServicesToCheck = ToUpperAll(rule.ServicesToCheck);
    return rule;
}

AdvertisementHelperConfiguration::Texts AdvertisementHelperConfiguration::DefaultDisabledLocations() {
    return {"Parent",        "Generic_AllTabs", "Generic_Settings", "Generic_StoreBanner",
            "Generic_Store", "Generic_FAQ"};
}

static int NumberOf(const Value& value) {
    int32_t number = 0;
    // The success of the conversion isn't checked, which is why the number starts at 0.
    TryConvert(value, number);
    return number;
}

// "CooldownIntervals" are the seconds between interstitials, by the number of launches from which they apply:
// {"1": 60, "20": 10}.
void AdvertisementHelperConfiguration::LoadIntervals(const PlumoStudios::Configurations::JSONFile& file) {
    std::map<int, int> intervals;
    for (const Table::Member& interval : Read(file, "CooldownIntervals", Table{{"1", 60}}))
        intervals[NumberOf(interval.Key)] = NumberOf(interval.Item);
    const PlumoNetwork::PlumoNetworkUser* user = PlumoNetwork::PlumoNetworkService::User();
    // upper_bound finds the first threshold above the launch count, and the one before it applies.
    // With {"1": 60, "20": 10}, 19 launches give 60 and 20 launches give 10. Below the lowest
    // threshold, such as at 0 launches, SecondsBetweenInterstitials isn't changed; a missing user
    // counts as 0 launches.
    const auto next = intervals.upper_bound(user ? user->UserTelemetry().TotalNbLaunch : 0);
    if (next != intervals.begin()) SecondsBetweenInterstitials = std::prev(next)->second;
    // With 20 launches in that example and no base in the document, this is 60 + 10 = 70.
    TimedAdInterval = Read(file, "BaseTimedAdCooldown", 60) + SecondsBetweenInterstitials;
}

void AdvertisementHelperConfiguration::LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) {
    if (file.Values().IsEmpty()) return;
    Enabled = Read(file, "Enabled", false);
    LoadIntervals(file);
    if (file.Values()["ListOfAdServices"].IsTable()) {
        Dorizuv::LogError("ListOfAdservices changed from Hashtable to List, refer above link to fix it");
        AdServices = {"DefaultService"};
    } else {
        AdServices = ToUpperAll(Read(file, "ListOfAdServices", Texts{"DefaultService"}));
    }
    // The text may be in any case; an unknown one means WATERFALL.
    const auto priority =
        ParseEnumText(engine::EnumInfoOf<PriorityType>(), ToUpper(Read(file, "PriorityType", "WATERFALL")));
    AdPriorityType = PriorityType(priority.value_or(int64_t(PriorityType::WATERFALL)));
    // A list in the document replaces the built-in locations instead of adding to them.
    ListOfDisabledLocations = Read(file, "ListOfDisabledLocations", DefaultDisabledLocations());
    ListOfEnabledTelemetryLocations = Read(file, "ListOfEnabledTelemetryLocations", Texts());
    FilterActions = Read(file, "FilterActions", Table());
    const engine::List rules = Read(file, "ConditionalLocations", engine::List());
    if (!rules.empty()) ConditionalLocations.clear(); // an empty list keeps the rules of the last document
    for (const Value& rule : rules)
        ConditionalLocations.push_back(
            AdvertisementAdConfig::ConditionalRule::FromHashtable(rule.Or(Table())));

    // The defaults from here on repeat the initializers in the header, so a key that disappears
    // from the document returns to them. Change both together, or the value before the first
    // document differs from the value after one without the key.
    CanToggleAdvertisement = Read(file, "CanToggleAdvertisement", false);
    AdvertisementWarningEnabled = Read(file, "AdvertisementWarningEnabled", false);
    AdvertisementWarningShowOnce = Read(file, "AdvertisementWarningShowOnce", false);
    AdvertisementWarningFrequency = Read(file, "AdvertisementWarningFrequency", 1);
    WarningViewAction = Read(file, "WarningViewAction", AdvertisementAdConfig::eWarningViewAction::NONE);
    ChallengeType = Read(file, "ChallengeType", PlumoStudios::AgeGates::eChallengeType::DEFAULT);
    ExitOnAdvertisementAgeGateFail = Read(file, "ExitOnAdvertisementAgeGateFail", false);
    RemoveAdvertisementOnAgeGateFail = Read(file, "RemoveAdvertisementOnAgeGateFail", false);
    RemoveStoreAdvertisementText = Read(file, "RemoveStoreAdvertisementText", true);
    RemoveAdsBannerOverrideKey = Read(file, "RemoveAdsBannerOverrideKey", "");
    AdulthoodAge = Read(file, "AdulthoodAge", 14);
    IntroAdvertisementTimeOutTime = Read(file, "IntroAdvertisementTimeOutTime", 5);
    CheckCacheStatusEverySession = Read(file, "CheckCacheStatusEverySession", false);
    HourlyIntervalToCheckCacheStatus = Read(file, "HourlyIntervalToCheckCacheStatus", 0.0);
}

} // namespace Plumo::Advertisements
