#pragma once
// The version that a configuration's document carries: {"Metadata": {"Version": "1.2"}}; and which module of
// the framework a configuration belongs to.
#include "core/texts/version.h"
#include "engine/objects/event.h"

#include <optional>
#include <string_view>

namespace engine {
class Table;
class TypeInfo;
} // namespace engine
namespace Plumo {
struct ModuleMetadata;
}

namespace PlumoStudios::Configurations {

using Plumo::Version;

class Metadata {
public:
    static constexpr const char* KEY = "Metadata";
    static constexpr Version DEFAULT_VERSION{};

    // With the old version and the new one; not for the first one read.
    engine::Event<Version, Version> VersionChanged;

    Version GetVersion() const { return m_Version; }
    void SetVersion(Version version);
    void Load(const engine::Table& content);

    // These describe the module that a configuration's class belongs to. Other classes throw ArgumentError.
    static std::string_view GetModuleName(const engine::TypeInfo& type); // empty, and logged, when unknown
    static const Plumo::ModuleMetadata* GetModuleMetadata(const engine::TypeInfo& type);
    static std::optional<Version> GetModuleVersion(const engine::TypeInfo& type);
    static std::optional<Version> GetSdkVersion(const engine::TypeInfo& type);
    static engine::Table CreateHashtable(const engine::TypeInfo& type); // what a document's "Metadata" holds

private:
    Version m_Version = DEFAULT_VERSION;
};

} // namespace PlumoStudios::Configurations
