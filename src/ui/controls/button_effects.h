#pragma once
// Effects of a button, as small components on its object: a flow action, telemetry, a sound, a tint, a wobble. The
// remote configuration can change an effect by its id.
#include "media/sound_clip.h"
#include "ui/controls/plui_button.h"

#include <map>

namespace PlumoStudios::PlumoUI {

class PLUIImage;
class PlumoUIConfiguration;

class PLUIButtonEffect : public engine::Component {
public:
    static void Describe(engine::Type<PLUIButtonEffect>& type);
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

protected:
    virtual void OnButtonDeselected(IPLUIButton& button) {}
    virtual void OnButtonPressed(IPLUIButton& button) {}
    virtual void OnButtonReleased(IPLUIButton& button) {}
    virtual void OnButtonSelected(IPLUIButton& button) {}
    virtual void OnConfigurationUpdated(PlumoUIConfiguration* configuration) {}

    std::string m_ConfigID;
    engine::Ref<IPLUIButton> m_Button; // on the same object; may be missing
};

// Triggers an action of the flow when the button is released.
class FlowButtonEffect : public PLUIButtonEffect {
public:
    struct SerializeableKeyValuePair {
        static void Describe(engine::Type<SerializeableKeyValuePair>& type);
        std::string m_Key, m_Value;
    };
    static void Describe(engine::Type<FlowButtonEffect>& type);
    const std::string& Action() const { return m_Action; }
    void SetAction(std::string action) { m_Action = std::move(action); }
    static void TriggerFlowAction(const std::string& action,
                                  const std::vector<SerializeableKeyValuePair>& parameters);

protected:
    void OnButtonReleased(IPLUIButton& button) override;
    void OnConfigurationUpdated(PlumoUIConfiguration* configuration) override;

private:
    std::string m_Action;
    std::vector<SerializeableKeyValuePair> m_Parameters;
};

// "Settings_Credits_Released", for the events that content asks for.
class TelemetryButtonEffect : public PLUIButtonEffect {
public:
    static void Describe(engine::Type<TelemetryButtonEffect>& type);
    std::map<std::string, std::string>& Parameters() { return m_Parameters; }

protected:
    void OnButtonDeselected(IPLUIButton&) override {
        if (m_LogDeselectedEvent) LogEvent("Deselected");
    }
    void OnButtonPressed(IPLUIButton&) override {
        if (m_LogPressedEvent) LogEvent("Tapped");
    }
    void OnButtonReleased(IPLUIButton&) override {
        if (m_LogReleasedEvent) LogEvent("Released");
    }
    void OnButtonSelected(IPLUIButton&) override {
        if (m_LogSelectedEvent) LogEvent("Selected");
    }

private:
    void LogEvent(std::string_view eventTypeName);
    std::string m_EventName;
    bool m_LogDeselectedEvent = false, m_LogPressedEvent = false, m_LogReleasedEvent = false,
         m_LogSelectedEvent = false;
    bool m_IgnoreWhitelist = true;
    std::map<std::string, std::string> m_Parameters;
};

class SoundButtonEffect : public PLUIButtonEffect {
public:
    static void Describe(engine::Type<SoundButtonEffect>& type);

protected:
    void OnButtonPressed(IPLUIButton&) override { PlaySoundEffect(m_PressedSoundEffect); }
    void OnButtonReleased(IPLUIButton&) override { PlaySoundEffect(m_ReleasedSoundEffect); }

private:
    static void PlaySoundEffect(const Plumo::SoundClip& clip);
    Plumo::SoundClip m_PressedSoundEffect, m_ReleasedSoundEffect;
};

// Lightens a black picture while it is pressed.
class PressedButtonEffect : public PLUIButtonEffect {
public:
    static void Describe(engine::Type<PressedButtonEffect>& type);

protected:
    void OnButtonDeselected(IPLUIButton&) override { Restore(); }
    void OnButtonPressed(IPLUIButton& button) override;
    void OnButtonReleased(IPLUIButton&) override { Restore(); }

private:
    void Restore();
    engine::Ref<PLUIImage> m_PLUIImage;
    Color32 m_HighlightedColor{53, 53, 53, 255};
    Color m_PreviousColor;
};

// Shows another picture while it is pressed.
class PressedImageButtonEffect : public PLUIButtonEffect {
public:
    static void Describe(engine::Type<PressedImageButtonEffect>& type);
    void OnCreate() override;

protected:
    void OnButtonDeselected(IPLUIButton&) override { Show(m_OriginalSprite); }
    void OnButtonPressed(IPLUIButton&) override { Show(m_PressedSprite); }
    void OnButtonReleased(IPLUIButton&) override { Show(m_OriginalSprite); }

private:
    void Show(const std::shared_ptr<engine::Sprite>& sprite);
    engine::Ref<PLUIImage> m_Image;
    std::shared_ptr<engine::Texture> m_PressedImage;
    std::shared_ptr<engine::Sprite> m_PressedSprite, m_OriginalSprite;
};

// Wobbles while the button is selected. It starts disabled; the first key that moves the selection on a screen enables
// it.
class ShakeButtonEffect : public PLUIButtonEffect {
public:
    static void Describe(engine::Type<ShakeButtonEffect>& type);
    void Shake(bool enable);
    void OnCreate() override;
    void OnDisable() override;
    void OnFrame() override;

protected:
    void OnButtonDeselected(IPLUIButton&) override { Shake(false); }
    void OnButtonSelected(IPLUIButton&) override { Shake(true); }

private:
    float m_HorizontalShakeDistance = 2, m_HorizontalShakeMultiplier = 15;
    float m_VerticalShakeDistance = 2, m_VerticalShakeMultiplier = 15;
    engine::Vector3 m_InitialPosition{0}; // if not set, its position when it is selected
    engine::Vector3 m_Origin{0};
    float m_HorizontalShakeTimer = 0, m_VerticalShakeTimer = 0; // radians
    bool m_ShakeEnabled = false;
};

} // namespace PlumoStudios::PlumoUI
