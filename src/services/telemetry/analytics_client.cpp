/*
 * Records each analytics call as one line of JSON. The lines gather in a buffer that is appended
 * to the event file at the end of the frame and on a reset. A second file holds a small record of
 * the user, so that values set once and running sums carry over to later runs. Start reads that
 * record and must therefore come before the calls that use it.
 */
#include "services/telemetry/analytics_client.h"

#include "core/documents/json.h"
#include "engine/host/files.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>

namespace Plumo::Telemetry::Metrix {

using engine::Files;
using PlumoStudios::JsonUtilities::PlumoJson;

namespace {

constexpr const char* USER_FILE = "Analytics/user.json"; // what the service would know from earlier runs
constexpr const char* OLD_EVENT_FILE = "Analytics/events.old.jsonl";
// 8 MiB. The size is checked only in Start, so the file may grow past this during a run.
constexpr uintmax_t MAX_FILE_BYTES = 8 << 20;

struct State {
    rapidjson::StringBuffer Lines; // of this frame; keeps its memory
    engine::Table User;
    bool IsStarted = false, IsTrackingSessions = false;
};
State s_State;
rapidjson::Writer<rapidjson::StringBuffer> s_Writer; // one for all lines: a new one allocates

// One line: {"call":"...","time":...,"KEY":...}
class Line {
public:
    // All lines share the writer and the buffer, so only one Line may exist at a time. The writer
    // needs the Reset, since it takes just one root object otherwise.
    explicit Line(std::string_view call) {
        s_Writer.Reset(s_State.Lines);
        s_Writer.StartObject();
        Add("call", call);
        Text("time");
        const int64_t time = int64_t(engine::Clock::Utc() * 1000);
        char text[32];
        // Written by hand to get exactly three decimals: 1700000000250 ms gives 1700000000.250.
        // The zeros in front matter, as 5 ms must become .005 and not .5.
        const int length = std::snprintf(text, sizeof(text), "%lld.%03d", time / 1000LL, int(time % 1000));
        s_Writer.RawValue(text, size_t(length), rapidjson::kNumberType);
    }
    // Closes the object. A temporary Line is thus complete at the end of its statement, a named
    // one at the end of its block.
    ~Line() {
        s_Writer.EndObject();
        s_State.Lines.Put('\n');
    }

