// Counting sheep on its own scene, played by simulated taps.
#include "activities/bedtime/sheep/sheep_activity_view.h"
#include "core/time/pause_manager.h"
#include "engine/data_folder.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "log_capture.h"
#include "presentation/touch/touch_manager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

using namespace engine;
using namespace Plumo;

namespace {

// Plays the sheep activity by taps and checks its rules while it runs. The tests advance the game
// through Frame, directly or by way of RunFor and Tap, so the tracks are checked after each of
// these frames. Find picks an animal that can be reached, Tap touches its middle, and VoiceLines
// tells from the log what was spoken. On top of that, the tests check the count, the darkness, the
// hints, the pointing hand and how long a child has to wait for a sheep.
class SheepGame {
public:
    explicit SheepGame(uint64_t seed)
        : m_Runtime({.Content = {"content", "build/content"}, .Seed = seed}) {
        Scenes::Load("SheepActivity"); // the flow opens its view
        // Waits up to 1200 frames until the view is open. The flow manager is asked for its view
        // only once it exists, and the cast gives null as long as another view is shown.
        for (int i = 0; i < 1200 && !(m_View && m_View->State() == View::eStateId::OPENED); ++i) {
            m_Runtime.Frame();
            if (!FlowManager::IsInstanceNull())
                m_View = dynamic_cast<SheepActivityView*>(FlowManager::Instance().CurrentView());
        }
    }

    void Frame() {
        m_Runtime.Frame();
        CheckTracks();
    }
    void RunFor(double seconds) {
        for (int i = 0; i < seconds * 60; ++i) Frame();
    }

    // Taps an animal of that type that no sheep hides, and repeats that for a sheep until it is counted. False after a minute.
    template <class Animal> bool Tap() {
        constexpr bool IS_SHEEP = std::is_same_v<Animal, SheepTappableAnimal>;
        const int count = m_View->NumberOfSheepTapped();
        // Frame is the loop's step, so the game also moves on when there is nothing to tap.
        for (int i = 0; i < 3600; ++i, Frame()) {
            const Animal* animal = Find<Animal>();
            if (!animal) continue;
            const Vector2 position = Middle(*animal) + Vector2(512, 384);
            for (const auto touch : {Input::eTouch::DOWN, Input::eTouch::UP}) {
                Input::Touch(1, touch, position);
                Frame();
            }
            // Find looks only for sheep in front, so another animal can still catch the touch. For
            // a sheep the count shows that; for other animals one touch is enough.
            if (!IS_SHEEP || m_View->NumberOfSheepTapped() > count)
                return true; // else another animal was in front of it
        }
        return false;
    }

    bool HasSheepToTap() const { return Find<SheepTappableAnimal>() != nullptr; }

    float Darkness() const { return m_View->Owner().Child("Night")->FindComponent<Renderer>()->GetAlpha(); }

    // The voice lines since the last call, without those in `ignored`.
    std::string VoiceLines(const std::vector<std::string>& ignored = {}) {
        std::istringstream lines(m_Log.Take());
        std::string heard;
        for (std::string line; std::getline(lines, line);) {
            const bool isIgnored =
                std::ranges::any_of(ignored, [&](const auto& word) { return line.find(word) != line.npos; });
            // "Voice: " has seven characters, so "Voice: SHEEP_END" is kept as "SHEEP_END".
            if (line.starts_with("Voice: ") && !isIgnored) heard += line.substr(7) + "\n";
        }
        return heard;
    }

    Ref<SheepActivityView> m_View;

private:
    static Vector2 Middle(const TappableAnimal& animal) {
        return Vector2(animal.FindComponent<Collider>()->WorldBounds().Center());
    }
    template <class Animal> Animal* Find() const {
        for (auto* animal : Scenes::FindAll<Animal>()) {
            const Vector2 position = Middle(*animal);
            // The screen reaches from -512 to 512, so the limit of 500 keeps taps off its edges.
            // The middle must also lie within the view's own collider.
            const bool isInDream = std::abs(position.x) < 500 &&
                                   m_View->template FindComponent<Collider2D>()->Contains(position);
            const bool isHidden =
                std::ranges::any_of(Scenes::FindAll<SheepTappableAnimal>(), [&](const auto* sheep) {
                    // A sheep doesn't hide itself. The cast to the common base lets a bird or a
                    // rabbit be compared with a sheep.
                    return sheep != static_cast<const Component*>(animal) &&
                           sheep->template FindComponent<Collider>()->Contains(position);
                });
            if (isInDream && !isHidden && animal->State() != TappableAnimal::eState::TAPPED) return animal;
        }
        return nullptr;
    }

    // A track holds one animal at most and is busy exactly while it holds one; birds are on the
    // tracks for birds and nowhere else; there are never more than two sheep. A failed ASSERT ends
    // only this check, and the game plays on.
    void CheckTracks() {
        size_t sheep = 0;
        for (const auto* track : Scenes::FindAll<AnimalTrack>()) {
            const auto animals = track->Owner().FindAllInChildren<TappableAnimal>();
            ASSERT_LE(animals.size(), 1u) << track->Name();
            ASSERT_EQ(track->Busy(), !animals.empty()) << track->Name();
            if (animals.empty()) continue;
            ASSERT_EQ(track->IsOnlyForBirds(), dynamic_cast<BirdTappableAnimal*>(animals[0]) != nullptr)
                << track->Name();
            sheep += dynamic_cast<SheepTappableAnimal*>(animals[0]) != nullptr;
        }
        ASSERT_LE(sheep, 2u);
    }

