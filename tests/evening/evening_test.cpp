// Every script in this folder is played on the real game. Runs in the project's root, as ctest does.
#include "game_program.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <vector>

#include <unistd.h>

// Sorted because a directory is listed in no particular order. It is called while the tests are
// registered, so the working directory must already be right when the program starts.
static std::vector<std::string> Scripts() {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator("tests/evening"))
        if (entry.path().extension() == ".txt") names.push_back(entry.path().stem().string());
    std::sort(names.begin(), names.end());
    return names;
}

class Evening : public testing::TestWithParam<std::string> {};

TEST_P(Evening, Passes) {
    // The script's own expectations are checked by the game, which reports through its exit code.
    // Its output is attached to a failure.
    const GameRun run = RunGame("--rehearse tests/evening/" + GetParam() + ".txt");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

INSTANTIATE_TEST_SUITE_P(Scripts, Evening, testing::ValuesIn(Scripts()), [](const auto& info) {
    std::string name = info.param;
    // GoogleTest allows only letters, digits and underscores in these names, so a script called
    // "a-b" becomes "a_b".
    std::replace_if(name.begin(), name.end(), [](char c) { return !std::isalnum(c); }, '_');
    return name;
});

// --- Evenings with missing content

namespace {

struct MissingFiles {
    const char* Name;
    std::vector<const char*> Missing; // below content or build/content
    const char* Before = "";          // steps before the evening
};

// Plays on a copy of the content.
class MissingContent : public testing::TestWithParam<MissingFiles> {
protected:
    // Merges both content folders into one tree of symbolic links. Folders are real and files are
    // links, so a test can remove a file from its copy while the original stays. The paths are
    // absolute because the links live in another folder.
    MissingContent() {
        for (const auto& folder :
             {std::filesystem::absolute("content"), std::filesystem::absolute("build/content")})
            for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
                const auto link = m_Folder / "content" / entry.path().lexically_relative(folder);
                // A folder is visited before what it contains, so the parent of each link exists
                // by then. When both trees have the same file, the one from "content" wins, as it
                // is linked first.
                if (entry.is_directory())
                    std::filesystem::create_directories(link);
                else if (!exists(link))
                    std::filesystem::create_symlink(entry.path(), link);
            }
    }
    // Deletes the links without following them, so the real content remains.
    ~MissingContent() override { std::filesystem::remove_all(m_Folder); }

    // The process id and the case name keep test programs that run at the same time out of each
    // other's folders.
    const std::filesystem::path m_Folder = std::filesystem::temp_directory_path() /
                                           ("missing_content_" + std::to_string(getpid()) + GetParam().Name);
};

} // namespace

TEST_P(MissingContent, TheEveningStillEndsWithAStar) {
    // Fails when the file isn't there, as otherwise a renamed file would turn this into a test
    // with nothing missing.
    for (const char* file : GetParam().Missing)
        ASSERT_TRUE(std::filesystem::remove(m_Folder / "content" / file)) << file;
    std::ofstream script(m_Folder / "script.txt");
    script << GetParam().Before
           << "seed 3\nview LANDING_PAGE 30\ntap ContinueButton\nview MAIN_MENU 20\ntap PlayButton\n";
    // Four rounds of play, after which the script expects the first star to have been saved.
    for (int i = 0; i < 4; ++i) script << "view PLAY_MENU 30\nwait 16\nchoose\nwait 4\nplay\n";
    script << "view MAIN_MENU 90\nexpect saved Main_Menu_Star_1_On true\ntap PlayButton\nview PLAY_MENU 20\n";
    // Writes out what is still buffered; the game reads the script in the next step.
    script.close();
    // The data folder lies inside the temporary one, so each case begins without saved progress
    // and leaves none behind.
    const GameRun run =
        RunGame("--content " + (m_Folder / "content").string() + " --data " + (m_Folder / "data").string() +
                " --rehearse " + (m_Folder / "script.txt").string());
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

// The first case removes no file. It switches the voices off in the saved data and restarts, so
// that the evening itself begins with that setting.
INSTANTIATE_TEST_SUITE_P(
    Evenings, MissingContent,
    testing::Values(MissingFiles{"WithoutVoices",
                                 {},
                                 "view LANDING_PAGE 30\nsave VoiceoversEnabled false\nwait 1\nrestart\n"},
                    MissingFiles{"WithoutFilms",
                                 {"streaming/NativeMoviePlayer/PlumoSplashScreen.mp4",
                                  "streaming/NativeMoviePlayer/TobikOutro.mp4"}},
                    MissingFiles{"WithoutSomeSounds",
                                 {"resources/Audio/VO/TobikOutro.ogg", "resources/Audio/VO/WELCOME.ogg",
                                  "resources/Audio/VO/ROOMS_MENU_START_FIRSTPART.ogg",
                                  "resources/Audio/Music/Tobik_KT_MUS_InGameMusic_01.ogg",
                                  "resources/Audio/SFX/Tobik_KT_SFX_RoomsMenu_IconsApparition_1.ogg"}}),
    [](const auto& info) { return info.param.Name; });
