#pragma once
// The implementation of house advertisements, for the ad service in hub_wrapper.h.
//
// It loads the campaigns and their apps' pictures, caches one interstitial and one advertisement for the hub button, and opens
// the store after a tap on an app and a parental gate. Results are sent as statuses (HubAdStatusUpdated).
#include "engine/objects/runtime_scoped.h"
#include "other_games/hub/hub_screen.h"

namespace Plumo::PlumoNetwork {

class PlumoNetworkHubAdService final : public engine::Object {
public:
    // The hub that the button at "MainMenu" opens is an advertisement at the location "MainMenuHubButton".
    static constexpr const char* HUB_BUTTON_LOCATION_NAME = "HubButton";
    static std::string HubButtonLocation(const std::string& name);
    static std::string EntryPointDetails(const std::string& location); // the reverse of HubButtonLocation

    using AdEntry = Advertisements::AdConfig::AdEntry;
    enum class eStoreLoading { PRELOAD_STORE, OPEN_PRELOADED_STORE, OPEN_STORE };

    PlumoNetworkHubAdService();

    inline static engine::RuntimeScoped<engine::Event<>> OnIntialized; // the campaigns' pictures are loaded
    inline static engine::RuntimeScoped<PlumoNetworkHubMorePlumoAdService::Status> HubAdStatusUpdated;
    inline static engine::RuntimeScoped<engine::Event<>> OnAgeGateSuccess, OnAgeGateClosed;
    inline static engine::RuntimeScoped<engine::Event<>>
        HubButtonAdFinished; // raised only if the hub was opened with the button
    inline static engine::RuntimeScoped<bool> SuppressExitGate; // until the hub closes

    static const PlumoNetworkHubCampaignConfiguration* Configuration(); // null before the start
    static PlumoNetworkHubMorePlumoAdService* MorePlumoAdService();     // null before the start

    static void CacheInterstitialAd(const AdEntry& entry);
    static void CacheHubButtonAd(const AdEntry& entry);
    static bool IsInterstitialAdCached(const AdEntry& entry);
    static bool IsHubButtonAdCached(const AdEntry& entry);
    static void PlayInterstitialAd();
    static void PlayHubButtonAd();
    static void ClearInterstitialAdCache(); // also removes the subscribers of HubAdStatusUpdated
    static void ClearHubButtonAdCache();

    static void EnabledHubTouches();
    static void DisableTouches();
    static bool MorePlumoHubIsShowing();
    static void OpenProductStorePage(CachedAd& cachedAd, eStoreLoading loading);
    static void OpenExternalURL(const std::string& url);
    static void InitiateCreativesDownload();
};

} // namespace Plumo::PlumoNetwork
