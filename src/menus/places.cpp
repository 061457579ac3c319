// Places that a link from outside leads to. Grown-ups' screens are none: they have a gate.
#include "engine/objects/runtime.h"
#include "flow/flow_manager.h"
#include "flow/game_definitions.h"
#include "shell/links/deep_links.h"

namespace Plumo {

static void OpenHouse() {
    if (FlowManager::IsInstanceNull()) return;
    FlowManager& flow = FlowManager::Instance();
    if (flow.IsBusy()) return engine::Post(&OpenHouse);
    if (!flow.IsViewOnTheStack(GameConstants::PLAY_MENU_VIEW_KEY)) flow.TriggerAction("GO_TO_PLAY_MENU");
}
DEEP_LINK("tobik://house", OpenHouse)

} // namespace Plumo
