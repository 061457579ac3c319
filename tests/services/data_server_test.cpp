// Documents from the data server, over real connections: valid and faulty responses.
#include "engine/host/preferences.h"
#include "engine/objects/clock.h"
#include "game_program.h"
#include "log_capture.h"
#include "platform/desktop_platform.h"
#include "platform/store_localization.h"
#include "servers/document_server.h"
#include "services/ab_tests/ab_test.h"
#include "services/configuration/data_server_cache.h"
#include "services/configuration/data_server_client.h"
#include "services/saving/test_installation.h"
#include "services/telemetry/telemetry_service.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

using namespace PlumoStudios::Configurations;
using namespace PlumoStudios::DataServerClientModule;
using engine::Clock;
using engine::Files;
using PlumoStudios::ABTests::ABTest;
using PlumoStudios::Telemetry::Services::TelemetryServiceManager;
using eFault = DocumentServer::eFault;

namespace {

// Errors are kept in order of arrival, so a test can check the first one as well as their number.
class LanternConfiguration final : public SwrveDynamicConfiguration {
public:
    std::string Key() const override { return "Lantern"; }
    void LoadFromJsonFile(const JSONFile& file) override { Color = Read(file, "Color", "white"); }
    void OnServerResponseError(const DataServerRequest& request) override {
        Errors.push_back(request.ErrorType);
    }
    std::string Color;
    std::vector<eRequestError> Errors;
};

// Below the key, the path has a folder for the country and one for the region, so a response for
// another region leads to another path.
constexpr const char* COPY = "DataServerClient/1.0/Lantern/CA/Ontario/Lantern.json";

// A test prepares documents and faults, then calls Run once for each launch of the game. Files
// written in one run are still there in the next, because m_Installation lives as long as the
// test.
class DataServerTest : public testing::Test {
protected:
    DataServerTest() {
        m_Installation.AddContent("resources/Initialization/FrameworkSettings.json",
                                  R"({ "type": "FrameworkSettings", "m_Settings": ["Server"] })");
        m_Installation.AddContent(
            "resources/Server.json",
            R"({ "type": "DataServerClientSettings", "m_BrandName": "B", "m_AppName": "A",
                                       "m_Url": ")" +
                m_Server.Url() + R"(", "m_PublicKey": ")" + m_Server.PublicKey() + "\" }");
        // The local content says "white" and the server says "red", so the color alone shows where
        // a value came from.
        m_Installation.AddContent("resources/Configs/Lantern.json", R"({"Color": "white"})");
        m_Documents.Write("Lantern.json", R"({"Color": "red"})");
    }

    // One run of the game. `play` gets the configuration "Lantern", which is being requested.
    void Run(const std::function<void(LanternConfiguration&)>& play) {
        engine::Runtime runtime(m_Installation.Options());
        m_Runtime = &runtime;
        const auto lantern = DynamicConfiguration::Create<LanternConfiguration>();
        lantern->Load(); // as at the launch, before there is a save manager
        // Taken before the client is initialized, so it can only come from the local content or a
        // cached copy, not from a response in this run.
        m_First = lantern->Color;
        Plumo::SaveManager::Instance();
        DataServerClient::Instance().Initialize(
            *Plumo::FrameworkSettings::Instance()->Get<DataServerClientSettings>(), m_CallbackMode);
        ABTest::Initialize();
        // At this scale 10 s on the client's clock take half a real second.
        Clock::SetScale(20); // the client's seconds pass quickly; the server's are real
        play(*lantern);
        // This also runs when an ASSERT in `play` fails, since that returns from the lambda only,
        // not from Run or the test.
        runtime.Frame();
    }
    // Runs frames until the condition is true. Returns false if it isn't after 400 frames.
    template <class Condition> bool Await(Condition condition) {
        // m_Runtime points to a local variable of Run, so Await may be called only from within
        // `play`. The condition is checked before each frame and once more for the result, so it
        // must have no side effects and must stay true once it is.
        for (int frame = 0; frame < 400 && !condition(); ++frame) m_Runtime->Frame();
        return condition();
    }

