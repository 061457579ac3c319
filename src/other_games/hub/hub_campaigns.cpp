/*
 * Turns the campaign table into shared entries, each holding its filtered apps and the index of
 * the app whose turn it is. Apps pass through availability and installation checks, then a
 * reordering, and at the end the cut to the maximum count. GetApp reads the current app without
 * moving on; SaveAppCyclePosition moves the index, and for ResumeCycle also saves it under a key
 * made from the campaign's name.
 */
#include "other_games/hub/hub_campaigns.h"

#include "core/documents/json_file.h"
#include "core/texts/text.h"
#include "other_games/downloads/creatives_configuration.h"
#include "services/saving/save_manager.h"
#include "user/network_utilities.h"
#include "user/store_pages.h"

#include <algorithm>

namespace Plumo::PlumoNetwork {

using engine::Table;
using PlumoStudios::Configurations::JSONFile;
using PlumoStudios::Configurations::Read;
using Availability = PlumoNetworkDistributionUtility;
using eCycle = PlumoNetworkHubCycle::eType;
using LocationEntry = PlumoNetworkHubCampaignConfiguration::LocationEntry;

eCycle PlumoNetworkHubCycle::CycleType(std::string_view text) {
    for (const eCycle type : {eCycle::SessionCycle, eCycle::ResumeCycle})
        if (EqualsIgnoringCase(text, engine::NameOf(type))) return type;
    return eCycle::NoCycle;
}

// --- The configuration

void PlumoNetworkHubCampaignConfiguration::OnEnable() {
    FilterableConfiguration::OnEnable();
    // Availability is tested while the entries are built, not when they are read, so a change of
    // it has to go through the overrides again.
    Availability::AvailabilityChanged.Replace(this, &PlumoNetworkHubCampaignConfiguration::ReloadOverrides);
}

void PlumoNetworkHubCampaignConfiguration::LoadFromJsonFile(const JSONFile& file) {
    // Returning before the clear keeps the previous entries and flags when the file has no
    // content.
    if (!ContainsContent(&file)) return;
    m_RePrioritizeInstalledApps = Read(file, "ReprioritizeInstalledApps", true);
    m_ShowInstalledApps = Read(file, "ShowInstalledApps", false);
    // Each load builds new entries, so a SessionCycle campaign starts again at its first app,
    // while ResumeCycle gets its place back from the save.
    m_Locations.clear();
    for (const auto& [name, campaign] : Read(file, "Campaigns", Table())) {
        if (!campaign.IsTable() || !Availability::IsAppAvailable(name)) continue;
        auto entry = std::make_shared<LocationEntry>(LocationEntry::FromHashtable(campaign.Members(), *this));
        // The name has to be set before the position is loaded, because it is part of the save
        // key: "Auto" gives "Auto_PLUMO_NETWORK_CAMPAIGN_INDEX".
        entry->Type = name;
        entry->LoadAppCyclePosition();
        m_Locations.push_back(std::move(entry));
    }
}

std::shared_ptr<LocationEntry>
PlumoNetworkHubCampaignConfiguration::GetLocationByType(std::string_view campaign) const {
    // Searches from the end, so the last entry wins if two have the same name.
    const auto found = std::find_if(m_Locations.rbegin(), m_Locations.rend(),
                                    [&](const auto& entry) { return entry->Type == campaign; });
    return found == m_Locations.rend() ? nullptr : *found;
}

std::shared_ptr<AppMetadata>
PlumoNetworkHubCampaignConfiguration::GetAppMetadata(std::string_view app) const {
    return PlumoNetworkCreativesConfiguration::GetAppMetadata(app);
}

std::vector<std::string>
PlumoNetworkHubCampaignConfiguration::FilterApps(std::vector<std::string> apps,
                                                 const PlumoNetworkHubCampaignConfiguration& configuration) {
    std::erase_if(apps, [&](const std::string& app) {
        return !Availability::IsAppAvailable(app) ||
               (!configuration.m_ShowInstalledApps && AppFilter::IsAppInstalled(app));
    });
    if (configuration.m_RePrioritizeInstalledApps) AppFilter::MoveInstalledToEnd(apps);
    // Comes after the reordering, so KVX gets its place even if it is installed and was just moved
    // to the end.
    PutFifth(apps);
    return apps;
}

void PlumoNetworkHubCampaignConfiguration::PutFifth(std::vector<std::string>& apps) {
    constexpr const char* FIFTH = "KVX";
    const auto found = std::ranges::find(apps, FIFTH);
    if (found == apps.end()) return;
    apps.erase(found);
    // The app is already erased here, so index 4 is the fifth place: A, B, KVX, C, D, E becomes A,
    // B, C, D, KVX, E. With fewer than four others it goes last.
    apps.insert(apps.begin() + std::min<ptrdiff_t>(4, ptrdiff_t(apps.size())), FIFTH);
}

// --- One campaign

LocationEntry LocationEntry::FromHashtable(const Table& table,
                                           const PlumoNetworkHubCampaignConfiguration& configuration) {
    LocationEntry entry;
    entry.Locations = Read(table, "Locations", entry.Locations);
    entry.m_CycleType = PlumoNetworkHubCycle::CycleType(Read(table, "CycleType", "ResumeCycle"));
    entry.MaxNbIconToShow = Read(table, "MaxNbIconToShow", 0);
    entry.m_SuppressExitGateOnSuccess = Read(table, "SuppressExitGateOnSuccess", true);
    // A missing "Apps" leaves the list empty, while an explicit null stands for the single code
    // "Default", which is filtered like the others.
    if (const engine::Value* apps = table.Find("Apps"))
        entry.Apps =
            FilterApps(apps->IsNull() ? std::vector<std::string>{"Default"} : Read(table, "Apps", entry.Apps),
                       configuration);
    // Cutting after the filter means that apps left out don't use up places. KVX in fifth place is
    // lost if the maximum is 4 or less.
    if (entry.MaxNbIconToShow > 0 && entry.Apps.size() > size_t(entry.MaxNbIconToShow))
        entry.Apps.resize(size_t(entry.MaxNbIconToShow));
    return entry;
}

bool LocationEntry::Serves(std::string_view location) const { return Contains(Locations, location); }

std::string LocationEntry::GetApp() {
    // The cast turns a negative index into a huge one, so one comparison covers both ends.
    if (size_t(m_AppIndex) >= Apps.size()) m_AppIndex = 0;
    return Apps.empty() ? std::string() : Apps[size_t(m_AppIndex)];
}

void LocationEntry::LoadAppCyclePosition() {
    m_AppIndex = m_CycleType == eCycle::ResumeCycle
                     ? SaveManager::Instance().Load(Format(CAMPAIGN_INDEX_SAVE_KEY, Type), m_AppIndex)
                     : 0;
    // The saved index may come from a longer list: 5 is out of range for three apps and starts
    // again at 0.
    if (m_AppIndex < 0 || size_t(m_AppIndex) >= Apps.size()) m_AppIndex = 0;
}

void LocationEntry::SaveAppCyclePosition() {
    if (m_CycleType == eCycle::NoCycle) {
        m_AppIndex = 0;
        return;
    }
    SetNextIndex();
    if (m_CycleType == eCycle::ResumeCycle)
        SaveManager::Instance().Save(Format(CAMPAIGN_INDEX_SAVE_KEY, Type), m_AppIndex);
}

// With three apps the index runs 0, 1, 2, 0. The check for an empty list avoids a modulo by zero.
void LocationEntry::SetNextIndex() { m_AppIndex = Apps.empty() ? 0 : (m_AppIndex + 1) % int(Apps.size()); }

} // namespace Plumo::PlumoNetwork
