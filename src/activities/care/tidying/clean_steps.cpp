// A step of rehearsals:
//
//     tidy 3     brings three things home, one after the other; without a number, all that lie there
#include "activities/care/tidying/clean_draggable_item.h"
#include "engine/graphics/collider.h"
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "flow/activity_steps.h"

namespace Plumo {

static CleanDraggableItem* NextThing() {
    for (auto* item : engine::Scenes::FindAll<CleanDraggableItem>())
        if (item->FindComponent<engine::Collider>()->IsEnabled()) return item;
    return nullptr;
}

static bool Tidy(engine::RehearsalStep& step) {
    struct Child {
        SimulatedDrag Hand;
        engine::Ref<CleanDraggableItem> Thing;
        double Since = -1; // it was let go
        int Stored = 0;
    };
    constexpr double PAUSE = 0.5;
    const int things = int(step.Number(0, 100));
    Child& child = step.State<Child>();
    step.FailAfter(90, "only " + std::to_string(child.Stored) + " things are where they belong");
    if (step.Seconds() - child.Since < PAUSE) return false;
    if (child.Stored == things) return true;
    if (!child.Thing) child.Thing = NextThing();
    if (!child.Thing) return true;
    if (!child.Hand.Drag(PixelOf(*child.Thing), PixelOf(child.Thing->Home().Opening()))) return false;
    child.Thing = nullptr;
    child.Since = step.Seconds();
    ++child.Stored;
    return false;
}
REHEARSAL_STEP("tidy", Tidy)
ACTIVITY_PLAY("CLEAN_UP_YOUR_ROOM", Tidy)

} // namespace Plumo
