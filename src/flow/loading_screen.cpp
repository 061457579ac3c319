/*
 * Implements the plain loading screen and two variants, one with clips and one with a snapshot.
 * Show and Hide store the callback, mark the screen busy and start a sequence of virtual steps
 * that ends in OnShown or OnHidden. The plain screen goes through these steps at once, within the
 * call; the variants override some of them to wait for a timer or a routine before they go on.
 */
#include "flow/loading_screen.h"

#include "engine/animation/clip.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/render_texture.h"
#include "engine/graphics/renderer.h"
#include "engine/host/device.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "presentation/screen/camera_manager.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(LoadingScreen)
REGISTER_TYPE(AnimatedLoadingScreen)
REGISTER_TYPE(ScreenBufferLoadingScreen)

void LoadingScreen::Describe(Type<LoadingScreen>& type) {
    type.Field("m_DestroyOnHidden", &LoadingScreen::m_DestroyOnHidden);
    type.Field("m_DeactivateAfterLoading", &LoadingScreen::m_DeactivateAfterLoading);
}

void LoadingScreen::Show(Callback<> shown, const Table& parameters) {
    m_FlowParameters = parameters;
    m_ShowDelegate.Add(std::move(shown));
    Owner().SetActive(true);
    // Must come before the sequence starts: the plain screen reaches OnShown inside
    // StartShowSequence, and setting busy afterwards would leave it busy for good.
    SetBusy(true);
    StartShowSequence();
}

