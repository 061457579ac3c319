// The drawer of the maker's other apps.
#include "core/documents/json_file.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/drawer/drawer.h"
#include "other_games/drawer/drawer_configuration.h"
#include "other_games/drawer/drawer_controller.h"
#include "other_games/drawer/drawer_item.h"
#include "other_games/drawer/drawer_tray.h"
#include "other_games/drawer/drawer_user_activity.h"
#include "other_games/network_game.h"
#include "platform/desktop_platform.h"
#include "presentation/scrolling/scroll_item_controller.h"
#include "presentation/widgets/ui_panel.h"
#include "servers/file_server.h"
#include "services/data_server.h"
#include "user/network_configuration.h"

#include <gmock/gmock.h>

using namespace Plumo::CrossPromo;
using Plumo::PlumoNetwork::PlumoNetworkCreativesConfiguration;
using PlumoStudios::Configurations::DynamicConfiguration;

TEST(Drawer, ReportsAndClearsItsSession) {
    // The closing event of a session in which nothing happened. It is compared before and after a
    // full session, and the second comparison shows that closing the page clears what was
    // collected.
    constexpr const char* UNTOUCHED =
        "CloseLandingPage list_apps_owned=NoApps nb_icons_tapped=0 list_icons_displayed=NoApps "
        "nb_icons_displayed=0 nb_apps_owned=0 list_icons_tapped=NoTap list_icons_tapped_details=NoTap "
        "campaign_name=NoTap nb_icons_tapped_owned=0 duration=0 drawer_displayed=false close_reason=Play "
        "early_concept_response=N/A position_game_tapped=NoTap connection_status=offline "
        "connection_type=No Connection";
    NetworkGame game;
    game.Run([&](engine::Runtime&) {
        NetworkGame::Report();
        // The connection is part of the event, so it is fixed here to make the text predictable.
        Plumo::SetReachability(engine::eReachability::NONE);
        DrawerUserActivity::ClosePLNLandingPage();
        EXPECT_EQ(TakeSentEvents(), UNTOUCHED);

        // The installed apps appear in the reports by their short names: com.plumo.bbb is BBB.
        engine::Device::Edit().InstalledApps = "com.plumo.bbb,com.plumo.ccc";
        NetworkGame::Start();
        // Discards the events sent so far, so that the comparison below begins with the drawer's
        // own.
        TakeSentEvents();
        const std::pair<const char*, const char*> FACTS[] = {
            {DrawerUserActivity::EntryPoint, "LandingPage"},
            {DrawerUserActivity::DrawerDisplayed, "true"},
            {DrawerUserActivity::Duration, "7"},
            {DrawerUserActivity::NbIconsDisplayed, "2"},
            {DrawerUserActivity::AppName, "BBB"},
            {DrawerUserActivity::ListIconsDisplayed, "AAA,BBB"}};
        for (const auto& [key, value] : FACTS) DrawerUserActivity::AddTelemetry(key, value);
        DrawerUserActivity::OpenPLNDrawer();
        // AAA isn't installed and BBB is. In the closing event the tapped icons name BBB alone, so
        // their number is 1, whereas the campaigns and the positions collect both rounds:
        // "PLN_XYZ,PLN_XYZ" and "1,2".
        for (const char* app : {"AAA", "BBB"}) {
            DrawerUserActivity::IconTapped(app, std::string(app) + "_Icon.png");
            DrawerUserActivity::AddDrawerAppTappedPosition(app[0] == 'A' ? "1" : "2");
            DrawerUserActivity::PromptStore("PLN_XYZ");
        }
        DrawerUserActivity::OpenPLNPromptDrawer();
        DrawerUserActivity::ClosePLNLandingPage();
        // Each event takes its own selection of the facts: app_name, for instance, is part of
        // OpenPLNPromptDrawer but not of the two others.
        EXPECT_EQ(
            TakeSentEvents(),
            "OpenPLNDrawer entry_point=LandingPage list_icons_displayed=AAA,BBB nb_icons_displayed=2 "
            "nb_apps_owned=2 list_apps_owned=BBB,CCC, "
            "OpenPLNPromptDrawer entry_point=LandingPage app_name=BBB list_icons_displayed=AAA,BBB "
            "nb_icons_displayed=2 app_currently_installed=true, "
            "CloseLandingPage list_apps_owned=BBB,CCC entry_point=LandingPage nb_icons_tapped=1 "
            "list_icons_displayed=AAA,BBB nb_icons_displayed=2 nb_apps_owned=2 list_icons_tapped=BBB "
            "list_icons_tapped_details=BBB_Icon.png campaign_name=PLN_XYZ,PLN_XYZ nb_icons_tapped_owned=1 "
            "duration=7 drawer_displayed=true close_reason=Play early_concept_response=N/A "
            "position_game_tapped=1,2 connection_status=offline connection_type=No Connection");
        // The installed apps belong to the record and not to the session, so closing the page
        // doesn't clear them. Without this line the owned apps would still be reported.
        NetworkGame::Record().ListOfInstalledApps.clear();
        DrawerUserActivity::ClosePLNLandingPage();
        EXPECT_EQ(TakeSentEvents(), UNTOUCHED);
    });
}

