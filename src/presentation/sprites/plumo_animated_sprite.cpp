/*
 * Plays flip-book clips on a sprite, pauses them with the game, and separately lets curve values
 * drive a sprite. The public ways to play end in one protected Play, which announces the start,
 * resolves the clip and passes it to a behaviour chosen by wrap mode, or to a custom one. OnFrame
 * then advances that behaviour, and TriggerFrameEvent and OnAnimationCompleted are its way back to
 * the listeners. As listeners may start another clip in the middle of such a call, the order in
 * which the state is set matters. The curve-driven sprite shares none of this and applies its
 * fields late in the frame.
 */
#include "presentation/sprites/plumo_animated_sprite.h"

#include "engine/graphics/renderer.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

REGISTER_TYPE(PlumoAnimatedSprite)
REGISTER_TYPE(PlumoAnimatedSpritePauseHandler)
REGISTER_TYPE(PlumoAnimationCurveSprite)

void PlumoAnimatedSprite::Describe(engine::Type<PlumoAnimatedSprite>& type) {
    type.Inherits<PlumoSprite>();
    type.Requires<PlumoAnimatedSpritePauseHandler>();
    type.Requires<PlumoSpriteAnimationData>();
    type.Field("m_AnimationData", &PlumoAnimatedSprite::m_AnimationData);
    type.Field("m_ClipId", &PlumoAnimatedSprite::m_ClipId);
    type.Field("m_PlayAutomaticallyOnStart", &PlumoAnimatedSprite::m_PlayAutomaticallyOnStart);
    type.Field("m_PlayReverseOnStart", &PlumoAnimatedSprite::m_PlayReverseOnStart);
    type.Key("frames", &PlumoAnimatedSprite::ReadFrames);
}

void PlumoAnimatedSprite::ReadFrames(const engine::Value& value, engine::ContentReader& reader) {
    // Dereferenced without a check because Describe requires this component on the same object.
    auto& data = *FindComponent<PlumoSpriteAnimationData>();
    std::vector<PlumoSpriteAnimationClip>& clips = data.EditAnimationClips();
    // A text is the short form: it replaces the clips by a single one at ten frames a second that
    // starts by itself. The list form leaves the automatic start as it is.
    if (value.IsText()) {
        clips.assign(1, {});
        clips[0].m_FPS = 10;
        ReadField(clips[0].m_ClipFrames, value, reader);
        m_PlayAutomaticallyOnStart = true;
    } else {
        engine::KindOf<std::vector<PlumoSpriteAnimationClip>>().Read(&clips, value, reader);
    }
    // Has to come before SetClipId, which shows nothing while there is no data.
    m_AnimationData = &data;
    SetClipId(0);
}

void PlumoAnimatedSprite::OnStart() {
    if (m_PlayAutomaticallyOnStart) Play(m_ClipId, 0, m_PlayReverseOnStart);
}

void PlumoAnimatedSprite::OnFrame() {
    if (const auto behaviour = m_CurrentBehaviour) behaviour->Update(); // a listener may replace it meanwhile
}

// --- Playing

void PlumoAnimatedSprite::Play(std::string_view name, bool playInReverse) {
    PlayFromFrame(name, 0, playInReverse);
}

void PlumoAnimatedSprite::Play(int clipId, bool playInReverse) { Play(clipId, 0, playInReverse); }

void PlumoAnimatedSprite::PlayFromFrame(std::string_view name, int frame, bool playInReverse) {
    // Without data the id is -1. Play still runs with it, so the started delegate is called with
    // -1.
    Play(m_AnimationData ? m_AnimationData->GetClipIdByName(name) : -1, frame, playInReverse);
}

void PlumoAnimatedSprite::PlayFromFrame(int clipId, int frame, bool playInReverse) {
    Play(clipId, frame, playInReverse);
}

