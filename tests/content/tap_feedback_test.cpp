// A tap on any character, animal or lamp changes the picture within 0.3 s; a second tap lights the lamp again. The game is played
// twice from the same seed, once without the taps, and the pictures around each target are compared.
#include "engine/graphics/picture.h"
#include "game_program.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <future>
#include <set>
#include <vector>

namespace {

// One stop of the game's tour. Script() turns it into steps, and the test walks the same table
// again to pair the pictures with their targets.
struct TestScene {
    const char* Steps; // from the house map to the scene
    float Wait;        // until all characters have arrived
    std::vector<const char*> Targets;
    int Size = 120; // of the compared pictures, in pixels: without parts of other targets
};

// The order matters: the tour starts in the play menu, the first entry leads to the main menu, and
// the second returns from there. The activities after them start from the play menu.
const TestScene SCENES[] = {
    {"tap HomeButton\nwait 0.6\ntap Panel/ConfirmButton\nview MAIN_MENU 20",
     1,
     {"Friends/Tobik", "Friends/Mirra", "Friends/Tibbet", "Moon", "Lantern", "Door", "Star3"}},
    {"tap PlayButton\nview PLAY_MENU 20",
     14,
     {"Tobik/Body/Head", "Mirra/Body/Head", "Tibbet/Body/Head", "KitchenLamp", "BathroomLamp",
      "TobikRoomLamp", "MirraRoomLamp"},
     80},
    {"activity BATH_TOBIK", 6, {"Tobik/Body/Head", "Duck", "Whale", "LampLeft", "LampRight"}},
    {"activity BATH_MIRRA", 6, {"Mirra/Body/Head"}},
    {"activity HANDS_WASHING", 6, {"Reflection/Body/Head", "Duck", "Lamp"}},
    {"activity TEETH_BRUSHING", 6, {"Tobik/Body/Head", "Lamp"}},
    {"activity DINNER_3", 12, {"Paw/Head", "TobikDay/Body/Head", "MirraDay/Body/Head"}},
    {"activity PYJAMAS", 6, {"Tobik/Body/Head", "Lamp"}},
    {"activity TIBBET", 6, {"Tobik/Head", "Cat/Head/Face", "Lamp"}, 260},
    {"activity CLEAN_UP_YOUR_ROOM", 6, {"Mirra/Body/Head", "Poked"}},
    {"activity CONSTELLATIONS",
     6,
     {"Stargazers/Tobik/Body/Head", "Stargazers/Mirra/Body/Head", "Stargazers/Tibbet/Body/Head"}},
    {"activity SHOOTING_STARS",
     6,
     {"Stargazers/Tobik/Body/Head", "Stargazers/Mirra/Body/Head", "Stargazers/Tibbet/Body/Head"}},
    {"activity STORY", 8, {"Bed/Mirra", "Bed/Tobik", "Bed/Tibbet"}},
    {"activity TEDDY", 9, {"TobikInBed/Head", "Tibbet/Body/Head"}},
    {"activity KISS_RUZI_RERID_TOBIK", 6, {"TobikInBed/Head"}},
    {"activity KISS_RUZI_RERID_MIRRA", 6, {"MirraInBed/Head"}},
    {"activity LULLABY", 6, {"MirraInBed/Head", "Lullaby/Tibbet", "Toy/Shape"}},
    {"activity SHEEP", 6, {"Bed/Head"}},
};

// Looks for "Lamp" anywhere in the path, case included: "LampLeft" and "KitchenLamp" count,
// "Lantern" does not.
bool IsLamp(const std::string& target) { return target.find("Lamp") != std::string::npos; }

// Both variants have the same picture lines with the same numbers. They differ only where one taps
// and the other waits.
std::string Script(bool isTapping) {
    std::string script = "scene PlayMenu\nseed 11\nview PLAY_MENU 20\n";
    int picture = 0;
    for (const TestScene& scene : SCENES) {
        const bool isActivity = std::string(scene.Steps).starts_with("activity");
        script += std::string(scene.Steps) + "\nwait " + std::to_string(scene.Wait) + "\n";
        for (const std::string target : scene.Targets) {
            // The wait takes the place of the tap, to keep both runs at the same moment of the
            // game. Otherwise moving figures alone would make the pictures differ.
            const std::string tap = isTapping ? "tap " + target : "wait 0.1";
            const auto capture = [&] {
                script += "picture " + std::to_string(picture++) + ".png " + target + " " +
                          std::to_string(scene.Size) + "\n";
            };
            // With 0.1 s for the tap this makes 0.25 s, within the promised 0.3 s.
            script += tap + "\nwait 0.15\n";
            capture();
            // Lets the reaction die down before the next target is touched.
            script += "wait 1.2\n";
            // A lamp takes two pictures, any other target one. The main menu's seven targets get 0
            // to 6, the three heads of the play menu 7 to 9, and KitchenLamp 10 and 11.
            if (!IsLamp(target)) continue;
            script += tap + "\nwait 1.2\n";
            capture();
        }
        // Leaving an activity has to be confirmed. The next entry can start only when the play
        // menu is back.
        if (isActivity) script += "back\nwait 0.6\ntap Panel/ConfirmButton\nview PLAY_MENU 20\n";
    }
    return script;
}

// The share of pixels that clearly differ, 0 to 1.
float Difference(const engine::Picture& a, const engine::Picture& b) {
    // Expects pictures of equal size with at least one pixel: the loop and the share go by the
    // first picture alone.
    size_t changed = 0;
    for (size_t i = 0; i < a.Pixels.size(); ++i) {
        const engine::Color32 x = a.Pixels[i], y = b.Pixels[i];
        // The bytes become int before the subtraction, so negative differences survive until abs.
        // A change of 20 in all three channels gives 60 and does not count; 21 in each gives 63
        // and does.
        changed += std::abs(x.r - y.r) + std::abs(x.g - y.g) + std::abs(x.b - y.b) > 60;
    }
    return float(changed) / float(a.Pixels.size());
}

TEST(TapFeedback, ChangesThePictureImmediately) {
    const TemporaryContent files({{"untouched.txt", Script(false)}, {"tapped.txt", Script(true)}});
    const auto play = [&](const std::string& name) {
        // Each run has its own saved data and picture folder, so the two can play at the same
        // time.
        const std::string folder = files.Folder() + "/" + name;
        return RunGame("--data " + folder + ".data --pictures " + folder + " --rehearse " + folder + ".txt");
    };
    // Runs on another thread while this one plays the tapped game. If an assertion ends the test
    // early, the future's destructor still waits for that run, and the files outlive it because
    // they were declared first.
    auto untouched = std::async(std::launch::async, play, "untouched");
    const GameRun tapped = play("tapped");
    ASSERT_EQ(tapped.ExitCode, 0) << tapped.Output;
    ASSERT_EQ(untouched.get().ExitCode, 0);
    int picture = 0;
    // Takes the next picture number at each call, so the calls below must follow the order of the
    // captures in Script(): one for a target, a second for a lamp.
    const auto change = [&] {
        const std::string name = "/" + std::to_string(picture++) + ".png";
        return Difference(engine::Picture::Load(files.Folder() + "/untouched" + name),
                          engine::Picture::Load(files.Folder() + "/tapped" + name));
    };
    for (const TestScene& scene : SCENES)
        for (const char* target : scene.Targets) {
            EXPECT_GT(change(), 0.02f) << scene.Steps << ": " << target;
            // The second picture comes after the second tap: the lamp must look again as in the
            // run where nobody touched it.
            if (IsLamp(target)) {
                EXPECT_LT(change(), 0.02f) << scene.Steps << ": " << target << " stays dark";
            }
        }
}

} // namespace
