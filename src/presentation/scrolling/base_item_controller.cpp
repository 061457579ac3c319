/*
 * Fills a row of slots from a list of entries, and takes the previous contents out again first. A
 * new list enters through SetScrollData: slots are created on first use, old contents go back to
 * their entries, the number of slots is fitted to the list, and InitContainers refills them. A
 * slot shows an entry by becoming the parent of its display object, so contents have to leave a
 * slot before it is refilled or destroyed. These steps share the list, the vector of slots and the
 * selected index, where -1 means that the selection must be found again.
 */
#include "presentation/scrolling/base_item_controller.h"

#include "engine/graphics/collider.h"
#include "engine/objects/random.h"
#include "media/audio_manager.h"
#include "presentation/scrolling/for_each_in_children.h"
#include "presentation/scrolling/item_container.h"
#include "presentation/scrolling/scroll_data.h"
#include "presentation/widgets/ui_button.h"
#include "services/telemetry/plumo_telemetry.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(BaseItemController)

void BaseItemController::Describe(engine::Type<BaseItemController>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_InitialScrollData", &BaseItemController::m_InitialScrollData);
    type.Field("m_ItemContainersParent", &BaseItemController::m_ItemContainersParent);
    type.Field("m_NbItemContainer", &BaseItemController::m_NbItemContainer);
    type.Field("m_FirstItemAtBegin", &BaseItemController::m_FirstItemAtBegin);
    type.Field("m_FixedColliderSize", &BaseItemController::m_FixedColliderSize);
    type.Field("m_TouchPriority", &BaseItemController::m_TouchPriority);
    type.Field("m_HandleMultipleTouch", &BaseItemController::m_HandleMultipleTouch);
    type.Field("m_AllowInputOnControllerMove", &BaseItemController::m_AllowInputOnControllerMove);
    type.Field("m_MoveThreshold", &BaseItemController::m_MoveThreshold);
    type.Field("m_BeginClippingPoint", &BaseItemController::m_BeginClippingPoint);
    type.Field("m_EndClippingPoint", &BaseItemController::m_EndClippingPoint);
    type.Field("m_CenterPoint", &BaseItemController::m_CenterPoint);
    type.Field("m_IsVertical", &BaseItemController::m_IsVertical);
    type.Field("m_LayerMask", &BaseItemController::m_LayerMask);
    type.Field("m_DetectsButtonsInItemContainer", &BaseItemController::m_DetectsButtonsInItemContainer);
    type.Field("m_LogButtonEvents", &BaseItemController::m_LogButtonEvents);
    type.Field("m_FixedPadding", &BaseItemController::m_FixedPadding);
}

// With no initial list the slots are still created, because SetScrollData initializes before it
// tests for null.
void BaseItemController::OnCreate() { SetScrollData(m_InitialScrollData.Get()); }

void BaseItemController::Initialize(bool force) {
    if (m_IsInitialized && !force) return;
    // Set before the work, so that an overridden step which asks for the selected entry does not
    // start the creation again through GetSelectedComponent.
    m_IsInitialized = true;
    // Must precede CreateItemContainers, which destroys the slot objects while borrowed display
    // objects may still be their children.
    ClearScrollController();
    CreateItemContainers();
    if (m_ScrollData) m_ScrollData->Initialization(true);
}

void BaseItemController::SetScrollData(Plumo::ScrollData* data) {
    Initialize(false);
    if (!data) return;
    // Empties the slots while m_ScrollData is still the old list. Otherwise SwapItemContainerData
    // would find them occupied and hide the old entries through the new list.
    ClearScrollController();
    m_ScrollData = data;
    data->Initialization(true);
    AdjustNbItemContainer(-1);
    InitContainers(0, false);
}

// --- Objects created when content gives none

engine::SceneObject& BaseItemController::ItemContainersParent() {
    if (!m_ItemContainersParent)
        m_ItemContainersParent = &engine::SceneObject::Create("ItemContainer", &Owner());
    return *m_ItemContainersParent;
}

