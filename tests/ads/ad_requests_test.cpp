// Requests for advertisements, with a network that is slow, fails, doesn't respond or throws.
#include "ads/ad_requests.h"
#include "ads/advertisement_configuration.h"
#include "ads/timed_ad_service.h"
#include "core/texts/text.h"
#include "engine/objects/random.h"
#include "log_capture.h"
#include "platform/desktop_platform.h"
#include "services/telemetry/plumo_telemetry.h"

#include <gmock/gmock.h>

using engine::Random;
using fake_ads::eBehaviour;
using PlumoStudios::Telemetry::PlumoTelemetry;

namespace {

// One behaviour of the network and the complete trace that a single request must leave. The
// comparison is exact, so an additional load or a second result fails as well.
struct Case {
    const char* Name;
    eBehaviour Loading, Showing;
    const char* Trace;
    // The panel takes one second to close, and each delayed step takes one second, too. Slow
    // therefore needs 3 seconds (loading, appearing, closing) and gets 3.2.
    float Seconds; // at most
    // These ids fail at once whatever the two behaviours say. The default lets the other cases
    // leave it out.
    std::set<std::string> Broken = {};
};
// AdRequests is already a test fixture, so only the parameter interface is added; TestWithParam
// would bring in a second testing::Test.
class NetworkBehaviours : public AdRequests, public testing::WithParamInterface<Case> {};

} // namespace

TEST_P(NetworkBehaviours, EachRequestHasOneResult) {
    const Case& test = GetParam();
    // The entry b is listed first but has the higher number. The traces begin with a, which proves
    // that the priority decides and not the order in the list.
    Start(Entry("b", R"("Priority": 2)") + "," + Entry("a", R"("Priority": 1)"));
    s_Network.Loading = test.Loading;
    s_Network.Showing = test.Showing;
    s_Network.Broken = test.Broken;
    Request("Payoff");
    m_Runtime.RunFor(test.Seconds);
    EXPECT_EQ(s_Network.Take(), test.Trace);
    ExpectIdle();
}

using enum eBehaviour;
// A load that reports failure is tried once more before the next entry's turn: NothingToLoad logs
// a, a, b, and three failures of one second each fit into 3.2 seconds. A load without an answer,
// or one that throws, isn't repeated, and the module has to give up waiting by itself. In
// FirstIsBroken only b can be loaded, yet a is shown first, because the fake network has one
// loaded flag for all ids; a then fails and b follows.
INSTANTIATE_TEST_SUITE_P(
    Advertising, NetworkBehaviours,
    testing::Values(Case{"Good", IMMEDIATE, IMMEDIATE, "load:a ready:Payoff show:a success result", 1.2f},
                    Case{"Slow", DELAYED, DELAYED, "load:a ready:Payoff show:a success result", 3.2f},
                    Case{"FirstIsBroken",
                         IMMEDIATE,
                         IMMEDIATE,
                         "load:a load:a load:b ready:Payoff show:a show:b success result",
                         1.3f,
                         {"a"}},
                    Case{"NothingToLoad", FAILS_DELAYED, IMMEDIATE,
                         "load:a load:a load:b failure result refused:Payoff", 3.2f},
                    Case{"NothingToLoadAtOnce", FAILS_IMMEDIATELY, IMMEDIATE,
                         "load:a load:a load:b failure result refused:Payoff", 0.2f},
                    Case{"SilentWhileLoading", NO_RESPONSE, IMMEDIATE,
                         "load:a load:b failure result refused:Payoff", 20.2f},
                    Case{"ThrowsWhileLoading", THROWS, IMMEDIATE,
                         "load:a load:b failure result refused:Payoff", 20.2f},
                    Case{"CannotShow", IMMEDIATE, FAILS_DELAYED,
                         "load:a ready:Payoff show:a show:b failure result", 2.2f},
                    Case{"NeverAppears", IMMEDIATE, NO_RESPONSE,
                         "load:a ready:Payoff show:a show:b failure result", 20.2f}),
    [](const auto& info) { return info.param.Name; });

