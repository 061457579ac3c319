// The user's preferences, and the configuration and documents of the settings screen.
#include "core/documents/json_file.h"
#include "engine/host/device.h"
#include "engine/host/preferences.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "media/audio_manager.h"
#include "services/saving/test_installation.h"
#include "services/saving/user_preferences.h"
#include "shell/settings/link_effects.h"
#include "shell/settings_configuration.h"
#include "ui/game_screens.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace PlumoStudios::Settings;
using Configurations::SettingsConfiguration;
using Configurations::UserPreferences;
using engine::Value;

namespace {
// Collects the events of saving and deleting in the order they arrive, each followed by a blank,
// so that a test can compare their order.
std::string s_Told;
void OnSaved(const std::string& key, const Value& value) {
    s_Told += "saved " + key + "=" + value.ToText() + " ";
}
void OnDeleted(const std::string& key) { s_Told += "deleted " + key + " "; }
} // namespace

// Each Run is a new start of the game on the same saved data: the first leaves the old key, the
// second migrates it, the third changes the values and the last reads them back.
TEST(UserPreferencesOfTheSettings, AreMigratedFromAnOlderRelease) {
    TestInstallation installation;
    // Written past UserPreferences, since the old key is one that it only reads to migrate.
    installation.Run([](Plumo::SaveManager&) { engine::Preferences::SetInt("isMusicOn", 0); });
    installation.Run([](Plumo::SaveManager&) {
        // The handlers have to be there before Load, which does the migration. The text is cleared
        // so that it holds only what this Load does.
        UserPreferences::PreferenceSaved.Add({&OnSaved});
        UserPreferences::PreferenceDeleted.Add({&OnDeleted});
        s_Told.clear();
        UserPreferences::Load();
        // The new value is saved before the old key is deleted, so at each moment the choice is
        // stored under at least one of them.
        EXPECT_THAT(s_Told, testing::AllOf(testing::HasSubstr("saved MusicEnabled="),
                                           testing::EndsWith("deleted isMusicOn ")));
        EXPECT_TRUE(Plumo::AudioManager::Instance().IsMusicMuted());
        // There was no old value for the voices, so they keep their default and stay on.
        EXPECT_TRUE(Plumo::AudioManager::Instance().IsVOEnabled());
    });
    installation.Run([](Plumo::SaveManager&) {
        EXPECT_FALSE(UserPreferences::MusicEnabled());
        // Setting a preference also reaches the audio at once: both checks below follow in the
        // same run, without another Load.
        UserPreferences::SetMusicEnabled(true);
        UserPreferences::SetVoiceoversEnabled(false);
        EXPECT_FALSE(Plumo::AudioManager::Instance().IsMusicMuted());
        EXPECT_FALSE(Plumo::AudioManager::Instance().IsVOEnabled());
    });
    installation.Run([](Plumo::SaveManager&) {
        EXPECT_TRUE(UserPreferences::MusicEnabled());
        EXPECT_FALSE(UserPreferences::VoiceoversEnabled());
        LogCapture log;
        // None of these three may throw or save anything; each only logs its reason. The list is
        // not null, but it is a type that can't be saved.
        UserPreferences::Save("", 1);
        UserPreferences::Save("Key", {});
        UserPreferences::Save("Key", engine::List{});
        EXPECT_THAT(log.Take(),
                    testing::AllOf(testing::HasSubstr("Key is null or empty."),
                                   testing::HasSubstr("Value for key \"Key\" is null."),
                                   testing::HasSubstr("Unable to save object of type \"list\".")));
    });
}

TEST(UserPreferencesOfTheSettings, UseConfiguredKeys) {
    TestInstallation installation;
    installation.AddContent("resources/DynamicConfigs/Settings.json",
                            R"({"type": "SettingsConfiguration", "m_MusicPreferenceKey": "Melodies"})");
    installation.Run([](Plumo::SaveManager& saved) {
        // Saved directly under the configured key, before this test first asks for the
        // AudioManager, which has to look there and not under the usual name.
        saved.Save("Melodies", false);
        EXPECT_TRUE(Plumo::AudioManager::Instance().IsMusicMuted());
    });
}

