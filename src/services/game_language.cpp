#include "services/game_language.h"

namespace PlumoStudios::GameLanguage {

std::string LocaleId() { return {}; }
std::string SystemRegion() { return {}; }

} // namespace PlumoStudios::GameLanguage
