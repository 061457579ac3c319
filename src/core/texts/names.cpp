/*
 * Converts names between the spelling of enums and of assets, compares texts with lists of parts,
 * and joins paths. The conversions go through the text once and decide on each character by the
 * one before it. The three comparisons differ only in the test they give to a shared helper.
 */
#include "core/texts/names.h"

#include "core/texts/text.h"

#include <algorithm>
#include <filesystem>

namespace Plumo {

std::string EnumToAssetName(std::string_view name) {
    std::string text;
    char before = '_';
    for (const char c : name) {
        // Underscores only mark where the next letter is large: "KISS_GOOD" gives "KissGood".
        if (c != '_') text += before == '_' ? ToUpper(c) : ToLower(c);
        before = c;
    }
    return text;
}

std::string AssetNameToEnum(std::string_view name) {
    const auto isLetter = [](char c) { return ToLower(c) != ToUpper(c); };
    std::string text;
    char before = ' ';
    for (const char c : name) {
        const bool isSmall = c != ToUpper(c);
        // Digits count as not small, so "Level2" gives "LEVEL_2", but a capital behind a digit
        // gets no underscore.
        if (isLetter(before) && !isSmall) text += '_';
        text += ToUpper(c);
        before = c;
    }
    return text;
}

template <class Test> static bool AnyOf(std::string_view text, Texts parts, bool ignoreCase, Test test) {
    return std::ranges::any_of(parts, [&](std::string_view part) {
        // The lowered copies last until the test returns, so it may take views of them but not
        // keep any.
        return ignoreCase ? test(ToLower(text), ToLower(part)) : test(text, part);
    });
}
bool StartsWithAnyOf(std::string_view text, Texts prefixes, bool ignoreCase) {
    return AnyOf(text, prefixes, ignoreCase,
                 [](std::string_view all, std::string_view part) { return all.starts_with(part); });
}
bool EndsWithAnyOf(std::string_view text, Texts suffixes, bool ignoreCase) {
    return AnyOf(text, suffixes, ignoreCase,
                 [](std::string_view all, std::string_view part) { return all.ends_with(part); });
}
bool ContainsAnyOf(std::string_view text, Texts substrings, bool ignoreCase) {
    return AnyOf(text, substrings, ignoreCase,
                 [](std::string_view all, std::string_view part) { return all.find(part) != all.npos; });
}

std::string ToTitleCaseInvariant(std::string_view text, char delimiter) {
    std::string title(text);
    // With a blank as delimiter, "aB cD" gives "Ab Cd".
    for (size_t i = 0; i < title.size(); ++i)
        title[i] = i == 0 || (title[i - 1] == delimiter && title[i] != delimiter) ? ToUpper(title[i])
                                                                                  : ToLower(title[i]);
    return title;
}

std::string PathHelper::Combine(Texts paths) {
    std::filesystem::path whole;
    // Empty parts are skipped, as one at the end would leave a trailing separator.
    for (const std::string_view path : paths)
        if (!path.empty()) whole /= path;
    return whole.string();
}

} // namespace Plumo
