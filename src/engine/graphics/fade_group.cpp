/*
 * Finds the group that fades an object and keeps the texture that group is drawn to. Groups are
 * listed from constructor to destructor, active or not, and Above looks for each parent's group in
 * that list. Canvas makes the texture on demand; it is dropped when the group is disabled or its
 * alpha reaches 0 or 1.
 */
#include "engine/graphics/fade_group.h"

#include "engine/graphics/render_texture.h"

#include <algorithm>

namespace engine {

REGISTER_TYPE(FadeGroup)

static std::vector<const FadeGroup*>& Instances() {
    static std::vector<const FadeGroup*> list;
    return list;
}

FadeGroup::FadeGroup() { Instances().push_back(this); }
FadeGroup::~FadeGroup() { std::erase(Instances(), this); }

void FadeGroup::Describe(Type<FadeGroup>& type) {
    type.Inherits<Component>();
    type.Property("alpha", &FadeGroup::GetAlpha, &FadeGroup::SetAlpha);
}

void FadeGroup::SetAlpha(float alpha) {
    m_Alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (m_Alpha == 0 || m_Alpha == 1) m_Canvas = nullptr;
}

void FadeGroup::OnDisable() { m_Canvas = nullptr; }

const FadeGroup* FadeGroup::Above(const SceneObject* object) {
    // Captures `object` by reference, so that it follows the loop below up the parents.
    const auto fades = [&object](const FadeGroup* each) {
        return &each->Owner() == object && each->m_Alpha < 1 && each->IsActiveAndEnabled();
    };
    if (std::ranges::all_of(Instances(), [](const FadeGroup* each) { return each->m_Alpha == 1; }))
        return nullptr;
    for (; object; object = object->Parent())
        if (const auto found = std::ranges::find_if(Instances(), fades); found != Instances().end())
            return *found;
    return nullptr;
}

const std::shared_ptr<RenderTexture>& FadeGroup::Canvas(int width, int height) const {
    constexpr int STEP = 64; // so that a moving figure doesn't need a new texture each frame
    // 64 stays 64 and 65 becomes 128. Neither side shrinks: a canvas of 128 x 64 that is asked for
    // 64 x 65 becomes 128 x 128.
    const auto rounded = [](int side) { return (side + STEP - 1) / STEP * STEP; };
    const int oldWidth = m_Canvas ? m_Canvas->Width() : 0, oldHeight = m_Canvas ? m_Canvas->Height() : 0;
    if (width > oldWidth || height > oldHeight)
        m_Canvas =
            RenderTexture::Create(std::max(rounded(width), oldWidth), std::max(rounded(height), oldHeight));
    return m_Canvas;
}

} // namespace engine
