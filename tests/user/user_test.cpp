// The maker's network: the record of its user, telemetry and requests.
#include "core/start/core_services.h"
#include "core/texts/text.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/clock.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "other_games/network_game.h"
#include "platform/store_localization.h"
#include "servers/interface_server.h"
#include "services/ab_tests/ab_test.h"
#include "services/telemetry/install_referrer.h"
#include "services/telemetry/telemetry_module.h"
#include "services/telemetry/telemetry_service.h"
#include "user/hardware_settings.h"
#include "user/network_api.h"
#include "user/network_configuration.h"
#include "user/network_telemetry.h"
#include "user/network_utilities.h"
#include "user/reward_ads_telemetry.h"
#include "user/search_ad_attribution.h"

#include <gtest/gtest.h>

using namespace Plumo::PlumoNetwork;
using namespace Plumo::PlumoNetwork::Telemetry;
using engine::Table;
using engine::Value;
using Plumo::SaveManager;
using PlumoStudios::ABTests::ABTest;
using PlumoStudios::Telemetry::PlumoTelemetry;
using PlumoStudios::Telemetry::Services::TelemetryServiceManager;

namespace {

// Reads back what the telemetry was told about the user; an empty text is what the tests expect
// for a property that hasn't been set.
std::string Property(const char* key) { return TelemetryServiceManager::GetUserProperty(key); }

} // namespace

// --- The record

TEST(NetworkUser, ARecordIsContinuedEvenIfDamaged) {
    // Today is 2026-01-10 in each case. Without the marker a start counts as an installation: the
    // stored 1 becomes 2, launches begin again at 1 and the reinstall date is set. Days count from
    // FirstTimeInstallDate, not InitialInstallDate: from 2026-01-01 they are 9. An impossible date
    // such as 2026-02-31 is kept and leaves the stored 7 days alone, while text that can't be
    // parsed starts a new record with 0 installations.
    const struct {
        const char* Stored;
        bool HasMarker, IsFirstLaunch;
        const char* Expected; // installations, launches, the three dates, days since
    } CASES[] = {
        {"", false, true, "1 1 2026-01-10 2026-01-10 - 0 0"},
        {R"({"TotalNbInstall": 1, "TotalNbLaunch": 4, "InitialInstallDate": "2026-01-02",
             "FirstTimeInstallDate": "2026-01-01"})",
         true, false, "1 5 2026-01-02 2026-01-01 - 9 0"},
        // Installed again
        {R"({"TotalNbInstall": 1, "InitialInstallDate": "2025-12-31", "FirstTimeInstallDate": "2025-12-31"})",
         false, true, "2 1 2026-01-10 2025-12-31 2026-01-10 10 0"},
        {R"({"TotalNbInstall": 2, "InitialInstallDate": "unknown", "FirstTimeInstallDate": "2026-02-31",
             "NbDaysSinceInitialInstall": 7, "ReInstallDate": "2026-01-09"})",
         true, false, "2 1 2026-01-10 2026-02-31 2026-01-09 7 1"},
        // Damaged values are replaced by defaults.
        {R"({"TotalNbInstall": 1, "TotalNbLaunch": "many", "InitialInstallDate": 5})", true, false,
         "1 1 2026-01-10 2026-01-10 - 0 0"},
        {R"({"TotalNbInstall": 1, "PlumoID": "secret)", true, false, "0 1 2026-01-10 2026-01-10 - 0 0"},
        {"[1]", true, false, "0 1 2026-01-10 2026-01-10 - 0 0"},
    };
    for (const auto& test : CASES) {
        SCOPED_TRACE(test.Stored);
        NetworkGame game;
        // A run of its own leaves behind what an earlier launch would have saved. The case with no
        // stored text skips it and so tests the very first launch.
        if (*test.Stored)
            game.Run([&](engine::Runtime&) {
                SaveManager& saved = SaveManager::Instance();
                saved.Save("PlumoNetwork", test.Stored);
                if (test.HasMarker) saved.Save("PlumoNetworkFirstInstall", true);
                saved.Save("FirstLaunch", test.IsFirstLaunch);
            });
        // This run is the launch under test. It continues from the saves of the run before,
        // because both belong to the same game object.
        game.Run([&](engine::Runtime&) {
            LogCapture log;
            NetworkGame::Start();
            const PlumoNetworkTracking& record = NetworkGame::Record();
            EXPECT_EQ(Plumo::Format("{0} {1} {2} {3} {4} {5} {6}", record.TotalNbInstall,
                                    record.TotalNbLaunch, record.InitialInstallDate,
                                    record.FirstTimeInstallDate,
                                    record.ReInstallDate.empty() ? "-" : record.ReInstallDate,
                                    record.NbDaysSinceInitialInstall, record.NbDaysSinceReInstall),
                      test.Expected);
            EXPECT_EQ(record.ProjectID, "XYZ");
            // Neither the user's id nor the content of a damaged record may reach the log. An
            // empty id would be found at position 0, so the check also fails if no id was made.
            const std::string lines = log.Take(), id = PlumoNetworkService::GetUserID();
            EXPECT_EQ(lines.find(id), lines.npos) << lines;
            EXPECT_EQ(lines.find("secret"), lines.npos) << lines;
            ABTest::Initialize();
            // A user counts as new up to the first installation; the reinstalled cases have 2 and
            // are not new.
            EXPECT_EQ(ABTest::Configuration()->IsUserNew(), record.TotalNbInstall < 2);
        });
        // The third run doesn't start the network, so it reads the record just as the launch
        // before saved it.
        game.Run([&](engine::Runtime&) {
            const auto now = PlumoNetworkTracking::FromJson(SaveManager::Instance().Load("PlumoNetwork", ""));
            // The third character is the number of launches, as the number of installations before
            // it has one digit: "1 5 ..." gives 5.
            EXPECT_EQ(now.TotalNbLaunch, test.Expected[2] - '0') << "it is saved";
        });
    }
}

