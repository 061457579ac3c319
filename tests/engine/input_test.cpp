/*
 * Hands touches and keys to Input between frames and checks what the next frames show of them.
 * Each test first makes a Runtime, then calls Input, runs frames and reads the finger list or the
 * key states, so the mix of input calls and frames decides the result. The touch sequences are
 * written as short scripts that Play turns into calls and into a text of all frames. The other
 * tests call Input directly to check the limit of fingers, the single touch mode and the keys.
 */
#include "engine/host/device.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"

#include <gtest/gtest.h>

#include <sstream>

using namespace engine;

// "a+10,20" finger a comes down, "a>10,20" moves, "a-10,20" lifts, "a!" is cancelled, "|" ends the frame. The
// answer lists each frame's events: id, phase, place, and the tap count where it isn't 1.
static std::string Play(const std::string& script) {
    Runtime runtime;
    // The added bar closes the last frame, so "a>1,1 | a-1,1" runs two frames. The space before it
    // keeps it a word of its own.
    std::istringstream words(script + " |");
    std::ostringstream seen;
    for (std::string word; words >> word;) {
        if (word != "|") {
            // Stays zero for a word without a place, such as "a!", where sscanf finds nothing to
            // read.
            Vector2 position{0};
            std::sscanf(word.c_str() + 2, "%f,%f", &position.x, &position.y);
            const Input::eTouch touch = word[1] == '+'   ? Input::eTouch::DOWN
                                        : word[1] == '>' ? Input::eTouch::MOVE
                                        : word[1] == '-' ? Input::eTouch::UP
                                                         : Input::eTouch::CANCEL;
            // The source is the letter's character code, 97 for 'a'. The ids in the answer are
            // Input's own and begin at 0.
            Input::Touch(uint64_t(word[0]), touch, position);
            continue;
        }
        runtime.Frame();
        for (const Finger& finger : Input::Fingers()) {
            // Indexed by the phase, so the order here has to follow the values of that enum.
            static constexpr const char* PHASES[] = {"began", "moved", "stays", "ended", "cancelled"};
            seen << finger.Id << ' ' << PHASES[int(finger.Phase)] << ' ' << finger.Position.x << ','
                 << finger.Position.y;
            if (finger.TapCount != 1) seen << " x" << finger.TapCount;
            seen << "; ";
        }
        seen << "| ";
    }
    return seen.str();
}

// Events of one finger that can't share a frame move on to later ones: the hasty double tap hands
// in four events before the first bar, and they come out one by one in four frames. That is why
// several scripts end with empty frames.
TEST(InputTest, AFrameSeesOneEventAFinger) {
    const struct {
        const char *What, *Script, *Seen;
    } CASES[] = {
        {"press and release in one frame are spread over two", "a+1,2 a-3,4 | |",
         "0 began 1,2; | 0 ended 3,4; | | "},
        {"moves of one frame are put together", "a+1,1 | a>2,2 a>3,3 | | a-3,3",
         "0 began 1,1; | 0 moved 3,3; | 0 stays 3,3; | 0 ended 3,3; | "},
        {"a hasty double tap", "a+5,5 a-5,5 a+6,6 a-6,6 | | | |",
         "0 began 5,5; | 0 ended 5,5; | 0 began 6,6 x2; | 0 ended 6,6 x2; | | "},
        {"of many taps in one frame the last two count", "a+1,1 a-1,1 a+2,2 a-2,2 a+3,3 a-3,3 | | | |",
         "0 began 2,2; | 0 ended 2,2; | 0 began 3,3 x2; | 0 ended 3,3 x2; | | "},
        {"a second tap far away is no double tap", "a+5,5 a-5,5 | | a+500,5",
         "0 began 5,5; | 0 ended 5,5; | 0 began 500,5; | "},
        {"ids are small and used again, but not in the frame of their end",
         "a+1,1 b+2,2 | a-1,1 c+300,3 | b>2,2",
         "0 began 1,1; 1 began 2,2; | 0 ended 1,1; 1 stays 2,2; 2 began 300,3; | 1 stays 2,2; 2 stays 300,3; "
         "| "},
        {"a cancelled finger may go on moving unseen", "a+1,1 | a!0,0 a>2,2 | a-2,2 | a+3,3",
         "0 began 1,1; | 0 cancelled 0,0; | | 0 began 3,3; | "},
        {"a mouse that only moves touches nothing", "a>1,1 | a-1,1", "| | "},
    };
    for (const auto& test : CASES) EXPECT_EQ(Play(test.Script), test.Seen) << test.What;
}

