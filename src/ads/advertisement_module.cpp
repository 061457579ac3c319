// The module that initialises advertising. Without a data server there is no advertising: it only counts the play time, which
// the rules need if there is a server later.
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
