// Checks for every activity of the catalogue, new ones included: it can be played from the house map to its checkmark, also
// after random touches.
#include "flow/game_definitions.h"
#include "game_program.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include <unistd.h>

// The suite below takes its parameters from here, so a new record in the catalogue gets both tests
// without a change in this file.
static std::vector<std::string> Records() {
    std::vector<std::string> names;
    for (const auto& [name, record] : Plumo::GameConstants::DefaultActivities()) names.push_back(name);
    return names;
}

class EveryActivity : public testing::TestWithParam<std::string> {
protected:
    ~EveryActivity() override { std::filesystem::remove_all(m_Folder); }
    // The temporary stream is destroyed at the end of its statement, so the script is completely
    // written before the game starts to read it.
    GameRun Play(const std::string& steps) {
        std::filesystem::create_directories(m_Folder);
        std::ofstream(m_Folder / "script.txt") << steps;
        return RunGame("--rehearse " + (m_Folder / "script.txt").string() + " --data " +
                       (m_Folder / "data").string());
    }

private:
    // The process id keeps apart test processes that run at the same time. Within one process the
    // tests run one after another, and the destructor removes the folder before the next one.
    const std::filesystem::path m_Folder =
        std::filesystem::temp_directory_path() / ("activity_" + std::to_string(getpid()));
};

TEST_P(EveryActivity, LeadsFromTheHouseMapAndBack) {
    const std::string& name = GetParam();
    // The activity is entered twice: directly, to be left with back and ConfirmButton, then by
    // choosing it in PLAY_MENU, where it is finished and has to lead back to that menu.
    const GameRun run = Play(
        "seed 5\nactivity " + name + "\nwait 1\nback\ntap ConfirmButton\nview PLAY_MENU 20\nwait 1\nchoose " +
        name + "\nwait 4\nfinish " + name + "\nexpect event Activity_Complete result " + name +
        "\nview PLAY_MENU 20\nexpect log Voice: MINIGAME_COMPLETED\nexpect clear screen\n");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    std::istringstream log(run.Output); // it names missing sounds, pictures and voice lines
    // EXPECT instead of ASSERT goes on after a failure, so one run lists each offending line.
    for (std::string line; std::getline(log, line);)
        EXPECT_TRUE(line.find(" warning: ") == line.npos && line.find(" error: ") == line.npos) << line;
}

TEST_P(EveryActivity, IsNeverStuckUnderRandomFingers) {
    // Opened anew for each round, or the touches after an exit would land elsewhere.
    const std::string again =
        "activity " + GetParam() + "\nfingers 3 15\n"; // they may leave the activity, too
    std::string steps;
    // Three seeds with four rounds each make twelve rounds, and the activity is finished after
    // every fourth.
    for (const char* seed : {"1", "2", "3"}) {
        steps += "seed " + std::string(seed) + "\n";
        for (int i = 0; i < 4; ++i) steps += again;
        steps += "finish " + GetParam() + "\n";
    }
    const GameRun run = Play(steps);
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

// GoogleTest wants unique names of letters, digits and underscores here, which binds the names of
// the records.
INSTANTIATE_TEST_SUITE_P(Records, EveryActivity, testing::ValuesIn(Records()),
                         [](const auto& info) { return info.param; });
