#pragma once
// Something to read, with a button. The keys are those of texts.
#include <string>

namespace Plumo::GenericFunctions {

void ShowMessageBox(const std::string& text);
void ShowLocalizedMessageBox(const std::string& key);
void ShowNoWifiPopup();
void ShowMicrophoneRestrictionPopUp(const std::string& key);
void ShowNativePopup(const std::string& titleKey, const std::string& messageKey,
                     const std::string& buttonKey = "CONFIRM_BUTTON_MSG"); // the phone's own
void ShowPhotoRestrictionPopup();

} // namespace Plumo::GenericFunctions
