#pragma once
// What configurations and telemetry ask of the localisation service. Empty as long as nobody knows.
#include <string>

namespace PlumoStudios::GameLanguage {

std::string LocaleId();     // "en-US", of what the game speaks now
std::string SystemRegion(); // "US", of the phone's setting

} // namespace PlumoStudios::GameLanguage
