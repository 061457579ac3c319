#pragma once
// Colliders say where an object can be touched and what it overlaps. There is no physics: nothing here moves objects.
//
// A shape is a 2D outline, as seen along z, with a range of depth. Queries see changed transforms at once. They
// find only colliders that are enabled on active objects; world bounds are right for inactive ones too.
//
// OnOverlap: when a trigger collider begins to overlap another, also by being enabled, the components of both
// objects get this callback once, with the other object's collider. Two colliders that aren't triggers never
// report an overlap.
#include "engine/graphics/renderer.h"
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <optional>
#include <vector>

namespace engine {

class Renderer;

// A polygon, line or point, widened by a radius.
struct Outline {
    std::vector<Vector2> Points;
    float Radius = 0;
};

class Collider : public Component {
public:
    static void Describe(Type<Collider>& type);

    virtual bool Is2D() const { return false; }
    void SetTrigger(bool isTrigger) { m_IsTrigger = isTrigger; }

    // Its axis-aligned bounding box. This has a depth, which Contains below ignores.
    const Bounds& WorldBounds() const;
    // Whether the point lies on it, whatever the depth.
    bool Contains(Vector2 worldPoint) const;
    // The distance along the ray to the hit; nothing when the ray misses it, or it lies behind the ray's origin.
    std::optional<float> IntersectRay(const Ray& ray) const;

    void OnEnable() final;
    void OnDisable() final;

protected:
    // The shape in the object's own space: fills the empty outline and gives the depth (from, to).
    virtual Vector2 Shape(Outline& outline) const = 0;
    // For shapes that also depend on another component: whether that changed.
    virtual bool HasChanged() const { return false; }
    void MarkChanged() { m_SeenVersion = 0; }
    template <class T> void Change(T& field, std::type_identity_t<T> value) {
        field = std::move(value);
        MarkChanged();
    }

private:
    friend class Colliders;
    void Refresh() const;
    bool Covers(Vector2 point, float margin) const; // after Refresh, as Overlaps
    bool Overlaps(const Collider& other) const;

    bool m_IsTrigger = false;
    mutable uint32_t m_SeenVersion = 0; // the version of the object's matrix when the outline was made
    mutable Bounds m_Bounds;
    mutable Outline m_Outline;      // in the world
    uint64_t m_Serial = 0;          // a new, larger one each time it is enabled
    std::vector<uint64_t> m_Inside; // serials of what a trigger overlaps, ascending
};

// The bounds of the renderer on a collider's object, in the object's own space; a unit cube without a renderer.
class RendererBounds {
public:
    const Bounds& Get(const Component& component) const;
    bool HasChanged(const Component& component) const;

private:
    Bounds Find(const Component& component) const;
    CachedComponent<Renderer> m_Renderer;
    mutable Bounds m_Last;
};

// Without a size it covers the bounds of the object's renderer, also when these change.
class BoxCollider : public Collider {
public:
    static void Describe(Type<BoxCollider>& type);

    Vector3 Center() const { return Box().Center(); }
    Vector3 Size() const { return Box().Size(); }
    void SetBox(Vector3 center, Vector3 size) {
        m_Center = center;
        m_Size = size;
        MarkChanged();
    }
    void SetCenter(Vector3 center) { SetBox(center, Size()); }
    void SetSize(Vector3 size) { SetBox(Center(), size); }

protected:
    Vector2 Shape(Outline& outline) const override;
    bool HasChanged() const override { return !m_Size && m_RendererBounds.HasChanged(*this); }

private:
    Bounds Box() const { return m_Size ? Bounds::Around(m_Center, *m_Size) : m_RendererBounds.Get(*this); }
    Vector3 m_Center{0};
    std::optional<Vector3> m_Size;
    RendererBounds m_RendererBounds;
};

class SphereCollider : public Collider {
public:
    static void Describe(Type<SphereCollider>& type);

    Vector3 Center() const { return m_Center; }
    void SetCenter(Vector3 center) { Change(m_Center, center); }
    float Radius() const { return m_Radius; } // grows with the object's larger scale
    void SetRadius(float radius) { Change(m_Radius, radius); }

protected:
    Vector2 Shape(Outline& outline) const override;

private:
    Vector3 m_Center{0};
    float m_Radius = 0.5f;
};

enum class eAxis { X, Y, Z };
ENUM_NAMES(eAxis, X, Y, Z)

class CapsuleCollider : public Collider {
public:
    static void Describe(Type<CapsuleCollider>& type);

    Vector3 Center() const { return m_Center; }
    void SetCenter(Vector3 center) { Change(m_Center, center); }
    float Radius() const { return m_Radius; }
    void SetRadius(float radius) { Change(m_Radius, radius); }
    float Height() const { return m_Height; } // with both round ends
    void SetHeight(float height) { Change(m_Height, height); }

protected:
    Vector2 Shape(Outline& outline) const override;

private:
    Vector3 m_Center{0};
    float m_Radius = 0.5f, m_Height = 2;
    eAxis m_Direction = eAxis::Y;
};

// --- 2D

class Collider2D : public Collider {
public:
    static void Describe(Type<Collider2D>& type);
    bool Is2D() const final { return true; }
};

// Without a size it covers the renderer's bounds, as BoxCollider does.
class BoxCollider2D : public Collider2D {
public:
    static void Describe(Type<BoxCollider2D>& type);

    Vector2 Center() const { return Vector2(Box().Center()); }
    Vector2 Size() const { return Vector2(Box().Size()); }
    void SetBox(Vector2 center, Vector2 size) {
        m_Center = center;
        m_Size = size;
        MarkChanged();
    }

protected:
    Vector2 Shape(Outline& outline) const override;
    bool HasChanged() const override { return !m_Size && m_RendererBounds.HasChanged(*this); }

private:
    Bounds Box() const;
    Vector2 m_Center{0};
    std::optional<Vector2> m_Size;
    RendererBounds m_RendererBounds;
};

class PolygonCollider2D : public Collider2D {
public:
    static void Describe(Type<PolygonCollider2D>& type);

    const std::vector<Vector2>& Points() const { return m_Points; }
    void SetPoints(std::vector<Vector2> points) { Change(m_Points, std::move(points)); }

protected:
    Vector2 Shape(Outline& outline) const override;

private:
    std::vector<Vector2> m_Points;
};

struct ColliderHit {
    Collider* Target;
    float Distance; // along the ray or the sphere's path
};

// Queries of all colliders on some layers, but never on Layers::IGNORED. A result is valid until the next query.
class Colliders {
public:
    // Ray cast: all 3D ones that a ray meets, nearest first.
    static const std::vector<ColliderHit>& RayCast(const Ray& ray, LayerMask layers = {});
    // All 2D ones over a point, nearest (smallest z) first.
    static const std::vector<Collider2D*>& FindAtPoint(Vector2 worldPoint, LayerMask layers = {});
    // Sphere cast along +z: all 3D ones that it hits, nearest first.
    static const std::vector<ColliderHit>& SphereCast(Vector3 from, float radius, LayerMask layers = {});

    static void ReportOverlaps(); // calls OnOverlap; once a frame
};

} // namespace engine
