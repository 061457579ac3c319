#pragma once
// Animations in three stages: an intro, a cycle that loops until Stop, and an end. Observers are notified at
// the end of each stage. A stage whose clip is missing ends at once.
#include "core/patterns/observer.h"

#include <string>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class PlumoAnimatedSprite;
struct PlumoSpriteAnimationClip;
struct PlumoSpriteAnimationFrame;

class BaseAnimation : public Subject {
public:
    virtual void Play() = 0;
    virtual void Stop() = 0;
};

class CycleAnimation : public BaseAnimation {
public:
    enum class eState { INTRO_COMPLETED, CYCLE_COMPLETED, END_COMPLETED, EVENT_REACHED };

    static void Describe(engine::Type<CycleAnimation>& type);
    void OnCreate() override;
    void Play() override;

    std::string m_IntroClip = "start";
    std::string m_CycleClip = "cycle";
    std::string m_EndClip = "end";
    bool m_IsHiddingWhenStopped = true; // shown when it starts, hidden when the end clip has ended
    engine::Ref<engine::SceneObject> m_AnimationObj; // carries the animation; its own object when not given

protected:
    virtual void OnAnimationEnd(const std::string& animationName);
    virtual void PlayAnimation(const std::string& animationName);
};
ENUM_NAMES(CycleAnimation::eState, INTRO_COMPLETED, CYCLE_COMPLETED, END_COMPLETED, EVENT_REACHED)

// Plays the clips of an animated sprite.
class SpriteCycleAnimation : public CycleAnimation {
public:
    static void Describe(engine::Type<SpriteCycleAnimation>& type);
    void Stop() override;

protected:
    void PlayAnimation(const std::string& animationName) override;
    virtual void OnAnimationEventReached(const std::string& animationName); // once for each clip

private:
    void OnClipCompleted(PlumoAnimatedSprite& sprite, int clipId);
    void OnClipEvent(PlumoAnimatedSprite& sprite, const PlumoSpriteAnimationClip& clip,
                     const PlumoSpriteAnimationFrame& frame, int frameNumber);

    engine::Ref<PlumoAnimatedSprite> m_Animation;
};

// Plays the clips of a clip player.
class CurveCycleAnimation : public CycleAnimation {
public:
    static void Describe(engine::Type<CurveCycleAnimation>& type);
    void Stop() override;
    void OnFrame() override;

protected:
    void OnAnimationEnd(const std::string& animationName) override;
    void PlayAnimation(const std::string& animationName) override;

private:
    engine::Ref<engine::ClipPlayer> m_Animation;
    std::string m_CurrentAnimation; // the clip being played; empty when idle
};

} // namespace Plumo
