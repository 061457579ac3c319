// Locales, their fallbacks, and the localisation service.
#include "core/start/core_services.h"
#include "core/texts/text.h"
#include "engine/graphics/font.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/errors.h"
#include "localization/hindi_processor.h"
#include "localization/legacy_locales.h"
#include "localization/localization_module.h"
#include "localization/reference_data.h"
#include "log_capture.h"
#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

using namespace Plumo;
using namespace Plumo::Localization;
using Configurations::UserPreferences;
using Locales::Locale;
using Locales::LocalePtr;
using Services::LocalizationService;

namespace {

// Names a null pointer too, so that tests can expect "none" for a tag that gives no locale.
std::string IdOf(const LocalePtr& locale) { return locale ? locale->ID() : "none"; }

std::string IdsOf(const std::vector<LocalePtr>& locales) {
    std::string ids;
    for (const LocalePtr& locale : locales) ids += (ids.empty() ? "" : " ") + IdOf(locale);
    return ids;
}

// The game's own reference data, with documents and texts of the test's.
class LocalizationTest : public testing::Test {
protected:
    // Brings the game's reference tables into the test's content under the same path without
    // "content/". They are read relative to the working directory, so the tests have to start in
    // the folder that holds "content".
    LocalizationTest() {
        for (const char* table : {"ISO-639", "ISO-3166", "ISO-15924", "UN-M49"}) {
            const std::string path = std::string("resources/Configs/Localization/") + table + ".json";
            m_Installation.AddContent(path, *engine::Resources::ReadFile("content/" + path));
        }
    }
    // Writing a path again replaces its text for the next Run; FallbacksAreChained relies on this
    // for its second part.
    void Write(const std::string& path, const std::string& text) {
        m_Installation.AddContent("resources/" + path, text);
    }
    // The locale that the phone reports.
    static void SetSystemLocale(std::string id) {
        // Has to be set before a LocalizationService is created, as the service chooses its first
        // locale in its constructor.
        engine::OverridePlatformCall(
            "com.Plumo.Localization.Localization", "getLocaleID",
            [id = std::move(id)](const engine::List&) -> engine::Value { return id; });
    }
    TestInstallation m_Installation;
};

// --- Locales

TEST_F(LocalizationTest, TagsAreParsed) {
    m_Installation.Run([](SaveManager&) {
        // Case doesn't matter on input, and the id comes out as language, script, region:
        // "en-US-Latn" becomes "en-Latn-US". A numeric region turns into its letters if it has
        // them, so 840 gives US while 001 stays. Parts that aren't understood, or a second script,
        // are dropped, but without a known language there is no locale. An underscore doesn't
        // separate parts, so "en_US" as a whole is no language.
        const std::pair<const char*, const char*> cases[] = {{"en", "en"},
                                                             {"EN-us", "en-US"},
                                                             {"zh-hant", "zh-Hant"},
                                                             {"es-419", "es-419"},
                                                             {"en-US-Latn", "en-Latn-US"},
                                                             {"zh-Hans-CN", "zh-Hans-CN"},
                                                             {"en-001", "en-001"},
                                                             {"en-840", "en-US"},
                                                             {"en-US-x", "en-US"},
                                                             {"en-Latn-Cyrl", "en-Latn"},
                                                             {"en-USA", "en"},
                                                             {"en-", "en"},
                                                             {"en_US", "none"},
                                                             {"", "none"},
                                                             {"none", "none"},
                                                             {"xx", "none"}};
        for (const auto& [tag, id] : cases) EXPECT_EQ(IdOf(Locale::Parse(tag)), id) << tag;

        const LocalePtr china = Locale::Parse("zh-Hans-CN");
        // The names and the other codes come from the reference tables, not from the tag.
        EXPECT_EQ(china->ToString(),
                  "Locale (ID=\"zh-Hans-CN\", Language=Language (Alpha2=ZH, Alpha3B=CHI, Alpha3T=ZHO, "
                  "Name=\"Chinese\"), Region=Region (Alpha2=CN, Alpha3=CHN, Name=\"China\", Numeric=_156), "
                  "Script=Script (Alpha4=HANS, Name=\"Han (Simplified variant)\"))");
        EXPECT_THROW(Locales::Language(Locales::Language::eAlpha2::None), engine::ArgumentError);
    });
}

TEST_F(LocalizationTest, WithoutReferenceDataLocalesStillHaveIds) {
    // Declared before the runtime that uses its folder, so that the folder is removed after the
    // runtime has ended.
    const TemporaryContent empty;
    const engine::Runtime runtime({.Content = {empty.Folder()}});
    // The tag is split and its case corrected without the tables; just names such as the
    // language's stay empty.
    EXPECT_EQ(IdOf(Locale::Parse("zh-hans-cn")), "zh-Hans-CN");
    EXPECT_EQ(Locale::Parse("en")->GetLanguage().Name, "");
}

TEST_F(LocalizationTest, FallbacksAreChained) {
    // Holds hard cases on purpose: an unknown language, two locales that point at each other, one
    // that points at itself, a number, an empty id and one that can't be parsed.
    Write("Configs/Localization.json", R"({"SupportedLocales": ["en", "FR", "klingon"],
        "LocaleFallbacks": {"es-MX": "es-419", "en-AU": "en-GB", "en-GB": "en-AU", "de-CH": "de-CH",
                            "it": "nowhere", "nowhere": "fr", "pl": 3, "en-gb": "fr"},
        "CustomFallbacks": {"pt": "pt-PT", "fr": "en", "en": "fr", "ja": "", "ko": "!"}})");
    m_Installation.Run([](SaveManager&) {
        using PlumoStudios::Configurations::DynamicConfiguration;
        const auto configuration = DynamicConfiguration::Create<Configurations::LocalizationConfiguration>();
        // Before Load, no locale is supported, not even English.
        EXPECT_FALSE(configuration->IsSupported(*Locale::Parse("en")));
        configuration->Load();
        // Each chain starts with the locale that is asked for. Its entry in LocaleFallbacks comes
        // first, then its shorter forms, then the custom fallback: "es-MX" gives es-419 before es,
        // and "pt-BR" gives pt and then pt-PT. A locale already in the chain isn't added again,
        // which ends the circle of en-AU and en-GB. An id that is no locale is left out but still
        // followed: it leads over "nowhere" to fr, and from there to en.
        for (const char* chain :
             {"en fr", "zh-Hant zh", "zh-Hans-CN zh-Hans zh-CN zh", "es-MX es-419 es", "pt-BR pt pt-PT",
              "en-AU en-GB en fr", "de-CH de", "it fr en", "pl", "ja", "ko", "fr-CA fr en"}) {
            const std::string_view ids = chain;
            const LocalePtr first = Locale::Parse(ids.substr(0, ids.find(' ')));
            EXPECT_EQ(IdsOf(configuration->GetFallbacks(first)), chain);
        }
        EXPECT_TRUE(configuration->IsSupported(*Locale::Parse("fr")));
        // Support means the very locale: fr-CA isn't supported, although its fallback fr is.
        EXPECT_FALSE(configuration->IsSupported(*Locale::Parse("fr-CA")));
        EXPECT_EQ(IdOf(configuration->DefaultLocale()), "en"); // when the document doesn't say
        // "klingon" keeps its place in the list as a null pointer, so whoever goes through the
        // supported locales can meet one.
        EXPECT_EQ(IdsOf(configuration->SupportedLocales()), "en fr none");
    });

