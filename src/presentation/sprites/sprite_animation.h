#pragma once
// Flip-book clips: which sprites are shown in which order, how fast, and what happens at the end.
#include "engine/objects/component.h"
#include "presentation/sprites/sprite_atlas.h"

#include <string>
#include <vector>

namespace Plumo {

struct PlumoSpriteAnimationFrame {
    static void Describe(engine::Type<PlumoSpriteAnimationFrame>& type);

    int SpriteId() const; // 0 when the atlas lacks the sprite; throws NullReference without an atlas
    void SetSpriteId(int id);

    engine::Ref<PlumoSpriteAtlasData> m_SpriteAtlas;
    std::string m_SpriteName;
    bool m_TriggerEvent = false; // raises an event when the frame is passed, with the values below
    std::string m_EventInfo;
    int m_EventInt = 0;
    float m_EventFloat = 0;
};

// Also "Bath/Water3-6", the sprites Water3 to Water6 in that order, "Bath/Water2-1" backwards, or a list of such texts
// and described frames.
void ReadField(std::vector<PlumoSpriteAnimationFrame>& frames, const engine::Value& value,
               engine::ContentReader& reader);

struct PlumoSpriteAnimationClip {
    static constexpr float DEFAULT_FPS = 24;
    enum class eWrapMode { LOOP, ONCE, PING_PONG, PING_PONG_ONCE, SINGLE };

    static void Describe(engine::Type<PlumoSpriteAnimationClip>& type);
    float ClipLength() const { return float(m_ClipFrames.size()) / m_FPS; } // in seconds

    std::vector<PlumoSpriteAnimationFrame> m_ClipFrames;
    std::string m_ClipName;
    float m_FPS = DEFAULT_FPS;
    int m_LoopIndexStart = 0; // for the artist's tools, as is the next one
    int m_NumberOfFrameToIncrementBy = 1;
    eWrapMode m_WrapMode = eWrapMode::LOOP;
};
ENUM_NAMES(PlumoSpriteAnimationClip::eWrapMode, LOOP, ONCE, PING_PONG, PING_PONG_ONCE, SINGLE)

// The clips of a sprite; a clip's id is its index.
class PlumoSpriteAnimationData : public engine::Component {
public:
    static void Describe(engine::Type<PlumoSpriteAnimationData>& type);
    const std::vector<PlumoSpriteAnimationClip>& AnimationClips() const { return m_AnimationClips; }
    std::vector<PlumoSpriteAnimationClip>& EditAnimationClips() { return m_AnimationClips; }
    int GetClipIdByName(std::string_view name) const; // -1 when there is none

private:
    std::vector<PlumoSpriteAnimationClip> m_AnimationClips;
};

// Holds on to a clip for as long as its data lives.
class PlumoSpriteAnimationClipRef {
public:
    PlumoSpriteAnimationClipRef() = default;
    PlumoSpriteAnimationClipRef(PlumoSpriteAnimationData* data, int id)
        : m_Data(data)
        , m_Id(id) {}
    const PlumoSpriteAnimationClip* Get() const {
        const PlumoSpriteAnimationData* data = m_Data.Get();
        return data && size_t(m_Id) < data->AnimationClips().size() ? &data->AnimationClips()[m_Id] : nullptr;
    }

private:
    engine::Ref<PlumoSpriteAnimationData> m_Data;
    int m_Id = -1;
};

} // namespace Plumo
