// The module that starts advertising. Without a data server there is none: only the play time is counted, which the rules
// need once there is a server.
#include "ads/advertisement_helper.h"
#include "core/start/module_initializer.h"

namespace Plumo::Advertisements {

class AdvertisementHelperSettings final : public ModuleSettings {};

class AdvertisementHelperInitializer final : public ModuleInitializerOf<AdvertisementHelperSettings> {
    void InitializeModule() override {
        AdvertisementHelper::Initialize();
        OnSuccess();
    }
    bool IsModuleInitialized() const override { return AdvertisementHelper::Initialized(); }
};

REGISTER_TYPE(AdvertisementHelperSettings)
REGISTER_TYPE(AdvertisementHelperInitializer)

} // namespace Plumo::Advertisements
