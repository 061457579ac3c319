/*
 * Starts a game whose view A is open and whose advertising events are written into the network's
 * trace, next to what the network is asked. The constructor does the part that is the same for
 * each test: content, launch, subscriptions. Start then supplies the configuration, Ask makes a
 * request as a pair of calls, and ExpectRest checks that nothing is left of it. Events are noted
 * in the order they arrive, so a test can check order as well as number.
 */
#pragma once
// A game with three views and one advertising network. What is asked and answered stands in the network's trace.
#include "ads/colour_network.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "flow/view.h"

using namespace Plumo::Advertisements;
using colour::s_Network;
using engine::Scenes;
using Plumo::FlowManager;

// Plain functions, so the constructor can subscribe them by address without an owner.
inline void OnSuccess() { s_Network.Note("success"); }
inline void OnFailure() { s_Network.Note("failure"); }
inline void OnResult() { s_Network.Note("result"); }
inline void OnPreloaded(bool success, const std::string& location) {
    // The place follows the colon, as in "refused:Payoff", which keeps answers for different
    // places apart.
    s_Network.Note((success ? "ready:" : "refused:") + location);
}

class Attempts : public Advertising {
protected:
    Attempts() {
        // Views and actions share their keys, so triggering B opens view B. P opens as a popup
        // without an overlay, and CLOSE names no view.
        m_Installation.AddContent("resources/XML/Flow.xml",
                                  R"(<flow><action key="A" view="A"/><action key="B" view="B"/>
            <action key="P" view="P" popup="true" overlay="false"/><action key="CLOSE"/>
            <view key="A" name="A"/><view key="B" name="B"/><view key="P" name="P"/></flow>)");
        // The elements are made strings, because two literals can't be joined with a plus sign.
        for (const std::string name : {"A", "B", "P"})
            m_Installation.AddContent("scenes/" + name + ".json",
                                      R"({"objects": [{"name": ")" + name +
                                          R"(", "components": [{"type": "View"}]}]})");
        Scenes::Create(FlowManager::INITIALIZATION_SCENE);
        FlowManager::Instance().Initialize("XML/Flow", "A");
        FlowManager::Instance().LaunchFromScene(*Scenes::Find(FlowManager::INITIALIZATION_SCENE));
        // Gives the launch some frames to open the first view before a test begins.
        m_Runtime.Frames(10);
        AdvertisementHelper::OnAdSuccess.Add(&OnSuccess);
        AdvertisementHelper::OnAdFailure.Add(&OnFailure);
        AdvertisementHelper::OnAdResult.Add(&OnResult);
        AdvertisementHelper::OnPreloadResult.Add(&OnPreloaded);
    }

    // Hides the base's Start and calls it with complete member lists. Additions for helper and
    // network go after existing members and need a leading comma.
    void Start(const std::string& entries, const std::string& helper = "", const std::string& network = "") {
        Advertising::Start(
            R"("Enabled": true, "ListOfAdServices": ["Colour"], "CooldownIntervals": {"0": 0})" + helper,
            R"("Enabled": true, "InterstitialsFirstRun": true, "Locations": [)" + entries + "]" + network);
    }
    static void Ask(const std::string& place) { // as the game does
        // The order matters: the request to show finds a preload already on its way.
        AdvertisementHelper::PreloadAdvertisement(place);
        AdvertisementHelper::ShowAdvertisement(place);
    }
    static size_t Handlers() { return Scenes::FindAll<AdHandler>(true).size(); }
    void ExpectRest() {
        // Handlers and panels belong to the scene, the other two to the module's own state; a
        // request is over only when both are clear.
        EXPECT_EQ(Handlers(), 0u);
        EXPECT_EQ(s_Network.OnScreen, 0);
        EXPECT_FALSE(AdvertisementHelper::IsAttemptingToShowAd());
        EXPECT_EQ(AdvertisementHelper::CurrentProcessingAdService(), nullptr);
    }
};
