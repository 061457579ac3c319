#pragma once
// A sprite that plays flip-book clips:
//
//     sprite.m_AnimationCompleteDelegate = {this, &Cat::OnStretched};
//     sprite.Play("Stretch", false);
//
// In content files "frames": "Bath/Water3-6" plays those sprites in a loop, ten a second. Several clips are a
// list: "frames": [{ "m_ClipName": "start", "m_FPS": 10, "m_ClipFrames": "Bath/Water1-2" }, ...].
//
// It freezes while the game is paused.
#include "core/time/pause_manager.h"
#include "engine/objects/event.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/sprites/sprite_animation_behaviour.h"

#include <limits>
#include <memory>

namespace Plumo {

class PlumoAnimatedSprite : public PlumoSprite {
public:
    using AnimationStartedDelegate = engine::Callback<PlumoAnimatedSprite&, int>; // clip id
    using AnimationEventDelegate =
        engine::Callback<PlumoAnimatedSprite&, const PlumoSpriteAnimationClip&,
                         const PlumoSpriteAnimationFrame&, int>; // the frame's number
    using AnimationCompletedDelegate = engine::Callback<PlumoAnimatedSprite&, int>;

    static void Describe(engine::Type<PlumoAnimatedSprite>& type);

    AnimationStartedDelegate m_AnimationStartedDelegate;    // may redirect the play by SetClipId
    AnimationEventDelegate m_AnimationEventDelegate;        // for each flagged frame that is passed
    AnimationCompletedDelegate m_AnimationCompleteDelegate; // also, at once, when a clip can't be played

    void Play(std::string_view name, bool playInReverse = false);
    void Play(int clipId, bool playInReverse = false);
    void PlayFromFrame(std::string_view name, int frame, bool playInReverse = false);
    void PlayFromFrame(int clipId, int frame, bool playInReverse = false);
    void Pause();
    void Resume();
    void Stop();                // completes nothing
    void SetRatio(float ratio); // 0..1 of the clip

    bool IsPlaying() const { return CurrentClip() && m_CurrentBehaviour && m_CurrentBehaviour->IsPlaying(); }
    bool IsReverse() const {
        return CurrentClip() && m_CurrentBehaviour && m_CurrentBehaviour->IsInReverse();
    }
    float ClipTime() const { return m_CurrentBehaviour ? m_CurrentBehaviour->ClipTime() : 0; }
    PlumoSpriteAnimationClip::eWrapMode AnimationWrapMode() const;
    const PlumoSpriteAnimationClip* CurrentClip() const { return m_CurrentClip.Get(); }
    PlumoSpriteAnimationClipRef CurrentClipRef() const { return m_CurrentClip; }

    int ClipId() const { return m_ClipId; }
    void SetClipId(int id); // shows the clip's first frame without playing it
    PlumoSpriteAnimationData* AnimationData() const { return m_AnimationData.Get(); }
    void SetAnimationData(PlumoSpriteAnimationData* data);
    bool PlayAutomaticallyOnStart() const { return m_PlayAutomaticallyOnStart; }
    void SetPlayAutomaticallyOnStart(bool play) { m_PlayAutomaticallyOnStart = play; }
    bool PlayReverseOnStart() const { return m_PlayReverseOnStart; }
    void SetPlayReverseOnStart(bool reverse) { m_PlayReverseOnStart = reverse; }

    bool IsUsingCustomBehaviour() const { return m_IsUsingCustomBehaviour; }
    void SetCustomBehaviourForAllAnimations(std::shared_ptr<PlumoSpriteAnimationBehaviour> behaviour);
    void RemoveCustomBehaviour();

    // For behaviours.
    void TriggerFrameEvent(int frameIndex);
    void OnAnimationCompleted();

    void OnStart() override;
    void OnFrame() override;

protected:
    virtual std::shared_ptr<PlumoSpriteAnimationBehaviour>
    GetBehaviour(PlumoSpriteAnimationClip::eWrapMode mode);
    void Play(int clipId, int frame, bool playInReverse);

private:
    void ReadFrames(const engine::Value& value, engine::ContentReader& reader);

    engine::Ref<PlumoSpriteAnimationData> m_AnimationData;
    int m_ClipId = 0;
    bool m_PlayAutomaticallyOnStart = false;
    bool m_PlayReverseOnStart = false;
    PlumoSpriteAnimationClipRef m_CurrentClip;
    std::shared_ptr<PlumoSpriteAnimationBehaviour> m_CurrentBehaviour;
    bool m_IsUsingCustomBehaviour = false;
};

// Added to every animated sprite, to pause it together with the game. A sprite that a caller has paused stays paused
// afterwards.
class PlumoAnimatedSpritePauseHandler : public PausableBehaviour {
protected:
    void OnPaused() override;
    void OnResumed() override;

private:
    bool m_IsPaused = false;
};

// A sprite whose picture, alpha and visibility are written by the curves of an animation clip.
class PlumoAnimationCurveSprite : public PlumoSprite {
public:
    static void Describe(engine::Type<PlumoAnimationCurveSprite>& type);

    float m_EnabledThreshold = 0.5f; // the renderer is on from this value on

    bool IsAnimatingSpriteId() const { return m_IsAnimatingSpriteId; }
    void SetIsAnimatingSpriteId(bool on) { m_IsAnimatingSpriteId = on; }
    bool IsAnimatingAlpha() const { return m_IsAnimatingAlpha; }
    void SetIsAnimatingAlpha(bool on) { m_IsAnimatingAlpha = on; }
    bool IsAnimatingRenderer() const { return m_IsAnimatingRenderer; }
    void SetIsAnimatingRenderer(bool on) { m_IsAnimatingRenderer = on; }
    float AnimationSpriteId() const { return m_AnimationSpriteId; }
    void SetAnimationSpriteId(float id);
    float IsRendererEnabled() const;
    void SetIsRendererEnabled(float value);

    void OnLateFrame() override;

private:
    bool m_IsAnimatingSpriteId = false;
    float m_AnimationSpriteId = 0;
    bool m_IsAnimatingAlpha = false;
    bool m_IsAnimatingRenderer = false;
    float m_IsRendererEnabled = 1;
    float m_PrevAlpha = std::numeric_limits<float>::quiet_NaN(); // so that the first comparison differs
};

} // namespace Plumo
