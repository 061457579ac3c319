#pragma once
// Small helpers with which scenes play clips and finish them.
#include "core/patterns/observer.h"
#include "core/time/timer.h"
#include "engine/objects/event.h"
#include "media/sound_clip.h"

#include <memory>
#include <optional>
#include <vector>

namespace engine {
class Clip;
class ClipPlayer;
class Material;
class Renderer;
} // namespace engine

namespace Plumo {

// Shows an object, plays its default clip once with a sound, hides it again and calls back. The animated
// object is switched off and on, so this component sits on another one.
class SingleAnimationWrapper : public SubjectObserver {
public:
    using AnimationEndCallback = engine::Callback<const engine::Value&>; // called with the caller's parameter
    using AnimationEventCallback = engine::Callback<const engine::Value&>;

    static void Describe(engine::Type<SingleAnimationWrapper>& type);

    // Calls animationEndCallback so many seconds after the clip's end; pauses don't count.
    void Play(AnimationEndCallback animationEndCallback = nullptr,
              AnimationEventCallback animationEventCallback = nullptr, engine::Value parameter = {},
              float callbackDelay = 0);
    // For an animation that the scene may not have: then the callback runs at once.
    static void PlayOrSkip(const engine::Ref<SingleAnimationWrapper>& animation,
                           const AnimationEndCallback& animationEndCallback = nullptr,
                           float callbackDelay = 0);
    void OnAnimationEvent(); // for events in clips

    void OnCreate() override;
    void OnFrame() override;

private:
    void OnWaitDone();

    engine::Ref<engine::ClipPlayer> m_Animation;
    SoundClip m_SFX;
    AnimationEndCallback m_AnimationEndCallback;
    AnimationEventCallback m_AnimationEventCallback;
    engine::Value m_Parameter;
    float m_CallBackDelay = 0;
    Timer m_CallBackTimer;
};

// A burst of stars: the same without event, parameter and delay.
class StarsAnimation : public SubjectObserver {
public:
    using AnimationEndCallback = engine::Callback<>;

    static void Describe(engine::Type<StarsAnimation>& type);
    void Play(AnimationEndCallback animationEndCallback);
    void OnStart() override;
    void OnFrame() override;

private:
    engine::Ref<engine::ClipPlayer> m_StarsAnimation;
    SoundClip m_StarsSFX;
    AnimationEndCallback m_AnimationEndCallback;
};

// Methods that events in clips can call.
class AnimationObserver : public SubjectObserver {
public:
    static constexpr const char* ANIMATION_OVER = "AnimationOver";

    static void Describe(engine::Type<AnimationObserver>& type);
    void ItemDisappear();
    void AnimationEnded(); // notifies observers with ANIMATION_OVER

private:
    engine::Ref<engine::SceneObject> m_ItemToDisappear;
};

namespace AnimationLoader {
// Adds the clip to the object's clip player, unless that has one of the same name. Creates a missing player.
void AddAnimation(engine::SceneObject& object, std::shared_ptr<engine::Clip> clip);
} // namespace AnimationLoader

// Passes the depth of its object to materials, as "_WorldDepth".
class FlatParticleSystem : public engine::Component {
public:
    static constexpr const char* WORLD_DEPTH_PROPERTY = "_WorldDepth";

    static void Describe(engine::Type<FlatParticleSystem>& type);
    std::vector<std::shared_ptr<engine::Material>> m_Materials;
    void OnStart() override { OnFrame(); }
    void OnFrame() override;
};

// Lets an animation curve switch a renderer on and off.
class AnimationCurveRendererEnabled : public engine::Component {
public:
    static void Describe(engine::Type<AnimationCurveRendererEnabled>& type);

    float m_EnabledThreshold = 0.5f; // on from this value on

    float IsRendererEnabled() const;
    void SetIsRendererEnabled(float value);

    void OnCreate() override;
    void OnLateFrame() override;

private:
    float m_IsRendererEnabled = 1;
    engine::Ref<engine::Renderer> m_Renderer;
};

} // namespace Plumo
