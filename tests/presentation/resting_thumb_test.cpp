// A thumb that rests on the screen because it holds the device, in the real game: it must not block the other hand, nor
// trigger anything when it is lifted. The tested places are those where it once did.
#include "core/texts/text.h"
#include "flow/game_definitions.h"
#include "game_program.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

namespace {

struct Thumb {
    const char *Name, *Size, *Place;
};

class RestingThumb : public testing::TestWithParam<Thumb> {
protected:
    // "THUMB" in the steps puts the thumb down.
    void Play(const std::string& steps) {
        const auto& [name, size, place] = GetParam();
        const std::string folder = m_Files.Folder();
        m_Files.Write("script.txt",
                      "seed 5\n" + Plumo::ReplaceAll(steps, "THUMB", std::string("down 1 ") + place));
        const GameRun run =
            RunGame("--rehearse " + folder + "/script.txt --data " + folder + "/data --size " + size);
        EXPECT_EQ(run.ExitCode, 0) << run.Output;
    }

private:
    TemporaryContent m_Files;
};

} // namespace

TEST_P(RestingThumb, BlocksNoActivity) {
    std::string steps;
    for (const auto& [name, record] : Plumo::GameConstants::DefaultActivities())
        steps += "activity " + name + "\nTHUMB\nwait 1\nfinish " + name + "\nup 1\nwait 0.2\n";
    Play(steps);
}

TEST_P(RestingThumb, BlocksNoScreen) {
    // The thumb from the view before is lifted, a second one is put down and lifted, and a third one stays.
    const auto on = [](const std::string& view) {
        const std::string stays = "up 1\nwait 1\nview " + view + " 1\n";
        return "view " + view + " 60\nwait 1\n" + stays + "THUMB\nwait 3.5\n" + stays + "THUMB\nwait 1\n";
    };
    Play(on("LANDING_PAGE") + "tap ContinueButton\n" + on("MAIN_MENU") + "tap PlayButton\n" +
         on("PLAY_MENU") + "tap HomeButton\nwait 1\ntap ConfirmButton\n" + on("MAIN_MENU") +
         "tap SettingsButton\n" + on("AGE_GATE") + "answer right\n" + on("SETTINGS") +
         "tap Music/Toggle\ntap Voices/Toggle\n" + on("SETTINGS") +
         "expect saved MusicEnabled 0\nexpect saved VoiceoversEnabled 0\n" +
         "tap HomeButton\nview MAIN_MENU 5\n");
}

INSTANTIATE_TEST_SUITE_P(Places, RestingThumb,
                         // In the settings, these places are on the row of a switch.
                         testing::Values(Thumb{"OnAPuzzlesPiece", "1024x768", "100,560"},
                                         Thumb{"OnTheScrollbar", "1024x768", "931,400"},
                                         Thumb{"OnADrawersButton", "768x1024", "680,340"},
                                         Thumb{"OnALongPhone", "2400x1080", "2300,400"}),
                         [](const auto& info) { return info.param.Name; });
