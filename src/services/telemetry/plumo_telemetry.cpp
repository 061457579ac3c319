/*
 * Takes the game's events, contexts and user properties and hands them to the telemetry services.
 * LogEvent records the name if that is configured, repairs it, and has each listed service log or
 * queue the event. While an expected service is still missing, a copy is also kept in s_State, and
 * OnServiceAdded passes these copies on when that service appears. Contexts form a stack whose top
 * one logs its collected events when it ends. Timed events and user properties go straight to
 * TelemetryServiceManager.
 */
#include "services/telemetry/plumo_telemetry.h"

#include "core/documents/json.h"
#include "engine/host/files.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "platform/internet_reachability.h"
#include "services/game_language.h"
#include "services/telemetry/install_referrer.h"
#include "services/telemetry/telemetry_location_info.h"
#include "services/telemetry/telemetry_module.h"
#include "services/telemetry/telemetry_service.h"

#include <algorithm>

namespace PlumoStudios::Telemetry {

using JsonUtilities::PlumoJson;
using Plumo::PlumoInternetReachability;
using Services::sQueuedEvent;
using Services::TelemetryService;
using Services::TelemetryServiceManager;

namespace {

struct State {
    engine::Table EventNames; // those collected so far
    std::vector<std::shared_ptr<TelemetryContext>> ContextStack;
    // What was reported before every expected service exists, and their names.
    std::vector<sQueuedEvent> QueuedEvents;
    // Must equal the service's Name(); with another text the service would never be crossed off
    // and would not receive the early events.
    std::vector<std::string> UninitializedServices{"Metrix"};
    bool IsInitialized = false;
    std::shared_ptr<PlumoTelemetryWrapperConfiguration> Configuration;
    std::shared_ptr<Plumo::Telemetry::GooglePlay::GooglePlayTelemetry> GooglePlay;
};
engine::RuntimeScoped<State> s_State;

constexpr size_t MAX_QUEUED = 500; // in case an expected service never starts

bool IsInternetReachable() {
    // Singletons can't be created while the application quits.
    if (engine::Runtime::IsQuitting() && PlumoInternetReachability::IsInstanceNull()) return false;
    return PlumoInternetReachability::Instance().IsInternetReachable();
}

// CanLogEvent is asked only when the event is logged at once; a queued event is handed over
// without that check.
void Dispatch(TelemetryService& service, std::string_view eventName, Parameters parameters, bool isQueued) {
    if (isQueued)
        service.QueueEvent(eventName, parameters);
    else if (service.CanLogEvent(eventName))
        service.LogEvent(eventName, parameters);
}

void OnServiceAdded(TelemetryService& service) {
    // Nothing was erased if the service isn't expected or was crossed off before, so early events
    // are passed to a service only once.
    if (std::erase(s_State.UninitializedServices, service.Name()) == 0) return;
    const auto& active = TelemetryServiceManager::ListOfServices();
    const bool isActive =
        std::any_of(active.begin(), active.end(), [&](auto& one) { return one.get() == &service; });
    // A copy, because the original may be cleared on the next line and could change while the
    // events are passed on. It is kept as long as another expected service is missing.
    const std::vector<sQueuedEvent> events = s_State.QueuedEvents;
    if (s_State.UninitializedServices.empty()) s_State.QueuedEvents = {};
    if (!isActive) return;
    for (const sQueuedEvent& event : events)
        Dispatch(service, event.EventName, event.Parameters, !service.IsEnabled());
}

// "Menu..Play" was put together from parts of which one is missing: it becomes "Menu.UNKNOWN.Play".
std::string FillEmptyParts(std::string_view name) {
    std::string whole;
    // The <= lets a name that ends in a dot have an empty last part: "Menu.." becomes
    // "Menu.UNKNOWN.UNKNOWN". Likewise "..Play" becomes "UNKNOWN.UNKNOWN.Play".
    for (size_t begin = 0; begin <= name.size();) {
        const size_t end = std::min(name.find('.', begin), name.size());
        if (begin > 0) whole += '.';
        whole += end == begin ? "UNKNOWN" : name.substr(begin, end - begin);
        begin = end + 1;
    }
    return whole;
}

void CollectName(std::string_view eventName) {
    if (!s_State.Configuration || !s_State.Configuration->IsEventNameCollectionEnabled) return;
    // A name reported again keeps its single entry, but the whole file is written on each call.
    s_State.EventNames.Set(eventName, true);
    if (const auto text = PlumoJson::jsonEncode(s_State.EventNames, true))
        engine::Files::Write(PlumoTelemetry::GetTelemetryEventsFilePath(), *text);
}

void LoadCollectedNames() {
    const auto text = engine::Files::Read(PlumoTelemetry::GetTelemetryEventsFilePath());
    const engine::Value names = text ? PlumoJson::jsonDecode(*text) : engine::Value();
    if (names.IsTable()) s_State.EventNames = names.Members();
}

} // namespace

void PlumoTelemetry::Initialize() {
    if (std::exchange(s_State.IsInitialized, true)) return;
    TelemetryLocationInfo::Initialize();
    Configuration();
    TelemetryServiceManager::ServiceAdded.Add(&OnServiceAdded);
    GameLanguage::Changed.Add(&PlumoTelemetry::UpdateUserProperties);
    // Has to come before the referrer is logged, which can happen inside the call below.
    // CollectName would otherwise write the file anew without the names of earlier runs.
    LoadCollectedNames();
    s_State.GooglePlay = std::make_shared<Plumo::Telemetry::GooglePlay::GooglePlayTelemetry>();
    s_State.GooglePlay->LogInstallReferrerDetails();
}

PlumoTelemetryWrapperConfiguration& PlumoTelemetry::Configuration() {
    if (!s_State.Configuration) {
        s_State.Configuration =
            Configurations::DynamicConfiguration::Create<PlumoTelemetryWrapperConfiguration>();
        s_State.Configuration->Load();
    }
    return *s_State.Configuration;
}

// --- Events

void PlumoTelemetry::LogEvent(std::string_view eventName, Parameters parameters) {
    CollectName(eventName);
    std::string repaired;
    // eventName is only a view, so the repaired text needs a variable that lives until the end of
    // the method. The name was collected above in its unrepaired form.
    if (eventName.find("..") != eventName.npos) eventName = repaired = FillEmptyParts(eventName);

    const auto& services = TelemetryServiceManager::ListOfServices();
    for (size_t i = 0; i < services.size(); ++i) { // the list may change meanwhile
        // The copied pointer keeps the service alive even if it leaves the list while it handles
        // the event.
        const std::shared_ptr<TelemetryService> service = services[i];
        const bool isQueued = !service->IsEnabled() || (service->CanQueueEvents() && IsInternetReachable());
        Dispatch(*service, eventName, parameters, isQueued);
    }
    // Stores its own copies of the texts, under the repaired name. At the limit new events are no
    // longer added, so the earliest ones, such as those of the launch, are kept.
    if (!s_State.UninitializedServices.empty() && s_State.QueuedEvents.size() < MAX_QUEUED)
        s_State.QueuedEvents.push_back({std::string(eventName), StoredParameters(parameters)});
    EventReported(eventName, "LogEvent");
}

void PlumoTelemetry::LogEvent(const TelemetryEvent& event) {
    LogEvent(event.EventName(), event.GetParameters());
}

void PlumoTelemetry::LogDebug(std::string_view typeName, Parameters parameters) {
    StoredParameters all(parameters);
    // A TYPE among the caller's parameters wins over typeName.
    if (!all.Find("TYPE")) all.Set("TYPE", typeName);
    LogEvent("DEBUG", all);
}

void PlumoTelemetry::StartTimedEvent(std::string_view eventName, Parameters parameters) {
    CollectName(eventName);
    // Unlike in LogEvent, the name isn't repaired here, and nothing is kept for a service that is
    // still expected.
    TelemetryServiceManager::StartTimedEvent(eventName, parameters);
    EventReported(eventName, "StartTimedEvent");
}

void PlumoTelemetry::EndTimedEvent(std::string_view eventName, Parameters parameters) {
    CollectName(eventName);
    TelemetryServiceManager::EndTimedEvent(eventName, parameters);
    EventReported(eventName, "EndTimedEvent");
}

std::string PlumoTelemetry::GetTelemetryEventsFilePath() {
    return engine::Files::Folder() + "/" + ALL_EVENTS_FILE_NAME;
}
int PlumoTelemetry::GetTotalEventCounts() { return int(s_State.EventNames.Size()); }

// --- Contexts

void TelemetryContext::AddEvent(TelemetryEvent event) {
    // A unique event replaces those before it but not those after: A, B, unique C, D leaves C and
    // D.
    if (event.IsUniqueEvent()) ClearEvents();
    m_ContextEvents.push_back(std::move(event));
}
void TelemetryContext::LogEvents() const {
    for (const TelemetryEvent& event : m_ContextEvents) PlumoTelemetry::LogEvent(event);
}

void PlumoTelemetry::StartContext(std::shared_ptr<TelemetryContext> context) {
    s_State.ContextStack.push_back(std::move(context));
}
void PlumoTelemetry::EndContext() {
    if (s_State.ContextStack.empty()) return;
    // Holds the context while its events are logged. It is then erased by identity instead of
    // popping the top, since logging could have changed the stack.
    const std::shared_ptr<TelemetryContext> context = s_State.ContextStack.back();
    context->LogEvents();
    std::erase(s_State.ContextStack, context);
}
// Drops the contexts without logging their events.
void PlumoTelemetry::ClearContext() { s_State.ContextStack.clear(); }

TelemetryContext* PlumoTelemetry::GetCurrentContext() {
    // The stack keeps the ownership, so the pointer must not be used after the context has ended.
    if (!s_State.ContextStack.empty()) return s_State.ContextStack.back().get();
    engine::Log::Error("There is no context on the stack");
    return nullptr;
}

std::string PlumoTelemetry::GetFullContext() {
    std::string names;
    // The trailing dot lets an event name be appended directly: Menu and Settings give
    // "Menu.Settings.". A context with an empty name leaves two dots in a row, which LogEvent
    // fills with UNKNOWN.
    for (const auto& context : s_State.ContextStack) names += context->ContextName() + ".";
    return names;
}

// --- User properties

void PlumoTelemetry::SetUserProperty(std::string_view key, std::string_view value) {
    TelemetryServiceManager::SetUserProperty(key, value);
}
void PlumoTelemetry::SetUserProperty(std::string_view key, std::function<std::string()> value) {
    TelemetryServiceManager::SetUserProperty(key, std::move(value));
}
void PlumoTelemetry::SetUserProperties(Parameters properties) {
    TelemetryServiceManager::SetUserProperties(properties);
}
void PlumoTelemetry::AddUserProperty(std::string_view key, Parameters parameters) {
    TelemetryServiceManager::AddUserProperty(key, parameters);
}
void PlumoTelemetry::AppendUserProperty(std::string_view key, Parameters parameters) {
    TelemetryServiceManager::AppendUserProperty(key, parameters);
}
void PlumoTelemetry::UpdateUserProperties() { TelemetryServiceManager::UpdateUserProperties(); }

} // namespace PlumoStudios::Telemetry
