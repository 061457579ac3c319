// How a child plays the constellations: drags a line from star to star, releasing it on the way, and taps the last ones.
#include "activities/bedtime/constellations/constellation_dots.h"
#include "engine/objects/scenes.h"
#include "flow/activity_steps.h"

namespace Plumo {

// Each call does a small part of the play and returns; Progress carries the hand, the tap and the
// count over to the next call. The result is true once the game is over.
static bool JoinStars(engine::RehearsalStep& step) {
    struct Progress {
        SimulatedDrag Hand;
        SimulatedTap Tap;
        int Joined = 0;
        const CustomDot* Star = nullptr;
        double SeenAt = 0;
    };
    constexpr int DRAGGED = 6;
    constexpr double PAUSE = 1;
    auto& [hand, tap, joined, star, seenAt] = step.State<Progress>();
    const auto* controller = engine::Scenes::FindFirst<CustomDotsController>();
    if (!controller) step.Fail("the constellations activity isn't open");
    step.FailAfter(120, "the stars are not joined");
    // A tap is let go in a later call than its press.
    if (tap.Release()) return false;
    if (!controller->IsGameStarted()) {
        hand.Release();
        // Null before the game has begun, which means waiting; set once a star was seen, which
        // means the game has ended.
        return star;
    }
    if (controller->HintDot() != star) {
        // The first star found doesn't count as joined. The count reaches 6 when the seventh star
        // becomes the next one, and tapping starts there.
        if (star) ++joined;
        star = controller->HintDot();
        seenAt = step.Seconds();
    }
    if (joined < DRAGGED) {
        const bool isThere = (hand.IsDown() || hand.Press(PixelOf(*star))) && hand.MoveTo(PixelOf(*star));
        // If the star is still the next one after a second, the hand lets go, and the following
        // call presses again on that star.
        if (isThere && step.Seconds() - seenAt > PAUSE) hand.Release();
        return false;
    }
    if (hand.IsDown()) {
        hand.Release();
        return false;
    }
    if (step.Seconds() - seenAt > PAUSE) tap.Press(PixelOf(*star));
    return false;
}
ACTIVITY_PLAY("CONSTELLATIONS", JoinStars)

} // namespace Plumo
