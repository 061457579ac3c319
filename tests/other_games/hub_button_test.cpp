// The button to the maker's other apps: when it is shown, its icons, and taps on it. The configurations, the content server and
// the advertising module are real; the hub is a fake that only counts how often it is opened.
#include "ads/fake_ad_network.h"
#include "core/start/core_services.h"
#include "core/time/pause_manager.h"
#include "engine/graphics/texture.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"
#include "engine/objects/scenes.h"
#include "flow/activity_manager.h"
#include "flow/flow_manager.h"
#include "localization/localization_module.h"
#include "media/audio_manager.h"
#include "other_games/button/hub_button_effects.h"
#include "other_games/button/hub_button_manager.h"
#include "other_games/downloads/content_provider.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/fake_hub.h"
#include "platform/desktop_platform.h"
#include "presentation/widgets/ui_button.h"
#include "servers/file_server.h"
#include "services/saving/user_preferences.h"
#include "services/telemetry/plumo_telemetry.h"
#include "user/network_configuration.h"
#include "user/network_service.h"
#include "user/network_user.h"

#include <gmock/gmock.h>

using namespace Plumo::PlumoNetwork;
using namespace Plumo::PlumoNetwork::Hub::Button;
using engine::Scenes;
using fake_ads::AdvertisementHelper;
using Plumo::FlowManager;
using PlumoStudios::Configurations::DynamicConfiguration;
using PlumoStudios::Telemetry::PlumoTelemetry;
using Manager = PlumoNetworkHubButtonManager;

