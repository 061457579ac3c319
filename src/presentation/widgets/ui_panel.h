#pragma once
// A panel that slides between its place and a hidden one.
#include "core/patterns/observer.h"
#include "media/sound_clip.h"
#include "presentation/animation/interpolation_animation.h"

namespace Plumo {

class UIPanel : public Observer {
public:
    using PanelAnimationCompleteDelegate = engine::Callback<bool>; // whether it is hidden

    static void Describe(engine::Type<UIPanel>& type);

    bool IsHidden() const { return m_IsHidden; } // or on its way there
    // Called at the end of each slide, also when another slide interrupts it.
    const PanelAnimationCompleteDelegate& PanelAnimationComplete() const {
        return m_PanelAnimationCompleteDelegate;
    }
    void SetPanelAnimationComplete(PanelAnimationCompleteDelegate callback) {
        m_PanelAnimationCompleteDelegate = std::move(callback);
    }

    void SetAnimationDuration(float seconds) { m_AnimationDuration = seconds; }
    engine::Vector3 HiddenPositionDiff() const { return m_HiddenPositionDiff; }
    void SetHiddenPositionDiff(engine::Vector3 difference) { m_HiddenPositionDiff = difference; }

    virtual void Show(bool playSFX = true, bool canPause = true, bool useUnscaledTime = false);
    virtual void Hide(bool playSFX = true, bool canPause = true, bool useUnscaledTime = false);
    virtual void Hide(float duration, bool playSFX, bool canPause, bool useUnscaledTime);
    virtual void HideImmediate(bool stopAnimation);
    void Toggle(bool display) { display ? Show() : Hide(); }
    virtual void Initialize();

    void OnStart() override;

protected:
    virtual void InterpolationCompleteDelegate(engine::SceneObject& panel);

    engine::Vector3 m_HiddenPositionDiff{0}; // from the displayed place
    float m_AnimationDuration = 0.3f;
    bool m_IsLocal = true;
    bool m_HideOnStart = false;   // stands displayed in the scene and hides when it starts
    bool m_HiddenAtStart = false; // stands hidden in the scene
    SoundClip m_SFXShow, m_SFXHide;
    InterpolationAnimation::EaseInOutType m_EaseType = InterpolationAnimation::EaseInOutType::Quad;

private:
    void Animate(engine::Vector3 target, float duration, bool canPause, bool useUnscaledTime);
    void Place(engine::Vector3 position);

    PanelAnimationCompleteDelegate m_PanelAnimationCompleteDelegate;
    engine::Vector3 m_DisplayedPosition{0};
    engine::Ref<InterpolationAnimation> m_CurrentAnimation;
    bool m_IsInitialized = false;
    bool m_IsHidden = false;
};

} // namespace Plumo
