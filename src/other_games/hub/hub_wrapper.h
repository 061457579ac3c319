#pragma once
// The ad service for house advertisements (src/ads/ad_wrapper.h): its configuration "PlumoNetworkHub", and a handler for each
// attempt. It starts once the data server has enabled it and CrossPromotion::WhenConfigured allows it: before that, a campaign
// might offer apps that aren't allowed in this country.
#include "ads/ad_handler.h"

namespace Plumo::PlumoNetwork {

enum class eHubTrigger { NONE, AUTOMATIC, HUB_BUTTON_TAPPED };
ENUM_NAMES(eHubTrigger, NONE, AUTOMATIC, HUB_BUTTON_TAPPED)

class PlumoNetworkHubConfiguration final : public Advertisements::AdWrapperConfiguration {
public:
    static constexpr const char* CONFIG_FILENAME = "PlumoNetworkHub";
    std::string Key() const override { return CONFIG_FILENAME; }
};

class PlumoNetworkHubWrapper final : public Advertisements::AdWrapper {
public:
    static constexpr const char* MODULE_KEY = "PLUMONETWORKHUB";
    inline static engine::RuntimeScoped<eHubTrigger> HubTrigger; // why the current hub was opened

    static void Load() { RegisterService<PlumoNetworkHubWrapper>(MODULE_KEY); }
    void Initialize() override;
    std::optional<bool> IsInterstitialLoaded(const AdEntry& entry) override;
    std::optional<bool> IsVideoAdLoaded(const AdEntry& entry) override { return IsInterstitialLoaded(entry); }
    std::optional<bool> IsHubButtonAdLoaded(const AdEntry& entry) override;
    bool IsAdsSDK() const override; // true if a rewarded advertisement is configured

protected:
    void CreateInstance() override;
    std::shared_ptr<Advertisements::AdWrapperConfiguration> GetWrapperConfiguration() override;

private:
    void StartService();
    void OnSDKInitializeComplete();
    void OnAdStatusReceived(Advertisements::AdStatusListener& listener);
    bool m_IsAdFeaturesInitialized = false;
};

class PlumoNetworkHubAdHandler final : public Advertisements::AdHandler {
public:
    void OnEnable() override;
    void OnDisable() override;
    void OnFocus(bool isFocused) override;

protected:
    void LoadInterstitialAd(const std::string& id) override;
    void LoadVideoAd(const std::string& id) override { LoadInterstitialAd(id); }
    void LoadHubButtonAd(const std::string& id) override;
    void CallService() override;
    void OnCallbackReceived(Advertisements::AdStatusListener& listener) override;

private:
    void OnAdStatusReceived(Advertisements::eAdvertisementServiceStatus status);
    void OnDisplayed();
    void OnDismissed();
    bool IsHubButtonAd() const { return AdType() == Advertisements::AdConfig::AdType::HubButton; }
};

} // namespace Plumo::PlumoNetwork
