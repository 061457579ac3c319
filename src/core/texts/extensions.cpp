#include "core/texts/extensions.h"

#include "core/texts/text.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/scene_object.h"
#include "engine/picture/material.h"
#include "engine/picture/renderer.h"

#include <algorithm>

namespace Plumo {

using engine::SceneObject;

namespace {

// Children first, the object itself last.
template <class Function> void ForEachMaterial(SceneObject& object, const Function& function) {
    for (SceneObject* child : object.Children()) ForEachMaterial(*child, function);
    if (auto* renderer = object.FindComponent<engine::Renderer>())
        if (const auto& material = renderer->OwnMaterial()) function(*material);
}

void CollectByName(SceneObject& object, std::string_view name, bool ignoreCase,
                   std::vector<SceneObject*>& found) {
    const std::string& own = object.Name();
    const auto equal = [&](char a, char b) { return ignoreCase ? ToLower(a) == ToLower(b) : a == b; };
    if (name.empty() || std::search(own.begin(), own.end(), name.begin(), name.end(), equal) != own.end())
        found.push_back(&object);
    for (SceneObject* child : object.Children()) CollectByName(*child, name, ignoreCase, found);
}

} // namespace

std::string EnumToAssetName(std::string_view name) {
    std::string text;
    char before = '_';
    for (const char c : name) {
        if (c != '_') text += before == '_' ? ToUpper(c) : ToLower(c);
        before = c;
    }
    return text;
}

std::string ToTitleCaseInvariant(std::string_view text, char delimiter) {
    std::string title(text);
    for (size_t i = 0; i < title.size(); ++i)
        title[i] = i == 0 || (title[i - 1] == delimiter && title[i] != delimiter) ? ToUpper(title[i])
                                                                                  : ToLower(title[i]);
    return title;
}

void ReplaceShader(SceneObject& object, std::string_view originalShader, std::string_view newShader) {
    ForEachMaterial(object, [&](engine::Material& material) {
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
    ForEachMaterial(object, [&](engine::Material& material) { material.SetTexture(property, texture); });
}

std::vector<SceneObject*> FindChildrenByName(SceneObject& object, std::string_view name, bool ignoreCase) {
    std::vector<SceneObject*> found;
    CollectByName(object, name, ignoreCase, found);
    return found;
}

float MinMaxFloat::GetRandomValue() const { return engine::Random::Float(Min, Max); }
int MinMaxInt::GetRandomValue() const { return engine::Random::Int(Min, Max); }

} // namespace Plumo
