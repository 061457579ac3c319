#pragma once
// A garment: folded in its drawer, unfolded while it is dragged. Brought to the boy it leaves the drawer, until he wears
// another of its kind.
#include "presentation/touch/draggable_item.h"

namespace Plumo {

class DrawerItem final : public DraggableItem {
public:
    enum class eType { HAT, TOP, PANTS };

    static void Describe(engine::Type<DrawerItem>& type);

    eType ClothingType() const { return m_ClothingType; }
    const std::string& TobikAnchorName() const { return m_TobikAnchorName; } // what the boy then wears
    bool IsInDrawer() const;                                                 // lies at its place, or is worn

    void MoveBackToStartPosition() override;
    void OnStart() override;
    bool OnTouchBegan(const TouchEvent& evt) override;

protected:
    void OnItemDropInsideZone() override;
    void OnBackToInitialPosition() override;

private:
    std::string m_FoldedSpriteName, m_UnfoldedSpriteName; // in the drawer and in the hand; empty: no change
    eType m_ClothingType = eType::HAT;
    std::string m_TobikAnchorName;
    engine::Vector3 m_PositionInDrawer{0};
};
ENUM_NAMES(DrawerItem::eType, HAT, TOP, PANTS)

} // namespace Plumo
