/*
 * Tracks all living GroupFade components in one list, so that Above can find the nearest one in
 * effect for an object. Each also owns a texture that Canvas makes on demand, and that is dropped
 * on disabling or when the alpha reaches 0 or 1.
 */
#include "engine/graphics/group_fade.h"

#include "engine/graphics/render_texture.h"

#include <algorithm>

namespace engine {

REGISTER_TYPE(GroupFade)

static std::vector<const GroupFade*>& TheList() {
    static std::vector<const GroupFade*> list;
    return list;
}

GroupFade::GroupFade() { TheList().push_back(this); }
GroupFade::~GroupFade() { std::erase(TheList(), this); }

void GroupFade::Describe(Type<GroupFade>& type) {
    type.Inherits<Component>();
    type.Property("alpha", &GroupFade::GetAlpha, &GroupFade::SetAlpha);
}

void GroupFade::SetAlpha(float alpha) {
    m_Alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (m_Alpha == 0 || m_Alpha == 1) m_Canvas = nullptr;
}

void GroupFade::OnDisable() { m_Canvas = nullptr; }

const GroupFade* GroupFade::Above(const SceneObject* object) {
    // Captures the pointer by reference, so that the test follows the loop below up the parents,
    // starting with the object itself.
    const auto fades = [&object](const GroupFade* each) {
        return &each->Owner() == object && each->m_Alpha < 1 && each->IsActiveAndEnabled();
    };
    // Spares the walk up the parents when no group is faded.
    if (std::ranges::all_of(TheList(), [](const GroupFade* each) { return each->m_Alpha == 1; }))
        return nullptr;
    for (; object; object = object->Parent())
        if (const auto found = std::ranges::find_if(TheList(), fades); found != TheList().end())
            return *found;
    return nullptr;
}

const std::shared_ptr<RenderTexture>& GroupFade::Canvas(int width, int height) const {
    constexpr int STEP = 64; // so that a moving figure doesn't need a new texture each frame
    const auto rounded = [](int side) { return (side + STEP - 1) / STEP * STEP; };
    const int oldWidth = m_Canvas ? m_Canvas->Width() : 0, oldHeight = m_Canvas ? m_Canvas->Height() : 0;
    // Grows but never shrinks: 100x70 makes 128x128, and 150x60 after that 192x128. A new texture
    // replaces the old one, contents included.
    if (width > oldWidth || height > oldHeight)
        m_Canvas =
            RenderTexture::Create(std::max(rounded(width), oldWidth), std::max(rounded(height), oldHeight));
    return m_Canvas;
}

} // namespace engine
