#pragma once
// Inside the engine: the only part that speaks to the graphics driver, besides textures.
//
// What is drawn in one go shares one buffer of vertices, already in world space; a draw call is a range of
// its indices with a material.
#include "engine/objects/vectors.h"
#include "engine/picture/material.h"

#include <cstdint>
#include <span>

namespace engine {

class Gpu {
public:
    struct Vertex {
        Vector3 Position; // in the world
        Vector2 TextureCoordinate;
        Vector2 Place; // second coordinates, or 0..1 across the mesh
        Color32 Tint;  // not multiplied by its alpha
    };

    // Called by the window. Names from an earlier context are void; Context tells them apart, and is 0
    // when there is none.
    static void BeginContext();
    static void EndContext();
    static uint32_t Context();

    // Where to draw: a frame buffer (0: the window) and the part of it, in pixels.
    static void SetTarget(uint32_t buffer, const Rect& pixels) { SetTarget(buffer, pixels, pixels); }
    // Only `seen` of it is drawn; the rest may lie outside the buffer.
    static void SetTarget(uint32_t buffer, const Rect& pixels, const Rect& seen);
    static void Clear(const Color& premultiplied); // that part

    static void Upload(std::span<const Vertex> vertices, std::span<const uint32_t> indices);
    // `picture` stands for the material's main texture. Nothing is drawn while a texture is still to arrive.
    static void Draw(const Material& material, Texture* picture, const Matrix& viewProjection, size_t first,
                     size_t count);

    // What is drawn from now on shows only where shapes lie one over the other, `depth` of them; 0 shows everything. A shape
    // itself is drawn with its own depth and leaves its mark where its picture is. The target gets what it needs for that.
    enum class eShape { SHOWN_WITHIN, IS_DRAWN };
    static void SetShapes(int depth, eShape what);
    static void ClearShapes();

    // That part of a frame buffer, to the corner of the present target.
    static void Copy(uint32_t buffer, const Rect& pixels);
    static void ReadPixels(uint32_t buffer, Picture& into); // of the picture's size, from the bottom left
};

} // namespace engine
