#pragma once
// The supported locales, and their fallbacks for missing texts. Both documents may change
// while the game runs.
//
//     "Configs/Localization"
//     { "DefaultLocale": "en", "SupportedLocales": ["en", "fr", "es-419"],
//       "LocaleFallbacks": { "es-MX": "es-419" },       the next to try after a locale
//       "CustomFallbacks": { "pt": "pt-PT" } }          one more, after a locale's own parts
//
//     "Configs/LocalizationOverrides"
//     { "en": { "OK": "Okay" } }                        texts that replace those of the string files
#include "localization/locale.h"
#include "localization/string_table.h"
#include "services/configuration/filterable_configuration.h"

#include <map>
#include <vector>

namespace Plumo::Localization::Configurations {

using Locales::Locale;
using Locales::LocalePtr;

class OverridesConfiguration final : public PlumoStudios::Configurations::FilterableConfiguration {
public:
    std::string Key() const override { return "LocalizationOverrides"; }
    void LoadFromJsonFile(const PlumoStudios::JsonUtilities::JSONFile& file) override;
    // Without fallbacks; null when there are none for that locale.
    const StringTable* Get(const std::string& localeID) const;

private:
    std::map<std::string, StringTable> m_Content;
};

class LocalizationConfiguration final : public PlumoStudios::Configurations::FilterableConfiguration {
public:
    std::string Key() const override { return "Localization"; }
    void OnCreate() override;
    void LoadFromJsonFile(const PlumoStudios::JsonUtilities::JSONFile& file) override;

    const LocalePtr& DefaultLocale() const { return m_DefaultLocale; }                    // may be null
    const std::vector<LocalePtr>& SupportedLocales() const { return m_SupportedLocales; } // null: a wrong id
    bool IsSupported(const Locale& locale) const;
    // The locale itself, then where to look next, nearest first: "es-MX", "es-419", "es".
    std::vector<LocalePtr> GetFallbacks(const LocalePtr& locale) const;
    const StringTable* GetOverrides(const Locale& locale) const { return m_Overrides->Get(locale.ID()); }

private:
    using IdMap = std::map<std::string, std::string>;
    void OnOverridesUpdated(DynamicConfiguration& configuration);
    void AddMapped(const LocalePtr& locale, std::vector<LocalePtr>& chain) const;
    void AddCustom(std::vector<LocalePtr>& chain) const;

    LocalePtr m_DefaultLocale;
    std::vector<LocalePtr> m_SupportedLocales;
    IdMap m_LocaleFallbacks, m_CustomFallbacks;
    std::shared_ptr<OverridesConfiguration> m_Overrides;
};

} // namespace Plumo::Localization::Configurations
