// Counting sheep on its own scene, played by a finger that taps whatever comes.
#include "activities/bedtime/sheep/sheep_activity_view.h"
#include "core/pause_manager.h"
#include "engine/camera.h"
#include "engine/collider.h"
#include "engine/input.h"
#include "engine/renderer.h"
#include "engine/runtime.h"
#include "engine/scenes.h"
#include "pack.h"
#include "presentation/touch_manager.h"
#include "services/configuration_manager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

using namespace engine;
using namespace Plumo;

namespace {

// Plays whole rounds of the sheep activity without a window, under many random seeds, and checks
// what is said, how dark it gets and who is on the tracks. Building an evening loads the scene and
// steps frames until the view is open. From then on the test taps animals through simulated
// touches, and each step goes through one frame method that also checks the tracks. Speech and
// flow requests are read back from the captured log, so the log must be listening before the
// runtime starts.
class Evening {
public:
    explicit Evening(uint64_t seed)
        : m_Runtime({.Content = {s_Pack.Folder(), "content", "build/content"}, .Seed = seed}) {
        SceneObject& eye = SceneObject::Create("Camera");
        eye.SetPosition({0, 0, -500});
        eye.AddComponent<Camera>();
        TouchManager::Instance();
        PlumoStudios::Configurations::ConfigurationManager::Instance().Initialize();
        Scene& scene = Scenes::Load("SheepActivity");
        m_View = scene.Roots()[0]->FindComponent<SheepActivityView>();
        m_View->OnViewLoaded({});
        m_View->OpenView({});
        // Waits at most 600 frames, ten seconds at 60 a second, so a view that never opens can't
        // hang the test.
        for (int i = 0; i < 600 && m_View->State() != View::eStateId::OPENED; ++i) Frame();
    }

    void Frame() {
        m_Runtime.Frame();
        // A failed ASSERT in there leaves just that method; the evening plays on, and the test's
        // seed loop stops at the recorded failure.
        CheckWhoIsOut();
    }
    void RunFor(double seconds) {
        for (int i = 0; i < seconds * 60; ++i) Frame();
    }

    // Taps an animal of that type as soon as one stands in the dream; false when none could be tapped within a minute.
    template <class Animal> bool Tap() {
        // The frame is part of the loop's step, so "continue" lets time pass too. The limit counts
        // attempts: 3600 make a minute when each takes one frame, and a missed tap takes three.
        for (int i = 0; i < 3600; ++i, Frame()) {
            const Ref<Animal> animal = Find<Animal>();
            if (!animal) continue;
            // The scene has its origin in the middle, touches count from a corner: an animal at
            // (-100, 50) is touched at (412, 434).
            const Vector2 place = Middle(*animal) + Vector2(512, 384);
            Input::Touch(1, Input::eTouch::DOWN, place);
            Frame();
            // Asked between press and release. Another animal may have caught the finger, and then
            // the sheep is tried again; birds and rabbits are taken as tapped without this
            // question.
            const bool isMissed = std::is_same_v<Animal, SheepTappableAnimal> && !IsTapped(*animal); // one stood before it
            // The finger is lifted after a miss as well, or the next press would come from a
            // finger still down.
            Input::Touch(1, Input::eTouch::UP, place);
            Frame();
            if (!isMissed) return true;
        }
        return false;
    }

    float Darkness() const { return m_View->Self().Child("Night")->FindComponent<Renderer>()->GetAlpha(); }

    // What was said since the last question, without lines of some kinds, and where the flow was asked to go.
    std::string Heard(const std::vector<std::string>& ignored = {}) {
        std::istringstream lines(m_Log.Take());
        std::string heard;
        for (std::string line; std::getline(lines, line);) {
            // One matching word anywhere drops the whole line, a flow request in it included.
            if (std::ranges::any_of(ignored, [&](const auto& word) { return line.find(word) != line.npos; })) continue;
            if (line.starts_with("Voice: ")) heard += line.substr(7) + "\n";
            // Cuts the word out up to the next space; without a space the count is huge and substr
            // stops at the line's end.
            if (const size_t at = line.find("GO_TO_"); at != line.npos) heard += line.substr(at, line.find(' ', at) - at) + "\n";
        }
        return heard;
    }