namespace {

// The configuration has the apps A to F and KVX; B is installed.
class DrawerApps : public testing::Test {
protected:
    void Run(const std::function<void(CrossPromoConfiguration&)>& play) {
        m_Game.Run([&](engine::Runtime&) {
            NetworkGame::Start();
            // This replaces whatever the start has put into the record, so that B is the one
            // installed app in all of these tests.
            NetworkGame::Record().ListOfInstalledApps = "B";
            // The creatives are loaded before the drawer's configuration, which drops apps that it
            // doesn't find among them. The entries with "x" merely make their apps known; A alone
            // has pictures, namely two.
            const auto creatives = DynamicConfiguration::Create<PlumoNetworkCreativesConfiguration>();
            creatives->LoadFromJsonString(R"({"Creatives": {"A": {"IconURI": [{"URI": "a1"}, {"URI": "a2"}]},
                "B": {"x": 1}, "C": {"x": 1}, "D": {"x": 1}, "E": {"x": 1}, "F": {"x": 1}, "KVX": {"x": 1}}})");
            play(*DynamicConfiguration::Create<CrossPromoConfiguration>());
        });
    }
    // Loads a configuration. Returns the apps in the drawer's order.
    static std::string Row(CrossPromoConfiguration& configuration, const std::string& document) {
        // The documents are passed without their outer braces. Loading goes into the same object
        // each time, so a test can observe what survives from one load to the next.
        const auto file = engine::Asset::Create<PlumoStudios::JsonUtilities::JSONFile>();
        file->ParseFromString("{" + document + "}");
        configuration.LoadFromJsonFile(*file);
        std::string row;
        for (const std::string& app : configuration.AppDetails) row += (row.empty() ? "" : " ") + app;
        return row;
    }
    NetworkGame m_Game;
};

} // namespace

TEST_F(DrawerApps, AreFilteredAndOrdered) {
    // B is installed, so it is left out unless ShowInstalledApps is set, and then it moves to the
    // end unless that is switched off. Unknown names, numbers and repetitions are dropped. KVX
    // goes to the fifth place, or to the end of a shorter row: from KVX A B C D E F, B moves back
    // first and KVX then follows A C D E. An unknown cycle type leaves the order alone.
    const std::pair<const char*, const char*> CASES[] = {
        {R"("Enabled": true)", ""},
        {R"("AppDetails": "A")", ""},
        {R"("AppDetails": ["A", "B", "nobody", 7, "C", "A"])", "A C"},
        {R"("AppDetails": ["B", "A", "C"], "ShowInstalledApps": true)", "A C B"},
        {R"("AppDetails": ["B", "A", "C"], "ShowInstalledApps": true, "ReprioritizeInstalledApps": false)",
         "B A C"},
        {R"("AppDetails": ["A", "C", "D", "E", "F"], "MaxNbIconToShow": 3)", "A C D"},
        {R"("AppDetails": ["A", "KVX", "C"])", "A C KVX"},
        {R"("AppDetails": ["KVX", "A", "B", "C", "D", "E", "F"], "ShowInstalledApps": true)",
         "A C D E KVX F B"},
        {R"("AppDetails": ["A", "C"], "CycleType": "Sideways")", "A C"},
    };
    // All cases share one configuration, so settings missing from a document must return to their
    // defaults. If the limit of 3 icons persisted, the later row of seven would be cut.
    Run([&](CrossPromoConfiguration& configuration) {
        for (const auto& [document, row] : CASES) EXPECT_EQ(Row(configuration, document), row) << document;
    });
}

