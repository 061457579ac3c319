// The game's own start-up step, which runs after all modules.
#include "core/start/app_initializer.h"
#include "localization/legacy_locales.h"
#include "services/cloud/cloud_saving.h"
#include "services/configuration/active_items.h"
#include "services/configuration/configuration_manager.h"
#include "services/saving/user_preferences.h"

namespace Plumo {

using com::plumo::saving::cloud::CloudSaving;
using engine::Type;
using PlumoStudios::Configurations::ConfigurationManager;
using PlumoStudios::Settings::Configurations::UserPreferences;

// Sets up the active items, the configuration and the locale before it loads the preferences, all
// in one call and in the order written.
class RuziReridInitializer final : public GameInitializer {
protected:
    void InitializeGame() override {
        PlumoStudios::Configurations::ActiveItemManager::Instance().Initialize();
        ConfigurationManager::PrewarmInstance();
        LocaleUpdateInitializer::SetLocaleUponVersionUpdate();
        UserPreferences::Load();
        // Loads the preferences a second time whenever a cloud read reports its end. The plus sign
        // turns the lambda into a plain function pointer.
        CloudSaving::ReadComplete.Add(+[] { UserPreferences::Load(); });
    }
};
REGISTER_TYPE(RuziReridInitializer)

} // namespace Plumo