    // The order of these members matters: the server is constructed with the folder of m_Documents
    // and is destroyed before it. The constructor's body then needs the server's URL and key for
    // the settings.
    TemporaryContent m_Documents;
    DocumentServer m_Server{m_Documents.Folder()};
    TestInstallation m_Installation;
    engine::Runtime* m_Runtime = nullptr; // the one that is running
    // Run reads this when it initializes the client, so a test must set it before the call.
    eDataServerCallbackMode m_CallbackMode = eDataServerCallbackMode::Single;
    std::string m_First;
};

} // namespace

// Three launches share their files: the first fetches "red", the second starts with that copy and
// receives "blue", and the third finds a copy that was changed in between.
TEST_F(DataServerTest, ANewDocumentChangesTheGameAndIsCached) {
    LogCapture log;
    Run([&](LanternConfiguration& lantern) {
        const auto local = DynamicConfiguration::Create<LanternConfiguration>();
        // The document has no Color outside the filter, so the result is "white" while the country
        // is unknown. Nothing loads this object again, so a later "maple" can only come from its
        // filters.
        local->LoadFromJsonString(R"({"Filters": {"RegionFilter": {"Content": [
            {"Countries": ["CA"], "Overrides": {"Color": "maple"}}]}}})");
        EXPECT_EQ(local->Color, "white");
        EXPECT_TRUE(Await([&] { return lantern.Color == "red"; }));
        EXPECT_EQ(m_Server.Requests().size(), 1u) << "one request for all configurations";
        EXPECT_EQ(DataServerClient::ClientCountryCode(), "CA");
        EXPECT_EQ(local->Color, "maple") << "filters run again when the country is known";
    });
    EXPECT_TRUE(Files::Exists(COPY));
    Run([&](LanternConfiguration& lantern) {
        EXPECT_EQ(m_First, "red") << "from the cache, before any request";
        // The color is already "red" here, so waiting for it would prove nothing. The flag shows
        // that a response came.
        EXPECT_TRUE(Await([&] { return lantern.DidReceiveServerResponse(); }));
        EXPECT_EQ(lantern.Color, "red");
        EXPECT_NE(m_Server.Requests().back().find("\"Lantern:"), std::string::npos)
            << "with the cached copy's hash";

        m_Documents.Write("Lantern.json", R"({"Color": "blue"})");
        lantern.Load();
        EXPECT_TRUE(Await([&] { return lantern.Color == "blue"; }));
    });

    // A modified copy is ignored.
    std::string copy = *Files::Read(COPY);
    // The new word has four letters too, so the length of the file can't give the change away.
    copy.replace(copy.find("blue"), 4, "pink");
    Files::Write(COPY, copy);
    Run([&](LanternConfiguration& lantern) {
        EXPECT_EQ(m_First, "white");
        EXPECT_TRUE(Await([&] { return lantern.Color == "blue"; })) << "and is replaced";
    });
    const std::string lines = log.Take();
    EXPECT_EQ(lines.find("uuid"), std::string::npos) << lines;
    EXPECT_EQ(lines.find("exception"), std::string::npos) << lines;
}

