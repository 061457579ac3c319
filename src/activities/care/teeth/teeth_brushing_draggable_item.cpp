/*
 * Switches an item between two poses: the target rotation and scale from the moment it is touched,
 * and the pose recorded in OnStart once it is back. An item dropped inside its zone keeps the
 * target pose and glides to the zone's position.
 */
#include "activities/care/teeth/teeth_brushing_draggable_item.h"

#include "activities/care/teeth/teeth_brushing_canvas.h"
#include "engine/animation/tween.h"
#include "engine/graphics/collider.h"
#include "media/audio_manager.h"

namespace Plumo {

using engine::Vector3;

REGISTER_TYPE(TeethBrushingDraggableItem)

void TeethBrushingDraggableItem::Describe(engine::Type<TeethBrushingDraggableItem>& type) {
    type.Inherits<DraggableItem>();
    type.Field("m_TargetRotation", &TeethBrushingDraggableItem::m_TargetRotation);
    type.Field("m_TargetScale", &TeethBrushingDraggableItem::m_TargetScale);
    type.Field("m_Type", &TeethBrushingDraggableItem::m_Type);
    type.Field("m_ToothBrushId", &TeethBrushingDraggableItem::m_ToothBrushId);
    type.Field("m_ToothPasteId", &TeethBrushingDraggableItem::m_ToothPasteId);
}

void TeethBrushingDraggableItem::OnStart() {
    DraggableItem::OnStart();
    // OnBackToInitialPosition restores these values, so they have to be read before a touch
    // changes the pose.
    m_InitialRotation = Owner().LocalAngles();
    m_InitialScale = Owner().LocalScale();
}

Vector3 TeethBrushingDraggableItem::TargetPosition() const {
    // Without a zone the item's own position is used, so a drop then leads nowhere else.
    return m_TargetZone ? m_TargetZone->Owner().Position() : Owner().Position();
}

bool TeethBrushingDraggableItem::IsAtStart() const {
    // Depth is ignored, and less than one unit counts as there: 0.5 away is at the start, 1 is
    // not.
    return glm::distance(engine::Vector2(Owner().Position()), engine::Vector2(InitialPosition())) < 1;
}

bool TeethBrushingDraggableItem::OnTouchBegan(const TouchEvent& evt) {
    DraggableItem::OnTouchBegan(evt);
    Owner().SetLocalAngles(m_TargetRotation);
    Owner().SetLocalScale(m_TargetScale);
    return true;
}

void TeethBrushingDraggableItem::OnBackToInitialPosition() {
    DraggableItem::OnBackToInitialPosition();
    Owner().SetLocalAngles(m_InitialRotation);
    Owner().SetLocalScale(m_InitialScale);
    AudioManager::Instance().PlaySFX(TeethBrushingSFXConstants::SNAP);
}

void TeethBrushingDraggableItem::OnItemDropInsideZone() {
    DraggableItem::OnItemDropInsideZone();
    const Vector3 spot = TargetPosition();
    // The target's depth is not taken over.
    engine::Tweens::Move(Owner(), {spot.x, spot.y, Owner().Position().z}, engine::PerSecond(m_Speed));
}

} // namespace Plumo
