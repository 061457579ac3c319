// The framework's dialogs over the real game, answered by fingers.
#include "engine/canvas/graphic.h"
#include "engine/data_folder.h"
#include "engine/host/input.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/picture/camera.h"
#include "engine/picture/renderer.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "pack.h"
#include "shell/settings_configuration.h"
#include "ui/controls/plui_button.h"
#include "ui/texts/plui_text.h"
#include "ui/views/dialog_builder.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace PlumoStudios::PlumoUI;
using Plumo::FlowManager;

namespace {

class Dialogs : public DataFolder {
protected:
    Dialogs() {
        Scenes::Load("MainMenu");
        WaitFor("MAIN_MENU");
    }
    void WaitFor(const std::string& view) {
        const auto isOpen = [&] {
            if (FlowManager::IsInstanceNull() || FlowManager::Instance().IsBusy()) return false;
            const Plumo::View* current = FlowManager::Instance().CurrentView();
            return current && current->Key() == view && current->State() == Plumo::View::eStateId::OPENED;
        };
        for (int i = 0; i < 20 * 60 && !isOpen(); ++i) m_Runtime.Frame();
        ASSERT_TRUE(isOpen()) << view << " " << FlowManager::Instance().IsBusy()
                              << FlowManager::Instance().CurrentView()->Key()
                              << int(FlowManager::Instance().CurrentView()->State());
        m_Runtime.RunFor(0.5);
    }
    void Tap(const char* name) {
        const SceneObject* object = Scenes::FindObject(name);
        ASSERT_TRUE(object) << name;
        const Vector3 middle = object->FindInChildren<Renderer>()->WorldBounds().Center();
        const Vector2 place(Camera::Showing(object->Layer())->WorldToScreen(middle));
        Input::Touch(1, Input::eTouch::DOWN, place);
        m_Runtime.Frames(2);
        Input::Touch(1, Input::eTouch::UP, place);
        m_Runtime.Frames(2);
    }
    static void SetOnline(bool isOnline) {
        SendMessage("PlumoInternetReachability", "InternetIsReachableCallback", isOnline ? "true" : "false");
    }
    static std::string TextOf(const char* name) {
        return Scenes::FindObject(name)->FindInChildren<PLUIText>(true)->Value();
    }
    DialogAction Tell(const char* what) {
        return [this, what] { m_Told += what; };
    }

    // Only what starts over is left of the settings: it is in sight.
    Pack m_Pack{{"resources/Configs/Settings.json",
                 R"({"DisabledSections": ["AUDIO_MUSIC", "AUDIO", "AUDIO_VOICEOVERS",
        "LANGUAGE", "HOW_TO_PLAY", "CREDITS"]})"}};
    Runtime m_Runtime{{.Content = {m_Pack.Folder(), "content", "build/content"}, .Seed = 3}};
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
    EXPECT_EQ(star.Parent(), Scenes::FindObject("Message"));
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
