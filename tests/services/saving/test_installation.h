#pragma once
// One installation of the game on a device of its own, started as often as a test needs.
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/objects/runtime.h"
#include "services/saving/save_manager.h"
#include "temporary_content.h"

#include <functional>

class TestInstallation {
public:
    static constexpr const char* FILE = "files/SaveManager/appSaveFile.ssf";
    static constexpr const char* BACKUP = "files/SaveManager/appSaveFile.ssfbackup";

    TestInstallation() { engine::Files::SetFolder(m_Data.Folder() + "/data"); }
    ~TestInstallation() { engine::Files::SetFolder(""); }

    // Starts the game, does something in it, and quits properly.
    void Run(const std::function<void(Plumo::SaveManager&)>& play) {
        engine::Runtime runtime(Options());
        if (!DeviceId.empty()) engine::Device::Edit().Id = DeviceId;
        play(Plumo::SaveManager::Instance());
        runtime.Frame();
    }
    engine::RuntimeOptions Options() const { return {.Content = {m_Data.Folder()}}; }
    void AddContent(const std::string& path, const std::string& text) { m_Data.Write(path, text); }

    std::string DeviceId;

private:
    TemporaryContent m_Data;
};
