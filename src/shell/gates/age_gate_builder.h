#pragma once
// Opens a parental gate: a question that young children can't answer, before something that they shouldn't reach alone:
//
//     AgeGateBuilder gate;
//     gate.ShowLeavingAgeGate = false;
//     gate.OnSucceeded([] { ... });
//     gate.ShowAgeGate();
//
// The builder may be destroyed as soon as the gate is shown. One of OnSucceeded, OnFailed and OnCancelled is called, then
// OnClosed. Handlers that are added while the gate is open are called, too, except those of OnClosed.
#include "engine/objects/value.h"
#include "shell/gates/gate_configuration.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace PlumoStudios::PlumoUI {
class PLUIStyleResource;
}

namespace PlumoStudios::AgeGates {

// The types of the callbacks in the gate's flow parameters.
using OpenedAction = std::function<void()>;
using ClosedAction = std::function<void(eResult)>;

class AgeGateBuilder {
public:
    AgeGateBuilder() = default;
    AgeGateBuilder(AgeGateBuilder&&) = default; // not copyable: a copy would share the handlers

    eChallengeType ChallengeType = eChallengeType::DEFAULT;
    engine::Ref<PlumoUI::PLUIStyleResource> Style;
    bool SaveBirthYear = false; // saves the age or year that was entered
    bool ShowChallengeMessage = true, ShowTitle = true, ShowCloseButton = true, ShowResultMessage = true;
    bool ShowLeavingAgeGate = true;           // shows a note that the player is leaving the game
    bool FullScreenCloseButtonEnabled = true; // a tap beside the panel closes it
    int MaxAttempts = 2;
    std::string FlowAction = "GO_TO_AGE_GATE", NoteMessage = "AGEGATE_LEAVING_APP";
    engine::Table ChallengeParameters;
    engine::Table FlowParameters; // override the parameters that follow from the other members

    void OnOpened(OpenedAction action) { m_Handlers->Opened.push_back(std::move(action)); }
    void OnSucceeded(OpenedAction action) { OnResult(eResult::SUCCESS, std::move(action)); }
    void OnFailed(OpenedAction action) { OnResult(eResult::FAILED, std::move(action)); }
    void OnCancelled(OpenedAction action) { OnResult(eResult::CANCELLED, std::move(action)); }
    void OnClosed(ClosedAction action) { m_Closed.push_back(std::move(action)); }

    // Returns false if the flow is busy; then no handler is called.
    bool ShowAgeGate() const { return ShowAgeGate(CreateFlowParameters()); }
    bool ShowAgeGate(const engine::Table& parameters) const;
    engine::Table CreateFlowParameters() const;

private:
    void OnResult(eResult result, OpenedAction action);
    struct Handlers {
        std::vector<OpenedAction> Opened;
        std::vector<ClosedAction> Results;
    };
    std::shared_ptr<Handlers> m_Handlers = std::make_shared<Handlers>(); // shared with the open gate
    std::vector<ClosedAction> m_Closed;
};

} // namespace PlumoStudios::AgeGates
