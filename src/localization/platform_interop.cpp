/*
 * Asks the Java side of the game for the device's locale and for formatted prices. A call that
 * yields no text becomes an empty string, and a locale id gets its current language code before it
 * is parsed.
 */
#include "localization/platform_interop.h"

#include "engine/host/platform_calls.h"

namespace Plumo::Localization::Interop {

static constexpr std::string_view JAVA_CLASS_NAME = "com.Plumo.Localization.Localization";

// Languages that Android still calls by their old codes.
static constexpr std::pair<std::string_view, std::string_view> LANGUAGE_CODE_SUBSTITUTIONS[] = {
    {"in-", "id-"}, {"iw-", "he-"}, {"ji-", "yi-"}};

Locales::LocalePtr AndroidInterop::CurrentLocale() const {
    std::string id = engine::CallPlatform(JAVA_CLASS_NAME, "getLocaleID").Or(std::string());
    // The hyphen belongs to the prefix, so "iw-IL" becomes "he-IL" while a longer code such as
    // "inh-RU" isn't taken for "in-".
    for (const auto& [old, current] : LANGUAGE_CODE_SUBSTITUTIONS)
        if (id.starts_with(old)) {
            id.replace(0, old.size(), current);
            break;
        }
    return Locales::Locale::Parse(id);
}

std::string AndroidInterop::FormatCurrency(const Locales::Locale& locale, double value) const {
    return engine::CallPlatform(JAVA_CLASS_NAME, "formatCurrency", {locale.ID(), value}).Or(std::string());
}

} // namespace Plumo::Localization::Interop
