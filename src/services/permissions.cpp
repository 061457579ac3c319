/*
 * Passes permission questions to a platform class and keeps a status of the game's own in the save
 * manager. The two aren't reconciled here: asking the device doesn't update the saved status.
 */
#include "services/permissions.h"

#include "engine/host/platform_calls.h"
#include "services/saving/save_manager.h"

namespace Plumo {

static constexpr std::string_view CLASS = "com.Permissions.Permissions";

bool Permissions::AreRequiredPermissionsGranted() {
    return engine::CallPlatform(CLASS, "AreRequiredPermissionsGranted").As<bool>();
}

ePermissionStatus Permissions::GetDeviceStatus(eMediaType type) {
    // The platform answers only yes or no, so a refusal can't be told from a question not yet
    // asked; both give UNKNOWN, not DENIED.
    const bool isGranted = engine::CallPlatform(CLASS, "CheckPermission", {int(type)}).As<bool>();
    return isGranted ? ePermissionStatus::GRANTED : ePermissionStatus::UNKNOWN;
}

// MIC gives "MIC_PLUMO_PERMISSION_STATUS".
static std::string StatusKey(eMediaType type) {
    return std::string(engine::NameOf(type)) + "_PLUMO_PERMISSION_STATUS";
}

ePermissionStatus Permissions::GetPlumoStatus(eMediaType type) {
    // The status is saved as its number, so the enumerators' values belong to the save format.
    return ePermissionStatus(
        SaveManager::Instance().Load(StatusKey(type), int32_t(ePermissionStatus::UNKNOWN)));
}

void Permissions::SetPlumoStatus(eMediaType type, ePermissionStatus status) {
    SaveManager::Instance().Save(StatusKey(type), int32_t(status));
}

void Permissions::RequestPermission(eMediaType type, const std::string& callbackObject,
                                    const std::string& callbackMethod) {
    engine::CallPlatform(CLASS, "RequestPermission", {int(type), callbackObject, callbackMethod});
}

} // namespace Plumo
