#pragma once
// Inside the engine: how scene objects come to life and end.
//
// What must hold: callbacks may do anything, also change the tree that is being walked. So no walk trusts what it saw
// before a callback: components and children are looked up again after each one, by the flags that say what is still to
// be told. Memory is freed only at the end of the frame's steps, when no callback is on the stack; until then a dead
// object is merely unreachable.
#include "engine/objects/scenes.h"

#include <string>
#include <vector>

namespace engine {

class Lifecycle {
public:
    // --- Building without callbacks: a tree that is in no scene yet
    static SceneObject* NewObject(std::string name) { return new SceneObject(std::move(name)); }
    static Component& AddRaw(SceneObject& object, const TypeInfo& type); // without companions
    static void AttachRaw(SceneObject& child, SceneObject& parent);
    static SceneObject* CopyTree(const SceneObject& original);
    static void SetActiveRaw(SceneObject& object, bool active) { object.m_IsActive = active; }
    static void SetEnabledRaw(Component& component, bool enabled) { component.m_IsEnabled = enabled; }
    static void DeleteTree(SceneObject* root); // one that never came to life

    // --- Into the world: sets the active flags, then OnCreate, then OnEnable
    static void Enter(SceneObject& root, Scene* scene, SceneObject* parent);
    static void Attach(SceneObject& root, Scene* scene, SceneObject* parent); // its first half: no callbacks
    static void Wake(SceneObject& root);                                      // its second
    static std::vector<SceneObject*>* Siblings(SceneObject& object);          // those beside it and itself
    // A loaded scene: every root is in place before the first callback runs.
    static void EnterAll(const std::vector<SceneObject*>& roots, Scene& scene);
    static void RefreshActive(SceneObject& object); // after its or its parents' active flag changed
    static void RefreshEnabled(Component& component);
    static void Create(Component& component);
    static void TellRearranged(SceneObject& object); // and all below it

    // --- The loop's parts
    static void Starts();
    static void Frames();
    static void LateFrames();
    static void Destructions();

    static void Doom(Object* target);
    static void EndNow(Object* target);
    static void EndScene(Scene& scene);
    // Calls every created component, inactive ones too.
    static void Tell(void (*tell)(Component&, bool), bool flag);

    static void Begin(); // makes the persistent scene
    static void End();   // destroys everything; what is made meanwhile never comes to life
    static void Check(); // that lists and owners agree; ends the program when they don't

    // Grows whenever something joins, leaves or moves within the hierarchy.
    static uint32_t Changes() { return s_Changes; }

    static Component* Adopt(SceneObject& object, Object* made, const TypeInfo& type);

private:
    static void Propagate(SceneObject& object, Scene* scene);
    static void CreateTree(SceneObject& object);
    static void EnableTree(SceneObject& object);
    static void EndTree(SceneObject& root);
    static void TellEnd(SceneObject& object);
    static void Leave(SceneObject& object);
    static void CheckTree(const SceneObject& object, const SceneObject* parent, const Scene* scene);
    static void Bury(SceneObject& object);
    static void Retire(Object& dead);
    static void QueueStart(Component& component);
    static bool ShouldBeOn(const Component& component);

    inline static uint32_t s_Changes = 1;
    inline static bool s_IsOver = false; // the whole world ends
};

} // namespace engine
