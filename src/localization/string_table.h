#pragma once
// The texts of a locale by key, from the string files that come with the game:
//
//     "Configs/Localization/es-419/strings"        { "OK": "Aceptar" }
//     "XML/LocalizedStrings/ES_LA/strings"         <LocalizedString><Key>OK</Key><Value>Aceptar</Value>...
//
// All files in such a folder are read. The one named "strings" wins over the others, JSON over XML.
#include "localization/locale.h"

#include <map>
#include <optional>
#include <string>

namespace Plumo::Localization {

// A key may have no text (null), which hides the texts of the locale's fallbacks.
using StringTable = std::map<std::string, std::optional<std::string>, std::less<>>;

namespace IO {

class IContentProvider {
public:
    virtual ~IContentProvider() = default;
    // Of exactly that locale; of all its files when no name is given. A file that can't be read throws.
    virtual StringTable GetStrings(const Locales::Locale& locale, const std::string& fileName) const = 0;
};

class XmlContentProvider final : public IContentProvider {
public:
    StringTable GetStrings(const Locales::Locale& locale, const std::string& fileName) const override;
    static StringTable Read(const std::string& content);
    // "ES_LA": how folders and sprites were named before locales had ids.
    static std::string GetPlumoLocaleID(const Locales::Locale& locale);
};

class JsonContentProvider final : public IContentProvider {
public:
    StringTable GetStrings(const Locales::Locale& locale, const std::string& fileName) const override;
    static StringTable Read(const std::string& content);
};

} // namespace IO
} // namespace Plumo::Localization
