/*
 * Sorts a carousel's notifications into virtual callbacks by the type of the value they carry: a
 * touch on the list, a touch on a slot, a button or a change of state. Touches on the list and on
 * a slot share m_LastItemContainerSubState, from which the end of a list touch learns whether a
 * slot has taken it. The button that is held down stays in m_DownButton, so that a list that
 * begins to move can cancel it.
 */
#include "presentation/scrolling/item_manager.h"

#include "presentation/scrolling/base_item_controller.h"
#include "presentation/scrolling/scroll_data.h"
#include "presentation/scrolling/scroll_touch_controller.h"
#include "presentation/widgets/ui_button.h"

#include <utility>

namespace Plumo {

REGISTER_TYPE(ItemManager)

void ItemManager::Describe(engine::Type<ItemManager>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_ScrollData", &ItemManager::m_ScrollData);
}

void ItemManager::OnNotify(ISubject* subject, const engine::Value& args) {
    auto* carousel = dynamic_cast<BaseItemController*>(subject);
    if (!carousel) return;
    if (auto* touch = args.As<ScrollTouchController*>()) return OnTouch(*touch);
    if (auto* itemContainer = args.As<ItemContainer*>()) return OnItemTouch(*itemContainer);
    if (auto* button = args.As<UIButton*>()) return OnButton(*button);
    if (!args.Holds<BaseItemController::eNotifyState>()) return;
    switch (args.As<BaseItemController::eNotifyState>()) {
    case BaseItemController::eNotifyState::ITEM_SELECTED:
        OnScrollSelectItem(carousel->GetSelectedComponent());
        break;
    case BaseItemController::eNotifyState::ITEM_SNAPPED: OnItemSnap(carousel->GetSelectedComponent()); break;
    case BaseItemController::eNotifyState::SCROLL_STARTED:
        OnScrollStarted(carousel->GetSelectedComponent());
        break;
    case BaseItemController::eNotifyState::SCROLL_FINISHED: OnScrollFinished(); break;
    }
}

// Each touch starts with TouchFail, which a slot's notification overwrites. If a slot has reported
// TouchTap before the list's touch ends, OnScrollTouchCancel isn't called.
void ItemManager::OnTouch(ScrollTouchController& touch) {
    using enum ScrollTouchController::TouchStates;
    const bool isScroll = touch.TouchSubState() == ScrollTouchController::TouchSubStates::TouchScroll;
    if (touch.TouchState() == TouchStart) {
        m_LastItemContainerSubState = ItemContainer::TouchSubStates::TouchFail;
        OnScrollTouchBegin(touch);
    } else if (touch.TouchState() == TouchMove && isScroll) {
        OnScrollTouchMove(touch);
    } else if (touch.TouchState() == TouchEnd && isScroll) {
        OnScrollTouchEnd(touch);
    } else if (touch.TouchState() == TouchEnd &&
               m_LastItemContainerSubState == ItemContainer::TouchSubStates::TouchFail) {
        OnScrollTouchCancel(touch);
    }
}

void ItemManager::OnScrollTouchMove(ScrollTouchController&) {
    // The reference is cleared before the call, so a press is cancelled once, even if OnButtonUp
    // runs meanwhile.
    if (UIButton* button = std::exchange(m_DownButton, nullptr).Get()) button->CancelButton();
}

void ItemManager::OnItemTouch(ItemContainer& itemContainer) {
    using enum ItemContainer::TouchSubStates;
    const auto state = itemContainer.TouchState();
    m_LastItemContainerSubState = itemContainer.TouchSubState();
    if (state == ItemContainer::TouchStates::TouchStart) return OnItemTouchBegin(itemContainer);
    const bool isEnd = state == ItemContainer::TouchStates::TouchEnd;
    // A drag that ends is a drop. A touch that moves without being a drag calls nothing.
    if (m_LastItemContainerSubState == TouchDrag)
        isEnd ? OnItemTouchDrop(itemContainer) : OnItemTouchDrag(itemContainer);
    else if (isEnd)
        m_LastItemContainerSubState == TouchTap ? OnItemTouchTap(itemContainer)
                                                : OnItemTouchCancel(itemContainer);
}

void ItemManager::OnButton(UIButton& button) {
    using enum UIButton::ButtonState;
    // Reads the state once, so a callback that changes the button can't set off a second callback
    // here.
    const auto state = button.State();
    if (state == ButtonDown) OnButtonDown(button);
    if (state == ButtonUp || state == ButtonCancel) OnButtonUp(button);
    if (state == ButtonFire) OnButtonFire(button);
}

} // namespace Plumo
