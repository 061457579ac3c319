// How a child looks for teddy: opens one door after the other, and waits to see who is there.
#include "activities/bedtime/teddy/teddy_activity_view.h"
#include "engine/objects/scenes.h"
#include "flow/activity_steps.h"

namespace Plumo {

static bool LookForTeddy(engine::RehearsalStep& step) {
    constexpr double PAUSE = 0.5;
    struct Progress {
        SimulatedTap Tap;
        double LastOpen = 0;
    };
    auto& [tap, lastOpen] = step.State<Progress>();
    const auto* game = engine::Scenes::FindFirst<TeddyGameState>();
    if (tap.Release()) return false;
    if (!game)
        return !engine::Scenes::FindFirst<TeddyIntroState>(); // in the outro teddy has already been found
    step.FailAfter(120, "teddy can't be found");
    if (game->IsFound()) return true;
    if (!game->IsRunning()) return false;
    const MechanicalSystem* closed = nullptr;
    for (const auto& system : game->Systems()) {
        if (system->Door()->State() != TappableDoor::eDoorState::CLOSED) {
            lastOpen = step.Seconds();
            return false;
        }
        if (!system->IsVisited()) closed = system.Get();
    }
    if (closed && step.Seconds() - lastOpen > PAUSE) tap.Press(PixelOf(*closed->Door()));
    return false;
}
ACTIVITY_PLAY("TEDDY", LookForTeddy)

} // namespace Plumo
