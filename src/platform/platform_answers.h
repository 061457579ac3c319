#pragma once
// On a desktop the phone's own classes are answered here. What a tester can change of them while the game runs, beside the
// permissions that the user gives (in rehearsals: permissions on):
#include "engine/host/device.h"

#include <string>

namespace Plumo {

// Tells whoever listens whether the internet can be reached. In rehearsals: network off
void SetReachability(engine::eReachability reachability);
// Which button the next alert of the platform gets: 0 is "cancel", others follow from 1. Without it a headless run presses
// "cancel", and a window shows the alert.
void AnswerNextAlert(int button);
// A link was opened that leads into the game; it waits until the game listens. In rehearsals: link https://...
void ReceiveLink(std::string link);

} // namespace Plumo