namespace {

// The effect goes in as the last component of the button itself, so a "." in its fields means the
// button's object, and the button finds its effect there by the same ".". It must be a whole JSON
// object, since a comma precedes it. The lengths of the clips matter to the waits in the tests:
// sliding in or out takes 0.5 seconds.
std::string Template(const std::string& effect) {
    return R"({ "name": "HubButton", "children": [
      { "name": "Panel", "id": "panel", "position": [240, 0], "components": [
        { "type": "PlumoNetworkHubButtonUIPanel", "m_PlumoNetworkHubButton": "button", "m_HiddenAtStart": true, "m_HiddenPositionDiff": [240, 0, 0] }],
        "children": [
        { "name": "Button", "id": "button", "components": [{ "type": "BoxCollider" },
          { "type": "MeshRenderer", "m_Mesh": "Quad 100x100", "m_Material": "Hub Button" },
          { "type": "ClipPlayer", "m_IsAutomatic": false, "m_Clips": [
            { "name": "In", "length": 0.5, "curves": {} }, { "name": "Out", "length": 0.5, "curves": {} }, { "name": "Still", "length": 0.5, "curves": {} },
            { "name": "ChangeIcons", "length": 1, "curves": {} }, { "name": "Idle_01", "length": 0.5, "curves": {} }, { "name": "Idle_02", "length": 0.5, "curves": {} }] },
          { "type": "PlumoNetworkHubButton", "m_Button": ".", "m_ButtonCollider": ".", "m_PlumoNetworkHubButtonUIPanel": "panel",
            "m_PlumoNetworkHubButtonUIEffect": "." },
          { "type": "PlumoNetworkHubButtonUI" }, )" +
           effect + "] }] }] }";
}

// Prepares views, button template and icons on construction, but starts nothing. A test changes
// the effect or the clock first and then calls Begin, which reads both. Tests of a single part,
// such as the anchor or the order of the apps, work without Begin.
class HubButtonTest : public Advertising {
protected:
    // A and B are plain views that don't ask for the button, so tests request it themselves. ABOVE
    // opens B as a pop-up and leaves the view below open, and CLOSE has no view of its own.
    HubButtonTest() {
        m_Installation.AddContent(
            "resources/XML/Flow.xml",
            R"(<flow><action key="A" view="A"/><action key="B" view="B"/><action key="C" view="C"/>
            <action key="ABOVE" view="B" popup="true"/><action key="CLOSE"/>
            <view key="A" name="A"/><view key="B" name="B"/><view key="C" name="C"/></flow>)");
        for (const auto& [name, type] : {std::pair{"A", "View"}, {"B", "View"}, {"C", "ActivityView"}})
            m_Installation.AddContent(std::string("scenes/") + name + ".json",
                                      std::string(R"({"objects": [{"name": ")") + name +
                                          R"(", "components": [{"type": ")" + type + R"("}]}]})");
        UseEffect(R"({ "type": "PlumoNetworkHubButtonUIShine", "m_Renderer": "." })");
        // DDD gets no picture here although Begin lists it among the apps, so the tests also cover
        // an icon that can't be downloaded.
        for (const char* app : {"AAA", "BBB", "CCC"}) {
            const std::string file = std::string("prod/") + app + "_Icon.png";
            m_Served.Write(file, "");
            engine::Picture(8, 8, {200, 100, 50, 255}).Save(m_Served.Folder() + "/" + file);
        }
    }
    // Replaces the template under the name of the default simple animation, Icon_Sparkle. It has
    // to run before Begin, which creates the button from it.
    void UseEffect(const std::string& effect) {
        m_Installation.AddContent("resources/Prefabs/PlumoNetworkHubButton/Icon_Sparkle.json",
                                  Template(effect));
    }

    // Starts all modules with internet, opens view A and waits for the button.
    void Begin(const std::string& place = R"("AppCycleTimeInSecs": 5)", const std::string& more = "") {
        m_Network.LoadProfile();
        m_Network.Initialize("TST");
        // The file name of an icon takes the place of {0}, which leads to the pictures written by
        // the constructor, for example /prod/AAA_Icon.png.
        PlumoNetworkService::Configuration()->BaseURI = m_Files.Url("/prod/{0}");
        m_Creatives = DynamicConfiguration::Create<PlumoNetworkCreativesConfiguration>();
        std::string apps;
        for (const std::string app : {"AAA", "BBB", "CCC", "DDD"})
            apps += (apps.empty() ? "\"" : ", \"") + app + R"(": {"IconURI": [{"URI": ")" + app +
                    "_Icon.png\"}]}";
        m_Creatives->LoadFromJsonString("{\"Creatives\": {" + apps + "}}");

        Scenes::Create(FlowManager::INITIALIZATION_SCENE);
        FlowManager::Instance().Initialize("XML/Flow", "A");
        FlowManager::Instance().LaunchFromScene(*Scenes::Find(FlowManager::INITIALIZATION_SCENE));
        // The hub is registered before Start, whose list of services names it.
        fake_ads::AdWrapper::RegisterService<FakeHub>("PLUMONETWORKHUB");
        Start(R"("Enabled": true, "ListOfAdServices": ["PlumoNetworkHub"])", "");
        m_Server.Answer("PLUMONETWORKHUB",
                        R"({"Enabled": true, "InterstitialsFirstRun": true, "Locations": []})");
        m_Runtime.Frames(10);

        Manager& manager = Manager::Instance();
        // Adds 1 for a change to SWITCH_ICON and 0 for other statuses.
        manager.OnPlumoNetworkHubButtonStatusChanged.Add(engine::Callback<eStatus>(
            &manager, [this](eStatus status) { m_Switches += status == eStatus::SWITCH_ICON; }));
        // The request comes before the button's configuration has been answered, so the button
        // can't appear at once. The loop below gives it up to 600 frames to load the document and
        // an icon.
        manager.ShowHubButton("MainMenu");
        manager.Initialize(m_UsesUnscaledTime);
        // The text in place lands inside the MainMenu location, after ButtonTypes, and more lands
        // beside Locations, so more must begin with a comma. If place names ButtonTypes again, the
        // later value is the one that counts; the test of the complex animations relies on this.
        m_Server.Answer(
            "PlumoNetworkHubButton",
            R"({"Apps": ["AAA", "DDD", "BBB", "CCC"], "Locations": {"MainMenu": {"EnabledForPaidUser": true,
                            "ButtonTypes": ["Simple"], )" +
                place + "}}" + more + "}");
        for (int frame = 0; frame < 600 && !Button(); ++frame) m_Runtime.Frame();
        ASSERT_TRUE(Button());
        // As long as the In clip, so that tests start with a button that has finished sliding in.
        m_Runtime.RunFor(0.5);
    }
    // Finds a hidden button too. A result that isn't null therefore doesn't mean that the button
    // can be seen, and tests that care also ask IsVisible.
    static PlumoNetworkHubButton* Button() { return Scenes::FindFirst<PlumoNetworkHubButton>(true); }
    static int Buttons() { return int(Scenes::FindAll<PlumoNetworkHubButton>(true).size()); }
    // Takes the key of an action, not of a view, so ABOVE and CLOSE work as well. The second that
    // follows leaves time for the views to change and for the button to slide.
    void GoTo(const char* view) {
        FlowManager::Instance().TriggerAction(view);
        m_Runtime.RunFor(1);
    }

    // Must be declared before m_Files, which is constructed with its folder, and so is also
    // destroyed after the server.
    TemporaryContent m_Served;
    FileServer m_Files{m_Served.Folder()};
    PlumoNetworkService m_Network;
    std::shared_ptr<PlumoNetworkCreativesConfiguration> m_Creatives;
    // Counts since the button's first request; tests set it to 0 before they measure.
    int m_Switches = 0;
    // Begin passes it on to the manager, so a later change has no effect.
    bool m_UsesUnscaledTime = false;
};

// Name is the end of a component's type, after PlumoNetworkHubButtonUI, and also the name of the
// test. Fields is JSON that follows a comma and so can't be empty.
struct Effect {
    const char *Name, *Fields;
    float UntilSwitch; // seconds
};
class HubButtonEffects : public HubButtonTest, public testing::WithParamInterface<Effect> {};

} // namespace

// At high, low and varying frame rates.
TEST_P(HubButtonEffects, CyclesThroughTheIcons) {
    const Effect& effect = GetParam();
    UseEffect(R"({ "type": "PlumoNetworkHubButtonUI)" + std::string(effect.Name) + "\", " + effect.Fields +
              " }");
    Begin();
    EXPECT_TRUE(Button()->IsVisible());
    EXPECT_EQ(Button()->CurrentStatus(), eStatus::DISPLAYED);
    for (const double least : {1 / 60.0, 1 / 30.0, 1 / 40.0}) {
        // Collects the icons in the order of their appearance, starting with the present one. An
        // icon is added only when it differs from the end of the text, so AAA for many frames and
        // then BBB gives AAABBB.
        std::string shown = Button()->GetCurrentImage();
        m_Switches = 0;
        for (double passed = 0; passed < 60;) {
            // 1/40 is only a marker here: it selects a new random length between 1/40 and 1/20 of
            // a second for each frame.
            const double length = least == 1 / 40.0 ? engine::Random::Float(1 / 40.0f, 1 / 20.0f) : least;
            engine::Clock::SetFrameLength(length);
            passed += length;
            m_Runtime.Frame();
            if (const std::string now = Button()->GetCurrentImage(); !shown.ends_with(now)) shown += now;
        }
        // An icon stays for the 5 seconds of AppCycleTimeInSecs, and then the effect runs until it
        // switches. Shine gives 60 / 5.3, about 11.3 switches in a minute, and BlurbBalloon 60 /
        // 7, about 8.6.
        const float expected = 60 / (5 + effect.UntilSwitch);
        // Names have three letters and the first icon isn't a switch, so 36 letters mean 11
        // switches. The tolerance covers a minute that begins or ends in the middle of a cycle,
        // and the rounding to whole frames.
        EXPECT_NEAR(float(shown.size()) / 3 - 1, expected, 1.2f) << least << ": " << shown;
        // The icons must follow the order of the configuration, without DDD, from wherever the
        // previous minute ended. Even from CCC the text leaves 13 names, or 12 switches, which is
        // the most that the tolerance allows for the shortest effect: 60 / 5.1 + 1.2 is just below
        // 13.
        EXPECT_NE(std::string("AAABBBCCCAAABBBCCCAAABBBCCCAAABBBCCCAAABBBCCC").find(shown), std::string::npos)
            << shown;
        EXPECT_GE(m_Switches, int(expected) - 1);
    }

    // A disabled button is hidden.
    EXPECT_GT(Manager::Instance().PlumoNetworkHubButtonWidth(), 0);
    Button()->Widget()->SetEnabled(false);
    // The manager looks at the button again in this callback. Two frames are much shorter than the
    // Out clip, so the button has to vanish at once instead of sliding out.
    Manager::Instance().PlumoNetworkHubButtonFinishedCallback();
    m_Runtime.Frames(2);
    EXPECT_FALSE(Button()->IsVisible());
    EXPECT_EQ(Button()->CurrentStatus(), eStatus::HIDDEN);
    Button()->Widget()->SetEnabled(true);
    Manager::Instance().PlumoNetworkHubButtonFinishedCallback();
    m_Runtime.RunFor(1);
    EXPECT_TRUE(Button()->IsVisible());
    // Unlike above, Hide slides the button out, so HIDDEN is reached only after the clip's 0.5
    // seconds.
    Button()->Hide();
    EXPECT_EQ(Button()->CurrentStatus(), eStatus::SLIDING_OUT);
    m_Runtime.RunFor(1);
    EXPECT_EQ(Button()->CurrentStatus(), eStatus::HIDDEN);
}

// The last number must fit the effect's own timing: Spinner and PunchScale switch when their
// m_Duration of 0.1 is over. Names become parts of test names, so they must be unique and consist
// of letters and digits.
INSTANTIATE_TEST_SUITE_P(All, HubButtonEffects,
                         testing::Values(Effect{"Shine", R"("m_Renderer": ".")", 0.3f},
                                         Effect{"Sparkle", R"("m_Renderer": ".")", 0.45f},
                                         Effect{"Spinner", R"("m_Duration": 0.1)", 0.1f},
                                         Effect{"PunchScale", R"("m_Duration": 0.1)", 0.1f},
                                         Effect{"BlurbBalloon", R"("m_Animation": ".")", 2},
                                         Effect{"BlurbWave", R"("m_Animation": ".")", 0.5f}),
                         [](const auto& info) { return info.param.Name; });

class HubButtonClocks : public HubButtonTest, public testing::WithParamInterface<bool> {};

TEST_P(HubButtonClocks, PauseWithTheGameUnlessUnscaled) {
    // Set before Begin, which hands it to the manager.
    m_UsesUnscaledTime = GetParam();
    UseEffect(R"({ "type": "PlumoNetworkHubButtonUISpinner" })");
    Begin();
    m_Switches = 0;
    // Time stops only now, because Begin needs it running for the button to slide in.
    engine::Clock::SetScale(0);
    // Twelve seconds at 60 frames a second. On the unscaled clock that is enough for two cycles of
    // 5 seconds and a spin, but not for a third; on the scaled clock no time passes.
    m_Runtime.Frames(60 * 12);
    EXPECT_EQ(m_Switches, m_UsesUnscaledTime ? 2 : 0);
}
INSTANTIATE_TEST_SUITE_P(All, HubButtonClocks, testing::Bool());

TEST_F(HubButtonTest, IsShownOnceWhileAViewRequestsIt) {
    Begin();
    // The three seconds let the manager notice the change and remove or recreate the button.
    const auto setOnline = [&](bool isOnline) {
        Plumo::SetReachability(isOnline ? engine::eReachability::LAN : engine::eReachability::NONE);
        m_Runtime.RunFor(3);
    };
    EXPECT_EQ(Buttons(), 1);
    setOnline(false);
    EXPECT_EQ(Buttons(), 0);
    setOnline(true);
    EXPECT_EQ(Buttons(), 1);
    // The pop-up lies over A, whose request stays valid. The button may not return above the
    // pop-up when the network does, but has to once it is closed.
    GoTo("ABOVE");
    setOnline(false);
    setOnline(true);
    EXPECT_EQ(Buttons(), 0);
    GoTo("CLOSE");
    EXPECT_EQ(Buttons(), 1) << "the network was lost below a pop-up";
    // This replaces A and so ends its request. That is why A has to ask again when it is opened
    // later.
    GoTo("B");
    EXPECT_EQ(Buttons(), 0);
    setOnline(false);
    setOnline(true);
    EXPECT_EQ(Buttons(), 0) << "no view requests it";
    GoTo("A");
    Manager::Instance().ShowHubButton("MainMenu");
    // The second request finds the button already there or on its way, and must not add another.
    Manager::Instance().ShowHubButton("MainMenu");
    m_Runtime.RunFor(1);
    EXPECT_EQ(Buttons(), 1);
    // The configuration has no such location. The request brings no new button, but doesn't take
    // away the present one either.
    Manager::Instance().ShowHubButton("Nowhere");
    m_Runtime.RunFor(1);
    EXPECT_EQ(Buttons(), 1) << "it stays until its view closes";
    Manager::Instance().RemovePlumoNetworkHubButton(true);
    m_Runtime.RunFor(1);
    EXPECT_EQ(Buttons(), 0);
}

TEST_F(HubButtonTest, DisappearsWithoutLocationsOrApps) {
    Begin();
    // The document is answered while B is open and has no button, so that the next button is made
    // from the new configuration. The text passed in must end with a comma, because Locations
    // follows it.
    const auto show = [&](const std::string& document) { // in a view that opens
        GoTo("B");
        m_Server.Answer(
            "PlumoNetworkHubButton",
            "{" + document +
                R"("Locations": {"MainMenu": {"EnabledForPaidUser": true, "ButtonTypes": ["Simple"]}}})");
        GoTo("A");
        Manager::Instance().ShowHubButton("MainMenu");
        m_Runtime.RunFor(1);
        // False both without a button and with a hidden one; the checks below tell the two apart.
        return Button() && Button()->IsVisible();
    };
    EXPECT_FALSE(show(R"("Apps": [], )"));
    // Without apps the button still exists and is merely hidden.
    EXPECT_EQ(Button()->CurrentStatus(), eStatus::HIDDEN);
    EXPECT_TRUE(show(R"("Apps": ["AAA"], )"));
    // Here the view stays open. The override empties Locations, and the button has to be gone a
    // frame later, not just hidden.
    m_Server.Answer("PlumoNetworkHubButton", R"({"Apps": ["AAA"], "Filters": {"OSVersionFilter":
        {"Content": [{"Overrides": {"Locations": {}}}]}}})");
    m_Runtime.Frame();
    EXPECT_EQ(Buttons(), 0);
}

