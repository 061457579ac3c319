#pragma once
// A polygon that can be drawn and touched, tells whether a point is inside, and gives random points inside.
//
//     { "type": "Polygon", "m_Vertices": [[0, 0], [200, 0], [240, 160], [60, 120]], "m_Render": true }
//
// Call Refresh after changing the outline or moving the object. A polygon whose sides cross contains nothing.
#include "core/math/geometry.h"
#include "engine/graphics/collider.h"

namespace PlumoStudios::Math {

// An outline extruded by a depth, half of it on each side of its object's plane.
class OutlineCollider final : public engine::Collider {
public:
    static void Describe(engine::Type<OutlineCollider>& type) { type.Inherits<Collider>(); }
    void SetShape(std::vector<Vector2> points, float depth);

protected:
    Vector2 Shape(engine::Outline& outline) const override;

private:
    std::vector<Vector2> m_Points;
    float m_Depth = 0;
};

class Polygon : public engine::Component {
public:
    static void Describe(engine::Type<Polygon>& type);

    void Refresh();
    bool IsValid() const { return !m_TriangulationIndices.empty(); }
    bool Render() const { return m_Render; }
    void SetRender(bool isVisible);
    float Length() const; // in the world, from the first to the last vertex

    const std::vector<Vector3>& Vertices() const { return m_Vertices; }
    void SetVertice(size_t index, Vector2 vertice); // an invalid index is ignored
    std::vector<Vector3> GetWorldSpaceVertices() const;
    Vector3 ToWorldSpaceVertice(Vector3 vertice) const { return Owner().ToWorld(vertice); }
    Vector3 ToLocalSpaceVertice(Vector3 vertice) const { return Owner().ToLocal(vertice); }
    Vector2 ToVector2(Vector3 vertice) const { return Plane::ToVector2(vertice, m_ProjectedPlane); }

    bool IsInside(Vector3 position) const;
    Vector2 GetRandomPoint() const; // on the projected plane
    static std::vector<Vector3> GenerateUnitCircle(int verticesCount);

    void OnCreate() override { Refresh(); }

private:
    void Triangulate();
    void CreateMesh();
    std::vector<Vector2> FlatVertices() const;

    bool m_StretchUV = false, m_InvertU = false, m_InvertV = false;
    std::vector<Vector3> m_Vertices{{1, 0, 0}, {-0.5f, 0.8660254f, 0}, {-0.5f, -0.8660254f, 0}};
    PlaneType m_ProjectedPlane = PlaneType::XY;
    bool m_Render = false;
    bool m_UseColliderDepth = false;
    float m_ColliderDepth = 1;

    std::vector<uint32_t> m_TriangulationIndices;
    std::vector<Vector2> m_ProjectedVertices; // in the world
};

} // namespace PlumoStudios::Math
