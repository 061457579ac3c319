#include "ui/views/ui_configuration.h"

#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"

namespace PlumoStudios::PlumoUI {

REGISTER_TYPE(PlumoUIConfiguration)

void PlumoUIConfiguration::LoadFromJsonFile(const Configurations::JSONFile& file) {
    const engine::Table& document = Configurations::MembersOf(file);
    if (!document.Contains("ButtonEffects")) return; // it says nothing about them
    std::map<std::string, ButtonEffectsSettings> all;
    const engine::Value& section = document["ButtonEffects"];
    if (section.IsTable())
        for (const auto& [id, entry] : section.Members()) {
            if (id.empty()) continue;
            ButtonEffectsSettings& settings = all[id];
            settings.FlowAction = entry["FlowAction"].Or<std::string>("");
            if (entry["UseAgeGate"].Holds<bool>()) settings.IsAgeGateUsed = entry["UseAgeGate"].As<bool>();
        }
    m_ButtonEffectsSettings = std::move(all);
}

const ButtonEffectsSettings* PlumoUIConfiguration::FindButtonEffect(const std::string& id) const {
    const auto found = m_ButtonEffectsSettings.find(id);
    return found == m_ButtonEffectsSettings.end() ? nullptr : &found->second;
}

static std::shared_ptr<PlumoUIConfiguration> s_Created;
static engine::Ref<PlumoUIConfiguration> s_Configuration;

static void OnConfigurationUpdated(Configurations::DynamicConfiguration& configuration) {
    PLUIInitializer::ConfigurationUpdated(dynamic_cast<PlumoUIConfiguration*>(&configuration));
}

static void OnApplicationLaunch() {
    s_Configuration = engine::Resources::LoadAsset<PlumoUIConfiguration>("DynamicConfigs/PlumoUI");
    if (!s_Configuration) {
        s_Created = Configurations::DynamicConfiguration::Create<PlumoUIConfiguration>();
        s_Configuration = s_Created.get();
    }
    s_Configuration->Load();
    s_Configuration->Updated.Add(
        engine::Callback<Configurations::DynamicConfiguration&>(&OnConfigurationUpdated));
}
LOAD_HOOK(10, OnApplicationLaunch)

static void Forget() {
    s_Created = nullptr;
    PLUIInitializer::ConfigurationUpdated.Clear();
}
RESET_HOOK(Forget)

PlumoUIConfiguration* PLUIInitializer::Configuration() { return s_Configuration.Get(); }

} // namespace PlumoStudios::PlumoUI
