#include "flow/activity_view.h"

#include "core/time/pause_manager.h"
#include "engine/motion/clip.h"
#include "engine/motion/clip_player.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "flow/activity_book.h"
#include "flow/fade_controller.h"
#include "flow/flow_manager.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "network/button/hub_button_manager.h"
#include "presentation/motion/animation_components.h"
#include "presentation/touch/touch_manager.h"
#include "services/saving/save_manager.h"

#include <algorithm>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(ActivityView)
REGISTER_TYPE(IntroState)
REGISTER_TYPE(GameState)
REGISTER_TYPE(MiniGameState)
REGISTER_TYPE(PulseHint)
REGISTER_TYPE(IdleCharacter)

namespace {

constexpr float STEP_FADE = 1;

void FadeFromWhite(float seconds) {
    FadeController::Instance().FadeFromColor(FadeController::WHITE, seconds, nullptr, 0, 1);
}
void FadeToWhite(float seconds) {
    FadeController::Instance().FadeToColor(FadeController::WHITE, seconds, nullptr, 1, 0);
}
void SetTouches(bool areOn) { TouchManager::Instance().SetIsHandlingTouches(areOn); }

} // namespace

void ActivityView::Describe(Type<ActivityView>& type) {
    type.Inherits<View>();
    type.Field("m_TobikAssets", &ActivityView::m_TobikAssets);
    type.Field("m_MirraAssets", &ActivityView::m_MirraAssets);
}

void ActivityView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    if (const auto machine = Resources::Load<Template>(ACTIVITY_CONTEXT_PREFAB_PATH)) {
        m_CurrentContext = Instantiate<CustomContext>(*machine, &Self());
        m_CurrentContext->RegisterObserver(this);
        m_CurrentContext->SetCurrentState(MiniGameStates::INTRO_STATE);
    } else {
        Log::Error(std::string("The activity's states are missing: ") + ACTIVITY_CONTEXT_PREFAB_PATH);
    }
    ChooseActivity();
    ToggleCharacter();
    PlayMusic();
    if (m_Book && !m_Book->IsTimedFromBegin) m_Book->Events.TimeStart();
}

void ActivityView::ChooseActivity() {
    if (const auto* activity = GetParameter(GameConstants::ACTIVITY_KEY).As<const TobikKT::ActivityRef*>()) {
        m_CurrentActivity = *activity;
    } else {
        const TobikKT::Activities& all = ActivityManager::Instance().AllActivities();
        const auto found =
            std::ranges::find(all, Key(), [](const auto& record) { return NameOf(record->ActivityEnum); });
        if (found != all.end()) m_CurrentActivity = std::make_shared<TobikKT::Activity>(**found);
    }
    if (!m_CurrentActivity) return;
    m_CurrentCharacter = m_CurrentActivity->Character;
    auto& moreApps = PlumoNetwork::Hub::Button::PlumoNetworkHubButtonManager::Instance();
    if (m_CurrentActivity->MoreAppsLocation == GameEnums::eMoreAppsLocation::NONE)
        moreApps.RemovePlumoNetworkHubButton(true);
    else
        moreApps.ShowHubButton("InGame");
    m_Book = ActivityBook::Find(*m_CurrentActivity);
}

void ActivityView::PlayMusic() const {
    AudioManager& audio = AudioManager::Instance();
    audio.SetMusicAsLooping(true);
    if (m_CurrentActivity && m_CurrentActivity->ActivityEnum == TobikKT::eActivities::LULLABY)
        audio.StopMusic();
    else
        audio.PlayMusic(GenericFunctions::GetRandomInGameMusic());
}

void ActivityView::ToggleCharacter() {
    if (m_TobikAssets) m_TobikAssets->SetActive(m_CurrentCharacter == TobikKT::eCharacters::TOBIK);
    if (m_MirraAssets) m_MirraAssets->SetActive(m_CurrentCharacter == TobikKT::eCharacters::MIRRA);
}

// The view counts as opened when the game begins, not while it is still white.
void ActivityView::StartOpeningSequence() {
    const CustomState* state = m_CurrentContext ? m_CurrentContext->CurrentState() : nullptr;
    if (!m_CurrentContext || (state && state->StateId() == MiniGameStates::GAME_STATE))
        View::StartOpeningSequence();
}

