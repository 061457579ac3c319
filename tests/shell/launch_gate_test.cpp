// The gate of builds that need the device's storage, and the store's expansion files.
#include "engine/host/preferences.h"
#include "engine/objects/scenes.h"
#include "game_program.h"
#include "log_capture.h"
#include "platform/desktop_platform.h"
#include "services/saving/test_installation.h"
#include "shell/launch/obb_downloader.h"

#include <gtest/gtest.h>

using engine::Device;

// Each case plays one launch until the game's scene appears or the program wants to quit. On a
// first launch without permission the player sees three explanations before the program quits.
// Later launches show one, or two with expansion files.
TEST(LaunchGate, LoadsTheGameOrQuits) {
    const struct {
        bool UsesExpansionFiles, IsFirstLaunch;
        int Refusals; // before the permission is given; -1: never
        int Alerts;   // until the game begins or ends
    } CASES[] = {
        {false, true, 0, 0},   {false, true, -1, 3}, {false, true, 1, 1}, {false, true, 2, 2},
        {false, false, -1, 1}, {true, true, 0, 0},   {true, true, -1, 3}, {true, false, -1, 2},
    };
    for (const auto& test : CASES) {
        SCOPED_TRACE(testing::Message() << test.UsesExpansionFiles << test.IsFirstLaunch << test.Refusals);
        TestInstallation installation;
        installation.AddContent(
            "scenes/Gate.json",
            std::string(R"({"objects": [{"name": "Gate", "components": [{"type": "OBBDownloaderView",
                                    "m_TargetedView": "Game", "m_UseAPKExpansionFiles": )") +
                (test.UsesExpansionFiles ? "true" : "false") + "}]}]}");
        // The object Tobik marks the game's scene, so finding it proves that the gate led there.
        installation.AddContent("scenes/Game.json", R"({"objects": [{"name": "Tobik"}]})");
        // Saving this value in an earlier run makes the launch under test count as a later one.
        if (!test.IsFirstLaunch)
            installation.Run([](Plumo::SaveManager& saved) { saved.Save("INITIAL_EXPLANATION_KEY", false); });
        engine::Runtime runtime(installation.Options());
        Device::Edit().GrantsPermissions = test.Refusals == 0;
        // Set up before the scene loads, so that an explanation shown during loading is counted
        // too.
        LogCapture log;
        engine::Scenes::Load("Gate");
        int alerts = 0;
        // The limit of 600 frames turns a gate that neither loads nor quits into a failed check
        // instead of an endless loop.
        for (int frame = 0; frame < 600 && !engine::Runtime::WantsToQuit() && !engine::Scenes::Find("Game");
             ++frame) {
            alerts += log.Take().find("alert: \"Not All") != std::string::npos;
            // The permission is given once the number of explanations equals Refusals. With 2, it
            // stays refused through the first explanation and is granted after the second. With -1
            // the two are never equal, so it is never given.
            if (alerts == test.Refusals) Device::Edit().GrantsPermissions = true;
            runtime.Frame();
        }
        EXPECT_EQ(alerts, test.Alerts);
        EXPECT_EQ(engine::Runtime::WantsToQuit(), test.Refusals < 0);
        // Some frames for the change of scenes: the gate's object has to be gone when the game's
        // is there. After a refusal it is the other way round.
        runtime.Frames(3);
        EXPECT_EQ(engine::Scenes::FindObject("Gate") == nullptr, test.Refusals >= 0);
        EXPECT_EQ(engine::Scenes::FindObject("Tobik") != nullptr, test.Refusals >= 0);
    }
}

// A script in the locale decides before the region does: zh_HK with Hans gets the simplified text.
// German works for Austria too, and Japanese, which has no text here, falls back to English.
TEST(LaunchGate, UsesTheDevicesLanguage) {
    const std::pair<const char*, const char*> CASES[] = {{"zh_TW", "並非所有"},
                                                         {"zh_CN_#Hans", "还有必要"},
                                                         {"zh_HK_#Hans", "还有必要"},
                                                         {"de_AT", "Nicht alle"},
                                                         {"ja_JP", "Not All"}};
    for (const auto& [locale, title] : CASES) {
        TestInstallation installation;
        installation.AddContent(
            "scenes/Gate.json",
            R"({"objects": [{"name": "Gate", "components": [{"type": "OBBDownloaderView"}]}]})");
        engine::Runtime runtime(installation.Options());
        // The explanation appears only if the permission is refused. Both settings have to be made
        // before the scene loads, because the log is read right after that, without running a
        // frame.
        Device::Edit().GrantsPermissions = false;
        Device::Edit().Locale = locale;
        LogCapture log;
        engine::Scenes::Load("Gate");
        EXPECT_NE(log.Take().find(title), std::string::npos) << locale;
    }
}

// In the real program: the permission is refused first, and given after the second explanation.
TEST(LaunchGate, LeadsIntoTheRealGame) {
    // One folder holds the device's profile, the saved data and the script. The script waits for
    // the explanation in the log before it turns the permissions on, so the gate is really seen
    // refusing first.
    TemporaryContent files({{"profile.json", R"({"GrantsPermissions": false})"},
                            {"data/preferences", "int\tInitialization.SceneLoader.IsEnabled\t0\n"},
                            {"script.txt", "scene LaunchGate\n"
                                           "expect log needs the storage permission\n"
                                           "permissions on\n"
                                           "view LANDING_PAGE 30\n"}});
    const GameRun run = RunGame("--data " + files.Folder() + "/data --profile " + files.Folder() +
                                "/profile.json --rehearse " + files.Folder() + "/script.txt");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

// The same call is made twice. Without a file it fails with a reason, and once the file is in
// place it succeeds.
TEST(OBBDownloader, FindsOrDownloadsItsFiles) {
    TestInstallation installation;
    engine::Runtime runtime(installation.Options());
    auto& downloader = Plumo::OBBDownloader::Instance();
    std::string told;
    engine::Object owner;
    downloader.m_DownloadSucceeded = {&owner, [&] { told = "done"; }};
    downloader.m_DownloadFailed = {&owner, [&](const std::string& reason) { told = reason; }};
    downloader.DownloadOBB();
    runtime.Frames(2);
    EXPECT_EQ(told, "FETCHING_URL");
    // The name follows Android's pattern for expansion files: main, the version number and the
    // package name. No patch file is written, so the path of the patch stays empty below.
    engine::Files::Write("external/obb/main.1.com.example.game.obb", "x");
    downloader.DownloadOBB();
    EXPECT_EQ(told, "done");
    EXPECT_EQ(downloader.GetPatchOBBPath(downloader.GetExpansionFilePath()), "");
}
