/*
 * Turns a text with simple tags into placed glyphs and draws each as a textured quad. GetLayout
 * does the first half in local units, without a camera, and keeps the result while m_IsLaidOut is
 * set; LocalBounds and Draw both go through it. Draw then works in pixels: it picks a raster size
 * for the camera, asks GlyphAtlas for each glyph, and turns the corners back into the object's
 * axes.
 */
#include "engine/picture/text_mesh.h"

#include "engine/objects/numbers.h"
#include "engine/picture/camera.h"
#include "engine/picture/draw_list.h"
#include "engine/picture/glyph_atlas.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>

namespace engine {

REGISTER_TYPE(TextMesh)

struct TextMesh::Layout {
    struct Glyph {
        Font* From;
        uint32_t Index;
        Vector2 Place; // of its origin, in local units
        Color32 Tint;
        bool IsBold, IsItalic;
    };
    std::vector<Glyph> Glyphs;
    Bounds Box;
};

// Layout is complete only in this file, so what creates and destroys m_Layout has to stand below
// its definition.
TextMesh::TextMesh() = default;
TextMesh::~TextMesh() = default;

void TextMesh::Describe(Type<TextMesh>& type) {
    type.Inherits<Component>();
    type.Requires<MeshRenderer>();
    type.Property("m_Text", &TextMesh::Text, &TextMesh::SetText);
    type.Property("m_Font", &TextMesh::GetFont, &TextMesh::SetFont);
    type.Property("m_CharacterSize", &TextMesh::CharacterSize, &TextMesh::SetCharacterSize);
    type.Property("m_Color", &TextMesh::TextColor, &TextMesh::SetTextColor);
    type.Property("m_IsRichText", &TextMesh::IsRichText, &TextMesh::SetRichText);
    type.Property("m_Anchor", &TextMesh::Anchor, &TextMesh::SetAnchor);
    type.Property("m_Alignment", &TextMesh::Alignment, &TextMesh::SetAlignment);
    type.Property("m_LineSpacing", &TextMesh::LineSpacing, &TextMesh::SetLineSpacing);
}

Bounds TextMesh::LocalBounds() { return GetLayout().Box; }

namespace {

// How rich text looks from some point on.
struct Style {
    // Counts, not flags: after "<b><b>x</b>" the text is still bold. Closing tags without an
    // opening one leave them at 0.
    int Bold = 0, Italic = 0;
    std::vector<Color32> Colors;

    // Takes the tag at the beginning of the text; its length, or 0 when there is none that we know.
    size_t Take(std::string_view text) {
        const size_t end = text.find('>');
        // With 0 the caller draws the bracket as ordinary text, so "1 < 2" and unknown tags stay
        // visible.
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
            if (!Colors.empty()) Colors.pop_back();
        } else if (!TakeColor(tag))
            return 0;
        // Counts both brackets: for "<b>" end is 2 and the length 3.
        return end + 1;
    }

private:
    bool TakeColor(std::string_view tag) {
        constexpr std::string_view BEGIN = "color=";
        Color32 color;
        // Pushes nothing when the colour can't be read, so that the tag is shown as text and a
        // later "</color>" doesn't find a wrong entry.
        if (!tag.starts_with(BEGIN) || !ReadColor(tag.substr(BEGIN.size()), color)) return false;
        Colors.push_back(color);
        return true;
    }
};

} // namespace

