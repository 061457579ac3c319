#pragma once
// The animals that cross a child's dream. Each enters at the start of its track, rests for a moment in the middle and leaves
// at the end; observers are notified of each eState. A tap counts only inside the dream.
//
//     animal.Initialize(dream, track);
//     animal.Begin();
//
// Invariant: whatever a finger does, an animal that isn't counted reaches the end of its track, where observers are notified
// of LEAVING. After StopMoving only GoToEnd moves it again.
#include "core/patterns/observer.h"
#include "core/time/timer.h"
#include "engine/objects/names.h"
#include "engine/objects/vectors.h"
#include "presentation/touch/touch_components.h"

#include <array>
#include <memory>
#include <string>

namespace engine {
class ClipPlayer;
class Collider2D;
} // namespace engine

namespace Plumo {

class StoppableCoroutine;

class AnimalTrack : public engine::Component {
public:
    static void Describe(engine::Type<AnimalTrack>& type);

    engine::Vector3 Start() const { return m_Start->Position(); }
    engine::Vector3 Middle() const { return m_Middle->Position(); }
    engine::Vector3 End() const { return m_End->Position(); }
    bool IsOnlyForBirds() const { return m_OnlyForBirds; }
    bool Busy() const { return m_Busy; } // an animal is on it
    void SetBusy(bool busy) { m_Busy = busy; }

private:
    engine::Ref<engine::SceneObject> m_Start, m_Middle, m_End;
    bool m_OnlyForBirds = false;
    bool m_Busy = false;
};

class TappableAnimal : public Subject, public ITouchable {
public:
    enum class eState { ENTERING, IDLE, LEAVING, TAPPED };
    static constexpr float ANIMAL_SPEED = 200; // units a second
    static constexpr float ANIMAL_IDLE_MIN_TIME = 2, ANIMAL_IDLE_MAX_TIME = 4;

    static void Describe(engine::Type<TappableAnimal>& type);

    virtual void Initialize(engine::Collider2D* dreamCollider, AnimalTrack* track);
    void Begin();
    eState State() const { return m_CurrentState; }
    AnimalTrack* Track() const { return m_Track.Get(); }

    bool OnTouchBegan(const TouchEvent& evt) override;

    void OnCreate() override;
    void OnFrame() override;

protected:
    // --- Movement
    virtual void OnBegin();
    virtual void OnIdle();
    void GoToEnd();
    virtual void OnEnd();
    virtual void StopMoving();
    virtual void MoveToMiddle();
    virtual void MoveToEnd();

    virtual bool OnTapped(engine::Vector2 touchPosition); // in the world; true when it counts
    void StopIdling();
    void PlayMovingAnimation();

private:
    bool PlayStartClip();
    void Move(engine::Vector3 destination, void (TappableAnimal::*onComplete)());
    engine::Routine IdleCoroutine();
    bool IsPlaying(const std::string& clip) const;

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Medium;
    // Clips; empty: none.
    std::string m_StartMovingAnimationName, m_MovingAnimationName, m_StartIdleAnimationName,
        m_IdleAnimationName;
    engine::Ref<engine::ClipPlayer> m_Animation;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    engine::Ref<AnimalTrack> m_Track;
    engine::Ref<engine::Collider2D> m_DreamCollider;
    std::shared_ptr<StoppableCoroutine> m_IdleCoroutine;
    eState m_CurrentState = eState::ENTERING;
    bool m_PlayMovingCycle = false; // the start clip is playing; the animal moves when it has ended
};
ENUM_NAMES(TappableAnimal::eState, ENTERING, IDLE, LEAVING, TAPPED)

// Bleats every few seconds. A counted sheep stands still.
class SheepTappableAnimal : public TappableAnimal {
public:
    static constexpr float SHEEP_VOICES_INTERVAL = 3;

    void Initialize(engine::Collider2D* dreamCollider, AnimalTrack* track) override;
    void OnFrame() override;

protected:
    void OnBegin() override;
    bool OnTapped(engine::Vector2 touchPosition) override;

private:
    void PlayRandomSheepVoice();

    static constexpr std::array m_SheepVoices = {"Tobik_KT_SFX_Activity_Sheep_SheepVoice_1",
                                                 "Tobik_KT_SFX_Activity_Sheep_SheepVoice_2",
                                                 "Tobik_KT_SFX_Activity_Sheep_SheepVoice_3"};
    Timer m_VoiceTimer{SHEEP_VOICES_INTERVAL};
};

// Can be dragged while it flies; a resting bird flies off when it is touched.
class BirdTappableAnimal : public TappableAnimal {
public:
    static constexpr const char* BIRD_SFX = "Tobik_KT_SFX_Activity_Sheep_BirdIdle";
    static constexpr float DRAG_DEPTH = -18;

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

protected:
    void OnBegin() override;

private:
    bool m_CanMoveUnderYourFinger = true;
};

// Runs through without a rest, and stops to look when it is tapped.
class RabbitTappableAnimal : public TappableAnimal {
protected:
    void MoveToMiddle() override;
    bool OnTapped(engine::Vector2 touchPosition) override;
};

} // namespace Plumo
