// Steps of rehearsals that belong to the flow.
#include "engine/camera.h"
#include "engine/input.h"
#include "engine/rehearsal.h"
#include "engine/renderer.h"
#include "engine/scenes.h"
#include "flow/activity_steps.h"
#include "flow/fade_controller.h"
#include "flow/flow_manager.h"
#include "flow/play_menu.h"
#include "flow/view.h"
#include "presentation/touch_manager.h"

#include <algorithm>

namespace Plumo {

using engine::RehearsalStep;

// view KEY [SECONDS]: waits until that view is open and takes touches.
static bool WaitForView(RehearsalStep& step) {
    std::string seen = "there is no flow yet";
    if (!FlowManager::IsInstanceNull()) {
        const FlowManager& flow = FlowManager::Instance();
        const View* view = flow.CurrentView();
        const bool takesTouches = !flow.IsBusy() && TouchManager::Instance().IsHandlingTouches();
        if (view && view->Key() == step.Word(0) && view->State() == View::eStateId::OPENED && takesTouches) return true;
        seen = view ? "the view is " + view->Key() + (takesTouches ? "" : ", which takes no touches") : "there is no view yet";
    }
    step.FailAfter(step.Number(1, 30), seen);
    return false;
}
REHEARSAL_STEP("view", WaitForView)

// expect clear screen: no fade covers the view any more.
static bool ExpectClearScreen(RehearsalStep& step) {
    const FadeController& fades = FadeController::Instance();
    const auto* plane = fades.FadePlane() ? fades.FadePlane()->FindInChildren<engine::MeshRenderer>(true) : nullptr;
    if (!plane || plane->GetAlpha() == 0) return true;
    step.FailAfter(5, "the screen is covered by " + std::to_string(int(plane->GetAlpha() * 100)) + " %");
    return false;
}
REHEARSAL_STEP("expect clear", ExpectClearScreen)

// Presses at a place, and lets go in the next frame; then it is done.
struct Tap {
    engine::Vector2 Place;
    bool IsDown = false;
    bool IsChoice = false; // it is what the step is for

    void Press(engine::Vector2 place) {
        Place = place;
        IsDown = true;
        engine::Input::Touch(FINGER, engine::Input::eTouch::DOWN, Place);
    }
    bool Release() const {
        if (IsDown) engine::Input::Touch(FINGER, engine::Input::eTouch::UP, Place);
        return IsDown;
    }
    static constexpr uint64_t FINGER = 7777;
};

static bool IsOffered(std::string_view activity) {
    const auto& activities = ActivityManager::Instance().CurrentRoutine().GetActivities();
    return std::ranges::any_of(activities, [&](const auto& offered) { return offered->ActivityName == activity; });
}

// choose: taps the next activity of the evening that is still to be played.
// choose SHEEP: that one; goes back to the title for another evening until it is offered.
static bool ChooseActivity(RehearsalStep& step) {
    Tap& tap = step.State<Tap>();
    const std::string wanted = step.Rest();
    if (tap.Release()) {
        if (tap.IsChoice) return true;
        tap.IsDown = false;
        return false;
    }
    step.FailAfter(wanted.empty() ? 20 : 300, "no activity is left to choose");
    const FlowManager& flow = FlowManager::Instance();
    if (flow.IsBusy() || !flow.CurrentView() || !TouchManager::Instance().IsHandlingTouches()) return false;
    if (!wanted.empty() && (flow.CurrentView()->Key() == GameConstants::MAIN_MENU_VIEW_KEY || !IsOffered(wanted))) {
        const bool isTitle = flow.CurrentView()->Key() == GameConstants::MAIN_MENU_VIEW_KEY;
        if (const auto place = step.FindPlace(isTitle ? "PlayButton" : "HomeButton")) tap.Press(*place);
        return false;
    }
    for (const PlayMenuIcon* icon : engine::Scenes::FindAll<PlayMenuIcon>()) {
        if (!icon->Activity() || icon->Activity()->IsCompleted) continue;
        if (!wanted.empty() && icon->Activity()->ActivityName != wanted) continue;
        const engine::Vector2 place(engine::Camera::Main()->WorldToScreen(icon->Self().Position()));
        if (!engine::Camera::Main()->PixelRect().Contains(place)) continue; // still to drop in
        tap.Press(place);
        tap.IsChoice = true;
        return false;
    }
    return false;
}
REHEARSAL_STEP("choose", ChooseActivity)

static const ActivityPlay* s_Plays = nullptr;
ActivityPlay::ActivityPlay(std::string_view viewKey, bool (*function)(RehearsalStep&))
    : ViewKey(viewKey), Function(function), Next(s_Plays) {
    s_Plays = this;
}

// play: plays the open activity to its end. One that doesn't say how has a button that is done.
static bool PlayActivity(RehearsalStep& step) {
    const View* view = FlowManager::Instance().CurrentView();
    for (const ActivityPlay* play = s_Plays; play && view; play = play->Next)
        if (play->ViewKey == view->Key()) return play->Function(step);
    Tap& tap = step.State<Tap>();
    if (tap.Release()) return true;
    if (const auto place = step.FindPlace("DoneButton")) tap.Press(*place);
    return false;
}
REHEARSAL_STEP("play", PlayActivity)

} // namespace Plumo
