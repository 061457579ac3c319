#pragma once
// A door or drawer, and the toy that hides behind it. A door only reports taps; the activity opens it. Its clip opens it and,
// played backwards, closes it. Events in the clips report when a door is open or shut and when a toy is out or back.
#include "activities/shared/shared_sounds.h"
#include "core/patterns/observer.h"
#include "core/time/timer.h"
#include "presentation/touch/touch_components.h"

#include <memory>
#include <string>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class SingleAnimationWrapper;

// The names of the sounds of doors and toys.
class TeddySFXConstants final : public engine::Component {
public:
    static constexpr const char* ACCORDIAN_OPENING = "Tobik_KT_SFX_Activity_Teddy_AccordionOpening";
    static constexpr const char* ACCORDIAN_CLOSING = "Tobik_KT_SFX_Activity_Teddy_AccordionSimpleDoorClosing";
    static constexpr const char* SIMPLE_DOOR_OPENING =
        "Tobik_KT_SFX_Activity_Teddy_AccordionSimpleDoorOpening";
    static constexpr const char* DOOR_CLOSING = "Tobik_KT_SFX_Activity_Teddy_DoorClosing";
    static constexpr const char* DOUBLE_DOOR_OPENING = "Tobik_KT_SFX_Activity_Teddy_DoubleDoorOpening";
    static constexpr const char* DOUBLE_DOOR_CLOSING = "Tobik_KT_SFX_Activity_Teddy_DoubleDoorClosing";
    static constexpr const char* TOY_OUT = "Tobik_KT_SFX_Activity_Teddy_ToyOut";
    static constexpr const char* TOY_IN = "Tobik_KT_SFX_Activity_Teddy_ToyIn";
    static constexpr const char* SHIVERING = SharedSounds::DRAWER_SHAKING;
};

// Its observers are notified of DOOR_TAPPED and OPENED.
class TappableDoor final : public Subject, public ITouchable {
public:
    enum class eDoorState { OPENED, OPENNING, CLOSING, CLOSED };
    enum class eDoorType { SINGLE, DOUBLE, ACCORDIAN };
    static constexpr const char* DOOR_TAPPED = "DoorTapped";

    static void Describe(engine::Type<TappableDoor>& type);

    int DoorId() const { return m_DoorId; }
    eDoorState State() const { return m_State; }
    void OpenDoor();
    void CloseDoor();
    void DoorOpened(); // events of its clip
    void DoorClosed() { m_State = eDoorState::CLOSED; }

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnCreate() override;

private:
    void Play(float speed);

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Interface6;
    eDoorState m_State = eDoorState::CLOSED;
    eDoorType m_Type = eDoorType::ACCORDIAN;
    std::string m_AnimationName = "DoorOpening";
    int m_DoorId = 0; // index of its system in the activity
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
};
ENUM_NAMES(TappableDoor::eDoorState, OPENED, OPENNING, CLOSING, CLOSED)
ENUM_NAMES(TappableDoor::eDoorType, SINGLE, DOUBLE, ACCORDIAN)

// A toy that appears for a moment and disappears again. The teddy stays; its observers are notified of TEDDY_FOUND and, after
// m_ShowTime, of MINI_GAME_OVER.
class AppearAnimation final : public SubjectObserver {
public:
    static constexpr const char *CLOSE_DOOR_NOW = "CloseDoor", *TEDDY_FOUND = "TeddyFound";

    static void Describe(engine::Type<AppearAnimation>& type);

    bool IsTeddy() const { return m_IsTeddy; }
    void ToysOut();
    void ToysDisappear(); // plays m_ToyDisappearNow
    void ToyAppearNow();  // events of its clips
    void CloseDoor();
    void Stop();

    void OnCreate() override;
    void OnFrame() override { m_ShowTimer.Update(); }

private:
    void ToysIn();

    float m_ShowTime = 1.5f;
    engine::Ref<engine::ClipPlayer> m_Animation;
    std::string m_ToyOut, m_ToyIn, m_ToyDisappearNow;
    engine::Ref<engine::SceneObject> m_Toy; // seen only while the toy is out
    bool m_IsTeddy = false;
    engine::Ref<SingleAnimationWrapper> m_StarAnimation;
    Timer m_ShowTimer;
};

class MechanicalSystem final : public engine::Component {
public:
    static void Describe(engine::Type<MechanicalSystem>& type);

    TappableDoor* Door() const { return m_TappableDoor.Get(); }
    AppearAnimation* Toy() const { return m_ApperAnimation.Get(); }
    void SetToy(AppearAnimation* toy); // puts it behind the door
    bool ContainsTeddy() const { return m_ApperAnimation && m_ApperAnimation->IsTeddy(); }
    bool IsVisited() const { return m_IsVisited; } // its toy has been out
    bool IsRunning() const { return m_IsRunning; } // opened, and not closing yet

    void OpenDoor();
    void CloseDoor();
    void ToyOutAnimation();
    void StopSystem();

private:
    engine::Ref<TappableDoor> m_TappableDoor;
    engine::Ref<AppearAnimation> m_ApperAnimation;
    bool m_IsVisited = false, m_IsRunning = false;
};

} // namespace Plumo
