// Steps of rehearsals that belong to the flow.
#include "engine/rehearsal.h"
#include "flow/flow_manager.h"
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

} // namespace Plumo
