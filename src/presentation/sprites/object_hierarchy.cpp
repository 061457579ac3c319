/*
 * Changes materials, layers and scale in a tree of objects, and searches it by name. The material
 * functions share one recursive walk and hand it a small function that decides, material by
 * material, what to change. The search uses a walk of its own in the opposite order, parents
 * first. The last two functions work on the given object's own transform alone.
 */
#include "presentation/sprites/object_hierarchy.h"

#include "core/texts/names.h"
#include "engine/graphics/material.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/errors.h"
#include "engine/objects/layers.h"

namespace Plumo {

using engine::SceneObject;

namespace {

// Children first, the object itself last.
template <class Function> void ForEachMaterial(SceneObject& object, const Function& function) {
    for (SceneObject* child : object.Children()) ForEachMaterial(*child, function);
    // Objects without a renderer, or whose renderer returns no own material, are passed over;
    // their children have been visited by then.
    if (auto* renderer = object.FindComponent<engine::Renderer>())
        if (const auto& material = renderer->OwnMaterial()) function(*material);
}

void CollectByName(SceneObject& object, std::string_view name, bool ignoreCase,
                   std::vector<SceneObject*>& found) {
    // The starting object is tested like the others, so it can be the first entry of the result.
    if (ContainsAnyOf(object.Name(), {name}, ignoreCase)) found.push_back(&object);
    for (SceneObject* child : object.Children()) CollectByName(*child, name, ignoreCase, found);
}

} // namespace

void ReplaceShader(SceneObject& object, std::string_view originalShader, std::string_view newShader) {
    ForEachMaterial(object, [&](engine::Material& material) {
        // The whole shader name must match; materials with another shader stay as they are.
        if (material.ShaderName() == originalShader) material.SetShader(newShader);
    });
}

void ChangeShaderMainColor(SceneObject& object, const engine::Color& color) {
    ForEachMaterial(object, [&](engine::Material& material) {
        if (material.HasProperty(engine::Material::MAIN_COLOR)) material.SetMainColor(color);
    });
}

void ChangeShaderMainColorAlpha(SceneObject& object, float alpha) {
    ForEachMaterial(object, [&](engine::Material& material) {
        if (material.HasProperty(engine::Material::MAIN_COLOR)) material.SetAlpha(alpha);
    });
}

void ChangeShaderTextureAt(SceneObject& object, std::string_view property,
                           const std::shared_ptr<engine::Texture>& texture) {
    // Unlike the two colour functions, this doesn't ask first whether the material has the
    // property.
    ForEachMaterial(object, [&](engine::Material& material) { material.SetTexture(property, texture); });
}

void ChangeLayersRecursively(SceneObject& object, std::string_view layer) {
    // The name is resolved before anything is changed, so an unknown layer throws and leaves the
    // objects as they were.
    const int index = engine::Layers::Index(layer);
    if (index < 0) throw engine::ArgumentError("There is no layer \"" + std::string(layer) + "\"");
    object.SetLayer(index, true);
}

std::vector<SceneObject*> FindChildrenByName(SceneObject& object, std::string_view name, bool ignoreCase) {
    std::vector<SceneObject*> found;
    CollectByName(object, name, ignoreCase, found);
    return found;
}

void SetLossyScale(SceneObject& object, engine::Vector3 scale) {
    // Scales the local value by the ratio of wanted to current world scale. With local 2 under a
    // parent of 3 the world scale is 6; for 12 the local one becomes 2 * 12 / 6 = 4, and 4 * 3 =
    // 12. No axis of the current world scale may be 0, as it is the divisor.
    object.SetLocalScale(object.LocalScale() * scale / object.Scale());
}

void ResetLocalValues(SceneObject& object) {
    // Afterwards the object coincides with its parent in place, rotation and scale.
    object.SetLocalScale(engine::Vector3(1));
    object.SetLocalPosition(engine::Vector3(0));
    object.SetLocalAngles(engine::Vector3(0));
}

} // namespace Plumo
