#include "engine/objects/names.h"

namespace engine {

std::string_view EnumInfo::Find(int64_t value) const {
    for (const EnumName& entry : Names)
        if (entry.Value == value) return entry.Name;
    return {};
}

std::optional<int64_t> EnumInfo::Parse(std::string_view name) const {
    if (name.empty()) return std::nullopt;
    for (const EnumName& entry : Names) // a quick test: most names differ in the last letter
        if (entry.Name.back() == name.back() && entry.Name == name) return entry.Value;
    return std::nullopt;
}

} // namespace engine
