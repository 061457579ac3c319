// Steps of rehearsals that belong to the flow.
#include "engine/host/input.h"
#include "engine/objects/scenes.h"
#include "engine/picture/camera.h"
#include "engine/picture/renderer.h"
#include "engine/rehearsal.h"
#include "flow/activity_steps.h"
#include "flow/fade_controller.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "menus/play_menu.h"
#include "presentation/touch/touch_manager.h"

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
        if (view && view->Key() == step.Word(0) && view->State() == View::eStateId::OPENED && takesTouches)
            return true;
        seen = view ? "the view is " + view->Key() + (takesTouches ? "" : ", which takes no touches")
                    : "there is no view yet";
    }
    step.FailAfter(step.Number(1, 30), seen);
    return false;
}
REHEARSAL_STEP("view", WaitForView)

// expect clear screen: no fade covers the view any more.
static bool ExpectClearScreen(RehearsalStep& step) {
    const FadeController& fades = FadeController::Instance();
    const auto* plane =
        fades.FadePlane() ? fades.FadePlane()->FindInChildren<engine::MeshRenderer>(true) : nullptr;
    if (!plane || plane->GetAlpha() == 0) return true;
    step.FailAfter(5, "the screen is covered by " + std::to_string(int(plane->GetAlpha() * 100)) + " %");
    return false;
}
REHEARSAL_STEP("expect clear", ExpectClearScreen)

static constexpr uint64_t TAPPING_FINGER = 7777;

void StepTap::Press(engine::Vector2 place) {
    m_Place = place;
    engine::Input::Touch(TAPPING_FINGER, engine::Input::eTouch::DOWN, place);
}

bool StepTap::Release() {
    if (!m_Place) return false;
    engine::Input::Touch(TAPPING_FINGER, engine::Input::eTouch::UP, *m_Place);
    m_Place.reset();
    return true;
}

static bool IsOffered(std::string_view activity) {
    const auto& activities = ActivityManager::Instance().CurrentRoutine().GetActivities();
    return std::ranges::any_of(activities,
                               [&](const auto& offered) { return offered->ActivityName == activity; });
}

// choose: taps the next activity of the evening that is still to be played.
// choose SHEEP: that one; goes back to the title for another evening until it is offered.
static bool ChooseActivity(RehearsalStep& step) {
    struct Child {
        StepTap Tap;
        bool HasChosen = false;
    };
    auto& [tap, hasChosen] = step.State<Child>();
    const std::string wanted = step.Rest();
    if (tap.Release()) return hasChosen;
    step.FailAfter(wanted.empty() ? 20 : 300, "no activity is left to choose");
    const FlowManager& flow = FlowManager::Instance();
    if (flow.IsBusy() || !flow.CurrentView() || !TouchManager::Instance().IsHandlingTouches()) return false;
    if (!wanted.empty() &&
        (flow.CurrentView()->Key() == GameConstants::MAIN_MENU_VIEW_KEY || !IsOffered(wanted))) {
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
        hasChosen = true;
        return false;
    }
    return false;
}
REHEARSAL_STEP("choose", ChooseActivity)

static const ActivityPlay* s_Plays = nullptr;
ActivityPlay::ActivityPlay(std::string_view viewKey, bool (*function)(RehearsalStep&))
    : ViewKey(viewKey)
    , Function(function)
    , Next(s_Plays) {
    s_Plays = this;
}

// play: plays the open activity to its end. One that doesn't say how has a button that is done.
static bool PlayActivity(RehearsalStep& step) {
    const View* view = FlowManager::Instance().CurrentView();
    for (const ActivityPlay* play = s_Plays; play && view; play = play->Next)
        if (play->ViewKey == view->Key()) return play->Function(step);
    StepTap& tap = step.State<StepTap>();
    if (tap.Release()) return true;
    if (const auto place = step.FindPlace("DoneButton")) tap.Press(*place);
    return false;
}
REHEARSAL_STEP("play", PlayActivity)

} // namespace Plumo
