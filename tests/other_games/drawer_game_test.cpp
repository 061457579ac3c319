// The drawer on the landing page of the real game.
#include "other_games/sampled_game.h"

#include <regex>

namespace {

// The tests run the game with a script of steps and judge it by its exit code, its output, or the
// files it leaves behind.
class DrawerGame : public SampledGame {
protected:
    // The steps in before run ahead of the landing page, for example to cut the network before the
    // page appears. The parts are simply joined, so each must end with a line break. Without the
    // qualification, this method would call itself.
    GameRun Play(const std::string& steps, const std::string& before = "") {
        return SampledGame::Play(before + "view LANDING_PAGE 30\nwait 2\n" + steps);
    }
    // The drawer's telemetry events in short form: "DisplayCrossPromoDrawer startOpen".
    std::vector<std::string> Events() const {
        // The second group is optional: an event with neither property is listed by its name
        // alone, and one with "position_game_tapped":"1,1" becomes "CloseLandingPage 1,1". The raw
        // string needs its delimiter because the pattern itself contains a bracket followed by a
        // quote.
        static const std::regex EVENT(
            R"re("name":"(\w*(?:Drawer|ExitGate|LandingPage))"(?:.*"(?:open_reason|position_game_tapped)":"([\w,]+)")?)re");
        std::ifstream file = Reports();
        std::vector<std::string> events;
        std::smatch match;
        // One event is taken from a line at most. The match refers into line, so its parts are
        // copied before the next line is read.
        for (std::string line; std::getline(file, line);)
            if (std::regex_search(line, match, EVENT))
                events.push_back(match[1].str() + (match[2].matched ? " " + match[2].str() : ""));
        return events;
    }
};

} // namespace

