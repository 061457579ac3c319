// The links of the settings screen, with configured URLs and custom buttons, in the real game.
#include "game_program.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

// A custom button with an effect. "Row05" becomes the sixth row.
static std::string Button(const std::string& name, const std::string& effect) {
    // The effect is put between the quotes as it is, without escaping. A caller can therefore end
    // the type with a quote and add fields, as Row05 does; the quote added here then closes its
    // last value, FACEBOOK.
    return R"({"template": "Prefabs/Screens/Button", "name": ")" + name + R"(", "components": [{"type": ")" +
           effect + R"("}]})";
}

// The gate is decided link by link: Row05 switches it off in its own component and Youtube through
// the ButtonEffects document, while Shop, Rate and Privacy keep it. ShouldUseAgeGate concerns only
// the way into the settings.
TEST(SettingsLinks, OpenPagesBehindAGate) {
    // The documents and the script that is played against them lie in one folder. Row05 still
    // finds the Facebook address although the section SOCIAL_FACEBOOK is disabled, because that
    // only removes the game's own button.
    const TemporaryContent files{
        {"resources/DynamicConfigs/Settings.json",
         R"({"type": "SettingsConfiguration", "m_CustomButtons": ["Row05", "Shop"]})"},
        {"resources/Row05.json",
         Button("Row05", R"(OpenUrlButtonEffect", "m_UseAgeGate": false, "m_UrlType": "FACEBOOK)")},
        {"resources/Shop.json", Button("Shop", "MoreAppsButtonEffect")},
        {"resources/Configs/PlumoUI.json",
         R"({"ButtonEffects": {"SettingsYoutube": {"UseAgeGate": false}}})"},
        {"resources/Configs/Settings.json",
         R"({"DisabledSections": ["AUDIO_MUSIC", "AUDIO", "AUDIO_VOICEOVERS", "LANGUAGE", "HOW_TO_PLAY", "CREDITS",
            "MORE_PLUMO", "SOCIAL_WEBSITE", "SOCIAL_FACEBOOK"],
            "ShouldUseAgeGate": false, "YoutubeUrl": "https://example.com/film", "FacebookUrl": "https://example.com/page",
            "PrivacyPolicyUrl": {"DEFAULT": "https://example.com/privacy"},
            "ESRB": "{\"Show\": true, \"CanTap\": true, \"Url\": \"https://example.com/board\"}"})"},
        {"links.txt", R"(
view LANDING_PAGE 60
wait 1
tap ContinueButton
view MAIN_MENU 10
wait 1
# The settings open without a gate; only the links have one.
tap SettingsButton
view SETTINGS 10
wait 0.5

tap Row05(Clone)
expect log opens https://example.com/page
tap Youtube
expect log opens https://example.com/film
drag Youtube 512,600 0.3
wait 1
tap RatingBadge
view WEB_PAGE 10
expect text Address https://example.com/board
tap CloseWebPage
view SETTINGS 10
wait 0.5
tap Shop(Clone)
view AGE_GATE 10
wait 0.5
answer right
view SETTINGS 10
expect log MOREAPPS is undefined.
tap Rate
view AGE_GATE 10
wait 0.5
tap CloseButton
view SETTINGS 10
wait 0.5
tap Rate
view AGE_GATE 10
wait 0.5
answer right
view SETTINGS 10
expect log opens https://play.google.com/store/apps/details?id=
expect saved IsAppRated true

drag Rate 512,200 0.3
wait 1
tap Privacy
view AGE_GATE 10
wait 0.5
answer right
view WEB_PAGE 10
expect text Address https://example.com/privacy
tap CloseWebPage
view SETTINGS 10
wait 0.5
tap Terms
view DIALOG_PROMPT 10
wait 0.5
tap CloseButton
view SETTINGS 10
wait 0.5

network off
wait 1
tap Privacy
view DIALOG_PROMPT 10
expect text TitleRoom/Title The internet is asleep
wait 0.5
tap ConfirmButton
view SETTINGS 10
wait 1
view SETTINGS 1

# The settings in portrait.
tap HomeButton
view MAIN_MENU 10
turn
wait 0.5
tap SettingsButton
view SETTINGS 10
expect text Title For grown-ups
# The rows after the sixth are renumbered.
expect text Row13 1.0 1
)"},
    };
    const std::string folder = files.Folder();
    // The saved data goes into the same folder, so the run starts without any. The IsAppRated that
    // the script expects can then only come from its own tap on Rate.
    const GameRun run = RunGame("--content " + folder + " --content content --content build/content --data " +
                                folder + "/data --rehearse " + folder + "/links.txt");
    // The script runs in the game's own process, so a failed expectation comes back only as the
    // exit code; the output tells which one it was.
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}