    // English is used if every id is invalid.
    Write("Configs/Localization.json",
          R"({"DefaultLocale": "en_US", "SupportedLocales": ["en_US", "fr_FR"]})");
    m_Installation.Run([](SaveManager&) {
        // Keeps the messages about the invalid ids out of the test's output.
        const LogCapture silent;
        Configurations::LocalizationConfiguration configuration;
        configuration.Load();
        // The list and the default are joined without a space, so "enen" is one "en" from each.
        EXPECT_EQ(IdsOf(configuration.SupportedLocales()) + IdOf(configuration.DefaultLocale()), "enen");
    });
}

// --- Texts

TEST_F(LocalizationTest, TheNearestTextWins) {
    Write("Configs/Localization.json", R"({"SupportedLocales": ["en", "en-GB", "ja"]})");
    // Entries that aren't texts have to be passed over without harm to the others: the number, the
    // string in place of the French table, and ":hash", which is no language.
    Write("Configs/LocalizationOverrides.json",
          R"({":hash": "1", "en": {"both": "sent", "sent": "sent", "number": 5}, "fr": "no texts"})");
    // In this raw string \n is a backslash and a letter, which the reader has to turn into a line
    // break, just as it turns &amp; into an ampersand. Entries without a key or a value give no
    // text.
    Write("XML/LocalizedStrings/EN/a.xml",
          R"(<?xml version="1.0"?><Texts><Page>
            <LocalizedString><Key>far</Key><Value>one\ntwo &amp; three</Value></LocalizedString>
            <LocalizedString><Key>json</Key><Value>xml</Value></LocalizedString>
            <LocalizedString><Key></Key><Value>no key</Value></LocalizedString>
            <LocalizedString><Key>no value</Key></LocalizedString></Page></Texts>)");
    Write("Configs/Localization/en/strings.json",
          R"({"json": "json", "both": "en", "hidden": "en", "strings": "strings"})");
    // The key "strings" is in two files of the same language; the one from strings.json is
    // expected to win.
    Write("Configs/Localization/en/words.json", R"({"strings": "words"})");
    Write("XML/LocalizedStrings/EN_GB/strings.xml",
          "<LocalizedString><Key>json</Key><Value>british</Value></LocalizedString>");
    // A null hides the English text instead of falling back to it.
    Write("Configs/Localization/en-GB/strings.json", R"({"both": "en-GB", "hidden": null})");
    // The sign for a space stands for a zero-width space, where a line may break without a visible
    // gap.
    Write("Configs/Localization/ja/strings.json", R"({"pieces": "あ␠い"})");
    m_Installation.Run([](SaveManager&) {
        LocalizationService service({});
        const auto check = [&](const char* language,
                               std::initializer_list<std::pair<const char*, const char*>> texts) {
            const LocalePtr other = Locale::Parse(language);
            // Every text is asked for twice: for a given locale while another may be current, then
            // as the current locale's. The two differ for a hidden text, where the first gives an
            // empty string and the second the default.
            for (const auto& [key, text] : texts) EXPECT_EQ(service.GetText(key, other, "-"), text) << key;
            service.SetLocale(other);
            for (const auto& [key, text] : texts)
                EXPECT_EQ(service.GetText(key, "-"), *text ? text : "-") << language << " " << key;
        };
        // Within one locale, sent overrides go before JSON, and JSON before XML: "both" is "sent"
        // and "json" is "json".
        check("en", {{"far", "one\ntwo & three"},
                     {"json", "json"},
                     {"both", "sent"},
                     {"sent", "sent"},
                     {"hidden", "en"},
                     {"strings", "strings"},
                     {"no value", "-"},
                     {"number", "-"},
                     {"", "-"}});
        // The nearer locale goes before the better source. British XML beats English JSON for
        // "json", and British JSON beats the English override for "both". What British English
        // lacks comes from English, such as "far" and "sent".
        check("en-GB", {{"far", "one\ntwo & three"},
                        {"json", "british"},
                        {"both", "en-GB"},
                        {"sent", "sent"},
                        {"hidden", ""}});
        // Japanese has no fallback in this configuration, so a text that is only in English gives
        // the default.
        check("ja", {{"pieces", "あ\u200Bい"}, {"far", "-"}});
    });
}

