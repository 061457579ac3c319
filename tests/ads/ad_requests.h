/*
 * Brings a small game to its first view and turns each answer of the advertising module into a
 * word of the fake network's trace, so that a test can compare a whole course of events with one
 * string. The constructor installs the flow and its scenes, launches view A and subscribes the
 * loggers. A test then calls Start with its configuration, makes requests, lets time pass and
 * takes the trace. The network logs its own calls into the same trace, which makes the order of
 * calls and answers visible.
 */
#pragma once
// A game with three views and a fake advertising network, whose trace lists all calls and results.
#include "ads/fake_ad_network.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "flow/view.h"

using namespace Plumo::Advertisements;
using engine::Scenes;
using fake_ads::s_Network;
using Plumo::FlowManager;

inline void OnSuccess() { s_Network.Log("success"); }
inline void OnFailure() { s_Network.Log("failure"); }
inline void OnResult() { s_Network.Log("result"); }
// A preload for Payoff ends as "ready:Payoff" or "refused:Payoff".
inline void OnPreloaded(bool success, const std::string& location) {
    s_Network.Log((success ? "ready:" : "refused:") + location);
}

class AdRequests : public Advertising {
protected:
    AdRequests() {
        // The flow and the scenes have to be installed before Initialize and the launch look for
        // them.
        m_Installation.AddContent("resources/XML/Flow.xml",
                                  R"(<flow><action key="A" view="A"/><action key="B" view="B"/>
            <action key="P" view="P" popup="true" overlay="false"/><action key="CLOSE"/>
            <view key="A" name="A"/><view key="B" name="B"/><view key="P" name="P"/></flow>)");
        for (const std::string name : {"A", "B", "P"})
            m_Installation.AddContent("scenes/" + name + ".json",
                                      R"({"objects": [{"name": ")" + name +
                                          R"(", "components": [{"type": "View"}]}]})");
        // Find is dereferenced two lines below, so the scene must exist by then.
        Scenes::Create(FlowManager::INITIALIZATION_SCENE);
        FlowManager::Instance().Initialize("XML/Flow", "A");
        FlowManager::Instance().LaunchFromScene(*Scenes::Find(FlowManager::INITIALIZATION_SCENE));
        m_Runtime.Frames(10);
        // Subscribed here and not in Start, so requests made before there is a configuration are
        // logged, too.
        AdvertisementHelper::OnAdSuccess.Add(&OnSuccess);
        AdvertisementHelper::OnAdFailure.Add(&OnFailure);
        AdvertisementHelper::OnAdResult.Add(&OnResult);
        AdvertisementHelper::OnPreloadResult.Add(&OnPreloaded);
    }

    // The helper and network texts are appended to other members and must begin with a comma;
    // entries stand alone inside the brackets. A member repeated in the helper text, such as
    // CooldownIntervals, replaces the default given here.
    void Start(const std::string& entries, const std::string& helper = "", const std::string& network = "") {
        Advertising::Start(
            R"("Enabled": true, "ListOfAdServices": ["Colour"], "CooldownIntervals": {"0": 0})" + helper,
            R"("Enabled": true, "InterstitialsFirstRun": true, "Locations": [)" + entries + "]" + network);
    }
    // Showing is asked for without waiting for the preload, so the module itself has to hold the
    // request until loading has ended.
    static void Request(const std::string& place) { // as the game does
        AdvertisementHelper::PreloadAdvertisement(place);
        AdvertisementHelper::ShowAdvertisement(place);
    }
    static size_t Handlers() { return Scenes::FindAll<AdHandler>(true).size(); }
    // Holds only when enough time has passed for the last panel to close and its handler to go.
    void ExpectIdle() {
        EXPECT_EQ(Handlers(), 0u);
        EXPECT_EQ(s_Network.OnScreen, 0);
        EXPECT_FALSE(AdvertisementHelper::IsAttemptingToShowAd());
        EXPECT_EQ(AdvertisementHelper::CurrentProcessingAdService(), nullptr);
    }
};
