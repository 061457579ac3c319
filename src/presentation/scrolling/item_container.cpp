/*
 * Handles the touches of one slot and the events of buttons in the entry it shows. A touch stores
 * its start; moving past the threshold changes the state, which rules out a tap; the end checks
 * for a tap, notifies the observers and then resets both states, so observers must read them
 * during the call. Setting an entry renews the list of observed buttons, whose events OnNotify
 * forwards or cancels by the same conditions that apply to the slot's own touches.
 */
#include "presentation/scrolling/item_container.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/host/device.h"
#include "media/audio_manager.h"
#include "presentation/scrolling/base_item_controller.h"
#include "presentation/scrolling/for_each_in_children.h"
#include "presentation/scrolling/scroll_data.h"
#include "presentation/touch/touch_manager.h"
#include "presentation/widgets/ui_button.h"

#include <cmath>

namespace Plumo {

REGISTER_TYPE(ItemContainer)

void ItemContainer::Describe(engine::Type<ItemContainer>& type) {
    type.Inherits<SubjectObserver>();
    // Bounds relies on this collider and uses it without a test for null.
    type.Requires<engine::BoxCollider>();
}

void ItemContainer::OnStart() {
    SubjectObserver::OnStart();
    if (!m_AssignedCamera) m_AssignedCamera = engine::Camera::ForLayer(engine::Layers::GUI);
    // Priority and button detection set before this point are only stored, and reach the touch
    // handler here. Their setters update the handler directly afterwards.
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {!m_DetectButtons, m_HandleMultipleTouch});
}

void ItemContainer::SetScrollController(BaseItemController* controller) {
    // The previous controller must stop observing first, or it would go on receiving this slot's
    // notifications.
    if (m_ScrollController) UnregisterObserver(m_ScrollController.Get());
    m_ScrollController = controller;
    if (controller) RegisterObserver(controller);
}

void ItemContainer::SetTouchPriority(TouchHandler::Priority priority) {
    m_TouchPriority = priority;
    if (m_TouchableComponent) m_TouchableComponent->getTouchHandler().m_Priority = priority;
}

void ItemContainer::SetDetectButtons(bool detect) {
    m_DetectButtons = detect;
    // The opposite of detection: a slot that swallowed touches would keep them from the buttons
    // inside it.
    if (m_TouchableComponent) m_TouchableComponent->getTouchHandler().m_swallowsTouches = !detect;
}

// --- The entry

void ItemContainer::SetScrollDataItem(Plumo::ScrollDataItem* item) {
    if (Plumo::ScrollDataItem* old = m_ScrollDataItem.Get(); old != item) {
        // Both hooks run while the slot still refers to the old entry, and the first is skipped
        // when the slot is emptied.
        if (item) OnScrollDataItemChanged(*item);
        OnItemChanged(old, item);
        m_ScrollDataItem = item;
        ResetTouchStates(); // a touch of the old entry must not tap the new one
    }
    // Done even if the entry is the same, so setting it again picks up buttons that were added to
    // or removed from its display object.
    for (const auto& button : m_SubjectsList)
        if (button) button->UnregisterObserver(this);
    m_SubjectsList.clear();
    if (!item || !item->m_ToBeDisplayed) return;
    ForEachInChildren<UIButton>(*item->m_ToBeDisplayed, [this](UIButton& button) {
        button.RegisterObserver(this);
        m_SubjectsList.push_back(&button);
    });
}

// Another slot takes the display object by changing its parent and does not tell this one, so
// m_Item alone proves nothing.
bool ItemContainer::HoldsItem() const { return m_Item && m_Item->Parent() == &Owner(); }

// Leaves m_Item and the entry set; callers replace or clear them afterwards.
void ItemContainer::AssignItemAsScrollDataItemChild() {
    if (!HoldsItem()) return;
    if (m_ScrollDataItem)
        m_Item->SetParent(&m_ScrollDataItem->Owner());
    else
        engine::Destroy(m_Item.Get()); // its entry is gone
}

const std::string& ItemContainer::ItemId() const {
    // Static, so that the returned reference stays valid when there is no entry.
    static const std::string NONE;
    return m_ScrollDataItem ? m_ScrollDataItem->ItemId() : NONE;
}

const engine::Bounds& ItemContainer::Bounds() const {
    if (!m_Collider) m_Collider = FindComponent<engine::BoxCollider>();
    return m_Collider->WorldBounds();
}

// --- Touches

bool ItemContainer::CanTouchMove() const {
    // Without a controller, only the slot's own animation blocks touches.
    return !m_IsAnimating && (!m_ScrollController || !m_ScrollController->IsItemControllerMoved() ||
                              m_ScrollController->AllowInputOnControllerMove());
}

bool ItemContainer::CanTouchStart() const { return m_TouchState != TouchStates::TouchMove && CanTouchMove(); }

