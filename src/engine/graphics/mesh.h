#pragma once
// Vertices and triangles. Both sides are drawn, without lighting; normals are kept only for code that reads them.
//
// Built-in ones load by name: "Quad" is the unit square around its centre, "Quad 1707x768" one of that size. Others are files
// "NAME.mesh.json": { "vertices": [[0, 10], ...], "triangles": [0, 1, 2, ...], "uvs": ..., "uvs2": ..., "colors": ... }.
#include "engine/objects/vectors.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace engine {

class Mesh {
public:
    static std::shared_ptr<Mesh> LoadResource(const std::string& name);
    static std::shared_ptr<Mesh> Create() { return std::make_shared<Mesh>(); }
    static std::shared_ptr<Mesh> CreateQuad(Vector2 size, Vector2 center = Vector2(0));
    std::shared_ptr<Mesh> Copy() const;

    const std::vector<Vector3>& Vertices() const { return m_Vertices; }
    const std::vector<Vector3>& Normals() const { return m_Normals; }
    const std::vector<Vector2>& TextureCoordinates() const { return m_Uvs; }
    const std::vector<Vector2>& SecondTextureCoordinates() const { return m_Uvs2; }
    const std::vector<Color32>& Colors() const { return m_Colors; }
    const std::vector<uint32_t>& Triangles() const { return m_Triangles; }

    // Lists that are shorter than that of the vertices are ignored: 0, or white. Storage is reused.
    // SetVertices updates the bounds; with fewer vertices than before it clears the triangles.
    void SetVertices(std::span<const Vector3> vertices);
    void SetNormals(std::span<const Vector3> normals) { m_Normals.assign(normals.begin(), normals.end()); }
    void SetTextureCoordinates(std::span<const Vector2> uvs) { m_Uvs.assign(uvs.begin(), uvs.end()); }
    void SetSecondTextureCoordinates(std::span<const Vector2> uvs) { m_Uvs2.assign(uvs.begin(), uvs.end()); }
    void SetColors(std::span<const Color> colors);
    void SetColors(std::span<const Color32> colors) { m_Colors.assign(colors.begin(), colors.end()); }
    void SetColor(const Color& color); // of all vertices
    // Three a triangle. An index without a vertex throws ArgumentOutOfRange.
    void SetTriangles(std::span<const uint32_t> indices);
    void Clear();

    const Bounds& GetBounds() const { return m_Bounds; }
    bool IsTransparent() const; // all of its colours have alpha 0

private:
    friend class DrawList;
    friend class MeshRenderer;
    static std::shared_ptr<Mesh> ReadFile(const std::string& name); // null when there is none
    // Ordered by how often drawing reads them.
    std::vector<Vector3> m_Vertices;
    std::vector<Vector2> m_Uvs;
    std::vector<uint32_t> m_Triangles;
    std::vector<Color32> m_Colors;
    std::vector<Vector2> m_Uvs2;
    std::vector<Vector3> m_Normals;
    Bounds m_Bounds;
    uint32_t m_Owner = 0; // the serial number of the renderer whose own copy it is
};

} // namespace engine
