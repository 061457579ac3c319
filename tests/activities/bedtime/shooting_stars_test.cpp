// Shooting stars on their own scene, caught as soon as they can be: wherever that is, they end side by side, with room for the
// moon.
#include "activities/bedtime/shooting_stars/shooting_stars_activity_view.h"
#include "engine/data_folder.h"
#include "engine/graphics/camera.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

class ShootingStarsTest : public DataFolder, public testing::WithParamInterface<int> {};

TEST_P(ShootingStarsTest, DoNotOverlapWhenCaught) {
    constexpr float STAR = 150, MOON = 230;
    Runtime runtime{{.Content = {"content", "build/content"}, .Seed = unsigned(GetParam())}};
    Scenes::Load("ShootingStars"); // the flow opens its view
    const auto game = [] { return Scenes::FindFirst<ShootingStarState>(); };
    for (int frame = 0; frame < 3600 && game()->NumberOfStarsTapped() < 5; ++frame) {
        for (const auto& star : game()->SpawnedStars()) {
            if (!star || star->State() != ShootingStarsStar::eState::MOVING) continue;
            const Vector2 position(Camera::Main()->WorldToScreen(star->Owner().Position()));
            Input::Touch(1, Input::eTouch::DOWN, position);
            runtime.Frame();
            Input::Touch(1, Input::eTouch::UP, position);
            break;
        }
        runtime.Frame();
    }
    ASSERT_EQ(game()->NumberOfStarsTapped(), 5);
    runtime.Frames(120);
    std::vector<Vector2> places;
    for (const auto& star : game()->SpawnedStars()) places.emplace_back(star->Owner().Position());
    ASSERT_EQ(places.size(), 5u);
    for (size_t i = 0; i < places.size(); ++i) {
        EXPECT_GT(glm::distance(places[i], Vector2(-300, -40)), MOON)
            << "star " << i << " hangs before the moon";
        for (size_t k = 0; k < i; ++k)
            EXPECT_GT(glm::distance(places[i], places[k]), STAR) << i << " and " << k;
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, ShootingStarsTest, testing::Range(1, 9));

class ClosedShootingStarsTest : public DataFolder {};

// A star that is spawned while the view closes would never be removed, and its sound would loop for ever.
TEST_F(ClosedShootingStarsTest, SpawnNoStar) {
    Runtime runtime{{.Content = {"content", "build/content"}, .Seed = 1}};
    Scenes::Load("ShootingStars");
    const auto game = [] { return Scenes::FindFirst<ShootingStarState>(); };
    for (int frame = 0; frame < 3600 && (!game() || game()->SpawnedStars().empty()); ++frame) runtime.Frame();
    ShootingStarState& state = *game();
    ASSERT_EQ(state.SpawnedStars().size(), 1u);
    state.Owner().SetActive(false);
    state.SpawnedStars().front()->NotifyObservers(ShootingStarsStar::eState::END);
    EXPECT_TRUE(state.SpawnedStars().empty());
}
