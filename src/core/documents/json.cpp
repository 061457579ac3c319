/*
 * Turns JSON text into Values and back in two ways: a lenient dialect with one fixed output form,
 * and standard JSON by way of RapidJSON and the engine's parser. jsonDecode runs a Reader down the
 * text, recursing into nested containers, and leaves the outcome in two thread-local variables for
 * the status getters. jsonEncode walks a Value with a Writer that appends to one string, which
 * jsonFormat can indent afterwards. Malformed structure travels back through the recursion as
 * false, while bad numbers and hexadecimal digits leave it as a FormatError.
 */
#include "core/documents/json.h"

#include "core/texts/text.h"
#include "engine/objects/content.h"
#include "engine/objects/errors.h"
#include "engine/objects/numbers.h"

#include <rapidjson/prettywriter.h>
#include <rapidjson/stringbuffer.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

namespace PlumoStudios::JsonUtilities {

using engine::List;

// -1 means success, so a thread that has decoded nothing yet reports success too.
thread_local int PlumoJson::s_LastErrorIndex = -1;
thread_local std::string PlumoJson::s_LastErrorSnippet;

namespace {

bool IsContinuation(char c) { return (uint8_t(c) & 0xC0) == 0x80; }

// Parses one value. Nested values are parsed in place, without copies.
class Reader {
public:
    explicit Reader(std::string_view json)
        : m_Begin(json.data())
        , m_At(json.data())
        , m_End(json.data() + json.size()) {}

    bool ReadValue(Value& value);
    int Position() const { return int(m_At - m_Begin); }

private:
    bool ReadObject(Value& value);
    bool ReadArray(Value& value);
    // A view into m_Unescaped holds only until the next string with an escape is read, so callers
    // copy the text before they read on.
    bool ReadString(std::string_view& text); // part of the document, or of m_Unescaped
    bool ReadEscape(std::string& text);
    void ReadNumber(Value& value);
    bool ReadHex(uint32_t& code);
    // Moves m_At only on a full match; after a failure the position still points at the word's
    // first character, which is where the error is reported.
    bool Consume(const char* word, size_t length) {
        if (size_t(m_End - m_At) < length || std::memcmp(m_At, word, length) != 0) return false;
        m_At += length;
        return true;
    }
    // The next character after white space; NUL at the end.
    char Peek() {
        while (m_At < m_End && (*m_At == ' ' || *m_At == '\n' || *m_At == '\r' || *m_At == '\t')) ++m_At;
        return m_At < m_End ? *m_At : '\0';
    }

