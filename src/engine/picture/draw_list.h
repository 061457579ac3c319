#pragma once
// Inside the engine: the triangles of one camera's picture.
//
// Renderers add theirs in any order, best the one in which they lie in memory: reading thousands of small meshes is
// what drawing sprites costs. Only then are the pieces put in the order in which they are drawn, by their indices
// alone, and neighbours whose materials look alike become one draw call. Storage is kept from frame to frame.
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

// One side of what can be seen: points with dot(side.xyz, point) + side.w >= 0 are within.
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

    // Where among the others stands what is added from now on: far things are drawn first, then those of
    // smaller order, then those of smaller serial number.
    void SetPlace(float depth, uint64_t order, uint32_t serial);

    void Add(const Material& material, const Matrix& world, const Mesh& mesh);

    // Room to write vertices (in the world) and indices (counted from First) into. `picture` stands for the
    // material's main texture. Material and picture must live until the list is drawn.
    struct Room {
        Gpu::Vertex* Vertices;
        uint32_t* Indices;
        uint32_t First;
    };
    Room Add(const Material& material, Texture* picture, size_t vertices, size_t indices);

    // Whose picture cuts what is added from now on; null: nobody's.
    void SetShape(Renderer* shape);
    // Who fades it, together with all else that is added so; null: nobody. False: nothing of it would be seen.
    bool SetFade(const GroupFade* fade);
    // Cuts what was added since the last SetPlace to what lies within; neighbours still draw together.
    void Cut(std::span<const Side> sides);

    // Draws everything to the camera's part of a frame buffer, cleared if the camera says so; gives the number of draw calls.
    int Draw(uint32_t buffer);
    size_t Triangles() const;

    // Whether an eye would notice the next picture: each of its lists is noted, and what they show is compared with the last
    // picture that was noticed. What a brush, a film or a shader of its own paints always counts.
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
