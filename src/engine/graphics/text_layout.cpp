/*
 * Turns rich text into styled, wrapped lines of glyphs and draws them as textured quads. SetText
 * strips the tags into plain text with a list of styles, and Measure adds up widths once for each
 * text. Break divides the text into lines for a width; Wrap and FitSize both try widths through
 * it, and Wrap then shapes the chosen lines into glyphs. Draw reads what Wrap left, so Wrap has to
 * follow SetText before anything is drawn. Positions in the text are UTF-8 byte offsets, and
 * widths are in multiples of the font size until Draw scales them.
 */
#include "engine/graphics/text_layout.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/draw_list.h"
#include "engine/graphics/glyph_atlas.h"
#include "engine/objects/numbers.h"

#include <glm/geometric.hpp>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/utext.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// The rich text tags that are open.
struct Tags {
    // Counted, so that nested tags work: after two "<b>" and one "</b>" the text is still bold.
    int Bold = 0, Italic = 0;
    std::vector<Color32> Colors;

    // Takes the tag at the beginning of the text; its length, or 0 when there is none that we know.
    size_t Take(std::string_view text) {
        const size_t end = text.find('>');
        if (text.empty() || text[0] != '<' || end == text.npos) return 0;
        const std::string_view tag = text.substr(1, end - 1);
        if (tag == "b")
            ++Bold;
        else if (tag == "/b")
            Bold = std::max(Bold - 1, 0);
        else if (tag == "i")
            ++Italic;
        else if (tag == "/i")
            Italic = std::max(Italic - 1, 0);
        else if (tag == "/color") {
            // A closing tag without an opening one changes nothing, but is still taken out of the
            // text.
            if (!Colors.empty()) Colors.pop_back();
        } else if (!TakeColor(tag))
            return 0;
        return end + 1;
    }

private:
    bool TakeColor(std::string_view tag) {
        constexpr std::string_view BEGIN = "color=";
        Color32 color;
        // A colour that can't be read makes the whole tag unknown, so it stays visible as text.
        if (!tag.starts_with(BEGIN) || !ReadColor(tag.substr(BEGIN.size()), color)) return false;
        Colors.push_back(color);
        return true;
    }
};

// Finds possible line breaks by the Unicode rules; in Japanese and Chinese only between phrases, which are easier to read in
// one piece.
void FindLineBreaks(std::string_view text, std::vector<uint32_t>& stops) {
    stops.clear();
    UErrorCode error = U_ZERO_ERROR;
    // Never closed: used until the program ends.
    static UBreakIterator* const lines = ubrk_open(UBRK_LINE, "ja@lw=phrase", nullptr, 0, &error);
    UText* source = utext_openUTF8(nullptr, text.data(), int64_t(text.size()), &error);
    if (lines) ubrk_setUText(lines, source, &error);
    if (lines && U_SUCCESS(error))
        for (int32_t stop = ubrk_next(lines); stop != UBRK_DONE; stop = ubrk_next(lines))
            stops.push_back(uint32_t(stop));
    utext_close(source);
    // The text's end is a stop even if ICU fails, so the search for a stop in Break ends. The list
    // is also never empty, which is how Measure knows that it has run.
    if (stops.empty() || stops.back() != text.size()) stops.push_back(uint32_t(text.size()));
}

char32_t CharacterAt(std::string_view text, size_t at) {
    char32_t character = 0;
    U8_GET_OR_FFFD(reinterpret_cast<const uint8_t*>(text.data()), 0, int32_t(at), int32_t(text.size()),
                   character);
    return character;
}

} // namespace

// Decides by the Unicode line breaking class: false for ")", "!", "," and "-", for example, and
// true for letters. Break asks it only when it has to cut a word.
bool MayBeginLine(char32_t character) {
    switch (u_getIntPropertyValue(UChar32(character), UCHAR_LINE_BREAK)) {
    case U_LB_CLOSE_PUNCTUATION:
    case U_LB_CLOSE_PARENTHESIS:
    case U_LB_EXCLAMATION:
    case U_LB_INFIX_NUMERIC:
    case U_LB_NONSTARTER:
    case U_LB_INSEPARABLE:
    case U_LB_BREAK_AFTER:
    case U_LB_HYPHEN: return false;
    default: return true;
    }
}

