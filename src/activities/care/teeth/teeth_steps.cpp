// A step of rehearsals:
//
//     teeth 2        does what a child does until two of the four steps are done
//     teeth 2 1.5    the same, but stops after 1.5 s; the next "teeth" goes on there
#include "activities/care/teeth/teeth_brushing_canvas.h"
#include "activities/care/teeth/teeth_brushing_draggable_item.h"
#include "activities/care/teeth/teeth_brushing_states.h"
#include "engine/objects/scenes.h"
#include "flow/activity_steps.h"
#include "presentation/touch/touch_manager.h"
#include "presentation/widgets/ui_button.h"

#include <algorithm>

namespace Plumo {

using engine::Vector3;
using Item = TeethBrushingDraggableItem;

namespace {

struct Child {
    SimulatedDrag Hand;
    SimulatedTap Tap;
};

// One brush, then one tube.
void Choose(Child& child) {
    for (const Item::eType type : {Item::eType::TOOTH_BRUSH, Item::eType::TOOTH_PASTE}) {
        Item* chosen = nullptr;
        bool isPlaced = false;
        for (Item* item : engine::Scenes::FindAll<Item>())
            if (item->m_Type == type) {
                isPlaced = isPlaced || (!item->IsHome() && !item->IsTouched());
                if (!chosen || item->IsTouched()) chosen = item;
            }
        if (isPlaced || !chosen) continue;
        child.Hand.Drag(PixelOf(*chosen), PixelOf(chosen->TargetPosition()));
        return;
    }
}

// To and fro over what is still bare.
void Rub(const TeethBrushingCanvas& canvas, Child& child) {
    const auto& points = canvas.Evaluation().Checkpoints();
    const auto bare = std::ranges::find(points, false, &CanvasEvaluationCheckpoint::IsHit);
    if (bare == points.end() || canvas.Evaluation().IsCompleted()) return child.Hand.Release();
    const engine::Vector2 place = PixelOf(Vector3(bare->Position, 0));
    if (child.Hand.Press(place)) child.Hand.MoveTo(place);
}

bool Brush(engine::RehearsalStep& step) {
    auto& child = step.State<Child>();
    const auto* view = engine::Scenes::FindFirst<TeethBrushingView>();
    if (!view) step.Fail("nobody brushes teeth here");
    const bool hasTapped = child.Tap.Release();
    const bool isEnough =
        view->NumberOfStepsCompleted() >= int(step.Number(0, 4)) || step.Seconds() >= step.Number(1, 1000);
    // Not while one step fades into the next.
    const bool isAllowed = TouchManager::Instance().IsHandlingTouches();
    if (isEnough || !isAllowed) child.Hand.Release();
    if (isEnough || !isAllowed || hasTapped) return isEnough;
    step.FailAfter(60, "only " + std::to_string(view->NumberOfStepsCompleted()) + " steps are done");
    if (const auto* canvas = engine::Scenes::FindFirst<TeethBrushingCanvas>())
        Rub(*canvas, child);
    else if (const auto* water = engine::Scenes::FindFirst<WaterState>())
        child.Tap.Press(PixelOf(*water->FindInChildren<UIButton>()));
    else
        Choose(child);
    return false;
}

} // namespace

REHEARSAL_STEP("teeth", Brush)
ACTIVITY_PLAY("TEETH_BRUSHING", Brush)

} // namespace Plumo
