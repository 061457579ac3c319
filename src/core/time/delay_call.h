#pragma once
// Calls a function later: on the next frame, or after some seconds of game time.
//
//     m_HideCall = DelayCall::BySeconds(2, {this, &Hint::Hide}, "HINTS");
//     DelayCall::CancelWithID(m_HideCall);
//
// Delayed calls also run while the game is paused. A call whose owner was destroyed is logged as an error when it is
// due: cancel pending calls before cleaning up.
#include "engine/objects/event.h"

#include <string>
#include <string_view>

namespace Plumo::DelayCall {

// On the next frame, or the one after it if the UpdateRunner has already updated in this frame. Can't be cancelled.
void ByOneFrame(engine::Callback<> callback);

// After so many seconds of game time. Returns the call's id, 1 to 65535.
int BySeconds(float seconds, engine::Callback<> callback, std::string tag = {});

// Whether a pending call was cancelled.
bool CancelWithID(int callID);
bool CancelWithTag(std::string_view callTag); // all of that tag; an empty tag means none

} // namespace Plumo::DelayCall
