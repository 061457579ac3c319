// A step of rehearsals:
//
//     count sheep 3 2      taps three sheep, as they come into the dream, and waits 2 s before each; fails when
//                          none comes
//     count sheep          taps those that are still missing
#include "activities/bedtime/sheep/sheep_activity_view.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "flow/activity_steps.h"

namespace Plumo {

// The pixel at which a sheep can be counted now.
static std::optional<engine::Vector2> FindSheep(const SheepActivityView& view) {
    const engine::Rect screen = engine::Camera::Main()->PixelRect();
    for (const auto* sheep : view.Owner().FindAllInChildren<SheepTappableAnimal>()) {
        const engine::Vector3 middle = sheep->FindComponent<engine::Collider>()->WorldBounds().Center();
        const engine::Vector2 pixel(engine::Camera::Main()->WorldToScreen(middle));
        const bool isInDream = view.FindComponent<engine::Collider2D>()->Contains(engine::Vector2(middle));
        if (sheep->State() != TappableAnimal::eState::TAPPED && isInDream && screen.Contains(pixel))
            return pixel;
    }
    return {};
}

static bool Count(engine::RehearsalStep& step) {
    struct Progress {
        SimulatedTap Tap;
        int Goal = 0, Seen = 0;
        double LastCount = 0;
    };
    constexpr double TIMEOUT = 40;
    const auto* view = engine::Scenes::FindFirst<SheepActivityView>();
    if (!view) step.Fail("the sheep activity isn't open");
    const int count = view->NumberOfSheepTapped();
    Progress& progress = step.State<Progress>();
    if (progress.Goal == 0) {
        const int all = SheepActivityView::NUMBER_OF_SHEEP_TO_TAP;
        progress = {{}, step.Words() > 0 ? count + int(step.Number(0)) : all, count, 0};
    }
    if (progress.Tap.Release()) return false;
    if (count >= progress.Goal) return true;
    if (count > progress.Seen) {
        progress.Seen = count;
        progress.LastCount = step.Seconds();
    }
    const double waited = step.Seconds() - progress.LastCount;
    if (waited > TIMEOUT) step.Fail("no sheep could be tapped after number " + std::to_string(count));
    if (waited < step.Number(1, 1)) return false;
    if (const auto position = FindSheep(*view)) progress.Tap.Press(*position);
    return false;
}
REHEARSAL_STEP("count sheep", Count)
ACTIVITY_PLAY("SHEEP", Count)

} // namespace Plumo
