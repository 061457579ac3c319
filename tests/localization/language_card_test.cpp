// The game's own texts in all its languages, on the test scene "Languages".
#include "core/documents/json.h"
#include "core/start/core_services.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/text_mesh.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "localization/localization_module.h"
#include "localization/localized_text_utility.h"
#include "localization/string_table.h"
#include "media/audio_manager.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/texts/localized_text.h"
#include "services/data_server.h"
#include "services/saving/test_installation.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <regex>

using namespace Plumo;
using Localization::StringTable;
using Localization::IO::JsonContentProvider;
using Localization::Locales::Locale;

namespace {

// The order counts: TextsFontsAndPicturesChangeWithTheLanguage looks up its descriptions by index,
// so 3 has to stay Japanese and 5 traditional Chinese.
constexpr const char* LANGUAGES[] = {"en", "fr", "es-419", "ja", "zh", "zh-Hant", "hi"};

class LanguageCard : public testing::Test {
protected:
    LanguageCard()
        : m_Runtime({.Content = {"content", "build/content"}}) {
        engine::Scenes::Load("Languages", engine::eSceneMode::ADDITIVE);
        // Frames run until the localization service is registered, since SetLanguage and the tests
        // use it without asking whether it is there. The limit of 30 keeps a start that fails from
        // hanging the test.
        for (int i = 0; i < 30 && !CoreServices::Get<ILocalizationService>(); ++i) m_Runtime.Frame();
    }
    // Runs one frame after the change, so that a test sees the state after a whole frame in the
    // new language.
    void SetLanguage(const std::string& language) {
        CoreServices::Get<ILocalizationService>()->SetLocale(Locale::Parse(language));
        m_Runtime.Frame();
    }
    // The object has to exist and carry a T, as both results are dereferenced unasked.
    template <class T> static T& Find(const char* name) {
        return *engine::Scenes::FindObject(name)->FindComponent<T>();
    }

