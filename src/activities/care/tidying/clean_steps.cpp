// A step of rehearsals:
//
//     tidy 3     drags three items into their boxes, one after the other; without a number, all that are left
#include "activities/care/tidying/clean_draggable_item.h"
#include "engine/graphics/collider.h"
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "flow/activity_steps.h"

namespace Plumo {

// Storing an item disables its collider, so the first enabled one belongs to an item still to be
// tidied; null means that none is left.
static CleanDraggableItem* FindNextItem() {
    for (auto* item : engine::Scenes::FindAll<CleanDraggableItem>())
        if (item->FindComponent<engine::Collider>()->IsEnabled()) return item;
    return nullptr;
}

static bool Tidy(engine::RehearsalStep& step) {
    struct Progress {
        SimulatedDrag Hand;
        engine::Ref<CleanDraggableItem> Item;
        // Spares the first call the pause: at 0 s, 0 - (-1) = 1 is already more than PAUSE.
        double LastDrop = -1;
        int Stored = 0;
    };
    constexpr double PAUSE = 0.5;
    // Without a number the limit is 100, and the step ends when FindNextItem has nothing left.
    const int items = int(step.Number(0, 100));
    Progress& progress = step.State<Progress>();
    step.FailAfter(90, "only " + std::to_string(progress.Stored) + " items are in their boxes");
    // Checked before the count, so that the step also waits half a second after the last drop.
    if (step.Seconds() - progress.LastDrop < PAUSE) return false;
    if (progress.Stored == items) return true;
    if (!progress.Item) progress.Item = FindNextItem();
    if (!progress.Item) return true;
    if (!progress.Hand.Drag(PixelOf(*progress.Item), PixelOf(progress.Item->TargetBox().Opening())))
        return false;
    progress.Item = nullptr;
    progress.LastDrop = step.Seconds();
    ++progress.Stored;
    return false;
}
REHEARSAL_STEP("tidy", Tidy)
ACTIVITY_PLAY("CLEAN_UP_YOUR_ROOM", Tidy)

} // namespace Plumo
