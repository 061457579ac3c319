/*
 * Runs the hand washing from the intro to the end of the activity. The view puts the state machine
 * into INTRO, and the game state later listens both to the grooming controller and to the tools
 * below its object. A held tap lets Rinse run in each frame, while SOAPED, RINSED and CLEAN arrive
 * through OnNotify. The handler of a finished step switches off the tool just used and enables the
 * next, so the order of washing lies in these handlers and in m_FirstStepRinseDone. GameEnd
 * follows once the view is notified of a game state that is done.
 */
#include "activities/care/hands/hand_washing_view.h"

#include "activities/care/grooming/custom_tools.h"
#include "engine/animation/clip.h"
#include "engine/animation/clip_player.h"
#include "engine/objects/clock.h"
#include "flow/pickups.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"
#include "services/configuration/tunables.h"

#include <algorithm>

namespace Plumo {

using engine::Value;
using eState = GroomingActivityController::eState;
using eTouch = GroomingActivityTool::eTouch;

REGISTER_TYPE(HandWashingView)
REGISTER_TYPE(HandWashingIntroState)
REGISTER_TYPE(HandWashingGameState)

static void Say(const sVOLine& line) { VOController::Instance().PlayVO(line); }

// --- The view

void HandWashingView::OnViewLoaded(const engine::Table& parameters) {
    ActivityView::OnViewLoaded(parameters);
    if (m_MiniGameContext) m_MiniGameContext->RegisterObserver(this);
}

void HandWashingView::OnGameBegin() {
    if (m_MiniGameContext) m_MiniGameContext->SetCurrentState(HandWashingStates::INTRO);
    ActivityView::OnGameBegin();
}

void HandWashingView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    // Null for other notifications, so the end of the intro doesn't end the activity.
    const auto* game = args.As<HandWashingGameState*>();
    if (game && game->IsDone()) GameEnd();
}

void HandWashingView::OnHandsClean() {
    Complete();
    PlayEndVO();
}

// --- States

void HandWashingIntroState::OnCreate() {
    MiniGameState::OnCreate();
    Owner().SetActive(true);
}

void HandWashingIntroState::MiniGameReady(engine::SceneObject* faded) {
    MiniGameState::MiniGameReady(faded);
    FinishAfter(LENGTH);
}

// --- The game

void HandWashingGameState::Describe(engine::Type<HandWashingGameState>& type) {
    using State = HandWashingGameState;
    type.Inherits<MiniGameState>();
    // The soaps, towels and tap are not among the fields because OnStart looks them up.
    type.Field("m_Controller", &State::m_Controller);
    type.Field("m_CompletionStars", &State::m_CompletionStars);
    type.Field("m_Finale", &State::m_Finale);
    type.Field("m_MirraAnimation", &State::m_MirraAnimation);
    type.Field("m_MirraStartWashingHands", &State::m_MirraStartWashingHands);
    type.Field("m_MirraCycleWashingHands", &State::m_MirraCycleWashingHands);
    type.Field("m_MirraEndWashingHands", &State::m_MirraEndWashingHands);
    type.Field("m_MirraStartSoapDryingHands", &State::m_MirraStartSoapDryingHands);
    type.Field("m_MirraCycleSoapDryingHands", &State::m_MirraCycleSoapDryingHands);
    type.Field("m_MirraEndSoapDryingHands", &State::m_MirraEndSoapDryingHands);
}

void HandWashingGameState::OnStart() {
    MiniGameState::OnStart();
    m_Soaps = FindAndObserveTools<CustomSoap>(Owner(), *this);
    m_Towels = FindAndObserveTools<CustomTowel>(Owner(), *this);
    const auto taps = FindAndObserveTools<Tap>(Owner(), *this);
    // Every tap is observed, but only the first is enabled, disabled and made to pulse.
    if (!taps.empty()) m_ShowerHead = taps.front();
    if (m_Controller) m_Controller->RegisterObserver(this);
    m_Reminder.m_OnRemind.Add(this, &HandWashingGameState::PlayHints);
}

void HandWashingGameState::MiniGameReady(engine::SceneObject* faded) {
    MiniGameState::MiniGameReady(faded);
    // The tap is left as it is, so the first rinse is the step to begin with. This comes before
    // PlayHints, which goes by what is usable.
    for (const auto& soap : m_Soaps) soap->DisableSoap();
    for (const auto& towel : m_Towels) towel->DisableTowel();
    PlayHints();
}

void HandWashingGameState::OnEnd() {
    MiniGameState::OnEnd();
    Owner().SetActive(true); // the clean hands stay visible
}

void HandWashingGameState::UpdateState() {
    MiniGameState::UpdateState();
    m_Reminder.Update();
    if (m_IsRinsing) Rinse();
}

void HandWashingGameState::OnNotify(ISubject* subject, const Value& args) {
    MiniGameState::OnNotify(subject, args);
    if (args.Is(eState::SOAPED)) CharacterAllSoaped();
    if (args.Is(eState::RINSED)) CharacterAllRinsed();
    if (args.Is(eState::CLEAN)) CharacterAllCleaned();

    const bool isTaken = args.Is(eTouch::TouchBegan);
    // Tools also notify without an argument for each removed drop. Those and the controller's
    // states end here, or they would disturb the reminder and the hands.
    if (!isTaken && !args.Is(eTouch::TouchEnded)) return;
    isTaken ? m_Reminder.Stop() : m_Reminder.Start();
    // Only a tap controls the rinse. It returns before the lines below, so using it doesn't move
    // the soaps and towels.
    if (dynamic_cast<Tap*>(subject)) return isTaken ? StartWashingHand() : StopWashingHand();
    Pickups::StopPulsing(m_Soaps);
    Pickups::StopPulsing(m_Towels);
    Pickups::ReturnToStart(m_Soaps);
    Pickups::ReturnToStart(m_Towels);
    isTaken ? StartSoapDryingHand() : StopSoapDryingHand();
}

