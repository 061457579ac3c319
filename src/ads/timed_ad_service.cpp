/*
 * Runs a repeating countdown that preloads an advertisement when it ends. Status events drive it:
 * a display stops the countdown and a closing starts it again. While it runs, UpdateRunner
 * advances the timer, whose end calls Preload; a successful result raises TimedAdReady and begins
 * the next interval.
 */
#include "ads/timed_ad_service.h"

#include "ads/advertisement_configuration.h"
#include "ads/advertisement_helper.h"
#include "core/time/update_runner.h"

namespace Plumo::Advertisements {

static constexpr const char* LOCATION_NAME = AdvertisementLocationName::TIMED_AD;

TimedAdService::TimedAdService() { m_AdTimer.m_OnDone.Add(this, &TimedAdService::Preload); }

void TimedAdService::Init() {
    AdvertisementStatusHandler::RegisterAdvertisementCallbacks({this, &TimedAdService::OnAdStatusReceived});
}

void TimedAdService::OnAdStatusReceived(AdStatusListener& listener) {
    using enum eAdvertisementServiceStatus;
    const eAdvertisementServiceStatus status = listener.Status();
    if (status == AD_DISPLAYED) CleanUpTimedAd();
    if (status == AD_CLOSED_BY_USER || status == AD_DISMISSED) RequestTimedAd();
}

void TimedAdService::RequestTimedAd() {
    const int interval = AdvertisementHelper::Configuration().TimedAdInterval;
    // An interval of 0 or less turns the timed advertisements off.
    if (interval <= 0) return;
    m_AdTimer.Start(float(interval));
    UpdateRunner::UpdateCallback.Replace(this, &TimedAdService::OnUpdate);
}

void TimedAdService::CleanUpTimedAd() {
    m_AdTimer.Stop();
    UpdateRunner::UpdateCallback.Remove(this, &TimedAdService::OnUpdate);
}

// Restarts the timer, so that a failed attempt is repeated after another interval.
void TimedAdService::Preload() {
    m_AdTimer.Start();
    // Registered before the request, which may fail at once when advertisements are disabled.
    AdvertisementHelper::OnPreloadResult.Replace(this, &TimedAdService::OnPreloadComplete);
    AdvertisementHelper::PreloadAdvertisement(LOCATION_NAME);
}

// Also called for other locations, and for each service that has failed.
void TimedAdService::OnPreloadComplete(bool success, const std::string& location) {
    // The handler stays registered after a failure, since the next service may still succeed for
    // the same request.
    if (!success || location != LOCATION_NAME) return;
    AdvertisementHelper::OnPreloadResult.Remove(this, &TimedAdService::OnPreloadComplete);
    TimedAdReady(location);
    RequestTimedAd();
}

} // namespace Plumo::Advertisements
