/*
 * Copies an object tree, names and places the copy, and only then adds it to a scene, so its
 * callbacks already see the final name and position.
 */
#include "engine/objects/template.h"

#include "engine/objects/lifecycle.h"
#include "engine/objects/scenes.h"

namespace engine {

Template::~Template() {
    if (m_Root) Lifecycle::DeleteTree(m_Root);
}

static SceneObject& AddCopy(const SceneObject& original, SceneObject* parent, const Vector3* position) {
    SceneObject* copy = Lifecycle::CopyTree(original);
    copy->SetName(original.Name() + "(Clone)");
    // The copy has no parent yet, so the world position is converted by hand: 12 on x below an
    // unrotated, unscaled parent at 10 becomes 2.
    if (position) copy->SetLocalPosition(parent ? parent->ToLocal(*position) : *position);
    Lifecycle::AddToScene(*copy, parent ? parent->GetScene() : &Scenes::Active(), parent);
    return *copy;
}

SceneObject& Instantiate(const Template& original, SceneObject* parent) {
    return AddCopy(original.Original(), parent, nullptr);
}
SceneObject& Instantiate(const SceneObject& original, SceneObject* parent) {
    return AddCopy(original, parent, nullptr);
}
SceneObject& Instantiate(const Template& original, Vector3 position, SceneObject* parent) {
    return AddCopy(original.Original(), parent, &position);
}

} // namespace engine
