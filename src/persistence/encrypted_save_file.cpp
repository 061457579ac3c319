/*
 * Keeps a table of saved values in memory and mirrors it as JSON in one file with a fixed place in
 * the app's storage. Find locates an existing file, Load has to be called to fill the table, and
 * the typed reads then work from memory alone. Each change rewrites the whole file.
 */
#include "persistence/encrypted_save_file.h"

#include "core/texts/table_reader.h"
#include "engine/host/files.h"
#include "persistence/android_file_storage.h"
#include "persistence/json.h"

namespace Plumo {

using engine::Files;
using PlumoStudios::JsonUtilities::PlumoJson;

EncryptedSaveFile::EncryptedSaveFile(const std::string& pathWithoutExtension)
    : m_FilePath(pathWithoutExtension + FILE_EXTENSION)
    , m_HashPath(pathWithoutExtension + HASH_EXTENSION) {}

// Internal storage wins when both folders hold a file. A folder without a path is skipped, and
// null means that neither has one. The file that is returned hasn't been loaded yet.
std::unique_ptr<EncryptedSaveFile> EncryptedSaveFile::Find() {
    for (const std::string& folder :
         {AndroidFileStorage::InternalFilesPath(), AndroidFileStorage::ExternalFilesPath()}) {
        if (folder.empty()) continue;
        auto file = std::make_unique<EncryptedSaveFile>(folder + "/SaveManager/appSaveFile");
        if (Files::Exists(file->FilePath())) return file;
    }
    return nullptr;
}

// The table is emptied first, so after an exception no old values remain. An empty file is valid
// and holds no values, while text that isn't a JSON object is refused.
void EncryptedSaveFile::Load() {
    m_Data.Clear();
    const std::optional<std::string> text = Files::Read(m_FilePath);
    if (!text) throw std::runtime_error("it can't be read");
    if (text->empty()) return;
    const engine::Value content = PlumoJson::jsonDecode(*text);
    if (!content.IsTable()) throw std::runtime_error("it is damaged");
    m_Data = content.Members();
}

float EncryptedSaveFile::Load(std::string_view key, float otherwise) const {
    return Read(m_Data, key, otherwise);
}
int32_t EncryptedSaveFile::Load(std::string_view key, int32_t otherwise) const {
    return Read(m_Data, key, otherwise);
}
std::string EncryptedSaveFile::Load(std::string_view key, const std::string& otherwise) const {
    return Read(m_Data, key, otherwise);
}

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
// False for an empty table, which is never written; Remove deletes the file in that case.
bool EncryptedSaveFile::Save() {
    const std::string text = PlumoStudios::JsonUtilities::toJson(m_Data);
    return !m_Data.IsEmpty() && !text.empty() && Files::Write(m_FilePath, text);
}

bool EncryptedSaveFile::Delete() {
    m_Data.Clear();
    return Files::Delete(m_HashPath) && Files::Delete(m_FilePath);
}

} // namespace Plumo
