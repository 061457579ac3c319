#pragma once
// The game's tunable numbers, texts and switches, by key, each with a default where it is used:
//
//     ConfigurationManager::Instance().GetFloatValue("ScenesFadeDuration", 2);
//
// They come from "Configs/Configurations" and may change while the program runs, so read them when you need them.
// Keys that the data server's document lacks keep the values that came with the game. Developers can switch to a
// custom copy.
#include "core/patterns/singleton.h"
#include "engine/objects/runtime_scoped.h"
#include "services/configuration/filterable_configuration.h"

#include <optional>

namespace PlumoStudios::Configurations {

class ConfigurationManagerConfiguration final : public FilterableConfiguration {
public:
    static constexpr const char* CONFIG_FILENAME = "Configurations";
    std::string Key() const override { return CONFIG_FILENAME; }
    void LoadFromJsonFile(const JSONFile& file) override;

    engine::Value GetValue(std::string_view key, const engine::Value& defaultValue) const; // unconverted
    void FromJsonString(std::string_view json);
    std::string ToJsonString() const; // empty without content

private:
    std::optional<engine::Table> m_Source;
};

class ConfigurationManager final : public Plumo::Singleton<ConfigurationManager> {
public:
    // After every update of the real configuration.
    inline static engine::RuntimeScoped<engine::Event<>> OnConfigManagerInitialized;

    void Initialize() override; // a further call returns to the real configuration

    // Numbers and booleans given as texts are converted. A value that can't be converted gives the default.
    bool GetBoolValue(std::string_view key, bool defaultValue) const;
    int32_t GetIntValue(std::string_view key, int32_t defaultValue) const; // to the nearest
    float GetFloatValue(std::string_view key, float defaultValue) const;
    std::string GetStringValue(std::string_view key, std::string_view defaultValue) const;
    engine::Value GetObjectValue(std::string_view key,
                                 const engine::Value& defaultValue) const; // unconverted

    ConfigurationManagerConfiguration* CurrentConfiguration() const { return m_CurrentConfiguration.get(); }
    bool IsUsingCustomFile() const;
    void UseCustomConfigFile(bool useCustom);
    void UpdateCustomFile(std::string_view json); // replaces the values in use
    void ResetCustomConfigFile();
    std::string ToString() const;

private:
    void OnConfigurationUpdated(DynamicConfiguration& configuration);

    std::shared_ptr<ConfigurationManagerConfiguration> m_Configuration, m_CustomConfiguration;
    std::shared_ptr<ConfigurationManagerConfiguration> m_CurrentConfiguration; // one of the two
};

} // namespace PlumoStudios::Configurations
