/*
 * Lets the child pull a toy's string up and down between two heights, and reminds with a hint when
 * nothing happens. The delay started in OnStart leads to the hint; a touch cancels it, a drop
 * outside the zone starts it again, and a drop inside locks the string for good. OnFrame drives
 * both the delay and the creaking. A second draggable item makes the stave wave and returns to its
 * place.
 */
#include "activities/bedtime/lullaby/toy_string.h"

#include "core/math/shuffler.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/collider.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/pulse_hint.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(ToyString)
REGISTER_TYPE(AimlessStaveWaver)

void ToyString::Describe(engine::Type<ToyString>& type) {
    type.Inherits<DraggableItem>();
    type.Field("m_LowestPossibleY", &ToyString::m_LowestPossibleY);
    type.Field("m_HighestPossibleY", &ToyString::m_HighestPossibleY);
    type.Field("m_MusicClipPath", &ToyString::m_MusicClipPath);
    type.Field("m_ToyAnimation", &ToyString::m_ToyAnimation);
    type.Field("m_PulseHint", &ToyString::m_PulseHint);
}

ToyString::ToyString() { m_Delay.m_OnDone.Add(this, &ToyString::DelayedHint); }

void ToyString::OnStart() {
    DraggableItem::OnStart();
    // Both positions start equal to the real one, so the string makes no sound until it moves.
    m_InitalPosition = m_MovingPositon = Owner().Position();
    m_Delay.Start();
}

void ToyString::OnFrame() {
    DraggableItem::OnFrame();
    m_Delay.Update();
    PlayPullSound();
}

void ToyString::PullToy() {
    if (m_ToyAnimation) m_ToyAnimation->Play(STRING_PULL_ANIMATION_NAME);
}

void ToyString::DelayedHint() {
    if (!m_PulseHint || m_IsLocked) return;
    PullToy();
    // No further wait is needed, since m_Delay has already run out.
    m_PulseHint->StartHint(0);
}

bool ToyString::OnTouchBegan(const TouchEvent& evt) {
    if (m_IsLocked) return false;
    m_Delay.Stop();
    if (m_PulseHint) m_PulseHint->StopHint();
    return DraggableItem::OnTouchBegan(evt);
}

void ToyString::OnTouchMoved(const TouchEvent& evt) {
    // The finger moves the string vertically while x stays: with limits of 100 and 300, a finger
    // at 350 holds it at 300. The lowest value must not exceed the highest, as std::clamp
    // requires.
    const float height = std::clamp(evt.WorldPoint().y, m_LowestPossibleY, m_HighestPossibleY);
    Owner().SetPosition({Owner().Position().x, height, DragZDepth()});
    CheckIfInsideZone();
}

// The ring was only tapped, or not pulled far enough: shows the hint again.
void ToyString::OnItemDropOutsideZone() {
    DraggableItem::OnItemDropOutsideZone();
    m_Delay.Start();
}

void ToyString::OnItemDropInsideZone() {
    // Locked before the base call, so that code run by it already sees the final state, and
    // neither a touch nor the delayed hint can start anew.
    m_IsLocked = true;
    DraggableItem::OnItemDropInsideZone();
    if (m_ToyAnimation) m_ToyAnimation->Owner().SetActive(true);
    PullToy();
    if (m_PulseHint) m_PulseHint->StopHint();
    // Replaces a queued line that would still explain how to pull
    VOController::Instance().PlayNextVO(VOController::PickLine(VOConstants::CORRECT_ACTIONS));
    // Read last: if the string was moved during the base call, its new place counts as the resting
    // place and doesn't creak.
    m_InitalPosition = Owner().Position();
}

// It creaks while it moves, one sound after the other.
void ToyString::PlayPullSound() {
    constexpr const char* STRING_PULL = "Tobik_KT_SFX_Activity_Lullaby_ToyStringPulled_";
    constexpr int SOUNDS = 5;
    const engine::Vector3 position = Owner().Position();
    if (position == m_InitalPosition || position == m_MovingPositon) return;
    if (!m_PullSound.empty() && AudioManager::Instance().IsSFXPlaying(m_PullSound)) return;
    // Stored only when a sound starts, so movement during a sound is still noticed once that sound
    // is over. The index starts at 0, hence the 1 added for names ending in 1 to 5.
    m_MovingPositon = position;
    m_PullSound = STRING_PULL + std::to_string(GenericFunctions::GetShuffledIndex(STRING_PULL, SOUNDS) + 1);
    AudioManager::Instance().PlaySFX(m_PullSound);
}

void AimlessStaveWaver::Describe(engine::Type<AimlessStaveWaver>& type) {
    type.Inherits<DraggableItem>();
    type.Field("m_StaveAnimation", &AimlessStaveWaver::m_StaveAnimation);
}

// Nothing is locked here, unlike with the toy's string: the item just goes back to its start.
void AimlessStaveWaver::OnItemDropInsideZone() {
    DraggableItem::OnItemDropInsideZone();
    if (m_StaveAnimation) m_StaveAnimation->Play(STAVE_WAVING_ANIMATION_NAME);
    MoveBackToStartPosition();
}

} // namespace Plumo