// A new record and a parsed one differ in their defaults: RewardedAdsEligible is true in the
// first, but false when the stored text lacks it.
TEST(NetworkUser, MissingMembersOfAStoredRecordAreEmpty) {
    PlumoNetworkTracking record;
    EXPECT_TRUE(record.RewardedAdsEligible);
    // Must be written as 0.1, the shortest text for this float, and not with the digits of its
    // binary value.
    record.TotalRevenue = 0.1f;
    const std::string text = record.ToJson();
    EXPECT_TRUE(text.starts_with("{\n    \"PlumoID\": \"Unknown\",\n    \"ProjectID\"")) << text;
    EXPECT_NE(text.find("\"TotalRevenue\": 0.1,"), text.npos) << text;
    // Writing, reading and writing again must give the same text, so no member is lost or changed
    // on the way.
    EXPECT_EQ(PlumoNetworkTracking::FromJson(text).ToJson(), text);
    record = PlumoNetworkTracking::FromJson(R"({"TotalAdsSeen": 3})");
    EXPECT_EQ(record.TotalAdsSeen, 3);
    EXPECT_FALSE(record.RewardedAdsEligible);
    EXPECT_EQ(record.ListOfInstalledApps, "");
}

// With an empty project id the service is still registered but has no user, so every caller has to
// cope with a null user. The calls below must come back without a crash and without a further
// warning.
TEST(NetworkUser, WithoutAProjectTheModuleFailsSafely) {
    NetworkGame game;
    game.Run(
        [](engine::Runtime& runtime) {
            LogCapture log(engine::eLogLevel::WARNING);
            NetworkGame::Start();
            // Take also empties the capture, so the check at the end sees just what the later
            // calls log.
            EXPECT_NE(log.Take().find("Please set Project Id"), std::string::npos);
            EXPECT_NE(Plumo::CoreServices::Get<IPlumoNetworkService>(), nullptr);
            EXPECT_EQ(PlumoNetworkService::User(), nullptr);
            Plumo::CoreServices::Get<IPlumoNetworkService>()->SaveUserData();
            EXPECT_EQ(URIExtensions::BuildAssetURI("a.png"), "");
            EXPECT_FALSE(AppFilter::IsAppInstalled("AAA"));
            PlumoNetworkTelemetry::LogInstall();
            PlumoNetworkTelemetry::Launch();
            PlumoNetworkTelemetry::LogIdentifySource();
            RewardAdsTelemetry::TapRewardedAdButton("Menu", "", 3);
            RewardAdsTelemetry::UpdateRewardedAdsEligibility(true);
            ResumeLaunch::Init();
            LifecycleHelper::Init();
            // Pausing and resuming reaches the two helpers that were set up just before, which
            // must also manage without a user.
            runtime.Pause(true);
            runtime.Pause(false);
            EXPECT_EQ(log.Take(), "");
        },
        {{"m_ProjectID", ""}});
}