void ActivityView::OnNotify(ISubject* subject, const Value& args) {
    View::OnNotify(subject, args);
    const auto* state = args.As<GameState*>();
    if (!state || subject != static_cast<ISubject*>(m_CurrentContext.Get())) return;
    if (state->IsDone()) return GoToPlayMenu();
    if (State() == eStateId::OPENING) StartOpeningSequence();
    OnGameBegin();
}

// --- The book

void ActivityView::OnGameBegin() {
    if (!m_Book) return;
    if (m_Book->IsTimedFromBegin) m_Book->Events.TimeStart();
    for (const sVOLine* line : m_Book->Launch)
        if (line) VOController::Instance().PlayVO(*line);
}

void ActivityView::FinishStep() {
    PlayPraiseVO();
    CountStep();
}

void ActivityView::CountStep() {
    IncrementNumberOfStepsCompeted();
    if (m_Book && m_Book->Log != eStepLog::AT_CLOSE) LogSteps();
}

void ActivityView::LogSteps() const {
    m_Book->Events.StepsComplete(std::to_string(m_NumberOfStepsCompleted));
}

void ActivityView::PlayPraiseVO() const {
    if (m_Book) VOController::Instance().PlayShuffledVO(m_Book->Praise);
}
void ActivityView::PlayEndVO() const {
    if (m_Book) VOController::Instance().PlayShuffledVO(m_Book->End);
}

// --- The way out

void ActivityView::FinishGame(SingleAnimationWrapper* stars, float secondsAfterStars) {
    Complete();
    PlayEndVO();
    if (stars)
        stars->Play({this, &ActivityView::GameEnd}, nullptr, {}, secondsAfterStars);
    else
        GameEnd();
}

void ActivityView::Complete() {
    if (std::exchange(m_IsFinished, true)) return;
    if (m_CurrentActivity) ActivityManager::Instance().Complete(m_CurrentActivity);
    if (m_Book && m_Book->Log == eStepLog::AT_CLOSE) IncrementNumberOfStepsCompeted();
    const std::string name = m_CurrentActivity ? m_CurrentActivity->ActivityName : Name();
    Telemetry::InGameActivity_Payoff_Received();
    Telemetry::InGameActivity_Complete(name);
    Telemetry::InGameActivity_Complete_Paid(name);
}

void ActivityView::GameEnd(const Value&) {
    if (std::exchange(m_HasGameEnded, true)) return;
    Complete();
    VOController& voice = VOController::Instance();
    if (voice.CanPlayVO())
        StartEndSequence();
    else
        voice.m_OnQueuedVOsEnded.Add(this, &ActivityView::StartEndSequence);
}

void ActivityView::StopListening() {
    if (!VOController::IsInstanceNull())
        VOController::Instance().m_OnQueuedVOsEnded.Remove(this, &ActivityView::StartEndSequence);
}

void ActivityView::StartEndSequence() {
    StopListening();
    FadeToWhite(GameConstants::Get(GameConstants::SCENES_FADE_DURATION));
    FadeController::Instance().m_FadeToComplete.Add(this, &ActivityView::OnFadedOut);
    SetTouches(false);
}

void ActivityView::OnFadedOut(SceneObject* faded) {
    if (faded != FadeController::Instance().FadePlane()) return; // things of the activity fade too
    FadeController::Instance().m_FadeToComplete.Remove(this, &ActivityView::OnFadedOut);
    SetTouches(true);
    CustomState* state = m_CurrentContext ? m_CurrentContext->GetState(MiniGameStates::GAME_STATE) : nullptr;
    if (state)
        state->SetDone(true);
    else
        GoToPlayMenu();
}

void ActivityView::GoToPlayMenu() {
    FlowManager::Instance().TriggerAction(GameConstants::GO_TO_PLAY_MENU_ACTION);
}

// What was played to its end is told to the house map on every way there, also on that of the home button while the last
// words are still spoken.
bool ActivityView::OnTriggerAction(const std::string& action, Table& parameters) {
    if (m_IsFinished && action == GameConstants::GO_TO_PLAY_MENU_ACTION) {
        const bool isAll = ActivityManager::Instance().IsRoutineCompleted();
        parameters.Set(isAll ? GameConstants::NEW_ACHIEVEMENT : GameConstants::ACTIVITY_COMPLETE, {});
    }
    return View::OnTriggerAction(action, parameters);
}

