#pragma once
// Small operations on names, scene objects and vectors that several rooms share.
#include "engine/objects/vectors.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class SceneObject;
class Texture;
} // namespace engine

namespace Plumo {

// --- Names: KISS_GOOD_NIGHT gives KissGoodNight, LEVEL_2 Level2
std::string EnumToAssetName(std::string_view name);
// The first letter and each behind the delimiter large, all others small: "eN-us" gives "En-Us".
std::string ToTitleCaseInvariant(std::string_view text, char delimiter);

// --- An object and all below it, inactive ones included; the renderers' own materials change, shared ones
// don't
void ReplaceShader(engine::SceneObject& object, std::string_view originalShader, std::string_view newShader);
void ChangeShaderMainColor(engine::SceneObject& object, const engine::Color& color);
void ChangeShaderMainColorAlpha(engine::SceneObject& object, float alpha);
void ChangeShaderTextureAt(engine::SceneObject& object, std::string_view property,
                           const std::shared_ptr<engine::Texture>& texture);

// Those whose name contains the text, parents before their children.
std::vector<engine::SceneObject*> FindChildrenByName(engine::SceneObject& object, std::string_view name,
                                                     bool ignoreCase = false);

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
