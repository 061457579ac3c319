#pragma once
// Base of everything that is drawn: a mesh with a material; a camera draws what it sees from far to near, and at one
// depth in the order in which the objects were made.
//
// Material and mesh are shared until OwnMaterial or OwnMesh is called: that copies them once. Content and
// clips reach the own material's colour as "color" (after "m_Material"), and its alpha as "alpha".
#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"
#include "engine/objects/component.h"

#include <memory>
#include <span>
#include <vector>

namespace engine {

class DrawList;

// Clips what is drawn below it, such as a RectMask on a canvas.
class IClipRegion {
public:
    virtual ~IClipRegion() = default;
    virtual std::span<const Vector4> Planes() const = 0; // clipping planes for DrawList::Clip
};

class Renderer : public Component {
public:
    static void Describe(Type<Renderer>& type);
    Renderer();
    ~Renderer() override;

    // Nothing is drawn without a material.
    const std::shared_ptr<Material>& SharedMaterial() const;
    void SetSharedMaterial(std::shared_ptr<Material> material) { m_Material = std::move(material); }
    // Its own, copied from the shared one when first asked for; null when it has none.
    const std::shared_ptr<Material>& OwnMaterial();
    bool HasOwnMaterial() const { return m_Material && m_Material->m_Owner == m_Serial; }

    // The colour of its own material. Without a material it is white, and setting it has no effect.
    Color GetColor() const;
    void SetColor(const Color& color);
    float GetAlpha() const { return GetColor().a; }
    void SetAlpha(float alpha);

    // Always up to date, for inactive objects too. Without anything to draw: a point.
    Bounds WorldBounds() const;
    virtual Bounds LocalBounds() const = 0;

    // The draw order at equal depth, instead of the order in which objects were made. Everything on a canvas uses the
    // canvas's id.
    void SetDrawOrder(uint64_t objectId, int within) {
        m_DrawOrder = objectId << 20 | uint32_t(within & 0xFFFFF);
    }

    // The object whose distance from the camera decides the draw order: its own, unless another is set, such as its canvas.
    const SceneObject& DepthObject() const {
        const SceneObject* other = m_DepthObject.Get();
        return other ? *other : Owner();
    }
    void SetDepthObject(const SceneObject* object) { m_DepthObject = object; }
    const IClipRegion* ClipRegion() const { return m_ClipRegion.Get(); } // may be null
    void SetClipRegion(const IClipRegion* region) { m_ClipRegion = region; }

    // Its stencil mask; may be null.
    Renderer* StencilMask() const { return m_StencilMask.Get(); }
    void SetStencilMask(Renderer* mask) { m_StencilMask = mask; }

    // --- For drawing
    virtual void Draw(DrawList& list) = 0;
    uint64_t DrawOrder() const { return m_DrawOrder ? m_DrawOrder : Owner().Id() << 20; }
    uint32_t Serial() const { return m_Serial; } // settles the order of one object's renderers
    static const std::vector<Renderer*>& All();

protected:
    virtual std::shared_ptr<Material> DefaultMaterial() const { return nullptr; }

private:
    // For content and copies of objects: a material that belongs to another renderer is copied, not shared.
    void TakeMaterial(const std::shared_ptr<Material>& material);
    mutable std::shared_ptr<Material> m_Material;
    uint64_t m_DrawOrder = 0;
    Ref<const SceneObject> m_DepthObject;
    Ref<const IClipRegion> m_ClipRegion;
    Ref<Renderer> m_StencilMask;
    uint32_t m_Serial = 0, m_Index = 0; // m_Index: in All()
};

// Finds a component on the same object, and caches it. Asking costs next to nothing, and a component that replaces
// another is found too.
template <class T> class CachedComponent {
public:
    T* Find(const Component& component) const {
        const size_t components = component.Owner().Components().size();
        T* found = m_Found.Get();
        if (components == m_ComponentsSeen && (found || !m_HasFound)) return found;
        m_ComponentsSeen = components;
        m_Found = found = component.FindComponent<T>();
        m_HasFound = found != nullptr;
        return found;
    }

private:
    mutable Ref<T> m_Found;
    mutable size_t m_ComponentsSeen = 0;
    mutable bool m_HasFound = false; // at the last search
};

// A component that draws in place of the mesh of the mesh renderer beside it, such as text, whose glyphs depend on their size.
class IMeshSource {
public:
    virtual ~IMeshSource() = default;
    virtual Bounds LocalBounds() = 0;
    virtual void Draw(DrawList& list, const Material& material, const Matrix& world) = 0;
};

class MeshRenderer : public Renderer {
public:
    static void Describe(Type<MeshRenderer>& type);

    const std::shared_ptr<Mesh>& SharedMesh() const { return m_Mesh; }
    void SetSharedMesh(std::shared_ptr<Mesh> mesh) { m_Mesh = std::move(mesh); }
    // Its own, copied from the shared one, or new and empty.
    const std::shared_ptr<Mesh>& OwnMesh();

    Bounds LocalBounds() const override;
    void Draw(DrawList& list) override;

protected:
    std::shared_ptr<Material> DefaultMaterial() const override; // the plain one for text

private:
    void TakeMesh(const std::shared_ptr<Mesh>& mesh);

    std::shared_ptr<Mesh> m_Mesh;
    CachedComponent<IMeshSource> m_Source;
};

// A line through points, in the world or in the object's space. Its colours are multiplied by the material's.
class LineRenderer : public Renderer {
public:
    static void Describe(Type<LineRenderer>& type);

    const std::vector<Vector3>& Points() const { return m_Points; }
    void SetPoints(std::vector<Vector3> points) { m_Points = std::move(points); }
    void SetPoint(int index, Vector3 point); // grows the list
    void SetWidth(float start, float end) {
        m_StartWidth = start;
        m_EndWidth = end;
    }
    void SetColors(const Color& start, const Color& end) {
        m_StartColor = start;
        m_EndColor = end;
    }
    void SetInWorld(bool inWorld) { m_IsInWorld = inWorld; }

    Bounds LocalBounds() const override;
    void Draw(DrawList& list) override;

private:
    std::vector<Vector3> m_Points;
    float m_StartWidth = 1, m_EndWidth = 1;
    Color m_StartColor, m_EndColor;
    bool m_IsInWorld = true;
};

} // namespace engine
