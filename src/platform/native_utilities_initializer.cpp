/*
 * Checks at start that the device has enough free space for the game. InitializeModule reports
 * success at once when it has; otherwise it shows an alert, and the failure is reported only when
 * the button of that alert is pressed. The limit and the keys of the texts come from the settings.
 */
#include "platform/native_utilities_initializer.h"

#include "engine/scene_object.h"
#include "platform/utils.h"
#include "shell/native_popup_proxy.h"

namespace Plumo {

REGISTER_TYPE(NativeUtilitiesSettings)
REGISTER_TYPE(NativeUtilitiesInitializer)

void NativeUtilitiesSettings::Describe(engine::Type<NativeUtilitiesSettings>& type) {
    type.Inherits<ModuleSettings>();
    type.Field("m_RequiredFreeSpace", &NativeUtilitiesSettings::m_RequiredFreeSpace);
    type.Field("m_StorageErrorButtonKey", &NativeUtilitiesSettings::m_StorageErrorButtonKey);
    type.Field("m_StorageErrorMessageKey", &NativeUtilitiesSettings::m_StorageErrorMessageKey);
    type.Field("m_StorageErrorTitleKey", &NativeUtilitiesSettings::m_StorageErrorTitleKey);
}

void NativeUtilitiesInitializer::InitializeModule() {
    // The limit itself is enough: with a limit of 100 bytes, 100 free bytes succeed and 99 bring
    // up the alert. A platform that gives no answer counts as 0 bytes.
    if (Utils::GetAvailableFreeSpace() >= m_Settings->m_RequiredFreeSpace) return OnSuccess();
    ShowInsufficientFreeSpaceDialog(*m_Settings, {this, &NativeUtilitiesInitializer::OnFailure});
}

void NativeUtilitiesInitializer::ShowInsufficientFreeSpaceDialog(const NativeUtilitiesSettings& settings,
                                                                 engine::Callback<> onConfirm) {
    auto& alert = engine::SceneObject::Create("NativePopupProxy").AddComponent<NativePopupProxy>();
    alert.Message = settings.m_StorageErrorMessageKey;
    alert.Title = settings.m_StorageErrorTitleKey;
    alert.SetButton(0, settings.m_StorageErrorButtonKey, std::move(onConfirm));
    alert.Show();
}

} // namespace Plumo
