// The game's own step of start-up, after all modules.
#include "core/start/app_initializer.h"
#include "localization/legacy_locales.h"
#include "services/configuration/active_items.h"
#include "services/configuration/configuration_manager.h"
#include "shell/settings_configuration.h"

namespace Plumo {

using engine::Type;
using PlumoStudios::Configurations::ConfigurationManager;

class RuziReridInitializer final : public GameInitializer {
public:
    static void Describe(Type<RuziReridInitializer>& type) { type.Inherits<ScriptableInitializer>(); }

protected:
    void InitializeGame() override {
        PlumoStudios::Configurations::ActiveItemManager::Instance().Initialize();
        ConfigurationManager::PrewarmInstance();
        LocaleUpdateInitializer::SetLocaleUponVersionUpdate();
        PlumoStudios::Settings::SettingsInitializer::OnApplicationLaunch();
    }
};
REGISTER_TYPE(RuziReridInitializer)

} // namespace Plumo
