#include "core/texts/table_reader.h"

#include "engine/objects/errors.h"
#include "engine/objects/numbers.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace Plumo {

using engine::Value;

bool detail::ToBool(const Value& value) {
    if (value.IsNumber()) return value.Number() != 0;
    return value.IsText() ? ParseBool(value.Text()) : value.As<bool>();
}

int32_t detail::ToInt(const Value& value, const NumberFormat& format) {
    if (value.IsText()) return ParseInt(value.Text(), format);
    if (value.Holds<bool>()) return value.As<bool>();
    const double nearest = std::nearbyint(value.Number()); // halves go to the even neighbour
    if (!(nearest >= INT32_MIN && nearest <= INT32_MAX))
        throw engine::OverflowError(RoundTripText(value.Number()) + " is no 32-bit number");
    return int32_t(nearest);
}

double detail::ToDouble(const Value& value, const NumberFormat& format) {
    if (value.IsText()) return ParseDouble(value.Text(), format);
    return value.Holds<bool>() ? value.As<bool>() : value.Number();
}

int64_t detail::MemberAt(const engine::EnumInfo& type, int32_t position) {
    std::vector<int64_t> members;
    for (const engine::EnumName& name : type.Names) members.push_back(name.Value);
    std::sort(members.begin(), members.end());
    if (position < 0 || size_t(position) >= members.size())
        throw std::out_of_range(std::string(type.Type) + " has no member " + std::to_string(position));
    return members[size_t(position)];
}

std::optional<int64_t> ParseEnumText(const engine::EnumInfo& type, std::string_view text, bool ignoreCase) {
    text = Trimmed(text);
    int64_t number = 0;
    if (engine::ReadNumber(text.starts_with('+') ? text.substr(1) : text, number)) return number;

    int64_t members = 0;
    while (true) {
        const size_t comma = text.find(',');
        const std::string_view name = Trimmed(text.substr(0, comma));
        const auto found =
            std::find_if(type.Names.begin(), type.Names.end(), [&](const engine::EnumName& member) {
                return ignoreCase ? EqualsIgnoringCase(member.Name, name) : member.Name == name;
            });
        if (found == type.Names.end()) return std::nullopt;
        members |= found->Value;
        if (comma == std::string_view::npos) return members;
        text.remove_prefix(comma + 1);
    }
}

std::string ArrayListExtensions::ToCSV(const engine::List& list) {
    std::string text;
    for (const Value& item : list) {
        if (&item != &list.front()) text += ',';
        text += ToText(item);
    }
    return text;
}

} // namespace Plumo
