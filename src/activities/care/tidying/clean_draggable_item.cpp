/*
 * Turns a general draggable item into one that belongs to one of three boxes. SetBoxes gives it
 * the target and the wrong boxes before the first drag; the overrides then swap the sprite, note
 * the box under the item and hand over to DraggableItem. The box is noted before that call because
 * the tidying view reads HoverOn when it handles a drop.
 */
#include "activities/care/tidying/clean_draggable_item.h"

#include "engine/animation/tween.h"
#include "engine/graphics/collider.h"
#include "presentation/animation/pulse_hint.h"
#include "presentation/sprites/plumo_sprite.h"

namespace Plumo {

REGISTER_TYPE(CleanDraggableItem)

void CleanDraggableItem::Describe(engine::Type<CleanDraggableItem>& type) {
    type.Inherits<DraggableItem>();
    type.Field("m_Type", &CleanDraggableItem::m_Type);
    type.Field("m_GroundSprite", &CleanDraggableItem::m_GroundSprite);
    type.Field("m_AlternativeSprite", &CleanDraggableItem::m_AlternativeSprite);
    type.Field("m_BookState", &CleanDraggableItem::m_BookState);
}

void CleanDraggableItem::SetBoxes(const CleanStoringBox& target,
                                  std::initializer_list<const CleanStoringBox*> all) {
    m_TargetBox = &target;
    m_TargetZone = target.DropZone();
    for (const CleanStoringBox* other : all) {
        if (other == &target) continue;
        // Appends, so SetBoxes may run once for an item; a second call would list boxes twice.
        m_OtherBoxes.emplace_back(other);
        m_IncorrectTargetZone.emplace_back(other->DropZone());
    }
}

void CleanDraggableItem::Show(const std::string& sprite) const {
    if (!sprite.empty()) FindInChildren<PlumoSprite>()->SwitchSprite(sprite);
}

void CleanDraggableItem::OnStart() {
    DraggableItem::OnStart();
    Show(m_GroundSprite);
}

// --- Dragging

bool CleanDraggableItem::OnTouchBegan(const TouchEvent& evt) {
    if (!m_TouchActive) return false;
    Show(m_AlternativeSprite);
    return DraggableItem::OnTouchBegan(evt);
}

void CleanDraggableItem::OnTouchEnded(const TouchEvent& evt) {
    Show(m_GroundSprite);
    DraggableItem::OnTouchEnded(evt);
}

void CleanDraggableItem::OnItemDragInsideZone() {
    m_HoverOn = m_TargetBox->Type();
    DraggableItem::OnItemDragInsideZone();
}

void CleanDraggableItem::OnItemDragInsideWrongZone() {
    // Where zones overlap, the last match wins: for a book the dresser and the toy box are checked
    // in this order, so the toy box is taken.
    for (const auto& other : m_OtherBoxes)
        if (other->DropZone()->Contains(engine::Vector2(Owner().Position()))) m_HoverOn = other->Type();
    DraggableItem::OnItemDragInsideWrongZone();
}

// --- Put away

void CleanDraggableItem::OnItemDropInsideZone() {
    m_TouchActive = false;
    m_HoverOn = m_TargetBox->Type();
    if (m_Type == eType::BOOK)
        Show(m_BookState);
    else
        MoveIntoBox();
    DraggableItem::OnItemDropInsideZone();
    // The rehearsal step takes an enabled collider as the sign of an item still on the floor.
    FindComponent<engine::Collider>()->SetEnabled(false);
    if (auto* hint = FindInChildren<PulseHint>()) hint->StopHint();
}

void CleanDraggableItem::MoveIntoBox() {
    constexpr float SECONDS = 0.3f;
    const engine::Vector3 opening = m_TargetBox->Opening();
    Show(m_AlternativeSprite);
    engine::Tweens::Scale(Owner(), engine::Vector3(0.35f), SECONDS);
    // Keeps z, and lasts as long as the shrinking, so the item is hidden once it is small.
    engine::Tweens::Move(Owner(), {opening.x, opening.y, Owner().Position().z}, SECONDS)
        .OnComplete({this, &CleanDraggableItem::Hide});
}

} // namespace Plumo