TEST_F(HubButtonTest, DisappearsWhenParentsDisableAdvertisements) {
    Begin();
    // CanToggleAdvertisement makes the setting count that the loop switches.
    m_Server.Answer(
        "AdvertisementHelper",
        R"({"Enabled": true, "ListOfAdServices": ["PlumoNetworkHub"], "CanToggleAdvertisement": true})");
    // Off comes first, so that the second pass shows both that the button returns and that the tap
    // from the first pass doesn't open the hub late.
    for (const bool isOn : {false, true}) {
        PlumoStudios::Settings::Configurations::UserPreferences::SetAdvertisementsEnabled(isOn);
        // The tap comes right after the switch, before another frame runs, so the button is still
        // there to receive it.
        if (!isOn) Button()->Widget()->OnButtonFire();
        Manager::Instance().ShowHubButton("MainMenu"); // as the title does when the settings close
        m_Runtime.RunFor(1);
        EXPECT_EQ(Buttons(), isOn);
    }
    EXPECT_EQ(int(FakeHub::Shown), 0) << "the tap whose load failed is forgotten";
}

TEST_F(HubButtonTest, IsShownInActivitiesThatAllowIt) {
    Begin();
    // Only InGame is left as a location, so a button seen below can't be one for the main menu.
    m_Server.Answer(
        "PlumoNetworkHubButton",
        R"({"Apps": ["AAA"], "Locations": {"InGame": {"EnabledForPaidUser": true, "ButtonTypes": ["Simple"]}}})");
    for (const char* place : {"LEFT", "NONE", "RIGHT"}) {
        // MoreApps names the side of the screen for the button; NONE forbids it.
        const auto activity = std::make_shared<TobikKT::Activity>(
            "TEDDY", engine::Table{{"Name", "TEDDY"}, {"MoreApps", place}});
        // C is an ActivityView, which requests the button by itself. The test therefore never
        // calls ShowHubButton.
        FlowManager::Instance().TriggerAction(
            "C", {{Plumo::GameConstants::ACTIVITY_KEY, engine::Value::Record(activity)}});
        m_Runtime.RunFor(1);
        EXPECT_EQ(Button() && Button()->IsVisible(), std::string_view(place) != "NONE") << place;
        // Closes the activity, so that the next one starts without a button left from it.
        GoTo("B");
    }
}

