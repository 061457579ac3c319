/*
 * Gathers the triangles of one picture in shared vertex and index piles and cuts them into
 * batches, each of which becomes one draw call. Clear comes first, then Add for each mesh in
 * drawing order, then Draw. The piles belong to the file and not to a DrawList, so two lists can't
 * be filled side by side. Only neighbours share a batch, which keeps the order of drawing.
 */
#include "engine/draw_list.h"

#include "engine/camera.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// Grows without touching what is written anyway.
template <class T> struct Pile {
    std::unique_ptr<T[]> Items;
    size_t Size = 0, Capacity = 0;

    // The caller must fill the returned room before the next Add, since growing moves the items
    // elsewhere. A full pile of 1024 that gets 10 more grows to 2048; an empty one that gets 1500
    // grows to just 1500.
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

struct Batch {
    // Not owned: the material has to live until Draw.
    const Material* Look;
    Texture* Image;
    size_t First;
};

// One picture is made at a time.
Pile<Gpu::Vertex> s_Vertices;
Pile<uint32_t> s_Indices;
std::vector<Batch> s_Batches;

} // namespace

void DrawList::Clear() {
    s_Vertices.Size = s_Indices.Size = 0;
    s_Batches.clear();
}

float DrawList::PixelsPerUnit(Vector3 at) const {
    const float height = m_Camera.PixelRect().height;
    // The lower bound avoids a division by zero. A size of 384 on 768 pixels gives 1 pixel per
    // unit.
    if (m_Camera.IsOrthographic()) return height / std::max(2 * m_Camera.Size(), 1e-6f);
    const float distance = glm::dot(at - m_Camera.Self().Position(), m_Camera.Forward());
    return height / std::max(2 * distance * std::tan(glm::radians(m_Camera.FieldOfView()) / 2), 1e-6f);
}

DrawList::Room DrawList::Add(const Material& material, Texture* picture, size_t vertices, size_t indices) {
    const Batch* last = s_Batches.empty() ? nullptr : &s_Batches.back();
    if (!last || last->Image != picture || (last->Look != &material && !last->Look->DrawsLike(material))) {
        if (picture) picture->Prepare(); // files are decoded side by side while the list grows
        s_Batches.push_back({&material, picture, s_Indices.Size});
    }
    // Taken before the vertices are added, because that moves Size.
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
    const bool hasUvs = mesh.m_Uvs.size() >= count, hasColors = mesh.m_Colors.size() >= count;
    for (size_t i = 0; i < count; ++i) {
        const Vector3 corner = mesh.m_Vertices[i];
        Gpu::Vertex& vertex = room.Vertices[i];
        vertex.Position = origin + x * corner.x + y * corner.y + z * corner.z;
        vertex.TextureCoordinate = hasUvs ? mesh.m_Uvs[i] * scale + offset : offset;
        vertex.Tint = !hasColors ? color : isWhite ? mesh.m_Colors[i] : Multiply(mesh.m_Colors[i], color);
    }
    // A mesh counts its corners from 0. After 100 earlier vertices its index 2 becomes 102.
    for (size_t i = 0; i < mesh.m_Triangles.size(); ++i) room.Indices[i] = room.First + mesh.m_Triangles[i];

    if (!material.GetShader()->UsesPlace()) return;
    // A flat mesh has no size along one axis; the minimum keeps the division below finite.
    const Vector3 low = mesh.m_Bounds.Min, size = glm::max(mesh.m_Bounds.Size(), Vector3(1e-6f));
    const bool hasPlaces = mesh.m_Uvs2.size() >= count;
    for (size_t i = 0; i < count; ++i)
        room.Vertices[i].Place = hasPlaces ? mesh.m_Uvs2[i] : Vector2((mesh.m_Vertices[i] - low) / size);
}

int DrawList::Draw(const Matrix& viewProjection) {
    if (s_Batches.empty()) return 0;
    Gpu::Upload({s_Vertices.Items.get(), s_Vertices.Size}, {s_Indices.Items.get(), s_Indices.Size});
    for (size_t i = 0; i < s_Batches.size(); ++i) {
        // A batch ends where the next one begins, the last one at the end of all indices.
        const size_t end = i + 1 < s_Batches.size() ? s_Batches[i + 1].First : s_Indices.Size;
        Gpu::Draw(*s_Batches[i].Look, s_Batches[i].Image, viewProjection, s_Batches[i].First,
                  end - s_Batches[i].First);
    }
    return int(s_Batches.size());
}

size_t DrawList::Triangles() const { return s_Indices.Size / 3; }

} // namespace engine
