/*
 * Connects the food on a plate with the dinner around it: hints while nobody eats, reactions to
 * bites, and a notification when the meal is finished. Meal holds the reminder, the hint animation
 * and the wobble. Its two subclasses observe an EatingCanvas or a FingerDownAnimation and turn
 * what happens there into OnTouched and OnEatingDone. Enable starts both the hints and the food,
 * and Disable ends both.
 */
#include "activities/care/dinner/meal.h"

#include "activities/care/dinner/eating_canvas.h"
#include "activities/care/dinner/finger_down_animation.h"
#include "engine/animation/clip_player.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"
#include "media/audio_manager.h"
#include "media/vo_constants.h"
#include "presentation/animation/pulse_hint.h"

#include <utility>

namespace Plumo {

using engine::Value;
using enum EatingCanvas::eEatingStates;

REGISTER_TYPE(TappableMeal)
REGISTER_TYPE(AnimationMeal)

void Meal::Describe(engine::Type<Meal>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Type", &Meal::m_Type);
    type.Field("m_PlateAnchor", &Meal::m_PlateAnchor);
    type.Field("m_HintAnimation", &Meal::m_HintAnimation);
    type.Field("m_Wobble", &Meal::m_Wobble);
}

Meal::Meal(const Reminder::sRule& hint, const char* hintAnimationName)
    : m_HintAnimationName(hintAnimationName)
    , m_Reminder(hint) {
    m_Reminder.m_OnRemind.Add(this, &Meal::ShowHint);
}

void Meal::Enable() {
    m_Reminder.Start(FIRST_HINT_DELAY);
    Wobble();
}

void Meal::Disable() {
    // Stopping the reminder keeps new hints away; HideHint is still needed for one that is already
    // visible.
    m_Reminder.Stop();
    HideHint();
    StopWobble();
}

void Meal::OnEatingDone() {
    // The hints end before the observers are told, so nothing points at an empty plate while they
    // react.
    m_Reminder.Stop();
    HideHint();
    NotifyObservers();
}

// Tells a finger that stays down from a bite or a release: holding stops the wobble, the others
// start it.
void Meal::OnTouched(bool isHeld) {
    m_Reminder.Touched(isHeld);
    HideHint();
    if (!isHeld)
        Wobble();
    else
        StopWobble();
}

// Wobbles at once, and again when no bite follows.
void Meal::Wobble() {
    if (m_Wobble) m_Wobble->StartHint(0);
}

void Meal::StopWobble() {
    if (m_Wobble) m_Wobble->StopHint();
}

void Meal::ShowHint() {
    if (!m_HintAnimation) return;
    // HideHint switches the whole object off, so it is switched on before its clip plays.
    m_HintAnimation->Owner().SetActive(true);
    m_HintAnimation->Play(m_HintAnimationName);
}

void Meal::HideHint() {
    if (m_HintAnimation) m_HintAnimation->Owner().SetActive(false);
}

void Meal::SetPlate(engine::SceneObject& plate) {
    // Without an anchor the plate hangs on the meal itself. If the anchor has a child, that child
    // serves as the plate and the one passed in is destroyed, so the caller must not use it
    // afterwards.
    engine::SceneObject* anchor = m_PlateAnchor ? m_PlateAnchor.Get() : &Owner();
    if (m_PlateAnchor && !anchor->Children().empty()) {
        engine::Destroy(&plate); // it brings its own
        anchor->Children().front()->SetLocalPosition({0, 0, 0});
        return;
    }
    plate.SetParent(anchor, false);
    plate.SetLocalPosition({0, 0, 0});
}

// --- TappableMeal

void TappableMeal::Describe(engine::Type<TappableMeal>& type) {
    type.Inherits<Meal>();
    type.Field("m_Canvas", &TappableMeal::m_Canvas);
    type.Field("m_FoodType", &TappableMeal::m_FoodType);
}

TappableMeal::TappableMeal()
    : Meal({.Seconds = HINT_INTERVAL, .Lines = VOConstants::DINNER_LAUNCH, .Every = HINT_COUNT_MAX},
           HINT_ANIMATION_NAME) {}

void TappableMeal::OnStart() {
    Meal::OnStart();
    m_Canvas->RegisterObserver(this);
    m_Canvas->m_OnMissed.Add(this, &TappableMeal::OnMissed);
}

void TappableMeal::Enable() {
    Meal::Enable();
    // Food without a picture counts as eaten at once, or the meal would wait for a bite that can't
    // come. Meal::Enable runs first, so that OnEatingDone stops the reminder it has started.
    if (!m_Canvas->Enable()) OnEatingDone();
}

void TappableMeal::Disable() {
    Meal::Disable();
    m_Canvas->Disable();
}

// A tap where nothing is left makes the rest of the dish wobble.
void TappableMeal::OnMissed() {
    Wobble();
    AudioManager::Instance().PlaySFX("Tap");
}

void TappableMeal::OnNotify(ISubject*, const Value& args) {
    static constexpr std::array SEMI_SOLID_TOUCH_SFX{"Tobik_KT_SFX_Activity_Dinner_SemiSolidFood_1",
                                                     "Tobik_KT_SFX_Activity_Dinner_SemiSolidFood_2",
                                                     "Tobik_KT_SFX_Activity_Dinner_SemiSolidFood_3"};
    static constexpr std::array SOLID_TOUCH_SFX{"Tobik_KT_SFX_Activity_Dinner_SolidFood_1",
                                                "Tobik_KT_SFX_Activity_Dinner_SolidFood_2",
                                                "Tobik_KT_SFX_Activity_Dinner_SolidFood_3"};
    // Arrives for each bite, the last one included. Types other than SOLID share the semi-solid
    // sounds.
    if (args.Is(EATING)) {
        AudioManager::Instance().PlaySFX(
            engine::Random::Pick(m_FoodType == eFoodType::SOLID ? SOLID_TOUCH_SFX : SEMI_SOLID_TOUCH_SFX));
        OnTouched(false);
        m_OnBite(m_Canvas->LastBite());
    }
    if (args.Is(EATING_COMPLETE)) OnEatingDone();
}

// --- AnimationMeal

void AnimationMeal::Describe(engine::Type<AnimationMeal>& type) {
    type.Inherits<Meal>();
    type.Field("m_Animation", &AnimationMeal::m_Animation);
    type.Field("m_Spoon", &AnimationMeal::m_Spoon);
    type.Method("Sip", &AnimationMeal::Sip);
}

AnimationMeal::AnimationMeal()
    : Meal({.Seconds = HINT_INTERVAL,
            .Lines = VOConstants::DINNER_LAUNCH,
            .Every = 15}, // each 30 s, as for other food
           HINT_ANIMATION_NAME) {}

void AnimationMeal::OnStart() {
    Meal::OnStart();
    m_Animation->RegisterObserver(this);
}

void AnimationMeal::Enable() {
    Meal::Enable();
    // This only sets the enabled flag: a clip that is already complete refuses touches until it
    // has been rewound.
    m_Animation->Enable();
}

void AnimationMeal::Disable() {
    Meal::Disable();
    m_Animation->Disable();
}

// Short taps don't hide the pointing hand: it goes on showing how to hold.
void AnimationMeal::OnFrame() {
    // In seconds. A touch of 0.2 s only stops the wobble and restarts it on release. One of 1 s
    // hides the hand once 0.4 s have passed, and its release goes to the reminder.
    constexpr float TAP = 0.4f;
    Meal::OnFrame();
    // The time adds up while the clip plays. The first frame without playing takes the sum and
    // clears it, so a release is handled once.
    if (m_Animation->IsPlaying()) {
        m_SecondsHeld += engine::Clock::Delta();
        if (m_SecondsHeld > TAP)
            OnTouched(true);
        else
            StopWobble();
    } else if (const float seconds = std::exchange(m_SecondsHeld, 0); seconds > TAP) {
        OnTouched(false);
    } else if (seconds > 0) {
        Wobble();
    }
}

void AnimationMeal::OnNotify(ISubject*, const Value&) {
    m_SecondsHeld = 0; // so that the release doesn't count as a pause
    OnEatingDone();
}

// Raises the same event as a bite from the canvas, at the spoon or, without one, at the meal
// itself.
void AnimationMeal::Sip() { m_OnBite(m_Spoon ? m_Spoon->Position() : Owner().Position()); }

} // namespace Plumo
