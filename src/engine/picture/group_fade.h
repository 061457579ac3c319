#pragma once
// Fades a whole figure as one picture: nothing shines through that its other parts hide. All that stands below this object is
// drawn by itself first, and that picture is blended once, where the nearest part stands. With an alpha of 1 or 0 it costs
// nothing. What is faded inside something faded counts twice.
//
//     { "name": "Friends", "components": [{ "type": "GroupFade", "alpha": 0 }], "children": [...] }
//
// Clips write "GroupFade.alpha"; code calls SetAlpha, or lets Tweens::Number do so.
#include "engine/objects/component.h"

#include <memory>

namespace engine {

class RenderTexture;

class GroupFade : public Component {
public:
    static void Describe(Type<GroupFade>& type);
    GroupFade();
    ~GroupFade() override;

    float GetAlpha() const { return m_Alpha; }
    void SetAlpha(float alpha);

    // --- For drawing
    // The innermost one that fades what is on or below an object now; null: nobody.
    static const GroupFade* Above(const SceneObject* object);
    // To draw it by itself, at least so large; kept while it fades.
    const std::shared_ptr<RenderTexture>& Canvas(int width, int height) const;

private:
    void OnDisable() override;
    float m_Alpha = 1;
    mutable std::shared_ptr<RenderTexture> m_Canvas;
};

} // namespace engine
