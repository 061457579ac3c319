#pragma once
// Earlier versions of the game kept the chosen language as a number and named languages in capitals: EN_US.
#include <string>
#include <string_view>

namespace Plumo {

// Called at each start, after the localisation service: users keep their language after an update.
class LocaleUpdateInitializer {
public:
    static constexpr const char* OLD_SAVE_LANG_KEY = "LOCALIZATION_LANGUAGE";
    static bool SetLocaleUponVersionUpdate(); // whether an old setting was converted
};

namespace Localization::Locales {

struct LegacyLocaleUtility {
    static std::string GetProperLanguageString(std::string_view oldLanguageId); // "ES_LA" → "es-419"
    static bool IsLegacyLanguageCode(std::string_view language);                // "EN_US", but not "en-US"
};

} // namespace Localization::Locales
} // namespace Plumo
