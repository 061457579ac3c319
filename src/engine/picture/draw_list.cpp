/*
 * Gathers triangles into shared vertex and index buffers, notes each stretch of indices as a piece
 * with its sort key, then sorts the pieces and draws neighbours that look alike together. The
 * buffers and the current place belong to the whole program, not to a list: constructing or
 * clearing one list empties them for all. The order is Clear, then SetPlace before the Add calls
 * it applies to, then Draw. Clear leaves the place as it was.
 */
#include "engine/picture/draw_list.h"

#include "engine/picture/camera.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// Grows without touching what is written anyway.
template <class T> struct Pile {
    std::unique_ptr<T[]> Items;
    size_t Size = 0, Capacity = 0;

    // Returns the first of `count` new items, for the caller to fill. Growing moves everything to
    // a new block, so pointers from an earlier Add may dangle after the next one.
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

struct Place {
    int32_t Depth; // thousandths of a unit: turned parents move things by less
    uint32_t Serial;
    uint64_t Order;

    bool operator==(const Place&) const = default;
    bool operator<(const Place& other) const {
        if (Depth != other.Depth) return Depth > other.Depth;
        return Order != other.Order ? Order < other.Order : Serial < other.Serial;
    }
};

// A stretch of indices. Those of one renderer follow each other as they were added.
struct Piece {
    Place Where;
    const Material* Look;
    Texture* Image;
    uint32_t First, Count;

    // std::sort doesn't keep the order of equals, so pieces at the same place are told apart by
    // their first index, which rises as they are added.
    bool operator<(const Piece& other) const {
        return Where == other.Where ? First < other.First : Where < other.Where;
    }
    bool DrawsLike(const Piece& other) const {
        return Image == other.Image && (Look == other.Look || Look->DrawsLike(*other.Look));
    }
};

// One picture is made at a time.
Pile<Gpu::Vertex> s_Vertices;
Pile<uint32_t> s_Indices, s_Sorted;
std::vector<Piece> s_Pieces;
Place s_Place;

} // namespace

void DrawList::Clear() {
    s_Vertices.Size = s_Indices.Size = s_Sorted.Size = 0;
    s_Pieces.clear();
}

// Depths are rounded to whole thousandths: 2.0004 and 1.9996 both become 2000, so the order
// decides between them.
void DrawList::SetPlace(float depth, uint64_t order, uint32_t serial) {
    s_Place = {int32_t(std::lround(depth * 1000)), serial, order};
}

// With a height of 1080 pixels, an orthographic size of 5 gives 1080 / 10 = 108. In perspective
// the distance is measured along the view direction; the lower limit keeps points at or behind the
// camera from dividing by zero or giving a negative result.
float DrawList::PixelsPerUnit(Vector3 at) const {
    const float height = m_Camera.PixelRect().height;
    if (m_Camera.IsOrthographic()) return height / std::max(2 * m_Camera.Size(), 1e-6f);
    const float distance = glm::dot(at - m_Camera.Self().Position(), m_Camera.Forward());
    return height / std::max(2 * distance * std::tan(glm::radians(m_Camera.FieldOfView()) / 2), 1e-6f);
}

DrawList::Room DrawList::Add(const Material& material, Texture* picture, size_t vertices, size_t indices) {
    Piece* last = s_Pieces.empty() ? nullptr : &s_Pieces.back();
    // Only the last piece can grow, because its indices end where the new ones begin. The material
    // is compared by address here; equal looks in different materials are joined later, in Draw.
    if (last && last->Look == &material && last->Image == picture && last->Where == s_Place) {
        last->Count += uint32_t(indices);
    } else {
        // Files are decoded side by side while the list grows.
        if (picture && !(last && last->Image == picture)) picture->Prepare();
        s_Pieces.push_back({s_Place, &material, picture, uint32_t(s_Indices.Size), uint32_t(indices)});
    }
    const auto first = uint32_t(s_Vertices.Size);
    return {s_Vertices.Add(vertices), s_Indices.Add(indices), first};
}

void DrawList::Add(const Material& material, const Matrix& world, const Mesh& mesh) {
    const size_t count = mesh.m_Vertices.size();
    if (mesh.m_Triangles.empty()) return;
    const Room room = Add(material, material.MainTexture().get(), count, mesh.m_Triangles.size());

    const Vector3 x(world[0]), y(world[1]), z(world[2]), origin(world[3]);
    const Vector2 scale = material.TextureScale(), offset = material.TextureOffset();
    if ((scale.x > 1 || scale.y > 1) && material.MainTexture()) material.MainTexture()->SetRepeating(true);
    const Color32 color = ToColor32(material.MainColor());
    const bool isWhite = color == Color32{};
    // A list of coordinates or colours shorter than the vertices is ignored as a whole, so the
    // loop never reads past its end.
    const bool hasUvs = mesh.m_Uvs.size() >= count, hasColors = mesh.m_Colors.size() >= count;
    for (size_t i = 0; i < count; ++i) {
        const Vector3 corner = mesh.m_Vertices[i];
        Gpu::Vertex& vertex = room.Vertices[i];
        vertex.Position = origin + x * corner.x + y * corner.y + z * corner.z;
        vertex.TextureCoordinate = hasUvs ? mesh.m_Uvs[i] * scale + offset : offset;
        vertex.Tint = !hasColors ? color : isWhite ? mesh.m_Colors[i] : Multiply(mesh.m_Colors[i], color);
    }
    // The mesh counts its vertices from 0, the shared buffer doesn't: with First at 100, index 2
    // becomes 102.
    for (size_t i = 0; i < mesh.m_Triangles.size(); ++i) room.Indices[i] = room.First + mesh.m_Triangles[i];

    if (!material.GetShader()->UsesPlace()) return;
    // A flat mesh has no extent along one axis; the minimum avoids 0 / 0 there and gives 0.
    const Vector3 low = mesh.m_Bounds.Min, size = glm::max(mesh.m_Bounds.Size(), Vector3(1e-6f));
    const bool hasPlaces = mesh.m_Uvs2.size() >= count;
    for (size_t i = 0; i < count; ++i)
        room.Vertices[i].Place = hasPlaces ? mesh.m_Uvs2[i] : Vector2((mesh.m_Vertices[i] - low) / size);
}

int DrawList::Draw(const Matrix& viewProjection) {
    if (s_Pieces.empty()) return 0;
    if (!std::is_sorted(s_Pieces.begin(), s_Pieces.end())) std::sort(s_Pieces.begin(), s_Pieces.end());
    uint32_t* sorted = s_Sorted.Add(s_Indices.Size);
    for (const Piece& piece : s_Pieces)
        sorted = std::copy_n(s_Indices.Items.get() + piece.First, piece.Count, sorted);

    Gpu::Upload({s_Vertices.Items.get(), s_Vertices.Size}, {s_Sorted.Items.get(), s_Sorted.Size});
    int calls = 0;
    size_t first = 0;
    for (size_t i = 0; i < s_Pieces.size(); ++calls) {
        const Piece& piece = s_Pieces[i];
        size_t count = 0;
        // Each piece is compared with the first of its batch, which always matches itself, so the
        // loop moves on. Counts of 6, 6 and 3, the first two alike, become two calls: 12 indices
        // from 0, then 3 from 12.
        for (; i < s_Pieces.size() && s_Pieces[i].DrawsLike(piece); ++i) count += s_Pieces[i].Count;
        Gpu::Draw(*piece.Look, piece.Image, viewProjection, first, count);
        first += count;
    }
    return calls;
}

size_t DrawList::Triangles() const { return s_Indices.Size / 3; }

} // namespace engine
