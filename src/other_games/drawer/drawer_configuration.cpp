/*
 * Turns a JSON document into the drawer's settings, the rules of its locations and the list of
 * apps to show. The document's apps are filtered in their order, installed ones can be moved to
 * the end, and the list is then rotated to the app whose turn it is. A load can follow an earlier
 * one on the same object, so the session's counters and the app index are carried over while the
 * other values are read afresh. SaveAppCycleSettings stores the index for a later run.
 */
#include "other_games/drawer/drawer_configuration.h"

#include "core/documents/json_file.h"
#include "core/texts/dorizuv.h"
#include "core/texts/text.h"
#include "other_games/downloads/creatives_configuration.h"
#include "services/saving/save_manager.h"
#include "user/network_utilities.h"
#include "user/store_pages.h"

#include <algorithm>

namespace Plumo::CrossPromo {

using namespace PlumoNetwork;
using engine::Table;
using PlumoStudios::Configurations::JSONFile;
using PlumoStudios::Configurations::Read;
using eCycle = PlumoNetworkHubCycle::eType;

// Saved for every cycle type, but read back for ResumeCycle alone.
static constexpr const char* APP_POSITION_KEY = "PlumoNetworkDrawerAppPosition";

// The struct's own initial values serve as fallbacks, so a key missing from the table keeps its
// default. The counters aren't in the document and come from the previous entry.
static CrossPromoLocation ReadLocation(const Table& table, const CrossPromoLocation* previous) {
    CrossPromoLocation location;
    location.Enabled = Read(table, "Enabled", location.Enabled);
    location.SkipUntilSessionCount = Read(table, "SkipUntilSessionCount", location.SkipUntilSessionCount);
    location.FrequencyCountType = Read(table, "FrequencyCountType", location.FrequencyCountType);
    location.TrayClosedUntilCount = Read(table, "TrayClosedUntilCount", location.TrayClosedUntilCount);
    location.TrayHiddenUntilCount = Read(table, "TrayHiddenUntilCount", location.TrayHiddenUntilCount);
    location.TrayOpenFrequency = Read(table, "TrayOpenFrequency", location.TrayOpenFrequency);
    // The names of the two limits in the document are longer than the fields' names.
    location.MaxCountOpen = Read(table, "MaxCountTrayOpenPerSession", location.MaxCountOpen);
    location.MaxCountAvailable = Read(table, "MaxCountTrayAvailablePerSession", location.MaxCountAvailable);
    location.AllowTrayToClose = Read(table, "AllowTrayToClose", location.AllowTrayToClose);
    location.TrayOrientation = Read(table, "TrayOrientation", location.TrayOrientation);
    // Without this, a reload in mid-session would lift the limits: with MaxCountOpen 2 and two
    // openings counted, a counter back at 0 would allow two more.
    if (previous) {
        location.CurrentCountTrayStartedOpen = previous->CurrentCountTrayStartedOpen;
        location.CurrentCountTrayWasAvailable = previous->CurrentCountTrayWasAvailable;
    }
    return location;
}

void CrossPromoConfiguration::OnEnable() {
    SwrveDynamicConfiguration::OnEnable();
    // Availability is one of the conditions for an app's place in AppDetails, so a change of it
    // has to reach this configuration.
    PlumoNetworkDistributionUtility::AvailabilityChanged.Replace(this,
                                                                 &CrossPromoConfiguration::ReloadOverrides);
}

// A key that is missing from a newer document goes back to its fallback and doesn't keep the last
// value. The fallbacks repeat the initial values in the class, so change both together.
void CrossPromoConfiguration::LoadFromJsonFile(const JSONFile& file) {
    Enabled = Read(file, "Enabled", true);
    ReprioritizeInstalledApps = Read(file, "ReprioritizeInstalledApps", true);
    ShowInstalledApps = Read(file, "ShowInstalledApps", false);
    SkipLandingPage = Read(file, "SkipLandingPage", false);
    ShowAgeGate = Read(file, "ShowAgeGate", false);
    ShowAgeGateImage = Read(file, "ShowAgeGateImage", true);
    AgeGateMessageDisplayDelay = Read(file, "AgeGateMessageDisplayDelay", 1.0f);
    AutoOpenTime = Read(file, "AutoOpenTime", 15.0f);
    StandardImageResolution = Read(file, "StandardImageResolution", 128);
    CrossPromoSceneFadeInTime = Read(file, "CrossPromoSceneFadeInTime", 1.0f);
    AppCampaignToken = Read(file, "AppCampaignToken", "");
    ProviderToken = Read(file, "ProviderToken", "");
    TrayTargetAspectRatio = Read(file, "TrayTargetAspectRatio", 1.333333f);
    TrayScaler = Read(file, "TrayScaler", 1.0f);
    AdTextLocalizationKey = Read(file, "AdTextLocalizationKey", "AD_WORD");
    AdText = Read(file, "AdText", "AD");
    MaskImagePath = Read(file, "Mask", "");
    HighlightImagePath = Read(file, "Highlight", "");
    AdTextPosition = Read(file, "AdTextPosition", eAdTextPosition::LEFT);
    HideTrayIfNoContent = Read(file, "HideTrayIfNoContent", false);
    TrayPopUpTime = Read(file, "TrayPopUpTime", 0.3f);
    DisableAppButtonUntilLoaded = Read(file, "DisableAppButtonUntilLoaded", false);
    MaxNbIconToShow = Read(file, "MaxNbIconToShow", 0);
    AutoScrollingEnabled = Read(file, "AutoScrollingEnabled", true);
    m_CycleType = PlumoNetworkHubCycle::CycleType(Read(file, "CycleType", "NoCycle"));
    SuppressExitGate = Read(file, "SuppressExitGateOnSuccess", true);
    DestroyCrossPromoOnDisable = Read(file, "DestroyCrossPromoOnDisable", true);

    // The old entries are passed in for their counters and then replaced. Without a "Locations"
    // table the result is empty.
    Locations = GetLocationEntries(Locations, Read(file, "Locations", Table()));

    const auto apps = Read(file, "AppDetails", std::vector<std::string>());
    // Warns only if apps are listed, so a document without apps stays silent.
    if (Locations.empty() && !apps.empty())
        Dorizuv::LogWarningFormat("CrossPromoDrawer",
                                  "No drawer appears: the document {0} has no \"Locations\".", Key());
    // The list is built anew on each load. Otherwise the duplicate check below would keep the apps
    // of the previous load, in their rotated order.
    AppDetails.clear();
    for (const std::string& app : apps) {
        // The last condition looks at the apps accepted so far, so a code listed twice keeps its
        // first place.
        const bool isWanted = (ShowInstalledApps || !AppFilter::IsAppInstalled(app)) &&
                              PlumoNetworkDistributionUtility::IsAppAvailable(app) &&
                              PlumoNetworkCreativesConfiguration::GetAppMetadata(app) &&
                              !Contains(AppDetails, app);
        // The limit counts accepted apps, not listed ones: with a limit of 2 and AAA, BBB, CCC,
        // DDD, of which AAA is unwanted, BBB and CCC are shown. The cut comes before the rotation,
        // so DDD doesn't get a turn.
        const bool hasRoom = MaxNbIconToShow == 0 || int(AppDetails.size()) < MaxNbIconToShow;
        if (isWanted && hasRoom) AppDetails.push_back(app);
    }
    // FilterAppsByCycleType divides by the number of apps, so it must not run with an empty list.
    // The index stays as it was.
    if (AppDetails.empty()) return;
    // Done before the rotation, so the app index refers to the reordered list.
    if (ReprioritizeInstalledApps) AppFilter::MoveInstalledToEnd(AppDetails);
    FilterAppsByCycleType();
}

// Entries that aren't tables are ignored. A location that is no longer in the table is dropped
// together with its counters, and would start at 0 if it came back.
CrossPromoConfiguration::LocationEntries
CrossPromoConfiguration::GetLocationEntries(const LocationEntries& previous, const Table& table) {
    LocationEntries locations;
    for (const auto& [name, location] : table) {
        const auto known = previous.find(name);
        if (location.IsTable())
            locations.emplace(
                name, ReadLocation(location.Members(), known == previous.end() ? nullptr : &known->second));
    }
    return locations;
}

// Rotates the list so that it begins with the current app.
void CrossPromoConfiguration::FilterAppsByCycleType() {
    const int count = int(AppDetails.size());
    if (m_CycleType == eCycle::NoCycle) m_AppIndex = 0;
    // Moves on by one with each load that finds apps. From index 0, the apps AAA, BBB, CCC give
    // BBB, CCC, AAA on the first load and CCC, AAA, BBB on the second; the turns don't add up,
    // because the list is rebuilt before each rotation.
    if (m_CycleType == eCycle::SessionCycle) m_AppIndex = (m_AppIndex + 1) % count;
    // If nothing was saved yet, the current index stays.
    if (m_CycleType == eCycle::ResumeCycle)
        m_AppIndex = SaveManager::Instance().Load(APP_POSITION_KEY, m_AppIndex);
    // A saved index may come from a longer list: 4 with three apps becomes 0. The rotation needs
    // this, as an iterator beyond the end would be invalid.
    if (m_AppIndex < 0 || m_AppIndex >= count) m_AppIndex = 0;
    std::ranges::rotate(AppDetails, AppDetails.begin() + m_AppIndex);
    PlumoNetworkHubCampaignConfiguration::PutFifth(AppDetails);
}

// Changes the index but not AppDetails, so the order on screen stays until the next load. For
// ResumeCycle with three apps, index 2 is followed by 0; other cycle types save the index
// unchanged.
void CrossPromoConfiguration::SaveAppCycleSettings() {
    if (m_CycleType == eCycle::ResumeCycle)
        m_AppIndex = AppDetails.empty() ? m_AppIndex + 1 : (m_AppIndex + 1) % int(AppDetails.size());
    SaveManager::Instance().Save(APP_POSITION_KEY, m_AppIndex);
}

// Adds all icon creatives of each app, not just the one picked by weight. Metadata is looked up
// again here, and an app without it is left out.
std::vector<std::string> CrossPromoConfiguration::TextureUris() const {
    std::vector<std::string> uris;
    for (const std::string& app : AppDetails)
        if (const auto metadata = PlumoNetworkCreativesConfiguration::GetAppMetadata(app))
            URIExtensions::BuildAssetURI(metadata->IconURIInfo, uris);
    // An empty path means that no such picture is configured, so it must not become a URL.
    for (const std::string& path : {MaskImagePath, HighlightImagePath})
        if (!path.empty()) uris.push_back(URIExtensions::BuildAssetURI(path));
    return uris;
}

} // namespace Plumo::CrossPromo
