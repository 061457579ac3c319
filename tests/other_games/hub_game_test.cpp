// The hub in the real game: as an advertisement after the launch, and opened with its button.
#include "core/documents/json.h"
#include "other_games/sampled_game.h"

using PlumoStudios::JsonUtilities::PlumoJson;

namespace {

class HubGame : public SampledGame {
protected:
    // Plays until the launch advertisement is shown over the title, then the steps.
    GameRun Play(const std::string& steps, const std::string& options = "") {
        return SampledGame::Play(
            "view LANDING_PAGE 30\nwait 6\ntap ContinueButton\nview MAIN_MENU 20\nwait 2\n" + steps, options);
    }
    // The names of the telemetry events, from the first one to the end of the advertisement.
    std::vector<std::string> Events(const char* first = "OpenInterstitial") const {
        std::ifstream file = Reports();
        std::vector<std::string> names;
        for (std::string line; std::getline(file, line);) {
            const engine::Value event = PlumoJson::jsonDecode(line);
            const std::string name = event["name"].ToText();
            const bool isPart = !names.empty() || name == first;
            if (event["call"].Is("logEvent") && isPart && name != "ABTest_DetailsSent") names.push_back(name);
            if (isPart && name == "CompleteAd") break;
        }
        return names;
    }
};

} // namespace

TEST_F(HubGame, HouseAdsOpenTheStoreBehindAGateAndAreReported) {
    const GameRun run =
        Play("tap Look\nview AGE_GATE 5\nwait 0.5\nanswer right\nview MAIN_MENU 5\n"
             "expect log id=com.plumo.aaa&utm_campaign=PLN_RUZ_TROW_P00_Img_Int_Interstitial\n"
             "tap Look\nwait 0.2\n" // the gate isn't repeated
             "tap Corner/CloseButton\nwait 1\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    EXPECT_THAT(Events(),
                testing::ElementsAre("OpenInterstitial", "TapCTAPLNHub", "OpenExitGate",
                                     "AgeGate.EXIT_SHAPE_IMAGE.Open", "AttemptGate", "AgeGate", "DEBUG",
                                     "CloseExitGate", "TapCTAPLNHub", "DEBUG", "CloseInterstitial",
                                     "CompleteAd.INTERSTITIAL.LAUNCH.PLUMONETWORKHUB",
                                     "CompleteAd.PLUMONETWORKHUB", "CompleteAd"));

    // The next launch shows another app, and downloads only its picture.
    m_Pictures.TakeRequests();
    EXPECT_EQ(Play("expect text Second Garden\n").ExitCode, 0);
    EXPECT_THAT(m_Pictures.TakeRequests(), testing::ElementsAre("/prod/BBB_Garden_Image_1400x788.png"));
}

TEST_F(HubGame, TheGameContinuesHoweverItCloses) {
    for (const char* end :
         {"back\n", "network off\n", "background 5\n", "tap Look\nwait 0.05\nnetwork off\n",
          "tap Look\nview AGE_GATE 5\nnetwork off\n", "tap Look\nview AGE_GATE 5\nbackground 5\n",
          "tap Look\nview AGE_GATE 5\nlink tobik://house\nview PLAY_MENU 20\ntap Corner/CloseButton\n"
          "wait 1\ntap HomeButton\ntap ConfirmButton\n",
          "tap Look\nview AGE_GATE 5\nback\nview MAIN_MENU 5\nback\n",
          "turn\nwait 0.5\ntap 545,442\nview AGE_GATE 5\nturn\nback\nview MAIN_MENU "
          "5\nback\n", // it fills the upright screen
          "fingers 5 20\nbackground 1\n"}) {
        const bool isWild = std::string_view(end).starts_with("fingers");
        const GameRun run =
            Play(std::string(end) +
                 (isWild ? "wait 1\n"
                         : "view MAIN_MENU 5\nwait 0.5\nback\nview DIALOG_PROMPT 5\ntap CancelButton\n"
                           "view MAIN_MENU 5\ntap PlayButton\nview PLAY_MENU 30\n"));
        EXPECT_EQ(run.ExitCode, 0) << end << run.Output;
        Forget();
    }
}

