/*
 * Makes a draggable garment unfold when touched and fold again once it is back in its place. It
 * gets there by sliding, or at once when it is dropped in the zone, and is then hidden. The place
 * is local to the drawer and noted in OnStart, so the garment must lie there at that time;
 * IsInDrawer measures against it.
 */
#include "activities/care/pyjamas/drawer_item.h"

#include "activities/care/pyjamas/pyjama_sfx_constant.h"
#include "engine/animation/tween.h"
#include "media/audio_manager.h"
#include "presentation/sprites/plumo_sprite.h"
#include "services/configuration/tunables.h"

namespace Plumo {

REGISTER_TYPE(DrawerItem)

void DrawerItem::Describe(engine::Type<DrawerItem>& type) {
    type.Inherits<DraggableItem>();
    type.Field("m_FoldedSpriteName", &DrawerItem::m_FoldedSpriteName);
    type.Field("m_UnfoldedSpriteName", &DrawerItem::m_UnfoldedSpriteName);
    type.Field("m_ClothingType", &DrawerItem::m_ClothingType);
    type.Field("m_TobikAnchorName", &DrawerItem::m_TobikAnchorName);
}

static void Show(const DrawerItem& item, const std::string& sprite) {
    // A garment with a sprite name needs a PlumoSprite.
    if (!sprite.empty()) item.FindComponent<PlumoSprite>()->SwitchSprite(sprite);
}

void DrawerItem::OnStart() {
    DraggableItem::OnStart();
    m_PositionInDrawer = Owner().LocalPosition();
    m_Speed = GameConstants::Get(GameConstants::PYJAMA_ITEM_MOVE_BACK_SPEED);
}

bool DrawerItem::IsInDrawer() const {
    const engine::Vector3 offset = Owner().LocalPosition() - m_PositionInDrawer;
    // Compares squares, so 1e-10 allows a distance of 0.00001 units, enough for rounding only. A
    // garment 0.001 off gives 1e-6 and is out.
    return !Owner().IsActive() || glm::dot(offset, offset) <= 1e-10f;
}

bool DrawerItem::OnTouchBegan(const TouchEvent& evt) {
    DraggableItem::OnTouchBegan(evt);
    Show(*this, m_UnfoldedSpriteName);
    // The touch counts as taken, whatever the base class returned.
    return true;
}

void DrawerItem::OnItemDropInsideZone() {
    DraggableItem::OnItemDropInsideZone();
    // Reset before hiding, so that the drawer only has to activate the garment to have it back,
    // folded and in place. Hiding comes last because the drawer shows all its garments on the
    // drop, this one included.
    OnBackToInitialPosition();
    Owner().SetActive(false);
}

// Moves in the drawer's local space, because the drawer may be moving, too.
void DrawerItem::MoveBackToStartPosition() {
    engine::Tweens::Kill(&Owner());
    // Only x and y lead back; the depth remains that of dragging until OnBackToInitialPosition
    // sets the exact place. While the garment slides, IsInDrawer is false and the drawers stay
    // locked.
    engine::Tweens::MoveLocal(Owner(), {m_PositionInDrawer.x, m_PositionInDrawer.y, DragZDepth()},
                              engine::PerSecond(m_Speed))
        .Ease(engine::eEase::OUT_QUAD)
        .OnStep({this, &DrawerItem::OnMovingBackToInitialPosition})
        .OnComplete({this, &DrawerItem::OnBackToInitialPosition});
}

void DrawerItem::OnBackToInitialPosition() {
    Owner().SetLocalPosition(m_PositionInDrawer);
    Show(*this, m_FoldedSpriteName);
    AudioManager::Instance().PlaySFX(PyjamaSFXConstant::RELEASE_SOFT_ITEM);
}

} // namespace Plumo
