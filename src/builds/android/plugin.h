#pragma once
// What an Android plugin of the project needs: activities, permissions, dependencies, files to copy and so on. It is
// described for each store in an XML file beside the plugin, with the extension "plugin". A build step reads it and
// applies it to the exported project; the game never does.
//
//     Plugin plugin("Plugins/Sharing.plugin");
//     plugin.Load();
//     for (const ManifestDependency& dependency : plugin.ManifestDependencies) lines.push_back(dependency.ToString());
#include <pugixml.hpp>

#include <filesystem>
#include <functional>
#include <list>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Plumo::Builds::Android::Plugins {

using StringMap = std::map<std::string, std::string>;
using OptionalString = std::optional<std::string>;

struct Activity {
    std::string Name;
    // The other attributes by their full names, such as "android:exported"; no value if there are none.
    std::optional<StringMap> Attributes;
};
struct Service {
    std::string Name;
    std::optional<StringMap> Attributes;
};
struct CompileFileDependency {
    explicit CompileFileDependency(const std::string& filename); // ignores the folders of a path
    std::string ToString() const;                                // "compile(name: 'ads-lib', ext:'aar')"
    std::string m_FilenameWithoutExtension, m_Extension;
};
struct Feature {
    std::string Name, IsRequired; // as written
};
struct FileCopy {
    std::string FileName, SourceFolder, TargetFolder;
};
struct FileInserts {
    std::string FileName, SourceFolder, Key, Value;
};
struct FileMove {
    std::string FileName, SourceFolder, TargetFolder;
};
struct FileRemove {
    std::string FileName, TargetFolder;
};
struct Library {
    std::string PathName;
    OptionalString JarPath;
};
struct ManifestDependency {
    std::string Name, Version, Configuration = "api";
    std::string ToString() const; // "api 'group:artifact:2.1'"
};
struct ManifestPermission {
    std::string Name;
    OptionalString Label, ProtectionLevel, Node, MaxSdkVersion;
};
struct ManifestRepository {
    std::string Name;
    std::string ToString() const; // "url 'https://...'"
};
struct MetaData {
    std::string Name, DataValue;
};
struct Provider {
    std::string Name, Authorities;
};
struct Receiver {
    std::string Name;
    std::map<std::string, OptionalString> IntentFilterActions; // with the permission that each asks for
    int Priority = -1;                                         // below 0: none
    // The smaller priority comes first, those without one last.
    std::weak_ordering operator<=>(const Receiver& other) const;
    bool operator==(const Receiver& other) const { return (*this <=> other) == 0; }
};
struct ReplaceText {
    std::string FilePath, OldValue, NewValue;
};
struct TargetSdkVersion {
    int Value = 0;
};

class Plugin {
public:
    static constexpr const char* PLUGIN_FILE_EXTENSION = "plugin";
    static constexpr const char* IOS_PLATFORM_NAME = "iOS";
    static constexpr const char* ANDROID_PLATFORM_NAME = "Android";
    static constexpr const char* GOOGLEPLAY_PLATFORM_NAME = "GooglePlay";
    static constexpr const char* AMAZON_PLATFORM_NAME = "Amazon";
    static constexpr const char* SAMSUNG_PLATFORM_NAME = "Samsung";
    static constexpr const char* UNKNOWN_PLATFORM_NAME = "Unknown";
    static constexpr const char* PLATFORM_NAME = ANDROID_PLATFORM_NAME; // the two that are read
    static constexpr const char* PLATFORM_ALTERNATE = GOOGLEPLAY_PLATFORM_NAME;
    static constexpr const char* PLATFORMS[] = {IOS_PLATFORM_NAME, ANDROID_PLATFORM_NAME};

    // Elements that the predicate refuses are left out. Reads nothing yet; an empty path throws ArgumentNull.
    using NodePredicate = std::function<bool(const pugi::xml_node&)>;
    explicit Plugin(std::filesystem::path file, NodePredicate predicate = nullptr);

    // Adds the descriptor's elements to the lists below. An invalid one throws ContentError with file, line and reason; the
    // elements before it stay in the lists.
    void Load();

    const std::filesystem::path PluginFile;
    StringMap InsertsIntoHostPlayerActivity; // source files by the tag at which they are inserted
    StringMap Properties;
    std::vector<Activity> Activities;
    std::vector<Service> Services;
    std::vector<CompileFileDependency> CompileFileDependencies;
    std::vector<Feature> Features;
    std::vector<FileCopy> FileCopies;
    std::vector<Plugins::FileInserts> FileInserts;
    std::vector<FileMove> FileMoves;
    std::vector<FileRemove> FileRemoves;
    std::vector<pugi::xml_node> IntentFilters; // those of activities; as long as the plugin lives
    std::vector<Library> Libraries;
    std::vector<ManifestDependency> ManifestDependencies;
    std::vector<ManifestPermission> CustomManifestPermissions, ManifestPermissions;
    std::vector<ManifestRepository> ManifestRepositories;
    std::vector<MetaData> MetaDatas;
    std::vector<Provider> Providers;
    std::vector<Receiver> Receivers;
    std::vector<std::string> AppendsToManifest; // whole files
    std::vector<ReplaceText> ReplaceTexts;
    std::vector<TargetSdkVersion> TargetSdkVersions;

private:
    class Element;
    void LoadPlatform(const pugi::xml_node& platform, const std::string& text);
    void AppendToManifest(const std::string& source);
    bool IsSatisfied(const pugi::xml_node& node) const { return !m_NodePredicate || m_NodePredicate(node); }
    std::filesystem::path Folder() const { return PluginFile.parent_path() / ANDROID_PLATFORM_NAME; }

    NodePredicate m_NodePredicate;
    std::list<pugi::xml_document> m_Documents; // the intent filters point into them
};

} // namespace Plumo::Builds::Android::Plugins
