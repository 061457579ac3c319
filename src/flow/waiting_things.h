#pragma once
// Things that wait for a hand: soaps, towels, brushes, books. They pulse one after another until one is taken, and
// whatever nobody holds flies home:
//
//     std::vector<engine::Ref<CustomSoap>> m_Soaps;
//
//     Waiting::PulseInTurn(m_Soaps);       when their step begins
//     Waiting::StopPulsing(m_Soaps);       when one is touched
//     Waiting::SendHome(m_Soaps);          when one is taken or let go; those in a hand stay there
//
// A thing has IsTouched() and MoveBackToStartPosition(). Scenes may lack the PulseHint of a thing, or the thing.
#include "engine/objects/component.h"
#include "presentation/motion/pulse_hint.h"

#include <vector>

namespace Plumo::Waiting {

inline PulseHint* HintOf(const engine::Component& thing) { return thing.FindInChildren<PulseHint>(true); }

// What pulses already goes on.
inline void Pulse(const engine::Component& thing, float delay = 0) {
    if (auto* hint = HintOf(thing); hint && !hint->IsStarted()) hint->StartHint(delay);
}
inline void StopPulsing(const engine::Component& thing) {
    if (auto* hint = HintOf(thing)) hint->StopHint();
}

// Each so many seconds after the one before it; those that are hidden have no turn.
template <class Thing>
void PulseInTurn(const std::vector<engine::Ref<Thing>>& things, float secondsBetween = 1) {
    float delay = 0;
    for (const auto& thing : things) {
        if (!thing || !thing->Self().IsActive()) continue;
        Pulse(*thing, delay);
        delay += secondsBetween;
    }
}

// Each as soon as the one before it has ended, and again after a rest as long as its pulse: two of them alternate.
template <class Thing> void PulseWithoutPause(const std::vector<engine::Ref<Thing>>& things) {
    float delay = 0;
    for (const auto& thing : things) {
        auto* hint = thing && thing->Self().IsActive() ? HintOf(*thing) : nullptr;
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
