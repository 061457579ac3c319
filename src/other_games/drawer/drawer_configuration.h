#pragma once
// The configuration "PlumoNetworkDrawer": which of the maker's other apps are in the drawer, how it looks and moves, and at
// which locations it is open, closed or hidden.
//
//     {"AppDetails": ["AAA", "BBB"], "CycleType": "SessionCycle",
//      "Locations": {"LandingPage": {"TrayHiddenUntilCount": 0, "AllowTrayToClose": true}}}
//
// The names and pictures of apps are in PlumoNetworkCreativesConfiguration.
#include "other_games/hub/hub_campaigns.h"
#include "services/configuration/filterable_configuration.h"

#include <map>
#include <string>
#include <vector>

namespace Plumo::CrossPromo {

enum class eScreenPosition { BOTTOM, TOP };
ENUM_NAMES(eScreenPosition, BOTTOM, TOP)
enum class eAdTextPosition { LEFT, RIGHT };
ENUM_NAMES(eAdTextPosition, LEFT, RIGHT)
enum class FrequencyType { LAUNCHES, GAME_LOOPS }; // what the counters in a location's rules count
ENUM_NAMES(FrequencyType, LAUNCHES, GAME_LOOPS)

struct CrossPromoLocation {
    bool Enabled = true;
    int SkipUntilSessionCount = 0; // launches
    FrequencyType FrequencyCountType = FrequencyType::LAUNCHES;
    int TrayClosedUntilCount = 0, TrayHiddenUntilCount = 2;
    int TrayOpenFrequency = 1;                   // after that, it starts open every n-th time; 0: never
    int MaxCountOpen = 0, MaxCountAvailable = 0; // in a session; 0: any number
    bool AllowTrayToClose = false;
    eScreenPosition TrayOrientation = eScreenPosition::BOTTOM;
    // Counters of this session.
    int CurrentCountTrayStartedOpen = 0, CurrentCountTrayWasAvailable = 0;

    bool TrayIsAvailable() const {
        return MaxCountAvailable == 0 || CurrentCountTrayWasAvailable < MaxCountAvailable;
    }
    bool TrayCanStartOpen() const { return MaxCountOpen == 0 || CurrentCountTrayStartedOpen < MaxCountOpen; }
};

class CrossPromoConfiguration final : public PlumoStudios::Configurations::SwrveDynamicConfiguration {
public:
    using LocationEntries = std::map<std::string, CrossPromoLocation, std::less<>>;

    std::string Key() const override { return "PlumoNetworkDrawer"; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;
    void OnEnable() override;

    // The locations in the table. Keeps the session's counters of the previous entries with the same names.
    static LocationEntries GetLocationEntries(const LocationEntries& previous, const engine::Table& table);
    std::vector<std::string> TextureUris() const; // URLs of all pictures that the tray needs
    void SaveAppCycleSettings();                  // after showing it: the next run begins with another app

    bool Enabled = true;
    bool ReprioritizeInstalledApps = true, ShowInstalledApps = false;
    bool SkipLandingPage = false;
    bool ShowAgeGate = false, ShowAgeGateImage = true;
    float AgeGateMessageDisplayDelay = 1;
    float AutoOpenTime = 15; // seconds until a closed tray opens by itself; 0: never
    int StandardImageResolution = 128;
    float CrossPromoSceneFadeInTime = 1;
    std::string AppCampaignToken, ProviderToken;
    float TrayTargetAspectRatio = 1.333333f, TrayScaler = 1; // the screen on which the tray has that scale
    std::string AdTextLocalizationKey = "AD_WORD", AdText = "AD";
    std::string MaskImagePath, HighlightImagePath; // file names
    eAdTextPosition AdTextPosition = eAdTextPosition::LEFT;
    bool HideTrayIfNoContent = false, DisableAppButtonUntilLoaded = false;
    float TrayPopUpTime = 0.3f;
    int MaxNbIconToShow = 0; // 0: all
    bool AutoScrollingEnabled = true;
    bool SuppressExitGate = true; // a passed gate isn't repeated
    bool DestroyCrossPromoOnDisable = true;
    std::vector<std::string> AppDetails; // codes, in the order in which they are shown
    LocationEntries Locations;

private:
    void FilterAppsByCycleType();
    PlumoNetwork::PlumoNetworkHubCycle::eType m_CycleType =
        PlumoNetwork::PlumoNetworkHubCycle::eType::NoCycle;
    int m_AppIndex = 0; // index of the first app
};

} // namespace Plumo::CrossPromo
