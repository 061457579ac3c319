#pragma once
// The module that checks the phone's free storage. If there is too little, it shows an alert, and fails when that is closed.
// Otherwise it creates the listener for search ad attribution (whether a search advertisement led to this installation); the
// module counts as initialised while that listener exists.
#include "core/start/module_initializer.h"

#include <string>

namespace Plumo {

class NativeUtilitiesSettings final : public ModuleSettings {
public:
    static void Describe(engine::Type<NativeUtilitiesSettings>& type);
    bool m_IsSearchAdAttributionEnabled = true;
    int64_t m_RequiredFreeSpace = -1; // bytes; -1: no check
    // Keys of the alert's texts; shown themselves while there is no localisation.
    std::string m_StorageErrorButtonKey = "OK";
    std::string m_StorageErrorMessageKey = "NO_MEMORY_POPUP_MSG";
    std::string m_StorageErrorTitleKey = "Error";
};

class NativeUtilitiesInitializer final : public ModuleInitializerOf<NativeUtilitiesSettings> {
public:
    static void ShowInsufficientFreeSpaceDialog(const NativeUtilitiesSettings& settings,
                                                engine::Callback<> onConfirm);

protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override;
};

} // namespace Plumo
