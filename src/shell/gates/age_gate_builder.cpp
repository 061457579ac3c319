/*
 * Packs the settings and callbacks of a builder into the flow parameters with which the gate is
 * opened. The callbacks share ownership of the handler list, so they work after the builder is
 * gone. On closing, the handlers for the result run before those of OnClosed.
 */
#include "shell/gates/age_gate_builder.h"

#include "engine/canvas/event_system.h"
#include "flow/flow_manager.h"
#include "ui/styles/style_resource.h"

namespace PlumoStudios::AgeGates {

using engine::Value;

// All results share one list and each entry compares the result itself, so matching handlers run
// in the order in which they were added.
void AgeGateBuilder::OnResult(eResult result, OpenedAction action) {
    m_Handlers->Results.push_back([result, action = std::move(action)](eResult given) {
        if (given == result) action();
    });
}

bool AgeGateBuilder::ShowAgeGate(const engine::Table& parameters) const {
    return Plumo::TriggerFlowAction(FlowAction, parameters);
}

engine::Table AgeGateBuilder::CreateFlowParameters() const {
    engine::Table parameters;
    parameters["STYLE"] = Style;
    // Calls a copy of the list, since a handler may add others for the next gate.
    const auto callAll = [](auto actions, auto... result) {
        for (const auto& action : actions) action(result...);
    };
    parameters["OPENED_ACTION"] =
        Value::Record(OpenedAction([callAll, handlers = m_Handlers] { callAll(handlers->Opened); }));
    // m_Closed is copied here, unlike the shared handlers.
    parameters["CLOSED_ACTION"] =
        Value::Record(ClosedAction([callAll, handlers = m_Handlers, closed = m_Closed](eResult result) {
            callAll(handlers->Results, result);
            callAll(closed, result);
        }));
    parameters["MAX_ATTEMPTS"] = MaxAttempts;
    parameters["SAVE_BIRTHYEAR"] = SaveBirthYear;
    parameters["SHOW_CHALLENGE_MESSAGE"] = ShowChallengeMessage;
    parameters["SHOW_TITLE"] = ShowTitle;
    parameters["SHOW_CLOSE_MESSAGE"] = ShowCloseButton;
    parameters["SHOW_RESULT_MESSAGE"] = ShowResultMessage;
    parameters["SHOW_NOTE_MESSAGE"] = ShowLeavingAgeGate;
    parameters["FULL_SCREEN_CLOSE_BUTTON"] = FullScreenCloseButtonEnabled;
    parameters["CHALLENGE_PARAMETERS"] = ChallengeParameters;
    parameters["NOTE_MESSAGE"] = NoteMessage;
    const auto* events = engine::EventSystem::Current();
    parameters["IS_OPENED_BY_KEYS"] = events && events->Selected();
    // Without this entry, the choice is left to the configuration and the scene.
    if (ChallengeType != eChallengeType::DEFAULT) parameters["CHALLENGE_TYPE"] = ChallengeType;
    // Comes last, so that these entries win: a MAX_ATTEMPTS of 5 here replaces the member's 2.
    for (const auto& [key, value] : FlowParameters) parameters[key] = value;
    return parameters;
}

} // namespace PlumoStudios::AgeGates
