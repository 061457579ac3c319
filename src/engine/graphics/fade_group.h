#pragma once
// Fades a group of objects as one picture, so that overlapping parts don't show through each other. Everything on and below
// this object is drawn to a texture first, and that is blended once, at the depth of the nearest part. With an alpha of 1 or
// 0 that costs nothing. The alphas of nested groups multiply.
//
//     { "name": "Friends", "components": [{ "type": "FadeGroup", "alpha": 0 }], "children": [...] }
//
// Clips write "FadeGroup.alpha"; code calls SetAlpha, or lets Tweens::Number do so.
#include "engine/objects/component.h"

#include <memory>

namespace engine {

class RenderTexture;

class FadeGroup : public Component {
public:
    static void Describe(Type<FadeGroup>& type);
    FadeGroup();
    ~FadeGroup() override;

    float GetAlpha() const { return m_Alpha; }
    void SetAlpha(float alpha);

    // --- For drawing
    // The innermost active group on or above an object, with an alpha below 1; null: none.
    static const FadeGroup* Above(const SceneObject* object);
    // The texture to draw the group to, at least so large. Kept while it fades.
    const std::shared_ptr<RenderTexture>& Canvas(int width, int height) const;

private:
    void OnDisable() override;
    float m_Alpha = 1;
    mutable std::shared_ptr<RenderTexture> m_Canvas;
};

} // namespace engine
