// A step of rehearsals:
//
//     dress Red 1       dresses the boy as a child would, in red: opens a drawer, drags the garment to him, and so on until he
//                       wears one garment more than at first; without a number, all three
#include "activities/care/pyjamas/pyjama_activity_view.h"
#include "engine/graphics/collider.h"
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "flow/activity_steps.h"

#include <algorithm>
#include <optional>

namespace Plumo {

namespace {

const DrawerItem* FindGarment(const Drawer& drawer, const std::string& set) {
    const auto& items = drawer.Items();
    const auto found = std::ranges::find_if(
        items, [&](const auto& item) { return item->TobikAnchorName().find(set) != std::string::npos; });
    return found == items.end() ? nullptr : found->Get();
}

const DrawerIcon* FindIcon(const Drawer& drawer) {
    for (const DrawerIcon* icon : engine::Scenes::FindAll<DrawerIcon>())
        if (icon->GetDrawer() == &drawer) return icon;
    return nullptr;
}

bool Dress(engine::RehearsalStep& step) {
    struct Progress {
        SimulatedTap Tap;
        SimulatedDrag Hand;
        double LastAction = -1;    // a tap on a drawer, or a garment put on
        std::optional<int> Before; // garments that he wore at first
    };
    constexpr double PAUSE = 1;
    const std::string set = step.Words() ? step.Word(0) : "Lion";
    const int pieces = int(step.Number(1, 3));
    const auto* drawers = engine::Scenes::FindFirst<DrawerController>();
    if (!drawers) step.Fail("the pyjama activity isn't open");
    Progress& progress = step.State<Progress>();
    if (progress.Tap.Release()) return false;
    const auto isWorn = [&](const auto& drawer) { return drawers->HasItemBeenSet(*drawer); };
    const int all = int(std::ranges::count_if(drawers->Drawers(), isWorn));
    if (!progress.Before) progress.Before = all;
    const int worn = all - *progress.Before;
    step.FailAfter(60, "he has put on " + std::to_string(worn) + " of " + std::to_string(pieces));
    if (step.Seconds() - progress.LastAction < PAUSE) return false;
    if (worn >= pieces) return true;

    const Drawer* open = drawers->OpenDrawer();
    if (open && !drawers->HasItemBeenSet(*open)) {
        const DrawerItem* garment = FindGarment(*open, set);
        if (!garment) step.Fail("no drawer has anything " + set);
        const engine::Vector3 boy = engine::RehearsalStep::FindObject("TobikZone")->Position();
        if (progress.Hand.Drag(PixelOf(*garment), PixelOf(boy))) progress.LastAction = step.Seconds();
        return false;
    }
    progress.Hand.Release(); // the drawer was closed meanwhile
    const auto next = std::ranges::find_if_not(drawers->Drawers(), isWorn);
    if (next == drawers->Drawers().end()) return true;
    progress.Tap.Press(PixelOf(*FindIcon(**next)));
    progress.LastAction = step.Seconds();
    return false;
}

} // namespace

REHEARSAL_STEP("dress", Dress)
ACTIVITY_PLAY("PYJAMAS", Dress)

} // namespace Plumo
