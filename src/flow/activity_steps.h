#pragma once
// How rehearsals play activities. Each says once how a child plays it to its end, and the step "play" does it, whichever is
// open:
//
//     static bool CountSheep(engine::RehearsalStep& step) { ... }    called once a frame until it says that it is done
//     ACTIVITY_PLAY("SHEEP", CountSheep)                             the view's key
//
// The function must continue from any state that random touches have left: tests show this way that no activity gets
// stuck. A function that is also a step of its own, such as "count sheep 3", gets no arguments here and plays the whole
// activity.
#include "engine/objects/registered.h"
#include "engine/rehearsal.h"

#include <optional>
#include <string_view>

namespace engine {
class Component;
}

namespace Plumo {

struct ActivityPlay : engine::Registered<ActivityPlay> {
    ActivityPlay(std::string_view viewKey, bool (*function)(engine::RehearsalStep&))
        : ViewKey(viewKey)
        , Function(function) {}
    std::string_view ViewKey;
    bool (*Function)(engine::RehearsalStep&);
};
#define ACTIVITY_PLAY(VIEW_KEY, FUNCTION)                                                                    \
    static const ::Plumo::ActivityPlay ENGINE_UNIQUE_NAME(VIEW_KEY, FUNCTION);

// The screen position, in pixels, of a point in the world, or of the middle of a component's touchable area.
engine::Vector2 PixelOf(engine::Vector3 world);
engine::Vector2 PixelOf(const engine::Component& thing);

// A tap: presses at a place, and releases in the next frame. Keep it in the step's State.
//
//     if (tap.Release()) return false;      at the top: whether it was down
//     if (const auto place = FindSheep()) tap.Press(*place);
class StepTap {
public:
    void Press(engine::Vector2 place);
    bool Release();

private:
    std::optional<engine::Vector2> m_Place; // while it is down
};

// A finger that drags and rubs, moved once a frame at a small child's speed. Give each its own number when a step uses
// several.
//
//     struct Child { StepHand Left{0}, Right{1}; };
//     auto& [left, right] = step.State<Child>();
//     if (left.Drag(PixelOf(*book), PixelOf(*shelf))) return true;       taken here, dropped there
//     if (right.Take(PixelOf(*towel))) right.Rub(PixelOf(*dirt));        taken, and rubbed over a place until Drop()
class StepHand {
public:
    explicit StepHand(int number = 0)
        : m_Number(number) {}

    bool Take(engine::Vector2 place);                    // presses there; true once the game has seen that
    bool MoveTo(engine::Vector2 place);                  // true when it has arrived
    bool Drag(engine::Vector2 from, engine::Vector2 to); // true when it has been let go there
    // In small circles around a place. `tip` is the pixel where the held thing does its work, when not below the finger.
    void Rub(engine::Vector2 place, std::optional<engine::Vector2> tip = {});
    void Drop();
    bool IsDown() const { return m_Frames > 0; }
    int Frames() const { return m_Frames; } // since it went down
    engine::Vector2 Place() const { return m_Place; }

private:
    void Step(engine::Vector2 way);

    int m_Number;
    engine::Vector2 m_Place{0};
    int m_Frames = 0;
};

} // namespace Plumo
