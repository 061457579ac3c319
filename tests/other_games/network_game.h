/*
 * Gives a test a game with the network and its telemetry switched on, and runs it as often as
 * needed. The installation is written once and outlives the single runs, while each run builds its
 * own runtime and hands it to the test's function. The static helpers work on global services and
 * are meant to be called from that function.
 */
#pragma once
#include "core/time/date_time.h"
#include "services/saving/test_installation.h"
#include "services/sent_events.h"
#include "services/telemetry/metrix.h"
#include "services/telemetry/plumo_telemetry.h"
#include "user/network_service.h"
#include "user/network_user.h"

#include <functional>
#include <map>
#include <string>

// An installation of a game that uses the maker's network.
class NetworkGame {
public:
    NetworkGame() {
        m_Installation.AddContent("resources/Initialization/FrameworkSettings.json",
                                  R"({"type": "FrameworkSettings", "m_Settings": ["Network"]})");
        m_Installation.AddContent("resources/Network.json",
                                  R"({"type": "PlumoNetworkSettings", "m_ProjectID": "XYZ"})");
        m_Installation.AddContent("resources/Configs/PlumoNetwork.json", R"({"Enabled": true})");
        m_Installation.AddContent("resources/Configs/Metrix.json",
                                  R"({"Enabled": true, "TelemetryEnabled": true, "ApiKey": "local"})");
    }

    std::vector<std::string> Content; // further content folders

    // One run on the 10th of January, with optional settings.
    void Run(const std::function<void(engine::Runtime&)>& play,
             const std::map<std::string, engine::Value>& settings = {}) {
        engine::RuntimeOptions options = m_Installation.Options();
        options.Content.insert(options.Content.end(), Content.begin(), Content.end());
        options.Utc = Plumo::DateTime::ParseDate("2026-01-10");
        engine::Runtime runtime(options);
        // Settings go into the device's profile before the test's function starts. A name such as
        // m_ContentUrl is stored as PlumoNetworkSettings.m_ContentUrl.
        for (const auto& [name, value] : settings)
            engine::Device::Edit().Settings["PlumoNetworkSettings." + name] = value;
        Plumo::SaveManager::PrewarmInstance();
        play(runtime);
        // One more frame lets work that the test's last step left for the next frame happen before
        // the runtime ends.
        runtime.Frame();
    }
    static void Start() {
        engine::Asset::Create<Plumo::PlumoNetwork::PlumoNetworkInitializer>()->Initialize();
    }
    static void Report() {
        PlumoStudios::Telemetry::PlumoTelemetry::Initialize();
        Plumo::Telemetry::Metrix::MetrixWrapper::Load();
        // The result is dropped, so events sent while telemetry starts don't mix with those a test
        // reads later.
        TakeSentEvents();
    }
    static Plumo::PlumoNetwork::PlumoNetworkTracking& Record() {
        return Plumo::PlumoNetwork::PlumoNetworkService::User()->UserTelemetry();
    }

private:
    TestInstallation m_Installation;
};
