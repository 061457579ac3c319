// How a child plays the lullaby: pulls the toy's string down, and puts one note after the other to sleep.
#include "activities/bedtime/lullaby/lullaby_activity_view.h"
#include "engine/graphics/collider.h"
#include "engine/objects/scenes.h"
#include "flow/activity_steps.h"

namespace Plumo {

static bool PlayLullaby(engine::RehearsalStep& step) {
    constexpr double REACTION_TIME = 1;
    struct Progress {
        SimulatedDrag Hand;
        SimulatedTap Tap;
        const MusicNote* Seen = nullptr;
        double SeenAt = 0;
    };
    auto& [hand, tap, seen, seenAt] = step.State<Progress>();
    const auto* toy = engine::Scenes::FindFirst<LullabyToyStringState>();
    if (!toy || !toy->String()) step.Fail("there is no musical toy here");
    step.FailAfter(150, "the song is not over");
    if (!toy->String()->IsLocked()) {
        hand.Drag(PixelOf(toy->String()->Owner().Position()), PixelOf(*toy->String()->TargetZone()));
        return false;
    }
    if (tap.Release()) return false;
    const auto* music = engine::Scenes::FindFirst<LullabyMusicState>();
    if (!music) return false; // the stave is still to come
    if (music->NumberOfNotesTapped() == LullabyMusicState::NUMBER_OF_NOTES_TO_COMPLETION) return true;
    if (music->CurrentNote() != seen) {
        seen = music->CurrentNote();
        seenAt = step.Seconds();
    }
    if (seen && !seen->IsPressed() && step.Seconds() - seenAt > REACTION_TIME) tap.Press(PixelOf(*seen));
    return false;
}
ACTIVITY_PLAY("LULLABY", PlayLullaby)

} // namespace Plumo
