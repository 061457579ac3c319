#pragma once
// The button that shows the icons of the maker's other apps in turn. It slides in. When the next icon is due, an effect plays,
// which sends SWITCH_ICON at the moment for the change. With some cycle types, the next button continues with the current app.
//
//     CycleIcons:  show the icon → wait → choose the next one → start the effect → SWITCH_ICON → CycleIcons
#include "engine/objects/component.h"
#include "engine/objects/event.h"
#include "engine/objects/routine.h"
#include "engine/objects/runtime_scoped.h"
#include "other_games/button/hub_button_configuration.h"
#include "user/hardware_settings.h"

#include <memory>
#include <string>

namespace engine {
class Collider;
class Material;
class Renderer;
class Texture;
} // namespace engine

namespace Plumo {
class UIButton;
}

namespace Plumo::PlumoNetwork::Hub::Button {

class PlumoNetworkHubButtonUIEffect;
class PlumoNetworkHubButtonUIPanel;

struct PlumoNetworkHubButtonService {
    enum class ePlumoNetworkHubButtonStatus {
        UNKOWN,
        DISPLAYED,
        HIDDEN,
        WILL_DISPLAY,
        SLIDING_OUT,
        SLIDING_IN,
        ACTIVE,
        IN_ACTIVE, // the widget is disabled
        INTERNAL_ERROR,
        NO_APP_ICONS_FOUND,
        SWITCH_ICON
    };
};
using eStatus = PlumoNetworkHubButtonService::ePlumoNetworkHubButtonStatus;

// The clock of the button and its effects: unscaled time if the manager is configured so, else the game's. A coroutine waits
// with
//
//     co_await m_Clock.WaitForSeconds(2);
class ButtonClock final : public engine::Object, public engine::IWaitable {
public:
    static bool IsUnscaled();
    static float Delta();
    engine::Wait WaitForSeconds(float duration); // one at a time
    bool IsWaiting() override;

private:
    double m_Until = 0;
};

class PlumoNetworkHubButton : public engine::Component {
public:
    static constexpr const char* TELEMETRY_MORE_APPS_BUTTON_SERVED = "PlumoNetworkHubButton.ButtonServed";
    static constexpr const char* APP_POSITION_SAVE_KEY = "PlumoNetworkHubButtonAppPosition";

    static void Describe(engine::Type<PlumoNetworkHubButton>& type);

    // Call this once after creating the button. Moves its visible position inward, but not the hidden one.
    void InitializeButton(const LocationEntry& entry, const std::string& location);
    void ShowButton(); // restarts the cycle of icons and slides in
    void Show();
    void Hide();
    void HideImmediately();
    void CleanUp(); // stops changing icons

    const std::string& LocationName() const { return m_LocationName; }
    bool IsVisible() const { return m_IsVisible; } // fully slid in
    void SetVisible(bool isVisible);               // only a visible button accepts presses
    UIButton* Widget() const { return m_Button.Get(); }
    engine::Collider* ButtonCollider() const { return m_ButtonCollider.Get(); }
    eStatus CurrentStatus() const { return m_Status; }
    void SetCurrentStatus(eStatus status);
    engine::Event<eStatus> StatusChanged; // also raised if the status stays the same
    std::string GetCurrentImage() const;  // the app whose icon is shown; empty without one

    static float ScreenScale() { return float(PlumoNetworkHardwareSettings::ScreenScale()); }
    static engine::Vector3 GetButtonResolution();
    static void SetTextures(engine::Material* material, std::shared_ptr<engine::Texture> texture,
                            std::shared_ptr<engine::Texture> mask, std::shared_ptr<engine::Texture> outline);

    void OnQuit() override { SaveCycleSettings(); }
    void OnDestroy() override;

private:
    engine::Routine CycleIcons();
    void RestartCycle();
    void StartAnimation();
    void LoadCycleSettings();
    void SaveCycleSettings();
    void SetNextImageIndex();
    bool CanBePressed() const;

    engine::Ref<UIButton> m_Button;
    engine::Ref<engine::Collider> m_ButtonCollider;
    engine::Ref<PlumoNetworkHubButtonUIPanel> m_PlumoNetworkHubButtonUIPanel;
    engine::Ref<PlumoNetworkHubButtonUIEffect> m_PlumoNetworkHubButtonUIEffect;
    engine::Ref<engine::Renderer> m_ButtonRenderer; // without one, the widget's renderer is used

    ButtonClock m_Clock;
    std::string m_LocationName;
    LocationEntry m_LocationEntry;
    eStatus m_Status = eStatus::UNKOWN;
    bool m_IsVisible = true, m_IsAnimating = false, m_InitialWaitDone = false;
    PlumoNetworkHubCycle::eType m_CycleType = PlumoNetworkHubCycle::eType::NoCycle;
    inline static engine::RuntimeScoped<int> m_CurrentImageIndex; // shared by all buttons
};
ENUM_NAMES(PlumoNetworkHubButtonService::ePlumoNetworkHubButtonStatus, UNKOWN, DISPLAYED, HIDDEN,
           WILL_DISPLAY, SLIDING_OUT, SLIDING_IN, ACTIVE, IN_ACTIVE, INTERNAL_ERROR, NO_APP_ICONS_FOUND,
           SWITCH_ICON)

} // namespace Plumo::PlumoNetwork::Hub::Button