TEST_F(DataServerTest, AFaultyResponseIsIgnoredAndTheNextRequestIsSent) {
    // A response that is unusable as a whole gives SERVER_ERROR, a missing or wrongly typed
    // document gives INVALID, and a failed signature check gives VERIFICATION_ERROR.
    const struct {
        eFault Fault;
        eRequestError Error;
    } CASES[] = {
        {eFault::TRUNCATED, eRequestError::SERVER_ERROR},
        {eFault::NO_JSON, eRequestError::SERVER_ERROR},
        {eFault::BUSY, eRequestError::SERVER_ERROR},
        {eFault::ENDLESS, eRequestError::SERVER_ERROR},
        {eFault::WRONG_TYPE, eRequestError::INVALID},
        {eFault::MISSING, eRequestError::INVALID},
        {eFault::CORRUPTED, eRequestError::VERIFICATION_ERROR},
        {eFault::UNSIGNED, eRequestError::VERIFICATION_ERROR},
        {eFault::DELAYED, eRequestError::UNKNOWN}, // after 10 s
    };
    for (const auto& test : CASES) {
        // All cases fail on the same lines, so the number of the fault is added to each failure
        // message.
        SCOPED_TRACE(int(test.Fault));
        m_Server.InjectFault(test.Fault);
        Run([&](LanternConfiguration& lantern) {
            EXPECT_EQ(m_First, "white");
            // Errors[0] is read next, so an empty list must end the run here.
            ASSERT_TRUE(Await([&] { return !lantern.Errors.empty(); }));
            EXPECT_EQ(lantern.Errors[0], test.Error);
            EXPECT_EQ(lantern.Color, "white");
            EXPECT_EQ(Files::List("DataServerClient", "Lantern.json"), std::vector<std::string>());
            if (test.Fault != eFault::DELAYED) { // the late response is still used
                m_Server.InjectFault(eFault::NONE);
                // In Single mode a key that is still pending is refused as a duplicate. This call
                // therefore also shows that the client has let go of the failed request.
                lantern.Load();
            }
            EXPECT_TRUE(Await([&] { return lantern.Color == "red"; }));
        });
        // With a copy left over from this case, the next one would start with "red" and its check
        // of m_First would fail.
        Files::Delete("DataServerClient");
    }
}

TEST_F(DataServerTest, ASecondRequestIsRefusedOrJoinsTheFirst) {
    for (const auto mode : {eDataServerCallbackMode::Single, eDataServerCallbackMode::Additive}) {
        m_CallbackMode = mode;
        Run([&](LanternConfiguration& lantern) {
            const auto second = DynamicConfiguration::Create<LanternConfiguration>();
            // Run has already loaded `lantern` with the same key and no frame has run since, so
            // this request meets one that is still pending.
            second->Load();
            EXPECT_TRUE(Await([&] { return lantern.Color == "red"; }));
            const bool isRefused = mode == eDataServerCallbackMode::Single;
            // The bool is the length of the vector: 1 in Single mode gives one DUPLICATE, 0 in
            // Additive mode gives an empty list.
            EXPECT_EQ(second->Errors, std::vector<eRequestError>(isRefused, eRequestError::DUPLICATE));
            EXPECT_EQ(second->Color, isRefused ? "white" : "red");
        });
        // Otherwise the Additive pass could take "red" from the cache and would show nothing about
        // the callbacks.
        Files::Delete("DataServerClient");
    }
}

TEST_F(DataServerTest, ManyDocumentsAreRequestedInSeveralQueries) {
    // The plus turns the lambda into a plain function pointer, from which the Callback is made.
    const engine::Callback<const DataServerRequest&> ignore(+[](const DataServerRequest&) {});
    Run([&](LanternConfiguration&) {
        // One query holds 200 keys, so these 250 and the game's own need a second one.
        for (int i = 0; i < 250; ++i)
            DataServerClient::Instance().Request("Lamp" + std::to_string(i), ignore);
        EXPECT_TRUE(Await([&] { return m_Server.Requests().size() == 2; }));
    });
    // Each key stands between two quotation marks, so 400 marks mean 200 keys: the first query
    // must be full before a second is sent. The last key requested, "Lamp249", has to be in the
    // second.
    EXPECT_EQ(std::ranges::count(m_Server.Requests().front(), '"'), 2 * 200);
    EXPECT_NE(m_Server.Requests().back().find("\"Lamp249\""), std::string::npos);
}

TEST_F(DataServerTest, ARegionCannotLeadOutOfTheCacheFolder) {
    m_Server.InjectFault(eFault::PATH_TRAVERSAL);
    Run([&](LanternConfiguration& lantern) { EXPECT_TRUE(Await([&] { return lantern.Color == "red"; })); });
    // The first count covers all of the game's files and the second only the folder for the
    // country. Both are 1, so the single copy lies inside that folder.
    EXPECT_EQ(Files::List("", "Lantern.json").size(), 1u);
    EXPECT_EQ(Files::List("DataServerClient/1.0/Lantern/CA", "Lantern.json").size(), 1u);
    Run([&](LanternConfiguration& lantern) {
        // The next launch must also find the copy under the name that was made from the faulty
        // region.
        EXPECT_EQ(m_First, "red");
        m_Server.InjectFault(eFault::NONE); // "not modified", but for another region
        EXPECT_TRUE(Await([&] { return lantern.DidReceiveServerResponse(); }));
    });
    EXPECT_TRUE(Files::Exists(COPY)) << "the copy is written for the new region";
}

