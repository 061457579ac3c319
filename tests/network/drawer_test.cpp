// The drawer of the maker's other apps.
#include "network/drawer/drawer_user_activity.h"
#include "network/network_game.h"
#include "platform/platform_answers.h"

#include <gtest/gtest.h>

using Plumo::CrossPromo::DrawerUserActivity;

// Follows one visit to the drawer from its facts to its reports. Facts are added one at a time,
// taps and store prompts add more, and opening or closing sends an event built from what has been
// gathered. Closing also ends the visit, so a second closing has to report the same defaults as
// one without any visit.
TEST(Drawer, AVisitIsReportedAndForgotten) {
    constexpr const char* UNTOUCHED =
        "CloseLandingPage list_apps_owned=NoApps nb_icons_tapped=0 list_icons_displayed=NoApps "
        "nb_icons_displayed=0 nb_apps_owned=0 list_icons_tapped=NoTap list_icons_tapped_details=NoTap "
        "campaign_name=NoTap nb_icons_tapped_owned=0 duration=0 drawer_displayed=false close_reason=Play "
        "early_concept_response=N/A position_game_tapped=NoTap connection_status=offline "
        "connection_type=No Connection";
    NetworkGame game;
    game.Run([&](engine::Runtime&) {
        NetworkGame::Report();
        // Fixes the two connection fields at the end of the closing report, whatever network the
        // machine has.
        Plumo::SetReachability(engine::eReachability::NONE);
        DrawerUserActivity::ClosePLNLandingPage();
        EXPECT_EQ(Sent(), UNTOUCHED);

        // Set before the start, which turns the package names into the short names BBB and CCC of
        // the reports.
        engine::Device::Edit().InstalledApps = "com.plumo.bbb,com.plumo.ccc";
        NetworkGame::Start();
        // Throws away what the start itself reported, so that the comparison below begins with the
        // drawer.
        Sent();
        const std::pair<const char*, const char*> FACTS[] = {
            {DrawerUserActivity::EntryPoint, "LandingPage"},
            {DrawerUserActivity::DrawerDisplayed, "true"},
            {DrawerUserActivity::Duration, "7"},
            {DrawerUserActivity::NbIconsDisplayed, "2"},
            {DrawerUserActivity::AppName, "BBB"},
            {DrawerUserActivity::ListIconsDisplayed, "AAA,BBB"}};
        for (const auto& [key, value] : FACTS) DrawerUserActivity::AddTelemetry(key, value);
        DrawerUserActivity::OpenPLNDrawer();
        // Both prompts and positions are collected, as in PLN_XYZ,PLN_XYZ and 1,2, while the list
        // of tapped icons is expected to name BBB alone, an installed app.
        for (const char* app : {"AAA", "BBB"}) {
            DrawerUserActivity::IconTapped(app, std::string(app) + "_Icon.png");
            DrawerUserActivity::AddDrawerAppTappedPosition(app[0] == 'A' ? "1" : "2");
            DrawerUserActivity::PromptStore("PLN_XYZ");
        }
        DrawerUserActivity::OpenPLNPromptDrawer();
        DrawerUserActivity::ClosePLNLandingPage();
        EXPECT_EQ(
            Sent(),
            "OpenPLNDrawer entry_point=LandingPage list_icons_displayed=AAA,BBB nb_icons_displayed=2 "
            "nb_apps_owned=2 list_apps_owned=BBB,CCC, "
            "OpenPLNPromptDrawer entry_point=LandingPage app_name=BBB list_icons_displayed=AAA,BBB "
            "nb_icons_displayed=2 app_currently_installed=true, "
            "CloseLandingPage list_apps_owned=BBB,CCC entry_point=LandingPage nb_icons_tapped=1 "
            "list_icons_displayed=AAA,BBB nb_icons_displayed=2 nb_apps_owned=2 list_icons_tapped=BBB "
            "list_icons_tapped_details=BBB_Icon.png campaign_name=PLN_XYZ,PLN_XYZ nb_icons_tapped_owned=1 "
            "duration=7 drawer_displayed=true close_reason=Play early_concept_response=N/A "
            "position_game_tapped=1,2 connection_status=offline connection_type=No Connection");
        // The installed apps belong to the record of the user and not to the visit, so closing
        // doesn't clear them. Left in place, they would appear in the last report instead of
        // NoApps.
        NetworkGame::Record().ListOfInstalledApps.clear();
        DrawerUserActivity::ClosePLNLandingPage();
        EXPECT_EQ(Sent(), UNTOUCHED);
    });
}
