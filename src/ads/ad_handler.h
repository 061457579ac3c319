#pragma once
// One attempt to load or to show an advertisement. Its entries are tried in order, at most one per frame. An ad network derives
// from this class and overrides CallService and the Load... functions, which call the base class first. After loading, it calls
// CacheSuccess or CacheFailed. When showing, it sends AD_DISPLAYED to the listener once the advertisement is visible, and calls
// AdShowSuccess or AdShowFailed at the end. An entry without a result times out.
//
// The attempt ends when its object is destroyed for any reason: OnDestroy calls the caller's `done`.
#include "ads/ad_wrapper.h"
#include "engine/objects/component.h"

namespace Plumo::Advertisements {

class AdHandler : public engine::Component {
public:
    static constexpr const char* HANDLER_PREFIX = "AdHandler"; // ends the object's name
    using AdEntry = AdConfig::AdEntry;
    using eRewardResult = AdRewardInfo::eRewardResult;
    using eCacheStatus = AdWrapper::eCacheStatus;

    virtual void ManageAd(AdWrapper::Entries entries, AdWrapper::Callback done, bool isTestMode);
    virtual void ManagePreloadAd(AdWrapper::Entries entries, AdWrapper::Callback done,
                                 engine::Callback<const AdEntry&> onCacheSuccess);
    engine::Event<const AdEntry&, eCacheStatus> RefreshCacheCallback;
    void StartTimedCleanUp(); // ends the attempt as a success after a while

    // --- What the network reports
    virtual void CacheSuccess(const std::string& info);
    virtual void CacheFailed(const std::string& error); // the first failure restarts the list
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
    double GetAdDuration() const; // whole seconds since the request to show it

private:
    enum class eStep { WAITING, NEXT_ENTRY, IN_PROGRESS, DISPLAYED };
    void StartNextEntry();
    void PreLoadAdService(const std::string& id);
    void StartServiceTimer();
    void SendStatus(eAdvertisementServiceStatus status);
    bool IsForThisAttempt(eAdvertisementServiceStatus status) const;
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
    size_t m_CurrentAdEntryIndex = 0; // of the next entry to try
    AdEntry m_AdBeingProcessed;
    AdConfig::AdType m_AdType = AdConfig::AdType::Interstitial;
    AdWrapper::Callback m_Callback;
    engine::Callback<const AdEntry&> m_OnCacheSuccess;
    eStep m_Step = eStep::WAITING;
    bool m_IsPreloadAction = false, m_HasRestarted = false, m_IsSendingStatus = false, m_IsDestroyed = false;
    bool m_IsSuccess = false; // of the current entry
    bool m_RewardGiven = false;
    Timer m_AdHandlerTimer{0, true};
    double m_AdTimeAtStart = 0, m_AdDuration = 0;
};

} // namespace Plumo::Advertisements
