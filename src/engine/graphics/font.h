#pragma once
// A font file. Text is shaped as its script needs it, also from right to left. Characters that the font lacks come
// from the fallback fonts: those under "Fonts/Fallback/" in content, by name, then the system's.
//
// Advances are those of unhinted outlines, so that a layout is the same at any size.
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Font {
public:
    static std::shared_ptr<Font> LoadResource(const std::string& path); // .ttf, .otf; null when missing
    // For texts without a font: "Fonts/Default", else the first fallback. Null, and logged once, without any.
    static const std::shared_ptr<Font>& Default();
    ~Font();

    const std::string& Name() const { return m_Name; } // without folders
    uint32_t Id() const { return m_Id; }               // unique, and never reused
    // In ems.
    float Ascent() const { return m_Ascent; }
    float Descent() const { return m_Descent; } // below the baseline, as a positive number
    float LineHeight() const { return m_LineHeight; }
    static constexpr float BOLDER = 1.0f / 24; // ems that a bold outline is wider
    // The width of a line of text in ems, trailing spaces included, from a cache.
    float Advance(std::string_view text) { return Shape(text).Advance; }
    bool HasGlyph(char32_t character) const;

    // A line of text as glyphs, from left to right.
    struct Glyph {
        Font* From; // this one or a fallback
        uint32_t Index;
        float X, Y;    // of its origin, in ems
        float Advance; // by how much it moves the next one
        uint32_t At;   // the byte offset of its character in the text
    };
    struct Line {
        std::vector<Glyph> Glyphs;
        float Advance = 0;
    };
    const Line& Shape(std::string_view text); // valid until the next call

    // A glyph as coverage, one byte a pixel, from the top row down, and its offset from the origin. The size and the
    // origin's position within its pixel are in quarters of a pixel.
    struct Bitmap {
        int Left = 0, Top = 0, Width = 0, Height = 0;
        std::vector<uint8_t> Pixels;
    };
    Bitmap Rasterise(uint32_t glyph, int quartersPerEm, int quartersRight, bool isBold) const;

private:
    struct Face;
    Font() = default;
    static std::shared_ptr<Font> Open(const std::string& file);
    static const std::vector<std::shared_ptr<Font>>& Fallbacks();
    Font* Choose(char32_t character);

    std::string m_Name;
    uint32_t m_Id = 0;
    float m_Ascent = 0, m_Descent = 0, m_LineHeight = 0;
    std::unique_ptr<Face> m_Face;
};

} // namespace engine
