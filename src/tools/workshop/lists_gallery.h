#pragma once
// Reacts to the lists of the gallery: the chosen icon is large, a tapped one comes to the middle, a pressed toy hops.
#include "presentation/scrolling/item_manager.h"

namespace Plumo {

class ListsGallery : public ItemManager {
public:
    static void Describe(engine::Type<ListsGallery>& type) { type.Inherits<ItemManager>(); }

protected:
    void RegisterSubjectsList() override;
    void OnScrollSelectItem(ScrollDataItem* item) override;
    void OnItemTouchTap(ItemContainer& container) override;
    void OnButtonFire(UIButton& button) override;

private:
    engine::Ref<engine::SceneObject> m_Chosen;
};

} // namespace Plumo
