/*
 * Decides when the hub button is on screen, builds it and opens the hub after a tap. A request
 * stores a location and the name of the view on top. Finished downloads and a regained connection
 * lead back to LoadHub, which preloads the hub's advertisement, and a successful preload brings
 * the button up. A tap goes through the same preload with m_IsOpeningHub set, so that success also
 * opens the hub. The cached location and template path outlive the button object, which lets it be
 * rebuilt later. Requests have no visible effect until Initialize has completed while online.
 */
#include "other_games/button/hub_button_manager.h"

#include "ads/ad_wrapper.h"
#include "core/start/core_services.h"
#include "core/texts/dorizuv.h"
#include "core/time/pause_manager.h"
#include "engine/graphics/collider.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "localization/localization_service.h"
#include "media/audio_manager.h"
#include "other_games/downloads/content_provider.h"
#include "other_games/hub/hub_ad_service.h"
#include "other_games/hub/hub_wrapper.h"
#include "other_games/hub/user_activity.h"
#include "platform/hardware_manager.h"
#include "platform/internet_reachability.h"
#include "presentation/widgets/ui_button.h"
#include "services/saving/user_preferences.h"
#include "services/telemetry/plumo_telemetry.h"
#include "shell/gates/age_gate_builder.h"

#include <algorithm>