// Back from the question whether to leave.
void ActivityView::OnFocusGain() {
    View::OnFocusGain();
    if (GetParameter(ActionNode::FROM_PARAM).Is("MENU_VALIDATION_POPUP") &&
        GetParameter(ActionNode::ACTION_PARAM).Is("OK"))
        FlowManager::Instance().TriggerAction(GameConstants::GO_TO_PLAY_MENU_ACTION);
}

void ActivityView::OnLeft() {
    View::OnLeft();
    StopListening();
    VOController::Instance().StopVO();
    AudioManager::Instance().StopMusic();
    if (!m_Book) return;
    m_Book->Events.TimeEnd();
    if (m_Book->Log != eStepLog::EACH) LogSteps();
}

void ActivityView::OnDestroy() {
    View::OnDestroy();
    if (m_CurrentContext) m_CurrentContext->UnregisterObserver(this);
    StopListening();
}

// --- States

void IntroState::OnBegin() {
    CustomState::OnBegin();
    FadeFromWhite(GameConstants::Get(GameConstants::SCENES_FADE_DURATION));
    FadeController::Instance().m_FadeFromComplete.Add(this, &IntroState::OnFadedIn);
    SetTouches(false);
}

void IntroState::OnFadedIn(SceneObject* faded) {
    if (faded != FadeController::Instance().FadePlane()) return;
    FadeController::Instance().m_FadeFromComplete.Remove(this, &IntroState::OnFadedIn);
    SetTouches(true);
    m_IsDone = true;
}

void IntroState::OnEnd() {
    CustomState::OnEnd();
    if (!FadeController::IsInstanceNull())
        FadeController::Instance().m_FadeFromComplete.Remove(this, &IntroState::OnFadedIn);
}

void MiniGameState::OnBegin() {
    CustomState::OnBegin();
    Self().SetActive(true);
    MiniGameBegin();
}

void MiniGameState::OnEnd() {
    CustomState::OnEnd();
    StopListening();
    Self().SetActive(false);
}

void MiniGameState::MiniGameBegin() {
    FadeFromWhite(STEP_FADE);
    FadeController::Instance().m_FadeFromComplete.Replace(this, &MiniGameState::OnFadedIn);
    SetTouches(false);
}

// Things of the activity fade, too: only the full screen's fade counts.
void MiniGameState::OnFadedIn(SceneObject* faded) {
    if (faded != FadeController::Instance().FadePlane()) return;
    StopListening();
    MiniGameReady(faded);
}

void MiniGameState::MiniGameReady(SceneObject*) { SetTouches(true); }

void MiniGameState::MiniGameDone(const Value&) {
    if (std::exchange(m_StateOver, true)) return;
    FadeToWhite(STEP_FADE);
    FadeController::Instance().m_FadeToComplete.Replace(this, &MiniGameState::OnFadedOut);
    SetTouches(false);
}

void MiniGameState::OnFadedOut(SceneObject* faded) {
    if (faded != FadeController::Instance().FadePlane()) return;
    StopListening();
    GoToNextState(faded);
}

void MiniGameState::GoToNextState(SceneObject*) {
    m_IsDone = true;
    SetTouches(true);
}

void MiniGameState::StopListening() {
    if (FadeController::IsInstanceNull()) return;
    FadeController::Instance().m_FadeFromComplete.Remove(this, &MiniGameState::OnFadedIn);
    FadeController::Instance().m_FadeToComplete.Remove(this, &MiniGameState::OnFadedOut);
}

void MiniGameState::OnDestroy() {
    CustomState::OnDestroy();
    StopListening();
}

// --- Things that take turns

void CharacterItem::Describe(Type<CharacterItem>& type) {
    type.Field("m_key", &CharacterItem::m_key);
    type.Field("m_Data", &CharacterItem::m_Data);
    type.Field("m_Character", &CharacterItem::m_Character);
}

const CharacterItem& CharacterItem::GetRandomItem(const std::vector<CharacterItem>& items) {
    if (items.empty()) throw ArgumentError("there is no item to choose");
    SaveManager& saved = SaveManager::Instance();
    std::vector<const CharacterItem*> fresh;
    for (const CharacterItem& item : items)
        if (!saved.Load(item.m_key, false)) fresh.push_back(&item);
    if (fresh.size() <= 1) { // the last one of a turn is never the first of the next
        for (const CharacterItem& item : items) saved.Save(item.m_key, false);
        if (fresh.empty())
            for (const CharacterItem& item : items) fresh.push_back(&item);
    }
    const CharacterItem& chosen = *Random::Pick(fresh);
    saved.Save(chosen.m_key, true);
    return chosen;
}

