#pragma once
// Which country's language the device speaks, and in which currency its app store sells.
#include "engine/objects/event.h"
#include "engine/objects/runtime_scoped.h"

#include <string>
#include <string_view>

namespace PlumoStudios::Telemetry {

class TelemetryLocationInfo {
public:
    static void Initialize();
    static std::string GetNativeCountryCode();                        // "Unknown" until it is known
    static std::string GetStoreLocation();                            // "XXX" until the store has reported
    inline static engine::RuntimeScoped<engine::Event<>> InfoChanged; // after the store's currency was saved
};

} // namespace PlumoStudios::Telemetry
