#pragma once
// Helpers for objects that wait to be picked up: soaps, towels, brushes, books. They pulse one after another until one
// is taken, and return to their places when they are let go:
//
//     std::vector<engine::Ref<CustomSoap>> m_Soaps;
//
//     Pickups::PulseInTurn(m_Soaps);       when their step begins
//     Pickups::StopPulsing(m_Soaps);       when one is touched
//     Pickups::ReturnToStart(m_Soaps);     when one is taken or let go; held ones stay
//
// The type Item needs IsTouched() and MoveBackToStartPosition(). Missing objects, and objects without a PulseHint, are
// skipped.
#include "engine/objects/component.h"
#include "presentation/animation/pulse_hint.h"

#include <vector>

namespace Plumo::Pickups {

inline PulseHint* FindHint(const engine::Component& item) { return item.FindInChildren<PulseHint>(true); }

// Does nothing when it pulses already.
inline void Pulse(const engine::Component& item, float delay = 0) {
    if (auto* hint = FindHint(item); hint && !hint->IsStarted()) hint->StartHint(delay);
}
inline void StopPulsing(const engine::Component& item) {
    if (auto* hint = FindHint(item)) hint->StopHint();
}

// Each starts so many seconds after the one before it; inactive ones are skipped.
template <class Item>
void PulseInTurn(const std::vector<engine::Ref<Item>>& items, float secondsBetween = 1) {
    float delay = 0;
    for (const auto& item : items) {
        if (!item || !item->Owner().IsActive()) continue;
        Pulse(*item, delay);
        delay += secondsBetween;
    }
}

// Each starts as soon as the one before it has ended, and pulses again after a pause as long as its pulse: two of them
// alternate.
template <class Item> void PulseWithoutPause(const std::vector<engine::Ref<Item>>& items) {
    float delay = 0;
    for (const auto& item : items) {
        auto* hint = item && item->Owner().IsActive() ? FindHint(*item) : nullptr;
        if (!hint) continue;
        hint->SetInactivityDelay(hint->Length());
        Pulse(*item, delay);
        delay += hint->Length();
    }
}

template <class Item> void StopPulsing(const std::vector<engine::Ref<Item>>& items) {
    for (const auto& item : items)
        if (item) StopPulsing(*item);
}

template <class Item> void ReturnToStart(const std::vector<engine::Ref<Item>>& items) {
    for (const auto& item : items)
        if (item && !item->IsTouched()) item->MoveBackToStartPosition();
}

} // namespace Plumo::Pickups
