/*
 * Walks the object tree once and groups the objects it meets under the keys of the configured
 * entries. Search starts at the owner and rebuilds both the grouped list, which GetAnchor reads,
 * and the flat list of GetAllAnchors. It runs on creation and again after AddAnchor, so later
 * changes to the tree are not noticed by themselves.
 */
#include "activities/care/grooming/anchors_finder.h"

#include "engine/objects/log.h"
#include "presentation/sprites/object_hierarchy.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(AnchorsFinder)

void AnchorsFinder::AnchorEntry::Describe(engine::Type<AnchorEntry>& type) {
    type.Field("m_AnchorEnumName", &AnchorEntry::m_AnchorEnumName);
    type.Field("m_AnchorHierarchyName", &AnchorEntry::m_AnchorHierarchyName);
}

void AnchorsFinder::Describe(engine::Type<AnchorsFinder>& type) {
    type.Inherits<Component>();
    type.Field("m_AnchorsToRetrieve", &AnchorsFinder::m_AnchorsToRetrieve);
}

const AnchorsFinder::Objects* AnchorsFinder::GetAnchor(std::string_view anchor) const {
    const auto found = std::ranges::find(m_Anchors, anchor, [](const auto& entry) { return entry.first; });
    // The pointer leads into m_Anchors, so it must not be kept across AddAnchor, which clears and
    // refills that list.
    if (found != m_Anchors.end()) return &found->second;
    engine::Log::Warning("Could not find anchor named: " + std::string(anchor) + " in the hierarchy");
    return nullptr;
}

void AnchorsFinder::AddAnchor(const std::vector<AnchorEntry>& entries) {
    m_AnchorsToRetrieve.insert(m_AnchorsToRetrieve.end(), entries.begin(), entries.end());
    Search();
}

void AnchorsFinder::Search() {
    m_Anchors.clear();
    SearchChildren(Owner());
    m_AllAnchors.clear();
    for (const auto& [anchor, objects] : m_Anchors)
        m_AllAnchors.insert(m_AllAnchors.end(), objects.begin(), objects.end());
}

void AnchorsFinder::SearchChildren(engine::SceneObject& object) {
    for (const AnchorEntry& entry : m_AnchorsToRetrieve)
        for (const std::string& name : entry.m_AnchorHierarchyName) {
            if (name != object.Name()) continue;
            // Entries with the same key are merged into one group. An object whose name is listed
            // twice for a key is added twice.
            auto anchor = std::ranges::find(m_Anchors, entry.m_AnchorEnumName,
                                            [](const auto& known) { return known.first; });
            if (anchor == m_Anchors.end()) anchor = m_Anchors.insert(anchor, {entry.m_AnchorEnumName, {}});
            anchor->second.emplace_back(&object);
        }
    for (engine::SceneObject* child : object.Children()) SearchChildren(*child);
}

void AnchorsFinder::FindAllObjectsContainingName(std::string_view word, engine::SceneObject& object,
                                                 std::vector<engine::SceneObject*>& found) {
    const std::vector<engine::SceneObject*> named = FindChildrenByName(object, word);
    // Appends, so what the caller already has in the list stays.
    found.insert(found.end(), named.begin(), named.end());
}

} // namespace Plumo