// A huge list of keys or region name in a response must not fill the memory or the preferences.
TEST_F(DataServerTest, UnsignedPartsOfAResponseAreLimited) {
    m_Server.InjectFault(eFault::OVERSIZED);
    // The long text belongs to the document itself, which must still be accepted. It is also
    // longer than the 10,000 bytes allowed for the preferences below, so saving it there would
    // fail the test.
    m_Documents.Write("Lantern.json", R"({"Color": "red", "Text": ")" + std::string(40'000, 'A') + "\"}");
    const auto megabytes = [] {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        // On Linux ru_maxrss is the peak in kilobytes. A peak doesn't fall when memory is freed,
        // so the difference also shows a short rise during the run.
        return usage.ru_maxrss / 1000;
    };
    const long before = megabytes();
    Run([&](LanternConfiguration& lantern) {
        EXPECT_TRUE(Await([&] { return lantern.Color == "red"; }));
        EXPECT_EQ(DataServerClient::ClientRegionCode(), "XX");
    });
    EXPECT_LT(megabytes() - before, 300);
    EXPECT_LT(Files::Read("preferences")->size(), 10'000u);
}

TEST_F(DataServerTest, OfflineNoRequestIsSentUntilTheConnectionReturns) {
    Run([&](LanternConfiguration& lantern) {
        // Run has already called Load and Initialize, but the request is sent in a later frame, so
        // the connection can still be cut in time.
        Plumo::SetReachability(engine::eReachability::NONE);
        EXPECT_TRUE(Await([&] { return !lantern.Errors.empty(); }));
        EXPECT_EQ(lantern.Errors[0], eRequestError::NO_INTERNET);
        m_Runtime->Frames(200);
        EXPECT_EQ(lantern.Errors.size(), 1u) << "no further attempt while offline";
        EXPECT_TRUE(m_Server.Requests().empty());
        Plumo::SetReachability(engine::eReachability::LAN);
        // Nothing calls Load again, so the client itself must take up the request when the
        // connection is back.
        EXPECT_TRUE(Await([&] { return lantern.Color == "red"; }));
        EXPECT_FALSE(ABTest::Configuration()->IsUserEligible())
            << "the game began without knowing the variant";
    });
}

