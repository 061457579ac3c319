#pragma once
// The maker's other games in the real program, with the sample documents and pictures served.
#include "game_program.h"
#include "pack.h"
#include "servers/document_server.h"
#include "servers/file_server.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <memory>
#include <string>

class SampledGame : public testing::Test {
protected:
    // Each time on the same data.
    GameRun Play(const std::string& steps, const std::string& options = "") {
        const std::string folder = m_Files.Folder();
        m_Files.Write("profile.json",
                      m_Documents->Profile({{"PlumoNetworkSettings.m_ContentUrl", m_Pictures.Url("")}}));
        m_Files.Write("script.txt", "seed 7\n" + steps);
        return RunGame("--data " + folder + "/data --profile " + folder + "/profile.json --rehearse " +
                       folder + "/script.txt " + options);
    }
    void Forget() { std::filesystem::remove_all(m_Files.Folder() + "/data"); }
    std::ifstream Saved(const std::string& file) const {
        return std::ifstream(m_Files.Folder() + "/data/" + file);
    }
    std::ifstream Reports() const { return Saved("Analytics/events.jsonl"); } // one a line

    Pack m_Files;
    std::unique_ptr<DocumentServer> m_Documents = std::make_unique<DocumentServer>(SAMPLES);
    FileServer m_Pictures{SAMPLES "/files"};
};