// --- The configuration and the device

TEST(NetworkUser, TheMakersAppsAreRecognisedByTheirPackages) {
    NetworkGame game;
    game.Run(
        [](engine::Runtime&) {
            // The list has to be set before the start, which reads it. It contains a foreign
            // package, one in different case, a duplicate and a comma at the end; what remains is
            // BBB and AAA, in the order of the device.
            engine::Device::Edit().InstalledApps =
                "com.other,com.plumo.bbb,com.plumo.aaa,com.Plumo.ccc,com.plumo.bbb,";
            NetworkGame::Start();
            EXPECT_EQ(NetworkGame::Record().ListOfInstalledApps, "BBB,AAA");
            // Codes are compared whole and with their case. "BBB,AAA" is the complete list as text
            // and still no match, which a plain search in the text would get wrong.
            const std::pair<const char*, bool> APPS[] = {{"AAA", true},      {"BBB", true}, {"aaa", false},
                                                         {"BBB,AAA", false}, {"", false},   {"CCC", false}};
            for (const auto& [app, isInstalled] : APPS)
                EXPECT_EQ(AppFilter::IsAppInstalled(app), isInstalled) << app;
            EXPECT_EQ(Property("NB_APP_CURRENT"), "2");
            EXPECT_EQ(URIExtensions::BuildAssetURI("icons/a.png"), "http://127.0.0.1:1/prod/icons/a.png");
            EXPECT_EQ(PlumoNetworkConfiguration::CampaignTokenPrefix(), "PLN_XYZ");

            auto& configuration = *PlumoNetworkService::Configuration();
            // Loading a configuration renews the codes at once. The map can add a foreign package,
            // as OTH, and rename a known one, as NEW, while an empty code leaves AAA in place. A
            // base address without a place for the file is returned unchanged, and the text "soon"
            // doesn't replace the interval of 3600.
            configuration.LoadFromJsonString(
                R"({"PackageIdMap": {"com.other": "OTH", "com.plumo.bbb": "NEW", "com.plumo.aaa": "", "x": 5},
                    "BaseURI": "https://files/all", "ResumeLaunchInterval": "soon"})");
            EXPECT_EQ(NetworkGame::Record().ListOfInstalledApps, "OTH,NEW,AAA");
            EXPECT_EQ(URIExtensions::BuildAssetURI("a.png"), "https://files/all");
            EXPECT_EQ(configuration.ResumeLaunchInterval, 3600);
            configuration.LoadFromJsonString(R"({"Enabled": false})");
            EXPECT_EQ(NetworkGame::Record().ListOfInstalledApps, "OTH,NEW,AAA")
                << "codes are kept for the run";
        },
        {{"m_ContentUrl", "http://127.0.0.1:1"}});
}

// Despite its name, TruncateToTwoDecimals rounds, with halves going away from zero: 0.125 gives
// 0.13 and -0.125 gives -0.13. The other method cuts towards zero, so -1.999 gives -1.99.
TEST(NetworkUser, NumbersAreTruncatedAndRounded) {
    using namespace MathExtensions;
    EXPECT_EQ(Truncate(-2.7), -2);
    const std::pair<float, float> ROUNDED[] = {
        {0.125f, 0.13f}, {-0.125f, -0.13f}, {2.345f, 2.35f}, {0.1f, 0.1f}};
    for (const auto& [value, expected] : ROUNDED) EXPECT_EQ(TruncateToTwoDecimals(value), expected);
    // 0.29f is stored slightly below 0.29, and cutting its exact value would give 0.28. The
    // expected 0.29 guards against that.
    const std::pair<float, float> CUT[] = {
        {2.345f, 2.34f}, {1.999f, 1.99f}, {-1.999f, -1.99f}, {0.29f, 0.29f}};
    for (const auto& [value, expected] : CUT) EXPECT_EQ(TruncateTwoDecimalsNoRounding(value), expected);

    engine::Runtime runtime;
    // The argument says whether fractions of a second count. Begin(false) stores 1000 instead of
    // 1000.75, so at 1003.5 the exact time elapsed is 3.5 and the whole one 1003 - 1000 = 3.
    engine::Clock::SetUtc(1000.75);
    DurationTracker tracker;
    tracker.Begin(false);
    engine::Clock::SetUtc(1003.5);
    EXPECT_EQ(tracker.CurrentTimeElapsed(true), 3.5);
    EXPECT_EQ(tracker.End(false), 3);
    // The first End has cleared the start, so a second one counts from 0 and returns the clock
    // itself.
    EXPECT_EQ(tracker.End(false), 1003);
}