// Each time the button appears, it has the next animation.
TEST_F(HubButtonTest, CyclesThroughItsComplexAnimations) {
    // A template may carry the location before the animation's name: One is found as MainMenuOne,
    // Two under its plain name.
    for (const char* name : {"MainMenuOne", "Two"}) // one has a template for this location
        m_Installation.AddContent(
            "resources/Prefabs/PlumoNetworkHubButton/" + std::string(name) + ".json",
            Template(R"({ "type": "PlumoNetworkHubButtonUIShine", "m_Renderer": "." })"));
    Begin(R"("ButtonTypes": ["Complex"])", R"(, "ComplexAnimations": ["One", "Two"])");
    std::string shown = Manager::CurrentButtonAnimationName();
    // With the button from Begin these are three appearances of two animations, so the third must
    // start over with One. The name is reported without the location.
    for (int i = 0; i < 2; ++i) {
        GoTo("B");
        GoTo("A");
        Manager::Instance().ShowHubButton("MainMenu");
        m_Runtime.RunFor(1);
        EXPECT_EQ(Buttons(), 1);
        shown += " " + Manager::CurrentButtonAnimationName();
    }
    EXPECT_EQ(shown, "One Two One");
}

TEST_F(HubButtonTest, IsAnchoredToItsCornerOrEdge) {
    const struct {
        const char* Where;
        // The box is a point at the origin, so the expected values depend only on the size of the
        // button. At RIGHT_EDGE it lies fully to the left of the point and is centred vertically:
        // left -40, bottom -10.
        float Left, Bottom; // of a button of 40 x 20
    } CASES[] = {{"TOP_LEFT", 0, -20},   {"TOP_RIGHT", -40, -20},  {"BOTTOM_RIGHT", -40, 0},
                 {"BOTTOM_LEFT", 0, 0},  {"RIGHT_EDGE", -40, -10}, {"LEFT_EDGE", 0, -10},
                 {"TOP_EDGE", -20, -20}, {"BOTTOM_EDGE", -20, 0}};
    for (const auto& c : CASES) {
        const std::string name = std::string("resources/") + c.Where + ".json";
        m_Installation.AddContent(
            name, R"({"name": "Anchor", "components": [{"type": "PlumoNetworkHubButtonUIAnchorScale",
            "m_PlumoNetworkHubButtonContainer": "box", "m_PlumoNetworkHubButtonTransform": "button", "m_ScreenPosition": ")" +
                      std::string(c.Where) + R"("}], "children": [{"name": "Box", "id": "box", "children": [
            {"name": "Button", "id": "button", "scale": [40, 20]}]}]})");
        const engine::SceneObject& anchor = engine::Instantiate(*engine::Template::LoadResource(c.Where));
        // A position is the middle of the button. Taking away half its size, 20 and 10, gives the
        // lower left corner that the table lists: a middle of (20, -10) at TOP_LEFT becomes (0,
        // -20).
        const engine::Vector3 middle = anchor.Child("Box")->Child("Button")->Position();
        EXPECT_EQ(engine::Vector2(middle) - engine::Vector2(20, 10), engine::Vector2(c.Left, c.Bottom))
            << c.Where;
    }
}

