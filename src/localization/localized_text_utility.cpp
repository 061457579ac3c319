#include "localization/localized_text_utility.h"

#include "core/start/core_services.h"
#include "core/texts/text.h"
#include "engine/objects/errors.h"
#include "localization/localization_service.h"

#include <algorithm>

namespace Plumo::LocalizedTextUtility {

// Marks that may not begin a line, " !", "?!" or "--". Those that open a word in Spanish, French and East Asian texts
// may.
static bool IsPunctuation(std::string_view piece) {
    constexpr std::u32string_view OPENING = U"¡¿«‘‚“„‹〈《「『【〔〖（［｛";
    constexpr std::pair<uint32_t, uint32_t> MARKS[] = {
        {'!', '"'},       {'%', '*'},       {',', '/'},       {':', ';'},       {'?', '@'},
        {'[', ']'},       {'_', '_'},       {'{', '{'},       {'}', '}'},       {0xA7, 0xA7},
        {0xB6, 0xB7},     {0xBB, 0xBB},     {0x2010, 0x2027}, {0x2030, 0x205E}, {0x3001, 0x3003},
        {0x3008, 0x3011}, {0x3014, 0x301F}, {0x30FB, 0x30FB}, {0xFF01, 0xFF0F}, {0xFF1A, 0xFF1B},
        {0xFF1F, 0xFF20}, {0xFF3B, 0xFF3D}, {0xFF5B, 0xFF65}};
    for (size_t at = 0; at < piece.size();) {
        const uint32_t code = TakeCodePoint(piece, at);
        const auto isIn = [code](const auto& range) { return code >= range.first && code <= range.second; };
        if (OPENING.find(char32_t(code)) != OPENING.npos) return false;
        if (std::none_of(std::begin(MARKS), std::end(MARKS), isIn)) return false;
    }
    return true;
}

std::string GetLocalizedText(std::string_view key, std::string_view defaultValue) {
    const auto* localization = CoreServices::Get<ILocalizationService>();
    return localization ? localization->GetText(key, defaultValue) : std::string(defaultValue);
}

static void Check(float lineWidth, const WidthCalculator& widthCalculator) {
    if (!widthCalculator) throw engine::ArgumentNull("widthCalculator");
    if (lineWidth < 0) throw engine::ArgumentOutOfRange("lineWidth");
}

std::vector<std::string> SplitLines(std::string_view text, float lineWidth,
                                    const WidthCalculator& widthCalculator) {
    Check(lineWidth, widthCalculator);
    const bool hasBreakMarks = text.find(ZERO_WIDTH_SPACE) != std::string_view::npos;
    std::vector<std::string> lines;
    std::string line;
    float width = 0; // of the line so far
    const auto close = [&] {
        if (!line.empty()) lines.emplace_back(Trimmed(line));
        line.clear();
        width = 0;
    };
    while (!text.empty()) {
        const size_t mark = hasBreakMarks ? text.find(ZERO_WIDTH_SPACE) : std::string_view::npos;
        const size_t blank = text.find(' '), end = std::min({blank, mark, text.size()});
        const std::string_view piece = Trimmed(text.substr(0, end));
        text.remove_prefix(std::min(text.size(), end + (end == mark ? ZERO_WIDTH_SPACE.size() : 1)));
        if (piece.empty()) continue;
        // With the blank behind it, where there is one; marks don't show.
        const std::string word = std::string(piece).append(end == blank || !hasBreakMarks ? SPACE : "");
        const float wordWidth = widthCalculator(word);
        if (width + wordWidth >= lineWidth && !IsPunctuation(piece)) close();
        line += word;
        width += wordWidth;
    }
    close();
    return lines;
}

std::string JoinLines(const std::vector<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines) text += (text.empty() ? "" : "\n") + line;
    return std::string(Trimmed(text));
}

std::string FormatMultiline(std::string_view text, float lineWidth, const WidthCalculator& widthCalculator) {
    Check(lineWidth, widthCalculator);
    std::string formatted;
    while (true) {
        const size_t end = text.find('\n');
        formatted += JoinLines(SplitLines(text.substr(0, end), lineWidth, widthCalculator));
        if (end == std::string_view::npos) return formatted;
        formatted += '\n';
        text.remove_prefix(end + 1);
    }
}

} // namespace Plumo::LocalizedTextUtility