// The created point lies halfway between the clipping points, as a sibling of the first: with
// these at x = -300 and x = 500 it is at x = 100. Both clipping points must be set unless content
// gives a centre. It is computed once and does not follow them later.
engine::SceneObject& BaseItemController::CenterPoint() {
    if (!m_CenterPoint) {
        m_CenterPoint = &engine::SceneObject::Create("CenterPoint", m_BeginClippingPoint->Parent());
        m_CenterPoint->SetPosition((m_BeginClippingPoint->Position() + m_EndClippingPoint->Position()) *
                                   0.5f);
        m_CenterPoint->SetAngles({0, 0, 0});
    }
    return *m_CenterPoint;
}

// --- The slots

ItemContainer* BaseItemController::Container(int index) const {
    return index >= 0 && index < ContainerCount() ? m_ItemContainers[size_t(index)].Get() : nullptr;
}

void BaseItemController::CreateItemContainers() {
    for (const auto& container : m_ItemContainers)
        if (container) engine::Destroy(&container->Owner());
    m_ItemContainers.clear();
    AdjustContainerSize(std::max(m_NbItemContainer, 0));
}

// Multiple touch has to be set here, before the slot starts, since the slot passes that value on
// only when it registers for touches.
ItemContainer& BaseItemController::CreateItemContainer(const std::string& itemContainerName) {
    auto& container =
        engine::SceneObject::Create(itemContainerName, &ItemContainersParent()).AddComponent<ItemContainer>();
    container.SetScrollController(this);
    container.SetTouchPriority(m_TouchPriority);
    container.SetHandleMultipleTouch(m_HandleMultipleTouch);
    container.SetMoveThreshold(m_MoveThreshold);
    return container;
}

void BaseItemController::EnableItemContainers(bool isEnabled) {
    for (const auto& container : m_ItemContainers)
        if (container) container->Owner().SetActive(isEnabled);
}

// The length of the list comes first, a requested number last. With m_NbItemContainer at 10, a
// list of 4 entries cuts 10 slots to 4; a later list of 25 brings them back to 10, because
// shrinking leaves m_NbItemContainer alone. A request is applied, and remembered, only if neither
// of these corrections was due.
void BaseItemController::AdjustNbItemContainer(int newNbItemContainerAmount) {
    if (!m_ScrollData) return;
    const int items = m_ScrollData->Count(), needed = std::min(items, std::max(m_NbItemContainer, 0));
    if (items < ContainerCount()) {
        AdjustContainerSize(items);
    } else if (ContainerCount() < needed) {
        AdjustContainerSize(needed);
    } else if (newNbItemContainerAmount >= 0) {
        AdjustContainerSize(newNbItemContainerAmount);
        m_NbItemContainer = newNbItemContainerAmount;
    }
}

// Takes slots from the end and adds them there, so the remaining ones keep their index. The number
// must be 0 or more, as the first loop would otherwise go on with an empty vector;
// CreateItemContainers clamps it for that reason.
void BaseItemController::AdjustContainerSize(int newNbItemContainerAmount) {
    while (ContainerCount() > newNbItemContainerAmount) {
        if (ItemContainer* container = m_ItemContainers.back().Get()) {
            // Comes before the slot is destroyed, so that the entry gets its display object back.
            RemoveScrollDataItem(*container);
            engine::Destroy(&container->Owner());
        }
        m_ItemContainers.pop_back();
    }
    // The name is built before the slot is added, so it carries the slot's own index: with three
    // slots present the next is ItemContainer3.
    while (ContainerCount() < newNbItemContainerAmount)
        m_ItemContainers.push_back(&CreateItemContainer("ItemContainer" + std::to_string(ContainerCount())));
    // New slots have not been given the layer yet. The others simply get it once more.
    ApplyLayerMask();
}

void BaseItemController::SetLayerMask(std::string layer) {
    m_LayerMask = std::move(layer);
    ApplyLayerMask();
}

void BaseItemController::ApplyLayerMask() {
    const int layer = engine::Layers::Index(m_LayerMask);
    // A negative index leaves the slots on the layer they are on.
    if (layer < 0) return;
    for (const auto& container : m_ItemContainers)
        if (container) container->Owner().SetLayer(layer);
}

// --- Contents of the slots

