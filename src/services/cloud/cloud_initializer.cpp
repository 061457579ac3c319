/*
 * Creates the cloud saving service at start and registers it once it has initialized; a failed
 * Initialize leaves nothing registered.
 */
#include "services/cloud/cloud_initializer.h"

#include "core/start/core_services.h"
#include "services/cloud/cloud_saving.h"
#include "services/configuration/configuration_source.h"

namespace com::plumo::saving::cloud {

using Plumo::CoreServices;
using PlumoStudios::DataServerClientModule::IConfigurationSource;

REGISTER_TYPE(CloudSettings)
REGISTER_TYPE(CloudInitializer)

void CloudSettings::Describe(engine::Type<CloudSettings>& type) {
    type.Inherits<Plumo::ModuleSettings>();
    type.Field("m_Url", &CloudSettings::m_Url);
}

void CloudInitializer::InitializeModule() {
    // Having no data server isn't a failure: the module ends successfully but without a service,
    // so code that gets ICloudSaving has to expect null.
    if (!CoreServices::Get<IConfigurationSource>()) return OnSuccess();
    const auto service = std::make_shared<CloudSaving>(m_Settings->m_Url);
    if (!service->Initialize()) return OnFailure();
    CoreServices::Set<ICloudSaving>(std::shared_ptr<engine::Object>(service));
    OnSuccess();
}

bool CloudInitializer::IsModuleInitialized() const { return CoreServices::Get<ICloudSaving>() != nullptr; }

} // namespace com::plumo::saving::cloud