    // Declared before m_Runtime and so built first: it already listens when the scene starts and
    // the launch line is spoken.
    LogCapture m_Log;
    Runtime m_Runtime;
};

class SheepActivityTest : public DataFolder {};

} // namespace

TEST_F(SheepActivityTest, CountsTenSheepAndNoOtherAnimal) {
    for (uint64_t seed = 1; seed <= 40 && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        SheepGame game(seed);
        EXPECT_EQ(game.VoiceLines(), "SHEEP_LAUNCH\n");
        std::string expected;
        for (int count = 1; count <= 10; ++count) {
            ASSERT_TRUE(game.Tap<SheepTappableAnimal>()) << count;
            if (count == 4) {
                // Neither tap may add to the count or to the expected lines. The rabbit is tapped
                // only if the bird was.
                ASSERT_TRUE(game.Tap<BirdTappableAnimal>() && game.Tap<RabbitTappableAnimal>());
            }
            expected += count < 10 ? "SHEEP_SHEEP" + std::to_string(count) + "\n" : "SHEEP_END\n";
            // Every fourth seed goes on slowly: 2.1 s after each sheep the night must have reached
            // its new alpha, for example 0.4 after the fourth.
            if (seed % 4) continue; // the others count as fast as they can
            game.RunFor(2.1);
            EXPECT_FLOAT_EQ(game.Darkness(), float(count) / 10);
        }
        // m_View becomes null when the view is gone, and that ends the wait.
        for (int i = 0; i < 3600 && game.m_View; ++i) game.Frame(); // the voice catches up
        EXPECT_EQ(game.VoiceLines({"WRONG", "HINT"}), expected);
        game.RunFor(1); // the views cross-fade
        ASSERT_TRUE(FlowManager::Instance().CurrentView());
        EXPECT_EQ(FlowManager::Instance().CurrentView()->Key(), "PLAY_MENU");
    }
}

TEST_F(SheepActivityTest, EachHintIsSpokenOnce) {
    SheepGame game(3);
    // The first hint has to come between 9.5 and 10.5 s. Each later wait of 60 s would be long
    // enough to hear a hint twice.
    game.RunFor(9.5);
    EXPECT_EQ(game.VoiceLines(), "SHEEP_LAUNCH\n");
    game.RunFor(1);
    EXPECT_EQ(game.VoiceLines(), "SHEEP_HINT_INACTIVE\n");
    game.RunFor(60);
    EXPECT_EQ(game.VoiceLines(), "SHEEP_HINT_NOSHEEP\n");
    ASSERT_TRUE(game.Tap<SheepTappableAnimal>()); // the next 20 s without a sheep begin
    EXPECT_EQ(game.VoiceLines({"WRONG"}), "SHEEP_SHEEP1\n");
    game.RunFor(60);
    EXPECT_EQ(game.VoiceLines(), "SHEEP_HINT_NOSHEEP\n");
}

TEST_F(SheepActivityTest, AHandAppearsWhenNoSheepIsTapped) {
    SheepGame game(3);
    // Returns as soon as the hand is there, so a false means that the full time has passed without
    // it. The last two calls add up: no hand for 19 s after the tap, then one within the next 20.
    const auto pointsWithin = [&](int seconds) {
        for (int i = 0; i < seconds * 60 && !Scenes::FindObject("PointingHand"); ++i) game.Frame();
        return Scenes::FindObject("PointingHand") != nullptr;
    };
    EXPECT_TRUE(pointsWithin(6));
    ASSERT_TRUE(game.Tap<SheepTappableAnimal>());
    EXPECT_FALSE(pointsWithin(19));
    EXPECT_TRUE(pointsWithin(20));
}

// On a narrow screen, too, where the tracks are short.
TEST_F(SheepActivityTest, ThereIsNearlyAlwaysASheepToTap) {
    for (uint64_t seed = 1; seed <= 3; ++seed) {
        SheepGame game(seed);
        int without = 0, gap = 0, longest = 0;
        constexpr int FRAMES = 180 * 60;
        for (int frame = 0; frame < FRAMES; ++frame) {
            game.Frame();
            // Counts the frames in a row without a sheep. For none, none, one, none it is 1, 2, 0,
            // 1, which makes 3 frames without and a longest gap of 2.
            gap = game.HasSheepToTap() ? 0 : gap + 1;
            without += gap > 0;
            longest = std::max(longest, gap);
        }
        // Of 10800 frames, three minutes, fewer than 2700 may be without a sheep, and no gap may
        // last 5 s.
        EXPECT_LT(without, FRAMES / 4);
        EXPECT_LT(longest, 5 * 60);
    }
}
