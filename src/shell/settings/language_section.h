#pragma once
// The languages that the game speaks, each by its own name in its own script.
#include "shell/settings/settings_sections.h"

namespace PlumoStudios::Settings {

using Plumo::Localization::Services::LocalePtr;

namespace LanguageData {
// "Français", or "Français (Canada)" where two of one language are there; the locale's id when it has no name.
std::string GetEndonym(const LocalePtr& locale, bool isQualified);
} // namespace LanguageData

class LanguageToggleButton : public PlumoUI::PLUIToggleButton {
public:
    static void Describe(engine::Type<LanguageToggleButton>& type) { type.Inherits<PLUIToggleButton>(); }
    const LocalePtr& Locale() const { return m_Locale; }
    void SetLocale(const LocalePtr& locale); // and the font that has its letters

private:
    LocalePtr m_Locale;
};

class LanguageSection final : public SettingsSection {
public:
    static void Describe(engine::Type<LanguageSection>& type);
    void OnEnable() override;
    void OnDisable() override;
    void SetStyle(PLUIStyleResource* style) override;
    static void SetLocale(const LocalePtr& locale); // and remembers it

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
