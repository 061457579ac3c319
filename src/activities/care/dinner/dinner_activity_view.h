#pragma once
// Dinner: the dishes of the activity's record, one after the other. A dish slides in from the left on a plate of its own,
// is eaten, and slides out again; after the last one everybody is full.
#include "activities/care/dinner/meal.h"
#include "flow/activity_view.h"
#include "flow/character_item.h"

#include <deque>

namespace Plumo {

class Diners;

class DinnerActivityView final : public ActivityView {
public:
    static constexpr const char* MEAL_PREFAB_PATH = "Prefabs/GameScene/MiniGames/Dinner/{0}";
    static constexpr float MEAL_MOVE_SPEAD = 800; // units a second

    static void Describe(engine::Type<DinnerActivityView>& type);

    Meal* CurrentMeal() const { return m_CurrentMeal.Get(); } // null when the last one is eaten
    size_t MealsEaten() const { return m_MealsEaten; }

    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnGameBegin() override;

private:
    Meal* CreateNextMeal(); // null when none is left
    Meal* InstantiateMeal(const std::string& name);
    void SetTableWare(Meal& meal);
    void SlideMealIn();
    void SlideMealOut();
    void OnMealInPosition();
    void OnMealOutsideScene();
    void OnMealComplete();
    void StarsAnimationDone(const engine::Value&) { SlideMealOut(); }

    engine::Ref<engine::SceneObject> m_MealPosition;
    engine::Ref<SingleAnimationWrapper> m_StarsAnimation; // after each dish
    engine::Ref<SingleAnimationWrapper> m_FinalAnimation; // after the last one
    std::vector<CharacterItem> m_StarterPlates, m_MainDishPlates, m_DesertPlates;
    engine::Ref<Diners> m_Diners;
    std::deque<std::string> m_Meals; // still to serve
    engine::Ref<Meal> m_CurrentMeal;
    size_t m_MealsEaten = 0;
};

} // namespace Plumo