TEST(NetworkUser, TheDeviceIsReported) {
    using enum PlumoNetworkHardwareSettings::ePlayerAspect;
    // The ratio text is the same for both orientations, while the aspect tells them apart. The
    // text is reduced, so 1280 x 744 gives 160:93, but 8:5 is written as 16:10. The aspect isn't
    // simply the nearest one: 1280 x 800 is 1.6, closer to 16:9 than to 4:3, and still counts as
    // _4x3. A square screen counts as landscape.
    const struct {
        int Width, Height;
        const char* Ratio;
        PlumoNetworkHardwareSettings::ePlayerAspect Aspect;
    } SCREENS[] = {{1920, 1080, "16:9", _16x9}, {1080, 1920, "16:9", _9x16}, {2340, 1080, "Others", _2x1},
                   {2280, 1080, "19:9", _2x1},  {2048, 1536, "4:3", _4x3},   {1536, 2048, "4:3", _3x4},
                   {1080, 2160, "2:1", _1x2},   {1280, 744, "160:93", _4x3}, {1280, 800, "16:10", _4x3},
                   {1000, 1000, "Others", _4x3}};
    NetworkGame game;
    game.Run([&](engine::Runtime&) {
        for (const auto& screen : SCREENS) {
            engine::Screen::Resize(screen.Width, screen.Height);
            EXPECT_EQ(PlumoNetworkHardwareSettings::GetAspectRatio(), screen.Ratio) << screen.Width;
            EXPECT_EQ(PlumoNetworkHardwareSettings::PlayerAspect(), screen.Aspect) << screen.Width;
        }
        // A known word is enough anywhere in the name, as in "My Bluetooth box". A missing name is
        // reported as Unknown.
        const std::pair<const char*, const char*> OUTPUTS[] = {{"Speaker", "Device"},
                                                               {"", "Unknown"},
                                                               {"My Bluetooth box", "Bluetooth"},
                                                               {"Wired Headphones", "Headphone"},
                                                               {"HDMI", "HDMI"}};
        for (const auto& [output, expected] : OUTPUTS) {
            engine::Device::Edit().AudioOutput = output;
            EXPECT_EQ(PlumoNetworkTelemetry::GetAudioOutputEntry(), expected);
        }
        // Countries without a tier of their own share TROW with codes that don't exist, such as
        // XX.
        const std::pair<const char*, const char*> TIERS[] = {{"US", "T1US"}, {"GB", "T1EN"}, {"FR", "T1EU"},
                                                             {"TW", "T1ZH"}, {"JP", "TROW"}, {"XX", "TROW"}};
        for (const auto& [country, tier] : TIERS) {
            Plumo::StoreLocalization::Locale();
            engine::Device::Edit().StoreCountry = country;
            // The tier depends on the store's country, so the localization is refreshed after the
            // device has changed and before the tier is read.
            Plumo::StoreLocalization::Refresh("EUR");
            EXPECT_EQ(PlayerDefinition::CountryTierByLocale(), tier) << country;
        }
        engine::DeviceProfile& device = engine::Device::Edit();
        device.BatteryState = engine::eBatteryState::Charging;
        // As a float this lies slightly below 0.57, so cutting instead of rounding would report
        // 56%.
        device.BatteryLevel = 0.57f;
        // A total of 0 means the storage can't be told, and it is reported as Unknown instead of
        // as a number.
        device.TotalBytes = 0;
        engine::Clock::SetZoneOffset(-5 * 3600);
        PlumoNetworkTelemetry::SetHardwareInfoProperties();
        EXPECT_EQ(Property("DEVICE_BATTERY_STATE") + " " + Property("DEVICE_BATTERY_LEVEL") + " " +
                      Property("DEVICE_REMAINING_STORAGE") + " " + Property("DEVICE_TIMEZONE"),
                  "Charging 57% Unknown UTC-05:00:00");
        // The state is still Charging here; a level of 1 is what turns the report into Full.
        device.BatteryLevel = 1;
        PlumoNetworkTelemetry::SetHardwareInfoProperties();
        EXPECT_EQ(Property("DEVICE_BATTERY_STATE"), "Full");
    });
}

