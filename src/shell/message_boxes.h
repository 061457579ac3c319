#pragma once
// Message boxes with a text and a button. Keys are those of localised texts.
#include <string>

namespace Plumo::GenericFunctions {

void ShowMessageBox(const std::string& text);
void ShowLocalizedMessageBox(const std::string& key);
void ShowNoWifiPopup();
void ShowMicrophoneRestrictionPopUp(const std::string& key);
void ShowNativePopup(const std::string& titleKey, const std::string& messageKey,
                     const std::string& buttonKey = "CONFIRM_BUTTON_MSG"); // a native alert
void ShowPhotoRestrictionPopup();

} // namespace Plumo::GenericFunctions
