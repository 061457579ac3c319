#pragma once
// The drawer's view: a tray that slides in from the lower or upper edge of the screen, a tab that opens it again, and a label
// that marks it as advertising. Its logic is in CrossPromoController.
#include "core/patterns/observer.h"
#include "core/time/timer.h"
#include "other_games/drawer/drawer_configuration.h"
#include "presentation/screen/screen_fit.h"

namespace engine {
class MeshRenderer;
}

namespace Plumo {
class LocalizedText;
class UIButton;
class UIPanel;
} // namespace Plumo

namespace Plumo::CrossPromo {

// Keeps its position on the screen although its parent is scaled. While disabled, it moves only when Refresh is called.
class ResettableRepositionToResizeCam final : public RepositionToResizeCam {
public:
    // Its position on a screen of the default size.
    const engine::Vector3& StartPosition() const { return m_StartPosition; }
    void SetStartPosition(engine::Vector3 position) { m_StartPosition = position; }
    engine::Vector2 Scaler() const { return m_Scaler; } // compensates the parent's scale
    void SetScaler(engine::Vector2 scaler) { m_Scaler = scaler; }

protected:
    engine::Vector3 GetNewPosition(float screenWidth, float screenHeight) const override {
        return RepositionToResizeCam::GetNewPosition(screenWidth * m_Scaler.x, screenHeight * m_Scaler.y);
    }

private:
    engine::Vector2 m_Scaler{1};
};

class CrossPromoUI final : public Observer {
public:
    static constexpr const char* TRAY_SHOW_SFX = "Audio/SFX/ZDQ_CP_TrayIN";
    static constexpr const char* TRAY_HIDE_SFX = "Audio/SFX/ZDQ_CP_TrayOUT";
    static constexpr float HIDDEN_POS_DIFFERENCE = 160; // how far the tray slides

    static void Describe(engine::Type<CrossPromoUI>& type);

    engine::Event<> TrayOpened, TrayClosed, TrayButtonFired, HideButtonFired;
    engine::Event<bool> Visible, Invisible; // true: without animation
    engine::Event<float> TrayScaleChange;

    bool IsVisible() const { return m_IsVisible; }
    bool IsTrayOpen() const { return m_IsTrayOpen; }

    void Show(bool canClose);
    void Hide(bool hideImmediately, bool hideTrayButton, bool trayHasContent);
    void SetVisible(bool visible, bool instant); // the whole drawer; its state stays
    void SetToAnchor(eScreenPosition position);  // also hides the tray
    void OnConfigurationUpdated();

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override { m_TimeSpentInView.Update(); }
    void OnLateFrame() override { FitAdvertisementTextBackground(); } // the language may change

private:
    void SetupBackground();
    void PlaceOnEdge(ResettableRepositionToResizeCam& part, engine::Vector3 position) const;
    void UpdateTrayScale();
    void UpdateAdvertisementText();
    void FitAdvertisementTextBackground();
    void UpdateButtons();
    void OnPanelAnimationComplete(bool isHidden);
    void OnTimerDone();

    engine::Ref<engine::SceneObject> m_Root; // at the screen's edge
    engine::Ref<UIPanel> m_Panel;            // the tray, around the root's position
    engine::Ref<UIPanel> m_TrayButtonPanel; // the tab; its parent is rotated towards the middle of the screen
    engine::Ref<UIButton> m_TrayButton, m_HideButton;
    engine::Ref<engine::SceneObject> m_TrayButtonArrow;
    engine::Ref<engine::MeshRenderer> m_Background;
    std::vector<engine::Ref<engine::MeshRenderer>> m_DarkenedBackgrounds;
    engine::Ref<LocalizedText> m_AdvertisementText;
    engine::Ref<engine::MeshRenderer> m_AdvertisementTextBackground;
    engine::Ref<ResettableRepositionToResizeCam> m_AdvertisementTextResize, m_HideButtonResize;
    engine::Ref<engine::SceneObject> m_BeginScrollLimit, m_EndScrollLimit; // ends of the visible list
    float m_TrayHeight = 150;

    eScreenPosition m_CurrentPosition = eScreenPosition::BOTTOM;
    float m_TrayScale = 1;
    bool m_HasStarted = false, m_CanClose = false;
    bool m_IsVisible = true, m_IsTrayOpen = false;
    Timer m_TimeSpentInView{1};
    float m_TotalTimeSpent = 0;
};

} // namespace Plumo::CrossPromo
