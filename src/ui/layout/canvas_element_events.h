#pragma once
// Raises events for the steps of a layout cycle. It takes part in one cycle after it was enabled, and in one after each
// ForceRebuild.
#include "engine/canvas/layout.h"
#include "engine/objects/event.h"

namespace PlumoStudios::PlumoUI {

class CanvasElementEvents : public engine::Component, public engine::ICanvasElement {
public:
    static void Describe(engine::Type<CanvasElementEvents>& type);

    engine::Event<> GraphicUpdateCompleted, LayoutCompleted;
    engine::Event<> Rebuilt; // three times a cycle
    void ForceRebuild();     // lays out its rectangle now, and takes part in the next cycle

    void OnEnable() override { engine::Layout::Register(*this); }
    void OnDisable() override { engine::Layout::Unregister(*this); }
    void Rebuild(ePhase) override { Rebuilt(); }
    void LayoutComplete() override { LayoutCompleted(); }
    void GraphicUpdateComplete() override { GraphicUpdateCompleted(); }
};

} // namespace PlumoStudios::PlumoUI
