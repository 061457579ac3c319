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
engine::RuntimeScoped<State> s;

// An exception in a subscriber is caught and logged here.
template <class Event, class... Arguments> void Notify(Event& event, const Arguments&... arguments) {
    CatchAndLog("a subscriber of advertisement events", [&] { event(arguments...); });
}

std::shared_ptr<AdService> Find(const std::string& name) {
    const auto found =
        std::ranges::find(s.Services, name, [](const auto& service) { return service->ServiceName(); });
    return found == s.Services.end() ? nullptr : *found;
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
    const int number = ++s.CallId;
    const engine::Callback<bool> done(s.Service.get(), [number, onResult](bool success) {
        if (number != s.CallId) return;
        ++s.CallId;
        onResult(success);
    });
    const std::shared_ptr<AdService> service = s.Service;
    const bool hasCalled = CatchAndLog(service->ServiceName(), [&] {
        service->Listener().SendServiceStatus(status);
        call(service->Advertisement(), done);
    });
    if (!hasCalled) done(false);
}

void ProcessQueue();

// The services in the order in which they are tried.
void ListServices() {
    const AdvertisementHelperConfiguration& configuration = AdvertisementHelper::Configuration();
    s.Untried.assign(configuration.AdServices.begin(), configuration.AdServices.end());
    if (configuration.AdPriorityType != ePriority::CYCLE || s.Untried.empty()) return;
    std::ranges::rotate(s.Untried, s.Untried.begin() + s.AdServiceIndex % s.Untried.size());
    const auto first = Find(s.Untried.front());
    if (first && first->Listener().DidSucceedLastAttempt)
        std::ranges::rotate(s.Untried, s.Untried.begin() + 1);
}

// Makes the next service the current one; false when none is registered under its name.
bool SelectNextService() {
    s.Service = Find(ToUpper(s.Untried.front()));
    s.Untried.pop_front();
    return s.Service != nullptr;
}

void EndRequest() {
    if (s.Service) s.Service->Advertisement().CleanHandlerInstance();
    s.Service = nullptr;
    s.Untried.clear();
    s.Request.reset();
    ++s.CallId;
}

// --- Loading

void CacheAdvertisement();

void OnPreloaded(bool success) {
    const AdRequest request = *s.Request;
    const bool isReward = request.Type == eRequest::PRELOAD_REWARD_AD;
    if (success) {
        if (isReward) s.LastCachedRewardAd = s.Service->Advertisement().CachedAd();
        EndRequest();
        ProcessQueue();
    } else {
        CacheAdvertisement();
    }
    if (isReward) PlumoNetwork::Telemetry::RewardAdsTelemetry::UpdateRewardedAdsEligibility(success);
    Notify(isReward ? AdvertisementHelper::OnRewardPreloadResult : AdvertisementHelper::OnPreloadResult,
           success, request.Location);
}

void CacheAdvertisement() {
    while (!s.Untried.empty()) {
        if (!SelectNextService()) return OnPreloaded(false);
        if (s.Request->Type == eRequest::PRELOAD_REWARD_AD) {
            if (AdvertisementHelper::RewardedAdFailedToShow) return OnPreloaded(false);
            if (!s.Service->Advertisement().IsAdsSDK()) continue;
        }
        return CallService(AD_CACHE_REQUESTED, &OnPreloaded,
                           [location = s.Request->Location](AdWrapper& wrapper, const auto& done) {
                               wrapper.PreloadAdvertisement(location, "", 0, done);
                           });
    }
    EndRequest();
    ProcessQueue();
}

// Whether the rules of any service allow an advertisement at this location and attempt.
bool IsAllowed(const std::string& location, int attempt, bool ignoreTimer) {
    const AdvertisementHelperConfiguration& configuration = AdvertisementHelper::Configuration();
    if (!configuration.Enabled || s.Service || Contains(configuration.ListOfDisabledLocations, location))
        return false;
    return std::ranges::any_of(s.Services, [&](const auto& service) {
        return IsConfigured(*service) &&
               service->Advertisement().CanShowInterstitial(location, s.LocationPrefix, attempt,
                                                            ignoreTimer) == AdWrapper::SUCCESS;
    });
}

