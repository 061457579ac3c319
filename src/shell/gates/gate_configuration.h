#pragma once
// The configuration of the gates ("Configs/AgeGate", which the data server may replace): which type of question is asked,
// also for single locations.
#include "engine/objects/runtime_scoped.h"
#include "services/configuration/filterable_configuration.h"
#include "user/gate_types.h"

#include <map>
#include <string>
#include <vector>

namespace PlumoStudios::AgeGates {

// DEFAULT for a name that isn't allowed in documents.
eChallengeType GetChallengeType(std::string_view name);

class AgeGateConfiguration final : public Configurations::SwrveDynamicConfiguration {
public:
    std::string Key() const override { return "AgeGate"; }
    void LoadFromJsonFile(const Configurations::JSONFile& file) override;

    int MaximumAge = 114, MinimumAge = 0;
    bool ShowCloseButton = true, ShowESRBLogoInExitGate = true;
    float AgeEnteredDelay = 0; // seconds
    bool FullScreenCloseButtonEnabled = true;
    eChallengeType AgeGateChallengeType = eChallengeType::DEFAULT;
    std::vector<std::string> ExitGateImages = DefaultImages();

    eChallengeType GetLocationOverride(const std::string& location) const; // in upper case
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

// In the game's language. Returns the default without a localisation service.
std::string GetLocalizedText(std::string_view key, std::string_view defaultValue);
inline std::string GetLocalizedText(const std::string& key) { return GetLocalizedText(key, key); }

} // namespace PlumoStudios::AgeGates
