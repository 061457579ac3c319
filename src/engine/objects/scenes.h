#pragma once
// Scenes are loaded by name from content files and own their objects. New objects go into the active scene: the first one
// that was loaded, unless SetActive chose another. Persistent objects belong to a separate scene that is never unloaded.
#include "engine/objects/component.h"
#include "engine/objects/object.h"
#include "engine/objects/routine.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Scene final : public Object {
public:
    const std::string& Name() const { return m_Name; }
    std::span<SceneObject* const> Roots() const { return m_Roots; }

private:
    friend class Lifecycle;
    friend class SceneObject;
    friend class Scenes;
    std::string m_Name;
    std::vector<SceneObject*> m_Roots;
    bool m_IsEnding = false;
};

enum class eSceneMode { ADDITIVE, SINGLE };
ENUM_NAMES(eSceneMode, ADDITIVE, SINGLE)

// The result of LoadAsync. Done when OnStart of the scene's objects has run.
class SceneLoad final : public Object, public IWaitable {
public:
    bool IsWaiting() override { return !m_IsDone; }
    bool IsDone() const { return m_IsDone; }
    Scene* Result() const { return m_Scene.Get(); } // null when the scene could not be loaded

private:
    friend class Scenes;
    std::string m_Name;
    eSceneMode m_Mode = eSceneMode::ADDITIVE;
    bool m_HasRun = false, m_IsDone = false, m_IsReported = false;
    Ref<Scene> m_Scene;
};

class Scenes {
public:
    // Loads now. With SINGLE, all other scenes but the persistent one are unloaded. A missing or faulty file throws
    // ContentError and leaves everything as it was.
    static Scene& Load(const std::string& name, eSceneMode mode = eSceneMode::ADDITIVE);
    // Loads at the beginning of the next frame; a failure is logged and gives no result.
    static Ref<SceneLoad> LoadAsync(const std::string& name, eSceneMode mode = eSceneMode::ADDITIVE);
    static bool Exists(const std::string& name);
    static Scene& Create(std::string name); // an empty one
    // Unloads the oldest scene of that name; false when there is none.
    static bool Unload(std::string_view name);
    static void Unload(Scene& scene);

    static Scene& Active();
    static void SetActive(Scene& scene);
    static Scene* Find(std::string_view name); // the oldest of that name
    static std::span<Scene* const> All();      // in load order; the persistent one first

    // The first active object of exactly that name, in load order.
    static SceneObject* FindObject(std::string_view name);
    // Components of a type in all scenes, bases and interfaces included.
    template <class T> static std::vector<T*> FindAll(bool withInactive = false) {
        std::vector<T*> found;
        for (Scene* scene : All())
            for (SceneObject* root : scene->Roots()) detail::CollectInChildren(*root, withInactive, found);
        return found;
    }
    template <class T> static T* FindFirst(bool withInactive = false) {
        for (Scene* scene : All())
            for (SceneObject* root : scene->Roots())
                if (T* found = root->FindInChildren<T>(withInactive)) return found;
        return nullptr;
    }

private:
    friend class Runtime;
    static void RunLoads();            // loads the scenes that LoadAsync was called for
    static void FinishLoads();         // after OnStart of their objects
    static void RemoveFinishedLoads(); // a frame later, when waiting routines have read the result
};

// Sends a message to the first active object of that name, now. Does nothing when there is none.
void SendMessage(std::string_view object, std::string_view method, const Value& argument = {});

} // namespace engine

#include "engine/objects/template.h" // for Instantiate, which most files that use scenes need
