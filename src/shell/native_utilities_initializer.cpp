/*
 * Checks free storage at start-up and reports the module's success or failure. With enough space,
 * InitializeModule creates the attribution listener if the settings want it and succeeds at once.
 * Otherwise it hands OnFailure to the alert as a button action, so the result comes only when that
 * button is pressed.
 */
#include "shell/native_utilities_initializer.h"

#include "engine/objects/scene_object.h"
#include "localization/localized_text_utility.h"
#include "platform/utils.h"
#include "shell/native_popup_proxy.h"
#include "user/search_ad_attribution.h"

namespace Plumo {

using PlumoNetwork::Telemetry::SearchAdAttributionDetailsListener;

REGISTER_TYPE(NativeUtilitiesSettings)
REGISTER_TYPE(NativeUtilitiesInitializer)

void NativeUtilitiesSettings::Describe(engine::Type<NativeUtilitiesSettings>& type) {
    type.Inherits<ModuleSettings>();
    type.Field("m_IsSearchAdAttributionEnabled", &NativeUtilitiesSettings::m_IsSearchAdAttributionEnabled);
    type.Field("m_RequiredFreeSpace", &NativeUtilitiesSettings::m_RequiredFreeSpace);
    type.Field("m_StorageErrorButtonKey", &NativeUtilitiesSettings::m_StorageErrorButtonKey);
    type.Field("m_StorageErrorMessageKey", &NativeUtilitiesSettings::m_StorageErrorMessageKey);
    type.Field("m_StorageErrorTitleKey", &NativeUtilitiesSettings::m_StorageErrorTitleKey);
}

void NativeUtilitiesInitializer::InitializeModule() {
    // Exactly the required amount is enough: with 1000 required, 999 shows the alert and 1000
    // passes.
    if (Utils::GetAvailableFreeSpace() < m_Settings->m_RequiredFreeSpace)
        return ShowInsufficientFreeSpaceDialog(*m_Settings, {this, &NativeUtilitiesInitializer::OnFailure});
    if (m_Settings->m_IsSearchAdAttributionEnabled) SearchAdAttributionDetailsListener::PrewarmInstance();
    OnSuccess();
}

bool NativeUtilitiesInitializer::IsModuleInitialized() const {
    return !SearchAdAttributionDetailsListener::IsInstanceNull();
}

void NativeUtilitiesInitializer::ShowInsufficientFreeSpaceDialog(const NativeUtilitiesSettings& settings,
                                                                 engine::Callback<> onConfirm) {
    // The alert gets a new object of its own because NativePopupProxy destroys its owner when a
    // button is pressed.
    auto& alert = engine::SceneObject::Create("NativePopupProxy").AddComponent<NativePopupProxy>();
    const auto textOf = [](const std::string& key) {
        return LocalizedTextUtility::GetLocalizedText(key, key);
    };
    alert.Message = textOf(settings.m_StorageErrorMessageKey);
    alert.Title = textOf(settings.m_StorageErrorTitleKey);
    // Has to come before Show, which does nothing without button 0.
    alert.SetButton(0, textOf(settings.m_StorageErrorButtonKey), std::move(onConfirm));
    alert.Show();
}

} // namespace Plumo
