/*
 * Loads and shows the contents of the hub: a grid of app icons, or one app with a large picture or
 * a looping film. CachedAd receives the shared ad and answers with an event, at once or when a
 * download ends; CreateLayout then fills the widgets. MorePlumoPopupView runs this sequence for
 * one app, while its subclasses say where the creative's URIs are, how a file is stored and how it
 * is shown. The loaded creative is kept in the ad, not in the view, so a view that is given the
 * same ad again finds it there.
 */
#include "other_games/hub/hub_sections.h"

#include "engine/graphics/texture.h"
#include "engine/host/files.h"
#include "engine/objects/template.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "other_games/downloads/content_provider.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/hub/hub_ad_service.h"
#include "other_games/hub/user_activity.h"
#include "ui/controls/plui_button.h"
#include "user/age_gate_telemetry.h"
#include "user/network_service.h"
#include "user/store_pages.h"

namespace Plumo::PlumoNetwork {

using Provider = PlumoNetworkContentProvider;
using Plumo::Telemetry::AgeGateTelemetry;
using PlumoStudios::Videos::PlumoVideoPlayer;
using PlumoStudios::Videos::VideoResources::VideoResource;

// MorePlumoPopupView is not registered: it has pure virtual methods, so it cannot be instantiated.
REGISTER_TYPE(MorePlumoHubIcons)
REGISTER_TYPE(MorePlumoImagePopupView)
REGISTER_TYPE(MorePlumoPortraitImagePopupView)
REGISTER_TYPE(MorePlumoVideoPopupView)
REGISTER_TYPE(MorePlumoVideoTriggerView)
REGISTER_TYPE(MorePlumoPortraitVideoView)

static TexturePtr PickTexture(ConfigURIs& uris) {
    // The texture can be null, so callers have to allow for that.
    return Provider::GetTextureForUri(AppMetadata::SetWeightSelectedURI(uris));
}

// --- Icons

void MorePlumoHubIcons::Describe(engine::Type<MorePlumoHubIcons>& type) {
    type.Inherits<MorePlumoView>();
    type.Field("m_Template", &MorePlumoHubIcons::m_Template);
    type.Field("m_IconsContainer", &MorePlumoHubIcons::m_IconsContainer);
    type.Field("m_IconSize", &MorePlumoHubIcons::m_IconSize);
}

// The icons were downloaded with the campaigns.
void MorePlumoHubIcons::CachedAd(CachedAdPtr cachedAd) {
    MorePlumoView::CachedAd(std::move(cachedAd));
    // Raised before this call returns, so listeners have to be attached before CachedAd is called.
    OnCachedAdSuccess();
}

// Adds a copy of the template for each app that has metadata and a picture. With apps A, B and C,
// where B has no picture, A gets position 1 and C gets 3; if B has no metadata instead, C gets 2.
void MorePlumoHubIcons::CreateLayout(const CachedAdPtr& cachedAd) {
    if (!cachedAd || !cachedAd->CurrentServingRequest || !m_Template) return;
    int position = 0;
    for (const std::string& code : cachedAd->CurrentServingRequest->Apps) {
        const auto app = PlumoNetworkCreativesConfiguration::GetAppMetadata(code);
        if (!app) continue;
        ++position; // also counts apps without a picture
        const TexturePtr texture = PickTexture(app->IconURIInfo);
        if (!texture) continue;
        engine::SceneObject& object = engine::Instantiate(m_Template->Owner(), m_IconsContainer.Get());
        object.SetActive(true);
        auto* icon = object.FindInChildren<UIIcon>(true);
        icon->ButtonTapped.Add(this, &MorePlumoHubIcons::OnButtonClicked);
        icon->SetupIcon(texture, app->StoreKey, app->AppNameLine1, app->AppNameLine2, app->Name,
                        app->IconURI(), position);
        UserActivity::CreativesDisplayed(app->Name, app->IconURI(), false);
    }
}

// --- One app

void MorePlumoPopupView::Describe(engine::Type<MorePlumoPopupView>& type) {
    type.Inherits<MorePlumoView>();
    type.Field("m_UIIcon", &MorePlumoPopupView::m_UIIcon);
    type.Field("m_AppLogo", &MorePlumoPopupView::m_AppLogo);
    type.Field("m_DownloadButton", &MorePlumoPopupView::m_DownloadButton);
    type.Field("m_TapableButton", &MorePlumoPopupView::m_TapableButton);
}

// Answers at once if the ad is incomplete or already holds the creative; otherwise the answer
// comes from one of the download handlers. These are attached before the download starts, so that
// a result raised during that call is not missed.
void MorePlumoPopupView::CachedAd(CachedAdPtr cachedAd) {
    MorePlumoView::CachedAd(std::move(cachedAd));
    if (!m_CachedAd || !m_CachedAd->App) return Fail();
    if (HasCreative()) return OnCachedAdSuccess(); // it was loaded before
    const std::string& creative = AppMetadata::SetWeightSelectedURI(Creatives());
    Provider::DownloadCompleted.Replace(this, &MorePlumoPopupView::OnDownloadCompleted);
    Provider::DownloadFailed.Replace(this, &MorePlumoPopupView::OnDownloadFailed);
    Provider::Download({URIExtensions::BuildAssetURI(creative)}, {}, false);
}

void MorePlumoPopupView::StopListening() {
    Provider::DownloadCompleted.Remove(this, &MorePlumoPopupView::OnDownloadCompleted);
    Provider::DownloadFailed.Remove(this, &MorePlumoPopupView::OnDownloadFailed);
}

// Also called for other downloads, such as the hub button's icons.
void MorePlumoPopupView::OnDownloadFailed(CachedDownloadRequest& request) {
    // Compares by substring, because the request was made with an address built from
    // WeightSelectedURI, not with that text itself.
    if (request.RemoteUri().find(Creatives().WeightSelectedURI) == std::string::npos) return;
    StopListening();
    Fail();
}

void MorePlumoPopupView::OnDownloadCompleted(CachedDownloadRequest& request) {
    if (request.LocalUri().find(Creatives().WeightSelectedURI) == std::string::npos) return;
    // Comes before any answer is raised: a listener may react by starting another load in this
    // view, and removing the handlers afterwards would cut that load off.
    StopListening();
    // A completed request is not taken as proof that the file is there; a missing file counts as a
    // failure.
    if (!engine::Files::Exists(request.LocalUri())) return Fail();
    SetCreative(request.LocalUri());
    // shared_from_this keeps the request alive after the event. A request served from the cache
    // leaves the previous value in place.
    if (!request.LoadedFromCache()) LastDownloadRequest = request.shared_from_this();
    OnCachedAdSuccess();
}

// Moves the campaign on before it reads the index, so 0 means that the cycle has come round to its
// first app. With three apps, a failure at index 1 leads to 2 and raises OnCachedAdFailed, while a
// failure at index 2 leads to 0 and raises ClearCache. Without a campaign there is nothing to move
// on.
void MorePlumoPopupView::Fail() {
    if (!m_CachedAd || !m_CachedAd->CurrentServingRequest) return OnCachedAdFailed();
    m_CachedAd->CurrentServingRequest->SaveAppCyclePosition();
    if (m_CachedAd->CurrentServingRequest->AppIndex() == 0)
        ClearCache();
    else
        OnCachedAdFailed();
}

void MorePlumoPopupView::CreateLayout(const CachedAdPtr& cachedAd) {
    if (!cachedAd || !cachedAd->App || !cachedAd->CurrentServingRequest) return;
    AppMetadata& app = *cachedAd->App;
    // Done before anything is drawn, so the campaign moves on even if some widgets or textures are
    // absent.
    cachedAd->CurrentServingRequest->SaveAppCyclePosition();
    const TexturePtr icon = PickTexture(app.IconURIInfo);
    if (m_UIIcon) {
        m_UIIcon->ButtonTapped.Replace(this, &MorePlumoPopupView::OnButtonClicked);
        m_UIIcon->SetupIcon(icon, app.StoreKey, app.AppNameLine1, app.AppNameLine2, app.Name, app.IconURI(),
                            1);
        // Has to follow SetupIcon, which calls EnableUI and would undo this.
        if (cachedAd->HasUrl()) m_UIIcon->DisableUI();
    }
    // A logo is optional, and without creatives there is nothing to choose from.
    const TexturePtr logo = app.LogoURIInfo.Creatives.empty() ? nullptr : PickTexture(app.LogoURIInfo);
    // The icon is required too, because UILogo keeps it as the picture for the question about the
    // user's interest.
    if (logo && icon && m_AppLogo) m_AppLogo->SetupIcon(icon, logo, app.StoreKey, app.Name, app.LogoURI());
    ShowButtons();
    ShowCreative();
}

// An app without a store page has no download button. Otherwise a tap on the large picture does the same as the button.
void MorePlumoPopupView::ShowButtons() {
    if (!m_TapableButton || !m_DownloadButton) return;
    if (m_CachedAd && m_CachedAd->App && m_CachedAd->App->StoreKey.empty())
        m_DownloadButton->SetActive(false);
    const bool leadsElsewhere = m_CachedAd && m_CachedAd->HasUrl();
    // Reads the button's state after it may have been hidden above. With neither store key nor
    // URL, the picture takes no taps; with a URL but no store key, the button is hidden and the
    // picture still takes them.
    m_TapableButton->SetEnabled(m_DownloadButton->IsActiveSelf() || leadsElsewhere);
    if (m_UIIcon) m_UIIcon->ToggleTouch(leadsElsewhere);
}

// Reports the large creative, whichever widget was tapped. The tap is passed on to the base class
// even if the ad or its app is absent.
void MorePlumoPopupView::OnButtonClicked(const UIIcon::IconMetadata& tappedApp) {
    if (m_CachedAd && m_CachedAd->App) {
        const std::string &app = m_CachedAd->App->Name, &creative = Creatives().WeightSelectedURI;
        UserActivity::CreativesTapped(app, creative);
        AgeGateTelemetry::AddProperty(AgeGateTelemetry::CreativeName, creative);
        UserActivity::AddToHubTelemery(UserActivity::AppName, app);
    }
    MorePlumoView::OnButtonClicked(tappedApp);
}

bool MorePlumoPopupView::ShouldTurnOffPlumoBranding() const {
    return m_CachedAd && m_CachedAd->App && m_CachedAd->App->HidoRizuvBranding;
}

// The container is looked for on the parent object; without one the sizes stay as they are. The
// logo is connected here because CreateLayout connects only the icon.
void MorePlumoPopupView::LayOutPortrait(float height) {
    const engine::SceneObject* parent = Owner().Parent();
    if (auto* container = parent ? parent->FindComponent<UIContentContainer>() : nullptr) {
        container->AdjustPanelHeight(height);
        container->AdjustBlurbPosition(height);
    }
    if (m_AppLogo) m_AppLogo->ButtonTapped.Replace(this, &MorePlumoPopupView::OnButtonClicked);
}

// --- A picture

void MorePlumoImagePopupView::Describe(engine::Type<MorePlumoImagePopupView>& type) {
    type.Inherits<MorePlumoPopupView>();
    type.Field("m_StaticImage", &MorePlumoImagePopupView::m_StaticImage);
}

// Neither pointer is tested, so callers have to make sure first that the ad and its app exist.
ConfigURIs& MorePlumoImagePopupView::Creatives() const { return m_CachedAd->App->ImageURIInfo; }

// Stores the texture in the ad, which is where HasCreative looks for it.
void MorePlumoImagePopupView::SetCreative(const std::string& file) {
    m_CachedAd->Image = {file, Provider::LoadTexture(file)};
}

void MorePlumoImagePopupView::ShowCreative() {
    if (m_StaticImage && m_CachedAd->Image.Texture)
        m_StaticImage->SetSprite(engine::Sprite::Whole(m_CachedAd->Image.Texture));
    UserActivity::CreativesDisplayed(m_CachedAd->App->Name, m_CachedAd->App->ImageURI(), false);
}

void MorePlumoPortraitImagePopupView::CreateLayout(const CachedAdPtr& cachedAd) {
    LayOutPortrait(CONTENT_SCREEN_OFF_POSITION);
    MorePlumoImagePopupView::CreateLayout(cachedAd);
}

// --- A film

void MorePlumoVideoPopupView::Describe(engine::Type<MorePlumoVideoPopupView>& type) {
    type.Inherits<MorePlumoPopupView>();
    type.Field("m_VideoPlayer", &MorePlumoVideoPopupView::m_VideoPlayer);
}

ConfigURIs& MorePlumoVideoPopupView::Creatives() const { return m_CachedAd->App->VideoURIInfo; }

// Only describes the film; playing it is left to ShowCreative. HasCreative is true from here on,
// since it tests just that the resource exists.
void MorePlumoVideoPopupView::SetCreative(const std::string& file) {
    auto film = engine::Asset::Create<VideoResource>(file);
    film->m_Source = PlumoStudios::Videos::VideoResources::eVideoSource::URL;
    film->m_Url = engine::Files::ResolvePath(file);
    film->m_IsLooping = true;
    m_CachedAd->Video = {file, std::move(film)};
}

// The handlers for the age gate are attached before the base class shows the film through
// ShowCreative, so the gate can pause it from the start.
void MorePlumoVideoPopupView::CreateLayout(const CachedAdPtr& cachedAd) {
    PlumoNetworkHubAdService::OnAgeGateSuccess.Replace(this, &MorePlumoVideoPopupView::OnAgeGateSuccess);
    PlumoNetworkHubAdService::OnAgeGateClosed.Replace(this, &MorePlumoVideoPopupView::OnAgeGateClosed);
    MorePlumoPopupView::CreateLayout(cachedAd);
}

// The last argument marks a film; it is false for pictures and icons.
void MorePlumoVideoPopupView::ShowCreative() {
    UserActivity::CreativesDisplayed(m_CachedAd->App->Name, m_CachedAd->App->VideoURI(), true);
    m_VideoPlayer->ShowVideoAd(m_CachedAd);
}

void MorePlumoVideoPopupView::Pause() {
    if (PlumoVideoPlayer* player = m_VideoPlayer ? m_VideoPlayer->Player() : nullptr) player->Pause();
}

// Acts only on a paused player, so closing the gate or the store does not disturb one in another
// state.
void MorePlumoVideoPopupView::Resume() {
    PlumoVideoPlayer* player = m_VideoPlayer ? m_VideoPlayer->Player() : nullptr;
    if (player && player->IsPaused()) player->Resume();
}

void MorePlumoVideoPopupView::OnStoreViewOpened(bool isOpening) {
    if (isOpening)
        Pause();
    else
        Resume();
}

void MorePlumoVideoPopupView::OnNotify(ISubject* subject, const engine::Value&) {
    // The cast gives null for a subject that is not a view, and such a notification is ignored.
    const auto* view = dynamic_cast<const View*>(subject);
    if (view && view->State() == View::eStateId::FOCUS_LOST) Pause();
}

void MorePlumoVideoPopupView::OnStart() {
    MorePlumoPopupView::OnStart();
    // Remembers the view that is on top now, because another one may be there by the time of
    // OnDestroy, and the observer has to be removed from the view it was added to.
    if (View* view = FlowManager::ViewOnTop()) {
        view->RegisterObserver(this);
        m_FlowView = view;
    }
    if (IAppDistributor* store = PlumoNetworkService::Distributer())
        store->StoreViewOpened().Replace(this, &MorePlumoVideoPopupView::OnStoreViewOpened);
}

void MorePlumoVideoPopupView::OnDestroy() {
    MorePlumoPopupView::OnDestroy();
    if (m_FlowView) m_FlowView->UnregisterObserver(this);
}

// Without an ad there is no delay.
int MorePlumoVideoTriggerView::CloseButtonTimer() const {
    return m_CachedAd ? m_CachedAd->AdEntry.CloseButtonTimer : 0;
}

void MorePlumoPortraitVideoView::CreateLayout(const CachedAdPtr& cachedAd) {
    // Uses this class's own constant, -268, where the portrait picture has -308.
    LayOutPortrait(CONTENT_SCREEN_OFF_POSITION);
    MorePlumoVideoTriggerView::CreateLayout(cachedAd);
}

} // namespace Plumo::PlumoNetwork
