#pragma once
// Base class of ad services. A service reports what it has loaded, and creates a handler for each attempt.
//
//     class HubWrapper final : public AdWrapper {
//         std::shared_ptr<AdWrapperConfiguration> GetWrapperConfiguration() override { return Create<HubConfiguration>(); }
//         void CreateInstance() override { GetHandlerInstance<HubAdHandler>(); }
//         std::optional<bool> IsInterstitialLoaded(const AdEntry& entry) override { ... }
//         void Initialize() override { ... and SetInitComplete() when the service is ready }
//     };
//     AdWrapper::RegisterService<HubWrapper>("PLUMONETWORKHUB");      the key is in upper case
//
// An advertisement is shown only when every rule allows it. ServiceRules checks the service: it is enabled, the internet is
// reachable, it isn't the first launch, and enough time has passed in the game and since the last advertisement. Then
// LocationRules filters the location's entries (daily limit, prefix, the parents' switch, other locations, frequency, time,
// saved values); the first filter that leaves no entry is the reason that is returned.
#include "ads/ad_wrapper_configuration.h"
#include "ads/advertisement_helper.h"
#include "ads/master_key.h"
#include "engine/objects/scene_object.h"

#include <map>
#include <memory>
#include <optional>

namespace Plumo::Advertisements {

class AdHandler;

class AdWrapper : public engine::Object {
public:
    using AdEntry = AdConfig::AdEntry;
    using Entries = std::vector<AdEntry>;
    using Callback = engine::Callback<bool>; // success; may be empty

    enum eShowInterstitialResult : int { // bit flags
        SUCCESS = 0,
        ADVERTISEMENT_DISABLED = 1,
        INTERNET_UNREACHABLE = 2,
        FIRST_LAUNCH_CHECK_FAILED = 4,
        SHOW_MINUTES_BEFORE_FIRST_AD_FAILED = 8,
        NO_ADS_IN_LOCATION_ENABLED = 16,
        LOCATION_PREFIX_UNDEFINED = 32,
        PROMO_TOGGLE_DISABLED = 64,
        GLOBAL_TIMER_FAILED = 128,
        FREQUENCY_CHECK_FAILED = 256,
        AD_TIMER_FAILED = 512,
        REQUIRED_KEY_CHECK_FAILED = 1024,
        CONDITIONAL_LOCATION_SHOWN = 2048,
        MAX_ADS_SHOWN_TODAY = 4096,
        SESSION_PLAY_TIME_BEFORE_FIRST_AD_FAILED = 8192
    };
    enum class eCacheStatus { UNKNOWN, SUCCESS, FAILED };
    enum class eSDKType { CrossPromo, ThirdParty };

    static constexpr const char* ADS_SHOWN_TODAY_COUNT = "AdsShownTodayCount";
    static constexpr const char* FIRST_SHOWN_DAILY_AD = "FirstShownDailyAd";

    // Does nothing when the key is registered already.
    template <class T> static void RegisterService(const std::string& moduleKey) {
        if (AdvertisementHelper::CanRegisterService(moduleKey)) Register(std::make_shared<T>(), moduleKey);
    }
    template <class T> static bool IsInitialized() {
        const AdWrapper* wrapper = AdvertisementHelper::GetAdWrapper<T>();
        return wrapper && wrapper->Initialized();
    }

    const std::string& ModuleKey() const { return m_ModuleKey; }
    AdWrapperConfiguration* Configuration() const { return m_Configuration.get(); } // null without one
    bool Initialized() const { return m_IsInitialized; }
    const AdEntry& CachedAd() const { return m_CachedAd; } // the last one that was loaded
    const AdRewardInfo& RewardInfo() const { return m_RewardInfo; }

