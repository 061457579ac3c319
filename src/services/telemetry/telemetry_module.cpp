/*
 * Reads the telemetry configuration, starts telemetry as a start-up module and reports module
 * versions as user properties. Loading the configuration hands the choice of services to
 * TelemetryServiceManager at once and rebuilds the list of module names. The post-initialization
 * action looks those names up in the project's metadata, so names from the file count only if it
 * was loaded before.
 */
#include "services/telemetry/telemetry_module.h"

#include "core/documents/json_file.h"
#include "core/start/module_initializer.h"
#include "core/start/project_metadata.h"
#include "services/telemetry/telemetry_service.h"

#include <algorithm>

namespace PlumoStudios::Telemetry {

const std::vector<std::string> PlumoTelemetryWrapperConfiguration::MODULES_USER_PROPERTIES = {
    "AgeGate",          "Metrix",
    "PlumoSettings",    "PlumoTelemetryWrapper",
    "com.plumo.abtest", "com.plumo.plumonetwork",
    "DataServerClient", "RateThisApp"};

void PlumoTelemetryWrapperConfiguration::LoadFromJsonFile(const Configurations::JSONFile& file) {
    using Configurations::Read;
    IsConsoleEnabled = Read(file, "ShowConsoleWindow", false);
    IsServiceDebuggingEnabled = Read(file, "EnableServiceDebug", false);
    IsServiceLoggingEnabled = Read(file, "EnableServiceLogging", false);
    IsSearchAdAttributesEnabled = Read(file, "EnableSearchAdsAttributes", false);
    AppNameLocalizationKey = Read(file, "AppTitleLocalizationKey", "APP_TITLE");
    EmailRecipient = Read(file, "EmailRecipient", "");
    // Limited before the cast, because converting a double beyond int's range is undefined: 1e12
    // becomes 2147483647, -5 becomes 0 and 12.9 becomes 12.
    TimerCutoff = int(std::clamp(Read(file, "TimerCutoff", 5184000.0), 0.0, double(INT32_MAX))); // cut
    IsEventNameCollectionEnabled = false;

    const engine::Value* services = file.Values().Find("ListOfServices");
    // A missing key or a value of another type, such as the text "Metrix", leaves all services
    // active. A list or null counts as a choice, so [] activates none.
    const bool isChosen = services && (services->IsList() || services->IsNull());
    ListOfServices = Read(file, "ListOfServices", std::vector<std::string>());
    Services::TelemetryServiceManager::UpdateActiveServices(ListOfServices, !isChosen);

    // Starting again from the built-in names keeps a second load from piling its names on those of
    // the first.
    m_ModulesUserProperties = MODULES_USER_PROPERTIES;
    for (std::string& name : Read(file, "ModulesUserProperties", std::vector<std::string>()))
        m_ModulesUserProperties.push_back(std::move(name));
}

REGISTER_TYPE(PlumoTelemetryWrapper)

// --- The module

class PlumoTelemetryWrapperSettings final : public Plumo::ModuleSettings {};
REGISTER_TYPE(PlumoTelemetryWrapperSettings)

class PlumoTelemetryWrapperInitializer final
    : public Plumo::ModuleInitializerOf<PlumoTelemetryWrapperSettings> {
    void InitializeModule() override {
        PlumoTelemetry::Initialize();
        OnSuccess();
    }
    bool IsModuleInitialized() const override { return true; }
};
REGISTER_TYPE(PlumoTelemetryWrapperInitializer)

// Reports the versions of the framework's modules, when start-up has ended.
class PlumoTelemetryWrapperPostInitializationAction final : public Plumo::ScriptableAction {
    void Invoke() override {
        const auto* project = Plumo::ProjectMetadata::Instance();
        if (!project) return;
        StoredParameters versions;
        for (const std::string& name : PlumoTelemetry::Configuration().ModulesUserProperties()) {
            const Plumo::ModuleMetadata* module = name.empty() ? nullptr : project->GetModuleMetadata(name);
            // Names that the project's metadata doesn't know are skipped, so the list may name
            // modules that aren't installed.
            if (!module || module->m_Name.empty()) continue;
            const std::string sdk = module->m_SdkVersion ? module->m_SdkVersion->m_Value : std::string();
            // SDK version "4.2" and module version "1.3" give "4.2_1.3"; without an SDK version it
            // is just "1.3".
            const std::string version = (sdk.empty() ? "" : sdk + "_") + module->m_Version.m_Value;
            if (!version.empty()) versions.Set("MODULE_" + module->m_Name, version);
        }
        PlumoTelemetry::SetUserProperties(versions);
    }
};
REGISTER_TYPE(PlumoTelemetryWrapperPostInitializationAction)

} // namespace PlumoStudios::Telemetry
