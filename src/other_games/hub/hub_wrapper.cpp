/*
 * Connects the hub to the advertising framework. The wrapper starts the hub service when its
 * configuration permits, answers whether an advertisement is cached, and counts advertisements the
 * user has seen. A handler takes one attempt from caching to dismissal: it calls the service's
 * static functions, and the statuses that come back through a static event drive the audio, the
 * telemetry values and the result given to the framework. Values have to reach UserActivity before
 * its open or close function is called, since those log them. An initializer registers the
 * wrapper.
 */
#include "other_games/hub/hub_wrapper.h"

#include "core/start/core_services.h"
#include "core/start/module_initializer.h"
#include "core/texts/dorizuv.h"
#include "engine/host/device.h"
#include "media/audio_manager.h"
#include "other_games/downloads/cross_promotion.h"
#include "other_games/hub/hub_ad_service.h"
#include "other_games/hub/user_activity.h"
#include "platform/internet_reachability.h"
#include "services/configuration/configuration_source.h"
#include "user/age_gate_telemetry.h"
#include "user/network_service.h"
#include "user/network_user.h"

#include <algorithm>

namespace Plumo::PlumoNetwork {

using Hub = PlumoNetworkHubAdService;
using Advertisements::eAdvertisementServiceStatus;
using Plumo::Telemetry::AgeGateTelemetry;
using eAdType = Advertisements::AdConfig::AdType;

// The name and the number have to agree with the engine's own list of layers; CheckForHubLayer
// compares them at startup.
static constexpr const char* HUB_LAYER_NAME = "PlumoNetworkHub";
static constexpr int HUB_LAYER = 31;
NAME_LAYER(HUB_LAYER_NAME, HUB_LAYER)

REGISTER_TYPE(PlumoNetworkHubAdHandler)

// --- The wrapper

std::shared_ptr<Advertisements::AdWrapperConfiguration> PlumoNetworkHubWrapper::GetWrapperConfiguration() {
    return PlumoStudios::Configurations::DynamicConfiguration::Create<PlumoNetworkHubConfiguration>();
}

// The flag is set only once the other two conditions hold, so a call before the server's
// configuration has arrived starts nothing and a later one still can. After that, further calls
// stop at the flag and the service isn't requested twice.
void PlumoNetworkHubWrapper::Initialize() {
    AdWrapper::Initialize();
    if (m_IsAdFeaturesInitialized || !m_IsUpdatedFromServer || !Configuration()->Enabled) return;
    m_IsAdFeaturesInitialized = true;
    CrossPromotion::WhenConfigured({this, &PlumoNetworkHubWrapper::StartService});
}

void PlumoNetworkHubWrapper::StartService() {
    // Subscribed before the service is created, so that an event raised while it is constructed or
    // registered isn't missed.
    Hub::OnIntialized.Add(this, &PlumoNetworkHubWrapper::OnSDKInitializeComplete);
    CoreServices::Set<Hub>(std::make_shared<Hub>());
}

void PlumoNetworkHubWrapper::OnSDKInitializeComplete() {
    Hub::OnIntialized.Remove(this, &PlumoNetworkHubWrapper::OnSDKInitializeComplete);
    Advertisements::AdvertisementStatusHandler::RegisterAdvertisementCallbacks(
        {this, &PlumoNetworkHubWrapper::OnAdStatusReceived});
    SetInitComplete();
}

// Counts the advertisements of all services that the user has seen, except those opened with the hub button.
void PlumoNetworkHubWrapper::OnAdStatusReceived(Advertisements::AdStatusListener& listener) {
    // There may be no user. CallService sets the trigger to AUTOMATIC before an interstitial
    // plays, so it has its value when the displayed status arrives here.
    PlumoNetworkUser* user = PlumoNetworkService::User();
    if (user && HubTrigger == eHubTrigger::AUTOMATIC &&
        listener.Status() == eAdvertisementServiceStatus::AD_DISPLAYED)
        user->OnAdSeenByUser();
}

std::optional<bool> PlumoNetworkHubWrapper::IsInterstitialLoaded(const AdEntry& entry) {
    return Hub::IsInterstitialAdCached(entry);
}
std::optional<bool> PlumoNetworkHubWrapper::IsHubButtonAdLoaded(const AdEntry& entry) {
    return Hub::IsHubButtonAdCached(entry);
}

bool PlumoNetworkHubWrapper::IsAdsSDK() const {
    // Without a configuration the answer is no, and a rewarded entry that is disabled doesn't
    // count.
    return Configuration() && std::ranges::any_of(Configuration()->Locations, [](const AdEntry& entry) {
               return entry.Enabled && entry.Type == "Reward";
           });
}

void PlumoNetworkHubWrapper::CreateInstance() { GetHandlerInstance<PlumoNetworkHubAdHandler>(); }

// --- One attempt

void PlumoNetworkHubAdHandler::OnEnable() {
    // The event is static and outlives the handler, so the subscription must end in OnDisable;
    // otherwise a status meant for a later attempt could reach this one.
    Hub::HubAdStatusUpdated.Replace(this, &PlumoNetworkHubAdHandler::OnAdStatusReceived);
}
void PlumoNetworkHubAdHandler::OnDisable() {
    Hub::HubAdStatusUpdated.Remove(this, &PlumoNetworkHubAdHandler::OnAdStatusReceived);
}

// The id goes to the base class alone; the hub is given the entry being processed. Videos come
// through here too, so they share the interstitial's cache.
void PlumoNetworkHubAdHandler::LoadInterstitialAd(const std::string& id) {
    AdHandler::LoadInterstitialAd(id);
    Hub::CacheInterstitialAd(AdBeingProcessed());
}
void PlumoNetworkHubAdHandler::LoadHubButtonAd(const std::string& id) {
    AdHandler::LoadHubButtonAd(id);
    Hub::CacheHubButtonAd(AdBeingProcessed());
}

// Trigger and telemetry values are set before the hub plays, because the displayed status leads to
// OpenHub or OpenInterstitial, which log OpenReason and IconButtonTapped, and to the wrapper's
// count, which tests the trigger. For a hub button the trigger keeps the value it had.
void PlumoNetworkHubAdHandler::CallService() {
    AdHandler::CallService();
    if (IsHubButtonAd()) {
        UserActivity::AddToHubTelemery(UserActivity::OpenReason, "Player");
        return Hub::PlayHubButtonAd();
    }
    PlumoNetworkHubWrapper::HubTrigger = eHubTrigger::AUTOMATIC;
    UserActivity::AddToHubTelemery(UserActivity::OpenReason, "Automatic");
    UserActivity::AddToHubTelemery(UserActivity::IconButtonTapped, "Automatic");
    Hub::PlayInterstitialAd();
}

void PlumoNetworkHubAdHandler::OnCallbackReceived(Advertisements::AdStatusListener& listener) {
    AdHandler::OnCallbackReceived(listener);
    // Only a timeout needs more than the base class does: the cache used by this attempt is
    // cleared. A video takes the second branch, as it was cached as an interstitial.
    if (listener.Status() != eAdvertisementServiceStatus::AD_CACHE_TIME_OUT) return;
    if (IsHubButtonAd())
        Hub::ClearHubButtonAdCache();
    else
        Hub::ClearInterstitialAdCache();
}

// Cache results and the two ends of the display are translated into calls of the handler, a click
// is passed on unchanged, and other statuses are ignored.
void PlumoNetworkHubAdHandler::OnAdStatusReceived(eAdvertisementServiceStatus status) {
    switch (status) {
    case eAdvertisementServiceStatus::AD_DISPLAYED: return OnDisplayed();
    case eAdvertisementServiceStatus::AD_DISMISSED: return OnDismissed();
    case eAdvertisementServiceStatus::AD_CACHE_SUCCESS: return CacheSuccess("");
    case eAdvertisementServiceStatus::AD_CACHE_FAILED: return CacheFailed("");
    case eAdvertisementServiceStatus::AD_CLICKED_BY_USER: return Listener().SendServiceStatus(status);
    default: return;
    }
}

// The sounds that were paused for an advertisement. Shared by all attempts, since another one may have to resume them.
namespace {
// A flag becomes true only when PauseAudio finds that kind of sound unmuted, so sound that was
// muted all along isn't started by UnPauseAudio.
struct PausedAudio {
    bool Music = false, Effects = false;
};
engine::RuntimeScoped<PausedAudio> s_PausedAudio;
} // namespace

// An interstitial leaves the game's sound alone. Music and effects are handled apart: with music
// muted and effects on, only Effects becomes true and only effects are resumed later. No flag is
// cleared here, so a repeated call from OnFocus doesn't lose what has to be resumed.
static void PauseAudio(eAdType type) {
    if (type == eAdType::Interstitial) return;
    AudioManager& audio = AudioManager::Instance();
    if (!audio.IsMusicMuted()) {
        audio.PauseUIMusic();
        audio.PauseMusic();
        s_PausedAudio.Music = true;
    }
    if (!audio.IsSFXMuted()) {
        audio.PauseVOSFX();
        audio.PauseAllLoopingSFX();
        s_PausedAudio.Effects = true;
    }
}

static void UnPauseAudio() {
    if (AudioManager::IsInstanceNull()) return;
    AudioManager& audio = AudioManager::Instance();
    // Reading and clearing the flag in one step means that a second dismissal resumes nothing.
    if (std::exchange(s_PausedAudio.Music, false)) {
        audio.PlayMusic();
        audio.PlayUIMusic();
    }
    if (std::exchange(s_PausedAudio.Effects, false)) {
        audio.ResumeVOSFX();
        audio.ResumeAllLoopingSFX();
    }
}

// The audio manager resumes all sound when the focus returns, which may have been lost before the advertisement appeared.
void PlumoNetworkHubAdHandler::OnFocus(bool isFocused) {
    AdHandler::OnFocus(isFocused);
    // Without the test of the flags, a video or hub handler would silence the game whenever the
    // focus returns, even with nothing paused.
    if (isFocused && (s_PausedAudio.Music || s_PausedAudio.Effects)) PauseAudio(AdType());
}

// The entry point is stored first because OpenHub and OpenInterstitial log it, and audio is paused
// before the listener hears of the display.
void PlumoNetworkHubAdHandler::OnDisplayed() {
    const AdEntry& entry = AdBeingProcessed();
    const std::string details = Hub::EntryPointDetails(entry.Location);
    UserActivity::AddToHubTelemery(UserActivity::EntryPoint, entry.EntryPoint);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::EntryPoint, entry.EntryPoint);
    UserActivity::AddToHubTelemery(UserActivity::EntryPointDetails, details);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::EntryPointDetails, details);
    const eAdType type = AdType();
    PauseAudio(type);
    Listener().SendServiceStatus(eAdvertisementServiceStatus::AD_DISPLAYED);
    if (type == eAdType::HubButton) return UserActivity::OpenHub();
    if (type != eAdType::Video && type != eAdType::Interstitial) return;
    UserActivity::OpenInterstitial();
    // Read after OpenInterstitial, which raises the count: the first one shown reports 1, the
    // second 2.
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::PARENT_POSITION_NUMBER,
                                  UserActivity::GetCurrentSessionInterstitialCount());
}

