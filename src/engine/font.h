#pragma once
// A font file, shaped with all the care that scripts need. Characters that it lacks come from the fallback fonts: those
// under "Fonts/Fallback/" in content, by name, then the system's.
//
// Advances are those of unhinted outlines, so that a layout is the same at any size.
#include "engine/vectors.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Font {
public:
    static std::shared_ptr<Font> LoadResource(const std::string& path); // .ttf, .otf; null when missing
    // For texts without a font: the first under "Fonts/", else a system font. Null, said once, when there is none.
    static std::shared_ptr<Font> Default();
    ~Font();

    const std::string& Name() const { return m_Name; }
    // In ems.
    float Ascent() const { return m_Ascent; }
    float Descent() const { return m_Descent; } // below the baseline, as a positive number
    float LineHeight() const { return m_LineHeight; }
    // The width of a line of text in ems, blanks included, from a cache.
    float Advance(std::string_view text);
    bool HasGlyph(char32_t character) const;

    // A line as glyphs from left to right.
    struct Glyph {
        Font* From; // this one or a fallback
        uint32_t Index;
        float X, Y; // of its origin, in ems
        uint32_t Cluster; // the byte of the text that it stands for
    };
    struct Line {
        std::vector<Glyph> Glyphs;
        float Advance = 0;
    };
    const Line& Shape(std::string_view text);

private:
    friend class GlyphAtlas;
    struct Face;
    Font() = default;
    std::string m_Name;
    float m_Ascent = 0, m_Descent = 0, m_LineHeight = 0;
    std::unique_ptr<Face> m_Face;
};

} // namespace engine
