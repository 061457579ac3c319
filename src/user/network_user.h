#pragma once
// The network's record of the user of this device: how often the game was installed and launched, the maker's other apps,
// advertisements seen. Saved as a JSON text under "PlumoNetwork".
#include "engine/objects/object.h"

#include <cstdint>
#include <string>

namespace engine {
class Table;
}

namespace Plumo::PlumoNetwork {

// Its members' names are those of the stored text.
struct PlumoNetworkTracking {
    std::string PlumoID = "Unknown", ProjectID = "Unknown";
    bool PlumoIDCreated = false; // in this run
    int32_t TotalNbInstall = 0, TotalNbLaunch = 0;
    bool iCloudEnabled = false, ReInstall = false;
    std::string FirstTimeInstallDate, InitialInstallDate, ReInstallDate; // "2024-01-31", or empty
    bool SearchAdDataAvailable = false;
    int32_t TotalAdsSeen = 0;
    std::string ListOfInstalledApps = "Unknown"; // codes, joined by ","
    int32_t EntitlementPurchaseCount = 0;
    float TotalRevenue = 0;
    int32_t StoreExposed = 0;
    int32_t NbDaysSinceInitialInstall = 0, NbDaysSinceReInstall = 0;
    int32_t TotalRewardedAdsCached = 0, TotalRewardedAdsViewed = 0, TotalRewardedAdButtonTaps = 0;
    int32_t TotalCurrencyFromRewardedAds = 0;
    bool RewardedAdsEligible = true;
    float TotalEntitlementRevenue = 0, TotalNonSubRevenue = 0, TotalNonSubPurchaseCount = 0;
    float TotalConsumableRevenue = 0, ConsumablePurchaseCount = 0, TotalSubRevenue = 0;

    std::string ToJson() const;
    // Missing members are empty; throws for a text that isn't a record.
    static PlumoNetworkTracking FromJson(const std::string& text);
};

class IPlumoNetworkUser {
public:
    virtual ~IPlumoNetworkUser() = default;
    virtual const std::string& PlumoNetworkID() const = 0;
};

class PlumoNetworkUser final : public engine::Object, public IPlumoNetworkUser {
public:
    static constexpr const char* SAVE_KEY = "PlumoNetwork";

    PlumoNetworkUser(); // reads the stored record

    const std::string& PlumoNetworkID() const override { return m_PlumoNetworkID; }
    void SetPlumoNetworkID(std::string id) { m_PlumoNetworkID = std::move(id); }
    PlumoNetworkTracking& UserTelemetry() { return m_UserTelemetry; } // save after a change
    const PlumoNetworkTracking& UserTelemetry() const { return m_UserTelemetry; }
    // True in an installation's first run. A run that ended before it saved a record doesn't count.
    bool IsNewInstallation() const { return m_IsNewInstallation; }
    void SaveTelemetry() const;
    void OnAdSeenByUser(); // counts advertisements that the user didn't open
    std::string_view PlayerTierByLocale() const;
    std::string_view PlayerSpendingTier() const;

    // Once a run, in this order.
    void InitializeUserTelemetry(const std::string& projectID);
    void BuildUserProperties() const;
    void LogInitEvents();

private:
    void LoadTelemetryData();
    void OnSearchAdResultReceived(const engine::Table& attributionData, bool userClickedSearchAd);
    void LogLaunch();

    std::string m_PlumoNetworkID;
    PlumoNetworkTracking m_UserTelemetry;
    bool m_IsNewInstallation = false;
};

} // namespace Plumo::PlumoNetwork
