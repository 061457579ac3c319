// The framework's dialogs over the real game, answered by fingers.
#include "engine/canvas/rect_transform.h"
#include "engine/host/platform_calls.h"
#include "shell/settings_configuration.h"
#include "ui/game_screens.h"
#include "ui/views/dialog_builder.h"

using namespace engine;
using namespace PlumoStudios::PlumoUI;
using Plumo::FlowManager;

namespace {

class Dialogs : public GameScreens {
protected:
    // Only what starts over is left of the settings: it is in sight.
    Dialogs()
        : GameScreens({{"resources/Configs/Settings.json",
                        R"({"DisabledSections": ["AUDIO_MUSIC", "AUDIO", "AUDIO_VOICEOVERS",
                            "LANGUAGE", "HOW_TO_PLAY", "CREDITS"]})"}}) {}
    static void SetOnline(bool isOnline) {
        SendMessage("PlumoInternetReachability", "InternetIsReachableCallback", isOnline ? "true" : "false");
    }
    DialogAction Tell(const char* what) {
        return [this, what] { m_Told += what; };
    }
    std::string m_Told;
};

} // namespace

TEST_F(Dialogs, ShowWhatTheyAreGivenAndTellWhatIsChosen) {
    SceneObject& star = SceneObject::Create("Star");
    star.AddComponent<RectTransform>();
    DialogBuilder dialog;
    dialog.TitleText = "A new tale";
    dialog.MessageText = "Fetch it\\nnow?";
    dialog.ConfirmButtonText = "Now";
    dialog.CancelButtonText = "Later";
    dialog.IsInternetEnabled = true;
    dialog.AddButton("Never", Tell("never "));
    dialog.AddButton("Never", Tell("twice "));
    dialog.AddButton("", Tell("nameless "));
    dialog.AddContent(star.FindComponent<RectTransform>());
    dialog.OnOpened(Tell("opened "));
    dialog.OnConfirmed(Tell("confirmed "));
    dialog.OnCancelled(Tell("cancelled "));
    dialog.OnClosed(Tell("closed "));
    dialog.ShowDialog();
    WaitFor("DIALOG_PROMPT");
    EXPECT_EQ(TextOf("Title"), "A new tale");
    EXPECT_EQ(TextOf("Message"), "Fetch it\nnow?");
    EXPECT_EQ(star.Parent(), Find("Message"));
    for (const char* button : {"NeverButton", "CancelButton", "ConfirmButton"}) Tap(button);
    EXPECT_EQ(std::exchange(m_Told, ""), "opened never cancelled confirmed ");

    SetOnline(false);
    m_Runtime.RunFor(1);
    EXPECT_EQ(TextOf("Message"),
              "The internet is asleep. Please check your connection and try again.\n\nFetch it\nnow?");
    Tap("ConfirmButton");
    EXPECT_EQ(m_Told, "");
    SetOnline(true);
    m_Runtime.RunFor(1);
    EXPECT_EQ(TextOf("Message"), "Fetch it\nnow?");
    Tap("ConfirmButton");
    Tap("CloseButton");
    WaitFor("MAIN_MENU");
    EXPECT_EQ(m_Told, "confirmed closed ");
}

// Whoever comes back from a page that was opened over a dialog is through with it.
TEST_F(Dialogs, GoWithWhatWasOpenedOverThem) {
    DialogBuilder dialog;
    dialog.MessageText = "Read on?";
    dialog.OnConfirmed([] { FlowManager::Instance().TriggerAction("GO_TO_WEB_PAGE"); });
    dialog.OnClosed(Tell("closed"));
    dialog.ShowDialog();
    WaitFor("DIALOG_PROMPT");
    Tap("ConfirmButton");
    WaitFor("WEB_PAGE");
    Tap("CloseWebPage");
    WaitFor("MAIN_MENU");
    EXPECT_EQ(m_Told, "closed");
}

TEST_F(Dialogs, AskBeforeTheGameStartsOver) {
    using PlumoStudios::Settings::Configurations::ResetHandler,
        PlumoStudios::Settings::Configurations::SettingsConfiguration;
    SettingsConfiguration::ResetHandler = std::make_shared<ResetHandler>();
    const auto owner = std::make_shared<Object>();
    SettingsConfiguration::ResetHandler->Actions.Add({owner.get(), [&] { m_Told += "reset"; }});
    FlowManager::Instance().TriggerAction("GO_TO_SETTINGS");
    WaitFor("SETTINGS");
    for (const char* answer : {"CancelButton", "ConfirmButton"}) {
        EXPECT_EQ(m_Told, "");
        Tap("Reset");
        WaitFor("DIALOG_PROMPT");
        Tap(answer);
        WaitFor("SETTINGS");
    }
    EXPECT_EQ(m_Told, "reset");
}
