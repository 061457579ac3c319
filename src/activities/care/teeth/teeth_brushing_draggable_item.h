#pragma once
// A toothbrush or a tube of paste to choose from. While dragged, and in its target, it is rotated and enlarged.
#include "activities/care/teeth/teeth_brushing_view.h"
#include "presentation/touch/draggable_item.h"

namespace Plumo {

class TeethBrushingDraggableItem final : public DraggableItem {
public:
    enum class eType { TOOTH_PASTE, TOOTH_BRUSH };

    static void Describe(engine::Type<TeethBrushingDraggableItem>& type);

    eType m_Type = eType::TOOTH_PASTE;
    eToothBrushId m_ToothBrushId = eToothBrushId::YELLOW; // the one that fits its type
    eToothPasteId m_ToothPasteId = eToothPasteId::ORANGE;

    engine::Vector3 TargetPosition() const; // of its spot
    bool IsAtStart() const;

    void OnStart() override;
    bool OnTouchBegan(const TouchEvent& evt) override;

protected:
    void OnBackToInitialPosition() override;
    void OnItemDropInsideZone() override;

private:
    engine::Vector3 m_TargetRotation{0}, m_TargetScale{1}; // while dragged
    engine::Vector3 m_InitialRotation{0}, m_InitialScale{1};
};
ENUM_NAMES(TeethBrushingDraggableItem::eType, TOOTH_PASTE, TOOTH_BRUSH)

} // namespace Plumo
