#pragma once
// Measures how long something lasts: an evening, an activity, a view. Each event name has a timer, which adds up real
// time from start to end. Then OnEventEnded reports it with its parameters.
//
//     TimedEventsManager m_Times{"EveningTimes"};                       // the key that it saves under
//     m_Times.OnEventEnded.Add(this, &Report::OnEventEnded);
//     m_Times.StartTimedEvent("Bath", {{"child", "1"}});
//     m_Times.EndTimedEvent("Bath");
//
// Timers are saved every few seconds. If the program was killed, the next manager with that key reports them in its
// constructor. Only the log file gets those, because there can't be a subscriber yet.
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

// Writes a line for each reported timer to a CSV file.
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
    engine::Event<> OnLoadValidationFailed; // the saved timers were tampered with, and are dropped

    // Ends a running one first.
    void StartTimedEvent(const std::string& eventName, Parameters parameters = {});
    void EndTimedEvent(const std::string& eventName);
    void FlushTimedEvent(const std::string& eventName);  // reports it now; a running one starts again at 0
    void RemoveTimedEvent(const std::string& eventName); // without a report
    void FlushSavedTimers();
    void ClearTimers();

    TimedEventsLogger& Logger() { return m_Logger; }

    static std::string GetParametersString(const engine::Table& parameters); // "a: 1, b: 2", in their order

    bool IsDebugEnabled = false; // logs what happens to each event
    bool IsPaused = false;
    bool IsHandlingPauseManager = false; // stops the timers while the game is paused
    float AutoFlushInterval = 0;         // seconds; 0: never
    float AutoSaveInterval = 5;
    // Seconds. A running timer is reported each time it passes this. One that ends earlier isn't reported, but kept
    // to be resumed.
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