namespace Plumo::PlumoNetwork::Hub::Button {

using engine::Random;
using engine::SceneObject;
using engine::Template;
using PlumoStudios::Configurations::DynamicConfiguration;
using PlumoStudios::Telemetry::PlumoTelemetry;
using namespace Advertisements;
using ContentProvider = PlumoNetworkContentProvider;
using HubService = PlumoNetworkHubAdService;
using Manager = PlumoNetworkHubButtonManager;

REGISTER_TYPE(PlumoNetworkHubButtonManager)
REGISTER_TYPE(PlumoNetworkHubButtonSettings)
REGISTER_TYPE(PlumoNetworkHubButtonInitializer)

static constexpr const char* TAG = "PlumoNetworkHubButton";
static constexpr const char* PREFABS = "Prefabs/PlumoNetworkHubButton/";
// Used both to open the gate and to recognise it in OnAgeGateClosed, so the two must stay the same
// key.
static constexpr const char* GATE = "MORE_APPS_BUTTON_VERIFICATION";

// The button that is visible or was visible last.
struct ShownButton {
    // Keeps this value until the first animation is picked. Telemetry reads it even after the
    // button is destroyed.
    std::string Animation = "Unknown";
};
static engine::RuntimeScoped<ShownButton> s_ShownButton;

static bool IsOnline() { return PlumoInternetReachability::Instance().IsInternetReachable(); }

// --- Start

const std::string& Manager::CurrentButtonAnimationName() { return s_ShownButton.Animation; }

Manager& Manager::Instance() {
    if (!m_Instance) {
        SceneObject& object = SceneObject::Create(MODULE_NAME);
        m_Instance = &object.AddComponent<Manager>();
        object.Persist();
    }
    return *m_Instance;
}

// May be called again. The configuration is created once and loaded on each call, but the part
// after the online check runs once. A first call made offline leaves m_Initialized false, so
// another call is needed to finish the setup.
void Manager::Initialize(bool useUnscaledTime) {
    if (!m_Configuration) {
        m_Configuration = DynamicConfiguration::Create<PlumoNetworkHubButtonConfiguration>();
        m_Configuration->ServerResponseReceived.Add(this, &Manager::InitiateDownload);
        m_Configuration->LocationsRemoved.Add(this, &Manager::OnLocationsRemoved);
    }
    m_Configuration->Load();
    if (m_Initialized || !IsOnline()) return;
    AdvertisementStatusHandler::RegisterAdvertisementCallbacks({this, &Manager::OnAdstatusReceived});
    ContentProvider::RequiresCachedAssetCleanup();
    // OnDownloadsComplete also serves as the handler for the hub's own start. It unsubscribes
    // itself when it runs, whichever of the two triggers it.
    HubService::OnIntialized.Replace(this, &Manager::OnDownloadsComplete);
    HubService::HubButtonAdFinished.Replace(this, &Manager::PlumoNetworkHubButtonFinishedCallback);
    PlumoInternetReachability::Instance().RegisterCallback(this, &Manager::InternetStatusChange);
    m_UseUnscaledTime = useUnscaledTime;
    m_TappedTimeoutTimer.m_OnDone.Add(this, &Manager::OnTappedTimeoutTimerDone);
    m_Initialized = true;
}

// Does nothing when there is no manager yet, instead of creating one as Instance would.
void Manager::ReloadConfiguration() {
    if (m_Instance && m_Instance->m_Configuration) m_Instance->m_Configuration->Load();
}

void Manager::OnDestroy() {
    SubjectObserver::OnDestroy();
    AdvertisementStatusHandler::UnRegisterAdvertisementCallbacks({this, &Manager::OnAdstatusReceived});
    // Makes callbacks that still arrive stop early in LoadHub, InternetStatusChange and
    // ShowPlumoNetworkHubButton.
    m_Initialized = false;
}

void Manager::InitiateDownload(DynamicConfiguration&) {
    const std::vector<std::string> uris = m_Configuration->TextureUris();
    // With nothing to download the request goes on at once. ShouldShow still demands at least one
    // texture, so no button appears if none is held already.
    if (uris.empty()) return OnDownloadsComplete();
    ContentProvider::Download(uris, {this, &Manager::OnDownloadsComplete}, true);
}

void Manager::OnDownloadsComplete() {
    LoadHub();
    HubService::OnIntialized.Remove(this, &Manager::OnDownloadsComplete);
}

void PlumoNetworkHubButtonSettings::Describe(engine::Type<PlumoNetworkHubButtonSettings>& type) {
    type.Inherits<ModuleSettings>();
    type.Field("m_OverlayPrefabPath", &PlumoNetworkHubButtonSettings::m_OverlayPrefabPath);
    type.Field("m_UseUnscaledTime", &PlumoNetworkHubButtonSettings::m_UseUnscaledTime);
}

// Reports success without waiting for the configuration or the textures, and also when offline, so
// the start of the app isn't held up. Without settings the button uses scaled time and no custom
// overlay.
void PlumoNetworkHubButtonInitializer::InitializeModule() {
    Manager& manager = Manager::Instance();
    manager.Initialize(m_Settings && m_Settings->m_UseUnscaledTime);
    if (m_Settings && !m_Settings->m_OverlayPrefabPath.empty())
        manager.SetCustomOverlayPath(m_Settings->m_OverlayPrefabPath);
    OnSuccess();
}

// --- Requests

const LocationEntry* Manager::FindLocation(const std::string& location) const {
    const auto found = m_Configuration->Locations.find(location);
    return found == m_Configuration->Locations.end() ? nullptr : &found->second;
}

bool Manager::ShouldShow(const LocationEntry& entry) {
    return entry.EnabledForPaidUser && ContentProvider::TextureCount() > 0;
}

// Records the request first, because it often can't be met yet. LoadHub then tries at once, and
// later events retry with the stored location. Observing the view lets OnNotify remove the button
// when that view closes.
void Manager::ShowHubButton(const std::string& location, SceneObject* parentObject) {
    m_LocationCache = location;
    m_CanShowHubButton = true;
    if (View* view = FlowManager::ViewOnTop()) {
        m_ViewLocation = view->Name();
        view->RegisterObserver(this);
    }
    LoadHub(parentObject);
}

// For the last request, whose view may be covered by another one now. The button appears when the hub is loaded.
void Manager::LoadHub(SceneObject* parentObject) {
    m_ParentObject = parentObject;
    // The flags are tested before FindLocation, which dereferences m_Configuration and would fail
    // before Initialize has created it.
    const LocationEntry* entry =
        m_Initialized && m_CanShowHubButton ? FindLocation(m_LocationCache) : nullptr;
    if (!entry || !ShouldShow(*entry)) return;
    CheckForHubButtonAdLocation(*entry);
    PreloadAdvertisement();
}

// A closing view ends the request and clears the caches. An opened view matters only if the last
// attempt found another view on top; ShowFromCache then compares the names again.
void Manager::OnNotify(ISubject* subject, const engine::Value& args) {
    SubjectObserver::OnNotify(subject, args);
    const auto* view = dynamic_cast<const View*>(subject);
    if (view && view->State() == View::eStateId::CLOSING) RemovePlumoNetworkHubButton(true);
    if (view && view->State() == View::eStateId::OPENED && m_IsViewCovered) ShowFromCache();
}

void Manager::InternetStatusChange(bool isReachable) {
    if (!m_Initialized) return;
    // Losing the connection removes the button but keeps the location and template path, so
    // LoadHub can bring the same button back once the device is online.
    if (isReachable)
        LoadHub();
    else
        RemovePlumoNetworkHubButton(false);
}

void Manager::RemovePlumoNetworkHubButton(bool clearCache) {
    if (clearCache) {
        m_LocationCache.clear();
        m_PrefabPathCache.clear();
        // Clearing m_IsOpeningHub cancels a tap that is still waiting for its preload, so the hub
        // doesn't open after the view has gone.
        m_CanShowHubButton = m_IsOpeningHub = false;
        m_LocationEntry = {};
    }
    // Hide comes before the destruction, while the button still exists to handle it.
    if (m_PlumoNetworkHubButton) m_PlumoNetworkHubButton->Hide();
    DestroyPlumoNetworkHubButton();
}

// --- The hub's advertisement

void Manager::CheckForHubButtonAdLocation(const LocationEntry& entry) {
    m_HubButtonAdEntry = {};
    m_HubButtonAdEntry.Location = HubService::HubButtonLocation(m_LocationCache);
    m_HubButtonAdEntry.EntryPoint = m_HubButtonAdEntry.Type = engine::NameOf(AdConfig::AdType::HubButton);
    m_HubButtonAdEntry.Enabled = true;
    m_HubButtonAdEntry.ShowExitGate = m_Configuration->ShowExitGate;
    m_HubButtonAdEntry.PaidFrequency = entry.EnabledForPaidUser ? 1 : 0;
    RegisterAdLocation();
}

// Gives up quietly when the hub's service or its configuration isn't available. The location is
// then not added.
void Manager::RegisterAdLocation() {
    AdService* hub = AdvertisementHelper::GetAdServiceFromName(PlumoNetworkHubWrapper::MODULE_KEY);
    AdWrapperConfiguration* configuration = hub ? hub->Advertisement().Configuration() : nullptr;
    if (!configuration) return;
    configuration->Updated.Replace(this, &Manager::ConfigurationOnUpdated);
    configuration->AddLocation(m_HubButtonAdEntry);
}

void Manager::PreloadAdvertisement() {
    // Subscribes before asking for the preload, so a result delivered during the call isn't
    // missed. OnPreloadComplete unsubscribes on success, which is why this is repeated for each
    // preload.
    AdvertisementHelper::OnPreloadResult.Replace(this, &Manager::OnPreloadComplete);
    AdvertisementHelper::PreloadAdvertisement(HubService::HubButtonLocation(m_LocationCache), true);
}

// Handles preloads for a request and for a tap alike. After a request m_IsOpeningHub is false and
// only the button is shown; after a tap it is true and the hub opens as well.
void Manager::OnPreloadComplete(bool success, const std::string& location) {
    if (!success) {
        // A failure for some other location must not cancel a tap here. The subscription stays in
        // place and waits for the right result.
        if (location != HubService::HubButtonLocation(m_LocationCache)) return;
        m_IsOpeningHub = false; // else the next loaded hub would open without a tap
        // The settings, where parents disable advertisements, don't close the view with the button.
        if (AdvertisementHelper::HasUserDisabledAds()) RemovePlumoNetworkHubButton(false);
        return;
    }
    AdvertisementHelper::OnPreloadResult.Remove(this, &Manager::OnPreloadComplete);
    if (!IsPlumoNetworkHubButtonVisible()) ShowFromCache();
    // Reads and clears the flag in one step, so one tap opens the hub once even if further
    // preloads succeed.
    if (!std::exchange(m_IsOpeningHub, false)) return;
    OnPlumoNetworkHubButtonOpening();
    UserActivity::AddToHubTelemery(UserActivity::ButtonAnimation, CurrentButtonAnimationName());
    AdvertisementHelper::ShowAdvertisement(HubService::HubButtonLocation(m_LocationCache), 0, "", true);
}

// Prepares the next advertisement once one has been dismissed. Reward advertisements are left out.
void Manager::OnAdstatusReceived(AdStatusListener& listener) {
    if (AdvertisementHelper::CurrentAdType() != AdConfig::AdType::Reward &&
        listener.Status() == eAdvertisementServiceStatus::AD_DISMISSED)
        PreloadAdvertisement();
}

// --- The button itself

void Manager::ShowFromCache() {
    const View* view = FlowManager::ViewOnTop();
    if (m_LocationCache.empty() || m_ViewLocation.empty() || !view) return;
    // Remembers that the requested view is hidden behind another, which tells OnNotify to try
    // again when a view has opened.
    m_IsViewCovered = view->Name() != m_ViewLocation;
    if (!m_IsViewCovered) ShowPlumoNetworkHubButton(m_LocationCache, m_PrefabPathCache, m_ParentObject.Get());
}

// An empty path means a new animation is chosen; a cached path keeps the animation and template of
// the current request. The path is cached before the texture and connection checks, so a retry
// after a failed check doesn't advance to another animation.
void Manager::ShowPlumoNetworkHubButton(const std::string& location, std::string path, SceneObject* parent) {
    if (!m_Initialized) return;
    if (const LocationEntry* entry = FindLocation(location)) m_LocationEntry = *entry;
    if (path.empty()) {
        s_ShownButton.Animation = GetAnimationType();
        // For location "Home" and animation "Shine" this gives
        // "Prefabs/PlumoNetworkHubButton/HomeShine". If that can't be used,
        // CreatePlumoNetworkHubButton tries "Prefabs/PlumoNetworkHubButton/Shine".
        if (!s_ShownButton.Animation.empty()) path = PREFABS + location + s_ShownButton.Animation;
    }
    if (path.empty()) return Dorizuv::LogError(TAG, "Button Animation is not set");
    // An existing button is reused while the path is unchanged. A different path needs another
    // template, so the old object goes first.
    if (path != m_ButtonPrefabPath) {
        DestroyPlumoNetworkHubButton();
        m_ButtonPrefabPath = path;
    }
    // A disabled widget is put away without animation, and the cached parent and path are left as
    // they were.
    if (m_PlumoNetworkHubButton && !m_PlumoNetworkHubButton->Widget()->IsEnabled()) {
        m_PlumoNetworkHubButton->SetCurrentStatus(eStatus::IN_ACTIVE);
        return m_PlumoNetworkHubButton->HideImmediately();
    }
    m_ParentObject = parent;
    m_PrefabPathCache = path;
    if (!ShouldShow(m_LocationEntry) || !IsOnline()) return;
    if (!m_PlumoNetworkHubButton && !CreatePlumoNetworkHubButton())
        return engine::Log::Error("The hub button's template could not be loaded: " + m_ButtonPrefabPath);
    // Creation may have fallen back to the general template. Without this the next call would pass
    // the location's path, see a difference and rebuild the button.
    m_PrefabPathCache = m_ButtonPrefabPath; // the next button has the same template
    m_PlumoNetworkHubButton->ShowButton();
}

// Tries the location's own template, then the general one.
bool Manager::CreatePlumoNetworkHubButton() {
    if (TryCreatePlumoNetworkHubButton()) return true;
    m_ButtonPrefabPath = PREFABS + s_ShownButton.Animation;
    return TryCreatePlumoNetworkHubButton();
}

bool Manager::TryCreatePlumoNetworkHubButton() {
    const auto original = Template::LoadResource(m_ButtonPrefabPath);
    if (!original) return false;
    SceneObject& object = engine::Instantiate(*original, m_ParentObject.Get());
    // Without a parent the button goes under the manager's own object.
    if (!m_ParentObject) object.SetParent(&Owner());
    m_PlumoNetworkHubButtonObject = &object;
    m_PlumoNetworkHubButton = object.FindInChildren<PlumoNetworkHubButton>(true);
    if (!m_PlumoNetworkHubButton) return false;
    // Set before InitializeButton, so that a status change during initialization is reported too.
    m_PlumoNetworkHubButton->StatusChanged = OnPlumoNetworkHubButtonStatusChanged;
    m_PlumoNetworkHubButton->InitializeButton(m_LocationEntry, m_LocationCache);
    return true;
}

// Clears both references, since a null button is what makes the next show create a new one. The
// early return also spares a needless release of resources.
void Manager::DestroyPlumoNetworkHubButton() {
    if (!m_PlumoNetworkHubButtonObject) return; // nothing to release
    engine::Destroy(m_PlumoNetworkHubButtonObject.Get());
    m_PlumoNetworkHubButtonObject = nullptr;
    m_PlumoNetworkHubButton = nullptr;
    engine::Resources::ReleaseUnused();
}

// Measured in world units from the collider's bounds. Gives 0 while there is no button or it has
// no collider.
float Manager::PlumoNetworkHubButtonWidth() const {
    const engine::Collider* collider =
        m_PlumoNetworkHubButton ? m_PlumoNetworkHubButton->ButtonCollider() : nullptr;
    return collider ? collider->WorldBounds().Size().x : 0;
}

// --- Animations

std::string Manager::GetAnimationType() {
    // Takes the location's types in turn: with two types the index goes 0, 1, then 2 wraps to 0.
    // The wrap is checked before use because another location may have a shorter list. An unknown
    // type name gives an empty result but still advances the index, so the next call tries the
    // following type.
    const std::vector<std::string>& types = m_LocationEntry.ButtonTypes;
    if (m_AnimationIndex >= int(types.size())) m_AnimationIndex = 0;
    if (types.empty()) return "";
    const auto type = engine::ParseEnum<eAnimationType>(types[size_t(m_AnimationIndex++)]);
    if (!type) return "";
    return *type == eAnimationType::Simple ? GetRandomSimpleAnimation() : GetComplexAnimation();
}

// Picks each animation once before any is repeated.
std::string Manager::GetRandomSimpleAnimation() {
    std::vector<ButtonType>& all = m_Configuration->SimpleAnimations;
    if (all.empty()) return "";
    // Starts a new round once all are used. This also guarantees that the loop below ends, as at
    // least one entry is then free. The last animation of one round can be the first of the next.
    if (std::ranges::all_of(all, &ButtonType::IsUsed))
        for (ButtonType& type : all) type.IsUsed = false;
    ButtonType* picked = nullptr;
    do picked = &Random::Pick(all);
    while (picked->IsUsed);
    picked->IsUsed = true;
    return picked->Name;
}

std::string Manager::GetComplexAnimation() {
    const std::vector<ButtonType>& all = m_Configuration->ComplexAnimations;
    if (all.empty()) return "";
    // Steps through the list in order. With three entries, index 2 is followed by (2 + 1) % 3 = 0.
    // The empty list is ruled out above, as the remainder by zero is undefined.
    m_ComplexAnimationIndex = (m_ComplexAnimationIndex + 1) % int(all.size());
    return all[size_t(m_ComplexAnimationIndex)].Name;
}

std::shared_ptr<engine::Texture> Manager::GetTexture(const std::string& key) const {
    // Keys of masks and outlines are already complete URIs. Other keys are icon names, which must
    // be expanded before the lookup.
    const bool isFile = key.find("mask") != key.npos || key.find("outline") != key.npos;
    return ContentProvider::GetTextureForUri(
        isFile ? key : PlumoNetworkHubButtonConfiguration::ExpandIconName(key));
}
std::shared_ptr<engine::Texture> Manager::GetMaskTexture() const {
    return ContentProvider::GetTextureForUri(m_Configuration->Mask);
}
std::shared_ptr<engine::Texture> Manager::GetOutlineTexture() const {
    return ContentProvider::GetTextureForUri(m_Configuration->Outline);
}

// --- Opening the hub

void Manager::OpenPlumoNetworkHub() {
    // Logged and announced before the connection check, so taps made offline are counted as well.
    LogTelemetryEventWithLocation(TELEMETRY_HUB_BUTTON_TAPPED);
    OnPlumoNetworkHubButtonTapped();
    if (!IsOnline()) return;
    if (!m_Configuration->UseButtonAgeGate) return OpenHub();
    PlumoStudios::AgeGates::AgeGateBuilder gate;
    gate.FlowAction = std::string("GO_TO_") + GATE;
    // Captures no pointer to the manager, which may be destroyed while the gate is open. The
    // instance is looked up again when the gate closes.
    gate.OnClosed([](PlumoStudios::AgeGates::eResult result) {
        if (!IsInstanceNull()) Instance().OnAgeGateClosed(result);
    });
    gate.ShowAgeGate();
}

void Manager::OnAgeGateClosed(PlumoStudios::AgeGates::eResult result) {
    // Reacts only if the gate opened for this button was the last active view. A gate not passed
    // ends the tap like a finished advertisement.
    if (FlowManager::Instance().LastActiveViewKey() != GATE) return;
    if (result == PlumoStudios::AgeGates::eResult::SUCCESS)
        OpenHub();
    else
        PlumoNetworkHubButtonFinishedCallback();
}

void Manager::OpenHub() {
    // Empty when there is no button or it reports no image; the icon's telemetry is then skipped
    // but the hub still opens.
    const std::string app = m_PlumoNetworkHubButton ? m_PlumoNetworkHubButton->GetCurrentImage() : "";
    if (!app.empty()) {
        UserActivity::AddToHubTelemery(UserActivity::IconButtonTapped, app);
        LogTelemetryEventWithLocation(Format(TELEMETRY_HUB_BUTTON_IMAGE_TAPPED, app));
    }
    PlumoNetworkHubWrapper::HubTrigger = eHubTrigger::HUB_BUTTON_TAPPED;
    // Must be set before the preload, whose result may arrive during the call and would otherwise
    // not open the hub.
    m_IsOpeningHub = true;
    PreloadAdvertisement();
}

void Manager::PlumoNetworkHubButtonFinishedCallback() {
    OnPlumoNetworkHubButtonFinished();
    // An entry equal to the default means the request was cleared, for example because its view
    // closed, so there is no button to time.
    if (m_LocationEntry != LocationEntry()) m_TappedTimeoutTimer.Start(0);
}

// Calls must alternate. A second pause in a row would find the game paused by the first, record
// that as the earlier state, and the later resume would leave the game paused.
void Manager::Pause(bool pause) {
    PauseManager& game = PauseManager::Instance();
    AudioManager& audio = AudioManager::Instance();
    using Preferences = PlumoStudios::Settings::Configurations::UserPreferences;
    if (pause) {
        // A game that was already paused, say by a menu, stays paused when the hub closes.
        m_AppWasPaused = game.IsPaused();
        if (!m_AppWasPaused) game.Pause();
    } else if (!m_AppWasPaused) {
        game.Resume();
    }
    // While paused all sound is off. On resume each channel follows the user's own preference
    // instead of being switched on regardless.
    audio.MuteMusic(pause || !Preferences::MusicEnabled());
    audio.MuteSFX(pause || !Preferences::SoundEffectsEnabled());
    audio.EnableVO(!pause && Preferences::VoiceoversEnabled());
    pause ? OnPaused() : OnResumed();
}

// --- The device and its language

static const Localization::Services::LocalePtr* CurrentLocale() {
    // Null when the service is missing or has no locale yet. The result points into the service,
    // so use it at once and don't store it.
    const auto* localization = CoreServices::Get<ILocalizationService>();
    return localization && localization->GetLocale() ? &localization->GetLocale() : nullptr;
}

std::string Manager::GetActiveLanguageTag() { return CurrentLocale() ? (*CurrentLocale())->ID() : ""; }

// Lists the fallbacks of the current locale first and the default locale last. Null locales are
// skipped, but the default appears twice if it is also a fallback.
std::vector<std::string> Manager::GetFallbackLocaleIdentifiers() {
    std::vector<std::string> identifiers;
    const auto* localization = CoreServices::Get<ILocalizationService>();
    const auto add = [&](const Localization::Services::LocalePtr& locale) {
        if (locale) identifiers.push_back(locale->ID());
    };
    // A current locale implies that the service exists, so localization isn't null here.
    if (CurrentLocale()) std::ranges::for_each(localization->GetFallbacks(*CurrentLocale()), add);
    if (localization) add(localization->DefaultLocale());
    return identifiers;
}

bool Manager::IsRunning2xResolution() { return HardwareManager::Instance().IsRunning2xResolution(); }

// --- Telemetry

void Manager::LogTelemetryEventWithLocation(const std::string& eventName) const {
    if (m_LocationCache.empty())
        PlumoTelemetry::LogEvent(eventName);
    else
        PlumoTelemetry::LogEvent(eventName, {{"location", m_LocationCache}});
}

// Derives the entry point from the last active view. The promotion pages are tested first, so a
// key that also contains "SETTINGS" counts as "LandingPage". An empty key, as when the flow
// manager is gone, gives "GameLoop".
static std::string EntryPoint() {
    const std::string last = FlowManager::IsInstanceNull() ? "" : FlowManager::Instance().LastActiveViewKey();
    for (const char* page : {"CROSS_PROMO_DRAWER", "LANDING_PAGE"})
        if (last.find(page) != last.npos) return "LandingPage";
    return last.find("SETTINGS") != last.npos ? "Settings" : "GameLoop";
}

void Manager::LogShowButtonTelemetry() {
    std::string names;
    // Keeps the part before the first underscore: "puzzle_icon_1" becomes "puzzle". A name without
    // an underscore is kept whole, because find then returns npos.
    for (const std::string& app : m_Configuration->Apps) Join(names, app.substr(0, app.find('_')));
    PlumoTelemetry::LogEvent(PLUMO_NETWORK_BUTTON_SHOWED,
                             {{"location", m_LocationCache},
                              {"nb_icon_displayed", std::to_string(m_Configuration->Apps.size())},
                              {"list_icon_displayed", names},
                              {"entry_point", EntryPoint()},
                              {"button_animation", CurrentButtonAnimationName()}});
}

} // namespace Plumo::PlumoNetwork::Hub::Button
