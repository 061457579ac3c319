/*
 * Starts the network module and holds its user, configuration and distributor in one shared state.
 * InitializeModule registers the service, loads the profile and then initializes it; the order
 * matters because the later steps use the user that LoadProfile creates. The configuration is
 * loaded last among the data, and its updates translate the stored app list again with the new
 * codes.
 */
#include "user/network_service.h"

#include "core/start/core_services.h"
#include "engine/objects/runtime_scoped.h"
#include "services/ab_tests/ab_test.h"
#include "services/saving/persistent_data.h"
#include "user/network_configuration.h"
#include "user/network_user.h"
#include "user/network_utilities.h"
#include "user/store_pages.h"

namespace Plumo::PlumoNetwork {

using com::plumo::saving::cloud::PersistentData;

REGISTER_TYPE(PlumoNetworkSettings)
REGISTER_TYPE(PlumoNetworkInitializer)

namespace {
// Shared by the static getters, which return null until the start-up step that creates the member
// has run.
struct State {
    std::shared_ptr<PlumoNetworkUser> User;
    std::shared_ptr<PlumoNetworkConfiguration> Configuration;
    std::shared_ptr<IAppDistributor> Distributer;
};
engine::RuntimeScoped<State> s_State;
} // namespace

PlumoNetworkUser* PlumoNetworkService::User() { return s_State.User.get(); }
PlumoNetworkConfiguration* PlumoNetworkService::Configuration() { return s_State.Configuration.get(); }
IAppDistributor* PlumoNetworkService::Distributer() { return s_State.Distributer.get(); }
const std::string& PlumoNetworkService::GetUserID() { return PersistentData::PrivateId(); }
bool PlumoNetworkService::IsNewUUIDCreated() { return PersistentData::NewPrivateId(); }

void PlumoNetworkService::LoadProfile() {
    // The user must exist before the data is loaded, because OnIdsLoaded writes to it.
    s_State.User = std::make_shared<PlumoNetworkUser>();
    PersistentData::LoadData({this, &PlumoNetworkService::OnIdsLoaded});
    // This also stores the device's package list in m_AppsQuery, which OnConfigUpdated relies on
    // later. The codes come from the default table, as no configuration has been created yet at
    // this point of the start.
    s_State.User->UserTelemetry().ListOfInstalledApps = m_AppsQuery.GetListOfInstalledApps();
    s_State.User->SetPlumoNetworkID(GetUserID());
}

// Whether the ID is new is known once the saved data has been loaded, so this waits for the
// callback.
void PlumoNetworkService::OnIdsLoaded() { s_State.User->UserTelemetry().PlumoIDCreated = IsNewUUIDCreated(); }

void PlumoNetworkService::SaveUserData() {
    // Saving may be asked for before LoadProfile has created a user; there is nothing to save
    // then.
    if (s_State.User) s_State.User->SaveTelemetry();
}

// Needs LoadProfile to have run, since the user is used without a check.
void PlumoNetworkService::Initialize(const std::string& projectID) {
    s_State.User->InitializeUserTelemetry(projectID);
    s_State.User->BuildUserProperties();
    s_State.User->LogInitEvents();
    // Read after the telemetry was initialized. A count of 1 is a first install; 2 or more marks a
    // reinstall.
    PlumoStudios::ABTests::ABTest::IsReinstall = s_State.User->UserTelemetry().TotalNbInstall > 1;
    CreateConfig();
    s_State.Distributer = std::make_shared<GooglePlay>();
    LifecycleHelper::Init();
}

void PlumoNetworkService::CreateConfig() {
    s_State.Configuration =
        PlumoStudios::Configurations::DynamicConfiguration::Create<PlumoNetworkConfiguration>();
    // Added before Load, so an update raised while loading isn't missed.
    s_State.Configuration->Updated.Add(this, [this](auto&) { OnConfigUpdated(); });
    s_State.Configuration->Load();
}

// Applies the new codes to the apps that the device listed at start-up; the device isn't queried again.
void PlumoNetworkService::OnConfigUpdated() {
    s_State.User->UserTelemetry().ListOfInstalledApps =
        m_AppsQuery.QuerySchemeToAppAcronym(PlumoNetworkConfiguration::PackageIdMap());
}

// --- The module

void PlumoNetworkSettings::Describe(engine::Type<PlumoNetworkSettings>& type) {
    type.Inherits<ModuleSettings>();
    type.Field("m_ProjectID", &PlumoNetworkSettings::m_ProjectID);
    type.Field("m_ContentUrl", &PlumoNetworkSettings::m_ContentUrl);
    type.Field("m_ApiUrl", &PlumoNetworkSettings::m_ApiUrl);
}

const PlumoNetworkSettings* PlumoNetworkInitializer::Settings() {
    return FrameworkSettings::Find<PlumoNetworkSettings>();
}

void PlumoNetworkInitializer::InitializeModule() {
    const auto service = std::make_shared<PlumoNetworkService>();
    CoreServices::Set<IPlumoNetworkService>(service);
    const std::string projectID = PlumoNetworkConfiguration::ProjectID();
    // An empty ID means that the settings are missing or have none, as ProjectID returns empty
    // text in both cases.
    if (projectID.empty())
        Fail("Please set Project Id in PlumoNetworkSettings scriptable object, this is important for the "
             "PLNW modules");
    service->LoadProfile();
    service->Initialize(projectID);
    OnSuccess();
}

bool PlumoNetworkInitializer::IsModuleInitialized() const {
    // The registered service serves as the mark, so no separate flag has to be kept.
    // InitializeModule sets it as one of its first steps.
    return CoreServices::Get<IPlumoNetworkService>() != nullptr;
}

} // namespace Plumo::PlumoNetwork