TextMesh::Layout& TextMesh::GetLayout() {
    if (m_IsLaidOut) return *m_Layout;
    m_IsLaidOut = true;
    if (!m_Layout) m_Layout = std::make_unique<Layout>();
    m_Layout->Glyphs.clear();
    const std::shared_ptr<Font>& font = m_Font ? m_Font : Font::Default();
    if (!font || m_Text.empty()) {
        m_Layout->Box = {Vector3(0), Vector3(0)};
        return *m_Layout;
    }

    const float em = m_CharacterSize * UNITS_PER_EM, lineHeight = font->LineHeight() * m_LineSpacing * em;
    // The first baseline lies below the top of the box by the ascent and half of what the line
    // height leaves over. With line height 1.2, ascent 0.8 and descent 0.2 that is 0.8 + 0.1 = 0.9
    // em. m_LineSpacing changes the distance between lines, not this one.
    const float firstBaseline =
        (font->Ascent() + (font->LineHeight() - font->Ascent() - font->Descent()) / 2) * em;
    struct Line {
        size_t First; // glyph
        float Width;
    };
    std::vector<Line> lines;
    // Stands outside the loop over the lines, so a style goes on after a line feed until its
    // closing tag.
    Style style;
    std::string_view rest = m_Text;
    // Leaves the loop at the bottom, so a line feed at the end of the text adds an empty line:
    // "a\n" gives two lines, and both count for the height.
    while (true) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(line.size());
        lines.push_back({m_Layout->Glyphs.size(), 0});
        const float baseline = -firstBaseline - lineHeight * float(lines.size() - 1);
        while (!line.empty()) {
            if (const size_t tag = m_IsRichText ? style.Take(line) : 0) {
                line.remove_prefix(tag);
                continue;
            }
            // Searches from 1 because a "<" at 0 has just been refused as a tag. The span thus has
            // at least one character and the loop moves on: "1 < 2<b>" gives "1 " and "< 2", then
            // the tag.
            const std::string_view span = line.substr(0, m_IsRichText ? line.find('<', 1) : line.npos);
            // The innermost colour tag replaces the outer ones, and the result is multiplied with
            // m_Color.
            const Color32 tint =
                Multiply(style.Colors.empty() ? Color32() : style.Colors.back(), ToColor32(m_Color));
            const Font::Line& shaped = font->Shape(span);
            for (const Font::Glyph& glyph : shaped.Glyphs)
                m_Layout->Glyphs.push_back({glyph.From,
                                            glyph.Index,
                                            {lines.back().Width + glyph.X * em, baseline + glyph.Y * em},
                                            tint,
                                            style.Bold > 0,
                                            style.Italic > 0});
            // Width is also the pen: each span is shaped by itself and begins where the one before
            // it ended.
            lines.back().Width += shaped.Advance * em;
            line.remove_prefix(span.size());
        }
        if (rest.empty()) break;
        rest.remove_prefix(1); // the line feed
    }

    float width = 0;
    for (const Line& line : lines) width = std::max(width, line.Width);
    const float height = lineHeight * float(lines.size());
    // The anchor is the point of the box that stands on the object; in both, 0 is left or up, 1 the middle, 2
    // the other end.
    const Vector2 origin(-width * float(int(m_Anchor) % 3) / 2, height * float(int(m_Anchor) / 3) / 2);
    // Until here the lines begin at x 0 and run down from y 0. The anchor moves all alike: anchor
    // 4 with width 10 and height 4 gives origin (-5, 2). The alignment then shares out what a line
    // lacks to the widest one: a line of width 6, centred, moves another 2 to the right.
    for (size_t i = 0; i < lines.size(); ++i) {
        const Vector2 shift = origin + Vector2((width - lines[i].Width) * float(int(m_Alignment)) / 2, 0);
        const size_t end = i + 1 < lines.size() ? lines[i + 1].First : m_Layout->Glyphs.size();
        for (size_t k = lines[i].First; k < end; ++k) m_Layout->Glyphs[k].Place += shift;
    }
    // Made from the line metrics, not the outlines, so slanted or overhanging glyphs may reach
    // beyond it.
    m_Layout->Box = {Vector3(origin.x, origin.y - height, 0), Vector3(origin.x + width, origin.y, 0)};
    return *m_Layout;
}

