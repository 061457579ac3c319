#pragma once
// A/B tests. Every request to the data server describes the player: the store's country, the language, whether the
// player is new, and the test group so far. The server may assign a group. From then on it sends the configurations
// that the test affects in the variant of that group.
//
// No request goes to the data server before this module has started. If the first request of a run fails, the player
// is excluded from later tests, because the game has begun without knowing the variant.
#include "core/start/module_initializer.h"
#include "engine/objects/runtime_scoped.h"
#include "services/configuration/filterable_configuration.h"

#include <set>

namespace Plumo {
struct StoreLocale;
}

namespace PlumoStudios::ABTests {

using Configurations::JSONFile;
using DataServerClientModule::DataServerRequest;

struct ABTestUserGroup {
    std::string Name, Variant;
    std::vector<std::string> ConfigsAffected; // keys of configurations

    bool IsComplete() const { return !Name.empty() && !Variant.empty() && !ConfigsAffected.empty(); }
    std::string JoinedConfigs() const; // "Help,Settings"
    static ABTestUserGroup Load();     // incomplete when none is saved
    void Save() const;
    static void ClearSavedData();
};

class ABTestConfiguration final : public Configurations::FilterableConfiguration {
public:
    static constexpr const char* FILENAME = "ABTest";
    std::string Key() const override { return FILENAME; }
    bool IsCacheEnabled() const override { return false; }
    void LoadFromJsonFile(const JSONFile& file) override;
    void OnDisable() override;

    void SetLocalValues(); // call it before Load: takes what the device and the saved game know
    void SetIsUserNew(bool isNew);
    void SetIsUserEligible(bool isEligible);
    bool IsUserNew() const { return m_IsUserNew; }
    bool IsUserEligible() const { return m_IsUserEligible; }
    const std::vector<ABTestUserGroup>& UserGroups() const { return m_UserGroups; }
    ABTestUserGroup FirstGroup() const { return m_UserGroups.empty() ? ABTestUserGroup() : m_UserGroups[0]; }
    engine::Table Details() const; // what is sent to the server
    // True once the store's location is known and the check for the maker's network has ended.
    bool IsAbInformationAvailable() const { return m_IsInternalSet && m_IsStoreLocationSet; }
    void ClearSavedData();
    bool Affects(std::string_view configuration) const;

protected:
    void OnDataServerResponse(const DataServerRequest& request) override;
    void OnServerResponseError(const DataServerRequest& request) override;

private:
    void SetStoreLocation(std::string location);
    void SetLanguage(std::string language);
    void SetIsInternal(bool isInternal);
    void OnStoreLocaleChanged(const Plumo::StoreLocale& locale);
    void OnDeviceStatus();
    void ReadGroups(const engine::List& groups);
    void ReportGroup(const ABTestUserGroup& group);

    bool m_InitialDataServerRequestReceived = false; // the server has answered without an error in this run
    bool m_IsInternalSet = false, m_IsStoreLocationSet = false;
    std::string m_StoreLocation = "XX", m_Language = "XX";
    bool m_IsUserNew = true, m_IsUserEligible = true, m_IsInternal = false;
    std::vector<ABTestUserGroup> m_UserGroups;
    std::set<std::string> m_ReportedConfigs;
};

class ABTest {
public:
    static constexpr const char* PARAMETER_URI = "ab";

    inline static engine::RuntimeScoped<bool> IsReinstall; // set before Initialize, by the network service
    static void Initialize();                              // once a run
    static bool IsInitialized();
    static ABTestConfiguration* Configuration(); // null before
    static void SetIsUserEligible(bool isEligible);
    // The description of the player for a request to the data server, as JSON. Each call also logs an event.
    static std::string ParameterJsonContent();
    static std::string ParameterURIContent(); // the same, encoded for a URL
};

class ABTestSettings final : public Plumo::ModuleSettings {};

class ABTestInitializer final : public Plumo::ModuleInitializerOf<ABTestSettings> {
protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override { return ABTest::IsInitialized(); }
};

} // namespace PlumoStudios::ABTests
