#pragma once
// The configuration of the gates ("Configs/AgeGate", which the data server may replace): which type of question is asked,
// also for single locations.
#include "engine/objects/runtime_scoped.h"
#include "services/configuration/filterable_configuration.h"
#include "user/gate_kinds.h"

#include <map>
#include <string>
#include <vector>

namespace PlumoStudios::AgeGates {

// Of the kinds that documents may name; DEFAULT for all others.
eChallengeType GetChallengeType(std::string_view name);

class AgeGateConfiguration final : public Configurations::SwrveDynamicConfiguration {
public:
    static void Describe(engine::Type<AgeGateConfiguration>& type) {
        type.Inherits<SwrveDynamicConfiguration>();
    }
    std::string Key() const override { return "AgeGate"; }
    void LoadFromJsonFile(const Configurations::JSONFile& file) override;

    int MaximumAge = 114, MinimumAge = 0;
    bool ShowCloseButton = true, ShowESRBLogoInExitGate = true;
    float AgeEnteredDelay = 0; // seconds
    bool FullScreenCloseButtonEnabled = true;
    eChallengeType AgeGateChallengeType = eChallengeType::DEFAULT;
    std::vector<std::string> ExitGateImages = DefaultImages();

    eChallengeType GetLocationOverride(const std::string& location) const; // in capitals
    bool HasLocationOverride(const std::string& location) const {
        return m_OverridenChallengeLocations.contains(location);
    }

private:
    static std::vector<std::string> DefaultImages();
    std::map<std::string, eChallengeType> m_OverridenChallengeLocations;
};

class AgeGateInitializer {
public:
    static AgeGateConfiguration* Configuration(); // null before the launch
    inline static engine::RuntimeScoped<engine::Event<AgeGateConfiguration*>> ConfigurationUpdated;
};

// In the language of the game; the default without a service.
std::string GetLocalizedText(std::string_view key, std::string_view defaultValue);
inline std::string GetLocalizedText(const std::string& key) { return GetLocalizedText(key, key); }

} // namespace PlumoStudios::AgeGates
