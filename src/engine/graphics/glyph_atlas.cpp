/*
 * Finds the place of a glyph on a shared page by font, glyph number, size, sub-pixel position and
 * boldness. On a miss Find rasterises the glyph, has PageFor reserve room and writes the pixels
 * there. Pages are added up to a limit; when none has room after that, all are emptied together
 * and the generation goes up. Code that keeps entries must therefore compare Generation before it
 * uses them again.
 */
#include "engine/graphics/glyph_atlas.h"

#include "engine/graphics/gpu.h"
#include "engine/objects/runtime.h"

#include <algorithm>
#include <unordered_map>

namespace engine {

namespace {

// One byte a pixel, filled from the bottom in rows.
class GlyphPage final : public Texture {
public:
    static constexpr int SIDE = 1024;
    GlyphPage()
        : m_Bytes(size_t(SIDE) * SIDE) {
        m_Width = m_Height = SIDE;
    }

    // Packs from left to right in rows, each as high as its tallest glyph. After glyphs of 10x12
    // and 8x20 the next row starts at y = 20. A row that is left is never returned to.
    bool Allocate(int width, int height, int& x, int& y) {
        if (m_X + width > SIDE) {
            m_X = 0;
            m_Y += m_RowHeight;
            m_RowHeight = 0;
        }
        if (m_Y + height > SIDE || width > SIDE) return false;
        x = m_X;
        y = m_Y;
        m_X += width;
        m_RowHeight = std::max(m_RowHeight, height);
        return true;
    }
    void Write(const Font::Bitmap& glyph, int x, int y) {
        for (int row = 0; row < glyph.Height; ++row) // the bitmap begins at the top
            std::copy_n(glyph.Pixels.data() + long(row) * glyph.Width, glyph.Width,
                        m_Bytes.data() + long(y + glyph.Height - 1 - row) * SIDE + x);
        m_IsNew = true;
    }
    void Clear() {
        // The pixels must be zeroed too: Write sets only the glyph's own, and the border around it
        // has to be clear.
        std::fill(m_Bytes.begin(), m_Bytes.end(), 0);
        m_X = m_Y = m_RowHeight = 0;
    }
    bool IsStatic() const override { return !m_IsNew; }
    void Refresh() override {
        // The bytes stay in memory, so that a page can be stored again in a new context.
        if (m_IsNew || m_Context != Gpu::Context()) Store(SIDE, SIDE, m_Bytes.data(), true);
        m_IsNew = false;
    }

private:
    std::vector<uint8_t> m_Bytes;
    int m_X = 0, m_Y = 0, m_RowHeight = 0;
    bool m_IsNew = true;
};

struct Key {
    uint32_t Font, Glyph, Variant;
    bool operator==(const Key&) const = default;
};
struct KeyHash {
    size_t operator()(const Key& key) const {
        return (size_t(key.Font) << 32 ^ key.Glyph) * 0x9E3779B97F4A7C15u + key.Variant * 0x85EBCA6Bu;
    }
};

constexpr size_t MAX_PAGES = 4;
// References to entries survive later insertions, so Find may return them; only ClearAtlas ends
// them.
std::unordered_map<Key, GlyphAtlas::Entry, KeyHash> s_Entries;
// Never destroyed: the driver may be gone before static members are.
std::vector<std::unique_ptr<GlyphPage>>& Pages() {
    static auto& pages = *new std::vector<std::unique_ptr<GlyphPage>>;
    return pages;
}
uint32_t s_Generation = 1;

void ClearAtlas() {
    ++s_Generation;
    s_Entries.clear();
    for (const auto& page : Pages()) page->Clear();
}
RESET_HOOK(ClearAtlas) // the next runtime loads fonts of its own

GlyphPage& PageFor(int width, int height, int& x, int& y) {
    for (const auto& page : Pages())
        if (page->Allocate(width, height, x, y)) return *page;
    const bool isFull = Pages().size() >= MAX_PAGES;
    if (isFull)
        ClearAtlas();
    else
        Pages().push_back(std::make_unique<GlyphPage>());
    GlyphPage& page = isFull ? *Pages().front() : *Pages().back();
    page.Allocate(width, height, x, y);
    return page;
}

} // namespace

uint32_t GlyphAtlas::Generation() { return s_Generation; }

const GlyphAtlas::Entry& GlyphAtlas::Find(Font& font, uint32_t glyph, int quartersPerEm, int quartersRight,
                                          bool isBold) {
    // The variant is unique while quartersRight is 0 to 3: 64 quarters per em, 3 to the right and
    // bold give 512 + 6 + 1 = 519.
    const Key key{font.Id(), glyph, uint32_t(quartersPerEm * 8 + quartersRight * 2 + isBold)};
    if (const auto found = s_Entries.find(key); found != s_Entries.end()) return found->second;

    const Font::Bitmap bitmap = font.Rasterise(glyph, quartersPerEm, quartersRight, isBold);
    Entry entry;
    if (!bitmap.Pixels.empty()) {
        int x = 0, y = 0;
        // One clear pixel on each side keeps a neighbour from bleeding in when the texture is
        // filtered.
        GlyphPage& page = PageFor(bitmap.Width + 2, bitmap.Height + 2, x, y);
        page.Write(bitmap, x + 1, y + 1);
        const float side = GlyphPage::SIDE;
        entry.Page = &page;
        entry.UvMin = Vector2(x, y) / side;
        entry.UvMax = Vector2(x + bitmap.Width + 2, y + bitmap.Height + 2) / side;
        // The corners grow by the same border as the texture coordinates, so texels and pixels
        // match. Left 2, top 10 and 8x12 pixels give (1, -3) to (11, 11), which is 10x14.
        entry.Min = Vector2(bitmap.Left - 1, bitmap.Top - bitmap.Height - 1);
        entry.Max = Vector2(bitmap.Left + bitmap.Width + 1, bitmap.Top + 1);
    }
    // Stored only now, because PageFor may have emptied the map. Glyphs without pixels are stored
    // as well, and so aren't rasterised again.
    return s_Entries[key] = entry;
}

} // namespace engine
