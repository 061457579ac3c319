// The layers of src: which folder may include which, checked by the #include lines.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <string>
#include <vector>

namespace fs = std::filesystem;

using Modules = std::vector<std::string>;

// The lowest layer first. A file may include its own layer and those before it.
static const Modules ENGINE = {"engine/objects",   "engine/host",   "engine/sound", "engine/graphics",
                               "engine/animation", "engine/canvas", "engine"};

// The build's own list of the folders, which is in that order, too.
static Modules ReadModules() {
    // The path is relative. Started from another folder, the file isn't found and the list stays
    // empty, which the test's first assertion reports.
    std::ifstream text("src/CMakeLists.txt");
    // Takes a folder that is indented by four spaces or follows "module(", and only if a # comment
    // stands behind it on the line. A folder listed without one would be missed.
    static const std::regex MODULE(R"((?: {4}|module\()([a-z_/]+)\)? +#.*)");
    Modules modules;
    for (std::string line; std::getline(text, line);)
        if (std::smatch match; std::regex_match(line, match, MODULE)) modules.push_back(match[1]);
    return modules;
}

// The position of the folder or of its nearest listed parent. In ENGINE, "engine/picture" isn't
// listed and counts as "engine", position 6. A folder without a listed parent gets the size of the
// list, above all layers.
static size_t Level(const Modules& order, std::string folder) {
    for (;; folder = fs::path(folder).parent_path()) {
        const auto found = std::ranges::find(order, folder);
        if (found != order.end()) return found - order.begin();
        // The parent of an empty path is empty again, so the loop has to end here.
        if (folder.empty()) return order.size();
    }
}

TEST(Architecture, ModulesIncludeOnlyLowerLayers) {
    // Matches quoted headers only, so system headers in angle brackets are not checked.
    static const std::regex INCLUDE(R"re(#include "([\w/]+\.h)")re");
    const Modules modules = ReadModules();
    ASSERT_GT(modules.size(), 10u) << "run from the project's root";
    for (const auto& entry : fs::recursive_directory_iterator("src")) {
        if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
        const std::string file = fs::relative(entry.path(), "src"), here = fs::path(file).parent_path();
        // It stands directly in src and belongs to no module.
        if (file == "main.cpp") continue;
        EXPECT_LT(Level(modules, here), modules.size())
            << file << " stands in no module of src/CMakeLists.txt";
        std::ifstream text(entry.path());
        for (std::string line; std::getline(text, line);) {
            std::smatch match;
            if (!std::regex_search(line, match, INCLUDE)) continue;
            const std::string header = match[1], there = fs::path(header).parent_path();
            // Files of the engine have to respect both orders. A header outside the engine gets
            // position 7 in ENGINE, higher than any engine folder, and is refused there.
            const bool isAllowed =
                Level(modules, there) <= Level(modules, here) &&
                (!here.starts_with("engine") || Level(ENGINE, there) <= Level(ENGINE, here));
            EXPECT_TRUE(isAllowed) << file << " includes " << header
                                   << ", which stands above it in src/CMakeLists.txt";
        }
    }
}
