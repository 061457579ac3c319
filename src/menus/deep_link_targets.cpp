// The targets of deep links. Screens behind a parental gate must not be among them.
#include "engine/objects/runtime.h"
#include "engine/objects/runtime_scoped.h"
#include "flow/activity_manager.h"
#include "flow/flow_manager.h"
#include "flow/game_definitions.h"
#include "media/vo_controller.h"
#include "presentation/touch/touch_manager.h"
#include "shell/links/deep_links.h"

namespace Plumo {

static void OpenHouseMap() {
    if (FlowManager::IsInstanceNull()) return;
    FlowManager& flow = FlowManager::Instance();
    // Waits until the ceremony on the title has lit the last evening's star. Otherwise the next evening would earn the same
    // star again.
    static engine::RuntimeScoped<bool> s_WaitsForStar;
    if (ActivityManager::IsStarPending()) s_WaitsForStar = true;
    if (flow.IsBusy() || ActivityManager::IsStarPending() || !TouchManager::Instance().IsHandlingTouches() ||
        (s_WaitsForStar && !VOController::Instance().CanPlayVO()))
        return engine::Post(&OpenHouseMap);
    s_WaitsForStar = false;
    if (flow.IsViewOnTheStack(GameConstants::PLAY_MENU_VIEW_KEY)) return;
    // Closes a dialog first: views that are unloaded together aren't closed, and its caller would wait for the result forever.
    const auto node = flow.CurrentViewNode();
    if (node && node->DefaultAction == FlowManager::FLOW_ACTION_CLOSE &&
        flow.TriggerAction(node->DefaultAction))
        return engine::Post(&OpenHouseMap);
    flow.TriggerAction("GO_TO_PLAY_MENU");
}
DEEP_LINK("tobik://house", OpenHouseMap)

} // namespace Plumo