TEST_F(HubGame, TheButtonOpensTheHubAndReturns) {
    const std::string button = "HubButton(Clone)/Panel/Button";
    const GameRun run =
        Play("tap Corner/CloseButton\nwait 3\ntap " + button +
             "\nwait 1\ntap 279,502\nview AGE_GATE 5\nwait 0.5\nanswer right\nview MAIN_MENU 5\n"
             "tap Corner/CloseButton\nwait 2\ntap " +
             button +
             "\nwait 1\nback\nwait 2\n"
             "tap PlayButton\nview PLAY_MENU 30\nwait 4\ntap 951,694\n" // after the activities' names
             "wait 4\nexpect sound ROOMS_MENU_START_ENDPART_01\n"
             "tap " +
             button +
             "\nwait 1\nnetwork off\nwait 1\n"
             "choose\nplay\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    const std::string place = ".HUBBUTTON.MAINMENUHUBBUTTON.PLUMONETWORKHUB", hub = ".PLUMONETWORKHUB";
    EXPECT_THAT(Events("PlumoNetworkHubButton.ButtonTapped"),
                testing::ElementsAre("PlumoNetworkHubButton.ButtonTapped",
                                     testing::EndsWith("_Tapped"), // whichever icon it showed
                                     "ADDISPLAYREQUEST" + place, "ADDISPLAYREQUEST", "StartAd" + place,
                                     "StartAd" + hub, "StartAd", "ADIMPRESSION" + place, "ADIMPRESSION" + hub,
                                     "ADIMPRESSION", "OpenHub", "TapCTAPLNHub", "OpenExitGate",
                                     "AgeGate.EXIT_SHAPE_IMAGE.Open", "AttemptGate", "AgeGate", "DEBUG",
                                     "CloseExitGate", "CloseHub", "CompleteAd" + place, "CompleteAd" + hub,
                                     "CompleteAd"));
}

// The settings' gate may open at the moment when the hub appears, and lies below it then.
TEST_F(HubGame, TheGameContinuesWithAnotherGateBelow) {
    const GameRun run = Play("gate SHAPE\nview AGE_GATE 5\ntap Look\nwait 0.5\ntap Corner/CloseButton\n"
                             "wait 0.5\nback\nview MAIN_MENU 5\ntap PlayButton\nview PLAY_MENU 30\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

// A film disables the game's cameras, which the gate needs. The back key closes the topmost view. In landscape and portrait.
TEST_F(HubGame, TheGateCoversAPlayingFilm) {
    Change("PlumoNetworkHub.json", "\"Launch\", \"Type\": \"Interstitial\"",
           "\"Launch\", \"Type\": \"Video\"");
    for (const char* size : {"1024x768", "768x1024"}) {
        const GameRun run =
            Play("back\nwait 1\nexpect text Second Bakery\n" // the close button isn't there yet
                 "tap Look\nview AGE_GATE 5\nwait 0.5\nanswer right\nview MAIN_MENU 5\n"
                 "expect log id=com.plumo.aaa\nwait 4\nback\nwait 0.5\n"
                 "expect sound Tobik_KT_MUS_TitleScreenNightAmbiance\nback\nview DIALOG_PROMPT 5\ntap "
                 "CancelButton\nview MAIN_MENU 5\n",
                 std::string("--size ") + size);
        EXPECT_EQ(run.ExitCode, 0) << size << run.Output;
        Forget();
    }
    // The title's music waits until the film ends.
    const GameRun music = Play("tap Look\nview AGE_GATE 5\nwait 0.5\nback\nview MAIN_MENU 5\n"
                               "expect sound Tobik_KT_MUS_TitleScreenNightAmbiance\n");
    EXPECT_THAT(music.Output, testing::HasSubstr("no such clip plays"));
}

// An app with a web page instead of a store page, without the maker's branding, in portrait.
TEST_F(HubGame, AppsMayOpenAUrlInsteadOfTheStore) {
    Change("PlumoNetworkCreatives.json", "\"StoreKey\": \"com.plumo.aaa\"",
           "\"Url\": \"https://plumo.example/aaa\", \"HidoRizuvBranding\": true");
    const GameRun run = Play("tap Poster\nview AGE_GATE 5\nwait 0.5\nanswer right\nview MAIN_MENU 5\n"
                             "expect log https://plumo.example/aaa\nback\nwait 1\ntap PlayButton\n",
                             "--size 768x1024");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

TEST_F(HubGame, AppsWithoutPicturesAreSkipped) {
    Change("PlumoNetworkCreatives.json", "AAA_Bakery_Image", "AAA_Nothing");
    const GameRun run = Play("expect text Second Garden\n", "--size 1280x720");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    Forget();
    Change("PlumoNetworkCreatives.json", "_Image_", "_Nothing_");
    const GameRun none = Play("tap PlayButton\nview PLAY_MENU 30\n");
    EXPECT_EQ(none.ExitCode, 0) << none.Output;
    Forget();
    // A film that can't be loaded doesn't hide the game.
    Change("PlumoNetworkHub.json", "\"Launch\", \"Type\": \"Interstitial\"",
           "\"Launch\", \"Type\": \"Video\"");
    Change("PlumoNetworkCreatives.json", "_Film_", "_Nothing_");
    const GameRun dark = Play("tap PlayButton\nview PLAY_MENU 30\n");
    EXPECT_EQ(dark.ExitCode, 0) << dark.Output;
}

// A location without a campaign gets no response. After the timeout, the next request is processed.
TEST_F(HubGame, WithoutACampaignTheButtonAppearsAfterTheTimeout) {
    Change("PlumoNetworkHubCampaign.json", "\"Launch\", ", "");
    const GameRun run =
        Play("wait 12\ntap HubButton(Clone)/Panel/Button\nwait 1\ntap Corner/CloseButton\nwait 1\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

// Without the list, no app is blocked.
TEST_F(HubGame, WorksWithoutTheListOfBrands) {
    std::filesystem::remove(m_Samples.Folder() + "/PlumoNetworkDistribution.json");
    const GameRun run = Play("expect text Second Bakery\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

TEST_F(HubGame, TheButtonsGateIsConfigurable) {
    Change("PlumoNetworkHubButton.json", "\"UseButtonAgeGate\": false", "\"UseButtonAgeGate\": true");
    const std::string tap =
        "tap HubButton(Clone)/Panel/Button\nview MORE_APPS_BUTTON_VERIFICATION 5\nwait 0.5\n";
    const GameRun run =
        Play("tap Corner/CloseButton\nwait 3\n" + tap + "back\nview MAIN_MENU 5\nwait 2\n" + tap +
             "answer right\nview MAIN_MENU 5\nwait 2\ntap Corner/CloseButton\nwait 2\n" + tap +
             "back\nview MAIN_MENU 5\nwait 1\n"
             // It returns although the network was lost behind its gate.
             "tap PlayButton\nview PLAY_MENU 30\nwait 16\n" +
             tap + "network off\nwait 1\nnetwork on\nwait 1\nback\nview PLAY_MENU 5\nwait 1\n" + tap);
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

TEST_F(HubGame, PlannedAppsAskForInterestInsteadOfTheStore) {
    Change("PlumoNetworkCreatives.json", "\"Brand\": \"Tibbet\"", "\"CheckUserInterest\": true");
    const GameRun run =
        Play("tap Look\nview USER_INTEREST 5\nwait 0.5\nback\nview MAIN_MENU 5\n" // closed without an answer
             "tap Look\nview USER_INTEREST 5\nwait 0.5\ntap Yes\nwait 0.5\nview MAIN_MENU 5\n"
             "back\nwait 0.5\nexpect event CloseInterstitial early_concept_response like\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    EXPECT_EQ(run.Output.find("opens https"), std::string::npos);

    // The question outlives the hub.
    Forget();
    const GameRun late = Play("tap Look\nview USER_INTEREST 5\nwait 0.5\nnetwork off\nwait 0.5\ntap No\n"
                              "view MAIN_MENU 5\nwait 0.5\ntap PlayButton\nview PLAY_MENU 30\n");
    EXPECT_EQ(late.ExitCode, 0) << late.Output;
}

// The title waits for the answer to a question that outlives the advertisement before it, and opens as after a launch.
TEST_F(HubGame, TheTitleWaitsForTheQuestionAfterTheIntro) {
    Change("PlumoNetworkHub.json", "\"Launch\", \"Type\"", "\"IntroVideo\", \"Type\"");
    Change("PlumoNetworkHubCampaign.json", "\"Launch\", ", "\"IntroVideo\", ");
    Change("PlumoNetworkCreatives.json", "\"Brand\": \"Tibbet\"", "\"CheckUserInterest\": true");
    for (const char* end : {"network off\nwait 0.5\nnetwork on\n", "background 5\n"}) {
        const GameRun run = SampledGame::Play(
            "view LANDING_PAGE 30\nwait 6\ntap ContinueButton\nview ADVERTISEMENT_INTRO 5\nwait 1\ntap Look\n"
            "view USER_INTEREST 5\nwait 0.5\n" +
            std::string(end) +
            "tap No\nview MAIN_MENU 20\nexpect log Voice: WELCOME\ntap HubButton(Clone)/Panel/Button\n");
        EXPECT_EQ(run.ExitCode, 0) << end << run.Output;
        Forget();
    }
}

// With the sample configurations as they are, random touches open everything but the store.
TEST_F(HubGame, RandomTouchesNeverOpenTheStore) {
    m_Documents = std::make_unique<DocumentServer>(SAMPLES);
    for (const char* seed : {"1", "2", "3", "4", "5"}) {
        const GameRun run =
            SampledGame::Play("seed " + std::string(seed) + "\nview LANDING_PAGE 30\nwait 4\nfingers 2 60\n");
        EXPECT_EQ(run.ExitCode, 0) << run.Output;
        EXPECT_EQ(run.Output.find("opens http"), std::string::npos) << "with seed " << seed;
        EXPECT_FALSE(Events("OpenExitGate").empty()) << "no gate was opened with seed " << seed;
        Forget();
    }
}

TEST_F(HubGame, IsAbsentWithoutConfigurations) {
    TemporaryContent nothing;
    m_Documents = std::make_unique<DocumentServer>(nothing.Folder());
    EXPECT_EQ(Play("tap PlayButton\nview PLAY_MENU 30\n").ExitCode, 0);
    EXPECT_TRUE(m_Pictures.TakeRequests().empty());
}
