#include <gtest/gtest.h>

#include <string>
#include <vector>

std::vector<std::string> g_Arguments; // without the program's name and GoogleTest's own

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    g_Arguments.assign(argv + 1, argv + argc);
    return RUN_ALL_TESTS();
}
