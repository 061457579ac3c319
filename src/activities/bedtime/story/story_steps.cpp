// How a child puts the story together: drags one piece after the other into the book, the first one to a wrong place at first.
#include "activities/bedtime/story/story_activity_view.h"
#include "engine/objects/scenes.h"
#include "flow/activity_steps.h"

namespace Plumo {

static bool PlacePieces(engine::RehearsalStep& step) {
    struct Progress {
        SimulatedDrag Hand;
        engine::Ref<CustomPuzzlePiece> Piece;
        bool HasErred = false;
        double LastAction = 0;
    };
    constexpr double LIFT = 0.6, PAUSE = 1.2;
    auto& [hand, piece, hasErred, lastAction] = step.State<Progress>();
    const auto* view = engine::Scenes::FindFirst<StoryActivityView>();
    if (!view) step.Fail("the story activity isn't open");
    step.FailAfter(150, "the picture is not finished");
    if (!hand.IsDown()) {
        if (view->LoosePieces().empty()) return true;
        if (step.Seconds() - lastAction < PAUSE) return false;
        piece = view->LoosePieces().front();
        hand.Press(PixelOf(piece->Owner().Position()));
        lastAction = step.Seconds();
        return false;
    }
    // Where the piece belongs: its picture's middle on the book's.
    const engine::Vector3 offset = piece->Owner().Position() - piece->Render()->Position();
    const engine::Vector3 book = view->Owner().Child("Book")->Position();
    const bool isThere = hand.MoveTo(PixelOf(hasErred ? book + offset : book + engine::Vector3(0, -260, 0)));
    if (!isThere || step.Seconds() - lastAction < LIFT) return false;
    hand.Release();
    hasErred = true;
    lastAction = step.Seconds();
    return false;
}
ACTIVITY_PLAY("STORY", PlacePieces)

} // namespace Plumo
