/*
 * Plays clips on objects that are hidden before and after, and connects clips with code.
 * SingleAnimationWrapper and StarsAnimation share one scheme: PlayWithSound switches the object
 * on, OnFrame polls HasEnded, and then the object is switched off and the caller gets its
 * callback, in the wrapper after a timer. The object's active state thus serves as the mark of a
 * running play. The remaining components work on their own: they forward clip events, add clips to
 * objects, and copy a depth or a curve value to materials or a renderer.
 */
#include "presentation/animation/animation_components.h"

#include "core/time/pause_manager.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/renderer.h"
#include "media/audio_manager.h"

namespace Plumo {

REGISTER_TYPE(SingleAnimationWrapper)
REGISTER_TYPE(StarsAnimation)
REGISTER_TYPE(AnimationObserver)
REGISTER_TYPE(FlatParticleSystem)
REGISTER_TYPE(AnimationCurveRendererEnabled)

static void PlayWithSound(engine::ClipPlayer& player, const SoundClip& sound) {
    // A clip that doesn't get going counts as ended in the next OnFrame, so a waiting caller is
    // still called back.
    player.Owner().SetActive(true);
    player.Play();
    if (sound) AudioManager::Instance().PlaySFX(sound);
}

static bool HasEnded(const engine::ClipPlayer& player) {
    // An inactive object was never played or is already dealt with. Without this test the end
    // would be reported again in every frame.
    return !PauseManager::Instance().IsPaused() && player.Owner().IsActive() && !player.IsPlaying();
}

// --- SingleAnimationWrapper

void SingleAnimationWrapper::Describe(engine::Type<SingleAnimationWrapper>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Animation", &SingleAnimationWrapper::m_Animation);
    type.Field("m_SFX", &SingleAnimationWrapper::m_SFX);
    type.Method("OnAnimationEvent", &SingleAnimationWrapper::OnAnimationEvent);
}

void SingleAnimationWrapper::OnCreate() {
    m_CallBackTimer.SetHandlingPauseManager(true);
    // Added once here and not in Play, where each play would add another call of OnWaitDone.
    m_CallBackTimer.m_OnDone.Add(this, &SingleAnimationWrapper::OnWaitDone);
    // An active object whose clip isn't playing would look ended to HasEnded, and start the timer
    // without any play.
    m_Animation->Owner().SetActive(false);
}

void SingleAnimationWrapper::Play(AnimationEndCallback animationEndCallback,
                                  AnimationEventCallback animationEventCallback, engine::Value parameter,
                                  float callbackDelay) {
    m_CallBackTimer.Stop(); // otherwise the end of an earlier play would call the new callback
    m_AnimationEndCallback = std::move(animationEndCallback);
    m_AnimationEventCallback = std::move(animationEventCallback);
    m_Parameter = std::move(parameter);
    m_CallBackDelay = callbackDelay;
    PlayWithSound(*m_Animation, m_SFX);
}

void SingleAnimationWrapper::PlayOrSkip(const engine::Ref<SingleAnimationWrapper>& animation,
                                        const AnimationEndCallback& animationEndCallback,
                                        float callbackDelay) {
    // The callback gets an empty value either way. Without an animation the delay is dropped too.
    if (animation)
        animation->Play(animationEndCallback, nullptr, {}, callbackDelay);
    else if (animationEndCallback)
        animationEndCallback({});
}

void SingleAnimationWrapper::OnAnimationEvent() {
    if (m_AnimationEventCallback) m_AnimationEventCallback(m_Parameter);
}

void SingleAnimationWrapper::OnFrame() {
    if (HasEnded(*m_Animation)) {
        // Switching the object off makes HasEnded false from now on, so the timer is started once
        // per play.
        m_Animation->Owner().SetActive(false);
        m_CallBackTimer.Start(m_CallBackDelay);
    }
    // Outside the condition, because the wait falls into the frames in which the object is already
    // hidden.
    m_CallBackTimer.Update();
}

void SingleAnimationWrapper::OnWaitDone() {
    // Callback and parameter are copied first: the callback may call Play on this wrapper, which
    // replaces both members while it is still running.
    if (const AnimationEndCallback done = m_AnimationEndCallback) done(engine::Value(m_Parameter));
}

// --- StarsAnimation

void StarsAnimation::Describe(engine::Type<StarsAnimation>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_StarsAnimation", &StarsAnimation::m_StarsAnimation);
    type.Field("m_StarsSFX", &StarsAnimation::m_StarsSFX);
}

void StarsAnimation::OnStart() {
    SubjectObserver::OnStart();
    m_StarsAnimation->Owner().SetActive(false);
}

void StarsAnimation::Play(AnimationEndCallback animationEndCallback) {
    m_AnimationEndCallback = std::move(animationEndCallback);
    PlayWithSound(*m_StarsAnimation, m_StarsSFX);
}

void StarsAnimation::OnFrame() {
    if (!m_AnimationEndCallback || !HasEnded(*m_StarsAnimation)) return;
    // Hide first: if the callback plays the stars again, hiding them afterwards would cut off the
    // new burst. The callback stays stored, but HasEnded is false for a hidden object, so it isn't
    // repeated.
    m_StarsAnimation->Owner().SetActive(false);
    const AnimationEndCallback done = m_AnimationEndCallback; // it may play the stars again
    done();
}

// --- AnimationObserver

void AnimationObserver::Describe(engine::Type<AnimationObserver>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_ItemToDisappear", &AnimationObserver::m_ItemToDisappear);
    type.Method("ItemDisappear", &AnimationObserver::ItemDisappear);
    type.Method("AnimationEnded", &AnimationObserver::AnimationEnded);
}

void AnimationObserver::ItemDisappear() { m_ItemToDisappear->SetActive(false); }

// The end is reported by an event in the clip and not by polling, so a clip without this event
// notifies nobody.
void AnimationObserver::AnimationEnded() { NotifyObservers(ANIMATION_OVER); }

// --- Small components

void AnimationLoader::AddAnimation(engine::SceneObject& object, std::shared_ptr<engine::Clip> clip) {
    if (!clip) return;
    auto* player = object.FindComponent<engine::ClipPlayer>();
    if (!player) {
        player = &object.AddComponent<engine::ClipPlayer>();
        player->SetAutomatic(false);
    }
    // Clips are told apart by name alone: a different clip under a name that is already taken is
    // dropped, and the first one stays.
    if (!player->HasClip(clip->Name)) player->AddClip(std::move(clip));
}

void FlatParticleSystem::Describe(engine::Type<FlatParticleSystem>& type) {
    type.Inherits<Component>();
    type.Field("m_Materials", &FlatParticleSystem::m_Materials);
}

void FlatParticleSystem::OnFrame() {
    // Entries may be null or use a shader without the property. A material shared by several
    // systems keeps the depth that was written last.
    for (const auto& material : m_Materials)
        if (material && material->HasProperty(WORLD_DEPTH_PROPERTY))
            material->SetFloat(WORLD_DEPTH_PROPERTY, Owner().Position().z);
}

void AnimationCurveRendererEnabled::Describe(engine::Type<AnimationCurveRendererEnabled>& type) {
    type.Inherits<Component>();
    type.Requires<engine::MeshRenderer>();
    type.Field("m_EnabledThreshold", &AnimationCurveRendererEnabled::m_EnabledThreshold);
    type.Field("m_IsRendererEnabled", &AnimationCurveRendererEnabled::m_IsRendererEnabled);
}

// The other methods use the renderer without a check, so the object has to have one.
void AnimationCurveRendererEnabled::OnCreate() { m_Renderer = FindComponent<engine::Renderer>(); }

// Reports what the renderer does and not the stored value: after a value of 0.7 with the threshold
// 0.5 this is 1.
float AnimationCurveRendererEnabled::IsRendererEnabled() const {
    return m_Renderer->IsEnabled() ? 1.0f : 0.0f;
}

void AnimationCurveRendererEnabled::SetIsRendererEnabled(float value) {
    // Stored as well as applied, or OnLateFrame would switch back to the old value in the same
    // frame.
    m_IsRendererEnabled = value;
    m_Renderer->SetEnabled(value >= m_EnabledThreshold);
}

// A curve may write the field directly, without the setter, so it is applied in each frame. This
// also overrides anyone who switches the renderer itself.
void AnimationCurveRendererEnabled::OnLateFrame() {
    m_Renderer->SetEnabled(m_IsRendererEnabled >= m_EnabledThreshold);
}

} // namespace Plumo
