#pragma once
// Compares, copies and writes JSON documents.
#include "engine/objects/type.h"
#include "engine/objects/value.h"

#include <memory>
#include <string>
#include <vector>

namespace PlumoStudios::JsonUtilities {
class JSONFile;
}

namespace PlumoStudios::DataServerClientModule::Extensions {

using JsonUtilities::JSONFile;

namespace JSONFileExtensions {
std::shared_ptr<JSONFile> Clone(const JSONFile& file);
// The same content; members named ":hash" don't count, at any depth.
bool IsEqualByValue(const JSONFile* a, const JSONFile* b);
bool IsEqualByValue(const engine::Value& a, const engine::Value& b);
bool IsEqualByValue(const engine::Table& a, const engine::Table& b);
// Writes indented JSON, for people. An empty path does nothing.
void WriteFile(const JSONFile& file, const std::string& path);
} // namespace JSONFileExtensions

namespace TypeExtensions {
// The registered types below that one.
std::vector<const engine::TypeInfo*> GetSubclassTypes(const engine::TypeInfo& type, bool includeAbstract);
} // namespace TypeExtensions

} // namespace PlumoStudios::DataServerClientModule::Extensions