TEST_F(DrawerGame, IconsOpenTheStoreBehindAGateAndAreReported) {
    const GameRun run = Play("tap AppIcon\nview AGE_GATE 5\nwait 0.5\nanswer right\nview LANDING_PAGE 5\n"
                             "expect log utm_campaign=PLN_RUZ_TROW_P00_Ico_Dra_LandingPage\n"
                             "tap Tab\nwait 1\ntap Tab\nwait 1\n" // closes it and opens it again
                             "tap AppIcon\nwait 0.5\n"            // the gate isn't repeated
                             "view LANDING_PAGE 5\ntap ContinueButton\nview MAIN_MENU 10\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    // The list must match completely and in order. The gate's events occur once although an icon
    // is tapped twice, the position is given for both taps as "1,1", and the reason changes from
    // startOpen to player after the tab was used.
    EXPECT_THAT(Events(),
                testing::ElementsAre(
                    "DisplayCrossPromoDrawer startOpen", "OpenPLNDrawer", "TapIconCrossPromoDrawer",
                    "OpenExitGate", "OpenPLNPromptDrawer", "CloseExitGate", "CloseCrossPromoDrawer startOpen",
                    "DisplayCrossPromoDrawer player", "OpenPLNDrawer", "TapIconCrossPromoDrawer",
                    "OpenPLNPromptDrawer", "CloseLandingPage 1,1", "CloseCrossPromoDrawer player"));
}

// One of four pictures can be guessed. The configuration can set a question that is answered with digits.
TEST_F(DrawerGame, TheGatesQuestionIsConfigurable) {
    m_Samples.Write(
        "AgeGate.json",
        R"({"AgeGateOverrides": [{"Location": "LandingPage", "OverrideChallengeType": "MULTIPLICATION"}]})");
    // The step "answer right" is the same as for pictures, so the expected event is what tells
    // that a multiplication was asked.
    const GameRun run =
        Play("wait 3\ntap AppIcon\nview AGE_GATE 5\nwait 0.5\nanswer right\nview LANDING_PAGE 5\n"
             "expect event AgeGate type MULTIPLICATION\nexpect log utm_campaign=\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

TEST_F(DrawerGame, AutomaticAdvertisementsAreCounted) {
    EXPECT_EQ(Play("wait 4\ntap ContinueButton\nview MAIN_MENU 10\nwait 3\n").ExitCode, 0);
    // The preferences are read after the game has ended, so this checks what was saved and not
    // merely what was counted in memory.
    std::ifstream file = Saved("preferences");
    const std::string saved(std::istreambuf_iterator<char>(file), {});
    EXPECT_NE(saved.find("\"TotalAdsSeen\": 1"), saved.npos) << "the title begins with one";
}

TEST_F(DrawerGame, TheGameContinuesHoweverItCloses) {
    // The drawer is closed by its button, by a lost connection, by leaving the game, or by a drag
    // to the right; two cases do it with a gate in front.
    for (const char* end :
         {"tap Edge/Tray/CloseButton\n", "network off\nwait 0.5\nnetwork on\nwait 1\n", "background 5\n",
          "tap AppIcon\nview AGE_GATE 5\nnetwork off\nwait 1\nback\nview LANDING_PAGE 5\n",
          "tap AppIcon\nview AGE_GATE 5\nback\nview LANDING_PAGE 5\nback\nview DIALOG_PROMPT 5\ntap "
          "CancelButton\n"
          "view LANDING_PAGE 5\n",
          "drag 200,60 600,60 0.2\n"}) {
        // After a stay in the background the script expects the main menu without a tap; in the
        // other cases the landing page is still there and has to be left with its button.
        const bool hasLeft = std::string_view(end).starts_with("background");
        const GameRun run = Play(std::string(end) + (hasLeft ? "" : "wait 0.5\ntap ContinueButton\n") +
                                 "view MAIN_MENU 20\nwait 2\n");
        EXPECT_EQ(run.ExitCode, 0) << end << run.Output;
        Forget();
    }
}

// When the game is left while a gate covers the page, the next view replaces both at once.
TEST_F(DrawerGame, ClosesWithItsPageBelowAGate) {
    // The replacement begins with the text that it replaces, so the setting stays and two more
    // follow it.
    Change(
        "AdvertisementHelper.json", "\"Enabled\": true",
        "\"Enabled\": true, \"AdvertisementWarningEnabled\": true, \"WarningViewAction\": \"MESSAGE_BOX\"");
    const GameRun run = Play("tap AppIcon\nview AGE_GATE 5\nbackground 5\nview DIALOG_PROMPT 5\nback\n"
                             "view MAIN_MENU 5\ntap Edge/Tray/CloseButton\n");
    // The last step is meant to fail, and its message proves that the drawer is gone. If an
    // earlier step failed, this message would be missing, so the test would fail, too.
    EXPECT_THAT(run.Output, testing::HasSubstr("there is no active object \"Edge/Tray/CloseButton\""));
}

TEST_F(DrawerGame, AppearsWhenItsConfigurationArrivesLate) {
    // The page opens offline, and the drawer's configuration can arrive only after the network is
    // back. Tapping an icon then shows that the drawer still appeared.
    const GameRun run = Play("network on\nexpect log PlumoNetworkDrawer\nwait 3\n"
                             "tap AppIcon\nview AGE_GATE 5\n",
                             "network off\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

TEST_F(DrawerGame, PlannedAppsAskForInterestInsteadOfTheStore) {
    Change("PlumoNetworkCreatives.json", "\"Brand\": \"Tibbet\"", "\"CheckUserInterest\": true");
    // Without the gate, the tap leads directly to the question about interest.
    Change("PlumoNetworkDrawer.json", "\"ShowAgeGate\": true", "\"ShowAgeGate\": false");
    const GameRun run =
        Play("tap AppIcon\nview USER_INTEREST 5\nwait 0.5\ntap No\nview LANDING_PAGE 5\nwait 0.5\n"
             "tap ContinueButton\nview MAIN_MENU 10\n"
             "expect event CloseLandingPage early_concept_response dislike\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    // The answer is reported as a dislike, and no address may have been opened on the way.
    EXPECT_EQ(run.Output.find("opens https"), std::string::npos);
}

TEST_F(DrawerGame, IsHiddenWithoutPictures) {
    // The pictures' names now lead to no file, so no icon can be shown.
    Change("PlumoNetworkCreatives.json", "_Icon_", "_Nothing_");
    EXPECT_THAT(Play("wait 3\ntap Edge/Tray/CloseButton\n").Output,
                testing::HasSubstr("there is no active object \"Edge/Tray/CloseButton\""));
}

// The tray is off the screen, but the button on its edge would still be visible.
TEST_F(DrawerGame, IsInvisibleWithoutALocation) {
    // The network returns only when the main menu is open, so the configuration arrives after the
    // landing page has closed. Here, too, the failing tap is the expected result.
    const GameRun run = Play("tap ContinueButton\nview MAIN_MENU 20\nnetwork on\n"
                             "expect log PlumoNetworkDrawer\ntap Edge/Tray/CloseButton\n",
                             "network off\n");
    EXPECT_THAT(run.Output, testing::HasSubstr("there is no active object \"Edge/Tray/CloseButton\""));
}
