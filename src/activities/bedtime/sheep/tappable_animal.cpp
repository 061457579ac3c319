/*
 * Takes an animal along its track with tweens and tells its observers how far it has got. Begin
 * puts it at the start, and OnBegin either moves it or plays a start clip, in which case OnFrame
 * moves it when the clip has ended. Arriving in the middle calls OnIdle, whose coroutine waits and
 * calls GoToEnd; arriving at the end calls OnEnd. Sheep, bird and rabbit override the touch and
 * movement steps to stop, be dragged or pause. Initialize has to come before Begin, since the
 * track is read from then on.
 */
#include "activities/bedtime/sheep/tappable_animal.h"

#include "core/time/pause_manager.h"
#include "core/time/stoppable_coroutine.h"
#include "engine/animation/clip_player.h"
#include "engine/animation/tween.h"
#include "engine/graphics/collider.h"
#include "engine/objects/random.h"
#include "media/audio_manager.h"

namespace Plumo {

REGISTER_TYPE(AnimalTrack)
REGISTER_TYPE(SheepTappableAnimal)
REGISTER_TYPE(BirdTappableAnimal)
REGISTER_TYPE(RabbitTappableAnimal)

void AnimalTrack::Describe(engine::Type<AnimalTrack>& type) {
    type.Inherits<Component>();
    type.Field("m_Start", &AnimalTrack::m_Start);
    type.Field("m_Middle", &AnimalTrack::m_Middle);
    type.Field("m_End", &AnimalTrack::m_End);
    type.Field("m_OnlyForBirds", &AnimalTrack::m_OnlyForBirds);
}

void TappableAnimal::Describe(engine::Type<TappableAnimal>& type) {
    type.Inherits<Subject>();
    type.Field("m_TouchPriority", &TappableAnimal::m_TouchPriority);
    type.Field("m_StartMovingAnimationName", &TappableAnimal::m_StartMovingAnimationName);
    type.Field("m_MovingAnimationName", &TappableAnimal::m_MovingAnimationName);
    type.Field("m_StartIdleAnimationName", &TappableAnimal::m_StartIdleAnimationName);
    type.Field("m_IdleAnimationName", &TappableAnimal::m_IdleAnimationName);
    type.Field("m_Animation", &TappableAnimal::m_Animation);
}

void TappableAnimal::OnCreate() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = true});
}

void TappableAnimal::Initialize(engine::Collider2D* dreamCollider, AnimalTrack* track) {
    m_DreamCollider = dreamCollider;
    m_Track = track;
}

void TappableAnimal::Begin() {
    if (m_Track) {
        Owner().SetParent(&m_Track->Owner());
        Owner().SetLocalScale(engine::Vector3(1));
        Owner().SetLocalAngles(engine::Vector3(0));
        Owner().SetPosition(m_Track->Start());
    }
    OnBegin();
}

// --- Movement

void TappableAnimal::OnBegin() {
    m_CurrentState = eState::ENTERING;
    if (m_Animation && !PlayStartClip()) MoveToMiddle();
    NotifyObservers(eState::ENTERING);
}

// Plays the clip that comes before a movement; OnFrame starts the movement at its end. False if there is none.
bool TappableAnimal::PlayStartClip() {
    if (m_StartMovingAnimationName.empty() || IsPlaying(m_StartMovingAnimationName)) return false;
    m_Animation->CrossFade(m_StartMovingAnimationName);
    return m_PlayMovingCycle = true;
}

void TappableAnimal::OnFrame() {
    if (!m_PlayMovingCycle || !m_Animation || PauseManager::Instance().IsPaused()) return;
    if (IsPlaying(m_StartMovingAnimationName)) return;
    m_PlayMovingCycle = false;
    // The state tells which leg the start clip belonged to: ENTERING goes on to the middle,
    // LEAVING to the end.
    if (m_CurrentState == eState::ENTERING)
        MoveToMiddle();
    else if (m_CurrentState != eState::IDLE)
        MoveToEnd();
}

void TappableAnimal::OnIdle() {
    m_CurrentState = eState::IDLE;
    NotifyObservers(eState::IDLE);
    m_IdleCoroutine = StartStoppableCoroutine(this, IdleCoroutine());
}

engine::Routine TappableAnimal::IdleCoroutine() {
    if (m_Animation) {
        if (!m_StartIdleAnimationName.empty() && !IsPlaying(m_StartIdleAnimationName)) {
            m_Animation->CrossFade(m_StartIdleAnimationName);
            if (!m_IdleAnimationName.empty()) m_Animation->Queue(m_IdleAnimationName);
        } else if (!m_IdleAnimationName.empty() && !IsPlaying(m_IdleAnimationName)) {
            m_Animation->CrossFade(m_IdleAnimationName);
        }
    }
    const float pause = engine::Random::Float(ANIMAL_IDLE_MIN_TIME, ANIMAL_IDLE_MAX_TIME);
    co_await engine::Seconds(pause);
    GoToEnd();
}

void TappableAnimal::StopIdling() {
    // Without this the waiting coroutine would still call GoToEnd when its 2 to 4 s are over, and
    // a sheep counted during its rest would walk off.
    if (m_IdleCoroutine) m_IdleCoroutine->Stop();
    m_IdleCoroutine = nullptr;
}

void TappableAnimal::GoToEnd() {
    m_CurrentState = eState::LEAVING;
    // An animal already in its moving clip, such as a bird let go after a drag, skips the start
    // clip and moves at once. If a start clip begins instead, OnFrame calls MoveToEnd once it has
    // ended.
    if (m_Animation && (IsPlaying(m_MovingAnimationName) || !PlayStartClip())) MoveToEnd();
}

