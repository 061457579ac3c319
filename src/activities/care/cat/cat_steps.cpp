// A step of rehearsals:
//
//     stroke 2     strokes the cat back and forth for 2 s; without a number, until it sleeps
#include "activities/care/cat/scrubbing_animation_controller.h"
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "flow/activity_steps.h"

#include <cmath>

namespace Plumo {

static bool Stroke(engine::RehearsalStep& step) {
    constexpr float WIDTH = 180, TURNS = 2.5f; // units to either side, radians a second
    const auto* cat = engine::Scenes::FindFirst<ScrubbingAnimationController>();
    if (!cat) step.Fail("there is no cat");
    auto& hand = step.State<SimulatedDrag>();
    if (step.Seconds() >= step.Number(0, 1000) || cat->IsAsleep()) {
        hand.Release();
        return true;
    }
    step.FailAfter(40, "it doesn't fall asleep");
    const auto position = PixelOf(engine::Vector3(WIDTH * std::sin(step.Seconds() * TURNS) - 40, -60, 0));
    if (hand.Press(position)) hand.MoveTo(position);
    return false;
}
REHEARSAL_STEP("stroke", Stroke)
ACTIVITY_PLAY("TIBBET", Stroke)

} // namespace Plumo
