#pragma once
// One configuration document: a JSON object from the resources ("Configs/Settings"), from a file in the data
// folder or from a text. Character references such as "&#233;" are decoded before the text is parsed.
//
//     const auto file = Asset::Create<JSONFile>();
//     file->Initialize(JSONFile::DefaultPathWithKey("Settings", true));
//     m_Delay = Read(file->Values(), "Delay", 5.0f); // see table_reader.h
#include "core/documents/json.h"
#include "engine/objects/asset.h"

#include <optional>
#include <vector>

namespace PlumoStudios::JsonUtilities {

class JSONFile final : public engine::Asset {
public:
    static constexpr std::string_view HASH_KEY = ":hash"; // a served document's hash
    static constexpr std::string_view RESOURCES_FILE_PATH = "Configs/";

    // The resource of a configuration, the platform's own one first; empty when there is none.
    static std::string DefaultPathWithKey(const std::string& key, bool appendPlatform);

    static bool CheckResourcesFileExists(const std::string& path); // a resource of any kind

    // Reads the document at a path. A missing one is logged and changes nothing, like an empty path; one that
    // is no JSON object leaves no values. Throws FormatError for a number or an escape that can't be read.
    void Initialize(const std::string& filePath);
    void ParseFromString(std::string_view text); // an empty text changes nothing

    Table& Values();
    const Table& Values() const;
    void SetValues(Table values) { m_Values = std::move(values); }
    const std::string& FileKey() const { return m_FileKey; }
    void SetFileKey(std::string key) { m_FileKey = std::move(key); }

    // They give the default for a missing member, and throw InvalidCast for one of another type. Use Read
    // (table_reader.h) for documents that may come from outside: it gives the default then, too.
    std::string GetStringValue(std::string_view key, std::string_view defaultValue) const;
    int GetIntValue(std::string_view key, int defaultValue) const; // cut towards zero
    double GetDoubleValue(std::string_view key, double defaultValue) const;
    float GetFloatValue(std::string_view key, float defaultValue) const {
        return float(GetDoubleValue(key, defaultValue));
    }
    bool GetBoolValue(std::string_view key, bool defaultValue) const;
    Value GetObjectValue(std::string_view key, const Value& defaultValue) const;
    std::vector<std::string> GetAllKeys() const;
    bool ContainsKey(std::string_view key) const { return Values().Contains(key); }

    std::string GetHash() const;
    std::string ToJson(bool sortKeysAlphabetically) const; // empty as long as nothing was read or set
    // For the analytics service, which may ask for the document and can't change it.
    std::string JSONDataFromSwrve(std::string_view /*resourceVersion*/) const { return ToJson(false); }
    bool UpdateFromSwrve(std::string_view /*resourceVersion*/) { return false; }

    static std::string DecodeChars(std::string_view source);
    // Overwrites what is at a path such as "levels[2].name", keeping its kind; a list on the way means all
    // its tables. A text written over a list becomes its parts between commas. Never adds anything.
    static void SetNestedValue(std::string_view keyPath, Table& table, const Value& value);

private:
    std::string m_FileKey;
    std::optional<Table> m_Values;
};

} // namespace PlumoStudios::JsonUtilities
