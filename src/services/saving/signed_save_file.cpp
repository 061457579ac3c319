/*
 * Keeps the secure values in memory as one JSON document and signs it afresh each time it is
 * turned into text. A file or text is loaded by parsing it, working out the signature of what was
 * found and comparing that with the one it carries; the values in memory are replaced only if the
 * two agree or Upgrade accepts the document. Values set by key are first brought into the form
 * they will have after a reading, and stay in memory until the whole file is saved. The trusted
 * and changed flags are set before the events go out, so handlers see the new state.
 */
#include "services/saving/signed_save_file.h"

#include "core/documents/json.h"
#include "core/texts/digest.h"
#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "engine/host/files.h"
#include "engine/objects/errors.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

using engine::Table;
using engine::Value;
using PlumoStudios::JsonUtilities::PlumoJson;

namespace {

constexpr std::string_view SIGNED = "Signed", DATA = "Data", VERSION_KEY = "Version", SIGNATURE = "Signature";
constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";

// Null for a text that isn't a JSON object.
Value Parse(std::string_view text) {
    // Save puts this mark at the front of the file, so it has to come off again before decoding.
    if (text.starts_with(BYTE_ORDER_MARK)) text.remove_prefix(BYTE_ORDER_MARK.size());
    try {
        Value content = PlumoJson::jsonDecode(text);
        if (content.IsTable()) return content;
    } catch (const engine::FormatError&) {
    }
    return {};
}

// The entry as it will be after the file is read again: invalid UTF-8 repaired, every number a double.
Table::Member Normalized(std::string_view key, const Value& value) {
    // Infinity and NaN become texts here, as JSON has no number for them.
    const bool isSpecial = value.GetKind() == Value::Kind::Double && !std::isfinite(value.Number());
    const auto text =
        PlumoJson::jsonEncode(Table{{std::string(key), isSpecial ? RoundTripText(value.Number()) : value}});
    if (!text) throw engine::ArgumentError("can't be saved: the value of \"" + std::string(key) + "\"");
    // The entry is copied into the result before the decoded temporary document is gone.
    return *PlumoJson::jsonDecode(*text).Members().begin();
}

// The text of one value as it goes into the signature. It must come out the same before writing
// and after reading, and a change here would make the signatures of existing files fail.
std::string SignedText(const Value& value) {
    if (value.IsNumber()) return RoundTripText(value.Number());
    if (value.IsList() || value.IsTable()) return PlumoJson::jsonEncode(value, false, true).value_or("");
    return ToText(value);
}

} // namespace

InvalidSignatureException::InvalidSignatureException(std::string signature,
                                                     std::optional<std::string> expected, const Value& data)
    : std::runtime_error("the signature is not that of the document")
    , Signature(std::move(signature))
    , ExpectedSignature(std::move(expected))
    , SignedData(data.IsNull() ? std::nullopt : PlumoJson::jsonEncode(data))
    , KeyCount(data.IsTable() ? data.Members().Size() : 0) {}

std::string InvalidSignatureException::ToText() const {
    return Format("Signature=\"{0}\", Expected=\"{1}\", SignedData=\"{2}\"", ToBase64(Signature),
                  ToBase64(ExpectedSignature.value_or("")), SignedData.value_or(""));
}

SignedSaveFile::SignedSaveFile(std::string filePath, std::vector<std::string> salts)
    : m_FilePath(std::move(filePath))
    , m_Salts(std::move(salts))
    , m_Content{
          {std::string(SIGNED), Table{{std::string(DATA), Table()}, {std::string(VERSION_KEY), VERSION}}}} {
    // Signed in the body, when the salts and the content are both in place. The empty Data table
    // lets values be set before a file was ever loaded.
    m_Content.Set(SIGNATURE, ToBase64(SignatureOf(m_Content)));
}

int SignedSaveFile::VersionOf(const Table& content) {
    const Value* part = content.Find(SIGNED);
    // -1 tells a document without the signed part from one whose version is 0.
    if (!part) return -1;
    int32_t version = 0;
    TryConvert((*part)[VERSION_KEY], version);
    return version;
}

