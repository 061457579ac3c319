/*
 * Plays the search for teddy in three states: a spoken intro, the game and a spoken outro. The
 * spoken states end when their voice line does, the game when teddy has been out for its show
 * time. In the game, taps and clip events arrive at one OnNotify, which forwards them to the view
 * and then moves the current door and its toy along. The index of the current door ties these
 * steps together, so the old door must be stopped before the index changes. The view completes the
 * activity once teddy counts as found, and ends it after the outro.
 */
#include "activities/bedtime/teddy/teddy_activity_view.h"

#include "engine/objects/random.h"
#include "flow/fade_controller.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/pulse_hint.h"
#include "presentation/touch/touch_manager.h"
#include "services/configuration/tunables.h"

#include <algorithm>

namespace Plumo {

using engine::Value;

REGISTER_TYPE(TeddyActivityView)
REGISTER_TYPE(TeddyIntroState)
REGISTER_TYPE(TeddyGameState)
REGISTER_TYPE(TeddyOutroState)

void TeddyActivityView::OnGameBegin() {
    ActivityView::OnGameBegin();
    if (m_MiniGameContext) m_MiniGameContext->SetCurrentState(MiniGameStates::INTRO_STATE);
}

void TeddyActivityView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    const auto* game = dynamic_cast<const TeddyGameState*>(subject);
    // The game state forwards a notification before acting on it, so IsFound reflects earlier
    // ones. Once enough toys have been seen, the tap on teddy's door sets it, and the OPENED that
    // follows already finds it true.
    if (game && game->IsFound()) Complete();
    const auto* state = args.As<TeddyOutroState*>();
    if (state && state->IsDone()) GameEnd();
}

// --- What the states share

void TeddyState::OnBegin() {
    CustomState::OnBegin();
    Owner().SetActive(true);
    FadeController& fades = FadeController::Instance();
    fades.FadeFromColor(FadeController::WHITE, GameConstants::Get(GameConstants::SCENES_FADE_DURATION));
    fades.m_FadeFromComplete.Replace(this, &TeddyState::FadeFinish);
    TouchManager::Instance().SetIsHandlingTouches(false);
}

void TeddyState::FadeFinish(engine::SceneObject* faded) {
    // The signal names the object that was faded; only the full-screen plane matters here.
    if (faded != FadeController::Instance().FadePlane()) return;
    FadeController::Instance().m_FadeFromComplete.Remove(this, &TeddyState::FadeFinish);
    TouchManager::Instance().SetIsHandlingTouches(true);
}

void TeddyState::SayAndEnd(const sVOLine& line) {
    // Subscribed before the line starts, so its end can't be missed. MiniGameDone is virtual, and
    // a call through the member pointer still reaches the override in TeddyIntroState.
    VOController::Instance().m_OnQueuedVOsEnded.Replace(this, &TeddyState::MiniGameDone);
    VOController::Instance().PlayVO(line);
}

void TeddyState::StopListening() {
    if (!VOController::IsInstanceNull())
        VOController::Instance().m_OnQueuedVOsEnded.Remove(this, &TeddyState::MiniGameDone);
}

void TeddyState::OnEnd() {
    CustomState::OnEnd();
    StopListening();
    Owner().SetActive(false);
}

void TeddyState::OnDestroy() {
    // Needed besides OnEnd: the outro's OnEnd skips TeddyState::OnEnd, so this is where it
    // unsubscribes.
    StopListening();
    CustomState::OnDestroy();
}

// No fade here: the view itself has just faded in from white.
void TeddyIntroState::OnBegin() {
    CustomState::OnBegin();
    SayAndEnd(VOConstants::TEDDY_LAUNCH.Queued());
}

// The search begins with a white screen. The fade is slow, because a sudden one would dazzle late in the evening.
void TeddyIntroState::MiniGameDone() {
    constexpr float SECONDS = 0.8f;
    FadeController& fades = FadeController::Instance();
    TouchManager::Instance().SetIsHandlingTouches(false);
    fades.m_FadeToComplete.Replace(this, &TeddyIntroState::OnWhite);
    fades.FadeToColor(FadeController::WHITE, SECONDS);
}

void TeddyIntroState::OnWhite(engine::SceneObject* faded) {
    if (faded != FadeController::Instance().FadePlane()) return;
    FadeController::Instance().m_FadeToComplete.Remove(this, &TeddyIntroState::OnWhite);
    // Only now does the state count as done, so the change to the search is hidden behind the
    // white screen.
    TeddyState::MiniGameDone();
}

void TeddyOutroState::OnBegin() {
    TeddyState::OnBegin();
    SayAndEnd(VOConstants::TEDDY_END2);
}

// --- The search

void TeddyGameState::Describe(engine::Type<TeddyGameState>& type) {
    type.Inherits<TeddyState>();
    type.Field("m_System", &TeddyGameState::m_System);
}

