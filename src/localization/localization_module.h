#pragma once
// The localisation service as the game runs it, and the module that starts it.
#include "core/start/module_initializer.h"
#include "localization/localization_configuration.h"
#include "localization/localization_service.h"
#include "localization/platform_interop.h"
#include "localization/string_table.h"
#include "localization/text_processors.h"

#include <memory>
#include <vector>

namespace Plumo::Localization {

namespace Configurations {

// The language that the user chose.
struct UserPreferences {
    static constexpr const char* PREFERRED_LOCALE =
        "Plumo.Localization.Configurations.UserPreferences.PreferredLocale";
    static LocalePtr PreferredLocale(); // null when there is none
    static void SetPreferredLocale(const LocalePtr& locale);
};

} // namespace Configurations

namespace Services {

// Chooses its locale from what the user chose, what the device speaks and the configured default, each time
// that a document or the user's saved values change.
class LocalizationService final : public engine::Object, public ILocalizationService {
public:
    explicit LocalizationService(const std::vector<LocalizedFont>& fonts);

    const LocalePtr& GetLocale() const override { return m_Locale; }
    void SetLocale(const LocalePtr& locale) override;
    void SetPreferredLocale(const LocalePtr& locale) override;
    LocalePtr DefaultLocale() const override { return m_Configuration->DefaultLocale(); }
    const std::vector<LocalePtr>& SupportedLocales() const override {
        return m_Configuration->SupportedLocales();
    }
    LocalePtr SystemLocale() const override { return m_Platform->CurrentLocale(); }
    std::string FormatCurrency(const LocalePtr& locale, double value) const override;
    std::vector<LocalePtr> GetFallbacks(const LocalePtr& locale) const override {
        return m_Configuration->GetFallbacks(locale);
    }
    const LocalizedFont* GetFont(const LocalePtr& locale,
                                 const std::shared_ptr<engine::Font>& font) const override;
    std::string GetText(std::string_view key, std::string_view defaultValue) const override;
    std::string GetText(std::string_view key, const LocalePtr& locale,
                        std::string_view defaultValue) const override;

private:
    void OnConfigurationUpdated(PlumoStudios::Configurations::DynamicConfiguration&) { Refresh(); }
    void OnCloudRead();
    void Refresh();
    LocalePtr GetSupportedLocale(const LocalePtr& locale) const;
    StringTable LoadContent(const LocalePtr& locale) const;
    std::string ProcessText(std::string value, const Locale& locale) const;

    std::unique_ptr<Interop::IInterop> m_Platform;
    std::vector<std::unique_ptr<Processors::ITextProcessor>> m_Processors;
    std::vector<std::unique_ptr<IO::IContentProvider>> m_ContentProviders;
    std::shared_ptr<Configurations::LocalizationConfiguration> m_Configuration;
    Assets::Localized<LocalizedFont> m_Fonts;
    StringTable m_Content;
    LocalePtr m_Locale;
};

} // namespace Services

class LocalizationSettings final : public ModuleSettings {
public:
    static void Describe(engine::Type<LocalizationSettings>& type);
    std::vector<Assets::LocalizedFont> m_Fonts; // locale-specific ones, used to replace others
};

class LocalizationInitializer final : public ModuleInitializerOf<LocalizationSettings> {
public:
    // The given fonts, and one for Hindi if they have none and the content has one.
    static std::vector<Assets::LocalizedFont> Instantiate(std::vector<Assets::LocalizedFont> fonts);
    static bool ContainsFontForLanguage(const std::vector<Assets::LocalizedFont>& fonts,
                                        const Locales::Language& language);

private:
    void InitializeModule() override;
    bool IsModuleInitialized() const override;
};

} // namespace Plumo::Localization