// A document that is loaded again treats what it leaves out in two ways: URLs keep their earlier
// value, while flags and disabled sections go back to their defaults.
TEST(SettingsConfigurations, KeepUrlsAndResetFlags) {
    TestInstallation installation;
    // The value of ESRB is itself a JSON document inside a text, hence the escaped quotes. It
    // leaves out CanTap, which then counts as false.
    installation.AddContent("resources/Configs/Settings.json",
                            R"({"FacebookUrl": "https://f", "ShowESRB": false,
        "PrivacyPolicyUrl": {"DEFAULT": "https://p", "fr": ""}, "DisabledSections": ["RESET", ""],
        "ESRB": "{\"Show\": true, \"Url\": \"https://e\"}"})");
    // Only one of these entries survives: Q1 is for another platform, the second Q2 is a duplicate
    // and the first one wins, Q3 has no answer, and 7 is no entry at all.
    installation.AddContent("resources/Configs/Help.json",
                            R"({"HelpAndFaqUrl": {"DEFAULT": "https://h"}, "HowToPlay": [
        {"Question": "Q1", "Answer": "A1", "Platforms": ["IOS"]}, {"Question": "Q2", "Answer": "A2", "Platforms": ["AMAZON", "ANDROID"]},
        {"Question": "Q2", "Answer": "again", "Platforms": ["ANDROID"]}, {"Question": "Q3", "Platforms": ["ANDROID"]}, 7]})");
    installation.AddContent(
        "resources/Configs/Credits.json",
        R"({"Credits": [{"Name": "Studio", "Children": [{"Name": "Art", "Entries": ["C"]}]}]})");
    installation.AddContent("resources/Tag.json", R"({"name": "Corner", "components": [
        {"type": "ESRBTag", "m_Tag": "tag"}], "children": [{"name": "Tag", "id": "tag"}]})");
    installation.AddContent("resources/Configs/PrivacyPolicy.json", R"({"en": {"Content": ["P"]}})");
    installation.Run([](Plumo::SaveManager&) {
        using enum SettingsConfiguration::eUrlType;
        // The configuration is handed out as const. The test loads new documents into this same
        // object, so that whatever already uses it, such as the tag below, sees the change.
        auto& settings = const_cast<SettingsConfiguration&>(*SettingsInitializer::Configuration());
        EXPECT_EQ(settings.GetUrl(FACEBOOK), "https://f");
        EXPECT_EQ(settings.GetUrl(PRIVACY_POLICY), "https://p");
        EXPECT_EQ(settings.GetUrl(MORE_FAQ), "https://h");
        // A URL that isn't configured is an empty text and not an error.
        EXPECT_EQ(settings.GetUrl(YOUTUBE), "");
        EXPECT_FALSE(settings.ShowESRB());
        engine::SceneObject& corner = engine::Instantiate(*engine::Resources::Load<engine::Template>("Tag"));
        // ShowESRB decides this alone: the tag is hidden although the ESRB document itself says
        // "Show": true.
        EXPECT_FALSE(corner.Child("Tag")->IsActive());
        EXPECT_EQ(settings.ESRBLogo().Url, "https://e");
        EXPECT_FALSE(settings.ESRBLogo().CanTap);
        EXPECT_FALSE(settings.IsSectionEnabled("RESET"));
        // The empty name in the list of disabled sections is ignored.
        EXPECT_TRUE(settings.IsSectionEnabled(""));
        EXPECT_THAT(settings.HowToPlay(), testing::ElementsAre(testing::Pair("Q2", "A2")));
        // Each group is its name, its entries and a blank line, with groups inside groups: the
        // "Art" within "Studio" ends first, so the line breaks add up at the end.
        EXPECT_EQ(settings.Credits(), "Studio\n\nArt\nC\n\n\n");
        EXPECT_EQ(settings.PrivacyPolicy().Text(), "P\n"); // read now
        // A second object that gets only a French text still returns the English "P" of the
        // configured document.
        PrivacyPolicyConfiguration corrected;
        corrected.LoadFromJsonString(R"({"fr": {"Content": ["F"]}})");
        EXPECT_EQ(corrected.Text(), "P\n") << "the other languages stay";

        // DisabledSections is an object here instead of a list. The earlier list then stays in
        // force, so that RESET doesn't come back by mistake.
        settings.LoadFromJsonString(R"({"DisabledSections": {"RESET": true}})");
        EXPECT_FALSE(settings.IsSectionEnabled("RESET")); // a broken document switches nothing on
        settings.LoadFromJsonString(R"({"YoutubeUrl": "https://y"})");
        EXPECT_EQ(settings.GetUrl(FACEBOOK), "https://f");
        EXPECT_TRUE(settings.ShowESRB());
        EXPECT_TRUE(corner.Child("Tag")->IsActive()); // follows at once
        // This document has no ESRB at all, so the default applies, which is true, unlike an ESRB
        // without CanTap above.
        EXPECT_TRUE(settings.ESRBLogo().CanTap);
        EXPECT_TRUE(settings.IsSectionEnabled("RESET"));
        // Sections disabled by code are added to those of the document and count at once, without
        // loading anything.
        SettingsConfiguration::CustomDisabledSectionIds.insert("RESET");
        EXPECT_FALSE(settings.IsSectionEnabled("RESET"));
    });
}

