/*
 * Keeps the version that a configuration's document carries, and finds the versions of the module
 * that a configuration class belongs to. Load takes the version from a document and passes it to
 * SetVersion, which tells listeners of a change. The static lookups form a chain: from class name
 * to module name through a map, from there to the project's metadata, then to a parsed version.
 * CreateHashtable puts the results into the form that Load reads under its key.
 */
#include "services/configuration/configuration_metadata.h"

#include "core/start/project_metadata.h"
#include "core/texts/dorizuv.h"
#include "engine/objects/errors.h"
#include "services/configuration/dynamic_configuration.h"

namespace PlumoStudios::Configurations {

using Plumo::Dorizuv;
using Plumo::ModuleMetadata;

static constexpr std::string_view TAG = "Metadata";

void Metadata::SetVersion(Version version) {
    if (version == m_Version) return;
    // Stored before the event is raised, so a listener that calls GetVersion gets the new one.
    const Version previous = std::exchange(m_Version, version);
    // The default stands for no version read yet: reading 1.2 first is silent, and 1.3 after it
    // raises the event with 1.2 and 1.3.
    if (previous != DEFAULT_VERSION) VersionChanged(previous, version);
}

// A document without the table or without a version in it leaves the current version alone. A text
// that can't be parsed does replace it, with {0, 0, 0, -1}.
void Metadata::Load(const engine::Table& content) {
    const std::string version = Read(Read(content, KEY, engine::Table()), "Version", "");
    if (!version.empty()) SetVersion(Version::Parse(version).value_or(Version{{0, 0, 0, -1}}));
}

// --- Modules

static constexpr std::pair<std::string_view, std::string_view> TYPE_TO_MODULE_NAME_MAP[] = {
    {"ABTestConfiguration", "com.plumo.abtest"},
    {"ActiveItemManagerConfiguration", "PackDefinition"},
    {"MetrixConfiguration", "Metrix"},
    {"AdvertisementHelperConfiguration", "com.plumo.plumonetwork"},
    {"AgeGateConfiguration", "AgeGate"},
    {"PlumoNetworkConfiguration", "com.plumo.plumonetwork"},
    {"PlumoNetworkCreativesConfiguration", "com.plumo.plumonetwork"},
    {"PlumoNetworkDistributionConfiguration", "com.plumo.plumonetwork"},
    {"PlumoNetworkHubButtonConfiguration", "com.plumo.plumonetwork"},
    {"PlumoNetworkHubCampaignConfiguration", "com.plumo.plumonetwork"},
    {"PlumoNetworkHubConfiguration", "com.plumo.plumonetwork"},
    {"PlumoNetworkHubLayoutConfiguration", "com.plumo.plumonetwork"},
    {"PlumoTelemetryWrapperConfiguration", "PlumoTelemetryWrapper"},
    {"PlumoUIConfiguration", "PlumoUI"},
    {"ConfigurationManagerConfiguration", "Configuration"},
    {"CreditsConfiguration", "PlumoSettings"},
    {"CrossPromoConfiguration", "com.plumo.plumonetwork"},
    {"DataServerClientConfiguration", "DataServerClient"},
    {"HelpAndFaqConfiguration", "PlumoSettings"},
    {"HelpConfiguration", "PlumoSettings"},
    {"LegalPopupConfiguration", "LegalRequirements"},
    {"LocalizationConfiguration", "com.plumo.localization"},
    {"LocalizationManagerConfiguration", "Localization"},
    {"NetworkConfiguration", "HardwareManager"},
    {"NativeWebViewConfiguration", "NativeUtilities"},
    {"OverridesConfiguration", "com.plumo.localization"},
    {"PathsConfiguration", "AssetDownloader"},
    {"PrivacyPolicyConfiguration", "PlumoSettings"},
    {"RateThisAppConfiguration", "RateThisApp"},
    {"SaveManagerConfiguration", "SaveManager"},
    {"SettingsConfiguration", "PlumoSettings"},
    {"StructureConfiguration", "AssetDownloader"},
    {"UpdatesConfiguration", "Updates"},
    {"UserAgreementConfiguration", "PlumoSettings"},
    {"ValidatedTimeConfiguration", "Utilities"},
};

std::string_view Metadata::GetModuleName(const engine::TypeInfo& type) {
    const engine::TypeInfo& base = engine::TypeOf<DynamicConfiguration>();
    // The base class itself is refused too, since it belongs to no single module.
    if (&type == &base || !type.IsA(base))
        throw engine::ArgumentError(
            Plumo::Format("{0} is not a subclass of {1}.", std::string(type.Name), base.FullName));
    // Matched by the exact class name without its namespace, so a new or renamed configuration
    // class needs its own line in the map. The returned view points to a literal there and stays
    // valid.
    for (const auto& [configuration, module] : TYPE_TO_MODULE_NAME_MAP)
        if (configuration == type.Name) return module;
    Dorizuv::LogErrorFormat(TAG, "Unable to locate module name \"{0}\" in the type-to-module-name-map.",
                            std::string(type.Name));
    return {};
}

// Null when the class isn't in the map, when there is no project metadata, or when that metadata
// has nothing for the module. Callers must test for it.
const ModuleMetadata* Metadata::GetModuleMetadata(const engine::TypeInfo& type) {
    const std::string_view name = GetModuleName(type);
    const auto* project = name.empty() ? nullptr : Plumo::ProjectMetadata::Instance();
    return project ? project->GetModuleMetadata(name) : nullptr;
}

std::optional<Version> Metadata::GetModuleVersion(const engine::TypeInfo& type) {
    const ModuleMetadata* module = GetModuleMetadata(type);
    return module ? Version::Parse(module->m_Version.m_Value) : std::nullopt;
}

std::optional<Version> Metadata::GetSdkVersion(const engine::TypeInfo& type) {
    const ModuleMetadata* module = GetModuleMetadata(type);
    // The SDK version is optional even for a known module, so it has a test of its own.
    return module && module->m_SdkVersion ? Version::Parse(module->m_SdkVersion->m_Value) : std::nullopt;
}

// "SdkVersion" is left out when there is none, but "Version" is always written, as "0" if need be.
// Both lookups go through GetModuleName, so a class missing from the map is logged twice.
engine::Table Metadata::CreateHashtable(const engine::TypeInfo& type) {
    engine::Table table;
    if (const auto sdk = GetSdkVersion(type)) table.Set("SdkVersion", sdk->ToText());
    const auto version = GetModuleVersion(type);
    table.Set("Version", version ? version->ToText() : "0");
    return table;
}

} // namespace PlumoStudios::Configurations
