#pragma once
// Breaks a text into lines of glyphs, and draws them. All texts go through this.
//
// Lines break where the script's rules allow it, and within a word only where that is wider than the whole line. Spaces at a
// line break have no width. Lengths are in ems, so that a text changes its size without a new layout.
//
// Centred lines are balanced to about equal lengths, so that a question doesn't end in a single word on a line.
//
// Rich text knows <b>, <i> and <color=#RRGGBB> with their ends; other angle brackets show as they are.
#include "engine/graphics/font.h"
#include "engine/objects/vectors.h"

#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class DrawList;
class Material;

// False for marks that close or follow a word: "、", ")", "!".
bool MayBeginLine(char32_t character);

// Balances lines: finds the narrowest column that needs no more lines than this width does. `fits` says whether a column does.
template <class Fits> float NarrowestColumn(float width, size_t lines, Fits fits) {
    float low = width / float(lines + 1);
    for (int step = 0; step < 8; ++step) {
        const float middle = (low + width) / 2;
        (fits(middle) ? width : low) = middle;
    }
    return width;
}

class TextLayout {
public:
    static constexpr float NO_LIMIT = std::numeric_limits<float>::infinity();

    struct Line {
        size_t Begin; // the byte of the text at which it begins
        float Width;
        size_t FirstGlyph;
    };

    // Without a font there are no glyphs.
    void SetText(std::string_view text, std::shared_ptr<Font> font, bool isRich, bool isBold = false);
    // Costs nothing when it is laid out so already.
    void Wrap(float width = NO_LIMIT, bool isBalanced = false);

    const std::vector<Line>& Lines() const { return m_Lines; } // at least one
    float Width() const { return m_Width; }                    // of the widest line
    float LineHeight() const { return m_Font ? m_Font->LineHeight() : 0; }

    // The largest size of an em, in whole units from `minSize` to `maxSize`, at which the text fits into a box without breaking
    // a word; `minSize` where none does.
    float FitSize(Vector2 box, float minSize, float maxSize, float lineSpacing);

    // Where and how it is drawn, in its object's space.
    struct Options {
        float Em;          // units
        Vector2 Corner;    // the box's upper left one
        float Width;       // of the box, for the alignment
        float Align = 0;   // 0 left, 0.5 in the middle, 1 right
        float Spacing = 1; // of the lines
        Color32 Tint;
        bool IsBold = false, IsItalic = false;
        size_t MaxLines = SIZE_MAX;
    };
    void Draw(DrawList& list, const Material& material, const Matrix& world, const Options& options) const;

private:
    struct Style {
        size_t Begin;  // in the text without its tags
        size_t Source; // with them
        Color32 Tint;
        bool IsBold, IsItalic;
    };
    struct Glyph {
        Font* From;
        uint32_t Index;
        Vector2 Position; // of its origin, from the line's beginning on the baseline
        uint32_t Style;   // its index in m_Styles
    };
    struct Range {
        size_t Begin, End;
    };
    void Measure();
    bool Break(float width, std::vector<Range>& lines) const; // false when it had to break a word
    size_t TrimSpaces(size_t begin, size_t end) const;
    size_t StyleAt(size_t index) const;
    float Advance(const Font::Glyph& glyph, size_t index) const; // wider for bold ones

    std::shared_ptr<Font> m_Font;
    std::string m_Plain; // without tags
    std::vector<Style> m_Styles{Style{}};
    std::vector<Range> m_Paragraphs;
    std::vector<float> m_Widths; // the width of the text before each byte; filled when it is first wrapped
    std::vector<uint32_t> m_LineBreaks; // possible line breaks
    std::vector<Line> m_Lines{Line{}};
    std::vector<Glyph> m_Glyphs;
    float m_Width = 0, m_WrappedAt = -1;
    bool m_IsBalanced = false, m_IsBold = false;
};

} // namespace engine