TEST_F(HubButtonTest, ATapOpensTheHubAndTheButtonComesBack) {
    Begin();
    Button()->Widget()->OnButtonFire();
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(int(FakeHub::Shown), 1);
    // After this removal the finished callback brings the button back without a new request from
    // the view.
    Manager::Instance().RemovePlumoNetworkHubButton(false);
    m_Runtime.Frame();
    EXPECT_EQ(Buttons(), 0);
    Manager::Instance().PlumoNetworkHubButtonFinishedCallback();
    m_Runtime.RunFor(1);
    EXPECT_EQ(Buttons(), 1);
}

TEST_F(HubButtonTest, PrefersAppsThatAreNotInstalled) {
    // AAA and CCC are installed, and the part of a name from the underscore on doesn't matter for
    // this. With a count of 1, BBB_1 alone is enough and the installed apps are dropped; with the
    // default they follow it in their old order. MaxNbIconToShow cuts the list afterwards, and a
    // negative number leaves nothing.
    const struct {
        const char *Document, *Apps;
    } CASES[] = {
        {R"("Apps": ["AAA_1", "BBB_1", "CCC_1"])", "BBB_1 AAA_1 CCC_1"}, // too few others
        {R"("Apps": ["AAA_1", "BBB_1", "CCC_1"], "IconCountToReprioritizeInstalledApps": 1)", "BBB_1"},
        {R"("Apps": ["AAA_1", "BBB_1"], "ReprioritizeInstalledApps": false)", "AAA_1 BBB_1"},
        {R"("Apps": ["DDD", "EEE", "FFF", "GGG", "HHH"], "MaxNbIconToShow": 2)", "DDD EEE"},
        {R"("Apps": ["DDD", "EEE"], "MaxNbIconToShow": -1)", ""},
    };
    m_Network.LoadProfile();
    PlumoNetworkService::User()->UserTelemetry().ListOfInstalledApps = "AAA,CCC";
    for (const auto& c : CASES) {
        const auto configuration = DynamicConfiguration::Create<PlumoNetworkHubButtonConfiguration>();
        // The -3 is out of range and must be raised to 1, whatever else the document says.
        configuration->LoadFromJsonString("{" + std::string(c.Document) +
                                          R"(, "FetchFromServerInHours": -3})");
        std::string apps;
        for (const std::string& app : configuration->Apps) apps += (apps.empty() ? "" : " ") + app;
        EXPECT_EQ(apps, c.Apps) << c.Document;
        EXPECT_EQ(configuration->FetchFromServerInHours, 1);
        // The documents name neither animations nor locations, so these values are defaults, which
        // have to survive the loading.
        EXPECT_EQ(configuration->SimpleAnimations.at(0).Name, "Icon_Sparkle");
        EXPECT_FALSE(configuration->Locations.at("MainMenu").EnabledForPaidUser);
    }
}

