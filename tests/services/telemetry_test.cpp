// Telemetry, as the analytics client writes it to its file.
#include "core/time/date_time.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/clock.h"
#include "platform/desktop_platform.h"
#include "platform/store_localization.h"
#include "services/data_server.h"
#include "services/game_language.h"
#include "services/saving/test_installation.h"
#include "services/sent_events.h"
#include "services/telemetry/analytics_client.h"
#include "services/telemetry/event_catalogue.h"
#include "services/telemetry/metrix.h"
#include "services/telemetry/telemetry_location_info.h"
#include "services/telemetry/telemetry_module.h"
#include "services/telemetry/user_properties.h"
#include "services/validated_time.h"
#include "user/age_gate_telemetry.h"

#include <gtest/gtest.h>

namespace Telemetry = Plumo::Telemetry;
using namespace Plumo::Telemetry;
using namespace PlumoStudios::Telemetry;
using Metrix::AnalyticsClient;
using Metrix::MetrixWrapper;
using PlumoStudios::Telemetry::Services::TelemetryServiceManager;

namespace {

constexpr const char* ALLOWED = R"({"Enabled": true, "TelemetryEnabled": true, "ApiKey": "local"})";

// A started game whose analytics configuration is `metrix`.
class TelemetryTest : public testing::Test {
protected:
    // The document is written before the game starts, so that loading finds it. Saves stay in
    // m_Installation, so a second call within a test is a restart.
    void Run(const std::string& metrix, const std::function<void()>& play) {
        m_Installation.AddContent("resources/Configs/Metrix.json", metrix);
        m_Installation.Run([&](Plumo::SaveManager& saved) {
            saved.Save("FirstLaunch", false); // tested elsewhere
            saved.Save("PlumoNewInstall", false);
            play();
        });
    }
    // Brings up the service and the client, then takes what was sent on the way, so that later
    // expectations see only what the test itself causes.
    void Start() {
        PlumoTelemetry::Initialize();
        MetrixWrapper::Load();
        TakeSentEvents();
    }
    TestInstallation m_Installation;
};

} // namespace

// FirstLaunch and the two OpenGate events take the first three places of the queue, so the numbers
// start at 4 and the last one to fit is 21. Those from 22 to 30 find the queue full and are
// dropped, while the older ones are kept.
TEST_F(TelemetryTest, EventsAreQueuedUntilTheServiceIsReady) {
    // The fixture's own Run would save the flags that hold back FirstLaunch and NewInstall, so the
    // installation is used directly.
    m_Installation.AddContent("resources/Configs/Metrix.json", ALLOWED);
    m_Installation.Run([](Plumo::SaveManager&) {
        for (const char* gate : {"Settings", "Drawer"}) {
            // The property changes to Drawer while the first event still waits with Settings. An
            // event takes its properties when it is logged, not when it is sent.
            AgeGateTelemetry::AddProperty(AgeGateTelemetry::EntryPoint, gate);
            AgeGateTelemetry::OpenGate();
        }
        for (int i = 4; i <= 30; ++i) PlumoTelemetry::LogEvent(std::to_string(i));
        PlumoTelemetry::Initialize();
        MetrixWrapper::Load();
        constexpr const char* REST =
            " entry_point_details=Unknown layout=Unknown type=Unknown is_rewarded=Unknown, ";
        std::string expected =
            "FirstLaunch FIRST_LAUNCH_DATE=" + Plumo::DateTime::ToDayText(engine::Clock::Utc()) +
            ", OpenGate entry_point=Settings" + REST + "OpenGate entry_point=Drawer" + REST;
        for (int i = 4; i <= 21; ++i) expected += std::to_string(i) + ", ";
        const std::string sent = TakeSentEvents();
        EXPECT_EQ(sent.substr(0, expected.size()), expected);
        EXPECT_EQ(sent.find(", 22"), sent.npos) << "the queue holds 21 events";
        EXPECT_NE(sent.find("NewInstall"), sent.npos);
    });
    m_Installation.Run([](Plumo::SaveManager&) {
        PlumoTelemetry::Initialize();
        MetrixWrapper::Load();
        EXPECT_EQ(TakeSentEvents(), "") << "an installation is new once";
    });
}

