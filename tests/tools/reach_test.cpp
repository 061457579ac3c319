// Players can't reach the developer tools: no view of the game and no resource contains any.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <set>
#include <string>

namespace fs = std::filesystem;

// A file that can't be opened gives an empty text, in which no pattern is found.
static std::string ReadAll(const fs::path& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Collects what the first group of the pattern matched, each text once. The pattern must therefore
// have a group.
static std::set<std::string> Found(const std::string& text, const char* pattern) {
    const std::regex regex(pattern);
    std::set<std::string> found;
    for (std::sregex_iterator match(text.begin(), text.end(), regex), end; match != end; ++match)
        found.insert((*match)[1]);
    return found;
}

// Takes the tools' names from their REGISTER_TYPE lines, then looks for them among the component
// types in each scene and resource that the game can load. A new tool is covered as soon as it is
// registered in a .cpp file below src/tools.
TEST(Tools, AreInDevelopersScenesOnly) {
    std::set<std::string> tools;
    for (const auto& entry : fs::recursive_directory_iterator("src/tools"))
        if (entry.path().extension() == ".cpp")
            tools.merge(Found(ReadAll(entry.path()), R"(REGISTER_TYPE\((\w+)\))"));
    ASSERT_TRUE(tools.contains("ShowFPS")) << "run from the project's root";

    std::set<fs::path> files = {"content/scenes/Initialization.json"};
    for (const std::string& scene :
         Found(ReadAll("content/resources/XML/Flow.xml"), R"re(<view [^>]*\bname="(\w+)")re"))
        // Galleries are in the flow, but no action opens them.
        if (!scene.ends_with("Gallery")) files.insert("content/scenes/" + scene + ".json");
    // If the flow's format changed and the pattern matched no view, the loop below would have
    // almost nothing to check and the test would pass.
    EXPECT_GT(files.size(), 20u);
    // The camera of the greyscale effect is the one resource that is exempt.
    for (const auto& entry : fs::recursive_directory_iterator("content/resources"))
        if (entry.path().extension() == ".json" && entry.path().stem() != "GrayscaleContrastCamera")
            files.insert(entry.path());
    for (const fs::path& file : files)
        for (const std::string& type : Found(ReadAll(file), R"re("type": "(\w+)")re"))
            EXPECT_FALSE(tools.contains(type)) << file << " has " << type;
}
