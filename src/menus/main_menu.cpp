#include "menus/main_menu.h"

#include "ads/advertisement_helper.h"
#include "engine/host/files.h"
#include "engine/motion/clip_player.h"
#include "engine/motion/tween.h"
#include "engine/objects/scenes.h"
#include "engine/picture/camera.h"
#include "engine/picture/group_fade.h"
#include "engine/picture/particles.h"
#include "engine/picture/renderer.h"
#include "engine/sound/audio_source.h"
#include "flow/activity_manager.h"
#include "flow/fade_controller.h"
#include "flow/flow_manager.h"
#include "flow/game_definitions.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "network/button/hub_button_manager.h"
#include "presentation/motion/animation_components.h"
#include "presentation/motion/interpolation_animation.h"
#include "presentation/screen/camera_manager.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/touch/touch_manager.h"
#include "services/cloud/cloud_saving.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/event_catalogue.h"
#include "shell/links/deep_links.h"
#include "shell/links/rate_this_app.h"

#include <algorithm>

namespace Plumo {

using namespace engine;
namespace AdvertisementLocationName = Advertisements::AdvertisementLocationName;
using PlumoNetwork::Hub::Button::PlumoNetworkHubButtonManager;
using PlumoStudios::RateThisApp::RateThisAppManager;

REGISTER_TYPE(MainMenuStar)
REGISTER_TYPE(MainMenuStarController)
REGISTER_TYPE(BigStar)
REGISTER_TYPE(MainMenuStarContext)
REGISTER_TYPE(StarsFadeInState)
REGISTER_TYPE(MegaStarState)
REGISTER_TYPE(WishState)
REGISTER_TYPE(StarRevealState)
REGISTER_TYPE(AllStarsCompletedState)
REGISTER_TYPE(DefaultState)
REGISTER_TYPE(MainMenuView)

namespace {

constexpr float STAR_FADE_IN_TIME = 1, BIG_STAR_MOVE_TIME = 2, BIG_STAR_TARGET_SCALE = 0.25f,
                END_TIME_BUFFER = 1.5f;
constexpr float DELAY_BEFORE_EXPLOSIONS = 1, DELAY_BETWEEN_EXPLOSION = 0.5f, EXPLOSION_DURATION = 1;
constexpr Vector3 EXPLOSION{0.75f, 0.75f, 1};
constexpr float MICROPHONE_RAISING_DURATION = 1.5f;
constexpr Color NIGHT{0.25f, 0.25f, 0.35f, 1}; // in which the evening's film ends
constexpr float NIGHT_FADE_TIME = 1.5f;
constexpr int NUMBER_OF_STARS = 7;
constexpr const char* LAUNCH_COUNT = "LaunchCount";
constexpr const char* BACK_FROM_GAME_COUNT = "BackFromGameCount";

// Where an advertisement may come, if there are any. Nobody waits for it.
void OfferPlace(const char* location) {
    Advertisements::AdvertisementHelper::PreloadAdvertisement(location);
    Advertisements::AdvertisementHelper::ShowAdvertisement(location);
}

std::string StarKey(int index) { return "Main_Menu_Star_" + std::to_string(index) + "_On"; }

} // namespace

// --- Stars

void MainMenuStar::Describe(Type<MainMenuStar>& type) {
    type.Inherits<UIButton>();
    type.Requires<AudioSource>();
    type.Field("m_StarIndex", &MainMenuStar::m_StarIndex);
    type.Field("m_StarSprite", &MainMenuStar::m_StarSprite);
    type.Field("m_BurstParticleSystem", &MainMenuStar::m_BurstParticleSystem);
}

std::string MainMenuStar::WishFile() const {
    return "MainMenuWishes/Main_Menu_Wish_" + std::to_string(m_StarIndex) + ".wav";
}

void MainMenuStar::OnCreate() {
    UIButton::OnCreate();
    SaveManager::Instance().AddEncryptedKey(StarKey(m_StarIndex));
    ReadState();
    com::plumo::saving::cloud::CloudSaving::ReadComplete.Add(this, &MainMenuStar::ReadState);
}

void MainMenuStar::ReadState() {
    m_StarState =
        SaveManager::Instance().Load(StarKey(m_StarIndex), false) ? eState::TURN_ON : eState::TURN_OFF;
    if (m_StarState == eState::TURN_ON && Files::Exists(WishFile()))
        m_CurrentWish = AudioClip::LoadFile(Files::Folder() + "/" + WishFile());
    ShowState();
}

void MainMenuStar::ShowState() {
    if (m_StarSprite) m_StarSprite->SwitchSprite(m_StarState == eState::TURN_ON ? "FullStar" : "EmptyStar");
}

void MainMenuStar::SetState(eState state) {
    m_StarState = state;
    SaveManager::Instance().Save(StarKey(m_StarIndex), state == eState::TURN_ON);
    ShowState();
    Burst();
}

void MainMenuStar::Burst() {
    if (m_BurstParticleSystem) m_BurstParticleSystem->Play();
}

void MainMenuStar::TurnOn(std::shared_ptr<AudioClip> wish) {
    m_CurrentWish = std::move(wish);
    SetState(eState::TURN_ON);
    VOController::Instance().PlayVO(VOConstants::WIN_1STAR);
}

void MainMenuStar::Reset() {
    SetState(eState::TURN_OFF);
    Files::Delete(WishFile());
    m_CurrentWish = nullptr;
}

void MainMenuStar::OnButtonFire() {
    UIButton::OnButtonFire();
    AudioSource& voice = *FindComponent<AudioSource>();
    if (m_StarState != eState::TURN_ON || !m_CurrentWish || voice.IsPlaying()) return;
    voice.SetClip(m_CurrentWish);
    voice.Play();
    Burst();
}

void MainMenuStarController::Describe(Type<MainMenuStarController>& type) {
    type.Field("m_Stars", &MainMenuStarController::m_Stars);
}

void MainMenuStarController::OnCreate() {
    std::erase(m_Stars, nullptr);
    std::ranges::stable_sort(m_Stars, {}, [](const auto& star) { return star->StarIndex(); });
}

int MainMenuStarController::NbOfStarsTurnOn() const {
    return int(std::ranges::count(m_Stars, MainMenuStar::eState::TURN_ON,
                                  [](const auto& star) { return star->StarState(); }));
}

MainMenuStar* MainMenuStarController::GetNextStarToTurnOn() const {
    const auto next = std::ranges::find(m_Stars, MainMenuStar::eState::TURN_OFF,
                                        [](const auto& star) { return star->StarState(); });
    return next == m_Stars.end() ? nullptr : next->Get();
}

// --- The big star

void BigStar::Describe(Type<BigStar>& type) {
    type.Inherits<Subject>();
    type.Field("m_StarAnimation", &BigStar::m_StarAnimation);
    type.Field("m_MouthAnimation", &BigStar::m_MouthAnimation);
    type.Field("m_StarAppearAnimation", &BigStar::m_StarAppearAnimation);
    type.Field("m_MouthAppearAnimation", &BigStar::m_MouthAppearAnimation);
    type.Field("m_StarIdleAnimation", &BigStar::m_StarIdleAnimation);
    type.Field("m_MouthIdleAnimation", &BigStar::m_MouthIdleAnimation);
}

void BigStar::PlayAppearAnimation() {
    const auto play = [](const Ref<ClipPlayer>& player, const std::string& first, const std::string& then) {
        if (!player) return;
        if (!first.empty()) player->Play(first);
        if (!then.empty()) player->Queue(then);
    };
    if (m_StarAnimation)
        AudioManager::Instance().PlaySFX("Tobik_KT_SFX_Activity_ShootingStars_BigStarApparition");
    play(m_StarAnimation, m_StarAppearAnimation, m_StarIdleAnimation);
    play(m_MouthAnimation, m_MouthAppearAnimation, m_MouthIdleAnimation);
    m_CurrentState = eStates::APPEARING;
}

void BigStar::OnFrame() {
    if (PauseManager::Instance().IsPaused()) return;
    if (m_CurrentState != eStates::APPEARING) return;
    if (m_StarAnimation && m_StarAnimation->IsPlaying(m_StarAppearAnimation))
        return; // without one it is there at once
    m_CurrentState = eStates::IDLE;
    NotifyObservers(m_CurrentState);
}

// --- The ceremony

void MainMenuStarContext::Describe(Type<MainMenuStarContext>& type) {
    type.Inherits<CustomContext>();
    type.Field("m_BigStar", &MainMenuStarContext::m_BigStar);
    type.Field("m_StarController", &MainMenuStarContext::m_StarController);
}

void MainMenuStarsState::Describe(Type<MainMenuStarsState>& type) { type.Inherits<CustomState>(); }

MainMenuStarContext& MainMenuStarsState::Context() const {
    return *dynamic_cast<MainMenuStarContext*>(CurrentContext());
}

void StarsFadeInState::OnBegin() {
    MainMenuStarsState::OnBegin();
    m_StarFadeInCount = 0;
    FadeController& fades = FadeController::Instance();
    for (const auto& star : Context().Stars().Stars())
        if (fades.FadeToColor(FadeController::WHITE, STAR_FADE_IN_TIME, &star->Self(), 1, 0))
            ++m_StarFadeInCount;
    if (m_StarFadeInCount == 0)
        m_IsDone = true;
    else
        fades.m_FadeToComplete.Add(this, &StarsFadeInState::OnFaded);
}

void StarsFadeInState::OnFaded(SceneObject* faded) {
    if (faded && faded->FindComponent<MainMenuStar>() && --m_StarFadeInCount == 0) m_IsDone = true;
}

void StarsFadeInState::OnEnd() {
    MainMenuStarsState::OnEnd();
    FadeController::Instance().m_FadeToComplete.Remove(this, &StarsFadeInState::OnFaded);
}

void MegaStarState::Describe(Type<MegaStarState>& type) {
    type.Inherits<MainMenuStarsState>();
    type.Field("m_BigStarPosition", &MegaStarState::m_BigStarPosition);
}

void MegaStarState::OnBegin() {
    MainMenuStarsState::OnBegin();
    AudioManager::Instance().StopMusic();
    BigStar* star = Context().GetBigStar();
    if (!star) {
        m_IsDone = true;
        return;
    }
    star->RegisterObserver(this);
    star->Self().SetActive(true);
    if (m_BigStarPosition) star->Self().SetPosition(m_BigStarPosition->Position());
    star->PlayAppearAnimation();
}

void MegaStarState::OnNotify(ISubject* subject, const Value& args) {
    MainMenuStarsState::OnNotify(subject, args);
    if (args.Is(BigStar::eStates::IDLE)) m_IsDone = true;
}

void MegaStarState::OnEnd() {
    MainMenuStarsState::OnEnd();
    if (BigStar* star = Context().GetBigStar()) star->UnregisterObserver(this);
}

void WishState::Describe(Type<WishState>& type) {
    type.Inherits<MainMenuStarsState>();
    type.Field("m_Microphone", &WishState::m_Microphone);
}

void WishState::OnBegin() {
    MainMenuStarsState::OnBegin();
    OnMicrophoneDenied();
}

void WishState::OnMicrophoneDenied() {
    m_IsDone = true;
    const Camera* camera = CameraManager::Instance().MainCamera();
    if (!m_Microphone || !camera) return;
    float height = 0;
    for (const Renderer* renderer : m_Microphone->FindAllInChildren<Renderer>())
        height = std::max(height, renderer->WorldBounds().Size().y);
    const Vector3 place = m_Microphone->LocalPosition();
    InterpolationAnimation::InterpolateObject(*m_Microphone, {place.x, -height / 2 - camera->Size(), place.z},
                                              Vector3(0), Vector3(1), MICROPHONE_RAISING_DURATION,
                                              InterpolationAnimation::EaseInOutType::Cubique, nullptr)
        .StartAnimation();
}

StarRevealState::StarRevealState()
    : m_WaitTimer(END_TIME_BUFFER) {
    m_WaitTimer.m_OnDone.Add(this, &StarRevealState::OnWaitTimerDone);
}

void StarRevealState::OnBegin() {
    MainMenuStarsState::OnBegin();
    const MainMenuStar* next = Context().Stars().GetNextStarToTurnOn();
    BigStar* star = Context().GetBigStar();
    if (!next || !star) return OnArrived();
    const SceneObject& target = next->Self();
    SceneObject& object = star->Self();
    const Vector3 scale = target.Scale() * BIG_STAR_TARGET_SCALE;
    Tweens::Kill(&object);
    Tweens::Move(object, target.Position() - Vector3(0, 0, 1), BIG_STAR_MOVE_TIME)
        .Ease(eEase::IN_OUT_CUBIC)
        .OnComplete({this, &StarRevealState::OnArrived});
    Tweens::RotateLocal(object, target.LocalAngles(), BIG_STAR_MOVE_TIME).Ease(eEase::IN_OUT_CUBIC);
    Tweens::Scale(object, {scale.x, scale.y, 1}, BIG_STAR_MOVE_TIME).Ease(eEase::IN_OUT_CUBIC);
}

void StarRevealState::OnArrived() {
    if (BigStar* star = Context().GetBigStar()) star->Self().SetActive(false);
    // Another device's stars may have arrived during the flight.
    if (MainMenuStar* next = Context().Stars().GetNextStarToTurnOn()) next->TurnOn(Context().CurrentWish);
    ActivityManager::SetStarOwed(false);
    m_WaitTimer.Start();
    if (Context().Stars().NbOfStarsTurnOn() != NUMBER_OF_STARS) return;
    VOController::Instance().PlayVO(VOConstants::WIN_7STARS_PART1);
    VOController::Instance().PlayVO(VOConstants::WIN_7STARS_PART2);
}

std::string StarRevealState::GetNextStateId() const {
    return Context().Stars().AllStarsTurnOn() ? "ALL_STARS_COMPLETED_STATE" : "DEFAULT_STATE";
}

void AllStarsCompletedState::Describe(Type<AllStarsCompletedState>& type) {
    type.Inherits<MainMenuStarsState>();
    type.Field("PlayButton", &AllStarsCompletedState::PlayButton);
    type.Field("m_Celebration", &AllStarsCompletedState::m_Celebration);
}

void AllStarsCompletedState::OnBegin() {
    MainMenuStarsState::OnBegin();
    m_StarExplosionCount = 0;
    for (const Ref<MainMenuStar>& star : Context().Stars().Stars()) {
        if (star->StarState() != MainMenuStar::eState::TURN_ON) continue;
        SaveManager::Instance().Save(StarKey(star->StarIndex()),
                                     false); // the new week begins with none, or not at all
        Tweens::PunchScale(star->Self(), EXPLOSION, EXPLOSION_DURATION, 4, 0.5f)
            .Delay(DELAY_BEFORE_EXPLOSIONS + DELAY_BETWEEN_EXPLOSION * float(m_StarExplosionCount++))
            .OnStart({star.Get(), &MainMenuStar::Reset})
            .OnComplete({this, &AllStarsCompletedState::OnExploded});
    }
    if (m_StarExplosionCount == 0) m_IsDone = true;
    if (m_Celebration) m_Celebration->Play();
    if (PlayButton) PlayButton->SetActive(false);
}

void AllStarsCompletedState::OnExploded() {
    if (--m_StarExplosionCount == 0) m_IsDone = true;
}

void AllStarsCompletedState::OnEnd() {
    MainMenuStarsState::OnEnd();
    if (PlayButton) PlayButton->SetActive(true);
}

void DefaultState::OnBegin() {
    MainMenuStarsState::OnBegin();
    OfferPlace(AdvertisementLocationName::PAYOFF);
}

// --- The view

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
    for (const char* key : {LAUNCH_COUNT, BACK_FROM_GAME_COUNT}) SaveManager::Instance().AddEncryptedKey(key);
    m_PreviousScene = FlowManager::Instance().LastActiveViewKey();
}

