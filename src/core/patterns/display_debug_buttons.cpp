/*
 * Looks the switch up in the preferences on each call and keeps no copy.
 */
#include "core/patterns/display_debug_buttons.h"

#include "engine/host/preferences.h"

namespace Plumo {

bool DisplayDebugButtons::DisplayDebugButton() { return engine::Preferences::GetInt("ShowDebug", 1) == 1; }

} // namespace Plumo
