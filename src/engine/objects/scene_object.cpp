/*
 * Keeps the tree of scene objects: parents, order of siblings, lookup of children and components,
 * and transforms. Position, rotation and scale are stored relative to the parent; a setter marks
 * the object and everything below it as dirty, and UpdateMatrix later rebuilds the world matrix
 * from the parent's. World setters convert to local values and pass them to the local setters.
 * Changes to the tree or to activity go through Lifecycle.
 */
#include "engine/objects/scene_object.h"

#include "engine/objects/lifecycle.h"
#include "engine/objects/runtime.h"

#include <glm/gtc/matrix_inverse.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <utility>

namespace engine {

static uint64_t s_LastId = 0;

SceneObject::SceneObject(std::string name)
    : m_Name(std::move(name))
    , m_Id(++s_LastId) {}

SceneObject::~SceneObject() = default;

SceneObject& SceneObject::Create(std::string name, SceneObject* parent) {
    SceneObject& object = *new SceneObject(std::move(name));
    // A child joins its parent's scene, and an object without a parent the active one.
    Lifecycle::AddToScene(object, parent ? parent->m_Scene : &Scenes::Active(), parent);
    return object;
}

void SceneObject::SetActive(bool active) {
    if (m_IsActive == active || m_IsEnding) return;
    // Set before the refresh, which works from the new state.
    m_IsActive = active;
    Lifecycle::RefreshActive(*this);
}

void SceneObject::SetLayer(int layer, bool withChildren) {
    // Checked before anything is written, so a bad layer leaves the object and its children as
    // they were.
    if (layer < 0 || layer >= Layers::COUNT) throw ArgumentOutOfRange("layer");
    m_Layer = int8_t(layer);
    if (!withChildren) return;
    for (SceneObject* child : m_Children) child->SetLayer(layer, true);
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldTransform) {
    if (parent && parent->IsDescendantOf(*this))
        throw ArgumentError("an object can't be its own parent or a child of its children");
    // Read before Attach, since world values are computed through the parent and would change with
    // it.
    const Vector3 position = Position(), scale = Scale();
    const Quaternion rotation = Rotation();
    Lifecycle::Attach(*this, parent ? parent->m_Scene : m_Scene, parent);
    if (keepWorldTransform) {
        const Vector3 above = m_Parent ? m_Parent->Scale() : Vector3(1);
        Vector3 local = scale;
        // A world scale of 6 below a parent's scale of 2 becomes 3 locally. Where the parent's
        // scale is 0, the division is left out and the local scale takes the world value.
        for (int i = 0; i < 3; ++i)
            if (above[i] != 0) local[i] = scale[i] / above[i];
        SetLocalScale(local);
        SetRotation(rotation);
        SetPosition(position);
    }
    Lifecycle::Activate(*this); // where it stays
    Lifecycle::NotifyHierarchyChanged(*this);
}

size_t SceneObject::SiblingIndex() const {
    const auto* siblings = Lifecycle::Siblings(const_cast<SceneObject&>(*this));
    // An object without a list of siblings counts as the first.
    return siblings ? size_t(std::ranges::find(*siblings, this) - siblings->begin()) : 0;
}

void SceneObject::SetSiblingIndex(size_t index) {
    auto* siblings = Lifecycle::Siblings(*this);
    const size_t before = SiblingIndex();
    // An index past the end means the last place: 9 among 4 siblings is 3. If the object is
    // already there, nothing changes and nobody is notified.
    if (!siblings || std::min(index, siblings->size() - 1) == before) return;
    siblings->erase(siblings->begin() + ptrdiff_t(before));
    // The index is the final place, counted without the object itself: moving B to 2 in A B C D
    // leaves A C D, then gives A C B D.
    siblings->insert(siblings->begin() + ptrdiff_t(std::min(index, siblings->size())), this);
    Lifecycle::NotifyHierarchyChanged(*this);
}

bool SceneObject::IsBeingDestroyed() const {
    // Objects below a queued or ending one count too, although their own flags aren't set.
    for (const SceneObject* object = this; object; object = object->m_Parent)
        if (object->m_IsDestroyQueued || object->m_IsEnding) return true;
    return m_Scene && m_Scene->m_IsEnding;
}

SceneObject* SceneObject::Child(std::string_view path) const {
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (SceneObject* child : m_Children) {
        if (child->m_Name != name) continue;
        if (slash == std::string_view::npos) return child;
        // Names may repeat: if the first "Arm" has no "Hand", the search for "Arm/Hand" goes on
        // with the next "Arm".
        if (SceneObject* found = child->Child(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

bool SceneObject::IsDescendantOf(const SceneObject& other) const {
    // Begins with the object itself, so it counts as its own descendant. SetParent relies on this
    // to refuse an object as its own parent.
    for (const SceneObject* object = this; object; object = object->m_Parent)
        if (object == &other) return true;
    return false;
}

Component* SceneObject::FindComponent(const TypeInfo& type) const {
    for (Component* component : m_Components)
        if (component->GetType().IsA(type)) return component;
    return nullptr;
}

int SceneObject::SendMessage(std::string_view method, const Value& argument) {
    int reached = 0;
    // A copy: the call may change them.
    std::vector<Ref<Component>> components(m_Components.begin(), m_Components.end());
    for (const Ref<Component>& component : components) {
        // The reference is null if an earlier call destroyed the component.
        const MethodInfo* found = component ? component->GetType().FindMethod(method) : nullptr;
        if (!found) continue;
        // Counted before the call, so a method that throws counts as reached.
        ++reached;
        CatchAndLog(m_Name, [&] { found->Call(*found, found->Owner->Cast(component.Get()), argument); });
    }
    return reached;
}

// --- Transform

void SceneObject::MarkDirty() {
    // Stopping here is right only while everything below a dirty object is dirty too. UpdateMatrix
    // keeps to that by asking for the parent's matrix before it clears its own flag.
    if (m_IsDirty) return;
    m_IsDirty = true;
    for (SceneObject* child : m_Children) child->MarkDirty();
}

void SceneObject::UpdateMatrix() const {
    const glm::mat3 turn = glm::mat3_cast(m_Rotation);
    // The columns are the turned axes, each stretched by its scale, and then the position: a point
    // is scaled first, then turned, then moved.
    Matrix local(Vector4(turn[0] * m_Scale.x, 0), Vector4(turn[1] * m_Scale.y, 0),
                 Vector4(turn[2] * m_Scale.z, 0), Vector4(m_Position, 1));
    m_Matrix = m_Parent ? m_Parent->WorldMatrix() * local : local;
    m_IsDirty = false;
    ++m_MatrixVersion;
}

void SceneObject::SetLocalPosition(Vector3 position) {
    if (position == m_Position) return;
    m_Position = position;
    MarkDirty();
}

void SceneObject::SetPosition(Vector3 position) {
    SetLocalPosition(m_Parent ? m_Parent->ToLocal(position) : position);
}

void SceneObject::SetLocalAngles(Vector3 degrees) {
    degrees = WrapAngles(degrees);
    if (degrees == m_Angles) return;
    // Angles and quaternion are two forms of one rotation and must be set together. The angles are
    // kept as given, because converting back from the quaternion may yield a different set for the
    // same rotation.
    m_Angles = degrees;
    m_Rotation = FromAngles(degrees);
    MarkDirty();
}

Vector3 SceneObject::Angles() const { return m_Parent ? ToAngles(Rotation()) : m_Angles; }

void SceneObject::SetAngles(Vector3 degrees) {
    if (m_Parent)
        SetRotation(FromAngles(degrees));
    else
        SetLocalAngles(degrees);
}

void SceneObject::SetLocalRotation(const Quaternion& rotation) {
    if (rotation == m_Rotation) return;
    // A quaternion of another length would distort the matrix that UpdateMatrix builds from it.
    m_Rotation = glm::normalize(rotation);
    m_Angles = ToAngles(m_Rotation);
    MarkDirty();
}

Quaternion SceneObject::Rotation() const { return m_Parent ? m_Parent->Rotation() * m_Rotation : m_Rotation; }

void SceneObject::SetRotation(const Quaternion& rotation) {
    // World rotation is parent times local, so the local one is the parent's inverse times world,
    // in that order.
    SetLocalRotation(m_Parent ? glm::inverse(m_Parent->Rotation()) * rotation : rotation);
}

void SceneObject::SetLocalScale(Vector3 scale) {
    if (scale == m_Scale) return;
    m_Scale = scale;
    MarkDirty();
}

Vector3 SceneObject::Scale() const {
    if (!m_Parent) return m_Scale;
    // The world matrix without its rotation is the scale, negative for mirrored axes.
    const glm::mat3 rest = glm::transpose(glm::mat3_cast(Rotation())) * glm::mat3(WorldMatrix());
    // Only the diagonal is used. A turned child below an unevenly scaled parent is also skewed,
    // and that part is lost, so the result is then an approximation.
    return {rest[0][0], rest[1][1], rest[2][2]};
}

Vector3 SceneObject::ToWorld(Vector3 point) const { return Vector3(WorldMatrix() * Vector4(point, 1)); }

Vector3 SceneObject::ToLocal(Vector3 point) const {
    const Matrix& world = WorldMatrix();
    const glm::mat3 turn(world);
    if (glm::determinant(turn) == 0) return Vector3(0); // a scale of 0: no inverse exists
    // Undoes the move first, then turn and scale: with the object at 10 and a scale of 2, the
    // point 14 becomes 2.
    return glm::inverse(turn) * (point - Vector3(world[3]));
}

} // namespace engine
