#pragma once
// Internal to the engine: how scene objects are created, enabled and destroyed.
//
// Callbacks may do anything, even change the tree that is being traversed. So after each callback, components and children are
// looked up again; flags tell which of them still need the callback. Memory is freed only at the end of the frame's steps, when
// no callback is on the stack. Until then references to a dead object read as null, but its memory is valid.
#include "engine/objects/scenes.h"

#include <string>
#include <vector>

namespace engine {

class Lifecycle {
public:
    // --- Building a tree that is in no scene yet; no callbacks run
    static SceneObject* NewObject(std::string name) { return new SceneObject(std::move(name)); }
    static Component& AddRaw(SceneObject& object, const TypeInfo& type); // without those that it requires
    static void AttachRaw(SceneObject& child, SceneObject& parent);
    static SceneObject* CopyTree(const SceneObject& original);
    static void SetActiveRaw(SceneObject& object, bool active) { object.m_IsActive = active; }
    static void SetEnabledRaw(Component& component, bool enabled) { component.m_IsEnabled = enabled; }
    static void DeleteTree(SceneObject* root); // for a tree that never was in a scene

    // --- Adding a tree to a scene: sets the active flags, then calls OnCreate, then OnEnable
    static void AddToScene(SceneObject& root, Scene* scene, SceneObject* parent);
    static void Attach(SceneObject& root, Scene* scene, SceneObject* parent); // the same without callbacks
    static void Activate(SceneObject& root);                                  // its callbacks
    static std::vector<SceneObject*>* Siblings(SceneObject& object);          // the list that it is in
    // A loaded scene: every root is in place before the first callback runs.
    static void AddAllToScene(const std::vector<SceneObject*>& roots, Scene& scene);
    static void RefreshActive(SceneObject& object); // after its or its parents' active flag changed
    static void RefreshEnabled(Component& component);
    static void Create(Component& component);
    static void NotifyHierarchyChanged(SceneObject& object); // and all below it

    // --- The steps of a frame
    static void CallOnStart();
    static void CallOnFrame();
    static void CallOnLateFrame();
    static void DestroyQueued();

    static void QueueDestroy(Object* target);
    static void DestroyNow(Object* target);
    static void DestroyScene(Scene& scene);
    // Calls every created component, inactive ones too.
    static void ForEachCreated(void (*call)(Component&, bool), bool flag);

    static void Begin(); // makes the persistent scene
    static void End();   // destroys everything; objects made meanwhile get no callbacks
    static void Check(); // aborts the program when lists and owners don't agree

    // A version number: grows with every change of the hierarchy.
    static uint32_t HierarchyVersion() { return s_HierarchyVersion; }

    static Component* AttachComponent(SceneObject& object, Object* made, const TypeInfo& type);

private:
    static void UpdateActive(SceneObject& object, Scene* scene);
    static void CreateTree(SceneObject& object);
    static void EnableTree(SceneObject& object);
    static void DestroyTree(SceneObject& root);
    static void CallOnDestroy(Component& component);
    static void CallOnDestroy(SceneObject& object);
    static void Detach(SceneObject& object);
    static void CheckTree(const SceneObject& object, const SceneObject* parent, const Scene* scene);
    static void ReleaseTree(SceneObject& object);
    static void Release(Object& dead);
    static void QueueStart(Component& component);
    template <void (Component::*Callback)()> static void CallEach(const std::vector<Component*>& list);
    static bool ShouldBeOn(const Component& component);

    inline static uint32_t s_HierarchyVersion = 1;
    inline static bool s_IsOver = false; // the runtime is ending
};

} // namespace engine