// AllowInputOnControllerMove does not count here. With it on, a touch may begin while the
// controller moves, but gives no tap if the controller is still moving at the end.
bool ItemContainer::CanTouchEnd() const {
    return !m_IsAnimating && (!m_ScrollController || !m_ScrollController->IsItemControllerMoved());
}

bool ItemContainer::OnTouchBegan(const TouchEvent& evt) {
    // A second finger is refused while the first is down. CanTouchStart does not test for that
    // itself, because OnNotify also uses it for buttons, which may go down while the slot is
    // touched.
    if (!CanTouchStart() || m_TouchState == TouchStates::TouchStart) return false;
    m_TouchState = TouchStates::TouchStart;
    m_TouchBeginPosition = evt.position;
    if (m_AssignedCamera) m_CurrentTouchedPosition = m_AssignedCamera->ScreenToWorld({evt.position, 0});
    NotifyObservers();
    return true;
}

void ItemContainer::OnTouchMoved(const TouchEvent& evt) {
    const engine::Vector2 delta = glm::abs(evt.position - m_TouchBeginPosition);
    // The mean of both directions, each as a fraction of the screen: 100 pixels across and 100
    // down on a screen of 1000 by 2000 give (0.1 + 0.05) / 2 = 0.075. A threshold of 0.05 makes
    // that a move, one of 0.1 still allows a tap.
    const float fraction =
        (delta.x / float(engine::Screen::Width()) + delta.y / float(engine::Screen::Height())) / 2;
    if (m_MoveThreshold <= 0 || fraction <= m_MoveThreshold || !CanTouchMove()) return;
    m_TouchState = TouchStates::TouchMove;
    if (m_AssignedCamera) m_CurrentTouchedPosition = m_AssignedCamera->ScreenToWorld({evt.position, 0});
}

void ItemContainer::OnTouchEnded(const TouchEvent& evt) {
    if (m_AssignedCamera) m_CurrentTouchedPosition = m_AssignedCamera->ScreenToWorld({evt.position, 0});
    if (evt.phase == TouchPhase::Canceled)
        m_TouchSubState = TouchSubStates::TouchFail;
    else if (CanTouchEnd())
        CheckEndTapAction(evt);
    // Set only after the check for a tap, which requires the state TouchStart.
    m_TouchState = TouchStates::TouchEnd;
    NotifyObservers();
    ResetTouchStates();
}

// A tap ends over the slot, and no other finger is on it.
void ItemContainer::CheckEndTapAction(const TouchEvent& evt) {
    if (!m_TouchableComponent || m_TouchState != TouchStates::TouchStart ||
        m_TouchSubState != TouchSubStates::TouchFail)
        return;
    // The finger that ends must be over the slot and other claimed ones must not: a second finger
    // still resting on it prevents the tap, one that has slid off does not.
    for (const auto& [finger, began] : m_TouchableComponent->getTouchHandler().m_ClaimedTouches)
        if (m_TouchableComponent->IsOver(finger) != (finger == evt.fingerId)) return;
    PlayTapSFX();
    m_TouchSubState = TouchSubStates::TouchTap;
}

void ItemContainer::PlayTapSFX() {
    if (m_ScrollDataItem && m_ScrollDataItem->m_SFXTap)
        AudioManager::Instance().PlaySFX(m_ScrollDataItem->m_SFXTap);
}

void ItemContainer::ResetTouchStates() {
    m_TouchState = TouchStates::TouchFail;
    m_TouchSubState = TouchSubStates::TouchFail;
}

// --- Buttons inside

void ItemContainer::ReleaseButtons() {
    // A listener may change the slot's entry, and so this list.
    for (size_t i = 0; i < m_SubjectsList.size(); ++i) {
        auto* button = dynamic_cast<UIButton*>(m_SubjectsList[i].Get());
        const TouchHandler* handler = button ? button->GetTouchHandler() : nullptr;
        // Buttons that no finger holds are left alone.
        if (handler && !handler->m_ClaimedTouches.empty()) button->CancelButton();
    }
}

void ItemContainer::OnNotify(ISubject* subject, const engine::Value& args) {
    using enum UIButton::ButtonState;
    auto* button = dynamic_cast<UIButton*>(subject);
    if (!m_DetectButtons || !button || !args.Holds<UIButton::ButtonState>()) return;
    const auto state = args.As<UIButton::ButtonState>();
    if (state == ButtonIdle) return;
    // Going down, going up and firing have separate conditions. While the controller moves with
    // input allowed, down and up can pass, but a fire is cancelled and the observers do not hear
    // of it.
    if ((state == ButtonDown && !CanTouchStart()) || (state == ButtonUp && !CanTouchMove()) ||
        (state == ButtonFire && !CanTouchEnd()))
        button->CancelButton();
    else
        NotifyObservers(button);
}

} // namespace Plumo
