#pragma once
// The hub button's animations. An effect plays whenever the next icon is due, and calls ChangeIcon at a moment in which the
// change isn't noticed. A panel slides the button in and out, and an anchor keeps it in its corner.
#include "engine/animation/tween.h"
#include "other_games/button/hub_button.h"
#include "presentation/screen/screen_fit.h"
#include "presentation/widgets/ui_button.h"
#include "presentation/widgets/ui_panel.h"

namespace engine {
class ClipPlayer;
class ParticleBurst;
class Renderer;
} // namespace engine

namespace Plumo::PlumoNetwork::Hub::Button {

class PlumoNetworkHubButtonUIEffect : public engine::Component {
public:
    virtual void StartEffect() {}
    virtual void PlaySlideEffect() {}
    virtual void StopEffect(bool stopAnimation);
    virtual bool CanSwitchIcon() { return true; }
    virtual void ChangeIcon();

    void OnCreate() override; // derived classes call the base class first
    void OnDestroy() override { m_CurrentTween.Kill(); }

protected:
    engine::Tween m_CurrentTween;
    ButtonClock m_Clock;

private:
    engine::Ref<PlumoNetworkHubButton> m_PlumoNetworkHubButton; // on the same object
};

// --- Effects with animation clips: "In", "Out", "Idle_01" and "Idle_02"; the wave also "Still" and "ChangeIcons"

class PlumoNetworkHubButtonUIBlurbBalloon : public PlumoNetworkHubButtonUIEffect {
public:
    static void Describe(engine::Type<PlumoNetworkHubButtonUIBlurbBalloon>& type);
    void StartEffect() override;
    void PlaySlideEffect() override { StartRoutine(SlideIn()); }
    void StopEffect(bool stopAnimation) override;

protected:
    virtual engine::Routine ChangeIcons();
    virtual engine::Routine SlideIn();
    float Play(const char* clip); // returns its length
    engine::Ref<engine::ClipPlayer> m_Animation;
};

class PlumoNetworkHubButtonUIBlurbWave final : public PlumoNetworkHubButtonUIBlurbBalloon {
public:
    static void Describe(engine::Type<PlumoNetworkHubButtonUIBlurbWave>& type);
    void StopEffect(bool stopAnimation) override;

protected:
    engine::Routine ChangeIcons() override;
    engine::Routine SlideIn() override;

private:
    engine::Ref<engine::ParticleBurst> m_IntroSparkles;
};

// --- Effects with light: animate a property of the icon's material. The icon changes while the value is in a range, or when a
// slow frame has skipped that range.

class PlumoNetworkHubButtonUIShine : public PlumoNetworkHubButtonUIEffect {
public:
    static void Describe(engine::Type<PlumoNetworkHubButtonUIShine>& type);
    void StartEffect() override; // does nothing while the effect is running
    bool CanSwitchIcon() override;

protected:
    struct LightAnimation {
        const char* Property;
        float End, SwitchFrom, SwitchTo;
    };
    virtual LightAnimation GetAnimation() const { return {"_ShineLocation", 2, 1.1f, 1.2f}; }
    virtual void OnLightChanged() {}
    virtual void OnShineEnded() {}
    void SetLight(float light);
    engine::Routine Shine();

private:
    engine::Ref<engine::Renderer> m_Renderer;
    float m_ShiningTime = 0.5f;
    bool m_IsShinning = false;
    float m_ShineLerp = 0, m_PreviousLerp = 0;
};

class PlumoNetworkHubButtonUISparkle final : public PlumoNetworkHubButtonUIShine {
public:
    static void Describe(engine::Type<PlumoNetworkHubButtonUISparkle>& type);
    void StartEffect() override; // restarts a running effect

protected:
    LightAnimation GetAnimation() const override { return {"_FlashAmount", 0.7f, 0.6f, 0.7f}; }
    void OnLightChanged() override;
    void OnShineEnded() override { SetLight(0); }

private:
    engine::Ref<engine::ParticleBurst> m_SparkleParticleSystem;
};

// --- Effects with scale: the icon changes at the smallest scale

class PlumoNetworkHubButtonUISpinner : public PlumoNetworkHubButtonUIEffect {
public:
    static void Describe(engine::Type<PlumoNetworkHubButtonUISpinner>& type);
    void OnStart() override { m_OriginalScale = Owner().LocalScale(); }
    void StartEffect() override;
    void StopEffect(bool stopAnimation) override;
    bool CanSwitchIcon() override;

protected:
    virtual engine::Vector3 SmallestScale() const;
    virtual void OnShrunk();
    void ScaleTo(engine::Vector3 scale, engine::Callback<> then);
    void ScaleBack() { ScaleTo(m_OriginalScale, nullptr); }