// --- Telemetry

TEST(NetworkUser, RewardedAdvertisementsAreCountedAndReported) {
    NetworkGame game;
    game.Run([](engine::Runtime&) {
        NetworkGame::Report();
        NetworkGame::Start();
        // Discards what the start itself has sent, so that the comparison below begins with the
        // advertisements.
        TakeSentEvents();
        using enum eRewardResult;
        // Closing before any tap has no entry point to report, so the event says Unknown with a
        // quantity of 0. The duration is cut to whole seconds, 12.9 to 12.
        RewardAdsTelemetry::CloseRewardedAd(REWARD_SUCCESS, 12.9, false);
        // The tap's entry point, detail and quantity are remembered, and the later close events
        // repeat them. The counter rises with each tap, and closing leaves it alone.
        RewardAdsTelemetry::TapRewardedAdButton("Menu", "Star", 3);
        RewardAdsTelemetry::TapRewardedAdButton("Menu", "Star", 3);
        EXPECT_EQ(Property("AD_REWARDED_TOTAL_TAPS"), "2");
        // A failed reward is reported as Skipped even though the last argument is false. With a
        // success that argument decides between NotSkippable and NotSkipped.
        RewardAdsTelemetry::CloseRewardedAd(REWARD_FAILED, 1, false);
        RewardAdsTelemetry::CloseRewardedAd(REWARD_SUCCESS, 1, true);
        const std::string tap = "TapRewardedAdButton entry_point=Menu entry_point_details=Star "
                                "currency_given_qty=3 type=ThirdParty, ";
        const std::string close =
            "CloseRewardedAd entry_point=Menu entry_point_details=Star currency_given_qty=3 "
            "type=ThirdParty skippable_result=";
        EXPECT_EQ(TakeSentEvents(),
                  "CloseRewardedAd entry_point=Unknown entry_point_details=Unknown currency_given_qty=0 "
                  "type=ThirdParty skippable_result=NotSkippable total_duration=12 exit_reason=ReturnGame, " +
                      tap + tap + close + "Skipped total_duration=1 exit_reason=ReturnGame, " + close +
                      "NotSkipped total_duration=1 exit_reason=ReturnGame");
    });
    game.Run([](engine::Runtime&) {
        NetworkGame::Report();
        NetworkGame::Start();
        // The two taps come from the saved record of the run before, while showing and closing
        // haven't added to them.
        EXPECT_EQ(NetworkGame::Record().TotalRewardedAdButtonTaps, 2);
        TakeSentEvents();
        RewardAdsTelemetry::ShowRewardedAdButton("Shop", "Moon", 1);
        RewardAdsTelemetry::TapRewardedAdCTA("Shop", "Moon", 2);
        EXPECT_EQ(TakeSentEvents(),
                  "ShowRewardedAdButton entry_point=Shop entry_point_details=Moon "
                  "currency_given_qty=1 type=ThirdParty, "
                  "TapRewardedAdCTA entry_point=Shop entry_point_details=Moon currency_given_qty=2 "
                  "type=ThirdParty");
    });
}