std::string SignedSaveFile::SignatureOf(const Table& content) const {
    std::string input(SALT_PREFIX);
    if (const Value* part = content.Find(SIGNED)) {
        input += std::to_string(VersionOf(content));
        if (const Value& data = (*part)[DATA]; data.IsTable()) {
            std::vector<const Table::Member*> entries;
            entries.reserve(data.Members().Size());
            for (const Table::Member& entry : data.Members()) entries.push_back(&entry);
            // Sorted by key, so the order of the entries in the file doesn't matter:
            // {"b":"y","a":"x"} in version 2 gives "2axby" between the prefix and the salts.
            std::ranges::sort(entries, {}, &Table::Member::Key);
            for (const Table::Member* entry : entries)
                input.append(entry->Key).append(SignedText(entry->Item));
        }
    }
    // The salts go in as they were given; the same ones in another order would give another
    // signature.
    for (const std::string& salt : m_Salts) input += salt;
    return Sha256(input.append(SALT_SUFFIX));
}

void SignedSaveFile::LoadFrom(const std::string& path) {
    const std::optional<std::string> text = engine::Files::Read(path);
    // No text can mean two things: a missing file, as on a first start, is no error, but one that
    // exists and can't be read is.
    if (!text) {
        if (!engine::Files::Exists(path)) return;
        throw std::runtime_error(Format("Failed to read content from file (\"{0}\")", path));
    }
    LoadText(*text, path == m_FilePath);
}

void SignedSaveFile::LoadText(std::string_view text, bool isOwn) {
    Value document = Parse(text);
    if (document.IsNull()) return Dorizuv::LogWarning("SaveManager", "The save file is damaged.");
    // A reference into `document`, which must therefore live until the end of this method.
    const Table& content = document.Members();
    std::optional<std::string> embedded;
    // Without a signature in text form `embedded` stays empty, which equals no signature, so the
    // document fails the comparison below.
    if (content[SIGNATURE].IsText()) embedded = FromBase64(content[SIGNATURE].Text());
    std::string signature = SignatureOf(content);
    // Set before anything is replaced: when the exception is thrown, m_Content still has the
    // earlier values, but IsTrusted() is already false.
    m_IsTrusted = embedded == signature;
    if (!m_IsTrusted) {
        if (Upgrade(content)) return;
        throw InvalidSignatureException(std::move(signature), std::move(embedded), content[SIGNED][DATA]);
    }
    m_Content = content;
    // Content from elsewhere, such as a backup, counts as changed because FilePath() doesn't have
    // it yet.
    m_IsChanged = !isOwn;
    FileLoaded(*this);
}

// Version 1 was signed in another way. Such a file is accepted if any of its values is a number.
bool SignedSaveFile::Upgrade(const Table& content) {
    const Value& data = content[SIGNED][DATA];
    if (VersionOf(content) != 1 || !data.IsTable()) return false;
    const auto isNumber = [](const Table::Member& entry) { return entry.Item.IsNumber(); };
    if (std::ranges::none_of(data.Members(), isNumber)) return false;
    m_Content = content;
    // The version is part of the signed text, so it must be raised before Save signs the document.
    m_Content[SIGNED].EditMembers().Set(VERSION_KEY, VERSION);
    try {
        Save();
    } catch (const std::runtime_error& failure) { // the disk may be full; the values are used all the same
        Dorizuv::LogWarning("SaveManager", failure.what());
        // Save cleared IsTrusted before it failed. The document was accepted, so the flag is put
        // back, and IsChanged tells that the new version isn't on the disk yet.
        m_IsTrusted = m_IsChanged = true;
    }
    return true;
}

std::string SignedSaveFile::Serialize() {
    // Signing waits until here, so that it covers all changes since the last time. The signature
    // lies outside the signed part and doesn't affect itself.
    m_Content.Set(SIGNATURE, ToBase64(SignatureOf(m_Content)));
    return PlumoStudios::JsonUtilities::toJson(m_Content);
}

