// A step of rehearsals, for the bath and for hands:
//
//     wash 2        washes as a child would, rubbing the usable tools over the dirt or holding the tap, until two of the
//                   activity's steps are done
//     wash 2 1.5    the same, but stops after 1.5 s with the tool still in hand; the next "wash" goes on there
#include "activities/care/grooming/custom_tools.h"
#include "engine/objects/scenes.h"
#include "flow/activity_steps.h"
#include "flow/activity_view.h"

#include <algorithm>

namespace Plumo {

namespace {

struct HeldTool {
    SimulatedDrag Hand;
    engine::Ref<GroomingActivityTool> Tool; // in the hand
    void Release() {
        Hand.Release();
        Tool = nullptr;
    }
} s_HeldTool;

GroomingActivityTool* FindUsableTool() {
    for (auto* tool : engine::Scenes::FindAll<GroomingActivityTool>())
        if (tool->IsUsable()) return tool;
    return nullptr;
}

// The point at which the tool affects dirt.
engine::Vector3 WorkingPoint(const GroomingActivityTool& tool) {
    const auto* towel = dynamic_cast<const CustomTowel*>(&tool);
    return towel ? towel->Wind()->Owner().Position() : tool.DropCenter();
}

// The dirt that needs the earliest step; null when all is clean.
const GroomingActivityDirt* NextDirt(const GroomingActivityDirtController& dirt) {
    const auto progress = [](const auto& piece) {
        return piece->IsSoaped() + piece->IsShowered() + piece->IsDried();
    };
    const auto next = std::ranges::min_element(dirt.DirtPieces(), {}, progress);
    return next == dirt.DirtPieces().end() || (*next)->IsDried() ? nullptr : next->Get();
}

void Rub(const GroomingActivityDirt& dirt) {
    auto& [hand, held] = s_HeldTool;
    GroomingActivityTool* tool = FindUsableTool();
    // The tool reacts to a press a frame or two later. If it isn't held after that, the game has taken it back.
    const bool isHeld = tool && (tool->IsTouched() || hand.Frames() < 4);
    if (hand.IsDown() && (held != tool || !isHeld)) return s_HeldTool.Release();
    if (!tool) return;
    held = tool;
    if (!hand.IsDown())
        hand.Press(PixelOf(*tool));
    else if (dynamic_cast<Tap*>(tool))
        hand.MoveTo(hand.Position());
    else
        hand.Rub(PixelOf(dirt.Owner().Position()), PixelOf(WorkingPoint(*tool)));
}

bool Wash(engine::RehearsalStep& step) {
    step.FailAfter(120, "no washing activity is open, or some dirt can't be removed");
    const auto* view = engine::Scenes::FindFirst<ActivityView>();
    const auto* controller = engine::Scenes::FindFirst<GroomingActivityController>();
    if (!view || !controller || !controller->DirtController()) return false;
    const GroomingActivityDirt* dirt = NextDirt(*controller->DirtController());
    if (view->NumberOfStepsCompleted() >= int(step.Number(0, 4)) || !dirt) {
        s_HeldTool.Release();
        return true;
    }
    Rub(*dirt);
    return step.Seconds() >= step.Number(1, 1000);
}

} // namespace

REHEARSAL_STEP("wash", Wash)
ACTIVITY_PLAY("BATH", Wash)
ACTIVITY_PLAY("HANDS_WASHING", Wash)

} // namespace Plumo