TEST(NetworkUser, TheInstallReferrerIsRequestedOnce) {
    using namespace Plumo::Telemetry::GooglePlay;
    constexpr const char* PLUGIN = GooglePlayInstallReferrerClient::PLUGIN;
    constexpr const char* EXPECTED = "InstallReferral InstallBeginTimestampSeconds=1767639600 "
                                     "ReferrerClickTimestampSeconds=5 InstallReferrer=utm_source=a";
    NetworkGame game;
    // Stands for one launch that asks for the referrer. It uses a new telemetry object each time,
    // so nothing can be remembered in memory, and runs a few frames before it collects the events.
    const auto ask = [](engine::Runtime& runtime) {
        NetworkGame::Report();
        GooglePlayTelemetry telemetry;
        telemetry.LogInstallReferrerDetails();
        runtime.Frames(3);
        return TakeSentEvents();
    };
    game.Run(
        [&](engine::Runtime& runtime) { EXPECT_EQ(ask(runtime), "") << "this device has no such service"; });
    game.Run([&](engine::Runtime& runtime) {
        // Static, so that the handlers can use it without capturing. It is reset by an assignment
        // because the initialisation of a static happens once.
        static bool s_IsConnected;
        s_IsConnected = false;
        // The first argument carries the proxy that waits for the answer. Here it is told of the
        // connection while connect is still running, so the client has to accept an answer that
        // early.
        engine::OverridePlatformCall(PLUGIN, "connect", [](const engine::List& arguments) {
            s_IsConnected = true;
            arguments[0].As<GooglePlayInstallReferrerClientProxy*>()->OnServiceConnected();
            return Value();
        });
        engine::OverridePlatformCall(PLUGIN, "isConnected",
                                     [](const engine::List&) { return Value(s_IsConnected); });
        engine::OverridePlatformCall(PLUGIN, "disconnect",
                                     [](const engine::List&) { return Value(s_IsConnected = false); });
        engine::OverridePlatformCall(PLUGIN, "getReferrerDetailsJSON", [](const engine::List&) {
            return Value(R"({"installReferrer": "utm_source=a", "InstallBeginTimestampSeconds": 1767639600,
                             "ReferrerClickTimestampSeconds": 5, "GooglePlayInstant": false})");
        });
        EXPECT_EQ(ask(runtime), EXPECTED);
        // The client must close the connection itself once it has the details.
        EXPECT_FALSE(s_IsConnected);
    });
    // This run installs no handlers, so the same event has to come from what the run before has
    // saved.
    game.Run([&](engine::Runtime& runtime) { EXPECT_EQ(ask(runtime), EXPECTED) << "it is remembered"; });
    // A second game has saves of its own, so the details remembered above don't hide the referrer
    // of its device. That referrer comes without times, and both are reported as 0.
    NetworkGame pretended;
    pretended.Run([&](engine::Runtime& runtime) {
        // Has to be set before Report, which makes the game ask without a call from the test.
        engine::Device::Edit().InstallReferrer = "utm_source=b";
        NetworkGame::Report(); // the game asks by itself
        runtime.Frames(3);
        EXPECT_EQ(TakeSentEvents(),
                  "InstallReferral InstallBeginTimestampSeconds=0 ReferrerClickTimestampSeconds=0 "
                  "InstallReferrer=utm_source=b");
    });
}

// After any error the next call sends a request again.
TEST(NetworkUser, TheInstallReferrerIsRequestedAgainAfterAnError) {
    using namespace Plumo::Telemetry::GooglePlay;
    using Client = GooglePlayInstallReferrerClientProxy;
    NetworkGame game;
    game.Run([](engine::Runtime&) {
        // The method with which the next connection is answered, or null for no answer at all.
        // Both variables are static so that the handler needs no captures.
        static void (Client::*s_Response)();
        static int s_Requests;
        s_Requests = 0;
        engine::OverridePlatformCall(GooglePlayInstallReferrerClient::PLUGIN, "connect",
                                     [](const engine::List& arguments) {
                                         ++s_Requests;
                                         if (s_Response) (arguments[0].As<Client*>()->*s_Response)();
                                         return Value();
                                     });
        GooglePlayTelemetry telemetry;
        // The list ends with null, so the last request stays open. The cast gives it the type of
        // the other entries, without which the list would have no common type.
        for (auto answer :
             {&Client::OnServiceDisconnected, &Client::OnServiceUnavailable, &Client::OnFeatureUnsupported,
              &Client::OnDeveloperError, static_cast<void (Client::*)()>(nullptr)}) {
            s_Response = answer;
            telemetry.LogInstallReferrerDetails();
        }
        // One request for each call: every error has released the telemetry object for the next
        // one, although the same object is used throughout.
        EXPECT_EQ(s_Requests, 5);
        telemetry.LogInstallReferrerDetails();
        EXPECT_EQ(s_Requests, 5) << "the last request is still pending";
    });
}

