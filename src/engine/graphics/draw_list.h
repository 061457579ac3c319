#pragma once
// Internal to the engine: collects, sorts and batches the triangles that one camera draws.
//
// Renderers add theirs in any order. The order in memory is the fastest, because most of the time goes into reading thousands
// of small meshes. Afterwards the draw items are sorted into draw order, which moves only their indices, and neighbours with
// compatible materials are batched into one draw call. Buffers are kept from frame to frame.
#include "engine/graphics/gpu.h"
#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"

#include <algorithm>
#include <memory>
#include <span>
#include <vector>

namespace engine {

class Camera;
class FadeGroup;
class Renderer;

// A clipping plane: points with dot(plane.xyz, point) + plane.w >= 0 are inside.
using ClipPlane = Vector4;
enum class eCulling { INSIDE, INTERSECTING, OUTSIDE };
eCulling Cull(const Bounds& bounds, std::span<const ClipPlane> planes);

class DrawList {
public:
    // Empties the list for that camera, which must live until the list is drawn.
    void Begin(const Camera& camera);
    const Camera& GetCamera() const { return *m_Camera; }

    float PixelsPerUnit(Vector3 position) const; // how many pixels a unit covers there

    // The sort key of what is added from now on: far things are drawn first, at one depth those of smaller order,
    // then those of smaller serial number.
    void SetSortKey(float depth, uint64_t order, uint32_t serial);

    void Add(const Material& material, const Matrix& world, const Mesh& mesh);

    // Memory for vertices (in world space) and indices (the first vertex is First). `mainTexture` replaces the
    // material's. Both must live until the list is drawn.
    struct Geometry {
        Gpu::Vertex* Vertices;
        uint32_t* Indices;
        uint32_t First;
    };
    Geometry Add(const Material& material, Texture* mainTexture, size_t vertices, size_t indices);

    // The stencil mask of what is added from now on; null: none.
    void SetStencilMask(Renderer* mask);
    // The group with which it fades as one picture; null: none. False: the group is invisible, so there is nothing to add.
    bool SetFadeGroup(const FadeGroup* group);
    // Clips the triangles that were added since the last SetSortKey, on the CPU, so that they can still be batched.
    void Clip(std::span<const ClipPlane> planes);

    // Draws everything to the camera's part of a frame buffer, cleared if the camera says so; gives the number of draw calls.
    int Draw(uint32_t buffer);
    size_t Triangles() const;

    // Detects frames that needn't be drawn, because they look like the one on the screen. AddToSnapshot is called for each
    // camera's list, then HasChanged compares them all with the last frame that was drawn. Masks, fading groups,
    // render textures, films and shaders other than the plain one always count as a difference.
    void AddToSnapshot();
    bool HasChanged(bool isComplete);

private:
    // A growing array that doesn't initialise its items, because they are written right away.
    template <class T> struct Buffer {
        std::unique_ptr<T[]> Items;
        size_t Size = 0, Capacity = 0;

        T* Add(size_t count) {
            if (Size + count > Capacity) {
                Capacity = std::max(Size + count, std::max<size_t>(Capacity * 2, 1024));
                std::unique_ptr<T[]> larger(new T[Capacity]);
                std::copy_n(Items.get(), Size, larger.get());
                Items = std::move(larger);
            }
            T* added = Items.get() + Size;
            Size += count;
            return added;
        }
    };

    struct SortKey {
        int32_t Depth; // in thousandths of a unit: hides the rounding errors of rotated parents
        uint32_t Serial;
        uint64_t Order;

        bool operator==(const SortKey&) const = default;
        bool operator<(const SortKey& other) const {
            if (Depth != other.Depth) return Depth > other.Depth;
            return Order != other.Order ? Order < other.Order : Serial < other.Serial;
        }
    };

    // A range of indices with one material. The items of one renderer keep the order in which they were added.
    struct DrawItem {
        SortKey Key;
        const engine::Material* Material;
        Texture* Image;
        uint32_t First, Count;
        int Mask; // its stencil mask, in m_Masks; -1: none
        int Fade; // its fading group, in m_Groups; -1: none

        bool operator<(const DrawItem& other) const {
            return Key == other.Key ? First < other.First : Key < other.Key;
        }
        bool CanBatchWith(const DrawItem& other) const {
            return Image == other.Image && Mask == other.Mask &&
                   (Material == other.Material || Material->CanBatchWith(*other.Material));
        }
    };

    struct StencilMask {
        const Renderer* Source;
        int Outer; // the mask that clips this one; -1: none
        std::vector<DrawItem> Items;
    };

    // A group that fades as one picture.
    struct FadeLayer {
        const FadeGroup* Source;
        int Outer;
        std::vector<DrawItem> Items;
        Rect Pixels; // what it covers of the camera's part of the screen
    };

    // What a frame draws, with vertices in screen pixels, to be compared with the next one.
    struct FrameSnapshot {
        std::vector<Gpu::Vertex> Vertices;
        std::vector<uint32_t> Indices;
        std::vector<DrawItem> Items;
        bool IsStatic = true;

        void Clear() {
            Vertices.clear();
            Indices.clear();
            Items.clear();
            IsStatic = true;
        }
        bool LooksLike(const FrameSnapshot& other) const;
    };

    void UseStencilMask(int mask, const Matrix& viewProjection);
    void ReplaceFadeGroups(const Matrix& viewProjection);

    const Camera* m_Camera = nullptr;
    Buffer<Gpu::Vertex> m_Vertices;
    Buffer<uint32_t> m_Indices, m_Sorted;
    std::vector<uint32_t> m_Unclipped; // the indices that Clip replaces
    std::vector<DrawItem> m_Items;
    std::vector<StencilMask> m_Masks;
    std::vector<FadeLayer> m_Groups; // outer ones stand before those inside them

    // What the next item gets.
    SortKey m_SortKey{};
    size_t m_KeyBegin = 0; // the first item with that key
    int m_Mask = -1, m_Fade = -1;

    FrameSnapshot m_Shown, m_Next;
};

} // namespace engine
