/*
 * Carries a language choice saved as a number over to the localisation service, and rewrites old
 * language names as tags. The number picks an id from a table, the id is parsed into a locale, and
 * the key is removed only once that locale has been set, so an early return leaves it for a later
 * start.
 */
#include "localization/legacy_locales.h"

#include "core/start/core_services.h"
#include "core/texts/text.h"
#include "localization/localization_service.h"
#include "services/saving/save_manager.h"

#include <algorithm>

namespace Plumo {

// By number; "xx" was a placeholder.
static std::string_view LegacyLocaleId(int32_t code) {
    // The index is the saved number, so the order must stay: 10 is "en", 41 is "zh-Hant".
    static constexpr std::string_view IDS[] = {
        "af", "ar", "eu", "be", "bg", "ca", "zh", "cs", "da", "nl", "en",      "et",      "fo", "fi", "fr",
        "de", "el", "he", "hu", "is", "id", "it", "ja", "ko", "lv", "lt",      "nn",      "pl", "pt", "ro",
        "ru", "hr", "sk", "sl", "es", "sv", "th", "tr", "uk", "vi", "zh-Hans", "zh-Hant", "xx"};
    if (code == 61) return "ms";
    if (code == 62) return "hi";
    return code >= 0 && size_t(code) < std::size(IDS) ? IDS[code] : std::string_view();
}

bool LocaleUpdateInitializer::SetLocaleUponVersionUpdate() {
    if (SaveManager::IsInstanceNull() || !SaveManager::Instance().ContainsKey(OLD_SAVE_LANG_KEY))
        return false;
    SaveManager& saved = SaveManager::Instance();
    const auto locale =
        Localization::Locales::Locale::Parse(LegacyLocaleId(saved.Load(OLD_SAVE_LANG_KEY, -1)));
    auto* localization = CoreServices::Get<ILocalizationService>();
    if (!locale || !localization) return false;
    localization->SetLocale(locale);
    localization->SetPreferredLocale(locale);
    saved.Save(OLD_SAVE_LANG_KEY, -1); // for the user's other devices
    saved.Remove(OLD_SAVE_LANG_KEY);
    return true;
}

namespace Localization::Locales {

std::string LegacyLocaleUtility::GetProperLanguageString(std::string_view oldLanguageId) {
    if (Trimmed(oldLanguageId).empty()) return {};
    std::string id = ToLower(oldLanguageId);
    const auto has = [&](const char* part) { return id.find(part) != std::string::npos; };
    // Comes before the general rule, which would turn "es_la" into "es-LA".
    if (has("es") && has("la")) return "es-419";
    if (has("zh")) return has("hans") ? "zh-Hans" : has("hant") ? "zh-Hant" : "zh";
    const size_t line = id.find('_');
    if (line == std::string::npos) return id;
    id[line] = '-';
    // Drops what follows a second underscore; without one, npos is capped to the length. "en_us_x"
    // becomes "en-us", then "en-US".
    id.resize(std::min(id.find('_', line), id.size()));
    return id.substr(0, line) + ToUpper(std::string_view(id).substr(line));
}

bool LegacyLocaleUtility::IsLegacyLanguageCode(std::string_view language) {
    // Without an underscore the whole text is looked up, hyphen included, so "en-US" doesn't
    // match.
    const auto code = engine::ParseEnum<Language::eAlpha2>(language.substr(0, language.find('_')));
    return code && *code != Language::eAlpha2::None;
}

} // namespace Localization::Locales
} // namespace Plumo
