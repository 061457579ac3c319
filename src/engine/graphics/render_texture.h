#pragma once
// A texture that is drawn into and keeps what was drawn. DrawQuads draws immediately, in the texture's own pixels
// from the bottom left, and the result can be read back.
//
// Colours in it are premultiplied by alpha, also those of Clear and Pixels.
//
// While the application is in the background, the system may destroy the graphics context, and what was drawn with it. What
// was read back before is restored, so that a child's painting stays.
#include "engine/graphics/material.h"
#include "engine/graphics/texture.h"

#include <span>

namespace engine {

// A corner of a quad.
struct QuadCorner {
    Vector2 Position;
    Vector2 TextureCoordinate;
};

class RenderTexture final : public Texture {
public:
    // Sides below 1 throw ArgumentOutOfRange.
    static std::shared_ptr<RenderTexture> Create(int width, int height);
    ~RenderTexture() override;
    // For the host, before the application goes to the background: reads all of them back.
    static void ReadBackAll();

    void Clear(const Color& premultiplied);
    // Four corners a quad, all in one draw call.
    void DrawQuads(const Material& material, std::span<const QuadCorner> corners);

    // Reads back what has been drawn since the last time. Without a context: what it was cleared to.
    const Picture& Pixels() override;
    void SetPixels(Picture picture) override;

    // --- For drawing
    void Prepare() override {}
    uint32_t Target(); // the frame buffer's OpenGL name
    void MarkDrawn() { m_IsReadBack = false; }

private:
    RenderTexture();
    void Refresh() override;

    uint32_t m_Buffer = 0;
    Color m_Cleared{0, 0, 0, 0};
    Picture m_ReadBack;
    bool m_IsReadBack = false;
};

} // namespace engine