TEST_F(TelemetryTest, TheClientStartsWhenItsConfigurationAllowsIt) {
    // Online, the client waits for the data server, and the answer counts instead of the installed
    // document: "{}" with an answer of ALLOWED starts it, while ALLOWED with an error doesn't.
    // Offline, the installed document decides at once. A setting of another type, such as "maybe",
    // doesn't allow the start.
    const struct {
        const char* Document;
        bool IsOnline;
        const char *Answer, *Expected; // the answer of the data server: none, an error or a document
    } CASES[] = {
        {ALLOWED, true, nullptr, ""},
        {ALLOWED, true, "error", ""},
        {ALLOWED, true, ALLOWED, "FirstLaunch, early, NewInstall, late"},
        {ALLOWED, true, R"({"Enabled": false})", ""},
        {ALLOWED, false, nullptr, "FirstLaunch, early, NewInstall, late"},
        {ALLOWED, false, R"({"Enabled": false})",
         "FirstLaunch, early, NewInstall, late"}, // a started client isn't stopped
        {R"({"Enabled": true, "TelemetryEnabled": "maybe"})", false, nullptr, ""},
        {"{}", true, ALLOWED, "FirstLaunch, early, NewInstall, late"},
    };
    for (const auto& test : CASES) {
        SCOPED_TRACE(std::string(test.Document) + (test.IsOnline ? " online " : " offline ") +
                     (test.Answer ? test.Answer : ""));
        TestInstallation installation;
        installation.AddContent("resources/Configs/Metrix.json", test.Document);
        engine::Runtime runtime(installation.Options());
        Plumo::SaveManager::PrewarmInstance();
        Plumo::SetReachability(test.IsOnline ? engine::eReachability::LAN : engine::eReachability::NONE);
        runtime.Frames(3);
        DataServer server;
        server.Start();
        PlumoTelemetry::Initialize();
        // Waits in the queue behind FirstLaunch. The queue is emptied before NewInstall is logged,
        // which gives the order in Expected.
        PlumoTelemetry::LogEvent("early");
        MetrixWrapper::Load();
        // Without an Answer the server stays silent. This comes after Load, so an offline client
        // has already started by then.
        if (test.Answer && std::string(test.Answer) == "error")
            server.Fail("Metrix");
        else if (test.Answer)
            server.Answer("Metrix", test.Answer);
        PlumoTelemetry::LogEvent("late");
        const std::string sent = TakeSentEvents("logEvent", false);
        EXPECT_EQ(sent, test.Expected);
        // A client that didn't start must leave the key unsaved, otherwise NewInstall would be
        // lost for this installation.
        const bool isNew = sent.find("NewInstall") != sent.npos;
        EXPECT_EQ(Plumo::SaveManager::Instance().ContainsKey("PlumoNewInstall"), isNew)
            << "saved only if the event was sent";
    }
}

TEST_F(TelemetryTest, OnlyAllowedEventsAreSent) {
    Run(R"({"Enabled": true, "TelemetryEnabled": true, "TelemetryWhitelist": ["A", "B", 7],
            "TelemetryBlacklist": ["B"], "TrackingOptions": {"disableCity": false, "": true, "disableDMA": "odd"}})",
        [this] {
            Start();
            // A is allowed. B is on both lists and the blacklist wins. C is on neither, and the
            // list's 7 is a number rather than text, so it doesn't admit an event named 7.
            for (const char* name : {"A", "B", "C", "7"}) PlumoTelemetry::LogEvent(name);
            EXPECT_EQ(TakeSentEvents(), "A");
            const auto& configuration = MetrixWrapper::Configuration();
            EXPECT_EQ(configuration.m_TrackingOptions.size(), 8u);
            EXPECT_FALSE(configuration.m_TrackingOptions.at("disableCity"));
            EXPECT_TRUE(configuration.m_TrackingOptions.at("disableDMA"));
            // Configuration() gives constant access, hence the cast. The lists of the first
            // document must go too, which the accepted C shows.
            const_cast<Metrix::MetrixConfiguration&>(configuration).LoadFromJsonString(ALLOWED);
            EXPECT_TRUE(configuration.m_TrackingOptions.at("disableCity"))
                << "an earlier document's permission isn't kept";
            PlumoTelemetry::LogEvent("C");
            EXPECT_EQ(TakeSentEvents(), "C");
        });
}

