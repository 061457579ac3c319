#pragma once
// Large templates that a scene refers to by short keys, so that they are loaded only when they are needed:
//
//     { "type": "Loader", "m_AssetPathList": [{ "key": "lamp", "AssetPath": "Props/Lamp" }] },
//     { "type": "AutoLoader", "ResourceToLoad": "lamp" }
//
// An AutoLoader creates its template below its own object in the first frame, and then notifies its observers.
#include "core/patterns/observer.h"

#include <map>
#include <string>
#include <vector>

namespace ResourceAssetLoader {

struct sAssetKeyValuePair {
    static void Describe(engine::Type<sAssetKeyValuePair>& type);
    std::string key, AssetPath;  // a resource; anything from its first "." on is ignored
    std::string PrefixAssetPath; // is read and written with the list; loading doesn't use it
};

// One object's list as a document, the resource "XML/ResourceAssetLoader/NAME_ID". LoadPaths and SavePaths return an
// error, or an empty text.
class PathHandler {
public:
    // Where the project keeps these documents, for programs that write them.
    static constexpr const char* XML_PATH_BASE = "content/resources/XML/ResourceAssetLoader";
    static void Describe(engine::Type<PathHandler>& type);

    std::vector<sAssetKeyValuePair> AssetPathList;
    std::string UniqueID;

    std::string GeneratePath(const engine::SceneObject& owner) const;
    std::string LoadPaths(const engine::SceneObject& owner);
    // Deletes the document that it wrote before the owner or the ID had another name.
    std::string SavePaths(const engine::SceneObject& owner);

private:
    std::string m_CurrentPath; // of the document that was written last
};

// How a copy is placed below its parent. Without these flags it keeps its position, rotation and size in the world.
struct sPlacement {
    bool ForceToParentPosition = false, ForceToParentRotation = false, ForceToParentScale = false;
    bool IsLocalPosition = false; // its position is taken relative to the parent
    bool SetLayerRecursive = true;
};

class Loader final : public engine::Component {
public:
    static void Describe(engine::Type<Loader>& type);
    void OnCreate() override;

    bool DeactivateGeneratedObjectOnLoad = false;

    std::string GetAssetPath(const std::string& key) const; // empty for an unknown key
    template <class T> std::shared_ptr<T> GetAsset(const std::string& key) const {
        return T::LoadResource(GetAssetPath(key));
    }
    // A new copy; null, with an error in the log, when there is no such template.
    static engine::SceneObject* LoadAsset(const std::string& assetPath);
    // Puts an object below a parent; without one the object is destroyed.
    static void AssignAssetAsChildren(engine::SceneObject& object, engine::SceneObject* parent,
                                      sPlacement placement);
    // A copy below a parent; null for an unknown key and without a parent.
    engine::SceneObject* LoadAndAssignAssetAsChildren(const std::string& key, engine::SceneObject* parent,
                                                      sPlacement placement) const;
    // The same in the next frame, as a routine. `onAssetLoaded` gets the key and the copy, or null.
    using OnAssetLoaded = engine::Callback<const std::string&, engine::SceneObject*>;
    engine::Routine LoadAndAssignAssetAsChildrenAsync(std::string key,
                                                      engine::Ref<engine::SceneObject> parent,
                                                      OnAssetLoaded onAssetLoaded,
                                                      sPlacement placement) const;
    // The same for the list's first key.
    engine::SceneObject* LoadAndAssignAssetAsChildren(engine::SceneObject* parent,
                                                      sPlacement placement) const;

    // --- The list's document. The last three return an error, or an empty text.
    std::string XMLPath() const { return m_PathHandler.GeneratePath(Owner()); }
    std::string LoadPaths();
    std::string SavePaths();
    std::string CleanOldXML() const; // deletes it

private:
    std::vector<sAssetKeyValuePair> m_AssetPathList;
    bool m_SaveToXML = false; // the list is read from its document
    PathHandler m_PathHandler;
    std::map<std::string, std::string> m_AssetPaths;
};

class AutoLoader final : public Plumo::Subject {
public:
    // The key of the notification, which carries the copy.
    static constexpr const char* AUTO_LOAD_COMPLETE_KEY = "AUTO_LOAD_COMPLETE";
    static void Describe(engine::Type<AutoLoader>& type);

    inline static bool CanAutoLoadAsync = true; // false: LoadAsync is ignored

    engine::Event<engine::SceneObject*> ItemLoaded;
    engine::SceneObject* GeneratedGameObject() const { return m_GeneratedGameObject.Get(); } // the last copy
    void TriggerAutoLoad(); // now, and ItemLoaded only

    void OnStart() override;
    void OnPause(bool isPaused) override { m_ApplicationIsPaused = isPaused; }
    void OnFocus(bool hasFocus) override { m_ApplicationIsPaused = !hasFocus; }

private:
    Loader* Prepare();
    sPlacement ForcedPlacement() const;
    void OnAssetLoaded(const std::string& key, engine::SceneObject* copy);
    engine::Routine Complete();

    std::string ResourceToLoad;
    int NbToLoad = 1;
    // Forces those of the next three that are on; with LoadAsync all three.
    bool ForcePrefabToParentScaleAndPosition = false;
    bool ForcePosition = true, ForceRotation = true, ForceScale = true, ForceLayerToParentLayer = true;
    bool LoadAsync = false; // in the next frame
    bool m_DeactivateGeneratedObjectOnLoad = false;
    bool m_IsLoadingInitiated = false, m_ApplicationIsPaused = false;
    engine::Ref<engine::SceneObject> m_GeneratedGameObject;
};

} // namespace ResourceAssetLoader
