#pragma once
// Components give scene objects their behaviour. Their callbacks, and when each runs:
//
//   OnCreate     inside the call that makes the object, after every object, field and cross-reference of that scene or
//                copy is in place; parents first, components in list order. On an inactive object it waits for the first
//                activation and runs before that SetActive(true) returns.
//   OnEnable     each time it becomes active and enabled, after OnCreate; OnDisable each time it ceases to be.
//   OnStart      once, later than the call that made it, before its first OnFrame; waits while inactive.
//   OnFrame, OnLateFrame   every frame while active and enabled.
//   OnOverlap    when a collider of the object and another begin to overlap, and one of the two is a trigger.
//   OnHierarchyChanged   when its object, or one above, got another parent or another place among its siblings.
//   OnDestroy    before it is destroyed. References to it still work inside.
//   OnPause, OnFocus, OnQuit   events of the whole application; inactive components get them too.
//
// An exception from a callback is logged with the object's name; the frame goes on.
#include "engine/objects/object.h"
#include "engine/objects/routine.h"
#include "engine/objects/type.h"

#include <string>

namespace engine {

class Collider;
class SceneObject;

class Component : public Object {
public:
    static void Describe(Type<Component>&) {}
    ~Component() override;

    SceneObject& Owner() const { return *m_Owner; } // the object it sits on
    const TypeInfo& GetType() const { return *m_Type; }
    const std::string& Name() const; // the object's

    bool IsEnabled() const { return m_IsEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;

    // The first component of a type on the same object, bases and interfaces included, or null.
    template <class T> T* FindComponent() const;
    template <class T> T* FindInChildren(bool withInactive = false) const; // on it or below it

    // Runs the first step now. The routine may be any IRoutine; the component owns it.
    Ref<RunningRoutine> StartRoutine(Routine routine);
    Ref<RunningRoutine> StartRoutine(std::shared_ptr<IRoutine> routine);
    void StopAllRoutines();

    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}
    virtual void OnOverlap(Collider& other) {}
    virtual void OnDisable() {}
    virtual void OnHierarchyChanged() {}
    virtual void OnDestroy() {}
    virtual void OnPause(bool paused) {}
    virtual void OnFocus(bool focused) {}
    virtual void OnQuit() {}

private:
    friend class SceneObject;
    friend class Lifecycle;
    SceneObject* m_Owner = nullptr;
    const TypeInfo* m_Type = nullptr;
    bool m_IsEnabled = true;
    bool m_IsCreated = false; // OnCreate has begun, OnDestroy hasn't
    bool m_IsOn = false;      // OnEnable was called
    bool m_IsStarted = false;
    bool m_IsQueuedForStart = false;
    bool m_IsEnding = false;
};

} // namespace engine

#include "engine/objects/scene_object.h" // the templates above need it
