/*
 * Ties the save manager to the start-up sequence: the initializer loads the stored values and
 * applies the settings.
 */
#pragma once
// The save manager as a module of start-up.
#include "core/start/module_initializer.h"

namespace Plumo {

class SaveManagerSettings final : public ModuleSettings {
public:
    static void Describe(engine::Type<SaveManagerSettings>& type);
    bool AllowPushCloudValues() const { return m_AllowPushCloudValues; }

private:
    // Pushing is allowed unless the settings say otherwise.
    bool m_AllowPushCloudValues = true;
};

class SaveManagerInitializer final : public ModuleInitializerOf<SaveManagerSettings> {
protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override;
};

} // namespace Plumo
