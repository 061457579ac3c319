/*
 * Stores parameters as owned pairs in a vector, which keeps the order given, and finds a key by
 * comparing one pair after the other.
 */
#include "services/telemetry/telemetry_parameters.h"

#include <algorithm>

namespace PlumoStudios::Telemetry {

StoredParameters::StoredParameters(Parameters parameters) {
    m_Items.reserve(parameters.Size());
    // Copies the texts and keeps duplicate keys; Find, Set and Remove then work on the first of
    // them.
    for (const auto& [key, value] : parameters) m_Items.emplace_back(key, value);
}

template <class Items> static auto FindIn(Items& items, std::string_view key) {
    return std::find_if(items.begin(), items.end(), [&](const auto& item) { return item.first == key; });
}

bool StoredParameters::Set(std::string_view key, std::string_view value) {
    const auto found = FindIn(m_Items, key);
    if (found == m_Items.end()) {
        m_Items.emplace_back(key, value);
        return true;
    }
    if (found->second == value) return false;
    found->second = value;
    return true;
}

const std::string* StoredParameters::Find(std::string_view key) const {
    const auto found = FindIn(m_Items, key);
    return found == m_Items.end() ? nullptr : &found->second;
}

void StoredParameters::Remove(std::string_view key) {
    const auto found = FindIn(m_Items, key);
    if (found != m_Items.end()) m_Items.erase(found);
}

StoredParameters::operator Parameters() const {
    // Rebuilt on each conversion. The result points into m_View and the strings of m_Items, so
    // this object has to outlive it.
    m_View.clear();
    for (const auto& [key, value] : m_Items) m_View.push_back({key, value});
    return std::span<const sParameter>(m_View);
}

} // namespace PlumoStudios::Telemetry