    const char* m_Begin;
    const char* m_At;
    const char* m_End;
    std::string m_Unescaped;
    // Counts the open containers. It isn't lowered on failure, because a failure ends the whole
    // read.
    int m_Depth = 0;
    // The size to reserve for a container at each depth: that of the one before it, at most MAX_RESERVED.
    size_t m_ExpectedSizes[PlumoJson::MAX_DEPTH + 1] = {};
    // Keeps one long list from making later short ones costly: after 5000 items, the next
    // container at that depth reserves 16.
    static constexpr size_t MAX_RESERVED = 16;
};

// The first character decides the kind. At the end of the text Peek gives NUL, which fits no kind,
// so a missing value fails. A failed read may leave something in `value`, as "tru" sets it to true
// first; jsonDecode then discards it.
bool Reader::ReadValue(Value& value) {
    const char next = Peek();
    switch (next) {
    case '{': return ReadObject(value);
    case '[': return ReadArray(value);
    case '"': {
        std::string_view text;
        if (!ReadString(text)) return false;
        value.EditText() = text;
        return true;
    }
    case 't': value = true; return Consume("true", 4);
    case 'f': value = false; return Consume("false", 5);
    case 'n': value = Value(); return Consume("null", 4);
    }
    if (next != '-' && (next < '0' || next > '9')) return false;
    ReadNumber(value);
    return true;
}

bool Reader::ReadObject(Value& value) {
    // Tested before m_At moves, so the error position of a text nested too deeply is the bracket
    // that went too far.
    if (++m_Depth > PlumoJson::MAX_DEPTH) return false;
    ++m_At;
    Value result; // moved out when it is whole: copies of the document share it then
    Table& table = result.EditMembers();
    // m_Depth is at least 1 here, hence the array's extra element. Nested reads write to deeper
    // slots and leave this one alone.
    size_t& expectedSize = m_ExpectedSizes[m_Depth];
    std::string_view key;
    for (char next; (next = Peek()) != '}';) {
        if (next == ',') {
            ++m_At;
            continue;
        }
        if (next != '"' || !ReadString(key) || Peek() != ':') return false;
        ++m_At;
        if (table.IsEmpty()) table.Reserve(expectedSize);
        // The key has to reach the table before ReadValue runs, since a string inside the value
        // may overwrite the buffer that the key points into.
        Value* item = table.Find(key);
        if (item)
            *item = Value(); // of repeated members the last one is used
        else
            item = &table.Append(std::string(key));
        if (!ReadValue(*item)) return false;
    }
    ++m_At;
    --m_Depth;
    expectedSize = std::min(table.Size(), MAX_RESERVED);
    value = std::move(result);
    return true;
}

// Separators are skipped wherever they stand, so "[1 2,,3]" gives three items. An unclosed list
// ends in ReadValue, which fails on the NUL from Peek.
bool Reader::ReadArray(Value& value) {
    if (++m_Depth > PlumoJson::MAX_DEPTH) return false;
    ++m_At;
    Value result;
    List& list = result.EditItems();
    size_t& expectedSize = m_ExpectedSizes[m_Depth];
    for (char next; (next = Peek()) != ']';) {
        if (next == ',') {
            ++m_At;
            continue;
        }
        if (list.empty()) list.reserve(expectedSize);
        if (!ReadValue(list.emplace_back())) return false;
    }
    ++m_At;
    --m_Depth;
    expectedSize = std::min(list.size(), MAX_RESERVED);
    value = std::move(result);
    return true;
}

// A string without escapes is returned as a view of the document, without copying. At the first
// backslash the part before it goes to m_Unescaped, and from there escapes and the plain runs
// between them are appended in turn.
bool Reader::ReadString(std::string_view& text) {
    const char* from = ++m_At;
    const auto skipPlain = [this] {
        while (m_At < m_End && *m_At != '"' && *m_At != '\\') ++m_At;
        return m_At < m_End;
    };
    if (!skipPlain()) return false;
    text = {from, size_t(m_At - from)};
    if (*m_At == '"') {
        ++m_At;
        return true;
    }

    m_Unescaped = text;
    // The increment steps past whichever character stopped skipPlain. A backslash enters the body;
    // a closing quote ends the loop with m_At already behind it.
    while (*m_At++ == '\\') {
        if (m_At == m_End || !ReadEscape(m_Unescaped)) return false;
        from = m_At;
        if (!skipPlain()) return false;
        m_Unescaped.append(from, m_At);
    }
    text = m_Unescaped;
    return true;
}

bool Reader::ReadEscape(std::string& text) {
    const char c = *m_At++;
    switch (c) {
    case '"':
    case '/':
    case '\\': text += c; return true;
    case 'b': text += '\b'; return true;
    case 'f': text += '\f'; return true;
    case 'n': text += '\n'; return true;
    case 'r': text += '\r'; return true;
    case 't': text += '\t'; return true;
    case 'u': break;
    // An unknown escape adds nothing. Its character can have several bytes: for C3 A9, `c` is C3
    // and the loop skips A9, which would otherwise end up in the text as a stray byte.
    default:
        while (m_At < m_End && IsContinuation(*m_At)) ++m_At; // dropped, all its bytes
        return true;
    }

    uint32_t code = 0;
    if (!ReadHex(code)) return false;
    if (code >= 0xD800 && code < 0xE000) {
        uint32_t low = 0;
        const char* next = m_At;
        if (code >= 0xDC00 || !Consume("\\u", 2) || !ReadHex(low) || low < 0xDC00 || low >= 0xE000) {
            m_At = next;
            code = 0xFFFD; // one half of a surrogate pair
        } else {
            // D83D and DE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
            code = 0x10000 + ((code - 0xD800) << 10) + (low - 0xDC00);
        }
    }
    Plumo::AppendCodePoint(text, code);
    return true;
}

// Too few characters count as malformed text, wrong digits throw. For "12G4" from_chars reports no
// error and stops at the G, so `end` has to be compared as well.
bool Reader::ReadHex(uint32_t& code) {
    if (m_End - m_At < 4) return false;
    const auto [end, error] = std::from_chars(m_At, m_At + 4, code, 16);
    if (error != std::errc() || end != m_At + 4)
        throw engine::FormatError("Not four hexadecimal digits behind \\u");
    m_At += 4;
    return true;
}

// Up to 15 digits are summed directly; such a number is below 2^53, so the double is exact. A
// sign, point, exponent or sixteenth digit is taken by the second loop, which sends the whole text
// to the parsers. "42" takes the short way, "-42" the long one.
void Reader::ReadNumber(Value& value) {
    const char* from = m_At;
    uint64_t whole = 0;
    for (const char* at = from; at < m_End && *at >= '0' && *at <= '9' && at - from < 15; m_At = ++at)
        whole = whole * 10 + uint64_t(*at - '0');
    while (m_At < m_End && ((*m_At >= '0' && *m_At <= '9') || *m_At == '.' || *m_At == '-' || *m_At == '+' ||
                            *m_At == 'e' || *m_At == 'E')) {
        whole = UINT64_MAX; // not a short integer
        ++m_At;
    }
    if (whole != UINT64_MAX) {
        value = double(whole);
        return;
    }
    double number = 0;
    const std::string_view text(from, size_t(m_At - from));
    if (!engine::ReadNumber(text, number)) {
        try {
            number = Plumo::ParseDouble(text); // it also accepts a sign after the digits
        } catch (const engine::OverflowError& failure) {
            // Changed to a FormatError so that callers such as isValidJson have a single type to
            // catch.
            throw engine::FormatError(failure.what());
        }
    }
    value = number;
}

// --- Writing

class Writer {
public:
    Writer(std::string& text, bool sorts)
        : m_Text(text)
        , m_Sorts(sorts) {}
    bool WriteValue(const Value& value);
    void WriteString(std::string_view text);

private:
    bool WriteTable(const Table& table);
    bool WriteList(const List& list);
    void WriteUnit(uint32_t unit) {
        constexpr const char* HEX = "0123456789abcdef";
        m_Text += {'\\', 'u', HEX[unit >> 12], HEX[unit >> 8 & 15], HEX[unit >> 4 & 15], HEX[unit & 15]};
    }

