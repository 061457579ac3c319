/*
 * Fills the settings of one ad service from a JSON document and lets code add locations to them.
 * LoadFromJsonFile copies the values key by key through one local reader, then applies the exit
 * gate and the static-only countries to the entries of the location list, so both have to be read
 * before it. AddLocation works on the same list, which a later document can replace as a whole.
 */
#include "ads/ad_wrapper_configuration.h"

#include "core/documents/json_file.h"
#include "core/texts/dorizuv.h"
#include "services/configuration/data_server_client.h"

#include <algorithm>

namespace Plumo::Advertisements {

using AdConfig::AdEntry;
using engine::Value;
using PlumoStudios::DataServerClientModule::DataServerClient;

// A value of the wrong type throws. Members that were read before it keep their new values.
void AdWrapperConfiguration::LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) {
    const engine::Table& values = file.Values();
    const auto read = [&](const char* key, auto& field, const auto& defaultValue) {
        field = HashtableExtensions::GetValue<std::remove_reference_t<decltype(field)>>(values, key,
                                                                                        defaultValue);
    };
    // An empty document changes nothing. In any other one, a missing scalar key goes back to the
    // default given here, not to the value of the previous document.
    if (values.IsEmpty()) return;
    read("Enabled", Enabled, false);
    read("SDKPrimaryID", SDKPrimaryID, "");
    read("SDKSecondaryID", SDKSecondaryID, "");
    read("TestModeEnabled", TestModeEnabled, false);
    read("PreloadRequired", PreloadRequired, true);
    read("PreloadOnInitialize", PreloadOnInitialize, false);
    read("MinutesBeforeFirstAd", MinutesBeforeFirstAd, 0);
    read("SecondsBeforeFirstAdForSession", SecondsBeforeFirstAdForSession, 0);
    read("UseAdvertisementButton", UseAdvertisementButton, false);
    read("ShowExitGate", ShowExitGate, true);

    const char* old = "IntersitialsFirstRun";
    // The correct spelling wins when both are present, and then nothing is logged.
    const bool isOld = !values.Contains("InterstitialsFirstRun") && values.Contains(old);
    read(isOld ? old : "InterstitialsFirstRun", InterstitialsFirstRun, false);
    if (isOld)
        Dorizuv::LogWarning(
            "One of your AdWrapper configs (AppLovin, Chartboost, MoPub, Vungle) is using the old, "
            "incorrect spelling of 'IntersitialsFirstRun'. Please correct it to "
            "'InterstitialsFirstRun'.");
    read("AdHandlerWaitTime", AdHandlerWaitTime, 10);
    read("AdHandlerCleanupTimer", AdHandlerCleanupTimer, 30);

    std::vector<std::string> countries;
    read("ShowStaticInterstitialsOnly", countries, countries);
    // Only the document's codes are converted, so "us" matches a client code of "US".
    const bool isStatic = std::ranges::any_of(countries, [](const std::string& country) {
        return ToUpper(country) == DataServerClient::ClientCountryCode();
    });
    if (const Value* locations = values.Find("Locations")) {
        if (locations->IsNull()) Locations = {AdEntry()};
        if (locations->IsList()) {
            // Built aside, so an entry that throws leaves Locations as it was. An empty list
            // removes every location; a missing key, or a value that is neither null nor a list,
            // keeps the current ones.
            std::vector<AdEntry> entries;
            for (const Value& item : locations->Items()) {
                AdEntry& entry = entries.emplace_back(AdEntry::FromHashtable(item.Or(engine::Table())));
                entry.ShowExitGate = ShowExitGate;
                entry.EntryPoint = "Interstitial";
                if (isStatic) entry.Type = "Interstitial";
            }
            Locations = std::move(entries);
        }
    }
    // These four pass the field as its own default: without the key, the current list stays.
    read("AlwaysShowLocations", AlwaysShowLocations, AlwaysShowLocations);
    read("IgnoreTimeLocations", IgnoreTimeLocations, IgnoreTimeLocations);
    read("IgnoreFrequencies", IgnoreFrequencies, IgnoreFrequencies);
    read("Parameters", Parameters, Parameters);
}

void AdWrapperConfiguration::AddLocation(const AdEntry& entry) {
    // The first entry of a location wins, and the new one is dropped whatever its other members
    // hold.
    if (std::ranges::find(Locations, entry.Location, &AdEntry::Location) == Locations.end())
        Locations.push_back(entry);
}

} // namespace Plumo::Advertisements
