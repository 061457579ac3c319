/*
 * Runs the landing page from loading to unloading. OnViewLoaded() either hides the page, if the
 * drawer's configuration skips it, or starts the fade, the telemetry, the drawer and the music.
 * The page is left by the skip in OnViewOpened(), by the continue button or by a pause of the app,
 * and all three go through TriggerLandingPageNextAction(), which picks the flow action. The drawer
 * may not exist, so it is mostly reached through Drawer(), which can return null.
 */
#include "menus/cross_promo_view.h"

#include "ads/advertisement_configuration.h"
#include "ads/advertisement_helper.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/clock.h"
#include "flow/flow_manager.h"
#include "media/audio_manager.h"
#include "other_games/drawer/drawer.h"
#include "other_games/drawer/drawer_configuration.h"
#include "other_games/drawer/drawer_user_activity.h"
#include "presentation/widgets/ui_button.h"
#include "services/telemetry/plumo_telemetry.h"
#include "user/age_gate_telemetry.h"
#include "user/network_service.h"
#include "user/store_pages.h"

namespace Plumo {

using namespace engine;
using CrossPromo::CrossPromoConfiguration;
using CrossPromo::CrossPromoDrawer;
using CrossPromo::DrawerUserActivity;
using PlumoNetwork::IAppDistributor;
using PlumoNetwork::PlumoNetworkService;
using PlumoStudios::Telemetry::PlumoTelemetry;

// Shared by the skip test, the telemetry and Enable(), which must all mean the same location.
static constexpr const char* LOCATION_NAME = "LandingPage";

REGISTER_TYPE(CrossPromoView)

void CrossPromoView::Describe(Type<CrossPromoView>& type) {
    type.Inherits<View>();
    type.Field("m_CenterContinueButton", &CrossPromoView::m_CenterContinueButton);
    type.Field("m_WhiteScreenRenderer", &CrossPromoView::m_WhiteScreenRenderer);
    type.Field("m_FadeDuration", &CrossPromoView::m_FadeDuration);
}

static CrossPromoDrawer* Drawer() {
    return CrossPromoDrawer::IsInstanceNull() ? nullptr : &CrossPromoDrawer::Instance();
}

bool CrossPromoView::ShouldSkipLandingPage() {
    CrossPromoDrawer* drawer = Drawer();
    // Without a drawer the page is shown. OnViewLoaded() and OnViewOpened() each ask anew, so the
    // answer is that of the configuration at the time.
    return drawer && (drawer->Configuration().SkipLandingPage || drawer->ShouldSkipLocation(LOCATION_NAME));
}

void CrossPromoView::OnCreate() {
    View::OnCreate();
    if (CrossPromoDrawer* drawer = Drawer())
        m_FadeDuration = drawer->Configuration().CrossPromoSceneFadeInTime;
    DrawerUserActivity::AddTelemetry(DrawerUserActivity::EntryPoint, LOCATION_NAME);
}

void CrossPromoView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    // Only hides the page: no observer, fade, drawer or music is set up. The flow moves on later,
    // in OnViewOpened().
    if (ShouldSkipLandingPage()) { // so that it isn't visible for a moment
        for (const auto& child : Owner().Children()) child->SetActive(false);
        return;
    }
    if (m_CenterContinueButton) m_CenterContinueButton->RegisterObserver(this);
    // Stays false without a renderer, and OnFrame() then does nothing.
    m_ActivateFade = m_WhiteScreenRenderer != nullptr;
    PlumoTelemetry::StartTimedEvent("CrossPromo.CrossPromoScene.TimeSpent");
    PlumoTelemetry::LogEvent("CrossPromo.CrossPromoScene.Impressions");
    // Enabling the drawer before its configuration has arrived would disable it for this run.
    if (CrossPromoDrawer* drawer = Drawer(); drawer && drawer->IsReady())
        drawer->Enable(LOCATION_NAME);
    else
        CrossPromoDrawer::ConfigurationUpdated.Add(this, &CrossPromoView::OnConfigurationUpdated);
    PlayCrossPromoMusic();
}

