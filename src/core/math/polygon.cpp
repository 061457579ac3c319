/*
 * Turns an outline in the object's own space into triangles, a textured mesh and a collider, and
 * answers queries from the same triangles. Refresh runs the whole chain: triangulation stores
 * indices and the vertices' projected world positions, and the mesh step hands indices and outline
 * to the renderer and the collider. The inside test transforms the vertices anew on each call,
 * while random points come from the stored positions, so these stay where the object was at the
 * last refresh.
 */
#include "core/math/polygon.h"

#include "engine/objects/random.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace PlumoStudios::Math {

using namespace engine;

REGISTER_TYPE(OutlineCollider)
REGISTER_TYPE(Polygon)

void OutlineCollider::SetShape(std::vector<Vector2> points, float depth) {
    m_Points = std::move(points);
    m_Depth = depth;
    MarkChanged();
}

Vector2 OutlineCollider::Shape(Outline& outline) const {
    outline.Points.assign(m_Points.begin(), m_Points.end());
    // The extent to both sides of the plane: a depth of 10 gives -5 to 5, and 0 a flat shape.
    return Vector2(-0.5f, 0.5f) * m_Depth;
}

void Polygon::Describe(Type<Polygon>& type) {
    type.Inherits<Component>();
    // The results of FindComponent are used below without a null check, which rests on these two
    // requirements.
    type.Requires<MeshRenderer>();
    type.Requires<OutlineCollider>();
    type.Field("m_StretchUV", &Polygon::m_StretchUV);
    type.Field("m_InvertU", &Polygon::m_InvertU);
    type.Field("m_InvertV", &Polygon::m_InvertV);
    type.Field("m_Vertices", &Polygon::m_Vertices);
    type.Field("m_ProjectedPlane", &Polygon::m_ProjectedPlane);
    type.Field("m_Render", &Polygon::m_Render);
    type.Field("m_UseColliderDepth", &Polygon::m_UseColliderDepth);
    type.Field("m_ColliderDepth", &Polygon::m_ColliderDepth);
}

void Polygon::Refresh() {
    // Has to come first, since the mesh step uses the new indices and does nothing without them.
    Triangulate();
    CreateMesh();
}

std::vector<Vector2> Polygon::FlatVertices() const { return {m_Vertices.begin(), m_Vertices.end()}; }

void Polygon::Triangulate() {
    m_ProjectedVertices.clear();
    for (const Vector3& vertice : m_Vertices)
        m_ProjectedVertices.push_back(ToVector2(ToWorldSpaceVertice(vertice)));
    // The triangles are cut in local x and y, whatever the projected plane is. Their indices fit
    // m_ProjectedVertices too, because both lists keep the order of m_Vertices.
    m_TriangulationIndices = Math::Triangulate(FlatVertices());
}

void Polygon::CreateMesh() {
    // An outline without triangles leaves the mesh, the collider and the renderer as they were.
    if (!IsValid()) return;
    Bounds bounds;
    for (const Vector3& vertice : m_Vertices) bounds.Add(vertice);
    const Vector2 size(bounds.Size());
    // Without stretching, both axes are divided by the shorter side, which keeps the texture's
    // proportions. A box of 240 by 160 then has u up to 1.5 and v up to 1. Neither side is zero
    // here, as a valid outline has an area.
    const Vector2 uvSize = m_StretchUV ? size : Vector2(std::min(size.x, size.y));
    std::vector<Vector2> coordinates;
    for (const Vector3& vertice : m_Vertices) {
        const Vector2 uv = Vector2(vertice - bounds.Min) / uvSize;
        coordinates.emplace_back(m_InvertU ? 1 - uv.x : uv.x, m_InvertV ? 1 - uv.y : uv.y);
    }
    auto& renderer = *FindComponent<MeshRenderer>();
    Mesh& mesh = *renderer.OwnMesh();
    mesh.Clear();
    mesh.SetVertices(m_Vertices);
    mesh.SetTextureCoordinates(coordinates);
    mesh.SetTriangles(m_TriangulationIndices);
    // Set whether or not the polygon is drawn, so a hidden one has its collider shape as well.
    FindComponent<OutlineCollider>()->SetShape(FlatVertices(), m_UseColliderDepth ? m_ColliderDepth : 0);
    renderer.SetEnabled(m_Render);
}

void Polygon::SetRender(bool isVisible) {
    // Brings the mesh up to date before it appears. m_Render is still false during this call, so
    // the renderer is enabled only by the last line.
    if (isVisible && !m_Render) Refresh();
    m_Render = isVisible;
    FindComponent<MeshRenderer>()->SetEnabled(isVisible);
}

float Polygon::Length() const {
    const std::vector<Vector3> vertices = GetWorldSpaceVertices();
    float length = 0;
    // The side that closes the outline isn't counted: the default triangle at its original size
    // has about 3.46, two of its three sides.
    for (size_t i = 1; i < vertices.size(); ++i) length += glm::distance(vertices[i - 1], vertices[i]);
    return length;
}

void Polygon::SetVertice(size_t index, Vector2 vertice) {
    // Changes only the stored vertex. Until the next Refresh, IsInside combines it with the old
    // triangles.
    if (index < m_Vertices.size()) m_Vertices[index] = {vertice, 0};
}

std::vector<Vector3> Polygon::GetWorldSpaceVertices() const {
    std::vector<Vector3> vertices = m_Vertices;
    for (Vector3& vertice : vertices) vertice = ToWorldSpaceVertice(vertice);
    return vertices;
}

// --- Queries

bool Polygon::IsInside(Vector3 position) const {
    const auto corner = [&](size_t i) {
        return ToVector2(ToWorldSpaceVertice(m_Vertices[m_TriangulationIndices[i]]));
    };
    // The corners are passed in reverse because the triangles are stored clockwise and the test
    // expects them counter-clockwise.
    for (size_t i = 0; i < m_TriangulationIndices.size(); i += 3)
        if (Triangle::IsInside(corner(i + 2), corner(i + 1), corner(i), ToVector2(position))) return true;
    return false;
}

Vector2 Polygon::GetRandomPoint() const {
    if (!IsValid()) return Vector2(std::numeric_limits<float>::quiet_NaN());
    // Picks a triangle by its number, without regard to its area; each takes three indices.
    const uint32_t* triangle =
        &m_TriangulationIndices[3 * size_t(Random::Int(0, int(m_TriangulationIndices.size() / 3)))];
    return Triangle::GetRandomPoint(m_ProjectedVertices[triangle[0]], m_ProjectedVertices[triangle[1]],
                                    m_ProjectedVertices[triangle[2]]);
}

std::vector<Vector3> Polygon::GenerateUnitCircle(int verticesCount) {
    std::vector<Vector3> circle;
    // Runs counter-clockwise from (1, 0): a count of 4 steps by 90 degrees, and 3 gives the
    // default outline up to rounding. With 0 the loop doesn't run and the result is empty.
    const float angle = 2 * std::numbers::pi_v<float> / float(verticesCount);
    for (int i = 0; i < verticesCount; ++i)
        circle.emplace_back(std::cos(angle * float(i)), std::sin(angle * float(i)), 0);
    return circle;
}

} // namespace PlumoStudios::Math
