/*
 * Turns language tags into locales and back. Parsing splits a tag into codes for language, script
 * and region; the constructor looks each up in the reference data and builds the id from the
 * results, so the id can differ from the parsed text. As the id is computed from the other three
 * members, the class must declare it after them.
 */
#include "localization/locale.h"

#include "core/texts/names.h"
#include "core/texts/text.h"
#include "engine/objects/errors.h"
#include "engine/objects/fields.h"
#include "localization/reference_data.h"

#include <algorithm>

namespace Plumo::Localization::Locales {

// Whether both agree on one of the codes that the left one has.
template <class... Codes> static bool HaveCommonCode(const std::pair<Codes, Codes>&... codes) {
    // Without any code on the left, only a right side without codes is equal. Otherwise one shared
    // code is enough, and unset codes never count as shared. A value with only Alpha2 and one with
    // only Alpha3 are therefore unequal, though both can equal a third that has the two codes.
    if (((codes.first == Codes::None) && ...)) return ((codes.second == Codes::None) && ...);
    return ((codes.first != Codes::None && codes.first == codes.second) || ...);
}

// --- Language

Language::Language(eAlpha2 alpha2, eAlpha3B alpha3B, eAlpha3T alpha3T, std::string name)
    : Name(std::move(name))
    , Alpha2(alpha2)
    , Alpha3B(alpha3B)
    , Alpha3T(alpha3T) {
    // GetTag relies on this check: it falls back to Alpha3T without testing it.
    if (alpha2 == eAlpha2::None && alpha3B == eAlpha3B::None && alpha3T == eAlpha3T::None)
        throw engine::ArgumentError("A language needs a code.");
}

std::string Language::GetTag() const {
    const std::string_view code = Alpha2 != eAlpha2::None     ? engine::NameOf(Alpha2)
                                  : Alpha3B != eAlpha3B::None ? engine::NameOf(Alpha3B)
                                                              : engine::NameOf(Alpha3T);
    return ToLower(code);
}

bool Language::operator==(const Language& other) const {
    return HaveCommonCode(std::pair(Alpha2, other.Alpha2), std::pair(Alpha3B, other.Alpha3B),
                          std::pair(Alpha3T, other.Alpha3T));
}

std::string Language::ToString() const {
    return Format("Language (Alpha2={0}, Alpha3B={1}, Alpha3T={2}, Name=\"{3}\")", engine::NameOf(Alpha2),
                  engine::NameOf(Alpha3B), engine::NameOf(Alpha3T), Name);
}

// --- Region

std::string Region::GetTag() const {
    if (Alpha2 != eAlpha2::None) return std::string(engine::NameOf(Alpha2));
    if (Alpha3 != eAlpha3::None) return std::string(engine::NameOf(Alpha3));
    // An enumerator can't begin with a digit, so the numeric names have a character in front,
    // which is cut off here: "_419" gives "419".
    return Numeric == eNumeric::None ? "" : std::string(engine::NameOf(Numeric).substr(1));
}

bool Region::operator==(const Region& other) const {
    return HaveCommonCode(std::pair(Alpha2, other.Alpha2), std::pair(Alpha3, other.Alpha3),
                          std::pair(Numeric, other.Numeric));
}

std::string Region::ToString() const {
    return Format("Region (Alpha2={0}, Alpha3={1}, Name=\"{2}\", Numeric={3})", engine::NameOf(Alpha2),
                  engine::NameOf(Alpha3), Name, engine::NameOf(Numeric));
}

// --- Script

std::string Script::GetTag() const {
    return IsSet() ? ToTitleCaseInvariant(engine::NameOf(Alpha4), '-') : std::string();
}

std::string Script::ToString() const {
    return Format("Script (Alpha4={0}, Name=\"{1}\")", engine::NameOf(Alpha4), Name);
}

// --- Locale

Locale::Locale(const Language& language, const Region& region, const Script& script)
    : m_Language(ReferenceData::Instance().GetLanguage(language))
    , m_Region(ReferenceData::Instance().GetRegion(region))
    , m_Script(ReferenceData::Instance().GetScript(script))
    , m_ID(FormatLanguageTag(m_Language, m_Region, m_Script)) {}

// The order is language, script, region, as in "zh-Hant-TW"; unset parts leave no stray hyphen.
std::string Locale::FormatLanguageTag(const Language& language, const Region& region, const Script& script) {
    std::string tag = language.GetTag();
    if (const std::string part = script.GetTag(); !part.empty()) tag += "-" + part;
    if (const std::string part = region.GetTag(); !part.empty()) tag += "-" + part;
    return tag;
}

// Null only if the language is unknown; other parts that match nothing are skipped.
LocalePtr Locale::Parse(std::string_view tag) {
    const std::string codes = ToUpper(tag); // as the tables spell them
    size_t end = std::min(codes.find('-'), codes.size());
    const auto language = engine::ParseEnum<Language::eAlpha2>(codes.substr(0, end));
    if (!language) return nullptr;

    Region region;
    Script script;
    // Here end is at a hyphen or at the end of the text. A trailing hyphen yields one empty part,
    // hence the check before part[0].
    while (end < codes.size()) {
        const size_t begin = end + 1;
        end = std::min(codes.find('-', begin), codes.size());
        std::string part = codes.substr(begin, end - begin);
        if (!part.empty() && part[0] >= '0' && part[0] <= '9') part.insert(0, "_");
        // Each part is tried as a script until one is found, and falls through to the region if it
        // isn't one. So "en-US" needs no script, and "zh-TW-Hant" gives the same codes as
        // "zh-Hant-TW".
        if (!script.IsSet()) {
            script.Alpha4 = engine::ParseEnum<Script::eAlpha4>(part).value_or(Script::eAlpha4::None);
            if (script.IsSet()) continue;
        }
        // The first region found wins.
        if (region.IsSet()) continue;
        region.Alpha2 = engine::ParseEnum<Region::eAlpha2>(part).value_or(Region::eAlpha2::None);
        if (region.Alpha2 == Region::eAlpha2::None)
            region.Numeric = engine::ParseEnum<Region::eNumeric>(part).value_or(Region::eNumeric::None);
    }
    return std::make_shared<Locale>(Language(*language), region, script);
}

std::string Locale::ToString() const {
    return Format("Locale (ID=\"{0}\", Language={1}, Region={2}, Script={3})", m_ID, m_Language.ToString(),
                  m_Region.ToString(), m_Script.ToString());
}

void ReadField(LocalePtr& field, const engine::Value& value, engine::ContentReader& reader) {
    // Assigned before the check, so after a failure the field is null and doesn't keep its
    // previous locale.
    field = value.IsText() ? Locale::Parse(value.Text()) : nullptr;
    if (!field) reader.Fail("this isn't a locale: " + value.ToText());
}

} // namespace Plumo::Localization::Locales