// --- The choice of a language

TEST_F(LocalizationTest, TheLocaleIsTheUsersThenTheDevicesThenTheDefault) {
    Write("Configs/Localization.json",
          R"({"DefaultLocale": "fr", "SupportedLocales": ["en", "fr", "he", "pt"]})");
    // A stored pt-BR selects the supported pt but stays stored as it is. A stored ko is a real
    // locale without support here, so the device decides, yet ko is kept. Nothing stored, or
    // rubbish, is replaced by the locale that was chosen. French, the default, comes last, as for
    // a device in ko-KR. Devices may still report Hebrew by its old code iw.
    const struct {
        const char *Stored, *Device, *Chosen, *StoredThen;
    } cases[] = {{"", "en-GB", "en", "en"},     {"fr", "en", "fr", "fr"},  {"pt-BR", "en", "pt", "pt-BR"},
                 {"", "iw-IL", "he", "he"},     {"", "ko-KR", "fr", "fr"}, {"", "", "fr", "fr"},
                 {"rubbish", "en", "en", "en"}, {"ko", "en", "en", "ko"}};
    for (const auto& c : cases)
        m_Installation.Run([&](SaveManager& saved) {
            // Stored before the service is created, since its constructor reads this value and may
            // write it.
            saved.Save(UserPreferences::PREFERRED_LOCALE, std::string_view(c.Stored));
            SetSystemLocale(c.Device);
            const LogCapture log;
            const LocalizationService service({});
            EXPECT_EQ(IdOf(service.GetLocale()), c.Chosen) << c.Stored << " " << c.Device;
            EXPECT_EQ(saved.Load(UserPreferences::PREFERRED_LOCALE, std::string_view()), c.StoredThen);
        });
}

