#pragma once
// An on/off button, and a group of them of which one is on.
#include "media/sound_clip.h"
#include "presentation/touch/base_touchable.h"
#include "presentation/touch/touch_components.h"

#include <memory>
#include <string>
#include <vector>

namespace Plumo {

class PlumoAnimatedSprite;
class PlumoSprite;

// Observers are notified with the ButtonState of every press, release, fire and cancel. It can be touched from its
// first SetButtonOn on, or from its start.
class UIToggleButton : public BaseTouchable, public IButton {
public:
    using ButtonState = ButtonComponent::ButtonState;

    static void Describe(engine::Type<UIToggleButton>& type);

    int ButtonId() const { return m_UIButtonID; }
    bool IsButtonOn() const { return m_ButtonOn; }
    virtual void SetButtonOn(bool on);
    virtual void Initialize();
    virtual void CancelButton() {
        if (buttonCtrl) buttonCtrl->Cancel();
    }

    void NotifyObservers(const engine::Value& args = {}) override;
    bool OnButtonDown() override;
    void OnButtonUp() override;
    void OnButtonFire() override;
    void OnButtonCancel() override;
    void OnStart() override;

protected:
    int m_UIButtonID = 0;
    SoundClip m_ButtonFireSFX;   // when it turns on
    SoundClip m_ButtonIsDownSFX; // when it turns off
    int m_ButtonOnAnimationId = 0, m_ButtonOffAnimationId = 1;
    std::string m_ButtonOnSpriteName, m_ButtonOffSpriteName;
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Lowest;
    bool m_SwallowsTouches = true;
    bool m_UseMultiTouches = true;
    bool m_ButtonOn = true;
    engine::Ref<PlumoSprite> m_IconSprite;
    std::string m_ButtonOnIconSpriteName, m_ButtonOffIconSpriteName;
    bool m_UseButtonPressState = true;      // one that is off looks on while pressed
    bool m_SwitchIconOnButtonPress = false; // its icon too
    std::unique_ptr<ButtonComponent> buttonCtrl;
    engine::Ref<PlumoAnimatedSprite> m_AnimatedSprite; // shows the look in place of the sprite
    engine::Ref<PlumoSprite> m_Sprite;

private:
    void Show(bool on);
    void ShowIcon(bool on);
    void Preview(bool on);
    void RaiseEvent(ButtonState state);
};

// Keeps the last fired toggle on and the others off. Its observers are notified with that toggle's id.
class ToggleButtonGroup : public Subject, public IObserver {
public:
    static void Describe(engine::Type<ToggleButtonGroup>& type);

    int Priority() const { return m_Priority; } // for the owner's use
    void SetPriority(int priority) { m_Priority = priority; }
    void RegisterToggleBtnList();
    virtual void SetActiveButton(int id);

    void OnStart() override { RegisterToggleBtnList(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    std::vector<engine::Ref<UIToggleButton>> m_ToggleBtnList;
    int m_Priority = 0;
};

} // namespace Plumo
