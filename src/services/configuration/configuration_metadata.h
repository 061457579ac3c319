#pragma once
// The version that a configuration's document carries: {"Metadata": {"Version": "1.2"}}; and which module of
// the framework a configuration belongs to.
#include "engine/objects/event.h"

#include <array>
#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace engine {
class Table;
class TypeInfo;
} // namespace engine
namespace Plumo {
struct ModuleMetadata;
}

namespace PlumoStudios::Configurations {

// "10.0", "1.2.3" or "1.2.3.4". A part that is missing ranks below 0: 10.0 is lower than 10.0.0.
struct Version {
    std::array<int, 4> Parts{0, 0, -1, -1};

    static std::optional<Version> Parse(std::string_view text);
    std::string ToText() const;
    auto operator<=>(const Version&) const = default;
};

class Metadata {
public:
    static constexpr const char* KEY = "Metadata";
    static constexpr Version DEFAULT_VERSION{};

    // With the old version and the new one; not for the first one read.
    engine::Event<Version, Version> VersionChanged;

    Version GetVersion() const { return m_Version; }
    void SetVersion(Version version);
    void Load(const engine::Table& content);

    // About the module of a configuration's class. A class that is no configuration throws ArgumentError.
    static std::string_view GetModuleName(const engine::TypeInfo& type); // empty, and logged, when unknown
    static const Plumo::ModuleMetadata* GetModuleMetadata(const engine::TypeInfo& type);
    static std::optional<Version> GetModuleVersion(const engine::TypeInfo& type);
    static std::optional<Version> GetSdkVersion(const engine::TypeInfo& type);
    static engine::Table CreateHashtable(const engine::TypeInfo& type); // what a document's "Metadata" holds

private:
    Version m_Version = DEFAULT_VERSION;
};

} // namespace PlumoStudios::Configurations