void TextLayout::SetText(std::string_view text, std::shared_ptr<Font> font, bool isRich, bool isBold) {
    m_Font = std::move(font);
    m_IsBold = isBold;
    m_Plain.clear();
    // One style from the beginning on, so that StyleAt finds one for every index.
    m_Styles.assign(1, Style{});
    m_Widths.clear();
    m_LineBreaks.clear();
    // Wrap raises widths to at least 0, so this matches none of them and forces the next call to
    // work.
    m_WrappedAt = -1;
    Tags tags;
    while (!text.empty()) {
        const size_t open = isRich ? text.find('<') : text.npos;
        m_Plain += text.substr(0, open);
        if (open == text.npos) break;
        text.remove_prefix(open);
        const size_t length = tags.Take(text);
        // An unknown tag loses nothing: its "<" becomes text, and the search goes on one byte
        // further.
        if (!length) m_Plain += '<';
        text.remove_prefix(std::max<size_t>(length, 1));
        if (!length) continue;
        // Where the text after the tag lies in the given string. In "ab<b>c", 2 plain bytes and a
        // tag of 3 put "c" at 5. Wrap uses it to tell where each line begins in the source.
        const size_t source = m_Styles.back().Source + (m_Plain.size() - m_Styles.back().Begin) + length;
        m_Styles.push_back({m_Plain.size(), source, tags.Colors.empty() ? Color32() : tags.Colors.back(),
                            tags.Bold > 0, tags.Italic > 0});
    }
    m_Paragraphs.clear();
    // Runs once more at the very end, so that an empty text has one paragraph and "a\n" has two,
    // the second empty.
    for (size_t begin = 0; begin <= m_Plain.size();) {
        const size_t end = std::min(m_Plain.find('\n', begin), m_Plain.size());
        m_Paragraphs.push_back({begin, end});
        begin = end + 1;
    }
}

// The last style that begins at or before the index. Of several that begin at one place, as after
// "<b><i>", that is the last, which holds the effect of both tags.
size_t TextLayout::StyleAt(size_t index) const {
    const auto after = std::upper_bound(m_Styles.begin(), m_Styles.end(), index,
                                        [](size_t at, const Style& style) { return at < style.Begin; });
    return size_t(after - m_Styles.begin()) - 1;
}

// A bolder outline takes more room; marks above and below a letter have none of their own.
float TextLayout::Advance(const Font::Glyph& glyph, size_t index) const {
    const bool isBold = m_IsBold || m_Styles[StyleAt(index)].IsBold;
    return glyph.Advance + (isBold && glyph.Advance > 0 ? Font::BOLDER : 0);
}

size_t TextLayout::TrimSpaces(size_t begin, size_t end) const {
    while (end > begin && m_Plain[end - 1] == ' ') --end;
    return end;
}

// --- Breaking

void TextLayout::Measure() {
    if (!m_LineBreaks.empty()) return;
    FindLineBreaks(m_Plain, m_LineBreaks);
    // After the summing below, entry i is the width of the first i bytes, so the width of any
    // range is one subtraction. Two characters of 3 bytes, each 1 wide, give 0, 1, 1, 1, 2, 2, 2.
    // Equal neighbours mean that no advance was added at that byte, which Break relies on.
    m_Widths.assign(m_Plain.size() + 1, 0);
    if (!m_Font) return;
    for (const Range& paragraph : m_Paragraphs) {
        const std::string_view text(m_Plain.data() + paragraph.Begin, paragraph.End - paragraph.Begin);
        for (const Font::Glyph& glyph : m_Font->Shape(text).Glyphs)
            m_Widths[paragraph.Begin + glyph.At + 1] += Advance(glyph, paragraph.Begin + glyph.At);
    }
    for (size_t i = 1; i < m_Widths.size(); ++i) m_Widths[i] += m_Widths[i - 1];
}

// Fills each line with as many pieces as fit, and returns false if a word had to be cut. Needs
// Measure first. With "ab cd", every character 1 wide and a width of 3, "ab " fits because its
// space isn't counted, "ab cd" doesn't, and the lines are 0 to 3 and 3 to 5.
bool TextLayout::Break(float width, std::vector<Range>& lines) const {
    constexpr float TOLERANCE = 1e-3f; // a text fits into a box of its own measured width
    bool isWhole = true;
    lines.clear();
    auto stop = m_LineBreaks.begin();
    for (const Range& paragraph : m_Paragraphs) {
        size_t begin = paragraph.Begin, fitting = begin;
        const auto fits = [&](size_t end) { return m_Widths[end] - m_Widths[begin] <= width + TOLERANCE; };
        while (begin < paragraph.End) {
            while (*stop <= begin) ++stop;
            // The stop after a newline lies beyond the paragraph, so it is limited to the
            // paragraph's end.
            const size_t end = std::min<size_t>(*stop, paragraph.End), shown = TrimSpaces(begin, end);
            if (fits(shown)) {
                fitting = end;
                if (end == paragraph.End) break;
                ++stop;
                continue;
            }
            if (fitting <= begin) { // a word wider than the line: as many characters as fit, at least one
                isWhole = false;
                fitting = begin + 1;
                // Inside a UTF-8 sequence, inside a ligature, or before a closing mark.
                const auto isInside = [&](size_t at) {
                    return (uint8_t(m_Plain[at]) & 0xC0) == 0x80 || m_Widths[at + 1] == m_Widths[at] ||
                           !MayBeginLine(CharacterAt(m_Plain, at));
                };
                while (fitting < shown && isInside(fitting)) ++fitting;
                // For "abcde" with characters 1 wide and a width of 2, this moves the cut from 1
                // to 2, and the next line begins with "c".
                for (size_t next = fitting + 1; next < shown && fits(next); ++next)
                    if (!isInside(next)) fitting = next;
                // There is no place for a cut, so the piece stays in one, though it is too wide.
                if (fitting >= shown) { // a single character
                    fitting = end;
                    if (end == paragraph.End) break;
                }
            }
            lines.push_back({begin, fitting});
            begin = fitting;
            stop = std::lower_bound(m_LineBreaks.begin(), m_LineBreaks.end(), begin);
        }
        // The rest of the paragraph; an empty paragraph gets its empty line here.
        lines.push_back({begin, paragraph.End});
    }
    return isWhole;
}

