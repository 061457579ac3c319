/*
 * Works through a list of ad entries for one service, either loading or showing them, and destroys
 * its own object when done. ManageAd only stores the work; OnFrame starts an entry, and a status
 * that comes back through OnCallbackReceived moves on to the next entry or finishes. Methods such
 * as AdShowFailed and CacheFailed turn a service's results into those statuses. The service's
 * listener and its timer are shared with other handlers, so statuses are filtered and a stopped
 * timer is started again. The final result goes to the callback in OnDestroy.
 */
#include "ads/ad_handler.h"

#include "ads/ad_telemetry.h"
#include "core/texts/text.h"
#include "engine/objects/runtime.h"
#include "services/telemetry/plumo_telemetry.h"

namespace Plumo::Advertisements {

using AdConfig::AdType;
using PlumoNetwork::Telemetry::RewardAdsTelemetry;
using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::TelemetryEvent;
using enum AdStatusListener::eAdvertisementServiceStatus;

namespace {
constexpr const char* AD_DISPLAY_REQUEST = "ADDISPLAYREQUEST";
constexpr const char* AD_CACHE_REQUEST = "ADCACHEREQUEST";
constexpr const char* AD_FAILED = "ADFAILED";
} // namespace

void AdHandler::OnCreate() {
    std::string name = Name();
    // Despite its name, the constant is cut from the end of the object's name; what is left names
    // the service.
    if (name.ends_with(HANDLER_PREFIX)) name.resize(name.size() - std::string_view(HANDLER_PREFIX).size());
    m_Service = AdvertisementHelper::GetAdServiceFromName(name);
    m_AdHandlerTimer.m_OnDone.Add(this, &AdHandler::OnAdHandlerTimerDone);
    Listener().OnAdStatusReceived.Replace(this, &AdHandler::OnCallbackReceived);
}

void AdHandler::ManageAd(AdWrapper::Entries entries, AdWrapper::Callback done, bool) {
    m_AdEntryList = std::move(entries);
    m_Callback = std::move(done);
    m_Step = eStep::NEXT_ENTRY;
}

void AdHandler::ManagePreloadAd(AdWrapper::Entries entries, AdWrapper::Callback done,
                                engine::Callback<const AdEntry&> onCacheSuccess) {
    m_IsPreloadAction = true;
    m_OnCacheSuccess = std::move(onCacheSuccess);
    ManageAd(std::move(entries), std::move(done), false);
}

void AdHandler::OnFrame() {
    if (!m_Service) return CleanUpHandler();
    m_AdHandlerTimer.Update();
    if (m_Step == eStep::NEXT_ENTRY)
        StartNextEntry();
    else if (m_Step == eStep::IN_PROGRESS && !Listener().IsTimerRunning())
        StartServiceTimer(); // another attempt has stopped the timer, which they share
}

void AdHandler::StartNextEntry() {
    if (m_CurrentAdEntryIndex == m_AdEntryList.size()) return CleanUpHandler();
    // Set before the service is called: a status that arrives during the call may already ask for
    // the next entry, and setting the step afterwards would undo that.
    m_Step = eStep::IN_PROGRESS;
    m_AdBeingProcessed = m_AdEntryList[m_CurrentAdEntryIndex++];
    m_AdType = AdExtensions::AdType(m_AdBeingProcessed);
    AdvertisementHelper::SetCurrentAdType(m_AdType);
    m_IsPreloadAction ? PreLoadAdService(m_AdBeingProcessed.Id) : CallService();
}

void AdHandler::StartServiceTimer() {
    using eTimer = AdvertisementTimerTracker::eTimerType;
    Listener().StartAdvertisementTimer(m_IsPreloadAction ? eTimer::AD_CACHING : eTimer::AD_DISPLAY,
                                       float(m_Service->Advertisement().Configuration()->AdHandlerWaitTime));
}

void AdHandler::PreLoadAdService(const std::string& id) {
    SendStatus(AD_CACHE_REQUESTED);
    // Comes after the status, because OnCallbackReceived stops the timer for the statuses of this
    // attempt, including those it sends itself.
    StartServiceTimer();
    switch (m_AdType) {
    case AdType::Interstitial: return LoadInterstitialAd(id);
    case AdType::Video: return LoadVideoAd(id);
    case AdType::Reward: return LoadRewardedAd(id);
    case AdType::HubButton: return LoadHubButtonAd(id);
    case AdType::None:
    case AdType::Banner: return; // these types can't be loaded: the entry times out
    }
}

void AdHandler::CallService() {
    LogEvent(AD_DISPLAY_REQUEST, nullptr, false);
    LogEvent(AD_DISPLAY_REQUEST, "NONE");
    m_AdTimeAtStart = AdUtils::GetUnixTimestamp();
    SendStatus(AD_DISPLAY_REQUESTED);
    StartServiceTimer();
    LogTelemetry("StartAd", false);
}

// --- Statuses

void AdHandler::SendStatus(eAdvertisementServiceStatus status) {
    if (!m_Service) return;
    const bool wasSending = std::exchange(m_IsSendingStatus, true);
    Listener().SendServiceStatus(status);
    // Puts the earlier value back instead of false, so that a status sent while another is being
    // handled doesn't clear the flag for the outer one.
    m_IsSendingStatus = wasSending;
}

// One attempt to load and one to show may run at the same time and share the service's listener: each ignores the statuses
// that belong to the other.
bool AdHandler::IsForThisAttempt(eAdvertisementServiceStatus status) const {
    const bool isLoading = status == AD_CACHE_REQUESTED || status == AD_CACHE_SUCCESS ||
                           status == AD_CACHE_FAILED || status == AD_CACHE_TIME_OUT;
    // What this handler sends itself passes whatever its kind: if a load fails in a handler that
    // shows, the comparison alone would drop its AD_CACHE_FAILED.
    return m_IsSendingStatus || isLoading == m_IsPreloadAction;
}

void AdHandler::OnCallbackReceived(AdStatusListener& listener) {
    const eAdvertisementServiceStatus status = listener.Status();
    const std::string name(engine::NameOf(status));
    if (!IsForThisAttempt(status)) return;
    if (m_IsPreloadAction) {
        const std::string& location = m_AdBeingProcessed.Location;
        PlumoTelemetry::LogEvent("ADCACHERESULT." + (location.empty() ? "UNKNOWN" : ToUpper(location)) + "." +
                                 m_Service->ServiceName() + "." + name);
    }
    listener.StopAdvertisementTimer();
    switch (status) {
    case AD_DISPLAY_TIME_OUT: LogEvent(AD_FAILED, name.c_str()); return AttemptNextAdEntry();
    case AD_DISPLAYED:
        // From here on OnFrame no longer restarts the timer, so this handler doesn't let an ad on
        // the screen time out.
        m_Step = eStep::DISPLAYED;
        m_AdDuration = 0;
        AdvertisementTelemetry::SaveAdCount(m_AdType);
        return LogTelemetry("ADIMPRESSION", true);
    case AD_DISPLAY_FAILED:
        LogEvent(AD_FAILED, name.c_str());
        // A rewarded ad that fails ends the whole attempt; for other types the next entry gets its
        // turn.
        return m_AdType == AdType::Reward ? CleanUpHandler() : AttemptNextAdEntry();
    case AD_DISMISSED:
        // LogTelemetry reads m_AdDuration, so it has to be set first.
        m_AdDuration = GetAdDuration();
        LogTelemetry("CompleteAd", false);
        return FinishAdCycle();
    case AD_CACHE_SUCCESS:
        m_IsSuccess = true;
        if (m_OnCacheSuccess.IsAlive()) m_OnCacheSuccess(m_AdBeingProcessed);
        return FinishAdCycle();
    case AD_CACHE_FAILED:
    case AD_CACHE_TIME_OUT: LogEvent(AD_CACHE_REQUEST, name.c_str()); return AttemptNextAdEntry();
    default: return;
    }
}

void AdHandler::CacheSuccess(const std::string&) {
    if (m_AdType == AdType::Reward) {
        RewardAdsTelemetry::CacheRewardedAd("success",
                                            engine::NameOf(m_Service->Advertisement().GetSDKType()));
        RewardAdsTelemetry::UpdateTotalRewardedAdsCached();
    }
    // In a handler that shows, a finished load ends nothing; only a loading one reports it and
    // finishes.
    if (!m_IsPreloadAction) return;
    m_IsSuccess = true;
    if (m_OnCacheSuccess.IsAlive()) m_OnCacheSuccess(m_AdBeingProcessed);
    FinishAdCycle();
}

void AdHandler::CacheFailed(const std::string&) {
    // The first failure sends the handler back to the start of the list, once. With entries A and
    // B, A fails and is tried again; its second failure leaves the index at 1, which leads to B.
    if (!std::exchange(m_HasRestarted, true)) m_CurrentAdEntryIndex = 0;
    SendStatus(AD_CACHE_FAILED);
}

void AdHandler::ThirdPartyCacheFailed(const std::string&) {
    if (m_AdType == AdType::Reward)
        RewardAdsTelemetry::CacheRewardedAd("failure",
                                            engine::NameOf(m_Service->Advertisement().GetSDKType()));
    SendStatus(AD_CACHE_FAILED);
}

void AdHandler::AdShowFailed(eRewardResult result) {
    HandleRewardResult(result);
    // Stored before the status is sent, as handling it may already pass the result on.
    m_IsSuccess = false;
    SendStatus(AD_DISPLAY_FAILED);
}

void AdHandler::AdShowSuccess(eRewardResult result) {
    HandleRewardResult(result);
    m_IsSuccess = true;
    SendStatus(AD_DISMISSED);
}

void AdHandler::HandleRewardResult(eRewardResult result) {
    if (m_AdType != AdType::Reward) return;
    if (result == eRewardResult::NONE)
        result = m_RewardGiven ? eRewardResult::REWARD_SUCCESS : eRewardResult::REWARD_FAILED;
    if (result == eRewardResult::REWARD_SUCCESS) RewardAdsTelemetry::UpdateTotalRewardedAdsViewed();
    RewardAdsTelemetry::UpdateTotalCurrencyFromRewardedAds(m_AdBeingProcessed.CurrencyValue);
    RewardAdsTelemetry::CloseRewardedAd(result, GetAdDuration(), m_AdBeingProcessed.ShowCloseButton);
    AdvertisementHelper::AdRewardResult(result);
}

// --- Finishing

void AdHandler::FinishAdCycle() {
    if (RefreshCacheCallback.IsEmpty())
        CleanUpHandler();
    else
        AttemptNextAdEntry(); // refreshing the cache loads every entry
}

void AdHandler::AttemptNextAdEntry() {
    RefreshCacheCallback(m_AdBeingProcessed, m_IsSuccess ? eCacheStatus::SUCCESS : eCacheStatus::FAILED);
    // Cleared after it is reported, so that one entry's success doesn't count for the next. That
    // one starts in the next OnFrame, not from within this status.
    m_IsSuccess = false;
    m_Step = eStep::NEXT_ENTRY;
}

void AdHandler::CleanUpHandler() {
    // Several paths lead here, and only the first call may destroy the object.
    if (std::exchange(m_IsDestroyed, true)) return;
    // Done at once rather than left to OnDestroy, so no further status reaches a handler that is
    // finished.
    Detach();
    engine::Destroy(&Owner());
}

void AdHandler::Detach() {
    // This also stops the timers of other attempts; a handler still in progress starts its own
    // again in OnFrame.
    AdvertisementStatusHandler::StopAdvertisementTimerForAllServices();
    if (!m_Service) return;
    Listener().OnAdStatusReceived.Remove(this, &AdHandler::OnCallbackReceived);
    if (!RefreshCacheCallback.IsEmpty()) Listener().RefreshRequested = false;
}

void AdHandler::OnDestroy() {
    Detach();
    // However the handler ended, the result is reported here, except when the game quits or the
    // callback is no longer alive.
    if (m_Callback.IsAlive() && !engine::Runtime::IsQuitting()) m_Callback(m_IsSuccess);
}

void AdHandler::OnFocus(bool isFocused) {
    if (isFocused && m_Service) Listener().ResumeTimer();
}

void AdHandler::StartTimedCleanUp() {
    if (m_Service && !m_AdHandlerTimer.IsStarted())
        m_AdHandlerTimer.Start(float(m_Service->Advertisement().Configuration()->AdHandlerCleanupTimer));
}

void AdHandler::OnAdHandlerTimerDone() {
    // Has to be set first: AdShowSuccess passes NONE on, and HandleRewardResult then reads this
    // flag and settles on REWARD_SUCCESS.
    m_RewardGiven = true;
    AdShowSuccess(eRewardResult::NONE);
}

// --- Telemetry

double AdHandler::GetAdDuration() const { return AdUtils::GetSecondsSinceDisplayed(m_AdTimeAtStart); }

void AdHandler::LogEvent(const std::string& name, const char* errorCode, bool withMediationData) const {
    TelemetryEvent event = AdvertisementTelemetry::GetTelemetryEvent(
        {name, m_AdBeingProcessed, m_Service->ServiceName(), withMediationData});
    if (errorCode) event.AddParameter("error_code", errorCode);
    PlumoTelemetry::LogEvent(event);
}

// Sends three events: the bare name without mediation data, the name with the service appended,
// and the name again with the duration and, on request, the service that was served before.
void AdHandler::LogTelemetry(const std::string& name, bool trackPreviousService) const {
    const std::string& service = m_Service->ServiceName();
    const std::string duration = GeneralText(m_AdDuration);
    const auto makeEvent = [&](const std::string& eventName) {
        return AdvertisementTelemetry::GetTelemetryEvent(
            {eventName, m_AdBeingProcessed, service, true, duration});
    };
    LogEvent(name, nullptr, false);
    PlumoTelemetry::LogEvent(makeEvent(name + "." + service));
    TelemetryEvent event = makeEvent(name);
    const std::string& previous = AdvertisementHelper::LastServedService();
    if (trackPreviousService)
        event.AddParameter("previous_network", previous.empty() ? "FIRST_IMPRESSION" : previous);
    PlumoTelemetry::LogEvent(event);
}

} // namespace Plumo::Advertisements
