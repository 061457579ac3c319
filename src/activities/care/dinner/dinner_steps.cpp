// A step of rehearsals:
//
//     eat 2        eats as a child would until two courses are finished
//     eat 2 1.5    the same, but stops after 1.5 s; the next "eat" goes on there
#include "activities/care/dinner/dinner_activity_view.h"
#include "activities/care/dinner/eating_canvas.h"
#include "activities/care/dinner/finger_down_animation.h"
#include "engine/objects/scenes.h"
#include "flow/activity_steps.h"
#include "presentation/touch/touch_manager.h"

#include <vector>

namespace Plumo {

namespace {

struct Progress {
    SimulatedTap Tap;
    SimulatedDrag Hand;
    int Rest = 0; // frames until the next bite
};

// Into the middle of what is left.
void Bite(const EatingCanvas& food, Progress& progress) {
    constexpr int FRAMES_BETWEEN_BITES = 30;
    if (progress.Tap.Release() || --progress.Rest > 0 || !food.AcceptsTouches()) return;
    std::vector<engine::Vector2> left;
    for (const CanvasEvaluationCheckpoint& point : food.Evaluation().Checkpoints())
        if (!point.IsHit) left.push_back(point.Position);
    if (left.empty()) return;
    progress.Tap.Press(PixelOf(engine::Vector3(left[left.size() / 2], 0)));
    progress.Rest = FRAMES_BETWEEN_BITES;
}

// The cup reacts to a press a few frames later. A press that it ignored, because too many fingers were down, is repeated.
void Hold(const FingerDownAnimation& cup, SimulatedDrag& hand) {
    constexpr int REACTION_FRAMES = 5;
    hand.Press(PixelOf(cup));
    if (hand.Frames() > REACTION_FRAMES && !cup.IsPlaying()) hand.Release();
}

bool Eat(engine::RehearsalStep& step) {
    auto& progress = step.State<Progress>();
    const auto* view = engine::Scenes::FindFirst<DinnerActivityView>();
    if (!view) step.Fail("the dinner activity isn't open");
    const Meal* meal = view->CurrentMeal();
    const bool isEnough =
        view->MealsEaten() >= size_t(step.Number(0, 3)) || step.Seconds() >= step.Number(1, 1000);
    if (isEnough || !meal || !TouchManager::Instance().IsHandlingTouches()) {
        progress.Tap.Release();
        progress.Hand.Release();
        return isEnough;
    }
    step.FailAfter(120, meal->Name() + " is never eaten up");
    if (const auto* food = meal->FindInChildren<EatingCanvas>())
        Bite(*food, progress);
    else if (const auto* cup = meal->FindInChildren<FingerDownAnimation>(); cup && cup->AcceptsTouches())
        Hold(*cup, progress.Hand);
    return false;
}

} // namespace

REHEARSAL_STEP("eat", Eat)
ACTIVITY_PLAY("DINNER", Eat)

} // namespace Plumo
