#pragma once
// The configuration "PlumoNetworkHubButton": the locations of the button to the maker's other apps, its behaviour there, and
// the apps whose icons it shows in turn.
//
//     {"Apps": ["AAA", "BBB"], "CycleType": "ResumeCycle", "Mask": "Mask_Round_128x128.png",
//      "Locations": {"MainMenu": {"EnabledForPaidUser": true, "ButtonTypes": ["Simple", "Complex"]}}}
//
// Installed apps come last, or are left out if there are enough others.
#include "other_games/hub/hub_campaigns.h"
#include "services/configuration/filterable_configuration.h"

#include <map>
#include <string>
#include <vector>

namespace Plumo::PlumoNetwork::Hub::Button {

// An animation of the button, with the name of its template.
struct ButtonType {
    std::string Name;
    bool IsUsed = false; // already picked in this round
};

struct PlumoNetworkHubButtonConfig {
    struct LocationEntry {
        int AppCycleTimeInSecs = 5;     // how long each icon is shown; 0: the first one stays
        int CycleStartDelayInSecs = 10; // additional delay before the first change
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

    // The URLs of all pictures that the button needs.
    std::vector<std::string> TextureUris() const { return GetRemoteTextureUris(Apps, Mask, Outline); }
    static std::vector<std::string> GetRemoteTextureUris(const std::vector<std::string>& apps,
                                                         const std::string& maskPath,
                                                         const std::string& outlinePath);
    static LocationEntries GetLocationEntries(const engine::Table& table); // ignores invalid members
    // Picks one of the app's icons at random. Returns an empty text for an unknown app.
    static std::string ExpandIconName(const std::string& app);

    PlumoNetworkHubCycle::eType CycleType = PlumoNetworkHubCycle::eType::NoCycle;
    int MaxNbIconToShow = 0; // 0: all
    bool ShowExitGate = false, UseButtonAgeGate = false;
    int StandardImageResolution = 0;
    int FetchFromServerInHours = 0;
    bool ReprioritizeInstalledApps = false;
    int IconCountToReprioritizeInstalledApps = 0; // if there are fewer others, installed apps are shown, too
    std::string Mask, Outline;                    // file names
    std::vector<std::string> Apps;                // codes, in the order in which they are shown
    std::vector<ButtonType> SimpleAnimations{{"Icon_Sparkle"}}, ComplexAnimations{{"Blurb_Wave"}};
    LocationEntries Locations; // empty until the configuration is loaded
};

} // namespace Plumo::PlumoNetwork::Hub::Button
