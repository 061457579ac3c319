/*
 * Reads flip-book clips from content and finds them by name. ReadField accepts a text, a table or
 * a list of both: texts go through AddFrames, which unfolds a numbered range into one frame per
 * sprite, and tables are read by the frame's own description. A frame stores its sprite by name,
 * and SpriteId looks up the index at each call, so it follows the atlas if the order there
 * changes.
 */
#include "presentation/sprites/sprite_animation.h"

#include "engine/objects/numbers.h"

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

// Without an atlas, or with an id outside it, the frame keeps its name.
void PlumoSpriteAnimationFrame::SetSpriteId(int id) {
    if (m_SpriteAtlas && id >= 0 && id < m_SpriteAtlas->SpriteCount())
        m_SpriteName = m_SpriteAtlas->Sprites()[id];
}

static void AddFrames(std::vector<PlumoSpriteAnimationFrame>& frames, const engine::Value& value,
                      engine::ContentReader& reader) {
    SpritePath path = ReadSpritePath(value, reader);
    if (!path.HasAtlas) reader.Fail("atlas and sprites are expected, such as \"Bath/Water3-6\"");
    const auto add = [&](std::string name) {
        PlumoSpriteAnimationFrame& frame = frames.emplace_back();
        frame.m_SpriteAtlas = path.Atlas;
        frame.m_SpriteName = std::move(name);
    };
    constexpr std::string_view DIGITS = "0123456789";
    const std::string& name = path.Name;
    const size_t dash = name.rfind('-');
    // The stem ends after the last character before the dash that is not a digit. In "Water3-6"
    // the dash is at 6 and that character at 4, so the stem is 5 long, "Water", and the numbers
    // are 3 and 6. A name that is all digits before the dash gives npos + 1, which is 0.
    const size_t stem = dash == std::string::npos ? 0 : name.find_last_not_of(DIGITS, dash - 1) + 1;
    int first = 0, last = 0;
    // A dash without numbers on both sides is part of the name: "Door-Open" is one frame.
    if (dash == std::string::npos || !engine::ReadNumber(name.substr(stem, dash - stem), first) ||
        !engine::ReadNumber(name.substr(dash + 1), last))
        return add(name);
    const int step = last < first ? -1 : 1;
    // Stopping one step past the last number includes it in both directions: "2-1" adds 2 and 1
    // and ends at 0. Equal numbers add one frame.
    for (int i = first; i != last + step; i += step) add(name.substr(0, stem) + std::to_string(i));
}

void ReadField(std::vector<PlumoSpriteAnimationFrame>& frames, const engine::Value& value,
               engine::ContentReader& reader) {
    // Frames that a copy brought along are replaced, not extended.
    frames.clear();
    if (!value.IsList()) return AddFrames(frames, value, reader);
    for (const engine::Value& item : value.Items())
        if (item.IsTable())
            reader.ReadRecord(engine::TypeOf<PlumoSpriteAnimationFrame>(), &frames.emplace_back(), item);
        else
            AddFrames(frames, item, reader);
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

// If two clips share a name, the first is found. The -1 for none can go straight into a
// PlumoSpriteAnimationClipRef, which then yields null.
int PlumoSpriteAnimationData::GetClipIdByName(std::string_view name) const {
    for (size_t i = 0; i < m_AnimationClips.size(); ++i)
        if (m_AnimationClips[i].m_ClipName == name) return int(i);
    return -1;
}

} // namespace Plumo