TEST(InputTest, TheEleventhFingerIsLeftOut) {
    Runtime runtime;
    // All eleven come down before the same frame; sources 1 to 10 find a place.
    for (uint64_t source = 1; source <= 11; ++source)
        Input::Touch(source, Input::eTouch::DOWN, {float(source), 0});
    runtime.Frame();
    EXPECT_EQ(Input::Fingers().size(), 10u);
    Input::Touch(1, Input::eTouch::UP, {1, 0});
    // The lifted finger is still listed in the frame of its end, so the count is read some frames
    // later.
    runtime.Frames(3);
    EXPECT_EQ(Input::Fingers().size(), 9u) << "the one left out stays out until it lets go";
    Input::Touch(11, Input::eTouch::UP, {11, 0});
    Input::Touch(11, Input::eTouch::DOWN, {11, 0});
    runtime.Frame();
    EXPECT_EQ(Input::Fingers().size(), 10u);
}

// A thumb that holds the device doesn't keep the other hand from answering grown-ups' questions; one that plays does.
TEST(InputTest, InSingleTouchModeARestingFingerGivesWay) {
    const struct {
        const char* What;
        float Way; // pixels a frame
        float Seconds;
        bool GivesWay;
        float Dpi = 0;
    } cases[] = {{"rests", 0, 0.6f, true},
                 {"trembles", 1, 0.6f, true},
                 {"trembles on a dense screen", 60, 0.6f, true, 400},
                 {"has just come", 0, 0.3f, false},
                 {"moves", 20, 0.6f, false}};
    for (const auto& test : cases) {
        Runtime runtime;
        const Input::SingleTouchMode one;
        Device::Edit().Dpi = test.Dpi;
        Input::Touch(1, Input::eTouch::DOWN, {100, 100});
        // At 60 frames a second, 0.6 seconds are 36 frames and 0.3 seconds are 18.
        for (int frame = 0; float(frame) < test.Seconds * 60; ++frame) {
            runtime.Frame();
            // A finger that should give way swings between two places, so its path never adds up.
            // The other ones go on in one direction: 20 pixels a frame end 700 pixels away after
            // 36 frames.
            const int steps = test.GivesWay ? frame % 2 : frame;
            Input::Touch(1, Input::eTouch::MOVE, {100 + test.Way * float(steps), 100});
        }
        Input::Touch(2, Input::eTouch::DOWN, {500, 500});
        runtime.Frames(3);
        ASSERT_EQ(Input::Fingers().size(), 1u) << test.What;
        // The moves change only x, so y tells which finger is left: 100 for the first, 500 for the
        // second.
        EXPECT_EQ(Input::Fingers()[0].Position.y, test.GivesWay ? 500 : 100) << test.What;
    }
}

TEST(InputTest, KeysGoDownAndAreReleasedOnce) {
    Runtime runtime;
    Input::Key(eKey::ESCAPE, true);
    Input::Key(eKey::ESCAPE, true); // a held key repeats itself
    runtime.Frame();
    EXPECT_TRUE(Input::WasPressed(eKey::ESCAPE) && Input::IsHeld(eKey::ESCAPE) &&
                !Input::WasReleased(eKey::ESCAPE));
    Input::Key(eKey::ESCAPE, true);
    runtime.Frame();
    EXPECT_TRUE(!Input::WasPressed(eKey::ESCAPE) && Input::IsHeld(eKey::ESCAPE));
    // Releases the held key without a Key call for it.
    Input::CancelAll();
    runtime.Frame();
    EXPECT_TRUE(Input::WasReleased(eKey::ESCAPE) && !Input::IsHeld(eKey::ESCAPE));
    Input::Key(eKey::ESCAPE, true);
    Input::Key(eKey::ESCAPE, false);
    runtime.Frame();
    EXPECT_TRUE(Input::WasPressed(eKey::ESCAPE) && Input::WasReleased(eKey::ESCAPE))
        << "nothing is lost in a slow frame";
}