void TextLayout::Wrap(float width, bool isBalanced) {
    width = std::max(width, 0.0f);
    if (width == m_WrappedAt && isBalanced == m_IsBalanced) return;
    m_WrappedAt = width;
    m_IsBalanced = isBalanced;
    // Shared by all layouts to reuse its memory, so only one of them may wrap at a time.
    static std::vector<Range> lines;
    if (width == NO_LIMIT) {
        lines = m_Paragraphs;
    } else {
        Measure();
        const bool isWhole = Break(width, lines);
        if (isBalanced && isWhole && lines.size() > 1 && m_Paragraphs.size() == 1) {
            const size_t count = lines.size();
            // A column is good only if it cuts no word and needs no more lines than before. Each
            // trial overwrites the lines, so the count is kept beforehand, and Break runs once
            // more for the final column.
            const auto fits = [&](float column) { return Break(column, lines) && lines.size() == count; };
            Break(NarrowestColumn(width, count, fits), lines);
        }
    }
    m_Lines.clear();
    m_Glyphs.clear();
    m_Width = 0;
    for (const Range& line : lines) {
        // Only a line that was wrapped loses its trailing spaces; at the end of a paragraph they
        // count towards the width.
        const bool isParagraph = line.End == m_Plain.size() || m_Plain[line.End] == '\n';
        const size_t end = isParagraph ? line.End : TrimSpaces(line.Begin, line.End);
        const Style& style = m_Styles[StyleAt(line.Begin)];
        m_Lines.push_back({style.Source + line.Begin - style.Begin, 0, m_Glyphs.size()});
        if (!m_Font) continue;
        // Shaped anew for each line, so that no ligature or kerning reaches across a break.
        const Font::Line& shaped =
            m_Font->Shape(std::string_view(m_Plain).substr(line.Begin, end - line.Begin));
        float extra = 0; // width that bold outlines have added so far
        for (const Font::Glyph& glyph : shaped.Glyphs) {
            m_Glyphs.push_back({glyph.From,
                                glyph.Index,
                                {glyph.X + extra, glyph.Y},
                                uint32_t(StyleAt(line.Begin + glyph.At))});
            // Advance differs from the glyph's own only by the bold outline, so each glyph moves
            // right by what those before it have added.
            extra += Advance(glyph, line.Begin + glyph.At) - glyph.Advance;
        }
        m_Lines.back().Width = shaped.Advance + extra;
        m_Width = std::max(m_Width, m_Lines.back().Width);
    }
}

// Finds the largest whole size that fits, without changing the wrapped lines. With sizes from 10
// to 40 and room for 23, it tries 40, 25, 17, 21, 23 and 24. The smallest size is returned even if
// the text doesn't fit in it.
float TextLayout::FitSize(Vector2 box, float minSize, float maxSize, float lineSpacing) {
    minSize = std::max(minSize, 1.0f);
    Measure();
    std::vector<Range> lines;
    const auto fits = [&](float size) {
        // Widths are in multiples of the size: a box 200 wide holds 10 of them at size 20.
        const bool isWhole = Break(box.x / size, lines);
        return isWhole && float(lines.size()) * LineHeight() * lineSpacing * size <= box.y * 1.001f;
    };
    float low = minSize, high = std::max(std::floor(maxSize), minSize);
    if (fits(high)) return high;
    while (high - low > 1) {
        const float middle = std::floor((low + high) / 2);
        (fits(middle) ? low : high) = middle;
    }
    return low;
}

// --- Drawing

// The size in which glyphs are rasterised for a size on the screen, in quarters of a pixel. It has steps, so that the atlas
// holds fewer sizes; finer ones would show no difference. Glyphs beyond the largest size are scaled up.
static int QuartersFor(float pixelsPerEm) {
    // Steps of a quarter pixel below 32, of a half below 64 and of a whole one from there on: 50.3
    // becomes 202 quarters, or 50.5 pixels.
    const int step = pixelsPerEm < 32 ? 1 : pixelsPerEm < 64 ? 2 : 4;
    const int steps = int(std::lround(std::clamp(pixelsPerEm, 4.0f, 256.0f) * 4 / float(step)));
    return steps * step;
}