// Values for the close event must be stored before CloseHub or CloseInterstitial, since these
// empty the session; a value set later would land in the next one.
void PlumoNetworkHubAdHandler::OnDismissed() {
    UnPauseAudio();
    const bool isOnline = PlumoInternetReachability::Instance().IsInternetReachable();
    const bool isWifi = isOnline && engine::Device::Profile().Reachability == engine::eReachability::LAN;
    UserActivity::AddToHubTelemery(UserActivity::ConnectionStatus, isOnline ? "online" : "offline");
    UserActivity::AddToHubTelemery(UserActivity::ConnectionType, isWifi ? "wifi" : "cellular");
    UserActivity::AddToHubTelemery(UserActivity::TotalDuration, GeneralText(GetAdDuration()));
    // A video closes as an interstitial, matching how OnDisplayed opened it.
    if (AdType() == eAdType::HubButton)
        UserActivity::CloseHub();
    else
        UserActivity::CloseInterstitial();
    AgeGateTelemetry::ClearAgeGateTelemetry();
    AdShowSuccess(Advertisements::AdRewardInfo::eRewardResult::NONE);
}

// --- The module

class PlumoNetworkHubSettings final : public ModuleSettings {};

class PlumoNetworkHubInitializer final : public ModuleInitializerOf<PlumoNetworkHubSettings> {
    void InitializeModule() override {
        // The wrapper is registered only if there is a source of configurations, as its service
        // can't start before the server has updated its settings. The layer is checked in either
        // case, and a wrong position is logged without stopping the module.
        if (CoreServices::Get<PlumoStudios::DataServerClientModule::IConfigurationSource>())
            PlumoNetworkHubWrapper::Load();
        CheckForHubLayer();
        OnSuccess();
    }
    bool IsModuleInitialized() const override {
        return Advertisements::AdWrapper::IsInitialized<PlumoNetworkHubWrapper>();
    }

    static void CheckForHubLayer() {
        if (engine::Layers::Index(HUB_LAYER_NAME) != HUB_LAYER)
            Dorizuv::LogError(Format("\"{0}\" can't be found at the correct position in your list of layers. "
                                     "Please add it at position 31.",
                                     HUB_LAYER_NAME));
    }
};

REGISTER_TYPE(PlumoNetworkHubSettings)
REGISTER_TYPE(PlumoNetworkHubInitializer)

} // namespace Plumo::PlumoNetwork
