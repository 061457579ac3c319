#pragma once
// The game's language, for configurations and telemetry. The localisation service is in a higher layer, which they
// can't include, so it stores the language here. Empty until then.
#include "engine/objects/event.h"
#include "engine/objects/runtime_scoped.h"

#include <string>

namespace PlumoStudios::GameLanguage {

inline engine::RuntimeScoped<std::string> LocaleId;     // "en-US", the current language
inline engine::RuntimeScoped<std::string> Language;     // "en", its first part
inline engine::RuntimeScoped<std::string> SystemRegion; // "US", of the phone's setting
inline engine::RuntimeScoped<engine::Event<>> Changed;

} // namespace PlumoStudios::GameLanguage