TEST_F(DrawerApps, FollowTheCycleType) {
    const std::string apps = R"("AppDetails": ["A", "C", "D", "E"], "CycleType": )";
    Run([&](CrossPromoConfiguration& configuration) {
        // Every load within the session begins one app further on. The first begins with the
        // second app, and the fourth is back at A.
        for (const char* row : {"C D E A", "D E A C", "E A C D", "A C D E"})
            EXPECT_EQ(Row(configuration, apps + R"("SessionCycle")"), row);
        // Position 7 lies beyond the four apps, yet the row must be complete and begins with A.
        // The type is also recognized in lower case.
        Plumo::SaveManager::Instance().Save("PlumoNetworkDrawerAppPosition", 7);
        EXPECT_EQ(Row(configuration, apps + R"("resumecycle")"), "A C D E");
        // Stores the position reached, A, from which the next run goes on with C.
        configuration.SaveAppCycleSettings();
    });
    Run([&](CrossPromoConfiguration& configuration) {
        EXPECT_EQ(Row(configuration, apps + R"("ResumeCycle")"), "C D E A")
            << "the next run begins with the next app";
    });
}

TEST_F(DrawerApps, KeepTheSessionCountersOfLocations) {
    Run([](CrossPromoConfiguration& configuration) {
        // The orientation can be given by name or by number, and both mean TOP here. "Nowhere"
        // isn't an object and is dropped, so two locations remain.
        Row(configuration,
            R"("Locations": {"Here": {"MaxCountTrayOpenPerSession": 1, "TrayOrientation": "TOP"},
                                            "There": {"TrayOrientation": 1}, "Nowhere": 5})");
        auto& places = configuration.Locations;
        ASSERT_EQ(places.size(), 2u);
        EXPECT_EQ(places.at("Here").TrayOrientation, eScreenPosition::TOP);
        EXPECT_EQ(places.at("There").TrayOrientation, eScreenPosition::TOP);
        EXPECT_EQ(places.at("There").TrayHiddenUntilCount, 2);
        EXPECT_TRUE(places.at("Here").TrayCanStartOpen());
        // Sets the counters directly, as if the tray had started open once at both places. With a
        // maximum of 1, that uses up the session.
        for (auto& [name, place] : places) place.CurrentCountTrayStartedOpen = 1;
        // "Here" is loaded again and keeps its counter, so it can't start open any more. "There"
        // is missing from this document and is removed together with its counter; when it returns
        // below, it counts from 0.
        Row(configuration, R"("Locations": {"Here": {"MaxCountTrayOpenPerSession": 1}})");
        EXPECT_FALSE(places.at("Here").TrayCanStartOpen());
        Row(configuration, R"("Locations": {"There": {"MaxCountTrayOpenPerSession": 1}})");
        EXPECT_TRUE(places.at("There").TrayCanStartOpen()) << "the location was removed meanwhile";
    });
}