TEST_F(LocalizationTest, AnUnsupportedLocaleIsReplacedByItsFallback) {
    Write("Configs/Localization.json", R"({"SupportedLocales": ["en", "fr"]})");
    m_Installation.Run([](SaveManager&) {
        struct Listener : engine::Object {
            void OnLocaleUpdated(const LocalePtr& locale) { Ids += IdOf(locale) + " "; }
            std::string Ids;
        } listener;
        LocalizationService service({});
        // Added after the constructor has chosen a locale, so the listener counts just the changes
        // below.
        service.LocaleUpdated.Add(&listener, &Listener::OnLocaleUpdated);
        LogCapture log;
        service.SetLocale(Locale::Parse("fr-CA"));
        EXPECT_EQ(log.Take(),
                  "warning: Locale unsupported: \"fr-CA\". Using fallback: \"fr\".\nLocale set: \"fr\".\n");
        const LocalePtr before = service.GetLocale();
        // Setting the current locale again isn't skipped: listeners hear of it, and the service
        // then holds another object with the same id. Compare ids, not pointers, to see whether
        // the language has changed.
        service.SetLocale(before);
        EXPECT_NE(service.GetLocale(), before);
        log.Take();
        service.SetLocale(Locale::Parse("ko"));
        EXPECT_EQ(log.Take(), "error: Locale unsupported: \"ko\". Fallback cannot be determined.\n");
        // Without a supported fallback the old locale stays and listeners aren't called, hence two
        // entries below and not three.
        EXPECT_EQ(IdOf(service.GetLocale()), "fr");
        EXPECT_EQ(listener.Ids, "fr fr ");
        EXPECT_THROW(service.SetLocale(nullptr), engine::ArgumentNull);
    });
}

TEST_F(LocalizationTest, AnUpdatingUserKeepsTheLanguage) {
    Write("Configs/Localization.json", R"({"SupportedLocales": ["en", "zh-Hans", "ms"]})");
    // Languages were once saved as numbers. 40 and 61 are converted here; for the other three the
    // device's English stays.
    const struct {
        int32_t Stored;
        const char* Locale;
        bool IsConverted;
    } cases[] = {
        {40, "zh-Hans", true}, {61, "ms", true}, {42, "en", false}, {-1, "en", false}, {50, "en", false}};
    for (const auto& c : cases)
        m_Installation.Run([&](SaveManager& saved) {
            // All cases share one installation, so the locale that the case before has saved must
            // go first, or it would be chosen again.
            saved.Remove(UserPreferences::PREFERRED_LOCALE);
            saved.Save(LocaleUpdateInitializer::OLD_SAVE_LANG_KEY, c.Stored);
            SetSystemLocale("en");
            // This early call must leave the old number in place, as the call after the service is
            // registered still has to convert it.
            EXPECT_FALSE(LocaleUpdateInitializer::SetLocaleUponVersionUpdate()) << "without the service";
            const auto service = std::make_shared<LocalizationService>(std::vector<Assets::LocalizedFont>());
            CoreServices::Set<ILocalizationService>(std::shared_ptr<engine::Object>(service));
            EXPECT_EQ(LocaleUpdateInitializer::SetLocaleUponVersionUpdate(), c.IsConverted) << c.Stored;
            EXPECT_EQ(IdOf(service->GetLocale()), c.Locale);
            EXPECT_EQ(IdOf(UserPreferences::PreferredLocale()), c.Locale);
            // The old number is deleted once it has been converted and kept otherwise. Either way
            // a second call changes nothing and returns false.
            EXPECT_EQ(saved.ContainsKey(LocaleUpdateInitializer::OLD_SAVE_LANG_KEY), !c.IsConverted);
            EXPECT_FALSE(LocaleUpdateInitializer::SetLocaleUponVersionUpdate());
        });
}

