/*
 * Runs one door and its toy as a chain of callbacks. A tap is only passed on to observers; the
 * system's OpenDoor starts the door's clip, an event in it reports OPENED, and ToyOutAnimation
 * then brings the toy out. A timer sends any toy but teddy back in, and the toy's closing
 * notification asks for the door to be shut. Where a clip is absent, the code takes the next step
 * itself, so the chain doesn't stall.
 */
#include "activities/bedtime/teddy/mechanical_system.h"

#include "engine/animation/clip.h"
#include "engine/animation/clip_player.h"
#include "engine/objects/random.h"
#include "flow/game_definitions.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(TappableDoor)
REGISTER_TYPE(TeddySFXConstants)
REGISTER_TYPE(AppearAnimation)
REGISTER_TYPE(MechanicalSystem)

static void PlaySound(const char* name) { AudioManager::Instance().PlaySFX(name); }

// --- Doors

void TappableDoor::Describe(engine::Type<TappableDoor>& type) {
    type.Requires<engine::ClipPlayer>();
    type.Field("m_TouchPriority", &TappableDoor::m_TouchPriority);
    type.Field("m_Type", &TappableDoor::m_Type);
    type.Field("m_AnimationName", &TappableDoor::m_AnimationName);
    type.Field("m_DoorId", &TappableDoor::m_DoorId);
    type.Method("DoorOpened", &TappableDoor::DoorOpened);
    type.Method("DoorClosed", &TappableDoor::DoorClosed);
}

void TappableDoor::OnCreate() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = true});
}

bool TappableDoor::OnTouchBegan(const TouchEvent&) {
    NotifyObservers(DOOR_TAPPED);
    return true;
}

// A door that is still moving turns round where it is.
void TappableDoor::Play(float speed) {
    constexpr float SHUT = 0.02f, OPEN = 0.1f; // from the clip's ends, where it says so
    auto& player = *FindComponent<engine::ClipPlayer>();
    auto* clip = player.Find(m_AnimationName);
    // Without the clip no event would come, so the door goes straight to its final state.
    if (!clip) return speed > 0 ? DoorOpened() : DoorClosed();
    const float open = clip->Length() - OPEN;
    // With a clip of 1 s, open is 0.9: a door turned round at 0.95 goes on from 0.9, one at 0.01
    // from 0.02. A door at rest opens from 0 and closes from 0.9. The clip must last at least 0.12
    // s, because std::clamp needs a lower bound that doesn't exceed the upper one.
    if (player.IsPlaying(m_AnimationName))
        clip->Time = std::clamp(clip->Time, SHUT, open);
    else
        clip->Time = speed > 0 ? 0 : open;
    clip->Speed = speed;
    player.Play(m_AnimationName);
}

void TappableDoor::OpenDoor() {
    using Sounds = TeddySFXConstants;
    // Indexed by eDoorType, so the order must match the enum: DOUBLE is 1 and picks the second
    // sound.
    constexpr const char* SOUNDS[] = {Sounds::SIMPLE_DOOR_OPENING, Sounds::DOUBLE_DOOR_OPENING,
                                      Sounds::ACCORDIAN_OPENING};
    // Set before Play, which calls DoorOpened at once when the clip is missing; set later, it
    // would overwrite OPENED.
    m_State = eDoorState::OPENNING;
    PlaySound(SOUNDS[size_t(m_Type)]);
    Play(1);
}

void TappableDoor::CloseDoor() {
    using Sounds = TeddySFXConstants;
    constexpr const char* SOUNDS[] = {Sounds::DOOR_CLOSING, Sounds::DOUBLE_DOOR_CLOSING,
                                      Sounds::ACCORDIAN_OPENING};
    m_State = eDoorState::CLOSING;
    AudioManager::Instance().StopSFX();
    PlaySound(SOUNDS[size_t(m_Type)]);
    Play(-1);
}

void TappableDoor::DoorOpened() {
    m_State = eDoorState::OPENED;
    NotifyObservers(m_State);
}

// --- Toys

