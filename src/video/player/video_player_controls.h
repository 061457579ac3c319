#pragma once
// The controls over a film: an invisible button as large as the screen, buttons to skip and pause, and a slider to seek
// with. They appear with a touch and fade out when they aren't used. They only raise events; the view acts on them.
#include "core/time/timer.h"
#include "engine/graphics/sprite.h"
#include "engine/objects/component.h"

namespace engine {
struct Pointer;
}

namespace PlumoStudios::PlumoUI {
class GraphicFader;
class IPLUIButton;
class PLUIButton;
class PLUISlider;
} // namespace PlumoStudios::PlumoUI

namespace PlumoStudios::Videos::UI {

using SpritePtr = std::shared_ptr<engine::Sprite>;

class VideoPlayerControl : public engine::Component {
public:
    static void Describe(engine::Type<VideoPlayerControl>& type);
    void SetEnabled(bool isEnabled); // fades in or out

private:
    engine::Ref<PlumoUI::GraphicFader> m_GraphicFader;
};

class VideoPlayerButton final : public VideoPlayerControl {
public:
    static void Describe(engine::Type<VideoPlayerButton>& type);
    engine::Event<> Released;
    void SetSprites(const SpritePtr& idle, const SpritePtr& pressed); // null keeps the present one

    void OnEnable() override;
    void OnDisable() override;

private:
    void OnReleased(PlumoUI::IPLUIButton&) { Released(); }
    engine::Ref<PlumoUI::PLUIButton> m_Button;
};

class VideoPlayerSlider final : public VideoPlayerControl {
public:
    static void Describe(engine::Type<VideoPlayerSlider>& type);
    engine::Event<> DragStarted, DragEnded;
    engine::Event<float> ValueUpdated;
    float Value() const;
    void SetValue(float value);
    void SetSprites(const SpritePtr& handle, const SpritePtr& background, const SpritePtr& fill);

    void OnEnable() override;
    void OnDisable() override;

private:
    void OnDragStarted(const engine::Pointer&) { DragStarted(); }
    void OnDragEnded(const engine::Pointer&) { DragEnded(); }
    void OnValueUpdated(float value) { ValueUpdated(value); }
    engine::Ref<PlumoUI::PLUISlider> m_Slider;
};

class VideoPlayerControls final : public engine::Component {
public:
    static void Describe(engine::Type<VideoPlayerControls>& type);

    engine::Event<> SkipAction, PauseAction, ResumeAction;

    // --- Which controls are enabled, and their sprites
    bool m_IsFullscreenButtonEnabled = false; // a touch anywhere may skip
    bool m_IsSkipButtonEnabled = false, m_IsPauseButtonEnabled = false, m_IsVideoSliderEnabled = false;
    float m_AutoHideDelay = 3; // seconds; 0: they stay
    void SetSkipButtonSprites(const SpritePtr& idle, const SpritePtr& pressed);
    void SetPauseButtonSprites(const SpritePtr& idle, const SpritePtr& pressed);
    // What the pause button shows while paused.
    void SetPlayButtonSprites(const SpritePtr& idle, const SpritePtr& pressed);
    VideoPlayerSlider* VideoSlider() const { return m_VideoSlider.Get(); }
    void SetSliderRatio(float ratio);

    void Show();
    void Show(float delay);
    void Hide();
    void PauseHideDelayTimer() { m_HideDelayTimer.Pause(); }
    void ResumeHideDelayTimer() {
        if (m_AutoHideDelay > 0) m_HideDelayTimer.Resume(); // a timer that never ran would end at once
    }
    void SetFullscreenButtonActive(bool isActive);

    void OnCreate() override;
    void OnEnable() override { Listen(true); }
    void OnDisable() override { Listen(false); }
    void OnFrame() override;

private:
    void Listen(bool isListening);
    struct ButtonSprites {
        SpritePtr Idle, Pressed;
    };
    void Enable(bool hasSkip, bool hasPause, bool hasSlider);
    void OnFullscreenButtonReleased();
    void OnSkipButtonReleased() { SkipAction(); }
    void OnPauseButtonReleased();

    engine::Ref<VideoPlayerButton> m_FullscreenButton, m_SkipButton, m_PauseButton;
    engine::Ref<VideoPlayerSlider> m_VideoSlider;
    Plumo::Timer m_HideDelayTimer, m_ShowDelayTimer;
    bool m_AreControlsVisible = false, m_IsPaused = false;
    ButtonSprites m_PauseSprites, m_PlaySprites;
};

} // namespace PlumoStudios::Videos::UI
