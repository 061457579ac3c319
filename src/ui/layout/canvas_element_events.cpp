/*
 * Lays out a rectangle on demand and signs the element up for a layout cycle, whose steps then
 * raise its events.
 */
#include "ui/layout/canvas_element_events.h"

namespace PlumoStudios::PlumoUI {

REGISTER_TYPE(CanvasElementEvents)

void CanvasElementEvents::Describe(engine::Type<CanvasElementEvents>& type) {
    type.Inherits<Component>();
    type.Requires<engine::RectTransform>();
}

void CanvasElementEvents::ForceRebuild() {
    if (auto* rect = FindComponent<engine::RectTransform>()) engine::Layout::Now(*rect);
    engine::Layout::Register(*this);
}

} // namespace PlumoStudios::PlumoUI
