/*
 * Moves an object with the finger and decides on release where it goes. Each move sets the
 * position first and then tests it against the zones, so hooks and observers see the new place. A
 * release ends in one of three hooks: the target zone leaves the item where it is, a wrong zone
 * tweens it back, and elsewhere it is tweened back or m_ItemDropping starts a fall that OnFrame
 * carries on. Tween and fall share m_InitialPosition, which OnStart takes from the scene.
 */
#include "presentation/touch/draggable_item.h"

#include "core/time/pause_manager.h"
#include "engine/animation/tween.h"
#include "engine/graphics/collider.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "presentation/sprites/plumo_sprite.h"
#include "services/configuration/tunables.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(DraggableItem)

void DraggableItem::Describe(engine::Type<DraggableItem>& type) {
    type.Inherits<Subject>();
    type.Field("m_TouchPriority", &DraggableItem::m_TouchPriority);
    type.Field("m_TargetZone", &DraggableItem::m_TargetZone);
    type.Field("m_IncorrectTargetZone", &DraggableItem::m_IncorrectTargetZone);
    type.Field("m_UseGravity", &DraggableItem::m_UseGravity);
    type.Field("m_FloorSpriteName", &DraggableItem::m_FloorSpriteName);
    type.Field("m_FloorLine", &DraggableItem::m_FloorLine);
}

void DraggableItem::OnCreate() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = true});
    m_TouchableComponent->m_HasSingleHolder = true;
}

void DraggableItem::OnStart() {
    m_InitialPosition = Owner().Position();
    m_Speed = GameConstants::Get(GameConstants::ITEM_MOVE_BACK_SPEED);
}

void DraggableItem::OnFrame() {
    // m_ItemDropping stays set during a pause, so the fall goes on afterwards.
    if (m_UseGravity && m_ItemDropping && !PauseManager::Instance().IsPaused()) DropItem();
}

// --- Under the finger

bool DraggableItem::OnTouchBegan(const TouchEvent&) {
    // Stops a way back in progress, which would otherwise pull against the finger.
    engine::Tweens::Kill(&Owner());
    NotifyObservers(eState::DRAG_START);
    return true;
}

void DraggableItem::OnTouchMoved(const TouchEvent& evt) {
    const engine::Vector3 point = evt.WorldPoint();
    Owner().SetPosition({point.x, point.y, DragZDepth()});
    CheckIfInsideZone();
    if (CheckIfInsideWrongZone()) OnItemDragInsideWrongZone();
}

void DraggableItem::OnTouchEnded(const TouchEvent&) {
    // The target zone is tested first and so wins where zones overlap.
    if (m_TargetZone && m_TargetZone->Contains(engine::Vector2(Owner().Position())))
        OnItemDropInsideZone();
    else if (CheckIfInsideWrongZone())
        OnItemDropInsideWrongZone();
    else
        OnItemDropOutsideZone();
}

void DraggableItem::CheckIfInsideZone() {
    if (!m_TargetZone) return;
    if (m_TargetZone->Contains(engine::Vector2(Owner().Position())))
        OnItemDragInsideZone();
    else
        OnItemDragOutsideZone();
}

// Tests the object's position only, not its extent. Empty entries are passed over, and an empty
// list gives false.
bool DraggableItem::CheckIfInsideWrongZone() const {
    const engine::Vector2 position(Owner().Position());
    return std::any_of(m_IncorrectTargetZone.begin(), m_IncorrectTargetZone.end(),
                       [&](const auto& zone) { return zone && zone->Contains(position); });
}

void DraggableItem::OnItemDragInsideZone() { NotifyObservers(eState::DRAG_MOVED_INSIDE_ZONE); }

void DraggableItem::OnItemDragOutsideZone() { NotifyObservers(eState::DRAG_MOVED_OUTSIDE_ZONE); }

void DraggableItem::OnItemDragInsideWrongZone() { NotifyObservers(eState::DRAG_MOVED_INSIDE_OTHER_ZONE); }

void DraggableItem::OnItemDropInsideZone() { NotifyObservers(eState::DRAG_ENDED_INSIDE_ZONE); }

void DraggableItem::OnItemDropInsideWrongZone() {
    NotifyObservers(eState::DRAG_ENDED_INSIDE_OTHER_ZONE);
    MoveBackToStartPosition();
}

void DraggableItem::OnItemDropOutsideZone() {
    NotifyObservers(eState::DRAG_ENDED_OUTSIDE_ZONE);
    // OnTouchEnded has already ruled out a wrong zone; the second test counts when observers have
    // moved the item meanwhile or a subclass calls this itself.
    if (!m_UseGravity || CheckIfInsideWrongZone())
        MoveBackToStartPosition();
    else
        m_ItemDropping = true;
}

// --- Moving back to the start position

void DraggableItem::MoveBackToStartPosition() {
    // The speed is per second, so the time grows with the distance: 600 units at 300 take 2
    // seconds. The drag depth is kept on the way, and OnBackToInitialPosition restores the z of
    // the start.
    engine::Tweens::Kill(&Owner());
    engine::Tweens::Move(Owner(), {m_InitialPosition.x, m_InitialPosition.y, DragZDepth()},
                         engine::PerSecond(m_Speed))
        .Ease(engine::eEase::OUT_QUAD)
        .OnStep({this, &DraggableItem::OnMovingBackToInitialPosition})
        .OnComplete({this, &DraggableItem::OnBackToInitialPosition});
}

void DraggableItem::OnMovingBackToInitialPosition() { CheckIfInsideZone(); }

void DraggableItem::OnBackToInitialPosition() { Owner().SetPosition(m_InitialPosition); }

// It rests at the higher of its first height and the floor. A step may lead below; the next frame puts it
// back.
void DraggableItem::DropItem() {
    engine::Vector3 position = Owner().Position();
    const float floor = m_FloorLine->Position().y;
    if (position.y > m_InitialPosition.y && position.y > floor) {
        // At 0.02 seconds a frame, the first step sets the speed to 50 and moves 1 unit, the
        // second 100 and 2 units.
        m_FallSpeed += FALL_ACCELERATION * engine::Clock::Delta();
        position.y -= m_FallSpeed * engine::Clock::Delta();
        Owner().SetPosition(position);
        return;
    }
    if (m_FloorSpriteName.empty())
        engine::Log::Warning("You might need a floor sprite.");
    else if (auto* sprite = FindComponent<PlumoSprite>())
        sprite->SwitchSprite(m_FloorSpriteName);
    // With a first height of 100 and a floor at 0, a step to 98 ends at 100. An item released
    // below its first height is lifted to it without a fall.
    position.y = position.y <= m_InitialPosition.y ? m_InitialPosition.y : floor;
    Owner().SetPosition(position);
    m_ItemDropping = false;
    m_InitialPosition = position;
    m_FallSpeed = 0;
}

} // namespace Plumo
