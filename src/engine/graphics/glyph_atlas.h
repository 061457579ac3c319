#pragma once
// Internal to the engine: the cache of rasterised glyphs, in the sizes in which they are drawn, on textures that all texts
// share.
#include "engine/graphics/font.h"
#include "engine/graphics/texture.h"
#include "engine/objects/vectors.h"

namespace engine {

class GlyphAtlas {
public:
    struct Entry {
        Texture* Page = nullptr; // null for glyphs without pixels, such as a space
        Vector2 UvMin, UvMax;    // texture coordinates, with a clear pixel around the glyph
        Vector2 Min, Max;        // its corners relative to its origin, in pixels
    };
    // Parameters as for Font::Rasterise.
    static const Entry& Find(Font& font, uint32_t glyph, int quartersPerEm, int quartersRight, bool isBold);

    // Changes when the textures were full and were cleared. Earlier entries are invalid then.
    static uint32_t Generation();
};

} // namespace engine