    std::string& m_Text;
    bool m_Sorts;
    int m_Depth = 0;
};

// Compares keys ignoring case; of keys that differ only in case, the one in small letters comes first. Save files are
// signed over texts in this order. ICU's order differs for marks such as '_'.
bool ComesBefore(std::string_view a, std::string_view b) {
    const size_t both = std::min(a.size(), b.size());
    for (size_t i = 0; i < both; ++i) {
        // Unsigned, since bytes from 0x80 would be negative where char is signed. '_' is 0x5F and
        // 'b' 0x62, so "a_b" comes before "aB".
        const auto x = uint8_t(Plumo::ToLower(a[i])), y = uint8_t(Plumo::ToLower(b[i]));
        if (x != y) return x < y;
    }
    // "ab" comes before "abc". At equal length `a > b` puts "key" before "Key", as small letters
    // have the higher codes, and gives false for equal keys, which std::sort requires.
    return a.size() != b.size() ? a.size() < b.size() : a > b;
}

bool Writer::WriteValue(const Value& value) {
    switch (value.GetKind()) {
    case Value::Kind::Null: m_Text += "null"; return true;
    case Value::Kind::Text: WriteString(value.Text()); return true;
    case Value::Kind::Table: return WriteTable(value.Members());
    case Value::Kind::List: return WriteList(value.Items());
    case Value::Kind::Bool: m_Text += value.As<bool>() ? "true" : "false"; return true;
    case Value::Kind::Enum: m_Text += Plumo::RoundTripText(double(int32_t(value.EnumValue()))); return true;
    case Value::Kind::Int:
    case Value::Kind::Double: m_Text += Plumo::RoundTripText(value.Number()); return true;
    case Value::Kind::Object:
        if (!value.IsNull()) return false;
        m_Text += "null";
        return true;
    default: return false;
    }
}

bool Writer::WriteTable(const Table& table) {
    // The same limit as the Reader's, so nesting never keeps a written text from being read back.
    if (++m_Depth > PlumoJson::MAX_DEPTH) return false;
    // Pointers are sorted instead of members, so the table keeps its own order and no value is
    // copied.
    std::vector<const Table::Member*> members;
    members.reserve(table.Size());
    for (const auto& member : table) members.push_back(&member);
    if (m_Sorts)
        std::sort(members.begin(), members.end(),
                  [](auto* a, auto* b) { return ComesBefore(a->Key, b->Key); });
    m_Text += '{';
    for (const auto* member : members) {
        if (member != members.front()) m_Text += ", ";
        WriteString(member->Key);
        m_Text += ':';
        if (!WriteValue(member->Item)) return false;
    }
    m_Text += '}';
    --m_Depth;
    return true;
}

bool Writer::WriteList(const List& list) {
    if (++m_Depth > PlumoJson::MAX_DEPTH) return false;
    m_Text += '[';
    for (const Value& item : list) {
        // Compared by address, since a later item may equal the first one in value.
        if (&item != &list.front()) m_Text += ", ";
        if (!WriteValue(item)) return false;
    }
    m_Text += ']';
    --m_Depth;
    return true;
}

void Writer::WriteString(std::string_view text) {
    m_Text += '"';
    for (size_t at = 0; at < text.size();) {
        const char c = text[at];
        if (c >= 32 && c < 127) {
            if (c == '"' || c == '\\') m_Text += '\\';
            m_Text += c;
            ++at;
            continue;
        }
        // Both literals must keep the same order: a line feed is at 2 in the first, and "btnfr"[2]
        // is 'n'.
        const size_t escape = std::string_view("\b\t\n\f\r").find(c);
        if (escape != std::string_view::npos) {
            m_Text += {'\\', "btnfr"[escape]};
            ++at;
            continue;
        }
        // This call has to move `at`, as nothing else on this way through the loop does.
        const uint32_t code = Plumo::ReadCodePoint(text, at);
        if (code < 0x10000) {
            WriteUnit(code);
        } else {
            // 0x1F600 less 0x10000 is 0xF600: its upper bits, 0x3D, give D83D and its lower ten,
            // 0x200, give DE00.
            WriteUnit(0xD800 + ((code - 0x10000) >> 10));
            WriteUnit(0xDC00 + ((code - 0x10000) & 0x3FF));
        }
    }
    m_Text += '"';
}

} // namespace

Value PlumoJson::jsonDecode(std::string_view json) {
    if (!json.data()) return {};
    Value value;
    Reader reader(json);
    s_LastErrorIndex = -1;
    s_LastErrorSnippet.clear();
    if (reader.ReadValue(value)) return value;
    s_LastErrorIndex = reader.Position();
    // For a failure at 20 the snippet starts at 15 and has up to 21 characters; for one at 2 it
    // starts at 0 and has up to 18.
    const size_t from = size_t(std::max(0, s_LastErrorIndex - 5));
    s_LastErrorSnippet = json.substr(std::min(from, json.size()), size_t(s_LastErrorIndex) + 16 - from);
    return {};
}

std::optional<std::string> PlumoJson::jsonEncode(const Value& json, bool humanReadable,
                                                 bool sortKeysAlphabetically) {
    std::string text;
    text.reserve(2000);
    if (!Writer(text, sortKeysAlphabetically).WriteValue(json)) return std::nullopt;
    return humanReadable ? jsonFormat(text) : text;
}

std::string PlumoJson::jsonFormat(std::string_view json) {
    std::string text;
    text.reserve(json.size() * 2);
    bool isInString = false;
    size_t backslashes = 0; // directly before this character
    int level = 0;
    // The max matters for a text with more closing than opening brackets: a negative level would
    // turn into a huge count.
    const auto breakLine = [&] { text.append("\n").append(size_t(std::max(level, 0)) * 4, ' '); };
    for (const char c : json) {
        // A quote behind an odd number of backslashes is part of the string. Behind two of them,
        // which are one escaped backslash, it closes the string.
        if (c == '"' && backslashes % 2 == 0) isInString = !isInString;
        backslashes = c == '\\' ? backslashes + 1 : 0;
        // The second test is for the closing quote, for which isInString is already false.
        if (isInString || c == '"') {
            text += c;
            continue;
        }
        if (c == ' ') continue;
        // The level falls before the break, so the bracket lines up with the line that opened it.
        // "{}" gets an indented blank line between its braces.
        if (c == '}' || c == ']') {
            --level;
            breakLine();
        }
        text += c;
        if (c == '{' || c == '[') ++level;
        if (c == '{' || c == '[' || c == ',') breakLine();
        if (c == ':') text += ' ';
    }
    return text;
}

// A FormatError skips the question to lastDecodeSuccessful, so the catch has to give the answer
// itself.
bool isValidJson(std::string_view json) {
    try {
        PlumoJson::jsonDecode(json);
        return PlumoJson::lastDecodeSuccessful();
    } catch (const engine::FormatError&) {
        return false;
    }
}

std::string toJson(const Table& table, bool sortKeysAlphabetically) {
    return PlumoJson::jsonEncode(table, false, sortKeysAlphabetically).value_or("");
}

Value arrayListFromJson(std::string_view json) {
    Value value = PlumoJson::jsonDecode(json);
    return value.IsList() ? value : Value();
}

Table hashtableFromJson(std::string_view json) {
    Value value = PlumoJson::jsonDecode(json);
    return value.IsTable() ? std::move(value.EditMembers()) : Table();
}

// --- Standard JSON

namespace {

class StandardWriter : public rapidjson::PrettyWriter<rapidjson::StringBuffer> {
public:
    using PrettyWriter::PrettyWriter;
    void Write(const Value& value, int level = 0);

private:
    void WriteText(std::string_view text) { String(text.data(), rapidjson::SizeType(text.size())); }
    void WriteDouble(double number) {
        std::string text = Plumo::RoundTripText(number);
        // JSON has no number for NaN or infinity, so their text is written as a string.
        if (!std::isfinite(number)) return WriteText(text);
        // "3" becomes "3.0", while "0.5" and "1e+21" contain another character and stay as they
        // are.
        if (text.find_first_not_of("-0123456789") == std::string::npos) text += ".0"; // stays a real number
        RawValue(text.data(), text.size(), rapidjson::kNumberType);
    }
};

void StandardWriter::Write(const Value& value, int level) {
    if (level > PlumoJson::MAX_DEPTH) throw engine::ArgumentError("Nested too deeply for JSON");
    switch (value.GetKind()) {
    case Value::Kind::Text: WriteText(value.Text()); return;
    case Value::Kind::Bool: Bool(value.As<bool>()); return;
    case Value::Kind::Int: Int64(value.As<int64_t>()); return;
    case Value::Kind::Enum: Int64(value.EnumValue()); return;
    case Value::Kind::Double: WriteDouble(value.Number()); return;
    case Value::Kind::List:
        StartArray();
        for (const Value& item : value.Items()) Write(item, level + 1);
        EndArray();
        return;
    case Value::Kind::Table:
        StartObject();
        for (const auto& [key, item] : value.Members()) {
            // Names are written like texts: inside an object the RapidJSON writer tells names from
            // values by their alternating order.
            WriteText(key);
            Write(item, level + 1);
        }
        EndObject();
        return;
    default:
        if (!value.IsNull()) throw engine::ArgumentError("JSON can't hold a " + value.ToText());
        Null();
    }
}

} // namespace

Value JsonConvert::Deserialize(const std::string& json) { return engine::ParseContent(json, "JSON text"); }

std::string JsonConvert::Serialize(const Value& value) {
    rapidjson::StringBuffer text;
    StandardWriter(text).Write(value);
    return {text.GetString(), text.GetSize()};
}

// Extends the path on the way down: {"a":{"b":[7]}} passes "a" and "a.b" and stores 7 under
// "a.b[0]". An empty table or list has nothing to descend into and is stored itself, so its path
// isn't lost.
static void Flatten(const Value& value, const std::string& path, Table& flat) {
    if (value.IsTable() && !value.Members().IsEmpty()) {
        for (const auto& [key, member] : value.Members())
            Flatten(member, path.empty() ? key : path + "." + key, flat);
    } else if (value.IsList() && !value.Items().empty()) {
        int index = 0;
        for (const Value& item : value.Items())
            Flatten(item, path + "[" + std::to_string(index++) + "]", flat);
    } else {
        flat.Set(path, value);
    }
}

Table JsonConvert::FlattenJson(const std::string& json) {
    const Value value = Deserialize(json);
    Table flat;
    // Flatten would store an empty root under an empty path; this test keeps the result empty
    // instead.
    if (!value.Members().IsEmpty()) Flatten(value, "", flat);
    return flat;
}

} // namespace PlumoStudios::JsonUtilities
