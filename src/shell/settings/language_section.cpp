/*
 * Fills a toggle group with one button per supported locale and switches the game's language when
 * another button becomes active. CreateButtons runs on Initialize and again on each OnEnable, and
 * ends by selecting the button of the current locale. A choice goes from the group through
 * OnActiveToggleChanged to SetLocale and the localization service, whose LocaleUpdated event leads
 * back to SelectCurrentLocale. SetLocale ignores the locale that is already set, which keeps this
 * circle from running on.
 */
#include "shell/settings/language_section.h"

#include "core/start/core_services.h"
#include "core/texts/text.h"
#include "localization/localized_text_utility.h"
#include "ui/controls/button_effects.h"

#include <algorithm>

namespace PlumoStudios::Settings {

using Plumo::ILocalizationService;

REGISTER_TYPE(LanguageToggleButton)
REGISTER_TYPE(LanguageSection)

// The localisation key of a language's name: LANGUAGE_NAME_ and its id, with some exceptions.
static std::string NameKey(std::string_view id) {
    // Looked up before the general rule, since these ids are longer than two letters or have keys
    // of another form.
    static constexpr std::pair<std::string_view, const char*> EXCEPTIONS[] = {
        {"en-US", "LANGUAGE_EN_US"},     {"en-GB", "LANGUAGE_EN_GB"},         {"es-419", "LANGUAGE_ES_LA"},
        {"fr-FR", "LANGUAGE_FR_EU"},     {"fr-CA", "LANGUAGE_FR_CA"},         {"pt-BR", "LANGUAGE_NAME_PT"},
        {"zh-Hans", "LANGUAGE_NAME_ZH"}, {"zh-Hant", "LANGUAGE_NAME_ZH_HANT"}};
    for (const auto& [known, key] : EXCEPTIONS)
        if (known == id) return key;
    // "de" gives LANGUAGE_NAME_DE. A longer id that is not in the table gives no key, and
    // GetEndonym then falls back to the locale's id.
    return id.size() == 2 ? "LANGUAGE_NAME_" + Plumo::ToUpper(id) : "";
}

std::string LanguageData::GetEndonym(const LocalePtr& locale, bool isQualified) {
    if (!locale) throw engine::ArgumentNull("locale");
    // The full id tells regions and scripts apart; the language tag alone gives the plain name.
    const std::string key = NameKey(isQualified ? locale->ID() : locale->GetLanguage().GetTag());
    const std::string name = key.empty() ? "" : Plumo::LocalizedTextUtility::GetLocalizedText(key, "");
    return name.empty() ? locale->ID() : name;
}

void LanguageToggleButton::SetLocale(const LocalePtr& locale) {
    if (!locale) throw engine::ArgumentNull("locale");
    m_Locale = locale;
    const auto* localization = Plumo::CoreServices::Get<ILocalizationService>();
    const auto* font = localization ? localization->GetFont(locale, nullptr) : nullptr;
    // Without a service or a matching font the button keeps the font it has.
    if (font && font->m_Font) SetFont(font->m_Font);
    // Reads the button's text, so the text must be set before the locale, as CreateButtons does.
    if (auto* telemetry = FindComponent<PlumoUI::TelemetryButtonEffect>())
        telemetry->Parameters()["Localization"] = Text();
}

void LanguageSection::Describe(engine::Type<LanguageSection>& type) {
    type.Inherits<SettingsSection>();
    type.Field("m_ToggleGroup", &LanguageSection::m_ToggleGroup);
    type.Field("m_ToggleTemplate", &LanguageSection::m_ToggleTemplate);
}

void LanguageSection::OnEnable() {
    // The first selection is made before the group's event is subscribed below, so it does not
    // come back as a user's choice.
    CreateButtons();
    SettingsSection::OnEnable();
    ILocalizationService::LocaleUpdated.Replace(this, &LanguageSection::OnLocaleUpdated);
    if (m_ToggleGroup)
        m_ToggleGroup->ActiveToggleChanged.Replace(this, &LanguageSection::OnActiveToggleChanged);
}

void LanguageSection::OnDisable() {
    ILocalizationService::LocaleUpdated.Remove(this, &LanguageSection::OnLocaleUpdated);
    if (m_ToggleGroup)
        m_ToggleGroup->ActiveToggleChanged.Remove(this, &LanguageSection::OnActiveToggleChanged);
    SettingsSection::OnDisable();
}

void LanguageSection::SetStyle(PLUIStyleResource* style) {
    SettingsSection::SetStyle(style);
    // Kept even when the buttons exist already, because CreateButtons replaces them and styles the
    // new ones from here.
    m_Style = style;
}

void LanguageSection::CreateButtons() {
    if (!m_ToggleGroup) return;
    // The buttons of an earlier run go first, or each OnEnable would add a second set. Each leaves
    // the group before it is destroyed, so that the group keeps no toggle that is gone.
    for (const auto& button : m_Buttons) {
        if (!button) continue;
        m_ToggleGroup->RemoveToggle(button.Get());
        engine::DestroyNow(&button->Owner());
    }
    m_Buttons.clear();
    const auto* localization = Plumo::CoreServices::Get<ILocalizationService>();
    if (!localization || !m_ToggleTemplate) return;
    const auto& locales = localization->SupportedLocales();
    for (const LocalePtr& locale : locales) {
        if (!locale) continue;
        const auto sameLanguage = [&](const LocalePtr& other) {
            return other && other->GetLanguage() == locale->GetLanguage();
        };
        auto* button = engine::Instantiate<LanguageToggleButton>(*m_ToggleTemplate, &m_ToggleGroup->Owner());
        button->Owner().SetName(locale->ID());
        button->Owner().SetLayer(Owner().Layer(), true);
        // The count includes the locale itself, so more than 1 means that another one shares its
        // language. With en-US, en-GB and fr-FR, the English ones get qualified names and French
        // the plain one.
        button->SetText(LanguageData::GetEndonym(locale, std::ranges::count_if(locales, sameLanguage) > 1));
        // Has to come before the button joins the group: OnActiveToggleChanged passes this locale
        // on, and SetLocale throws on null.
        button->SetLocale(locale);
        button->SetStyle(m_Style.Get());
        button->SetGroup(m_ToggleGroup.Get());
        m_ToggleGroup->AddToggle(button);
        m_Buttons.push_back(button);
    }
    SelectCurrentLocale();
}

void LanguageSection::SelectCurrentLocale() {
    const auto* localization = Plumo::CoreServices::Get<ILocalizationService>();
    const LocalePtr locale = localization ? localization->GetLocale() : nullptr;
    if (!locale) return;
    for (const auto& button : m_Buttons) {
        const auto& own = button ? button->Locale() : nullptr;
        // Language, region and script must all agree. The first match is switched on; without a
        // match the selection stays as it is.
        if (!own || !(own->GetLanguage() == locale->GetLanguage()) ||
            !(own->GetRegion() == locale->GetRegion()) || !(own->GetScript() == locale->GetScript()))
            continue;
        button->SetIsOn(true);
        return;
    }
}

void LanguageSection::OnActiveToggleChanged(engine::Toggle* toggle) {
    // A null toggle, or one of another class, fails the cast and changes nothing.
    if (const auto* button = dynamic_cast<const LanguageToggleButton*>(toggle)) SetLocale(button->Locale());
}

void LanguageSection::SetLocale(const LocalePtr& locale) {
    if (!locale) throw engine::ArgumentNull("locale");
    auto* localization = Plumo::CoreServices::Get<ILocalizationService>();
    // Selecting the current locale's button ends here, so neither the locale nor the preference is
    // written again.
    if (!localization || (localization->GetLocale() && localization->GetLocale()->ID() == locale->ID()))
        return;
    localization->SetLocale(locale);
    localization->SetPreferredLocale(locale);
}

} // namespace PlumoStudios::Settings
