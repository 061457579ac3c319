/*
 * Runs an intro, a cycle and an end clip one after the other and notifies observers as each stage
 * finishes. Play asks for the intro through the virtual PlayAnimation; when a clip is over,
 * OnAnimationEnd works out the stage from the clip's name and asks for the next one. The sprite
 * variant learns of a clip's end from a delegate, the clip player variant by checking in OnFrame
 * whether its clip still plays. Stop moves on by reporting the cycle clip as ended, which leads to
 * the end clip.
 */
#include "presentation/animation/cycle_animation.h"

#include "engine/animation/clip_player.h"
#include "presentation/sprites/plumo_animated_sprite.h"

namespace Plumo {

REGISTER_TYPE(SpriteCycleAnimation)
REGISTER_TYPE(CurveCycleAnimation)

void CycleAnimation::Describe(engine::Type<CycleAnimation>& type) {
    type.Inherits<Subject>();
    type.Field("m_IntroClip", &CycleAnimation::m_IntroClip);
    type.Field("m_CycleClip", &CycleAnimation::m_CycleClip);
    type.Field("m_EndClip", &CycleAnimation::m_EndClip);
    type.Field("m_IsHiddingWhenStopped", &CycleAnimation::m_IsHiddingWhenStopped);
    type.Field("m_AnimationObj", &CycleAnimation::m_AnimationObj);
}

void CycleAnimation::OnCreate() {
    if (!m_AnimationObj) m_AnimationObj = &Owner();
}

void CycleAnimation::Play() {
    if (m_IsHiddingWhenStopped) m_AnimationObj->SetActive(true);
    PlayAnimation(m_IntroClip);
}

void CycleAnimation::PlayAnimation(const std::string& animationName) { OnAnimationEnd(animationName); }

void CycleAnimation::OnAnimationEnd(const std::string& animationName) {
    // The check for an empty name matters when intro and cycle are both unnamed: the end of ""
    // then counts as the end of the cycle, not of the intro.
    if (!animationName.empty() && animationName == m_IntroClip) {
        NotifyObservers(eState::INTRO_COMPLETED);
        PlayAnimation(m_CycleClip);
    } else if (animationName == m_CycleClip) {
        NotifyObservers(eState::CYCLE_COMPLETED);
        PlayAnimation(m_EndClip);
    } else if (animationName == m_EndClip) {
        // Hidden before the notification, so observers find the object already inactive.
        if (m_IsHiddingWhenStopped) m_AnimationObj->SetActive(false);
        NotifyObservers(eState::END_COMPLETED);
    }
}

// --- Sprite clips

void SpriteCycleAnimation::Describe(engine::Type<SpriteCycleAnimation>& type) {
    type.Inherits<CycleAnimation>();
}

void SpriteCycleAnimation::PlayAnimation(const std::string& animationName) {
    if (!m_Animation && m_AnimationObj) m_Animation = m_AnimationObj->FindComponent<PlumoAnimatedSprite>();
    const PlumoSpriteAnimationData* data = m_Animation ? m_Animation->AnimationData() : nullptr;
    // A negative id means that the sprite has no such clip. Without an intro clip, for instance,
    // Play reports INTRO_COMPLETED and goes on to the cycle within the same call.
    if (!data || data->GetClipIdByName(animationName) < 0) {
        OnAnimationEnd(animationName);
        return;
    }
    // Set again for each clip, because both handlers clear their delegate when they are first
    // called.
    m_Animation->m_AnimationCompleteDelegate = {this, &SpriteCycleAnimation::OnClipCompleted};
    m_Animation->m_AnimationEventDelegate = {this, &SpriteCycleAnimation::OnClipEvent};
    m_Animation->Play(animationName);
}

void SpriteCycleAnimation::Stop() {
    if (m_Animation) {
        m_Animation->Stop();
        m_Animation->m_AnimationCompleteDelegate = nullptr;
    }
    // Also skips an intro that is still playing: observers then get CYCLE_COMPLETED without
    // INTRO_COMPLETED.
    OnAnimationEnd(m_CycleClip);
}

void SpriteCycleAnimation::OnClipCompleted(PlumoAnimatedSprite& sprite, int clipId) {
    // Cleared first, because OnAnimationEnd may start the next clip and set the delegate anew;
    // clearing it afterwards would lose the end of that clip.
    sprite.m_AnimationCompleteDelegate = nullptr;
    OnAnimationEnd(sprite.AnimationData()->AnimationClips().at(size_t(clipId)).m_ClipName);
}

void SpriteCycleAnimation::OnClipEvent(PlumoAnimatedSprite& sprite, const PlumoSpriteAnimationClip& clip,
                                       const PlumoSpriteAnimationFrame&, int) {
    sprite.m_AnimationEventDelegate = nullptr;
    OnAnimationEventReached(clip.m_ClipName);
}

void SpriteCycleAnimation::OnAnimationEventReached(const std::string&) {
    NotifyObservers(eState::EVENT_REACHED);
}

// --- ClipPlayer clips

void CurveCycleAnimation::Describe(engine::Type<CurveCycleAnimation>& type) {
    type.Inherits<CycleAnimation>();
}

void CurveCycleAnimation::PlayAnimation(const std::string& animationName) {
    if (!m_Animation && m_AnimationObj) m_Animation = m_AnimationObj->FindComponent<engine::ClipPlayer>();
    if (!m_Animation || !m_Animation->HasClip(animationName)) {
        OnAnimationEnd(animationName);
        return;
    }
    m_CurrentAnimation = animationName;
    m_Animation->Play(animationName);
}

void CurveCycleAnimation::OnFrame() {
    if (m_CurrentAnimation.empty() || !m_Animation || m_Animation->IsPlaying(m_CurrentAnimation)) return;
    // Passes a copy, because OnAnimationEnd clears m_CurrentAnimation before it compares the name.
    OnAnimationEnd(std::string(m_CurrentAnimation));
}

void CurveCycleAnimation::OnAnimationEnd(const std::string& animationName) {
    // Has to come before the base call, which may start the next clip and store its name here.
    m_CurrentAnimation.clear();
    CycleAnimation::OnAnimationEnd(animationName);
}

void CurveCycleAnimation::Stop() {
    if (!m_Animation) return;
    // With no clip tracked, just the player is stopped. During the intro or the cycle the end clip
    // follows; during the end clip the end is reported at once.
    if (m_CurrentAnimation.empty())
        m_Animation->Stop();
    else if (m_Animation->IsPlaying(m_CycleClip) || m_Animation->IsPlaying(m_IntroClip))
        OnAnimationEnd(m_CycleClip);
    else
        OnAnimationEnd(m_EndClip);
}

} // namespace Plumo
