#pragma once
// An object that the child drags to its target zone. It notifies its observers of each eState. Released in
// its target zone it stays there, and the activity takes over. Released elsewhere it returns to its start
// position, or falls to the floor.
//
// Activities derive their own items and override the On... hooks, calling these.
#include "core/patterns/observer.h"
#include "presentation/touch/touch_components.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class Collider2D;
}

namespace Plumo {

class DraggableItem : public Subject, public ITouchable {
public:
    static constexpr float DRAG_Z_DEPTH = -20;
    static constexpr float FALL_ACCELERATION = 2500; // units per second squared

    enum class eState {
        DRAG_START,
        DRAG_MOVED_INSIDE_ZONE,
        DRAG_MOVED_OUTSIDE_ZONE,
        DRAG_ENDED_INSIDE_ZONE,
        DRAG_ENDED_OUTSIDE_ZONE,
        DRAG_ENDED_INSIDE_OTHER_ZONE,
        DRAG_MOVED_INSIDE_OTHER_ZONE
    };

    static void Describe(engine::Type<DraggableItem>& type);

    // In world space. After a fall, the place where it landed.
    engine::Vector3 InitialPosition() const { return m_InitialPosition; }
    bool IsTouched() const { return m_TouchableComponent->IsHeld(); }
    virtual float DragZDepth() const { return DRAG_Z_DEPTH; }
    virtual void MoveBackToStartPosition();

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

protected:
    virtual void OnItemDragInsideZone();
    virtual void OnItemDragOutsideZone();
    virtual void OnItemDropInsideZone();
    virtual void OnItemDropOutsideZone();
    virtual void OnMovingBackToInitialPosition(); // in each frame of the way back
    virtual void OnBackToInitialPosition();
    virtual void OnItemDragInsideWrongZone();
    virtual void OnItemDropInsideWrongZone();
    virtual void DropItem(); // one frame of the fall

    void CheckIfInsideZone();
    bool CheckIfInsideWrongZone() const;

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Interface6;
    engine::Ref<engine::Collider2D> m_TargetZone; // may be missing
    std::vector<engine::Ref<engine::Collider2D>> m_IncorrectTargetZone;
    bool m_UseGravity = false;
    std::string m_FloorSpriteName; // its picture once it has landed
    engine::Ref<engine::SceneObject> m_FloorLine;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    engine::Vector3 m_InitialPosition{0};
    float m_Speed = 0; // of the way back, in units a second
    float m_FallSpeed = 0;
    bool m_ItemDropping = false;
};
ENUM_NAMES(DraggableItem::eState, DRAG_START, DRAG_MOVED_INSIDE_ZONE, DRAG_MOVED_OUTSIDE_ZONE,
           DRAG_ENDED_INSIDE_ZONE, DRAG_ENDED_OUTSIDE_ZONE, DRAG_ENDED_INSIDE_OTHER_ZONE,
           DRAG_MOVED_INSIDE_OTHER_ZONE)

} // namespace Plumo
