/*
 * Adds up real time for each event name and reports the sum with its parameters through
 * OnEventEnded. OnFrame adds the frame's length to the started timers, saves them at intervals and
 * flushes those over the threshold. FlushTimedEvent is the one way to a report, whether a timer
 * was ended, passed the threshold or was left over from an earlier run. The map of timers and its
 * saved copy have to stay in step, so the methods that reset a timer or take it out save at once.
 */
#include "services/telemetry/timed_events.h"

#include "core/documents/json.h"
#include "core/texts/digest.h"
#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "core/time/date_time.h"
#include "core/time/pause_manager.h"
#include "core/time/update_runner.h"
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/objects/clock.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"
#include "services/telemetry/telemetry_module.h"

#include <cstdio>
#include <filesystem>

namespace PlumoStudios::Telemetry::TimedEvents {

using engine::Clock;
using Plumo::SaveManager;

static constexpr const char* EVENT_ID = "EVENT_ID";

// Without a pause manager the game counts as running.
static bool IsGamePaused() {
    return !Plumo::PauseManager::IsInstanceNull() && Plumo::PauseManager::Instance().IsPaused();
}

// --- One timer

std::string TelemetryTimer::ParametersString() const {
    // The map sorts by name, so the text doesn't depend on the order in which parameters were set.
    // The id is left out because LogEvent writes it in a column of its own.
    std::map<std::string, std::string> sorted;
    for (const auto& [key, value] : Parameters)
        if (key != EVENT_ID) sorted[key] = Plumo::ToText(value);
    std::string text;
    for (const auto& [key, value] : sorted) text += (text.empty() ? "" : "; ") + key + ": " + value;
    return text;
}

// The parameters become a JSON text inside the record, which FromHashtable parses again. IsStarted
// isn't stored, so a loaded timer is a stopped one, and flushing it removes it from the map.
engine::Table TelemetryTimer::ToHashtable() const {
    return {{"EVENT_NAME", EventName},
            {"ACCUMULATED_TIME", AccumulatedTime},
            {"PARAMETERS_JSON", JsonUtilities::toJson(Parameters)},
            {EVENT_ID, EventId}};
}

TelemetryTimer TelemetryTimer::FromHashtable(std::string name, const engine::Table& record) {
    TelemetryTimer timer;
    timer.EventName = Plumo::Read(record, "EVENT_NAME", name);
    timer.EventId = Plumo::Read(record, EVENT_ID, "");
    timer.AccumulatedTime = Plumo::Read(record, "ACCUMULATED_TIME", 0.0f);
    timer.Parameters = JsonUtilities::hashtableFromJson(Plumo::Read(record, "PARAMETERS_JSON", ""));
    return timer;
}

// --- The file

TimedEventsLogger::TimedEventsLogger(const std::string& fileName)
    : m_LogFileName(std::filesystem::path(fileName).replace_extension(".csv").string()) {}

void TimedEventsLogger::LogEvent(const TelemetryTimer& timer) {
    if (!IsEnabled) return;
    const Plumo::DateTime::sDate now = Plumo::DateTime::ToDate(Plumo::DateTime::ToLocal(Clock::Utc()));
    char moment[64]; // 12-hour clock
    // Hour 0 becomes 12 (11 % 12 + 1), 12 stays 12 (23 % 12 + 1) and 13 becomes 1 (24 % 12 + 1).
    // The text brings its own quotes for two columns, so {0} below has none.
    std::snprintf(moment, sizeof(moment), "\"%04d/%02d/%02d\",\"%02d:%02d:%02d\"", now.Year, now.Month,
                  now.Day, (now.Hour + 11) % 12 + 1, now.Minute, now.Second);
    engine::Files::Append(m_LogFileName,
                          Plumo::Format("{0},\"{1}\",\"{2}\",\"{3}\",\"{4}\"\n", moment, timer.EventName,
                                        timer.AccumulatedTime, timer.EventId, timer.ParametersString()));
}

void TimedEventsLogger::DeleteLogFile() { engine::Files::Delete(m_LogFileName); }

// --- The manager

TimedEventsManager::TimedEventsManager(std::string saveManagerKey)
    : m_SaveManagerKey(std::move(saveManagerKey))
    , m_SessionId(
          Plumo::ToHex(Plumo::Md5(engine::Device::Id() + std::to_string(int64_t(Clock::Utc() * 10'000'000)))))
    , m_Logger(m_SaveManagerKey)
    , m_LastFrame(Clock::Real()) {
    Plumo::UpdateRunner::UpdateCallback.Add(this, &TimedEventsManager::OnFrame);
    // Subscribed before the flush, or timers left from an earlier run would miss the log file.
    OnEventEnded.Add(&m_Logger, &TimedEventsLogger::LogEvent);
    FlushSavedTimers();
}

template <class... Values>
void TimedEventsManager::Debug(std::string_view format, const Values&... values) const {
    // This saves the formatting, but the caller has built its arguments by then. So
    // StartTimedEvent tests the flag itself before it builds the parameter text.
    if (!IsDebugEnabled) return;
    Plumo::Dorizuv::LogFormat("TimedEventsManager", "[{0}] {1}", m_SaveManagerKey,
                              Plumo::Format(format, values...));
}

std::string TimedEventsManager::GetParametersString(const engine::Table& parameters) {
    std::string text;
    for (const auto& [key, value] : parameters)
        text += (text.empty() ? "" : ", ") + key + ": " + Plumo::ToText(value);
    return text;
}

TimedEventsManager::~TimedEventsManager() {
    Plumo::UpdateRunner::UpdateCallback.Remove(this, &TimedEventsManager::OnFrame);
}

// Returns true when the interval has passed, and starts it again.
static bool IsOver(float& timer, float interval) {
    timer += Clock::Delta();
    if (timer < interval) return false;
    // The excess is dropped: with an interval of 5, a sum of 5.2 starts again at 0, not at 0.2.
    timer = 0;
    return true;
}

void TimedEventsManager::OnFrame() {
    // Taken before the pause check, so that paused time is used up frame by frame and isn't added
    // on resuming.
    const double length = Clock::Real() - std::exchange(m_LastFrame, Clock::Real());
    // Saving goes on during a pause; flushing and counting don't.
    if (IsOver(m_AutoSaveTimer, AutoSaveInterval)) SaveTimers();
    if (IsPaused || (IsHandlingPauseManager && IsGamePaused())) return;
    if (AutoFlushInterval > 0 && IsOver(m_AutoFlushTimer, AutoFlushInterval)) FlushSavedTimers();

    constexpr double MAX_FRAME = 1; // longer frames, as after the device slept, are left out
    // Names are copied here and flushed after the loop, because a flush lets handlers change the
    // map that the loop walks.
    std::vector<std::string> over;
    for (auto& [name, timer] : m_EventTimers) {
        if (!timer.IsStarted) continue;
        // A frame of exactly 1 s is still added. One of 30 s adds nothing and is logged for each
        // started timer instead.
        if (length > MAX_FRAME)
            PlumoTelemetry::LogEvent("DEBUG.Timer.DeltaTime",
                                     {{"AccumulatedTime", Plumo::Format("{0}", timer.AccumulatedTime)},
                                      {"UnscaledDeltaTime", Plumo::Format("{0}", float(length))},
                                      {"EventName", name}});
        else
            timer.AccumulatedTime += float(length);
        if (FlushThreshold > 0 && timer.AccumulatedTime > FlushThreshold) over.push_back(name);
    }
    for (const std::string& name : over) FlushTimedEvent(name);
}

void TimedEventsManager::StartTimedEvent(const std::string& eventName, Parameters parameters) {
    if (eventName.empty()) return;
    // A running timer that has reached the threshold is reported here and leaves the map, so a new
    // one is made below. One under the threshold stays and is resumed.
    EndTimedEvent(eventName);
    const auto [entry, isNew] = m_EventTimers.try_emplace(eventName);
    TelemetryTimer& timer = entry->second; // an existing one is resumed
    timer.IsStarted = true;
    // A resumed timer keeps its id and its first parameters; those passed now aren't used.
    if (!isNew) return Debug("Resumed timed event \"{0}\" ({1:N6})...", eventName, timer.AccumulatedTime);
    timer.EventName = eventName;
    // The session id hashes the device id and the manager's creation time. The count tells the
    // manager's own events apart: the first id ends in _0, the next in _1.
    timer.EventId = Plumo::Format("{0}_{1}", m_SessionId, m_EventCount++);
    for (const sParameter& parameter : parameters) timer.Parameters.Set(parameter.Key, parameter.Value);
    timer.Parameters.Set(EVENT_ID, timer.EventId);
    if (IsDebugEnabled)
        Debug("Started timed event \"{0}\" ({1})", eventName, GetParametersString(timer.Parameters));
}

void TimedEventsManager::EndTimedEvent(const std::string& eventName) {
    const auto found = m_EventTimers.find(eventName);
    if (found == m_EventTimers.end()) return;
    TelemetryTimer& timer = found->second;
    // Stopped first, so that FlushTimedEvent erases the timer instead of restarting it at 0.
    timer.IsStarted = false;
    const int cutoff = PlumoTelemetry::Configuration().TimerCutoff;
    if (timer.AccumulatedTime > float(cutoff)) {
        Plumo::Dorizuv::LogError(Plumo::Format("Removed timed event {0} (over cutoff: {1} / {2}).", eventName,
                                               timer.AccumulatedTime, cutoff));
        RemoveTimedEvent(eventName);
    } else if (timer.AccumulatedTime < FlushThreshold) {
        // With a threshold of 10, a timer at 4 s stays in the map, stopped, and one at exactly 10
        // s is reported. With 0, no sum is below it, so this case doesn't occur.
        Debug("Ended timed event \"{0}\" without flush (below threshold: {1:N6} / {2:N6}).", eventName,
              timer.AccumulatedTime, FlushThreshold);
    } else {
        // Read before the flush, which erases the timer that the reference points to.
        const float seconds = timer.AccumulatedTime;
        FlushTimedEvent(eventName);
        Debug("Ended timed event \"{0}\" ({1:N6}).", eventName, seconds);
    }
}

// The name must not refer to the map's own key, because it is read again after the entry may have
// been erased.
void TimedEventsManager::FlushTimedEvent(const std::string& eventName) {
    const auto found = m_EventTimers.find(eventName);
    if (found == m_EventTimers.end()) return;
    const TelemetryTimer reported = found->second; // a copy: handlers may start and end events
    if (reported.IsStarted)
        found->second.AccumulatedTime = 0;
    else
        m_EventTimers.erase(found);
    SaveTimers(); // or the next run would report it again
    OnEventEnded(reported);
    Debug("Flushed timed event \"{0}\" ({1:N6}).", eventName, reported.AccumulatedTime);
}

void TimedEventsManager::RemoveTimedEvent(const std::string& eventName) {
    if (m_EventTimers.erase(eventName) > 0) SaveTimers();
}

void TimedEventsManager::FlushSavedTimers() {
    // merge keeps the timer in memory when a saved one has the same name, so a current sum isn't
    // replaced by its older copy.
    m_EventTimers.merge(LoadTimers());
    std::vector<std::string> names;
    for (const auto& [name, timer] : m_EventTimers) names.push_back(name);
    if (!names.empty()) Debug("Flushing {0} timed events...", names.size());
    for (const std::string& name : names) FlushTimedEvent(name);
    // Also runs when there was nothing to flush. After a failed check it replaces the rejected
    // record with one that has a matching hash.
    SaveTimers();
}

void TimedEventsManager::ClearTimers() {
    m_EventTimers.clear();
    SaveTimers();
}

// --- Saved timers

static std::string ValidationHash(const std::string& record) {
    // The package is part of the input, so the same record gives a different hash under another
    // package.
    return Plumo::ToHex(Plumo::Md5(engine::Device::Profile().Package + record));
}

void TimedEventsManager::SaveTimers() {
    engine::Table timers;
    for (const auto& [name, timer] : m_EventTimers) timers.Set(name, timer.ToHashtable());
    // The hash must be made from the very string that is saved, because LoadTimers hashes the
    // loaded text before parsing it.
    const std::string record = JsonUtilities::toJson(timers);
    SaveManager::Instance().Save(m_SaveManagerKey, record);
    SaveManager::Instance().Save(m_SaveManagerKey + "Validation", ValidationHash(record));
    for (const auto& [name, timer] : m_EventTimers)
        Debug("Saved timed event \"{0}\" ({1:N6}).", name, timer.AccumulatedTime);
    if (!m_EventTimers.empty()) Debug("Saved {0} timed events.", m_EventTimers.size());
}

std::map<std::string, TelemetryTimer> TimedEventsManager::LoadTimers() {
    const std::string record = SaveManager::Instance().Load(m_SaveManagerKey, "");
    const std::string hash = SaveManager::Instance().Load(m_SaveManagerKey + "Validation", "");
    std::map<std::string, TelemetryTimer> timers;
    // Nothing saved yet, as on a first run, doesn't count as a failed check.
    if (record.empty()) return timers;
    if (!Plumo::EqualsIgnoringCase(hash, ValidationHash(record))) {
        Debug("Failed to load timed events.");
        PlumoTelemetry::LogDebug("Failed to load timed events. Invalid hash.");
        OnLoadValidationFailed();
        return timers;
    }
    for (const auto& [name, timer] : JsonUtilities::hashtableFromJson(record))
        if (timer.IsTable()) {
            const TelemetryTimer& loaded = timers[name] =
                TelemetryTimer::FromHashtable(name, timer.Members());
            Debug("Loaded timed event \"{0}\" ({1:N6}).", name, loaded.AccumulatedTime);
        }
    if (!timers.empty()) Debug("Loaded {0} timed events.", timers.size());
    return timers;
}

} // namespace PlumoStudios::Telemetry::TimedEvents