TEST_F(DrawerApps, NeedTheirPicturesMaskAndHighlight) {
    Run([](CrossPromoConfiguration& configuration) {
        Plumo::PlumoNetwork::PlumoNetworkService::Configuration()->BaseURI = "https://cdn/{0}";
        // A contributes two addresses and C none, as it has no pictures. The mask and the
        // highlight follow the icons, and all of them are completed with the base URL.
        Row(configuration, R"("AppDetails": ["A", "C"], "Mask": "m", "Highlight": "h")");
        EXPECT_THAT(configuration.TextureUris(), testing::ElementsAre("https://cdn/a1", "https://cdn/a2",
                                                                      "https://cdn/m", "https://cdn/h"));
    });
}

TEST(Drawer, CountsLaunchesAndWaitsForItsConfiguration) {
    NetworkGame game;
    // The three launches use one game, so the saved count goes on from one to the next.
    for (int launch = 1; launch <= 3; ++launch)
        game.Run([&](engine::Runtime&) {
            DataServer server;
            server.Start();
            // Initializing counts the launch, so the number is already raised when it is read
            // below.
            engine::Asset::Create<CrossPromoInitializer>()->Initialize();
            CrossPromoDrawer& drawer = CrossPromoDrawer::Instance();
            EXPECT_EQ(Plumo::SaveManager::Instance().Load("CrossPromoLaunchCount", 0), launch);
            int updates = 0;
            // The listener is added before any answer arrives, so no update can be missed.
            CrossPromoDrawer::ConfigurationUpdated.Add(&drawer, [&](auto&) { ++updates; });
            // A failed request must not make the drawer ready; the answers that follow still can.
            server.Fail("PlumoNetworkDrawer");
            EXPECT_FALSE(drawer.IsReady());
            // The same document arrives twice, but listeners are told once.
            for (int i = 0; i < 2; ++i)
                server.Answer("PlumoNetworkDrawer",
                              R"({"Locations": {"Here": {"SkipUntilSessionCount": 3}}})");
            EXPECT_TRUE(drawer.IsReady());
            EXPECT_EQ(updates, 1);
            // With SkipUntilSessionCount at 3, launches 1 and 2 are skipped and the third isn't. A
            // location without an entry isn't skipped either.
            EXPECT_EQ(drawer.ShouldSkipLocation("Here"), launch < 3);
            EXPECT_FALSE(drawer.ShouldSkipLocation("There"));
        });
    game.Run([](engine::Runtime&) {
        Plumo::SaveManager& saved = Plumo::SaveManager::Instance();
        // The counter starts again at 0 instead of growing to the largest int. The default of 7
        // tells a saved 0 from a missing value.
        saved.Save("CrossPromoGameLoopsCount", INT32_MAX - 1);
        CrossPromoDrawer::GameLoopCompleted();
        EXPECT_EQ(saved.Load("CrossPromoGameLoopsCount", 7), 0);
    });
}

