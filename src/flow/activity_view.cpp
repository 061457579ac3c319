/*
 * Takes an activity from loading to the return to the house map, with its telemetry, voice lines
 * and music. OnViewLoaded starts the state machine with the intro and chooses the record; the
 * machine's notification about GameState then begins the game. FinishGame or GameEnd closes it:
 * the activity is completed, queued voice lines run out, the screen fades to white, and GameState
 * is set to done, which leads back to the map. Two flags, m_IsFinished and m_HasGameEnded, let
 * completion and closing happen once each, however many callers ask for them.
 */
#include "flow/activity_view.h"

#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "flow/activity_metadata.h"
#include "flow/activity_states.h"
#include "flow/fade_controller.h"
#include "flow/flow_manager.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"
#include "presentation/touch/touch_manager.h"
#include "services/configuration/tunables.h"

#include <algorithm>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(ActivityView)

void ActivityView::Describe(Type<ActivityView>& type) {
    type.Inherits<View>();
    type.Field("m_TobikAssets", &ActivityView::m_TobikAssets);
    type.Field("m_MirraAssets", &ActivityView::m_MirraAssets);
    type.Field("m_MiniGameContext", &ActivityView::m_MiniGameContext);
}

void ActivityView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    if (const auto machine = Resources::Load<Template>(ACTIVITY_CONTEXT_PREFAB_PATH)) {
        m_CurrentContext = Instantiate<CustomContext>(*machine, &Owner());
        // Registered before the first state is set, so that the view misses no notification.
        m_CurrentContext->RegisterObserver(this);
        m_CurrentContext->SetCurrentState(MiniGameStates::INTRO_STATE);
    } else {
        Log::Error(std::string("The activity's states are missing: ") + ACTIVITY_CONTEXT_PREFAB_PATH);
    }
    for (auto* state : Owner().FindAllInChildren<MiniGameState>(true)) state->AssignViewToMiniGameState(this);
    // Comes before the next three steps, which use the character, the activity and the metadata
    // that it sets.
    ChooseActivity();
    ToggleCharacter();
    PlayMusic();
    if (m_Metadata && !m_Metadata->IsTimedFromBegin) m_Metadata->Events.TimeStart();
}

void ActivityView::ChooseActivity() {
    // The record that StartActivity has sent is shared with the routine, so completing it here
    // completes it there.
    if (const auto* activity = GetParameter(GameConstants::ACTIVITY_KEY).As<const TobikKT::ActivityRef*>()) {
        m_CurrentActivity = *activity;
    } else {
        const TobikKT::Activities& all = ActivityManager::Instance().AllActivities();
        const auto found =
            std::ranges::find(all, Key(), [](const auto& record) { return NameOf(record->ActivityEnum); });
        // Opened without a record: takes the catalogue's first one of this kind. It is a copy, so
        // that playing it doesn't mark the catalogue's own.
        if (found != all.end()) m_CurrentActivity = std::make_shared<TobikKT::Activity>(**found);
    }
    if (!m_CurrentActivity) return;
    m_CurrentCharacter = m_CurrentActivity->Character;
    // Runs before the metadata is looked up, so overrides can't rely on m_Metadata or m_VoiceLines
    // yet.
    OnActivityChosen(*m_CurrentActivity);
    m_Metadata = ActivityMetadata::Find(*m_CurrentActivity);
    if (!m_Metadata)
        Log::Warning(m_CurrentActivity->ActivityName +
                     " has no line in activity_metadata.cpp: its time and its steps aren't reported");
    // For an unlisted variant, praise and end lines come from the kind's first entry. m_Metadata
    // stays null, so telemetry and launch lines are left out.
    m_VoiceLines = m_Metadata ? m_Metadata : &ActivityMetadata::FirstOf(m_CurrentActivity->ActivityEnum);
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
    // Does nothing during the intro; OnNotify calls this again when the game begins. Without a
    // state machine there is no intro to wait for, and the view opens at once.
    if (!m_CurrentContext || (state && state->StateId() == MiniGameStates::GAME_STATE))
        View::StartOpeningSequence();
}

void ActivityView::OnNotify(ISubject* subject, const Value& args) {
    View::OnNotify(subject, args);
    const auto* state = args.As<GameState*>();
    if (!state || subject != static_cast<ISubject*>(m_CurrentContext.Get())) return;
    // GameState is reported both when it begins and when it is done; the second time leads out of
    // the activity.
    if (state->IsDone()) return GoToPlayMenu();
    if (State() == eStateId::OPENING) StartOpeningSequence();
    OnGameBegin();
}

// --- Telemetry and voice lines

void ActivityView::OnGameBegin() {
    if (!m_Metadata) return;
    if (m_Metadata->IsTimedFromBegin) m_Metadata->Events.TimeStart();
    // An entry with fewer than two launch lines has null pointers in the rest of the array.
    for (const sVOLine* line : m_Metadata->Launch)
        // Waits for the icon's voice line, which may still play.
        if (line) VOController::Instance().PlayVO(line->Queued());
}

void ActivityView::FinishStep() {
    PlayPraiseVO();
    CountStep();
}

void ActivityView::CountStep() {
    IncrementNumberOfStepsCompeted();
    // With AT_CLOSE the steps are counted but not sent; OnUnload reports the number.
    if (m_Metadata && m_Metadata->Log != eStepLog::AT_CLOSE) LogSteps();
}

void ActivityView::LogSteps() const {
    // Sends the running total: the third step reports 3. Needs m_Metadata, which the callers
    // check.
    m_Metadata->Events.StepsComplete(std::to_string(m_NumberOfStepsCompleted));
}

