#pragma once
// The Gradle build scripts of an exported project, as far as values have to be looked up and set in them:
//
//     GradleFile script;
//     script.Read("launcher/build.gradle");
//     script.SetValueForKey("android.defaultConfig", "minSdkVersion", "21");
//     script.Write("launcher/build.gradle");
//
// It parses lines and braces, and nothing else of the language. ToString and Write indent everything again
// and leave out blank lines within braces; Patched gives the script as it was read, but for what was changed.
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Plumo::Builds::Android::Gradle {

class INode {
public:
    virtual ~INode() = default;
    virtual std::vector<std::string> Lines() const = 0;        // each with its line feed
    virtual INode* operator[](std::string_view key) const = 0; // null when there is none

private:
    friend class GradleFile;
    friend class ScopeNode;
    virtual void AppendOriginal(std::string& script) const = 0;
    void AppendTo(std::string& script, const std::string& indent) const;
    std::optional<std::string> m_Before; // the text before it, up to the previous node; none: new
};
using NodePtr = std::shared_ptr<INode>;

class TextNode final : public INode {
public:
    explicit TextNode(std::string_view value) { SetValue(value); }

    const std::string& Value() const { return m_Value; } // ends in one line feed
    void SetValue(std::string_view value);
    int Line() const { return m_Line; } // at which it was read; 0: it is new

    std::vector<std::string> Lines() const override { return {m_Value}; }
    INode* operator[](std::string_view) const override { return nullptr; }

private:
    friend class GradleFile;
    void AppendOriginal(std::string& script) const override { script += m_Original; }
    std::string m_Value, m_Original;
    int m_Line = 0;
};

class ScopeNode final : public INode {
public:
    explicit ScopeNode(std::string name)
        : m_Name(std::move(name)) {}

    const std::string& Name() const { return m_Name; }
    const std::vector<NodePtr>& ChildNodes() const { return m_ChildNodes; }
    void AppendNode(NodePtr node);
    void AppendText(std::string_view line);
    void RemoveNode(std::string_view name); // scopes of that name, and texts that begin so

    std::vector<std::string> Lines() const override;
    // The first scope of that name, or text that begins so.
    INode* operator[](std::string_view key) const override;

private:
    friend class GradleFile;
    void AppendOriginal(std::string& script) const override;
    std::vector<NodePtr> m_ChildNodes;
    std::string m_Name;
    std::string m_Opening, m_Closing; // as they were read
};

class GradleFile {
public:
    // A malformed script throws FormatError with its line, and changes nothing.
    void Parse(std::string_view content) { Parse(content, {}); }
    void Read(const std::string& filePath);

    // Replaces the file by ToString. That would change the meaning of a script with a brace in a string or comment,
    // or on a line of its own. Such a script throws FormatError with file, line and reason.
    void Write(const std::string& filePath) const;
    std::string ToString() const;
    std::string Patched() const;

    // A top-level scope; null when there is none.
    INode* operator[](const std::string& name) const;
    // Appends a node, which is found by that name from now on. An earlier node of that name stays in the script.
    void SetNode(const std::string& name, NodePtr node);

    // "android.defaultConfig": null when there is none, but KeyNotFound when already the first part is missing.
    INode* GetNodeByPath(const std::string& path) const;
    // Every text of that scope that begins with the key becomes "key value", else there is a new one.
    void SetValueForKey(const std::string& scope, const std::string& key, const std::string& value);

private:
    struct Entry;
    struct UnsupportedSyntax;
    void Parse(std::string_view content, const std::string& file);
    static std::vector<Entry> SplitLines(std::string_view content, UnsupportedSyntax& issue);

    std::vector<NodePtr> m_Nodes;
    std::map<std::string, NodePtr> m_RootNodes;
    std::string m_Rest;        // the text after the last node
    std::string m_Unsupported; // where and why Write refuses
};

// Writes a temporary file that then replaces the old one, and keeps its permissions.
void ReplaceFile(const std::string& filePath, std::string_view text);

namespace StringUtility {
std::string GetIndent(int length); // tabs
bool IsNullOrWhiteSpace(std::string_view value);
} // namespace StringUtility

} // namespace Plumo::Builds::Android::Gradle
