/*
 * Runs the title view and decides what greets the player there: a star ceremony, an advertisement,
 * the welcome voice or the hub button. OnCreate notes the previous view, OnViewLoaded derives
 * m_Origin and m_Ceremony from it and from the stars, and OnViewOpened acts on both. With a
 * ceremony, the other objects are hidden and touches are off until the star state machine notifies
 * OnNotify. That starts m_RevealTimer, which OnFrame advances and whose callbacks fade the objects
 * in, then bring the hub button and the welcome.
 */
#include "menus/main_menu.h"

#include "ads/advertisement_helper.h"
#include "engine/graphics/fade_group.h"
#include "engine/graphics/renderer.h"
#include "flow/activity_manager.h"
#include "flow/fade_controller.h"
#include "flow/flow_manager.h"
#include "flow/game_definitions.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "menus/star_ceremony.h"
#include "other_games/button/hub_button_manager.h"
#include "other_games/hub/hub_ad_service.h"
#include "presentation/touch/touch_manager.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/event_catalogue.h"
#include "shell/links/deep_links.h"
#include "shell/links/rate_this_app.h"

namespace Plumo {

using namespace engine;
namespace AdvertisementLocationName = Advertisements::AdvertisementLocationName;
using PlumoNetwork::Hub::Button::PlumoNetworkHubButtonManager;
using PlumoStudios::RateThisApp::RateThisAppManager;
using PlumoStudios::Utilities::DeepLinks::DeepLinkManager;

REGISTER_TYPE(MainMenuView)

namespace {

constexpr Color NIGHT_COLOR{0.25f, 0.25f, 0.35f, 1}; // the last colour of the evening's film
constexpr float NIGHT_FADE_TIME = 1.5f;
constexpr const char* LAUNCH_COUNT = "LaunchCount";
constexpr const char* BACK_FROM_GAME_COUNT = "BackFromGameCount";

// Requests an advertisement for a location. The game doesn't wait for it.
void RequestAd(const char* location) {
    Advertisements::AdvertisementHelper::PreloadAdvertisement(location);
    Advertisements::AdvertisementHelper::ShowAdvertisement(location);
}

} // namespace

void MainMenuView::Describe(Type<MainMenuView>& type) {
    type.Inherits<View>();
    type.Field("m_StarStateMachine", &MainMenuView::m_StarStateMachine);
    type.Field("m_FadeInObjects", &MainMenuView::m_FadeInObjects);
}

MainMenuView::MainMenuView() {
    m_RevealTimer.m_OnUpdate.Add(this, &MainMenuView::Reveal);
    m_RevealTimer.m_OnDone.Add(this, &MainMenuView::Reveal);
    m_RevealTimer.m_OnDone.Add(this, &MainMenuView::ShowHubButton);
    m_RevealTimer.m_OnDone.Add(this, &MainMenuView::PlayWelcomeVO);
}

void MainMenuView::OnCreate() {
    View::OnCreate();
    if (PersistentBackground* background = PersistentBackground::Instance()) background->Show(0);
    // Both keys are registered here because OnViewLoaded may already count one of them.
    for (const char* key : {LAUNCH_COUNT, BACK_FROM_GAME_COUNT}) SaveManager::Instance().AddEncryptedKey(key);
    m_PreviousScene = FlowManager::Instance().LastActiveViewKey();
}

void MainMenuView::OnDestroy() {
    View::OnDestroy();
    // The background can be gone before the title is, so its absence is checked before it is used.
    if (!PersistentBackground::IsInstanceNull()) PersistentBackground::Instance()->Hide();
}

// Without a FROM parameter the answer is OTHER, whatever the previous view was. Coming from
// LANDING_PAGE gives LAUNCH for any action, while the film and the play menu also need the
// matching action.
MainMenuView::eOrigin MainMenuView::FindOrigin(const std::string& action) const {
    if (!HasParameter(ActionNode::FROM_PARAM)) return eOrigin::OTHER;
    if (m_PreviousScene == "NATIVE_MOVIE_PLAYER" && action == "CLOSE_MAIN_MENU")
        return eOrigin::ROUTINE_COMPLETED;
    // There may be advertisement views between the landing page and the title.
    if (m_PreviousScene == "LANDING_PAGE" || m_PreviousScene.starts_with("ADVERTISEMENT_"))
        return eOrigin::LAUNCH;
    if (m_PreviousScene == GameConstants::PLAY_MENU_VIEW_KEY && action == "CLOSE")
        return eOrigin::BACK_BUTTON;
    return eOrigin::OTHER;
}

// The ceremony follows the evening's film. If the game was closed before the ceremony ended, it is repeated when the title
// opens again: an earned star is always lit, and the stars of a full week always burst.
void MainMenuView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    PlumoNetworkHubButtonManager::ReloadConfiguration();
    m_Origin = FindOrigin(GetParameter(ActionNode::ACTION_PARAM).Or(std::string()));
    // If the machine is missing or of another type, m_Ceremony stays empty and the title opens
    // plainly, even after the film.
    if (auto* context = dynamic_cast<MainMenuStarContext*>(m_StarStateMachine.Get())) {
        // A full week wins over the origin: it plays ALL_STARS_COMPLETED_STATE even on a launch.
        // With some stars unlit, a launch gets FADE_IN_STATE if a star is pending and no ceremony
        // otherwise.
        const bool isFull = context->Stars().AllStarsTurnOn();
        if (isFull || m_Origin == eOrigin::ROUTINE_COMPLETED || ActivityManager::IsStarPending())
            m_Ceremony = isFull ? "ALL_STARS_COMPLETED_STATE" : "FADE_IN_STATE";
        if (!isFull && !m_Ceremony.empty()) HideStars(context->Stars());
    }
    // Comes after the choice of the ceremony and before the view opens. It also fills
    // m_HiddenGroups, without which Reveal would have nothing to fade in.
    if (!m_Ceremony.empty()) HideAll();
    if (m_Origin == eOrigin::ROUTINE_COMPLETED)
        FadeController::Instance().FadeFromColor(NIGHT_COLOR, NIGHT_FADE_TIME);
    if (m_Origin == eOrigin::LAUNCH) {
        Telemetry::MainMenuSession_Start();
        Telemetry::MainMenuSession_User_Type("PAID_USER");
        // The launch is counted even when a ceremony keeps the advertisement away.
        SaveManager::Instance().Count(LAUNCH_COUNT);
        if (m_Ceremony.empty()) RequestAd(AdvertisementLocationName::LAUNCH); // it would cover the star
    } else if (m_Origin == eOrigin::BACK_BUTTON) {
        SaveManager::Instance().Count(BACK_FROM_GAME_COUNT);
        if (m_Ceremony.empty()) RequestAd(AdvertisementLocationName::MAIN_MENU);
    }
    PlayTitleMusic();
}

