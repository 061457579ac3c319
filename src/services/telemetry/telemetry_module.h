#pragma once
// The configuration "Telemetry": which services receive events, and what is reported about the framework's modules.
//
//     {"TimerCutoff": 5184000, "ListOfServices": ["Metrix"], "ModulesUserProperties": ["Localization"]}
//
// Without "ListOfServices" every service is active; with an empty one none is.
#include "core/patterns/singleton.h"
#include "services/configuration/filterable_configuration.h"
#include "services/telemetry/plumo_telemetry.h"

namespace PlumoStudios::Telemetry {

class PlumoTelemetryWrapperConfiguration final : public Configurations::SwrveDynamicConfiguration {
public:
    std::string Key() const override { return "Telemetry"; }
    void LoadFromJsonFile(const Configurations::JSONFile& file) override;

    const std::vector<std::string>& ModulesUserProperties() const { return m_ModulesUserProperties; }

    bool IsConsoleEnabled = false;
    bool IsEventNameCollectionEnabled = false; // by a developer only: each load switches it off
    bool IsSearchAdAttributesEnabled = false;
    bool IsServiceDebuggingEnabled = false, IsServiceLoggingEnabled = false;
    std::string AppNameLocalizationKey;
    std::string EmailRecipient;
    int TimerCutoff = 5184000; // seconds; timed events that took longer are dropped
    std::vector<std::string> ListOfServices;

private:
    static const std::vector<std::string> MODULES_USER_PROPERTIES;
    std::vector<std::string> m_ModulesUserProperties = MODULES_USER_PROPERTIES;
};

// The same calls, on a persistent scene object.
class PlumoTelemetryWrapper final : public Plumo::SingletonComponent<PlumoTelemetryWrapper>,
                                    public PlumoTelemetry {};

} // namespace PlumoStudios::Telemetry
