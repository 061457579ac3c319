// Shows the Android project's plugin descriptors and build scripts, and sets values in the scripts.
#include "builds/android/adaptive_icons.h"
#include "builds/android/gradle_file.h"
#include "builds/android/plugin.h"
#include "engine/objects/errors.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cstdio>
#include <cstring>

using namespace Plumo::Builds::Android;
using Gradle::GradleFile;

namespace {

void Line(const char* kind, const std::string& text) { std::printf("%-12s %s\n", kind, text.c_str()); }

template <class List> void Lines(const char* kind, const List& list, auto text) {
    for (const auto& item : list) Line(kind, text(item));
}

std::string WithAttributes(const auto& component) {
    std::string text = component.Name;
    for (const auto& [name, value] : component.Attributes.value_or(Plugins::StringMap()))
        text.append("  ").append(name).append("=").append(value);
    return text;
}

std::string Permission(const Plugins::ManifestPermission& permission) {
    std::string text = permission.Name;
    const auto add = [&](const char* name, const Plugins::OptionalString& value) {
        if (value) text.append("  ").append(name).append("=").append(*value);
    };
    add("label", permission.Label);
    add("protectionLevel", permission.ProtectionLevel);
    add("node", permission.Node);
    add("maxSdkVersion", permission.MaxSdkVersion);
    return text;
}

std::string ReceiverText(const Plugins::Receiver& receiver) {
    std::string text = receiver.Name;
    if (receiver.Priority >= 0) text += "  priority=" + std::to_string(receiver.Priority);
    for (const auto& [action, permission] : receiver.IntentFilterActions)
        text += "  " + action + (permission ? " (" + *permission + ")" : "");
    return text;
}

void ShowPlugin(char** arguments) {
    Plugins::Plugin plugin(arguments[0]);
    plugin.Load();
    std::sort(plugin.Receivers.begin(), plugin.Receivers.end());
    const auto script = [](const auto& item) { return item.ToString(); };
    const auto pair = [](const auto& item) { return item.first + " = " + item.second; };
    const auto paths = [](const auto& file) {
        return file.FileName + ": " + file.SourceFolder + " -> " + file.TargetFolder;
    };
    Lines("activity", plugin.Activities, [](const auto& item) { return WithAttributes(item); });
    Lines("service", plugin.Services, [](const auto& item) { return WithAttributes(item); });
    Lines("receiver", plugin.Receivers, ReceiverText);
    Lines("provider", plugin.Providers, [](const auto& item) { return item.Name + "  " + item.Authorities; });
    Lines("filter", plugin.IntentFilters, [](const pugi::xml_node& filter) {
        return "of " + std::string(filter.parent().attribute("name").value());
    });
    Lines("data", plugin.MetaDatas, [](const auto& item) { return item.Name + " = " + item.DataValue; });
    Lines("permission", plugin.ManifestPermissions, Permission);
    Lines("permission", plugin.CustomManifestPermissions, Permission);
    Lines("feature", plugin.Features,
          [](const auto& item) { return item.Name + "  required=" + item.IsRequired; });
    Lines("sdk", plugin.TargetSdkVersions, [](const auto& item) { return std::to_string(item.Value); });
    Lines("repository", plugin.ManifestRepositories, script);
    Lines("dependency", plugin.ManifestDependencies, script);
    Lines("dependency", plugin.CompileFileDependencies, script);
    Lines("library", plugin.Libraries, [](const auto& item) { return item.PathName; });
    Lines("property", plugin.Properties, pair);
    Lines("copy", plugin.FileCopies, paths);
    Lines("move", plugin.FileMoves, paths);
    Lines("remove", plugin.FileRemoves,
          [](const auto& item) { return item.TargetFolder + "/" + item.FileName; });
    Lines("insert", plugin.FileInserts, [](const auto& item) {
        return item.SourceFolder + "/" + item.FileName + ": " + item.Key + " = " + item.Value;
    });
    Lines("replace", plugin.ReplaceTexts,
          [](const auto& item) { return item.FilePath + ": " + item.OldValue + " -> " + item.NewValue; });
    Lines("manifest", plugin.AppendsToManifest, [](const std::string& text) { return text; });
    Lines("player", plugin.InsertsIntoHostPlayerActivity, pair);
}

void ShowScript(char** arguments) {
    GradleFile script;
    script.Read(arguments[0]);
    std::printf("%s\n", script.ToString().c_str());
}

// Returns the node at a path; throws when there is none.
Gradle::INode& Require(const GradleFile& script, const std::string& path) {
    if (Gradle::INode* node = script.GetNodeByPath(path)) return *node;
    throw engine::KeyNotFound(path);
}

void GetValue(char** arguments) {
    GradleFile script;
    script.Read(arguments[0]);
    for (const std::string& line : Require(script, arguments[1]).Lines()) std::fputs(line.c_str(), stdout);
}

// SetValueForKey would also overwrite lines whose longer key begins with this one. Such a script is refused.
void CheckKey(const char* file, const Gradle::ScopeNode& scope, const std::string& key) {
    for (const Gradle::NodePtr& node : scope.ChildNodes()) {
        const auto* text = dynamic_cast<const Gradle::TextNode*>(node.get());
        if (!text || !text->Value().starts_with(key)) continue;
        const char next = text->Value()[key.size()];
        if (std::isalnum(static_cast<unsigned char>(next)) || next == '_')
            throw engine::FormatError(std::string(file) + ":" + std::to_string(text->Line()) +
                                      ": this line begins with \"" + key + "\" too and would be lost");
    }
}

void SetValue(char** arguments) {
    const auto [file, path, key, value] =
        std::to_array({arguments[0], arguments[1], arguments[2], arguments[3]});
    GradleFile script;
    script.Read(file);
    const auto* scope = dynamic_cast<Gradle::ScopeNode*>(&Require(script, path));
    if (!scope) throw engine::ArgumentError(std::string(path) + " has no braces to set something in");
    CheckKey(file, *scope, key);
    script.SetValueForKey(path, key, value);
    Gradle::ReplaceFile(file, script.Patched());
}

void ShowIcons(char**) {
    const auto settings = engine::Asset::Create<AdaptiveIconSettings>();
    for (const AdaptiveIcon& icon : settings->m_Icons)
        std::printf("%-8s %dx%d\n", icon.m_Name.c_str(), int(icon.m_Size.x), int(icon.m_Size.y));
}

constexpr struct {
    const char *Name, *Arguments, *Help;
    int Count;
    void (*Run)(char** arguments);
} COMMANDS[] = {
    {"plugin", "FILE", "what an Android plugin needs, by its descriptor", 1, ShowPlugin},
    {"script", "FILE", "a Gradle build script, tidied", 1, ShowScript},
    {"get", "FILE PATH", "a part of it, such as android.defaultConfig.minSdkVersion", 2, GetValue},
    {"set", "FILE PATH KEY VALUE", "sets a value within the braces of that path; all else stays as it is", 4,
     SetValue},
    {"icons", "", "the sizes of a launcher icon's layers", 0, ShowIcons},
};

int ShowHelp(std::FILE* stream) {
    std::fprintf(
        stream, "Shows the Android project's plugins and build scripts, and sets values in the scripts.\n\n");
    for (const auto& command : COMMANDS)
        std::fprintf(stream, "  android %-6s %-20s %s\n", command.Name, command.Arguments, command.Help);
    return stream == stdout ? 0 : 1;
}

} // namespace

int main(int count, char** arguments) {
    if (count == 2 && !std::strcmp(arguments[1], "--help")) return ShowHelp(stdout);
    for (const auto& command : COMMANDS) {
        if (count != command.Count + 2 || std::strcmp(arguments[1], command.Name) != 0) continue;
        try {
            command.Run(arguments + 2);
            return 0;
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s\n", error.what());
            return 1;
        }
    }
    return ShowHelp(stderr);
}
