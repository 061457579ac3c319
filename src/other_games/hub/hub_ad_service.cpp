/*
 * Takes house advertisements from campaign to store through one shared state. The constructor
 * loads the configuration, and its response starts the picture download. Each kind of
 * advertisement has a slot that is filled by caching, checked before playing and emptied after
 * dismissal. Playing puts the slot's advertisement into Shown, which blocks further caching and is
 * what the tap and dismissal handlers work on. A tap opens the store directly or parks the
 * advertisement in PendingAd until the age gate closes.
 */
#include "other_games/hub/hub_ad_service.h"

#include "core/texts/text.h"
#include "core/time/delay_call.h"
#include "engine/objects/resources.h"
#include "flow/flow_manager.h"
#include "other_games/downloads/content_provider.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/hub/hub_gate.h"
#include "other_games/hub/hub_sections.h"
#include "other_games/hub/hub_wrapper.h"
#include "other_games/hub/user_activity.h"
#include "platform/utils.h"
#include "presentation/touch/touch_manager.h"
#include "user/age_gate_telemetry.h"
#include "user/network_configuration.h"
#include "user/network_service.h"
#include "user/network_user.h"
#include "user/store_pages.h"

#include <algorithm>

namespace Plumo::PlumoNetwork {

using Plumo::Telemetry::AgeGateTelemetry;
using PlumoStudios::Configurations::DynamicConfiguration;
using Hub = PlumoNetworkHubAdService;
using Provider = PlumoNetworkContentProvider;
using Campaigns = PlumoNetworkHubCampaignConfiguration;
using eStatus = Advertisements::eAdvertisementServiceStatus;
using PlumoStudios::AgeGates::eResult;

namespace {

// A slot, Shown and PendingAd can point to the same advertisement. Shared ownership keeps it alive
// for a handler after its slot has been cleared.
struct State {
    std::shared_ptr<Campaigns> Configuration;
    std::shared_ptr<PlumoNetworkHubMorePlumoAdService> Screen;
    CachedAdPtr Interstitial, HubButton;             // loaded
    CachedAdPtr Shown;                               // the one on the screen
    std::shared_ptr<PlumoNetworkHubAgeGate> AgeGate; // null if none is open
    CachedAdPtr PendingAd;                           // waits for the gate's result
};
engine::RuntimeScoped<State> s_State;

bool IsHubButtonAd(const CachedAd& ad) {
    return Advertisements::AdExtensions::AdType(ad.AdEntry) == Advertisements::AdConfig::AdType::HubButton;
}

} // namespace

std::string Hub::HubButtonLocation(const std::string& name) { return name + HUB_BUTTON_LOCATION_NAME; }
// A location without the suffix comes back unchanged, so interstitial locations can be passed too.
std::string Hub::EntryPointDetails(const std::string& location) {
    return ReplaceAll(location, HUB_BUTTON_LOCATION_NAME, "");
}

const Campaigns* Hub::Configuration() { return s_State.Configuration.get(); }
PlumoNetworkHubMorePlumoAdService* Hub::MorePlumoAdService() { return s_State.Screen.get(); }

// --- Campaigns and their pictures

static void OnDownloadComplete() { Hub::OnIntialized(); }
static void OnServerResponseReceived(DynamicConfiguration&) { Hub::InitiateCreativesDownload(); }

PlumoNetworkHubAdService::PlumoNetworkHubAdService() {
    Provider::RequiresCachedAssetCleanup();
    s_State.Screen = std::make_shared<PlumoNetworkHubMorePlumoAdService>();
    // A further service object gets a new screen but keeps the configuration that is already
    // there, so the handler is not added twice.
    if (s_State.Configuration) return;
    s_State.Configuration = DynamicConfiguration::Create<Campaigns>();
    // Added before Load, so that a response that arrives during the call is not missed.
    s_State.Configuration->ServerResponseReceived.Add({&OnServerResponseReceived});
    s_State.Configuration->Load();
}

// Collects each app once, even if several campaigns list it, and skips codes without metadata. It
// then builds two lists: the pictures to download now, and the files that the cleanup must spare.
void PlumoNetworkHubAdService::InitiateCreativesDownload() {
    std::vector<std::shared_ptr<AppMetadata>> apps;
    for (const auto& campaign : s_State.Configuration->Locations())
        for (const std::string& code : campaign->Apps)
            if (auto app = s_State.Configuration->GetAppMetadata(code);
                app && std::ranges::count(apps, app) == 0)
                apps.push_back(std::move(app));
    std::vector<std::string> wanted, kept;
    for (const auto& app : apps) {
        for (const ConfigURIs* uris : {&app->IconURIInfo, &app->ScreenshotURIInfo, &app->LogoURIInfo})
            URIExtensions::BuildAssetURI(*uris, wanted);
        // Videos, banners and images are not downloaded here, but they are listed so that the
        // cleanup does not remove them.
        for (const ConfigURIs* uris : {&app->IconURIInfo, &app->ScreenshotURIInfo, &app->LogoURIInfo,
                                       &app->VideoURIInfo, &app->BannerURIInfo, &app->ImageURIInfo})
            URIExtensions::BuildAssetURI(*uris, kept);
    }
    // Without this check, campaigns that yield no assets would queue a cleanup with nothing to
    // spare.
    if (!kept.empty()) Provider::QueueCachedAssetsCleanup(kept);
    if (!wanted.empty()) Provider::Download(std::move(wanted), {&OnDownloadComplete}, false);
}

// --- Loading

static void CacheAd(CachedAdPtr& slot, const Hub::AdEntry& entry) {
    if (s_State.Shown) return; // the screen is in use: the request times out
    // The slot is replaced before a campaign is found. If none serves the location, the slot holds
    // an advertisement without a serving request, which IsAdCached rejects and removes.
    const CachedAdPtr ad = slot = std::make_shared<CachedAd>();
    ad->AdEntry = entry;
    // Campaigns know hub buttons under one shared location: "MainMenuHubButton" is looked up as
    // "HubButton", while an interstitial's location is used as it is.
    const std::string location = entry.Location.find(Hub::HUB_BUTTON_LOCATION_NAME) == std::string::npos
                                     ? entry.Location
                                     : Hub::HUB_BUTTON_LOCATION_NAME;
    // The first campaign in configuration order that serves the location wins.
    if (s_State.Configuration)
        for (const auto& campaign : s_State.Configuration->Locations())
            if (!ad->CurrentServingRequest && campaign->Serves(location))
                ad->CurrentServingRequest = campaign;
    if (!ad->CurrentServingRequest) return; // the request times out
    // Checked before GetApp, which needs an app to choose from. Unlike a location that no campaign
    // serves, this is reported as a failure at once.
    if (ad->CurrentServingRequest->Apps.empty()) return Hub::HubAdStatusUpdated(eStatus::AD_CACHE_FAILED);
    ad->App = s_State.Configuration->GetAppMetadata(ad->CurrentServingRequest->GetApp());
    ad->Layout = PlumoNetworkHubMorePlumoAdService::LayoutConfiguration().GetRandomLayout(
        entry, Advertisements::AdExtensions::AdType(entry));
    s_State.Screen->Cache(Hub::HubAdStatusUpdated, ad);
}

void PlumoNetworkHubAdService::CacheInterstitialAd(const AdEntry& entry) {
    // A tap on the hub button also leads to an interstitial request in some flows, so the value is
    // left alone while that trigger is set.
    if (PlumoNetworkHubWrapper::HubTrigger != eHubTrigger::HUB_BUTTON_TAPPED)
        UserActivity::AddToHubTelemery(UserActivity::ButtonAnimation, "Automatic");
    CacheAd(s_State.Interstitial, entry);
}
void PlumoNetworkHubAdService::CacheHubButtonAd(const AdEntry& entry) { CacheAd(s_State.HubButton, entry); }

// Clears the slot if its advertisement is no longer ready.
static bool IsAdCached(CachedAdPtr& slot, const Hub::AdEntry& entry) {
    const auto type = Advertisements::AdExtensions::AdType(entry);
    // The layout is checked against the type of the entry that is asked for now, which may differ
    // from the entry used for caching.
    const bool isReady = slot && slot->CurrentServingRequest && slot->Layout &&
                         s_State.Screen->IsCached(*slot) &&
                         PlumoNetworkHubLayoutConfiguration::IsValidLayout(slot->Layout->Name, type);
    if (isReady)
        slot->AdEntry = entry;
    else
        slot = nullptr;
    return isReady;
}

bool PlumoNetworkHubAdService::IsInterstitialAdCached(const AdEntry& entry) {
    return IsAdCached(s_State.Interstitial, entry);
}
bool PlumoNetworkHubAdService::IsHubButtonAdCached(const AdEntry& entry) {
    return IsAdCached(s_State.HubButton, entry);
}

static void ClearAdCache(CachedAdPtr& slot) {
    slot = nullptr;
    if (!s_State.Shown) Hub::HubAdStatusUpdated.Clear(); // while one is shown, a subscriber waits for its end
}
void PlumoNetworkHubAdService::ClearInterstitialAdCache() { ClearAdCache(s_State.Interstitial); }
void PlumoNetworkHubAdService::ClearHubButtonAdCache() { ClearAdCache(s_State.HubButton); }

// --- On the screen

static void OpenStore(CachedAd& ad) { Hub::OpenProductStorePage(ad, Hub::eStoreLoading::OPEN_STORE); }

// Disabling acts on the TouchManager alone. Enabling also restores the hub screen's own touches,
// which DisableTouches may have switched off.
static void SetTouchesEnabled(bool areEnabled) {
    TouchManager::Instance().SetEnabled(areEnabled);
    if (areEnabled) Hub::EnabledHubTouches();
}

// Ends the gate, whether it was answered or could not be shown. The gate and the pending
// advertisement are cleared before the store opens and the events are raised, so a subscriber
// finds no gate open.
static void AgeGateClosed(eResult result) {
    SetTouchesEnabled(true);
    s_State.AgeGate = nullptr;
    const CachedAdPtr ad = std::exchange(s_State.PendingAd, nullptr);
    if (result == eResult::SUCCESS) {
        if (ad) OpenStore(*ad);
        Hub::OnAgeGateSuccess();
    } else {
        Hub::OnAgeGateClosed();
    }
}

static void OnDownloadButtonFired(const CachedAdPtr& ad) {
    ++ad->NbDownloadTapped;
    UserActivity::TapCTAPLNHub();
    // Without a gate, the store opens right away. SuppressExitGate overrides the entry's setting
    // until the hub is dismissed.
    if (!ad->AdEntry.ShowExitGate || Hub::SuppressExitGate) {
        SetTouchesEnabled(true);
        return OpenStore(*ad);
    }
    // A repeated tap is still counted above, but it neither opens a second gate nor replaces the
    // pending advertisement.
    if (s_State.AgeGate) return;
    // OnAdTapped sets TappedIcon before it calls this method; another caller would have to do the
    // same.
    const UIIcon::IconMetadata& icon = *ad->TappedIcon;
    if (!icon.IconTexture) return SetTouchesEnabled(true); // the gate needs the picture
    const auto app = PlumoNetworkCreativesConfiguration::GetAppMetadata(icon.AppAcronym);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::AppName, icon.AppAcronym);
    s_State.AgeGate = std::make_shared<PlumoNetworkHubAgeGate>();
    // Set before Show, because AgeGateClosed takes the advertisement from here.
    s_State.PendingAd = ad;
    if (s_State.AgeGate->Show(*ad, &AgeGateClosed, icon.IconTexture, app ? app->EndCardText : ""))
        SetTouchesEnabled(false);
    else
        AgeGateClosed(eResult::CANCELLED);
}

