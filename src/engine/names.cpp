/*
 * Looks up enum names and values by linear search; the first match wins, and no match gives an
 * empty result.
 */
#include "engine/names.h"

namespace engine {

std::string_view EnumInfo::Find(int64_t value) const {
    for (const EnumName& entry : Names)
        if (entry.Value == value) return entry.Name;
    return {};
}

std::optional<int64_t> EnumInfo::Parse(std::string_view name) const {
    for (const EnumName& entry : Names)
        if (entry.Name == name) return entry.Value;
    return std::nullopt;
}

} // namespace engine
