#pragma once
// The client of the analytics service. This one sends nothing: it writes each call as a JSON line to a file in the
// data folder, which tests read. It collects no data itself, only what the game passes to it.
//     {"call":"logEvent","time":1735689600.25,"name":"Activity_Select","properties":{"result":"BATH"}}
//
// Lines are written at the end of the frame. Main thread only.
#include "services/telemetry/telemetry_parameters.h"

#include <map>
#include <string>
#include <string_view>

namespace Plumo::Telemetry::Metrix {

using PlumoStudios::Telemetry::Parameters;

class AnalyticsClient {
public:
    static constexpr const char* EVENT_FILE = "Analytics/events.jsonl";

    // Before Start.
    static void SetTrackingOptions(const std::map<std::string, bool>& ignored); // true: must not be collected
    static void EnableCoppaControl(); // the law about children's data
    static void TrackSessionEvents(bool isTracking);

    static void Start(std::string_view projectKey, std::string_view userId = {});
    static bool IsStarted();
    static void SetServerUrl(std::string_view url);
    static void SetLogging(bool isLogging);

    static void LogEvent(std::string_view name, Parameters properties = {});
    static void SetUserProperties(Parameters properties);
    // These values are kept from run to run.
    static void SetOnceUserProperty(std::string_view key, std::string_view value);
    static void AddUserProperty(std::string_view key, int number);
    static void AddUserProperty(std::string_view key, Parameters values);
    static void AppendUserProperty(std::string_view key, Parameters values);

    static void Flush(); // the lines so far are on the disk
};

} // namespace Plumo::Telemetry::Metrix
