// How a child catches shooting stars: looks, and taps one on its way.
#include "activities/bedtime/shooting_stars/shooting_stars_activity_view.h"
#include "engine/objects/scenes.h"
#include "flow/activity_steps.h"

namespace Plumo {

static bool CatchStars(engine::RehearsalStep& step) {
    constexpr double REACTION_TIME = 1.5; // seconds from one catch to the next
    struct Progress {
        SimulatedTap Tap;
        double LastTap = 0;
    };
    auto& [tap, lastTap] = step.State<Progress>();
    const auto* game = engine::Scenes::FindFirst<ShootingStarState>();
    if (!game) step.Fail("the shooting stars activity isn't open");
    step.FailAfter(90, "no star was caught after number " + std::to_string(game->NumberOfStarsTapped()));
    if (tap.Release()) lastTap = step.Seconds();
    if (game->NumberOfStarsTapped() >= ShootingStarState::NUMBER_OF_STARS_TO_TAP) return true;
    if (step.Seconds() - lastTap < REACTION_TIME) return false;
    for (const auto& star : game->SpawnedStars())
        if (star && star->State() == ShootingStarsStar::eState::MOVING)
            tap.Press(PixelOf(star->Owner().Position()));
    return false;
}
ACTIVITY_PLAY("SHOOTING_STARS", CatchStars)

} // namespace Plumo
