#pragma once
// A locale is a language, optionally with a script and a region:
//
//     const LocalePtr locale = Locale::Parse("zh-Hans-CN");      // null if it isn't a language
//     locale->ID()                                               // "zh-Hans-CN"
//     locale->GetLanguage().Name                                 // "Chinese"
//
// Locales never change. Two of the same id are two objects: compare their ids. Content gives them by id.
#include "localization/locale_codes.h"

#include <memory>
#include <string>
#include <string_view>

namespace engine {
class ContentReader;
class Value;
} // namespace engine

namespace Plumo::Localization::Locales {

// The parts of a locale are equal when they agree on one of the codes that the left one has: a language known
// as EN is the one known as EN and ENG. Names don't count.
struct Language {
    using eAlpha2 = LanguageCodes::ISO6391::Alpha2;
    using eAlpha3B = LanguageCodes::ISO6392::Alpha3B;
    using eAlpha3T = LanguageCodes::ISO6392::Alpha3T;

    // Throws ArgumentError without any code.
    explicit Language(eAlpha2 alpha2, eAlpha3B alpha3B = {}, eAlpha3T alpha3T = {}, std::string name = {});
    std::string GetTag() const; // "en"
    std::string ToString() const;
    bool operator==(const Language& other) const;

    std::string Name; // in English
    eAlpha2 Alpha2;
    eAlpha3B Alpha3B;
    eAlpha3T Alpha3T;
};

struct Region {
    using eAlpha2 = RegionCodes::ISO31662::Alpha2;
    using eAlpha3 = RegionCodes::ISO31662::Alpha3;
    using eNumeric = RegionCodes::UNM49::Numeric;

    std::string GetTag() const; // "US", "419"; empty without a code
    std::string ToString() const;
    bool IsSet() const { return !(*this == Region()); }
    bool operator==(const Region& other) const;

    std::string Name;
    eAlpha2 Alpha2{};
    eAlpha3 Alpha3{};
    eNumeric Numeric{};
};

struct Script {
    using eAlpha4 = ScriptCodes::ISO15924::Alpha4;

    std::string GetTag() const; // "Hans"; empty without a code
    std::string ToString() const;
    bool IsSet() const { return Alpha4 != eAlpha4::None; }
    bool operator==(const Script& other) const { return Alpha4 == other.Alpha4; }

    std::string Name;
    eAlpha4 Alpha4{};
};

class Locale;
using LocalePtr = std::shared_ptr<const Locale>;

class Locale {
public:
    // Each part is completed from the reference data: names and the other codes.
    explicit Locale(const Language& language, const Region& region = {}, const Script& script = {});

    // Parses a tag such as "en", "en-US", "es-419" or "zh-Hans-CN", in any letter case. Unknown parts are ignored;
    // null when the first isn't a language.
    static LocalePtr Parse(std::string_view tag);
    static std::string FormatLanguageTag(const Language& language, const Region& region,
                                         const Script& script);

    const std::string& ID() const { return m_ID; }
    const Language& GetLanguage() const { return m_Language; }
    const Region& GetRegion() const { return m_Region; }
    const Script& GetScript() const { return m_Script; }
    std::string ToString() const;

private:
    Language m_Language;
    Region m_Region;
    Script m_Script;
    std::string m_ID;
};

// Content gives a locale as its id.
void ReadField(LocalePtr& field, const engine::Value& value, engine::ContentReader& reader);

} // namespace Plumo::Localization::Locales
