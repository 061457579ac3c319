// The framework's dialogs over the real game, answered by fingers.
#include "core/start/core_services.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/rect_transform.h"
#include "engine/host/device.h"
#include "engine/host/platform_calls.h"
#include "localization/localization_service.h"
#include "log_capture.h"
#include "shell/settings_configuration.h"
#include "ui/controls/button_effects.h"
#include "ui/controls/images.h"
#include "ui/game_screens.h"
#include "ui/views/dialog_builder.h"
#include "ui/views/ui_configuration.h"

using namespace engine;
using namespace PlumoStudios::PlumoUI;
using Plumo::FlowManager;

namespace {

// The fixture starts the whole game at MAIN_MENU. A test opens a dialog over it, waits for the
// view's key, answers by touch or key and waits for the view that must follow. The dialog's
// callbacks append words to m_Told, so that one comparison shows which ran, in which order and how
// often.
class Dialogs : public GameScreens {
protected:
    // Leaves only the reset button in the settings, so that it is visible without scrolling.
    Dialogs()
        : GameScreens({{"resources/Configs/Settings.json",
                        R"({"DisabledSections": ["AUDIO_MUSIC", "AUDIO", "AUDIO_VOICEOVERS",
                            "LANGUAGE", "HOW_TO_PLAY", "CREDITS"]})"}}) {}
    // The state travels as text. An open dialog shows it only after further frames, so the caller
    // runs the game before it looks.
    static void SetOnline(bool isOnline) {
        SendMessage("PlumoInternetReachability", "InternetIsReachableCallback", isOnline ? "true" : "false");
    }
    // The action keeps the fixture and the bare pointer, so pass a literal or a text that lives as
    // long as the dialog.
    DialogAction Tell(const char* what) {
        return [this, what] { m_Told += what; };
    }
    std::string m_Told;
};

} // namespace