TEST_F(AdRequests, AreRefusedByConfigurationAndRules) {
    // Runs longer than the one second of a panel, and takes the trace, so each answer stands alone
    // and the next question starts with an empty one.
    const auto ask = [&](const char* place = "Payoff") {
        Request(place);
        m_Runtime.RunFor(1.5);
        return s_Network.Take();
    };
    Request("Payoff");
    EXPECT_EQ(s_Network.Take(), "refused:Payoff failure result") << "before there is a configuration";
    // Payoff has an ordinary entry, Launch has one but is disabled by the helper, and Menu is to
    // be skipped after an advertisement at Payoff. The cooldown of 60 seconds replaces the 0 of
    // the fixture.
    Start(Entry("a") + "," + Entry("b", "", "Launch") + "," + Entry("c", "", "Menu"),
          R"(, "ListOfDisabledLocations": ["Launch"],
        "CooldownIntervals": {"0": 60}, "ConditionalLocations": [{"LocationsCheckedForCondition": ["Payoff"],
        "SkipDisplayForTheseLocations": ["Menu"], "ServicesToCheck": ["Colour"]}])");
    const std::string shown = "load:a ready:Payoff show:a success result";
    const std::string refused = "refused:Payoff failure result";
    EXPECT_EQ(ask("Launch"), "refused:Launch failure result");
    // No entry has this location. As with the disabled one, nothing is loaded.
    EXPECT_EQ(ask("Elsewhere"), "refused:Elsewhere failure result");

    // The frame after each change lets the module notice the new state before it is asked.
    Plumo::SetReachability(engine::eReachability::NONE);
    m_Runtime.Frame();
    EXPECT_EQ(ask(), refused);
    Plumo::SetReachability(engine::eReachability::LAN);
    m_Runtime.Frame();

    Request("Payoff"); // another view opens meanwhile
    // The change of view ends the attempt to show, but not the loading, which still reports ready
    // afterwards.
    FlowManager::Instance().TriggerAction("B");
    m_Runtime.RunFor(1);
    EXPECT_EQ(s_Network.Take(), "load:a failure result ready:Payoff");
    // The panel loaded above was never shown. Without this line the next trace would lack its
    // "load:a".
    s_Network.IsLoaded = false;

    // Succeeds although a request failed just before, so a failed attempt doesn't start the
    // cooldown.
    EXPECT_EQ(ask(), shown);
    EXPECT_EQ(ask(), refused) << "too soon";
    m_Runtime.RunFor(60);
    EXPECT_EQ(ask(), shown);
    // Waits for the end of the cooldown, so that only the condition on Payoff can be the reason
    // for the refusal at Menu.
    m_Runtime.RunFor(60);
    EXPECT_EQ(ask("Menu"), "load:c failure result ready:Menu") << "one was shown at Payoff";
    // The panel loaded for Menu is still there, so Payoff is ready without a load, and only
    // showing it fails.
    s_Network.HasHandlers = false;
    EXPECT_EQ(ask(), "ready:Payoff failure result") << "there is no handler to show it";
    s_Network.IsLoaded = false;
    EXPECT_EQ(ask(), refused) << "there is no handler to load it";
    s_Network.HasHandlers = true;
    // This veto concerns showing alone: the preload still loads and reports ready.
    AdvertisementHelper::CanShowAdvertisements = [] { return false; };
    EXPECT_EQ(ask(), "load:a failure result ready:Payoff");
    ExpectIdle();
}

