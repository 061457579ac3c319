#pragma once
// The sections of the hub's screen: a grid of icons, or one app with a large picture or a film. The screen creates those that
// the layout names, and calls for each:
//
//     CachedAd       to load its picture; raises exactly one of OnCachedAdSuccess, OnCachedAdFailed (another app may be tried)
//                    and ClearCache (all apps were tried)
//     CreateLayout   before it is shown
//
// After each showing, and after each failure to load, the campaign moves on to its next app.
#include "core/patterns/observer.h"
#include "other_games/hub/cached_ad.h"
#include "other_games/hub/hub_film.h"

namespace PlumoStudios::PlumoUI {
class PLUIButton;
}

namespace Plumo::PlumoNetwork {

class CachedDownloadRequest;

class MorePlumoView : public SubjectObserver {
public:
    engine::Event<const UIIcon::IconMetadata&> ButtonTapped;
    engine::Event<> OnCachedAdSuccess, OnCachedAdFailed, ClearCache;
    // The last picture or film that was downloaded, for telemetry. Null if all were cached.
    inline static engine::RuntimeScoped<std::shared_ptr<CachedDownloadRequest>> LastDownloadRequest;

    const CachedAdPtr& CachedAdvertisement() const { return m_CachedAd; }
    virtual bool IsReady() const { return true; } // its picture is loaded
    virtual void CachedAd(CachedAdPtr cachedAd) { m_CachedAd = std::move(cachedAd); }
    virtual void CreateLayout(const CachedAdPtr& cachedAd) {}
    virtual int CloseButtonTimer() const { return 0; } // seconds until the close button appears
    virtual bool ShouldTurnOffInGameCameras() const { return false; }
    virtual bool ShouldTurnOffPlumoBranding() const { return false; }

protected:
    virtual void OnButtonClicked(const UIIcon::IconMetadata& tappedApp) { ButtonTapped(tappedApp); }
    CachedAdPtr m_CachedAd;
};

class MorePlumoHubIcons final : public MorePlumoView {
public:
    enum class eIconSize { SMALL, LARGE };
    static void Describe(engine::Type<MorePlumoHubIcons>& type);
    eIconSize IconSize() const { return m_IconSize; }
    void CachedAd(CachedAdPtr cachedAd) override;
    void CreateLayout(const CachedAdPtr& cachedAd) override;

private:
    engine::Ref<UIIcon> m_Template;
    engine::Ref<engine::SceneObject> m_IconsContainer;
    eIconSize m_IconSize = eIconSize::LARGE;
};
ENUM_NAMES(MorePlumoHubIcons::eIconSize, SMALL, LARGE)

// One app with a large picture or film.
class MorePlumoPopupView : public MorePlumoView {
public:
    static void Describe(engine::Type<MorePlumoPopupView>& type);
    void CachedAd(CachedAdPtr cachedAd) override;
    void CreateLayout(const CachedAdPtr& cachedAd) override;
    bool ShouldTurnOffPlumoBranding() const override;
    bool IsReady() const override { return m_CachedAd && HasCreative(); }

protected:
    virtual ConfigURIs& Creatives() const = 0;
    virtual bool HasCreative() const = 0;
    virtual void SetCreative(const std::string& file) = 0;
    virtual void ShowCreative() = 0;
    void OnButtonClicked(const UIIcon::IconMetadata& tappedApp) override;
    // For portrait screens: adjusts the size of the container above, and accepts taps on the logo.
    void LayOutPortrait(float height);

private:
    void OnDownloadCompleted(CachedDownloadRequest& request);
    void OnDownloadFailed(CachedDownloadRequest&);
    void StopListening();
    void Fail();
    void ShowButtons();

    engine::Ref<UIIcon> m_UIIcon;
    engine::Ref<UILogo> m_AppLogo;
    engine::Ref<engine::SceneObject> m_DownloadButton;
    engine::Ref<PlumoStudios::PlumoUI::PLUIButton> m_TapableButton; // the picture or film itself
};

class MorePlumoImagePopupView : public MorePlumoPopupView {
public:
    static void Describe(engine::Type<MorePlumoImagePopupView>& type);

protected:
    ConfigURIs& Creatives() const override;
    bool HasCreative() const override { return m_CachedAd->Image.Texture != nullptr; }
    void SetCreative(const std::string& file) override;
    void ShowCreative() override;

private:
    engine::Ref<engine::Image> m_StaticImage;
};

class MorePlumoPortraitImagePopupView final : public MorePlumoImagePopupView {
public:
    static constexpr float CONTENT_SCREEN_OFF_POSITION = -308;
    void CreateLayout(const CachedAdPtr& cachedAd) override;
};

// A looping film. It is paused while a gate, the store or another view covers it.
class MorePlumoVideoPopupView : public MorePlumoPopupView {
public:
    static void Describe(engine::Type<MorePlumoVideoPopupView>& type);
    void CreateLayout(const CachedAdPtr& cachedAd) override;
    bool ShouldTurnOffInGameCameras() const override { return true; }
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnStart() override;
    void OnDestroy() override;

protected:
    ConfigURIs& Creatives() const override;
    bool HasCreative() const override { return m_CachedAd->Video.VideoResource != nullptr; }
    void SetCreative(const std::string& file) override;
    void ShowCreative() override;

private:
    void OnAgeGateSuccess() { Pause(); }
    void OnAgeGateClosed() { Resume(); }
    void OnStoreViewOpened(bool isOpening);
    void Pause();
    void Resume();

    engine::Ref<PlumoNetworkVideoPlayer> m_VideoPlayer;
    engine::Ref<ISubject> m_FlowView;
};

// The close button appears after a delay.
class MorePlumoVideoTriggerView : public MorePlumoVideoPopupView {
public:
    int CloseButtonTimer() const override;
};

class MorePlumoPortraitVideoView final : public MorePlumoVideoTriggerView {
public:
    static constexpr float CONTENT_SCREEN_OFF_POSITION = -268;
    void CreateLayout(const CachedAdPtr& cachedAd) override;
};

} // namespace Plumo::PlumoNetwork
