#pragma once
// The receivers of PlumoTelemetry's events. Each analytics service is a subclass of TelemetryService; the manager
// keeps one instance of each.
//
//     auto& service = TelemetryServiceManager::CreateService<MetrixTelemetryService>();
//
// A service queues its first events until it is ready. Then LogInitEvents sends them, once. From then on events are
// logged directly, or dropped while the service is disabled.
#include "engine/objects/event.h"
#include "engine/objects/names.h"
#include "engine/objects/runtime_scoped.h"
#include "engine/objects/type.h"
#include "services/telemetry/telemetry_parameters.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace PlumoStudios::Telemetry::Services {

struct sQueuedEvent {
    std::string EventName;
    StoredParameters Parameters;
};

class TelemetryService : public engine::Object {
public:
    static void Describe(engine::Type<TelemetryService>&) {}
    static constexpr size_t QUEUE_LENGTH = 20; // a longer queue takes no more events

    virtual std::string_view Name() const = 0;
    virtual void Initialize(const std::string& saveManagerKey);
    virtual void QueueEvent(std::string_view eventName, Parameters parameters);
    virtual void LogInitEvents(); // by the service itself, when it is ready
    virtual void StartTimedEvent(std::string_view eventName, Parameters parameters) = 0;
    virtual void EndTimedEvent(std::string_view eventName, Parameters parameters) = 0;
    virtual void SetUserProperty(std::string_view key, std::string_view value) = 0;
    virtual void RemoveUserProperty(std::string_view key) = 0;
    virtual void AddUserProperty(std::string_view key, Parameters parameters) = 0;
    virtual void AppendUserProperty(std::string_view key, Parameters parameters) = 0;
    virtual void UpdateUserProperties() = 0; // sends what it was given
    virtual bool CanLogEvent(std::string_view eventName) const = 0;
    virtual void LogEvent(std::string_view eventName, Parameters parameters) = 0;
    virtual void SetEnabled(bool isEnabled) { m_IsEnabled = isEnabled; }

    bool IsEnabled() const { return m_IsEnabled; }
    bool CanQueueEvents() const { return m_QueuedEvents.has_value(); }
    // Prefix of the keys under which it saves values
    const std::string& SaveManagerKey() const { return m_SaveManagerKey; }

private:
    void LogPendingEventAndFlush();

    bool m_IsEnabled = true;
    std::string m_SaveManagerKey;
    std::optional<std::vector<sQueuedEvent>> m_QueuedEvents{std::in_place}; // gone after the first flush
};

class TelemetryServiceManager {
public:
    static constexpr std::string_view TELEMETRY_SERVICE_SUFFIX = "TelemetryService";
    static constexpr const char* OBJECT_NAME = "PlumoTelemetryWrapper";

    template <class T> static T& CreateService() {
        if (T* service = GetService<T>()) return *service;
        auto made = std::make_shared<T>();
        Register(engine::TypeOf<T>().FullName, made);
        return *made;
    }
    template <class T> static T* GetService() { return static_cast<T*>(Find(engine::TypeOf<T>().FullName)); }
    template <class T> static void DestroyService() { Unregister(engine::TypeOf<T>().FullName); }
    inline static engine::RuntimeScoped<engine::Event<TelemetryService&>> ServiceAdded;

    // Those that receive events.
    static const std::vector<std::shared_ptr<TelemetryService>>& ListOfServices();
    // Chooses them by the ends of their types' names: "Metrix".
    static void UpdateActiveServices(const std::vector<std::string>& activeServices, bool useAllServices);

    static void StartTimedEvent(std::string_view eventName, Parameters parameters);
    static void EndTimedEvent(std::string_view eventName, Parameters parameters);

    static StoredParameters UserProperties();
    static std::string GetUserProperty(std::string_view key); // empty without one
    static void SetUserProperty(std::string_view key, std::string_view value);
    static void SetUserProperty(std::string_view key, std::function<std::string()> value);
    static void SetUserProperties(Parameters properties);
    static void RemoveUserProperty(std::string_view key);
    static void AddUserProperty(std::string_view key, Parameters parameters);
    static void AppendUserProperty(std::string_view key, Parameters parameters);
    static void UpdateUserProperties(); // every service gets every value

private:
    static TelemetryService* Find(std::string_view typeName);
    static void Register(const std::string& typeName, std::shared_ptr<TelemetryService> service);
    static void Unregister(std::string_view typeName);
};

} // namespace PlumoStudios::Telemetry::Services