TEST_F(TelemetryTest, EventsAreSentAsTheCatalogueNamesThem) {
    Run(ALLOWED, [this] {
        Start();
        Telemetry::InGameActivity_Select("BATH");
        Telemetry::InGameHome_Button("BATH", std::string("Kit\"chen\n"));
        Telemetry::InGameTime_Activity_TobikRuziRerid_Start(); // the service has no timed events
        Telemetry::InGameActivity_TobikRuzirerid_StepsComplete("3");
        // Only a name with two dots in a row is rewritten, and then its empty parts become
        // UNKNOWN, also at the ends: "A...B." has two in the middle and one at the end. "a.b.",
        // ".a" and the empty name are sent as they are.
        for (const char* name : {"", "a..b", "A...B.", "a.b.", "..", ".a"}) PlumoTelemetry::LogEvent(name);
        EXPECT_EQ(TakeSentEvents(),
                  "Activity_Select result=BATH, Home_Button result=BATH location=Kit\"chen\n, "
                  "Activity_TobikRuzirerid_StepsComplete result=3, , a.UNKNOWN.b, "
                  "A.UNKNOWN.UNKNOWN.B.UNKNOWN, a.b., UNKNOWN.UNKNOWN.UNKNOWN, .a");
    });
}

TEST_F(TelemetryTest, ContextsLogTheirEventsWhenTheyEnd) {
    Run(ALLOWED, [this] {
        Start();
        const auto title = std::make_shared<TelemetryContext>("Title"),
                   menu = std::make_shared<TelemetryContext>("Menu");
        PlumoTelemetry::StartContext(title);
        PlumoTelemetry::StartContext(menu);
        EXPECT_EQ(PlumoTelemetry::GetFullContext(), "Title.Menu.");
        // Of the events added without the second argument a context keeps the latest, so "last"
        // replaces "lost". The one added with true stays beside it.
        menu->AddEvent(TelemetryEvent("lost"));
        menu->AddEvent(TelemetryEvent("unique", true));
        TelemetryEvent last("last");
        last.AddParameter("a", "1");
        last.AddParameter("a", "2");
        menu->AddEvent(last);
        EXPECT_EQ(TakeSentEvents(), "");
        PlumoTelemetry::EndContext();
        EXPECT_EQ(TakeSentEvents(), "unique, last a=2");
        EXPECT_EQ(PlumoTelemetry::GetCurrentContext(), title.get());
        // Title has no events and logs nothing. The second call finds no context left and must do
        // nothing.
        PlumoTelemetry::EndContext();
        PlumoTelemetry::EndContext();
        EXPECT_EQ(PlumoTelemetry::GetCurrentContext(), nullptr);
        menu->AddEvent(TelemetryEvent("forgotten"));
        PlumoTelemetry::StartContext(menu);
        // Drops the open contexts without logging what they hold, unlike EndContext, and the call
        // after it has nothing left to end.
        PlumoTelemetry::ClearContext();
        PlumoTelemetry::EndContext();
        EXPECT_EQ(TakeSentEvents(), "");
    });
}

TEST_F(TelemetryTest, TheConfigurationSelectsActiveServices) {
    Run(ALLOWED, [this] {
        Start();
        // A list has to contain the exact name, so "metrix" doesn't select the service. Without a
        // usable list the service is active, even right after a document that turned it off, so an
        // earlier list isn't kept.
        const struct {
            const char* Document;
            size_t Active;
        } CASES[] = {{R"({"ListOfServices": []})", 0},
                     {R"({"ListOfServices": ["Metrix"]})", 1},
                     {R"({"ListOfServices": ["metrix", "Other"]})", 0},
                     {R"({"ListOfServices": "Metrix"})", 1}, // of another type: ignored
                     {R"({"TimerCutoff": 3600.9, "EnableEventNameCollection": true})", 1}};
        for (const auto& test : CASES) {
            PlumoTelemetry::Configuration().LoadFromJsonString(test.Document);
            EXPECT_EQ(TelemetryServiceManager::ListOfServices().size(), test.Active) << test.Document;
        }
        EXPECT_EQ(PlumoTelemetry::Configuration().TimerCutoff, 3600);
        PlumoTelemetry::LogEvent("unseen");
        EXPECT_EQ(PlumoTelemetry::GetTotalEventCounts(), 0);
        PlumoTelemetry::Configuration().IsEventNameCollectionEnabled = true;
        for (const char* name : {"seen", "seen"}) PlumoTelemetry::LogEvent(name);
        PlumoStudios::Telemetry::PlumoTelemetryWrapper::Instance().LogEvent("too");
        EXPECT_EQ(PlumoTelemetry::GetTotalEventCounts(), 2);
        TelemetryServiceManager::DestroyService<Metrix::MetrixTelemetryService>();
        EXPECT_FALSE(TelemetryServiceManager::GetService<Metrix::MetrixTelemetryService>());
    });
    Run(ALLOWED, [this] {
        Start();
        EXPECT_EQ(PlumoTelemetry::GetTotalEventCounts(), 2) << "they are kept";
    });
}

