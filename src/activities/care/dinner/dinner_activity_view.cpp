/*
 * Serves a queue of dishes, one at a time. Loading the view fills the queue and places the first
 * dish; the start of the game enables it. When the current dish reports that it is eaten, the
 * stars play, it slides out and is destroyed, and the next one is created and slides in. Dishes
 * are disabled while they slide, and m_CurrentMeal is null once the last one is eaten.
 */
#include "activities/care/dinner/dinner_activity_view.h"

#include "activities/care/dinner/diners.h"
#include "core/texts/names.h"
#include "core/texts/text.h"
#include "engine/animation/tween.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/content.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"

#include <algorithm>

namespace Plumo {

using engine::SceneObject;
using engine::Template;
using engine::Vector3;

REGISTER_TYPE(DinnerActivityView)

void DinnerActivityView::Describe(engine::Type<DinnerActivityView>& type) {
    type.Inherits<ActivityView>();
    type.Field("m_MealPosition", &DinnerActivityView::m_MealPosition);
    type.Field("m_StarsAnimation", &DinnerActivityView::m_StarsAnimation);
    type.Field("m_FinalAnimation", &DinnerActivityView::m_FinalAnimation);
    type.Field("m_StarterPlates", &DinnerActivityView::m_StarterPlates);
    type.Field("m_MainDishPlates", &DinnerActivityView::m_MainDishPlates);
    type.Field("m_DesertPlates", &DinnerActivityView::m_DesertPlates);
    type.Field("m_Diners", &DinnerActivityView::m_Diners);
}

// --- Lifecycle

void DinnerActivityView::OnViewLoaded(const engine::Table& parameters) {
    ActivityView::OnViewLoaded(parameters);
    // Without an activity the queue stays empty and m_CurrentMeal null, and OnGameBegin then ends
    // the game.
    if (!CurrentActivity()) return;
    for (const std::string& parameter : CurrentActivity()->Parameters)
        m_Meals.push_back(EnumToAssetName(parameter));
    m_CurrentMeal = CreateNextMeal();
    // The first dish is already on the table when the view appears; only later ones slide in.
    if (m_CurrentMeal) m_CurrentMeal->Owner().SetPosition(m_MealPosition->Position());
}

void DinnerActivityView::OnGameBegin() {
    ActivityView::OnGameBegin();
    if (m_CurrentMeal)
        m_CurrentMeal->Enable();
    else
        GameEnd();
}

void DinnerActivityView::OnNotify(ISubject* subject, const engine::Value& args) {
    ActivityView::OnNotify(subject, args);
    // Notifications from other subjects don't count as an eaten dish, nor do those that arrive
    // after the last dish, when m_CurrentMeal is null.
    if (m_CurrentMeal && subject == static_cast<ISubject*>(m_CurrentMeal.Get())) OnMealComplete();
}

void DinnerActivityView::OnMealComplete() {
    ++m_MealsEaten;
    m_CurrentMeal->Disable();
    if (m_CurrentMeal->Type() != Meal::eType::DESERT) PlayPraiseVO();
    // The queue holds only dishes still to serve, so an empty one means that this was the last.
    if (m_Meals.empty()) {
        m_CurrentMeal = nullptr;
        if (m_Diners) m_Diners->LeanBack();
        FinishGame(m_FinalAnimation ? m_FinalAnimation.Get() : m_StarsAnimation.Get());
        // SetTableWare counts a course when the next one is created, which leaves the last one to
        // be counted here. Starter, main dish and dessert give two steps there and one here.
        CountStep();
        return;
    }
    if (m_Diners) m_Diners->Smile();
    SingleAnimationWrapper::PlayOrSkip(m_StarsAnimation, {this, &DinnerActivityView::StarsAnimationDone});
}

// --- A dish and its plate

Meal* DinnerActivityView::CreateNextMeal() {
    // A dish that can't be loaded is logged and skipped, so one missing template doesn't end the
    // dinner while others are left.
    while (!m_Meals.empty()) {
        const std::string name = m_Meals.front();
        m_Meals.pop_front();
        if (Meal* meal = InstantiateMeal(name)) return meal;
        engine::Log::Error("The dish " + name + " is missing: there is no " + Format(MEAL_PREFAB_PATH, name));
    }
    return nullptr;
}

Meal* DinnerActivityView::InstantiateMeal(const std::string& name) {
    const auto dish = engine::Resources::Load<Template>(Format(MEAL_PREFAB_PATH, name));
    Meal* meal = dish ? Instantiate<Meal>(*dish, &Owner()) : nullptr;
    if (!meal) return nullptr;
    SetTableWare(*meal);
    meal->RegisterObserver(this);
    if (m_Diners) meal->m_OnBite.Add(m_Diners.Get(), &Diners::Eat);
    return meal;
}

void DinnerActivityView::SetTableWare(Meal& meal) {
    if (meal.Type() != Meal::eType::STARTER) CountStep(); // the course before it
    const auto& plates = meal.Type() == Meal::eType::STARTER     ? m_StarterPlates
                         : meal.Type() == Meal::eType::MAIN_DISH ? m_MainDishPlates
                                                                 : m_DesertPlates;
    // Without plates for this course the dish is served as it is.
    if (plates.empty()) return;
    const auto plate = engine::Resources::Load<Template>(CharacterItem::GetRandomItem(plates).m_Data);
    // Created below the dish's object, so that the plate slides along with it.
    if (plate) meal.SetPlate(engine::Instantiate(*plate, &meal.Owner()));
}

// --- Sliding in and out

// Just beside the screen, on the left.
static Vector3 OutsidePosition(const Meal& meal, Vector3 table) {
    float width = 0;
    // Takes the widest single renderer, plate included. With a width of 200, a camera size of 320
    // and an aspect of 1.5, the dish waits at x = -100 - 480 = -580.
    for (const auto* renderer : meal.Owner().FindAllInChildren<engine::Renderer>(true))
        width = std::max(width, renderer->WorldBounds().Size().x);
    const auto& camera = *engine::Camera::Main();
    return {-width / 2 - camera.Size() * camera.Aspect(), table.y, table.z};
}

void DinnerActivityView::SlideMealIn() {
    SceneObject& meal = m_CurrentMeal->Owner();
    const Vector3 table = m_MealPosition->Position();
    // The dish can't be eaten until OnMealInPosition enables it.
    m_CurrentMeal->Disable();
    meal.SetPosition(OutsidePosition(*m_CurrentMeal, table));
    engine::Tweens::Kill(&meal);
    // The tween gets a speed instead of a duration, so at 800 units a second a way of 400 units
    // takes half a second.
    engine::Tweens::Move(meal, table, engine::PerSecond(MEAL_MOVE_SPEAD))
        .OnComplete({this, &DinnerActivityView::OnMealInPosition});
    if (m_Diners) m_Diners->LookForMeal();
}

void DinnerActivityView::OnMealInPosition() {
    const bool isDesert = m_CurrentMeal->Type() == Meal::eType::DESERT;
    m_CurrentMeal->Enable();
    if (isDesert) VOController::Instance().PlayShuffledVO(VOConstants::DINNER_TOBIK_DESSERT);
}

void DinnerActivityView::SlideMealOut() {
    SceneObject& meal = m_CurrentMeal->Owner();
    m_CurrentMeal->Disable();
    // Ends any movement still running on the dish, so that two tweens don't compete for its
    // position.
    engine::Tweens::Kill(&meal);
    engine::Tweens::Move(meal, OutsidePosition(*m_CurrentMeal, m_MealPosition->Position()),
                         engine::PerSecond(MEAL_MOVE_SPEAD))
        .OnComplete({this, &DinnerActivityView::OnMealOutsideScene});
}

void DinnerActivityView::OnMealOutsideScene() {
    // The view stops observing the dish before destroying it, and only then replaces
    // m_CurrentMeal, which both calls still need.
    m_CurrentMeal->UnregisterObserver(this);
    engine::Destroy(&m_CurrentMeal->Owner());
    m_CurrentMeal = CreateNextMeal();
    if (m_CurrentMeal)
        SlideMealIn();
    else
        FinishGame(); // no other dish could be loaded
}

} // namespace Plumo
