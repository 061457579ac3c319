#pragma once
// How rehearsals play activities. Each activity defines once how it is played to its end; the command "play" does that for
// the one that is open:
//
//     static bool CountSheep(engine::RehearsalStep& step) { ... }    called once a frame until it returns true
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
engine::Vector2 PixelOf(const engine::Component& component);

// A tap: presses at a position, and releases in the next frame. Keep it in the step's State.
//
//     if (tap.Release()) return false;      first of all; true if it was pressed
//     if (const auto position = FindSheep()) tap.Press(*position);
class SimulatedTap {
public:
    void Press(engine::Vector2 position);
    bool Release();

private:
    std::optional<engine::Vector2> m_Position; // while it is down
};

// A finger that drags and rubs, moved once a frame at a child's speed. Give each its own number when a step uses
// several.
//
//     struct Fingers { SimulatedDrag Left{0}, Right{1}; };
//     auto& [left, right] = step.State<Fingers>();
//     if (left.Drag(PixelOf(*book), PixelOf(*shelf))) return true;       from here to there
//     if (right.Press(PixelOf(*towel))) right.Rub(PixelOf(*dirt));        pressed, and rubbed over a position until Release()
class SimulatedDrag {
public:
    explicit SimulatedDrag(int number = 0)
        : m_Number(number) {}

    bool Press(engine::Vector2 position);                // presses there; true once the game has seen that
    bool MoveTo(engine::Vector2 position);               // true when it has arrived
    bool Drag(engine::Vector2 from, engine::Vector2 to); // true when it has been let go there
    // In small circles around a position. `tip` is the pixel where the held object does its work, when not below the finger.
    void Rub(engine::Vector2 position, std::optional<engine::Vector2> tip = {});
    void Release();
    bool IsDown() const { return m_Frames > 0; }
    int Frames() const { return m_Frames; } // since it went down
    engine::Vector2 Position() const { return m_Position; }

private:
    void Step(engine::Vector2 delta);

    int m_Number;
    engine::Vector2 m_Position{0};
    int m_Frames = 0;
};

} // namespace Plumo