void PlumoAnimatedSprite::Play(int clipId, int frame, bool playInReverse) {
    // Stored before the delegate is called, so that a SetClipId in the listener wins. If Play(2)
    // is redirected to 5, the listener was told 2, but clip 5 is played and 5 is reported on
    // completion.
    m_ClipId = clipId;
    if (m_AnimationStartedDelegate) m_AnimationStartedDelegate(*this, clipId);

    // Built from m_ClipId and not from the parameter, since the delegate may have changed it.
    m_CurrentClip = {m_AnimationData.Get(), m_ClipId};
    const PlumoSpriteAnimationClip* clip = CurrentClip();
    if (!clip) { // completes at once
        OnAnimationCompleted();
        return;
    }
    // A behaviour is kept while the next clip's wrap mode has the same name as the behaviour;
    // otherwise a new one is made. A custom behaviour is not replaced here, whatever the clip's
    // mode.
    if (!m_IsUsingCustomBehaviour &&
        (!m_CurrentBehaviour || m_CurrentBehaviour->BehaviourName() != engine::NameOf(clip->m_WrapMode))) {
        if (m_CurrentBehaviour) m_CurrentBehaviour->Stop(); // it may be raising an event right now
        m_CurrentBehaviour = GetBehaviour(clip->m_WrapMode);
    }
    // The local pointer keeps the behaviour alive to the end of its Play, even if a listener
    // starts a clip that needs another one.
    const auto behaviour = m_CurrentBehaviour;
    behaviour->Play(frame, playInReverse);
}

std::shared_ptr<PlumoSpriteAnimationBehaviour>
PlumoAnimatedSprite::GetBehaviour(PlumoSpriteAnimationClip::eWrapMode mode) {
    return PlumoSpriteAnimationBehaviour::Create(*this, mode);
}

void PlumoAnimatedSprite::Pause() {
    if (m_CurrentBehaviour) m_CurrentBehaviour->Pause();
}

void PlumoAnimatedSprite::Resume() {
    if (m_CurrentBehaviour) m_CurrentBehaviour->Resume();
}

void PlumoAnimatedSprite::Stop() {
    if (m_CurrentBehaviour) m_CurrentBehaviour->Stop();
}

void PlumoAnimatedSprite::SetRatio(float ratio) {
    const PlumoSpriteAnimationClip* clip = CurrentClip();
    const auto behaviour = m_CurrentBehaviour; // a listener may replace it meanwhile
    // The time handed over is counted in frames: 0.5 of a clip with 8 frames is 4. A ratio of 1
    // gives 8, one beyond the last frame's index.
    if (clip && behaviour)
        behaviour->SetClipTime(std::clamp(ratio, 0.0f, 1.0f) * float(clip->m_ClipFrames.size()));
}

PlumoSpriteAnimationClip::eWrapMode PlumoAnimatedSprite::AnimationWrapMode() const {
    const PlumoSpriteAnimationClip* clip = CurrentClip();
    // Without a current clip, which is also the state after completion, the answer is ONCE.
    return clip ? clip->m_WrapMode : PlumoSpriteAnimationClip::eWrapMode::ONCE;
}

void PlumoAnimatedSprite::SetClipId(int id) {
    // The id is kept even when there are no clips to show yet.
    m_ClipId = id;
    if (!m_AnimationData || m_AnimationData->AnimationClips().empty()) return;
    // Both lookups throw when out of range, so with clips present the id must be a valid index and
    // the clip must have at least one frame. The id is already stored by then.
    const PlumoSpriteAnimationFrame& frame =
        m_AnimationData->AnimationClips().at(size_t(id)).m_ClipFrames.at(0);
    SwitchCollectionAndSprite(frame.m_SpriteAtlas.Get(), frame.SpriteId());
}

void PlumoAnimatedSprite::SetAnimationData(PlumoSpriteAnimationData* data) {
    // Setting the same data again keeps the chosen clip; other data starts over at clip 0.
    if (m_AnimationData == data) return;
    m_AnimationData = data;
    SetClipId(0);
}

void PlumoAnimatedSprite::SetCustomBehaviourForAllAnimations(
    std::shared_ptr<PlumoSpriteAnimationBehaviour> behaviour) {
    // The pointer must not be null: while the flag is set, Play makes no behaviour of its own and
    // calls this one unchecked.
    m_CurrentBehaviour = std::move(behaviour);
    m_IsUsingCustomBehaviour = true;
}

void PlumoAnimatedSprite::RemoveCustomBehaviour() {
    // Returns early so that a behaviour chosen by wrap mode is not dropped in mid-play. Once the
    // custom one is gone, the next Play creates one to suit its clip.
    if (!m_IsUsingCustomBehaviour) return;
    m_CurrentBehaviour = nullptr;
    m_IsUsingCustomBehaviour = false;
}

