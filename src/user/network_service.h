#pragma once
// The entry point of the maker's network: its user, whom the maker's other apps share, and where its services are.
// Its module starts after the first view, and before the A/B tests, which need to know how often the game was
// installed.
//
//     if (const PlumoNetworkUser* user = PlumoNetworkService::User()) ...
//
// Everything here is null when the module failed or hasn't started: test for it.
#include "core/start/module_initializer.h"
#include "user/installed_apps.h"

#include <memory>
#include <string>

namespace Plumo::PlumoNetwork {

class IAppDistributor;
class PlumoNetworkConfiguration;
class PlumoNetworkUser;

class IPlumoNetworkService {
public:
    virtual ~IPlumoNetworkService() = default;
    virtual void LoadProfile() = 0;
    virtual void SaveUserData() = 0;
    virtual void Initialize(const std::string& projectID) = 0;
};

class PlumoNetworkService final : public engine::Object, public IPlumoNetworkService {
public:
    static PlumoNetworkUser* User();
    static PlumoNetworkConfiguration* Configuration();
    static IAppDistributor* Distributer();
    static const std::string& GetUserID(); // private: never for the log
    static bool IsNewUUIDCreated();

    void LoadProfile() override;
    void SaveUserData() override;
    void Initialize(const std::string& projectID) override;

private:
    void CreateConfig();
    void OnIdsLoaded();
    void OnConfigUpdated();

    AppsQueryService m_AppsQuery;
};

// Without URLs no request is sent to the network.
class PlumoNetworkSettings final : public ModuleSettings {
public:
    static void Describe(engine::Type<PlumoNetworkSettings>& type);
    std::string m_ProjectID;  // this game in the network
    std::string m_ContentUrl; // the service that delivers pictures and films
    std::string m_ApiUrl;     // the API for requests about users
};

class PlumoNetworkInitializer final : public ModuleInitializerOf<PlumoNetworkSettings> {
public:
    static const PlumoNetworkSettings* Settings(); // null when the framework settings list none

protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override;
};

} // namespace Plumo::PlumoNetwork
