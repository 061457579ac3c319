// Dinner, eaten by scripted fingers.
#include "activities/care/activity_test.h"
#include "activities/care/dinner/dinner_activity_view.h"
#include "activities/care/dinner/eating_canvas.h"
#include "activities/care/dinner/finger_down_animation.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/resources.h"
#include "log_capture.h"
#include "media/audio_manager.h"
#include "presentation/touch/touch_manager.h"
#include "services/saving/save_manager.h"

#include <set>

using namespace engine;
using namespace Plumo;

namespace {

// The dishes replace the parameters of one dinner record and are served in the given order, so
// MealsEaten is also the index of the current dish.
class DinnerTest : public ActivityTest {
protected:
    void Serve(std::vector<std::string> dishes, const TemporaryContent* files = nullptr) {
        Open("DINNER_1", std::move(dishes), files);
    }
    static DinnerActivityView* Dinner() { return dynamic_cast<DinnerActivityView*>(CurrentView()); }
};

} // namespace

TEST_F(DinnerTest, OnlyTapsOnWhatIsLeftAreBites) {
    Serve({"PIZZA"});
    auto* pizza = Dinner()->CurrentMeal()->FindInChildren<EatingCanvas>();
    // Counts the checkpoints of the food that bites have reached; an unchanged count means that
    // nothing was eaten.
    const auto hits = [&] { return pizza->Evaluation().HitCount(); };
    // In a script a letter names a finger, + sets it down, > drags it and - lifts it.
    Play("a+0,0");
    const int afterOne = hits();
    EXPECT_GT(afterOne, 20);
    Play("a>40,60 a>0,100 a-"); // no bite by dragging
    m_Runtime->Frames(60);      // the dish wobbles
    Play("a+0,0 a-");           // nor where all is eaten
    EXPECT_EQ(hits(), afterOne);
    EXPECT_TRUE(AudioManager::Instance().IsSFXPlaying("Tap")) << "but the dish answers";
    // One bite has to reach more than 20 checkpoints, so two at the same moment have to add more
    // than 40.
    Play("a+-80,60&b+60,-120 a-&b-");
    EXPECT_GT(hits(), afterOne + 40) << "two hands eat at once";
}

// Each bite is in the middle of the rest, where small children tap.
TEST_F(DinnerTest, ADishTakesFourToSixBites) {
    std::vector<std::string> dishes;
    // Takes the dishes from the catalogue itself, so a dish added there is tested without a change
    // here.
    for (const auto& [name, record] : GameConstants::DefaultActivities())
        for (const Value& dish : record.Members()["Parameters"].Items())
            if (dish.Text() != "YELLOW_SOUP") dishes.push_back(dish.Text()); // drunk, without bites
    Serve(dishes);
    for (size_t i = 0; i < dishes.size(); ++i) {
        int bites = 0;
        // Each dish gets at most 1800 frames, looked at every 30, and the loop ends as soon as the
        // dish counts as eaten.
        for (int frames = 0; Dinner()->MealsEaten() == i && frames < 60 * 30; frames += 30) {
            m_Runtime->Frames(30);
            const auto* food = Dinner()->CurrentMeal()->FindInChildren<EatingCanvas>();
            // A dish that doesn't take touches at the moment gets no tap, so the tap isn't counted
            // as a bite.
            if (!food->AcceptsTouches()) continue;
            std::vector<Vector2> left;
            for (const CanvasEvaluationCheckpoint& point : food->Evaluation().Checkpoints())
                if (!point.IsHit) left.push_back(point.Position);
            // The middle entry of the remaining checkpoints, such as index 4 of 9, always lies on
            // food that is left. With an empty list, at() throws instead of reading past the end.
            const Vector2 bite = left.at(left.size() / 2);
            Play("a+" + std::to_string(int(bite.x)) + "," + std::to_string(int(bite.y)) + " a-");
            ++bites;
        }
        EXPECT_GE(bites, 4) << dishes[i];
        EXPECT_LE(bites, 6) << dishes[i];
    }
}

TEST_F(DinnerTest, ADrinkResumesWhereTheFingerLeftIt) {
    // The second dish keeps the dinner open after the soup, so MealsEaten can still be read.
    Serve({"YELLOW_SOUP", "SALAD"});
    const SceneObject* soup = Dinner()->CurrentMeal()->Owner().Child("Soup");
    Play("a+0,-120");
    m_Runtime->Frames(30);
    const float level = soup->LocalPosition().y;
    EXPECT_LT(level, 120);
    Play("a-");
    m_Runtime->Frames(200);
    // The level must be exactly the same, as nothing may be drunk without a finger.
    EXPECT_EQ(soup->LocalPosition().y, level);
    // Finger b lands before a is lifted, so the drinking has to go on with the one that remains.
    Play("a+0,-120 b+20,-120 a-"); // another hand takes over
    m_Runtime->Frames(60);
    EXPECT_LT(soup->LocalPosition().y, level);
    Play("b-");
    EXPECT_EQ(Dinner()->MealsEaten(), 0u);
    int taps = 0;
    for (; Dinner()->MealsEaten() == 0 && taps < 15; ++taps) { // short taps finish it, too
        Play("a+0,-120");
        m_Runtime->Frames(5);
        Play("a-");
        m_Runtime->Frames(20);
    }
    EXPECT_EQ(Dinner()->MealsEaten(), 1u);
    // A tap of five frames may drink only a little; if five taps or fewer were enough, a single
    // one would empty too much.
    EXPECT_GT(taps, 5);
}