// The two configurations may arrive in either order; the service starts with the second one.
TEST_F(AdRequests, StartWithTheLastConfiguration) {
    int ready = 0;
    // Each call adds another subscriber, which raises the counter when it is told that
    // advertisements are ready.
    const auto count = [&] { AdvertisementHelper::OnAdvertisementsReady({&m_Server, [&] { ++ready; }}); };
    count();
    AdvertisementHelper::Initialize();
    AdWrapper::RegisterService<fake_ads::Wrapper>("COLOUR");
    m_Server.Start();
    // The network's own configuration isn't enough, since the helper's list decides which services
    // are used. The wrapper stays uninitialized until that list arrives.
    m_Server.Answer("COLOUR", R"({"Enabled": true})");
    EXPECT_FALSE(AdWrapper::IsInitialized<fake_ads::Wrapper>());
    m_Server.Answer("AdvertisementHelper", R"({"Enabled": true, "ListOfAdServices": ["Colour"]})");
    EXPECT_TRUE(AdWrapper::IsInitialized<fake_ads::Wrapper>());
    EXPECT_EQ(ready, 1);
    // The counter goes from 1 to 2, not to 3: the new subscriber is called and the earlier one
    // isn't called again.
    count();
    EXPECT_EQ(ready, 2) << "late subscribers are called at once";
}

// A reset ends all requests. The next start is like the first.
TEST_F(AdRequests, CanRestartAfterResetAll) {
    Start(Entry("a") + "," + Entry("b", R"("LocationPrefix": "Night")", "Launch"));
    // Pretends that a panel is loaded, so the advertisement can appear within the single frame
    // before the reset.
    s_Network.IsLoaded = true;
    AdvertisementHelper::ShowAdvertisement("Launch", 0, "Night");
    AdvertisementHelper::PreloadAdvertisement("Payoff");
    m_Runtime.Frame();
    AdvertisementHelper::ResetAll();
    // The request that was cut off gets a result but neither success nor failure, and the waiting
    // preload is refused.
    EXPECT_EQ(s_Network.Take(), "show:b result refused:Payoff");
    EXPECT_FALSE(AdvertisementHelper::Initialized());
    EXPECT_EQ(AdvertisementHelper::LocationPrefix(), "");
    m_Runtime.RunFor(2);
    ExpectIdle();

    // Showing b has used up the loaded panel.
    s_Network.IsLoaded = true;
    m_Server.Forget("AdvertisementHelper");
    AdvertisementHelper::Initialize();
    // Only the helper's configuration is answered again; the network's entries serve the new
    // start, as "show:a" proves.
    m_Server.Answer("AdvertisementHelper", R"({"Enabled": true, "ListOfAdServices": ["Colour"],
        "CooldownIntervals": {"0": 0}, "ListOfEnabledTelemetryLocations": ["Payoff"]})");
    // The event's name is in the list of telemetry locations, so reporting it requests an
    // advertisement at the place of that name.
    PlumoTelemetry::LogEvent("Payoff");
    m_Runtime.RunFor(2);
    EXPECT_EQ(s_Network.Take(), "show:a success result");
    EXPECT_EQ(AdvertisementHelper::LocationPrefix(), "LogEvent");
}

TEST_F(AdRequests, ArePreloadedAfterEachInterval) {
    Start(Entry("a") + "," + Entry("t", "", "TimedAd"), R"(, "BaseTimedAdCooldown": 30)");
    TimedAdService::TimedAdReady.Add(
        {&m_Server, [](const std::string& place) { s_Network.Log("timed:" + place); }});
    // By the end of these 30.5 seconds only the request has left a trace, and the timed
    // advertisement is still to come.
    Request("Payoff");
    m_Runtime.RunFor(30.5f);
    EXPECT_EQ(s_Network.Take(), "load:a ready:Payoff show:a success result");
    s_Network.Loading = FAILS_DELAYED;
    AdvertisementHelper::PreloadAdvertisement("Payoff"); // delays the timed one
    m_Runtime.RunFor(1.5);
    // The second load of a has begun by now and keeps the behaviour it started with, so it still
    // fails. Only the load of t, which comes after it, sees the new one and succeeds.
    s_Network.Loading = DELAYED;
    m_Runtime.RunFor(2);
    EXPECT_EQ(s_Network.Take(), "load:a load:a refused:Payoff load:t ready:TimedAd timed:TimedAd");
    // Otherwise the network would count t as loaded and the next interval would show no "load:t".
    s_Network.IsLoaded = false;
    m_Runtime.RunFor(31);
    EXPECT_EQ(s_Network.Take(), "load:t ready:TimedAd timed:TimedAd");
}

