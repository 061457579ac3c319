#pragma once
// How long something lasts: an evening, an activity, a view. A timer for each event's name adds up real time between
// its start and its end and is then reported, with its parameters, to whoever listens.
//
//     TimedEventsManager m_Times{"EveningTimes"};                       // the key that it saves under
//     m_Times.OnEventEnded.Add(this, &Report::OnEventEnded);
//     m_Times.StartTimedEvent("Bath", {{"child", "1"}});
//     m_Times.EndTimedEvent("Bath");
//
// Timers are saved every few seconds. What a program that was killed left behind is reported by the next manager of that
// key, while it is being made: to the log file only.
#include "engine/objects/event.h"
#include "engine/objects/value.h"
#include "services/telemetry/telemetry_parameters.h"

#include <map>
#include <string>
#include <string_view>

namespace PlumoStudios::Telemetry::TimedEvents {

struct TelemetryTimer {
    std::string EventName, EventId;
    engine::Table Parameters;  // texts, the id among them
    float AccumulatedTime = 0; // seconds since the start or the last report
    bool IsStarted = false;

    std::string ParametersString() const; // "a: 1; b: 2", by name, without the id
    engine::Table ToHashtable() const;
    static TelemetryTimer FromHashtable(std::string name, const engine::Table& record); // stopped
};

// A line for each reported timer, in a file that people open as a table.
class TimedEventsLogger final : public engine::Object {
public:
    explicit TimedEventsLogger(const std::string& fileName); // its ending becomes ".csv"
    const std::string& LogFilePath() const { return m_LogFileName; }
    void LogEvent(const TelemetryTimer& timer);
    void DeleteLogFile();

    bool IsEnabled = true;

private:
    std::string m_LogFileName;
};

class TimedEventsManager final : public engine::Object {
public:
    explicit TimedEventsManager(std::string saveManagerKey);
    ~TimedEventsManager() override;

    engine::Event<const TelemetryTimer&> OnEventEnded;
    engine::Event<> OnLoadValidationFailed; // somebody changed the saved timers, which count no more

    // Ends a running one first.
    void StartTimedEvent(const std::string& eventName, Parameters parameters = {});
    void EndTimedEvent(const std::string& eventName);
    void FlushTimedEvent(const std::string& eventName);  // reports it now; a running one begins anew
    void RemoveTimedEvent(const std::string& eventName); // without a report
    void FlushSavedTimers();
    void ClearTimers();

    TimedEventsLogger& Logger() { return m_Logger; }

    static std::string GetParametersString(const engine::Table& parameters); // "a: 1, b: 2", in their order

    bool IsDebugEnabled = false; // what happens to each event is told in the log
    bool IsPaused = false;
    bool IsHandlingPauseManager = false; // holds while the game is paused
    float AutoFlushInterval = 0;         // seconds; 0: never
    float AutoSaveInterval = 5;
    // A running timer reports each time it passes that; a shorter one waits to be resumed.
    float FlushThreshold = 0;

private:
    template <class... Values> void Debug(std::string_view format, const Values&... values) const;
    void OnFrame();
    void SaveTimers();
    std::map<std::string, TelemetryTimer> LoadTimers();

    std::string m_SaveManagerKey, m_SessionId;
    TimedEventsLogger m_Logger;
    std::map<std::string, TelemetryTimer> m_EventTimers;
    int m_EventCount = 0;
    float m_AutoFlushTimer = 0, m_AutoSaveTimer = 0;
    double m_LastFrame;
};

} // namespace PlumoStudios::Telemetry::TimedEvents
