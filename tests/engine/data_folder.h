/*
 * Points engine::Files at a fresh temporary directory while a test runs, then clears that setting
 * and deletes the directory with everything the test left in it.
 */
#pragma once
// A data folder of its own for each test.
#include "engine/host/files.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

class DataFolder : public testing::Test {
protected:
    DataFolder() {
        std::string pattern = (std::filesystem::temp_directory_path() / "data-XXXXXX").string();
        m_Folder = mkdtemp(pattern.data());
        engine::Files::SetFolder(m_Folder);
    }
    ~DataFolder() override {
        engine::Files::SetFolder("");
        std::filesystem::remove_all(m_Folder);
    }

    std::string m_Folder;
};
