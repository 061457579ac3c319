#pragma once
// The framework's modules with their versions, and the project's identifier. Both are read from content.
#include "core/patterns/scriptable_singleton.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace pugi {
class xml_document;
}

namespace Plumo {

struct SerializableVersion {
    static void Describe(engine::Type<SerializableVersion>& type);
    std::string m_Value; // "1.2.3"
    bool m_IsDev = false;
    std::string ToText() const { return m_IsDev ? m_Value + "-dev" : m_Value; }
    // Accepts forms such as "1.2.3-dev" and "2.0.1_4.5", of which the last valid version is used. Without one it
    // gives "0.0".
    static SerializableVersion Parse(std::string_view text);
};

struct ModuleMetadata {
    static void Describe(engine::Type<ModuleMetadata>& type);
    std::string m_Name;
    SerializableVersion m_Version;
    std::optional<SerializableVersion> m_SdkVersion; // of the SDK that the module wraps, if any
};

class ProjectMetadata final : public ScriptableSingleton<ProjectMetadata> {
public:
    static constexpr std::string_view RESOURCE_PATH = "Metadata/ProjectMetadata";
    static void Describe(engine::Type<ProjectMetadata>& type);

    const std::vector<ModuleMetadata>& ModulesMetadata() const { return m_ModulesMetadata; }
    // Ignores letter case; null when there is none. An empty name throws ArgumentError.
    const ModuleMetadata* GetModuleMetadata(std::string_view name) const;

    // For tools that write this asset: reads every file "version.xml" in a folder and below it, sorted by path. A
    // file that can't be read throws.
    //     <module name="Metrix" version="3.0" sdk_version="5.2"/>
    static std::vector<ModuleMetadata> GetModulesMetadata(const std::string& folder);

private:
    std::vector<ModuleMetadata> m_ModulesMetadata;
};

class UniqueProjectIdentifier final : public engine::Asset {
public:
    static void Describe(engine::Type<UniqueProjectIdentifier>& type);
    static std::string GlobalIdentifier(); // empty when the project has none

private:
    std::string m_UniqueIdentifier;
};

// A module's "version.xml". Missing attributes read as nullopt and aren't created.
class VersionXmlFile {
public:
    VersionXmlFile();
    ~VersionXmlFile();
    void Load(const std::string& filePath); // FileNotFound without one, FormatError without a module
    void Save(const std::string& filePath) const;

    std::optional<std::string> Name() const { return GetAttributeValue("name"); }
    std::optional<std::string> Version() const { return GetAttributeValue("version"); }
    std::optional<std::string> SdkVersion() const { return GetAttributeValue("sdk_version"); }
    void SetName(const std::string& name) { SetAttributeValue("name", name); }
    void SetVersion(const std::string& version) { SetAttributeValue("version", version); }
    void SetSdkVersion(const std::string& version) { SetAttributeValue("sdk_version", version); }

private:
    std::optional<std::string> GetAttributeValue(const char* name) const;
    void SetAttributeValue(const char* name, const std::string& value);
    std::unique_ptr<pugi::xml_document> m_Document;
};

// The names are those of the folders with platform-specific versions of files.
enum class ePlatform { Android, iOS, OSX, tvOS, Windows, Linux };
ENUM_NAMES(ePlatform, Android, iOS, OSX, tvOS, Windows, Linux)

namespace PlatformDirectoryResolver {
inline std::string GetPlatformName(ePlatform platform = ePlatform::Android) {
    return std::string(engine::NameOf(platform));
}
} // namespace PlatformDirectoryResolver

} // namespace Plumo