// The attempt that will show the advertisement isn't known yet. Attempt 0 passes every frequency check.
void PreloadAd() {
    if (IsAllowed(s.Request->Location, 0, s.IgnorePlaytimeTimer)) ListServices();
    if (s.Untried.empty()) return OnPreloaded(false);
    CacheAdvertisement();
}

// --- Showing

void ShowNext();

void FinishShow() {
    EndRequest();
    s.IsAttemptingToShowAd = false;
    s.LocationBeingShown.clear();
    s.CurrentAdType = AdConfig::AdType::None;
    Notify(AdvertisementHelper::OnAdResult);
    ProcessQueue();
}

void FailShow() {
    Notify(AdvertisementHelper::OnAdFailure);
    FinishShow();
}

void OnShown(bool success) {
    if (!success) return ShowNext();
    SaveManager& saved = SaveManager::Instance();
    s.LastServedService = s.Service->ServiceName();
    saved.Save(LAST_SUCCESSFUL_SERVICE, s.LastServedService);
    for (const auto& service : s.Services) service->Listener().DidSucceedLastAttempt = service == s.Service;
    if (s.CurrentAdType != AdConfig::AdType::HubButton) s.LastShownTime = AdUtils::GetUnixTimestamp();
    s.Service->Advertisement().UpdateMaxAdsTimeStamp(s.CurrentAdType);
    if (s.CurrentAdType == AdConfig::AdType::Reward) saved.Count(AdWrapper::ADS_SHOWN_TODAY_COUNT);
    Notify(AdvertisementHelper::OnAdSuccess);
    FinishShow();
}

bool IsRequestingViewOpen() {
    const std::string view = AdvertisementHelper::NameOfCurrentView();
    return !view.empty() && view == s.Request->ViewLocation;
}

void ShowNext() {
    const auto& isAllowed = AdvertisementHelper::CanShowAdvertisements;
    do {
        if (s.Untried.empty() || !IsRequestingViewOpen() || (isAllowed && !isAllowed())) return FailShow();
    } while (!SelectNextService());
    CallService(AD_DISPLAY_REQUESTED, &OnShown, [request = *s.Request](AdWrapper& wrapper, const auto& done) {
        if (request.IgnoreTimers)
            wrapper.ShowAd(request.Location, request.RewardValue, done);
        else
            wrapper.ShowInterstitial(request.Location, request.LocationPrefix, request.RewardValue,
                                     AdvertisementHelper::AttemptCount(request.Location), done, false);
    });
}

void DisplayAd() {
    const AdvertisementHelperConfiguration& configuration = AdvertisementHelper::Configuration();
    if (configuration.Enabled && !Contains(configuration.ListOfDisabledLocations, s.Request->Location) &&
        PlumoInternetReachability::Instance().IsInternetReachable() && IsRequestingViewOpen())
        ListServices();
    if (s.Untried.empty()) return FailShow();
    s.LocationBeingShown = s.Request->Location;
    s.LocationPrefix = s.Request->LocationPrefix;
    s.IsAttemptingToShowAd = true;
    AdvertisementHelper::IncreaseAttempt();
    ShowNext();
}

// --- Requests

void ProcessQueue() {
    if (s.Request || s.Queue.empty()) return;
    s.Request = std::move(s.Queue.front());
    s.Queue.pop_front();
    const bool isPreload =
        s.Request->Type == eRequest::PRELOAD_AD || s.Request->Type == eRequest::PRELOAD_REWARD_AD;
    isPreload ? PreloadAd() : DisplayAd();
}

void Enqueue(AdRequest request) {
    request.ViewLocation = AdvertisementHelper::NameOfCurrentView();
    s.Queue.push_back(std::move(request));
    ProcessQueue();
}

// --- Start

