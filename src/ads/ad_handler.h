#pragma once
// One attempt to load or to show an advertisement. Its entries are tried in their order, one a frame; the network answers
// each with CacheSuccess or CacheFailed after loading, AD_DISPLAYED to the listener when it can be seen, and AdShowSuccess
// or AdShowFailed when that is over. One that stays silent is given up after a while.
//
// The attempt ends with its object, however that ends: then whoever asked is told. Networks override CallService and the
// Load... hooks, call the base first and begin their work.
#include "ads/ad_wrapper.h"
#include "engine/objects/component.h"

namespace Plumo::Advertisements {

class AdHandler : public engine::Component {
public:
    static constexpr const char* HANDLER_PREFIX = "AdHandler"; // behind the service's name, in the object's
    using AdEntry = AdConfig::AdEntry;
    using eRewardResult = AdRewardInfo::eRewardResult;
    using eCacheStatus = AdWrapper::eCacheStatus;

    static void Describe(engine::Type<AdHandler>& type) { type.Inherits<Component>(); }

    virtual void ManageAd(AdWrapper::Entries entries, AdWrapper::Callback done, bool isTestMode);
    virtual void ManagePreloadAd(AdWrapper::Entries entries, AdWrapper::Callback done,
                                 engine::Callback<const AdEntry&> onCacheSuccess);
    engine::Event<const AdEntry&, eCacheStatus> RefreshCacheCallback;
    void StartTimedCleanUp(); // ends by itself, and as a success

    // --- What the network reports
    virtual void CacheSuccess(const std::string& info);
    virtual void CacheFailed(const std::string& error); // once, the entries are tried again from the first
    virtual void ThirdPartyCacheFailed(const std::string& error);
    virtual void AdShowFailed(eRewardResult result);
    virtual void AdShowSuccess(eRewardResult result);

    void OnCreate() override;
    void OnFrame() override;
    void OnFocus(bool isFocused) override;
    void OnDestroy() override;

protected:
    virtual void LoadInterstitialAd(const std::string& id) {}
    virtual void LoadVideoAd(const std::string& id) {}
    virtual void LoadRewardedAd(const std::string& id) {}
    virtual void LoadHubButtonAd(const std::string& id) {}
    virtual void CallService();
    virtual void OnCallbackReceived(AdStatusListener& listener);

    AdStatusListener& Listener() const { return m_Service->Listener(); }
    AdConfig::AdType AdType() const { return m_AdType; }
    const AdEntry& AdBeingProcessed() const { return m_AdBeingProcessed; }
    double GetAdDuration() const; // whole seconds since it was asked to appear

private:
    enum class eStep { WAITING, NEXT_ENTRY, AT_WORK, DISPLAYED };
    void TakeNextEntry();
    void PreLoadAdService(const std::string& id);
    void StartServiceTimer();
    void Report(eAdvertisementServiceStatus status);
    bool IsConcerned(eAdvertisementServiceStatus status) const;
    void AttemptNextAdEntry();
    void FinishAdCycle();
    void CleanUpHandler();
    void Detach();
    void HandleRewardResult(eRewardResult result);
    void OnAdHandlerTimerDone();
    void LogEvent(const std::string& name, const char* errorCode = nullptr,
                  bool withMediationData = true) const;
    void LogTelemetry(const std::string& name, bool trackPreviousService) const;

    engine::Ref<AdService> m_Service;
    AdWrapper::Entries m_AdEntryList;
    size_t m_CurrentAdEntryIndex = 0; // of the next one
    AdEntry m_AdBeingProcessed;
    AdConfig::AdType m_AdType = AdConfig::AdType::Interstitial;
    AdWrapper::Callback m_Callback;
    engine::Callback<const AdEntry&> m_OnCacheSuccess;
    eStep m_Step = eStep::WAITING;
    bool m_IsPreloadAction = false, m_HasRestarted = false, m_IsReporting = false, m_IsDestroyed = false;
    bool m_IsSuccess = false; // of the entry at work
    bool m_RewardGiven = false;
    Timer m_AdHandlerTimer{0, true};
    double m_AdTimeAtStart = 0, m_AdDuration = 0;
};

} // namespace Plumo::Advertisements