TEST_F(TelemetryTest, PropertiesAreSentWhenTheyChange) {
    const auto days = [] { return TelemetryServiceManager::GetUserProperty("NB_DAYS_SINCE_LAST_LOGIN"); };
    double later = 0;
    Run(ALLOWED, [&] {
        Start();
        EXPECT_EQ(days(), "0");
        PlumoTelemetry::SetUserProperty("music", "loud");
        EXPECT_NE(TakeSentEvents("setUserProperties").find("MUSIC=loud"), std::string::npos);
        PlumoTelemetry::SetUserProperty("music", "loud");
        PlumoTelemetry::LogEvent("a");
        EXPECT_EQ(TakeSentEvents("setUserProperties"), "") << "the client keeps what it has";
        Plumo::SaveManager::Instance().Save("MusicEnabled", false);
        PlumoStudios::GameLanguage::Changed(); // a change of language sends all properties
        EXPECT_NE(TakeSentEvents("setUserProperties").find("IS_MUSIC_ENABLED=False"), std::string::npos);
        // 36 hours are a day and a half, and the second run counts whole days only, so it reports
        // 1.
        later = engine::Clock::Utc() + 36 * 3600;
    });
    Run(ALLOWED, [&] {
        // The time has to be set before Start, because the number of days is worked out once there
        // and stays the same when another day passes.
        engine::Clock::SetUtc(later);
        Plumo::ValidatedTime::SetUtcTime(later);
        Start();
        EXPECT_EQ(days(), "1");
        Plumo::ValidatedTime::SetUtcTime(later + 86400);
        EXPECT_EQ(days(), "1") << "for the whole run";
    });
}

TEST_F(TelemetryTest, PropertiesCanBeComputedAppendedAndRemoved) {
    Run(ALLOWED, [&] {
        Start();
        int stars = 3;
        // The function is called at once and again by UpdateUserProperties, so the change to 4 is
        // sent only then. It refers to the local variable, which must outlive its registration.
        PlumoTelemetry::SetUserProperty("stars", [&] { return std::to_string(stars); });
        EXPECT_NE(TakeSentEvents("setUserProperties").find("STARS=3"), std::string::npos);
        stars = 4;
        PlumoTelemetry::UpdateUserProperties();
        EXPECT_NE(TakeSentEvents("setUserProperties").find("STARS=4"), std::string::npos);
        EXPECT_EQ(*TelemetryServiceManager::UserProperties().Find("STARS"), "4");
        // Removal ignores the case of the name. Setting another property then causes the sending
        // in which STARS must be absent.
        TelemetryServiceManager::RemoveUserProperty("Stars");
        PlumoTelemetry::SetUserProperty("moon", "full");
        EXPECT_EQ(TakeSentEvents("setUserProperties").find("STARS"), std::string::npos);

        // These two send a table as the value and leave the name in lower case. The raw file is
        // searched for them, so it must be flushed first.
        PlumoTelemetry::AddUserProperty("seen", {{"Bath", "1"}});
        PlumoTelemetry::AppendUserProperty("list", {{"Tea", "2"}});
        AnalyticsClient::Flush();
        const std::string lines = *engine::Files::Read(AnalyticsClient::EVENT_FILE);
        EXPECT_NE(lines.find(R"("seen":{"Bath":"1"})"), lines.npos) << lines;
        EXPECT_NE(lines.find(R"("list":{"Tea":"2"})"), lines.npos) << lines;
    });
}

