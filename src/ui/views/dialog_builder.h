#pragma once
// A question or a message over the present screen:
//
//     DialogBuilder dialog;
//     dialog.IsLocalized = true;
//     dialog.MessageText = "QUIT_CONFIRMATION_MESSAGE";
//     dialog.ConfirmButtonText = "CONFIRM_BUTTON_MSG";
//     dialog.OnConfirmed([] { ... });
//     dialog.ShowDialog();
//
// A button is shown when it has a text or a handler. Pressing it doesn't close the dialog: the handler triggers
// "CLOSE". The builder may be destroyed after ShowDialog.
#include "engine/objects/value.h"

#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace engine {
class RectTransform;
}

namespace PlumoStudios::PlumoUI {

class PLUIStyleResource;

using DialogAction = std::function<void()>; // as the dialog's flow parameters hold it

class DialogBuilder {
public:
    engine::Ref<PLUIStyleResource> Style;
    bool IsBackgroundButtonEnabled = true, IsOverlayEnabled = true, IsCloseButtonActive = true;
    bool IsLocalized = false;       // the texts are keys
    bool IsInternetEnabled = false; // says so when the connection is lost, and can't be confirmed then
    std::string CancelButtonText, ConfirmButtonText, MessageText, ScrollMessageText, TitleText;
    int TextSizeOverride = -1;
    std::string FlowAction = "GO_TO_DIALOG_PROMPT";
    engine::Table FlowParameters; // override the parameters made from the other members

    void OnCancelled(DialogAction action) { m_Cancelled.push_back(std::move(action)); }
    void OnClosed(DialogAction action) { m_Closed.push_back(std::move(action)); }
    void OnConfirmed(DialogAction action) { m_Confirmed.push_back(std::move(action)); }
    void OnOpened(DialogAction action) { m_Opened.push_back(std::move(action)); }

    // Without a text or an action, or with a text that is there already, nothing is added.
    void AddButton(const std::string& text, DialogAction action);
    void AddContent(engine::RectTransform* content);

    void ShowDialog() const; // nothing without a flow
    engine::Table CreateFlowParameters() const;

private:
    using Actions = std::vector<DialogAction>;
    static engine::Value Combine(const Actions& actions);
    Actions m_Cancelled, m_Closed, m_Confirmed, m_Opened;
    engine::Table m_DynamicButtons;
    engine::List m_DynamicContent;
};

// Checks whether the internet can be reached, and shows a message if not.
namespace NetworkReachabilityDialog {
bool EvaluateConnectivity(const DialogAction& onNetworkReachable, DialogAction onNetworkUnreachable);
bool IsNetworkReachable();
void ShowNetworkUnreachable(DialogAction onClosed);
} // namespace NetworkReachabilityDialog

// "CLOSE", where there is a flow.
void TriggerCloseFlowAction();

} // namespace PlumoStudios::PlumoUI