void AppearAnimation::Describe(engine::Type<AppearAnimation>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_ShowTime", &AppearAnimation::m_ShowTime);
    type.Field("m_Animation", &AppearAnimation::m_Animation);
    type.Field("m_ToyOut", &AppearAnimation::m_ToyOut);
    type.Field("m_ToyIn", &AppearAnimation::m_ToyIn);
    type.Field("m_ToyDisappearNow", &AppearAnimation::m_ToyDisappearNow);
    type.Field("m_Toy", &AppearAnimation::m_Toy);
    type.Field("m_IsTeddy", &AppearAnimation::m_IsTeddy);
    type.Field("m_StarAnimation", &AppearAnimation::m_StarAnimation);
    type.Method("ToyAppearNow", &AppearAnimation::ToyAppearNow);
    type.Method("CloseDoor", &AppearAnimation::CloseDoor);
}

void AppearAnimation::OnCreate() { m_ShowTimer.m_OnDone.Add(this, &AppearAnimation::ToysIn); }

// Teddy's m_Toy stays hidden until ToyAppearNow, while other toys show from the start.
// ToyAppearNow is called by the clip's event, or directly if nothing can be played.
void AppearAnimation::ToysOut() {
    Owner().SetActive(true);
    if (m_Toy) m_Toy->SetActive(!m_IsTeddy);
    PlaySound(TeddySFXConstants::TOY_OUT);
    if (!m_Animation || !m_Animation->Play(m_ToyOut)) ToyAppearNow();
}

void AppearAnimation::ToysDisappear() {
    if (m_Animation) m_Animation->Play(m_ToyDisappearNow);
}

void AppearAnimation::ToyAppearNow() {
    constexpr float FEEDBACK_PROBABILITY = 0.5f;
    // Started for teddy too: its end leads to ToysIn, which for teddy ends the game instead of
    // hiding it.
    m_ShowTimer.Start(m_ShowTime);
    if (!m_IsTeddy) {
        if (engine::Random::Float(0, 1) < FEEDBACK_PROBABILITY)
            VOController::Instance().PlayShuffledVO(VOConstants::TEDDY_WRONG_FEEDBACK);
        return;
    }
    VOController::Instance().PlayVO(VOConstants::TEDDY_END1);
    if (m_Toy) m_Toy->SetActive(true);
    if (m_StarAnimation) m_StarAnimation->Play();
    NotifyObservers(TEDDY_FOUND);
}

void AppearAnimation::ToysIn() {
    PlaySound(TeddySFXConstants::TOY_IN);
    if (m_IsTeddy) return NotifyObservers(GameConstants::MINI_GAME_OVER);
    if (m_Toy) m_Toy->SetActive(false);
    if (!m_Animation || !m_Animation->Play(m_ToyIn)) CloseDoor();
}

void AppearAnimation::CloseDoor() {
    Stop();
    NotifyObservers(CLOSE_DOOR_NOW);
}

// Can cut a toy short at any point, so it also resets the scale a clip may have changed. It
// notifies nobody; whoever calls it must see to the door.
void AppearAnimation::Stop() {
    m_ShowTimer.Stop();
    if (m_Toy) {
        m_Toy->SetActive(false);
        m_Toy->SetLocalScale(engine::Vector3(1));
    }
    if (m_Animation) m_Animation->Stop();
    Owner().SetActive(false);
}

// --- A door with its toy

void MechanicalSystem::Describe(engine::Type<MechanicalSystem>& type) {
    type.Field("m_TappableDoor", &MechanicalSystem::m_TappableDoor);
    type.Field("m_ApperAnimation", &MechanicalSystem::m_ApperAnimation);
}

void MechanicalSystem::SetToy(AppearAnimation* toy) {
    m_ApperAnimation = toy;
    if (!toy) return;
    toy->Owner().SetParent(&Owner(), false);
    toy->Owner().SetLocalPosition(engine::Vector3(0));
}

void MechanicalSystem::OpenDoor() {
    if (m_ApperAnimation) m_ApperAnimation->Stop();
    m_IsRunning = true;
    if (m_TappableDoor) m_TappableDoor->OpenDoor();
}

void MechanicalSystem::CloseDoor() {
    // Cleared as closing starts, not when the door is shut, so a tap on a closing door counts as a
    // new opening.
    m_IsRunning = false;
    if (m_TappableDoor) m_TappableDoor->CloseDoor();
}

void MechanicalSystem::ToyOutAnimation() {
    // Set only when the toy comes out: a door shut again before it was fully open stays unvisited.
    m_IsVisited = true;
    if (m_ApperAnimation) m_ApperAnimation->ToysOut();
}

void MechanicalSystem::StopSystem() {
    if (m_ApperAnimation) m_ApperAnimation->Stop();
    CloseDoor();
}

} // namespace Plumo
