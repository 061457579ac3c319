/*
 * Asks the platform's permission class for the state of permissions and passes requests on to it,
 * keeping nothing itself.
 */
#include "platform/permissions.h"

#include "engine/platform_calls.h"

namespace Plumo {

static constexpr std::string_view CLASS = "com.Permissions.Permissions";

bool Permissions::AreRequiredPermissionsGranted() {
    return engine::CallPlatform(CLASS, "AreRequiredPermissionsGranted").As<bool>();
}

ePermissionStatus Permissions::GetDeviceStatus(eMediaType type) {
    const bool isGranted = engine::CallPlatform(CLASS, "CheckPermission", {int(type)}).As<bool>();
    // The platform says only yes or no, so a refusal can't be told from a permission that was
    // never asked for: both are UNKNOWN.
    return isGranted ? ePermissionStatus::GRANTED : ePermissionStatus::UNKNOWN;
}

void Permissions::RequestPermission(eMediaType type, const std::string& callbackObject,
                                    const std::string& callbackMethod) {
    engine::CallPlatform(CLASS, "RequestPermission", {int(type), callbackObject, callbackMethod});
}

} // namespace Plumo
