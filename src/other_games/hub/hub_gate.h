#pragma once
// The parental gate between the hub and the store. It shows the icon of the tapped app.
#include "other_games/hub/hub_screen.h"
#include "user/gate_types.h"
#include "user/network_utilities.h"

#include <functional>
#include <memory>

namespace Plumo::PlumoNetwork {

// One opening of this gate or of the drawer's gate: reports it to telemetry, and disables the previous handler of the back key
// meanwhile.
class ExitGateSession {
public:
    void Begin();
    void RestoreBackButton() const;
    void End(PlumoStudios::AgeGates::eResult result);

private:
    DurationTracker m_DurationTracker;
    engine::Callback<> m_SavedAndroidBackButtonPressed;
};

class PlumoNetworkHubAgeGate final : public std::enable_shared_from_this<PlumoNetworkHubAgeGate> {
public:
    using ResultHandler = std::function<void(PlumoStudios::AgeGates::eResult)>;
    // Returns false if the flow is busy or has a gate already; then no callback is called.
    bool Show(const CachedAd& cachedAd, ResultHandler closed, const TexturePtr& icon,
              const std::string& title);

private:
    void OnOpened();
    void OnClosed(PlumoStudios::AgeGates::eResult result);
    void SetHubCameraEnabled(bool isEnabled) const;
    bool IsHubShown() const { return m_Hub && m_Hub->Owner().IsActive(); }

    ExitGateSession m_Session;
    engine::Ref<PlumoNetworkHubMorePlumo> m_Hub;
    bool m_IsAboveHub = true; // drawn on the hub's layer; else the hub is hidden
};

} // namespace Plumo::PlumoNetwork
