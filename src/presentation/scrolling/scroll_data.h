#pragma once
// What a carousel shows: a list of entries in their order, by default the objects below it, sorted by name. An entry's
// display object is hidden until a slot of the carousel borrows it.
#include "engine/objects/component.h"
#include "media/sound_clip.h"

#include <string>
#include <vector>

namespace engine {
class Collider;
}

namespace Plumo {

class ScrollDataItem : public engine::Component {
public:
    enum class eAlignment { CENTER, LEFT_OR_BOTTOM, RIGHT_OR_TOP }; // across the carousel

    static void Describe(engine::Type<ScrollDataItem>& type);

    virtual const std::string& ItemId() const { return m_ItemId; }
    virtual void SetItemId(std::string itemId) { m_ItemId = std::move(itemId); }
    bool ShowInTray() const { return m_ShowInTray; } // one that isn't shown takes no room
    void SetShowInTray(bool show) { m_ShowInTray = show; }

    // By the names of their objects, as people sort them.
    virtual int CompareTo(const engine::Object* other) const;

    virtual void HighlightItem(bool enable);
    bool ItemIsHighlighted() const { return m_ItemIsHighlighted; }
    engine::SceneObject* GetHighlightItem() const { return m_HighlightItem.Get(); }

    engine::Ref<engine::SceneObject> m_ToBeDisplayed;
    engine::Ref<engine::Collider> m_ItemCollider; // gives the entry's size, when there is one
    SoundClip m_SFXTouchBegin, m_SFXTouchEnded, m_SFXTap;
    eAlignment m_Alignment = eAlignment::CENTER;
    float m_AlignmentPadding = 0;

private:
    std::string m_ItemId;
    engine::Ref<engine::SceneObject> m_HighlightItem; // shown while the entry is highlighted
    bool m_ItemIsHighlighted = false;
    bool m_ShowInTray = true;
};
ENUM_NAMES(ScrollDataItem::eAlignment, CENTER, LEFT_OR_BOTTOM, RIGHT_OR_TOP)

class ScrollData : public engine::Component {
public:
    static void Describe(engine::Type<ScrollData>& type);

    const std::vector<engine::Ref<ScrollDataItem>>& ComponentList() const { return m_ComponentList; }
    int Count() const { return int(m_ComponentList.size()); }
    ScrollDataItem* At(int index) const; // null outside the list
    bool IsInitialized() const { return m_IsInitialized; }

    virtual int GetIndex(std::string_view itemId) const; // the first of that id, or -1
    ScrollDataItem* GetScrollDataItemItemByItemId(std::string_view itemId) const;

    // Entries that are in the list move. Without a neighbour: to the end, or to the front.
    virtual void InsertBefore(ScrollDataItem* toInsert, const ScrollDataItem* nextItem);
    virtual void InsertAfter(ScrollDataItem* toInsert, const ScrollDataItem* prevItem);

    virtual void Initialization(bool forceInitialized); // gathers the entries and hides them
    virtual void FeedComponentList();
    virtual void RefreshComponentList();

    // One id at a time. Items shown later are highlighted, too.
    const std::string& HighlightedItemId() const { return m_HighlightedItemId; }
    virtual void HighlightItem(const std::string& itemId);
    virtual void UnHighlightItem();
    virtual void SetComponentVisible(ScrollDataItem* dataItem, bool visible);

    void OnCreate() override { Initialization(false); }
    void OnDestroy() override { m_ComponentList.clear(); }

protected:
    virtual void HighlightData(ScrollDataItem& dataItem) { dataItem.HighlightItem(true); }
    virtual void UnhighlightData(ScrollDataItem& dataItem) { dataItem.HighlightItem(false); }

    std::vector<engine::Ref<ScrollDataItem>> m_ComponentList;
    bool m_AutoFeedComponentList = true; // from the objects below it
    bool m_SortComponentList = true;
    std::string m_HighlightedItemId;
    bool m_IsInitialized = false;

private:
    void RefreshHighlight(ScrollDataItem& dataItem);
};

// Makes the objects of entries from templates that are named after their ids.
class ScrollItemAssetManager : public engine::Component {
public:
    static void Describe(engine::Type<ScrollItemAssetManager>& type);
    static ScrollItemAssetManager* Instance() { return m_Instance.Get(); } // the last that a scene brought

    // Null when there is no such template.
    virtual engine::SceneObject* LoadDropItem(const std::string& itemId);

    void OnCreate() override { m_Instance = this; }

private:
    inline static engine::Ref<ScrollItemAssetManager> m_Instance;
    std::string m_PrefabPath;
    bool m_UseDefaultLoadDropItem = true;
};

} // namespace Plumo
