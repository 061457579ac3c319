/*
 * Converts the engine's loosely typed values to C++ types. TryConvert accepts texts, numbers and
 * booleans where they make sense and returns false for the rest. The functions for table members
 * build on it or insist on the exact type; some values make them return true with the result
 * untouched, so a default set beforehand survives. Two helpers report a value that doesn't fit,
 * one by a warning, one by an exception.
 */
#include "core/texts/table_reader.h"

#include "core/texts/dorizuv.h"
#include "core/texts/text.h"
#include "engine/objects/errors.h"
#include "engine/objects/numbers.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

using engine::Value;

static constexpr std::string_view TAG = "TableReader";

// --- Single values

// Converts a text with `parse`, which throws for an invalid one.
template <class T, class Parse> static bool TryParse(const Value& value, Parse parse, T& result) {
    try {
        // If `parse` throws, the assignment doesn't happen, and the result keeps its old value.
        result = parse(value.Text());
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

bool TryConvert(const Value& value, bool& result) {
    if (value.IsText()) return TryParse(value, ParseBool, result);
    if (!value.IsNumber() && !value.Holds<bool>()) return false;
    // Any number but 0 is true, fractions and negative ones included.
    result = value.IsNumber() ? value.Number() != 0 : value.As<bool>();
    return true;
}

bool TryConvert(const Value& value, int32_t& result) {
    // Texts are left to ParseInt alone. Numbers and booleans take the way through double below,
    // where true is 1.
    if (value.IsText()) return TryParse(value, ParseInt, result);
    double number = 0;
    if (!TryConvert(value, number)) return false;
    number = std::nearbyint(number); // halves go to the even neighbour
    // Put as a negation so that NaN, for which both comparisons are false, is refused, too. It
    // must precede the cast, which is undefined for numbers out of range.
    if (!(number >= INT32_MIN && number <= INT32_MAX)) return false;
    result = int32_t(number);
    return true;
}

bool TryConvert(const Value& value, double& result) {
    if (value.IsText()) {
        // Compared first with the very texts that RoundTripText writes for these three, so that
        // they can be read back whatever ParseDouble accepts.
        for (const double special : {double(NAN), double(INFINITY), -double(INFINITY)})
            if (value.Text() == RoundTripText(special)) {
                result = special;
                return true;
            }
        return TryParse(value, ParseDouble, result);
    }
    if (!value.IsNumber() && !value.Holds<bool>()) return false;
    result = value.IsNumber() ? value.Number() : value.As<bool>();
    return true;
}

bool TryConvert(const Value& value, float& result) {
    double number = 0;
    if (!TryConvert(value, number)) return false;
    result = float(number);
    return true;
}

bool TryConvert(const Value& value, std::string& result) {
    // Everything else has a text form, so a number or boolean converts as well.
    if (value.IsList() || value.IsTable()) return false;
    result = ToText(value);
    return true;
}

std::optional<int64_t> ParseEnumText(const engine::EnumInfo& type, std::string_view text, bool ignoreCase) {
    text = Trimmed(text);
    int64_t number = 0;
    // A number is taken as it is, even if no member has that value.
    if (engine::ReadNumber(text.starts_with('+') ? text.substr(1) : text, number)) return number;

    int64_t members = 0;
    while (true) {
        const size_t comma = text.find(',');
        // Without a further comma, substr takes the whole rest, which is the last name.
        const std::string_view name = Trimmed(text.substr(0, comma));
        const auto found =
            std::find_if(type.Names.begin(), type.Names.end(), [&](const engine::EnumName& member) {
                return ignoreCase ? EqualsIgnoringCase(member.Name, name) : member.Name == name;
            });
        if (found == type.Names.end()) return std::nullopt;
        // Names are combined as flags: members of 1 and 4 give 5. A single unknown name makes the
        // whole text invalid.
        members |= found->Value;
        if (comma == std::string_view::npos) return members;
        text.remove_prefix(comma + 1);
    }
}

// --- Members of a table

namespace detail {

template <class T> static bool TryReadNumber(const Value& value, T& result) {
    // Read into a local first, so that a number refused below doesn't overwrite the default.
    T number{};
    if (value.Is("")) return true;
    // TryConvert lets NaN and infinity through; members of a table must be finite.
    if (!TryConvert(value, number) || !std::isfinite(double(number))) return false;
    result = number;
    return true;
}
bool TryRead(const Value& value, bool& result) { return TryReadNumber(value, result); }
bool TryRead(const Value& value, int32_t& result) { return TryReadNumber(value, result); }
bool TryRead(const Value& value, float& result) { return TryReadNumber(value, result); }
bool TryRead(const Value& value, double& result) { return TryReadNumber(value, result); }

// Converts nothing, unlike TryConvert: a number isn't accepted for a string. Null counts as not
// given and keeps the default.
template <class T> static bool TryReadSameType(const Value& value, T& result) {
    if (value.IsNull()) return true;
    if (!value.Holds<T>()) return false;
    result = value.As<T>();
    return true;
}
bool TryRead(const Value& value, std::string& result) { return TryReadSameType(value, result); }
bool TryRead(const Value& value, engine::Table& result) { return TryReadSameType(value, result); }
bool TryRead(const Value& value, engine::List& result) { return TryReadSameType(value, result); }

bool TryRead(const Value& value, std::vector<std::string>& result) {
    if (!value.IsList()) return value.IsNull();
    // Reached only for a list, so null keeps the default items while an empty list removes them.
    // Items that aren't text are dropped, which moves later ones forward.
    result.clear();
    for (const Value& item : value.Items())
        if (item.IsText())
            result.push_back(item.Text());
        else
            Dorizuv::LogWarningFormat(TAG, "{0} is no text, and is left out of the list.", item.ToText());
    return true;
}

bool TryReadEnum(const Value& value, const engine::EnumInfo& type, int64_t& result) {
    if (value.IsText()) {
        // An unknown name is no failure for the caller: it's warned of here, and the result stays.
        if (const auto member = ParseEnumText(type, value.Text()))
            result = *member;
        else
            Dorizuv::LogWarningFormat(TAG, "{0} has no \"{1}\".", std::string(type.Type), value.Text());
        return true;
    }
    int32_t position = 0;
    // The bounds are checked before the position is used as an index below.
    if (!TryConvert(value, position) || position < 0 || size_t(position) >= type.Names.size()) return false;
    std::vector<int64_t> members;
    for (const engine::EnumName& name : type.Names) members.push_back(name.Value);
    // A number means the position among the members ordered by value, not the value itself. With
    // 10, 0 and 5, position 1 gives 5. Members of equal value each take a position.
    std::sort(members.begin(), members.end());
    result = members[size_t(position)];
    return true;
}

// Only logs; keeping the default is up to the caller.
void WarnOfType(std::string_view key, const Value& value) {
    Dorizuv::LogWarningFormat(TAG, "\"{0}\" can't be \"{1}\"; its default is used.", std::string(key),
                              value.ToText());
}
void ThrowInvalidCast(std::string_view key, const Value& value) {
    throw engine::InvalidCast(Format("\"{0}\" can't be \"{1}\"", std::string(key), value.ToText()));
}

} // namespace detail

std::string ArrayListExtensions::ToCSV(const engine::List& list) {
    std::string text;
    // The first item is known by its address, as comparing values would also drop the comma before
    // a later equal item.
    for (const Value& item : list) text += (&item == &list.front() ? "" : ",") + ToText(item);
    return text;
}

void IDictionaryExtensions::AddRange(engine::Table& self, const engine::Table& values,
                                     bool overwriteExisting) {
    for (const auto& [key, value] : values) {
        // Entries are set one by one, so those before a duplicate key remain in the table when
        // this throws.
        if (!overwriteExisting && self.Contains(key))
            throw engine::ArgumentError("An element with the same key already exists in the Dictionary: " +
                                        key);
        self.Set(key, value);
    }
}

} // namespace Plumo
