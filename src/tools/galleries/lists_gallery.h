#pragma once
// Reacts to the lists of the gallery: enlarges the selected icon, scrolls to a tapped one, and makes a pressed toy hop.
#include "presentation/scrolling/item_manager.h"

namespace Plumo {

class ListsGallery : public ItemManager {
protected:
    void RegisterSubjectsList() override;
    void OnScrollSelectItem(ScrollDataItem* item) override;
    void OnItemTouchTap(ItemContainer& container) override;
    void OnButtonFire(UIButton& button) override;

private:
    engine::Ref<engine::SceneObject> m_Chosen;
};

} // namespace Plumo