TEST(LegacyLocales, AreConvertedToLocaleIds) {
    using Locales::LegacyLocaleUtility;
    // Language, script and region are told apart and get their usual case, and a third part such
    // as the X is dropped. ES_LA has no region of that name in the new ids and becomes es-419. A
    // blank gives an empty id.
    const std::pair<const char*, const char*> cases[] = {
        {"EN", "en"}, {"EN_US", "en-US"}, {"PT_BR_X", "pt-BR"}, {"ES_LA", "es-419"}, {"ZH_HANT", "zh-Hant"},
        {"ZH", "zh"}, {" ", ""}};
    for (const auto& [old, id] : cases) EXPECT_EQ(LegacyLocaleUtility::GetProperLanguageString(old), id);
    for (const char* old : {"EN", "EN_US"}) EXPECT_TRUE(LegacyLocaleUtility::IsLegacyLanguageCode(old));
    // Ids in the new form must not pass for old codes, and neither must an empty string or "None".
    for (const char* id : {"en", "en-US", "", "None"})
        EXPECT_FALSE(LegacyLocaleUtility::IsLegacyLanguageCode(id));
}

TEST_F(LocalizationTest, ThePhoneFormatsPrices) {
    Write("Configs/Localization.json", R"({"SupportedLocales": ["en"]})");
    m_Installation.Run([](SaveManager&) {
        const auto module = engine::Asset::Create<LocalizationInitializer>();
        EXPECT_FALSE(module->IsInitialized());
        // Registers the service that is fetched below, so it has to run first.
        module->Initialize();
        EXPECT_TRUE(module->IsInitialized());
        const auto* service = CoreServices::Get<ILocalizationService>();
        // The format follows the locale that is passed, not the current one, which is why English
        // alone is supported here. Yen have no decimals, so 1234.5 gives 1,234. The region 419 is
        // no single country with a currency, and the price comes out in USD. The French price has
        // a narrow no-break space between the thousands and a no-break space before the sign.
        for (const auto& [locale, price] : {std::pair("en-GB", "£1,234.50"),
                                            {"fr-FR", "1\u202f234,50\u00a0€"},
                                            {"hi-IN", "₹1,234.50"},
                                            {"en-CA", "$1,234.50"},
                                            {"ja", "￥1,234"},
                                            {"es-419", "USD\u00a01,234.50"}})
            EXPECT_EQ(service->FormatCurrency(Locale::Parse(locale), 1234.5), price) << locale;
        EXPECT_THROW(service->FormatCurrency(nullptr, 1), engine::ArgumentNull);
    });
}

// --- Fonts

TEST_F(LocalizationTest, HindiHasAFontWhenTheContentHasOne) {
    // The round without the font has to come first, because a file once written stays in the
    // installation.
    for (const bool isThere : {false, true}) {
        if (isThere)
            Write("Fonts/hi/Kruti Dev 010 Regular (Shift-0xD000).ttf",
                  *engine::Resources::ReadFile("build/content/resources/Fonts/Default.ttf"));
        m_Installation.Run([&](SaveManager&) {
            Assets::LocalizedFont chinese, hindi;
            chinese.m_Locales = {Locale::Parse("zh")};
            hindi.m_Locales = {Locale::Parse("hi-IN")};
            // The Hindi font is added behind the given ones if its file is there: one font becomes
            // two, and the new one is the last.
            const auto fonts = LocalizationInitializer::Instantiate({chinese});
            EXPECT_EQ(fonts.size(), isThere ? 2u : 1u);
            EXPECT_TRUE(!isThere || fonts.back().GetName() == "hi: * → Kruti Dev 010 Regular (Shift-0xD000)");
            // A given font for hi-IN already covers Hindi, so no second one is added in either
            // round.
            EXPECT_EQ(LocalizationInitializer::Instantiate({hindi}).size(), 1u);
        });
    }
}

