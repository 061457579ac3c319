/*
 * Reads the button settings from a JSON document and hands them out by button id. At launch a hook
 * loads the configuration into s_Configuration, and later updates are passed on through
 * PLUIInitializer's event.
 */
#include "ui/views/ui_configuration.h"

#include "engine/objects/runtime.h"

namespace PlumoStudios::PlumoUI {

REGISTER_TYPE(PlumoUIConfiguration)

void PlumoUIConfiguration::LoadFromJsonFile(const Configurations::JSONFile& file) {
    const engine::Table& document = Configurations::MembersOf(file);
    if (!document.Contains("ButtonEffects")) return; // keeps the current settings
    // The new map replaces the old one as a whole, so an id that the new document leaves out is
    // dropped. A section that isn't a table clears them all.
    std::map<std::string, ButtonEffectsSettings> all;
    const engine::Value& section = document["ButtonEffects"];
    if (section.IsTable())
        for (const auto& [id, entry] : section.Members()) {
            if (id.empty()) continue;
            ButtonEffectsSettings& settings = all[id];
            settings.FlowAction = entry["FlowAction"].Or<std::string>("");
            // Without a bool the optional stays unset, and UseAgeGate then leaves the caller's
            // value as it is.
            if (entry["UseAgeGate"].Holds<bool>()) settings.IsAgeGateUsed = entry["UseAgeGate"].As<bool>();
        }
    m_ButtonEffectsSettings = std::move(all);
}

// The pointer leads into the map, so don't keep it across a reload, which replaces the entries.
const ButtonEffectsSettings* PlumoUIConfiguration::FindButtonEffect(const std::string& id) const {
    const auto found = m_ButtonEffectsSettings.find(id);
    return found == m_ButtonEffectsSettings.end() ? nullptr : &found->second;
}

static engine::RuntimeScoped<std::shared_ptr<PlumoUIConfiguration>> s_Configuration;

static void OnApplicationLaunch() {
    s_Configuration = Configurations::DynamicConfiguration::Load<PlumoUIConfiguration>(
        "DynamicConfigs/PlumoUI", [](auto& updated) { PLUIInitializer::ConfigurationUpdated(&updated); });
}
LOAD_HOOK(10, OnApplicationLaunch)

PlumoUIConfiguration* PLUIInitializer::Configuration() { return s_Configuration.get(); }

} // namespace PlumoStudios::PlumoUI
