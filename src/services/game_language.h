#pragma once
// The game's language, as configurations and reports ask for it. The localisation service, which stands above
// them, tells it here; empty as long as nobody knows.
#include "engine/objects/event.h"
#include "engine/objects/per_run.h"

#include <string>

namespace PlumoStudios::GameLanguage {

inline engine::PerRun<std::string> LocaleId;     // "en-US", of what the game speaks now
inline engine::PerRun<std::string> Language;     // "en" of it
inline engine::PerRun<std::string> SystemRegion; // "US", of the phone's setting
inline engine::PerRun<engine::Event<>> Changed;

} // namespace PlumoStudios::GameLanguage
