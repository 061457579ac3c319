/*
 * Runs the save manager's load as a step of start-up, then passes on the module's setting for
 * cloud pushes.
 */
#include "services/saving/save_manager_initializer.h"

#include "services/saving/save_manager.h"

namespace Plumo {

void SaveManagerSettings::Describe(engine::Type<SaveManagerSettings>& type) {
    type.Inherits<ModuleSettings>();
    type.Field("m_AllowPushCloudValues", &SaveManagerSettings::m_AllowPushCloudValues);
}
REGISTER_TYPE(SaveManagerSettings)
REGISTER_TYPE(SaveManagerInitializer)

void SaveManagerInitializer::InitializeModule() {
    SaveManager& saved = SaveManager::Instance();
    // Returns at once if the manager's own Initialize has already loaded in this run.
    saved.Load();
    saved.SetAllowPushCloudValues(m_Settings->AllowPushCloudValues());
    OnSuccess();
}

bool SaveManagerInitializer::IsModuleInitialized() const { return !SaveManager::IsInstanceNull(); }

} // namespace Plumo