TEST_F(Dialogs, ShowTheirContentAndReportTheChoice) {
    SceneObject& star = SceneObject::Create("Star");
    star.AddComponent<RectTransform>();
    DialogBuilder dialog;
    dialog.TitleText = "A new tale";
    // Here the text holds a backslash and an n, two characters; the dialog must show them as a
    // real line break.
    dialog.MessageText = "Fetch it\\nnow?";
    dialog.ConfirmButtonText = "Now";
    dialog.CancelButtonText = "Later";
    dialog.IsInternetEnabled = true;
    // Two names are the same and one is empty. A tap on NeverButton must run the first action, so
    // neither "twice " nor "nameless " is in the expected text.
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
    // None of these answers closes the dialog: the next button can still be tapped, and "closed "
    // isn't told until CloseButton is used.
    for (const char* button : {"NeverButton", "CancelButton", "ConfirmButton"}) Tap(button);
    EXPECT_EQ(std::exchange(m_Told, ""), "opened never cancelled confirmed ");

    // With IsInternetEnabled the dialog follows the connection: offline, a notice stands before
    // the message and the confirm button does nothing; online, both are as before.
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

TEST_F(Dialogs, AreAnsweredByKeys) {
    DialogBuilder dialog;
    dialog.MessageText = "Good night?";
    dialog.ConfirmButtonText = "Yes";
    dialog.CancelButtonText = "No";
    dialog.OnConfirmed(Tell("yes "));
    dialog.OnClosed(Tell("closed"));
    dialog.ShowDialog();
    WaitFor("DIALOG_PROMPT");
    std::string way;
    // TAB selects CancelButton, RIGHT goes to ConfirmButton, and RETURN presses it without closing
    // the dialog. UP, DOWN, UP go to CloseButton, back and there again, where the last RETURN
    // closes it. Seven keys thus give five names.
    for (const eKey key :
         {eKey::TAB, eKey::RIGHT, eKey::RETURN, eKey::UP, eKey::DOWN, eKey::UP, eKey::RETURN}) {
        Input::Key(key, true);
        m_Runtime.Frame();
        Input::Key(key, false);
        m_Runtime.Frame();
        if (key != eKey::RETURN) way += EventSystem::Current()->Selected()->Name() + " ";
    }
    EXPECT_EQ(way, "CancelButton ConfirmButton CloseButton ConfirmButton CloseButton ");
    WaitFor("MAIN_MENU");
    EXPECT_EQ(m_Told, "yes closed");
}

// On a phone a text may be larger than in the scene, up to a maximum that the caller can set.
TEST_F(Dialogs, AreReadableOnAPhone) {
    // Each case has the screen's density, the caller's maximum (-1 for none) and the expected one.
    // The density raises 44 to 50, but at the same 420 an override of 32 wins.
    for (const auto& [dpi, override, size] : {std::tuple(132, -1, 44), {420, -1, 50}, {420, 32, 32}}) {
        Device::Edit().Dpi = float(dpi);
        DialogBuilder dialog;
        dialog.MessageText = "Good night";
        dialog.TextSizeOverride = override;
        dialog.ShowDialog();
        WaitFor("DIALOG_PROMPT");
        EXPECT_EQ(Find("Message")->FindComponent<PLUIText>()->GetFontData().m_BestFit.y, float(size)) << dpi;
        // Closed in each round, or the next wait would find this dialog still open and the old
        // text would be measured.
        Tap("CloseButton");
        WaitFor("MAIN_MENU");
    }
}

// A dialog closes when the page that was opened over it closes.
TEST_F(Dialogs, CloseWithTheViewAboveThem) {
    DialogBuilder dialog;
    dialog.MessageText = "Read on?";
    dialog.OnConfirmed([] { FlowManager::Instance().TriggerAction("GO_TO_WEB_PAGE"); });
    dialog.OnClosed(Tell("closed"));
    dialog.ShowDialog();
    WaitFor("DIALOG_PROMPT");
    Tap("ConfirmButton");
    WaitFor("WEB_PAGE");
    // Only the page is closed by a tap. The next view is the main menu, not the dialog, and the
    // dialog's own closed action still runs.
    Tap("CloseWebPage");
    WaitFor("MAIN_MENU");
    EXPECT_EQ(m_Told, "closed");
}

TEST_F(Dialogs, ConfirmAReset) {
    using PlumoStudios::Settings::Configurations::ResetHandler,
        PlumoStudios::Settings::Configurations::SettingsConfiguration;
    SettingsConfiguration::ResetHandler = std::make_shared<ResetHandler>();
    // The action is registered under this object's address, so the object must live until the last
    // answer.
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

// On the title screen the phone's back key leaves the game.
TEST_F(Dialogs, ConfirmLeavingTheGame) {
    int left = 0;
    OverridePlatformCall("android.app.Activity", "moveTaskToBack",
                         [&](const List&) { return Value(++left); });
    for (const char* answer : {"CancelButton", "ConfirmButton"}) {
        EXPECT_EQ(left, 0);
        Input::Key(eKey::ESCAPE, true);
        m_Runtime.Frame();
        Input::Key(eKey::ESCAPE, false);
        WaitFor("DIALOG_PROMPT");
        EXPECT_EQ(TextOf("Message"), "Shall we say good night and close the game?");
        Tap(answer);
        WaitFor("MAIN_MENU");
        // Leaving comes after a delay. Waiting for it after the cancel as well lets a wrong call
        // be counted before the next check.
        m_Runtime.RunFor(FlowManager::EXIT_DELAY);
    }
    EXPECT_EQ(left, 1);
}

// No line begins with a closing mark, whatever the message's length.
TEST_F(Dialogs, BreakChineseLinesWell) {
    using Plumo::Localization::Locales::Locale;
    Plumo::CoreServices::Get<Plumo::ILocalizationService>()->SetLocale(Locale::Parse("zh"));
    DialogBuilder dialog;
    dialog.MessageText = "晚安";
    dialog.ShowDialog();
    WaitFor("DIALOG_PROMPT");
    auto& message = *const_cast<PLUIText*>(Find("Message")->FindComponent<PLUIText>());
    // Each length pushes the mark one character further, so that at some lengths it would be the
    // first of a new line.
    for (int length = 1; length < 60; ++length) {
        std::string given;
        for (int i = 0; i < length; ++i) given += "星";
        given += "＞晚安";
        message.SetValue(given);
        m_Runtime.Frames(2);
        for (const auto& line : message.LaidOutText().Lines())
            EXPECT_FALSE(message.Value().substr(line.Begin).starts_with("＞")) << message.Value();
    }
    // If a layout still begins a line with one, the character before it moves to that line, too.
    std::string content = "星星＞晚安";
    // The lines start at bytes 0 and 6, as each star takes three bytes in UTF-8. The break goes in
    // at byte 3, before the second star, which then leads the mark's line.
    EXPECT_FALSE(TextLineBreakFormatter::GenerateText({0, content.find("＞")}, content));
    EXPECT_EQ(content, "星\n星＞晚安");
}

TEST_F(Dialogs, AreNotBoldInChinese) {
    using Plumo::Localization::Locales::Locale;
    auto& localization = *Plumo::CoreServices::Get<Plumo::ILocalizationService>();
    localization.SetLocale(Locale::Parse("zh"));
    DialogBuilder dialog;
    dialog.IsLocalized = true;
    dialog.MessageText = "QUIT_CONFIRMATION_MESSAGE";
    dialog.ShowDialog();
    WaitFor("DIALOG_PROMPT");
    auto& message = *const_cast<PLUIText*>(Find("Message")->FindComponent<PLUIText>());
    // The style is asked for once. In Chinese the text reports NORMAL, and after the change to
    // English it reports BOLD without another call, so the request must be kept.
    message.SetStyle(eFontStyle::BOLD);
    EXPECT_EQ(message.FontStyle(), eFontStyle::NORMAL);
    localization.SetLocale(Locale::Parse("en"));
    EXPECT_EQ(message.FontStyle(), eFontStyle::BOLD);
}

TEST_F(Dialogs, UseTheGivenStyle) {
    // The test's folder comes first among the content folders, so the file is found under its bare
    // name once it is written.
    m_Files.Write(
        "resources/Dusk.json",
        R"({"type": "PLUIStyleResource", "m_TextColor": "#102030", "m_BackgroundColor": "#c0d0e0"})");
    DialogBuilder dialog;
    dialog.Style = Resources::LoadAsset<PLUIStyleResource>("Dusk");
    dialog.TitleText = dialog.MessageText = dialog.ScrollMessageText = "Dusk";
    dialog.ShowDialog();
    WaitFor("DIALOG_PROMPT");
    // In decimal "#102030" is 16, 32, 48; with no alpha given the colour is opaque, 255.
    for (const char* text : {"Title", "Message", "Document"})
        EXPECT_EQ(ToColor32(Find(text)->FindInChildren<PLUIText>()->GetColor()), (Color32{16, 32, 48, 255}))
            << text;
    EXPECT_EQ(ToColor32(Find("Card")->FindComponent<PLUIImage>()->GetColor()), (Color32{192, 208, 224, 255}));
}

// The scene sets a button's action and its parameters; the data server may replace them while it is on the screen.
TEST_F(Dialogs, AreOpenedByButtons) {
    m_Files.Write("resources/Button.json", R"({"name": "Button", "components": [{"type": "PLUIButton"},
        {"type": "FlowButtonEffect", "m_ConfigID": "More", "m_Action": "GO_TO_DIALOG_PROMPT", "m_Parameters": [
            {"m_Key": "MESSAGE", "m_Value": "There is more"}, {"m_Key": "URL", "m_Value": "https://example.com"},
            {"m_Key": "STYLE", "m_Value": "Styles/None"}]}]})");
    LogCapture log(eLogLevel::WARNING);
    auto& button = *Instantiate<PLUIButton>(*Resources::Load<Template>("Button"));
    button.Released(button);
    WaitFor("DIALOG_PROMPT");
    EXPECT_EQ(TextOf("Message"), "There is more");
    EXPECT_EQ(log.Take(),
              "warning: Failed to load PLUIResource: \"Styles/None\".\n"); // it uses the default style
    TriggerCloseFlowAction();
    WaitFor("MAIN_MENU");

    PlumoUIConfiguration& server = *PLUIInitializer::Configuration();
    // Only the action of "More" is replaced: the URL still comes from the scene's parameters. The
    // empty entry and the number in place of an object must not stop the load.
    server.LoadFromJsonString(
        R"({"ButtonEffects": {"More": {"FlowAction": "GO_TO_WEB_PAGE"}, "": {}, "Less": 5}})");
    server.LoadFromJsonString(R"({"Other": 1})");
    EXPECT_TRUE(server.FindButtonEffect("More")); // the update doesn't mention it
    // This is the same button, not a new one: the server's action has to reach a button that
    // already exists.
    button.Released(button);
    WaitFor("WEB_PAGE");
    EXPECT_EQ(TextOf("Address"), "https://example.com");
}
