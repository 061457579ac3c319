/*
 * Keeps the files of a test below a folder of its own in the system's temporary directory, from
 * construction to destruction. Write creates missing parent folders first, so paths may be nested,
 * and it replaces a file that exists.
 */
#pragma once
// A temporary folder with the content files of a test. It is deleted with the object.

#include <filesystem>
#include <fstream>
#include <string>
#include <utility>

#include <unistd.h>

class TemporaryContent {
public:
    explicit TemporaryContent(std::initializer_list<std::pair<const char*, std::string>> files = {}) {
        // An earlier process with the same id may have ended without its destructor.
        std::filesystem::remove_all(m_Folder);
        std::filesystem::create_directories(m_Folder);
        for (const auto& [path, text] : files) Write(path, text);
    }
    ~TemporaryContent() { std::filesystem::remove_all(m_Folder); }
    void Write(const std::string& path, const std::string& text) {
        std::filesystem::create_directories((m_Folder / path).parent_path());
        std::ofstream(m_Folder / path) << text;
    }
    std::string Folder() const { return m_Folder.string(); }

private:
    // Together with the process id it keeps apart the folders of several objects and of test
    // processes that run side by side.
    inline static int s_Count = 0;
    std::filesystem::path m_Folder =
        std::filesystem::temp_directory_path() /
        ("content_" + std::to_string(getpid()) + "_" + std::to_string(s_Count++));
};
