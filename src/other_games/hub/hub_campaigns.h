#pragma once
// Which apps the hub shows at which locations, and in which order:
//
//     {"Campaigns": {"Auto": {"Locations": ["Launch", "MainMenu"], "Apps": ["AAA", "BBB"], "CycleType": "ResumeCycle"}}}
//
// Apps that are on the device already come last, or not at all; those that this country may not have are left out.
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
        SessionCycle, // the next one after each showing, the first one after each launch
        ResumeCycle   // the next one after each showing, for ever
    };
    // In any letter case; NoCycle for a word that is none of them.
    static eType CycleType(std::string_view text);
};
ENUM_NAMES(PlumoNetworkHubCycle::eType, NoCycle, SessionCycle, ResumeCycle)

class PlumoNetworkHubCampaignConfiguration final
    : public PlumoStudios::Configurations::FilterableConfiguration {
public:
    struct LocationEntry {
        static constexpr const char* CAMPAIGN_INDEX_SAVE_KEY = "{0}_PLUMO_NETWORK_CAMPAIGN_INDEX";

        std::vector<std::string> Apps; // codes, in the order of showing
        std::vector<std::string> Locations;
        std::string Type;        // its name
        int MaxNbIconToShow = 0; // 0: all

        static LocationEntry FromHashtable(const engine::Table& table,
                                           const PlumoNetworkHubCampaignConfiguration& configuration);
        bool Serves(std::string_view location) const;
        std::string GetApp(); // the next one to show; empty without apps
        int AppIndex() const { return m_AppIndex; }
        bool SuppressExitGate() const { return m_SuppressExitGateOnSuccess; } // passed once is enough
        void LoadAppCyclePosition();
        void SaveAppCyclePosition(); // after a showing or a failure: moves on to the next app
        void SetNextIndex();

    private:
        PlumoNetworkHubCycle::eType m_CycleType = PlumoNetworkHubCycle::eType::ResumeCycle;
        bool m_SuppressExitGateOnSuccess = true;
        int m_AppIndex = 0;
    };
    using Campaigns = std::vector<std::shared_ptr<LocationEntry>>; // returned ones stay valid after an update

    std::string Key() const override { return "PlumoNetworkHubCampaign"; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;
    void OnEnable() override;

    const Campaigns& Locations() const { return m_Locations; }
    std::shared_ptr<LocationEntry> GetLocationByType(std::string_view campaign) const; // or null
    std::shared_ptr<AppMetadata> GetAppMetadata(std::string_view app) const;           // or null
    static std::vector<std::string> FilterApps(std::vector<std::string> apps,
                                               const PlumoNetworkHubCampaignConfiguration& configuration);
    static void PutFifth(std::vector<std::string>& apps); // moves a certain app to the fifth place

private:
    Campaigns m_Locations;
    bool m_RePrioritizeInstalledApps = true, m_ShowInstalledApps = false;
};

} // namespace Plumo::PlumoNetwork