TEST_F(DataServerTest, ATestGroupIsJoinedReportedAndSaved) {
    const auto property = [](const char* name) { return TelemetryServiceManager::GetUserProperty(name); };
    // Faulty parts surround a good one: text in place of a flag, a group with only a name, and a
    // number among the groups. "Lights" must be joined all the same.
    m_Documents.Write("ABTest.json", R"({"IsUserNew": "perhaps", "UserGroups": [
        {"Name": "Nights"}, 7, {"Name": "Lights", "Variant": "B", "Configs": ["Lantern"]}]})");
    Run([&](LanternConfiguration&) {
        EXPECT_TRUE(Await([&] { return !ABTest::Configuration()->UserGroups().empty(); }));
        EXPECT_NE(m_Server.LastDetails().find(R"("UserGroups":[])"), std::string::npos)
            << m_Server.LastDetails();
        EXPECT_EQ(property("ABTEST_VARIANT"), "B");
        EXPECT_EQ(property("CONFIG_LANTERN"), "abTest");
        EXPECT_TRUE(ABTest::Configuration()->IsUserNew()) << "an invalid value is ignored";
        EXPECT_FALSE(ABTest::Configuration()->IsAbInformationAvailable()) << "the store hasn't reported yet";
        // Between the two checks only the store's report changes, so it alone makes the
        // information available.
        Plumo::StoreLocalization::OnStoreReady("CAD");
        EXPECT_TRUE(ABTest::Configuration()->IsAbInformationAvailable());
    });
    m_Documents.Write("ABTest.json", R"({"IsUserEligible": false})");
    Run([&](LanternConfiguration&) {
        EXPECT_TRUE(Await([&] { return !ABTest::Configuration()->IsUserEligible(); }));
        // The document no longer names this group, so the details sent to the server must come
        // from what the first run saved.
        EXPECT_NE(m_Server.LastDetails().find(R"({"Name":"Lights", "Variant":"B", "Configs":["Lantern"]})"),
                  std::string::npos)
            << m_Server.LastDetails();
    });
    m_Documents.Write("ABTest.json", R"({"IsUserEligible": true})");
    Run([&](LanternConfiguration&) {
        // The value is false from the start, so only a check after the response shows that the
        // server's "true" was refused.
        EXPECT_TRUE(Await([&] { return ABTest::Configuration()->DidReceiveServerResponse(); }));
        EXPECT_FALSE(ABTest::Configuration()->IsUserEligible()) << "the server can't restore it";
        ABTest::Configuration()->ClearSavedData(); // a developer can
    });
    m_Documents.Write("ABTest.json", R"({"IsUserNew": false})");
    Run([&](LanternConfiguration&) {
        // No frame has run in `play` yet, so this doesn't depend on a response in this run.
        // Clearing the saved data in the run before made the player eligible again, and it emptied
        // the groups reported below.
        EXPECT_TRUE(ABTest::Configuration()->IsUserEligible());
        EXPECT_TRUE(Await([&] { return ABTest::Configuration()->DidReceiveServerResponse(); }));
        EXPECT_NE(m_Server.LastDetails().find(R"("UserGroups":[])"), std::string::npos)
            << m_Server.LastDetails();
        EXPECT_EQ(property("ABTEST_VARIANT"), "N/A") << "the player isn't new any more";
        ABTest::SetIsUserEligible(false);
    });
    // Nothing is awaited, so the value must have been saved when the previous run set it.
    Run([&](LanternConfiguration&) { EXPECT_FALSE(ABTest::Configuration()->IsUserEligible()); });
}

TEST_F(DataServerTest, ADocumentCanChangeTheServersUrl) {
    // This server offers the same documents but signs with its own key, while the settings keep
    // the public key of m_Server.
    DocumentServer other(m_Documents.Folder());
    m_Documents.Write("DataServerClient.json", "{\"ProductionURL\": \"" + other.Url() + "\"}");
    Run([&](LanternConfiguration& lantern) {
        EXPECT_TRUE(Await([&] { return lantern.Color == "red"; }));
        // The new URL itself arrives from m_Server, so the other server can't have been asked
        // before the next Load.
        EXPECT_TRUE(other.Requests().empty());
        m_Documents.Write("Lantern.json", R"({"Color": "blue"})");
        lantern.Load();
        ASSERT_TRUE(Await([&] { return !lantern.Errors.empty(); }));
        EXPECT_EQ(other.Requests().size(), 1u);
        EXPECT_EQ(lantern.Errors[0], eRequestError::VERIFICATION_ERROR) << "signed with another key";
    });
}

// The real program, with its own content.
TEST(DataServerGame, AFileOnTheServerChangesTheRunningGame) {
    // `documents` is what the server offers. `files` holds what the program reads and writes:
    // profile, script and data folder.
    TemporaryContent documents, files;
    DocumentServer server(documents.Folder());
    files.Write("profile.json", server.Profile());
    // Both passes use the same data folder, so the second starts with what the first left there
    // and must still change from 0.5 to 0.75. The numbers are strings so that the document and the
    // script contain the same text.
    for (const char* seconds : {"0.5", "0.75"}) {
        documents.Write("Configurations.json", "{\"ScenesFadeDuration\": " + std::string(seconds) + "}");
        files.Write("script.txt", "expect value ScenesFadeDuration " + std::string(seconds) + "\n");
        const GameRun run = RunGame("--data " + files.Folder() + "/data --profile " + files.Folder() +
                                    "/profile.json --rehearse " + files.Folder() + "/script.txt");
        EXPECT_EQ(run.ExitCode, 0) << run.Output;
    }
    // One request for each launch, although the second has data from the first.
    EXPECT_EQ(server.Requests().size(), 2u);
}
