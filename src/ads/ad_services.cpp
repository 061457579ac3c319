/*
 * Turns the reports of handlers and the expiry of timers into statuses for subscribers. A running
 * timer is advanced by UpdateRunner, and when it ends it goes through the same SendServiceStatus
 * as a handler's report, so subscribers need only one event. The functions over all services walk
 * AdvertisementHelper's current list, so a service registered later has to be covered by another
 * call.
 */
#include "ads/ad_services.h"

#include "ads/ad_telemetry.h"
#include "ads/advertisement_helper.h"
#include "core/texts/text.h"
#include "core/time/update_runner.h"

#include <algorithm>

namespace Plumo::Advertisements {

using enum AdStatusListener::eAdvertisementServiceStatus;

// --- Timeouts

AdvertisementTimerTracker::AdvertisementTimerTracker(AdStatusListener& listener)
    : m_Listener(&listener) {
    m_AdTimer.m_OnDone.Add(this, &AdvertisementTimerTracker::OnTimerDone);
}

void AdvertisementTimerTracker::StartTimer(eTimerType type, float seconds) {
    m_TimerType = type;
    // Drops a skip still pending from an earlier timer; otherwise the new one would lose its first
    // update.
    m_ResumeTimer = false;
    m_AdTimer.Start(seconds);
    UpdateRunner::UpdateCallback.Replace(this, &AdvertisementTimerTracker::OnUpdate);
}

void AdvertisementTimerTracker::StopTimer() {
    m_AdTimer.Stop();
    UpdateRunner::UpdateCallback.Remove(this, &AdvertisementTimerTracker::OnUpdate);
}

void AdvertisementTimerTracker::OnUpdate() {
    // The exchange clears the flag while reading it, so one update is skipped however often Resume
    // was called before it.
    if (!std::exchange(m_ResumeTimer, false)) m_AdTimer.Update();
}

void AdvertisementTimerTracker::OnTimerDone() {
    // Must come before the status is sent: a subscriber may start the next timer from its
    // callback, and stopping afterwards would cancel that one.
    StopTimer();
    switch (m_TimerType) {
    case eTimerType::AD_CACHING: return m_Listener->SendServiceStatus(AD_CACHE_TIME_OUT);
    case eTimerType::AD_DISPLAY: return m_Listener->SendServiceStatus(AD_DISPLAY_TIME_OUT);
    case eTimerType::NONE: return m_Listener->SendServiceStatus(UNKNOWN);
    }
}

// --- Listeners

void AdStatusListener::SendServiceStatus(eAdvertisementServiceStatus status) {
    // Status and Info are both updated before the event, so subscribers that read them from the
    // listener see the new values.
    m_Status = status;
    if (status == AD_DISPLAYED) {
        const std::string& location = AdvertisementHelper::LocationBeingShown();
        // Removing before inserting keeps each location once, the latest first: {"DEFAULT"}
        // becomes {"A", "DEFAULT"} after A, and {"DEFAULT", "A"} if DEFAULT is shown next.
        std::erase(m_AdInfo.LocationsServed, location);
        m_AdInfo.LocationsServed.insert(m_AdInfo.LocationsServed.begin(), location);
        m_AdInfo.LastShownLocation = location;
        m_AdInfo.LastShownTime = AdUtils::GetUnixTimestamp();
        StopAdvertisementTimer();
    }
    OnAdStatusReceived(*this);
}

void AdvertisementStatusHandler::RegisterAdvertisementCallbacks(const Callback& callback) {
    // Removing first keeps a repeated registration from calling the subscriber twice for each
    // status.
    UnRegisterAdvertisementCallbacks(callback);
    for (const auto& service : AdvertisementHelper::RegisteredServices())
        service->Listener().OnAdStatusReceived.Add(callback);
}

void AdvertisementStatusHandler::UnRegisterAdvertisementCallbacks(const Callback& callback) {
    for (const auto& service : AdvertisementHelper::RegisteredServices())
        service->Listener().OnAdStatusReceived.Remove(callback);
}

void AdvertisementStatusHandler::StopAdvertisementTimerForAllServices() {
    for (const auto& service : AdvertisementHelper::RegisteredServices())
        service->Listener().StopAdvertisementTimer();
}

bool AdvertisementStatusHandler::DidShowAdAtLocation(const std::string& location,
                                                     const std::vector<std::string>& servicesToCheck) {
    const auto& services = AdvertisementHelper::RegisteredServices();
    if (services.empty()) return false;
    // LocationsServed begins with "DEFAULT", so that location counts as shown before the first
    // advertisement of the run.
    AdService& first = *services.front();
    return (servicesToCheck.empty() || Contains(servicesToCheck, first.ServiceName())) &&
           Contains(first.Listener().AdInfo().LocationsServed, location);
}

} // namespace Plumo::Advertisements