void MainMenuView::OnDestroy() {
    View::OnDestroy();
    if (!PersistentBackground::IsInstanceNull()) PersistentBackground::Instance()->Hide();
}

MainMenuView::eEntry MainMenuView::Entry(const std::string& action) const {
    if (!HasParameter(ActionNode::FROM_PARAM)) return eEntry::OTHER;
    if (m_PreviousScene == "NATIVE_MOVIE_PLAYER" && action == "CLOSE_MAIN_MENU")
        return eEntry::ROUTINE_COMPLETED;
    if (m_PreviousScene == "LANDING_PAGE" || m_PreviousScene.starts_with("ADVERTISEMENT_")) // which may stand between them
        return eEntry::LAUNCH;
    if (m_PreviousScene == GameConstants::PLAY_MENU_VIEW_KEY && action == "CLOSE") return eEntry::BACK_BUTTON;
    return eEntry::OTHER;
}

// The ceremony is held after the evening's film, and also when the game was closed before it was over: a star that was
// earned is lit, and a full week bursts.
void MainMenuView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    PlumoNetworkHubButtonManager::ReloadConfiguration();
    m_Entry = Entry(GetParameter(ActionNode::ACTION_PARAM).Or(std::string()));
    if (auto* context = dynamic_cast<MainMenuStarContext*>(m_StarStateMachine.Get())) {
        const bool isFull = context->Stars().AllStarsTurnOn();
        if (isFull || m_Entry == eEntry::ROUTINE_COMPLETED || ActivityManager::IsStarOwed())
            m_Ceremony = isFull ? "ALL_STARS_COMPLETED_STATE" : "FADE_IN_STATE";
        if (!isFull && !m_Ceremony.empty()) HideStars(context->Stars());
    }
    if (!m_Ceremony.empty()) HideAll();
    if (m_Entry == eEntry::ROUTINE_COMPLETED)
        FadeController::Instance().FadeFromColor(NIGHT, NIGHT_FADE_TIME, nullptr, 0, 1);
    if (m_Entry == eEntry::LAUNCH) {
        Telemetry::MainMenuSession_Start();
        Telemetry::MainMenuSession_User_Type("PAID_USER");
        SaveManager::Instance().Count(LAUNCH_COUNT);
        OfferPlace(AdvertisementLocationName::LAUNCH);
    } else if (m_Entry == eEntry::BACK_BUTTON) {
        SaveManager::Instance().Count(BACK_FROM_GAME_COUNT);
        OfferPlace(AdvertisementLocationName::MAIN_MENU);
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
        if (!object) continue;
        m_Hidden.emplace_back(&object->AddComponent<GroupFade>());
        m_Hidden.back()->SetAlpha(0);
    }
}