// --- Hints and idling

void PulseHint::Describe(Type<PulseHint>& type) {
    type.Field("m_HintAnimation", &PulseHint::m_HintAnimation);
    type.Field("m_HintAnimationName", &PulseHint::m_HintAnimationName);
    type.Field("m_InactivityDelay", &PulseHint::m_InactivityDelay);
}

void PulseHint::StartHint(float delay) {
    if (m_HintPlaying) StopHint(); // half a pulse is no place to come back to
    m_InitialPosition = Self().LocalPosition();
    m_InitialScale = Self().LocalScale();
    m_InitialAngles = Self().LocalAngles();
    m_Timer = delay;
    m_Stopped = false;
}

void PulseHint::StopHint() {
    if (m_HintPlaying && m_HintAnimation && m_HintAnimation->IsPlaying(m_HintAnimationName)) {
        m_HintAnimation->Rewind(m_HintAnimationName); // rings and hands of a pulse are gone where it begins
        m_HintAnimation->Sample();
    }
    if (m_HintAnimation) m_HintAnimation->Stop();
    m_Stopped = true;
    if (!std::exchange(m_HintPlaying, false)) return;
    Self().SetLocalPosition(m_InitialPosition);
    Self().SetLocalScale(m_InitialScale);
    Self().SetLocalAngles(m_InitialAngles);
}

float PulseHint::Length() const {
    const auto* clip = m_HintAnimation ? m_HintAnimation->Find(m_HintAnimationName) : nullptr;
    return clip ? clip->Length() : 0;
}

void PulseHint::StartAnimation() {
    if (!m_HintAnimation || m_HintAnimationName.empty() || !m_HintAnimation->HasClip(m_HintAnimationName) ||
        m_HintAnimation->IsPlaying(m_HintAnimationName))
        return;
    m_HintAnimation->Play(m_HintAnimationName);
    m_HintPlaying = true;
}

void PulseHint::OnFrame() {
    if (m_Stopped || PauseManager::Instance().IsPaused()) return;
    if (m_HintPlaying) {
        if (m_HintAnimation && m_HintAnimation->IsPlaying(m_HintAnimationName)) return;
        m_HintPlaying = false;
        m_Timer = m_InactivityDelay;
    } else if (m_Timer < 0) {
        StartAnimation();
    } else {
        m_Timer -= Clock::Delta();
    }
}

void IdleCharacter::Describe(Type<IdleCharacter>& type) {
    type.Field("m_DynamicCharacterAnimationName", &IdleCharacter::m_DynamicCharacterAnimationName);
    type.Field("m_StaticCharacterAnimationName", &IdleCharacter::m_StaticCharacterAnimationName);
    type.Field("m_MinimumStaticTime", &IdleCharacter::m_MinimumStaticTime);
    type.Field("m_MaximumStaticTime", &IdleCharacter::m_MaximumStaticTime);
    type.Field("m_Animation", &IdleCharacter::m_Animation);
}

void IdleCharacter::Rest() {
    if (m_Animation) m_Animation->Play(m_StaticCharacterAnimationName);
    m_Timer = Random::Float(m_MinimumStaticTime, m_MaximumStaticTime);
}

void IdleCharacter::OnCreate() {
    if (!m_StaticCharacterAnimationName.empty()) Rest();
}

void IdleCharacter::OnFrame() {
    if (m_IsStopped || !m_Animation || PauseManager::Instance().IsPaused()) return;
    const bool rests = !m_StaticCharacterAnimationName.empty();
    const bool isMoving = m_Animation->IsPlaying(m_DynamicCharacterAnimationName);
    if (rests && !isMoving && !m_Animation->IsPlaying(m_StaticCharacterAnimationName)) Rest();
    if (rests && !m_Animation->IsPlaying(m_StaticCharacterAnimationName)) return;
    if (m_Timer > 0) {
        m_Timer -= Clock::Delta();
        return;
    }
    m_Animation->Play(m_DynamicCharacterAnimationName);
    if (rests) return;
    m_Timer = Random::Float(m_MinimumStaticTime, m_MaximumStaticTime);
    if (const auto* clip = m_Animation->Find(m_DynamicCharacterAnimationName)) m_Timer += clip->Length();
}

void IdleCharacter::Stop() {
    m_IsStopped = true;
    if (m_Animation) m_Animation->Stop();
}

} // namespace Plumo