void MainMenuView::PlayTitleMusic() {
    AudioManager& audio = AudioManager::Instance();
    audio.SetMusicAsLooping(true);
    audio.PlayMusic(GameConstants::MENU_MUSIC);
    ResumeMusic();
}

void MainMenuView::ResumeMusic() {
    AudioManager& audio = AudioManager::Instance();
    if (audio.MusicPaused()) audio.PlayMusic();
}

void MainMenuView::HideAll() {
    for (const Ref<SceneObject>& object : m_FadeInObjects) {
        // Empty entries are skipped, so m_HiddenGroups can be shorter than m_FadeInObjects. Reveal
        // therefore works from the groups alone.
        if (!object) continue;
        m_HiddenGroups.emplace_back(&object->AddComponent<FadeGroup>());
        m_HiddenGroups.back()->SetAlpha(0);
    }
}

// The ceremony begins by fading them in.
void MainMenuView::HideStars(const MainMenuStarController& stars) {
    for (const Ref<MainMenuStar>& star : stars.Stars())
        if (auto* renderer = star->FindInChildren<MeshRenderer>(true)) renderer->SetAlpha(0);
}

void MainMenuView::OnViewOpened() {
    View::OnViewOpened();
    DeepLinkManager::PrewarmInstance(); // handles deep links from now on
    // With a star context, ROUTINE_COMPLETED always has a ceremony, so the popup below is reached
    // for that origin only when the context was missing. Otherwise OnNotify triggers it.
    if (m_Ceremony.empty()) {
        if (m_Origin != eOrigin::OTHER || m_PreviousScene == "SETTINGS") ShowHubButton();
        if (m_Origin == eOrigin::LAUNCH) PlayWelcomeVO();
        if (m_Origin == eOrigin::ROUTINE_COMPLETED) RateThisAppManager::Instance().TriggerPopup();
        return;
    }
    // Touches stay off until OnNotify turns them on again. The machine can be used unchecked here,
    // since m_Ceremony is filled only after the cast in OnViewLoaded succeeded.
    TouchManager::Instance().SetIsHandlingTouches(false);
    m_StarStateMachine->SetCurrentState(m_Ceremony);
}

void MainMenuView::OnFocusGain() {
    View::OnFocusGain();
    PlumoNetworkHubButtonManager::ReloadConfiguration();
    ShowHubButton();
    if (!PlumoNetwork::PlumoNetworkHubAdService::MorePlumoHubIsShowing())
        ResumeMusic(); // else the hub resumes it when it closes
    if (m_StarStateMachine)
        if (auto* wish = dynamic_cast<WishState*>(m_StarStateMachine->GetState("WISH_STATE")))
            wish->OnMicrophoneDenied();
}

// Called at the end of the ceremony: shows the other objects of the title again.
void MainMenuView::OnNotify(ISubject* subject, const Value& args) {
    View::OnNotify(subject, args);
    const auto* state = args.As<DefaultState*>();
    // Notifications from other subjects, about other states or about a default state that is
    // already done are ignored. The ceremony counts as over when the star context reports a
    // DefaultState that is still running.
    if (!state || state->IsDone() || !dynamic_cast<MainMenuStarContext*>(subject)) return;
    TouchManager::Instance().SetIsHandlingTouches(true);
    FadeInSequence();
    RateThisAppManager::Instance().TriggerPopup();
}

void MainMenuView::FadeInSequence() {
    m_RevealTimer.Start();
    PlayTitleMusic();
}

void MainMenuView::Reveal() {
    // The alpha follows the timer directly: at a ratio of 0.5 every group is half visible. A group
    // whose object has been destroyed meanwhile is skipped.
    for (const Ref<FadeGroup>& hidden : m_HiddenGroups)
        if (hidden) hidden->SetAlpha(m_RevealTimer.Ratio());
}

// The argument is ignored, so the configuration is reloaded both when the application gains focus
// and when it loses it.
void MainMenuView::OnFocus(bool) { PlumoNetworkHubButtonManager::ReloadConfiguration(); }

void MainMenuView::ShowHubButton() { PlumoNetworkHubButtonManager::Instance().ShowHubButton("MainMenu"); }

void MainMenuView::PlayWelcomeVO() { VOController::Instance().PlayVO(VOConstants::WELCOME); }

} // namespace Plumo
