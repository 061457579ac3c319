#pragma once
// What the data server may change on the framework's screens, such as where a button leads:
//
//     { "ButtonEffects": { "MoreApps": { "FlowAction": "GO_TO_HUB", "UseAgeGate": true } } }
#include "engine/objects/runtime_scoped.h"
#include "services/configuration/filterable_configuration.h"

#include <map>
#include <memory>
#include <optional>
#include <string>

namespace PlumoStudios::PlumoUI {

struct ButtonEffectsSettings {
    std::string FlowAction; // empty: none
    std::optional<bool> IsAgeGateUsed;
    void UseAgeGate(bool& currentValue) const { currentValue = IsAgeGateUsed.value_or(currentValue); }
};

class PlumoUIConfiguration final : public Configurations::SwrveDynamicConfiguration {
public:
    std::string Key() const override { return "PlumoUI"; }
    void LoadFromJsonFile(const Configurations::JSONFile& file) override;
    const ButtonEffectsSettings* FindButtonEffect(const std::string& id) const; // null when there is none

private:
    std::map<std::string, ButtonEffectsSettings> m_ButtonEffectsSettings;
};

// Loads it once, when the application starts.
class PLUIInitializer {
public:
    inline static engine::RuntimeScoped<engine::Event<PlumoUIConfiguration*>> ConfigurationUpdated;
    static PlumoUIConfiguration* Configuration(); // null before it was loaded
};

} // namespace PlumoStudios::PlumoUI
