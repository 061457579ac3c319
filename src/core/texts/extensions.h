#pragma once
// Small operations on names, scene objects and vectors that several rooms share.
#include "engine/objects/scene_object.h"
#include "engine/objects/vectors.h"

#include <algorithm>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Texture;
}

namespace Plumo {

// --- Names: KISS_GOOD_NIGHT is KissGoodNight, LEVEL_2 is Level2
std::string EnumToAssetName(std::string_view name);
std::string AssetNameToEnum(std::string_view name);
// The first letter and each behind the delimiter large, all others small: "eN-us" gives "En-Us".
std::string ToTitleCaseInvariant(std::string_view text, char delimiter);

using Texts = std::initializer_list<std::string_view>;
bool StartsWithAnyOf(std::string_view text, Texts prefixes, bool ignoreCase = false);
bool EndsWithAnyOf(std::string_view text, Texts suffixes, bool ignoreCase = false);
bool ContainsAnyOf(std::string_view text, Texts substrings, bool ignoreCase = false);

// --- Lists
template <class T> void AddRangeReverse(std::vector<T>& list, const std::vector<T>& items) {
    const std::vector<T> own = items; // it may be the same list
    list.insert(list.end(), own.rbegin(), own.rend());
}
// Both ends count and must lie within the list, the second behind the first.
template <class T> bool ContainsWithin(const std::vector<T>& list, const T& item, int startIndex, int endIndex) {
    if (startIndex < 0 || endIndex <= startIndex || endIndex >= int(list.size())) return false;
    return std::find(list.begin() + startIndex, list.begin() + endIndex + 1, item) != list.begin() + endIndex + 1;
}

namespace PathHelper {
std::string Combine(std::initializer_list<std::string_view> paths); // an absolute one begins anew
}

// The nearest one above the object that is switched on; else the topmost ancestor's, however it is.
template <class T> T* GetComponentInParent(const engine::SceneObject& object) {
    T* found = nullptr;
    for (engine::SceneObject* above = object.Parent(); above; above = above->Parent()) {
        found = above->template FindComponent<T>();
        if (found && found->IsEnabled()) return found;
    }
    return found;
}

// --- An object and all below it, inactive ones included; the renderers' own materials change, shared ones
// don't
void ReplaceShader(engine::SceneObject& object, std::string_view originalShader, std::string_view newShader);
void ChangeShaderMainColor(engine::SceneObject& object, const engine::Color& color);
void ChangeShaderMainColorAlpha(engine::SceneObject& object, float alpha);
void ChangeShaderTextureAt(engine::SceneObject& object, std::string_view property,
                           const std::shared_ptr<engine::Texture>& texture);
void ChangeLayersRecursively(engine::SceneObject& object, std::string_view layer);

// Those whose name contains the text, parents before their children.
std::vector<engine::SceneObject*> FindChildrenByName(engine::SceneObject& object, std::string_view name,
                                                     bool ignoreCase = false);

// Exact without rotation or skew above the object.
void SetLossyScale(engine::SceneObject& object, engine::Vector3 scale);
void ResetLocalValues(engine::SceneObject& object);

// --- Vectors
bool IsSameDirection(engine::Vector3 a, engine::Vector3 b); // at most a right angle apart
std::string ToInvariantString(engine::Vector3 vector);      // "(1, 2.5, -3)"
engine::Vector3 ParseVector3(std::string_view text); // and back; zero, with a warning, for anything else
std::string ToInvariantString(engine::Vector2 vector); // "(1, 2.5)"
glm::ivec2 ParseVector2Int(std::string_view text);     // "(3, 4)", likewise
bool IsValid(const engine::Quaternion& rotation);

// --- A range that content gives and chance draws from
struct MinMaxFloat {
    template <class Type> static void Describe(Type& type) {
        type.Field("Min", &MinMaxFloat::Min);
        type.Field("Max", &MinMaxFloat::Max);
    }
    float Min = 0, Max = 0;
    float GetRandomValue() const; // both ends may be drawn
    float Lerp(float ratio) const { return engine::Lerp(Min, Max, ratio); }
};

struct MinMaxInt {
    template <class Type> static void Describe(Type& type) {
        type.Field("Min", &MinMaxInt::Min);
        type.Field("Max", &MinMaxInt::Max);
    }
    int Min = 0, Max = 0;
    int GetRandomValue() const; // Max is never drawn, unless it equals Min
    float Lerp(float ratio) const { return engine::Lerp(float(Min), float(Max), ratio); }
};

} // namespace Plumo
