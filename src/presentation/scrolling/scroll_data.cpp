/*
 * Keeps the ordered entries that a carousel shows and decides which of them are visible and
 * highlighted. Initialization gathers the entries below the owner, sorts them by name and hides
 * their display objects; SetComponentVisible shows or hides one later on. The highlighted id is
 * shared state: HighlightItem applies it at once to entries on show, and SetComponentVisible
 * applies it to the others when their turn comes. Objects for entries can also be made here, from
 * templates named after their ids.
 */
#include "presentation/scrolling/scroll_data.h"

#include "core/texts/text.h"
#include "engine/graphics/collider.h"
#include "engine/objects/log.h"
#include "engine/objects/template.h"
#include "engine/sound/audio.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(ScrollDataItem)
REGISTER_TYPE(ScrollData)
REGISTER_TYPE(ScrollItemAssetManager)

// --- One entry

void ScrollDataItem::Describe(engine::Type<ScrollDataItem>& type) {
    type.Inherits<Component>();
    type.Field("m_ToBeDisplayed", &ScrollDataItem::m_ToBeDisplayed);
    type.Field("m_ItemCollider", &ScrollDataItem::m_ItemCollider);
    type.Field("m_SFXTouchBegin", &ScrollDataItem::m_SFXTouchBegin);
    type.Field("m_SFXTouchEnded", &ScrollDataItem::m_SFXTouchEnded);
    type.Field("m_SFXTap", &ScrollDataItem::m_SFXTap);
    type.Field("m_Alignment", &ScrollDataItem::m_Alignment);
    type.Field("m_AlignmentPadding", &ScrollDataItem::m_AlignmentPadding);
    type.Field("m_ItemId", &ScrollDataItem::m_ItemId);
    type.Field("m_HighlightItem", &ScrollDataItem::m_HighlightItem);
    type.Field("m_ShowInTray", &ScrollDataItem::m_ShowInTray);
}

int ScrollDataItem::CompareTo(const engine::Object* other) const {
    if (!other) return 0;
    if (const auto* item = dynamic_cast<const ScrollDataItem*>(other))
        return CompareNames(Name(), item->Name());
    engine::Log::Warning("CompareTo: Object is not an ScrollDataItem");
    return 0;
}

void ScrollDataItem::HighlightItem(bool enable) {
    m_ItemIsHighlighted = enable;
    if (m_HighlightItem) m_HighlightItem->SetActive(enable);
}

// --- The list

void ScrollData::Describe(engine::Type<ScrollData>& type) {
    type.Inherits<Component>();
    type.Field("m_ComponentList", &ScrollData::m_ComponentList);
    type.Field("m_AutoFeedComponentList", &ScrollData::m_AutoFeedComponentList);
    type.Field("m_SortComponentList", &ScrollData::m_SortComponentList);
    type.Field("m_HighlightedItemId", &ScrollData::m_HighlightedItemId);
}

ScrollDataItem* ScrollData::At(int index) const {
    return index >= 0 && index < Count() ? m_ComponentList[size_t(index)].Get() : nullptr;
}

int ScrollData::GetIndex(std::string_view itemId) const {
    const auto found = std::ranges::find_if(
        m_ComponentList, [&](const auto& item) { return item && item->ItemId() == itemId; });
    return found == m_ComponentList.end() ? -1 : int(found - m_ComponentList.begin());
}

ScrollDataItem* ScrollData::GetScrollDataItemItemByItemId(std::string_view itemId) const {
    return At(GetIndex(itemId));
}

void ScrollData::InsertBefore(ScrollDataItem* toInsert, const ScrollDataItem* nextItem) {
    // An entry can't be its own neighbour: erased first, it would no longer be found and would
    // land at the end.
    if (!toInsert || toInsert == nextItem) return;
    // Erasing comes before the search, since it shifts the elements and would invalidate the
    // iterator. Moving C before A in A, B, C leaves A, B and then gives C, A, B. A neighbour that
    // isn't in the list counts as none.
    std::erase(m_ComponentList, toInsert);
    const auto next = nextItem ? std::find(m_ComponentList.begin(), m_ComponentList.end(), nextItem)
                               : m_ComponentList.end();
    m_ComponentList.insert(next, toInsert);
}

