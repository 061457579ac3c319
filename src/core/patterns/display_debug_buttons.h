#pragma once

namespace Plumo::DisplayDebugButtons {

// Whether developers' buttons are drawn at all: the preference "ShowDebug", on unless it was set to something
// else than 1.
bool DisplayDebugButton();

} // namespace Plumo::DisplayDebugButtons
