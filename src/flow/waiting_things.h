#pragma once
// Helpers for objects that wait to be picked up: soaps, towels, brushes, books. They pulse one after another until one
// is taken, and return to their places when they are let go:
//
//     std::vector<engine::Ref<CustomSoap>> m_Soaps;
//
//     Waiting::PulseInTurn(m_Soaps);       when their step begins
//     Waiting::StopPulsing(m_Soaps);       when one is touched
//     Waiting::SendHome(m_Soaps);          when one is taken or let go; held ones stay
//
// The type Thing needs IsTouched() and MoveBackToStartPosition(). Missing objects, and objects without a PulseHint, are
// skipped.
#include "engine/objects/component.h"
#include "presentation/motion/pulse_hint.h"

#include <vector>

namespace Plumo::Waiting {

inline PulseHint* HintOf(const engine::Component& thing) { return thing.FindInChildren<PulseHint>(true); }

// Does nothing when it pulses already.
inline void Pulse(const engine::Component& thing, float delay = 0) {
    if (auto* hint = HintOf(thing); hint && !hint->IsStarted()) hint->StartHint(delay);
}
inline void StopPulsing(const engine::Component& thing) {
    if (auto* hint = HintOf(thing)) hint->StopHint();
}

// Each starts so many seconds after the one before it; inactive ones are skipped.
template <class Thing>
void PulseInTurn(const std::vector<engine::Ref<Thing>>& things, float secondsBetween = 1) {
    float delay = 0;
    for (const auto& thing : things) {
        if (!thing || !thing->Owner().IsActive()) continue;
        Pulse(*thing, delay);
        delay += secondsBetween;
    }
}

// Each starts as soon as the one before it has ended, and pulses again after a pause as long as its pulse: two of them
// alternate.
template <class Thing> void PulseWithoutPause(const std::vector<engine::Ref<Thing>>& things) {
    float delay = 0;
    for (const auto& thing : things) {
        auto* hint = thing && thing->Owner().IsActive() ? HintOf(*thing) : nullptr;
        if (!hint) continue;
        hint->SetInactivityDelay(hint->Length());
        Pulse(*thing, delay);
        delay += hint->Length();
    }
}

template <class Thing> void StopPulsing(const std::vector<engine::Ref<Thing>>& things) {
    for (const auto& thing : things)
        if (thing) StopPulsing(*thing);
}

template <class Thing> void SendHome(const std::vector<engine::Ref<Thing>>& things) {
    for (const auto& thing : things)
        if (thing && !thing->IsTouched()) thing->MoveBackToStartPosition();
}

} // namespace Plumo::Waiting
