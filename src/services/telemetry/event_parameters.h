#pragma once
// Collects parameters that become known one by one. Each event logs those that it names.
//
//     s_Parameters.Set("entry_point", "Settings");
//     s_Parameters.Log("OpenGate", {"entry_point", "layout"});           entry_point=Settings layout=Unknown
#include "services/telemetry/telemetry_parameters.h"

namespace PlumoStudios::Telemetry {

class EventParameters : public StoredParameters {
public:
    void SetMissing(std::string_view key, std::string_view value);
    std::string Get(std::string_view key) const; // empty when it isn't known
    // What isn't known is reported as `unknown`, or left out when that is null.
    void Log(std::string_view eventName, std::initializer_list<const char*> keys,
             const char* unknown = "Unknown") const;
};

} // namespace PlumoStudios::Telemetry
