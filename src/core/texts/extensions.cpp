/*
 * Gathers helpers for names, scene objects, vectors and paths. The functions that change materials
 * share one walk through the object tree and give it only the change to make. The comparisons of
 * text share one helper, too, which handles case, and the search for children builds on them. The
 * vector parsers don't pass failures on: they log a warning and return zero.
 */
#include "core/texts/extensions.h"

#include "core/texts/text.h"
#include "engine/objects/errors.h"
#include "engine/objects/layers.h"
#include "engine/objects/log.h"
#include "engine/objects/numbers.h"
#include "engine/objects/random.h"
#include "engine/objects/scene_object.h"
#include "engine/picture/material.h"
#include "engine/picture/renderer.h"

#include <algorithm>
#include <filesystem>

namespace Plumo {

using engine::SceneObject;

namespace {

// Children first, the object itself last.
template <class Function> void ForEachMaterial(SceneObject& object, const Function& function) {
    for (SceneObject* child : object.Children()) ForEachMaterial(*child, function);
    // Objects without a renderer, or whose renderer gives no material, are skipped, but their
    // children have been visited already.
    if (auto* renderer = object.FindComponent<engine::Renderer>())
        if (const auto& material = renderer->OwnMaterial()) function(*material);
}

void CollectByName(SceneObject& object, std::string_view name, bool ignoreCase,
                   std::vector<SceneObject*>& found) {
    // The object itself is tested as well, so the result can contain the one the search began at.
    // An empty name matches every object.
    if (ContainsAnyOf(object.Name(), {name}, ignoreCase)) found.push_back(&object);
    for (SceneObject* child : object.Children()) CollectByName(*child, name, ignoreCase, found);
}

} // namespace

std::string EnumToAssetName(std::string_view name) {
    std::string text;
    // Starting as if behind an underscore makes the first letter large. "LEVEL_2" becomes
    // "Level2": the underscore is dropped, but remembered in `before` for the character after it.
    char before = '_';
    for (const char c : name) {
        if (c != '_') text += before == '_' ? ToUpper(c) : ToLower(c);
        before = c;
    }
    return text;
}

std::string AssetNameToEnum(std::string_view name) {
    // Only letters have two different cases; digits and punctuation don't.
    const auto isLetter = [](char c) { return ToLower(c) != ToUpper(c); };
    std::string text;
    char before = ' ';
    for (const char c : name) {
        const bool isSmall = c != ToUpper(c);
        // An underscore goes between a letter and a following character that isn't small. In
        // "Level25" the 2 follows a letter and the 5 doesn't, which gives "LEVEL_25". The blank
        // that `before` starts with keeps one from the front.
        if (isLetter(before) && !isSmall) text += '_';
        text += ToUpper(c);
        before = c;
    }
    return text;
}

// `test` gets the whole text, then the part. No parts give false; an empty part matches any text.
template <class Test> static bool AnyOf(std::string_view text, Texts parts, bool ignoreCase, Test test) {
    if (!ignoreCase) return std::ranges::any_of(parts, [&](auto part) { return test(text, part); });
    // The text is lowered once for all parts, each part only when its turn comes.
    const std::string small = ToLower(text);
    return std::ranges::any_of(parts, [&](auto part) { return test(small, ToLower(part)); });
}
bool StartsWithAnyOf(std::string_view text, Texts prefixes, bool ignoreCase) {
    return AnyOf(text, prefixes, ignoreCase,
                 [](std::string_view all, std::string_view part) { return all.starts_with(part); });
}
bool EndsWithAnyOf(std::string_view text, Texts suffixes, bool ignoreCase) {
    return AnyOf(text, suffixes, ignoreCase,
                 [](std::string_view all, std::string_view part) { return all.ends_with(part); });
}
bool ContainsAnyOf(std::string_view text, Texts substrings, bool ignoreCase) {
    return AnyOf(text, substrings, ignoreCase,
                 [](std::string_view all, std::string_view part) { return all.find(part) != all.npos; });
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
        // Materials whose shader has no main colour stay as they are.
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
    // Thrown before any object is changed, so an unknown name leaves the whole tree as it was.
    if (index < 0) throw engine::ArgumentError("There is no layer \"" + std::string(layer) + "\"");
    object.SetLayer(index, true);
}

std::vector<SceneObject*> FindChildrenByName(SceneObject& object, std::string_view name, bool ignoreCase) {
    std::vector<SceneObject*> found;
    CollectByName(object, name, ignoreCase, found);
    return found;
}

void SetLossyScale(SceneObject& object, engine::Vector3 scale) {
    // Multiplies the local scale by the ratio of wanted to present overall scale, for each axis.
    // With local 3 under a parent of 2, the overall scale is 6; asking for 12 sets 3 * 12 / 6 = 6.
    // No axis of the present scale may be 0.
    object.SetLocalScale(object.LocalScale() * scale / object.Scale());
}

void ResetLocalValues(SceneObject& object) {
    object.SetLocalScale(engine::Vector3(1));
    object.SetLocalPosition(engine::Vector3(0));
    object.SetLocalAngles(engine::Vector3(0));
}

// Lengths don't matter, only the sign of the product. A zero vector gives 0 and so counts as the
// same direction as any other.
bool IsSameDirection(engine::Vector3 a, engine::Vector3 b) { return glm::dot(a, b) >= 0; }

std::string ToInvariantString(engine::Vector3 vector) {
    return Format("({0}, {1}, {2})", vector.x, vector.y, vector.z);
}

engine::Vector3 ParseVector3(std::string_view text) {
    // Needs a name of its own: the parts are views into this string and must not outlive it.
    const std::string plain = ReplaceAll(ReplaceAll(std::string(text), "(", ""), ")", "");
    const std::vector<std::string_view> parts = Split(plain, ",");
    try {
        // Caught below like the errors of ParseDouble, so that every failure ends in the same
        // warning. Numbers after the third are ignored.
        if (parts.size() < 3) throw engine::FormatError("too few numbers");
        return {ParseDouble(parts[0]), ParseDouble(parts[1]), ParseDouble(parts[2])};
    } catch (const std::exception&) {
        engine::Log::Warning("Cannot parse vectorString: " + std::string(text));
        return engine::Vector3(0);
    }
}

std::string ToInvariantString(engine::Vector2 vector) { return Format("({0}, {1})", vector.x, vector.y); }

glm::ivec2 ParseVector2Int(std::string_view text) {
    const std::string plain = ReplaceAll(ReplaceAll(std::string(text), "(", ""), ")", "");
    const std::vector<std::string_view> parts = Split(plain, ",");
    glm::ivec2 vector(0);
    // Exactly two parts are needed here. If the second fails, vector.x may be set already, hence
    // the new zero vector at the end.
    if (parts.size() == 2 && engine::ReadNumber(Trimmed(parts[0]), vector.x) &&
        engine::ReadNumber(Trimmed(parts[1]), vector.y))
        return vector;
    engine::Log::Warning("Cannot parse vectorString: " + std::string(text));
    return glm::ivec2(0);
}

std::string PathHelper::Combine(std::initializer_list<std::string_view> paths) {
    std::filesystem::path whole;
    // Appending an empty path would add a separator at the end: "a" and "" would give "a/".
    for (const std::string_view path : paths)
        if (!path.empty()) whole /= path;
    return whole.string();
}

bool IsValid(const engine::Quaternion& rotation) {
    const float sum = rotation.x + rotation.y + rotation.z + rotation.w;
    // NaN in any component makes the sum NaN, which is unequal to itself. The length isn't
    // checked, so a rotation needn't be normalized.
    return sum == sum && rotation != engine::Quaternion(0, 0, 0, 0);
}

float MinMaxFloat::GetRandomValue() const { return engine::Random::Float(Min, Max); }
int MinMaxInt::GetRandomValue() const { return engine::Random::Int(Min, Max); }

} // namespace Plumo