// Whole services can be preloaded by name, and their cache can be refreshed.
TEST_F(AdRequests, PreloadAndRefreshServices) {
    // The id a stands at two locations and c is disabled, which matters for the refresh below.
    Start(Entry("a") + "," + Entry("a", "", "Launch") + "," + Entry("b") + "," +
          Entry("c", R"("Enabled": false)"));
    int answers = 0;
    // Success adds 1 and failure 100, so the sum tells both apart: 2 means exactly two successes
    // and no failure from the three requests.
    const engine::Callback<bool> done(&m_Server, [&](bool isLoaded) { answers += isLoaded ? 1 : 100; });
    AdvertisementHelper::PreloadService("nobody", done);
    AdvertisementHelper::PreloadService("Colour", done);
    m_Runtime.RunFor(1);
    EXPECT_EQ(s_Network.Take(), "load:a");
    // No frame runs before the check, so a loaded service has to answer within the call.
    AdvertisementHelper::PreloadService("Colour", done);
    EXPECT_EQ(answers, 2) << "it is already loaded";

    EXPECT_FALSE(AdvertisementHelper::IsCacheRefreshing());
    AdvertisementHelper::RefreshCache();
    EXPECT_TRUE(AdvertisementHelper::IsCacheRefreshing());
    m_Runtime.RunFor(1);
    // The refresh loads again although a panel is loaded, takes a only once for its two locations,
    // and includes the disabled c.
    EXPECT_EQ(s_Network.Take(), "load:a load:b load:c");
    EXPECT_FALSE(AdvertisementHelper::IsCacheRefreshing());
    ExpectIdle();
}

TEST_F(AdRequests, CycleThroughTheServices) {
    // Index 1, counted from 0, is One in the list of services below, and the first advertisement
    // does come from there.
    Plumo::SaveManager::Instance().Save("ADVERTISEMENT_INDEX", 1);
    AdvertisementHelper::Initialize();
    Plumo::PlumoInternetReachability::Instance();
    m_Server.Start();
    for (const char* name : {"ONE", "TWO", "THREE"}) {
        AdWrapper::RegisterService<fake_ads::Wrapper>(name);
        // The loop below shows without preloading, so these services are configured not to require
        // it.
        m_Server.Answer(name, R"({"Enabled": true, "InterstitialsFirstRun": true, "PreloadRequired": false,
            "Locations": [)" + Entry(name) +
                                  "]}");
    }
    // Nobody was never registered. After THREE the cycle passes over it and goes on with ONE.
    m_Server.Answer("AdvertisementHelper",
                    R"({"Enabled": true, "ListOfAdServices": ["Nobody", "One", "Two", "Three"],
        "PriorityType": "cycle", "CooldownIntervals": {"0": 0}})");
    m_Runtime.Frame();
    std::string shown;
    for (int i = 0; i < 4; ++i) {
        AdvertisementHelper::ShowAdvertisement("Payoff");
        m_Runtime.RunFor(1.2);
        shown += AdvertisementHelper::LastServedService() + " ";
    }
    EXPECT_EQ(shown, "ONE TWO THREE ONE ");
    ExpectIdle();
}

