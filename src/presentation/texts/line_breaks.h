#pragma once
// Breaks a text into lines, whose width a function of the caller measures.
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Plumo::LocalizedTextUtility {

inline constexpr std::string_view SPACE = " ";
// Where a text may break without a space; never shown.
inline constexpr std::string_view ZERO_WIDTH_SPACE = "\xE2\x80\x8B";

using WidthCalculator = std::function<float(const std::string&)>;

// Lines no wider than `lineWidth`, as far as single words allow, separated by "\n"; line breaks in the text
// stay.
std::string FormatMultiline(std::string_view text, float lineWidth, const WidthCalculator& widthCalculator);
// The lines of one paragraph.
std::vector<std::string> SplitLines(std::string_view text, float lineWidth,
                                    const WidthCalculator& widthCalculator);
std::string JoinLines(const std::vector<std::string>& lines);

} // namespace Plumo::LocalizedTextUtility
