#pragma once
// Base class for the owner of a carousel, with one callback for each of the carousel's events. It observes the
// carousel, which content lists among its subjects.
#include "core/patterns/observer.h"
#include "presentation/scrolling/item_container.h"

namespace Plumo {

class ScrollData;
class ScrollTouchController;
class UIButton;

class ItemManager : public SubjectObserver {
public:
    static void Describe(engine::Type<ItemManager>& type);
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    virtual void OnItemTouchBegin(ItemContainer&) {}
    virtual void OnItemTouchTap(ItemContainer&) {}
    virtual void OnItemTouchDrop(ItemContainer&) {}
    virtual void OnItemTouchDrag(ItemContainer&) {}
    virtual void OnItemTouchCancel(ItemContainer&) {}

    // A held button is cancelled when the list begins to move. Overrides of these three have to call the base.
    virtual void OnButtonDown(UIButton& button) { m_DownButton = &button; }
    virtual void OnButtonUp(UIButton&) { m_DownButton = nullptr; }
    virtual void OnScrollTouchMove(ScrollTouchController& touch);

    virtual void OnButtonFire(UIButton&) {}
    virtual void OnScrollTouchBegin(ScrollTouchController&) {}
    virtual void OnScrollTouchEnd(ScrollTouchController&) {}
    virtual void OnScrollTouchCancel(ScrollTouchController&) {}
    virtual void OnScrollSelectItem(ScrollDataItem*) {} // the selected one, as in the next two
    virtual void OnItemSnap(ScrollDataItem*) {}
    virtual void OnScrollStarted(ScrollDataItem*) {}
    virtual void OnScrollFinished() {}

    engine::Ref<ScrollData> m_ScrollData;

private:
    void OnTouch(ScrollTouchController& touch);
    void OnItemTouch(ItemContainer& itemContainer);
    void OnButton(UIButton& button);

    engine::Ref<UIButton> m_DownButton;
    ItemContainer::TouchSubStates m_LastItemContainerSubState = ItemContainer::TouchSubStates::TouchFail;
};

} // namespace Plumo