TEST(Drawer, IsShownByTheRulesOfTheLocation) {
    using enum CrossPromoController::eState;
    // Without rules the tray is hidden until launch 2, so launch 1 begins hidden and shows later.
    // With TrayClosedUntilCount 2 and TrayOpenFrequency 3, launch 5 = 2 + 3 opens at once and
    // launch 6 doesn't. A frequency of 0 never opens it at once. Counting by GAME_LOOPS, launch 6
    // behaves like a first launch, because no loop was completed. A disabled or skipped location
    // stays hidden.
    const struct {
        int Launch;
        const char* Rules;
        CrossPromoController::eState State, Later; // at once, and after a while
    } CASES[] = {
        {1, "", HIDE_IMMEDIATE_WITHOUT_TRAY_BUTTON, SHOW},
        {2, "", SHOW, SHOW},
        {2, R"("Enabled": false)", HIDE_IMMEDIATE_WITHOUT_TRAY_BUTTON, HIDE_IMMEDIATE_WITHOUT_TRAY_BUTTON},
        {2, R"("SkipUntilSessionCount": 3)", HIDE_IMMEDIATE_WITHOUT_TRAY_BUTTON,
         HIDE_IMMEDIATE_WITHOUT_TRAY_BUTTON},
        {2, R"("TrayClosedUntilCount": 3)", HIDE_WITH_TRAY_BUTTON, SHOW},
        {5, R"("TrayClosedUntilCount": 2, "TrayOpenFrequency": 3)", SHOW, SHOW},
        {6, R"("TrayClosedUntilCount": 2, "TrayOpenFrequency": 3)", HIDE_WITHOUT_TRAY_BUTTON, SHOW},
        {6, R"("TrayOpenFrequency": 0)", HIDE_WITHOUT_TRAY_BUTTON, SHOW},
        {6, R"("FrequencyCountType": "GAME_LOOPS")", HIDE_IMMEDIATE_WITHOUT_TRAY_BUTTON, SHOW},
    };
    for (const auto& test : CASES) {
        SCOPED_TRACE(std::to_string(test.Launch) + " " + test.Rules);
        // A new game for each case, so that no saved counter reaches the next one.
        NetworkGame game;
        game.Content = {"content", "build/content"};
        game.Run([&](engine::Runtime& runtime) {
            // One less than wanted, because the start counts this launch itself. It has to be
            // saved before the first frames run.
            Plumo::SaveManager::Instance().Save("CrossPromoLaunchCount", test.Launch - 1);
            DataServer server;
            server.Start();
            runtime.Frames(3);
            CrossPromoDrawer& drawer = CrossPromoDrawer::Instance();
            server.Answer("PlumoNetworkDrawer",
                          std::string(R"({"DestroyCrossPromoOnDisable": false, "Locations": {"Here": {)") +
                              test.Rules + "}}}");
            drawer.Enable("Here");
            // The controller must exist in the hidden cases, too, since its state is what is
            // compared.
            const auto* controller = engine::Scenes::FindFirst<CrossPromoController>();
            ASSERT_TRUE(controller);
            EXPECT_EQ(controller->CurrentState(), test.State);
            // Long enough for a tray that was hidden at first to come out by itself.
            runtime.RunFor(16);
            EXPECT_EQ(controller->CurrentState(), test.Later);
        });
    }
}

TEST(Drawer, IsEnabledAtOneLocationAtATime) {
    NetworkGame game;
    game.Content = {"content", "build/content"};
    game.Run([](engine::Runtime& runtime) {
        DataServer server;
        server.Start();
        runtime.Frames(3);
        CrossPromoDrawer& drawer = CrossPromoDrawer::Instance();
        // Both locations set the hidden count to 0, since by default the tray would begin hidden
        // on this first launch.
        server.Answer("PlumoNetworkDrawer", R"({"DestroyCrossPromoOnDisable": false, "Locations": {
            "Here": {"TrayHiddenUntilCount": 0}, "There": {"TrayHiddenUntilCount": 0, "TrayOrientation": "TOP"}}})");
        LogCapture log(engine::eLogLevel::WARNING);
        drawer.Enable("Here");
        EXPECT_EQ(log.Take(), "");
        // Enabling the current location again, or an unknown one, leads to a warning with its name
        // and leaves the current location as it is.
        for (const char* place : {"Here", "Nowhere"}) {
            drawer.Enable(place);
            EXPECT_THAT(log.Take(), testing::HasSubstr("'" + std::string(place) + "'"));
            EXPECT_EQ(drawer.CurrentLocationName(), "Here");
        }
        // Changing to another known location works without calling Disable first: the old one is
        // disabled on the way, with a warning.
        drawer.Enable("There");
        EXPECT_THAT(log.Take(), testing::HasSubstr("Calling Disable() on Location 'Here'"));
        // The tray has to come to rest, because its position is taken below as the reference.
        runtime.RunFor(1);

        // Hiding and showing the whole drawer doesn't change its state.
        auto& tray = *engine::Scenes::FindFirst<CrossPromoUI>();
        EXPECT_TRUE(drawer.IsActive() && drawer.IsVisible());
        EXPECT_EQ(drawer.CurrentState(), CrossPromoController::eState::SHOW);
        // All three listeners write to one string, so their order is checked together with their
        // number.
        std::string told;
        drawer.TrayOpened.Add(&drawer, [&] { told += "opened "; });
        drawer.TrayClosed.Add(&drawer, [&] { told += "closed "; });
        drawer.OnCrossPromoControllerCloseAction.Add(&drawer, [&](const std::vector<std::string>& apps) {
            told += std::to_string(apps.size()) + " ";
        });
        const engine::SceneObject& panel = tray.Owner().FindInChildren<Plumo::UIPanel>()->Owner();
        const engine::Vector3 shown = panel.Position();
        drawer.SetVisible(false, false);
        EXPECT_FALSE(panel.IsActive() || drawer.IsVisible());
        drawer.SetVisible(true, false);
        // Right after it is made visible, the panel is still on its way; a second later it must be
        // back in exactly the same place.
        EXPECT_NE(panel.Position(), shown) << "it slides in";
        runtime.RunFor(1);
        EXPECT_EQ(panel.Position(), shown);
        tray.HideButtonFired();
        // The 0 is the size of the list handed to the close action: no app was tapped.
        EXPECT_EQ(told, "opened closed 0 ");
        drawer.Disable();
        EXPECT_FALSE(drawer.IsActive());
    });
}

