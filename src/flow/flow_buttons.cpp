/*
 * Turns fired buttons into flow actions and runs the confirmation panel of the home and settings
 * buttons. A button does its own part and hands the call to its base class, which ends at the
 * action key. The panel has no state of its own here: IsOpen reads whether m_Confirm is active,
 * and SetOpen changes it.
 */
#include "flow/flow_buttons.h"

#include "engine/graphics/collider.h"
#include "engine/host/input.h"
#include "flow/fade_controller.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "media/vo_controller.h"
#include "presentation/touch/touch_manager.h"
#include "services/telemetry/event_catalogue.h"

namespace Plumo {

using namespace engine;

REGISTER_TYPE(ActionUIButton)
REGISTER_TYPE(CustomUIButton)
REGISTER_TYPE(ConfirmationHomeButton)

void ActionUIButton::OnButtonFire() {
    UIButton::OnButtonFire();
    if (!m_ActionKey.empty()) FlowManager::Instance().TriggerAction(m_ActionKey);
}

bool CustomUIButton::OnButtonDown() {
    NotifyObservers(eCustomState::DOWN);
    return ActionUIButton::OnButtonDown();
}

void CustomUIButton::OnButtonUp() {
    ActionUIButton::OnButtonUp();
    NotifyObservers(eCustomState::UP);
}

void CustomUIButton::OnButtonFire() {
    // Neither observers nor the flow hear of a FIRE during a screen fade, though DOWN and UP are
    // still sent. Without a FadeController in the scene nothing is held back.
    if (!FadeController::IsInstanceNull() && !FadeController::Instance().IsFadeCompleted()) return;
    NotifyObservers(eCustomState::FIRE);
    ActionUIButton::OnButtonFire();
}

void ConfirmationHomeButton::Describe(Type<ConfirmationHomeButton>& type) {
    type.Inherits<Observer>();
    type.Field("m_Confirm", &ConfirmationHomeButton::m_Confirm);
    type.Field("m_Home", &ConfirmationHomeButton::m_Home);
    type.Field("m_Closer", &ConfirmationHomeButton::m_Closer);
    type.Field("m_ButtonType", &ConfirmationHomeButton::m_ButtonType);
}

void ConfirmationHomeButton::SetOpen(bool isOpen) {
    if (m_Confirm) m_Confirm->SetActive(isOpen);
    // The home button's collider is off while the panel is open and must come back on when it
    // closes.
    if (Collider* collider = m_Home ? m_Home->FindComponent<Collider>() : nullptr)
        collider->SetEnabled(!isOpen);
}

void ConfirmationHomeButton::OnFrame() {
    // m_IsOnTop comes from the last OnLateFrame, so a key press that closes a pop-up in this frame
    // doesn't open the panel as well.
    if (m_ButtonType == eButtonType::HOME && m_IsOnTop && Input::WasPressed(eKey::ESCAPE)) SetOpen(!IsOpen());
    // The suspension holds for one frame, so it is renewed for as long as the panel is open.
    if (IsOpen()) VOController::Instance().SuspendThisFrame();
}

// Remembers whether this button's view was on top before a key press: with a pop-up above it, or during the closing
// fade, the back key isn't for this button.
void ConfirmationHomeButton::OnLateFrame() {
    const FlowManager& flow = FlowManager::Instance();
    const View* view = flow.CurrentView();
    // A current view in another scene than this button's lies above it. Without a current view
    // nothing covers it.
    const bool isCovered = view && view->Owner().GetScene() != Owner().GetScene();
    m_IsOnTop = !isCovered && !flow.IsBusy() && TouchManager::Instance().IsHandlingTouches();
}

void ConfirmationHomeButton::OnNotify(ISubject* subject, const Value& args) {
    Observer::OnNotify(subject, args);
    // Opening the panel isn't reported; telemetry gets only how it was answered.
    if (UIButtonExtensions::IsFired(m_Home.Get(), subject, args)) return HomeButtonClicked();
    const char* result = nullptr;
    if (UIButtonExtensions::IsFired(m_Closer.Get(), subject, args)) {
        CloseButtonClicked();
        result = "Cancel";
    } else if (m_Confirm &&
               UIButtonExtensions::IsFired(m_Confirm->FindInChildren<UIButton>(true), subject, args)) {
        result = "Success";
    }
    if (!result) return;
    const View* view = FlowManager::Instance().CurrentView();
    const std::string name = view ? view->Name() : std::string();
    if (m_ButtonType == eButtonType::HOME)
        Telemetry::InGameHome_Button(result, name);
    else
        Telemetry::ParentsCornersettings_Tapped(result, name);
}

} // namespace Plumo