static void OnAdTapped(const UIIcon::IconMetadata& app) {
    const CachedAdPtr ad = s_State.Shown;
    if (!ad) return;
    ad->TappedIcon = app;
    // If the tapped code has no metadata, App stays the one chosen while caching.
    if (auto tapped = PlumoNetworkCreativesConfiguration::GetAppMetadata(app.AppAcronym))
        ad->App = std::move(tapped); // with several apps, the tapped one is opened
    const std::string position = std::to_string(app.AppPosition);
    UserActivity::AddToHubTelemery(UserActivity::AppPosition, position);
    if (IsHubButtonAd(*ad)) {
        UserActivity::AddHubButtonAppTappedPosition(position);
        AgeGateTelemetry::AddProperty(AgeGateTelemetry::PARENT_POSITION_NUMBER, position);
    }
    OnDownloadButtonFired(ad);
}

static void OnAdDismissed();

static void ListenToScreen(bool isListening) {
    s_State.Screen->ButtonTapped.Listen(isListening, &OnAdTapped);
    s_State.Screen->AdDismissed.Listen(isListening, &OnAdDismissed);
}

static void OnAdDismissed() {
    Hub::SuppressExitGate = false;
    // Shown is emptied first, because ClearAdCache keeps the status subscribers as long as it is
    // set. A second dismissal finds null and stops below.
    const CachedAdPtr ad = std::exchange(s_State.Shown, nullptr);
    ListenToScreen(false);
    if (!ad) return;
    const bool isHubButtonAd = IsHubButtonAd(*ad);
    UserActivity::AddToHubTelemery(UserActivity::NBDownloadTapped, std::to_string(ad->NbDownloadTapped));
    if (!isHubButtonAd) UserActivity::SetCDNAnalytics(MorePlumoView::LastDownloadRequest.get());
    if (s_State.AgeGate) TriggerFlowAction(FlowManager::FLOW_ACTION_CLOSE);
    // Must come before the slot is cleared, which also removes the subscribers that wait for this
    // status.
    Hub::HubAdStatusUpdated(eStatus::AD_DISMISSED);
    DelayCall::ByOneFrame({&engine::Resources::ReleaseUnused}); // when the screen has been destroyed
    if (!isHubButtonAd) return Hub::ClearInterstitialAdCache();
    if (PlumoNetworkHubWrapper::HubTrigger == eHubTrigger::HUB_BUTTON_TAPPED) {
        // Reset before the event, so that its subscribers already see NONE.
        PlumoNetworkHubWrapper::HubTrigger = eHubTrigger::NONE;
        Hub::HubButtonAdFinished();
    }
    Hub::ClearHubButtonAdCache();
}

