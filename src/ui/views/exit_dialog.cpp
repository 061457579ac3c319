// Asks before the phone's back key leaves the game.
#include "core/time/delay_call.h"
#include "engine/objects/runtime.h"
#include "flow/flow_manager.h"
#include "ui/views/dialog_builder.h"

namespace PlumoStudios::PlumoUI {

using Plumo::FlowManager;

static void ShowExitDialog() {
    DialogBuilder dialog;
    // The three texts below are keys to look up, not words to show, so this flag has to be set
    // with them.
    dialog.IsLocalized = true;
    dialog.MessageText = "QUIT_CONFIRMATION_MESSAGE";
    dialog.ConfirmButtonText = "CONFIRM_BUTTON_MSG";
    dialog.CancelButtonText = "CANCEL_BUTTON_MSG";
    dialog.OnConfirmed([] {
        // Confirming closes the flow first. The exit follows EXIT_DELAY later through a delayed
        // call, so the two don't happen in the same step.
        TriggerCloseFlowAction();
        Plumo::DelayCall::BySeconds(FlowManager::EXIT_DELAY, &FlowManager::ExitToHomeScreen, "");
    });
    dialog.OnCancelled(TriggerCloseFlowAction);
    dialog.ShowDialog();
}
LOAD_HOOK(0, [] { FlowManager::OnExitRequested.Add(&ShowExitDialog); })

} // namespace PlumoStudios::PlumoUI
