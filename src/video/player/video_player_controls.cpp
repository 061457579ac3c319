/*
 * Passes touches on the film's buttons and slider on as events, and fades these controls in and
 * out. The button and slider components repeat the events of their widgets; VideoPlayerControls
 * turns those of the buttons into actions to skip, pause or resume, while the slider's are for
 * whoever asks for VideoSlider(). Show and Hide both work through Enable, and the m_Is...Enabled
 * flags tell Show what it may bring up, so they have to be set before it. Two timers, advanced in
 * OnFrame, call Show and Hide when their delays end.
 */
#include "video/player/video_player_controls.h"

#include "ui/controls/images.h"
#include "ui/controls/plui_button.h"
#include "ui/layout/screen.h"

namespace PlumoStudios::Videos::UI {

using namespace engine;

REGISTER_TYPE(VideoPlayerButton)
REGISTER_TYPE(VideoPlayerSlider)
REGISTER_TYPE(VideoPlayerControls)

// --- Single controls

void VideoPlayerControl::Describe(Type<VideoPlayerControl>& type) {
    type.Inherits<Component>();
    type.Field("m_GraphicFader", &VideoPlayerControl::m_GraphicFader);
}

// Only the fader is asked, and the control's object stays active. Without a fader the call does
// nothing, and the control looks as it did.
void VideoPlayerControl::SetEnabled(bool isEnabled) {
    if (!m_GraphicFader) return;
    if (isEnabled)
        m_GraphicFader->FadeIn();
    else
        m_GraphicFader->FadeOut();
}

void VideoPlayerButton::Describe(Type<VideoPlayerButton>& type) {
    type.Inherits<VideoPlayerControl>();
    type.Field("m_Button", &VideoPlayerButton::m_Button);
}

// Paired with OnDisable, which removes the same handler, so that enabling the button again doesn't
// make one release count twice.
void VideoPlayerButton::OnEnable() {
    if (m_Button) m_Button->Released.Add(this, &VideoPlayerButton::OnReleased);
}
void VideoPlayerButton::OnDisable() {
    if (m_Button) m_Button->Released.Remove(this, &VideoPlayerButton::OnReleased);
}

void VideoPlayerButton::SetSprites(const SpritePtr& idle, const SpritePtr& pressed) {
    if (m_Button) m_Button->SetSprites(idle, pressed);
}

void VideoPlayerSlider::Describe(Type<VideoPlayerSlider>& type) {
    type.Inherits<VideoPlayerControl>();
    type.Field("m_Slider", &VideoPlayerSlider::m_Slider);
}

void VideoPlayerSlider::OnEnable() {
    if (!m_Slider) return;
    m_Slider->DragStarted.Add(this, &VideoPlayerSlider::OnDragStarted);
    m_Slider->DragEnded.Add(this, &VideoPlayerSlider::OnDragEnded);
    m_Slider->ValueUpdated.Add(this, &VideoPlayerSlider::OnValueUpdated);
}
void VideoPlayerSlider::OnDisable() {
    if (!m_Slider) return;
    m_Slider->DragStarted.Remove(this, &VideoPlayerSlider::OnDragStarted);
    m_Slider->DragEnded.Remove(this, &VideoPlayerSlider::OnDragEnded);
    m_Slider->ValueUpdated.Remove(this, &VideoPlayerSlider::OnValueUpdated);
}

// Without a slider the value reads 0, the same as at the start of the film.
float VideoPlayerSlider::Value() const { return m_Slider ? m_Slider->Value() : 0; }
void VideoPlayerSlider::SetValue(float value) {
    if (m_Slider) m_Slider->SetValue(value);
}

void VideoPlayerSlider::SetSprites(const SpritePtr& handle, const SpritePtr& background,
                                   const SpritePtr& fill) {
    if (!m_Slider) return;
    m_Slider->SetHandleImage(handle);
    m_Slider->SetBackgroundImage(background);
    m_Slider->SetFillImage(fill);
}

// --- VideoPlayerControls

void VideoPlayerControls::Describe(Type<VideoPlayerControls>& type) {
    type.Inherits<Component>();
    type.Field("m_FullscreenButton", &VideoPlayerControls::m_FullscreenButton);
    type.Field("m_SkipButton", &VideoPlayerControls::m_SkipButton);
    type.Field("m_PauseButton", &VideoPlayerControls::m_PauseButton);
    type.Field("m_VideoSlider", &VideoPlayerControls::m_VideoSlider);
}

void VideoPlayerControls::OnCreate() {
    m_HideDelayTimer.m_OnDone.Add(this, &VideoPlayerControls::Hide);
    // Show has two overloads, so a lambda picks the one without a delay; Hide has just one and can
    // be named directly.
    m_ShowDelayTimer.m_OnDone.Add({this, [this] { Show(); }});
}

// Adds or removes the same three handlers, so OnEnable and OnDisable can't drift apart. The slider
// isn't among them: its events don't pass through this class.
void VideoPlayerControls::Listen(bool isListening) {
    if (m_FullscreenButton)
        m_FullscreenButton->Released.Listen(isListening,
                                            {this, &VideoPlayerControls::OnFullscreenButtonReleased});
    if (m_SkipButton)
        m_SkipButton->Released.Listen(isListening, {this, &VideoPlayerControls::OnSkipButtonReleased});
    if (m_PauseButton)
        m_PauseButton->Released.Listen(isListening, {this, &VideoPlayerControls::OnPauseButtonReleased});
}

void VideoPlayerControls::SetSkipButtonSprites(const SpritePtr& idle, const SpritePtr& pressed) {
    if (m_SkipButton) m_SkipButton->SetSprites(idle, pressed);
}
void VideoPlayerControls::SetPauseButtonSprites(const SpritePtr& idle, const SpritePtr& pressed) {
    // Kept as well as shown, since OnPauseButtonReleased needs them again when the film resumes.
    m_PauseSprites = {idle, pressed};
    if (m_PauseButton) m_PauseButton->SetSprites(idle, pressed);
}
void VideoPlayerControls::SetPlayButtonSprites(const SpritePtr& idle, const SpritePtr& pressed) {
    // Only stored: the button takes them at the next release that pauses, so they must be set
    // before that.
    m_PlaySprites = {idle, pressed};
}

void VideoPlayerControls::SetSliderRatio(float ratio) {
    if (m_VideoSlider) m_VideoSlider->SetValue(ratio);
}

void VideoPlayerControls::SetFullscreenButtonActive(bool isActive) {
    // Switches the button's whole object on or off, where Enable only fades the other controls.
    if (m_FullscreenButton) m_FullscreenButton->Owner().SetActive(isActive);
}

void VideoPlayerControls::OnFrame() {
    // The hide timer goes first, so when the show timer ends and Show starts the hide delay, that
    // delay gets its first update in the next frame.
    m_HideDelayTimer.Update();
    m_ShowDelayTimer.Update();
}

// The fullscreen button is left out on purpose: it has to catch the touch that brings the others
// back.
void VideoPlayerControls::Enable(bool hasSkip, bool hasPause, bool hasSlider) {
    if (m_SkipButton) m_SkipButton->SetEnabled(hasSkip);
    if (m_PauseButton) m_PauseButton->SetEnabled(hasPause);
    if (m_VideoSlider) m_VideoSlider->SetEnabled(hasSlider);
}

void VideoPlayerControls::Show() {
    m_AreControlsVisible = true;
    Enable(m_IsSkipButtonEnabled, m_IsPauseButtonEnabled, m_IsVideoSliderEnabled);
    // With a delay of 0 or less no timer starts here, and the controls stay until something calls
    // Hide.
    if (m_AutoHideDelay > 0) m_HideDelayTimer.Start(m_AutoHideDelay);
}

void VideoPlayerControls::Show(float delay) {
    if (delay > 0)
        m_ShowDelayTimer.Start(delay);
    else
        Show();
}

void VideoPlayerControls::Hide() {
    // The m_Is...Enabled flags are left alone, so the next Show brings back the same controls.
    m_AreControlsVisible = false;
    Enable(false, false, false);
}

void VideoPlayerControls::OnFullscreenButtonReleased() {
    // A touch first reveals hidden controls, and skips only when they are already visible. If none
    // of the three is enabled there is nothing to reveal, and the first touch skips at once,
    // provided the fullscreen button may do so.
    if (!m_AreControlsVisible &&
        (m_IsSkipButtonEnabled || m_IsPauseButtonEnabled || m_IsVideoSliderEnabled)) {
        // With a show delay of 3 s and a touch at 1 s, the timer would otherwise call Show again
        // at 3 s and start the hide delay anew.
        m_ShowDelayTimer.Stop();
        Show();
    } else if (m_IsFullscreenButtonEnabled) {
        SkipAction();
    }
}

void VideoPlayerControls::OnPauseButtonReleased() {
    // m_IsPaused still holds the state before this release: false means that the film was running
    // and now pauses, so the button takes the play sprites.
    const ButtonSprites& sprites = m_IsPaused ? m_PauseSprites : m_PlaySprites;
    if (m_PauseButton) m_PauseButton->SetSprites(sprites.Idle, sprites.Pressed);
    m_IsPaused = !m_IsPaused;
    if (m_IsPaused)
        PauseAction();
    else
        ResumeAction();
}

} // namespace PlumoStudios::Videos::UI
