/*
 * Copies, compares and writes the JSON documents of configurations, and picks out registered
 * types. A comparison starts at two documents and goes down through tables, lists and single
 * values, with the overloads calling one another. DynamicConfiguration::Reload uses it to ignore
 * content that it already has, and filters are run again on a clone so that there are two
 * documents to compare.
 */
#include "services/configuration/data_server_extensions.h"

#include "core/documents/json_file.h"
#include "engine/host/files.h"

#include <algorithm>

namespace PlumoStudios::DataServerClientModule::Extensions {

using engine::Table;
using engine::Value;

std::shared_ptr<JSONFile> JSONFileExtensions::Clone(const JSONFile& file) {
    const auto copy = engine::Asset::Create<JSONFile>(file.Name());
    copy->SetFileKey(file.FileKey());
    copy->SetValues(file.Values()); // nested lists and tables are copied on write
    return copy;
}

bool JSONFileExtensions::IsEqualByValue(const JSONFile* a, const JSONFile* b) {
    if (a == b) return true;
    return a && b && IsEqualByValue(a->Values(), b->Values());
}

bool JSONFileExtensions::IsEqualByValue(const Table& a, const Table& b) {
    const auto isContent = [](const Table::Member& member) { return member.Key != JSONFile::HASH_KEY; };
    // The loop below looks up the members of a only, so an extra member of b is noticed here:
    // {"x": 1} and {"x": 1, "y": 2} have the counts 1 and 2.
    if (std::count_if(a.begin(), a.end(), isContent) != std::count_if(b.begin(), b.end(), isContent))
        return false;
    return std::all_of(a.begin(), a.end(), [&](const Table::Member& member) {
        if (!isContent(member)) return true;
        const Value* other = b.Find(member.Key);
        return other && IsEqualByValue(member.Item, *other);
    });
}

bool JSONFileExtensions::IsEqualByValue(const Value& a, const Value& b) {
    if (a.IsNumber() && b.IsNumber()) return a.Number() == b.Number();
    if (a.IsTable() && b.IsTable()) return IsEqualByValue(a.Members(), b.Members());
    if (!a.IsList() || !b.IsList()) return a == b;
    // Order and length count. Items go through this overload again, so hashes in tables inside a
    // list are ignored too.
    return std::equal(a.Items().begin(), a.Items().end(), b.Items().begin(), b.Items().end(),
                      [](const Value& x, const Value& y) { return IsEqualByValue(x, y); });
}

void JSONFileExtensions::WriteFile(const JSONFile& file, const std::string& path) {
    if (path.empty()) return;
    if (const auto text = JsonUtilities::PlumoJson::jsonEncode(file.Values(), true))
        engine::Files::Write(path, *text);
}

std::vector<const engine::TypeInfo*> TypeExtensions::GetSubclassTypes(const engine::TypeInfo& type,
                                                                      bool includeAbstract) {
    std::vector<const engine::TypeInfo*> types = engine::TypeInfo::All();
    // Drops the type itself, unrelated types and, unless abstract ones are wanted, those without a
    // Create function.
    std::erase_if(types, [&](const engine::TypeInfo* other) {
        return other == &type || !other->IsA(type) || (!other->Create && !includeAbstract);
    });
    return types;
}

} // namespace PlumoStudios::DataServerClientModule::Extensions
