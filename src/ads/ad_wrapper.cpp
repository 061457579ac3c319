/*
 * Decides whether a service may load or show an advertisement, and hands the chosen entries to one
 * handler at a time. Register creates the configuration, the server's response unlocks Initialize,
 * and SetInitComplete starts the session clock and the optional preload. A request collects the
 * enabled entries of its location, and ShowInterstitial also filters them by the rules; they are
 * then sorted by priority and passed to a new handler. Refusals reach the caller through the same
 * callback as results. Location timers and cache statuses live in the wrapper, the daily count in
 * SaveManager.
 */
#include "ads/ad_wrapper.h"

#include "ads/ad_handler.h"
#include "ads/ad_telemetry.h"
#include "ads/advertisement_configuration.h"
#include "core/texts/text.h"
#include "platform/internet_reachability.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"

#include <algorithm>

namespace Plumo::Advertisements {

using AdConfig::AdType;
using PlumoStudios::Configurations::DynamicConfiguration;
using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::TelemetryEvent;

namespace {

constexpr double FULL_DAY = 24 * 3600;

bool IsInternetReachable() { return PlumoInternetReachability::Instance().IsInternetReachable(); }

void Finish(const AdWrapper::Callback& done, bool success) {
    // The callback may be empty, as in SetInitComplete's preload, or its owner may be gone by the
    // time the result arrives.
    if (done.IsAlive()) done(success);
}

AdWrapper::Entries ByPriority(AdWrapper::Entries entries) {
    // The lowest number comes first, and the stable sort keeps the configured order among equals:
    // priorities 2, 1, 1 become both 1s in their old order, then 2.
    std::ranges::stable_sort(entries, {}, &AdConfig::AdEntry::Priority);
    return entries;
}

// Adds an entry unless there is one of the same ad unit: each unit is loaded once, however many locations use it.
void AddAdUnit(AdWrapper::Entries& entries, const AdConfig::AdEntry& entry) {
    // The type counts too: one Id used for two types gives two entries.
    const auto isSame = [&](const auto& other) { return other.Id == entry.Id && other.Type == entry.Type; };
    if (std::ranges::none_of(entries, isSame)) entries.push_back(entry);
}

} // namespace

// --- Start

void AdWrapper::Register(std::shared_ptr<AdWrapper> wrapper, const std::string& moduleKey) {
    // The key has to be set first because OnWrapperLoaded builds its save key from it.
    // Registration precedes the configuration, whose response can trigger InitializeServices.
    wrapper->m_ModuleKey = moduleKey;
    AdvertisementHelper::RegisterAdvertisement(wrapper, moduleKey);
    wrapper->OnWrapperLoaded();
    wrapper->CreateConfiguration();
}

void AdWrapper::OnWrapperLoaded() {
    SaveManager& saved = SaveManager::Instance();
    // Reads the flag before overwriting it, so it is true only in the first run with this module,
    // and stays true for all of that run. Each module key has its own flag.
    m_IsFirstLaunch = saved.Load(m_ModuleKey + "_FirstLaunch", true);
    saved.Save(m_ModuleKey + "_FirstLaunch", false);
}

void AdWrapper::CreateConfiguration() {
    // Keeps an existing configuration, so a restored connection does not replace it or load it
    // again.
    if (m_Configuration) return;
    m_Configuration = GetWrapperConfiguration();
    if (!m_Configuration) return;
    // Subscribes before loading, so that a response cannot arrive unnoticed, even during Load.
    m_Configuration->ServerResponseReceived.Replace(this, &AdWrapper::OnResponseReceivedFromServer);
    m_Configuration->Load();
}

void AdWrapper::OnResponseReceivedFromServer(DynamicConfiguration&) {
    m_IsUpdatedFromServer = true;
    // If the services were initialized before this response, Initialize returned early for this
    // wrapper, so another round is needed.
    if (AdvertisementHelper::Initialized()) AdvertisementHelper::InitializeServices();
}

void AdWrapper::Initialize() {
    // Does nothing until the server has answered, and nothing the second time, so the connection
    // callback is registered once.
    if (m_IsInitialized || !m_IsUpdatedFromServer) return;
    PlumoInternetReachability::Instance().RegisterCallback(this, &AdWrapper::OnInternetStatusChanged);
    m_IsInitialized = true;
}

void AdWrapper::OnInternetStatusChanged(bool isReachable) {
    if (isReachable) CreateConfiguration();
}

void AdWrapper::SetInitComplete() {
    if (!m_Configuration || !m_Configuration->Enabled) return;
    AdvertisementHelper::UpdateReadyStatus();
    // Adds only entries that the map lacks; statuses already known survive a repeated call.
    for (const AdEntry& entry : m_Configuration->Locations)
        if (std::ranges::find(m_CacheMap, entry, &std::pair<AdEntry, eCacheStatus>::first) ==
            m_CacheMap.end())
            m_CacheMap.emplace_back(entry, eCacheStatus::UNKNOWN);
    if (m_Configuration->PreloadOnInitialize) PreloadService({});
    // SecondsBeforeFirstAdForSession is measured from here, not from the start of the game.
    m_InitializationTime = AdUtils::GetUnixTimestamp();
}

// --- Rules

bool AdWrapper::IsOn() const { return m_Configuration && m_Configuration->Enabled && IsInternetReachable(); }

AdWrapper::Entries AdWrapper::EnabledEntries(const std::string& location) const {
    Entries entries;
    if (m_Configuration)
        std::ranges::copy_if(
            m_Configuration->Locations, std::back_inserter(entries),
            [&](const AdEntry& entry) { return entry.Enabled && entry.Location == location; });
    return entries;
}

// Fills `entries` itself; what the caller passes in is discarded. The list is meant for showing
// only if the result is SUCCESS, since a refusal can leave entries in it. The location rules run
// even after a service rule has refused, so the result can combine reasons from both.
int AdWrapper::CanShowInterstitial(const std::string& location, const std::string& prefix, Entries& entries,
                                   int frequency, bool ignoreTimers) {
    entries = EnabledEntries(location);
    const int result =
        LocationRules(ServiceRules(SUCCESS, ignoreTimers), location, prefix, entries, frequency);
    // Looks at the list after filtering: if the rules removed every entry, eligibility is not
    // updated.
    if (!entries.empty() && entries.front().Type == "Reward")
        PlumoNetwork::Telemetry::RewardAdsTelemetry::UpdateRewardedAdsEligibility(result == SUCCESS);
    return result;
}

// Collects every reason instead of stopping at the first: a disabled service without a connection
// returns both ADVERTISEMENT_DISABLED and INTERNET_UNREACHABLE. Only a missing configuration ends
// it early, as the other rules read from it.
int AdWrapper::ServiceRules(int result, bool ignoreTimer) {
    const auto refuse = [&](bool isRefused, eShowInterstitialResult reason) {
        if (isRefused) result |= reason;
    };
    if (!m_Configuration) return result | ADVERTISEMENT_DISABLED;
    const AdWrapperConfiguration& rules = *m_Configuration;
    const AdType type = AdvertisementHelper::CurrentAdType();
    refuse(!rules.Enabled, ADVERTISEMENT_DISABLED);
    refuse(!IsInternetReachable(), INTERNET_UNREACHABLE);
    refuse(m_IsFirstLaunch && !rules.InterstitialsFirstRun && type != AdType::None &&
               type != AdType::HubButton,
           FIRST_LAUNCH_CHECK_FAILED);
    // Skips just the three waiting times below. The timers per location and the daily limit belong
    // to LocationRules and still apply.
    if (ignoreTimer) return result;
    // With MinutesBeforeFirstAd at 5, a saved total of 4 is refused and 5 is allowed.
    refuse(SaveManager::Instance().Load(PlayTimeTracker::TOTAL_PLAY_TIME, 0) < rules.MinutesBeforeFirstAd,
           SHOW_MINUTES_BEFORE_FIRST_AD_FAILED);
    refuse(AdUtils::GetSecondsSinceInitialization(m_InitializationTime) <
               rules.SecondsBeforeFirstAdForSession,
           SESSION_PLAY_TIME_BEFORE_FIRST_AD_FAILED);
    refuse(AdUtils::GetSecondsSinceDisplayed(AdvertisementHelper::LastShownTime()) <
               AdvertisementHelper::Configuration().SecondsBetweenInterstitials,
           GLOBAL_TIMER_FAILED);
    return result;
}

// Each filter removes entries from the caller's list, and the first rule that leaves none ends the
// check with its reason. So at most one location reason is added, and the order of the rules
// decides which. Entries that fail a rule are gone for all later ones.
int AdWrapper::LocationRules(int result, const std::string& location, const std::string& prefix,
                             Entries& entries, int frequency) {
    // Returns whether any entry is left.
    const auto keep = [&](auto isKept) {
        std::erase_if(entries, [&](const AdEntry& entry) { return !isKept(entry); });
        return !entries.empty();
    };
    const auto isWhiteListed = [](const AdEntry& entry) { return entry.IsWhiteListed; };

    if (entries.empty()) return result | NO_ADS_IN_LOCATION_ENABLED;
    // Comes before the filters, so it judges all enabled entries of the location.
    if (MaxAdsPerDayShown(entries)) return result | MAX_ADS_SHOWN_TODAY;
    if (!prefix.empty() && !keep([&](const AdEntry& entry) {
            // An entry without a prefix serves every request, and a request without one skips this
            // rule.
            return entry.LocationPrefix.empty() || entry.LocationPrefix == prefix;
        }))
        return result | LOCATION_PREFIX_UNDEFINED;
    if (AdvertisementHelper::HasUserDisabledAds() && !keep(isWhiteListed))
        return result | PROMO_TOGGLE_DISABLED;
    // If the location being shown is on a rule's skip list and one of its checked locations was
    // already served, only whitelisted entries stay. With A checked and B skipped, an
    // advertisement at A restricts later requests at B.
    for (const auto& rule : AdvertisementHelper::Configuration().ConditionalLocations) {
        const bool isChecked = rule.ServicesToCheck.empty() || Contains(rule.ServicesToCheck, m_ModuleKey);
        const auto wasShown = [&](const std::string& checked) {
            return AdvertisementStatusHandler::DidShowAdAtLocation(checked, rule.ServicesToCheck);
        };
        if (isChecked &&
            Contains(rule.SkipDisplayForTheseLocations, AdvertisementHelper::LocationBeingShown()) &&
            std::ranges::any_of(rule.LocationsCheckedForCondition, wasShown) && !keep(isWhiteListed))
            return result | CONDITIONAL_LOCATION_SHOWN;
    }
    if (!keep([&](const AdEntry& entry) { return FrequencyCheck(entry, frequency, location); }))
        return result | FREQUENCY_CHECK_FAILED;
    if (!keep([&](const AdEntry& entry) { return TimerCheck(entry); })) return result | AD_TIMER_FAILED;
    if (!keep([](const AdEntry& entry) { return entry.CheckRequiredKeys(); }))
        return result | REQUIRED_KEY_CHECK_FAILED;
    return result;
}

bool AdWrapper::FrequencyCheck(const AdEntry& entry, int attempt, const std::string&) const {
    // A PaidFrequency of 3 allows attempts 0, 3 and 6. Zero allows none, and testing it first
    // avoids a division by zero.
    return entry.PaidFrequency != 0 && int64_t(attempt) % entry.PaidFrequency == 0;
}

bool AdWrapper::TimerCheck(const AdEntry& entry) const {
    // A location without a recorded time passes, as do those in IgnoreTimeLocations. Otherwise the
    // entry's own wait must be over: with 30 seconds, 29 fail and 30 pass.
    const auto last = m_LocationTimer.find(entry.Location);
    return last == m_LocationTimer.end() || Contains(m_Configuration->IgnoreTimeLocations, entry.Location) ||
           AdUtils::GetSecondsSinceDisplayed(last->second) >= entry.SecondsBetweenInterstitials;
}

// --- Daily limit of rewarded advertisements

// A day ends 24 hours after its first rewarded advertisement.
static bool IsAnotherDay() {
    // Without a saved start the current time is used, so hardly any time has passed and the answer
    // is false. The start is rounded to a float, which can shift the end of the day by about a
    // minute.
    const float first =
        SaveManager::Instance().Load(AdWrapper::FIRST_SHOWN_DAILY_AD, AdUtils::GetValidatedUnixTimestamp());
    return AdUtils::GetValidatedSecondsSinceDisplayed(first) >= FULL_DAY;
}

void AdWrapper::UpdateMaxAdsTimeStamp(AdType type) {
    if (type != AdType::Reward) return;
    SaveManager& saved = SaveManager::Instance();
    // While nothing has been counted, each call moves the start of the day forward; once the count
    // is above 0, the start stays until 24 hours have passed.
    if (saved.Load(ADS_SHOWN_TODAY_COUNT, 0) != 0 && !IsAnotherDay()) return;
    saved.Save(FIRST_SHOWN_DAILY_AD, AdUtils::GetValidatedUnixTimestamp());
    saved.Save(ADS_SHOWN_TODAY_COUNT, 0);
}

bool AdWrapper::MaxAdsPerDayShown(const Entries& entries) const {
    // An ended day counts as 0 without touching the saved values; UpdateMaxAdsTimeStamp does the
    // actual reset.
    const int shown = IsAnotherDay() ? 0 : SaveManager::Instance().Load(ADS_SHOWN_TODAY_COUNT, 0);
    for (const AdEntry& entry : entries) {
        if (entry.MaxAdsPerDay == 0) return false;
        // With 3 shown, a limit of 3 is reached and a limit of 4 is not.
        if (entry.Type == "Reward" && entry.MaxAdsPerDay <= shown) return true;
    }
    return false;
}

// --- Loading

// False if an entry isn't loaded; no value if the service doesn't know.
std::optional<bool> AdWrapper::CheckAdLoadStatus(const Entries& entries) {
    std::optional<bool> isLoaded;
    for (const AdEntry& entry : entries) {
        switch (AdExtensions::AdType(entry)) {
        case AdType::Interstitial: isLoaded = IsInterstitialLoaded(entry); break;
        case AdType::Video: isLoaded = IsVideoAdLoaded(entry); break;
        case AdType::Reward: isLoaded = IsRewardAdLoaded(entry); break;
        case AdType::HubButton: isLoaded = IsHubButtonAdLoaded(entry); break;
        default: continue;
        }
        // Matches only a known false; an optional without a value goes on to the next entry. Types
        // without a case are skipped, so an empty list gives no value.
        if (isLoaded == false) return false;
    }
    return isLoaded;
}

void AdWrapper::PreloadAdvertisement(const std::string& location, const std::string&, int frequency,
                                     const Callback& done) {
    const Entries entries = IsOn() ? ByPriority(EnabledEntries(location)) : Entries();
    // One entry that passes the frequency check is enough, and then the whole list is loaded. An
    // empty list, as when the service is off, ends here too.
    if (std::ranges::none_of(
            entries, [&](const AdEntry& entry) { return FrequencyCheck(entry, frequency, location); }))
        return Finish(done, false);
    // Only a known true skips loading; if the service doesn't know, the entries are loaded again.
    if (CheckAdLoadStatus(entries) == true) return Finish(done, true);
    // Starts a new day if the last one is over, so that an old count is reset before loading.
    for (const AdEntry& entry : entries) UpdateMaxAdsTimeStamp(AdExtensions::AdType(entry));
    if (MaxAdsPerDayShown(entries)) return Finish(done, false);
    HandlePreloadAdvertisement(entries, done);
}

// Covers the enabled entries of all locations, without the frequency check and daily limit of
// PreloadAdvertisement.
void AdWrapper::PreloadService(const Callback& done) {
    Entries entries;
    if (IsOn())
        for (const AdEntry& entry : m_Configuration->Locations)
            if (entry.Enabled) AddAdUnit(entries, entry);
    if (entries.empty()) return Finish(done, false);
    entries = ByPriority(std::move(entries));
    if (CheckAdLoadStatus(entries) == true) return Finish(done, true);
    HandlePreloadAdvertisement(std::move(entries), done);
}

void AdWrapper::HandlePreloadAdvertisement(Entries entries, const Callback& done) {
    // No else is needed: without a handler, CreateHandler has already reported the failure to
    // `done`.
    if (AdHandler* handler = CreateHandler(done))
        handler->ManagePreloadAd(std::move(entries), done, {this, &AdWrapper::OnCacheSuccess});
}

void AdWrapper::RefreshCache() {
    Entries entries;
    for (const auto& [entry, status] : m_CacheMap) AddAdUnit(entries, entry);
    HandlePreloadAdvertisement(ByPriority(std::move(entries)), {});
    // Subscribes only now because the call above replaces the handler; the check covers the case
    // that none could be created.
    if (m_CurrentAdHandler)
        m_CurrentAdHandler->RefreshCacheCallback.Replace(this, &AdWrapper::OnCacheRefreshCompleted);
}

void AdWrapper::OnCacheRefreshCompleted(const AdEntry& entry, eCacheStatus status) {
    // Updates known entries only; a result for an entry that is not in the map is ignored.
    for (auto& [cachedEntry, cachedStatus] : m_CacheMap)
        if (cachedEntry == entry) cachedStatus = status;
}

// --- Showing

void AdWrapper::ShowInterstitial(const std::string& location, const std::string& prefix, float reward,
                                 int frequency, const Callback& done, bool ignoreTimers) {
    Entries entries;
    if (CanShowInterstitial(location, prefix, entries, frequency, ignoreTimers) != SUCCESS)
        return Finish(done, false);
    Show(std::move(entries), reward, done);
}

// Applies none of the rules of CanShowInterstitial: enabled entries go straight to Show.
void AdWrapper::ShowAd(const std::string& location, float reward, const Callback& done) {
    Show(EnabledEntries(location), reward, done);
}

void AdWrapper::Show(Entries entries, float reward, const Callback& done) {
    if (!m_Configuration) return Finish(done, false);
    entries = ByPriority(std::move(entries));
    m_RewardInfo.Amount = reward;
    AdvertisementHelper::MoveToNextService();
    // Here an unknown load state is enough to go on; only a known false, with PreloadRequired set,
    // refuses.
    if (!m_Configuration->PreloadRequired || CheckAdLoadStatus(entries) != false)
        return HandleAd(std::move(entries), done);
    // Logs one failed display request for each entry, so every location concerned appears in
    // telemetry.
    for (const AdEntry& entry : entries) {
        TelemetryEvent event =
            AdvertisementTelemetry::GetTelemetryEvent({"ADDISPLAYREQUEST", entry, m_ModuleKey, true});
        event.AddParameter("error_code", "NO_AD_CACHED");
        PlumoTelemetry::LogEvent(event);
    }
    Finish(done, false);
}

void AdWrapper::HandleAd(Entries entries, const Callback& done) {
    for (const AdEntry& entry : entries)
        if (!Contains(m_Configuration->IgnoreTimeLocations, entry.Location))
            m_LocationTimer[entry.Location] = AdUtils::GetUnixTimestamp();
    // Loading takes time: the advertisement isn't shown if another view has been opened meanwhile.
    const std::string view = AdvertisementHelper::NameOfCurrentView();
    // Captures by value because it can run after HandleAd has returned. It needs its own copy of
    // the entries, since the list is moved into the preload below.
    const Callback show(this, [this, entries, done, view](bool isLoaded) {
        if (!isLoaded || AdvertisementHelper::NameOfCurrentView() != view) return Finish(done, false);
        // Loading and showing use separate handlers: this one takes the place of the one that did
        // the loading.
        if (AdHandler* handler = CreateHandler(done))
            handler->ManageAd(entries, done, m_Configuration->TestModeEnabled);
    });
    // With PreloadRequired, Show has already refused entries known to be missing, so the loading
    // step is left out.
    if (m_Configuration->PreloadRequired) return show(true);
    // `show` takes the place of `done`, so a failed load, or a handler that cannot be created,
    // reaches the caller as false through it.
    if (AdHandler* handler = CreateHandler(show)) handler->ManagePreloadAd(std::move(entries), show, {});
}

// --- Handlers

engine::SceneObject& AdWrapper::CreateHandlerObject() const {
    // A module key "abc" gives the name "ABCAdHandler".
    engine::SceneObject& object =
        engine::SceneObject::Create(ToUpper(m_ModuleKey) + AdHandler::HANDLER_PREFIX);
    object.Persist();
    return object;
}

MasterKey AdWrapper::LoadMasterKey(const std::string& salt) const {
    // The path uses the key in lower case, unlike the object name above: "Abc" gives
    // "MasterKeys/abc".
    MasterKey key("MasterKeys/" + ToLower(m_ModuleKey));
    key.Load(salt);
    return key;
}

AdHandler* AdWrapper::CreateHandler(const Callback& done) {
    // The old handler goes before the new one is made, so a wrapper has one attempt at a time. A
    // new request therefore ends the running one.
    CleanHandlerInstance();
    CreateInstance();
    // The local copy keeps the result null after a failure, even if the callback has meanwhile
    // created a handler for another attempt.
    AdHandler* handler = m_CurrentAdHandler.Get();
    if (!handler) Finish(done, false); // this may start another attempt and change m_CurrentAdHandler
    return handler;
}

void AdWrapper::TriggerTimedCleanUp() {
    // Without a current handler there is nothing to end, and the call has no effect.
    if (m_CurrentAdHandler) m_CurrentAdHandler->StartTimedCleanUp();
}

} // namespace Plumo::Advertisements
