/*
 * Reads the analytics configuration, starts the client from it and forwards events and user
 * properties to that client. Load creates the configuration and the service, and the
 * configuration's two events then lead to InitializeSDK, which starts the client at most once.
 * Both sides share s_State: until its IsInitialized is set, the service holds user properties back
 * and passes no events on. The allow and block lists are read anew for each event, whereas the
 * keys, tracking options and server address are handed over only at the start.
 */
#include "services/telemetry/metrix.h"

#include "core/documents/json_file.h"
#include "core/start/core_services.h"
#include "core/start/module_initializer.h"
#include "core/texts/table_reader.h"
#include "core/texts/text.h"
#include "core/time/date_time.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "platform/hardware_device.h"
#include "platform/hardware_manager.h"
#include "platform/internet_reachability.h"
#include "services/configuration/configuration_source.h"
#include "services/telemetry/analytics_client.h"

namespace Plumo::Telemetry::Metrix {

using PlumoStudios::Configurations::DynamicConfiguration;
using PlumoStudios::DataServerClientModule::IConfigurationSource;
using PlumoStudios::Telemetry::Services::TelemetryServiceManager;

// --- The configuration

void MetrixConfiguration::LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) {
    using PlumoStudios::Configurations::Read;
    // An empty document leaves the values as they are. Any other replaces them as a whole, since a
    // missing entry falls back to the default given here and not to its former value.
    if (file.Values().IsEmpty()) return;
    m_Enabled = Read(file, "Enabled", false);
    m_ApiKey = Read(file, "ApiKey", "");
    m_InternalDevApiKey = Read(file, "InternalDevApiKey", "");
    m_DebugLogging = Read(file, "DebugLogging", false);
    m_TrackSessionEvents = Read(file, "TrackSession", false);
    m_TelemetryEnabled = Read(file, "TelemetryEnabled", false);
    m_TelemetryWhitelist = Read(file, "TelemetryWhitelist", std::vector<std::string>());
    m_TelemetryBlacklist = Read(file, "TelemetryBlacklist", std::vector<std::string>());
    m_UseID = Read(file, "UseID", true);
    m_ServerUrlOverride = Read(file, "ServerUrlOverride", "");

    // Start from "nothing allowed", not from what an earlier document allowed.
    m_TrackingOptions = {{"disableRegion", true}, {"disableCity", true},      {"disableLatLng", true},
                         {"disableIDFA", true},   {"disableIPAddress", true}, {"disableDMA", true},
                         {"disableADID", true},   {"disableCarrier", true}};
    // Each entry overrides one default: {"disableCity": false} lifts only that restriction and
    // leaves the other seven at true.
    const engine::Table options = Read(file, "TrackingOptions", engine::Table());
    for (const auto& [name, value] : options)
        if (!name.empty()) m_TrackingOptions[name] = Read(options, name, true);
}

// --- The client's start

namespace {

struct State {
    std::shared_ptr<MetrixConfiguration> Configuration;
    engine::Ref<MetrixTelemetryService> Service;
    bool IsInitialized = false;
};
engine::RuntimeScoped<State> s_State;

void InitializeSDK(const MetrixConfiguration& configuration) {
    // The order of the tests matters: a disabled configuration returns before the exchange, so a
    // later document in the same run can still start the client. Once it has started, every
    // further call ends here.
    if (!configuration.m_Enabled || std::exchange(s_State.IsInitialized, true)) return;
    s_State.Service->SetEnabled(configuration.m_TelemetryEnabled);
    // The client requires the tracking options, the COPPA setting and the session setting before
    // Start.
    AnalyticsClient::SetTrackingOptions(configuration.m_TrackingOptions);
    AnalyticsClient::EnableCoppaControl();
    AnalyticsClient::TrackSessionEvents(configuration.m_TrackSessionEvents);
    AnalyticsClient::Start(Hardware::Device::IsInternal() ? configuration.m_InternalDevApiKey
                                                          : configuration.m_ApiKey,
                           configuration.m_UseID ? HardwareManager::Instance().UUID() : std::string());
    AnalyticsClient::SetServerUrl(configuration.m_ServerUrlOverride);
    AnalyticsClient::SetLogging(configuration.m_DebugLogging);
    AnalyticsClient::SetOnceUserProperty("INSTALL_DATE", DateTime::ToDayText(engine::Clock::Utc()));
    // The count is kept from run to run, and the guard at the top lets this line add to it only
    // once in each.
    AnalyticsClient::AddUserProperty("TOTAL_NB_SESSIONS", 1);
    // Sends the properties set before the start, which UpdateUserProperties held back while
    // IsInitialized was false.
    s_State.Service->UpdateUserProperties();
}

void OnServerResponseReceived(DynamicConfiguration&) {
    InitializeSDK(*s_State.Configuration);
    // The queued events can be sent only once, so wait until the service is enabled.
    if (s_State.IsInitialized && s_State.Service->IsEnabled()) s_State.Service->LogInitEvents();
}

void ConfigUpdated(DynamicConfiguration& configuration) {
    // If the data server can be reached, wait for its newer document. Otherwise start the client with this one:
    // queued events such as the first launch would be lost if no response came in this run.
    if (!CoreServices::Get<IConfigurationSource>() ||
        !PlumoInternetReachability::Instance().IsInternetReachable())
        OnServerResponseReceived(configuration);
}

} // namespace

