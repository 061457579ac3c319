// Dinner on its own scene, eaten by scripted fingers.
#include "activities/care/dinner/dinner_activity_view.h"
#include "activities/care/dinner/eating_canvas.h"
#include "activities/care/dinner/plate.h"
#include "engine/data_folder.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/picture/renderer.h"
#include "flow/flow_manager.h"
#include "pack.h"
#include "persistence/save_manager.h"
#include "presentation/fingers.h"

#include <gtest/gtest.h>

#include <set>

using namespace engine;
using namespace Plumo;

namespace {

class DinnerTest : public DataFolder {
protected:
    // Opens a dinner with these dishes, as the house map does.
    void Serve(std::vector<std::string> dishes,
               std::vector<std::string> content = {"content", "build/content"}) {
        m_Runtime = std::make_unique<Runtime>(RuntimeOptions{.Content = std::move(content), .Seed = 3});
        Scenes::Load("PlayMenu");
        WaitFor(GameConstants::PLAY_MENU_VIEW_KEY);
        ActivityManager& activities = ActivityManager::Instance();
        for (const auto& record : activities.AllActivities())
            if (record->ActivityName == "DINNER_1") {
                record->Parameters = std::move(dishes);
                activities.StartActivity(record);
            }
        WaitFor("DINNER");
    }
    void WaitFor(const std::string& view) {
        for (int i = 0; i < 1200 && !IsOpen(view); ++i) m_Runtime->Frame();
        ASSERT_TRUE(IsOpen(view)) << view;
    }
    static bool IsOpen(const std::string& key) {
        const View* view = FlowManager::IsInstanceNull() ? nullptr : FlowManager::Instance().CurrentView();
        return view && view->Key() == key && view->State() == View::eStateId::OPENED;
    }
    static DinnerActivityView* Dinner() {
        return dynamic_cast<DinnerActivityView*>(FlowManager::Instance().CurrentView());
    }
    void Play(const std::string& script) { PlayFingers(*m_Runtime, script); }

    std::unique_ptr<Runtime> m_Runtime;
};

} // namespace

TEST_F(DinnerTest, OnlyTapsOnWhatIsLeftAreBites) {
    Serve({"PIZZA"});
    auto* pizza = Dinner()->CurrentMeal()->FindInChildren<EatingCanvas>();
    const auto hits = [&] { return pizza->Evaluation().HitCount(); };
    Play("a+0,0");
    const int afterOne = hits();
    EXPECT_GT(afterOne, 20);
    Play("a>40,60 a>0,100 a-"); // no bite by dragging
    m_Runtime->Frames(60);      // the dish wobbles
    Play("a+0,0 a-");           // nor where all is eaten
    EXPECT_EQ(hits(), afterOne);
    Play("a+-80,60&b+60,-120 a-&b-");
    EXPECT_GT(hits(), afterOne + 40) << "two hands eat at once";
}

TEST_F(DinnerTest, ADrinkGoesOnWhereTheFingerLeftIt) {
    Serve({"YELLOW_SOUP", "SALAD"});
    const SceneObject* soup = Dinner()->CurrentMeal()->Self().Child("Soup");
    Play("a+0,-120");
    m_Runtime->Frames(120);
    const float level = soup->LocalPosition().y;
    EXPECT_LT(level, 120);
    Play("a-");
    m_Runtime->Frames(200);
    EXPECT_EQ(soup->LocalPosition().y, level);
    EXPECT_EQ(Dinner()->MealsEaten(), 0u);
    Play("a+0,-120");
    m_Runtime->Frames(230);
    EXPECT_EQ(Dinner()->MealsEaten(), 1u);
}

TEST_F(DinnerTest, WhatCannotBeCookedOrSeenKeepsNobodyWaiting) {
    const Pack pack{{"resources/Prefabs/GameScene/MiniGames/Dinner/Air.json",
                     R"({ "name": "Air", "template": "Prefabs/Dinner/Dish" })"}};
    LogLines log(eLogLevel::ERROR);
    Serve({"MUD_PIE", "AIR", "../SECRET"}, {pack.Folder(), "content", "build/content"});
    m_Runtime->Frames(60 * 20);
    EXPECT_NE(log.Take().find("Nobody can cook MudPie"), std::string::npos);
    EXPECT_TRUE(IsOpen(GameConstants::PLAY_MENU_VIEW_KEY));
}

TEST_F(DinnerTest, PlatesWearAllTheirColoursBeforeOneComesAgain) {
    Serve({"PIZZA"});
    const auto plate = [](int number) {
        const auto made = Resources::Load<Template>("Prefabs/Dinner/Plate" + std::to_string(number));
        SceneObject& object = Instantiate(*made);
        const Color32 color = ToColor32(object.FindComponent<Renderer>()->GetColor());
        DestroyNow(&object);
        return std::tuple(color.r, color.g, color.b);
    };
    std::set<std::tuple<uint8_t, uint8_t, uint8_t>> seen;
    for (int i = 0; i < 60; ++i) plate(1 + i % 3); // they share colours
    for (const char* key : {"RGBA(1.000, 0.851, 0.824, 1.000)", "RGBA(0.812, 0.910, 0.965, 1.000)",
                            "RGBA(1.000, 0.941, 0.769, 1.000)"})
        SaveManager::Instance().Save(key, false);
    for (int i = 0; i < 3; ++i) seen.insert(plate(1));
    EXPECT_EQ(seen.size(), 3u);
}
