#pragma once
// Typed reading of decoded JSON tables, with a default for each key. Two readers, which differ in what a
// stored value of the wrong kind does:
//
//     HashtableExtensions::GetValue(table, "Enabled", true)          strict: it throws
//     IDictionaryExtensions::GetValue(table, "Enabled", true)        forgiving: it gives the default
//
// T is bool, int32_t, float, double, an enumeration, std::string, Table or List. Value types convert: texts
// to numbers (in the current NumberFormat, unless another is given), numbers to the nearest whole one, halves
// to the even neighbour. An enumeration is a member's name, or its position in the order of the members'
// values. Texts, tables and lists don't convert in the strict reader. Null reads as the default there, except
// for value types, which throw.
#include "core/texts/text.h"
#include "engine/objects/value.h"

#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Plumo {

namespace detail {
bool ToBool(const engine::Value& value);
int32_t ToInt(const engine::Value& value, const NumberFormat& format);
double ToDouble(const engine::Value& value, const NumberFormat& format);
// The member at a position; std::out_of_range when there is none.
int64_t MemberAt(const engine::EnumInfo& type, int32_t position);

template <class T> T Convert(const engine::Value& value, const NumberFormat& format) {
    if constexpr (std::is_same_v<T, bool>)
        return ToBool(value);
    else if constexpr (std::is_integral_v<T>) {
        static_assert(sizeof(T) == 4, "numbers are read as 32-bit ones");
        return T(ToInt(value, format));
    } else
        return T(ToDouble(value, format));
}
} // namespace detail

// A member's name, several joined by commas, or a whole number taken as the value.
std::optional<int64_t> ParseEnumText(const engine::EnumInfo& type, std::string_view text,
                                     bool ignoreCase = false);

namespace HashtableExtensions {

template <class T>
T GetValue(const engine::Table& table, std::string_view key, const NumberFormat& format, const T& otherwise) {
    const engine::Value* value = table.Find(key);
    if (!value) return otherwise;
    if constexpr (std::is_enum_v<T>) {
        const engine::EnumInfo& type = engine::EnumInfoOf<T>();
        if (value->IsText()) return T(ParseEnumText(type, value->Text()).value_or(int64_t(otherwise)));
        return T(detail::MemberAt(type, detail::ToInt(*value, format)));
    } else if constexpr (std::is_arithmetic_v<T>) {
        return value->Is("") ? otherwise : detail::Convert<T>(*value, format);
    } else {
        return value->IsNull() ? otherwise : value->As<T>();
    }
}
template <class T> T GetValue(const engine::Table& table, std::string_view key, const T& otherwise) {
    return GetValue(table, key, NumberFormat::Current(), otherwise);
}
inline std::string GetValue(const engine::Table& table, std::string_view key, const char* otherwise) {
    return GetValue(table, key, std::string(otherwise));
}

} // namespace HashtableExtensions

namespace DictionaryExtensions {

// False, and `value` untouched, when the key is missing or its value can't become a T. Numbers and truths
// become texts too.
template <class T> bool TryGetValue(const engine::Table& table, std::string_view key, T& value) {
    const engine::Value* stored = table.Find(key);
    if (!stored) return false;
    try {
        if constexpr (std::is_same_v<T, std::string>) {
            if (stored->IsList() || stored->IsTable()) return false;
            value = ToText(*stored);
        } else if constexpr (std::is_enum_v<T>) {
            const engine::EnumInfo& type = engine::EnumInfoOf<T>();
            const auto member = stored->IsText()
                                    ? ParseEnumText(type, stored->Text())
                                    : detail::MemberAt(type, detail::ToInt(*stored, NumberFormat::Current()));
            if (!member) return false;
            value = T(*member);
        } else if constexpr (std::is_arithmetic_v<T>) {
            value = detail::Convert<T>(*stored, NumberFormat::Current());
        } else {
            value = stored->IsNull() ? T() : stored->As<T>();
        }
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

} // namespace DictionaryExtensions

namespace IDictionaryExtensions {

template <class T> T GetValue(const engine::Table& table, std::string_view key, const T& otherwise) {
    T value = otherwise;
    return DictionaryExtensions::TryGetValue(table, key, value) ? value : otherwise;
}
inline std::string GetValue(const engine::Table& table, std::string_view key, const char* otherwise) {
    return GetValue(table, key, std::string(otherwise));
}

} // namespace IDictionaryExtensions

namespace ArrayListExtensions {

// Every element as a T; one of another kind throws InvalidCast.
template <class T> std::vector<T> ToList(const engine::List& list) {
    std::vector<T> items;
    items.reserve(list.size());
    for (const engine::Value& item : list) items.push_back(item.IsNull() ? T() : item.As<T>());
    return items;
}
// The elements' texts with commas between them, nothing quoted.
std::string ToCSV(const engine::List& list);

} // namespace ArrayListExtensions

namespace IDictionaryExtensions {
// The list under a key, each element as a T (another kind throws); the default when there is none.
template <class T>
std::vector<T> GetArray(const engine::Table& table, std::string_view key, const std::vector<T>& otherwise) {
    const engine::Value* list = table.Find(key);
    return list && list->IsList() ? ArrayListExtensions::ToList<T>(list->Items()) : otherwise;
}
} // namespace IDictionaryExtensions

} // namespace Plumo