void MetrixWrapper::Load() {
    if (s_State.Configuration) return;
    s_State.Configuration = DynamicConfiguration::Create<MetrixConfiguration>();
    // The service and both handlers have to be in place before the configuration loads, because a
    // handler called during loading uses s_State.Service.
    s_State.Service = &TelemetryServiceManager::CreateService<MetrixTelemetryService>();
    s_State.Configuration->Updated.Add(&ConfigUpdated);
    s_State.Configuration->ServerResponseReceived.Add(&OnServerResponseReceived);
    s_State.Configuration->Load();
}

bool MetrixWrapper::Initialized() { return s_State.IsInitialized; }

const MetrixConfiguration& MetrixWrapper::Configuration() {
    Load();
    return *s_State.Configuration;
}

// --- The service

void MetrixTelemetryService::Initialize(const std::string& saveManagerKey) {
    SetEnabled(false); // until the client has started
    TelemetryService::Initialize(saveManagerKey);
}

void MetrixTelemetryService::SetUserProperty(std::string_view key, std::string_view value) {
    // An empty key is ignored. The flag is raised only when Set returns true, and it is never
    // lowered here, so an earlier unsent change isn't forgotten.
    if (!key.empty() && m_UserProperties.Set(key, value)) m_HasUnsentProperties = true;
}
void MetrixTelemetryService::RemoveUserProperty(std::string_view key) { m_UserProperties.Remove(key); }
void MetrixTelemetryService::AddUserProperty(std::string_view key, Parameters parameters) {
    AnalyticsClient::AddUserProperty(key, parameters);
}
void MetrixTelemetryService::AppendUserProperty(std::string_view key, Parameters parameters) {
    AnalyticsClient::AppendUserProperty(key, parameters);
}

// The client keeps the properties, so they are sent only when one has changed.
void MetrixTelemetryService::UpdateUserProperties() {
    // The start is tested first, so that calls made before it don't clear the flag. What is sent
    // is the whole set, not only the changed property.
    if (!s_State.IsInitialized || !std::exchange(m_HasUnsentProperties, false)) return;
    AnalyticsClient::SetUserProperties(m_UserProperties);
}

bool MetrixTelemetryService::CanLogEvent(std::string_view eventName) const {
    const MetrixConfiguration& configuration = MetrixWrapper::Configuration();
    // An empty allow list admits every name, and the block list wins over the allow list. With Cat
    // and Pizza allowed and Pizza blocked, Cat passes, while Pizza and Sushi don't.
    const std::vector<std::string>& allowed = configuration.m_TelemetryWhitelist;
    return (allowed.empty() || Contains(allowed, eventName)) &&
           !Contains(configuration.m_TelemetryBlacklist, eventName);
}

void MetrixTelemetryService::LogEvent(std::string_view eventName, Parameters parameters) {
    // Changed properties go out first, so that the client has them before it gets the event.
    UpdateUserProperties();
    if (s_State.IsInitialized) AnalyticsClient::LogEvent(eventName, parameters);
}

// --- The module

class MetrixSettings final : public ModuleSettings {};
REGISTER_TYPE(MetrixSettings)

class MetrixInitializer final : public ModuleInitializerOf<MetrixSettings> {
    void InitializeModule() override {
        MetrixWrapper::Load();
        OnSuccess();
    }
    // Can turn true later than OnSuccess is called, as the client's start may wait for the data
    // server's response.
    bool IsModuleInitialized() const override { return MetrixWrapper::Initialized(); }
};
REGISTER_TYPE(MetrixInitializer)

} // namespace Plumo::Telemetry::Metrix
