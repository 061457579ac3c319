/*
 * Keeps the properties in two stores, fixed texts and getters, and merges them into one set on
 * request. Get asks the static store first and GetUserProperties writes static values last, so
 * both pick the same winner. LoadDefaults empties both stores and fills them with the default
 * getters, the version and the build number. Most default getters read the current state at each
 * call, but the days since the last launch are worked out once and then kept.
 */
#include "services/telemetry/user_properties.h"

#include "core/texts/text.h"
#include "core/time/date_time.h"
#include "engine/host/device.h"
#include "engine/objects/runtime.h"
#include "platform/hardware_device.h"
#include "platform/utils.h"
#include "services/game_language.h"
#include "services/saving/save_manager.h"
#include "services/saving/user_preferences.h"
#include "services/telemetry/telemetry_location_info.h"
#include "services/validated_time.h"

#include <algorithm>

namespace PlumoStudios::Telemetry::Services::Properties {

using Plumo::SaveManager;
using Settings::Configurations::UserPreferences;

// The result holds only a view of the key, so it must be used while the key's text still exists.
static auto HasKey(std::string_view key) {
    return [key](const auto& property) { return property.first == key; };
}

void UserProperties::Set(std::string_view key, std::string_view value) {
    // A getter with the same key stays in its list, and shows again after ClearStatic.
    if (!key.empty()) m_StaticProperties.Set(key, value);
}

void UserProperties::Set(std::string_view key, Getter value) {
    if (key.empty()) return;
    if (!value) value = [] { return std::string(NULL_VALUE); };
    // Replacing the getter in place keeps one entry for each key, so the first match is the only
    // one.
    const auto found = std::find_if(m_DynamicProperties.begin(), m_DynamicProperties.end(), HasKey(key));
    if (found == m_DynamicProperties.end())
        m_DynamicProperties.emplace_back(key, std::move(value));
    else
        found->second = std::move(value);
}

bool UserProperties::Contains(std::string_view key) const {
    return m_StaticProperties.Find(key) ||
           std::any_of(m_DynamicProperties.begin(), m_DynamicProperties.end(), HasKey(key));
}

std::string UserProperties::Get(std::string_view key) const {
    // The test is for the pointer, not the text, so a static value that is empty still wins over a
    // getter.
    if (const std::string* value = m_StaticProperties.Find(key)) return *value;
    const auto found = std::find_if(m_DynamicProperties.begin(), m_DynamicProperties.end(), HasKey(key));
    return found == m_DynamicProperties.end() ? std::string() : found->second();
}

void UserProperties::Remove(std::string_view key) {
    m_StaticProperties.Remove(key);
    // Both stores are cleared of the key, or removing a static value would uncover the getter
    // behind it.
    std::erase_if(m_DynamicProperties, HasKey(key));
}

void UserProperties::ClearAll() {
    ClearDynamic();
    ClearStatic();
}

StoredParameters UserProperties::EvaluateDynamicUserProperties() const {
    StoredParameters values;
    // Getters hidden by a static value run too; GetUserProperties then overwrites their results.
    for (const auto& [key, getter] : m_DynamicProperties) values.Set(key, getter());
    return values;
}

StoredParameters UserProperties::GetUserProperties() const {
    StoredParameters values = EvaluateDynamicUserProperties();
    // With a getter that gives LANGUAGE as "en" and a static LANGUAGE of "fr", the result holds
    // "fr".
    for (const auto& [key, value] : m_StaticProperties) values.Set(key, value);
    return values;
}

std::string UserProperties::ToString(const StoredParameters& properties) {
    std::string text;
    for (const auto& [key, value] : properties)
        text += (text.empty() ? "" : ", ") + key + ": '" + value + "'";
    return text;
}
std::string UserProperties::ToString() const {
    // This runs the getters, so even writing the properties to a log can be the first use that
    // moves the saved launch date.
    return "UserProperties {m_Properties=\"" + ToString(GetUserProperties()) + "\"}";
}

// --- Defaults

void UserProperties::LoadDefaults() {
    using namespace DefaultDynamicUserProperties;
    // An old static value left in place would hide the default getter of the same key.
    ClearAll();
    m_DynamicProperties = {{"DEVICE_LOCATION", GetDeviceLocation},
                           {"INTERNAL_DEVICE", IsInternalDevice},
                           {"IS_DEVICE_AUTHENTICATED", [] { return Plumo::ToText(false); }},
                           {"IS_MUSIC_ENABLED", IsMusicEnabled},
                           {"IS_VOICEOVER_ENABLED", IsVoiceoverEnabled},
                           {"LANGUAGE", GetLocaleIdentifier},
                           {"NB_DAYS_SINCE_LAST_LOGIN", GetDaysSinceLastLaunch},
                           {"PLATFORM", [] { return std::string("Google"); }}};
    Set("APP_VERSION", engine::Device::Profile().Version);
    Set("BUILD_NUMBER", Plumo::Utils::GetApplicationRevision());
}

namespace DefaultDynamicUserProperties {

static engine::RuntimeScoped<std::string> s_DaysSinceLastLaunch; // empty until the first use

std::string GetDeviceLocation() { return TelemetryLocationInfo::GetNativeCountryCode(); }
std::string IsInternalDevice() { return Plumo::ToText(Plumo::Hardware::Device::IsInternal()); }
std::string IsMusicEnabled() { return Plumo::ToText(UserPreferences::MusicEnabled()); }
std::string IsVoiceoverEnabled() { return Plumo::ToText(UserPreferences::VoiceoversEnabled()); }
std::string GetLocaleIdentifier() {
    const std::string id = GameLanguage::LocaleId;
    return id.empty() ? "Unknown" : id;
}
std::string GetStoreLocation() { return TelemetryLocationInfo::GetStoreLocation(); }
bool IsAdvertisementHelperEnabled() { return SaveManager::Instance().Load("AdvertisementPromoKey", false); }

// Gives the saved date of the previous launch and puts the current one in its place. A second call
// in the same run would get this run's date, so the caller has to keep the result. A missing or
// unreadable date gives the default, which makes the difference 0 days.
static double LastLaunch(double defaultValue) {
    constexpr const char* KEY = "DefaultDynamicUserProperties.LastLaunchDate";
    const double now = defaultValue;
    const std::string saved = SaveManager::Instance().Load(KEY, "");
    // Saved before the parsing, so an unreadable date is replaced as well.
    SaveManager::Instance().Save(KEY, Plumo::DateTime::ToInvariantText(now));
    try {
        return saved.empty() ? defaultValue : Plumo::DateTime::Parse(saved);
    } catch (const std::exception&) {
        return defaultValue;
    }
}

std::string GetDaysSinceLastLaunch() {
    if (s_DaysSinceLastLaunch.empty()) {
        const double now = Plumo::ValidatedTime::LocalTime();
        // The cast drops the fraction, so this counts full days and not changes of date: 23 hours
        // give "0" and 47 hours give "1". The date moves only here, so a run that never asks for
        // this property leaves it as it was.
        s_DaysSinceLastLaunch = std::to_string(int((now - LastLaunch(now)) / Plumo::DateTime::DAY));
    }
    return s_DaysSinceLastLaunch;
}

} // namespace DefaultDynamicUserProperties
} // namespace PlumoStudios::Telemetry::Services::Properties
