#pragma once
// The code standards for the parts of locales, each an enumeration in which None (0) means that no code is set. Numeric
// codes are members with an underscore: _419.
#include "engine/objects/names.h"
#include "localization/code_tables.h"

#include <cstdint>

namespace Plumo::Localization::Locales {

#define CODE_MEMBER(CODE) CODE,
#define CODE_NAME(CODE) ::engine::EnumName{#CODE, int64_t(Type::CODE)},
#define CODE_TABLE(TYPE, CODES)                                                                              \
    enum class TYPE : uint16_t { None, CODES(CODE_MEMBER) };                                                 \
    [[maybe_unused]] friend constexpr auto EnumEntries(TYPE) {                                               \
        using Type = TYPE;                                                                                   \
        return std::to_array<::engine::EnumName>({{"None", 0}, CODES(CODE_NAME)});                           \
    }

struct LanguageCodes {
    struct ISO6391 {
        CODE_TABLE(Alpha2, ISO_639_1_ALPHA_2)
    };
    struct ISO6392 {
        CODE_TABLE(Alpha3B, ISO_639_2_ALPHA_3B) // bibliographic: FRE
        CODE_TABLE(Alpha3T, ISO_639_2_ALPHA_3T) // terminology, only where it differs: FRA
    };
};

struct RegionCodes {
    struct ISO31662 {
        CODE_TABLE(Alpha2, ISO_3166_1_ALPHA_2)
        CODE_TABLE(Alpha3, ISO_3166_1_ALPHA_3)
        CODE_TABLE(Numeric, ISO_3166_1_NUMERIC)
    };
    struct UNM49 {
        CODE_TABLE(Numeric, UN_M49_NUMERIC) // countries, and areas such as Latin America
    };
};

struct ScriptCodes {
    struct ISO15924 {
        CODE_TABLE(Alpha4, ISO_15924_ALPHA_4)
        CODE_TABLE(Numeric, ISO_15924_NUMERIC)
    };
};

#undef CODE_TABLE
#undef CODE_NAME
#undef CODE_MEMBER

} // namespace Plumo::Localization::Locales
