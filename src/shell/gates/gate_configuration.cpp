/*
 * Loads the gates' settings and answers which type of question a location gets. A launch hook
 * loads the configuration and keeps it in s_Configuration; LoadFromJsonFile fills its fields and
 * the map of location overrides. Updates are announced through ConfigurationUpdated. Type names
 * pass through GetChallengeType, which limits documents to a fixed list.
 */
#include "shell/gates/gate_configuration.h"

#include "core/texts/dorizuv.h"
#include "core/texts/text.h"
#include "engine/objects/runtime.h"
#include "localization/localized_text_utility.h"

#include <algorithm>

namespace PlumoStudios::AgeGates {

REGISTER_TYPE(AgeGateConfiguration)

eChallengeType GetChallengeType(std::string_view name) {
    using enum eChallengeType;
    // The comparison is exact, so an allowed name in another case gives DEFAULT.
    for (const auto type :
         {BIRTH_YEAR, SHAPE, EXIT_SHAPE_IMAGE, SEQUENCE, SHAPE_IMAGE, EXIT_GATE, ACCESS_CODE, MULTIPLICATION})
        if (engine::NameOf(type) == name) return type;
    return DEFAULT;
}

std::string GetLocalizedText(std::string_view key, std::string_view defaultValue) {
    return Plumo::LocalizedTextUtility::GetLocalizedText(key, defaultValue);
}

std::vector<std::string> AgeGateConfiguration::DefaultImages() {
    return {"APPLE", "CLOUD", "FLOWER", "HEART", "HOUSE", "LEAF", "AIRPLANE", "STAR", "SUN"};
}

// Looks the location up as given, so it must be in upper case: shop misses an entry SHOP. An
// override stored as DEFAULT is still found and wins over AgeGateChallengeType.
eChallengeType AgeGateConfiguration::GetLocationOverride(const std::string& location) const {
    const auto found = m_OverridenChallengeLocations.find(location);
    return found == m_OverridenChallengeLocations.end() ? AgeGateChallengeType : found->second;
}

void AgeGateConfiguration::LoadFromJsonFile(const Configurations::JSONFile& file) {
    using Configurations::Read;
    // A setting missing from the document goes back to the default given here instead of keeping
    // its last value.
    MaximumAge = Read(file, "MaximumAge", 114);
    MinimumAge = Read(file, "MinimumAge", 0);
    ShowCloseButton = Read(file, "ShowCloseButton", true);
    AgeEnteredDelay = Read(file, "AgeEnteredDelay", 0.0f);
    FullScreenCloseButtonEnabled = Read(file, "FullScreenCloseButtonEnabled", true);
    const auto type = Read(file, "DefaultAgeGateChallengeType", eChallengeType::DEFAULT);
    // The detour through the name turns types outside the allowed list into DEFAULT.
    AgeGateChallengeType = GetChallengeType(engine::NameOf(type));
    ShowESRBLogoInExitGate = Read(file, "ShowESRBLogoInExitGate", true);
    ExitGateImages = Read(file, "ExitGateImages", DefaultImages());

    const engine::Value& overrides = Configurations::MembersOf(file)["AgeGateOverrides"];
    if (!overrides.IsList()) return; // keeps the overrides of the last document
    // Cleared once a list is present, so an empty list removes all overrides. If two usable
    // entries differ only in case, such as Shop and SHOP, the later one wins.
    m_OverridenChallengeLocations.clear();
    for (const engine::Value& entry : overrides.Items()) {
        const std::string location = entry["Location"].Or<std::string>("");
        const std::string type = entry["OverrideChallengeType"].Or<std::string>("");
        if (location.empty())
            Plumo::Dorizuv::LogWarningFormat("AgeGate", "Attempting to override Age Gate without a location");
        else if (type.empty())
            Plumo::Dorizuv::LogWarningFormat(
                "AgeGate", "Attempting to override Age Gate without an overriden Challenge Type");
        else
            m_OverridenChallengeLocations[Plumo::ToUpper(location)] = GetChallengeType(type);
    }
}

// --- Launch

static engine::RuntimeScoped<std::shared_ptr<AgeGateConfiguration>> s_Configuration;

static void OnApplicationLaunch() {
    s_Configuration = Configurations::DynamicConfiguration::Load<AgeGateConfiguration>(
        "DynamicConfigs/AgeGate", [](auto& updated) { AgeGateInitializer::ConfigurationUpdated(&updated); });
}
LOAD_HOOK(10, OnApplicationLaunch)

AgeGateConfiguration* AgeGateInitializer::Configuration() { return s_Configuration.get(); }

} // namespace PlumoStudios::AgeGates
