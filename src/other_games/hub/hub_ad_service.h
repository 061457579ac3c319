#pragma once
// The implementation of house advertisements, which hub_wrapper.h offers as an ad service.
//
// It loads the campaigns and their apps' pictures, caches one interstitial and one advertisement for the hub button, and
// opens the store after a tap on an app and the gate for grown-ups. Results are sent as statuses (HubAdStatusUpdated).
#include "engine/objects/runtime_scoped.h"
#include "other_games/hub/hub_screen.h"

namespace Plumo::PlumoNetwork {

class PlumoNetworkHubAdService final : public engine::Object {
public:
    // The hub behind the button that stands at "MainMenu" is an advertisement at "MainMenuHubButton".
    static constexpr const char* HUB_BUTTON_LOCATION_NAME = "HubButton";
    static std::string HubButtonLocation(const std::string& name);
    static std::string EntryPointDetails(const std::string& location); // the button's again

    using AdEntry = Advertisements::AdConfig::AdEntry;
    enum class eStoreLoading { PRELOAD_STORE, OPEN_PRELOADED_STORE, OPEN_STORE };

    PlumoNetworkHubAdService();

    inline static engine::RuntimeScoped<engine::Event<>> OnIntialized; // the campaigns' pictures are loaded
    inline static engine::RuntimeScoped<PlumoNetworkHubMorePlumoAdService::Status> HubAdStatusUpdated;
    inline static engine::RuntimeScoped<engine::Event<>> OnAgeGateSuccess, OnAgeGateClosed;
    inline static engine::RuntimeScoped<engine::Event<>>
        HubButtonAdFinished;                                    // only one that was opened with a tap
    inline static engine::RuntimeScoped<bool> SuppressExitGate; // until the hub closes

    static const PlumoNetworkHubCampaignConfiguration* Configuration(); // null before the start
    static PlumoNetworkHubMorePlumoAdService* MorePlumoAdService();     // the same

    static void CacheInterstitialAd(const AdEntry& entry);
    static void CacheHubButtonAd(const AdEntry& entry);
    static bool IsInterstitialAdCached(const AdEntry& entry);
    static bool IsHubButtonAdCached(const AdEntry& entry);
    static void PlayInterstitialAd();
    static void PlayHubButtonAd();
    static void ClearInterstitialAdCache(); // and the status's subscribers
    static void ClearHubButtonAdCache();

    static void EnabledHubTouches();
    static void DisableTouches();
    static bool MorePlumoHubIsShowing();
    static void OpenProductStorePage(CachedAd& cachedAd, eStoreLoading loading);
    static void OpenExternalURL(const std::string& url);
    static void InitiateCreativesDownload();
};

} // namespace Plumo::PlumoNetwork
