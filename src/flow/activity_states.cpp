/*
 * Runs the white fades around an activity and around each of its steps, and keeps touches off
 * while they last. The intro is done once its fade is over. A step goes from MiniGameBegin through
 * its fade to MiniGameReady, is played until MiniGameDone, and fades out again before
 * GoToNextState ends it. The fade events belong to the shared FadeController, so the states remove
 * their handlers after use and when they end.
 */
#include "flow/activity_states.h"

#include "core/time/stoppable_coroutine.h"
#include "flow/activity_view.h"
#include "flow/fade_controller.h"
#include "presentation/touch/touch_manager.h"
#include "services/configuration/tunables.h"

namespace Plumo {

using namespace engine;

REGISTER_TYPE(IntroState)
REGISTER_TYPE(GameState)
REGISTER_TYPE(MiniGameState)

static constexpr float STEP_FADE_SECONDS = 1;

static void EnableTouches(bool isEnabled) { TouchManager::Instance().SetIsHandlingTouches(isEnabled); }

void IntroState::OnBegin() {
    CustomState::OnBegin();
    FadeController& fades = FadeController::Instance();
    fades.FadeFromColor(FadeController::WHITE, GameConstants::Get(GameConstants::SCENES_FADE_DURATION));
    fades.m_FadeFromComplete.Add(this, &IntroState::OnFadedIn);
    EnableTouches(false);
}

void IntroState::OnFadedIn(SceneObject* faded) {
    if (faded != FadeController::Instance().FadePlane()) return;
    FadeController::Instance().m_FadeFromComplete.Remove(this, &IntroState::OnFadedIn);
    EnableTouches(true);
    m_IsDone = true;
}

void IntroState::OnEnd() {
    // The state may end before its fade does, and the handler would then still be registered.
    CustomState::OnEnd();
    if (!FadeController::IsInstanceNull())
        FadeController::Instance().m_FadeFromComplete.Remove(this, &IntroState::OnFadedIn);
}

void MiniGameState::AssignViewToMiniGameState(ActivityView* view) { m_ActivityView = view; }

void MiniGameState::OnBegin() {
    CustomState::OnBegin();
    Owner().SetActive(true);
    MiniGameBegin();
}

void MiniGameState::OnEnd() {
    CustomState::OnEnd();
    StopListening();
    Owner().SetActive(false);
}

void MiniGameState::MiniGameBegin() {
    FadeController& fades = FadeController::Instance();
    fades.FadeFromColor(FadeController::WHITE, STEP_FADE_SECONDS);
    fades.m_FadeFromComplete.Replace(this, &MiniGameState::OnFadedIn);
    EnableTouches(false);
}

// Objects of the activity raise this event, too; only the full screen's fade counts.
void MiniGameState::OnFadedIn(SceneObject* faded) {
    if (faded != FadeController::Instance().FadePlane()) return;
    // Must come before MiniGameReady: an override may call MiniGameDone at once, and StopListening
    // would then remove the handler for the fade out that it has just added.
    StopListening();
    MiniGameReady(faded);
}

void MiniGameState::MiniGameReady(SceneObject*) { EnableTouches(true); }

void MiniGameState::FinishAfter(float seconds) { StartStoppableCoroutine(this, WaitAndFinish(seconds)); }

engine::Routine MiniGameState::WaitAndFinish(float seconds) {
    co_await engine::Seconds(seconds);
    MiniGameDone();
}

void MiniGameState::MiniGameDone(const Value&) {
    // A timer from FinishAfter and the game itself may both end the step; the second call does
    // nothing. The flag isn't reset, so a state object can finish once in its life.
    if (std::exchange(m_StateOver, true)) return;
    FadeController& fades = FadeController::Instance();
    fades.FadeToColor(FadeController::WHITE, STEP_FADE_SECONDS);
    fades.m_FadeToComplete.Replace(this, &MiniGameState::OnFadedOut);
    EnableTouches(false);
}

void MiniGameState::OnFadedOut(SceneObject* faded) {
    if (faded != FadeController::Instance().FadePlane()) return;
    StopListening();
    GoToNextState(faded);
}

void MiniGameState::GoToNextState(SceneObject*) {
    // Set only when the screen is white, so that the change of scenes isn't seen.
    m_IsDone = true;
    EnableTouches(true);
}

void MiniGameState::StopListening() {
    // OnEnd may run when the controller is already gone.
    if (FadeController::IsInstanceNull()) return;
    FadeController::Instance().m_FadeFromComplete.Remove(this, &MiniGameState::OnFadedIn);
    FadeController::Instance().m_FadeToComplete.Remove(this, &MiniGameState::OnFadedOut);
}

} // namespace Plumo