// The size in which glyphs are rasterised for one that they cover, in quarters of a pixel; finer steps would
// show no difference. What is larger than the largest is drawn enlarged.
static int QuartersFor(float pixelsPerEm) {
    // Steps are a quarter, a half or a whole pixel, growing with the size, so that nearly equal
    // sizes share a raster. 50.3 pixels have step 2: 100.6 rounds to 101, which makes 202 quarters
    // or 50.5 pixels.
    const int step = pixelsPerEm < 32 ? 1 : pixelsPerEm < 64 ? 2 : 4;
    const int steps = int(std::lround(std::clamp(pixelsPerEm, 4.0f, 256.0f) * 4 / float(step)));
    return steps * step;
}

// Text that stands upright on the screen is put on its pixels: lines on whole ones, glyphs on quarters, each
// rasterised for its place, so that it is as sharp as can be.
void TextMesh::Draw(DrawList& list, const Material& material, const Matrix& world) {
    const Layout& layout = GetLayout();
    const Vector3 x(world[0]), y(world[1]), origin(world[3]);
    const float unit = glm::length(y) * list.PixelsPerUnit(origin); // pixels a local unit
    // Leaves before the divisions by unit below.
    if (layout.Glyphs.empty() || unit <= 0) return;
    const float pixelsPerEm = m_CharacterSize * UNITS_PER_EM * unit;
    const int quarters = QuartersFor(pixelsPerEm);
    // Above 256 pixels an em this grows: 512 pixels with 1024 quarters give 2.
    const float enlarged = pixelsPerEm * 4 / float(quarters); // 1, all but exactly, when it is upright

    const Camera& camera = list.From();
    const Quaternion turn = camera.Self().Rotation();
    const Vector3 right = turn * Vector3(unit, 0, 0), up = turn * Vector3(0, unit, 0);
    const float pixel = 1 / list.PixelsPerUnit(origin);
    // Upright means that the object's axes equal the camera's at the same scale, to a thousandth
    // of their length: turned, mirrored or stretched text fails, and so does text enlarged from
    // the largest raster.
    const bool isUpright = camera.IsOrthographic() && enlarged < 1.05f &&
                           glm::distance(x, right * pixel) < 1e-3f * unit * pixel &&
                           glm::distance(y, up * pixel) < 1e-3f * unit * pixel;
    // Whole pixels can be found only from the true place on the screen. Otherwise places count
    // from the object's origin; the subtraction of start below suits both.
    const Vector2 start = isUpright ? Vector2(camera.WorldToScreen(origin)) : Vector2(0);

    const Color32 color = ToColor32(material.MainColor());
    for (const Layout::Glyph& glyph : layout.Glyphs) {
        Vector2 place = start + glyph.Place * unit; // in pixels
        int quartersRight = 0;
        if (isUpright) {
            // Rounds to quarters, then splits them: x 10.6 gives column 42, which is pixel 10 and
            // 2 quarters. Mask and shift also fit left of the screen: column -1 is pixel -1 and 3
            // quarters.
            const int column = int(std::floor(place.x * 4 + 0.5f));
            quartersRight = column & 3;
            place = {float(column >> 2), std::round(place.y)};
        }
        const GlyphAtlas::Entry& entry =
            GlyphAtlas::Find(*glyph.From, glyph.Index, quarters, quartersRight, glyph.IsBold);
        // A glyph without a page takes no quad; the places of those after it already include its
        // advance.
        if (!entry.Page) continue;

        const float scale = isUpright ? 1 : enlarged;
        const DrawList::Room room = list.Add(material, entry.Page, 4, 6);
        Gpu::Vertex* vertex = room.Vertices;
        for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
            Vector2 offset = (entry.Left + (entry.Right - entry.Left) * corner) * scale;
            // Slants about the baseline: 10 pixels above it a corner moves 2 to the right, below
            // it to the left.
            if (glyph.IsItalic) offset.x += offset.y * 0.2f;
            const Vector2 local = (place + offset - start) / unit;
            *vertex++ = {origin + x * local.x + y * local.y, entry.Low + (entry.High - entry.Low) * corner,
                         corner, Multiply(glyph.Tint, color)};
        }
        // Indices count from the vertices this quad was given in the list, hence room.First.
        uint32_t* index = room.Indices;
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) *index++ = room.First + corner;
    }
}

} // namespace engine