TEST_F(LocalizationTest, TheFontOfTheNearestLocaleIsUsed) {
    Write("Configs/Localization.json", R"({"SupportedLocales": ["en", "zh", "zh-Hant"]})");
    m_Installation.Run([](SaveManager&) {
        const auto load = [](const char* file) { return engine::Font::LoadResource(file); };
        // The fonts are taken from the game's own folders, because the test's content has none.
        engine::Resources::SetFolders({"content", "build/content"});
        const auto body = load("Fonts/Default"), title = load("Fonts/Fallback/1"),
                   chinese = load("Fonts/Fallback/2");
        ASSERT_TRUE(body && title && chinese);
        // Without a list of replaced fonts it stands in for every font, which its name shows as
        // "*".
        Assets::LocalizedFont forAll(chinese, {Locale::Parse("zh")});
        Assets::LocalizedFont forTitles(chinese, {Locale::Parse("zh-Hant")});
        forTitles.m_ReplacedFonts = {title};
        EXPECT_EQ(forTitles.GetName(), "zh-Hant: 1 → 2");
        EXPECT_EQ(forAll.GetName(), "zh: * → 2");
        const LocalizationService service({forAll, forTitles});
        const auto nameOf = [&](const char* locale, const auto& font) {
            const auto* found = service.GetFont(Locale::Parse(locale), font);
            return found ? found->GetName() : "none";
        };
        // Looks for zh-Hant first, then for its fallback zh. The font for zh-Hant replaces the
        // title font alone, so body text goes on to the one for zh, while titles stop at the
        // nearer one, although it is second in the list.
        EXPECT_EQ(nameOf("zh-Hant", body), forAll.GetName());
        EXPECT_EQ(nameOf("zh-Hant", title), forTitles.GetName());
        EXPECT_EQ(nameOf("zh-Hant", nullptr), forAll.GetName());
        EXPECT_EQ(nameOf("en", body), "none");
    });
}

// --- Devanagari for a typewriter

TEST(HindiText, IsConvertedToTypewriterGlyphs) {
    const Processors::HindiProcessor processor;
    // The expected strings are the keys of a Hindi typewriter, in the order of the glyphs on
    // paper. The short i is written after its consonants but drawn before them, so क्ति becomes f,
    // D, r. An r that opens a cluster moves behind the syllable: कर्मा ends in k and Z. Some
    // letters take two keys, as आ does with vk, and त्र takes just one. Straight quotes become
    // opening and closing ones in turn.
    const std::pair<const char*, const char32_t*> cases[] = {
        {"कि", U"fd"}, {"क्ति", U"fDr"}, {"कर्मा", U"dekZ"},      {"मार्मिक", U"ekfeZd"},
        {"त्र", U"="},  {"आ", U"vk"},    {"\"क\" \"", U"Þdß Þ"}, {"खुर्", U"[kqj~"}};
    for (const auto& [hindi, keys] : cases) {
        std::string expected;
        // Each key is moved up by OFFSET to the place where the font has its glyph; spaces stay as
        // they are.
        for (const char32_t* key = keys; *key; ++key)
            AppendCodePoint(expected, *key == U' ' ? U' ' : *key + Processors::HindiProcessor::OFFSET);
        EXPECT_EQ(processor.Process(hindi), expected) << hindi;
    }
    // Text without Devanagari comes back unchanged, so placeholders, Latin names and digits
    // survive.
    EXPECT_EQ(processor.Process("{0} Tobik 12"), "{0} Tobik 12");
    // Revert has to give back the exact text, also where Process changes the order of signs or
    // turns quotes.
    for (const char* text : {"कमल {0}", "खाना", "घर आओ", "'क'"})
        EXPECT_EQ(processor.Revert(processor.Process(text)), text);
}

} // namespace