    Line& Add(std::string_view key, std::string_view value) {
        Text(key);
        Text(value);
        return *this;
    }
    // Pass texts as std::string_view: a plain const char* would end up here, because the
    // conversion from pointer to bool ranks before the one to a string_view.
    Line& Add(std::string_view key, bool value) {
        Text(key);
        s_Writer.Bool(value);
        return *this;
    }
    Line& Add(std::string_view key, int value) {
        Text(key);
        s_Writer.Int(value);
        return *this;
    }
    Line& Add(std::string_view key, Parameters values) {
        Text(key);
        s_Writer.StartObject();
        for (const auto& [name, value] : values) Add(name, std::string_view(value));
        s_Writer.EndObject();
        return *this;
    }

private:
    void Text(std::string_view text) {
        // An empty view may have a null pointer, which RapidJSON doesn't accept even with length
        // 0.
        s_Writer.String(text.empty() ? "" : text.data(), rapidjson::SizeType(text.size()));
    }
};

void SaveUser() {
    if (const auto text = PlumoJson::jsonEncode(s_State.User, true)) Files::Write(USER_FILE, *text);
}

void Reset() {
    // The last line must be in the buffer before Flush, as the state is replaced right after it.
    if (s_State.IsStarted && s_State.IsTrackingSessions) Line("endSession");
    AnalyticsClient::Flush();
    s_State = State();
}
RESET_HOOK(Reset)
FRAME_HOOK(END, AnalyticsClient::Flush)

} // namespace

void AnalyticsClient::Flush() {
    if (s_State.Lines.GetSize() == 0) return;
    constexpr int64_t RESERVED_BYTES = 1 << 20; // the rest of a full disk is reserved for saved games
    if (Files::FreeBytes() > RESERVED_BYTES) {
        Files::Append(EVENT_FILE, {s_State.Lines.GetString(), s_State.Lines.GetSize()});
    } else {
        // With 1 MiB or less free, events give way: both files go, and the lines of this frame are
        // dropped below.
        Files::Delete(EVENT_FILE);
        Files::Delete(OLD_EVENT_FILE);
    }
    s_State.Lines.Clear();
}

void AnalyticsClient::SetTrackingOptions(const std::map<std::string, bool>& ignored) {
    Line line("setTrackingOptions");
    for (const auto& [name, isIgnored] : ignored) line.Add(name, isIgnored);
}
void AnalyticsClient::EnableCoppaControl() { Line("enableCoppaControl"); }
void AnalyticsClient::TrackSessionEvents(bool isTracking) {
    // Start looks at this flag, so it must be set earlier for the run to get a "startSession"
    // line.
    s_State.IsTrackingSessions = isTracking;
    Line("trackSessionEvents").Add("on", isTracking);
}

void AnalyticsClient::Start(std::string_view projectKey, std::string_view userId) {
    std::error_code none;
    // For a missing file file_size returns the largest number, which would pass the comparison;
    // only the error code tells. It is filled in before && looks at it.
    if (std::filesystem::file_size(Files::ResolvePath(EVENT_FILE), none) > MAX_FILE_BYTES && !none)
        Files::Move(EVENT_FILE, OLD_EVENT_FILE);
    s_State.IsStarted = true;
    try {
        // Until this is read, SetOnceUserProperty and AddUserProperty would work from an empty
        // record and write that over the file.
        s_State.User = PlumoStudios::JsonUtilities::hashtableFromJson(Files::Read(USER_FILE).value_or(""));
    } catch (const std::exception&) { // damaged: start with an empty record
    }
    Line("start").Add("project", projectKey).Add("user", userId);
    if (s_State.IsTrackingSessions) Line("startSession");
}
bool AnalyticsClient::IsStarted() { return s_State.IsStarted; }
void AnalyticsClient::SetServerUrl(std::string_view url) { Line("setServerUrl").Add("url", url); }
void AnalyticsClient::SetLogging(bool isLogging) { Line("setLogging").Add("on", isLogging); }

void AnalyticsClient::LogEvent(std::string_view name, Parameters properties) {
    Line line("logEvent");
    line.Add("name", name);
    if (!properties.IsEmpty()) line.Add("properties", properties);
}
void AnalyticsClient::SetUserProperties(Parameters properties) {
    Line("setUserProperties").Add("properties", properties);
}

void AnalyticsClient::SetOnceUserProperty(std::string_view key, std::string_view value) {
    // The first text wins, across runs too: after "a", a call with "b" changes nothing and the
    // line says "a" again.
    if (!s_State.User[key].IsText()) {
        s_State.User.Set(key, value);
        SaveUser();
    }
    Line("setOnceUserProperty").Add(key, std::string_view(s_State.User[key].Text()));
}
void AnalyticsClient::AddUserProperty(std::string_view key, int number) {
    // A missing value counts as 0. The limits keep the conversion to int below defined: 2147483647
    // plus 1 stays 2147483647.
    const double sum =
        std::clamp(s_State.User[key].Or<double>(0) + number, double(INT32_MIN), double(INT32_MAX));
    s_State.User.Set(key, sum);
    SaveUser();
    // The line has the new sum, not the number added.
    Line("addUserProperty").Add(key, int(sum));
}
void AnalyticsClient::AddUserProperty(std::string_view key, Parameters values) {
    // Groups of values are only logged; unlike the sums, they don't go into the user's record.
    Line("addUserProperty").Add(key, values);
}
void AnalyticsClient::AppendUserProperty(std::string_view key, Parameters values) {
    Line("appendUserProperty").Add(key, values);
}

} // namespace Plumo::Telemetry::Metrix
