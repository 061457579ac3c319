#pragma once
// On a desktop, stubs replace the phone's own classes. These functions change what the stubs report while the game runs.
#include "engine/host/device.h"

#include <string>

namespace Plumo {

// Changes whether the internet can be reached, and notifies the game. In rehearsals: network off
void SetReachability(engine::eReachability reachability);
// Presses this button in the next alert, without showing it: 0 is "cancel", the others follow from 1. Otherwise the alert is
// shown in a window, and cancelled in a headless run.
void SetNextAlertButton(int button);
// Simulates that a link into the game was opened. It is queued until the game listens. In rehearsals: link https://...
void ReceiveLink(std::string link);

} // namespace Plumo