void ScrollData::InsertAfter(ScrollDataItem* toInsert, const ScrollDataItem* prevItem) {
    if (!toInsert || toInsert == prevItem) return;
    std::erase(m_ComponentList, toInsert);
    const auto previous = prevItem ? std::find(m_ComponentList.begin(), m_ComponentList.end(), prevItem)
                                   : m_ComponentList.end();
    // Here end() means no neighbour, or one that isn't listed, and stands for the front; stepping
    // past end() would be undefined.
    m_ComponentList.insert(previous == m_ComponentList.end() ? m_ComponentList.begin() : previous + 1,
                           toInsert);
}

void ScrollData::Initialization(bool forceInitialized) {
    if (m_IsInitialized && !forceInitialized) return;
    if (m_AutoFeedComponentList) FeedComponentList();
    // Runs after the feed so that newly gathered entries are hidden too; hiding also brings their
    // highlight up to date.
    for (const auto& item : m_ComponentList) SetComponentVisible(item.Get(), false);
    m_IsInitialized = true;
}

void ScrollData::FeedComponentList() {
    RefreshComponentList();
    if (!m_SortComponentList) return;
    // Stable, so entries that compare as equal stay in the order in which they were found.
    std::ranges::stable_sort(m_ComponentList,
                             [](const auto& a, const auto& b) { return a->CompareTo(b.Get()) < 0; });
}

void ScrollData::RefreshComponentList() {
    const auto found = Owner().FindAllInChildren<ScrollDataItem>(true);
    m_ComponentList.assign(found.begin(), found.end());
}

// --- Highlight

void ScrollData::RefreshHighlight(ScrollDataItem& dataItem) {
    // The first test matters while nothing is highlighted: an entry without an id would otherwise
    // match the empty highlighted id.
    if (!m_HighlightedItemId.empty() && dataItem.ItemId() == m_HighlightedItemId)
        HighlightData(dataItem);
    else
        UnhighlightData(dataItem);
}

static bool IsShown(const ScrollDataItem* item) {
    return item && item->m_ToBeDisplayed && item->m_ToBeDisplayed->IsActive();
}

void ScrollData::HighlightItem(const std::string& itemId) {
    if (itemId.empty() || itemId == m_HighlightedItemId) return;
    // Set before the loop, because RefreshHighlight compares against it; the same pass thus lights
    // the new entry and puts out the old one.
    m_HighlightedItemId = itemId;
    for (const auto& item : m_ComponentList)
        if (IsShown(item.Get())) RefreshHighlight(*item);
}

void ScrollData::UnHighlightItem() {
    // The id is taken out before the loop, so an entry shown from now on comes up unhighlighted;
    // hidden ones are corrected by SetComponentVisible.
    const std::string itemId = std::exchange(m_HighlightedItemId, "");
    if (itemId.empty()) return;
    for (const auto& item : m_ComponentList)
        if (IsShown(item.Get()) && item->ItemId() == itemId) UnhighlightData(*item);
}

void ScrollData::SetComponentVisible(ScrollDataItem* dataItem, bool visible) {
    if (!dataItem || !dataItem->m_ToBeDisplayed) return;
    dataItem->m_ToBeDisplayed->SetActive(visible);
    RefreshHighlight(*dataItem);
}

// --- Templates

void ScrollItemAssetManager::Describe(engine::Type<ScrollItemAssetManager>& type) {
    type.Inherits<Component>();
    type.Field("m_PrefabPath", &ScrollItemAssetManager::m_PrefabPath);
    type.Field("m_UseDefaultLoadDropItem", &ScrollItemAssetManager::m_UseDefaultLoadDropItem);
}

engine::SceneObject* ScrollItemAssetManager::LoadDropItem(const std::string& itemId) {
    if (!m_UseDefaultLoadDropItem || m_PrefabPath.empty()) return nullptr;
    // With the path "trays" and the id "apple" this asks for "trays/apple".
    const auto original = engine::Template::LoadResource(m_PrefabPath + "/" + itemId);
    return original ? &engine::Instantiate(*original) : nullptr;
}

} // namespace Plumo
