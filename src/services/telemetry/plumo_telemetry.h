#pragma once
// The entry point for all telemetry. It can be called at any time: events from before the analytics service is ready
// are queued.
//
//     PlumoTelemetry::LogEvent("Sound_Toggle", {{"result", "on"}});
//     PlumoTelemetry::SetUserProperty("MODULE_CAT", "1.2");
//
// The game's own events have their names and parameters in event_catalogue.h. Logging copies nothing and
// allocates nothing unless the event has to wait, so texts may be temporaries. What is logged leaves the
// device: never anything about a child that the catalogue doesn't list.
#include "engine/objects/event.h"
#include "engine/objects/runtime_scoped.h"
#include "services/telemetry/telemetry_parameters.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace PlumoStudios::Telemetry {

class PlumoTelemetryWrapperConfiguration;

// An event whose parameters are added one by one.
class TelemetryEvent {
public:
    explicit TelemetryEvent(std::string eventName, bool isUniqueEvent = false)
        : m_EventName(std::move(eventName))
        , m_IsUniqueEvent(isUniqueEvent) {}

    const std::string& EventName() const { return m_EventName; }
    bool IsUniqueEvent() const { return m_IsUniqueEvent; }
    const StoredParameters& GetParameters() const { return m_Parameters; }
    void AddParameter(std::string_view key, std::string_view value) { m_Parameters.Set(key, value); }
    void RemoveParameter(std::string_view key) { m_Parameters.Remove(key); }
    void ClearParameters() { m_Parameters.Clear(); }

private:
    std::string m_EventName;
    bool m_IsUniqueEvent;
    StoredParameters m_Parameters;
};

// A context such as an open view; contexts are nested. Its events are logged when it ends.
class TelemetryContext {
public:
    explicit TelemetryContext(std::string contextName = {}, bool trackTelemetry = true)
        : m_ContextName(std::move(contextName))
        , m_TrackTelemetry(trackTelemetry) {}

    const std::string& ContextName() const { return m_ContextName; }
    bool TrackTelemetry() const { return m_TrackTelemetry; }
    void AddEvent(TelemetryEvent event); // a unique event replaces all events so far
    void ClearEvents() { m_ContextEvents.clear(); }
    void LogEvents() const;

private:
    std::string m_ContextName;
    bool m_TrackTelemetry;
    std::vector<TelemetryEvent> m_ContextEvents;
};

class PlumoTelemetry {
public:
    static constexpr const char* ALL_EVENTS_FILE_NAME = "TelemetryEvents.json";

    static void Initialize(); // by its module
    static PlumoTelemetryWrapperConfiguration& Configuration();

    static void LogEvent(std::string_view eventName, Parameters parameters = {});
    static void LogEvent(const TelemetryEvent& event);
    // The event "DEBUG" of that "TYPE".
    static void LogDebug(std::string_view typeName, Parameters parameters = {});
    static void StartTimedEvent(std::string_view eventName, Parameters parameters = {});
    static void EndTimedEvent(std::string_view eventName, Parameters parameters = {});
    // Every event with the call that reported it: "LogEvent", "StartTimedEvent" or "EndTimedEvent". For the
    // advertising, which shows something at some of them (advertisement_helper.cpp).
    inline static engine::RuntimeScoped<engine::Event<std::string_view, std::string_view>> EventReported;

    static void StartContext(std::shared_ptr<TelemetryContext> context);
    static void EndContext();
    static void ClearContext();                   // forgets all, logs nothing
    static TelemetryContext* GetCurrentContext(); // null, and an error in the log, when there is none
    static std::string GetFullContext();          // "Title.PlayMenu."

    // Keys become upper-case. A function is called each time the properties are sent.
    static void SetUserProperty(std::string_view key, std::string_view value);
    static void SetUserProperty(std::string_view key, std::function<std::string()> value);
    static void SetUserProperties(Parameters properties);
    static void AddUserProperty(std::string_view key, Parameters parameters);
    static void AppendUserProperty(std::string_view key, Parameters parameters);
    static void UpdateUserProperties();

    static std::string GetTelemetryEventsFilePath();
    static int GetTotalEventCounts(); // names collected so far, when that is switched on
    static int GetTotalEventCurrentSession() { return 0; }
};

} // namespace PlumoStudios::Telemetry