void LoadingScreen::OnShown() {
    SetBusy(false);
    // The list is emptied before the calls, so each callback runs once, and one that is added
    // during the calls is kept for the next time.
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
    // Unlike in OnShown, the callbacks run while the screen is still busy and active; deactivating
    // and destroying the owner come last.
    hidden();
    SetBusy(false);
    if (m_DeactivateAfterLoading) Owner().SetActive(false);
    if (m_DestroyOnHidden) Destroy(&Owner());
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

// The timer, not the clip, tells when a clip is over, so a missing clip goes the same way with a
// duration of 0.
void AnimatedLoadingScreen::PlayAnimation(const std::string& name) {
    m_CurrentAnimation = name;
    if (!m_Animation || !m_Animation->HasClip(name)) { // a missing clip counts as played
        m_AnimationTimer.Start(0);
        return;
    }
    m_Animation->Play(name);
    const ClipPlayer::State& state = (*m_Animation)[name];
    // A negative speed takes as long as a positive one: a clip of 2 seconds at speed -4 lasts 0.5.
    // Speed 0 would divide by zero and counts as played.
    m_AnimationTimer.Start(state.Speed != 0 ? state.Length() / std::abs(state.Speed) : 0);
}

void AnimatedLoadingScreen::OnAnimationTimerDone() {
    // The clip is recognised by its name alone, so the three names must differ: a loop named like
    // the first clip would call OnShown again after each round.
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
    // Starts the loop after the callbacks of Show have run. It repeats until the last clip takes
    // its place.
    PlayAnimation(m_LoopingAnimation);
}

void AnimatedLoadingScreen::StartHideSequence() { StartRoutine(WaitForLoops()); }

// Hide may come before the loop has run often enough. With a minimum of 1, a Hide during the first
// round waits for its end; one during the third starts the last clip at once, in the middle of the
// round.
engine::Routine AnimatedLoadingScreen::WaitForLoops() {
    while (m_NumberOfLoops < m_MinimumLoops) co_await NextFrame();
    OnHidingSequenceStarted();
}

// --- The snapshot

void ScreenBufferLoadingScreen::Describe(Type<ScreenBufferLoadingScreen>& type) {
    type.Inherits<LoadingScreen>();
    type.Requires<MeshRenderer>();
    type.Field("m_Mode", &ScreenBufferLoadingScreen::m_Mode);
    type.Field("m_TextureSize", &ScreenBufferLoadingScreen::m_TextureSize);
    type.Field("m_FadeDuration", &ScreenBufferLoadingScreen::m_FadeDuration);
}

// Nothing to show until a snapshot has been taken.
void ScreenBufferLoadingScreen::OnCreate() { FindComponent<MeshRenderer>()->SetEnabled(false); }

void ScreenBufferLoadingScreen::Show(Callback<> shown, const Table& parameters) {
    if (m_Mode == eMode::CAMERA)
        Drawing::Freeze(true);
    else
        CaptureScreen();
    // The picture must be taken first, because the base class calls `shown` within this call, and
    // the old view may be unloaded from then on.
    LoadingScreen::Show(std::move(shown), parameters);
}

void ScreenBufferLoadingScreen::CaptureScreen() {
    if (!Drawing::IsWatched()) return;
    std::vector<Camera*> cameras;
    for (Camera* camera : Camera::All())
        if (camera->IsActiveAndEnabled() && !camera->Target()) cameras.push_back(camera);
    // Cameras draw over one another in this order; those of equal order keep their sequence from
    // Camera::All().
    std::ranges::stable_sort(cameras, {}, &Camera::Order);
    const Camera* front = CameraManager::Instance().GUICamera();
    // Without a snapshot the mesh stays disabled, but Show goes on and still calls back.
    if (cameras.empty() || !front || Screen::Width() < 1 || Screen::Height() < 1) return;

    // Both sides must be at least 1: a size of 512 by 0 falls back to the screen's.
    const bool isSized = m_TextureSize.x >= 1 && m_TextureSize.y >= 1;
    const auto picture = isSized ? RenderTexture::Create(int(m_TextureSize.x), int(m_TextureSize.y))
                                 : RenderTexture::Create(Screen::Width(), Screen::Height());
    picture->Clear({0, 0, 0, 1});
    for (Camera* camera : cameras) {
        const Rect viewport = camera->Viewport(); // leave out the letterbox bars
        camera->SetViewport({0, 0, 1, 1});
        camera->SetTarget(picture);
        camera->Render();
        // Null is what it was before, since only cameras without a target were collected.
        camera->SetTarget(nullptr);
        camera->SetViewport(viewport);
    }
    MeshRenderer& renderer = *FindComponent<MeshRenderer>();
    renderer.SetSharedMaterial(Material::Create(Material::SPRITE, picture));
    renderer.SetEnabled(true);
    // Fills the view of the GUI camera, whose size is half its height: size 5 and aspect 1.5 give
    // a scale of 15 by 10.
    Owner().SetLocalScale({2 * front->Size() * front->Aspect(), 2 * front->Size(), 1});
}

void ScreenBufferLoadingScreen::StartHideSequence() { StartRoutine(FadeOut()); }

// With a duration of 0.5 and frames of 0.1 seconds, the alpha goes 1, 0.8, 0.6 and so on. A
// duration of 0 skips the loop, and with it the division.
engine::Routine ScreenBufferLoadingScreen::FadeOut() {
    float remaining = m_Mode == eMode::CAMERA ? 0 : m_FadeDuration;
    while (remaining > 0) {
        FindComponent<MeshRenderer>()->SetAlpha(remaining / m_FadeDuration);
        co_await NextFrame();
        remaining -= Clock::Delta();
    }
    OnHidingSequenceStarted();
}

void ScreenBufferLoadingScreen::OnHidden() {
    MeshRenderer& renderer = *FindComponent<MeshRenderer>();
    renderer.SetEnabled(false);
    renderer.SetSharedMaterial(nullptr);
    if (m_Mode == eMode::CAMERA) Drawing::Freeze(false);
    // Comes last, because it runs the callbacks and may destroy the owner; by then the material is
    // released and drawing goes on again.
    LoadingScreen::OnHidden();
}

void ScreenBufferLoadingScreen::OnDestroy() {
    // Covers a screen that is destroyed before it was hidden: drawing would otherwise stay frozen.
    if (m_Mode == eMode::CAMERA) Drawing::Freeze(false);
}

} // namespace Plumo
