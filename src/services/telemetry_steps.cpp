// Steps of rehearsals:
//
//     expect event Activity_Complete                  that event was reported; waits for it up to 5 s
//     expect event Activity_Select result BATH        with that parameter
//
// The same line again means one more such event.
#include "core/documents/json.h"
#include "engine/host/files.h"
#include "engine/rehearsal.h"
#include "services/telemetry/analytics_client.h"

#include <map>
#include <sstream>

namespace Plumo::Telemetry::Metrix {

using engine::RehearsalStep;
using PlumoStudios::JsonUtilities::PlumoJson;

static bool IsExpected(const RehearsalStep& step, const engine::Value& line) {
    if (!line["name"].Is(engine::Value(step.Word(0)))) return false;
    for (size_t i = 1; i < step.Words(); i += 2)
        if (!line["properties"][step.Word(i)].Is(engine::Value(step.Word(i + 1)))) return false;
    return true;
}

static bool ExpectEvent(RehearsalStep& step) {
    static std::map<std::string, size_t> s_Seen; // how many, by the step's text
    size_t count = 0;
    std::string last;
    if (AnalyticsClient::IsStarted()) {
        AnalyticsClient::Flush();
        std::istringstream lines(engine::Files::Read(AnalyticsClient::EVENT_FILE).value_or(""));
        for (std::string text; std::getline(lines, text);) {
            if (text.starts_with("{\"call\":\"start\"")) count = 0; // another run's don't count
            if (!text.starts_with("{\"call\":\"logEvent\"")) continue;
            const engine::Value line = PlumoJson::jsonDecode(text);
            if (IsExpected(step, line)) ++count;
            last = line["name"].ToText() + " " + line["properties"].ToText();
        }
    }
    size_t& seen = s_Seen[step.Rest()];
    if (count > seen) return ++seen > 0;
    step.FailAfter(5, last.empty() ? "nothing was reported" : "the last event was " + last);
    return false;
}
REHEARSAL_STEP("expect event", ExpectEvent)

} // namespace Plumo::Telemetry::Metrix
