#pragma once
// The permissions that the user has given, as the phone reports them or as the game saved them.
//
//     Permissions::RequestPermission(eMediaType::MIC, Name(), "OnPermissionsComplete");
//
// The answer is a message to that object: "GRANTED", "DENIED" or "UNRESTRICTED".
#include "engine/objects/names.h"
#include "engine/objects/vectors.h"

#include <string>

namespace Plumo {

// The phone gets their numbers, and each saved status has its type's name in its key: never change them.
enum class eMediaType { CAMERA, MIC, CONTACTS, LOCATION, PHONE, SENSORS, SMS, STORAGE, PHOTO };
ENUM_NAMES(eMediaType, CAMERA, MIC, CONTACTS, LOCATION, PHONE, SENSORS, SMS, STORAGE, PHOTO)

enum class ePermissionStatus { UNRESTRICTED = -1, UNKNOWN, GRANTED, DENIED, RESTRICTED };
ENUM_NAMES(ePermissionStatus, UNRESTRICTED, UNKNOWN, GRANTED, DENIED, RESTRICTED)

namespace Permissions {

inline constexpr const char* GRANTED = "GRANTED";
inline constexpr const char* DENIED = "DENIED";
inline constexpr const char* UNRESTRICTED = "UNRESTRICTED";

// The bounds of the phone's permission dialog and of its OK button, in the world of the GUI camera.
inline const engine::Bounds NATIVE_POPUP_BOUNDS =
    engine::Bounds::Around({0.55f, 0.2f, 0}, {269.99f, 126.3f, 1});
inline const engine::Bounds NATIVE_OK_BUTTON_BOUNDS =
    engine::Bounds::Around({68.2f, -40.4f, 0}, {135.4f, 44.6f, 1});

bool AreRequiredPermissionsGranted();
ePermissionStatus GetDeviceStatus(eMediaType type); // GRANTED or UNKNOWN
// The status that the game saved last, also in an earlier run; UNKNOWN when there is none.
ePermissionStatus GetPlumoStatus(eMediaType type);
void SetPlumoStatus(eMediaType type, ePermissionStatus status);
void RequestPermission(eMediaType type, const std::string& callbackObject, const std::string& callbackMethod);

} // namespace Permissions
} // namespace Plumo