// --- Requests

TEST(NetworkUser, AnAttributionTokenIsSentUntilItIsAccepted) {
    InterfaceServer server;
    // A 204 doesn't count as acceptance, even though it is a success code, so the next token is
    // still sent.
    server.Answer("HTTP/1.1 204 Nothing\r\nContent-Length: 0\r\n\r\n");
    NetworkGame game;
    game.Run(
        [&](engine::Runtime& runtime) {
            LogCapture log;
            const auto receive = [&](const char* token) {
                // The message finds its receiver by the name of the object and the method, so the
                // listener has to exist first. The time afterwards lets a request reach the
                // server.
                engine::SendMessage("SearchAdAttributionDetailsListener", "AttributionTokenReceived", token);
                runtime.RunFor(0.5);
            };
            SearchAdAttributionDetailsListener::PrewarmInstance();
            // This token arrives before the network has started. It is kept and goes out once the
            // start has provided a user.
            receive("early");
            EXPECT_EQ(server.Requests().size(), 0u) << "there is no user yet";
            NetworkGame::Start();
            runtime.RunFor(0.5);
            // The request is read by index next, so the test has to stop here if none has arrived.
            ASSERT_EQ(server.Requests().size(), 1u);
            const auto request = server.Requests()[0];
            const std::string id = PlumoNetworkService::GetUserID();
            EXPECT_EQ(request.Path, "/live/v1/ios-search-ads-attribution?id=" + id + "&app=XYZ");
            const Value body = PlumoStudios::JsonUtilities::PlumoJson::jsonDecode(request.Body);
            EXPECT_EQ(body["token"].ToText() + " " + body["plumoID"].ToText() + " " +
                          body["reinstall"].ToText(),
                      "early " + id + " false");
            // From now on the server accepts. "second" is therefore the last token sent, and the
            // total stays at 2 after "third".
            server.Answer(LoopbackServer::Ok(""));
            receive("second");
            receive("third");
            EXPECT_EQ(server.Requests().size(), 2u) << "no further token after one was accepted";
            const std::string lines = log.Take();
            // The id and the tokens that were sent must not show up in the log, on failure or on
            // success.
            for (const std::string& secret : {id, std::string("early"), std::string("second")})
                EXPECT_EQ(lines.find(secret), lines.npos) << lines;
        },
        {{"m_ApiUrl", server.Url()}});
}

TEST(NetworkUser, ATappedSearchAdvertisementIsReportedOnce) {
    NetworkGame game;
    game.Run([&](engine::Runtime&) {
        const auto receive = [&](const char* details) {
            engine::SendMessage("SearchAdAttributionDetailsListener", "AdAttributionDetailsJson", details);
        };
        // The outer key is the version and the inner object holds the attributes. It mixes the
        // kinds of value that can occur: text, an empty text, null and a number.
        constexpr const char* TAPPED = R"({"Version3.1": {"iad-attribution": "true", "iad-keyword": "",
            "iad-org-name": null, "iad-campaign-id": 12}})";
        NetworkGame::Report();
        NetworkGame::Start();
        TakeSentEvents();
        receive(TAPPED);
        EXPECT_EQ(Property("iad-campaign-id"), "") << "it isn't switched on";
        engine::SendMessage("SearchAdAttributionDetailsListener", "UserLimitedAdTracking", "true");
        EXPECT_EQ(Property("iad-adtracking-limited"), "true");

        auto& configuration = PlumoTelemetry::Configuration();
        configuration.LoadFromJsonString(R"({"EnableSearchAdsAttributes": true})");
        // Raised by hand, as no server answers here; the listeners learn of the new setting
        // through this event.
        configuration.ServerResponseReceived(configuration);
        EXPECT_EQ(Property("iad-org-name"), "Unknown");
        // Empty, of the wrong type, cut off, with two versions, or without attribution: none of
        // these may send an event. The last one is well formed, so its keyword is still stored as
        // a property.
        for (const char* odd : {"", "[]", "{", R"({"a": {}, "b": {}})", R"({"a": 5})",
                                R"({"a": {"iad-attribution": false, "iad-keyword": "cat"}})"})
            receive(odd);
        EXPECT_EQ(Property("iad-keyword"), "cat");
        EXPECT_EQ(TakeSentEvents(), "");
        std::string findings;
        engine::Object owner;
        // The listener gets the attributes after the empty ones are removed, so the keyword and
        // the organisation are missing from its table.
        SearchAdAttributionDetailsListener::Instance().Result.Add(
            {&owner, [&](const Table& table, bool) { findings = Value(table).ToText(); }});
        receive(TAPPED);
        EXPECT_EQ(findings, "{iad-attribution: true, iad-campaign-id: 12}") << "without empty ones";
        // Values left out don't overwrite older ones: the keyword stays "cat" from the message
        // before, although this one has an empty keyword.
        EXPECT_EQ(Property("iad-campaign-id") + " " + Property("iad-attributes-version") + " " +
                      Property("iad-keyword") + " " + Property("iad-org-name"),
                  "12 Version3.1 cat Unknown");
        receive(TAPPED);
        // The same details have arrived twice since the events were last taken, and still there is
        // a single event.
        EXPECT_EQ(TakeSentEvents("logEvent", false), "IdentifySource");
        EXPECT_TRUE(NetworkGame::Record().SearchAdDataAvailable);
    });
}

