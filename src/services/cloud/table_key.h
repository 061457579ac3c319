#pragma once
// A table of the account service: its name, and keys with their values. The game's own list of keys to mirror has the same
// form; a key there may be a pattern ("Wish_*") for every key that it matches.
#include "engine/objects/type.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace com::plumo::saving::cloud {

struct TableKey {
    static constexpr char WILDCARD_CHARACTER = '*';
    enum class eType { INT, FLOAT, STRING, UNKNOWN }; // the last only in responses

    struct KeyValue {
        static void Describe(engine::Type<KeyValue>& type);

        std::string KeyName;
        eType Type = eType::INT;
        std::string Value;        // numbers as their text
        bool IsEncrypted = false; // one of the save manager's secure keys
        bool ForceSend = false;   // even if it equals the last known value
        bool CancelRead = true;   // saving it before the first read cancels that read
        bool Undeclared = true;   // no value was saved when cloud saving started, nor sent or received since
        bool IsWildcard = false;

        bool IsDifferent(std::string_view value) const { return ForceSend || Undeclared || Value != value; }
        // Takes a value from a response that names this entry's type or none. Returns false, and changes nothing, when
        // it can't be read as that type.
        bool ReadValue(const KeyValue& remote);
        std::string ToText() const; // for logs; hides the values of secure keys
    };

    static void Describe(engine::Type<TableKey>& type);

    std::string TableName;
    std::vector<KeyValue> SaveKeys;

    KeyValue* GetKeyValue(std::string_view keyName);
    const KeyValue* GetKeyValue(std::string_view keyName) const;
    bool ContainsKey(std::string_view keyName) const { return GetKeyValue(keyName) != nullptr; }
    const KeyValue* GetWildcardKeyValue(std::string_view keyName) const; // the first pattern that matches
    static bool IsWildcard(std::string_view keyName) {
        return keyName.find(WILDCARD_CHARACTER) != keyName.npos;
    }
    // "Wish_*" matches what begins with "Wish_", "*_On" what ends in "_On", "*" everything.
    static bool IsKeyWildcardValid(std::string_view pattern, std::string_view keyName);
    std::string ToText() const;

    // The JSON to send, texts as Base64. `isReadRequest`: a request for values, which has placeholders in their place.
    std::string ToJson(bool isReadRequest) const;
    // No result for a text that isn't a table. Entries without a value are skipped. Texts stay Base64: ReadValue
    // decodes them.
    static std::optional<TableKey> FromJson(std::string_view json, std::string_view operation = "read");
};

ENUM_NAMES(TableKey::eType, INT, FLOAT, STRING, UNKNOWN)

} // namespace com::plumo::saving::cloud