static void PlayAd(const CachedAdPtr& ad) {
    if (!ad || !ad->Layout) return;
    const std::string_view layout = engine::NameOf(ad->Layout->Name);
    UserActivity::AddToHubTelemery(UserActivity::HubType, layout);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::HubType, layout);
    s_State.Shown = ad;
    // An interstitial is passed to the screen's cache once more right before it is shown; a hub
    // button advertisement relies on the earlier call in CacheAd.
    if (!IsHubButtonAd(*ad)) s_State.Screen->Cache(Hub::HubAdStatusUpdated, ad);
    s_State.Screen->Show(Hub::HubAdStatusUpdated, ad);
    if (s_State.Screen->MorePlumoIsShowing())
        ListenToScreen(true);
    else
        s_State.Shown = nullptr;
}

void PlumoNetworkHubAdService::PlayInterstitialAd() { PlayAd(s_State.Interstitial); }
void PlumoNetworkHubAdService::PlayHubButtonAd() { PlayAd(s_State.HubButton); }

bool PlumoNetworkHubAdService::MorePlumoHubIsShowing() {
    // The screen is null until the service has been constructed, and these calls may come earlier.
    return s_State.Screen && s_State.Screen->MorePlumoIsShowing();
}
void PlumoNetworkHubAdService::EnabledHubTouches() {
    if (s_State.Screen) s_State.Screen->EnableTouches();
}
void PlumoNetworkHubAdService::DisableTouches() {
    if (s_State.Screen) s_State.Screen->DisableTouches();
}

