#pragma once
// The framework's JSON texts: configurations, save files, requests to the maker's servers and their responses.
//
// The reader is lenient in a few fixed ways, because stored files rely on them: commas between members and
// items are optional and may repeat, text after the first complete value is ignored, a repeated member has its
// last value. Every number is a double. Nesting deeper than MAX_DEPTH fails like malformed text.
//
// The writer has one form: ", " between members, no space after the colon, everything beyond ASCII as
// \uxxxx, numbers as the shortest text that reads back the same. It writes what the reader gives, and whole
// numbers and enumerations (as their number) too.
#include "engine/objects/value.h"

#include <optional>
#include <string>
#include <string_view>

namespace PlumoStudios::JsonUtilities {

using engine::Table;
using engine::Value;

class PlumoJson {
public:
    static constexpr int MAX_DEPTH = 512;

    // Null for malformed text. A number that can't be read, or an escape without its hexadecimal digits, throws FormatError.
    static Value jsonDecode(std::string_view json);
    // Nothing when some value inside can't be written.
    static std::optional<std::string> jsonEncode(const Value& json, bool humanReadable = false,
                                                 bool sortKeysAlphabetically = false);
    // Indents a text that jsonEncode wrote, by four spaces a level.
    static std::string jsonFormat(std::string_view json);

    // These describe the last text that was decoded on this thread.
    static bool lastDecodeSuccessful() { return s_LastErrorIndex == -1; }
    static int getLastErrorIndex() { return s_LastErrorIndex; }
    // A few characters around the failure.
    static const std::string& getLastErrorSnippet() { return s_LastErrorSnippet; }

private:
    static thread_local int s_LastErrorIndex;
    static thread_local std::string s_LastErrorSnippet;
};

bool isValidJson(std::string_view json);
std::string toJson(const Table& table, bool sortKeysAlphabetically = false); // empty when it can't be written
Value arrayListFromJson(std::string_view json);                              // a list, or null
Table hashtableFromJson(std::string_view json); // empty for anything but an object

// Standard JSON, without the rules above: integers stay integers, strings are UTF-8, indented by four spaces a level.
namespace JsonConvert {
Value Deserialize(const std::string& json); // throws for malformed text
std::string Serialize(const Value& value);  // throws ArgumentError for what JSON can't hold
Table FlattenJson(const std::string& json); // every value without children by its path, such as "a.b[0].c"
} // namespace JsonConvert

} // namespace PlumoStudios::JsonUtilities
