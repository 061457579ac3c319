#pragma once
// Turns elapsed time into the frame to show. One kind for each wrap mode; a sprite may be given another for
// all its clips.
#include "presentation/sprites/sprite_animation.h"

#include <memory>

namespace Plumo {

class PlumoAnimatedSprite;

class PlumoSpriteAnimationBehaviour {
public:
    using eWrapMode = PlumoSpriteAnimationClip::eWrapMode;

    PlumoSpriteAnimationBehaviour(PlumoAnimatedSprite& sprite, std::string_view name);
    virtual ~PlumoSpriteAnimationBehaviour() = default;
    static std::shared_ptr<PlumoSpriteAnimationBehaviour> Create(PlumoAnimatedSprite& sprite, eWrapMode mode);

    // Plays the sprite's current clip. A frame below 0 shows nothing until the next update.
    virtual void Play(int frame, bool playInReverse);
    virtual void Update();
    void Pause() { m_IsPaused = true; }
    void Resume() { m_IsPaused = false; }
    void Stop();

    bool IsPlaying() const { return !m_IsPaused; }
    bool IsInReverse() const { return m_IsReversed; }
    const std::string& BehaviourName() const { return m_BehaviourName; } // the wrap mode that it serves
    float ClipTime() const { return m_ClipTime; }                        // in frames
    void SetClipTime(float time);                                        // and shows the frame of that time

protected:
    struct Next {
        int Frame;
        bool IsCompleted = false;
    };
    virtual Next GetNextFrame() = 0;
    virtual bool GoesForward() const { return !m_IsReversed; }
    // Shows the frame, and raises the events of all frames passed since the one before, at most one pass of
    // the clip.
    virtual void SetFrame(int nextFrame);
    void OnAnimationEnded();
    int FrameCount() const;
    // The frame at an index that counts in the direction of play.
    int FrameAt(int index) const { return GoesForward() ? index : FrameCount() - 1 - index; }

    engine::Ref<PlumoAnimatedSprite> m_AnimatedSprite; // owns this
    PlumoSpriteAnimationClipRef m_CurrentClip;
    float m_ClipTime = 0;
    int m_PreviousFrame = -1;
    bool m_IsPaused = true;
    bool m_IsReversed = false;
    std::string m_BehaviourName;
    int m_PlayCount = 0; // shows whether a callback has started another play
};

} // namespace Plumo
