/*
 * Holds the hub's screen and the service that owns it. For each Cache call the service replaces
 * the screen, which creates one view for each section of the layout and compares the number of
 * finished views with the number of views. Show then takes over the back key, the audio focus
 * handling and, if a view asks for it, the game's cameras. OnClosePressed gives these back and
 * raises OnAdDismissed, on which the service destroys the screen, so the next ad needs Cache again
 * before Show.
 */
#include "other_games/hub/hub_screen.h"

#include "core/texts/dorizuv.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/gui_canvas.h"
#include "engine/graphics/camera.h"
#include "engine/host/device.h"
#include "engine/objects/template.h"
#include "flow/flow_manager.h"
#include "media/audio_manager.h"
#include "other_games/hub/hub_ad_service.h"
#include "other_games/hub/hub_header.h"
#include "other_games/hub/hub_sections.h"
#include "other_games/hub/user_activity.h"
#include "platform/internet_reachability.h"
#include "presentation/screen/camera_manager.h"
#include "presentation/touch/touch_manager.h"
#include "user/hardware_settings.h"
#include "user/network_service.h"
#include "user/store_pages.h"

#include <algorithm>

namespace Plumo::PlumoNetwork {

using engine::Camera;
using engine::Template;
using TemplatePtr = std::shared_ptr<Template>;
using Hardware = PlumoNetworkHardwareSettings;

REGISTER_TYPE(PlumoNetworkHubMorePlumo)

static std::string AspectName() { return std::string(engine::NameOf(Hardware::PlayerAspect())); }
// The folder of templates to use when the device's own aspect has none.
static const char* FallbackAspect() { return Hardware::IsPortrait() ? "_3x4" : "_4x3"; }

void PlumoNetworkHubMorePlumo::Describe(engine::Type<PlumoNetworkHubMorePlumo>& type) {
    type.Inherits<Component>();
    type.Field("m_LayoutContainer", &PlumoNetworkHubMorePlumo::m_LayoutContainer);
    type.Field("m_EventSystem", &PlumoNetworkHubMorePlumo::m_EventSystem);
    type.Field("m_CanvasGroup", &PlumoNetworkHubMorePlumo::m_CanvasGroup);
    type.Field("m_CloseButton", &PlumoNetworkHubMorePlumo::m_CloseButton);
    type.Field("m_CloseButtonImageAlpha", &PlumoNetworkHubMorePlumo::m_CloseButtonImageAlpha);
    type.Field("m_Camera", &PlumoNetworkHubMorePlumo::m_Camera);
    type.Field("m_UIMorePlumoHeader", &PlumoNetworkHubMorePlumo::m_UIMorePlumoHeader);
    type.Field("m_BlurbHeader", &PlumoNetworkHubMorePlumo::m_BlurbHeader);
    type.Field("m_UILocalizedAdText", &PlumoNetworkHubMorePlumo::m_UILocalizedAdText);
    type.Method("OnClosePressed", &PlumoNetworkHubMorePlumo::OnClosePressed);
}

void PlumoNetworkHubMorePlumo::OnCreate() {
    Owner().Persist();
    // The hub stays inactive while it loads. Other methods take an active owner to mean that Show
    // has run.
    Owner().SetActive(false);
    PlumoInternetReachability::Instance().RegisterCallback(this,
                                                           &PlumoNetworkHubMorePlumo::InternetStatusChange);
    CameraManager::Instance().RegisterCamera(HUB_CAMERA, *m_Camera, false);
    // FitCamera overwrites the camera's size, so the template's size has to be kept before the
    // first call. Later calls scale from this value and not from their own result.
    m_CameraSize = m_Camera->Size();
    m_CameraRatio = Hardware::IsPortrait() ? 3 / 4.0f : 4 / 3.0f;
    engine::Screen::OnResized().Add(this, &PlumoNetworkHubMorePlumo::FitCamera);
    FitCamera();
}

void PlumoNetworkHubMorePlumo::Release() {
    // A null camera marks a released screen, so a second call does nothing and FitCamera returns
    // early.
    if (!m_Camera) return;
    // Has to run while the camera is still set, because ShowGame also resets its clear mode.
    ShowGame();
    if (!PlumoInternetReachability::IsInstanceNull())
        PlumoInternetReachability::Instance().UnRegisterCallback(
            this, &PlumoNetworkHubMorePlumo::InternetStatusChange);
    if (!CameraManager::IsInstanceNull()) CameraManager::Instance().UnregisterCamera(HUB_CAMERA);
    m_Camera = nullptr;
}

// Keeps the whole template visible, also when the device is rotated. The hub uses the full screen, even if the game has black
// bars.
void PlumoNetworkHubMorePlumo::FitCamera() {
    if (!m_Camera) return;
    m_Camera->SetViewport({0, 0, 1, 1});
    m_Camera->SetAspect(0);
    const float ratio = float(engine::Screen::Width()) / float(engine::Screen::Height());
    // Enlarges the view only if the screen is narrower than the template. A portrait template has
    // 0.75; on 1080 x 2160 the ratio is 0.5, so the size grows by 1.5. On a wider screen the
    // factor stays 1.
    m_Camera->SetSize(m_CameraSize * std::max(1.0f, m_CameraRatio / ratio));
}

void PlumoNetworkHubMorePlumo::OnFrame() {
    m_CloseButtonTimer.Update();
    m_SkipTimeTracker.Update();
}

void PlumoNetworkHubMorePlumo::SetTouchesEnabled(bool areEnabled) {
    if (m_CanvasGroup) m_CanvasGroup->SetAcceptsTouches(areEnabled);
    if (m_EventSystem) m_EventSystem->SetEnabled(areEnabled);
}

// --- Loading

void PlumoNetworkHubMorePlumo::Cache(CachedAdPtr cachedAd) {
    m_CachedAd = std::move(cachedAd);
    CleanUpViews();
    if (!m_CachedAd->Layout) return;
    // AddView gets this by reference: once a section has used the fallback aspect, the following
    // sections load from that folder directly.
    std::string folder = AspectName();
    for (const std::string& section : m_CachedAd->Layout->Sections) AddView(section, folder);
}

void PlumoNetworkHubMorePlumo::AddView(const std::string& section, std::string& folder) {
    const auto load = [&] {
        return Template::LoadResource(Format("Prefabs/Layouts/{0}/{1}/{2}",
                                             Hardware::IsPortrait() ? "Portrait" : "Landscape", folder,
                                             section));
    };
    TemplatePtr source = load();
    if (!source) {
        folder = FallbackAspect();
        source = load();
    }
    auto* view = source ? engine::Instantiate<MorePlumoView>(*source, m_LayoutContainer.Get()) : nullptr;
    if (!view) {
        Dorizuv::LogError("There is no template for the hub's section " + section);
        return OnAdCacheFailed();
    }
    view->Owner().SetLayer(Owner().Layer(), true);
    view->ButtonTapped.Add(this, &PlumoNetworkHubMorePlumo::DownloadTapped);
    // Has to be in the list before CachedAd runs, because CacheSucceeded compares its count with
    // the list's size. With one section, a view that answers at once gives 1 of 1.
    m_CacheViews.push_back(view);
    view->OnCachedAdSuccess.Add(this, &PlumoNetworkHubMorePlumo::CacheSucceeded);
    view->OnCachedAdFailed.Add(this, &PlumoNetworkHubMorePlumo::CacheFailed);
    view->ClearCache.Add(this, &PlumoNetworkHubMorePlumo::ClearCache);
    view->CachedAd(m_CachedAd); // may call back at once
}

void PlumoNetworkHubMorePlumo::CacheSucceeded() {
    if (++m_CacheCompleted != m_CacheViews.size()) return;
    // Starts the count again for the next round of loading.
    m_CacheCompleted = 0;
    OnAdCacheSucceeded();
}

bool PlumoNetworkHubMorePlumo::IsCached(const CachedAd& cachedAd) const {
    const auto isReady = [&](const engine::Ref<MorePlumoView>& view) {
        const CachedAd* held = view ? view->CachedAdvertisement().get() : nullptr;
        return held && held->Layout && held->Layout->Name == cachedAd.Layout->Name && view->IsReady();
    };
    // all_of is true for an empty list, so the list is checked separately. Testing the layout
    // first also lets isReady read its name. A view matches by the layout's name, not by the ad
    // itself.
    return cachedAd.Layout && !m_CacheViews.empty() && std::ranges::all_of(m_CacheViews, isReady);
}

void PlumoNetworkHubMorePlumo::ClearCache() {
    CleanUpViews();
    Owner().SetActive(false);
    m_CacheCompleted = 0;
    // Has to stay last: the service's handler destroys this screen, so no member may be used
    // afterwards.
    OnAdDismissed();
}

void PlumoNetworkHubMorePlumo::CleanUpViews() {
    for (engine::SceneObject* child : m_LayoutContainer->Children()) engine::Destroy(child);
    m_CacheViews.clear();
}

// --- Showing

void PlumoNetworkHubMorePlumo::Show(const CachedAdPtr& cachedAd) {
    if (!cachedAd->Layout) return;
    Owner().SetActive(true);
    // Touches that began in the game don't belong to the hub.
    TouchManager::Instance().CancelAllTouches(); // else a button below would fire when the finger is lifted
    bool hidesGame = false;
    // Loops over a copy, because Prepare runs the views' code, and a view can raise ClearCache,
    // which empties the list.
    for (const engine::Ref<MorePlumoView>& view : std::vector(m_CacheViews)) {
        Prepare(*view, cachedAd);
        hidesGame = hidesGame || view->ShouldTurnOffInGameCameras();
    }
    // One view that asks for it is enough, and the cameras are collected once, after all views are
    // prepared.
    if (hidesGame) HideGame();
    if (m_UILocalizedAdText) m_UILocalizedAdText->UpdateAdText();
    if (m_UIMorePlumoHeader) m_UIMorePlumoHeader->SetLocalizedHeader();
    OnAdDisplayed();

    if (!FlowManager::IsInstanceNull()) {
        FlowManager& flow = FlowManager::Instance();
        // The previous handler is kept for OnClosePressed, which decides whether it may come back.
        m_SavedAndroidBackButtonCallback = flow.OnBackButtonPressed();
        flow.SetOnBackButtonPressed({this, &PlumoNetworkHubMorePlumo::OnBackButtonPressed});
    }
    PlumoNetworkHubAdService::OnAgeGateSuccess.Replace(this, &PlumoNetworkHubMorePlumo::OnAgeGateSuccess);
    // Saved here and restored on closing, as the setting may have been off before the hub
    // appeared.
    m_AudioManagerFocusChange = AudioManager::Instance().ShouldHandleFocusChange;
    AudioManager::Instance().ShouldHandleFocusChange = false;
}

void PlumoNetworkHubMorePlumo::Prepare(MorePlumoView& view, const CachedAdPtr& cachedAd) {
    constexpr float MAX_TRACKED_SECONDS = 30;
    view.CreateLayout(cachedAd);
    if (view.ShouldTurnOffPlumoBranding()) { // a template has one of the two headers
        if (m_UIMorePlumoHeader) m_UIMorePlumoHeader->ToggleUI(false);
        if (m_BlurbHeader) m_BlurbHeader->SetEnabled(false);
    }
    // The first view with a positive delay starts the timer, and further views don't restart it.
    // Without a delay the close button stays as it is.
    if (m_CloseButtonTimer.IsStarted() || view.CloseButtonTimer() <= 0) return;
    // Hiding the button also blocks the back key, since OnBackButtonPressed checks whether the
    // button is active.
    m_CloseButton->SetActive(false);
    m_CloseButtonTimer.m_OnDone.Replace(this, &PlumoNetworkHubMorePlumo::OnTimerDone);
    m_CloseButtonTimer.Start(float(view.CloseButtonTimer()));
    // Time is tracked only for ads with a delayed close button; OnClosePressed reports it.
    m_SkipTimeTracker.Start(MAX_TRACKED_SECONDS);
}

void PlumoNetworkHubMorePlumo::HideGame() {
    for (Camera* camera : Camera::All()) {
        // Cameras that are already off aren't recorded, so ShowGame won't switch on something that
        // it didn't switch off. Comparing layers also spares the hub's own camera.
        if (!camera->IsActiveAndEnabled() || camera->Layers() == m_Camera->Layers()) continue;
        m_DisabledCameras.push_back(camera);
        camera->SetEnabled(false);
    }
    // With the other cameras off, the hub's camera has to clear the picture itself.
    m_Camera->SetClearColor({0, 0, 0, 0});
    m_Camera->SetClearMode(engine::eClear::COLOR);
}

void PlumoNetworkHubMorePlumo::SetGameCamerasEnabled(bool areEnabled) {
    // Keeps the list, so the gate can switch the game's cameras on and off again while the hub
    // stays open. A camera may have been destroyed meanwhile, hence the check.
    for (const engine::Ref<Camera>& camera : m_DisabledCameras)
        if (camera) camera->SetEnabled(areEnabled);
}

void PlumoNetworkHubMorePlumo::ShowGame() {
    SetGameCamerasEnabled(true);
    // Release and OnClosePressed both come here; with the list emptied, the second call can't
    // enable cameras that were switched off since.
    m_DisabledCameras.clear();
    if (m_Camera) m_Camera->SetClearMode(engine::eClear::NOTHING);
}

// --- Closing

void PlumoNetworkHubMorePlumo::OnClosePressed() {
    // Read before ClearCache deactivates the owner. The saved audio setting and back key handler
    // are valid only after Show, so a hidden hub must not restore them.
    const bool isShown = Owner().IsActive();
    if (isShown && !AudioManager::IsInstanceNull())
        AudioManager::Instance().ShouldHandleFocusChange = m_AudioManagerFocusChange;
    PlumoNetworkHubAdService::OnAgeGateSuccess.Remove(this, &PlumoNetworkHubMorePlumo::OnAgeGateSuccess);
    // The suppression lasts until the hub closes; OnAgeGateSuccess sets it again for the next ad.
    PlumoNetworkHubAdService::SuppressExitGate = false;
    ShowGame();
    if (m_SkipTimeTracker.IsStarted()) {
        // The time is cut to whole seconds: 7.8 is reported as "7".
        UserActivity::AddToHubTelemery(UserActivity::VideoSkippedTime,
                                       std::to_string(int(m_SkipTimeTracker.TimeSpent())));
        m_SkipTimeTracker.Stop();
    }
    if (isShown && !FlowManager::IsInstanceNull()) {
        FlowManager& flow = FlowManager::Instance();
        const auto node = flow.CurrentViewNode();
        // On a view that exits on back, or without a view, the handler is cleared instead of
        // restored.
        flow.SetOnBackButtonPressed(node && !node->ExitsOnBack ? m_SavedAndroidBackButtonCallback : nullptr);
    }
    ClearCache();
}

// The back key does nothing while the close button is hidden.
void PlumoNetworkHubMorePlumo::OnBackButtonPressed() {
    if (m_CloseButton && m_CloseButton->IsActive()) OnClosePressed();
}

void PlumoNetworkHubMorePlumo::OnTimerDone() {
    m_CloseButton->SetActive(true);
    if (m_CloseButtonImageAlpha) m_CloseButtonImageAlpha->StartFadeIn();
    // Stopping makes IsStarted false, so a later Prepare can start the timer again.
    m_CloseButtonTimer.Stop();
    m_CloseButtonTimer.m_OnDone.Clear();
}

void PlumoNetworkHubMorePlumo::InternetStatusChange(bool isReachable) {
    if (!isReachable && Owner().IsActive()) OnClosePressed();
}

void PlumoNetworkHubMorePlumo::OnPause(bool) {
    // The argument is ignored, so pausing and resuming are treated alike. A hidden or empty hub
    // has nothing to close.
    if (!Owner().IsActive() || m_LayoutContainer->Children().empty()) return;
    const IAppDistributor* store = PlumoNetworkService::Distributer();
    // A store page opened from the hub may pause the game too, and the hub has to remain behind
    // it.
    if (store && store->StoreViewActive()) return;
    // Added before closing, because OnClosePressed raises the dismissal.
    UserActivity::AddToHubTelemery(UserActivity::CloseReason, "CloseApp");
    OnClosePressed();
}

void PlumoNetworkHubMorePlumo::OnAgeGateSuccess() {
    // The campaign is found through the request that served the ad. If a link in this chain is
    // missing, the flag keeps its value.
    const auto served = m_CachedAd ? m_CachedAd->CurrentServingRequest : nullptr;
    const auto* campaigns = PlumoNetworkHubAdService::Configuration();
    const auto campaign = served && campaigns ? campaigns->GetLocationByType(served->Type) : nullptr;
    if (campaign) PlumoNetworkHubAdService::SuppressExitGate = campaign->SuppressExitGate();
}

// --- The service

PlumoNetworkHubMorePlumoAdService::PlumoNetworkHubMorePlumoAdService()
    : m_Header(std::make_unique<LocalizedHeaderRequest>()) {
    m_Header->Init();
}
// Defined here, where LocalizedHeaderRequest is a complete type, as the unique pointer needs that
// to delete it.
PlumoNetworkHubMorePlumoAdService::~PlumoNetworkHubMorePlumoAdService() = default;

const PlumoNetworkHubLayoutConfiguration& PlumoNetworkHubMorePlumoAdService::LayoutConfiguration() {
    // Constant and default-built, so it has no targeted locations and each ad type gets its
    // default layout.
    static const PlumoNetworkHubLayoutConfiguration configuration;
    return configuration;
}

void PlumoNetworkHubMorePlumoAdService::SetupHubPopup(const CachedAd& cachedAd) {
    UnLoadPopup();
    const auto load = [](const std::string& aspect) {
        return Template::LoadResource(Format("Prefabs/Hub/{0}/{1}/PlumoNetworkHubMorePlumo",
                                             Hardware::IsPortrait() ? "Portrait" : "Landscape", aspect));
    };
    TemplatePtr source;
    // Only a hub button's ad tries the device's own aspect; the other types go straight to the
    // fallback.
    if (Advertisements::AdExtensions::AdType(cachedAd.AdEntry) == Advertisements::AdConfig::AdType::HubButton)
        source = load(AspectName());
    if (!source) source = load(FallbackAspect());
    auto* screen = source ? engine::Instantiate<PlumoNetworkHubMorePlumo>(*source) : nullptr;
    // The pointer is still null here, which Cache turns into a failure.
    if (!screen) return Dorizuv::LogError("There is no template for the hub's screen");
    m_PlumoNetworkHubMorePlumo = screen;
    screen->OnAdCacheSucceeded.Add(this, &PlumoNetworkHubMorePlumoAdService::OnAdCacheSucceeded);
    screen->OnAdCacheFailed.Add(this, &PlumoNetworkHubMorePlumoAdService::OnAdCacheFailed);
    screen->OnAdDismissed.Add(this, &PlumoNetworkHubMorePlumoAdService::OnAdDismissed);
    screen->OnAdDisplayed.Add(this, &PlumoNetworkHubMorePlumoAdService::OnAdDisplayed);
    screen->OnDownloadTapped.Add(this, &PlumoNetworkHubMorePlumoAdService::OnDownloadTapped);
}

void PlumoNetworkHubMorePlumoAdService::UnLoadPopup() {
    PlumoNetworkHubMorePlumo* screen = m_PlumoNetworkHubMorePlumo.Get();
    // Cleared first, so the service no longer refers to a screen that is being taken down.
    m_PlumoNetworkHubMorePlumo = nullptr;
    if (!screen) return;
    // The events are emptied before Release and Destroy, so the old screen can't report to the
    // service while it goes away.
    screen->OnAdCacheSucceeded.Clear();
    screen->OnAdCacheFailed.Clear();
    screen->OnAdDismissed.Clear();
    screen->OnAdDisplayed.Clear();
    screen->OnDownloadTapped.Clear();
    screen->Release();
    engine::Destroy(&screen->Owner());
}

void PlumoNetworkHubMorePlumoAdService::Cache(Status callback, CachedAdPtr cachedAd) {
    SetupHubPopup(*cachedAd);
    // Set before the screen starts loading, because a view may answer at once and the status goes
    // to this callback.
    m_Callback = std::move(callback);
    // Stays true until the ad is dismissed, even if a later ad has no layout.
    m_HasCachedLayout = m_HasCachedLayout || cachedAd->Layout.has_value();
    if (m_PlumoNetworkHubMorePlumo)
        m_PlumoNetworkHubMorePlumo->Cache(std::move(cachedAd));
    else
        OnAdCacheFailed();
}

void PlumoNetworkHubMorePlumoAdService::Show(Status callback, const CachedAdPtr& cachedAd) {
    m_Callback = std::move(callback);
    if (m_PlumoNetworkHubMorePlumo) m_PlumoNetworkHubMorePlumo->Show(cachedAd);
}

bool PlumoNetworkHubMorePlumoAdService::IsCached(const CachedAd& cachedAd) const {
    return m_PlumoNetworkHubMorePlumo && m_HasCachedLayout && m_PlumoNetworkHubMorePlumo->IsCached(cachedAd);
}

void PlumoNetworkHubMorePlumoAdService::EnableTouches() {
    if (m_PlumoNetworkHubMorePlumo) m_PlumoNetworkHubMorePlumo->EnableTouches();
}
void PlumoNetworkHubMorePlumoAdService::DisableTouches() {
    if (m_PlumoNetworkHubMorePlumo) m_PlumoNetworkHubMorePlumo->DisableTouches();
}

void PlumoNetworkHubMorePlumoAdService::OnAdDisplayed() {
    m_MorePlumoIsShowing = true;
    m_Callback(eStatus::AD_DISPLAYED);
}

void PlumoNetworkHubMorePlumoAdService::OnAdDismissed() {
    // The flags are reset before AdDismissed, so its listeners already see a closed hub with
    // nothing cached.
    m_MorePlumoIsShowing = false;
    m_HasCachedLayout = false;
    AdDismissed();
    // This runs inside the screen's own event, so the screen is destroyed only after the listeners
    // have been told.
    UnLoadPopup();
}

// Blocks touches until the gate or the store is closed; the code that opens them enables touches again.
void PlumoNetworkHubMorePlumoAdService::OnDownloadTapped(const UIIcon::IconMetadata& app) {
    // Comes before the event: a handler that fails at once and enables touches again would
    // otherwise be overruled.
    DisableTouches();
    ButtonTapped(app);
}

} // namespace Plumo::PlumoNetwork
