#pragma once
// Reads values from decoded JSON tables, converted to the type of their default.
//
//     m_Delay = Read(table, "Delay", 5.0f);
//
// A missing member gives the default. So does one that can't be converted, with a warning: one wrong value doesn't
// affect the others. HashtableExtensions::GetValue throws InvalidCast for it instead.
//
// T is bool, int32_t, float, double, an enumeration, std::string, Table, List or std::vector<std::string>.
// For int32_t numbers are rounded, halves to the even neighbour. Texts are parsed as numbers and booleans; an empty
// text gives the default. An enumeration is a member's name (an unknown one gives the default, with a warning), or
// its position in the order of the members' values. Texts, tables and lists aren't converted from other types; a list
// of texts leaves out all other items.
#include "engine/objects/value.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Plumo {

// Converts a single value. Returns false, and leaves the result untouched, if that isn't possible. Numbers and
// booleans also become texts. The texts "NaN" and "Infinity" are numbers, because JSON can't hold them otherwise.
bool TryConvert(const engine::Value& value, bool& result);
bool TryConvert(const engine::Value& value, int32_t& result);
bool TryConvert(const engine::Value& value, float& result);
bool TryConvert(const engine::Value& value, double& result);
bool TryConvert(const engine::Value& value, std::string& result);

// Parses a member's name, several names joined by commas, or an integer, which is the member's value.
std::optional<int64_t> ParseEnumText(const engine::EnumInfo& type, std::string_view text,
                                     bool ignoreCase = false);

namespace detail {
bool TryRead(const engine::Value& value, bool& result);
bool TryRead(const engine::Value& value, int32_t& result);
bool TryRead(const engine::Value& value, float& result);
bool TryRead(const engine::Value& value, double& result);
bool TryRead(const engine::Value& value, std::string& result);
bool TryRead(const engine::Value& value, engine::Table& result);
bool TryRead(const engine::Value& value, engine::List& result);
bool TryRead(const engine::Value& value, std::vector<std::string>& result);
bool TryReadEnum(const engine::Value& value, const engine::EnumInfo& type, int64_t& result);
template <class E>
    requires std::is_enum_v<E>
bool TryRead(const engine::Value& value, E& result) {
    int64_t member = int64_t(result);
    if (!TryReadEnum(value, engine::EnumInfoOf<E>(), member)) return false;
    result = E(member);
    return true;
}
void WarnOfType(std::string_view key, const engine::Value& value);
[[noreturn]] void ThrowInvalidCast(std::string_view key, const engine::Value& value);
} // namespace detail

template <class T> T Read(const engine::Table& table, std::string_view key, const T& defaultValue) {
    const engine::Value* value = table.Find(key);
    T result = defaultValue;
    if (value && !detail::TryRead(*value, result)) detail::WarnOfType(key, *value);
    return result;
}
inline std::string Read(const engine::Table& table, std::string_view key, const char* defaultValue) {
    return Read(table, key, std::string(defaultValue));
}

namespace HashtableExtensions {
template <class T> T GetValue(const engine::Table& table, std::string_view key, const T& defaultValue) {
    const engine::Value* value = table.Find(key);
    T result = defaultValue;
    if (value && !detail::TryRead(*value, result)) detail::ThrowInvalidCast(key, *value);
    return result;
}
// Every member, its value converted.
template <class T, class Converter>
std::map<std::string, T> ToDictionary(const engine::Table& table, Converter convert) {
    std::map<std::string, T> converted;
    for (const auto& [key, value] : table) converted.emplace(key, convert(value));
    return converted;
}
} // namespace HashtableExtensions

namespace DictionaryExtensions {
// The stored value without conversion; no result for another type.
template <class T> std::optional<T> GetOrNull(const engine::Table& table, std::string_view key) {
    const engine::Value* value = table.Find(key);
    return value && value->Holds<T>() ? std::optional(value->As<T>()) : std::nullopt;
}
// Returns false, and leaves the result untouched, for a missing member and for one that can't be converted.
template <class T> bool TryGetValue(const engine::Table& table, std::string_view key, T& result) {
    const engine::Value* value = table.Find(key);
    return value && detail::TryRead(*value, result);
}
// Compares type and value: a stored 1.0 doesn't equal the integer 1. A missing or null member equals nothing.
inline bool ValueEquals(const engine::Table& table, std::string_view key, const engine::Value& value) {
    const engine::Value* found = table.Find(key);
    return found && !found->IsNull() && found->GetKind() == value.GetKind() && *found == value;
}
} // namespace DictionaryExtensions

namespace ArrayListExtensions {
// Every element as a T; null is an empty one, and one of another kind throws InvalidCast.
template <class T> std::vector<T> ToList(const engine::List& list) {
    std::vector<T> items;
    items.reserve(list.size());
    for (const engine::Value& item : list) items.push_back(item.IsNull() ? T() : item.As<T>());
    return items;
}
std::string ToCSV(const engine::List& list); // "1,a,True", nothing quoted
} // namespace ArrayListExtensions

namespace IDictionaryExtensions {
// The list of that name, every element a T; the default when it is missing or something else.
template <class T> std::vector<T> GetArray(const engine::Table& table, std::string_view key,
                                           const std::vector<T>& defaultValue) {
    const engine::Value* value = table.Find(key);
    if (!value || !value->IsList()) return defaultValue;
    std::vector<T> items(value->Items().size());
    for (size_t i = 0; i < items.size(); ++i)
        if (!detail::TryRead(value->Items()[i], items[i])) return defaultValue;
    return items;
}
// Puts the other table's members into the first one. One that is there already throws ArgumentError, unless it may be
// replaced.
void AddRange(engine::Table& self, const engine::Table& values, bool overwriteExisting);
} // namespace IDictionaryExtensions

} // namespace Plumo
