/*
 * Holds two sets of tunable values, the real one and a custom one, and answers typed lookups from
 * the one that m_CurrentConfiguration points to. Loading the real one lays its document over the
 * bundled values. Its Updated event then makes it current again, rebuilds the custom copy and
 * tells the listeners. Before Initialize has run, the getters return the caller's default.
 */
#include "services/configuration/configuration_manager.h"

#include "core/documents/json_file.h"
#include "core/start/module_initializer.h"
#include "core/texts/table_reader.h"
#include "engine/objects/runtime.h"

namespace PlumoStudios::Configurations {

using engine::Value;

// --- The document

void ConfigurationManagerConfiguration::LoadFromJsonFile(const JSONFile& file) {
    // Each load starts again from the bundled values, so a key dropped from a newer document falls
    // back to its bundled one. Bundled {"A": 1, "B": 2} with a document {"B": 3} gives {"A": 1,
    // "B": 3}; a nested table is replaced whole.
    m_Source = BundledDocument(Key())->Values();
    for (const auto& [key, value] : file.Values()) m_Source->Set(key, value);
}

// A key that holds null returns that null, not the default. Convert treats it as missing.
Value ConfigurationManagerConfiguration::GetValue(std::string_view key, const Value& defaultValue) const {
    const Value* value = m_Source ? m_Source->Find(key) : nullptr;
    return value ? *value : defaultValue;
}

void ConfigurationManagerConfiguration::FromJsonString(std::string_view json) {
    m_Source = JsonUtilities::hashtableFromJson(json);
}

std::string ConfigurationManagerConfiguration::ToJsonString() const {
    return m_Source ? JsonUtilities::toJson(*m_Source) : std::string();
}

// --- The manager

void ConfigurationManager::Initialize() {
    // Only the real one is loaded: the data server's client refuses a second request for the same key.
    if (!m_Configuration) {
        m_Configuration = DynamicConfiguration::Create<ConfigurationManagerConfiguration>();
        m_CustomConfiguration = DynamicConfiguration::Create<ConfigurationManagerConfiguration>();
        // Attached before Load, and after both configurations exist, because an update raised
        // during Load runs a handler that uses both.
        m_Configuration->Updated.Add(this, &ConfigurationManager::OnConfigurationUpdated);
        m_Configuration->Load();
    }
    m_CurrentConfiguration = m_Configuration;
    ResetCustomConfigFile();
}

// An update ends the use of the custom copy and drops its edits. The event comes last, so that its
// listeners already read the new values.
void ConfigurationManager::OnConfigurationUpdated(DynamicConfiguration&) {
    m_CurrentConfiguration = m_Configuration;
    ResetCustomConfigFile();
    OnConfigManagerInitialized();
}

// Converts into a separate result, so a failed conversion can't spoil the default.
template <class T>
static T Convert(const ConfigurationManagerConfiguration* values, std::string_view key, T defaultValue) {
    const Value value = values ? values->GetValue(key, nullptr) : Value();
    T result{};
    return !value.IsNull() && Plumo::TryConvert(value, result) ? result : defaultValue;
}

bool ConfigurationManager::GetBoolValue(std::string_view key, bool defaultValue) const {
    return Convert(m_CurrentConfiguration.get(), key, defaultValue);
}
int32_t ConfigurationManager::GetIntValue(std::string_view key, int32_t defaultValue) const {
    return Convert(m_CurrentConfiguration.get(), key, defaultValue);
}
float ConfigurationManager::GetFloatValue(std::string_view key, float defaultValue) const {
    return Convert(m_CurrentConfiguration.get(), key, defaultValue);
}
std::string ConfigurationManager::GetStringValue(std::string_view key, std::string_view defaultValue) const {
    return Convert(m_CurrentConfiguration.get(), key, std::string(defaultValue));
}
Value ConfigurationManager::GetObjectValue(std::string_view key, const Value& defaultValue) const {
    return m_CurrentConfiguration ? m_CurrentConfiguration->GetValue(key, defaultValue) : defaultValue;
}

bool ConfigurationManager::IsUsingCustomFile() const {
    // Before Initialize all the pointers are null and would compare equal, hence the first test.
    return m_CurrentConfiguration && m_CurrentConfiguration == m_CustomConfiguration;
}
void ConfigurationManager::UseCustomConfigFile(bool useCustom) {
    m_CurrentConfiguration = useCustom ? m_CustomConfiguration : m_Configuration;
}
void ConfigurationManager::UpdateCustomFile(std::string_view json) {
    if (m_CurrentConfiguration) m_CurrentConfiguration->FromJsonString(json);
}
// Needs both configurations, so Initialize must have run.
void ConfigurationManager::ResetCustomConfigFile() {
    m_CustomConfiguration->FromJsonString(m_Configuration->ToJsonString());
}
std::string ConfigurationManager::ToString() const {
    return m_CurrentConfiguration ? m_CurrentConfiguration->ToJsonString() : std::string();
}

// --- The module

class ConfigurationSettings final : public Plumo::ModuleSettings {};
REGISTER_TYPE(ConfigurationSettings)

class ConfigurationInitializer final : public Plumo::ModuleInitializerOf<ConfigurationSettings> {
    void InitializeModule() override {
        ConfigurationManager::Instance().Initialize();
        // Reported without waiting for a newer document; that one arrives later through
        // OnConfigManagerInitialized.
        OnSuccess();
    }
    bool IsModuleInitialized() const override { return !ConfigurationManager::IsInstanceNull(); }
};
REGISTER_TYPE(ConfigurationInitializer)

} // namespace PlumoStudios::Configurations