TeddyGameState::TeddyGameState()
    : m_InactiveTimer({.Seconds = INACTIVE_TIME, .Lines = Reminder::Line(VOConstants::TEDDY_HINT)}) {
    m_InactiveTimer.m_OnRemind.Add(this, &TeddyGameState::ChooseHint);
}

MechanicalSystem* TeddyGameState::At(int index) const {
    return index >= 0 && index < int(m_System.size()) ? m_System[size_t(index)].Get() : nullptr;
}

void TeddyGameState::OnBegin() {
    TeddyState::OnBegin();
    ShufflePieces();
    m_InactiveTimer.Start(0);
}

void TeddyGameState::ShufflePieces() {
    std::vector<AppearAnimation*> toys;
    // All toys are collected before any is handed out, since SetToy overwrites the system's
    // reference. Each entry of m_System must be set; a system without a toy is allowed.
    for (const auto& system : m_System) toys.push_back(system->Toy());
    engine::Random::ShuffleCyclic(toys);
    for (size_t i = 0; i < toys.size(); ++i) m_System[i]->SetToy(toys[i]);
}

void TeddyGameState::OnNotify(ISubject* subject, const Value& args) {
    TeddyState::OnNotify(subject, args);
    NotifyObservers(args);
    if (!m_IsRunning) return;
    if (const auto* door = dynamic_cast<TappableDoor*>(subject)) {
        if (args.Is(TappableDoor::DOOR_TAPPED)) OnDoorTapped(door->DoorId());
        // A door that is no longer the current one must not bring out a toy, even if it still
        // reports OPENED.
        if (args.Is(TappableDoor::eDoorState::OPENED) && door->DoorId() == m_CurrentSystenIndex)
            StartToyAnimation();
    }
    if (args.Is(AppearAnimation::CLOSE_DOOR_NOW) && Current()) {
        Current()->CloseDoor();
        m_InactiveTimer.Start();
    }
    if (args.Is(AppearAnimation::TEDDY_FOUND)) {
        // No hint may interrupt the ending. The flag is usually set by StartSystem already; this
        // covers a teddy found early because SwapToys had nothing to swap.
        m_InactiveTimer.Stop();
        m_StopSystem = true;
    }
    if (args.Is(GameConstants::MINI_GAME_OVER)) MiniGameDone();
}

void TeddyGameState::OnDoorTapped(int door) {
    const bool isOpen = door == m_CurrentSystenIndex && Current() && Current()->IsRunning();
    if (m_StopSystem || isOpen || !At(door)) return;
    // Works on the old index, so it comes before the assignment. With door 2 open, a tap on door 5
    // first shuts 2, then makes 5 current and opens it. At the first tap the index is -1 and no
    // door is shut.
    StopSystem();
    m_CurrentSystenIndex = door;
    StartSystem();
}

void TeddyGameState::StopSystem() {
    VOController::Instance().StopVO();
    m_InactiveTimer.Stop();
    if (Current() && Current()->IsRunning()) Current()->StopSystem();
}

void TeddyGameState::StartSystem() {
    if (Current()->ContainsTeddy()) {
        // With four toys seen, teddy may stay, and further taps are blocked before its door even
        // moves. With three, it is swapped away first.
        if (m_TeddyCount >= FIND_TEDDY_COUNT)
            m_StopSystem = true;
        else
            SwapToys();
    }
    Current()->OpenDoor();
}

// Swaps teddy with a toy that hasn't been seen yet.
void TeddyGameState::SwapToys() {
    const auto isFree = [](const auto& system) { return !system->IsVisited() && !system->ContainsTeddy(); };
    const auto other = std::ranges::find_if(m_System, isFree);
    // With no unseen toy left, teddy stays where it is. With four doors and three toys seen, the
    // count is 3, below 4, yet teddy is found.
    if (other == m_System.end()) return;
    // Kept in a local, because the next line replaces the current system's toy.
    AppearAnimation* teddy = Current()->Toy();
    Current()->SetToy((*other)->Toy());
    (*other)->SetToy(teddy);
}

void TeddyGameState::StartToyAnimation() {
    // Counted before ToyOutAnimation marks the system as visited. Opening doors 1, 2, 1 and 3
    // gives 3, not 4.
    if (!Current()->IsVisited()) ++m_TeddyCount;
    Current()->ToyOutAnimation();
}

// A random door shakes; one hint in three has a sound, too.
void TeddyGameState::ChooseHint() {
    constexpr int HINT_ROTATION = 3;
    const auto* system = At(engine::Random::Int(0, int(m_System.size())));
    m_InactiveTimer.Pulse(system ? system->FindComponent<PulseHint>() : nullptr);
    // The count runs 0, 1, 2, 0, so the second hint is the first with a sound, then the fifth.
    if (m_HintCount == 1) AudioManager::Instance().PlaySFX(TeddySFXConstants::SHIVERING);
    m_HintCount = (m_HintCount + 1) % HINT_ROTATION;
}

} // namespace Plumo
