#pragma once
// Stubs of the phone's own classes for a desktop. These functions change what the stubs return while the
// game runs. Whether the user gives permissions is set in rehearsals (permissions on), or in the device's profile:
#include "engine/host/device.h"

#include <string>

namespace Plumo {

// Changes whether the internet can be reached, and notifies the game. In rehearsals: network off
void SetReachability(engine::eReachability reachability);
// Which button the next alert of the platform gets: 0 is "cancel", others follow from 1. Without it a headless run presses
// "cancel", and a window shows the alert.
void SetNextAlertButton(int button);
// A link was opened that leads into the game; it waits until the game listens. In rehearsals: link https://...
void ReceiveLink(std::string link);

} // namespace Plumo
