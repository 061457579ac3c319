// A step of rehearsals:
//
//     wash 2        washes as a child would, taking the tools and rubbing them over the dirt, until two of the
//                   bath's three steps are done
//     wash 2 1.5    the same, but stops after 1.5 s with the tool still in hand; the next "wash" goes on there
#include "activities/care/bath/bath_activity_view.h"
#include "activities/care/grooming/custom_tools.h"
#include "engine/host/input.h"
#include "engine/objects/scenes.h"
#include "engine/picture/camera.h"
#include "engine/picture/collider.h"
#include "engine/rehearsal.h"
#include "flow/activity_steps.h"

#include <algorithm>

namespace Plumo {

using engine::Input;
using engine::Vector2;
using engine::Vector3;

namespace {

struct Hand {
    engine::Ref<GroomingActivityTool> Tool; // while the finger is down
    Vector2 Place{0};
    int Frames = 0; // since it went down
} s_Hand;
constexpr uint64_t FINGER = 2100;

Vector2 Pixel(Vector3 world) { return Vector2(engine::Camera::Main()->WorldToScreen(world)); }

template <class Tool> GroomingActivityTool* FindUsable() {
    for (Tool* tool : engine::Scenes::FindAll<Tool>())
        if (tool->template FindComponent<engine::Collider>()->IsEnabled()) return tool;
    return nullptr;
}

GroomingActivityTool* ToolFor(const GroomingActivityDirt& dirt) {
    if (!dirt.IsSoaped()) return FindUsable<CustomSoap>();
    return dirt.IsShowered() ? FindUsable<CustomTowel>() : FindUsable<CustomActivityShower>();
}

// Where the tool does its work.
Vector3 WorkingPoint(const GroomingActivityTool& tool) {
    const auto* towel = dynamic_cast<const CustomTowel*>(&tool);
    return towel ? towel->Wind()->Self().Position() : tool.DropCenter();
}

void LetGo() {
    if (s_Hand.Tool) Input::Touch(FINGER, Input::eTouch::UP, s_Hand.Place);
    s_Hand.Tool = nullptr;
}

// The dirt that needs the earliest step; null when all is clean.
const GroomingActivityDirt* NextDirt(const GroomingActivityDirtController& dirt) {
    const auto progress = [](const auto& piece) {
        return piece->IsSoaped() + piece->IsShowered() + piece->IsDried();
    };
    const auto next = std::ranges::min_element(dirt.DirtPieces(), {}, progress);
    return next == dirt.DirtPieces().end() || (*next)->IsDried() ? nullptr : next->Get();
}

void Rub(const GroomingActivityDirt& dirt, double time) {
    constexpr float SPEED = 12, CIRCLE = 18; // pixels a frame, pixels
    GroomingActivityTool* tool = ToolFor(dirt);
    // A press counts a frame or two later; then a tool that isn't held was taken away by the game.
    const bool isHeld = tool && (tool->IsTouched() || ++s_Hand.Frames < 4);
    if (s_Hand.Tool && (s_Hand.Tool != tool || !isHeld)) return LetGo();
    if (!tool) return;
    if (!s_Hand.Tool) {
        s_Hand = {tool, Pixel(tool->FindComponent<engine::Collider>()->WorldBounds().Center())};
        return Input::Touch(FINGER, Input::eTouch::DOWN, s_Hand.Place);
    }
    const Vector2 circle(std::cos(time * 9), std::sin(time * 9));
    Vector2 way = Pixel(dirt.Self().Position()) + circle * CIRCLE - Pixel(WorkingPoint(*tool));
    if (glm::length(way) > SPEED) way *= SPEED / glm::length(way);
    Input::Touch(FINGER, Input::eTouch::MOVE, s_Hand.Place += way);
}

bool WashSteps(engine::RehearsalStep& step, int steps, double seconds) {
    const auto* view = engine::Scenes::FindFirst<BathActivityView>();
    if (!view) step.Fail("nobody bathes here");
    const GroomingActivityDirt* dirt =
        NextDirt(*view->FindComponent<GroomingActivityController>()->DirtController());
    if (view->NumberOfStepsCompleted() >= steps || !dirt) {
        LetGo();
        return true;
    }
    step.FailAfter(120, "the dirt at " + std::to_string(int(dirt->Self().Position().x)) + ", " +
                            std::to_string(int(dirt->Self().Position().y)) + " stays as it is");
    Rub(*dirt, step.Seconds());
    return step.Seconds() >= seconds;
}

} // namespace

static bool Wash(engine::RehearsalStep& step) {
    return WashSteps(step, int(step.Number(0)), step.Number(1, 1000));
}
static bool WashAll(engine::RehearsalStep& step) { return WashSteps(step, 3, 1000); }
REHEARSAL_STEP("wash", Wash)
ACTIVITY_PLAY("BATH", WashAll)

} // namespace Plumo
