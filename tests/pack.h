#pragma once
// A small content pack of a test's own, and the log as a test reads it.
#include "engine/objects/log.h"

#include <filesystem>
#include <fstream>
#include <string>
#include <utility>

#include <unistd.h>

class Pack {
public:
    explicit Pack(std::initializer_list<std::pair<const char*, std::string>> files = {}) {
        std::filesystem::remove_all(m_Folder);
        std::filesystem::create_directories(m_Folder);
        for (const auto& [path, text] : files) Write(path, text);
    }
    ~Pack() { std::filesystem::remove_all(m_Folder); }
    void Write(const std::string& path, const std::string& text) {
        std::filesystem::create_directories((m_Folder / path).parent_path());
        std::ofstream(m_Folder / path) << text;
    }
    std::string Folder() const { return m_Folder.string(); }

private:
    inline static int s_Count = 0;
    std::filesystem::path m_Folder = std::filesystem::temp_directory_path() /
                                     ("pack_" + std::to_string(getpid()) + "_" + std::to_string(s_Count++));
};

// Collects what is logged while it lives, from a level on: one line each, warnings and worse with their level.
class LogLines {
public:
    explicit LogLines(engine::eLogLevel least = engine::eLogLevel::INFO) {
        m_Earlier = engine::Log::SetListener([this, least](engine::eLogLevel level, std::string_view text) {
            if (level >= least) m_Text.append(engine::Log::Prefix(level)).append(text) += '\n';
        });
    }
    ~LogLines() { engine::Log::SetListener(std::move(m_Earlier)); }
    std::string Take() { return std::exchange(m_Text, {}); }

private:
    std::string m_Text;
    engine::Log::Listener m_Earlier;
};
