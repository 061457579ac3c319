#pragma once
// Controls that the game itself can draw over a film, in the scene of the movie player's view. They react
// only while that view is on top.
#include "core/patterns/observer.h"
#include "presentation/touch/touch_components.h"
#include "presentation/widgets/ui_button.h"

namespace engine {
class Renderer;
class Texture;
} // namespace engine

namespace Plumo {

// Catches taps on the whole screen and shows or hides a button with them. Without a button, a tap ends the
// film.
class NativeMoviePlayerComponent : public Observer, public ITappable {
public:
    static void Describe(engine::Type<NativeMoviePlayerComponent>& type);

    bool IsButtonAlwaysVisible() const { return m_IsButtonAlwaysVisible; }
    void SetButtonAlwaysVisible(bool isVisible) { m_IsButtonAlwaysVisible = isVisible; }
    void SetShowButtonAtStart(bool isShown); // takes effect at once
    void InitSkipButton();
    void SetButtonVisiblility(bool state);

    bool OnTapped(const TouchEvent& evt) override;
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

protected:
    bool IsFired(const ISubject* subject, const engine::Value& args) const {
        return UIButtonExtensions::IsFired(m_Button.Get(), subject, args);
    }
    bool IsListening() const; // the film is on top
    void ToggleButton();

    engine::Ref<UIButton> m_Button;
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Lowest;
    bool m_IsButtonAlwaysVisible = false, m_ShowButtonAtStart = false;
    bool m_UseSkipButton = false, m_UseFullScreenTransparentButton = false;

private:
    std::unique_ptr<TappableComponent> m_TappableComponent;
};

// Its button calls the view's OnActionButtonFire.
class NativeMoviePlayerActionComponent final : public NativeMoviePlayerComponent {
public:
    void OnNotify(ISubject* subject, const engine::Value& args) override;
};

// Its button skips the film; a tap anywhere does too, if the scene says so.
class NativeMoviePlayerSkipComponent final : public NativeMoviePlayerComponent {
public:
    static void Describe(engine::Type<NativeMoviePlayerSkipComponent>& type);

    float SkipTimer() const { return m_SkipTimer; }
    void SetSkipTimer(float seconds) { m_SkipTimer = seconds; }
    void Skip(); // not before the timer has run out

    bool OnTapped(const TouchEvent& evt) override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnStart() override;
    void OnFrame() override;

private:
    engine::Ref<engine::SceneObject> m_LandscapeButtonAnchor, m_PortraitButtonAnchor;
    float m_SkipTimer = 0;
};

// A button that is drawn by two textures instead of an atlas.
class NativeMoviePlayerSkipButton final : public UIButton {
public:
    static constexpr const char* IDLE_TEXTURE = "SkipButton_Big";
    static constexpr const char* PUSHED_TEXTURE = "SkipButtonPushed_Big";

    void Init(bool isButtonVisible); // moves it back to its original place
    void OnCreate() override;
    void OnStart() override;
    bool OnButtonDown() override;
    void OnButtonUp() override;

private:
    void SetTexture(const std::shared_ptr<engine::Texture>& texture);

    engine::Ref<engine::Renderer> m_Renderer;
    std::shared_ptr<engine::Texture> m_IdleTexture, m_PushedTexture;
    bool m_IsButtonDown = false;
    engine::Vector3 m_DefaultLocalPosition{0}, m_DefaultLocalScale{1};
};

} // namespace Plumo
