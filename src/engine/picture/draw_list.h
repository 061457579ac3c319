#pragma once
// Internal to the engine: collects, sorts and batches the triangles of one camera's picture.
//
// Renderers add theirs in any order, best in the order in memory: most of what drawing sprites costs is reading thousands of
// small meshes. Afterwards the pieces are sorted into draw order, which moves only their indices, and neighbours with
// compatible materials are batched into one draw call. Buffers are kept from frame to frame.
#include "engine/picture/gpu.h"
#include "engine/picture/material.h"
#include "engine/picture/mesh.h"

#include <memory>
#include <span>
#include <vector>

namespace engine {

class Camera;
class GroupFade;
class Renderer;

// A clipping plane: points with dot(side.xyz, point) + side.w >= 0 are inside.
using Side = Vector4;
enum class eSight { WITHIN, ACROSS, OUTSIDE };
eSight SightOf(const Bounds& bounds, std::span<const Side> sides);

class DrawList {
public:
    explicit DrawList(const Camera& camera)
        : m_Camera(camera) {
        Clear();
    }
    void Clear();
    const Camera& From() const { return m_Camera; }

    // How many pixels a unit covers there.
    float PixelsPerUnit(Vector3 at) const;

    // The sort key of what is added from now on: far things are drawn first, at one depth those of smaller order,
    // then those of smaller serial number.
    void SetPlace(float depth, uint64_t order, uint32_t serial);

    void Add(const Material& material, const Matrix& world, const Mesh& mesh);

    // Memory for vertices (in world space) and indices (the first vertex is First). `picture` replaces the
    // material's main texture. Material and picture must live until the list is drawn.
    struct Room {
        Gpu::Vertex* Vertices;
        uint32_t* Indices;
        uint32_t First;
    };
    Room Add(const Material& material, Texture* picture, size_t vertices, size_t indices);

    // The stencil mask of what is added from now on; null: none.
    void SetShape(Renderer* shape);
    // The group with which it fades as one picture; null: none. False: the group is invisible, so there is nothing to add.
    bool SetFade(const GroupFade* fade);
    // Clips the triangles that were added since the last SetPlace, on the CPU, so that they can still be batched.
    void Cut(std::span<const Side> sides);

    // Draws everything to the camera's part of a frame buffer, cleared if the camera says so; gives the number of draw calls.
    int Draw(uint32_t buffer);
    size_t Triangles() const;

    // Finds frames that needn't be drawn, because nobody could tell them from the one on the screen. Note is called for each
    // camera's list, then IsNoticed compares them all with the last frame that was drawn. Masks, fading groups, render
    // textures, films and shaders other than the plain one always count as a difference.
    void Note() const;
    static bool IsNoticed(bool isAllNoted);

private:
    static void EnterShape(int shape, const Matrix& viewProjection);
    void GatherFades(const Matrix& viewProjection);
    const Camera& m_Camera;
};

// Multiplies two colours, 255 meaning 1.
inline Color32 Multiply(Color32 a, Color32 b) {
    const auto times = [](uint32_t x, uint32_t y) { return uint8_t((x * y + 127) / 255); };
    return {times(a.r, b.r), times(a.g, b.g), times(a.b, b.b), times(a.a, b.a)};
}

} // namespace engine
