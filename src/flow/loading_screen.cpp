#include "flow/loading_screen.h"

#include "engine/clip.h"
#include "engine/clip_player.h"
#include "engine/log.h"

#include <cmath>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(LoadingScreen)
REGISTER_TYPE(AnimatedLoadingScreen)

void LoadingScreen::Describe(Type<LoadingScreen>& type) {
    type.Field("m_DestroyOnHidden", &LoadingScreen::m_DestroyOnHidden);
    type.Field("m_DeactivateAfterLoading", &LoadingScreen::m_DeactivateAfterLoading);
}

void LoadingScreen::Show(Callback<> shown, const Table& parameters) {
    m_FlowParameters = parameters;
    m_ShowDelegate.Add(std::move(shown));
    Self().SetActive(true);
    SetBusy(true);
    StartShowSequence();
}

void LoadingScreen::OnShown() {
    SetBusy(false);
    Event<> shown = std::exchange(m_ShowDelegate, {});
    shown();
}

void LoadingScreen::Hide(Callback<> hidden) {
    m_HideDelegate.Add(std::move(hidden));
    SetBusy(true);
    StartHideSequence();
}

void LoadingScreen::OnHidden() {
    Event<> hidden = std::exchange(m_HideDelegate, {});
    hidden();
    SetBusy(false);
    if (m_DeactivateAfterLoading) Self().SetActive(false);
    if (m_DestroyOnHidden) Destroy(&Self());
}

void AnimatedLoadingScreen::Describe(Type<AnimatedLoadingScreen>& type) {
    type.Inherits<LoadingScreen>();
    type.Field("m_ShowAnimation", &AnimatedLoadingScreen::m_ShowAnimation);
    type.Field("m_HideAnimation", &AnimatedLoadingScreen::m_HideAnimation);
    type.Field("m_LoopingAnimation", &AnimatedLoadingScreen::m_LoopingAnimation);
    type.Field("m_MinimumLoops", &AnimatedLoadingScreen::m_MinimumLoops);
}

void AnimatedLoadingScreen::OnCreate() {
    m_Animation = FindInChildren<ClipPlayer>(true);
    if (!m_Animation) Log::Warning("The loading screen \"" + Name() + "\" has no clips to play");
    m_AnimationTimer.SetHandlingPauseManager(true);
    m_AnimationTimer.m_OnDone.Add(this, &AnimatedLoadingScreen::OnAnimationTimerDone);
}

void AnimatedLoadingScreen::PlayAnimation(const std::string& name) {
    m_CurrentAnimation = name;
    if (!m_Animation || !m_Animation->HasClip(name)) { // nobody waits for a clip that is not there
        m_AnimationTimer.Start(0);
        return;
    }
    m_Animation->Play(name);
    const ClipPlayer::State& state = (*m_Animation)[name];
    m_AnimationTimer.Start(state.Speed != 0 ? state.Length() / std::abs(state.Speed) : 0);
}

void AnimatedLoadingScreen::OnAnimationTimerDone() {
    if (m_CurrentAnimation == m_ShowAnimation) {
        OnShown();
    } else if (m_CurrentAnimation == m_HideAnimation) {
        OnHidden();
    } else if (m_CurrentAnimation == m_LoopingAnimation) {
        ++m_NumberOfLoops;
        m_AnimationTimer.Restart();
    }
}

void AnimatedLoadingScreen::StartShowSequence() {
    LoadingScreen::StartShowSequence();
    m_NumberOfLoops = 0;
}

void AnimatedLoadingScreen::OnShown() {
    LoadingScreen::OnShown();
    PlayAnimation(m_LoopingAnimation);
}

void AnimatedLoadingScreen::StartHideSequence() { StartRoutine(WaitForLoops()); }

engine::Routine AnimatedLoadingScreen::WaitForLoops() {
    while (m_NumberOfLoops < m_MinimumLoops) co_await NextFrame();
    OnHidingSequenceStarted();
}

} // namespace Plumo