// There are more icons than fit. Those without a picture are left out.
TEST(Drawer, ScrollsAutomaticallyWhenIdle) {
    FileServer pictures(SAMPLES "/files");
    NetworkGame game;
    game.Content = {"content", "build/content"};
    game.Run([&](engine::Runtime& runtime) {
        NetworkGame::Start();
        Plumo::PlumoNetwork::PlumoNetworkService::Configuration()->BaseURI = pictures.Url("/prod/{0}");
        std::string apps, names;
        // Makes the sixteen apps AAA to PPP. CCC alone names a picture that the server doesn't
        // have, so 15 items are expected in the list.
        for (char app = 'A'; app <= 'P'; ++app) {
            const std::string name(3, app), icon = app == 'C' ? "Nothing.png" : "AAA_Bakery_Icon_256x256.png";
            apps += (apps.empty() ? "\"" : ", \"") + name + R"(": {"IconURI": [{"URI": ")" + icon + "\"}]}";
            names += (names.empty() ? "\"" : ", \"") + name + "\"";
        }
        // The creatives have to be there before the configuration arrives, or its apps would be
        // dropped as unknown.
        const auto creatives = DynamicConfiguration::Create<PlumoNetworkCreativesConfiguration>();
        creatives->LoadFromJsonString("{\"Creatives\": {" + apps + "}}");
        DataServer server;
        server.Start();
        runtime.Frames(3);
        CrossPromoDrawer& drawer = CrossPromoDrawer::Instance();
        server.Answer("PlumoNetworkDrawer", "{\"AppDetails\": [" + names +
                                                R"(], "Locations": {"Here": {"TrayHiddenUntilCount": 0}}})");
        drawer.Enable("Here");
        auto* list = engine::Scenes::FindFirst<Plumo::ScrollItemController>();
        // The pictures come over a real connection, so the number of frames until the list can
        // scroll varies. The limit ends the wait if they never arrive.
        for (int frame = 0; frame < 600 && !list->IsScrollable(); ++frame) runtime.Frame();
        EXPECT_EQ(engine::Scenes::FindFirst<CrossPromoScrollData>()->Count(), 15);
        runtime.Frames(2);
        EXPECT_TRUE(list->IsScrolling()) << "the first time at once";
        // Hiding and showing the drawer ends the scrolling and starts the idle time anew.
        for (const bool isVisible : {false, true}) drawer.SetVisible(isVisible, true);
        // Checks both sides of the timeout: 0.5 before it the list still rests, and after one more
        // it is 0.5 past it and scrolls.
        runtime.RunFor(CrossPromoController::SCROLL_TIMEOUT - 0.5f);
        EXPECT_FALSE(list->IsScrolling());
        runtime.RunFor(1);
        EXPECT_TRUE(list->IsScrolling());
    });
}
