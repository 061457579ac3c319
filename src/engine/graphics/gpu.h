#pragma once
// Internal to the engine: the only code that calls OpenGL ES, besides textures.
//
// The draw calls of one list share a vertex buffer, already in world space. Each is a range of its indices with a
// material.
#include "engine/graphics/material.h"
#include "engine/objects/vectors.h"

#include <cstdint>
#include <span>

namespace engine {

class Gpu {
public:
    struct Vertex {
        Vector3 Position; // in the world
        Vector2 TextureCoordinate;
        Vector2 Uv2;  // second coordinates, or 0..1 across the mesh
        Color32 Tint; // not premultiplied
    };

    // Called by the window. OpenGL names from an earlier context are invalid; Context tells contexts apart, and is 0
    // when there is none.
    static void BeginContext();
    static void EndContext();
    static uint32_t Context();

    // Where to draw: a frame buffer (0: the window) and the viewport in it, in pixels.
    static void SetTarget(uint32_t buffer, const Rect& pixels) { SetTarget(buffer, pixels, pixels); }
    // The viewport may reach beyond the buffer; `scissor` is the part of it to draw.
    static void SetTarget(uint32_t buffer, const Rect& pixels, const Rect& scissor);
    static void Clear(const Color& premultiplied); // within the scissor rectangle

    static void Upload(std::span<const Vertex> vertices, std::span<const uint32_t> indices);
    // `mainTexture` replaces the material's. Nothing is drawn while one of the textures is still loading.
    static void Draw(const Material& material, Texture* mainTexture, const Matrix& viewProjection,
                     size_t first, size_t count);

    // Nested stencil masks. TEST: later draw calls show only where `depth` masks overlap; 0 turns the test off.
    // WRITE: later draw calls draw the mask of that depth, to the stencil buffer only.
    // ClearStencil clears the stencil buffer, and gives the target one where it has none.
    enum class eStencil { TEST, WRITE };
    static void SetStencil(int depth, eStencil mode);
    static void ClearStencil();

    // Copies that part of a frame buffer to the lower left corner of the current target.
    static void Copy(uint32_t buffer, const Rect& pixels);
    static void ReadPixels(uint32_t buffer, Picture& into); // of the picture's size, from the bottom left
};

} // namespace engine
