#include "services/cloud/table_key.h"

#include "core/documents/json.h"
#include "core/texts/digest.h"
#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "core/texts/text.h"
#include "engine/objects/errors.h"

#include <algorithm>
#include <cmath>

namespace com::plumo::saving::cloud {

using engine::List;
using engine::Table;
using engine::Value;
namespace JsonConvert = PlumoStudios::JsonUtilities::JsonConvert;

void TableKey::KeyValue::Describe(engine::Type<KeyValue>& type) {
    type.Field("KeyName", &KeyValue::KeyName);
    type.Field("Type", &KeyValue::Type);
    type.Field("IsEncrypted", &KeyValue::IsEncrypted);
    type.Field("ForceSend", &KeyValue::ForceSend);
    type.Field("CancelRead", &KeyValue::CancelRead);
    type.Field("Undeclared", &KeyValue::Undeclared);
    type.Field("IsWildcard", &KeyValue::IsWildcard);
}

void TableKey::Describe(engine::Type<TableKey>& type) {
    type.Field("TableName", &TableKey::TableName);
    type.Field("SaveKeys", &TableKey::SaveKeys);
}

// Converts a received value to the text form in which entries hold values of that type; no result if it can't.
static std::optional<std::string> ToStoredText(TableKey::eType type, const std::string& text) {
    int32_t whole = 0;
    float number = 0;
    switch (type) {
    case TableKey::eType::INT:
        return Plumo::TryConvert(text, whole) ? std::optional(std::to_string(whole)) : std::nullopt;
    case TableKey::eType::FLOAT:
        if (!Plumo::TryConvert(text, number) || !std::isfinite(number)) return std::nullopt;
        return Plumo::Format("{0}", number);
    case TableKey::eType::STRING: return Plumo::FromBase64(text);
    case TableKey::eType::UNKNOWN: break;
    }
    return std::nullopt;
}

bool TableKey::KeyValue::ReadValue(const KeyValue& remote) {
    if (remote.Type != Type && remote.Type != eType::UNKNOWN) return false;
    std::optional<std::string> value = ToStoredText(Type, remote.Value);
    if (!value) return false;
    Value = std::move(*value);
    return true;
}

std::string TableKey::KeyValue::ToText() const {
    return Plumo::Format("\"{0}\", \"{1}\", \"{2}\", \"IsEncrypted\": \"{3}\"", KeyName, Type,
                         IsEncrypted ? "..." : Value, IsEncrypted);
}

std::string TableKey::ToText() const {
    std::string text = "\"Table\": \"" + TableName + "\"";
    if (!SaveKeys.empty()) text += ", \"Keys\": ";
    for (const KeyValue& entry : SaveKeys) text += ", " + entry.ToText();
    return text;
}

const TableKey::KeyValue* TableKey::GetKeyValue(std::string_view keyName) const {
    const auto found = std::ranges::find(SaveKeys, keyName, &KeyValue::KeyName);
    return found == SaveKeys.end() ? nullptr : &*found;
}
TableKey::KeyValue* TableKey::GetKeyValue(std::string_view keyName) {
    return const_cast<KeyValue*>(std::as_const(*this).GetKeyValue(keyName));
}

const TableKey::KeyValue* TableKey::GetWildcardKeyValue(std::string_view keyName) const {
    const auto found = std::ranges::find_if(SaveKeys, [&](const KeyValue& entry) {
        return entry.IsWildcard && IsKeyWildcardValid(entry.KeyName, keyName);
    });
    return found == SaveKeys.end() ? nullptr : &*found;
}

bool TableKey::IsKeyWildcardValid(std::string_view pattern, std::string_view keyName) {
    if (!IsWildcard(pattern)) return false;
    std::string stem(pattern);
    std::erase(stem, WILDCARD_CHARACTER);
    return (pattern.ends_with(WILDCARD_CHARACTER) && keyName.starts_with(stem)) ||
           (pattern.starts_with(WILDCARD_CHARACTER) && keyName.ends_with(stem));
}

// --- JSON

static Value Placeholder(TableKey::eType type) {
    if (type == TableKey::eType::INT) return 0;
    if (type == TableKey::eType::FLOAT) return 0.0;
    return "";
}

std::string TableKey::ToJson(bool isReadRequest) const {
    List keys;
    for (const KeyValue& entry : SaveKeys) {
        if (entry.IsWildcard) continue;
        const engine::Value value = isReadRequest                 ? Placeholder(entry.Type)
                                    : entry.Type == eType::STRING ? Plumo::ToBase64(entry.Value)
                                                                  : entry.Value;
        keys.push_back(Table{{"KeyName", entry.KeyName},
                             {"Type", engine::NameOf(entry.Type)},
                             {"Value", value},
                             {"IsEncrypted", entry.IsEncrypted},
                             {"ForceSend", entry.ForceSend},
                             {"CancelRead", entry.CancelRead},
                             {"Undeclared", entry.Undeclared},
                             {"IsWildcard", entry.IsWildcard}});
    }
    return JsonConvert::Serialize(Table{{"TableName", TableName}, {"SaveKeys", std::move(keys)}});
}

std::optional<TableKey> TableKey::FromJson(std::string_view json, std::string_view operation) {
    Table document;
    try {
        document = PlumoStudios::JsonUtilities::hashtableFromJson(json);
    } catch (const engine::FormatError&) {
    }
    if (!document["TableName"].IsText()) return std::nullopt;
    TableKey table{document["TableName"].Text(), {}};
    if (!document["SaveKeys"].IsList()) return table;
    for (const Value& item : document["SaveKeys"].Items()) {
        const Value &name = item["KeyName"], &type = item["Type"], &value = item["Value"];
        if (!name.IsText() || !(value.IsText() || value.IsNumber())) {
            Plumo::Dorizuv::LogWarningFormat(
                "CloudSaving",
                "-CloudSaving- The operation '{0}' was processed with an invalid type for key: "
                "{1} and its type: {2}",
                operation, Plumo::ToText(name), Plumo::ToText(type));
            continue;
        }
        KeyValue entry{.KeyName = name.Text(), .Value = Plumo::ToText(value)};
        if (!type.IsNull())
            entry.Type = engine::ParseEnum<eType>(type.Or(std::string())).value_or(eType::UNKNOWN);
        table.SaveKeys.push_back(std::move(entry));
    }
    return table;
}

} // namespace com::plumo::saving::cloud
