/*
 * Turns texts into placed glyphs, and glyphs into bitmaps. Open reads a font file for two
 * libraries: HarfBuzz, which measures and shapes, and FreeType, which draws. Shape decodes a text,
 * picks a font for each character, cuts the text into runs, puts these into visual order and
 * shapes them one by one. Its results are in fractions of the em, so one cached line serves every
 * size. A glyph's number means something only in the font stored with it, so Rasterise has to be
 * called on that font.
 */
#include "engine/graphics/font.h"

#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"

#include <fribidi.h>
#include <ft2build.h>
#include <hb-ot.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <unordered_map>

#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace engine {

namespace fs = std::filesystem;

namespace {

// One library serves all faces. It is made on first use and not released, because faces need it
// until they are destroyed.
FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// Lets Shape look up a string_view without building a string first. The standard guarantees that
// both hash alike.
struct TextHash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

struct Character {
    char32_t Code;
    hb_script_t Script;
    FriBidiLevel Level; // odd: right to left
    Font* From;
};

// The code points of a text and their byte offsets; invalid bytes become U+FFFD.
struct Decoded {
    // Both have one entry per code point: "aéb" has the offsets 0, 1 and 3.
    std::vector<char32_t> Codes;
    std::vector<uint32_t> Begins;

    explicit Decoded(std::string_view text) {
        Codes.reserve(text.size());
        Begins.reserve(text.size());
        const auto size = int32_t(text.size());
        for (int32_t at = 0; at < size;) {
            Begins.push_back(uint32_t(at));
            UChar32 code = 0;
            // The macro moves the offset on by at least one byte, also on invalid input, so the
            // loop ends.
            U8_NEXT_OR_FFFD(text.data(), at, size, code);
            Codes.push_back(char32_t(code));
        }
    }
};

// Whether a character combines with the one before it, and so takes its font.
bool IsJoiner(char32_t code, hb_script_t script) {
    return script == HB_SCRIPT_INHERITED || code == 0x200D || (code >= 0xFE00 && code <= 0xFE0F);
}

} // namespace

struct Font::Face {
    hb_font_t* Shaper = nullptr;
    FT_Face Drawer = nullptr;
    float UnitsPerEm = 1000;
    std::unordered_map<std::string, Line, TextHash, std::equal_to<>> Lines;

    // Either may be null when Open gives up halfway.
    ~Face() {
        if (Shaper) hb_font_destroy(Shaper);
        if (Drawer) FT_Done_Face(Drawer);
    }
};

Font::~Font() = default;

std::shared_ptr<Font> Font::Open(const std::string& file) {
    auto face = std::make_unique<Face>();
    // Fonts made only of bitmaps are refused: Rasterise works on outlines, and the metrics below
    // are divided by the units per em.
    if (FT_New_Face(Library(), file.c_str(), 0, &face->Drawer) != 0 || !FT_IS_SCALABLE(face->Drawer))
        return nullptr;

    hb_blob_t* data = hb_blob_create_from_file(file.c_str());
    hb_face_t* shape = hb_face_create(data, 0);
    face->Shaper = hb_font_create(shape); // measures in font units
    face->UnitsPerEm = float(hb_face_get_upem(shape));
    // The font holds a reference to its face, and the face to the data, so only this function's
    // own references end here.
    hb_face_destroy(shape);
    hb_blob_destroy(data);

    std::shared_ptr<Font> font(new Font);
    static uint32_t last = 0;
    font->m_Id = ++last;
    const float unit = 1 / float(face->Drawer->units_per_EM);
    font->m_Name = fs::path(file).stem().string();
    font->m_Ascent = float(face->Drawer->ascender) * unit;
    // FreeType counts the descender upwards from the baseline, so it is usually negative: -500 of
    // 2000 units becomes 0.25.
    font->m_Descent = -float(face->Drawer->descender) * unit;
    font->m_LineHeight = float(face->Drawer->height) * unit;
    font->m_Face = std::move(face);
    return font;
}

std::shared_ptr<Font> Font::LoadResource(const std::string& path) {
    return Resources::Cached<Font>(path, [&]() -> std::shared_ptr<Font> {
        const std::string file = Resources::FindResource(path, {".ttf", ".otf"});
        if (file.empty()) return nullptr;
        auto font = Open(file);
        // Only a file that exists but can't be opened is logged here. A missing one just gives
        // null.
        if (!font) Log::Error("No readable font: " + file);
        return font;
    });
}

static RuntimeScoped<std::vector<std::shared_ptr<Font>>> s_Fallbacks;
static RuntimeScoped<std::shared_ptr<Font>> s_Default;
static RuntimeScoped<bool> s_HasFallbacks;

