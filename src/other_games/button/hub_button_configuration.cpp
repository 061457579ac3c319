/*
 * Reads the configuration of the hub button and prepares the list of apps for it. LoadFromJsonFile
 * first moves or removes installed apps, then drops unavailable ones and finally cuts the list to
 * its maximum length. The result depends on which apps are available, so OnEnable subscribes to
 * changes of that. Locations are built from tables, and values that a table leaves out keep the
 * defaults of LocationEntry. If no location remains after an update, LocationsRemoved tells the
 * listeners.
 */
#include "other_games/button/hub_button_configuration.h"

#include "core/documents/json_file.h"
#include "other_games/downloads/creatives_configuration.h"
#include "user/network_utilities.h"
#include "user/store_pages.h"

#include <algorithm>

namespace Plumo::PlumoNetwork::Hub::Button {

using engine::Table;
using PlumoStudios::Configurations::JSONFile;
using PlumoStudios::Configurations::Read;

LocationEntry LocationEntry::FromHashtable(const Table& table) {
    LocationEntry entry;
    entry.AppCycleTimeInSecs = Read(table, "AppCycleTimeInSecs", entry.AppCycleTimeInSecs);
    entry.CycleStartDelayInSecs = Read(table, "CycleStartDelayInSecs", entry.CycleStartDelayInSecs);
    entry.EnabledForPaidUser = Read(table, "EnabledForPaidUser", entry.EnabledForPaidUser);
    entry.ButtonOffsetPercentage = Read(table, "ButtonOffsetPercentage", entry.ButtonOffsetPercentage);
    entry.ButtonTypes = Read(table, "ButtonTypes", entry.ButtonTypes);
    return entry;
}

// Removes installed apps, or moves them to the end if fewer than minCount others would remain.
static void Reprioritize(std::vector<std::string>& apps, size_t minCount) {
    const std::string installed = AppFilter::ListOfInstalledApps();
    // Compares the part of the name before the underscore, so "AAA_2" is looked up as "AAA". The
    // partition is stable: both groups keep their configured order.
    const auto owned = std::stable_partition(apps.begin(), apps.end(), [&](const std::string& app) {
        return installed.find(app.substr(0, app.find('_'))) == installed.npos;
    });
    // With AAA, BBB, CCC and BBB installed, the list is now AAA, CCC, BBB, and two others remain.
    // A minCount of 2 removes BBB; a minCount of 5 leaves it at the end.
    if (size_t(owned - apps.begin()) >= minCount) apps.erase(owned, apps.end());
}

static void ReadAnimations(const JSONFile& file, const char* key, std::vector<ButtonType>& animations) {
    // Without the key, the present animations stay. With it, they are replaced, and the new ones
    // start as not yet used.
    if (!PlumoStudios::Configurations::MembersOf(file).Contains(key)) return;
    animations.clear();
    for (std::string& name : Read(file, key, std::vector<std::string>()))
        animations.push_back({std::move(name)});
}

void PlumoNetworkHubButtonConfiguration::OnEnable() {
    FilterableConfiguration::OnEnable();
    // The list of apps was filtered by availability while loading, so it has to be built anew when
    // that changes.
    PlumoNetworkDistributionUtility::AvailabilityChanged.Replace(
        this, &PlumoNetworkHubButtonConfiguration::ReloadOverrides);
}

void PlumoNetworkHubButtonConfiguration::LoadFromJsonFile(const JSONFile& file) {
    if (!ContainsContent(&file)) return;
    ShowExitGate = Read(file, "ShowExitGate", true);
    UseButtonAgeGate = Read(file, "UseButtonAgeGate", false);
    StandardImageResolution = Read(file, "StandardImageResolution", 128);
    // At least one hour, even if the file says 0 or less.
    FetchFromServerInHours = std::max(1, Read(file, "FetchFromServerInHours", 24));
    ReprioritizeInstalledApps = Read(file, "ReprioritizeInstalledApps", true);
    IconCountToReprioritizeInstalledApps = Read(file, "IconCountToReprioritizeInstalledApps", 5);
    MaxNbIconToShow = Read(file, "MaxNbIconToShow", 0);
    CycleType = PlumoNetworkHubCycle::CycleType(Read(file, "CycleType", "NoCycle"));
    Mask = Read(file, "Mask", "");
    Outline = Read(file, "Outline", "");

    // A file without this key leaves the list from before as it is.
    if (file.Values().Contains("Apps")) {
        Apps = Read(file, "Apps", std::vector<std::string>());
        if (ReprioritizeInstalledApps)
            Reprioritize(Apps, size_t(std::max(0, IconCountToReprioritizeInstalledApps)));
        std::erase_if(Apps, [](const std::string& app) {
            return !PlumoNetworkDistributionUtility::IsAppAvailable(app);
        });
        // Cuts from the end, where Reprioritize has put the installed apps, so these go first. 0
        // means no limit, while a negative number leaves no apps.
        if (MaxNbIconToShow != 0) Apps.resize(std::min(Apps.size(), size_t(std::max(0, MaxNbIconToShow))));
    }
    ReadAnimations(file, "SimpleAnimations", SimpleAnimations);
    ReadAnimations(file, "ComplexAnimations", ComplexAnimations);

    // The empty tables give both locations all the default values, such as 5 seconds for each
    // icon.
    static const Table DEFAULT_LOCATIONS{{LOCATION_MAIN_MENU, Table()}, {LOCATION_INGAME, Table()}};
    Locations = GetLocationEntries(Read(file, "Locations", DEFAULT_LOCATIONS));
}

PlumoNetworkHubButtonConfiguration::LocationEntries
PlumoNetworkHubButtonConfiguration::GetLocationEntries(const Table& table) {
    LocationEntries entries;
    for (const auto& [name, entry] : table)
        if (entry.IsTable()) entries.emplace(name, LocationEntry::FromHashtable(entry.Members()));
    return entries;
}

void PlumoNetworkHubButtonConfiguration::ApplyOverrides(JSONFile& file, const Table& overrides) {
    FilterableConfiguration::ApplyOverrides(file, overrides);
    // Tested after the base class has applied the update, since only then does Locations show its
    // result.
    if (Locations.empty()) LocationsRemoved();
}

std::string PlumoNetworkHubButtonConfiguration::ExpandIconName(const std::string& app) {
    const auto metadata = PlumoNetworkCreativesConfiguration::GetAppMetadata(app);
    return metadata ? metadata->SetWeightSelectedURI(metadata->IconURIInfo) : std::string();
}

std::vector<std::string> PlumoNetworkHubButtonConfiguration::GetRemoteTextureUris(
    const std::vector<std::string>& apps, const std::string& maskPath, const std::string& outlinePath) {
    std::vector<std::string> uris;
    for (const std::string& app : apps) {
        if (const auto metadata = PlumoNetworkCreativesConfiguration::GetAppMetadata(app))
            URIExtensions::BuildAssetURI(metadata->IconURIInfo, uris);
        // Inside the loop over the apps, so without apps the result is empty even if there is a
        // mask or an outline.
        for (const std::string& path : {maskPath, outlinePath})
            if (!path.empty()) uris.push_back(URIExtensions::BuildAssetURI(path));
    }
    return uris;
}

} // namespace Plumo::PlumoNetwork::Hub::Button
