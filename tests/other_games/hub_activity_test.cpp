// The telemetry of the hub.
#include "other_games/downloads/cached_download_request.h"
#include "other_games/hub/user_activity.h"
#include "other_games/network_game.h"

#include <gtest/gtest.h>

using Plumo::PlumoNetwork::CachedDownloadRequest;
using Plumo::PlumoNetwork::UserActivity;

TEST(HubActivity, ReportsAndClearsItsSession) {
    NetworkGame game;
    game.Run([](engine::Runtime&) {
        // One app is installed and two are tapped below, so nb_icons_tapped_owned is expected to
        // be 1.
        engine::Device::Edit().InstalledApps = "com.plumo.bbb";
        NetworkGame::Report();
        NetworkGame::Start();
        // Drops what was sent by the set-up above. Without this the comparison at the end would
        // also see those events.
        TakeSentEvents();
        UserActivity::AddToHubTelemery(UserActivity::OpenReason, "Player");
        UserActivity::AddToHubTelemery(UserActivity::EntryPoint, "HubButton");
        UserActivity::CreativesDisplayed("AAA", "AAA_Boat_256x256.png", true);
        UserActivity::CreativesDisplayed("BBB", "BBB.png", false);
        UserActivity::OpenHub();
        // Two taps in a row show which fields add up and which are replaced:
        // campaign_name=PLN_AAA,PLN_BBB and position_game_tapped=0,1 keep both, while app_name,
        // list_download_tapped and list_creatives_tapped hold only the last one, BBB.
        for (const char* app : {"AAA", "BBB"}) {
            UserActivity::AddToHubTelemery(UserActivity::AppName, app);
            UserActivity::CreativesTapped(app, std::string(app) + ".png");
            UserActivity::AddHubButtonAppTappedPosition(app[0] == 'A' ? "0" : "1");
            UserActivity::PromptStore(std::string("PLN_") + app);
        }
        UserActivity::TapCTAPLNHub();
        UserActivity::CloseHub();
        // The events arrive as one text joined by ", ", so their order, the order of their fields
        // and the spelling of the keys all count. Fields for which the test supplied nothing read
        // Unknown.
        EXPECT_EQ(TakeSentEvents(),
                  "OpenHub open_reason=Player icon_button_tapped=Unknown button_animation=Unknown "
                  "nb_icons_displayed=2 entry_point=HubButton entry_point_details=Unknown hub_type=Unknown, "
                  "TapCTAPLNHub open_reason=Player icon_button_tapped=Unknown entry_point=HubButton "
                  "hub_type=Unknown app_name=BBB app_postion=Unknown list_download_tapped=BBB "
                  "list_creatives_displayed=AAA_Boat_256x256.png,BBB.png list_creatives_tapped=BBB.png "
                  "list_games_displayed=AAA,BBB nb_icons_displayed=2 nb_icons_tapped_owned=1 "
                  "button_animation=Unknown, "
                  "CloseHub nb_icons_tapped_owned=1 icon_button_tapped=Unknown button_animation=Unknown "
                  "entry_point=HubButton entry_point_details=Unknown hub_type=Unknown close_reason=Play "
                  "early_concept_response=N/A total_duration=Unknown nb_icons_displayed=2 "
                  "nb_download_tapped=Unknown list_games_displayed=AAA,BBB "
                  "list_creatives_displayed=AAA_Boat_256x256.png,BBB.png list_download_tapped=BBB "
                  "list_creatives_tapped=BBB.png campaign_name=PLN_AAA,PLN_BBB position_game_tapped=0,1 "
                  "connection_status=Unknown connection_type=Unknown");
    });
}

// The size at the end of a picture's name is reported separately: AAA_Boat_1920x1080.png becomes
// AAA_Boat in the list and 1920x1080.png as creative_format. BBB_Icon.png carries no size and
// appears in neither, though its game is still in list_games_displayed.
TEST(HubActivity, InterstitialsReportCreativesWithoutFormats) {
    NetworkGame game;
    game.Run([](engine::Runtime&) {
        NetworkGame::Report();
        // Events sent up to the closing are taken and dropped, so the returned text holds only
        // what CloseInterstitial sends.
        const auto show = [](const CachedDownloadRequest* download) {
            UserActivity::OpenInterstitial();
            UserActivity::CreativesDisplayed("AAA", "AAA_Boat_1920x1080.png", false);
            UserActivity::CreativesDisplayed("BBB", "BBB_Icon.png", false);
            UserActivity::SetCDNAnalytics(download);
            TakeSentEvents();
            UserActivity::CloseInterstitial();
            return TakeSentEvents();
        };
        // Ends just before the value of position_number_session, because that number rises with
        // each interstitial of the session: 1 for the first call of show, 2 for the second.
        constexpr const char* FIRST =
            "CloseInterstitial nb_icons_tapped_owned=0 creative_format=1920x1080.png entry_point=Unknown "
            "entry_point_details=Unknown hub_type=Unknown close_reason=Play early_concept_response=N/A "
            "total_duration=Unknown nb_download_tapped=Unknown list_games_displayed=AAA,BBB "
            "list_creatives_displayed=AAA_Boat list_download_tapped=NoTap list_creatives_tapped=NoTap "
            "campaign_name=NoTap connection_status=Unknown connection_type=Unknown position_number_session=";
        // Without a download the picture counts as local: loaded from the cache, with zero times
        // and sizes.
        EXPECT_EQ(show(nullptr),
                  FIRST + std::string("1 loaded_from_cache=True response_time=0 "
                                      "download_time=0 KB_size=0 KB_speed=0 serving_info=Local"));
        // Nothing here starts this request, so its times and sizes stay 0. Passing it is still
        // enough to change loaded_from_cache to False and serving_info to NA.
        const CachedDownloadRequest download("http://127.0.0.1:1/prod/a.png");
        EXPECT_EQ(show(&download),
                  FIRST + std::string("2 loaded_from_cache=False response_time=0 "
                                      "download_time=0 KB_size=0 KB_speed=0 serving_info=NA"));
    });
}
