/*
 * Looks the keys up in the stored parameters, so that a missing one can be filled in, read as
 * empty or reported with a substitute.
 */
#include "services/telemetry/event_parameters.h"

#include "services/telemetry/plumo_telemetry.h"

namespace PlumoStudios::Telemetry {

void EventParameters::SetMissing(std::string_view key, std::string_view value) {
    if (!Find(key)) Set(key, value);
}

std::string EventParameters::Get(std::string_view key) const {
    const std::string* value = Find(key);
    return value ? *value : std::string();
}

void EventParameters::Log(std::string_view eventName, std::initializer_list<const char*> keys,
                          const char* unknown) const {
    StoredParameters parameters;
    for (const char* key : keys) {
        const std::string* value = Find(key);
        // With only layout=Wide stored, the keys entry_point and layout give entry_point=Unknown
        // layout=Wide, or just layout=Wide when unknown is null.
        if (value || unknown) parameters.Set(key, value ? std::string_view(*value) : unknown);
    }
    PlumoTelemetry::LogEvent(eventName, parameters);
}

} // namespace PlumoStudios::Telemetry
