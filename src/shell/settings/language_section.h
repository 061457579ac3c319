#pragma once
// The game's languages, each by its own name in its own script.
#include "shell/settings/settings_sections.h"

namespace PlumoStudios::Settings {

using Plumo::Localization::Services::LocalePtr;

namespace LanguageData {
// "Français", or with isQualified "Français (Canada)", to tell locales of one language apart. Without a name, the locale's id.
std::string GetEndonym(const LocalePtr& locale, bool isQualified);
} // namespace LanguageData

class LanguageToggleButton : public PlumoUI::PLUIToggleButton {
public:
    const LocalePtr& Locale() const { return m_Locale; }
    void SetLocale(const LocalePtr& locale); // also sets a font with its characters

private:
    LocalePtr m_Locale;
};

class LanguageSection final : public SettingsSection {
public:
    static void Describe(engine::Type<LanguageSection>& type);
    void OnEnable() override;
    void OnDisable() override;
    void SetStyle(PLUIStyleResource* style) override;
    static void SetLocale(const LocalePtr& locale); // also saves it

private:
    void Initialize(const SettingsConfiguration&) override { CreateButtons(); }
    void CreateButtons();
    void SelectCurrentLocale();
    void OnActiveToggleChanged(engine::Toggle* toggle);
    void OnLocaleUpdated(const LocalePtr&) { SelectCurrentLocale(); }

    engine::Ref<PlumoUI::PLUIToggleGroup> m_ToggleGroup;
    std::shared_ptr<engine::Template> m_ToggleTemplate;
    std::vector<engine::Ref<LanguageToggleButton>> m_Buttons;
    engine::Ref<PLUIStyleResource> m_Style; // for buttons that are made later
};

} // namespace PlumoStudios::Settings
