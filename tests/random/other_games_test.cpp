// The maker's other games: the landing page has a drawer with them, the title and the house map have a button that opens the hub. The
// first two are the game's own views, but their scenes are empty.
#include "random/model.h"

#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "other_games/button/hub_button_manager.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/drawer/drawer.h"
#include "other_games/fake_hub.h"
#include "platform/desktop_platform.h"
#include "presentation/touch/touch_manager.h"
#include "presentation/widgets/ui_button.h"
#include "presentation/widgets/ui_panel.h"
#include "services/saving/user_preferences.h"
#include "shell/gates/age_gate.h"
#include "user/network_service.h"

using namespace Plumo;
using namespace Plumo::PlumoNetwork;
using engine::Scenes;
using Hub::Button::PlumoNetworkHubButtonManager;
using PlumoStudios::AgeGates::AgeGate;
using PlumoStudios::Settings::Configurations::UserPreferences;

namespace {

// Walks through the landing page, the title, the house map and the gate at random, while taps, a
// lost network and switched advertisements come in between. The constructor starts the engine on
// these files, then a server that answers with the documents below, and launches the flow last.
// Finish brings the network back, closes an open gate and checks which view shows the drawer or
// the hub's button, then taps that button and counts how often the hub was shown. The model never
// calls Called, so a step that Play keeps for a callback only runs its frames.
const std::map<std::string, std::string> FILES{
    {"data/PlumoNetwork/AAA.png", ""}, // an icon that was downloaded before
    {"scenes/LandingPage.json",
     R"({"objects": [{"name": "LandingPage", "components": [{"type": "CrossPromoView"}]}]})"},
    {"scenes/MainMenu.json",
     R"({"objects": [{"name": "MainMenu", "components": [{"type": "MainMenuView"}]}]})"},
    {"scenes/PlayMenu.json", R"({"objects": [{"name": "PlayMenu", "components": [{"type": "View"}]}]})"},
    {"scenes/AgeGate.json", R"({"objects": [{"name": "AgeGate", "components": [
        {"type": "AgeGate"}, {"type": "AgeGateView", "m_AgeGate": "."}]}]})"}};
// The server's answers by name. The tray is neither hidden for lack of content nor until some
// count is reached, so the drawer can be expected on the landing page whatever was downloaded. The
// button has an age gate, which Finish has to answer.
const std::map<std::string, std::string> DOCUMENTS{
    {"AdvertisementHelper",
     R"({"Enabled": true, "ListOfAdServices": ["PlumoNetworkHub"], "CanToggleAdvertisement": true})"},
    {"PLUMONETWORKHUB", R"({"Enabled": true, "InterstitialsFirstRun": true})"},
    {"PlumoNetwork", R"({"BaseURI": "http://files/{0}"})"},
    {"PlumoNetworkDrawer", R"({"HideTrayIfNoContent": false, "Locations": {
        "LandingPage": {"TrayHiddenUntilCount": 0, "AllowTrayToClose": true}}})"},
    {"PlumoNetworkHubButton", R"({"Apps": ["AAA"], "UseButtonAgeGate": true, "Locations": {
        "MainMenu": {"EnabledForPaidUser": true, "ButtonTypes": ["Simple"]}}})"}};

