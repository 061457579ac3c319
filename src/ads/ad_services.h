#pragma once
// The types with which AdvertisementHelper, the ad services and their handlers exchange requests and statuses.
//
// Every service has one AdStatusListener. Handlers send it each change of status, and it notifies all subscribers
// synchronously. A subscriber may send another status from its callback.
#include "ads/ad_entry.h"
#include "core/time/timer.h"
#include "engine/objects/event.h"
#include "user/reward_ads_telemetry.h"

#include <memory>
#include <string>
#include <vector>

namespace Plumo::Advertisements {

class AdWrapper;

// A timeout: unless it is stopped in time, the listener gets AD_CACHE_TIME_OUT or AD_DISPLAY_TIME_OUT.
class AdvertisementTimerTracker final : public engine::Object {
public:
    enum class eTimerType { NONE, AD_CACHING, AD_DISPLAY };
    explicit AdvertisementTimerTracker(class AdStatusListener& listener);
    void StartTimer(eTimerType type, float seconds); // restarts a running one
    void StopTimer();
    void Resume() { m_ResumeTimer = true; } // ignores the next frame, which includes the pause
    bool IsRunning() const { return m_AdTimer.IsStarted(); }

private:
    void OnUpdate();
    void OnTimerDone();
    engine::Ref<AdStatusListener> m_Listener;
    eTimerType m_TimerType = eTimerType::NONE;
    Timer m_AdTimer{0, true};
    bool m_ResumeTimer = false;
};

class AdStatusListener final : public engine::Object {
public:
    enum class eAdvertisementServiceStatus {
        UNKNOWN,
        AD_CACHE_REQUESTED,
        AD_DISPLAY_REQUESTED,
        AD_DISPLAY_TIME_OUT,
        AD_DISPLAYED,
        AD_CLOSED_BY_USER,
        AD_DISPLAY_FAILED,
        AD_DISMISSED,
        AD_CACHE_SUCCESS,
        AD_CACHE_FAILED,
        AD_CACHE_TIME_OUT,
        AD_CLICKED_BY_USER,
        AD_PAUSED,
        AD_PLAYING,
        AD_STOPPED,
        AD_REWARD_RECEIVED,
        AD_STATUS_CHECK
    };

    // What the service has shown in this run.
    struct Info {
        std::vector<std::string> LocationsServed{"DEFAULT"}; // the latest first, each once
        std::string LastShownLocation;
        double LastShownTime = 0; // seconds since 1970
    };

    engine::Event<AdStatusListener&> OnAdStatusReceived;
    eAdvertisementServiceStatus Status() const { return m_Status; }
    const Info& AdInfo() const { return m_AdInfo; }
    void SendServiceStatus(eAdvertisementServiceStatus status);

    using eTimerType = AdvertisementTimerTracker::eTimerType;
    void StartAdvertisementTimer(eTimerType type, float seconds) {
        m_AdvertisementServiceTimer.StartTimer(type, seconds);
    }
    void StopAdvertisementTimer() { m_AdvertisementServiceTimer.StopTimer(); }
    void ResumeTimer() { m_AdvertisementServiceTimer.Resume(); }
    bool IsTimerRunning() const { return m_AdvertisementServiceTimer.IsRunning(); }

    bool RefreshRequested = false;      // all entries are being reloaded
    bool DidSucceedLastAttempt = false; // this service has shown the last advertisement

private:
    eAdvertisementServiceStatus m_Status = eAdvertisementServiceStatus::UNKNOWN;
    AdvertisementTimerTracker m_AdvertisementServiceTimer{*this};
    Info m_AdInfo;
};
ENUM_NAMES(AdStatusListener::eAdvertisementServiceStatus, UNKNOWN, AD_CACHE_REQUESTED, AD_DISPLAY_REQUESTED,
           AD_DISPLAY_TIME_OUT, AD_DISPLAYED, AD_CLOSED_BY_USER, AD_DISPLAY_FAILED, AD_DISMISSED,
           AD_CACHE_SUCCESS, AD_CACHE_FAILED, AD_CACHE_TIME_OUT, AD_CLICKED_BY_USER, AD_PAUSED, AD_PLAYING,
           AD_STOPPED, AD_REWARD_RECEIVED, AD_STATUS_CHECK)

using eAdvertisementServiceStatus = AdStatusListener::eAdvertisementServiceStatus;

class AdService final : public engine::Object {
public:
    AdService(std::string name, std::shared_ptr<AdWrapper> advertisement)
        : m_ServiceName(std::move(name))
        , m_Advertisement(std::move(advertisement)) {}
    const std::string& ServiceName() const { return m_ServiceName; }
    AdWrapper& Advertisement() const { return *m_Advertisement; }
    AdStatusListener& Listener() { return m_AdvertisementStatus; }

private:
    std::string m_ServiceName;
    std::shared_ptr<AdWrapper> m_Advertisement;
    AdStatusListener m_AdvertisementStatus;
};

// Over all registered services.
namespace AdvertisementStatusHandler {
using Callback = engine::Callback<AdStatusListener&>;
void RegisterAdvertisementCallbacks(const Callback& callback); // registers each callback only once
void UnRegisterAdvertisementCallbacks(const Callback& callback);
void StopAdvertisementTimerForAllServices();
// Checks the first registered service only. An empty list means any service.
bool DidShowAdAtLocation(const std::string& location, const std::vector<std::string>& servicesToCheck);
} // namespace AdvertisementStatusHandler

struct AdRequest {
    enum class eType { NONE, PRELOAD_AD, PRELOAD_REWARD_AD, SHOW_AD, SHOW_REWARD_AD };
    eType Type = eType::NONE;
    std::string Location, LocationPrefix;
    float RewardValue = 0;
    bool IgnoreTimers = false;
    std::string ViewLocation; // the view at the time of the request; only this one may be covered
};

struct AdRewardInfo {
    using eRewardResult = PlumoNetwork::Telemetry::eRewardResult;
    std::string CurrencyType;
    float Amount = 0;
    std::string AdvertisementID;
};

} // namespace Plumo::Advertisements
