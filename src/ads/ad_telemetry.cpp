/*
 * Builds the telemetry events for advertisements, saves counts of watched advertisements and
 * played minutes, and supplies the clocks for the display rules. Building an event can change
 * shared state: it may use up AdvertisementHelper::SecondaryAdService, so the order in which
 * events are built matters. The counts go through SaveManager, and those of advertisements are
 * also copied to user properties.
 */
#include "ads/ad_telemetry.h"

#include "ads/advertisement_helper.h"
#include "core/texts/text.h"
#include "core/time/update_runner.h"
#include "engine/objects/clock.h"
#include "flow/flow_manager.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"
#include "services/validated_time.h"

#include <cmath>

namespace Plumo::Advertisements {

using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::TelemetryEvent;

static std::string OrUnknown(const std::string& text) { return text.empty() ? "UNKNOWN" : text; }

TelemetryEvent AdvertisementTelemetry::GetTelemetryEvent(const AdTelemetryData& data) {
    const std::string name = OrUnknown(data.EventName), type = ToUpper(data.Entry.Type);
    std::string provider = OrUnknown(data.ServiceName);
    // A prompt is attributed to the service that last succeeded; the given ServiceName is used
    // only if there is none.
    const AdService* last = name == AD_PROMPT ? AdvertisementHelper::LastSuccessfullAdService() : nullptr;
    if (last) provider = last->ServiceName();

    // A reference on purpose: the exchange below has to empty the shared value, not a copy.
    std::string& secondary = AdvertisementHelper::SecondaryAdService;
    std::string fullName = name;
    // Here everything goes into the name. AD_PROMPT with type "Reward", location "home", provider
    // "A" and secondary "B" gives "ADPROMPT.REWARD.HOME.A.B". The secondary service stays set for
    // the next event.
    if (!data.IncludeMediationData) {
        fullName += "." + type + "." + ToUpper(data.Entry.Location) + "." + provider;
        if (!secondary.empty()) fullName += "." + secondary;
    }
    TelemetryEvent event(fullName);
    if (data.IncludeMediationData) {
        if (!secondary.empty()) {
            event.AddParameter("mediationService", provider);
            // The secondary service becomes the provider and the original one the mediator: "A"
            // with secondary "B" is sent as mediationService A, provider B. Clearing it keeps B
            // out of later events.
            provider = std::exchange(secondary, {});
        }
        event.AddParameter("ad_type", type);
        event.AddParameter("provider", provider);
        event.AddParameter("location_name", data.Entry.Location);
        if (!data.AdDuration.empty()) event.AddParameter("duration", data.AdDuration);
    }
    event.AddParameter("view", AdvertisementHelper::NameOfCurrentView());
    event.AddParameter("custom", "True");
    return event;
}

void AdvertisementTelemetry::SaveAdCount(AdConfig::AdType type) {
    const auto count = [](const char* key) {
        SaveManager& saved = SaveManager::Instance();
        // Counts before loading, so that the user property includes the advertisement just
        // watched.
        saved.Count(key);
        PlumoTelemetry::SetUserProperty(key, std::to_string(saved.Load(key, 0)));
    };
    switch (type) {
    case AdConfig::AdType::Interstitial: count("INTERSTITIAL_WATCHED_COUNT"); break;
    case AdConfig::AdType::Video: count("VIDEO_WATCHED_COUNT"); break;
    case AdConfig::AdType::Reward: count("REWARD_WATCHED_COUNT"); break;
    case AdConfig::AdType::HubButton: count("HUB_BUTTON_WATCHED_COUNT"); break;
    // These types have no counter, but the user properties are still sent below.
    case AdConfig::AdType::None:
    case AdConfig::AdType::Banner: break;
    }
    PlumoTelemetry::UpdateUserProperties();
}

// --- Time

PlayTimeTracker::PlayTimeTracker() { m_AdTimer.m_OnDone.Add(this, &PlayTimeTracker::SaveTimer); }

void PlayTimeTracker::StartTimer() {
    m_AdTimer.Start();
    UpdateRunner::UpdateCallback.Replace(this, &PlayTimeTracker::OnUpdate);
}

void PlayTimeTracker::SaveTimer() {
    SaveManager::Instance().Count(TOTAL_PLAY_TIME);
    // Restarts for the next minute. Only full minutes are saved, so a started one is lost when the
    // game ends.
    m_AdTimer.Start();
}

double AdUtils::GetUnixTimestamp() { return std::trunc(engine::Clock::Utc()); }
double AdUtils::GetSecondsSinceDisplayed(double lastShownTime) {
    // Truncation makes a wait last its full length: 59.9 seconds count as 59, so a rule of 60
    // seconds still refuses.
    return std::trunc(engine::Clock::Utc() - lastShownTime);
}
double AdUtils::GetSecondsSinceInitialization(double initializationTime) {
    return GetSecondsSinceDisplayed(initializationTime);
}
double AdUtils::GetValidatedSecondsSinceDisplayed(double lastShownTime) {
    return std::trunc(ValidatedTime::UtcTime() - lastShownTime);
}
float AdUtils::GetValidatedUnixTimestamp() { return float(std::trunc(ValidatedTime::UtcTime())); }

} // namespace Plumo::Advertisements
