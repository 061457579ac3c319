#pragma once
// The game's sprite button. It has sprites for up, down and disabled, an icon that moves while pressed,
// sounds, and telemetry for taps. Observers are notified of ButtonDown, ButtonUp, ButtonFire and
// ButtonCancel:
//
//     void Menu::OnNotify(ISubject* subject, const Value& args) {
//         if (m_Play->IsFired(subject, args)) Start();
//     }
//
// Its object needs a collider. While the finger moves over a pressed button, ButtonDown is repeated at every
// move: the step buttons of a slider need that.
#include "engine/objects/event.h"
#include "media/sound_clip.h"
#include "presentation/touch/base_touchable.h"
#include "presentation/touch/touch_components.h"

#include <memory>
#include <string>
#include <string_view>

namespace Plumo {

class PlumoSprite;

class UIButton : public BaseTouchable, public IButton {
public:
    using ButtonState = ButtonComponent::ButtonState;

    static void Describe(engine::Type<UIButton>& type);

    engine::Event<> ButtonDownResponse, ButtonUpResponse, ButtonFiredResponse, ButtonCancelResponse;

    // The event that is being delivered; ButtonIdle at any other time.
    ButtonState State() const { return buttonCtrl ? buttonCtrl->m_ButtonState : ButtonState::ButtonIdle; }
    bool IsEnabled() const { return m_IsEnabled; } // whether it takes presses; not the component's switch
    virtual void SetEnabled(bool enabled);         // a press under way still ends in a fire or cancel
    int ButtonId() const { return m_UIButtonID; }
    void SetButtonId(int id) { m_UIButtonID = id; }
    const std::string& ActionKey() const { return m_ActionKey; }

    TouchHandler::Priority TouchPriority() const { return m_TouchPriority; }
    void SetTouchPriority(TouchHandler::Priority priority);
    TouchHandler* GetTouchHandler() const { return buttonCtrl ? &buttonCtrl->getTouchHandler() : nullptr; }
    float CancelThreshold() const { return m_CancelThreshold; }
    void SetCancelThreshold(float pixels);
    void SetSwallowsTouches(bool swallows);

    virtual void SwitchSprite(std::string_view name); // an empty name changes nothing
    virtual void SwitchIconSprite(std::string_view name);
    virtual void RefreshVisualStartState();
    void CancelButton() {
        if (buttonCtrl) buttonCtrl->Cancel();
    }

    // Whether a notification means this event of this button.
    bool IsFired(const ISubject* subject, const engine::Value& args) const;
    bool IsDown(const ISubject* subject, const engine::Value& args) const;
    bool IsUp(const ISubject* subject, const engine::Value& args) const;
    bool IsCanceled(const ISubject* subject, const engine::Value& args) const;

    // Without an argument it sends the button's state, and resets that to ButtonIdle.
    void NotifyObservers(const engine::Value& args = {}) override;

    // For the finger, and for code that presses the button itself.
    bool OnButtonDown() override;
    void OnButtonUp() override;
    void OnButtonFire() override;
    void OnButtonCancel() override;

    void OnCreate() override;
    void OnStart() override;

protected:
    virtual void PlayButtonFireSFX();

    std::unique_ptr<ButtonComponent> buttonCtrl;
    engine::Ref<PlumoSprite> m_Sprite; // the first on it or below it when not given
    engine::Ref<PlumoSprite> m_IconSprite;
    engine::Ref<engine::SceneObject> m_IconObject;
    bool m_IsEnabled = true;
    int m_UIButtonID = 0;
    SoundClip m_ButtonFireSFX, m_ButtonDownSFX;
    bool m_IsPlaySFXOneShot = true;
    bool m_TelemetryEnabled = false;
    bool m_MuteSFX = false;
    std::string m_ButtonUpSpriteName, m_ButtonDownSpriteName, m_ButtonDisableSpriteName;
    std::string m_IconEnableSpriteName, m_IconDisableSpriteName;
    engine::Vector3 m_IconObjectDownOffset{0};
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Lowest;
    bool m_SwallowsTouches = true;
    bool m_UseMultiTouches = true;
    bool m_CancelPreviousTouches = false;
    float m_CancelThreshold = 0; // in pixels; 0: no limit
    std::string m_ActionKey;     // of the flow, for action buttons

private:
    void RaiseEvent(ButtonState state, engine::Event<>& response);
    void PlaySound(const SoundClip& clip) const;
    void MoveIcon(bool isDown);

    engine::Vector3 m_IconObjectInitialPosition{0};
    bool m_IsPressed = false;
};

// The same tests for a button that may be missing.
namespace UIButtonExtensions {
inline bool IsFired(const UIButton* button, const ISubject* subject, const engine::Value& args) {
    return button && button->IsFired(subject, args);
}
inline bool IsDown(const UIButton* button, const ISubject* subject, const engine::Value& args) {
    return button && button->IsDown(subject, args);
}
inline bool IsUp(const UIButton* button, const ISubject* subject, const engine::Value& args) {
    return button && button->IsUp(subject, args);
}
inline bool IsCanceled(const UIButton* button, const ISubject* subject, const engine::Value& args) {
    return button && button->IsCanceled(subject, args);
}
} // namespace UIButtonExtensions

} // namespace Plumo