    engine::Vector3 m_OriginalScale{1};
    float m_SpinScaleThreshold = 0.15f, m_Duration = 0.1f;

private:
    bool m_IsSpinning = false;
};

class PlumoNetworkHubButtonUIPunchScale final : public PlumoNetworkHubButtonUISpinner {
public:
    static void Describe(engine::Type<PlumoNetworkHubButtonUIPunchScale>& type);

protected:
    engine::Vector3 SmallestScale() const override { return engine::Vector3(m_SpinScaleThreshold); }
    void OnShrunk() override;

private:
    float m_MaxScaleUp = 0.3f;
};

// --- Panel, widget and anchor

class PlumoNetworkHubButtonUIPanel final : public UIPanel {
public:
    enum class eSlideAxis { HORIZONTAL, VERTICAL };
    static void Describe(engine::Type<PlumoNetworkHubButtonUIPanel>& type);

    using UIPanel::Hide;
    void Show(bool playSFX, bool canPause, bool useUnscaledTime) override;
    void Hide(bool playSFX, bool canPause, bool useUnscaledTime) override;
    void HideImmediate(bool stopAnimation) override;
    // Call this after moving the visible position. Keeps the hidden position along the axis of the slide.
    void KeepHiddenPosition(engine::Vector2 moved);

protected:
    void InterpolationCompleteDelegate(engine::SceneObject& panel) override;

private:
    eSlideAxis m_CustomSlideAxis = eSlideAxis::HORIZONTAL;
    engine::Ref<PlumoNetworkHubButton> m_PlumoNetworkHubButton;
};
ENUM_NAMES(PlumoNetworkHubButtonUIPanel::eSlideAxis, HORIZONTAL, VERTICAL)

// The widget. A tap opens the hub, unless an advertisement is about to be shown.
class PlumoNetworkHubButtonUI final : public UIButton {
public:
    void OnButtonFire() override;
};

// Moves the container so that a button of any size touches its corner or edge from inside.
class PlumoNetworkHubButtonUIAnchorScale final : public ScaleByDeviceScreenSize {
public:
    enum class eScreenPosition {
        TOP_LEFT,
        TOP_RIGHT,
        BOTTOM_RIGHT,
        BOTTOM_LEFT,
        RIGHT_EDGE,
        LEFT_EDGE,
        TOP_EDGE,
        BOTTOM_EDGE
    };
    static void Describe(engine::Type<PlumoNetworkHubButtonUIAnchorScale>& type);

protected:
    void UpdateScale() override;

private:
    void SetAnchorPoint();
    eScreenPosition m_ScreenPosition = eScreenPosition::BOTTOM_LEFT;
    engine::Ref<engine::SceneObject> m_PlumoNetworkHubButtonContainer, m_PlumoNetworkHubButtonTransform;
};
ENUM_NAMES(PlumoNetworkHubButtonUIAnchorScale::eScreenPosition, TOP_LEFT, TOP_RIGHT, BOTTOM_RIGHT,
           BOTTOM_LEFT, RIGHT_EDGE, LEFT_EDGE, TOP_EDGE, BOTTOM_EDGE)

} // namespace Plumo::PlumoNetwork::Hub::Button
