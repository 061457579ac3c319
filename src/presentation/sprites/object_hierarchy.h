#pragma once
// Operations on an object and all below it, inactive ones included.
#include "engine/objects/scene_object.h"

#include <memory>
#include <string_view>
#include <vector>

namespace engine {
class Texture;
}

namespace Plumo {

// These change only the renderers' own materials, not shared ones.
void ReplaceShader(engine::SceneObject& object, std::string_view originalShader, std::string_view newShader);
void ChangeShaderMainColor(engine::SceneObject& object, const engine::Color& color);
void ChangeShaderMainColorAlpha(engine::SceneObject& object, float alpha);
void ChangeShaderTextureAt(engine::SceneObject& object, std::string_view property,
                           const std::shared_ptr<engine::Texture>& texture);
void ChangeLayersRecursively(engine::SceneObject& object, std::string_view layer);

// The objects whose name contains the text, parents before their children.
std::vector<engine::SceneObject*> FindChildrenByName(engine::SceneObject& object, std::string_view name,
                                                     bool ignoreCase = false);
// The nearest enabled T on an ancestor. If all are disabled, the topmost one.
template <class T> T* GetComponentInParent(const engine::SceneObject& object) {
    T* found = nullptr;
    for (engine::SceneObject* ancestor = object.Parent(); ancestor; ancestor = ancestor->Parent()) {
        found = ancestor->template FindComponent<T>();
        if (found && found->IsEnabled()) return found;
    }
    return found;
}

// Exact without rotation or skew above the object.
void SetLossyScale(engine::SceneObject& object, engine::Vector3 scale);
void ResetLocalValues(engine::SceneObject& object);

} // namespace Plumo
