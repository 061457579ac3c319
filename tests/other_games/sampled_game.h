#pragma once
// Runs the real program with servers for the sample configurations and pictures of the maker's other games.
#include "core/texts/text.h"
#include "game_program.h"
#include "servers/document_server.h"
#include "servers/file_server.h"
#include "temporary_content.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <memory>
#include <sstream>
#include <string>

class SampledGame : public testing::Test {
protected:
    // The sample configurations have the strictest gates before the store. This removes them, so that every screen can appear.
    SampledGame() {
        for (const auto& entry : std::filesystem::directory_iterator(SAMPLES))
            if (entry.is_regular_file())
                std::filesystem::copy_file(entry,
                                           m_Samples.Folder() + "/" + entry.path().filename().string());
        std::filesystem::remove(m_Samples.Folder() + "/AgeGate.json");
        Change("PlumoNetworkHubButton.json", "\"UseButtonAgeGate\": true", "\"UseButtonAgeGate\": false");
        for (const char* name : {"PlumoNetworkDrawer.json", "PlumoNetworkHubCampaign.json"})
            Change(name, "\"SuppressExitGateOnSuccess\": false", "\"SuppressExitGateOnSuccess\": true");
    }

    // All runs of one test share their saved data.
    GameRun Play(const std::string& steps, const std::string& options = "") {
        const std::string folder = m_Files.Folder();
        m_Files.Write("profile.json",
                      m_Documents->Profile({{"PlumoNetworkSettings.m_ContentUrl", m_Pictures.Url("")}}));
        m_Files.Write("script.txt", "seed 7\n" + steps);
        return RunGame("--data " + folder + "/data --profile " + folder + "/profile.json --rehearse " +
                       folder + "/script.txt " + options);
    }
    void Forget() { std::filesystem::remove_all(m_Files.Folder() + "/data"); }
    // Replaces a text in a served configuration.
    void Change(const std::string& name, const std::string& from, const std::string& to) {
        std::ostringstream text;
        text << std::ifstream(m_Samples.Folder() + "/" + name).rdbuf();
        const std::string changed = Plumo::ReplaceAll(text.str(), from, to);
        ASSERT_NE(changed, text.str()) << name;
        m_Samples.Write(name, changed);
    }
    std::ifstream Saved(const std::string& file) const {
        return std::ifstream(m_Files.Folder() + "/data/" + file);
    }
    std::ifstream Reports() const { return Saved("Analytics/events.jsonl"); } // one a line

    TemporaryContent m_Files, m_Samples;
    std::unique_ptr<DocumentServer> m_Documents = std::make_unique<DocumentServer>(m_Samples.Folder());
    FileServer m_Pictures{SAMPLES "/files"};
};
