// Who may include whom, read from the #include lines. One arrow in the wrong direction is how a house loses its floors.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <string>
#include <vector>

namespace fs = std::filesystem;

// From the ground up. A file sees its own floor and those before it.
static const std::vector<std::string> ENGINE = {"engine/objects", "engine/host",   "engine/sound",
                                                "engine/picture", "engine/motion", "engine/canvas",
                                                "engine"};
// The framework's headers keep this order; its .cpp files may use each other's headers freely.
static const std::vector<std::string> ROOMS = {
    "core", "platform", "services", "media", "persistence", "presentation", "localization", "flow",
    "ui",   "video",    "shell",    "menus", "ads",         "network",      "tools",        "activities"};

static size_t Level(const std::vector<std::string>& order, std::string folder) {
    for (;; folder = fs::path(folder).parent_path()) {
        const auto found = std::ranges::find(order, folder);
        if (found != order.end()) return found - order.begin();
        if (folder.empty()) return order.size();
    }
}

static bool IsAllowed(const fs::path& from, const std::string& to) {
    const std::string here = from.parent_path(), there = fs::path(to).parent_path();
    if (here.starts_with("engine"))
        return there.starts_with("engine") && Level(ENGINE, there) <= Level(ENGINE, here);
    if (there.starts_with("engine")) return true;
    const bool isActivity = here.starts_with("activities");
    if (there.starts_with("activities")) return isActivity;
    return from.extension() == ".cpp" || Level(ROOMS, there) <= Level(ROOMS, here);
}

TEST(House, ArrowsPointOneWay) {
    static const std::regex INCLUDE(R"re(#include "([\w/]+\.h)")re");
    int files = 0;
    for (const auto& entry : fs::recursive_directory_iterator("src")) {
        if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
        const fs::path file = fs::relative(entry.path(), "src");
        if (file == "main.cpp") continue;
        EXPECT_LT(Level(ROOMS, file.parent_path()) + Level(ENGINE, file.parent_path()),
                  ROOMS.size() + ENGINE.size())
            << file << " stands in a room that nobody knows: add it to the list";
        ++files;
        std::ifstream text(entry.path());
        for (std::string line; std::getline(text, line);)
            if (std::smatch match; std::regex_search(line, match, INCLUDE)) {
                EXPECT_TRUE(IsAllowed(file, match[1])) << file << " includes " << match[1];
            }
    }
    EXPECT_GT(files, 100) << "run from the project's root";
}
