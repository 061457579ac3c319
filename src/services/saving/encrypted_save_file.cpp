/*
 * Keeps an unsigned JSON save file as one table in memory. Find locates the file without reading
 * it, Load fills the table, and each change writes the whole table back, so Load must come before
 * any change. The hash file has its own methods; loading and saving don't consult it.
 */
#include "services/saving/encrypted_save_file.h"

#include "core/documents/json.h"
#include "core/texts/digest.h"
#include "core/texts/table_reader.h"
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "platform/utils.h"
#include "services/saving/android_file_storage.h"
#include "services/saving/save_manager_telemetry.h"

#include <unicode/ucnv.h>

namespace Plumo {

using engine::Files;
using PlumoStudios::JsonUtilities::PlumoJson;

EncryptedSaveFile::EncryptedSaveFile(const std::string& pathWithoutExtension)
    : m_FilePath(pathWithoutExtension + FILE_EXTENSION)
    , m_HashPath(pathWithoutExtension + HASH_EXTENSION) {}

// The internal folder wins when both hold a file.
std::unique_ptr<EncryptedSaveFile> EncryptedSaveFile::Find() {
    for (const std::string& folder :
         {AndroidFileStorage::InternalFilesPath(), AndroidFileStorage::ExternalFilesPath()}) {
        if (folder.empty()) continue;
        auto file = std::make_unique<EncryptedSaveFile>(folder + FILE_NAME);
        if (Files::Exists(file->FilePath())) return file;
    }
    return nullptr;
}

void EncryptedSaveFile::Load() {
    // Cleared first, so a load that throws leaves an empty table and not the values of an earlier
    // one.
    m_Data.Clear();
    const std::optional<std::string> text = Files::Read(m_FilePath);
    if (!text) throw std::runtime_error("it can't be read");
    // An empty file counts as a save without values, not as a damaged one.
    if (text->empty()) return;
    const engine::Value content = PlumoJson::jsonDecode(*text);
    if (!content.IsTable()) throw std::runtime_error("it is damaged");
    m_Data = content.Members();
}

float EncryptedSaveFile::Load(std::string_view key, float defaultValue) const {
    return Read(m_Data, key, defaultValue);
}
int32_t EncryptedSaveFile::Load(std::string_view key, int32_t defaultValue) const {
    return Read(m_Data, key, defaultValue);
}
std::string EncryptedSaveFile::Load(std::string_view key, const std::string& defaultValue) const {
    return Read(m_Data, key, defaultValue);
}

// Save refuses an empty table, so the file would keep the last key if it weren't deleted. On a
// table that was not loaded yet, this therefore deletes the file whatever it holds.
void EncryptedSaveFile::Remove(std::string_view key) {
    m_Data.Remove(key);
    if (m_Data.IsEmpty())
        Delete(); // or the last value would come back
    else
        Save();
}
void EncryptedSaveFile::Save(std::string_view key, const engine::Value& value) {
    m_Data.Set(key, value);
    Save();
}
bool EncryptedSaveFile::Save() {
    const std::string text = PlumoStudios::JsonUtilities::toJson(m_Data);
    if (m_Data.IsEmpty() || text.empty()) return false;
    // Without the storage permission no copy is attempted, and that counts as success.
    const bool isCopied = !AndroidFileStorage::IsExternalStorageWritable() ||
                          Utils::CreateLocalFile(".PlumoGameFiles", "Data", text);
    // The write stands before the && so that it happens even when the copy failed. False can mean
    // that either of them failed.
    return Files::Write(m_FilePath, text) && isCopied;
}

bool EncryptedSaveFile::Delete() {
    m_Data.Clear();
    return Files::Delete(m_HashPath) && Files::Delete(m_FilePath);
}

// --- The hash file

static constexpr std::string_view LOG_TYPE = "EncryptedSaveFile";

std::string EncryptedSaveFile::CreateHashFromString(std::string_view text) {
    const std::string input = std::string(SignedSaveFile::SALT_PREFIX) + engine::Device::Id() +
                              std::string(text) + std::string(SignedSaveFile::SALT_SUFFIX);
    // Two bytes of UTF-16 for each byte of UTF-8 are always enough: "a" grows from 1 to 2, "é"
    // stays at 2 and a character beyond U+FFFF stays at 4. The string is then cut to the length
    // that ICU returns.
    std::string bytes(input.size() * 2, '\0');
    UErrorCode error = U_ZERO_ERROR;
    bytes.resize(size_t(ucnv_convert("UTF-16LE", "UTF-8", bytes.data(), int32_t(bytes.size()), input.data(),
                                     int32_t(input.size()), &error)));
    return Sha256(bytes);
}

std::string EncryptedSaveFile::BytesToString(std::string_view bytes) {
    std::string text;
    for (const char byte : bytes) text += (text.empty() ? "" : " ") + ToHex({&byte, 1});
    return text;
}

bool EncryptedSaveFile::WriteHashData(std::string_view text) const {
    if (Files::Write(m_HashPath, CreateHashFromString(text))) return true;
    SaveManagerTelemetry::SendException(LOG_TYPE, eEventType::HASH_WRITE_EXCEPTION,
                                        std::runtime_error("it can't be written"));
    return false;
}

std::optional<std::string> EncryptedSaveFile::ReadHashData() const {
    std::optional<std::string> bytes = Files::Read(m_HashPath);
    // Only a file that exists but can't be read is reported; a missing one is normal.
    if (!bytes && Files::Exists(m_HashPath))
        SaveManagerTelemetry::SendException(LOG_TYPE, eEventType::HASH_READ_EXCEPTION,
                                            std::runtime_error("it can't be read"));
    return bytes;
}

} // namespace Plumo
