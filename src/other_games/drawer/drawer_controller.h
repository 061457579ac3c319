#pragma once
// Decides whether the drawer's tray is hidden, closed or open: by the current location's rules, after a timeout, and by the
// player's taps. It also downloads the icons. Without internet the drawer is hidden.
#include "engine/objects/component.h"
#include "engine/objects/event.h"
#include "engine/objects/type.h"
#include "other_games/drawer/drawer_configuration.h"

#include <string>
#include <utility>
#include <vector>

namespace Plumo {
class ScrollItemController;
}

namespace Plumo::CrossPromo {

class CrossPromoItem;
class CrossPromoScrollData;
class CrossPromoUI;

class CrossPromoController final : public engine::Component {
public:
    enum class eState {
        HIDE_WITH_TRAY_BUTTON,
        HIDE_IMMEDIATE_WITH_TRAY_BUTTON,
        HIDE_WITHOUT_TRAY_BUTTON,
        HIDE_IMMEDIATE_WITHOUT_TRAY_BUTTON,
        SHOW
    };
    enum class eTelemetryOpenReason { automatic, player, startOpen };
    enum class eTelemetryCloseReason { automatic, player };
    static constexpr float SCROLL_TIMEOUT = 3; // seconds until an idle list scrolls by itself

    static void Describe(engine::Type<CrossPromoController>& type);

    engine::Event<const std::vector<std::string>&> OnCrossPromoControllerCloseAction; // see CrossPromoDrawer

    void Init(); // call this once, after the server's first response to the configuration
    void Enable(const std::string& location, CrossPromoConfiguration& configuration);
    void Disable();

    eState CurrentState() const { return m_State; }
    const std::string& CurrentLocationName() const { return m_CurrentLocationName; } // or the last one
    CrossPromoLocation* CurrentLocation() const; // null if there is none now

    void OnStart() override;
    void OnFrame() override;

private:
    void EvaluateStartState(CrossPromoLocation& rules, int count);
    void ChangeState(eState newState, bool forceChange = false);
    void Show();
    void Hide(bool immediately, bool hideTrayButton);
    bool TrayHasContent() const;
    void StopScrolling();
    void AutoScroll();
    void AutoOpen();
    void ResetList();

    void OnSetVisible(bool instant);
    void OnTrayButtonFired();
    void OnHideButtonFired();
    void OnTrayScaleChange(float scale);
    void OnInternetReachabilityChanged(bool isReachable);
    void OnIconItemFired(const std::string& app);

    void DownloadTextures();
    void OnDownloadComplete();
    void UpdateItems();
    void SendTrayOpenTelemetry(eTelemetryOpenReason reason);
    void SendTrayCloseTelemetry(eTelemetryCloseReason reason);

    engine::Ref<CrossPromoUI> m_CrossPromoUI;
    engine::Ref<ScrollItemController> m_ScrollItemController;
    engine::Ref<CrossPromoScrollData> m_ScrollData;
    float m_ScrollSpeed = 50;

    eState m_State = eState::HIDE_WITHOUT_TRAY_BUTTON;
    bool m_IsActive = false; // enabled at a location
    std::string m_CurrentLocationName;
    bool m_PauseScrolling = true, m_PauseAutoOpen = true;
    float m_ScrollTimer = SCROLL_TIMEOUT, m_AutoOpenTimer = 0;
    float m_InitialScrollItemPadding = 0;
    bool m_IsListOutdated = true; // rebuild the list when it is shown next
    bool m_TrayHasContent = false;
    std::vector<std::pair<std::string, engine::Ref<CrossPromoItem>>> m_CrossPromoItems; // by app
    std::vector<std::string> m_CurrentAppNamesTapped; // since the tray was last hidden
    eTelemetryOpenReason m_CurrentOpenReason = eTelemetryOpenReason::automatic;
    double m_TrayOpenTime = 0;
};
ENUM_NAMES(CrossPromoController::eTelemetryOpenReason, automatic, player, startOpen)
ENUM_NAMES(CrossPromoController::eTelemetryCloseReason, automatic, player)

} // namespace Plumo::CrossPromo
