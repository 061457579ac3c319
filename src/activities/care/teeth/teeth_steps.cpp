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

struct Progress {
    SimulatedDrag Hand;
    SimulatedTap Tap;
};

// One brush, then one tube.
void Choose(Progress& progress) {
    for (const Item::eType type : {Item::eType::TOOTH_BRUSH, Item::eType::TOOTH_PASTE}) {
        Item* chosen = nullptr;
        bool isPlaced = false;
        for (Item* item : engine::Scenes::FindAll<Item>())
            if (item->m_Type == type) {
                isPlaced = isPlaced || (!item->IsAtStart() && !item->IsTouched());
                if (!chosen || item->IsTouched()) chosen = item;
            }
        if (isPlaced || !chosen) continue;
        progress.Hand.Drag(PixelOf(*chosen), PixelOf(chosen->TargetPosition()));
        return;
    }
}

// Moves the finger to the first checkpoint that isn't covered yet.
void Rub(const TeethBrushingCanvas& canvas, Progress& progress) {
    const auto& points = canvas.Evaluation().Checkpoints();
    const auto uncovered = std::ranges::find(points, false, &CanvasEvaluationCheckpoint::IsHit);
    if (uncovered == points.end() || canvas.Evaluation().IsCompleted()) return progress.Hand.Release();
    const engine::Vector2 position = PixelOf(Vector3(uncovered->Position, 0));
    if (progress.Hand.Press(position)) progress.Hand.MoveTo(position);
}

bool Brush(engine::RehearsalStep& step) {
    auto& progress = step.State<Progress>();
    const auto* view = engine::Scenes::FindFirst<TeethBrushingView>();
    if (!view) step.Fail("the tooth brushing activity isn't open");
    const bool hasTapped = progress.Tap.Release();
    const bool isEnough =
        view->NumberOfStepsCompleted() >= int(step.Number(0, 4)) || step.Seconds() >= step.Number(1, 1000);
    // Not while one step fades into the next.
    const bool isAllowed = TouchManager::Instance().IsHandlingTouches();
    if (isEnough || !isAllowed) progress.Hand.Release();
    if (isEnough || !isAllowed || hasTapped) return isEnough;
    step.FailAfter(60, "only " + std::to_string(view->NumberOfStepsCompleted()) + " steps are done");
    if (const auto* canvas = engine::Scenes::FindFirst<TeethBrushingCanvas>())
        Rub(*canvas, progress);
    else if (const auto* water = engine::Scenes::FindFirst<WaterState>())
        progress.Tap.Press(PixelOf(*water->FindInChildren<UIButton>()));
    else
        Choose(progress);
    return false;
}

} // namespace

REHEARSAL_STEP("teeth", Brush)
ACTIVITY_PLAY("TEETH_BRUSHING", Brush)

} // namespace Plumo
