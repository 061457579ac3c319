// The legal notice before the game starts, over several launches of the real program.
#include "game_program.h"
#include "servers/document_server.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

// The runs share one data folder, so each one knows what was confirmed before. The first script
// closes the notice, sees it again after a restart, confirms it, and then reaches the landing page
// directly. Opening the link leads through an age gate and back to the notice.
TEST(LegalNotice, IsShownOnceForEachMessageAndVersion) {
    const TemporaryContent files{
        {"resources/Configs/LegalPopup.json",
         R"({"Enabled": true, "TitleKey": "LEGAL_TITLE", "MessageKey": "LEGAL_MESSAGE",
            "ShowCloseButton": true, "Links": [{"Text": "SETTINGS_HELP_BUTTON", "URL": {"DEFAULT": "https://example.com"}}]})"},
        {"first.txt", R"(
view LEGAL_PROMPT 60
wait 0.5
tap SETTINGS_HELP_BUTTON
view AGE_GATE 10
wait 0.5
answer right
view WEB_PAGE 10
tap CloseWebPage
view LEGAL_PROMPT 5
wait 1
view LEGAL_PROMPT 1
tap CloseButton
view LANDING_PAGE 10
restart
# It was closed, not confirmed.
view LEGAL_PROMPT 60
wait 0.5
tap ConfirmButton
view LANDING_PAGE 10
wait 2
view LANDING_PAGE 1
restart
view LANDING_PAGE 60
)"},
        {"again.txt", "view LEGAL_PROMPT 60\n"},
        {"later.json", R"({"Version": "2.0"})"},
        {"changed/resources/Configs/LegalPopup.json",
         R"({"Enabled": true, "TitleKey": "LEGAL_TITLE", "MessageKey": "NO_MEMORY_POPUP_MSG"})"},
    };
    const std::string folder = files.Folder(), content = " --content " + folder;
    // The order matters, as the later runs only prove something once the notice has been
    // confirmed. The second run raises the version to 2.0 with the same message. The third has the
    // usual version again but another message, and each must bring the notice back.
    for (const std::string& options :
         {content + " --rehearse " + folder + "/first.txt",
          content + " --rehearse " + folder + "/again.txt --profile " + folder + "/later.json",
          content + "/changed --rehearse " + folder + "/again.txt"}) {
        const GameRun run =
            RunGame("--data " + folder + "/data" + options + " --content content --content build/content");
        EXPECT_EQ(run.ExitCode, 0) << options << run.Output;
    }
}

// The data server has the notice before the first launch.
TEST(LegalNotice, IsDownloadedBeforeTheFirstLaunchShowsIt) {
    const TemporaryContent documents{
        {"LegalPopup.json",
         R"({"Enabled": true, "TitleKey": "LEGAL_TITLE", "MessageKey": "LEGAL_MESSAGE"})"}};
    // Has to live until the game has ended, since the game fetches the notice from it while
    // running. The profile written below leads the game to this server.
    const DocumentServer server(documents.Folder());
    const TemporaryContent files{{"first.txt", "view LEGAL_PROMPT 60\n"}, {"profile.json", server.Profile()}};
    const std::string folder = files.Folder();
    // The data folder is new, so this is a first launch, and the test's own files contain no
    // notice.
    const GameRun run =
        RunGame("--content content --content build/content --data " + folder + "/data --profile " + folder +
                "/profile.json --rehearse " + folder + "/first.txt");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

// A notice with the rating board's logo, which is a link.
TEST(LegalNotice, OpensTheRatingBoardsPage) {
    // The ESRB value is a string that itself holds JSON, hence the escaped quotes. The script taps
    // the logo twice: with a network it opens the page, and without one a dialog appears instead.
    // Both ways must lead back to the notice, which can then be confirmed.
    const TemporaryContent files{
        {"resources/Configs/LegalPopup.json",
         R"({"Enabled": true, "TitleKey": "LEGAL_TITLE", "MessageKey": "LEGAL_MESSAGE",
            "ESRB": "{\"Show\": true, \"CanTap\": true, \"Url\": \"https://example.com/board\"}"})"},
        {"logo.txt", R"(
view LEGAL_PROMPT 60
wait 0.5
tap RatingBadge
view WEB_PAGE 10
expect event Logo Logo ESRB
expect text Address https://example.com/board
tap CloseWebPage
view LEGAL_PROMPT 10
wait 0.5
network off
wait 1
tap RatingBadge
view DIALOG_PROMPT 10
wait 0.5
tap ConfirmButton
view LEGAL_PROMPT 10
wait 0.5
tap ConfirmButton
expect event LegalPopup.ConfirmPressed
view LANDING_PAGE 10
)"}};
    const std::string folder = files.Folder();
    const GameRun run = RunGame("--content " + folder + " --content content --content build/content --data " +
                                folder + "/data --rehearse " + folder + "/logo.txt");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}
