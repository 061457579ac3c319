// The maker's other games in the real program, with the sample documents and pictures served.
#include "game_program.h"
#include "pack.h"
#include "persistence/json.h"
#include "servers/document_server.h"
#include "servers/file_server.h"

#include <gmock/gmock.h>

#include <sstream>

using PlumoStudios::JsonUtilities::PlumoJson;

namespace {

// Starts the whole program with a written script and judges it by its exit code, by the events it
// saved and by the pictures it asked for. Play writes the profile and the script anew but keeps
// the data folder, so a second call in one test behaves like the next launch. Events then reads
// the saved reports back. The two servers stand in for the network: one provides the documents,
// the other the pictures.
class HubGame : public testing::Test {
protected:
    // Plays on from the title, with the advertisement of the launch on it.
    GameRun Play(const std::string& steps) {
        // Written at each launch, because it carries the address of the picture server and comes
        // from the document server that is set at that moment.
        m_Files.Write("profile.json",
                      m_Documents->Profile({{"PlumoNetworkSettings.m_ContentUrl", m_Pictures.Url("")}}));
        m_Files.Write(
            "script.txt",
            "seed 7\nview LANDING_PAGE 30\nwait 6\ntap ContinueButton\nview MAIN_MENU 20\nwait 2\n" + steps);
        return RunGame("--data " + m_Files.Folder() + "/data --profile " + m_Files.Folder() +
                       "/profile.json --rehearse " + m_Files.Folder() + "/script.txt");
    }
    // The names of what was reported, from one of them to the end of the advertisement. What tells about the A/B tests
    // comes with the server's answers.
    std::vector<std::string> Events(const char* first = "OpenInterstitial") const {
        // If the program saved no events, the file can't be opened and the list stays empty.
        std::ifstream file(m_Files.Folder() + "/data/Analytics/events.jsonl");
        std::vector<std::string> names;
        for (std::string line; std::getline(file, line);) {
            const engine::Value event = PlumoJson::jsonDecode(line);
            const std::string name = event["name"].ToText();
            // Looks at the name added before, so the final CompleteAd is still in the list. Longer
            // names such as CompleteAd.PLUMONETWORKHUB don't end it, since the whole name has to
            // match.
            if (!names.empty() && names.back() == "CompleteAd") break;
            // Until the first name has been found nothing else is taken. After it each logged
            // event counts except the one about the A/B tests.
            if (event["call"].Is("logEvent") && name != "ABTest_DetailsSent" &&
                (!names.empty() || name == first))
                names.push_back(name);
        }
        return names;
    }

    Pack m_Files;
    std::unique_ptr<DocumentServer> m_Documents = std::make_unique<DocumentServer>(SAMPLES);
    FileServer m_Pictures{SAMPLES "/files"};
};

} // namespace

TEST_F(HubGame, AHouseAdLeadsThroughTheGateToTheStoreAndReportsItInOrder) {
    // The second tap goes to the store without the gate, so the events hold TapCTAPLNHub twice but
    // OpenExitGate once.
    const GameRun run =
        Play("tap Look\nview AGE_GATE 5\nwait 0.5\nanswer right\nview MAIN_MENU 5\n"
             "expect log id=com.plumo.aaa&utm_campaign=PLN_RUZ_TROW_P00_Img_Int_Interstitial\n"
             "tap Look\nwait 0.2\n" // asked once is enough
             "tap Corner/CloseButton\nwait 1\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    EXPECT_THAT(Events(),
                testing::ElementsAre("OpenInterstitial", "TapCTAPLNHub", "OpenExitGate",
                                     "AgeGate.EXIT_SHAPE_IMAGE.Open", "AttemptGate", "AgeGate", "DEBUG",
                                     "CloseExitGate", "TapCTAPLNHub", "DEBUG", "CloseInterstitial",
                                     "CompleteAd.INTERSTITIAL.LAUNCH.PLUMONETWORKHUB",
                                     "CompleteAd.PLUMONETWORKHUB", "CompleteAd"));

    // The next launch shows another app, whose picture alone is asked for.
    m_Pictures.TakeQuestions();
    EXPECT_EQ(Play("expect text Second Garden\n").ExitCode, 0);
    // The questions of the first launch were taken away before, so this sees those of the second
    // alone.
    EXPECT_THAT(m_Pictures.TakeQuestions(), testing::ElementsAre("/prod/BBB_Garden_Image_1400x788.png"));
}