TEST(DocumentsOfTheSettings, FallBackToEnglish) {
    engine::Runtime runtime;
    PrivacyPolicyConfiguration policy;
    LogCapture log;
    // The 5 is no text but still takes up a line, so an empty one stands between "a" and "b". The
    // French entry is no object and can't be used.
    policy.LoadFromJsonString(R"({"en": {"Content": ["a", 5, "b"]}, "fr": "none"})");
    EXPECT_EQ(policy.Text(), "a\n\nb\n");
    EXPECT_THAT(log.Take(), testing::HasSubstr("defaulting to \"en\""));
    // A new JSONFile without content stands for a document that can't be read; it is logged as an
    // error and doesn't throw.
    policy.LoadFromJsonFile(*engine::Asset::Create<JSONFile>());
    EXPECT_THAT(log.Take(), testing::HasSubstr("error: Could not load PrivacyPolicy from config file."));
    // With only German there is no English to fall back to, so the text is empty and the error
    // says so.
    policy.LoadFromJsonString(R"({"de": {"Content": ["a"]}})");
    EXPECT_EQ(policy.Text(), "");
    EXPECT_THAT(log.Take(), testing::HasSubstr("error: No content found for en"));
}

// The form on the help page gets the device's data, also with special characters in its name.
class HelpPages : public GameScreens {
protected:
    // A lone button whose effect opens the help page and runs a script there. The script refers to
    // plumoFormData, the variable that carries the device's data.
    HelpPages()
        : GameScreens({{"resources/Configs/Help.json",
                        R"({"HelpAndFaqUrl": {"DEFAULT": "https://example.com/help"}})"},
                       {"resources/Help.json", R"({"name": "Help", "components": [{"type": "PLUIButton"},
            {"type": "HelpAndFaqOpenUrlButtonEffect", "m_UrlType": "MORE_FAQ", "m_UseAgeGate": false, "m_UseNativeWebView": true,
             "m_JavascriptSource": "fill(plumoFormData);"}]})"}}) {}
};

TEST_F(HelpPages, ReceiveTheDeviceInfo) {
    engine::Device::Edit().OperatingSystem = "Android 14";
    // A quote, a line break, a "<" and a backslash: each could break the script that the name is
    // put into.
    engine::Device::Edit().Model = "Nan's\n<b>\\";
    // The text has to fit between single quotes in a script. The "\n" in it is the separator
    // between system and model, so the line break inside the name becomes a blank; the quote and
    // the backslash are escaped, and "<" is written \x3C so that it can't begin a tag.
    EXPECT_EQ(ButtonEffects::HelpAndFaqOpenUrlButtonEffect::GetDeviceInfo(),
              R"(Android 14\nNan\'s \x3Cb>\\)");
    LogCapture log(engine::eLogLevel::WARNING);
    auto& help = engine::Instantiate(*engine::Resources::Load<engine::Template>("Help"));
    // This button isn't part of the settings screen, so the test hands it the configuration. It
    // must come before the release, because the effect takes its URL from there.
    help.FindComponent<ISettingsConfigurable>()->SetConfiguration(SettingsInitializer::Configuration());
    auto& button = *help.FindComponent<PlumoStudios::PlumoUI::PLUIButton>();
    button.Released(button);
    WaitFor("WEB_PAGE");
    EXPECT_EQ(TextOf("Address"), "https://example.com/help");
    // The warning names the call with which the script was passed on, and that is the only trace
    // of it here.
    EXPECT_THAT(log.Take(), testing::HasSubstr("SetupPageLoadJavascript"));
}

class LinksOfTheSettings : public GameScreens {
protected:
    // Only one of the links gets a URL, so the others can show what happens without one.
    LinksOfTheSettings()
        : GameScreens(
              {{"resources/Configs/Settings.json", R"({"YoutubeUrl": "https://example.com/films"})"}}) {}
};

// A link without a URL is left out of the screen. Privacy needs none, as it can show a document in
// a dialog instead.
TEST_F(LinksOfTheSettings, AreShownOnlyWithAUrl) {
    Plumo::FlowManager::Instance().TriggerAction("GO_TO_SETTINGS");
    WaitFor("SETTINGS");
    EXPECT_TRUE(Find("Youtube"));
    EXPECT_TRUE(Find("Privacy")); // a text of the game's own
    for (const char* link : {"MoreGames", "Website", "Facebook"}) EXPECT_FALSE(Find(link)) << link;
}