void CrossPromoView::OnConfigurationUpdated(CrossPromoConfiguration&) {
    // Serves one update only: later ones mustn't enable the drawer again.
    CrossPromoDrawer::ConfigurationUpdated.Remove(this, &CrossPromoView::OnConfigurationUpdated);
    CrossPromoDrawer::Instance().Enable(LOCATION_NAME);
}

void CrossPromoView::PlayCrossPromoMusic() {
    const auto* settings = CrossPromo::CrossPromoInitializer::Settings();
    // Without settings or a music name the audio is left as it is.
    if (!settings || settings->m_CrossPromoSceneMusic.empty()) return;
    AudioManager::Instance().SetMusicAsLooping(true);
    AudioManager::Instance().PlayMusic(settings->m_CrossPromoSceneMusic);
}

void CrossPromoView::OnViewOpened() {
    View::OnViewOpened();
    if (ShouldSkipLandingPage()) TriggerLandingPageNextAction();
}

// Usually goes to the title. The configuration may put an advertisement warning or an advertisement before it.
void CrossPromoView::TriggerLandingPageNextAction() {
    using namespace Advertisements;
    // The warning goes first: if it is enabled, the intro advertisement isn't even considered
    // here. CanShowAdvertisement() is asked in all other cases, also when Enabled is false.
    const AdvertisementHelperConfiguration& configuration = AdvertisementHelper::Configuration();
    const char* action = NEXT_SCENE;
    if (configuration.Enabled && configuration.AdvertisementWarningEnabled)
        action = "GO_TO_ADVERTISEMENT_WARNING";
    else if (AdvertisementHelper::CanShowAdvertisement(AdvertisementLocationName::INTRO_VIDEO))
        action = "GO_TO_ADVERTISEMENT_INTRO";
    FlowManager::Instance().TriggerAction(action);
}

void CrossPromoView::OnFrame() {
    if (!m_ActivateFade || !m_WhiteScreenRenderer) return;
    m_FadeTimer += Clock::Delta();
    // With a duration of 0.5 s the alpha is 0.75 after 0.125 s. A duration of 0 ends the fade in
    // the first frame, before the division could be reached, and the last step sets exactly 0.
    m_ActivateFade = m_FadeTimer < m_FadeDuration;
    m_WhiteScreenRenderer->SetAlpha(m_ActivateFade ? 1 - m_FadeTimer / m_FadeDuration : 0);
}

void CrossPromoView::OnNotify(ISubject* subject, const Value& args) {
    View::OnNotify(subject, args);
    // Other notifications also arrive here; only a press of the continue button may leave the
    // page.
    if (!UIButtonExtensions::IsFired(m_CenterContinueButton.Get(), subject, args)) return;
    PlumoTelemetry::LogEvent("CrossPromo.CrossPromoScene.ContinueButtonPressed");
    TriggerLandingPageNextAction();
}

void CrossPromoView::OnPause(bool isPaused) {
    // Acts when the app is paused, not when it resumes.
    if (!isPaused) return;
    const IAppDistributor* distributor = PlumoNetworkService::Distributer();
    const bool isInStore = distributor && distributor->StoreViewActive();
    // Recorded before the action, since leaving the page leads to OnUnload() and
    // ClosePLNLandingPage(). Without a distributor the reason is "CloseApp".
    DrawerUserActivity::AddTelemetry(DrawerUserActivity::CloseReason, isInStore ? "PromptOpen" : "CloseApp");
    TriggerLandingPageNextAction();
}

void CrossPromoView::OnUnload() {
    View::OnUnload();
    PlumoTelemetry::EndTimedEvent("CrossPromo.CrossPromoScene.TimeSpent");
    DrawerUserActivity::ClosePLNLandingPage();
    Telemetry::AgeGateTelemetry::ClearAgeGateTelemetry();
    // Needed if the configuration never arrived: the event belongs to the class, not to this view,
    // and would otherwise still call the view after it is unloaded.
    CrossPromoDrawer::ConfigurationUpdated.Remove(this, &CrossPromoView::OnConfigurationUpdated);
    if (CrossPromoDrawer* drawer = Drawer()) drawer->Disable();
}

} // namespace Plumo
