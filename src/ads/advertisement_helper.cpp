/*
 * Queues the game's requests to preload or show advertisements and offers one at a time to the ad
 * services until one succeeds. Enqueue and ProcessQueue start a request, PreloadAd or DisplayAd
 * lists the services to try, and CallService passes the request to the current one. Its result
 * returns through OnPreloaded or OnShown, which end the request or go on to the next service; the
 * end of a request starts the next one in the queue. These steps share s_State, without a lock.
 * The helper initializes the services only after the data server has responded to its own
 * configuration.
 */
#include "ads/advertisement_helper.h"

#include "ads/ad_telemetry.h"
#include "ads/ad_wrapper.h"
#include "ads/advertisement_configuration.h"
#include "ads/timed_ad_service.h"
#include "core/texts/text.h"
#include "engine/objects/runtime.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "platform/internet_reachability.h"
#include "services/configuration/data_server_client.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"

#include <algorithm>
#include <deque>
#include <optional>

namespace Plumo::Advertisements {

using AdConfig::AdEntry;
using engine::CatchAndLog;
using PlumoStudios::Configurations::DynamicConfiguration;
using PlumoStudios::DataServerClientModule::DataServerClient;
using PlumoStudios::Telemetry::PlumoTelemetry;
using enum AdStatusListener::eAdvertisementServiceStatus;
using eRequest = AdRequest::eType;
using ePriority = AdvertisementHelperConfiguration::PriorityType;

namespace {

constexpr const char* ADVERTISEMENT_INDEX = "ADVERTISEMENT_INDEX";
constexpr const char* LAST_SUCCESSFUL_SERVICE = "LAST_SUCCESSFUL_SERVICE";

// Service is set only while a request is in progress; EndRequest clears it together with Request
// and Untried.
struct State {
    bool IsInitializing = false, IsInitialized = false, HasServerResponded = false, IsReady = false;
    std::shared_ptr<AdvertisementHelperConfiguration> Configuration;
    std::shared_ptr<PlayTimeTracker> PlayTime;
    AdvertisementHelper::Services Services; // in the order in which they registered
    engine::Event<> Ready;

