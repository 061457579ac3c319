/*
 * Opens a gate that asks for the access code and runs the caller's function only if the gate
 * succeeds.
 */
#include "shell/gates/access_code.h"

#include "shell/gates/age_gate_builder.h"

namespace PlumoStudios::AgeGates {

REGISTER_TYPE(AccessCodeAgeGate)

void AccessCodeAgeGate::Show(std::function<void()> succeeded) {
    AgeGateBuilder gate;
    gate.ChallengeType = eChallengeType::ACCESS_CODE;
    gate.ShowLeavingAgeGate = false;
    gate.OnSucceeded(std::move(succeeded));
    gate.ShowAgeGate();
}

} // namespace PlumoStudios::AgeGates
