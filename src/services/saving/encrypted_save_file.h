#pragma once
// The save file of the first releases. Despite its name it is plain JSON, and tampering can't be detected. So the
// save manager imports from it only what is saved nowhere else, once, and deletes it.
#include "services/saving/signed_save_file.h"

#include <memory>
#include <optional>

namespace Plumo {

class EncryptedSaveFile final : public ISaveFile {
public:
    static constexpr const char* FILE_EXTENSION = ".psesf";
    static constexpr const char* HASH_EXTENSION = ".sfh"; // was planned beside it, and never read

    explicit EncryptedSaveFile(const std::string& pathWithoutExtension);
    // That of an old installation, in the phone's internal or external folder; null when there is none.
    static std::unique_ptr<EncryptedSaveFile> Find();

    const std::string& FilePath() const override { return m_FilePath; }
    engine::Table CopyData() const { return m_Data; }
    bool ContainsKey(std::string_view key) const override { return m_Data.Contains(key); }
    void Load() override; // throws std::runtime_error for a file that can't be read or is no JSON object
    float Load(std::string_view key, float defaultValue) const override;
    int32_t Load(std::string_view key, int32_t defaultValue) const override;
    std::string Load(std::string_view key, const std::string& defaultValue) const override;
    void Remove(std::string_view key) override;
    bool Save() override; // false without anything to write
    void Save(std::string_view key, const engine::Value& value) override;
    bool Delete(); // with all that it holds

    // The digest of a text on this device, as the hash file holds it. Files of the first releases have no hash file,
    // so a missing one is no fault.
    static std::string CreateHashFromString(std::string_view text);
    bool WriteHashData(std::string_view text) const;
    std::optional<std::string> ReadHashData() const; // nothing when it is missing
    static bool HashesAreEqual(const std::optional<std::string>& a, const std::optional<std::string>& b) {
        return a == b;
    }
    static std::string BytesToString(std::string_view bytes); // "0A FF"
    static bool SaveDataIsValid(std::string_view /*text*/) { return true; }

private:
    std::string m_FilePath, m_HashPath;
    engine::Table m_Data;
};

} // namespace Plumo
