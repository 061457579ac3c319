#pragma once
// The file of the secure values: one JSON document whose signature covers the values and the device's id, so that an
// edited or copied file is not trusted.
//
//     {"Signed":{"Data":{"LaunchCount":3, ...}, "Version":2}, "Signature":"..."}
//
// Every value must read back exactly as it was signed. Otherwise the signature wouldn't match, and the next start
// would lose all values. So a value is kept in the form that reading the file gives, and a number that JSON can't
// hold (infinity) as a text. A temporary file is written, which then replaces the old one. Main thread only.
#include "engine/objects/event.h"
#include "engine/objects/value.h"

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Plumo {

class ISaveFile {
public:
    // Below the phone's folder for files, without the extension, which tells the kind of file. Never change it:
    // existing installations have their files there.
    static constexpr const char* FILE_NAME = "/SaveManager/appSaveFile";

    virtual ~ISaveFile() = default;
    virtual const std::string& FilePath() const = 0;
    virtual bool ContainsKey(std::string_view key) const = 0;
    virtual void Load() = 0;
    // The default when there is no value, or none of that kind.
    virtual float Load(std::string_view key, float defaultValue) const = 0;
    virtual int32_t Load(std::string_view key, int32_t defaultValue) const = 0;
    virtual std::string Load(std::string_view key, const std::string& defaultValue) const = 0;
    virtual void Remove(std::string_view key) = 0;
    virtual bool Save() = 0;                                                 // the whole file
    virtual void Save(std::string_view key, const engine::Value& value) = 0; // in memory
};

class InvalidSignatureException : public std::runtime_error {
public:
    InvalidSignatureException(std::string signature, std::optional<std::string> expected,
                              const engine::Value& data);

    std::string Signature;                        // as it should be for the document
    std::optional<std::string> ExpectedSignature; // as the document has it
    // The values' JSON text. They were meant to be private: for developers' eyes only, never for a log or a server.
    std::optional<std::string> SignedData;
    size_t KeyCount;

    std::string ToText() const;
};

class SignedSaveFile final : public engine::Object, public ISaveFile {
public:
    static constexpr int VERSION = 2;
    // Added before and after the signed text. Never change them: existing files couldn't be verified any more.
    static constexpr std::string_view SALT_PREFIX = "XbCOTDEWvK8YmHTi", SALT_SUFFIX = "XetY0bWBvSYnCInc";

    // The salts are signed too. They tie the file to something, such as this device's id.
    SignedSaveFile(std::string filePath, std::vector<std::string> salts);

    engine::Event<SignedSaveFile&> FileLoaded, FileSaved;
    engine::Event<SignedSaveFile&, const std::string&> KeyRemoved, ValueSet;

    const std::string& FilePath() const override { return m_FilePath; }
    bool IsTrusted() const { return m_IsTrusted; } // it verified, or was written by this object
    bool IsChanged() const { return m_IsChanged; } // since it was read or written
    int Version() const { return VersionOf(m_Content); }

    // Without a file, or with one that is no JSON object, nothing changes. A file that can't be read throws
    // std::runtime_error, one that isn't trusted InvalidSignatureException.
    void Load() override { LoadFrom(m_FilePath); }
    // Loads the content of another file, such as the backup, or of a text. The next Save writes it to FilePath().
    void LoadFrom(const std::string& path);
    void LoadText(std::string_view text, bool isOwn = false);
    // True, or throws std::runtime_error: values stay in memory then.
    bool Save() override;
    std::string Serialize(); // all that Save writes; empty when JSON can't hold it

    engine::Table CopyData() const;
    bool ContainsKey(std::string_view key) const override;
    const engine::Value& Find(std::string_view key) const; // null when there is none
    float Load(std::string_view key, float defaultValue) const override;
    int32_t Load(std::string_view key, int32_t defaultValue) const override;
    std::string Load(std::string_view key, const std::string& defaultValue) const override;

    // Throws ArgumentError for what JSON can't hold.
    void Save(std::string_view key, const engine::Value& value) override;
    void Remove(std::string_view key) override;
    void Clear();
    void SetSignedData(const engine::Table& data); // in place of all values

private:
    static int VersionOf(const engine::Table& content);
    std::string SignatureOf(const engine::Table& content) const;
    bool Upgrade(const engine::Table& content);
    engine::Table* EditData(); // null when the document has none

    std::string m_FilePath;
    std::vector<std::string> m_Salts;
    engine::Table m_Content;
    bool m_IsTrusted = false;
    bool m_IsChanged = false;
};

} // namespace Plumo