void PlumoAnimatedSprite::TriggerFrameEvent(int frameIndex) {
    // Without a current clip the event is dropped. Otherwise the index must lie within the clip's
    // frames, or the lookup throws.
    const PlumoSpriteAnimationClip* clip = CurrentClip();
    if (m_AnimationEventDelegate && clip)
        m_AnimationEventDelegate(*this, *clip, clip->m_ClipFrames.at(size_t(frameIndex)), frameIndex);
}

void PlumoAnimatedSprite::OnAnimationCompleted() {
    // Cleared before the delegate is called: the listener then sees a sprite that isn't playing,
    // and a clip it starts from there is not wiped afterwards.
    m_CurrentClip = {};
    if (m_AnimationCompleteDelegate) m_AnimationCompleteDelegate(*this, m_ClipId);
}

// --- Pausing

void PlumoAnimatedSpritePauseHandler::OnPaused() {
    auto* sprite = FindComponent<PlumoAnimatedSprite>();
    // The flag is set only for a sprite that this handler has paused itself, and OnResumed resumes
    // on the strength of that flag alone.
    if (!sprite || !sprite->IsPlaying()) return;
    sprite->Pause();
    m_IsPaused = true;
}

void PlumoAnimatedSpritePauseHandler::OnResumed() {
    auto* sprite = FindComponent<PlumoAnimatedSprite>();
    if (m_IsPaused && sprite) sprite->Resume();
    // Cleared in either case, so that one pause leads to one resume at most.
    m_IsPaused = false;
}

// --- Driven by curves

void PlumoAnimationCurveSprite::Describe(engine::Type<PlumoAnimationCurveSprite>& type) {
    type.Inherits<PlumoSprite>();
    type.Field("m_EnabledThreshold", &PlumoAnimationCurveSprite::m_EnabledThreshold);
    type.Field("m_IsAnimatingSpriteId", &PlumoAnimationCurveSprite::m_IsAnimatingSpriteId);
    type.Field("m_AnimationSpriteId", &PlumoAnimationCurveSprite::m_AnimationSpriteId);
    type.Field("m_IsAnimatingAlpha", &PlumoAnimationCurveSprite::m_IsAnimatingAlpha);
    type.Field("m_IsAnimatingRenderer", &PlumoAnimationCurveSprite::m_IsAnimatingRenderer);
    type.Field("m_IsRendererEnabled", &PlumoAnimationCurveSprite::m_IsRendererEnabled);
}

void PlumoAnimationCurveSprite::SetAnimationSpriteId(float id) {
    m_AnimationSpriteId = id;
    SetSpriteId(int(id));
}

float PlumoAnimationCurveSprite::IsRendererEnabled() const {
    // Asks the renderer itself, so the answer can differ from m_IsRendererEnabled when something
    // else has switched it.
    return MeshRenderer().IsEnabled() ? 1.0f : 0.0f;
}

void PlumoAnimationCurveSprite::SetIsRendererEnabled(float value) {
    // Kept as well as applied, because OnLateFrame applies the field again while the renderer is
    // animated.
    m_IsRendererEnabled = value;
    MeshRenderer().SetEnabled(value >= m_EnabledThreshold);
}

void PlumoAnimationCurveSprite::OnLateFrame() {
    // The curves write the fields without going through the setters, so they are applied here.
    // Values between two ids go to the nearest: 2.6 shows sprite 3.
    if (m_IsAnimatingSpriteId) SetSpriteId(int(std::lround(m_AnimationSpriteId)));
    // Applied only when it differs from the last alpha applied here. A change made while the flag
    // is off is caught up once it is on.
    if (m_IsAnimatingAlpha && m_Alpha != m_PrevAlpha) {
        m_PrevAlpha = m_Alpha;
        ApplyAlpha(m_Alpha);
    }
    // The threshold itself counts as on: with 0.5, a value of 0.5 shows the sprite and 0.49 hides
    // it.
    if (m_IsAnimatingRenderer) MeshRenderer().SetEnabled(m_IsRendererEnabled >= m_EnabledThreshold);
}

} // namespace Plumo
