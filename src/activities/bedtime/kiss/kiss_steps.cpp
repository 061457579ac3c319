// How a child kisses good night: looks for the kiss, and taps it.
#include "activities/bedtime/kiss/kiss_activity_view.h"
#include "engine/objects/scenes.h"
#include "flow/activity_steps.h"

namespace Plumo {

static bool GiveKisses(engine::RehearsalStep& step) {
    constexpr double REACTION_TIME = 1;
    struct Progress {
        SimulatedTap Tap;
        const Kiss* Seen = nullptr;
        double SeenAt = 0;
    };
    auto& [tap, seen, seenAt] = step.State<Progress>();
    const auto* game = engine::Scenes::FindFirst<KissRuziReridGameState>();
    if (tap.Release()) return false;
    step.FailAfter(90, "there is no kiss to give");
    if (!game) return false; // the bedside is still seen from afar
    if (game->IsOver()) return true;
    if (game->CurrentKiss() != seen) {
        seen = game->CurrentKiss();
        seenAt = step.Seconds();
    }
    if (seen && !seen->IsTapped() && step.Seconds() - seenAt > REACTION_TIME) tap.Press(PixelOf(*seen));
    return false;
}
ACTIVITY_PLAY("KISS_RUZI_RERID", GiveKisses)

} // namespace Plumo