const std::vector<std::shared_ptr<Font>>& Font::Fallbacks() {
    if (s_HasFallbacks) return s_Fallbacks;
    // A flag of its own, because an empty list can also be the result of a search, which then
    // isn't repeated.
    s_HasFallbacks = true;
    std::vector<fs::path> files;
    for (const std::string& folder : Resources::Folders()) {
        std::error_code error;
        // With the error code, a folder that doesn't exist gives the end iterator instead of an
        // exception, and is passed over.
        for (fs::directory_iterator file(folder + "/resources/Fonts/Fallback", error), end;
             !error && file != end; file.increment(error))
            files.push_back(file->path());
    }
    // Directories are listed in no particular order, but Choose takes the first font that fits.
    // Sorting by file name across all folders keeps that choice stable. Names are compared as
    // text, so "10" comes before "9".
    std::sort(files.begin(), files.end(),
              [](const fs::path& a, const fs::path& b) { return a.filename() < b.filename(); });
    for (const fs::path& file : files)
        if (auto font = Open(file.string())) s_Fallbacks.push_back(std::move(font));
    return s_Fallbacks;
}

const std::shared_ptr<Font>& Font::Default() {
    if (!s_Default) s_Default = LoadResource("Fonts/Default");
    // The call to Fallbacks also fills s_Fallbacks, which makes front() valid.
    if (!s_Default && !Fallbacks().empty()) s_Default = s_Fallbacks.front();
    if (!s_Default) Log::Once(eLogLevel::WARNING, "Texts aren't drawn: there is no font");
    return s_Default;
}

bool Font::HasGlyph(char32_t character) const {
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(m_Face->Shaper, character, &glyph);
}

Font* Font::Choose(char32_t character) {
    if (HasGlyph(character)) return this;
    for (const auto& font : Fallbacks())
        if (font->HasGlyph(character)) return font.get();
    return this; // which shows its glyph for missing characters
}

