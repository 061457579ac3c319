/*
 * Fills lines greedily: a text is cut into paragraphs at its line breaks and each paragraph into
 * pieces at spaces and zero width spaces, and a piece that would reach the limit starts a new
 * line. Marks that may not begin a line stay on the one before. FormatMultiline runs SplitLines
 * and JoinLines on one paragraph after another.
 */
#include "presentation/texts/line_breaks.h"

#include "core/texts/text.h"
#include "engine/graphics/text_layout.h"
#include "engine/objects/errors.h"

#include <algorithm>

namespace Plumo::LocalizedTextUtility {

// How much of a piece are marks that may not begin a line: all of " !" and "?!", the first of "、えお".
static size_t ClosingMarksLength(std::string_view piece) {
    // `end` follows `at` only once a mark has passed, so it stops before the first character that
    // may begin a line.
    size_t end = 0;
    for (size_t at = 0; at < piece.size(); end = at)
        if (engine::MayBeginLine(char32_t(ReadCodePoint(piece, at)))) break;
    return end;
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
        const size_t space = text.find(' '), end = std::min({space, mark, text.size()});
        const std::string_view piece = Trimmed(text.substr(0, end));
        text.remove_prefix(std::min(text.size(), end + (end == mark ? ZERO_WIDTH_SPACE.size() : 1)));
        if (piece.empty()) continue;
        // With the space behind it, where there is one; marks don't show.
        std::string word = std::string(piece).append(end == space || !hasBreakMarks ? SPACE : "");
        float wordWidth = widthCalculator(word);
        // Reaching the limit is enough to break, and the space behind a word counts: with
        // characters 1 wide and a limit of 10, "red " and "green " make 4 + 6 = 10 and go on two
        // lines. A piece of nothing but closing marks stays on the line, however wide.
        const size_t closing = width + wordWidth >= lineWidth ? ClosingMarksLength(piece) : piece.size();
        if (closing < piece.size()) {
            if (!line.empty() && closing > 0) {
                // Drops the space at the line's end, so that the marks directly follow the last
                // word. The rest of the piece moves on and is measured again.
                line.erase(Trimmed(line).size() + size_t(Trimmed(line).data() - line.data()));
                line += word.substr(0, closing);
                word.erase(0, closing);
                wordWidth = widthCalculator(word);
            }
            // Adds nothing for an empty line, so a word wider than the limit is kept whole.
            close();
        }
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
        // An empty paragraph yields an empty string, so "a\n\nb" keeps its blank line.
        formatted += JoinLines(SplitLines(text.substr(0, end), lineWidth, widthCalculator));
        if (end == std::string_view::npos) return formatted;
        formatted += '\n';
        text.remove_prefix(end + 1);
    }
}

} // namespace Plumo::LocalizedTextUtility
