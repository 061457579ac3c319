/*
 * Ends the bubbles and water drops on a body when the collider of an effect overlaps them. Foam or
 * wind stops a bubble directly, while a water drop reacts to wind alone. A water drop ends in two
 * stages: its Stop starts the fall clip through the animation component, whose OnFrame waits for
 * that clip to finish and then makes the drop notify its observers. The drop and its animation
 * component refer to each other.
 */
#include "activities/care/grooming/grooming_drops.h"

#include "core/time/pause_manager.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/collider.h"

namespace Plumo {

REGISTER_TYPE(GroomingActivityHairdryerWind)
REGISTER_TYPE(GroomingActivityShowerFoam)
REGISTER_TYPE(GroomingActivityShampooBubbleCurve)
REGISTER_TYPE(GroomingActivityShampooBubbleSprite)
REGISTER_TYPE(GroomingActivityShowerWaterDrop)
REGISTER_TYPE(GroomingActivityShowerWaterDropAnimation)

static bool IsWind(const engine::Collider& collider) {
    return collider.FindComponent<GroomingActivityHairdryerWind>() != nullptr;
}
static bool WashesAway(const engine::Collider& collider) {
    return IsWind(collider) || collider.FindComponent<GroomingActivityShowerFoam>();
}

void GroomingActivityShampooBubbleCurve::OnOverlap(engine::Collider& other) {
    if (WashesAway(other)) Stop();
}

void GroomingActivityShampooBubbleSprite::OnOverlap(engine::Collider& other) {
    if (WashesAway(other)) Stop();
}

void GroomingActivityShowerWaterDrop::Describe(engine::Type<GroomingActivityShowerWaterDrop>& type) {
    type.Inherits<Subject>();
    type.Field("m_Animation", &GroomingActivityShowerWaterDrop::m_Animation);
}

void GroomingActivityShowerWaterDrop::Stop() {
    if (m_Animation) m_Animation->Play();
}

void GroomingActivityShowerWaterDrop::OnOverlap(engine::Collider& other) {
    if (IsWind(other)) Stop();
}

void GroomingActivityShowerWaterDropAnimation::Describe(
    engine::Type<GroomingActivityShowerWaterDropAnimation>& type) {
    using Animation = GroomingActivityShowerWaterDropAnimation;
    type.Inherits<Component>();
    type.Field("m_WaterDrop", &Animation::m_WaterDrop);
    type.Field("m_IdleAnimationName", &Animation::m_IdleAnimationName);
    type.Field("m_DropAnimationName", &Animation::m_DropAnimationName);
}

void GroomingActivityShowerWaterDropAnimation::OnStart() {
    auto* player = FindComponent<engine::ClipPlayer>();
    // A fall that began before OnStart has already set the name, so the idle clip must not replace
    // it.
    if (player && m_CurrentAnimation.empty()) player->Play(m_IdleAnimationName);
}

void GroomingActivityShowerWaterDropAnimation::Play() {
    auto* player = FindComponent<engine::ClipPlayer>();
    // The name is stored only after a player has accepted the clip, which is why OnFrame can use
    // the player without a null test.
    if (player && player->Play(m_DropAnimationName)) m_CurrentAnimation = m_DropAnimationName;
}

void GroomingActivityShowerWaterDropAnimation::Stop() {
    if (auto* player = FindComponent<engine::ClipPlayer>()) player->Stop();
    // Emptied first, so that OnFrame doesn't report the same end again.
    m_CurrentAnimation.clear();
    OnAnimationEnded();
}

void GroomingActivityShowerWaterDropAnimation::OnFrame() {
    if (PauseManager::Instance().IsPaused()) return;
    if (m_WaterDrop) m_WaterDrop->ResetDrop();
    if (m_CurrentAnimation.empty() || FindComponent<engine::ClipPlayer>()->IsPlaying(m_CurrentAnimation))
        return;
    // Emptied before the notification, because an observer may destroy the drop while handling it.
    m_CurrentAnimation.clear();
    OnAnimationEnded();
}

void GroomingActivityShowerWaterDropAnimation::OnAnimationEnded() {
    if (m_WaterDrop) m_WaterDrop->NotifyObservers();
}

} // namespace Plumo
