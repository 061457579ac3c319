#pragma once
// The configuration "PlumoNetworkHubButton": at which locations the button to the maker's other apps stands, how it behaves
// there, and whose icons it shows in turn.
//
//     {"Apps": ["AAA", "BBB"], "CycleType": "ResumeCycle", "Mask": "Mask_Round_128x128.png",
//      "Locations": {"MainMenu": {"EnabledForPaidUser": true, "ButtonTypes": ["Simple", "Complex"]}}}
//
// Apps that are on the device already come last, or not at all when enough others are left.
#include "other_games/hub/hub_campaigns.h"
#include "services/configuration/filterable_configuration.h"

#include <map>
#include <string>
#include <vector>

namespace Plumo::PlumoNetwork::Hub::Button {

// An animation of the button; its template has that name.
struct ButtonType {
    std::string Name;
    bool IsUsed = false; // already picked in this round
};

struct PlumoNetworkHubButtonConfig {
    struct LocationEntry {
        int AppCycleTimeInSecs = 5;     // each icon stays so long; 0: the first one stays
        int CycleStartDelayInSecs = 10; // before the first change, in addition
        bool EnabledForPaidUser = false;
        std::string ButtonOffsetPercentage = "0,0"; // how far it moves inward: x and y
        std::vector<std::string> ButtonTypes{"Complex"};

        bool operator==(const LocationEntry&) const = default;
        static LocationEntry FromHashtable(const engine::Table& table);
    };
};
using LocationEntry = PlumoNetworkHubButtonConfig::LocationEntry;

class PlumoNetworkHubButtonConfiguration final
    : public PlumoStudios::Configurations::FilterableConfiguration {
public:
    using LocationEntries = std::map<std::string, LocationEntry, std::less<>>;
    static constexpr const char* LOCATION_MAIN_MENU = "MainMenu";
    static constexpr const char* LOCATION_INGAME = "InGame";

    std::string Key() const override { return "PlumoNetworkHubButton"; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;
    void OnEnable() override;
    void ApplyOverrides(PlumoStudios::Configurations::JSONFile& file,
                        const engine::Table& overrides) override;

    engine::Event<> LocationsRemoved; // sent when an update removes all locations

    // The addresses of all pictures that the button needs.
    std::vector<std::string> TextureUris() const { return GetRemoteTextureUris(Apps, Mask, Outline); }
    static std::vector<std::string> GetRemoteTextureUris(const std::vector<std::string>& apps,
                                                         const std::string& maskPath,
                                                         const std::string& outlinePath);
    static LocationEntries GetLocationEntries(const engine::Table& table); // of those members that are tables
    // Picks one of the app's icons at random; empty for an unknown app.
    static std::string ExpandIconName(const std::string& app);

    PlumoNetworkHubCycle::eType CycleType = PlumoNetworkHubCycle::eType::NoCycle;
    int MaxNbIconToShow = 0; // 0: all
    bool ShowExitGate = false, UseButtonAgeGate = false;
    int StandardImageResolution = 0;
    int FetchFromServerInHours = 0;
    bool ReprioritizeInstalledApps = false;
    int IconCountToReprioritizeInstalledApps = 0; // with fewer other apps, installed ones are shown, too
    std::string Mask, Outline;                    // names of files
    std::vector<std::string> Apps;                // codes, in the order of showing
    std::vector<ButtonType> SimpleAnimations{{"Icon_Sparkle"}}, ComplexAnimations{{"Blurb_Wave"}};
    LocationEntries Locations; // empty before the first content
};

} // namespace Plumo::PlumoNetwork::Hub::Button
