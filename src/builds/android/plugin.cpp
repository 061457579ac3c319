/*
 * Turns an XML descriptor into the lists of a Plugin. Load parses the text, picks the platform
 * sections that count and hands them to LoadPlatform, which makes one pass per element name and
 * wraps the accepted nodes in an Element. That wrapper checks required attributes and throws with
 * file and line. The parsed documents stay in the plugin, since the intent filters are handles
 * into them. Loading adds to the lists without clearing them.
 */
#include "builds/android/plugin.h"

#include "core/texts/text.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"
#include "engine/objects/numbers.h"
#include "engine/objects/resources.h"

#include <algorithm>
#include <limits>

namespace Plumo::Builds::Android::Plugins {

using namespace engine;

// Splits at the last dot after the last slash: "libs/ads-lib.aar" gives "ads-lib" and "aar".
// Without a slash, npos + 1 wraps to 0 and the whole text is the name. Without a dot, min caps the
// position at the end, so the extension is empty and substr doesn't throw.
CompileFileDependency::CompileFileDependency(const std::string& filename) {
    const std::string name = filename.substr(filename.find_last_of('/') + 1);
    const size_t dot = std::min(name.rfind('.'), name.size());
    m_FilenameWithoutExtension = name.substr(0, dot);
    m_Extension = name.substr(std::min(dot + 1, name.size()));
}

std::string CompileFileDependency::ToString() const {
    return Format("compile(name: '{0}', ext:'{1}')", m_FilenameWithoutExtension, m_Extension);
}
std::string ManifestDependency::ToString() const {
    // Nothing is put between name and version, so the descriptor has to supply the colon:
    // "group:artifact:" and "2.1".
    return Format("{0} '{1}{2}'", Configuration, Name, Version);
}
std::string ManifestRepository::ToString() const { return Format("url '{0}'", Name); }

std::weak_ordering Receiver::operator<=>(const Receiver& other) const {
    // A negative priority ranks as the largest int, so -1 and -5 tie and both come after 100.
    // Receivers of equal rank count as equal even if their names differ.
    const auto rank = [](int priority) { return priority < 0 ? std::numeric_limits<int>::max() : priority; };
    return rank(Priority) <=> rank(other.Priority);
}

// --- Reading

[[noreturn]] static void ThrowContentError(const std::filesystem::path& file, const std::string& text,
                                           ptrdiff_t offset, const std::string& reason) {
    const auto end = text.begin() + std::clamp(offset, ptrdiff_t(0), ptrdiff_t(text.size()));
    throw ContentError(
        Format("{0}:{1}: {2}", file.string(), int(1 + std::count(text.begin(), end, '\n')), reason));
}

// An XML element whose errors name its file and line.
class Plugin::Element {
public:
    Element(const pugi::xml_node& node, const Plugin& plugin, const std::string& text)
        : Node(node)
        , m_Plugin(plugin)
        , m_Text(text) {}

    OptionalString Find(const char* name) const {
        const pugi::xml_attribute attribute = Node.attribute(name);
        return attribute ? OptionalString(attribute.value()) : std::nullopt;
    }
    std::string operator[](const char* name) const {
        if (const OptionalString value = Find(name)) return *value;
        ThrowContentError(Format("<{0}> needs \"{1}\"", Node.name(), name));
    }
    // A missing attribute gives the default, an unreadable one gives 0. For a receiver's priority
    // that is the difference between -1, none, and 0, a real rank.
    int Number(const char* name, int defaultValue) const {
        const OptionalString text = Find(name);
        if (!text) return defaultValue;
        int number = 0;
        return ReadNumber(Trimmed(*text), number) ? number : 0;
    }
    std::optional<StringMap> Attributes() const {
        StringMap others;
        for (const pugi::xml_attribute& attribute : Node.attributes())
            if (std::string_view(attribute.name()) != "name") others[attribute.name()] = attribute.value();
        return others.empty() ? std::nullopt : std::optional(others);
    }
    template <class Map> void AddTo(Map& map, const std::string& key, typename Map::mapped_type value) const {
        // emplace keeps an existing entry and reports false, so a repeated key throws instead of
        // replacing the first value.
        if (!map.emplace(key, std::move(value)).second)
            ThrowContentError(Format("<{0}> comes a second time with \"{1}\"", Node.name(), key));
    }
    [[noreturn]] void ThrowContentError(const std::string& reason) const {
        Plugins::ThrowContentError(m_Plugin.PluginFile, m_Text, Node.offset_debug(), reason);
    }

