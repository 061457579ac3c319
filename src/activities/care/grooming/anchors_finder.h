#pragma once
// Finds the parts of a character by the names of their objects, inactive ones included.
#include "engine/objects/component.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Plumo {

class AnchorsFinder : public engine::Component {
public:
    struct AnchorEntry {
        std::string m_AnchorEnumName;                   // the anchor's key
        std::vector<std::string> m_AnchorHierarchyName; // the names of its objects, compared exactly
        static void Describe(engine::Type<AnchorEntry>& type);
    };
    using Objects = std::vector<engine::Ref<engine::SceneObject>>;

    static void Describe(engine::Type<AnchorsFinder>& type);
    void OnCreate() override { Search(); }

    const Objects* GetAnchor(std::string_view anchor) const; // null, and a warning, when nothing was found
    const Objects& GetAllAnchors() const { return m_AllAnchors; } // in the order in which the keys were found
    void AddAnchor(std::string anchor, std::vector<std::string> names) {
        AddAnchor({{std::move(anchor), std::move(names)}});
    }
    void AddAnchor(const std::vector<AnchorEntry>& entries);

    // The object and those below it whose names contain the word, parents first.
    static void FindAllObjectsContainingName(std::string_view word, engine::SceneObject& object,
                                             std::vector<engine::SceneObject*>& found);

private:
    void Search();
    void SearchChildren(engine::SceneObject& object);

    std::vector<AnchorEntry> m_AnchorsToRetrieve;
    std::vector<std::pair<std::string, Objects>> m_Anchors;
    Objects m_AllAnchors;
};

} // namespace Plumo
