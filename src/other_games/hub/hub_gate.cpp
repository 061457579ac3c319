#include "other_games/hub/hub_gate.h"

#include "core/texts/text.h"
#include "core/time/delay_call.h"
#include "engine/graphics/camera.h"
#include "flow/flow_manager.h"
#include "other_games/hub/hub_ad_service.h"
#include "shell/gates/age_gate_builder.h"
#include "ui/views/dialog_builder.h"
#include "user/age_gate_telemetry.h"
#include "user/hardware_settings.h"

namespace Plumo::PlumoNetwork {

using Plumo::Telemetry::AgeGateTelemetry;
using PlumoStudios::AgeGates::AgeGateBuilder;
using PlumoStudios::AgeGates::eChallengeType;
using PlumoStudios::AgeGates::eResult;

void ExitGateSession::Begin() {
    AgeGateTelemetry::OpenExitGate();
    m_DurationTracker.Begin(false);
    FlowManager& flow = FlowManager::Instance();
    m_SavedAndroidBackButtonPressed = flow.OnBackButtonPressed();
    flow.SetOnBackButtonPressed(nullptr);
}

void ExitGateSession::RestoreBackButton() const {
    if (m_SavedAndroidBackButtonPressed.IsAlive())
        FlowManager::Instance().SetOnBackButtonPressed(m_SavedAndroidBackButtonPressed);
}

void ExitGateSession::End(eResult result) {
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::Duration,
                                  std::to_string(int(m_DurationTracker.End(false))));
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::CloseReason, engine::NameOf(result));
    AgeGateTelemetry::CloseExitGate();
}

bool PlumoNetworkHubAgeGate::Show(const CachedAd& cachedAd, ResultHandler closed, const TexturePtr& icon,
                                  const std::string& title) {
    // A gate that was opening when the hub appeared lies below it: it stays as it is, and would never call back.
    if (FlowManager::Instance().IsViewOnTheStack("AGE_GATE")) return false;
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::EntryPoint, cachedAd.AdEntry.EntryPoint);
    const std::string location = PlumoNetworkHubAdService::EntryPointDetails(cachedAd.AdEntry.Location);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::EntryPointDetails, location);
    const auto* screens = PlumoNetworkHubAdService::MorePlumoAdService();
    m_Hub = screens ? screens->MorePlumoHub() : nullptr;
    // By default the gate asks for one of four pictures. The configuration may set a question that is harder to guess.
    const auto* gates = PlumoStudios::AgeGates::AgeGateInitializer::Configuration();
    const bool isTyped = gates && gates->HasLocationOverride(ToUpper(location));
    m_IsAboveHub = !isTyped && !PlumoNetworkHardwareSettings::IsPortrait();

    AgeGateBuilder gate;
    if (isTyped)
        gate.FlowParameters = {{"AGE_GATE_FIRING_LOCATION", location}};
    else
        gate.ChallengeType = eChallengeType::EXIT_SHAPE_IMAGE;
    gate.ChallengeParameters = {{"IMAGE_SHAPE_GATE", engine::Value::Record(icon)}, {"APP_NAME", title}};
    if (cachedAd.HasUrl()) gate.ChallengeParameters.Set("EXTERNAL_URL", true);
    if (m_IsAboveHub) gate.ChallengeParameters.Set("ShouldChangeLayer", true);
    const auto self = shared_from_this(); // keeps it alive: its owner releases it when the result arrives
    gate.OnOpened([self] { self->OnOpened(); });
    gate.OnClosed(std::move(closed));
    gate.OnClosed([self](eResult result) { self->OnClosed(result); });
    if (m_Hub) m_Hub->SetGameCamerasEnabled(true);
    if (!gate.ShowAgeGate()) {
        if (m_Hub) m_Hub->SetGameCamerasEnabled(false);
        return false;
    }
    m_Session.Begin();
    return true;
}

void PlumoNetworkHubAgeGate::SetHubCameraEnabled(bool isEnabled) const {
    if (!m_IsAboveHub && m_Hub && m_Hub->HubCamera()) m_Hub->HubCamera()->SetEnabled(isEnabled);
}

void PlumoNetworkHubAgeGate::OnOpened() {
    SetHubCameraEnabled(false);
    // The hub was closed while the gate was opening.
    if (!IsHubShown()) DelayCall::ByOneFrame({&PlumoStudios::PlumoUI::TriggerCloseFlowAction});
}

void PlumoNetworkHubAgeGate::OnClosed(eResult result) {
    if (IsHubShown()) { // a hub that was closed meanwhile has restored the game already
        m_Hub->SetGameCamerasEnabled(false);
        m_Session.RestoreBackButton();
    }
    m_Session.End(result);
    SetHubCameraEnabled(true);
}

} // namespace Plumo::PlumoNetwork