void BaseItemController::InitContainers(int startItemIndex, bool) {
    // Runs before the test for an empty list, so the slots become active even if there is nothing
    // to put in them.
    EnableItemContainers(true);
    if (!m_ScrollData || m_ScrollData->Count() == 0) return;
    // Forgets the old selection during the refill, so that GetSelectedComponent would search again
    // and not return an index from the previous contents.
    m_SelectedIndex = -1;
    UpdateAllContainerImages(startItemIndex);
    AdjustItemContainerPosition();
    FindSelectedComponent();
}

// The start index is not used here: slot 0 shows entry 0, slot 1 entry 1, and so on. A derived
// class that shows another part of the list has to override this or UpdateContainerImage.
void BaseItemController::UpdateAllContainerImages(int) {
    for (int i = 0; i < ContainerCount(); ++i) UpdateContainerImage(i);
}

void BaseItemController::UpdateContainerImage(int index) {
    ItemContainer* container = Container(index);
    if (!container || !m_ScrollData || m_ScrollData->Count() == 0) return;
    ScrollDataItem* item = m_ScrollData->At(index);
    // The swap must come first. It needs the slot's old entry and display object to give them
    // back, and UpdateItemContainerData overwrites both.
    SwapItemContainerData(*container, item);
    UpdateItemContainerData(*container, item);
    // One component above 0 is enough to fit the collider. With both at 0 the slot's collider
    // stays as it is.
    if (m_FixedColliderSize != engine::Vector2(0)) AdjustItemObjectsColliderSize(*container, item);
}

void BaseItemController::SwapItemContainerData(ItemContainer& container, ScrollDataItem* dataItem) {
    // False if another slot has borrowed the display object in the meantime. It is then left
    // alone, as hiding or moving it here would empty that other slot.
    if (container.HoldsItem()) {
        m_ScrollData->SetComponentVisible(container.ScrollDataItem(), false);
        container.AssignItemAsScrollDataItemChild();
    }
    if (!dataItem || !dataItem->m_ToBeDisplayed) return;
    dataItem->m_ToBeDisplayed->SetParent(&container.Owner());
    // Set after the change of parent, because a local position is relative to the parent.
    dataItem->m_ToBeDisplayed->SetLocalPosition({0, 0, 0});
    m_ScrollData->SetComponentVisible(dataItem, dataItem->ShowInTray());
}

void BaseItemController::UpdateItemContainerData(ItemContainer& container, ScrollDataItem* dataItem) {
    container.SetDetectButtons(m_DetectsButtonsInItemContainer);
    container.SetScrollDataItem(dataItem);
    container.SetItem(dataItem ? dataItem->m_ToBeDisplayed.Get() : nullptr);
}

// Unlike a swap, this leaves the slot without an entry. The references are cleared last, because
// giving back the display object needs both of them. Clearing the entry also ends the slot's
// observation of its buttons.
void BaseItemController::RemoveScrollDataItem(ItemContainer& container) {
    if (container.HoldsItem()) {
        container.Item()->SetActive(false);
        container.AssignItemAsScrollDataItemChild();
        container.Item()->SetLocalPosition({0, 0, 0});
    }
    container.SetScrollDataItem(nullptr);
    container.SetItem(nullptr);
}

void BaseItemController::ClearScrollController() {
    for (const auto& container : m_ItemContainers)
        if (container) RemoveScrollDataItem(*container);
}

// --- Sizes

