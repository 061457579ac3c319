// Every script in this folder is played on the real game. Runs in the project's root, as ctest does.
#include "game_program.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <vector>

static std::vector<std::string> Scripts() {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator("tests/evening"))
        if (entry.path().extension() == ".txt") names.push_back(entry.path().stem().string());
    std::sort(names.begin(), names.end());
    return names;
}

class Evening : public testing::TestWithParam<std::string> {};

TEST_P(Evening, IsPlayedToItsEnd) {
    const GameRun run = RunGame("--rehearse tests/evening/" + GetParam() + ".txt");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
}

INSTANTIATE_TEST_SUITE_P(Scripts, Evening, testing::ValuesIn(Scripts()), [](const auto& info) {
    std::string name = info.param;
    std::replace_if(
        name.begin(), name.end(), [](char c) { return !std::isalnum(c); }, '_');
    return name;
});