// Fades to the clip within 0.1 s and queues what follows it: the given clip or, without one, the
// default clip, so that the hands come to rest. If the fade can't start, nothing is queued.
void HandWashingGameState::PlayHands(const std::string& clip, const std::string& next) {
    if (!m_MirraAnimation) return;
    if (!m_MirraAnimation->CrossFade(clip, 0.1f)) return;
    const auto& rest = m_MirraAnimation->DefaultClip();
    m_MirraAnimation->Queue(next.empty() && rest ? rest->Name : next);
}

void HandWashingGameState::StartWashingHand() {
    Pickups::StopPulsing(*m_ShowerHead);
    PlayHands(m_MirraStartWashingHands, m_MirraCycleWashingHands);
    // From now on UpdateState calls Rinse, until the tap is released or the rinse is complete.
    m_IsRinsing = true;
}

void HandWashingGameState::StopWashingHand() {
    PlayHands(m_MirraEndWashingHands);
    m_IsRinsing = false;
}

// Makes the usable tools pulse.
void HandWashingGameState::PlayHints() {
    if (m_ShowerHead && m_ShowerHead->IsUsable()) Pickups::Pulse(*m_ShowerHead);
    // The soaps are enabled and disabled together, so the first one speaks for all. The same goes
    // for the towels.
    if (!m_Soaps.empty() && m_Soaps.front()->IsUsable()) Pickups::PulseInTurn(m_Soaps);
    if (!m_Towels.empty() && m_Towels.front()->IsUsable()) Pickups::PulseInTurn(m_Towels);
}

// --- Steps

// The time adds up over several holds.
void HandWashingGameState::Rinse() {
    const float enough = GameConstants::Get(GameConstants::HAND_WASHING_ACTIVITY_RINSING_TIME);
    m_RinsingTimer += engine::Clock::Delta();
    // The last frame usually overshoots, hence the limit of 1. If 4 s were enough, 1 s of water
    // would give a fade of 0.25.
    if (m_Controller && m_Controller->DirtController())
        m_Controller->DirtController()->SetFade(std::min(m_RinsingTimer / enough, 1.0f));
    if (m_RinsingTimer < enough) return PopRandomSoapBubble(m_RinsingTimer / enough);
    // Cleared before the step is reported, so that a finger still on the tap doesn't finish the
    // rinse again in the next frame.
    m_IsRinsing = false;
    if (!m_Controller) return;
    // The first rinse is finished right here. The second goes through the controller, whose RINSED
    // leads back to CharacterAllRinsed by way of OnNotify.
    if (m_FirstStepRinseDone)
        m_Controller->SetAllRinsed();
    else
        CharacterAllRinsed();
}

// The longer the rinse has lasted, the more bubbles go in a frame.
void HandWashingGameState::PopRandomSoapBubble(float ratio) {
    // The count is fixed before the loop and rounded down: 10 bubbles at a ratio of 0.25 lose 2,
    // but 3 lose none. As the ratio stays below 1, a last single bubble is never popped here;
    // StopAllDrops takes it at the end of the second rinse.
    for (const auto& soap : m_Soaps)
        for (int i = int(float(soap->ActiveNbDrops()) * ratio); i > 0; --i) soap->RemoveOldDrop();
}

void HandWashingGameState::CharacterAllRinsed() {
    // Serves both rinses. The exchange sets the flag and returns its old value, so only the first
    // call sees isFirst as true.
    const bool isFirst = !std::exchange(m_FirstStepRinseDone, true);
    m_ShowerHead->DisableShowerHead();
    SingleAnimationWrapper::PlayOrSkip(m_CompletionStars);
    if (m_ActivityView) m_ActivityView->FinishStep();
    if (isFirst) {
        for (const auto& soap : m_Soaps) soap->EnableSoap();
        Say(VOConstants::HANDWASHING_SOAP_SCENE);
    } else {
        for (const auto& soap : m_Soaps) soap->StopAllDrops();
        for (const auto& towel : m_Towels) towel->EnableTowel();
        Say(VOConstants::HANDWASHING_TOWEL_SCENE);
    }
    PlayHints();
}

void HandWashingGameState::CharacterAllSoaped() {
    for (const auto& soap : m_Soaps) soap->DisableSoap();
    Pickups::ReturnToStart(m_Soaps);
    m_ShowerHead->EnableShowerHead();
    // The timer still holds the full time of the first rinse. Without the reset, the second would
    // be over in its first frame.
    m_RinsingTimer = 0;
    SingleAnimationWrapper::PlayOrSkip(m_CompletionStars);
    if (m_ActivityView) m_ActivityView->FinishStep();
    Say(VOConstants::HANDWASHING_RINSE_2_SCENE);
    // Comes after the tap has been enabled, or the tap wouldn't pulse.
    PlayHints();
}

void HandWashingGameState::CharacterAllCleaned() {
    for (const auto& towel : m_Towels) towel->DisableTowel();
    Pickups::ReturnToStart(m_Towels);
    m_Reminder.Stop();
    if (m_ActivityView) m_ActivityView->CountStep();
    // Done before the finale starts, so the completion doesn't depend on the animation being
    // played to its end.
    if (auto* view = dynamic_cast<HandWashingView*>(m_ActivityView.Get())) view->OnHandsClean();
    SingleAnimationWrapper::PlayOrSkip(m_Finale, {this, &HandWashingGameState::OnFinaleOver});
}

} // namespace Plumo
