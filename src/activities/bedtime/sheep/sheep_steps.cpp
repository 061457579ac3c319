// A step of rehearsals:
//
//     count sheep 10 2     taps ten sheep, as they come into the dream, and waits 2 s before each; fails when
//     none comes
#include "activities/bedtime/sheep/sheep_activity_view.h"
#include "engine/camera.h"
#include "engine/collider.h"
#include "engine/device.h"
#include "engine/input.h"
#include "engine/rehearsal.h"
#include "engine/scenes.h"

namespace Plumo {

using engine::Input;

// A sheep that can be counted now, and the pixel at which to tap it.
static SheepTappableAnimal* FindSheep(engine::Vector2& pixel) {
    const auto* view = engine::Scenes::FindFirst<SheepActivityView>();
    const auto* camera = engine::Camera::Main();
    if (!view || !camera) return nullptr;
    const engine::Rect screen{0, 0, float(engine::Screen::Width()), float(engine::Screen::Height())};
    for (auto* sheep : engine::Scenes::FindAll<SheepTappableAnimal>()) {
        const engine::Vector3 middle = sheep->FindComponent<engine::Collider>()->WorldBounds().Center();
        pixel = engine::Vector2(camera->WorldToScreen(middle));
        const bool isInDream = view->FindComponent<engine::Collider2D>()->Contains(engine::Vector2(middle));
        if (sheep->State() != TappableAnimal::eState::TAPPED && isInDream && screen.Contains(pixel))
            return sheep;
    }
    return nullptr;
}

static bool CountSheep(engine::RehearsalStep& step) {
    struct Finger {
        engine::Ref<SheepTappableAnimal> Sheep; // while it is down
        engine::Vector2 Place{0};
        int Count = 0;
        double Since = 0;
    };
    constexpr uint64_t SOURCE = 2000;
    constexpr double PATIENCE = 40;
    Finger& finger = step.State<Finger>();
    if (finger.Sheep) {
        Input::Touch(SOURCE, Input::eTouch::UP, finger.Place);
        const bool isCounted =
            finger.Sheep->State() == TappableAnimal::eState::TAPPED; // or somebody stood before it
        if (isCounted) finger.Since = step.Seconds();
        finger.Count += isCounted;
        finger.Sheep = nullptr;
        return finger.Count >= step.Number(0);
    }
    const double waited = step.Seconds() - finger.Since;
    if (waited > PATIENCE) step.Fail("there is no sheep to tap after " + std::to_string(finger.Count));
    if (waited < step.Number(1, 0)) return false;
    finger.Sheep = FindSheep(finger.Place);
    if (finger.Sheep) Input::Touch(SOURCE, Input::eTouch::DOWN, finger.Place);
    return false;
}
REHEARSAL_STEP("count sheep", CountSheep)

} // namespace Plumo
