#pragma once
// One of the items on the floor. It knows its box, and the one over which it was dragged last. Once stored, a book stays
// visible on its shelf; toys and clothes disappear.
#include "activities/care/tidying/clean_storing_box.h"
#include "presentation/touch/draggable_item.h"

namespace Plumo {

class CleanDraggableItem final : public DraggableItem {
public:
    enum class eType { TOY, CLOTH, BOOK };

    static void Describe(engine::Type<CleanDraggableItem>& type);

    eType ItemType() const { return m_Type; }
    const CleanStoringBox& TargetBox() const { return *m_TargetBox; }
    CleanStoringBox::eStoringType HoverOn() const { return m_HoverOn; }
    void SetBoxes(const CleanStoringBox& target, std::initializer_list<const CleanStoringBox*> all);

    bool m_HasPlayedFirstTouchVO = false;
    int m_NumConsecutiveIncorrectTries = 0;

    void OnStart() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

protected:
    void OnItemDragInsideZone() override;
    void OnItemDragInsideWrongZone() override;
    void OnItemDropInsideZone() override;

private:
    void Show(const std::string& sprite) const;
    void MoveIntoBox();
    void Hide() { Owner().SetActive(false); }

    eType m_Type = eType::BOOK;
    // Sprites: on the floor, held, on the shelf; empty: no change.
    std::string m_GroundSprite, m_AlternativeSprite, m_BookState;
    CleanStoringBox::eStoringType m_HoverOn = CleanStoringBox::eStoringType::DRESSER;
    engine::Ref<const CleanStoringBox> m_TargetBox;
    std::vector<engine::Ref<const CleanStoringBox>> m_OtherBoxes;
    bool m_TouchActive = true;
};
ENUM_NAMES(CleanDraggableItem::eType, TOY, CLOTH, BOOK)

} // namespace Plumo