    // --- For AdvertisementHelper
    virtual void Initialize();
    // Shows an advertisement without checking the rules.
    virtual void ShowAd(const std::string& location, float reward, const Callback& done);
    virtual void ShowInterstitial(const std::string& location, const std::string& prefix, float reward,
                                  int frequency, const Callback& done, bool ignoreTimers);
    // Returns SUCCESS, or the flags of the rules that forbid it. `frequency` is the number of this attempt at the location.
    int CanShowInterstitial(const std::string& location, const std::string& prefix, int frequency,
                            bool ignoreTimers) {
        Entries entries;
        return CanShowInterstitial(location, prefix, entries, frequency, ignoreTimers);
    }
    virtual int CanShowInterstitial(const std::string& location, const std::string& prefix, Entries& entries,
                                    int frequency, bool ignoreTimers);
    void PreloadAdvertisement(const std::string& location, const std::string& prefix, int frequency,
                              const Callback& done);
    void PreloadService(const Callback& done); // for every location
    virtual void RefreshCache();
    void UpdateMaxAdsTimeStamp(AdConfig::AdType type); // starts a new day of the daily limit, if due
    void CleanHandlerInstance() { m_CurrentAdHandler = nullptr; } // the handler destroys itself
    void TriggerTimedCleanUp();

    // --- Implemented by services
    virtual std::optional<bool> IsRewardAdLoaded(const AdEntry& entry) { return false; }
    virtual std::optional<bool> IsInterstitialLoaded(const AdEntry& entry) { return false; }
    virtual std::optional<bool> IsVideoAdLoaded(const AdEntry& entry) { return false; }
    virtual std::optional<bool> IsHubButtonAdLoaded(const AdEntry& entry) { return false; }
    virtual bool IsAdsSDK() const { return true; } // a third party's advertisements, not the maker's own
    eSDKType GetSDKType() const { return IsAdsSDK() ? eSDKType::ThirdParty : eSDKType::CrossPromo; }
    // The service's own ids for the application, from "MasterKeys/" and its module key in lower case.
    MasterKey LoadMasterKey(const std::string& salt) const;

protected:
    virtual void CreateInstance() {} // calls GetHandlerInstance
    virtual std::shared_ptr<AdWrapperConfiguration> GetWrapperConfiguration() { return nullptr; }
    void SetInitComplete(); // the network is ready to load

    // The current handler, or a new one on an object of its own, which survives scene changes.
    template <class T> T* GetHandlerInstance() {
        if (!m_CurrentAdHandler) {
            engine::SceneObject& object = CreateHandlerObject();
            m_CurrentAdHandler = &object.AddComponent<T>();
        }
        return dynamic_cast<T*>(m_CurrentAdHandler.Get());
    }

    virtual int ServiceRules(int result, bool ignoreTimer);
    virtual int LocationRules(int result, const std::string& location, const std::string& prefix,
                              Entries& entries, int frequency);
    virtual bool TimerCheck(const AdEntry& entry) const;
    virtual bool FrequencyCheck(const AdEntry& entry, int attempt, const std::string& location) const;
    virtual void HandlePreloadAdvertisement(Entries entries, const Callback& done);
    virtual void HandleAd(Entries entries, const Callback& done);

    bool m_IsUpdatedFromServer = false; // the server has responded to the configuration's request

private:
    static void Register(std::shared_ptr<AdWrapper> wrapper, const std::string& moduleKey);
    void OnWrapperLoaded();
    void CreateConfiguration();
    void OnResponseReceivedFromServer(PlumoStudios::Configurations::DynamicConfiguration&);
    void OnInternetStatusChanged(bool isReachable);
    void OnCacheSuccess(const AdEntry& entry) { m_CachedAd = entry; }
    void OnCacheRefreshCompleted(const AdEntry& entry, eCacheStatus status);

    bool IsOn() const; // enabled, and the internet is reachable
    Entries EnabledEntries(const std::string& location) const;
    std::optional<bool> CheckAdLoadStatus(const Entries& entries);
    bool MaxAdsPerDayShown(const Entries& entries) const;
    void Show(Entries entries, float reward, const Callback& done);
    engine::SceneObject& CreateHandlerObject() const;
    AdHandler* CreateHandler(const Callback& done); // or calls done(false), and returns null

    engine::Ref<AdHandler> m_CurrentAdHandler;
    std::shared_ptr<AdWrapperConfiguration> m_Configuration;
    std::string m_ModuleKey = "AdWrapper";
    std::map<std::string, double> m_LocationTimer; // when each location was last requested
    double m_InitializationTime = 0;
    bool m_IsFirstLaunch = true, m_IsInitialized = false;
    std::vector<std::pair<AdEntry, eCacheStatus>> m_CacheMap;
    AdEntry m_CachedAd;
    AdRewardInfo m_RewardInfo;
};
ENUM_NAMES(AdWrapper::eSDKType, CrossPromo, ThirdParty)

} // namespace Plumo::Advertisements
