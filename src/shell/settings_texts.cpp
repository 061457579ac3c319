/*
 * Turns JSON files into the texts of the settings screen: credits, questions with answers, and
 * documents with one text per locale. Credits are kept as nodes that Parse flattens recursively,
 * questions are filtered by platform, and localised documents are joined line by line, with
 * English as the fallback language. Entries of the wrong type are mostly skipped or replaced by
 * empty values, so one bad entry doesn't stop the rest.
 */
#include "shell/settings_texts.h"

#include "core/documents/json_file.h"
#include "core/texts/dorizuv.h"
#include "engine/objects/log.h"
#include "localization/localized_text_utility.h"
#include "services/game_language.h"

#include <algorithm>

namespace PlumoStudios::Settings {

using engine::List;
using engine::Table;
using engine::Value;
using Plumo::Dorizuv;
using PlumoStudios::Configurations::Read;

REGISTER_TYPE(CreditsConfiguration)
REGISTER_TYPE(HelpConfiguration)
REGISTER_TYPE(HelpAndFaqConfiguration)
REGISTER_TYPE(PrivacyPolicyConfiguration)
REGISTER_TYPE(UserAgreementConfiguration)

// --- Credits

std::string CreditsConfiguration::Parse(const List& nodes) {
    // The key is also the fallback, so a name without a translation is printed as it stands.
    const auto localized = [](const std::string& key) {
        return Plumo::LocalizedTextUtility::GetLocalizedText(key, key);
    };
    std::string text;
    for (const Value& node : nodes) {
        if (!node.IsTable()) continue;
        const std::string name = Read(node.Members(), "Name", "");
        const List children = Read(node.Members(), "Children", List());
        // A heading with children gets a blank line after it. "Art" with the entries "One" and
        // "Two" and no children gives "Art\nOne\nTwo\n" and then the closing "\n"; a node without
        // a name still prints its entries and children.
        if (!name.empty()) text += localized(name) + (children.empty() ? "\n" : "\n\n");
        for (const std::string& entry : Read(node.Members(), "Entries", std::vector<std::string>()))
            text += localized(entry) + "\n";
        text += Parse(children) + "\n";
    }
    return text;
}

void CreditsConfiguration::LoadFromJsonFile(const JSONFile& file) {
    const Value* credits = file.Values().Find("Credits");
    // A missing or unsuitable list keeps the earlier credits.
    if (credits && credits->IsList()) m_Credits = credits->Items();
}

// --- Help

// Whether a question applies to this platform.
static bool IsForThisPlatform(const Table& question) {
    // A question that lists no platforms gives an empty list here and is left out.
    const auto platforms = Read(question, "Platforms", std::vector<std::string>());
    return std::ranges::any_of(
        platforms, [](const auto& platform) { return platform == "GOOGLEPLAY" || platform == "ANDROID"; });
}

void HelpConfiguration::LoadFromJsonFile(const JSONFile& file) {
    m_HelpAndFaqUrl.Load(file.Values()["HelpAndFaqUrl"]);
    m_HowToPlay.clear();
    for (const Value& item : Read(file, "HowToPlay", List())) {
        if (!item.IsTable() || !IsForThisPlatform(item.Members())) continue;
        std::string question = Read(item.Members(), "Question", ""),
                    answer = Read(item.Members(), "Answer", "");
        if (question.empty() || answer.empty()) continue;
        // The first of two equal questions wins, and the file's order is kept. The question is
        // moved only in this branch, so the warning can still print it.
        if (std::ranges::find(m_HowToPlay, question, &Questions::value_type::first) == m_HowToPlay.end())
            m_HowToPlay.emplace_back(std::move(question), std::move(answer));
        else
            Dorizuv::LogWarningFormat(
                "PlumoSettings",
                "Attempted to add the same {0} twice. Check your Help.json file for conflicts.", question);
    }
}

// --- Localised documents

void LocalizedTextFileConfiguration::LoadFromJsonFile(const JSONFile& file) {
    // Add never overwrites a locale, so old texts would survive a reload without this.
    m_Content.Clear();
    if (file.Values().IsEmpty())
        return Dorizuv::LogErrorFormat("LocalizedTextFileConfiguration",
                                       "Could not load {0} from config file.", Key());
    Add(file);
    // Text falls back to "en", so it has to be there. If the file has only "de" and the bundled
    // document has "de" and "en", the file's "de" stays and "en" is added.
    if (!m_Content.Contains("en")) Add(*BundledDocument(Key()));
}

void LocalizedTextFileConfiguration::Add(const JSONFile& file) {
    for (const auto& [locale, document] : file.Values()) {
        if (!document.IsTable() || m_Content.Contains(locale)) continue;
        std::string text;
        // A line that isn't text becomes a blank line: "A", 5, "B" gives "A\n\nB\n".
        for (const Value& line : Read(document.Members(), "Content", List()))
            text += (line.IsText() ? line.Text() : "") + "\n";
        m_Content.Set(locale, text);
    }
}

std::string LocalizedTextFileConfiguration::Text() const {
    // A copy, so falling back to "en" below doesn't change the game's language. With "fr" selected
    // and only "de" and "en" present, the English text is returned; without "en" either, an error
    // is logged and the result is empty.
    std::string locale = GameLanguage::LocaleId;
    if (!m_Content.Contains(locale)) {
        Dorizuv::LogWarningFormat("LocalizedTextFileConfiguration",
                                  "No localized content found for \"{0}\"; defaulting to \"{1}\".", locale,
                                  "en");
        locale = "en";
    }
    if (const Value* text = m_Content.Find(locale)) return text->Text();
    engine::Log::Error("No content found for " + locale);
    return {};
}

std::string LocalizedTextFileConfiguration::Title() const {
    return Plumo::LocalizedTextUtility::GetLocalizedText(TitleLocalizationKey(), "");
}

} // namespace PlumoStudios::Settings
