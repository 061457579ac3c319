/*
 * Collects the texts, switches and handlers of a dialog and passes them as one table to a flow
 * action. DialogPromptView reads the table under the same keys, so a key has to change in both
 * places. Handlers of one event are joined into a single action that calls them in the order they
 * were added. The network functions at the end use the builder for a ready-made message.
 */
#include "ui/views/dialog_builder.h"

#include "engine/canvas/rect_transform.h"
#include "flow/flow_manager.h"
#include "platform/internet_reachability.h"
#include "ui/styles/style_resource.h"

namespace PlumoStudios::PlumoUI {

using engine::Value;

void TriggerCloseFlowAction() { Plumo::TriggerFlowAction(Plumo::FlowManager::FLOW_ACTION_CLOSE); }

void DialogBuilder::AddButton(const std::string& text, DialogAction action) {
    if (!text.empty() && action && !m_DynamicButtons.Contains(text))
        m_DynamicButtons[text] = Value::Record(std::move(action));
}

void DialogBuilder::AddContent(engine::RectTransform* content) {
    if (content) m_DynamicContent.push_back(content);
}

Value DialogBuilder::Combine(const Actions& actions) {
    // The lambda holds a copy of the list, so it doesn't need the builder. It is wrapped as
    // DialogAction because DialogPromptView::ActionOf asks for exactly that type.
    return Value::Record(DialogAction([actions] {
        for (const DialogAction& action : actions) action();
    }));
}

engine::Table DialogBuilder::CreateFlowParameters() const {
    engine::Table parameters;
    parameters["STYLE"] = Style;
    parameters["DYNAMIC_BUTTONS"] = m_DynamicButtons;
    parameters["DYNAMIC_CONTENT"] = m_DynamicContent;
    parameters["IS_BACKGROUND_BUTTON_ENABLED"] = IsBackgroundButtonEnabled;
    parameters["IS_OVERLAY_ENABLED"] = IsOverlayEnabled;
    parameters["IS_LOCALIZED"] = IsLocalized;
    parameters["IS_CLOSE_BUTTON_ACTIVE"] = IsCloseButtonActive;
    parameters["IS_INTERNET_ENABLED"] = IsInternetEnabled;
    // The lists are asked here because Combine returns a callable action even for an empty one.
    parameters["IS_CONFIRM_BUTTON_ENABLED"] = !m_Confirmed.empty() || !ConfirmButtonText.empty();
    parameters["IS_CANCEL_BUTTON_ENABLED"] = !m_Cancelled.empty() || !CancelButtonText.empty();
    parameters["CANCELLED_ACTION"] = Combine(m_Cancelled);
    parameters["CLOSED_ACTION"] = Combine(m_Closed);
    parameters["CONFIRMED_ACTION"] = Combine(m_Confirmed);
    parameters["OPENED_ACTION"] = Combine(m_Opened);
    parameters["NO_BUTTON"] = CancelButtonText;
    parameters["YES_BUTTON"] = ConfirmButtonText;
    parameters["MESSAGE"] = MessageText;
    parameters["SCROLLABLE_MESSAGE"] = ScrollMessageText;
    parameters["TITLE"] = TitleText;
    parameters["TEXT_SIZE_OVERRIDE"] = TextSizeOverride;
    // This comes last so that an entry replaces the one made above. A "YES_BUTTON" given here
    // changes the label but not IS_CONFIRM_BUTTON_ENABLED, which was already worked out from the
    // members.
    for (const auto& [key, value] : FlowParameters) parameters[key] = value;
    return parameters;
}

void DialogBuilder::ShowDialog() const { Plumo::TriggerFlowAction(FlowAction, CreateFlowParameters()); }

// --- The internet

bool NetworkReachabilityDialog::IsNetworkReachable() {
    return Plumo::PlumoInternetReachability::Instance().IsInternetReachable();
}

void NetworkReachabilityDialog::ShowNetworkUnreachable(DialogAction onClosed) {
    DialogBuilder dialog;
    dialog.IsLocalized = true;
    dialog.TitleText = "NO_INTERNET2_POPUP_MSG";
    dialog.MessageText = "NO_INTERNET2_POPUP_MSG_2";
    dialog.ConfirmButtonText = "CONFIRM_BUTTON_MSG";
    dialog.OnConfirmed(TriggerCloseFlowAction);
    // Combine's action calls its entries unchecked, so an empty function must not be added.
    if (onClosed) dialog.OnClosed(std::move(onClosed));
    dialog.ShowDialog();
}

// onNetworkReachable runs before this returns. onNetworkUnreachable is handed to the message as
// its closed handler, so it runs when that dialog closes.
bool NetworkReachabilityDialog::EvaluateConnectivity(const DialogAction& onNetworkReachable,
                                                     DialogAction onNetworkUnreachable) {
    if (IsNetworkReachable()) {
        if (onNetworkReachable) onNetworkReachable();
        return true;
    }
    ShowNetworkUnreachable(std::move(onNetworkUnreachable));
    return false;
}

} // namespace PlumoStudios::PlumoUI
