#pragma once
// The analytics service: passes PlumoTelemetry's events to the service's client, as far as the configuration "Metrix"
// allows it.
//
//     {"Enabled": true, "TelemetryEnabled": true, "ApiKey": "...", "TelemetryBlacklist": ["Sound_Toggle"]}
//
// The client starts once a run: when the data server has responded, or at once if it can't be reached. By default it
// must not collect any location, IP address, carrier or advertising id.
#include "services/configuration/filterable_configuration.h"
#include "services/telemetry/telemetry_service.h"

#include <map>

namespace Plumo::Telemetry::Metrix {

using PlumoStudios::Telemetry::Parameters;

class MetrixConfiguration final : public PlumoStudios::Configurations::SwrveDynamicConfiguration {
public:
    static constexpr const char* CONFIG_FILENAME = "Metrix";
    std::string Key() const override { return CONFIG_FILENAME; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;

    bool m_Enabled = false;
    std::string m_ApiKey, m_InternalDevApiKey;
    bool m_DebugLogging = false, m_TrackSessionEvents = false, m_TelemetryEnabled = false;
    std::map<std::string, bool> m_TrackingOptions; // true: must not be collected
    std::vector<std::string> m_TelemetryWhitelist, m_TelemetryBlacklist;
    bool m_UseID = true;
    std::string m_ServerUrlOverride; // empty: the client's own
};

class MetrixTelemetryService final : public PlumoStudios::Telemetry::Services::TelemetryService {
public:
    std::string_view Name() const override { return "Metrix"; }
    void Initialize(const std::string& saveManagerKey) override;
    void StartTimedEvent(std::string_view, Parameters) override {} // the service has no timed events
    void EndTimedEvent(std::string_view, Parameters) override {}
    void SetUserProperty(std::string_view key, std::string_view value) override;
    void RemoveUserProperty(std::string_view key) override; // the client keeps what it has
    void AddUserProperty(std::string_view key, Parameters parameters) override;
    void AppendUserProperty(std::string_view key, Parameters parameters) override;
    void UpdateUserProperties() override;
    bool CanLogEvent(std::string_view eventName) const override;
    void LogEvent(std::string_view eventName, Parameters parameters) override;

private:
    PlumoStudios::Telemetry::StoredParameters m_UserProperties;
    bool m_HasUnsentProperties = false;
};

class MetrixWrapper {
public:
    static void Load();        // once
    static bool Initialized(); // the client has started
    static const MetrixConfiguration& Configuration();
};

} // namespace Plumo::Telemetry::Metrix