TEST_F(HubButtonTest, MovesInwardByItsLocationsOffset) {
    // Made straight from the template, without manager or network, so only the button and its
    // panel act on the position.
    auto& object =
        engine::Instantiate(*engine::Template::LoadResource("Prefabs/PlumoNetworkHubButton/Icon_Sparkle"));
    auto& button = *object.FindInChildren<PlumoNetworkHubButton>();
    auto& panel = *object.FindInChildren<PlumoNetworkHubButtonUIPanel>();
    button.Owner().SetLocalPosition({200, 50, 0});
    LocationEntry entry;
    entry.ButtonOffsetPercentage = "10, 0";
    button.InitializeButton(entry, "MainMenu");
    EXPECT_EQ(button.Owner().LocalPosition().x, 180);
    // The panel's 240 plus the button's 180.
    EXPECT_EQ(button.Owner().Position().x, 420);
    panel.HideImmediate(true);
    // The panel makes up for the 20 by which the button moved inward, so hidden it is again at 240
    // + 200. Otherwise a large offset could leave a part of the button on the screen.
    EXPECT_EQ(button.Owner().Position().x, 440) << "the hidden position hasn't changed";
}

TEST_F(HubButtonTest, UsesTheGamesLanguages) {
    using namespace Plumo;
    // No localization service is set yet. The manager must cope with that and return empty
    // results.
    EXPECT_EQ(Manager::GetActiveLanguageTag(), "");
    EXPECT_THAT(Manager::GetFallbackLocaleIdentifiers(), testing::IsEmpty());
    // Added before the service is created, so that it finds the languages of the game.
    m_Installation.AddContent("resources/Configs/Localization.json",
                              R"({"DefaultLocale": "en", "SupportedLocales": ["en", "fr-CA"]})");
    CoreServices::Set<ILocalizationService>(
        std::shared_ptr<engine::Object>(std::make_shared<Localization::Services::LocalizationService>(
            std::vector<Localization::Assets::LocalizedFont>{})));
    CoreServices::Get<ILocalizationService>()->SetLocale(Localization::Locales::Locale::Parse("fr-CA"));
    EXPECT_EQ(Manager::GetActiveLanguageTag(), "fr-CA");
    // From the most specific to the most general: the active locale, its language without the
    // region, then the default.
    EXPECT_THAT(Manager::GetFallbackLocaleIdentifiers(), testing::ElementsAre("fr-CA", "fr", "en"));
}

// Sounds that were off before stay off, and a game that was paused before stays paused.
TEST_F(HubButtonTest, PausesTheGameAndItsSounds) {
    using Plumo::AudioManager, Plumo::PauseManager;
    using Preferences = PlumoStudios::Settings::Configurations::UserPreferences;
    // One flag covers two opposite cases: a running game with its sound effects off, then a paused
    // game with them on.
    for (const bool wasPaused : {false, true}) {
        if (wasPaused) PauseManager::Instance().Pause();
        Preferences::SetSoundEffectsEnabled(wasPaused);
        Manager::Instance().Pause(true);
        EXPECT_TRUE(PauseManager::Instance().IsPaused());
        EXPECT_TRUE(AudioManager::Instance().IsMusicMuted() && AudioManager::Instance().IsSFXMuted());
        Manager::Instance().Pause(false);
        EXPECT_EQ(PauseManager::Instance().IsPaused(), wasPaused);
        // The music wasn't off before in either pass, so it must always return, while the sound
        // effects return only in the second.
        EXPECT_FALSE(AudioManager::Instance().IsMusicMuted());
        EXPECT_EQ(AudioManager::Instance().IsSFXMuted(), !wasPaused);
    }
}