    std::deque<AdRequest> Queue;
    std::optional<AdRequest> Request;   // in progress; later ones wait in the queue
    std::deque<std::string> Untried;    // of the services still to be tried for it
    std::shared_ptr<AdService> Service; // being tried
    int CallId = 0;                     // number of the latest call to a service; only its result counts
    std::string LocationBeingShown, LocationPrefix, LastServedService;
    bool IsAttemptingToShowAd = false, IgnorePlaytimeTimer = false;
    AdConfig::AdType CurrentAdType = AdConfig::AdType::Interstitial;
    double LastShownTime = 0;
    int AdServiceIndex = 0; // the service that CYCLE tries first
    AdEntry LastCachedRewardAd;
};
engine::RuntimeScoped<State> s_State;

// An exception in a subscriber is caught and logged here.
template <class Event, class... Arguments> void Notify(Event& event, const Arguments&... arguments) {
    CatchAndLog("a subscriber of advertisement events", [&] { event(arguments...); });
}

// The match is case-sensitive. The result shares ownership, so the service stays alive for the
// caller even when RegisterAdvertisement replaces it.
std::shared_ptr<AdService> Find(const std::string& name) {
    const auto found =
        std::ranges::find(s_State.Services, name, [](const auto& service) { return service->ServiceName(); });
    return found == s_State.Services.end() ? nullptr : *found;
}

bool IsConfigured(const AdService& service) {
    return Contains(AdvertisementHelper::Configuration().AdServices, service.ServiceName());
}
bool IsEnabled(const AdService& service) {
    const AdWrapperConfiguration* configuration = service.Advertisement().Configuration();
    return configuration && configuration->Enabled && IsConfigured(service);
}

// Calls the current service. Only its first result counts, and only until the next call. An exception is a failure.
template <class Call>
void CallService(eAdvertisementServiceStatus status, void (*onResult)(bool), Call call) {
    // With CallId at 4, this call becomes number 5. Its first result raises CallId to 6, so a
    // second result from the same call finds 5 != 6 and is dropped. The increment comes before
    // onResult, because onResult may already start the next call.
    const int number = ++s_State.CallId;
    const engine::Callback<bool> done(s_State.Service.get(), [number, onResult](bool success) {
        if (number != s_State.CallId) return;
        ++s_State.CallId;
        onResult(success);
    });
    // A result may arrive inside the call and end the request, which clears s_State.Service. This
    // copy keeps the service alive until the call returns.
    const std::shared_ptr<AdService> service = s_State.Service;
    const bool hasCalled = CatchAndLog(service->ServiceName(), [&] {
        service->Listener().SendServiceStatus(status);
        call(service->Advertisement(), done);
    });
    // If the service reported a result before it threw, this one is out of date and is ignored.
    if (!hasCalled) done(false);
}

void ProcessQueue();

// The services in the order in which they are tried.
void ListServices() {
    const AdvertisementHelperConfiguration& configuration = AdvertisementHelper::Configuration();
    s_State.Untried.assign(configuration.AdServices.begin(), configuration.AdServices.end());
    if (configuration.AdPriorityType != ePriority::CYCLE || s_State.Untried.empty()) return;
    // With services A, B, C and index 1 the order becomes B, C, A. If B also delivered the last
    // advertisement, it goes to the end: C, A, B. The remainder keeps a saved index within a list
    // that has become shorter, and the check for an empty list prevents a division by zero.
    std::ranges::rotate(s_State.Untried,
                        s_State.Untried.begin() + s_State.AdServiceIndex % s_State.Untried.size());
    const auto first = Find(s_State.Untried.front());
    if (first && first->Listener().DidSucceedLastAttempt)
        std::ranges::rotate(s_State.Untried, s_State.Untried.begin() + 1);
}

// Makes the next service the current one; false when none is registered under its name.
bool SelectNextService() {
    // Untried must not be empty. The name is removed even when nothing is registered under it, so
    // each call brings the callers' loops closer to their end.
    s_State.Service = Find(ToUpper(s_State.Untried.front()));
    s_State.Untried.pop_front();
    return s_State.Service != nullptr;
}

void EndRequest() {
    // The handler is released through the service, so this comes before the pointer is cleared.
    // Raising CallId at the end drops results that still arrive for this request.
    if (s_State.Service) s_State.Service->Advertisement().CleanHandlerInstance();
    s_State.Service = nullptr;
    s_State.Untried.clear();
    s_State.Request.reset();
    ++s_State.CallId;
}

// --- Loading

void CacheAdvertisement();

void OnPreloaded(bool success) {
    // A copy, because EndRequest and ProcessQueue below can clear or replace the current request
    // before the subscribers are notified.
    const AdRequest request = *s_State.Request;
    const bool isReward = request.Type == eRequest::PRELOAD_REWARD_AD;
    if (success) {
        if (isReward) s_State.LastCachedRewardAd = s_State.Service->Advertisement().CachedAd();
        EndRequest();
        ProcessQueue();
    } else {
        CacheAdvertisement();
    }
    if (isReward) PlumoNetwork::Telemetry::RewardAdsTelemetry::UpdateRewardedAdsEligibility(success);
    // Failures are reported per service, so one request may report a failure and still succeed
    // later.
    Notify(isReward ? AdvertisementHelper::OnRewardPreloadResult : AdvertisementHelper::OnPreloadResult,
           success, request.Location);
}

void CacheAdvertisement() {
    while (!s_State.Untried.empty()) {
        // A name without a service counts as a failed attempt: OnPreloaded calls this function
        // again for the remaining names. Each step removes one name, which ends the recursion.
        if (!SelectNextService()) return OnPreloaded(false);
        if (s_State.Request->Type == eRequest::PRELOAD_REWARD_AD) {
            if (AdvertisementHelper::RewardedAdFailedToShow) return OnPreloaded(false);
            if (!s_State.Service->Advertisement().IsAdsSDK()) continue;
        }
        return CallService(AD_CACHE_REQUESTED, &OnPreloaded,
                           [location = s_State.Request->Location](AdWrapper& wrapper, const auto& done) {
                               wrapper.PreloadAdvertisement(location, "", 0, done);
                           });
    }
    EndRequest();
    ProcessQueue();
}

// Whether the rules of any service allow an advertisement at this location and attempt.
bool IsAllowed(const std::string& location, int attempt, bool ignoreTimer) {
    const AdvertisementHelperConfiguration& configuration = AdvertisementHelper::Configuration();
    // Also false while a service handles another request, even a preload. PreloadAd runs before a
    // service is selected, so its own request doesn't block it.
    if (!configuration.Enabled || s_State.Service ||
        Contains(configuration.ListOfDisabledLocations, location))
        return false;
    return std::ranges::any_of(s_State.Services, [&](const auto& service) {
        return IsConfigured(*service) &&
               service->Advertisement().CanShowInterstitial(location, s_State.LocationPrefix, attempt,
                                                            ignoreTimer) == AdWrapper::SUCCESS;
    });
}

// The attempt that will show the advertisement isn't known yet. Attempt 0 passes every frequency check.
void PreloadAd() {
    // EndRequest left Untried empty, so when the rules refuse, it is still empty and the request
    // fails below.
    if (IsAllowed(s_State.Request->Location, 0, s_State.IgnorePlaytimeTimer)) ListServices();
    if (s_State.Untried.empty()) return OnPreloaded(false);
    CacheAdvertisement();
}

// --- Showing

void ShowNext();

void FinishShow() {
    // The state is cleared before subscribers hear of the result, so one that requests another
    // advertisement from OnAdResult can start it at once. If that request is still in progress,
    // ProcessQueue below does nothing.
    EndRequest();
    s_State.IsAttemptingToShowAd = false;
    s_State.LocationBeingShown.clear();
    s_State.CurrentAdType = AdConfig::AdType::None;
    Notify(AdvertisementHelper::OnAdResult);
    ProcessQueue();
}

void FailShow() {
    // OnAdFailure is raised while the request is still current: a new request from a subscriber
    // waits in the queue until FinishShow.
    Notify(AdvertisementHelper::OnAdFailure);
    FinishShow();
}

void OnShown(bool success) {
    if (!success) return ShowNext();
    SaveManager& saved = SaveManager::Instance();
    s_State.LastServedService = s_State.Service->ServiceName();
    saved.Save(LAST_SUCCESSFUL_SERVICE, s_State.LastServedService);
    // Moves the mark to the service that succeeded; ListServices and LastSuccessfullAdService look
    // for it.
    for (const auto& service : s_State.Services)
        service->Listener().DidSucceedLastAttempt = service == s_State.Service;
    if (s_State.CurrentAdType != AdConfig::AdType::HubButton)
        s_State.LastShownTime = AdUtils::GetUnixTimestamp();
    // Comes before Count, so that an advertisement that opens a new day is counted in that day.
    // FinishShow resets CurrentAdType, so these uses have to precede it.
    s_State.Service->Advertisement().UpdateMaxAdsTimeStamp(s_State.CurrentAdType);
    if (s_State.CurrentAdType == AdConfig::AdType::Reward) saved.Count(AdWrapper::ADS_SHOWN_TODAY_COUNT);
    Notify(AdvertisementHelper::OnAdSuccess);
    FinishShow();
}

bool IsRequestingViewOpen() {
    const std::string view = AdvertisementHelper::NameOfCurrentView();
    // A request made while no view was open never matches, since an empty name is refused.
    return !view.empty() && view == s_State.Request->ViewLocation;
}

void ShowNext() {
    const auto& isAllowed = AdvertisementHelper::CanShowAdvertisements;
    do {
        // Checked again before each service, since the view may have closed while the previous one
        // was trying. An empty CanShowAdvertisements sets no limit. Names without a registered
        // service are skipped by the loop.
        if (s_State.Untried.empty() || !IsRequestingViewOpen() || (isAllowed && !isAllowed()))
            return FailShow();
    } while (!SelectNextService());
    CallService(
        AD_DISPLAY_REQUESTED, &OnShown, [request = *s_State.Request](AdWrapper& wrapper, const auto& done) {
            // IgnoreTimers leaves out all the rules, not the timers alone, because ShowAd checks
            // none of them.
            if (request.IgnoreTimers)
                wrapper.ShowAd(request.Location, request.RewardValue, done);
            else
                wrapper.ShowInterstitial(request.Location, request.LocationPrefix, request.RewardValue,
                                         AdvertisementHelper::AttemptCount(request.Location), done, false);
        });
}

void DisplayAd() {
    const AdvertisementHelperConfiguration& configuration = AdvertisementHelper::Configuration();
    if (configuration.Enabled &&
        !Contains(configuration.ListOfDisabledLocations, s_State.Request->Location) &&
        PlumoInternetReachability::Instance().IsInternetReachable() && IsRequestingViewOpen())
        ListServices();
    if (s_State.Untried.empty()) return FailShow();
    s_State.LocationBeingShown = s_State.Request->Location;
    s_State.LocationPrefix = s_State.Request->LocationPrefix;
    s_State.IsAttemptingToShowAd = true;
    // Counts once per request, however many services are tried, and before ShowNext passes
    // AttemptCount to them. Requests refused above count no attempt.
    AdvertisementHelper::IncreaseAttempt();
    ShowNext();
}

// --- Requests

void ProcessQueue() {
    // A request that ends within its own call runs ProcessQueue again from there, so the queue
    // empties without a loop here.
    if (s_State.Request || s_State.Queue.empty()) return;
    s_State.Request = std::move(s_State.Queue.front());
    s_State.Queue.pop_front();
    const bool isPreload =
        s_State.Request->Type == eRequest::PRELOAD_AD || s_State.Request->Type == eRequest::PRELOAD_REWARD_AD;
    isPreload ? PreloadAd() : DisplayAd();
}

void Enqueue(AdRequest request) {
    // The view is noted when the request is made, not when its turn comes. A request to show that
    // waited until another view was on top fails in DisplayAd.
    request.ViewLocation = AdvertisementHelper::NameOfCurrentView();
    s_State.Queue.push_back(std::move(request));
    ProcessQueue();
}

// --- Start

void OnResponseReceivedFromServer(DynamicConfiguration&) {
    s_State.HasServerResponded = true;
    AdvertisementHelper::CheckCountryChange(DataServerClient::ClientCountryCode());
    // Configuration() can lead to this response before Initialize was called. IsInitializing is
    // then false, and IsInitialized stays as it was.
    if (std::exchange(s_State.IsInitializing, false)) s_State.IsInitialized = true;
    PlumoTelemetry::SetUserProperty("AD_PRIORITY_TYPE",
                                    engine::NameOf(s_State.Configuration->AdPriorityType));
    AdvertisementHelper::UpdateUnderageStatus();
    Notify(AdvertisementHelper::OnServerResponseReceivedCallback);
    AdvertisementHelper::InitializeServices(); // services whose own configuration arrived first
}

} // namespace

void AdvertisementHelper::PreloadAdvertisement(const std::string& location, bool ignorePlaytimeTimer) {
    s_State.IgnorePlaytimeTimer = ignorePlaytimeTimer;
    Enqueue({eRequest::PRELOAD_AD, location});
}

void AdvertisementHelper::PreloadRewardAdvertisement(const std::string& location, bool ignorePlaytimeTimer) {
    s_State.IgnorePlaytimeTimer = ignorePlaytimeTimer;
    Enqueue({eRequest::PRELOAD_REWARD_AD, location});
}

void AdvertisementHelper::ShowAdvertisement(const std::string& location, float reward,
                                            const std::string& locationPrefix, bool ignoreTimers) {
    Enqueue({eRequest::SHOW_AD, location, locationPrefix, reward, ignoreTimers});
}

void AdvertisementHelper::ShowRewardAdvertisement(const std::string& location, bool ignoreTimers) {
    Enqueue({eRequest::SHOW_REWARD_AD, location, "", 0, ignoreTimers});
}

bool AdvertisementHelper::CanShowAdvertisement(const std::string& location, bool ignoreTimer) {
    return IsAllowed(location, AttemptCount(location), ignoreTimer);
}

AdService* AdvertisementHelper::CurrentProcessingAdService() { return s_State.Service.get(); }
const std::string& AdvertisementHelper::LastServedService() { return s_State.LastServedService; }
const std::string& AdvertisementHelper::LocationBeingShown() { return s_State.LocationBeingShown; }
const std::string& AdvertisementHelper::LocationPrefix() { return s_State.LocationPrefix; }
double AdvertisementHelper::LastShownTime() { return s_State.LastShownTime; }
bool AdvertisementHelper::IsAttemptingToShowAd() { return s_State.IsAttemptingToShowAd; }
bool AdvertisementHelper::IsAdBeingDisplayed() {
    return s_State.Service && s_State.Service->Listener().Status() == AD_DISPLAYED;
}
AdConfig::AdType AdvertisementHelper::CurrentAdType() { return s_State.CurrentAdType; }
void AdvertisementHelper::SetCurrentAdType(AdConfig::AdType type) { s_State.CurrentAdType = type; }

AdService* AdvertisementHelper::LastSuccessfullAdService() {
    const auto found = std::ranges::find_if(
        s_State.Services, [](const auto& service) { return service->Listener().DidSucceedLastAttempt; });
    return found == s_State.Services.end() ? nullptr : found->get();
}

std::string AdvertisementHelper::NameOfCurrentView() {
    const View* view = FlowManager::ViewOnTop();
    return view ? view->Name() : "";
}

// --- Start

void AdvertisementHelper::Initialize() {
    // IsInitializing is set before the configuration loads, since the server's response turns it
    // into IsInitialized. A second call does nothing in either state.
    if (s_State.IsInitialized || std::exchange(s_State.IsInitializing, true)) return;
    SaveManager& saved = SaveManager::Instance();
    s_State.AdServiceIndex = saved.Load(ADVERTISEMENT_INDEX, s_State.AdServiceIndex);
    s_State.LastServedService = saved.Load(LAST_SUCCESSFUL_SERVICE, s_State.LastServedService);
    UpdateConfiguration();
    s_State.PlayTime = std::make_shared<PlayTimeTracker>();
    s_State.PlayTime->StartTimer();
    PlumoTelemetry::EventReported.Remove(&ShowTelemetryInterstitial); // after ResetAll it is still subscribed
    PlumoTelemetry::EventReported.Add(&ShowTelemetryInterstitial);
}

bool AdvertisementHelper::Initialized() { return s_State.IsInitialized; }

void AdvertisementHelper::UpdateConfiguration() {
    // Configuration() loads what it creates, so just one of the two paths calls Load.
    if (s_State.Configuration)
        s_State.Configuration->Load();
    else
        Configuration(); // creates and loads it
}

bool AdvertisementHelper::IsAdvertisementEnabled() { return Configuration().Enabled; }

AdvertisementHelperConfiguration& AdvertisementHelper::Configuration() {
    if (!s_State.Configuration) {
        // The member is assigned and the handler attached before Load, because the handler reads
        // s_State.Configuration and has to be in place for a response that arrives during the
        // load.
        s_State.Configuration = DynamicConfiguration::Create<AdvertisementHelperConfiguration>();
        s_State.Configuration->ServerResponseReceived.Add(&OnResponseReceivedFromServer);
        s_State.Configuration->Load();
    }
    return *s_State.Configuration;
}

void AdvertisementHelper::OnAdvertisementsReady(engine::Callback<> ready) {
    // When everything is ready, the callback runs immediately and isn't kept. Otherwise Remove
    // comes first, so a repeated subscription runs once.
    if (s_State.IsReady) return ready();
    s_State.Ready.Remove(ready);
    s_State.Ready.Add(std::move(ready));
}

void AdvertisementHelper::InitializeServices() {
    if (!s_State.HasServerResponded) return;
    // The names are copied, since a service's start may change the configuration. Initialized
    // services are skipped, so this can run after each response, and an exception in one service
    // doesn't stop the next.
    for (const std::string& name : std::vector(Configuration().AdServices))
        if (const auto service = Find(name); service && !service->Advertisement().Initialized())
            CatchAndLog(name, [&] { service->Advertisement().Initialize(); });
}

void AdvertisementHelper::UpdateReadyStatus() {
    // A registered service that isn't configured doesn't hold the others back. Ready is raised
    // once until ResetAll, but Init runs at each call that gets this far.
    if (!std::ranges::all_of(s_State.Services, [](const auto& service) {
            return !IsConfigured(*service) || service->Advertisement().Initialized();
        }))
        return;
    if (!std::exchange(s_State.IsReady, true)) Notify(s_State.Ready);
    TimedAdService::Instance().Init();
}

void AdvertisementHelper::ResetAll() {
    s_State.IsInitializing = s_State.IsInitialized = s_State.HasServerResponded = s_State.IsReady = false;
    s_State.Ready.Clear();
    s_State.Configuration.reset();
    s_State.LocationPrefix.clear();
    SecondaryAdService.clear();
    // Ends the request in progress, if there is one. OnAdResult is raised in both cases, and then
    // requests still in the queue go on. Registered services stay.
    FinishShow();
}

// --- Services

void AdvertisementHelper::RegisterAdvertisement(std::shared_ptr<AdWrapper> advertisement,
                                                const std::string& serviceName) {
    auto service = std::make_shared<AdService>(serviceName, std::move(advertisement));
    // A second registration under the same name takes the place of the first in a new AdService.
    // The order of the services stays the same, and a request in progress keeps the old service
    // until it ends.
    const auto existing =
        std::ranges::find(s_State.Services, serviceName, [](const auto& one) { return one->ServiceName(); });
    if (existing == s_State.Services.end())
        s_State.Services.push_back(std::move(service));
    else
        *existing = std::move(service);
}

AdService* AdvertisementHelper::GetAdServiceFromName(const std::string& serviceName) {
    return Find(serviceName).get();
}
const AdvertisementHelper::Services& AdvertisementHelper::RegisteredServices() { return s_State.Services; }

bool AdvertisementHelper::IsUsing3rdPartySDK() {
    return std::ranges::any_of(s_State.Services,
                               [](const auto& service) { return service->Advertisement().IsAdsSDK(); });
}

void AdvertisementHelper::MoveToNextService() {
    if (Configuration().AdPriorityType != ePriority::CYCLE) return;
    // With three services, index 2 becomes 3 and wraps to 0. Saving it lets the next session
    // continue the cycle there.
    if (++s_State.AdServiceIndex >= int(Configuration().AdServices.size())) s_State.AdServiceIndex = 0;
    SaveManager::Instance().Save(ADVERTISEMENT_INDEX, s_State.AdServiceIndex);
}

void AdvertisementHelper::AdRewardResult(AdRewardInfo::eRewardResult result) {
    if (s_State.Service) Notify(OnAdRewardResult, result, s_State.Service->Advertisement().RewardInfo());
}

// --- Loading

void AdvertisementHelper::PreloadAllServices() {
    // Iterates over a copy, so a change to the registered services meanwhile doesn't disturb the
    // loop.
    for (const auto& service : Services(s_State.Services)) service->Advertisement().PreloadService({});
}

void AdvertisementHelper::PreloadService(const std::string& serviceName, const engine::Callback<bool>& done) {
    if (const auto service = Find(ToUpper(serviceName))) service->Advertisement().PreloadService(done);
}

void AdvertisementHelper::RefreshCache() {
    if (s_State.Service) return;
    // IsEnabled is tested first, so a disabled service isn't marked and can still be refreshed
    // once it is enabled. A marked one is skipped until RefreshRequested is cleared.
    for (const auto& service : Services(s_State.Services))
        if (IsEnabled(*service) && !std::exchange(service->Listener().RefreshRequested, true))
            service->Advertisement().RefreshCache();
}

bool AdvertisementHelper::IsCacheRefreshing() {
    return std::ranges::any_of(s_State.Services, [](const auto& service) {
        return IsEnabled(*service) && service->Listener().RefreshRequested;
    });
}

// The first match in the order of registration wins, enabled or not. The pointer leads into
// Locations and must not be kept, since a change to that list can invalidate it.
static const AdEntry* FindEntry(const std::string& location) {
    for (const auto& service : s_State.Services)
        if (const AdWrapperConfiguration* configuration = service->Advertisement().Configuration())
            for (const AdEntry& entry : configuration->Locations)
                if (entry.Location == location) return &entry;
    return nullptr;
}

int AdvertisementHelper::GetRewardCurrencyValue(const std::string& location) {
    const AdEntry& last = s_State.LastCachedRewardAd;
    // The reward advertisement loaded last takes precedence for its location. A value of 0 there
    // falls back to the configuration: with 0 loaded and 50 configured, the result is 50.
    if (last.Location == location && last.CurrencyValue > 0) return last.CurrencyValue;
    const AdEntry* entry = FindEntry(location);
    return entry ? entry->CurrencyValue : 0;
}

std::string AdvertisementHelper::GetRewardCurrencyType(const std::string& location) {
    const AdEntry& last = s_State.LastCachedRewardAd;
    // "None" takes the part of 0 here. Value and type are looked up separately, so one may come
    // from the loaded advertisement and the other from the configuration.
    if (last.Location == location && last.CurrencyType != "None") return last.CurrencyType;
    const AdEntry* entry = FindEntry(location);
    return entry ? entry->CurrencyType : "None";
}

} // namespace Plumo::Advertisements
