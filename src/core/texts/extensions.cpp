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

bool IsSmall(char c) { return c >= 'a' && c <= 'z'; }
bool IsLarge(char c) { return c >= 'A' && c <= 'Z'; }
bool IsLetter(char c) { return IsSmall(c) || IsLarge(c); }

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

std::string AssetNameToEnum(std::string_view name) {
    std::string text;
    for (size_t i = 0; i < name.size(); ++i) {
        const bool isInWord = i > 0 && IsLetter(name[i - 1]);
        if (isInWord && !IsSmall(name[i])) text += '_';
        text += ToUpper(name[i]);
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

void ChangeLayersRecursively(SceneObject& object, std::string_view layer) {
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
    object.SetLocalScale(object.LocalScale() * scale / object.Scale());
}

void ResetLocalValues(SceneObject& object) {
    object.SetLocalScale(engine::Vector3(1));
    object.SetLocalPosition(engine::Vector3(0));
    object.SetLocalAngles(engine::Vector3(0));
}

bool IsSameDirection(engine::Vector3 a, engine::Vector3 b) { return glm::dot(a, b) >= 0; }

std::string ToInvariantString(engine::Vector2 vector) { return engine::Value(vector).ToText(); }
std::string ToInvariantString(engine::Vector3 vector) { return engine::Value(vector).ToText(); }

engine::Vector3 ParseVector3(std::string_view text) {
    std::string plain(text);
    std::erase_if(plain, [](char c) { return c == '(' || c == ')'; });
    engine::Vector3 vector(0);
    std::string_view rest = plain;
    try {
        for (int i = 0; i < 3; ++i) {
            const size_t comma = rest.find(',');
            vector[i] = float(ParseDouble(rest.substr(0, comma), NumberFormat::INVARIANT));
            if (i < 2 && comma == std::string_view::npos) throw engine::FormatError("too few numbers");
            rest.remove_prefix(std::min(comma, rest.size() - 1) + 1);
        }
        return vector;
    } catch (const std::exception&) {
        engine::Log::Warning("Cannot parse vectorString: " + std::string(text));
        return engine::Vector3(0);
    }
}

bool IsValid(const engine::Quaternion& rotation) {
    const float sum = rotation.x + rotation.y + rotation.z + rotation.w;
    return sum == sum && rotation != engine::Quaternion(0, 0, 0, 0);
}

float MinMaxFloat::GetRandomValue() const { return engine::Random::Float(Min, Max); }
int MinMaxInt::GetRandomValue() const { return engine::Random::Int(Min, Max); }

} // namespace Plumo
