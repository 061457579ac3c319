/*
 * Reads the string files of one locale, as XML or JSON, into a single table. Each provider builds
 * the resource path for its format and passes it to ReadAll together with its Read function, which
 * parses the content of one file. An exception from Read costs only the file it came from: ReadAll
 * logs it and goes on with the next.
 */
#include "localization/string_table.h"

#include "core/documents/json.h"
#include "core/texts/text.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"

#include <algorithm>
#include <pugixml.hpp>

namespace Plumo::Localization::IO {

static StringTable ReadAll(const std::string& path, StringTable (*read)(const std::string&)) {
    StringTable strings;
    for (const auto& file : engine::Resources::LoadTexts(path)) {
        // An empty file counts as one without texts. The XML parser would report it as an error,
        // because it has no document element.
        if (file->Text.empty()) continue;
        try {
            StringTable later = read(file->Text);
            // merge() adds only the keys that are still missing, so the file read last wins and
            // the order of LoadTexts decides. A key with a null text counts as present.
            later.merge(strings);
            strings = std::move(later);
        } catch (const std::exception& error) { // the other files' texts are good
            engine::Log::Error(path + (path.ends_with("/") ? file->Name : "") + ": " + error.what());
        }
    }
    return strings;
}

// --- XML

std::string XmlContentProvider::GetPlumoLocaleID(const Locales::Locale& locale) {
    using Locales::Language, Locales::Region, Locales::Script;
    const Language::eAlpha2 language = locale.GetLanguage().Alpha2;
    // These two folder names don't follow from the id: Simplified Chinese is "ZH" whatever its
    // region. Otherwise "pt-BR" becomes "PT_BR".
    if (language == Language::eAlpha2::ZH && locale.GetScript().Alpha4 == Script::eAlpha4::HANS) return "ZH";
    if (language == Language::eAlpha2::ES && locale.GetRegion().Numeric == Region::eNumeric::_419)
        return "ES_LA";
    std::string id = ToUpper(locale.ID());
    std::replace(id.begin(), id.end(), '-', '_');
    return id;
}

StringTable XmlContentProvider::GetStrings(const Locales::Locale& locale, const std::string& fileName) const {
    return ReadAll("XML/LocalizedStrings/" + GetPlumoLocaleID(locale) + "/" + fileName, &Read);
}

// Recurses so that text in nested elements is kept, in document order: "Hi " followed by an
// element with "you" gives "Hi you".
static std::string InnerText(const pugi::xml_node& node) {
    std::string text;
    for (const pugi::xml_node& child : node.children())
        text += child.type() == pugi::node_element ? InnerText(child) : child.value();
    return text;
}

StringTable XmlContentProvider::Read(const std::string& content) {
    pugi::xml_document document;
    // By default the parser drops text that is only whitespace. The added flag keeps it where it
    // is an element's only child, so a value of one space survives.
    const auto result = document.load_buffer(content.data(), content.size(),
                                             pugi::parse_default | pugi::parse_ws_pcdata_single);
    if (!result)
        throw engine::FormatError(std::string("A string file can't be read: ") + result.description());

    struct Reader final : pugi::xml_tree_walker {
        StringTable Strings;
        bool for_each(pugi::xml_node& node) override {
            // True means that the walk goes on, so it is returned for skipped nodes as well; false
            // would end it for the whole document.
            if (std::string_view(node.name()) != "LocalizedString") return true;
            const pugi::xml_node key = node.child("Key"), value = node.child("Value");
            if (!key || !value) return true;
            std::string name = InnerText(key);
            // An entry with an empty key is dropped, one with an empty value is kept. Of two equal
            // keys in a file the later wins.
            if (!name.empty()) Strings[std::move(name)] = ReplaceAll(InnerText(value), "\\n", "\n");
            return true;
        }
    } reader;
    document.traverse(reader);
    // A member isn't moved implicitly on return; without std::move the whole map would be copied.
    return std::move(reader.Strings);
}

// --- JSON

StringTable JsonContentProvider::GetStrings(const Locales::Locale& locale,
                                            const std::string& fileName) const {
    return ReadAll("Configs/Localization/" + locale.ID() + "/" + fileName, &Read);
}

StringTable JsonContentProvider::Read(const std::string& content) {
    StringTable strings;
    const engine::Value texts = PlumoStudios::JsonUtilities::JsonConvert::Deserialize(content);
    for (const auto& [key, text] : texts.Members())
        strings[key] = text.IsNull() ? std::nullopt : std::optional(text.Text());
    return strings;
}

} // namespace Plumo::Localization::IO