// --- The store

void PlumoNetworkHubAdService::OpenExternalURL(const std::string& url) { Utils::OpenUrl(url); }

// Builds the campaign token and opens the app's URL or its store page. It does nothing without a
// user, a distributor, a layout or a tapped icon.
void PlumoNetworkHubAdService::OpenProductStorePage(CachedAd& cachedAd, eStoreLoading loading) {
    const PlumoNetworkUser* user = PlumoNetworkService::User();
    IAppDistributor* store = PlumoNetworkService::Distributer();
    if (!user || !store || !cachedAd.Layout || !cachedAd.TappedIcon) return;
    // LargeIcons is the layout treated as showing several apps; it gives "But" and "Hub" below,
    // the others "Int" and "HubInterstitial".
    const bool isOneApp = cachedAd.Layout->Name != eLayout::LargeIcons;
    const std::string promotion = UserActivity::GetValueForKey(UserActivity::StoreActionType);
    std::string prefix = PlumoNetworkConfiguration::CampaignTokenPrefix();
    if (cachedAd.HasUrl()) prefix = ReplaceAll(prefix, "PLN", "DD");
    // With prefix "PLN", tiers "1" and "2", promotion "Tap", layout LargeIcons and entry point
    // "Menu", the token is "PLN_1_2_Tap_But_Menu". For an app with a URL it starts with "DD"
    // instead.
    const std::string token =
        Format("{0}_{1}_{2}_{3}_{4}_{5}", prefix, user->PlayerTierByLocale(), user->PlayerSpendingTier(),
               promotion, isOneApp ? "Int" : "But", cachedAd.AdEntry.EntryPoint);
    // Preloading is not recorded, so a preload followed by opening the preloaded page adds the
    // token once.
    if (loading != eStoreLoading::PRELOAD_STORE) UserActivity::PromptStore(token);
    if (cachedAd.HasUrl()) return OpenExternalURL(cachedAd.App->Url);

    engine::Table parameters{{"utm_campaign", token},
                             {"utm_medium", promotion},
                             {"utm_source", isOneApp ? "HubInterstitial" : "Hub"}};
    // The store page follows the tapped icon, while the URL above comes from App.
    const std::string& app = cachedAd.TappedIcon->StoreKey;
    switch (loading) {
    case eStoreLoading::PRELOAD_STORE: return store->PreloadProductPage(app, parameters);
    case eStoreLoading::OPEN_PRELOADED_STORE: return store->OpenPreloadedProductPage(app, parameters);
    case eStoreLoading::OPEN_STORE: return store->OpenProductPage(app, parameters);
    }
}

} // namespace Plumo::PlumoNetwork
