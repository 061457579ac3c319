// The module that starts the advertising. Without a data server there can't be any, and nothing starts.
#include "ads/advertisement_helper.h"
#include "core/start/core_services.h"
#include "core/start/module_initializer.h"
#include "services/configuration/configuration_source.h"

namespace Plumo::Advertisements {

using PlumoStudios::DataServerClientModule::IConfigurationSource;

class AdvertisementHelperSettings final : public ModuleSettings {};

class AdvertisementHelperInitializer final : public ModuleInitializerOf<AdvertisementHelperSettings> {
    void InitializeModule() override {
        if (CoreServices::Get<IConfigurationSource>()) AdvertisementHelper::Initialize();
        OnSuccess();
    }
    bool IsModuleInitialized() const override { return AdvertisementHelper::Initialized(); }
};

REGISTER_TYPE(AdvertisementHelperSettings)
REGISTER_TYPE(AdvertisementHelperInitializer)

} // namespace Plumo::Advertisements
