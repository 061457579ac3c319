#include "localization/localized_text_utility.h"

#include "engine/errors.h"

#include <algorithm>

namespace Plumo::LocalizedTextUtility {

static std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view WHITE = " \t\r\n\v\f";
    const size_t begin = text.find_first_not_of(WHITE);
    if (begin == std::string_view::npos) return {};
    return text.substr(begin, text.find_last_not_of(WHITE) - begin + 1);
}

// The bytes of the punctuation mark that the text begins with; 0 when it begins with something else.
static size_t PunctuationAtFront(std::string_view text) {
    if (text.empty()) return 0;
    const auto byte = [&](size_t i) { return i < text.size() ? uint32_t(uint8_t(text[i])) : 0u; };
    if (byte(0) < 0x80)
        return std::string_view("!\"%&'()*,-./:;?@[\\]_{}").find(text[0]) != std::string_view::npos;
    if (byte(0) == 0xC2)
        return std::string_view("\xA1\xA7\xAB\xB6\xB7\xBB\xBF").find(text[1]) != std::string_view::npos ? 2
                                                                                                        : 0;
    if (byte(0) >> 4 != 0xE) return 0;
    const uint32_t code = (byte(0) & 0xF) << 12 | (byte(1) & 0x3F) << 6 | (byte(2) & 0x3F);
    constexpr std::pair<uint32_t, uint32_t> MARKS[] = {{0x2010, 0x2027}, {0x2030, 0x205E}, {0x3001, 0x3003},
                                                       {0x3008, 0x3011}, {0x3014, 0x301F}, {0x30FB, 0x30FB},
                                                       {0xFF01, 0xFF0F}, {0xFF1A, 0xFF1B}, {0xFF1F, 0xFF20},
                                                       {0xFF3B, 0xFF3D}, {0xFF5B, 0xFF65}};
    return std::any_of(std::begin(MARKS), std::end(MARKS),
                       [code](const auto& range) { return code >= range.first && code <= range.second; })
               ? 3
               : 0;
}

// "{0}", to be filled in later.
static bool IsFormattingToken(std::string_view piece) {
    return piece.size() > 2 && piece[0] == '{' && piece[1] >= '0' && piece[1] <= '9' &&
           piece.find('}') != std::string_view::npos;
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
    };
    while (!text.empty()) {
        const size_t mark = hasBreakMarks ? text.find(ZERO_WIDTH_SPACE) : std::string_view::npos;
        const size_t end = std::min({text.find(' '), mark, text.size()});
        const std::string_view piece = Trimmed(text.substr(0, end));
        text.remove_prefix(std::min(text.size(), end + (end == mark ? ZERO_WIDTH_SPACE.size() : 1)));
        if (piece.empty()) continue;
        std::string word = std::string(piece) + " ";
        float wordWidth = widthCalculator(word);
        width += wordWidth;
        if (width >= lineWidth) {
            // A punctuation mark may not begin a line.
            const size_t punctuation = IsFormattingToken(piece) ? 0 : PunctuationAtFront(piece);
            if (punctuation > 0) {
                line += piece.substr(0, punctuation);
                word = piece.substr(punctuation);
                wordWidth = widthCalculator(word);
            }
            close();
            width = wordWidth;
        }
        line += word;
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
