/*
 * Plays an advertising network inside the game, with answers that a test chooses through the
 * shared s_Network. The wrapper tells the module what is loaded and creates handlers; a handler
 * logs each call, then succeeds, fails, stays silent or throws as s_Network says. Loading sets a
 * flag, showing uses it up and puts a panel on the screen, and the handler's end removes the
 * panel. The Advertising fixture connects this to a fake data server: its Start initializes the
 * module, registers the network and answers both configurations.
 */
#pragma once
// A fake advertising network, whose advertisements are coloured panels. Tests set its behaviour and read its log of calls. The
// fixture Advertising below starts the advertising module with it and a fake data server.
#include "ads/ad_handler.h"
#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/resources.h"

#include "platform/internet_reachability.h"
#include "services/data_server.h"
#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

namespace fake_ads {

using namespace Plumo::Advertisements;

// Delayed steps come after Network::Duration. With NO_RESPONSE and THROWS no step is called at
// all, so the module's own time limit is put to the test.
enum class eBehaviour { DELAYED, IMMEDIATE, FAILS_DELAYED, FAILS_IMMEDIATELY, NO_RESPONSE, THROWS };

// The network's behaviour and its log. Reset for each test.
struct Network {
    eBehaviour Loading = eBehaviour::IMMEDIATE, Showing = eBehaviour::IMMEDIATE;
    float Duration = 1;     // seconds for loading, and on the screen
    bool IsEndless = false; // the advertisement doesn't close by itself
    bool IsAdsSDK = false;  // a third party's network
    bool HasHandlers = true;
    AdRewardInfo::eRewardResult Reward = AdRewardInfo::eRewardResult::NONE;
    bool IsLoaded = false;        // one panel, for any location
    std::set<std::string> Broken; // ids that fail at once
    std::string Trace;
    // Shown only grows, while OnScreen falls again when a handler is destroyed; a test expects 0
    // at its end.
    int Shown = 0, OnScreen = 0;
    void Log(const std::string& what) { Trace += (Trace.empty() ? "" : " ") + what; }
    // Hands over the trace and leaves it empty, so the next check sees only what happened since.
    std::string Take() { return std::exchange(Trace, {}); }
};
inline engine::RuntimeScoped<Network> s_Network;

class Document final : public AdWrapperConfiguration {
public:
    std::string Key() const override { return m_Key; }
    std::string m_Key; // of its network
};

class Handler final : public AdHandler {
public:
    static void Describe(engine::Type<Handler>& type) { type.Inherits<AdHandler>(); }

    void LoadInterstitialAd(const std::string& id) override { Load(id); }
    void LoadRewardedAd(const std::string& id) override { Load(id); }
    // The base comes first; the entry's id is then logged before the step runs, so "show:a"
    // precedes its outcome in the trace.
    void CallService() override {
        AdHandler::CallService();
        s_Network.Log("show:" + AdBeingProcessed().Id);
        Do(s_Network.Showing, &Handler::Appear, &Handler::OnNotShown);
    }
    // The timer advances only here. Without this call a delayed step would never happen.
    void OnFrame() override {
        AdHandler::OnFrame();
        m_Work.Update();
    }
    // The panel persists beyond its scene, so it has to be destroyed here. The counter is lowered
    // before that, while the reference can still tell whether there was a panel.
    void OnDestroy() override {
        if (m_Panel) --s_Network.OnScreen;
        engine::Destroy(m_Panel.Get());
        AdHandler::OnDestroy();
    }

private:
    void Load(const std::string& id) {
        s_Network.Log("load:" + id);
        Do(s_Network.Loading, &Handler::OnLoaded, &Handler::OnNotLoaded);
    }
    using Step = void (Handler::*)();
    void Do(eBehaviour behaviour, Step good, Step bad) {
        // Comes before the other checks, so a broken id fails at once even if the network is set
        // to be silent or to throw.
        if (s_Network.Broken.contains(AdBeingProcessed().Id)) return (this->*bad)();
        if (behaviour == eBehaviour::NO_RESPONSE) return;
        if (behaviour == eBehaviour::THROWS) throw engine::InvalidOperation("no colour left");
        const bool isGood = behaviour == eBehaviour::DELAYED || behaviour == eBehaviour::IMMEDIATE;
        // The step is chosen now. A change of s_Network while the timer runs affects only later
        // calls: a load begun with FAILS_DELAYED still fails.
        if (behaviour == eBehaviour::DELAYED || behaviour == eBehaviour::FAILS_DELAYED)
            DoLater(isGood ? good : bad);
        else
            (this->*(isGood ? good : bad))();
    }
    void DoLater(Step step) {
        // One timer serves loading, appearing and closing. Without the clearing, the step before
        // would run again together with the new one.
        m_Work.m_OnDone.Clear();
        m_Work.m_OnDone.Add(this, step);
        m_Work.Start(s_Network.Duration);
    }
    void OnLoaded() {
        // Set before the success is reported, so whoever asks during that call already finds the
        // panel loaded.
        s_Network.IsLoaded = true;
        CacheSuccess("");
    }
    // A third party's network reports a failed load by another way, which a test can choose with
    // IsAdsSDK.
    void OnNotLoaded() { s_Network.IsAdsSDK ? ThirdPartyCacheFailed("") : CacheFailed(""); }
    void OnNotShown() { AdShowFailed(eRewardResult::NONE); }