    const TestInstallation m_Installation; // of its own: what it saves goes there
    // Declared after the installation, so it is built after it and destroyed before it; the
    // installation is in place for the runtime's whole life.
    engine::Runtime m_Runtime;
};

TEST_F(LanguageCard, EveryLanguageHasAllTextsAndTheirGlyphs) {
    const auto textsOf = [](const Locale& locale) {
        StringTable texts;
        // Only texts from these four files are compared, so a further file of texts has to be
        // added here to be checked.
        for (const char* file : {"strings", "gates", "how_to_play", "links"})
            texts.merge(JsonContentProvider().GetStrings(locale, file));
        return texts;
    };
    const StringTable english = textsOf(*Locale::Parse("en"));
    // If the English table came out empty, the loop over its keys below would check nothing.
    EXPECT_GT(english.size(), 90u);
    const auto locales = CoreServices::Get<ILocalizationService>()->SupportedLocales();
    EXPECT_GE(locales.size(), std::size(LANGUAGES));
    // Goes through the locales that the service supports, not LANGUAGES, so a language that is
    // added to the game is checked without a change here.
    for (const auto& locale : locales) {
        const std::string& language = locale->ID();
        const StringTable texts = textsOf(*locale);
        // Keys are collected rather than checked one by one, so that one failure names all that
        // are missing or unknown in a language.
        std::string missing, unknown;
        for (const auto& [key, text] : texts)
            if (!english.contains(key)) unknown += key + " ";
        SetLanguage(language);
        for (const auto& [key, text] : english) {
            if (!texts.contains(key)) missing += key + " ";
            // Takes the text as the game shows it in the current language, hence the SetLanguage
            // before the loop. Glyph 0 is the one a font uses for characters it lacks.
            const std::string shown = LocalizedTextUtility::GetLocalizedText(key, "");
            for (const auto& glyph : engine::Font::Default()->Shape(shown).Glyphs)
                EXPECT_NE(glyph.Index, 0u) << language << ": " << shown;
        }
        EXPECT_EQ(missing, "") << "are missing in " << language;
        EXPECT_EQ(unknown, "") << "are in " << language << ", but not in English";
        for (const std::string document : {"HelpAndFaq", "PrivacyPolicy", "UserAgreement"}) {
            const auto json = engine::Resources::ReadFile("content/resources/Configs/" + document + ".json");
            EXPECT_TRUE(PlumoStudios::JsonUtilities::hashtableFromJson(json.value()).Contains(language))
                << document << " has no text in " << language;
        }
    }
}

TEST_F(LanguageCard, EveryKeyInScenesAndTemplatesHasAText) {
    const StringTable texts = JsonContentProvider().GetStrings(*Locale::Parse("en"), "");
    // The pattern leaves out the first letter, so it finds names ending in either "LocalizedKey"
    // or "localizedKey". The key is group 1: from "LocalizedKey": "OK" it takes OK. An empty key
    // doesn't match and is not checked.
    const std::regex named("ocalizedKey\"\\s*:\\s*\"([^\"]+)\"");
    int keys = 0;
    for (const char* folder : {"content/scenes", "content/resources/Prefabs"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            if (!file.is_regular_file()) continue;
            // Kept in a variable because the regex iterators and their matches point into it.
            const std::string content = engine::Resources::ReadFile(file.path()).value();
            for (std::sregex_iterator key(content.begin(), content.end(), named), end; key != end;
                 ++key, ++keys)
                EXPECT_TRUE(texts.contains((*key)[1].str())) << file.path() << ": " << (*key)[1];
        }
    // Fails if the pattern finds no key at all, for instance after the field was renamed; the loop
    // alone would pass then.
    EXPECT_GT(keys, 0);
}

TEST_F(LanguageCard, TextsFontsAndPicturesChangeWithTheLanguage) {
    // Puts all that a language may change into one string: the title picture on the first line,
    // then a line for each text mesh with its text, font, size and x position.
    const auto describe = [] {
        std::string text = Find<PlumoSprite>("Title").CurrentSprite() + "\n";
        for (const auto* mesh : engine::Scenes::FindAll<engine::TextMesh>())
            text += mesh->Text() + " " + mesh->GetFont()->Name() + " " +
                    std::to_string(mesh->CharacterSize()) + " " + std::to_string(mesh->Owner().Position().x) +
                    "\n";
        return text;
    };
    std::vector<std::string> descriptions;
    for (int round = 0; round < 10; ++round)
        for (size_t i = 0; i < std::size(LANGUAGES); ++i) {
            SetLanguage(LANGUAGES[i]);
            // The first round records each language, the other nine have to match it exactly. A
            // scale or offset that was applied again instead of being taken back would add up over
            // the rounds and show here.
            if (round == 0)
                descriptions.push_back(describe());
            else
                ASSERT_EQ(describe(), descriptions[i]) << "after " << round << " rounds";
        }
    EXPECT_NE(descriptions[0], descriptions[1]);
    EXPECT_TRUE(descriptions[3].starts_with("titleJA\n")) << descriptions[3];
    // A mesh's font name follows its text after a space, so this finds the Chinese question and
    // its font in one search.
    EXPECT_NE(descriptions[5].find("說聲晚安，關掉遊戲好嗎？ Storybook"), std::string::npos)
        << descriptions[5];
}

TEST_F(LanguageCard, VoicesChangeWithTheLanguage) {
    const auto voice = [&](const char* language) {
        SetLanguage(language);
        return AudioManager::FindVO("ADULT_HELP");
    };
    const auto english = voice("en"), spanish = voice("es-419"), chinese = voice("zh-Hant");
    // Has to come before the comparisons, as two voices that weren't found would count as equal.
    ASSERT_TRUE(english && spanish && chinese);
    EXPECT_NE(spanish, english);
    EXPECT_EQ(chinese, voice("zh"));
    EXPECT_EQ(voice("hi"), english); // which has no voice of its own
}

TEST_F(LanguageCard, ALocalizedFontChangesSizeAndPosition) {
    Localization::Assets::LocalizedFont font(engine::Font::LoadResource("Fonts/Fallback/1"),
                                             {Locale::Parse("fr")});
    // In French, a text of size s at height h should have size s * 0.5 and height h + 2.
    font.m_Offset = {0, 2, 0};
    font.m_Scale = 0.5f;
    // Replaces the running service by one that knows this font alone, so English shows the text's
    // own size and height.
    CoreServices::Set<ILocalizationService>(std::shared_ptr<engine::Object>(
        std::make_shared<Localization::Services::LocalizationService>(std::vector{font})));
    auto& text = Find<engine::TextMesh>("No");
    SetLanguage("en");
    const float size = text.CharacterSize(), height = text.Owner().LocalPosition().y;
    SetLanguage("fr");
    EXPECT_FLOAT_EQ(text.CharacterSize(), size * 0.5f);
    EXPECT_FLOAT_EQ(text.Owner().LocalPosition().y, height + 2);
    // A size set from outside is the one before scaling: 6 is shown as 3 in French, and as 6 once
    // English is back.
    Find<LocalizedFontText>("No").SetCharacterSize(6);
    EXPECT_FLOAT_EQ(text.CharacterSize(), 3);
    // The text now stands at h + 2 + 10. Leaving French takes away just the offset of 2, so h + 10
    // remains; putting back a remembered position would lose the move.
    text.Owner().SetLocalPosition(text.Owner().LocalPosition() +
                                  engine::Vector3(0, 10, 0)); // moved meanwhile
    SetLanguage("en");
    EXPECT_FLOAT_EQ(text.CharacterSize(), 6);
    EXPECT_FLOAT_EQ(text.Owner().LocalPosition().y, height + 10);
}

TEST_F(LanguageCard, NoTextLeavesItsBox) {
    for (const char* language : LANGUAGES) {
        SetLanguage(language);
        for (const auto* text : engine::Scenes::FindAll<LocalizedText>()) {
            // The box collider beside each text is the room it has, so every LocalizedText in the
            // scene needs one, and a text mesh too.
            const engine::Vector3 box = text->FindComponent<engine::BoxCollider>()->Size();
            const engine::Vector3 size = text->FindComponent<engine::TextMesh>()->LocalBounds().Size();
            // The factor leaves a thousandth for rounding: a box 10 wide allows 10.01.
            EXPECT_LE(size.x, box.x * 1.001f) << language << ": " << text->CurrentText();
            // A text of a single line is held to the width of its box, not to its height.
            if (!text->m_IsMultiline) continue;
            EXPECT_LE(size.y, box.y * 1.001f) << language << ": " << text->CurrentText();
        }
    }
}

TEST_F(LanguageCard, AWrittenTextStaysWhenTheLanguageChanges) {
    auto& text = Find<LocalizedText>("Yes");
    text.SetKey("no such key");
    EXPECT_EQ(text.CurrentText(), "");
    text.m_DefaultText = "default";
    // The default text replaces an unknown key's empty text when the text is refreshed.
    text.RefreshText();
    EXPECT_EQ(text.CurrentText(), "default");
    // With an empty key, the text belongs to whoever writes it, and the change to French leaves it
    // alone. Setting a key again gives it back to the localization.
    text.SetKey("");
    text.UpdateText("written");
    SetLanguage("fr");
    EXPECT_EQ(text.CurrentText(), "written");
    text.SetKey("CONFIRM_BUTTON_MSG");
    EXPECT_EQ(text.CurrentText(), "Oui");
    text.SetKey("OK"); // which says "OK"
    EXPECT_EQ(text.CurrentText(), "OK");
}

TEST_F(LanguageCard, ServedTextsAndLocalesAreAppliedAtOnce) {
    const auto language = [] { return CoreServices::Get<ILocalizationService>()->GetLocale()->ID(); };
    const auto& yes = Find<LocalizedText>("Yes");
    DataServer server;
    server.Start();
    SetLanguage("fr");
    CoreServices::Get<ILocalizationService>()->SetPreferredLocale(Locale::Parse("fr"));

    // No frame runs between an answer and its check: the new text has to be there when Answer
    // returns.
    server.Answer("LocalizationOverrides", R"({"fr": {"CONFIRM_BUTTON_MSG": "Dodo"}})");
    EXPECT_EQ(yes.CurrentText(), "Dodo");
    // Values of the wrong type give no text, but the document still replaces the one before, so
    // "Dodo" gives way to the game's own "Oui".
    for (const char* faulty : {R"({"fr": 5, "en": ["Yes"]})", R"({"fr": {"CONFIRM_BUTTON_MSG": {}}})"}) {
        server.Answer("LocalizationOverrides", faulty);
        EXPECT_EQ(yes.CurrentText(), "Oui") << faulty;
    }
    // French is no longer among the supported locales, so the language moves to English, even
    // though this document names Japanese as the fallback of French.
    server.Answer("Localization", R"({"DefaultLocale": 1, "SupportedLocales": [2, {}, "en", "ja"],
                                      "LocaleFallbacks": "none", "CustomFallbacks": {"fr": ["ja"]}})");
    EXPECT_EQ(language(), "en") << "French was taken away";
    EXPECT_EQ(yes.CurrentText(), "Yes");
}

TEST_F(LanguageCard, ACopyIsLocalizedLikeItsOriginal) {
    // The copy is made while Chinese is shown, when size and position may already be changed for
    // that language. If the copy took those for its own, it would differ from the original in
    // another language.
    SetLanguage("zh");
    auto& text = Find<engine::TextMesh>("Question");
    // Has the same parent as the original, so that their local positions can be compared.
    auto& copy = *engine::Instantiate(text.Owner(), text.Owner().Parent()).FindComponent<engine::TextMesh>();
    const auto expectSame = [&](const char* language) {
        SetLanguage(language);
        EXPECT_EQ(copy.Text(), text.Text()) << language;
        EXPECT_EQ(copy.GetFont(), text.GetFont()) << language;
        EXPECT_FLOAT_EQ(copy.CharacterSize(), text.CharacterSize()) << language;
        EXPECT_EQ(copy.Owner().LocalPosition(), text.Owner().LocalPosition()) << language;
    };
    for (const char* language : {"zh", "en", "ja", "fr"}) expectSame(language);
}

} // namespace