    const pugi::xml_node Node;

private:
    const Plugin& m_Plugin;
    const std::string& m_Text;
};

// In the order of the document.
static std::vector<pugi::xml_node> Descendants(const pugi::xml_node& node, const std::string& name) {
    // Matches at any depth below the node. An XPath result need not be in document order, hence
    // the sort.
    pugi::xpath_node_set found = node.select_nodes((".//" + name).c_str());
    found.sort();
    std::vector<pugi::xml_node> nodes;
    for (const pugi::xpath_node& each : found) nodes.push_back(each.node());
    return nodes;
}

Plugin::Plugin(std::filesystem::path file, NodePredicate predicate)
    : PluginFile(std::move(file))
    , m_NodePredicate(std::move(predicate)) {
    if (PluginFile.empty()) throw ArgumentNull("filePath");
}

void Plugin::Load() {
    const std::optional<std::string> text = Resources::ReadFile(PluginFile);
    if (!text) throw FileNotFound(PluginFile);
    // A list doesn't move its documents when a further Load adds one, so handles in IntentFilters
    // stay valid.
    pugi::xml_document& document = m_Documents.emplace_back();
    const pugi::xml_parse_result result = document.load_buffer(text->data(), text->size());
    if (!result) ThrowContentError(PluginFile, *text, result.offset, result.description());

    const std::vector<pugi::xml_node> plugins = Descendants(document, "plugin");
    // Only the first plugin element is put to the predicate. If it is missing or refused, nothing
    // is added and nothing throws.
    if (plugins.empty() || !IsSatisfied(plugins.front())) return;
    for (const pugi::xml_node& platform : Descendants(document, "platform")) {
        const std::string_view name = platform.attribute("name").value();
        // Sections of both names fill the same lists, so a property key that occurs in both
        // throws.
        if (name == PLATFORM_NAME || name == PLATFORM_ALTERNATE) LoadPlatform(platform, *text);
    }
}

void Plugin::LoadPlatform(const pugi::xml_node& platform, const std::string& text) {
    // Runs once per element name, so the lists fill kind by kind, each in document order. The
    // predicate judges an element by itself, not by those around it.
    const auto each = [&](const char* name, auto take) {
        for (const pugi::xml_node& node : Descendants(platform, name))
            if (IsSatisfied(node)) take(Element(node, *this, text));
    };
    const auto permission = [](const Element& e) {
        return ManifestPermission{e["name"], e.Find("label"), e.Find("protectionLevel"), e.Find("node"),
                                  e.Find("maxSdkVersion")};
    };
    using E = const Element&;
    each("activity", [&](E e) { Activities.push_back({e["name"], e.Attributes()}); });
    each("service", [&](E e) { Services.push_back({e["name"], e.Attributes()}); });
    each("append_to_manifest", [&](E e) { AppendToManifest(e["source"]); });
    each("insert_into_host_player_activity",
         [&](E e) { e.AddTo(InsertsIntoHostPlayerActivity, e["insertTag"], e["source"]); });
    each("meta_data", [&](E e) {
        static const pugi::xpath_query WORDS("string(.)");
        // The attribute wins even when it is empty; without it, all the text within the element is
        // the value.
        MetaDatas.push_back({e["name"], e.Find("value").value_or(WORDS.evaluate_string(e.Node))});
    });
    each("provider", [&](E e) { Providers.push_back({e["name"], e["authorities"]}); });
    each("copy_file", [&](E e) { FileCopies.push_back({e["file"], e["sourceFolder"], e["targetFolder"]}); });
    each("move_file", [&](E e) { FileMoves.push_back({e["file"], e["sourceFolder"], e["targetFolder"]}); });
    each("remove_file", [&](E e) { FileRemoves.push_back({e["file"], e["targetFolder"]}); });
    each("file_inserts", [&](E e) {
        FileInserts.push_back({e["file"], e.Find("targetFolder").value_or(""), e["key"], e["value"]});
    });
    each("permission", [&](E e) { ManifestPermissions.push_back(permission(e)); });
    each("mavenurl", [&](E e) { ManifestRepositories.push_back({e["name"]}); });
    each("dependence", [&](E e) {
        ManifestDependencies.push_back({e["name"], e["version"], e.Find("configuration").value_or("api")});
    });
    each("compile_file", [&](E e) { CompileFileDependencies.emplace_back(e["name"]); });
    each("custom-permission", [&](E e) { CustomManifestPermissions.push_back(permission(e)); });
    each("replace_text", [&](E e) { ReplaceTexts.push_back({e["file"], e["oldValue"], e["newValue"]}); });
    each("target_sdk_version", [&](E e) {
        // Called for its check alone: a missing value throws here, before Number could turn it
        // into 0.
        e["value"];
        TargetSdkVersions.push_back({e.Number("value", 0)});
    });
    each("receiver", [&](E e) {
        Receiver receiver{e["name"], {}, e.Number("priority", -1)};
        // Direct children only, and the predicate isn't asked about them. Two filters with the
        // same action name in one receiver throw.
        for (const pugi::xml_node& filter : e.Node.children("intent-filter")) {
            const Element action(filter, *this, text);
            action.AddTo(receiver.IntentFilterActions, action["action-name"],
                         action.Find("action-permission"));
        }
        Receivers.push_back(std::move(receiver));
    });
    each("library", [&](E e) {
        // Adds ".zip" unless the name contains it in any case: "Ads" becomes "Ads.zip", "ADS.ZIP"
        // stays.
        const std::string name =
            e["name"] + (ToLower(e["name"]).find(".zip") == std::string::npos ? ".zip" : "");
        Libraries.push_back({Folder() / e["sourceFolder"] / ".library" / name, e.Find("jarPath")});
    });
    each("property", [&](E e) { e.AddTo(Properties, e["key"], e["value"]); });
    each("feature", [&](E e) { Features.push_back({e["name"], e["required"]}); });
    each("intent-filter", [&](E e) {
        // The search also finds filters within receivers. Those belong to the receiver pass above,
        // so they are skipped here.
        if (std::string_view(e.Node.parent().name()) != "receiver") IntentFilters.push_back(e.Node);
    });
}

// An unreadable file is logged and left out, and the rest of the descriptor still loads. An empty
// file is left out silently.
void Plugin::AppendToManifest(const std::string& source) {
    const std::filesystem::path file = std::filesystem::absolute(Folder() / source);
    const std::optional<std::string> text = Resources::ReadFile(file);
    if (!text)
        Log::Error("Couldn't append the following file to the Android manifest: " + file.string());
    else if (!text->empty())
        AppendsToManifest.push_back(*text);
}

} // namespace Plumo::Builds::Android::Plugins
