// The teddy activity on its own scene, played by simulated taps.
#include "activities/bedtime/teddy/teddy_activity_view.h"
#include "engine/data_folder.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/activity_steps.h"
#include "media/audio_manager.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace engine;
using namespace Plumo;

namespace {

// Opens the doors of the teddy activity by taps and follows where the teddy is. The constructor
// waits until the game runs and the fade is over, so that the first tap counts. The tests look for
// the teddy through TeddyIndex, tap its door, and wait with Until for what takes time.
class TeddyTest : public DataFolder {
protected:
    TeddyTest() {
        Scenes::Load("Teddy"); // the flow opens its view
        Until([] { return Scenes::FindFirst<TeddyGameState>() && Game().IsRunning(); });
        m_Runtime.Frames(150); // the fade from white is over
    }
    static TeddyGameState& Game() { return *Scenes::FindFirst<TeddyGameState>(); }
    // Gives the number of places if none holds the teddy, so it can serve as an index only while
    // one does.
    static size_t TeddyIndex() {
        const auto& systems = Game().Systems();
        return size_t(std::ranges::find_if(systems, [](const auto& s) { return s->ContainsTeddy(); }) -
                      systems.begin());
    }
    // After 3600 frames the test fails, but the ASSERT leaves only this function.
    template <class Condition> void Until(Condition condition) {
        for (int i = 0; i < 3600 && !condition(); ++i) m_Runtime.Frame();
        ASSERT_TRUE(condition());
    }
    // Press and release each get a frame of their own.
    void Tap(size_t index) {
        const Vector2 pixel = PixelOf(*Game().Systems()[index]->Door());
        for (const auto touch : {Input::eTouch::DOWN, Input::eTouch::UP}) {
            Input::Touch(1, touch, pixel);
            m_Runtime.Frame();
        }
    }

    Runtime m_Runtime{{.Content = {"content", "build/content"}, .Seed = 3}};
};

} // namespace

TEST_F(TeddyTest, IsFoundOnlyAfterFourOtherPlaces) {
    for (int seen = 0; seen < TeddyGameState::FIND_TEDDY_COUNT; ++seen) {
        const size_t index = TeddyIndex();
        // Kept from before the tap, since TeddyIndex gives another place afterwards.
        const auto& system = Game().Systems()[index];
        Tap(index);
        EXPECT_FALSE(system->ContainsTeddy()) << "it has slipped away";
        EXPECT_FALSE(Game().Systems()[TeddyIndex()]->IsVisited());
        Until([&] { return system->IsVisited(); });
        // The next door is tapped only when this place has finished, so no round cuts another
        // short.
        Until([&] { return !system->IsRunning(); });
        EXPECT_FALSE(Game().IsFound());
    }
    Tap(TeddyIndex());
    EXPECT_TRUE(Game().IsFound());
}

TEST_F(TeddyTest, ADrawerIsHeardWhenNobodyTouchesAnything) {
    Until([] {
        return AudioManager::Instance().IsSFXPlaying("Tobik_KT_SFX_Activity_Pyjamas_Teddy_DrawerShaking");
    });
}

TEST_F(TeddyTest, ASecondDoorClosesTheFirst) {
    const auto& systems = Game().Systems();
    Tap(0);
    Until([&] { return systems[0]->Door()->State() == TappableDoor::eDoorState::OPENED; });
    m_Runtime.Frames(40);
    EXPECT_TRUE(systems[0]->Toy()->Owner().IsActive());
    Tap(0); // is open: nothing
    EXPECT_TRUE(systems[0]->IsRunning());
    Tap(1);
    // The first place stops and its toy is gone right after the tap, while its door still needs
    // time to close.
    EXPECT_FALSE(systems[0]->IsRunning());
    EXPECT_FALSE(systems[0]->Toy()->Owner().IsActive());
    Until([&] { return systems[0]->Door()->State() == TappableDoor::eDoorState::CLOSED; });
    Until([&] { return systems[1]->IsVisited(); });
}
