#pragma once
// User properties for analytics: static texts, and functions that are called each time the values are read. A static
// value hides a function of the same key.
#include "services/telemetry/telemetry_parameters.h"

#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace PlumoStudios::Telemetry::Services::Properties {

class UserProperties {
public:
    static constexpr const char* NULL_VALUE = "null";
    using Getter = std::function<std::string()>;

    // An empty key is ignored everywhere.
    void Set(std::string_view key, std::string_view value);
    void Set(std::string_view key, Getter value); // a missing function reads as "null"
    std::string Get(std::string_view key) const;  // empty without one
    bool Contains(std::string_view key) const;
    void Remove(std::string_view key);
    void ClearDynamic() { m_DynamicProperties.clear(); }
    void ClearStatic() { m_StaticProperties.Clear(); }
    void ClearAll();

    StoredParameters GetUserProperties() const;
    StoredParameters EvaluateDynamicUserProperties() const;
    void LoadDefaults(); // in place of everything
    std::string ToString() const;
    static std::string ToString(const StoredParameters& properties);

private:
    std::vector<std::pair<std::string, Getter>> m_DynamicProperties;
    StoredParameters m_StaticProperties;
};

// The default properties. Nothing else about device and player is sent by default.
namespace DefaultDynamicUserProperties {
std::string GetDeviceLocation(); // the country of the phone's language setting
std::string IsInternalDevice();
std::string IsMusicEnabled();
std::string IsVoiceoverEnabled();
std::string GetLocaleIdentifier();
std::string GetDaysSinceLastLaunch(); // the same for the whole run
std::string GetStoreLocation();       // not among the defaults, like the next
bool IsAdvertisementHelperEnabled();
} // namespace DefaultDynamicUserProperties

} // namespace PlumoStudios::Telemetry::Services::Properties
