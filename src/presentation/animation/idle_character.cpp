/*
 * Alternates a static clip with a dynamic one, with a random wait before each dynamic clip.
 * PlayIdle starts the static clip and draws the wait; OnFrame counts it down, plays the dynamic
 * clip and returns to PlayIdle once neither clip is playing. Without a static clip, the dynamic
 * one is simply repeated after a wait.
 */
#include "presentation/animation/idle_character.h"

#include "core/time/pause_manager.h"
#include "engine/animation/clip.h"
#include "engine/animation/clip_player.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"

namespace Plumo {

using namespace engine;

REGISTER_TYPE(IdleCharacter)

void IdleCharacter::Describe(Type<IdleCharacter>& type) {
    type.Field("m_DynamicCharacterAnimationName", &IdleCharacter::m_DynamicCharacterAnimationName);
    type.Field("m_StaticCharacterAnimationName", &IdleCharacter::m_StaticCharacterAnimationName);
    type.Field("m_MinimumStaticTime", &IdleCharacter::m_MinimumStaticTime);
    type.Field("m_MaximumStaticTime", &IdleCharacter::m_MaximumStaticTime);
    type.Field("m_Animation", &IdleCharacter::m_Animation);
}

void IdleCharacter::PlayIdle() {
    if (m_Animation) m_Animation->Play(m_StaticCharacterAnimationName);
    m_Timer = Random::Float(m_MinimumStaticTime, m_MaximumStaticTime);
}

void IdleCharacter::OnCreate() {
    if (!m_StaticCharacterAnimationName.empty()) PlayIdle();
}

void IdleCharacter::OnFrame() {
    if (m_IsStopped || !m_Animation || PauseManager::Instance().IsPaused()) return;
    const bool hasIdle = !m_StaticCharacterAnimationName.empty();
    const bool isMoving = m_Animation->IsPlaying(m_DynamicCharacterAnimationName);
    if (hasIdle && !isMoving && !m_Animation->IsPlaying(m_StaticCharacterAnimationName)) PlayIdle();
    // The wait runs down only while the static clip plays, so the dynamic clip's own length does
    // not shorten it.
    if (hasIdle && !m_Animation->IsPlaying(m_StaticCharacterAnimationName)) return;
    if (m_Timer > 0) {
        m_Timer -= Clock::Delta();
        return;
    }
    m_Animation->Play(m_DynamicCharacterAnimationName);
    if (hasIdle) return;
    m_Timer = Random::Float(m_MinimumStaticTime, m_MaximumStaticTime);
    // The timer starts together with the clip here, so its length is added: a clip of 2 seconds
    // and a wait of 3 give 5.
    if (const auto* clip = m_Animation->Find(m_DynamicCharacterAnimationName)) m_Timer += clip->Length();
}

void IdleCharacter::Stop() {
    m_IsStopped = true;
    if (m_Animation) m_Animation->Stop();
}

} // namespace Plumo