void ActivityView::PlayPraiseVO() const {
    if (m_VoiceLines) VOController::Instance().PlayShuffledVO(m_VoiceLines->Praise);
}
void ActivityView::PlayEndVO() const {
    if (!m_VoiceLines || m_VoiceLines->End.empty()) return;
    const sVOLine& line = VOController::PickLine(m_VoiceLines->End);
    if (line.Kind == eVOKind::QUEUED)
        VOController::Instance().PlayVO(line);
    else
        VOController::Instance().PlayNextVO(line); // let an instruction that still plays finish first
}

// --- The closing sequence

void ActivityView::FinishGame(SingleAnimationWrapper* stars, float secondsAfterStars) {
    // Completes before the stars and the last line are over, so that leaving meanwhile still
    // counts as finished in OnTriggerAction.
    Complete();
    PlayEndVO();
    if (stars)
        stars->Play({this, &ActivityView::GameEnd}, nullptr, {}, secondsAfterStars);
    else
        GameEnd();
}

void ActivityView::Complete() {
    // FinishGame and GameEnd both come here; the flag keeps the telemetry from being sent twice.
    if (std::exchange(m_IsFinished, true)) return;
    if (m_CurrentActivity) ActivityManager::Instance().Complete(m_CurrentActivity);
    // For these activities the whole game is the step, so a game without counted steps goes from 0
    // to 1 here.
    if (m_Metadata && m_Metadata->Log == eStepLog::AT_CLOSE) IncrementNumberOfStepsCompeted();
    const std::string name = m_CurrentActivity ? m_CurrentActivity->ActivityName : Name();
    Telemetry::InGameActivity_Payoff_Received();
    Telemetry::InGameActivity_Complete(name);
    Telemetry::InGameActivity_Complete_Paid(name);
}

void ActivityView::GameEnd(const Value&) {
    if (std::exchange(m_HasGameEnded, true)) return;
    // Does the work for activities that call GameEnd without FinishGame, and nothing after
    // FinishGame.
    Complete();
    VOController& voice = VOController::Instance();
    if (voice.CanPlayVO())
        StartEndSequence();
    else
        voice.m_OnQueuedVOsEnded.Add(this, &ActivityView::StartEndSequence);
}

void ActivityView::StartEndSequence() {
    // Removed first, or the end of a later queue would start the fade again.
    VOController::Instance().m_OnQueuedVOsEnded.Remove(this, &ActivityView::StartEndSequence);
    FadeController& fades = FadeController::Instance();
    fades.FadeToColor(FadeController::WHITE, GameConstants::Get(GameConstants::SCENES_FADE_DURATION));
    fades.m_FadeToComplete.Add(this, &ActivityView::OnFadedOut);
    TouchManager::Instance().SetIsHandlingTouches(false);
}

void ActivityView::OnFadedOut(SceneObject* faded) {
    // Objects of the activity raise this event, too.
    if (faded != FadeController::Instance().FadePlane()) return;
    FadeController::Instance().m_FadeToComplete.Remove(this, &ActivityView::OnFadedOut);
    // StartEndSequence has turned touches off for the fade; the next view needs them again.
    TouchManager::Instance().SetIsHandlingTouches(true);
    CustomState* state = m_CurrentContext ? m_CurrentContext->GetState(MiniGameStates::GAME_STATE) : nullptr;
    // Leaves by way of the state machine: its notification that GameState is done makes OnNotify
    // call GoToPlayMenu. Without that state the view goes there itself.
    if (state)
        state->SetDone(true);
    else
        GoToPlayMenu();
}

void ActivityView::GoToPlayMenu() {
    FlowManager::Instance().TriggerAction(GameConstants::GO_TO_PLAY_MENU_ACTION);
}

// Tells the house map that the activity was completed, also when the child leaves by the home button while the last
// voice line still plays.
bool ActivityView::OnTriggerAction(const std::string& action, Table& parameters) {
    if (m_IsFinished && action == GameConstants::GO_TO_PLAY_MENU_ACTION) {
        // Complete has already marked this activity, so the evening's last one is included and
        // gives NEW_ACHIEVEMENT instead of ACTIVITY_COMPLETE. It is also true when there is no
        // routine.
        const bool isAll = ActivityManager::Instance().IsRoutineCompleted();
        parameters.Set(isAll ? GameConstants::NEW_ACHIEVEMENT : GameConstants::ACTIVITY_COMPLETE, {});
    }
    return View::OnTriggerAction(action, parameters);
}

// Returns to the house map after a pop-up has confirmed it.
void ActivityView::OnFocusGain() {
    View::OnFocusGain();
    if (GetParameter(ActionNode::FROM_PARAM).Is("MENU_VALIDATION_POPUP") &&
        GetParameter(ActionNode::ACTION_PARAM).Is("OK"))
        GoToPlayMenu();
}

void ActivityView::OnUnload() {
    View::OnUnload();
    VOController& voice = VOController::Instance();
    // Comes before StopVO, so that the end of the queue can't start the closing fade in a view
    // that is being unloaded.
    voice.m_OnQueuedVOsEnded.Remove(this, &ActivityView::StartEndSequence);
    voice.StopVO();
    AudioManager::Instance().StopMusic();
    if (!m_Metadata) return;
    m_Metadata->Events.TimeEnd();
    // With EACH the last step has already sent the number. AT_CLOSE sends it here for the first
    // time, and it is 0 when the child left without finishing a step or the game.
    if (m_Metadata->Log != eStepLog::EACH) LogSteps();
}

} // namespace Plumo