    // Shared by all evenings, as the files don't change between seeds.
    inline static Pack s_Pack{
        {"resources/Prefabs/GameScene/MiniGames/ActivityStateMachine.json", R"({ "name": "ActivityStateMachine", "components": [{ "type": "CustomContext", "m_States": ["./Intro", "./Game"] }], "children": [
  { "name": "Intro", "components": [{ "type": "IntroState" }] }, { "name": "Game", "components": [{ "type": "GameState" }] }] }
)"},
        {"resources/Prefabs/GameScene/FadeTransition.json", R"({ "name": "FadeTransition", "layer": "GUI", "position": [0, 0, -90], "components": [
  { "type": "MeshRenderer", "m_Mesh": "Quad 1800x800", "m_Material": "Sprite", "alpha": 0 }] }
)"}};
    Ref<SheepActivityView> m_View;

private:
    static Vector2 Middle(const TappableAnimal& animal) {
        return Vector2(animal.FindComponent<Collider>()->WorldBounds().Center());
    }
    static bool IsTapped(const TappableAnimal& animal) { return animal.State() == TappableAnimal::eState::TAPPED; }
    template <class Animal> Animal* Find() const { // the nearest; tracks are listed from far to near
        Animal* found = nullptr;
        for (auto* animal : Scenes::FindAll<Animal>()) {
            const Vector2 place = Middle(*animal);
            // The limit of 500 keeps the touch inside the window, whose edge is at 512.
            const bool isInDream = std::abs(place.x) < 500 && m_View->template FindComponent<Collider2D>()->Contains(place);
            // Later finds overwrite earlier ones, so the last match, the nearest animal, wins.
            if (isInDream && !IsTapped(*animal)) found = animal;
        }
        return found;
    }

    // Holds after each frame: a track has at most one animal and is busy exactly while it has one,
    // bird tracks carry birds and other tracks don't, and no more than two sheep are out at once.
    void CheckWhoIsOut() {
        size_t sheep = 0;
        for (const auto* track : Scenes::FindAll<AnimalTrack>()) {
            const auto animals = track->Self().FindAllInChildren<TappableAnimal>();
            ASSERT_LE(animals.size(), 1u) << track->Name();
            ASSERT_EQ(track->Busy(), !animals.empty()) << track->Name();
            if (animals.empty()) continue;
            ASSERT_EQ(track->IsOnlyForBirds(), dynamic_cast<BirdTappableAnimal*>(animals[0]) != nullptr) << track->Name();
            sheep += dynamic_cast<SheepTappableAnimal*>(animals[0]) != nullptr;
        }
        ASSERT_LE(sheep, 2u);
    }

    // Declared before the runtime, so it is built first and destroyed last and hears the runtime's
    // whole life.
    LogLines m_Log;
    Runtime m_Runtime;
};

} // namespace

TEST(SheepActivity, CountsTenSheepAndNobodyElse) {
    // Stops after the first seed that fails; the trace below names it.
    for (uint64_t seed = 1; seed <= 40 && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Evening evening(seed);
        EXPECT_EQ(evening.Heard(), "SHEEP_LAUNCH\n");
        std::string expected;
        for (int count = 1; count <= 10; ++count) {
            ASSERT_TRUE(evening.Tap<SheepTappableAnimal>()) << count;
            // A bird and a rabbit are tapped between the fourth and fifth sheep, and the expected
            // text doesn't grow for them.
            if (count == 4) {
                ASSERT_TRUE(evening.Tap<BirdTappableAnimal>() && evening.Tap<RabbitTappableAnimal>());
            }
            expected += count < 10 ? "SHEEP_SHEEP" + std::to_string(count) + "\n" : "SHEEP_END\n";
            // Seeds 4, 8 and so on up to 40 wait after each sheep and check the night: 0.3 after
            // the third.
            if (seed % 4) continue; // the others count as fast as they can
            evening.RunFor(2.1);
            EXPECT_FLOAT_EQ(evening.Darkness(), float(count) / 10);
        }
        evening.RunFor(40); // the voice catches up
        // Missed taps can land on other animals, so remarks of these two kinds are left out; the
        // rest must match in order.
        EXPECT_EQ(evening.Heard({"WRONG", "HINT"}), expected + "GO_TO_PLAY_MENU\n");
        EXPECT_FLOAT_EQ(evening.Darkness(), 1);
    }
}
