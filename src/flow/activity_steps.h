#pragma once
// How rehearsals play an activity to its end: each activity says it once, and the step "play" does it, whichever is open.
//
//     static bool CountSheep(engine::RehearsalStep& step) { ... }    called once a frame until it says that it is done
//     ACTIVITY_PLAY("SHEEP", CountSheep)                             the view's key
#include "engine/rehearsal.h"

#include <optional>
#include <string_view>

namespace Plumo {

struct ActivityPlay {
    ActivityPlay(std::string_view viewKey, bool (*function)(engine::RehearsalStep&));
    std::string_view ViewKey;
    bool (*Function)(engine::RehearsalStep&);
    const ActivityPlay* Next;
};
#define ACTIVITY_PLAY(VIEW_KEY, FUNCTION) static ::Plumo::ActivityPlay s_ActivityPlay(VIEW_KEY, FUNCTION);

// Kept in a step's State: presses at a place, and lets go in the next frame.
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

} // namespace Plumo
