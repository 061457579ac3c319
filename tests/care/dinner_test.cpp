// Dinner, eaten by scripted fingers.
#include "activities/care/dinner/dinner_activity_view.h"
#include "activities/care/dinner/eating_canvas.h"
#include "care/activity_test.h"
#include "engine/objects/resources.h"
#include "engine/picture/renderer.h"
#include "persistence/save_manager.h"

#include <set>

using namespace engine;
using namespace Plumo;

namespace {

class DinnerTest : public ActivityTest {
protected:
    void Serve(std::vector<std::string> dishes, const Pack* pack = nullptr) {
        Open("DINNER_1", std::move(dishes), pack);
    }
    // Null when the current view is another one. The tests dereference the result at once, so they
    // may call this only while dinner is open.
    static DinnerActivityView* Dinner() { return dynamic_cast<DinnerActivityView*>(CurrentView()); }
};

} // namespace

TEST_F(DinnerTest, OnlyTapsOnWhatIsLeftAreBites) {
    Serve({"PIZZA"});
    auto* pizza = Dinner()->CurrentMeal()->FindInChildren<EatingCanvas>();
    // Counts afresh at each call, so the numbers before and after a gesture can be compared.
    const auto hits = [&] { return pizza->Evaluation().HitCount(); };
    Play("a+0,0");
    const int afterOne = hits();
    EXPECT_GT(afterOne, 20);
    Play("a>40,60 a>0,100 a-"); // no bite by dragging
    m_Runtime->Frames(60);      // the dish wobbles
    Play("a+0,0 a-");           // nor where all is eaten
    EXPECT_EQ(hits(), afterOne);
    // Both fingers press away from the middle, which the first bite has emptied. 40 more hits are
    // twice the least that the first bite had to give.
    Play("a+-80,60&b+60,-120 a-&b-");
    EXPECT_GT(hits(), afterOne + 40) << "two hands eat at once";
}

TEST_F(DinnerTest, ADrinkGoesOnWhereTheFingerLeftIt) {
    Serve({"YELLOW_SOUP", "SALAD"});
    const SceneObject* soup = Dinner()->CurrentMeal()->Self().Child("Soup");
    Play("a+0,-120");
    m_Runtime->Frames(120);
    // Read while the finger is still down. The exact comparison after 200 more frames leaves no
    // room for even one frame of drinking without a finger.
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
    // An unknown dish, a dish from the pack above with nothing of its own to show, and a name that
    // leads out of the folder.
    Serve({"MUD_PIE", "AIR", "../SECRET"}, &pack);
    // 20 seconds at 60 frames each. No finger touches anything, so the activity has to end by
    // itself.
    m_Runtime->Frames(60 * 20);
    EXPECT_NE(log.Take().find("Nobody can cook MudPie"), std::string::npos);
    EXPECT_TRUE(IsOpen("PLAY_MENU"));
}

TEST_F(DinnerTest, PlatesWearAllTheirColoursBeforeOneComesAgain) {
    Serve({"PIZZA"});
    const auto plate = [](int number) {
        const auto made = Resources::Load<Template>("Prefabs/Dinner/Plate" + std::to_string(number));
        SceneObject& object = Instantiate(*made);
        // Read before the object is destroyed, and as bytes, which compare exactly in the set.
        const Color32 color = ToColor32(object.FindComponent<Renderer>()->GetColor());
        DestroyNow(&object);
        return std::tuple(color.r, color.g, color.b);
    };
    std::set<std::tuple<uint8_t, uint8_t, uint8_t>> seen;
    for (int i = 0; i < 60; ++i) plate(1 + i % 3); // they share colours
    // Stores false under each colour's key, so that the three plates below start a new round
    // whatever the 60 before them left in the save.
    for (const char* key : {"RGBA(1.000, 0.851, 0.824, 1.000)", "RGBA(0.812, 0.910, 0.965, 1.000)",
                            "RGBA(1.000, 0.941, 0.769, 1.000)"})
        SaveManager::Instance().Save(key, false);
    for (int i = 0; i < 3; ++i) seen.insert(plate(1));
    EXPECT_EQ(seen.size(), 3u);
}
