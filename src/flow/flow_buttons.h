#pragma once
// Buttons that trigger actions of the flow.
#include "core/patterns/observer.h"
#include "presentation/widgets/ui_button.h"

namespace Plumo {

// Triggers its m_ActionKey when it is fired.
class ActionUIButton : public UIButton {
public:
    static void Describe(engine::Type<ActionUIButton>& type) { type.Inherits<UIButton>(); }
    void OnButtonFire() override;
};

// Notifies its observers with its own DOWN, UP and FIRE, and ignores touches while the screen fades.
class CustomUIButton : public ActionUIButton {
public:
    enum class eCustomState { DOWN, UP, FIRE };
    bool OnButtonDown() override;
    void OnButtonUp() override;
    void OnButtonFire() override;
};
ENUM_NAMES(CustomUIButton::eCustomState, DOWN, UP, FIRE)

// A home or settings button that asks for confirmation: it opens a panel with a button that confirms and one that closes
// the panel. The back key does the same as the home button.
class ConfirmationHomeButton final : public Observer {
public:
    enum class eButtonType { HOME, SETTING };
    static void Describe(engine::Type<ConfirmationHomeButton>& type);
    void HomeButtonClicked() { SetOpen(true); }
    void CloseButtonClicked() { SetOpen(false); }
    bool IsOpen() const { return m_Confirm && m_Confirm->IsActiveSelf(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnFrame() override;
    void OnLateFrame() override;

private:
    void SetOpen(bool isOpen);

    engine::Ref<engine::SceneObject> m_Confirm; // the panel, with the button that confirms
    engine::Ref<UIButton> m_Home, m_Closer;
    eButtonType m_ButtonType = eButtonType::HOME;
    bool m_IsOnTop = false; // at the end of the last frame
};
ENUM_NAMES(ConfirmationHomeButton::eButtonType, HOME, SETTING)

} // namespace Plumo
