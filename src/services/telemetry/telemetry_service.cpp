/*
 * Holds the registered analytics services, the chosen ones among them and the user properties in
 * one State, which Get creates on first use. Register prepares a service, sends it the current
 * properties and announces it. UpdateActiveServices may run before or after that, because the
 * chosen names are kept for later registrations. Timed events and stored properties go to the
 * registered services, chosen or not, whereas AddUserProperty and AppendUserProperty reach just
 * the chosen ones. Each service has its own queue for early events.
 */
#include "services/telemetry/telemetry_service.h"

#include "core/texts/text.h"
#include "engine/objects/runtime.h"
#include "services/saving/save_manager_telemetry.h"
#include "services/telemetry/telemetry_location_info.h"
#include "services/telemetry/user_properties.h"

#include <algorithm>

namespace PlumoStudios::Telemetry::Services {

// --- A service

void TelemetryService::Initialize(const std::string& saveManagerKey) {
    // A prefix that is already set stays, so a second call doesn't move the service's saved values
    // to other keys.
    if (m_SaveManagerKey.empty()) m_SaveManagerKey = saveManagerKey + std::string(Name());
    // Goes through the virtual function so that a subclass overriding it learns the initial state.
    SetEnabled(m_IsEnabled);
}

void TelemetryService::QueueEvent(std::string_view eventName, Parameters parameters) {
    // The size is checked before adding: with 20 events waiting one more is taken, so the queue
    // ends at 21. After the flush nothing is queued.
    if (m_QueuedEvents && m_QueuedEvents->size() <= QUEUE_LENGTH)
        m_QueuedEvents->push_back({std::string(eventName), StoredParameters(parameters)});
}

void TelemetryService::LogPendingEventAndFlush() {
    if (!m_QueuedEvents) return;
    // Events that are logged during the loop are added at the end.
    for (size_t i = 0; i < m_QueuedEvents->size(); ++i) {
        // A copy, because LogEvent may lead to another queued event, and the vector's growth would
        // leave a reference dangling.
        const sQueuedEvent event = (*m_QueuedEvents)[i];
        // An event refused here is lost, since the whole queue goes after the loop.
        if (IsEnabled() && CanLogEvent(event.EventName)) LogEvent(event.EventName, event.Parameters);
    }
    // Only now does CanQueueEvents turn false, so events queued meanwhile keep their place behind
    // the older ones.
    m_QueuedEvents.reset();
}

void TelemetryService::LogInitEvents() {
    // Comes first, so that the waiting events go out ahead of the two install reports and the
    // queue is gone when those are made.
    LogPendingEventAndFlush();
    Plumo::SaveManagerTelemetry::SendFirstLaunchEvent();
    Plumo::SaveManagerTelemetry::LogNewInstall();
}

// --- The manager

namespace {

struct State {
    // By their types' full names.
    std::vector<std::pair<std::string, std::shared_ptr<TelemetryService>>> Services;
    std::vector<std::shared_ptr<TelemetryService>> ActiveServices;
    std::vector<std::string> ActiveServiceNames;
    bool UseAllServices = true;
    Properties::UserProperties UserProperties;
};
engine::RuntimeScoped<std::optional<State>> s_State;

State& Get() {
    if (s_State) return *s_State;
    // The state exists before the defaults are loaded, so a nested call of Get finds it instead of
    // starting again.
    s_State.emplace();
    s_State->UserProperties.LoadDefaults();
    TelemetryLocationInfo::InfoChanged.Add(&TelemetryServiceManager::UpdateUserProperties);
    return *s_State;
}

void SendUserProperties(TelemetryService& service) {
    for (const auto& [key, value] : Get().UserProperties.GetUserProperties())
        service.SetUserProperty(Plumo::ToUpper(key), value);
}

// Compares the ends of names, so "MetrixTelemetryService" matches that type whatever namespace
// precedes it.
bool IsChosen(const std::string& typeName) {
    const State& state = Get();
    return state.UseAllServices ||
           std::any_of(state.ActiveServiceNames.begin(), state.ActiveServiceNames.end(),
                       [&](const std::string& name) { return typeName.ends_with(name); });
}

// Services may be added or removed during the loop.
template <class Function> void ForEach(Function&& function) {
    const auto& services = Get().Services;
    for (size_t i = 0; i < services.size(); ++i) {
        // The index survives a reallocation of the vector, and the shared pointer keeps the
        // service alive even if the function unregisters it.
        const std::shared_ptr<TelemetryService> service = services[i].second;
        function(*service);
    }
}
template <class Function> void ForEachActive(Function&& function) {
    // Loops over a copy, because UpdateActiveServices clears the original list.
    const auto services = Get().ActiveServices;
    for (const auto& service : services) function(*service);
}

} // namespace

TelemetryService* TelemetryServiceManager::Find(std::string_view typeName) {
    for (const auto& [name, service] : Get().Services)
        if (name == typeName) return service.get();
    return nullptr;
}

void TelemetryServiceManager::Register(const std::string& typeName,
                                       std::shared_ptr<TelemetryService> service) {
    service->Initialize(OBJECT_NAME);
    Get().Services.emplace_back(typeName, service);
    if (IsChosen(typeName)) Get().ActiveServices.push_back(service);
    SendUserProperties(*service);
    // Announced last: handlers can already find the service, and it has been given its properties.
    ServiceAdded(*service);
}

void TelemetryServiceManager::Unregister(std::string_view typeName) {
    std::erase_if(Get().Services, [&](const auto& entry) { return entry.first == typeName; });
}

const std::vector<std::shared_ptr<TelemetryService>>& TelemetryServiceManager::ListOfServices() {
    return Get().ActiveServices;
}

void TelemetryServiceManager::UpdateActiveServices(const std::vector<std::string>& activeServices,
                                                   bool useAllServices) {
    State& state = Get();
    // The flag and the names must be set before the loop below, since IsChosen reads them from the
    // state.
    state.UseAllServices = useAllServices;
    state.ActiveServiceNames = activeServices;
    for (std::string& name : state.ActiveServiceNames)
        if (!name.ends_with(TELEMETRY_SERVICE_SUFFIX)) name += TELEMETRY_SERVICE_SUFFIX;
    state.ActiveServices.clear();
    for (const auto& [name, service] : state.Services)
        if (IsChosen(name)) state.ActiveServices.push_back(service);
}

void TelemetryServiceManager::StartTimedEvent(std::string_view eventName, Parameters parameters) {
    ForEach([&](TelemetryService& service) { service.StartTimedEvent(eventName, parameters); });
}
void TelemetryServiceManager::EndTimedEvent(std::string_view eventName, Parameters parameters) {
    ForEach([&](TelemetryService& service) { service.EndTimedEvent(eventName, parameters); });
}

// --- User properties

StoredParameters TelemetryServiceManager::UserProperties() {
    return Get().UserProperties.GetUserProperties();
}
std::string TelemetryServiceManager::GetUserProperty(std::string_view key) {
    return Get().UserProperties.Get(Plumo::ToUpper(key));
}
void TelemetryServiceManager::SetUserProperty(std::string_view key, std::string_view value) {
    Get().UserProperties.Set(Plumo::ToUpper(key), value);
    UpdateUserProperties();
}
void TelemetryServiceManager::SetUserProperty(std::string_view key, std::function<std::string()> value) {
    Get().UserProperties.Set(Plumo::ToUpper(key), std::move(value));
    UpdateUserProperties();
}
void TelemetryServiceManager::SetUserProperties(Parameters properties) {
    // Everything is stored before the single update; otherwise each property would send the whole
    // set to every service again.
    for (const auto& [key, value] : properties) Get().UserProperties.Set(Plumo::ToUpper(key), value);
    UpdateUserProperties();
}
void TelemetryServiceManager::RemoveUserProperty(std::string_view key) {
    // Has to leave the store too, or the next UpdateUserProperties would hand it to the services
    // again.
    Get().UserProperties.Remove(Plumo::ToUpper(key));
    ForEach([&](TelemetryService& service) { service.RemoveUserProperty(Plumo::ToUpper(key)); });
}
void TelemetryServiceManager::AddUserProperty(std::string_view key, Parameters parameters) {
    ForEachActive([&](TelemetryService& service) { service.AddUserProperty(key, parameters); });
}
void TelemetryServiceManager::AppendUserProperty(std::string_view key, Parameters parameters) {
    ForEachActive([&](TelemetryService& service) { service.AppendUserProperty(key, parameters); });
}
void TelemetryServiceManager::UpdateUserProperties() {
    ForEach([](TelemetryService& service) {
        // The values are handed over first, then the service is told to send them.
        SendUserProperties(service);
        service.UpdateUserProperties();
    });
}

} // namespace PlumoStudios::Telemetry::Services