bool SignedSaveFile::Save() {
    // Cleared first, so that a failed write leaves the flag false. IsChanged is reset only after
    // the write, so a failure keeps it too.
    m_IsTrusted = false;
    const std::string text = Serialize();
    // An empty text is caught before Write, which leaves the earlier file as it is.
    if (text.empty() || !engine::Files::Write(m_FilePath, std::string(BYTE_ORDER_MARK) + text))
        throw std::runtime_error(Format("Failed to write content to file (\"{0}\")", m_FilePath));
    m_IsTrusted = true;
    m_IsChanged = false;
    FileSaved(*this);
    return true;
}

// The reference points into the document: don't keep it across a change or a load.
const Value& SignedSaveFile::Find(std::string_view key) const { return m_Content[SIGNED][DATA][key]; }

// Parsing only makes sure that the document is an object; its Signed or Data part may be missing
// or of another kind. Then this gives null, and the methods that change values do nothing.
Table* SignedSaveFile::EditData() {
    Value* part = m_Content.Find(SIGNED);
    Value* data = part && part->IsTable() ? part->EditMembers().Find(DATA) : nullptr;
    return data && data->IsTable() ? &data->EditMembers() : nullptr;
}

Table SignedSaveFile::CopyData() const { return m_Content[SIGNED][DATA].Or(Table()); }

bool SignedSaveFile::ContainsKey(std::string_view key) const {
    const Value& data = m_Content[SIGNED][DATA];
    return data.IsTable() && data.Members().Contains(key);
}

template <class T> static T Read(const Value& value, T defaultValue) {
    // An empty text counts as no value and isn't even tried as a number.
    if (value.IsText() && value.Text().empty()) return defaultValue;
    T result{};
    return TryConvert(value, result) ? result : defaultValue;
}
float SignedSaveFile::Load(std::string_view key, float defaultValue) const {
    return Read(Find(key), defaultValue);
}
int32_t SignedSaveFile::Load(std::string_view key, int32_t defaultValue) const {
    return Read(Find(key), defaultValue);
}
std::string SignedSaveFile::Load(std::string_view key, const std::string& defaultValue) const {
    const Value& value = Find(key);
    // A number isn't turned into a text: with 3 saved, the default comes back.
    return value.IsText() && !value.Text().empty() ? value.Text() : defaultValue;
}

void SignedSaveFile::Save(std::string_view key, const Value& value) {
    Table* data = EditData();
    if (!data) return;
    // From here on the entry's own key is used, since repairing invalid UTF-8 may have changed it.
    const Table::Member entry = Normalized(key, value);
    const Value* earlier = data->Find(entry.Key);
    // Both sides are in the form of a file that was read, so they can be compared. Saving 3 twice
    // marks the file as changed once, but ValueSet is raised both times.
    if (!earlier || !(*earlier == entry.Item)) {
        data->Set(entry.Key, entry.Item);
        m_IsChanged = true;
    }
    ValueSet(*this, entry.Key);
}

void SignedSaveFile::Remove(std::string_view key) {
    Table* data = EditData();
    // A key that isn't there neither marks the file as changed nor raises KeyRemoved.
    if (!data || !data->Remove(key)) return;
    m_IsChanged = true;
    KeyRemoved(*this, std::string(key));
}

void SignedSaveFile::Clear() { SetSignedData({}); }

void SignedSaveFile::SetSignedData(const Table& data) {
    Table* own = EditData();
    if (!own) return;
    // The new table is completed first: if a value can't be saved, the exception leaves the old
    // values untouched. No events are raised for single keys.
    Table entries;
    for (const auto& [key, value] : data) {
        const Table::Member entry = Normalized(key, value);
        entries.Set(entry.Key, entry.Item);
    }
    *own = std::move(entries);
    m_IsChanged = true;
}

} // namespace Plumo