TEST_F(TelemetryTest, TheStoresCurrencyIsSaved) {
    Run(ALLOWED, [&] {
        Start();
        EXPECT_EQ(TelemetryLocationInfo::GetStoreLocation(), "XXX");
        Plumo::StoreLocalization::OnStoreReady("CAD");
        EXPECT_EQ(TelemetryLocationInfo::GetStoreLocation(), "CAD");
    });
    Run(ALLOWED, [&] {
        EXPECT_EQ(TelemetryLocationInfo::GetStoreLocation(), "CAD") << "before the store has reported";
    });
}

TEST_F(TelemetryTest, ALargeEventFileIsRotated) {
    Run(ALLOWED, [&] {
        // 8 << 20 is 8,388,608, so the file is one byte larger than 8 MiB. It has to exist before
        // the client starts, which then begins a new file.
        engine::Files::Write(AnalyticsClient::EVENT_FILE, std::string((8 << 20) + 1, '\n'));
        PlumoTelemetry::Initialize();
        MetrixWrapper::Load();
        AnalyticsClient::Flush();
        EXPECT_LT(engine::Files::Read(AnalyticsClient::EVENT_FILE)->size(), 100'000u);
        EXPECT_EQ(engine::Files::List("Analytics", ".jsonl").size(), 2u) << "the old one is kept";
    });
}

TEST_F(TelemetryTest, ACounterDoesNotOverflow) {
    Run(ALLOWED, [&] {
        Start();
        for (const int number : {INT32_MAX, 1}) AnalyticsClient::AddUserProperty("stars", number);
        AnalyticsClient::Flush();
        const std::string lines = *engine::Files::Read(AnalyticsClient::EVENT_FILE);
        // The first and the last place of the number differ only if it was written twice.
        // INT32_MAX plus 1 therefore stays at 2147483647 instead of wrapping round to a negative
        // number.
        EXPECT_NE(lines.find("2147483647"), lines.rfind("2147483647")) << "after both";
    });
}

// The static 'a' of X wins although the function was set after it. The empty name is ignored, and
// Y, whose function is empty, is listed as 'null'. One Remove must take away both values of X, or
// the function would still be there.
TEST(UserProperties, AStaticValueHidesAFunction) {
    Services::Properties::UserProperties properties;
    properties.Set("X", "a");
    properties.Set("X", [] { return std::string("b"); });
    properties.Set("", "none");
    properties.Set("Y", Services::Properties::UserProperties::Getter());
    EXPECT_EQ(properties.ToString(), "UserProperties {m_Properties=\"X: 'a', Y: 'null'\"}");
    properties.Remove("X");
    EXPECT_FALSE(properties.Contains("X"));
}

TEST_F(TelemetryTest, AgeGatesReportKnownProperties) {
    Run(ALLOWED, [this] {
        Start();
        // No gate was opened and nothing was set, so each property of this event is sent with its
        // default: Unknown, 0 or false.
        AgeGateTelemetry::CloseExitGate();
        EXPECT_EQ(
            TakeSentEvents(),
            "CloseExitGate entry_point=Unknown entry_point_details=Unknown app_name=Unknown "
            "hub_type=Unknown creative_name=Unknown attempts=0 attempt1_correct_answer=Unknown "
            "attempt1_images=Unknown attempt2_correct_answer=Unknown attempt2_images=Unknown "
            "parent_position_number=0 app_currently_installed=false duration=Unknown close_reason=Unknown");
        AgeGateTelemetry::AddProperty(AgeGateTelemetry::AppName, "Settings");
        AgeGateTelemetry::AttemptAgeGate();
        EXPECT_NE(TakeSentEvents().find("app_currently_installed=N/A"), std::string::npos);
        AgeGateTelemetry::ClearAgeGateTelemetry();
        AgeGateTelemetry::OpenGate();
        // The duration is the time since OpenGate on this clock, 5 seconds here, and Unknown for
        // the exit gate above, before which no gate was opened.
        engine::Clock::SetUtc(engine::Clock::Utc() + 5);
        TakeSentEvents();
        AgeGateTelemetry::CloseGate();
        EXPECT_EQ(TakeSentEvents(),
                  "CloseGate entry_point=Unknown entry_point_details=Unknown layout=Unknown type=Unknown "
                  "is_rewarded=Unknown attempts=0 duration=5 close_reason=Unknown");
    });
}
