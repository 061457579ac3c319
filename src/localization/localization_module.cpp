/*
 * Runs localization: chooses a locale, merges its texts into one table and tells the game. The
 * initializer builds the service from the fonts in the settings; loading the configuration then
 * leads through Refresh to SetLocale, which fills the table and notifies. Later changes of the
 * documents, and cloud saves with another preference, take the same path. Lookups in the current
 * locale use the merged table, while those in another locale build one for the call. Either way
 * the text then goes through the processors.
 */
#include "localization/localization_module.h"

#include "core/start/core_services.h"
#include "core/texts/dorizuv.h"
#include "engine/graphics/font.h"
#include "engine/objects/errors.h"
#include "engine/objects/runtime.h"
#include "services/cloud/cloud_saving.h"
#include "services/game_language.h"
#include "services/saving/save_manager.h"

#include <algorithm>

namespace Plumo::Localization {

namespace GameLanguage = PlumoStudios::GameLanguage;

static constexpr std::string_view DEBUG_TAG = "Localization";

// --- The user's choice

namespace Configurations {

// The save manager may not exist yet or any more; then there is no preference, and Refresh goes on
// with the system's locale.
LocalePtr UserPreferences::PreferredLocale() {
    return SaveManager::IsInstanceNull()
               ? nullptr
               : Locale::Parse(SaveManager::Instance().Load(PREFERRED_LOCALE, std::string_view()));
}

void UserPreferences::SetPreferredLocale(const LocalePtr& locale) {
    if (!SaveManager::IsInstanceNull())
        SaveManager::Instance().Save(PREFERRED_LOCALE, std::string_view(locale ? locale->ID() : ""));
}

} // namespace Configurations

namespace Services {

using Configurations::UserPreferences;

// Processors, providers and fonts must be in place before the configuration is loaded, because
// that already loads texts and notifies the game. XML comes before JSON in the list because
// LoadContent lets later providers overwrite earlier ones.
LocalizationService::LocalizationService(const std::vector<LocalizedFont>& fonts)
    : m_Platform(std::make_unique<Interop::AndroidInterop>()) {
    m_Processors.push_back(std::make_unique<Processors::SegmentationProcessor>());
    m_ContentProviders.push_back(std::make_unique<IO::XmlContentProvider>());
    m_ContentProviders.push_back(std::make_unique<IO::JsonContentProvider>());
    // A font is stored once for each of its locales. If two fonts name the same locale, the later
    // one replaces the earlier.
    for (const LocalizedFont& font : fonts)
        for (const LocalePtr& locale : font.m_Locales) m_Fonts.Set(*locale, font);

    m_Configuration = PlumoStudios::Configurations::DynamicConfiguration::Create<
        Configurations::LocalizationConfiguration>();
    m_Configuration->Updated.Add(this, &LocalizationService::OnConfigurationUpdated);
    m_Configuration->Load(); // calls Refresh, which chooses the first locale
    com::plumo::saving::cloud::CloudSaving::ReadComplete.Add(this, &LocalizationService::OnCloudRead);
}

// --- The choice of the locale

static void NotifyLocaleChanged(LocalePtr locale) { // by value: a handler may replace m_Locale
    // These are set before the events are raised, so that handlers read the new values. For
    // "es-419" the id is "es-419" and the language "es".
    GameLanguage::LocaleId = locale->ID();
    GameLanguage::Language = locale->GetLanguage().GetTag();
    GameLanguage::Changed();
    ILocalizationService::LocaleUpdated(locale);
}

// Cloud saving may have brought the language that the user chose on another device.
void LocalizationService::OnCloudRead() {
    const LocalePtr preferred = UserPreferences::PreferredLocale();
    // If the saved choice is already the current locale, nothing is reloaded and no view is told
    // to update.
    if (!preferred || !m_Locale || preferred->ID() != m_Locale->ID()) Refresh();
}

// Takes the first of the three candidates that is supported, itself or through a fallback. If none
// is, the current locale and its texts stay.
void LocalizationService::Refresh() {
    const LocalePtr preferred = UserPreferences::PreferredLocale(), system = SystemLocale();
    GameLanguage::SystemRegion = system ? system->GetRegion().GetTag() : "";
    for (const LocalePtr& candidate : {preferred, system, DefaultLocale()}) {
        const LocalePtr supported = candidate ? GetSupportedLocale(candidate) : nullptr;
        if (!supported) continue;
        // Without a saved choice the result becomes the choice, so a later change of the device's
        // language no longer has an effect. A saved choice that isn't supported stays saved, and
        // is used once a document supports it.
        if (!preferred) UserPreferences::SetPreferredLocale(supported);
        SetLocale(supported);
        return;
    }
}

// If "es-MX" falls back to "es-419" and just the latter is supported, the result is "es-419". A
// supported locale comes back as the very same object, which SetLocale relies on to tell whether a
// fallback was used.
LocalePtr LocalizationService::GetSupportedLocale(const LocalePtr& locale) const {
    for (const LocalePtr& fallback : m_Configuration->GetFallbacks(locale)) // itself first
        if (m_Configuration->IsSupported(*fallback)) return fallback;
    return nullptr;
}

// Lasts until the next Refresh, which goes back to the saved preference; SetPreferredLocale has to
// follow to keep the choice. A null locale makes GetFallbacks throw.
void LocalizationService::SetLocale(const LocalePtr& locale) {
    const LocalePtr supported = GetSupportedLocale(locale);
    if (!supported) {
        Dorizuv::LogErrorFormat(DEBUG_TAG, "Locale unsupported: \"{0}\". Fallback cannot be determined.",
                                locale->ID());
        return;
    }
    if (supported != locale)
        Dorizuv::LogWarningFormat(DEBUG_TAG, "Locale unsupported: \"{0}\". Using fallback: \"{1}\".",
                                  locale->ID(), supported->ID());
    // Texts and locale are both replaced before the notification, so that handlers which call
    // GetText get the new language.
    m_Content = LoadContent(supported);
    m_Locale = std::make_shared<Locale>(*supported); // a new object for each choice
    Dorizuv::LogFormat(DEBUG_TAG, "Locale set: \"{0}\".", m_Locale->ID());
    NotifyLocaleChanged(m_Locale);
}

// Just saves: the current locale and its texts stay as they are.
void LocalizationService::SetPreferredLocale(const LocalePtr& locale) {
    UserPreferences::SetPreferredLocale(locale);
}

std::string LocalizationService::FormatCurrency(const LocalePtr& locale, double value) const {
    if (!locale) throw engine::ArgumentNull("locale");
    return m_Platform->FormatCurrency(*locale, value);
}

// Goes on to farther fallbacks when a nearer locale has a font that doesn't replace the given one.
// The result points into m_Fonts, which is filled in the constructor alone, so it stays valid as
// long as the service.
const LocalizedFont* LocalizationService::GetFont(const LocalePtr& locale,
                                                  const std::shared_ptr<engine::Font>& font) const {
    for (const LocalePtr& fallback : m_Configuration->GetFallbacks(locale))
        if (const LocalizedFont* found = m_Fonts.Get(*fallback); found && found->Replaces(font)) return found;
    return nullptr;
}

// --- Texts

// Nearer fallbacks win over farther ones. Within a locale, overrides win over its JSON files, and those over its XML
// files.
StringTable LocalizationService::LoadContent(const LocalePtr& locale) const {
    StringTable content;
    const auto add = [&](const StringTable& strings) {
        for (const auto& [key, text] : strings) content.insert_or_assign(key, text);
    };
    const std::vector<LocalePtr> chain = m_Configuration->GetFallbacks(locale);
    // Runs from the farthest fallback to the nearest, because add overwrites: for "es-MX",
    // "es-419", "es" the indices are 2, 1, 0. The test comes before the decrement takes effect, so
    // the unsigned index is not used after wrapping.
    for (size_t i = chain.size(); i-- > 0;) {
        for (const auto& provider : m_ContentProviders)
            for (const char* file : {"", "strings"}) add(provider->GetStrings(*chain[i], file));
        // Added after the files of the same locale, to win over them, but before nearer locales,
        // whose files win over these overrides.
        if (const StringTable* overrides = m_Configuration->GetOverrides(*chain[i])) add(*overrides);
    }
    return content;
}

std::string LocalizationService::GetText(std::string_view key, std::string_view defaultValue) const {
    const auto found = m_Content.find(key);
    // An entry without a text counts as missing here.
    if (found == m_Content.end() || !found->second) return std::string(defaultValue);
    // m_Locale is set whenever a key is found, since SetLocale fills both.
    return ProcessText(*found->second, *m_Locale);
}

std::string LocalizationService::GetText(std::string_view key, const LocalePtr& locale,
                                         std::string_view defaultValue) const {
    if (!locale) throw engine::ArgumentNull("locale");
    // Compares objects, not ids: another object with the id of the current locale takes the slow
    // way through the files.
    if (locale == m_Locale) return GetText(key, defaultValue);
    const StringTable content = LoadContent(locale);
    const auto found = content.find(key);
    if (found == content.end()) return std::string(defaultValue);
    return found->second ? ProcessText(*found->second, *locale) : std::string();
}

// The processors run in order, each on the result of the one before. They are chosen by the
// requested locale, even if the text came from a fallback in another language.
std::string LocalizationService::ProcessText(std::string value, const Locale& locale) const {
    for (const auto& processor : m_Processors)
        if (processor->IsSupported(locale)) value = processor->Process(std::move(value));
    return value;
}

} // namespace Services

// --- The module

REGISTER_TYPE(LocalizationSettings)
REGISTER_TYPE(LocalizationInitializer)

void LocalizationSettings::Describe(engine::Type<LocalizationSettings>& type) {
    type.Inherits<ModuleSettings>();
    type.Field("m_Fonts", &LocalizationSettings::m_Fonts);
}

// Region and script don't count: a font for "hi-IN" is one for "hi" too.
bool LocalizationInitializer::ContainsFontForLanguage(const std::vector<Assets::LocalizedFont>& fonts,
                                                      const Locales::Language& language) {
    return std::ranges::any_of(fonts, [&](const Assets::LocalizedFont& font) {
        return std::ranges::any_of(font.m_Locales, [&](const Locales::LocalePtr& locale) {
            return locale && locale->GetLanguage() == language;
        });
    });
}

// Works on a copy, so the settings keep their own list. A font from the settings goes first; the
// added one names no fonts to replace and so replaces every font. If the resource can't be loaded,
// the list is returned as it came.
std::vector<Assets::LocalizedFont>
LocalizationInitializer::Instantiate(std::vector<Assets::LocalizedFont> fonts) {
    static constexpr const char* HINDI_FONT = "Fonts/hi/Kruti Dev 010 Regular (Shift-0xD000)";
    const Locales::LocalePtr hindi = Locales::Locale::Parse("hi");
    if (ContainsFontForLanguage(fonts, hindi->GetLanguage())) return fonts;
    if (auto font = engine::Font::LoadResource(HINDI_FONT))
        fonts.emplace_back(std::move(font), std::vector{hindi});
    return fonts;
}

void LocalizationInitializer::InitializeModule() {
    const auto service = std::make_shared<Services::LocalizationService>(Instantiate(m_Settings->m_Fonts));
    CoreServices::Set<ILocalizationService>(std::shared_ptr<engine::Object>(service));
    OnSuccess();
    // The first locale was chosen before the service was registered, so notify the game again.
    if (service->GetLocale()) Services::NotifyLocaleChanged(service->GetLocale());
}

// Asks the registry instead of keeping a flag, so it holds from the moment the service is set.
bool LocalizationInitializer::IsModuleInitialized() const {
    return CoreServices::Get<ILocalizationService>() != nullptr;
}

} // namespace Plumo::Localization
