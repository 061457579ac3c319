// Steps of rehearsals that belong to the flow.
#include "engine/graphics/renderer.h"
#include "engine/rehearsal.h"
#include "flow/fade_controller.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "presentation/touch/touch_manager.h"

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

} // namespace Plumo
