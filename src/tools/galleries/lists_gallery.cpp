/*
 * Answers the events of an item manager's lists. Registration sends each carousel's present
 * selection through the same handler as later selections, so the enlarged picture and m_Chosen
 * agree from the start.
 */
#include "tools/galleries/lists_gallery.h"

#include "engine/animation/tween.h"
#include "engine/objects/log.h"
#include "presentation/scrolling/scroll_data.h"
#include "presentation/scrolling/scroll_item_controller.h"
#include "presentation/widgets/ui_button.h"

namespace Plumo {

REGISTER_TYPE(ListsGallery)

static void Grow(engine::SceneObject& picture, float scale) {
    // Two changes within 0.15 seconds would otherwise leave two tweens pulling at the same scale.
    engine::Tweens::Kill(&picture);
    engine::Tweens::Scale(picture, engine::Vector3(scale, scale, 1), 0.15f);
}

void ListsGallery::RegisterSubjectsList() {
    ItemManager::RegisterSubjectsList();
    for (const auto& subject : m_SubjectsList)
        if (auto* carousel = dynamic_cast<ScrollItemController*>(subject.Get()))
            OnScrollSelectItem(carousel->GetSelectedComponent());
}

void ListsGallery::OnScrollSelectItem(ScrollDataItem* item) {
    engine::SceneObject* picture = item ? item->m_ToBeDisplayed->Child("Picture") : nullptr;
    // A picture with its own button is not enlarged, and the earlier choice stays large.
    if (!picture || picture->FindComponent<UIButton>()) return;
    // If the same picture is chosen again, the next Grow kills this shrinking, so it still ends at
    // 1.2.
    if (m_Chosen) Grow(*m_Chosen, 1);
    m_Chosen = picture;
    Grow(*picture, 1.2f);
    engine::Log::Info("chosen: " + item->ItemId());
}

void ListsGallery::OnItemTouchTap(ItemContainer& container) {
    constexpr float SPEED = 900;
    if (auto* carousel = dynamic_cast<ScrollItemController*>(container.ScrollController()))
        carousel->ScrollTo(SPEED, container.ItemId(), true, false);
}

void ListsGallery::OnButtonFire(UIButton& button) {
    engine::Log::Info("a toy hops");
    engine::Tweens::Kill(&button.Owner());
    // A killed hop stops at a scale part way, from which the next one would start.
    button.Owner().SetLocalScale(engine::Vector3(1));
    engine::Tweens::PunchScale(button.Owner(), {0.25f, 0.25f, 0}, 0.5f, 4, 0.5f);
}

} // namespace Plumo