// Text that isn't rotated is aligned to the screen's pixels, so that it is as sharp as can be: lines to whole pixels,
// glyphs to quarters of one, for which they are rasterised.
void TextLayout::Draw(DrawList& list, const Material& material, const Matrix& world,
                      const Options& options) const {
    const Vector3 x(world[0]), y(world[1]), origin(world[3]);
    const float unit = glm::length(y) * list.PixelsPerUnit(origin); // pixels a local unit
    if (m_Glyphs.empty() || unit <= 0) return;
    const float pixelsPerEm = options.Em * unit;
    const int quarters = QuartersFor(pixelsPerEm);
    const float enlarged = pixelsPerEm * 4 / float(quarters); // nearly 1 between 4 and 256 pixels

    const Camera& camera = list.GetCamera();
    const Quaternion turn = camera.Owner().Rotation();
    const Vector3 right = turn * Vector3(unit, 0, 0), up = turn * Vector3(0, unit, 0);
    const float pixel = 1 / list.PixelsPerUnit(origin);
    // True only if the object's axes match the camera's right and up in direction and length, so
    // turned, mirrored or unevenly stretched text isn't aligned.
    const bool isUpright = camera.IsOrthographic() && enlarged < 1.05f &&
                           glm::distance(x, right * pixel) < 1e-3f * unit * pixel &&
                           glm::distance(y, up * pixel) < 1e-3f * unit * pixel;
    // The origin's place on the screen, which is needed for rounding to its pixels. Otherwise
    // positions are relative to the origin.
    const Vector2 start = isUpright ? Vector2(camera.WorldToScreen(origin)) : Vector2(0);

    const Color32 color = Multiply(options.Tint, ToColor32(material.MainColor()));
    const float height = LineHeight() * options.Spacing;
    // Centres ascent and descent in the line height: 0.9 and 0.3 in a height of 1.4 put the
    // baseline at 0.9 + 0.1 = 1.0 below the top.
    const float firstBaseline = m_Font->Ascent() + (LineHeight() - m_Font->Ascent() - m_Font->Descent()) / 2;
    for (size_t i = 0; i < std::min(m_Lines.size(), options.MaxLines); ++i) {
        // An Align of 0 puts the line at the left, 0.5 in the middle and 1 at the right of the
        // width.
        const Vector2 begin =
            options.Corner + Vector2((options.Width - m_Lines[i].Width * options.Em) * options.Align,
                                     -(firstBaseline + height * float(i)) * options.Em);
        const size_t end = i + 1 < m_Lines.size() ? m_Lines[i + 1].FirstGlyph : m_Glyphs.size();
        for (size_t k = m_Lines[i].FirstGlyph; k < end; ++k) {
            const Glyph& glyph = m_Glyphs[k];
            const Style& look = m_Styles[glyph.Style];
            Vector2 at = start + (begin + glyph.Position * options.Em) * unit; // in pixels
            int quartersRight = 0;
            if (isUpright) {
                // Rounds to a quarter and splits it: 10.3 gives column 41, so pixel 10 and one
                // quarter to the right. Flooring, shift and mask also work left of 0: -0.3 gives
                // pixel -1 and three quarters.
                const int column = int(std::floor(at.x * 4 + 0.5f));
                quartersRight = column & 3;
                at = {float(column >> 2), std::round(at.y)};
            }
            const GlyphAtlas::Entry& entry = GlyphAtlas::Find(*glyph.From, glyph.Index, quarters,
                                                              quartersRight, look.IsBold || options.IsBold);
            if (!entry.Page) continue;

            const float scale = isUpright ? 1 : enlarged;
            const bool isItalic = look.IsItalic || options.IsItalic;
            const auto geometry = list.Add(material, entry.Page, 4, 6);
            Gpu::Vertex* vertex = geometry.Vertices;
            for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
                Vector2 offset = (entry.Min + (entry.Max - entry.Min) * corner) * scale;
                // Slants about the baseline: 10 pixels above it the glyph moves 2 to the right,
                // and below it to the left.
                if (isItalic) offset.x += offset.y * 0.2f;
                // Back from pixels to local units, so that the world matrix's axes can place the
                // corner.
                const Vector2 local = (at + offset - start) / unit;
                *vertex++ = {origin + x * local.x + y * local.y,
                             entry.UvMin + (entry.UvMax - entry.UvMin) * corner, corner,
                             Multiply(look.Tint, color)};
            }
            uint32_t* index = geometry.Indices;
            for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) *index++ = geometry.First + corner;
        }
    }
}

} // namespace engine
