#pragma once
// An event's parameters: texts by key, in the order given. Parameters is a view for the time of a call and is
// written where the call is; StoredParameters owns its texts.
//
//     PlumoTelemetry::LogEvent("Home_Button", {{"result", activity}, {"location", "Kitchen"}});
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace PlumoStudios::Telemetry {

struct sParameter {
    std::string_view Key, Value;
};

class Parameters {
public:
    Parameters() = default;
    Parameters(std::initializer_list<sParameter> items)
        : m_Items(items.begin(), items.size()) {}
    Parameters(std::span<const sParameter> items)
        : m_Items(items) {}

    auto begin() const { return m_Items.begin(); }
    auto end() const { return m_Items.end(); }
    size_t Size() const { return m_Items.size(); }
    bool IsEmpty() const { return m_Items.empty(); }

private:
    std::span<const sParameter> m_Items;
};

class StoredParameters {
public:
    StoredParameters() = default;
    explicit StoredParameters(Parameters parameters);

    bool Set(std::string_view key, std::string_view value); // whether that changed anything
    const std::string* Find(std::string_view key) const;    // null when there is none
    void Remove(std::string_view key);
    void Clear() { m_Items.clear(); }
    bool IsEmpty() const { return m_Items.empty(); }
    auto begin() const { return m_Items.begin(); }
    auto end() const { return m_Items.end(); }

    operator Parameters() const; // good until the next change

private:
    std::vector<std::pair<std::string, std::string>> m_Items;
    mutable std::vector<sParameter> m_View;
};

} // namespace PlumoStudios::Telemetry
