/*
 * Opens a localised dialog whose confirm button triggers the flow's close action, so a listener
 * can report something to the user without keeping any state or callback of its own.
 */
#include "shell/native_listener.h"

#include "ui/views/dialog_builder.h"

namespace PlumoStudios::NativeUtilities {

void NativeListener::BuildDialogBox(std::string confirmationButtonText, std::string message,
                                    bool isCloseButtonActive) {
    PlumoUI::DialogBuilder dialog;
    dialog.IsLocalized = true;
    dialog.MessageText = std::move(message);
    dialog.ConfirmButtonText = std::move(confirmationButtonText);
    dialog.IsCloseButtonActive = isCloseButtonActive;
    dialog.OnConfirmed(&PlumoUI::TriggerCloseFlowAction);
    dialog.ShowDialog();
}

} // namespace PlumoStudios::NativeUtilities