// LEAVING is reported on arrival at the end, not when GoToEnd sets the state. A rabbit that ran
// through untouched arrives with its state still ENTERING, so observers should go by the notified
// value.
void TappableAnimal::OnEnd() { NotifyObservers(eState::LEAVING); }

void TappableAnimal::StopMoving() {
    engine::Tweens::Kill(&Owner());
    StopIdling();
    m_PlayMovingCycle = false; // or OnFrame would take the stopped clip for an ended one and walk on
    if (m_Animation) m_Animation->Stop();
}

void TappableAnimal::MoveToMiddle() {
    if (m_Track) Move(m_Track->Middle(), &TappableAnimal::OnIdle);
}

void TappableAnimal::MoveToEnd() {
    if (m_Track) Move(m_Track->End(), &TappableAnimal::OnEnd);
}

void TappableAnimal::Move(engine::Vector3 destination, void (TappableAnimal::*onComplete)()) {
    // Only one tween may steer the animal, so the old one goes first. The speed is fixed, not the
    // time: a leg of 600 units at 200 a second takes 3 s.
    engine::Tweens::Kill(&Owner());
    engine::Tweens::Move(Owner(), destination, engine::PerSecond(ANIMAL_SPEED))
        .Ease(engine::eEase::LINEAR)
        .OnComplete({this, onComplete});
    PlayMovingAnimation();
}

bool TappableAnimal::IsPlaying(const std::string& clip) const {
    return !clip.empty() && m_Animation->IsPlaying(clip);
}

void TappableAnimal::PlayMovingAnimation() {
    if (m_Animation && !m_MovingAnimationName.empty() && !IsPlaying(m_MovingAnimationName))
        m_Animation->CrossFade(m_MovingAnimationName);
}

// --- Touches

// Inside the dream it claims the touch, so that nothing behind the animal gets it.
bool TappableAnimal::OnTouchBegan(const TouchEvent& evt) {
    const engine::Vector2 position(evt.WorldPoint());
    OnTapped(position);
    // The claim depends on the place alone, so an animal that is already TAPPED still claims a
    // touch in the dream. Without a dream collider it claims each touch, though OnTapped counts
    // none.
    return !m_DreamCollider || m_DreamCollider->Contains(position);
}

bool TappableAnimal::OnTapped(engine::Vector2 touchPosition) {
    if (m_CurrentState == eState::TAPPED || !m_DreamCollider || !m_DreamCollider->Contains(touchPosition))
        return false;
    // Set before the observers are told, so that State() already gives TAPPED in their handlers
    // and a second tap doesn't count.
    m_CurrentState = eState::TAPPED;
    NotifyObservers(eState::TAPPED);
    return true;
}

// --- Sheep

void SheepTappableAnimal::Initialize(engine::Collider2D* dreamCollider, AnimalTrack* track) {
    TappableAnimal::Initialize(dreamCollider, track);
    m_VoiceTimer.SetHandlingPauseManager(true);
    m_VoiceTimer.m_OnDone.Replace(this, &SheepTappableAnimal::PlayRandomSheepVoice);
}

void SheepTappableAnimal::OnBegin() {
    TappableAnimal::OnBegin();
    m_VoiceTimer.Start();
}

void SheepTappableAnimal::OnFrame() {
    TappableAnimal::OnFrame();
    m_VoiceTimer.Update();
}

void SheepTappableAnimal::PlayRandomSheepVoice() {
    AudioManager::Instance().PlaySFX(engine::Random::Pick(m_SheepVoices));
    m_VoiceTimer.Restart();
}

bool SheepTappableAnimal::OnTapped(engine::Vector2 touchPosition) {
    const bool counts = TappableAnimal::OnTapped(touchPosition);
    // Observers have already been told of TAPPED here, so a clip they start on this animal's
    // player would be stopped again.
    if (counts) StopMoving();
    return counts;
}

// --- Bird

void BirdTappableAnimal::OnBegin() {
    TappableAnimal::OnBegin();
    AudioManager::Instance().PlaySFX(BIRD_SFX);
}

bool BirdTappableAnimal::OnTouchBegan(const TouchEvent& evt) {
    const bool wasResting = State() == eState::IDLE;
    m_CanMoveUnderYourFinger = !wasResting;
    TappableAnimal::OnTouchBegan(evt);
    if (wasResting) {
        // The rest's coroutine would otherwise call GoToEnd a second time while the bird is flying
        // off.
        StopIdling();
        GoToEnd();
    } else {
        // StopMoving ends the tween, which would pull against the finger, but also the clip, so
        // the moving clip is started again.
        StopMoving();
        PlayMovingAnimation();
    }
    return true;
}

void BirdTappableAnimal::OnTouchMoved(const TouchEvent& evt) {
    if (!m_CanMoveUnderYourFinger) return;
    const engine::Vector3 point = evt.WorldPoint();
    Owner().SetPosition({point.x, point.y, DRAG_DEPTH});
}

void BirdTappableAnimal::OnTouchEnded(const TouchEvent&) {
    if (m_CanMoveUnderYourFinger) GoToEnd();
}

// --- Rabbit

void RabbitTappableAnimal::MoveToMiddle() {
    MoveToEnd(); // without a rest
}

bool RabbitTappableAnimal::OnTapped(engine::Vector2 touchPosition) {
    const bool wasResting = State() == eState::IDLE;
    const bool counts = TappableAnimal::OnTapped(touchPosition);
    // Only a running rabbit begins a new rest. One that is tapped while resting keeps its
    // coroutine, which still sends it to the end; starting over would let repeated taps hold it
    // there.
    if (counts && !wasResting) {
        StopMoving();
        OnIdle();
    }
    return counts;
}

} // namespace Plumo
