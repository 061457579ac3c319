#pragma once
// An object in a scene: it has a name, a transform relative to its parent, children and components.
//
// Coordinates are left-handed: cameras look along +z, smaller z is nearer, y points up. Angles are degrees, read back as they
// were set, in 0..360. Queries see changed transforms at once.
//
// Scenes own their objects. Code makes objects with Create, Instantiate or a content file, and destroys them with Destroy
// (at the end of this frame's steps) or DestroyNow (references are null at once).
#include "engine/objects/layers.h"
#include "engine/objects/object.h"
#include "engine/objects/type.h"
#include "engine/objects/vectors.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Component;
class Scene;

class SceneObject final : public Object {
public:
    // A new active object in the active scene, or below a parent.
    static SceneObject& Create(std::string name, SceneObject* parent = nullptr);
    ~SceneObject() override;

    const std::string& Name() const { return m_Name; }
    void SetName(std::string name) { m_Name = std::move(name); }
    uint64_t Id() const { return m_Id; } // ascending; the drawing order at the same depth
    Scene* GetScene() const { return m_Scene; }

    bool IsActiveSelf() const { return m_IsActive; }
    bool IsActive() const { return m_IsActiveInHierarchy; } // it and all its parents
    void SetActive(bool active);

    int Layer() const { return m_Layer; }
    void SetLayer(int layer, bool withChildren = false);

    // Survives scene changes from now on. Takes the whole tree that it belongs to.
    void Persist();

    // --- Hierarchy
    SceneObject* Parent() const { return m_Parent; }
    void SetParent(SceneObject* parent, bool keepWorldTransform = true); // becomes the last child
    std::span<SceneObject* const> Children() const { return m_Children; }
    // Its index among its parent's children, or among the roots of its scene.
    size_t SiblingIndex() const;
    void SetSiblingIndex(size_t index); // beyond the end: the last
    // Whether it, one of its parents or its scene is to be destroyed with this frame, or is being destroyed.
    bool IsBeingDestroyed() const;
    // "ROOT/Arm/Hand"; inactive ones too; null when there is none.
    SceneObject* Child(std::string_view path) const;
    bool IsDescendantOf(const SceneObject& other) const; // true for the object itself, too

    // --- Components
    std::span<Component* const> Components() const { return m_Components; }
    Component& AddComponent(const TypeInfo& type); // with the components that its type requires
    template <class T> T& AddComponent() { return static_cast<T&>(AddComponent(TypeOf<T>())); }
    template <class T> T& GetOrAddComponent() {
        T* found = FindComponent<T>();
        return found ? *found : AddComponent<T>();
    }
    // The first of a type, bases and interfaces included, or null.
    template <class T> T* FindComponent() const;
    Component* FindComponent(const TypeInfo& type) const; // bases included
    template <class T> std::vector<T*> FindComponents() const;
    // On it or below it, in the order of the hierarchy.
    template <class T> T* FindInChildren(bool withInactive = false) const;
    template <class T> std::vector<T*> FindAllInChildren(bool withInactive = false) const;

    // Calls a method by name on each component whose Describe registers it; returns their number.
    int SendMessage(std::string_view method, const Value& argument = {});

    // --- Transform
    Vector3 LocalPosition() const { return m_Position; }
    void SetLocalPosition(Vector3 position);
    Vector3 Position() const { return Vector3(WorldMatrix()[3]); }
    void SetPosition(Vector3 position);

    Vector3 LocalAngles() const { return m_Angles; }
    void SetLocalAngles(Vector3 degrees);
    Vector3 Angles() const;
    void SetAngles(Vector3 degrees);
    Quaternion LocalRotation() const { return m_Rotation; }
    void SetLocalRotation(const Quaternion& rotation);
    Quaternion Rotation() const;
    void SetRotation(const Quaternion& rotation);

    Vector3 LocalScale() const { return m_Scale; }
    void SetLocalScale(Vector3 scale);
    Vector3 Scale() const; // in the world; approximate when rotated and scaled parents skew it

    const Matrix& WorldMatrix() const {
        if (m_IsDirty) UpdateMatrix();
        return m_Matrix;
    }
    // A version number: grows with every change of the world matrix.
    uint32_t MatrixVersion() const {
        if (m_IsDirty) UpdateMatrix();
        return m_MatrixVersion;
    }
    Vector3 ToWorld(Vector3 localPoint) const;
    Vector3 ToLocal(Vector3 worldPoint) const;

private:
    friend class Lifecycle;
    friend class Scenes;
    explicit SceneObject(std::string name);
    void MarkDirty();
    void UpdateMatrix() const;

    std::string m_Name;
    uint64_t m_Id;
    Scene* m_Scene = nullptr;
    SceneObject* m_Parent = nullptr;
    std::vector<SceneObject*> m_Children;
    std::vector<Component*> m_Components;

    Vector3 m_Position{0}, m_Angles{0}, m_Scale{1};
    Quaternion m_Rotation{1, 0, 0, 0};
    mutable Matrix m_Matrix{1};
    mutable uint32_t m_MatrixVersion = 1;
    mutable bool m_IsDirty = false; // the world matrix is out of date, and so are those of all children
    bool m_IsActive = true, m_IsActiveInHierarchy = false;
    bool m_IsDestroyQueued = false, m_IsEnding = false, m_HasEnded = false;
    int8_t m_Layer = 0;
};

template <class T> T* SceneObject::FindComponent() const {
    for (Component* component : m_Components)
        if (T* found = dynamic_cast<T*>(component)) return found;
    return nullptr;
}

template <class T> std::vector<T*> SceneObject::FindComponents() const {
    std::vector<T*> found;
    for (Component* component : m_Components)
        if (T* match = dynamic_cast<T*>(component)) found.push_back(match);
    return found;
}

template <class T> T* SceneObject::FindInChildren(bool withInactive) const {
    if (!withInactive && !m_IsActiveInHierarchy) return nullptr;
    if (T* found = FindComponent<T>()) return found;
    for (const SceneObject* child : m_Children)
        if (T* found = child->FindInChildren<T>(withInactive)) return found;
    return nullptr;
}

namespace detail {
template <class T>
void CollectInChildren(const SceneObject& object, bool withInactive, std::vector<T*>& found) {
    if (!withInactive && !object.IsActive()) return;
    for (Component* component : object.Components())
        if (T* match = dynamic_cast<T*>(component)) found.push_back(match);
    for (const SceneObject* child : object.Children()) CollectInChildren(*child, withInactive, found);
}
} // namespace detail

template <class T> std::vector<T*> SceneObject::FindAllInChildren(bool withInactive) const {
    std::vector<T*> found;
    detail::CollectInChildren(*this, withInactive, found);
    return found;
}

// Activates or deactivates an object, or a component's object. Does nothing for null: scenes may leave parts out.
template <class Part> void SetActive(const Part& part, bool active) {
    if (!part) return;
    if constexpr (std::is_base_of_v<SceneObject, std::remove_cvref_t<decltype(*part)>>)
        part->SetActive(active);
    else
        part->Owner().SetActive(active);
}

} // namespace engine

#include "engine/objects/component.h"

namespace engine {
template <class T> T* Component::FindComponent() const { return m_Owner->FindComponent<T>(); }
template <class T> T* Component::FindInChildren(bool withInactive) const {
    return m_Owner->FindInChildren<T>(withInactive);
}
} // namespace engine
