#include "presentation/sprites/sprite_animation.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(PlumoSpriteAnimationData)

void PlumoSpriteAnimationFrame::Describe(engine::Type<PlumoSpriteAnimationFrame>& type) {
    type.Field("m_SpriteAtlas", &PlumoSpriteAnimationFrame::m_SpriteAtlas);
    type.Field("m_SpriteName", &PlumoSpriteAnimationFrame::m_SpriteName);
    type.Field("m_TriggerEvent", &PlumoSpriteAnimationFrame::m_TriggerEvent);
    type.Field("m_EventInfo", &PlumoSpriteAnimationFrame::m_EventInfo);
    type.Field("m_EventInt", &PlumoSpriteAnimationFrame::m_EventInt);
    type.Field("m_EventFloat", &PlumoSpriteAnimationFrame::m_EventFloat);
}

int PlumoSpriteAnimationFrame::SpriteId() const { return std::max(0, m_SpriteAtlas->IndexOf(m_SpriteName)); }

void PlumoSpriteAnimationFrame::SetSpriteId(int id) {
    if (m_SpriteAtlas && id >= 0 && id < m_SpriteAtlas->SpriteCount())
        m_SpriteName = m_SpriteAtlas->Sprites()[id];
}

void PlumoSpriteAnimationClip::Describe(engine::Type<PlumoSpriteAnimationClip>& type) {
    type.Field("m_ClipFrames", &PlumoSpriteAnimationClip::m_ClipFrames);
    type.Field("m_ClipName", &PlumoSpriteAnimationClip::m_ClipName);
    type.Field("m_FPS", &PlumoSpriteAnimationClip::m_FPS);
    type.Field("m_LoopIndexStart", &PlumoSpriteAnimationClip::m_LoopIndexStart);
    type.Field("m_NumberOfFrameToIncrementBy", &PlumoSpriteAnimationClip::m_NumberOfFrameToIncrementBy);
    type.Field("m_WrapMode", &PlumoSpriteAnimationClip::m_WrapMode);
}

void PlumoSpriteAnimationData::Describe(engine::Type<PlumoSpriteAnimationData>& type) {
    type.Inherits<Component>();
    type.Field("m_AnimationClips", &PlumoSpriteAnimationData::m_AnimationClips);
}

int PlumoSpriteAnimationData::GetClipIdByName(std::string_view name) const {
    for (size_t i = 0; i < m_AnimationClips.size(); ++i)
        if (m_AnimationClips[i].m_ClipName == name) return int(i);
    return -1;
}

} // namespace Plumo
