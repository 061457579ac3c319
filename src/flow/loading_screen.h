#pragma once
// Covers the screen while views change. Show keeps it busy until it is fully shown, then calls back once; so
// does Hide.
#include "core/time/timer.h"
#include "engine/objects/component.h"
#include "engine/objects/event.h"
#include "engine/objects/value.h"

namespace engine {
class ClipPlayer;
class MeshRenderer;
} // namespace engine

namespace Plumo {

class LoadingScreen : public engine::Component {
public:
    static void Describe(engine::Type<LoadingScreen>& type);

    virtual bool IsBusy() const { return m_IsBusy; }
    virtual void SetBusy(bool isBusy) { m_IsBusy = isBusy; }
    bool DestroyOnHidden() const { return m_DestroyOnHidden; }

    virtual void Show(engine::Callback<> shown, const engine::Table& parameters);
    virtual void Hide(engine::Callback<> hidden);

protected:
    virtual void StartShowSequence() { OnShowSequenceStarted(); }
    virtual void OnShowSequenceStarted() { OnShown(); }
    virtual void StartHideSequence() { OnHidingSequenceStarted(); }
    virtual void OnHidingSequenceStarted() { OnHidden(); }
    virtual void OnShown();
    virtual void OnHidden();

    engine::Table m_FlowParameters;

private:
    bool m_DestroyOnHidden = false;
    bool m_DeactivateAfterLoading = true;
    bool m_IsBusy = false;
    engine::Event<> m_ShowDelegate, m_HideDelegate;
};

// An animated loading screen: one clip to appear, one that loops while the view loads, one to disappear. A
// missing clip counts as played.
class AnimatedLoadingScreen final : public LoadingScreen {
public:
    static void Describe(engine::Type<AnimatedLoadingScreen>& type);
    void OnCreate() override;
    void OnFrame() override { m_AnimationTimer.Update(); }

protected:
    void StartShowSequence() override;
    void OnShowSequenceStarted() override { PlayAnimation(m_ShowAnimation); }
    void StartHideSequence() override;
    void OnHidingSequenceStarted() override { PlayAnimation(m_HideAnimation); }
    void OnShown() override;

private:
    void PlayAnimation(const std::string& name);
    void OnAnimationTimerDone();
    engine::Routine WaitForLoops();

    std::string m_ShowAnimation = "Start", m_HideAnimation = "End", m_LoopingAnimation = "Cycle";
    int m_MinimumLoops = 1;
    engine::Ref<engine::ClipPlayer> m_Animation;
    Timer m_AnimationTimer;
    std::string m_CurrentAnimation;
    int m_NumberOfLoops = 0;
};

// Covers the screen with a snapshot of the old view, which fades out when the next view has loaded. The
// snapshot shows all cameras, so the old view can be unloaded; its texture is freed when it is hidden. The
// mode CAMERA needs no texture: the screen isn't redrawn meanwhile, and changes without a fade.
class ScreenBufferLoadingScreen final : public LoadingScreen {
public:
    enum class eMode { CAMERA, RENDER_TEXTURE };
    static void Describe(engine::Type<ScreenBufferLoadingScreen>& type);
    void OnCreate() override;
    void OnDestroy() override;
    void Show(engine::Callback<> shown, const engine::Table& parameters) override;

protected:
    void StartHideSequence() override;
    void OnHidden() override;

private:
    void CaptureScreen();
    engine::Routine FadeOut();

    eMode m_Mode = eMode::RENDER_TEXTURE;
    engine::Vector2 m_TextureSize{0}; // 0: the screen's
    float m_FadeDuration = 0;         // 0: no fade
};
ENUM_NAMES(ScreenBufferLoadingScreen::eMode, CAMERA, RENDER_TEXTURE)

} // namespace Plumo