// The returned line stays valid while other lines are added, as the map doesn't move its elements,
// but not beyond the clearing of a full cache. Callers shouldn't keep it across further calls.
const Font::Line& Font::Shape(std::string_view text) {
    auto& lines = m_Face->Lines;
    if (const auto found = lines.find(text); found != lines.end()) return found->second;
    constexpr size_t MAX_LINES = 4096;
    // Has to happen before the new entry is made, or the reference to it would dangle.
    if (lines.size() >= MAX_LINES) lines.clear();
    Line& line = lines[std::string(text)];

    const Decoded decoded(text);
    const std::vector<char32_t>& codes = decoded.Codes;
    const auto count = FriBidiStrIndex(codes.size());
    // An empty text keeps its empty line. The code below relies on at least one character.
    if (count == 0) return line;
    const auto* characters = reinterpret_cast<const FriBidiChar*>(codes.data());
    std::vector<FriBidiCharType> types(codes.size());
    std::vector<FriBidiBracketType> brackets(codes.size());
    std::vector<FriBidiLevel> levels(codes.size());
    FriBidiParType direction = FRIBIDI_PAR_ON; // the first letter decides between left and right
    fribidi_get_bidi_types(characters, count, types.data());
    fribidi_get_bracket_types(characters, count, types.data(), brackets.data());
    if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, levels.data()))
        std::fill(levels.begin(), levels.end(), 0); // out of memory

    // Spaces and punctuation take the script of what stands before them, at the beginning that of what follows.
    hb_unicode_funcs_t* unicode = hb_unicode_funcs_get_default();
    std::vector<Character> marked;
    for (size_t i = 0; i < codes.size(); ++i) {
        hb_script_t script = hb_unicode_script(unicode, codes[i]);
        // An accent stays in the font of its letter, and so in reach of the shaper, which can
        // place it only within one run. The first character has nothing before it and chooses for
        // itself.
        Font* from = i > 0 && IsJoiner(codes[i], script) ? marked.back().From : Choose(codes[i]);
        const bool isShared =
            script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN;
        if (isShared) script = i > 0 ? marked.back().Script : HB_SCRIPT_COMMON;
        marked.push_back({codes[i], script, levels[i], from});
    }
    // Only characters at the beginning can still be without a script. In "(б" the bracket becomes
    // Cyrillic; in "123" there is nothing to take over, and all stay common.
    for (size_t i = marked.size() - 1; i-- > 0;)
        if (marked[i].Script == HB_SCRIPT_COMMON) marked[i].Script = marked[i + 1].Script;

    struct Run {
        size_t Begin, End;
    };
    std::vector<Run> runs;
    for (size_t i = 0; i < marked.size(); ++i) {
        // HarfBuzz shapes with one font, script and direction at a time, so a change in any of
        // them begins a new run.
        const bool goesOn = i > 0 && marked[i].From == marked[i - 1].From &&
                            marked[i].Script == marked[i - 1].Script &&
                            marked[i].Level == marked[i - 1].Level;
        if (goesOn)
            runs.back().End = i + 1;
        else
            runs.push_back({i, i + 1});
    }
    // Puts the runs into visual order: from the deepest level on, each sequence of at least that level is reversed.
    const FriBidiLevel deepest = *std::max_element(levels.begin(), levels.end());
    // Runs A, B, C, D with the levels 0, 1, 2, 1: level 2 reverses C alone, level 1 turns B C D
    // into D C B, and the line reads A D C B. Characters inside a run stay in logical order, since
    // HarfBuzz itself returns right-to-left glyphs from left to right.
    for (FriBidiLevel level = deepest; level > 0; --level)
        for (size_t i = 0; i < runs.size(); ++i) {
            size_t end = i;
            while (end < runs.size() && marked[runs[end].Begin].Level >= level) ++end;
            if (end > i) {
                std::reverse(runs.begin() + long(i), runs.begin() + long(end));
                i = end;
            }
        }

    hb_buffer_t* buffer = hb_buffer_create();
    for (const Run& run : runs) {
        const Character& first = marked[run.Begin];
        hb_buffer_reset(buffer);
        // Passes the whole text with the run's range, so that the shaper sees the neighbours,
        // which matters for joined scripts such as Arabic. Clusters then count from the start of
        // the text, as the lookup in Begins needs.
        hb_buffer_add_codepoints(buffer, characters, count, unsigned(run.Begin), int(run.End - run.Begin));
        hb_buffer_set_direction(buffer, first.Level % 2 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_set_script(buffer, first.Script);
        hb_shape(first.From->m_Face->Shaper, buffer, nullptr, 0);

        unsigned glyphs = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &glyphs);
        const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &glyphs);
        // Each font has its own units: 500 of 1000 and 1024 of 2048 are both 0.5 em, so advances
        // of different fonts can be added up.
        const float unit = 1 / first.From->m_Face->UnitsPerEm;
        for (unsigned i = 0; i < glyphs; ++i) {
            line.Glyphs.push_back({first.From, infos[i].codepoint,
                                   line.Advance + float(positions[i].x_offset) * unit,
                                   float(positions[i].y_offset) * unit, float(positions[i].x_advance) * unit,
                                   decoded.Begins[infos[i].cluster]});
            // Comes after the glyph is stored, whose place is the sum of the advances before it.
            line.Advance += float(positions[i].x_advance) * unit;
        }
    }
    hb_buffer_destroy(buffer);
    return line;
}

// Size and shift are in quarters of a pixel. At 72 dpi a point is a pixel, so 80 quarters make
// 1280 64ths, which is 20 pixels. On failure the bitmap is empty.
Font::Bitmap Font::Rasterise(uint32_t glyph, int quartersPerEm, int quartersRight, bool isBold) const {
    Bitmap bitmap;
    FT_Face face = m_Face->Drawer;
    constexpr int QUARTER = 16; // FreeType counts in 64ths
    FT_Set_Char_Size(face, 0, quartersPerEm * QUARTER, 72, 72);
    // Without hinting, the outline keeps the proportions that Shape measured. Embedded bitmaps are
    // excluded because the steps below change the outline.
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return bitmap;
    // Shifting and emboldening have to come before rendering, which turns the outline into pixels.
    FT_Outline_Translate(&face->glyph->outline, quartersRight * QUARTER, 0);
    if (isBold) FT_Outline_Embolden(&face->glyph->outline, FT_Pos(float(quartersPerEm * QUARTER) * BOLDER));
    if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0) return bitmap;
    const FT_Bitmap& drawn = face->glyph->bitmap;
    bitmap = {face->glyph->bitmap_left, face->glyph->bitmap_top, int(drawn.width), int(drawn.rows), {}};
    bitmap.Pixels.reserve(size_t(drawn.width) * drawn.rows);
    for (unsigned row = 0; row < drawn.rows; ++row) {
        // Rows can be padded, so the pitch leads from one to the next, while the copy is packed to
        // the width.
        const uint8_t* begin = drawn.buffer + long(row) * drawn.pitch;
        bitmap.Pixels.insert(bitmap.Pixels.end(), begin, begin + drawn.width);
    }
    return bitmap;
}

} // namespace engine
