// Steps of rehearsals that belong to the flow.
#include "engine/camera.h"
#include "engine/input.h"
#include "engine/rehearsal.h"
#include "engine/scenes.h"
#include "flow/flow_manager.h"
#include "flow/play_menu.h"
#include "flow/view.h"
#include "presentation/touch_manager.h"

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

// choose: taps the next activity of the evening that is still to be played.
static bool ChooseActivity(RehearsalStep& step) {
    constexpr uint64_t FINGER = 7777;
    struct Tap {
        engine::Vector2 Place;
        bool IsDown = false;
    };
    Tap& tap = step.State<Tap>();
    if (tap.IsDown) {
        engine::Input::Touch(FINGER, engine::Input::eTouch::UP, tap.Place);
        return true;
    }
    for (const PlayMenuIcon* icon : engine::Scenes::FindAll<PlayMenuIcon>()) {
        if (!icon->Activity() || icon->Activity()->IsCompleted) continue;
        const engine::Vector3 place = engine::Camera::Main()->WorldToScreen(icon->Self().Position());
        tap = {{place.x, place.y}, true};
        engine::Input::Touch(FINGER, engine::Input::eTouch::DOWN, tap.Place);
        return false;
    }
    step.FailAfter(20, "no activity is left to choose");
    return false;
}
REHEARSAL_STEP("choose", ChooseActivity)

} // namespace Plumo
