#pragma once
// A course of the dinner. The view enables it once it stands on the table, and is notified once, when it is eaten.
//
// Two kinds: a TappableMeal is eaten bite by bite, an AnimationMeal with a spoon while a finger rests on it. Both have hints: a
// pointing hand appears at once and again after a while without a bite, and the dish wobbles in between.
#include "core/patterns/observer.h"
#include "flow/reminder.h"

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class EatingCanvas;
class FingerDownAnimation;

class Meal : public SubjectObserver {
public:
    enum class eType { STARTER, MAIN_DISH, DESERT };
    static constexpr float FIRST_HINT_DELAY = 0.25f;

    static void Describe(engine::Type<Meal>& type);

    engine::Event<engine::Vector3> m_OnBite; // a bite or a sip, at that world position

    eType Type() const { return m_Type; }
    virtual void Enable();
    virtual void Disable();
    virtual void SetPlate(engine::SceneObject& plate);

    void OnCreate() override { HideHint(); }
    void OnFrame() override { m_Reminder.Update(); }

protected:
    Meal(const Reminder::sRule& hint, const char* hintAnimationName);
    virtual void OnEatingDone();
    void OnTouched(bool isHeld);
    void Wobble();
    void StopWobble();

private:
    void ShowHint();
    void HideHint();

    eType m_Type = eType::STARTER;
    engine::Ref<engine::SceneObject> m_PlateAnchor;  // may be missing
    engine::Ref<engine::ClipPlayer> m_HintAnimation; // the same
    engine::Ref<PulseHint> m_Wobble;                 // the same
    const char* m_HintAnimationName;
    Reminder m_Reminder;
};
ENUM_NAMES(Meal::eType, STARTER, MAIN_DISH, DESERT)

class TappableMeal final : public Meal {
public:
    static constexpr const char* HINT_ANIMATION_NAME = "DinnerHint";
    static constexpr float HINT_INTERVAL = 15;
    static constexpr int HINT_COUNT_MAX = 2; // hints, of which the first is spoken
    enum class eFoodType { SEMI_SOLID, SOLID };

    static void Describe(engine::Type<TappableMeal>& type);
    TappableMeal();

    void Enable() override;
    void Disable() override;
    void OnStart() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    void OnMissed();

    engine::Ref<EatingCanvas> m_Canvas;
    eFoodType m_FoodType = eFoodType::SEMI_SOLID;
};
ENUM_NAMES(TappableMeal::eFoodType, SEMI_SOLID, SOLID)

// Has its own tableware. Its clip calls Sip whenever the spoon reaches a mouth.
class AnimationMeal final : public Meal {
public:
    static constexpr const char* HINT_ANIMATION_NAME = "Press";
    static constexpr float HINT_INTERVAL = 2;

    static void Describe(engine::Type<AnimationMeal>& type);
    AnimationMeal();

    void Enable() override;
    void Disable() override;
    void SetPlate(engine::SceneObject& plate) override { engine::Destroy(&plate); }
    void OnStart() override;
    void OnFrame() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void Sip();

private:
    engine::Ref<FingerDownAnimation> m_Animation;
    engine::Ref<engine::SceneObject> m_Spoon;
    float m_SecondsHeld = 0; // by the current touch
};

} // namespace Plumo
