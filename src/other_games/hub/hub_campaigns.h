#pragma once
// The configuration of campaigns: the apps that the hub shows at each location, and their order:
//
//     {"Campaigns": {"Auto": {"Locations": ["Launch", "MainMenu"], "Apps": ["AAA", "BBB"], "CycleType": "ResumeCycle"}}}
//
// Installed apps come last or are left out. Apps that aren't available in this country are always left out.
#include "engine/objects/names.h"
#include "services/configuration/filterable_configuration.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Plumo::PlumoNetwork {

struct AppMetadata;

struct PlumoNetworkHubCycle {
    enum class eType {
        NoCycle,      // always the first app
        SessionCycle, // the next app each time, beginning with the first one after each launch
        ResumeCycle   // the next app each time, also after the next launch
    };
    // Case-insensitive. NoCycle for an unknown name.
    static eType CycleType(std::string_view text);
};
ENUM_NAMES(PlumoNetworkHubCycle::eType, NoCycle, SessionCycle, ResumeCycle)

class PlumoNetworkHubCampaignConfiguration final
    : public PlumoStudios::Configurations::FilterableConfiguration {
public:
    struct LocationEntry {
        static constexpr const char* CAMPAIGN_INDEX_SAVE_KEY = "{0}_PLUMO_NETWORK_CAMPAIGN_INDEX";

        std::vector<std::string> Apps; // codes, in the order in which they are shown
        std::vector<std::string> Locations;
        std::string Type;        // the campaign's name
        int MaxNbIconToShow = 0; // 0: all

        static LocationEntry FromHashtable(const engine::Table& table,
                                           const PlumoNetworkHubCampaignConfiguration& configuration);
        bool Serves(std::string_view location) const;
        std::string GetApp(); // the next one to show; empty without apps
        int AppIndex() const { return m_AppIndex; }
        bool SuppressExitGate() const { return m_SuppressExitGateOnSuccess; } // a passed gate isn't repeated
        void LoadAppCyclePosition();
        void SaveAppCyclePosition(); // after showing or failing to load an app: moves on to the next
        void SetNextIndex();

    private:
        PlumoNetworkHubCycle::eType m_CycleType = PlumoNetworkHubCycle::eType::ResumeCycle;
        bool m_SuppressExitGateOnSuccess = true;
        int m_AppIndex = 0;
    };
    using Campaigns = std::vector<std::shared_ptr<LocationEntry>>; // entries stay valid after an update

    std::string Key() const override { return "PlumoNetworkHubCampaign"; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;
    void OnEnable() override;

    const Campaigns& Locations() const { return m_Locations; }
    std::shared_ptr<LocationEntry> GetLocationByType(std::string_view campaign) const; // or null
    std::shared_ptr<AppMetadata> GetAppMetadata(std::string_view app) const;           // or null
    static std::vector<std::string> FilterApps(std::vector<std::string> apps,
                                               const PlumoNetworkHubCampaignConfiguration& configuration);
    static void PutFifth(std::vector<std::string>& apps); // moves the app "KVX" to the fifth place

private:
    Campaigns m_Locations;
    bool m_RePrioritizeInstalledApps = true, m_ShowInstalledApps = false;
};

} // namespace Plumo::PlumoNetwork
