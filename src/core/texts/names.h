#pragma once
// Names as code and content write them: KISS_GOOD_NIGHT is KissGoodNight, LEVEL_2 is Level2.
#include <initializer_list>
#include <string>
#include <string_view>

namespace Plumo {

std::string EnumToAssetName(std::string_view name);
std::string AssetNameToEnum(std::string_view name);
// The first letter and each after the delimiter in upper case, all others in lower case: "eN-us" gives "En-Us".
std::string ToTitleCaseInvariant(std::string_view text, char delimiter);

using Texts = std::initializer_list<std::string_view>;
bool StartsWithAnyOf(std::string_view text, Texts prefixes, bool ignoreCase = false);
bool EndsWithAnyOf(std::string_view text, Texts suffixes, bool ignoreCase = false);
bool ContainsAnyOf(std::string_view text, Texts substrings, bool ignoreCase = false);

namespace PathHelper {
std::string Combine(Texts paths); // an absolute path discards those before it
}

} // namespace Plumo