TEST(NetworkUser, EveryRequestCompletesOnce) {
    InterfaceServer server;
    // Without a user, project or key the call completes at once with an empty table and sends
    // nothing. An answer that isn't JSON completes with null, and an error status with its code,
    // even if its body could be parsed.
    const struct {
        const char *User, *Project, *Key, *Answer; // no answer: no request must be sent
        const char* Expected;
    } CASES[] = {
        {"", "XYZ", "k1", nullptr, "{}"},
        {"id", "", "k1", nullptr, "{}"},
        {"id", "XYZ", "", nullptr, "{}"},
        {"i&d", "XYZ", "k1", "HTTP/1.1 200 OK\r\nContent-Length: 8\r\n\r\n{\"a\": 1}", "{a: 1}"},
        {"id", "XYZ", "k1", "HTTP/1.1 200 OK\r\nContent-Length: 6\r\n\r\n<html>", "null"},
        {"id", "XYZ", "k1", "HTTP/1.1 404 Gone\r\nContent-Length: 8\r\n\r\n{\"a\": 1}", "HTTP 404"},
    };
    NetworkGame game;
    game.Run(
        [&](engine::Runtime& runtime) {
            NetworkGame::Start();
            for (const auto& test : CASES) {
                SCOPED_TRACE(std::string(test.User) + " " + test.Project + " " + test.Expected);
                PlumoNetworkService::Configuration()->APIKey = test.Key;
                if (test.Answer) server.Answer(test.Answer);
                // The server collects the requests of all cases, so each case compares with the
                // number before it.
                const size_t before = server.Requests().size();
                PlumoNetworkAPI api;
                // A list, not a single value, so that a missing or a second completion fails as
                // well as a wrong answer.
                std::vector<std::string> answers;
                api.Completed.Add(&api, [&](const Value& answer) { answers.push_back(answer.ToText()); });
                Table properties{{"level", 3}};
                api.RequestUserProperty(properties, test.User, test.Project);
                runtime.RunFor(0.5);
                EXPECT_EQ(answers, std::vector<std::string>{test.Expected});
                EXPECT_EQ(server.Requests().size() - before, test.Answer ? 1u : 0u);
            }
            // The first three cases send nothing, so the first request belongs to the user "i&d".
            // Its & has to be escaped as %26, or it would begin another parameter.
            const auto request = server.Requests()[0];
            EXPECT_EQ(request.Path, "/live/v1/google-get-user-properties?app=XYZ&id=i%26d");
            EXPECT_EQ(request.Headers.at("x-api-key"), "k1");
            // The caller's properties come first, and is_dev is added behind them as text, not as
            // a boolean.
            EXPECT_EQ(request.Body, "{\n    \"level\": 3,\n    \"is_dev\": \"false\"\n}");
        },
        {{"m_ApiUrl", server.Url()}});
}
