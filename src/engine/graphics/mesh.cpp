/*
 * Makes meshes in code, from a quad's name or from a JSON file, and fills and checks their lists.
 * LoadResource gives the cache a function that calls CreateQuad or ReadFile. SetVertices has to
 * come first: it works out the bounds, and SetTriangles and SetColor go by the number of vertices
 * that it stored.
 */
#include "engine/graphics/mesh.h"

#include "engine/objects/content.h"
#include "engine/objects/errors.h"
#include "engine/objects/fields.h"
#include "engine/objects/resources.h"

#include <algorithm>
#include <cstdio>

namespace engine {

std::shared_ptr<Mesh> Mesh::CreateQuad(Vector2 size, Vector2 center) {
    auto mesh = Create();
    const Vector2 low = center - size * 0.5f, high = center + size * 0.5f;
    // Clockwise from the bottom left, with the uvs in the same order; both triangles share the
    // diagonal from 0 to 2. A size of 2 x 4 around 0 gives corners from (-1, -2) to (1, 2).
    const Vector3 vertices[] = {{low, 0}, {low.x, high.y, 0}, {high, 0}, {high.x, low.y, 0}};
    const Vector3 normals[] = {{0, 0, -1}, {0, 0, -1}, {0, 0, -1}, {0, 0, -1}};
    const Vector2 uvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    const uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
    mesh->SetVertices(vertices);
    mesh->SetNormals(normals);
    mesh->SetTextureCoordinates(uvs);
    mesh->SetTriangles(triangles);
    return mesh;
}

std::shared_ptr<Mesh> Mesh::LoadResource(const std::string& name) {
    Vector2 size(1);
    int end = 0;
    // %n stores how many characters were read, so that a name with more after the size is no quad:
    // "Quad 10x20b" gives 10, but has 11 characters.
    const bool hasSize = std::sscanf(name.c_str(), "Quad %fx%f%n", &size.x, &size.y, &end) == 2;
    const bool isQuad = name == "Quad" || (hasSize && end == int(name.size()));
    return Resources::Cached<Mesh>(name, [&] { return isQuad ? CreateQuad(size) : ReadFile(name); });
}

std::shared_ptr<Mesh> Mesh::ReadFile(const std::string& name) {
    const std::string file = Resources::FindResource(name, {".mesh.json"});
    if (file.empty()) return nullptr;
    const Value content = ParseContent(Resources::ReadFile(file).value_or(""), file);
    DataReader reader(file);
    const auto read = [&]<class T>(const char* member, std::vector<T> list) {
        if (!content[member].IsNull()) KindOf<std::vector<T>>().Read(&list, content[member], reader);
        return list;
    };
    auto mesh = Create();
    mesh->SetVertices(read("vertices", std::vector<Vector3>()));
    mesh->SetTextureCoordinates(read("uvs", std::vector<Vector2>()));
    mesh->SetSecondTextureCoordinates(read("uvs2", std::vector<Vector2>()));
    mesh->SetColors(read("colors", std::vector<Color32>()));
    // Read as int and then converted: -1 becomes 4294967295, which SetTriangles rejects as an
    // index without a vertex.
    const auto triangles = read("triangles", std::vector<int>());
    mesh->SetTriangles(std::vector<uint32_t>(triangles.begin(), triangles.end()));
    return mesh;
}

bool Mesh::IsTransparent() const {
    // Missing colours are drawn white, so a list that is too short means a visible mesh. Looking
    // at the first colour spares most visible meshes the full scan.
    if (m_Colors.empty() || m_Colors.front().a != 0 || m_Colors.size() < m_Vertices.size()) return false;
    return std::ranges::all_of(m_Colors, [](Color32 color) { return color.a == 0; });
}

std::shared_ptr<Mesh> Mesh::Copy() const {
    auto copy = std::make_shared<Mesh>(*this);
    // Otherwise the copy would also count as the own copy of the renderer that owns this mesh.
    copy->m_Owner = 0;
    return copy;
}

void Mesh::SetVertices(std::span<const Vector3> vertices) {
    if (vertices.size() < m_Vertices.size()) m_Triangles.clear(); // they may name vertices that are gone
    m_Vertices.assign(vertices.begin(), vertices.end());
    m_Bounds = {};
    for (const Vector3& vertex : m_Vertices) m_Bounds.Add(vertex);
}

void Mesh::SetColors(std::span<const Color> colors) {
    m_Colors.resize(colors.size());
    for (size_t i = 0; i < colors.size(); ++i) m_Colors[i] = ToColor32(colors[i]);
}

// Vertices that are added later have no colour; the list is then too short and ignored until this
// is called again.
void Mesh::SetColor(const Color& color) { m_Colors.assign(m_Vertices.size(), ToColor32(color)); }

void Mesh::SetTriangles(std::span<const uint32_t> indices) {
    // Everything is checked before the list is replaced, so a call that throws leaves the old
    // triangles.
    if (indices.size() % 3) throw ArgumentError("triangles have three corners");
    for (const uint32_t index : indices)
        if (index >= m_Vertices.size()) throw ArgumentOutOfRange("triangles");
    m_Triangles.assign(indices.begin(), indices.end());
}

void Mesh::Clear() {
    m_Vertices.clear();
    m_Normals.clear();
    m_Uvs.clear();
    m_Uvs2.clear();
    m_Colors.clear();
    m_Triangles.clear();
    m_Bounds = {};
}

} // namespace engine
