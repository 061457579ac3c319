#pragma once
// The screen that shows the maker's other apps over the game: as an interstitial, or after a tap on the hub button.
//
// PlumoNetworkHubMorePlumoAdService creates it from a template for the device's aspect ratio, loads it (Cache) and shows it
// (Show); results are sent as statuses. However it closes (close button, back key, lost connection, application in the
// background), the game's cameras, back key and sound are restored.
#include "ads/ad_services.h"
#include "core/time/timer.h"
#include "other_games/hub/cached_ad.h"

#include <vector>

namespace engine {
class Camera;
class CanvasGroup;
class EventSystem;
} // namespace engine

namespace Plumo::PlumoNetwork {

class LocalizedHeaderRequest;
class MorePlumoView;
class UIMorePlumoHeader;

class PlumoNetworkHubMorePlumo final : public engine::Component {
public:
    static constexpr const char* HUB_CAMERA = "HubCamera";
    static void Describe(engine::Type<PlumoNetworkHubMorePlumo>& type);

    engine::Event<> OnAdDismissed, OnAdDisplayed, OnAdCacheSucceeded, OnAdCacheFailed;
    engine::Event<const UIIcon::IconMetadata&> OnDownloadTapped;

    void Cache(CachedAdPtr cachedAd);
    void Show(const CachedAdPtr& cachedAd);
    bool IsCached(const CachedAd& cachedAd) const;
    void OnClosePressed();
    void EnableTouches() { SetTouchesEnabled(true); }
    void DisableTouches() { SetTouchesEnabled(false); }
    engine::Camera* HubCamera() const { return m_Camera.Get(); }
    // A film disables the game's cameras. They are enabled again while a view of the flow is above the hub.
    void SetGameCamerasEnabled(bool areEnabled);
    void Release(); // restores the game's cameras and unregisters the hub's camera

    void OnCreate() override;
    void OnFrame() override;
    void OnPause(bool isPaused) override;
    void OnDestroy() override { Release(); }

private:
    void AddView(const std::string& section, std::string& folder);
    void ClearCache();
    void CleanUpViews();
    void CacheSucceeded();
    void CacheFailed() { OnAdCacheFailed(); }
    void DownloadTapped(const UIIcon::IconMetadata& app) { OnDownloadTapped(app); }
    void Prepare(MorePlumoView& view, const CachedAdPtr& cachedAd);
    void HideGame();
    void ShowGame();
    void OnBackButtonPressed();
    void OnTimerDone();
    void OnAgeGateSuccess();
    void InternetStatusChange(bool isReachable);
    void SetTouchesEnabled(bool areEnabled);
    void FitCamera();

    engine::Ref<engine::SceneObject> m_LayoutContainer, m_CloseButton;
    engine::Ref<engine::EventSystem> m_EventSystem;
    engine::Ref<engine::CanvasGroup> m_CanvasGroup;
    engine::Ref<UIImageAlpha> m_CloseButtonImageAlpha;
    engine::Ref<engine::Camera> m_Camera;
    engine::Ref<UIMorePlumoHeader> m_UIMorePlumoHeader;
    engine::Ref<engine::Image> m_BlurbHeader;
    engine::Ref<UILocalizedAdText> m_UILocalizedAdText;

    std::vector<engine::Ref<engine::Camera>> m_DisabledCameras; // the game's cameras
    Timer m_CloseButtonTimer, m_SkipTimeTracker;
    std::vector<engine::Ref<MorePlumoView>> m_CacheViews;
    size_t m_CacheCompleted = 0;
    CachedAdPtr m_CachedAd;
    engine::Callback<> m_SavedAndroidBackButtonCallback;
    bool m_AudioManagerFocusChange = true;
    float m_CameraSize = 0, m_CameraRatio = 1; // size and aspect ratio for which the template was made
};

class PlumoNetworkHubMorePlumoAdService final : public engine::Object {
public:
    using eStatus = Advertisements::eAdvertisementServiceStatus;
    using Status = engine::Event<eStatus>; // raised with each result

    PlumoNetworkHubMorePlumoAdService();
    ~PlumoNetworkHubMorePlumoAdService() override;

    engine::Event<const UIIcon::IconMetadata&> ButtonTapped;
    engine::Event<> AdDismissed;

    void Cache(Status callback, CachedAdPtr cachedAd);
    void Show(Status callback, const CachedAdPtr& cachedAd);
    bool IsCached(const CachedAd& cachedAd) const;
    void EnableTouches();
    void DisableTouches();
    bool MorePlumoIsShowing() const { return m_MorePlumoIsShowing; }
    PlumoNetworkHubMorePlumo* MorePlumoHub() const { return m_PlumoNetworkHubMorePlumo.Get(); } // may be null
    static const PlumoNetworkHubLayoutConfiguration& LayoutConfiguration();

private:
    void SetupHubPopup(const CachedAd& cachedAd);
    void UnLoadPopup();
    void OnAdDisplayed();
    void OnAdCacheSucceeded() { m_Callback(eStatus::AD_CACHE_SUCCESS); }
    void OnAdCacheFailed() { m_Callback(eStatus::AD_CACHE_FAILED); }
    void OnAdDismissed();
    void OnDownloadTapped(const UIIcon::IconMetadata& app);

    std::unique_ptr<LocalizedHeaderRequest> m_Header;
    bool m_MorePlumoIsShowing = false;
    engine::Ref<PlumoNetworkHubMorePlumo> m_PlumoNetworkHubMorePlumo;
    bool m_HasCachedLayout = false;
    Status m_Callback;
};

} // namespace Plumo::PlumoNetwork
