#pragma once
// The entry point for advertisements. They are requested for named locations in the game:
//
//     AdvertisementHelper::PreloadAdvertisement(AdvertisementLocationName::MAIN_MENU);
//     AdvertisementHelper::ShowAdvertisement(AdvertisementLocationName::MAIN_MENU);
//
// Requests are asynchronous and processed one at a time. For each, the configured services are tried in order until one
// succeeds. ad_wrapper.h lists the rules that have to allow an advertisement.
//
// Advertisements are disabled unless a configuration from the data server enables them: then every request fails at once.
#include "ads/ad_services.h"
#include "engine/objects/runtime_scoped.h"

#include <functional>

namespace Plumo::Advertisements {

class AdvertisementHelperConfiguration;

namespace AdvertisementLocationName {
inline constexpr const char* INTRO_VIDEO = "IntroVideo";
inline constexpr const char* LAUNCH = "Launch";
inline constexpr const char* MAIN_MENU = "MainMenu";
inline constexpr const char* HOME_BUTTON = "HomeButton";
inline constexpr const char* IN_GAME = "InGame";
inline constexpr const char* PARENT = "Parent";
inline constexpr const char* PAYOFF = "Payoff";
inline constexpr const char* ACTIVITY = "Activity";
inline constexpr const char* MOREAPPS = "MoreApps";
inline constexpr const char* REWARD = "Reward";
inline constexpr const char* DEFAULT = "Default";
inline constexpr const char* TIMED_AD = "TimedAd";
} // namespace AdvertisementLocationName

class AdvertisementHelper {
public:
    using Services = std::vector<std::shared_ptr<AdService>>;

    // --- Requests
    static void PreloadAdvertisement(const std::string& location, bool ignorePlaytimeTimer = false);
    static void PreLoadInterstitial(const std::string& location) { PreloadAdvertisement(location); }
    static void PreloadRewardAdvertisement(const std::string& location, bool ignorePlaytimeTimer = false);
    static void ShowAdvertisement(const std::string& location, float reward = 0,
                                  const std::string& locationPrefix = "", bool ignoreTimers = false);
    static void ShowRewardAdvertisement(const std::string& location, bool ignoreTimers = false);
    static bool CanShowAdvertisement(const std::string& location, bool ignoreTimer = false);
    // Functions that the game may set: whether an advertisement may be shown now, and whether the settings screen has the
    // toggle for advertisements. Without a function the result is true.
    inline static engine::RuntimeScoped<std::function<bool()>> CanShowAdvertisements, IsToggleOffered;

    // Each request to show calls OnAdSuccess or OnAdFailure at its end, and then OnAdResult.
    inline static engine::RuntimeScoped<engine::Event<>> OnAdSuccess, OnAdFailure, OnAdResult;
    // Called for each service that was tried, after the next service or request has been started.
    inline static engine::RuntimeScoped<engine::Event<bool, const std::string&>> OnPreloadResult,
        OnRewardPreloadResult;
    inline static engine::RuntimeScoped<engine::Event<AdRewardInfo::eRewardResult, const AdRewardInfo&>>
        OnAdRewardResult;

    // --- Current state
    static AdService* CurrentProcessingAdService(); // null when idle
    static AdService* LastSuccessfullAdService();
    static const std::string& LastServedService();
    static const std::string& LocationBeingShown();
    static const std::string& LocationPrefix();
    static double LastShownTime(); // seconds since 1970
    static bool IsAttemptingToShowAd();
    static bool IsAdBeingDisplayed();
    static AdConfig::AdType CurrentAdType();
    static std::string NameOfCurrentView(); // empty without one

    // --- Start
    static void Initialize();
    static bool Initialized(); // the data server has sent the configuration
    static AdvertisementHelperConfiguration& Configuration();
    static void UpdateConfiguration(); // loads it again
    static bool IsAdvertisementEnabled();
    // Raised when the data server has sent the configuration. Starts cross promotion (cross_promotion.cpp).
    inline static engine::RuntimeScoped<engine::Event<>> OnServerResponseReceivedCallback;
    // Calls `ready` once all configured services are initialised; at once when they are already.
    static void OnAdvertisementsReady(engine::Callback<> ready);
    static void ResetAll(); // resets everything but the registered services

    // --- Services
    static void RegisterAdvertisement(std::shared_ptr<AdWrapper> advertisement,
                                      const std::string& serviceName);
    static bool CanRegisterService(const std::string& serviceName) {
        return !GetAdServiceFromName(serviceName);
    }
    static AdService* GetAdServiceFromName(const std::string& serviceName);
    static const Services& RegisteredServices();
    template <class T> static T* GetAdWrapper() { // the first of that type, or null
        for (const auto& service : RegisteredServices())
            if (T* wrapper = dynamic_cast<T*>(&service->Advertisement())) return wrapper;
        return nullptr;
    }
    static bool HasAdServicesInRegistry() { return !RegisteredServices().empty(); }
    static bool IsUsing3rdPartySDK();

    // --- For services and their handlers
    static void InitializeServices(); // those that aren't initialised yet
    static void UpdateReadyStatus();
    static void MoveToNextService();
    static void SetCurrentAdType(AdConfig::AdType type);
    static void AdRewardResult(AdRewardInfo::eRewardResult result);
    inline static engine::RuntimeScoped<std::string>
        SecondaryAdService; // reported by the next event as the network that a mediation service has used

    // --- Loading
    static void PreloadAllServices();
    static void PreloadService(const std::string& serviceName, const engine::Callback<bool>& done);
    static void RefreshCache();
    static bool IsCacheRefreshing();
    // Set by a service whose rewarded advertisements don't work on this device: no further ones are loaded.
    inline static engine::RuntimeScoped<bool> RewardedAdFailedToShow;
    static int GetRewardCurrencyValue(const std::string& location);
    static std::string GetRewardCurrencyType(const std::string& location);

    // --- Attempts, warnings, age and country
    // Requests an advertisement if the configuration lists this telemetry event. The event's name is the location.
    static void ShowTelemetryInterstitial(std::string_view eventName, std::string_view locationPrefix);
    static int AttemptCount(const std::string& location);
    static int IncreaseAttempt();                 // at the location being shown
    static bool ShouldShowAdvertisementWarning(); // counts as an attempt
    static void OnAdPromptShown(const std::string& location);
    static int AdulthoodAge();
    static bool IsUnderage();           // by the birth year that an age gate has saved; true without one
    static void UpdateUnderageStatus(); // saves IsUnderage
    static void CheckCountryChange(const std::string& newCountry);
    static std::vector<std::string> CountriesFilteredByAction(const std::string& action);
    static bool IsAdvertisementMixedAudienceGateEnabledByCountry();
    static bool CanToggleAdvertisement(); // whether parents may disable advertisements
    static bool HasUserDisabledAds();     // and have done so
};

} // namespace Plumo::Advertisements
