// Advertisements on the game's real title: the network never delays the game.
#include "ads/fake_ad_network.h"
#include "engine/canvas/selectable.h"
#include "engine/data_folder.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "presentation/touch/touch_manager.h"
#include "presentation/widgets/ui_button.h"
#include "services/saving/user_preferences.h"

using namespace engine;
using namespace Plumo;
using fake_ads::eBehaviour;
using fake_ads::s_Network;

// Runs the game with its real content and checks what the fake network is asked for while the
// player moves between views. A test starts on the landing page without advertising, and SwitchOn
// registers the service and serves both configuration documents when the test wants them. Go
// triggers an action and runs frames until the next view is ready. The number of those frames is
// also the measure for a delay, so equal ways must take equally many frames.
class Title : public DataFolder {
protected:
    Title() {
        Scenes::Load("Initialization");
        Until("LANDING_PAGE");
        m_Runtime.RunFor(1); // until all modules are initialised
    }
    // The additional members go behind existing ones and so have to begin with a comma. Every
    // location has one entry with an id of its own, so the log tells which location was asked for.
    void SwitchOn(const std::string& more = "") {
        fake_ads::AdWrapper::RegisterService<fake_ads::Wrapper>("COLOUR");
        m_Server.Start();
        m_Server.Answer("AdvertisementHelper",
                        R"({"Enabled": true, "ListOfAdServices": ["Colour"], "CooldownIntervals": {"0": 0})" +
                            more + "}");
        m_Server.Answer("COLOUR", R"({"Enabled": true, "InterstitialsFirstRun": true, "Locations": [)" +
                                      Entry("launch", "", "Launch") + "," + Entry("menu", "", "MainMenu") +
                                      "," + Entry("star", "", "Payoff") + "," +
                                      Entry("intro", "", "IntroVideo") + "]}");
    }
    // Runs until that view accepts touches. Returns the number of frames.
    int Until(const std::string& view) {
        int frames = 0;
        // Gives up after 3599 frames, so that a view that never comes fails the test and doesn't
        // hang it.
        while (++frames < 60 * 60) {
            m_Runtime.Frame();
            // While the game loads there may be no manager or no view yet.
            if (FlowManager::IsInstanceNull() || !FlowManager::Instance().CurrentView()) continue;
            // The right key alone is not enough: the flow may still be busy or touches may be
            // blocked, and the next action would come too early.
            if (FlowManager::Instance().CurrentView()->Key() == view && !FlowManager::Instance().IsBusy() &&
                TouchManager::Instance().IsHandlingTouches())
                return frames;
        }
        // Doesn't end the test, so the steps after it still run and may fail as well.
        ADD_FAILURE() << "no " << view;
        return frames;
    }
    int Go(const char* action, const std::string& view) {
        FlowManager::Instance().TriggerAction(action);
        return Until(view);
    }

    // The fixed seed and time make the frame counts repeatable. The constructor's body already
    // needs the runtime, and as it is declared before the server it is also destroyed after it.
    Runtime m_Runtime{{.Content = {"content", "build/content"}, .Seed = 3, .Utc = EVENING}};
    DataServer m_Server;
};

TEST_F(Title, RequestsAdvertisementsForItsLocations) {
    SwitchOn();
    Go("NEXT_ACTION", "MAIN_MENU");
    // Go returns as soon as the title accepts touches, which may be before the advertisement has
    // been shown.
    m_Runtime.RunFor(2);
    EXPECT_EQ(s_Network.Take(), "load:launch show:launch");
    Go("GO_TO_PLAY_MENU", "PLAY_MENU");
    Go("CLOSE", "MAIN_MENU");
    m_Runtime.RunFor(2);
    // Coming back to the title asks for MainMenu. Launch belongs to the first arrival only.
    EXPECT_EQ(s_Network.Take(), "load:menu show:menu");
    EXPECT_EQ(s_Network.OnScreen, 0);
}

// If configured, the warning and the intro are shown between the landing page and the title.
TEST_F(Title, ComesAfterTheWarning) {
    const auto touch = [](const char* button) {
        Scenes::FindObject(button)->FindComponent<UIButton>()->OnButtonFire();
    };
    SwitchOn(R"(, "AdvertisementWarningEnabled": true, "WarningViewAction": "MESSAGE_BOX")");
    touch("ContinueButton");
    Until("DIALOG_PROMPT");
    Go("CLOSE", "MAIN_MENU");
    m_Runtime.RunFor(2);
    // The intro asks for its own location, IntroVideo, before the title asks for Launch.
    EXPECT_EQ(s_Network.Take(), "load:intro show:intro load:launch show:launch");
}

// The rules need it if advertising is enabled later.
TEST_F(Title, CountsThePlayTimeWithoutAdvertising) {
    // 125 seconds are two full minutes, and the rest is not rounded up.
    m_Runtime.RunFor(125);
    EXPECT_EQ(SaveManager::Instance().Load("TotalPlayTime", 0), 2);
}

TEST_F(Title, IsNotDelayedByTheNetwork) {
    // Measures the way back without advertising first. The same way must then take exactly as many
    // frames with a network that never answers.
    Go("GO_TO_PLAY_MENU", "PLAY_MENU");
    const int usual = Go("CLOSE", "MAIN_MENU");
    SwitchOn();
    s_Network.Loading = eBehaviour::NO_RESPONSE;
    Go("GO_TO_PLAY_MENU", "PLAY_MENU");
    EXPECT_EQ(Go("CLOSE", "MAIN_MENU"), usual);
    EXPECT_EQ(s_Network.Take(), "load:menu") << "it was requested, and there was no response";
}

// The settings have the toggle for advertisements only if the configuration allows it.
TEST_F(Title, ShowsTheToggleOnlyIfConfigured) {
    // Leaves the settings again, so that it can be called repeatedly from the title.
    const auto isOffered = [&] {
        Go("GO_TO_SETTINGS", "SETTINGS");
        const bool isThere = Scenes::FindObject("Advertisements") != nullptr;
        FlowManager::Instance().TriggerAction("CLOSE");
        m_Runtime.RunFor(1);
        return isThere;
    };
    EXPECT_FALSE(isOffered());
    SwitchOn();
    EXPECT_FALSE(isOffered());
    // Replaces the document while the game runs. The settings opened next already follow it.
    m_Server.Answer("AdvertisementHelper",
                    R"({"Enabled": true, "ListOfAdServices": ["Colour"], "CanToggleAdvertisement": true})");
    EXPECT_TRUE(isOffered());
    Go("GO_TO_SETTINGS", "SETTINGS");
    using PlumoStudios::Settings::Configurations::UserPreferences;
    EXPECT_TRUE(UserPreferences::AdvertisementsEnabled());
    // Uses the toggle itself, to prove that it is connected to the saved preference.
    Scenes::FindObject("Advertisements")->FindInChildren<Toggle>()->SetIsOn(false);
    EXPECT_FALSE(UserPreferences::AdvertisementsEnabled());
}
