// Who may include whom, read from the #include lines. One arrow in the wrong direction is how a house loses its floors.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <string>
#include <vector>

namespace fs = std::filesystem;

using Rooms = std::vector<std::string>;

// From the ground up. A file sees its own floor and those before it.
static const Rooms ENGINE = {"engine/objects", "engine/host",   "engine/sound", "engine/picture",
                             "engine/motion",  "engine/canvas", "engine"};

// The few that look up, and why. One that isn't needed any more has to go.
struct Exception {
    std::string File, Header, Reason;
};
static const std::vector<Exception> EXCEPTIONS = {
    {"platform/hardware_device.cpp", "services/configuration/filterable_configuration.h",
     "a document names the maker's own network, and documents ask whether the device stands in it"},
    {"platform/hardware_manager.cpp", "services/saving/persistent_data.h",
     "the device's id is the one that is saved for its user"},
};

// The build's own list of rooms, which is in that order, too.
static Rooms ReadRooms() {
    std::ifstream text("src/CMakeLists.txt");
    static const std::regex ROOM(R"((?: {4}|room\()([a-z/]+)\)? +#.*)");
    Rooms rooms;
    for (std::string line; std::getline(text, line);)
        if (std::smatch match; std::regex_match(line, match, ROOM)) rooms.push_back(match[1]);
    return rooms;
}

static size_t Level(const Rooms& order, std::string folder) {
    for (;; folder = fs::path(folder).parent_path()) {
        const auto found = std::ranges::find(order, folder);
        if (found != order.end()) return found - order.begin();
        if (folder.empty()) return order.size();
    }
}

TEST(House, ArrowsPointOneWay) {
    static const std::regex INCLUDE(R"re(#include "([\w/]+\.h)")re");
    const Rooms rooms = ReadRooms();
    ASSERT_GT(rooms.size(), 10u) << "run from the project's root";
    std::vector<Exception> unused = EXCEPTIONS;
    for (const auto& entry : fs::recursive_directory_iterator("src")) {
        if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
        const std::string file = fs::relative(entry.path(), "src"), here = fs::path(file).parent_path();
        if (file == "main.cpp") continue;
        EXPECT_LT(Level(rooms, here), rooms.size()) << file << " stands in no room of src/CMakeLists.txt";
        std::ifstream text(entry.path());
        for (std::string line; std::getline(text, line);) {
            std::smatch match;
            if (!std::regex_search(line, match, INCLUDE)) continue;
            const std::string header = match[1], there = fs::path(header).parent_path();
            const bool isAllowed = Level(rooms, there) <= Level(rooms, here) &&
                                   (!here.starts_with("engine") || Level(ENGINE, there) <= Level(ENGINE, here));
            const auto isIt = [&](const Exception& known) { return known.File == file && known.Header == header; };
            EXPECT_TRUE(isAllowed || std::erase_if(unused, isIt)) << file << " includes " << header;
        }
    }
    for (const Exception& known : unused) ADD_FAILURE() << known.File << " doesn't include " << known.Header;
}