void BaseItemController::GetScrollDataItemColliderInfo(const ScrollDataItem* dataItem,
                                                       const engine::SceneObject* toBeDisplayed,
                                                       engine::Vector3& colliderSize,
                                                       engine::Vector3& colliderCenter) {
    // The entry's own collider is preferred, then a box collider found through the display object.
    // Without either, the renderers give the size and the centre is left unchanged.
    const engine::Collider* collider = dataItem ? dataItem->m_ItemCollider.Get() : nullptr;
    if (!collider && toBeDisplayed) collider = toBeDisplayed->FindComponent<engine::BoxCollider>();
    if (collider || toBeDisplayed) {
        const engine::Vector3 scale = ItemContainersParent().Scale(); // a slot has none of its own
        engine::Vector3 size(0);
        if (collider) {
            const engine::SceneObject& origin = toBeDisplayed ? *toBeDisplayed : collider->Owner();
            size = collider->WorldBounds().Size();
            // World units become units of the slot: an offset of 10 under a parent scaled by 0.5
            // is a centre of 20.
            colliderCenter = (collider->WorldBounds().Center() - origin.Position()) / scale;
        } else {
            ForEachInChildren<engine::Renderer>(*toBeDisplayed, [&](const engine::Renderer& renderer) {
                // Takes the largest extent on each axis, not the extent of all renderers together:
                // two of width 2 side by side give 2, not 4.
                size = glm::max(size, renderer.WorldBounds().Size());
            });
        }
        // Width and height are decided separately, and depth is not touched. A fixed size of (0,
        // 120) with a measured width of 200 and a scale of 0.5 gives 400 by 120; the fixed value
        // is not divided by the scale.
        for (int axis = 0; axis < 2; ++axis)
            colliderSize[axis] =
                m_FixedColliderSize[axis] > 0 ? m_FixedColliderSize[axis] : size[axis] / scale[axis];
    }
    // Comes last to override even a fixed size, so that a slot whose entry is not shown has no
    // area.
    if (dataItem && !dataItem->ShowInTray()) colliderSize.x = colliderSize.y = 0;
}

void BaseItemController::AdjustItemObjectsColliderSize(ItemContainer& container,
                                                       const ScrollDataItem* dataItem) {
    auto* box = container.FindComponent<engine::BoxCollider>();
    if (!box) return;
    // Starts from the present values, since the call below may leave some of them unset.
    engine::Vector3 size = box->Size(), center = box->Center();
    GetScrollDataItemColliderInfo(dataItem, dataItem ? dataItem->m_ToBeDisplayed.Get() : nullptr, size,
                                  center);
    box->SetBox(center, size);
}

// --- Selection

ScrollDataItem* BaseItemController::GetSelectedComponent() {
    Initialize(false);
    if (m_SelectedIndex == -1) FindSelectedComponent();
    return m_ScrollData ? m_ScrollData->At(m_SelectedIndex) : nullptr;
}

// A negative index from the list becomes 0, so callers cannot tell a missing id from the first
// entry.
int BaseItemController::GetItemIndexByItemId(std::string_view itemId) const {
    return m_ScrollData ? std::max(m_ScrollData->GetIndex(itemId), 0) : 0;
}

// Compares addresses, not ids. A missing entry, or no list at all, also gives 0.
int BaseItemController::GetItemIndexByScrollDataItem(const ScrollDataItem* item) const {
    for (int i = 0; m_ScrollData && i < m_ScrollData->Count(); ++i)
        if (m_ScrollData->At(i) == item) return i;
    return 0;
}

void BaseItemController::PlayRandomSelectionSFX() {
    AudioManager::Instance().PlaySFX(engine::Random::Pick(m_SFXSelectionItems));
}

// --- Notifications of slots

void BaseItemController::HandleItemContainerTouchEvents(ItemContainer& itemContainer,
                                                        const engine::Value& args) {
    // A slot passes a button as the argument for button events and nothing for touches, which
    // separates the two kinds here.
    if (auto* button = args.As<UIButton*>()) {
        if (m_LogButtonEvents && button->State() == UIButton::ButtonState::ButtonFire)
            PlumoStudios::Telemetry::PlumoTelemetry::LogEvent(itemContainer.ItemId());
        OnItemContainerButtonClick(*button);
        return;
    }
    // The state is read from the slot and so has to be handled during the notification: the slot
    // resets it as soon as its observers return after the end of a touch.
    switch (itemContainer.TouchState()) {
    case ItemContainer::TouchStates::TouchStart: OnItemContainerTouchStart(itemContainer); break;
    case ItemContainer::TouchStates::TouchMove: OnItemContainerTouchMoved(itemContainer); break;
    case ItemContainer::TouchStates::TouchEnd: OnItemContainerTouchEnd(itemContainer); break;
    case ItemContainer::TouchStates::TouchFail: break;
    }
}

void BaseItemController::OnItemContainerButtonClick(UIButton& button) { NotifyObservers(&button); }

} // namespace Plumo