// They fade in first.
void MainMenuView::HideStars(const MainMenuStarController& stars) {
    for (const Ref<MainMenuStar>& star : stars.Stars())
        if (auto* renderer = star->FindInChildren<MeshRenderer>(true)) renderer->SetAlpha(0);
}

void MainMenuView::OnViewOpened() {
    View::OnViewOpened();
    PlumoStudios::Utilities::DeepLinks::DeepLinkManager::
        PrewarmInstance(); // from now on links have somewhere to lead
    if (m_Ceremony.empty()) {
        if (m_Entry != eEntry::OTHER || m_PreviousScene == "SETTINGS") ShowHubButton();
        if (m_Entry == eEntry::LAUNCH) PlayWelcomeVO();
        if (m_Entry == eEntry::ROUTINE_COMPLETED) RateThisAppManager::Instance().TriggerPopup();
        return;
    }
    TouchManager::Instance().SetIsHandlingTouches(false);
    m_StarStateMachine->SetCurrentState(m_Ceremony);
}

void MainMenuView::OnFocusGain() {
    View::OnFocusGain();
    PlumoNetworkHubButtonManager::ReloadConfiguration();
    ShowHubButton();
    ResumeMusic();
    if (m_StarStateMachine)
        if (auto* wish = dynamic_cast<WishState*>(m_StarStateMachine->GetState("WISH_STATE")))
            wish->OnMicrophoneDenied();
}

// The ceremony is over: the rest of the garden comes back.
void MainMenuView::OnNotify(ISubject* subject, const Value& args) {
    View::OnNotify(subject, args);
    const auto* state = args.As<DefaultState*>();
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
    for (const Ref<GroupFade>& hidden : m_Hidden)
        if (hidden) hidden->SetAlpha(m_RevealTimer.Ratio());
}

void MainMenuView::OnFocus(bool) { PlumoNetworkHubButtonManager::ReloadConfiguration(); }

void MainMenuView::ShowHubButton() { PlumoNetworkHubButtonManager::Instance().ShowHubButton("MainMenu"); }

void MainMenuView::PlayWelcomeVO() { VOController::Instance().PlayVO(VOConstants::WELCOME); }

} // namespace Plumo
