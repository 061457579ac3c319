#pragma once
#include <string>
#include <string_view>

namespace Plumo::LocalizedTextUtility {

// In the language of the game; the default when there is no such text, or no service.
std::string GetLocalizedText(std::string_view key, std::string_view defaultValue);

} // namespace Plumo::LocalizedTextUtility