// The network, the views and the connection behave at random: each request has exactly one result, and no handler
// remains.
TEST_F(AdRequests, HaveOneResultEachUnderRandomFaults) {
    // Payoff has two entries to fall back on, Launch has one and Nowhere has none. The entry for
    // CompleteAd would allow the end of one advertisement to start another; the count of results
    // below proves that it doesn't.
    Start(Entry("a", R"("Priority": 1)") + "," + Entry("b") + "," + Entry("c", "", "Launch") + "," +
              Entry("d", "", "CompleteAd"), // an event that is reported at the end of an advertisement
          R"(, "ListOfEnabledTelemetryLocations": ["CompleteAd", "ADDISPLAYREQUEST", "Payoff"])",
          R"(, "PreloadOnInitialize": true, "AdHandlerWaitTime": 3)");
    const std::vector<std::string> places{"Payoff", "Launch", "Nowhere"}, ways{"A", "B", "P", "CLOSE"};
    const std::vector<eBehaviour> behaviours{DELAYED,           IMMEDIATE,   FAILS_DELAYED,
                                             FAILS_IMMEDIATELY, NO_RESPONSE, THROWS};
    int preloads = 0, shows = 0;
    // Counts how often a piece of text occurs in the trace, from one find to the next.
    const auto answers = [](const std::string& trace, const std::string& what) {
        int count = 0;
        for (size_t at = trace.find(what); at != trace.npos; at = trace.find(what, at + 1)) ++count;
        return count;
    };
    LogCapture log(engine::eLogLevel::EXCEPTION);
    for (int i = 0; i < 30000; ++i) {
        m_Runtime.Frame();
        // Only the values 0 to 17 do something, so most frames pass quietly and requests have time
        // to get on between two disturbances.
        switch (Random::Int(0, 400)) {
        case 0:
        case 1:
            AdvertisementHelper::PreloadAdvertisement(Random::Pick(places));
            ++preloads;
            break;
        case 2:
        case 3:
            AdvertisementHelper::ShowAdvertisement(Random::Pick(places));
            ++shows;
            break;
        case 4:
            AdvertisementHelper::ShowAdvertisement(Random::Pick(places), 0, "", true);
            ++shows;
            break;
        case 5:
        case 6: s_Network.Loading = Random::Pick(behaviours); break;
        case 7:
        case 8: s_Network.Showing = Random::Pick(behaviours); break;
        case 9: FlowManager::Instance().TriggerAction(Random::Pick(ways)); break;
        case 10: Plumo::SetReachability(engine::eReachability::NONE); break;
        case 11:
        case 12: Plumo::SetReachability(engine::eReachability::LAN); break;
        case 13: // as when their scene is unloaded
            for (AdHandler* handler : Scenes::FindAll<AdHandler>()) engine::Destroy(&handler->Owner());
            break;
        // Neither this nor the refresh is counted as a preload, so they mustn't report a preload
        // result of their own.
        case 14: AdvertisementHelper::PreloadAllServices(); break;
        case 15: AdvertisementHelper::RefreshCache(); break;
        case 16:
            m_Runtime.Focus(false);
            m_Runtime.Focus(true);
            break;
        case 17: // a configured location, ignored during an attempt
            // Must be asked before the event is logged, because the event itself may start an
            // attempt.
            if (!AdvertisementHelper::IsAttemptingToShowAd()) ++shows;
            PlumoTelemetry::LogEvent("Payoff");
            break;
        }
    }
    // With a network that works again, 300 seconds are left for everything still pending to end
    // before the counting.
    s_Network.Loading = s_Network.Showing = IMMEDIATE;
    Plumo::SetReachability(engine::eReachability::LAN);
    m_Runtime.RunFor(300);
    // The exception thrown by the fake handler is expected and is cut out; anything else that was
    // logged remains and fails the test.
    EXPECT_EQ(Plumo::ReplaceAll(log.Take(), "exception: COLOURAdHandler: no colour left\n", ""), "");
    ExpectIdle();
    const std::string trace = s_Network.Take();
    // The sums below would also hold if hardly anything had been shown.
    EXPECT_GT(s_Network.Shown, 10);
    // The module also preloads for TimedAd by itself, and those answers are subtracted because no
    // request here asked for them.
    EXPECT_EQ(answers(trace, "refused:") + answers(trace, "ready:") - answers(trace, ":TimedAd"), preloads);
    EXPECT_EQ(answers(trace, "failure") + answers(trace, "success"), answers(trace, "result"));
    EXPECT_EQ(answers(trace, "result"), shows);
    Request("Payoff");
    m_Runtime.RunFor(2);
    // Only the end is compared, since a panel may still be loaded and the trace then has no load.
    // The entry b has no priority and comes before a with its 1.
    EXPECT_THAT(s_Network.Take(), testing::HasSubstr("show:b success result"));
}
