#pragma once
// How rehearsals play an activity to its end: each activity says it once, and the step "play" does it, whichever is open.
//
//     static bool CountSheep(engine::RehearsalStep& step) { ... }    called once a frame until it says that it is done
//     ACTIVITY_PLAY("SHEEP", CountSheep)                             the view's key
#include "engine/rehearsal.h"

#include <string_view>

namespace Plumo {

struct ActivityPlay {
    ActivityPlay(std::string_view viewKey, bool (*function)(engine::RehearsalStep&));
    std::string_view ViewKey;
    bool (*Function)(engine::RehearsalStep&);
    const ActivityPlay* Next;
};
#define ACTIVITY_PLAY(VIEW_KEY, FUNCTION) static ::Plumo::ActivityPlay s_ActivityPlay(VIEW_KEY, FUNCTION);

} // namespace Plumo
