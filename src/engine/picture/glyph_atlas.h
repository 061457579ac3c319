#pragma once
// Inside the engine: glyphs as pictures in the sizes in which they are drawn, on pages that all texts share.
#include "engine/objects/vectors.h"
#include "engine/picture/font.h"
#include "engine/picture/texture.h"

namespace engine {

class GlyphAtlas {
public:
    struct Entry {
        Texture* Page = nullptr; // null for blanks
        Vector2 Low, High;       // texture coordinates, with a clear pixel around
        Vector2 Left, Right;     // bottom left and top right from the glyph's origin, in pixels
    };
    // As Font::Rasterise says.
    static const Entry& Find(Font& font, uint32_t glyph, int quartersPerEm, int quartersRight, bool isBold);

    // Changes when the pages were full and began anew: entries from before are void.
    static uint32_t Generation();
};

} // namespace engine