class OtherGames final : public Model {
public:
    explicit OtherGames(unsigned seed)
        : Model(seed) {
        for (const auto& [path, text] : FILES) m_Installation.AddContent(path, text);
        engine::RuntimeOptions options = m_Installation.Options();
        options.Content.insert(options.Content.end(), {"content", "build/content"});
        m_Runtime.emplace(options);
        m_Runtime->Frame(); // with a scene in it, the whole game would start
        m_Network.LoadProfile();
        m_Network.Initialize("TST");
        m_Creatives = engine::Asset::Create<PlumoNetworkCreativesConfiguration>();
        // The icon has the name of the file in FILES that counts as downloaded, and the app is the
        // one that the button's document lists.
        m_Creatives->LoadFromJsonString(R"({"Creatives": {"AAA": {"IconURI": [{"URI": "AAA.png"}]}}})");
        fake_ads::AdvertisementHelper::Initialize();
        fake_ads::AdWrapper::RegisterService<FakeHub>("PLUMONETWORKHUB");
        CrossPromo::CrossPromoDrawer::PrewarmInstance();
        PlumoNetworkHubButtonManager::Instance().Initialize(false);
        m_Server.emplace().Start();
        for (const auto& [name, document] : DOCUMENTS) m_Server->Answer(name, document);
        // Comes after the services, the drawer and the server are set up. The five frames let the
        // flow get going before the first step.
        Flow().Launch("XML/Flow", "LANDING_PAGE");
        m_Runtime->Frames(5);

        Step("leave the game and return", [this] { m_Runtime->Pause(true), m_Runtime->Pause(false); });
        Step("go to the house map", [] { Flow().TriggerAction("GO_TO_PLAY_MENU", {}, &RequestHubButton); });
        // A second gate is not opened on top of the first.
        Step("open a gate", [] {
            if (!Gate()) Flow().TriggerAction("GO_TO_AGE_GATE");
        });
        Step("answer the gate", [] { AnswerGate(); });
        Step("go back", [] { Flow().TriggerAction("CLOSE"); });
        Step("tap the drawer's tab", [] { Tap(DrawerTab()); });
        Step("tap the hub's button", [] { Tap(HubButton()); });
        // Flips the setting only while both views are on the stack, so in other places the step
        // does nothing.
        Step("switch advertisements off or on behind the gate of the title", [] {
            if (Flow().IsViewOnTheStack("AGE_GATE") && Flow().IsViewOnTheStack("MAIN_MENU"))
                UserPreferences::SetAdvertisementsEnabled(!UserPreferences::AdvertisementsEnabled());
        });
        Step("the network is lost or returns", [this] { SetOnline(m_IsOnline = !m_IsOnline); });
    }

private:
    static FlowManager& Flow() { return FlowManager::Instance(); }
    // The house map asks for the location of the title, the only one that the button's document
    // describes.
    static void RequestHubButton() { PlumoNetworkHubButtonManager::Instance().ShowHubButton("MainMenu"); }
    static void SetOnline(bool isOnline) {
        SetReachability(isOnline ? engine::eReachability::LAN : engine::eReachability::NONE);
    }
    static AgeGate* Gate() { return Scenes::FindFirst<AgeGate>(); }
    static void AnswerGate() {
        if (Gate()) Gate()->ResultReceived(PlumoStudios::AgeGates::eResult::SUCCESS);
    }
    // Null while the panel is missing or hidden. Check relies on that to tell whether the drawer
    // is there, and Tap then does nothing.
    static UIButton* DrawerTab() {
        const auto* panel = Scenes::FindObject("TabPanel");
        const bool isVisible = panel && !panel->FindComponent<UIPanel>()->IsHidden();
        return isVisible ? Scenes::FindObject("Tab")->FindComponent<UIButton>() : nullptr;
    }
    static UIButton* HubButton() {
        const auto* button = Scenes::FindFirst<Hub::Button::PlumoNetworkHubButton>();
        return button && button->IsVisible() ? button->Widget() : nullptr;
    }
    // Fires the button directly instead of sending a finger, so what would keep a finger from it
    // is asked here: a gate in front, or touches that are ignored.
    static void Tap(UIButton* button) {
        if (button && !Gate() && TouchManager::Instance().IsHandlingTouches()) button->OnButtonFire();
    }
    // Both comparisons work in two directions: a button that is missing fails, and so does one
    // that shows where it doesn't belong.
    void Check(bool isLandingPage) {
        m_Runtime->RunFor(1);
        Expect(TouchManager::Instance().IsHandlingTouches(), "touches are handled");
        Expect(bool(DrawerTab()) == isLandingPage, "only the landing page has the drawer");
        Expect(bool(HubButton()) == (!isLandingPage && UserPreferences::AdvertisementsEnabled()),
               "the other views have the hub's button, unless advertisements are switched off");
    }
    // The network returns first and gets 30 frames, and a gate must be gone before Check, as the
    // sequence may have stopped anywhere. Whether the landing page is expected is read from the
    // flow's stack.
    void Finish() override {
        SetOnline(true);
        m_Runtime->Frames(30);
        if (Gate()) Flow().TriggerAction("CLOSE");
        Check(Flow().IsViewOnTheStack("LANDING_PAGE"));
        if (Flow().TriggerAction("NEXT_ACTION")) Check(false); // from the landing page to the title
        // The counter is static and still holds what earlier taps and sequences added.
        FakeHub::Shown = 0;
        Tap(HubButton());
        m_Runtime->Frames(10);
        AnswerGate();
        m_Runtime->Frames(10);
        // With advertisements on, the tap and the answered gate must give exactly 1. With them
        // off, HubButton returns null, nothing is tapped and the count must stay 0.
        Expect(FakeHub::Shown == UserPreferences::AdvertisementsEnabled(), "the button opens the hub once");
    }

    PlumoNetworkService m_Network;
    std::shared_ptr<PlumoNetworkCreativesConfiguration> m_Creatives;
    // Optional, so that the constructor can start it late. It outlives the runtime, which End
    // resets while the model still exists.
    std::optional<DataServer> m_Server;
    bool m_IsOnline = true;
};

} // namespace

TEST(Random, OtherGames) { PlaySequences<OtherGames>(40, 30); }
