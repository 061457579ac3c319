/*
 * Loads a JSON object into a table and answers typed questions about it. Initialize picks the
 * source by the path's prefix, and either source passes through DecodeChars before
 * hashtableFromJson parses it into m_Values. The typed getters go through GetObjectValue and the
 * const Values, which don't create a table. SetNestedValue stands apart from that state: it takes
 * any table, follows a path step by step with FindTarget and lets Overwrite fit the new value to
 * what is already there.
 */
#include "core/documents/json_file.h"

#include "core/start/project_metadata.h"
#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "engine/host/files.h"
#include "engine/objects/log.h"
#include "engine/objects/numbers.h"
#include "engine/objects/resources.h"

#include <algorithm>
#include <charconv>

namespace PlumoStudios::JsonUtilities {

using engine::Files;
using engine::List;
using engine::Resources;
using Plumo::Dorizuv;

REGISTER_TYPE(JSONFile)

static constexpr std::string_view TAG = "JSONFile";

bool JSONFile::CheckResourcesFileExists(const std::string& path) { return Resources::Exists(path); }

std::string JSONFile::DefaultPathWithKey(const std::string& key, bool appendPlatform) {
    const std::string path = std::string(RESOURCES_FILE_PATH) + key;
    // The project may have a copy of its own.
    const std::string project = Plumo::UniqueProjectIdentifier::GlobalIdentifier();
    // With the key "Settings" and the identifier "demo", "Configs/Settings_GooglePlay_demo" is
    // tried first and "Configs/Settings" second. "Configs/Settings_GooglePlay" is a candidate only
    // without an identifier.
    const std::string platformPath = path + "_GooglePlay" + (project.empty() ? "" : "_" + project);
    if (appendPlatform && CheckResourcesFileExists(platformPath)) return platformPath;
    return CheckResourcesFileExists(path) ? path : std::string();
}

void JSONFile::Initialize(const std::string& filePath) {
    if (filePath.empty()) return;
    const std::string name = filePath.substr(filePath.rfind('/') + 1);
    // "Configs/Settings_GooglePlay" gives "Settings" and "data/Shop.json" gives "Shop". Without a
    // dot or underscore both searches give npos and the whole name stays. The key is set before
    // loading, so it changes even when the document is missing.
    m_FileKey = name.substr(0, std::min(name.rfind('.'), name.find('_')));

    if (filePath.starts_with(RESOURCES_FILE_PATH)) {
        const auto resource = Resources::Load<engine::TextResource>(filePath);
        if (!resource) return Dorizuv::Log(TAG, "Could Load json Data File From Resources: " + filePath);
        return ParseFromString(resource->Text);
    }
    std::optional<std::string> text = Files::Read(filePath);
    if (!text) return engine::Log::Info("Could not Load json Data File: " + filePath);
    // The reader doesn't skip a byte order mark: the text would count as malformed and leave an
    // empty table.
    if (text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
    m_Values = hashtableFromJson(DecodeChars(*text));
}

void JSONFile::ParseFromString(std::string_view text) {
    if (!text.empty()) m_Values = hashtableFromJson(DecodeChars(text));
}

Table& JSONFile::Values() {
    // From here on ToJson gives "{}" instead of an empty text. The const overload lends a shared
    // empty table and leaves m_Values unset.
    if (!m_Values) m_Values.emplace();
    return *m_Values;
}
const Table& JSONFile::Values() const {
    static const Table NONE;
    return m_Values ? *m_Values : NONE;
}

std::string JSONFile::GetStringValue(std::string_view key, std::string_view defaultValue) const {
    const Value value = GetObjectValue(key, defaultValue);
    // A member that is present but null gives an empty text, not the default.
    return value.IsNull() ? std::string() : value.Text();
}
int JSONFile::GetIntValue(std::string_view key, int defaultValue) const {
    // Clamped before the cast, because converting a double outside the range of int is undefined.
    // 3e9 gives 2147483647.
    return int(std::clamp(GetDoubleValue(key, defaultValue), double(INT32_MIN), double(INT32_MAX)));
}
double JSONFile::GetDoubleValue(std::string_view key, double defaultValue) const {
    return GetObjectValue(key, defaultValue).Number();
}
bool JSONFile::GetBoolValue(std::string_view key, bool defaultValue) const {
    return GetObjectValue(key, defaultValue).As<bool>();
}
Value JSONFile::GetObjectValue(std::string_view key, const Value& defaultValue) const {
    const Value* value = Values().Find(key);
    return value ? *value : defaultValue;
}
std::vector<std::string> JSONFile::GetAllKeys() const {
    std::vector<std::string> keys;
    for (const auto& [key, value] : Values()) keys.push_back(key);
    return keys;
}

std::string JSONFile::GetHash() const { return Plumo::Read(Values(), HASH_KEY, ""); }
std::string JSONFile::ToJson(bool sortKeysAlphabetically) const {
    return m_Values ? toJson(*m_Values, sortKeysAlphabetically) : std::string();
}

// --- Character references

namespace {

// Reads a character reference, which is a UTF-16 unit, and moves `at` past it. No result for anything else.
std::optional<uint32_t> ReadReference(std::string_view source, size_t& at, std::string_view mark, int base) {
    if (!source.substr(at).starts_with(mark)) return {};
    const char* const end = source.data() + source.size();
    int32_t unit = 0;
    const auto [next, error] = std::from_chars(source.data() + at + mark.size(), end, unit, base);
    // from_chars takes a minus sign for a signed type, hence the test for negative units. `next`
    // is compared with the end before it is read, as the text may stop right after the digits.
    if (error != std::errc() || unit < 0 || unit > 0x10FFFF || next == end || *next != ';') return {};
    at = size_t(next - source.data()) + 1;
    return uint32_t(unit);
}

std::string DecodeReferences(std::string_view source, std::string_view mark, int base) {
    std::string text;
    for (size_t at = 0; at < source.size();) {
        const size_t begin = std::min(source.find(mark, at), source.size());
        text += source.substr(at, begin - at);
        at = begin;
        std::optional<uint32_t> unit = ReadReference(source, at, mark, base);
        if (!unit) {
            // Copies the one character that began no reference, so the loop always advances and
            // searches on right behind it.
            if (at < source.size()) text += source[at++];
            continue;
        }
        if (*unit >= 0xD800 && *unit < 0xE000) { // a surrogate; its other half follows
            const auto other = *unit < 0xDC00 ? ReadReference(source, at, mark, base) : std::nullopt;
            const bool isPair = other && *other >= 0xDC00 && *other < 0xE000;
            // "&#55357;&#56832;" holds D83D and DE00 and gives the single character U+1F600.
            unit = isPair ? 0x10000 + ((*unit - 0xD800) << 10) + (*other - 0xDC00) : 0xFFFD;
        }
        Plumo::AppendCodePoint(text, *unit);
    }
    return text;
}

} // namespace

std::string JSONFile::DecodeChars(std::string_view source) {
    if (source.find("&#") == source.npos) return std::string(source);
    // The decimal pass leaves "&#x41;" alone, since 'x' is no decimal digit. The order shows in
    // the result: "&#38;#x41;" becomes "&#x41;" first and then "A".
    return DecodeReferences(DecodeReferences(source, "&#", 10), "&#x", 16);
}

// --- Nested values

namespace {

// The value that one step of a path names in a table: a member, or "name[2]", an item of a list.
Value* FindTarget(std::string_view name, Table& table) {
    // A member whose name really contains brackets wins over the reading as an index.
    if (Value* member = table.Find(name)) return member;
    const size_t open = name.find('['), close = name.find(']', open);
    if (close == name.npos) return nullptr;
    size_t index = 0;
    if (!engine::ReadNumber(name.substr(open + 1, close - open - 1), index)) return nullptr;
    // For "levels[2]" the brackets are at 6 and 8, the index is 2 and the list's name is "levels".
    // Text behind the closing bracket is joined to the name.
    Value* list = table.Find(std::string(name.substr(0, open)).append(name.substr(close + 1)));
    return list && list->IsList() && index < list->Items().size() ? &list->EditItems()[index] : nullptr;
}

// Parts aren't trimmed and empty ones are kept: "a,,b" gives three parts, and an empty text gives
// one empty part.
List SplitAtCommas(std::string_view text) {
    List parts;
    for (size_t comma; (comma = text.find(',')) != text.npos; text.remove_prefix(comma + 1))
        parts.push_back(text.substr(0, comma));
    parts.push_back(text);
    return parts;
}

// The target is assigned only after the conversion succeeded, so a value that doesn't fit leaves
// the old one in place.
template <class T> bool Convert(const Value& value, Value& target) {
    T converted{};
    if (!Plumo::TryConvert(value, converted)) return false;
    target = converted;
    return true;
}

// What the target holds now chooses the conversion, not the type of the new value: "5" written
// over a number is stored as a double. A list accepts text only and ignores other values without a
// warning.
void Overwrite(Value& target, const Value& value) {
    const bool isText = target.IsText(), isBool = target.Holds<bool>();
    if (target.IsList()) {
        // "ArrayList[3]" is the text form of a list, not its items.
        if (value.IsText() && value.Text().find("ArrayList[") == std::string::npos)
            target = SplitAtCommas(value.Text());
    } else if (!isText && !isBool && !target.IsNumber()) {
        Dorizuv::LogWarningFormat(
            TAG, "Type \"{0}\" is unsupported. Supported types: ArrayList, String, ValueType.", "Hashtable");
    } else if (!(isText   ? Convert<std::string>(value, target)
                 : isBool ? Convert<bool>(value, target)
                          : Convert<double>(value, target))) {
        Dorizuv::LogWarningFormat(TAG, "Unable to convert \"{0}\" to \"{1}\". {2}", value.ToText(),
                                  isText   ? "String"
                                  : isBool ? "Boolean"
                                           : "Double",
                                  "It has another form.");
    }
}

} // namespace

void JSONFile::SetNestedValue(std::string_view keyPath, Table& table, const Value& value) {
    if (keyPath.empty()) return;
    const size_t dot = keyPath.find('.');
    Value* target = FindTarget(keyPath.substr(0, dot), table);
    // A null has no type to convert to, so it is left alone just like a missing step.
    if (!target || target->IsNull()) return;
    if (dot == keyPath.npos) return Overwrite(*target, value);

    const std::string_view rest = keyPath.substr(dot + 1);
    if (target->IsTable()) SetNestedValue(rest, target->EditMembers(), value);
    if (!target->IsList()) return;
    // "levels.name" sets the name in the tables directly inside "levels"; items that are no
    // tables, nested lists included, are passed over.
    for (Value& item : target->EditItems())
        if (item.IsTable()) SetNestedValue(rest, item.EditMembers(), value);
}

} // namespace PlumoStudios::JsonUtilities