TEST_F(HubGame, HoweverItEndsTheGameGoesOnAsBefore) {
    // The advertisement is interrupted at different stages: while it is open, just after the tap,
    // at the gate, and after the gate was left with back.
    for (const char* end :
         {"back\n", "network off\n", "background 5\n", "tap Look\nwait 0.05\nnetwork off\n",
          "tap Look\nview AGE_GATE 5\nnetwork off\n", "tap Look\nview AGE_GATE 5\nbackground 5\n",
          "tap Look\nview AGE_GATE 5\nback\nview MAIN_MENU 5\nback\n", "fingers 5 20\nbackground 1\n"}) {
        // Random fingers can lead to any view, so for them it is enough that the program ends
        // properly. The other cases must still reach the play menu.
        const bool isWild = std::string_view(end).starts_with("fingers");
        const GameRun run =
            Play(std::string(end) +
                 (isWild ? "wait 1\n"
                         : "view MAIN_MENU 5\nwait 0.5\nback\nview DIALOG_PROMPT 5\ntap CancelButton\n"
                           "view MAIN_MENU 5\ntap PlayButton\nview PLAY_MENU 30\n"));
        EXPECT_EQ(run.ExitCode, 0) << end << run.Output;
        // The next case needs a first launch again. With the old data another app would be
        // advertised.
        std::filesystem::remove_all(m_Files.Folder() + "/data");
    }
}

TEST_F(HubGame, TheButtonOpensTheHubAndIsThereAgain) {
    const std::string button = "HubButton(Clone)/Panel/Button";
    // The hub is opened three times and left in three ways: with its close button after a visit to
    // the gate, with back, and on the play menu by losing the network.
    const GameRun run =
        Play("tap Corner/CloseButton\nwait 3\ntap " + button +
             "\nwait 1\ntap 279,502\nview AGE_GATE 5\nwait 0.5\nanswer right\nview MAIN_MENU 5\n"
             "tap Corner/CloseButton\nwait 2\ntap " +
             button +
             "\nwait 1\nback\nwait 2\n"
             "tap PlayButton\nview PLAY_MENU 30\nwait 7\ntap " +
             button +
             "\nwait 1\nnetwork off\nwait 1\n"
             "choose\nplay\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    const std::string place = ".HUBBUTTON.MAINMENUHUBBUTTON.PLUMONETWORKHUB", hub = ".PLUMONETWORKHUB";
    // Covers the first opening, as the list ends at its CompleteAd. The later two are checked by
    // the exit code of the script.
    EXPECT_THAT(Events("DisplayPLNButton"),
                testing::ElementsAre("DisplayPLNButton", "PlumoNetworkHubButton.ButtonServed",
                                     "PlumoNetworkHubButton.ButtonTapped", "PlumoNetworkHubButton.AAA_Tapped",
                                     "ADDISPLAYREQUEST" + place, "ADDISPLAYREQUEST", "StartAd" + place,
                                     "StartAd" + hub, "StartAd", "ADIMPRESSION" + place, "ADIMPRESSION" + hub,
                                     "ADIMPRESSION", "OpenHub", "TapCTAPLNHub", "OpenExitGate",
                                     "AgeGate.EXIT_SHAPE_IMAGE.Open", "AttemptGate", "AgeGate", "DEBUG",
                                     "CloseExitGate", "CloseHub", "CompleteAd" + place, "CompleteAd" + hub,
                                     "CompleteAd"));
}

TEST_F(HubGame, WithoutDocumentsNothingOfItIsThere) {
    Pack nothing;
    // Has to happen before Play, which asks this server for the profile.
    m_Documents = std::make_unique<DocumentServer>(nothing.Folder());
    EXPECT_EQ(Play("tap PlayButton\nview PLAY_MENU 30\n").ExitCode, 0);
    EXPECT_TRUE(m_Pictures.TakeQuestions().empty());
}
