/*
 * Builds tables of enumeration names at compile time and searches them at run time. ENUM_NAMES
 * defines a function EnumEntries beside the enumeration; EnumData finds it by its argument's type
 * and stores the array it returns. EnumInfo only views that array, and NameOf and ParseEnum
 * convert through it.
 */
#pragma once
// Names of types and of enumeration members, as content files, messages and logs spell them.
//
//     enum class eRooms { BATHROOM, KITCHEN };
//     ENUM_NAMES(eRooms, BATHROOM, KITCHEN)           // in the enumeration's namespace
//
//     NameOf(eRooms::KITCHEN)          "KITCHEN"
//     ParseEnum<eRooms>("KITCHEN")     eRooms::KITCHEN, or nothing
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

// "Plumo::Localization::Locale"; the name with dots is made by the type registry.
template <class T> constexpr std::string_view FullTypeName() {
    // The compiler's text for this function contains "T = engine::Log" followed by ';' or ']',
    // depending on the compiler; the name is what stands between.
    constexpr std::string_view text = __PRETTY_FUNCTION__;
    constexpr size_t begin = text.find("T = ") + 4;
    constexpr size_t end = text.find_first_of(";]", begin);
    return text.substr(begin, end - begin);
}

template <class T> constexpr std::string_view ShortTypeName() {
    constexpr std::string_view full = FullTypeName<T>();
    // Colons inside template arguments don't count: for "a::Box<b::Item>" only "a::Box" is
    // searched, which gives "Box<b::Item>".
    constexpr size_t colon = full.substr(0, full.find('<')).rfind("::");
    return colon == std::string_view::npos ? full : full.substr(colon + 2);
}

struct EnumName {
    std::string_view Name;
    int64_t Value;
};

struct EnumInfo {
    std::string_view Type;
    std::span<const EnumName> Names;

    std::string_view Find(int64_t value) const; // empty when no member has the value
    std::optional<int64_t> Parse(std::string_view name) const;
};

namespace detail {
template <class E> struct EnumData {
    static constexpr auto Names = [] {
        // Without ENUM_NAMES the table is empty, so NameOf gives an empty text and ParseEnum
        // nothing. The choice is made once per enumeration, so ENUM_NAMES must come before the
        // first use.
        if constexpr (requires { EnumEntries(E{}); })
            return EnumEntries(E{});
        else
            return std::array<EnumName, 0>{};
    }();
    static constexpr EnumInfo Info{ShortTypeName<E>(), Names};
};
} // namespace detail

template <class E> constexpr const EnumInfo& EnumInfoOf() { return detail::EnumData<E>::Info; }

template <class E>
    requires std::is_enum_v<E>
std::string_view NameOf(E value) {
    return EnumInfoOf<E>().Find(int64_t(value));
}

template <class E> std::optional<E> ParseEnum(std::string_view name) {
    const auto value = EnumInfoOf<E>().Parse(name);
    return value ? std::optional<E>(E(*value)) : std::nullopt;
}

} // namespace engine

// Four levels of four make 256 innermost rescans, and each rescan can unfold one more member. A
// list too long for them fails to compile.
#define ENGINE_EXPAND(...) ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(__VA_ARGS__))))
#define ENGINE_EXPAND4(...) ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(__VA_ARGS__))))
#define ENGINE_EXPAND3(...) ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(__VA_ARGS__))))
#define ENGINE_EXPAND2(...) ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(__VA_ARGS__))))
#define ENGINE_EXPAND1(...) __VA_ARGS__
#define ENGINE_PARENS ()
// A macro can't expand within itself, so ENGINE_NAMES_AGAIN is kept apart from its parentheses
// until the next rescan. __VA_OPT__ ends the chain after the last member.
#define ENGINE_NAMES(FIRST, ...)                                                                             \
    ::engine::EnumName{#FIRST, int64_t(Type::FIRST)},                                                        \
        __VA_OPT__(ENGINE_NAMES_AGAIN ENGINE_PARENS(__VA_ARGS__))
#define ENGINE_NAMES_AGAIN() ENGINE_NAMES

#define ENUM_NAMES(TYPE, ...)                                                                                \
    [[maybe_unused]] constexpr auto EnumEntries(TYPE) {                                                      \
        using Type = TYPE;                                                                                   \
        return std::to_array<::engine::EnumName>({ENGINE_EXPAND(ENGINE_NAMES(__VA_ARGS__))});                \
    }