void OnResponseReceivedFromServer(DynamicConfiguration&) {
    s.HasServerResponded = true;
    AdvertisementHelper::CheckCountryChange(DataServerClient::ClientCountryCode());
    if (std::exchange(s.IsInitializing, false)) s.IsInitialized = true;
    PlumoTelemetry::SetUserProperty("AD_PRIORITY_TYPE", engine::NameOf(s.Configuration->AdPriorityType));
    AdvertisementHelper::UpdateUnderageStatus();
    Notify(AdvertisementHelper::OnServerResponseReceivedCallback);
    AdvertisementHelper::InitializeServices(); // services whose own configuration arrived first
}

} // namespace

void AdvertisementHelper::PreloadAdvertisement(const std::string& location, bool ignorePlaytimeTimer) {
    s.IgnorePlaytimeTimer = ignorePlaytimeTimer;
    Enqueue({eRequest::PRELOAD_AD, location});
}

void AdvertisementHelper::PreloadRewardAdvertisement(const std::string& location, bool ignorePlaytimeTimer) {
    s.IgnorePlaytimeTimer = ignorePlaytimeTimer;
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

AdService* AdvertisementHelper::CurrentProcessingAdService() { return s.Service.get(); }
const std::string& AdvertisementHelper::LastServedService() { return s.LastServedService; }
const std::string& AdvertisementHelper::LocationBeingShown() { return s.LocationBeingShown; }
const std::string& AdvertisementHelper::LocationPrefix() { return s.LocationPrefix; }
double AdvertisementHelper::LastShownTime() { return s.LastShownTime; }
bool AdvertisementHelper::IsAttemptingToShowAd() { return s.IsAttemptingToShowAd; }
bool AdvertisementHelper::IsAdBeingDisplayed() {
    return s.Service && s.Service->Listener().Status() == AD_DISPLAYED;
}
AdConfig::AdType AdvertisementHelper::CurrentAdType() { return s.CurrentAdType; }
void AdvertisementHelper::SetCurrentAdType(AdConfig::AdType type) { s.CurrentAdType = type; }

AdService* AdvertisementHelper::LastSuccessfullAdService() {
    const auto found = std::ranges::find_if(
        s.Services, [](const auto& service) { return service->Listener().DidSucceedLastAttempt; });
    return found == s.Services.end() ? nullptr : found->get();
}

std::string AdvertisementHelper::NameOfCurrentView() {
    const View* view = FlowManager::ViewOnTop();
    return view ? view->Name() : "";
}

// --- Start

void AdvertisementHelper::Initialize() {
    if (s.IsInitialized || std::exchange(s.IsInitializing, true)) return;
    SaveManager& saved = SaveManager::Instance();
    s.AdServiceIndex = saved.Load(ADVERTISEMENT_INDEX, s.AdServiceIndex);
    s.LastServedService = saved.Load(LAST_SUCCESSFUL_SERVICE, s.LastServedService);
    UpdateConfiguration();
    s.PlayTime = std::make_shared<PlayTimeTracker>();
    s.PlayTime->StartTimer();
    PlumoTelemetry::EventReported.Remove(&ShowTelemetryInterstitial); // after ResetAll it is still subscribed
    PlumoTelemetry::EventReported.Add(&ShowTelemetryInterstitial);
}

bool AdvertisementHelper::Initialized() { return s.IsInitialized; }

void AdvertisementHelper::UpdateConfiguration() {
    if (s.Configuration)
        s.Configuration->Load();
    else
        Configuration(); // creates and loads it
}

bool AdvertisementHelper::IsAdvertisementEnabled() { return Configuration().Enabled; }

AdvertisementHelperConfiguration& AdvertisementHelper::Configuration() {
    if (!s.Configuration) {
        s.Configuration = DynamicConfiguration::Create<AdvertisementHelperConfiguration>();
        s.Configuration->ServerResponseReceived.Add(&OnResponseReceivedFromServer);
        s.Configuration->Load();
    }
    return *s.Configuration;
}

void AdvertisementHelper::OnAdvertisementsReady(engine::Callback<> ready) {
    if (s.IsReady) return ready();
    s.Ready.Remove(ready);
    s.Ready.Add(std::move(ready));
}

void AdvertisementHelper::InitializeServices() {
    if (!s.HasServerResponded) return;
    for (const std::string& name : std::vector(Configuration().AdServices))
        if (const auto service = Find(name); service && !service->Advertisement().Initialized())
            CatchAndLog(name, [&] { service->Advertisement().Initialize(); });
}

void AdvertisementHelper::UpdateReadyStatus() {
    if (!std::ranges::all_of(s.Services, [](const auto& service) {
            return !IsConfigured(*service) || service->Advertisement().Initialized();
        }))
        return;
    if (!std::exchange(s.IsReady, true)) Notify(s.Ready);
    TimedAdService::Instance().Init();
}

void AdvertisementHelper::ResetAll() {
    s.IsInitializing = s.IsInitialized = s.HasServerResponded = s.IsReady = false;
    s.Ready.Clear();
    s.Configuration.reset();
    s.LocationPrefix.clear();
    SecondaryAdService.clear();
    FinishShow();
}

// --- Services

void AdvertisementHelper::RegisterAdvertisement(std::shared_ptr<AdWrapper> advertisement,
                                                const std::string& serviceName) {
    auto service = std::make_shared<AdService>(serviceName, std::move(advertisement));
    const auto existing =
        std::ranges::find(s.Services, serviceName, [](const auto& one) { return one->ServiceName(); });
    if (existing == s.Services.end())
        s.Services.push_back(std::move(service));
    else
        *existing = std::move(service);
}

AdService* AdvertisementHelper::GetAdServiceFromName(const std::string& serviceName) {
    return Find(serviceName).get();
}
const AdvertisementHelper::Services& AdvertisementHelper::RegisteredServices() { return s.Services; }

bool AdvertisementHelper::IsUsing3rdPartySDK() {
    return std::ranges::any_of(s.Services,
                               [](const auto& service) { return service->Advertisement().IsAdsSDK(); });
}

void AdvertisementHelper::MoveToNextService() {
    if (Configuration().AdPriorityType != ePriority::CYCLE) return;
    if (++s.AdServiceIndex >= int(Configuration().AdServices.size())) s.AdServiceIndex = 0;
    SaveManager::Instance().Save(ADVERTISEMENT_INDEX, s.AdServiceIndex);
}

void AdvertisementHelper::AdRewardResult(AdRewardInfo::eRewardResult result) {
    if (s.Service) Notify(OnAdRewardResult, result, s.Service->Advertisement().RewardInfo());
}

// --- Loading

void AdvertisementHelper::PreloadAllServices() {
    for (const auto& service : Services(s.Services)) service->Advertisement().PreloadService({});
}

void AdvertisementHelper::PreloadService(const std::string& serviceName, const engine::Callback<bool>& done) {
    if (const auto service = Find(ToUpper(serviceName))) service->Advertisement().PreloadService(done);
}

void AdvertisementHelper::RefreshCache() {
    if (s.Service) return;
    for (const auto& service : Services(s.Services))
        if (IsEnabled(*service) && !std::exchange(service->Listener().RefreshRequested, true))
            service->Advertisement().RefreshCache();
}

bool AdvertisementHelper::IsCacheRefreshing() {
    return std::ranges::any_of(s.Services, [](const auto& service) {
        return IsEnabled(*service) && service->Listener().RefreshRequested;
    });
}

static const AdEntry* FindEntry(const std::string& location) {
    for (const auto& service : s.Services)
        if (const AdWrapperConfiguration* configuration = service->Advertisement().Configuration())
            for (const AdEntry& entry : configuration->Locations)
                if (entry.Location == location) return &entry;
    return nullptr;
}

int AdvertisementHelper::GetRewardCurrencyValue(const std::string& location) {
    const AdEntry& last = s.LastCachedRewardAd;
    if (last.Location == location && last.CurrencyValue > 0) return last.CurrencyValue;
    const AdEntry* entry = FindEntry(location);
    return entry ? entry->CurrencyValue : 0;
}

std::string AdvertisementHelper::GetRewardCurrencyType(const std::string& location) {
    const AdEntry& last = s.LastCachedRewardAd;
    if (last.Location == location && last.CurrencyType != "None") return last.CurrencyType;
    const AdEntry* entry = FindEntry(location);
    return entry ? entry->CurrencyType : "None";
}

} // namespace Plumo::Advertisements