    // Shows a coloured panel over everything, which closes after a while.
    void Appear() {
        // A second call would count the panel twice, but OnDestroy subtracts it only once.
        if (m_Panel) return;
        ++s_Network.Shown;
        ++s_Network.OnScreen;
        // Showing uses up the loaded panel, so the next advertisement needs a new load.
        s_Network.IsLoaded = false;
        m_Panel = &engine::SceneObject::Create("Colour panel");
        // Keeps the panel when the game changes its scene meanwhile.
        m_Panel->Persist();
        m_Panel->SetLocalPosition({0, 0, -150});
        m_Panel->SetLayer(engine::Layers::GUI);
        auto& quad = m_Panel->AddComponent<engine::MeshRenderer>();
        quad.SetSharedMesh(engine::Resources::Load<engine::Mesh>("Quad 700x500"));
        quad.SetSharedMaterial(engine::Resources::Load<engine::Material>("Sprite"));
        quad.SetColor({0.9f, 0.4f, 0.6f, 1});
        Listener().SendServiceStatus(eAdvertisementServiceStatus::AD_DISPLAYED);
        // An endless advertisement starts no timer and stays until its handler is destroyed.
        if (!s_Network.IsEndless) DoLater(&Handler::Disappear);
    }
    // Only reports the success; the panel itself goes in OnDestroy.
    void Disappear() { AdShowSuccess(s_Network.Reward); }
    engine::Ref<engine::SceneObject> m_Panel;
    Plumo::Timer m_Work;
};

class Wrapper final : public AdWrapper {
public:
    void Initialize() override {
        const bool was = Initialized();
        AdWrapper::Initialize();
        // Completion is reported only by the call that changes the state, not when Initialize is
        // repeated.
        if (!was && Initialized()) SetInitComplete();
    }
    // The entry is ignored, because there is one flag for all: after b was loaded, a counts as
    // loaded, too.
    std::optional<bool> IsInterstitialLoaded(const AdEntry&) override { return s_Network.IsLoaded; }
    std::optional<bool> IsRewardAdLoaded(const AdEntry&) override { return s_Network.IsLoaded; }
    bool IsAdsSDK() const override { return s_Network.IsAdsSDK; }

protected:
    void CreateInstance() override {
        // Without handlers the module finds nobody to load or show, which is a case of its own in
        // the tests.
        if (s_Network.HasHandlers) GetHandlerInstance<Handler>();
    }
    std::shared_ptr<AdWrapperConfiguration> GetWrapperConfiguration() override {
        const auto document = PlumoStudios::Configurations::DynamicConfiguration::Create<Document>();
        // The same wrapper class can be registered under several names, so each document gets its
        // key from the wrapper it belongs to.
        document->m_Key = ModuleKey();
        return document;
    }
};

} // namespace fake_ads

constexpr double EVENING = 1767639600; // a Monday in January 2026

class Advertising : public testing::Test {
protected:
    // The contents of the two configurations, without braces.
    void Start(const std::string& helper, const std::string& network) {
        // The network is registered before the answers arrive, so the helper's list can find it.
        // The last frame lets the start take effect before the test goes on.
        fake_ads::AdvertisementHelper::Initialize();
        fake_ads::AdWrapper::RegisterService<fake_ads::Wrapper>("COLOUR");
        Plumo::PlumoInternetReachability::Instance();
        m_Server.Start();
        m_Server.Answer("AdvertisementHelper", "{" + helper + "}");
        m_Server.Answer("COLOUR", "{" + network + "}");
        m_Runtime.Frame();
    }

    // The order of these members matters: the runtime is built from the installation's options,
    // and members are destroyed in reverse, so the installation outlives it.
    TestInstallation m_Installation;
    // A fixed time makes ages and intervals independent of the day on which the tests run.
    engine::Runtime m_Runtime{{.Content = m_Installation.Options().Content, .Utc = EVENING}};
    DataServer m_Server;
};

// An entry of the network's configuration that is always shown, unless `more` changes its members.
inline std::string Entry(const std::string& id, const std::string& more = "",
                         const std::string& place = "Payoff") {
    // For the id b and a priority of 2 the result has Location Payoff, Id b, Priority 2, and then
    // Enabled true, PaidFrequency 1 and Type Interstitial.
    std::string entry = R"({"Location": ")" + place + R"(", "Id": ")" + id + "\"";
    if (!more.empty()) entry += ", " + more;
    // A default is left out if its name occurs in the additional text, so "Enabled": false isn't
    // followed by a second Enabled. Plain text is searched, so these words should appear there
    // only as keys.
    for (const auto& [key, value] :
         {std::pair{"Enabled", "true"}, {"PaidFrequency", "1"}, {"Type", "\"Interstitial\""}})
        if (more.find(key) == more.npos) entry += ", \"" + std::string(key) + "\": " + value;
    return entry + "}";
}