TEST_F(DinnerTest, ASpoonThatStoppedGoesOnWhenItIsTouched) {
    Serve({"YELLOW_SOUP", "SALAD"});
    const Ref<SceneObject> spoon = Dinner()->CurrentMeal()->Owner().Child("Spoon");
    for (int touches = 0; touches < 40 && Dinner()->MealsEaten() == 0; ++touches) {
        // The spoon moves while the soup is drunk, so its place is read again before each touch.
        const Vector3 place = spoon->Position();
        Play("a+" + std::to_string(int(place.x)) + "," + std::to_string(int(place.y)));
        m_Runtime->Frames(5);
        Play("a-");
    }
    EXPECT_EQ(Dinner()->MealsEaten(), 1u);
}

TEST_F(DinnerTest, MissingAndInvisibleDishesAreSkipped) {
    // A dish name becomes a file name in another style: AIR is looked up as Air and MUD_PIE as
    // MudPie. This Air has only the plain dish template and no food of its own.
    const TemporaryContent files{{"resources/Prefabs/GameScene/MiniGames/Dinner/Air.json",
                                  R"({ "name": "Air", "template": "Prefabs/Dinner/Dish" })"}};
    LogCapture log(eLogLevel::ERROR);
    Serve({"MUD_PIE", "AIR", "../SECRET"}, &files);
    // No finger touches anything in these 20 seconds, so the dinner has to get past all three
    // dishes and close by itself.
    m_Runtime->Frames(60 * 20);
    EXPECT_NE(log.Take().find("The dish MudPie is missing"), std::string::npos);
    EXPECT_TRUE(IsOpen("PLAY_MENU"));
}

TEST_F(DinnerTest, PlatesUseAllTheirColoursBeforeOneRepeats) {
    Serve({"PIZZA"});
    // Makes a plate, reads its colour as bytes and destroys it at once. The tuple is there because
    // a set needs values it can order.
    const auto plate = [](int number) {
        const auto made = Resources::Load<Template>("Prefabs/Dinner/Plate" + std::to_string(number));
        SceneObject& object = Instantiate(*made);
        const Color32 color = ToColor32(object.FindComponent<Renderer>()->GetColor());
        DestroyNow(&object);
        return std::tuple(color.r, color.g, color.b);
    };
    std::set<std::tuple<uint8_t, uint8_t, uint8_t>> seen;
    for (int i = 0; i < 60; ++i) plate(1 + i % 3); // they share colours
    // Each colour has a saved flag under its own text. Setting all three to false starts a new
    // round, whatever the 60 plates before have left, so the next three plates must all differ
    // although they have the same number.
    for (const char* key : {"RGBA(1.000, 0.851, 0.824, 1.000)", "RGBA(0.812, 0.910, 0.965, 1.000)",
                            "RGBA(1.000, 0.941, 0.769, 1.000)"})
        SaveManager::Instance().Save(key, false);
    for (int i = 0; i < 3; ++i) seen.insert(plate(1));
    EXPECT_EQ(seen.size(), 3u);
}

TEST(FingerDown, AnEmptyCupRefills) {
    // The clip lowers the milk from 100 to 0 in two seconds, so the level shows how long the cup
    // has been drunk from: 50 after one second.
    const TemporaryContent files{{"scenes/Cup.json", R"({ "objects": [
      { "name": "Camera", "position": [0, 0, -100], "components": [{ "type": "Camera" }] },
      { "name": "Cup", "components": [
        { "type": "BoxCollider", "m_Size": [100, 100, 10] },
        { "type": "ClipPlayer", "m_IsAutomatic": false, "m_Clips": [{ "name": "Drink", "length": 2, "curves": {
          "Milk/position.y": [[0, 100], [2, 0]] } }] },
        { "type": "FingerDownAnimation", "m_Animation": ".", "m_AnimationName": "Drink", "m_AutoReset": true }],
        "children": [{ "name": "Milk" }] }] })"}};
    Runtime runtime({.Content = {files.Folder()}});
    TouchManager::Instance();
    Scenes::Load("Cup");
    runtime.Frame();
    TouchManager::Instance().AddCamera(Camera::Main());
    struct Drinker : Object, IObserver {
        void OnNotify(ISubject*, const Value&) override { ++Cups; }
        int Cups = 0;
    } drinker;
    auto* cup = Scenes::FindFirst<FingerDownAnimation>();
    cup->RegisterObserver(&drinker);
    const auto level = [&] { return Scenes::FindObject("Milk")->LocalPosition().y; };
    const auto drink = [&](double seconds) {
        PlayFingers(runtime, "a+0,0");
        runtime.RunFor(seconds);
        PlayFingers(runtime, "a-");
    };
    drink(1);
    // The milk falls by 50 a second, so a tolerance of 3 allows for the few frames that the
    // touches themselves take.
    EXPECT_NEAR(level(), 50, 3);
    // A reset before the end has to fill the cup without notifying the observer.
    cup->Reset(); // filled before it is empty
    runtime.RunFor(1.1);
    EXPECT_EQ(drinker.Cups, 0) << "a cup that fills isn't drunk";
    EXPECT_NEAR(level(), 100, 1);
    // Slightly longer than the clip, so the cup is emptied and counted once.
    drink(2.1);
    EXPECT_EQ(drinker.Cups, 1);
    drink(4);
    EXPECT_EQ(level(), 0) << "it stays empty for a while";
    runtime.RunFor(1.3);
    EXPECT_GT(level(), 10);
    // A touch during the refill must neither stop it nor count as another cup.
    drink(0.1); // while it fills
    runtime.RunFor(1);
    EXPECT_NEAR(level(), 100, 1);
    EXPECT_EQ(drinker.Cups, 1);
    drink(2.1);
    EXPECT_EQ(drinker.Cups, 2);
}
