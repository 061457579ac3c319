/*
 * Builds and copies trees of scene objects, attaches them to scenes, calls the callbacks of their
 * components, and destroys them. A component goes through Create and RefreshEnabled, which queues
 * it for CallOnStart; after that, CallOnFrame and CallOnLateFrame reach it while it is on.
 * Callbacks may change the hierarchy at nearly every step, so flags are set before a callback
 * runs, and loops search again or traverse a copy. What DestroyNow ends is dead at once but stays
 * in memory until DestroyQueued, so raw pointers in the frame lists and on the stack remain usable
 * until then.
 */
#include "engine/objects/lifecycle.h"

#include "engine/objects/log.h"
#include "engine/objects/routine_scheduler.h"
#include "engine/objects/runtime.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace engine {

namespace {

std::vector<Component*> s_ToStart;              // waiting for OnStart
std::vector<Component*> s_Frames, s_LateFrames; // sorted by the Order of their types, then by creation
// Create adds to these instead of the sorted lists, so a component made during OnFrame does not
// move the list that CallEach is traversing. CallOnStart merges them.
std::vector<Component*> s_NewFrames, s_NewLateFrames;
std::vector<Ref<Object>> s_ToDestroy; // to be destroyed at the end of this frame's steps
std::vector<Object*> s_ToFree;        // dead; freed when no callback is on the stack

// Callbacks may change the list of children during the traversal, so a copy of it is traversed. All copies share one stack,
// which saves allocations.
void ForEachChild(const SceneObject& object, void (*visit)(SceneObject&)) {
    static std::vector<Ref<SceneObject>> stack;
    if (object.Children().empty()) return;
    const size_t begin = stack.size(), end = begin + object.Children().size();
    stack.insert(stack.end(), object.Children().begin(), object.Children().end());
    // Goes by index, since a nested call may grow the stack and move its memory. Each nested call
    // cuts the stack back to its own begin, so this range stays intact. The references give null
    // for a child destroyed in the meantime.
    for (size_t i = begin; i < end; ++i)
        if (SceneObject* child = stack[i].Get()) visit(*child);
    stack.resize(begin);
}

bool EarlierType(const Component* a, const Component* b) { return a->GetType().Order < b->GetType().Order; }

// Expects a sorted list and keeps it sorted, with older components first among equal Orders. With
// Orders 0, 5 and new ones 7, 3, the new ones are sorted to 3, 7; 3 comes before 5, so a merge
// gives 0, 3, 5, 7. If the first new one were 5 or more, appending would be enough and the merge
// is skipped.
void MergeNew(std::vector<Component*>& all, std::vector<Component*>& added) {
    if (added.empty()) return;
    std::stable_sort(added.begin(), added.end(), EarlierType);
    const auto middle = ptrdiff_t(all.size());
    all.insert(all.end(), added.begin(), added.end());
    if (middle > 0 && EarlierType(all[size_t(middle)], all[size_t(middle) - 1]))
        std::inplace_merge(all.begin(), all.begin() + middle, all.end(), EarlierType);
    added.clear();
}

} // namespace

// --- Building

Component* Lifecycle::AttachComponent(SceneObject& object, Object* made, const TypeInfo& type) {
    ++s_HierarchyVersion;
    // The cast is unchecked, so the object made must be a Component of the given type; AddRaw
    // tests IsComponent for that.
    auto* component = static_cast<Component*>(made);
    component->m_Owner = &object;
    component->m_Type = &type;
    object.m_Components.push_back(component);
    return component;
}

// Only builds the component. OnCreate and OnEnable come later, from AddComponent on an active
// object or from Activate.
Component& Lifecycle::AddRaw(SceneObject& object, const TypeInfo& type) {
    if (!type.IsComponent || !type.Create)
        throw ArgumentError(type.FullName + " can't be added to an object");
    return *AttachComponent(object, type.Create(), type);
}

void Lifecycle::AttachRaw(SceneObject& child, SceneObject& parent) {
    child.m_Parent = &parent;
    parent.m_Children.push_back(&child);
    child.MarkDirty();
}

// Calls no OnDisable or OnDestroy, and does not take the root out of its parent's list, unlike
// DestroyTree.
void Lifecycle::DeleteTree(SceneObject* root) {
    for (SceneObject* child : root->m_Children) DeleteTree(child);
    for (Component* component : root->m_Components) delete component;
    delete root;
}

namespace {
// Pairs originals and copies by their index, so both trees must have the same shape. A null copy
// clears the marks of the whole original tree.
void MarkCopies(const SceneObject& original, SceneObject* copy) {
    Copier::SetCopy(const_cast<SceneObject&>(original), copy);
    for (size_t i = 0; i < original.Components().size(); ++i)
        Copier::SetCopy(*original.Components()[i], copy ? copy->Components()[i] : nullptr);
    for (size_t i = 0; i < original.Children().size(); ++i)
        MarkCopies(*original.Children()[i], copy ? copy->Children()[i] : nullptr);
}

void CopyFields(const SceneObject& original, SceneObject& copy, Copier& copier) {
    for (size_t i = 0; i < original.Components().size(); ++i)
        original.Components()[i]->GetType().CopyFields(*copy.Components()[i], *original.Components()[i],
                                                       copier);
    for (size_t i = 0; i < original.Children().size(); ++i)
        CopyFields(*original.Children()[i], *copy.Children()[i], copier);
}
} // namespace

// Works in two passes, because a field may refer to an object or component anywhere in the tree:
// all copies must exist and be marked before the first field is copied. If a door refers to its
// own handle, the copied door then refers to the copied handle. No lifecycle callback is called
// here, and the copy belongs to no scene or parent until it is attached.
SceneObject* Lifecycle::CopyTree(const SceneObject& original) {
    struct Structure { // without the fields of components
        static SceneObject* Copy(const SceneObject& from) {
            auto* to = new SceneObject(from.m_Name);
            to->m_IsActive = from.m_IsActive;
            to->m_Layer = from.m_Layer;
            to->m_Position = from.m_Position;
            to->m_Angles = from.m_Angles;
            to->m_Rotation = from.m_Rotation;
            to->m_Scale = from.m_Scale;
            to->m_IsDirty = true;
            to->m_Components.reserve(from.m_Components.size());
            for (const Component* component : from.m_Components)
                AddRaw(*to, component->GetType()).m_IsEnabled = component->m_IsEnabled;
            to->m_Children.reserve(from.m_Children.size());
            for (const SceneObject* child : from.m_Children) AttachRaw(*Copy(*child), *to);
            return to;
        }
    };
    SceneObject* copy = Structure::Copy(original);
    // A destructor clears the marks, so they also go when copying a field throws. Marks left
    // behind would lead references in later copies to this copy.
    const struct ClearMarks {
        const SceneObject& Original;
        ~ClearMarks() { MarkCopies(Original, nullptr); }
    } clearMarks{original};
    MarkCopies(original, copy);
    Copier copier;
    CopyFields(original, *copy, copier);
    return copy;
}

// --- Adding to a scene

void Lifecycle::UpdateActive(SceneObject& object, Scene* scene) {
    const bool active =
        object.m_IsActive && (object.m_Parent ? object.m_Parent->m_IsActiveInHierarchy : scene != nullptr);
    const bool same = active == object.m_IsActiveInHierarchy && scene == object.m_Scene;
    object.m_Scene = scene;
    object.m_IsActiveInHierarchy = active;
    if (same) return; // then nothing changes for its children either
    for (SceneObject* child : object.m_Children) UpdateActive(*child, scene);
}

// Gives the list that holds the object, or null for a root outside of a scene.
std::vector<SceneObject*>* Lifecycle::Siblings(SceneObject& object) {
    if (object.m_Parent) return &object.m_Parent->m_Children;
    return object.m_Scene ? &object.m_Scene->m_Roots : nullptr;
}

void Lifecycle::Detach(SceneObject& object) {
    ++s_HierarchyVersion;
    if (auto* siblings = Siblings(object)) std::erase(*siblings, &object);
}

// Detach comes first because it finds the old list through the old parent and scene. The new
// parent must be set before UpdateActive, which reads its active flag.
void Lifecycle::Attach(SceneObject& object, Scene* scene, SceneObject* parent) {
    Detach(object);
    object.m_Parent = parent;
    if (parent)
        parent->m_Children.push_back(&object);
    else if (scene)
        scene->m_Roots.push_back(&object);
    object.m_IsDirty = false;
    object.MarkDirty();
    UpdateActive(object, scene);
}

// Two passes, so that OnCreate has run throughout the active part of the tree before this enables
// its first component. An OnEnable can thus use what its neighbours prepared in OnCreate.
void Lifecycle::Activate(SceneObject& object) {
    CreateTree(object);
    EnableTree(object);
}

void Lifecycle::AddToScene(SceneObject& object, Scene* scene, SceneObject* parent) {
    Attach(object, scene, parent);
    Activate(object);
}

void Lifecycle::RefreshActive(SceneObject& object) {
    UpdateActive(object, object.m_Scene);
    Activate(object);
}

// The flag is set before OnCreate, so that the search in CreateTree does not find this component
// again, even when the callback throws. Disabled components join the frame lists, too; CallEach
// passes over them until they are on and started.
void Lifecycle::Create(Component& component) {
    if (s_IsOver) return;
    component.m_IsCreated = true;
    const TypeInfo& type = component.GetType();
    if (type.HasFrame) s_NewFrames.push_back(&component);
    if (type.HasLateFrame) s_NewLateFrames.push_back(&component);
    CatchAndLog(component.Name(), [&] { component.OnCreate(); });
}

void Lifecycle::CreateTree(SceneObject& object) {
    if (s_IsOver) return;
    // Searches from the beginning after each OnCreate, since the callback may add or remove
    // components. If it switches the object off or destroys it, the search ends and the remaining
    // components stay uncreated.
    const auto next = [&]() -> Component* {
        if (!object.m_IsActiveInHierarchy || !object.IsAlive()) return nullptr;
        for (Component* component : object.m_Components)
            if (!component->m_IsCreated && !component->m_IsEnding) return component;
        return nullptr;
    };
    while (Component* component = next()) Create(*component);
    if (object.m_IsActiveInHierarchy) ForEachChild(object, &CreateTree);
}

void Lifecycle::NotifyHierarchyChanged(SceneObject& object) {
    ++s_HierarchyVersion;
    for (size_t i = 0; i < object.m_Components.size(); ++i) { // the call may change them
        Component& component = *object.m_Components[i];
        if (component.GetType().HasHierarchyChanged && component.m_IsCreated && component.IsAlive())
            CatchAndLog(object.m_Name, [&] { component.OnHierarchyChanged(); });
    }
    ForEachChild(object, &NotifyHierarchyChanged);
}

// Types with only frame callbacks are queued as well, because CallEach requires m_IsStarted, which
// is set when the queue is processed. A component that has started is not queued again when it is
// re-enabled.
void Lifecycle::QueueStart(Component& component) {
    const TypeInfo& type = component.GetType();
    if (component.m_IsStarted || component.m_IsQueuedForStart) return;
    if (!type.HasStart && !type.HasFrame && !type.HasLateFrame) return;
    component.m_IsQueuedForStart = true;
    s_ToStart.push_back(&component);
}

bool Lifecycle::ShouldBeOn(const Component& component) {
    return component.m_IsCreated && !component.m_IsEnding && component.IsActiveAndEnabled();
}

// Compares the wanted state with the last one notified, so repeated calls do nothing and OnEnable
// and OnDisable alternate. m_IsOn changes before the callback, so a nested refresh sees the new
// state.
void Lifecycle::RefreshEnabled(Component& component) {
    const bool on = ShouldBeOn(component);
    if (on == component.m_IsOn) return;
    component.m_IsOn = on;
    if (on) QueueStart(component);
    CatchAndLog(component.Name(), [&] { on ? component.OnEnable() : component.OnDisable(); });
}

void Lifecycle::EnableTree(SceneObject& object) {
    // Works in both directions: it calls OnEnable or OnDisable wherever the state is out of date.
    // Children are visited even when the object is inactive, since they have to be switched off as
    // well.
    const auto next = [&]() -> Component* {
        for (Component* component : object.m_Components)
            if (ShouldBeOn(*component) != component->m_IsOn) return component;
        return nullptr;
    };
    while (Component* component = next()) RefreshEnabled(*component);
    ForEachChild(object, &EnableTree);
}

// Adds the types required by this type and its bases first, each with its own requirements, so
// that they are present when this component's OnCreate runs. One that the object already has is
// not added twice. On an inactive object the callbacks wait until it is activated.
Component& SceneObject::AddComponent(const TypeInfo& type) {
    for (const TypeInfo* level = &type; level; level = level->Base)
        for (const auto& required : level->RequiredTypes)
            if (!FindComponent(required())) AddComponent(required());
    Component& component = Lifecycle::AddRaw(*this, type);
    if (m_IsActiveInHierarchy) {
        Lifecycle::Create(component);
        Lifecycle::RefreshEnabled(component);
    }
    return component;
}

// --- The steps of a frame

void Lifecycle::CallOnStart() {
    std::vector<Component*> batch;
    // Each round takes the whole queue. A component queued by an OnStart therefore starts in this
    // same call, but after the current batch, even if its Order is lower.
    while (!s_ToStart.empty()) { // OnStart may create further components
        batch.swap(s_ToStart);
        std::stable_sort(batch.begin(), batch.end(), EarlierType);
        for (Component* component : batch) {
            component->m_IsQueuedForStart = false; // a disabled one is queued again when it is enabled
            if (!component->m_IsOn || !component->IsAlive()) continue;
            component->m_IsStarted = true;
            if (component->GetType().HasStart) CatchAndLog(component->Name(), [&] { component->OnStart(); });
        }
        batch.clear();
    }
    s_ToStart.swap(batch); // keeps the memory
    // Merging after the starts also takes in components that an OnStart has just created, so the
    // next CallOnFrame reaches them.
    MergeNew(s_Frames, s_NewFrames);
    MergeNew(s_LateFrames, s_NewLateFrames);
}

// Destroyed components stay in the list, and in memory, until DestroyQueued.
template <void (Component::*Callback)()> void Lifecycle::CallEach(const std::vector<Component*>& list) {
    // The flags are tested right before each call, because an earlier callback in the same pass
    // may have disabled or destroyed the component.
    for (Component* component : list)
        if (component->m_IsStarted && component->m_IsOn && component->IsAlive())
            CatchAndLog(component->m_Owner->m_Name, [&] { (component->*Callback)(); });
}
void Lifecycle::CallOnFrame() { CallEach<&Component::OnFrame>(s_Frames); }
void Lifecycle::CallOnLateFrame() { CallEach<&Component::OnLateFrame>(s_LateFrames); }

// --- The end

void Lifecycle::QueueDestroy(Object* target) {
    if (!target) return;
    // Queueing a target twice does no harm: once it is destroyed, the second reference gives null,
    // which DestroyNow ignores.
    s_ToDestroy.push_back(target);
    if (auto* object = dynamic_cast<SceneObject*>(target)) object->m_IsDestroyQueued = true;
}

// OnDestroy is called only after an OnCreate, and once: the exchange clears the flag before the
// callback, so a nested call finds nothing to do.
void Lifecycle::CallOnDestroy(Component& component) {
    component.m_IsEnding = true;
    if (std::exchange(component.m_IsCreated, false))
        CatchAndLog(component.Name(), [&] { component.OnDestroy(); });
}

void Lifecycle::CallOnDestroy(SceneObject& object) {
    object.m_IsEnding = true;
    const auto next = [&]() -> Component* {
        // A component may be ending and still created, when its OnDisable, called from DestroyNow,
        // destroys the owner. It gets its OnDestroy here, and the outer DestroyNow then skips it.
        for (Component* component : object.m_Components)
            if (!component->m_IsEnding || component->m_IsCreated) return component;
        return nullptr;
    };
    while (Component* component = next()) CallOnDestroy(*component);
    // Children that a callback adds now are destroyed, too.
    const auto nextChild = [&]() -> SceneObject* {
        for (SceneObject* child : object.m_Children)
            if (!child->m_HasEnded) return child;
        return nullptr;
    };
    while (SceneObject* child = nextChild()) CallOnDestroy(*child);
    object.m_HasEnded = true;
}

// Ends the references to the object, after which it counts as dead, but leaves the memory to
// DestroyQueued.
void Lifecycle::Release(Object& dead) {
    if (!dead.IsAlive()) return; // a callback has destroyed it already, with DestroyNow
    dead.EndReferences();
    s_ToFree.push_back(&dead);
}

void Lifecycle::ReleaseTree(SceneObject& object) {
    for (SceneObject* child : object.m_Children) ReleaseTree(*child);
    for (Component* component : object.m_Components) Release(*component);
    Release(object);
}

// The order matters: OnDisable runs for the whole tree first, then OnDestroy, for an object's
// components before its children. Only then is the tree detached and its references ended, so
// callbacks can still reach the other parts of it.
void Lifecycle::DestroyTree(SceneObject& root) {
    root.m_IsEnding = true; // callbacks can't switch it on again
    root.m_IsActive = false;
    UpdateActive(root, root.m_Scene);
    EnableTree(root); // calls OnDisable
    CallOnDestroy(root);
    Detach(root);
    ReleaseTree(root);
}

// Null, dead and already ending targets are ignored, so a callback may destroy its own object or
// component without starting the process again.
void Lifecycle::DestroyNow(Object* target) {
    if (!target || !target->IsAlive()) return;
    if (auto* object = dynamic_cast<SceneObject*>(target)) {
        if (!object->m_IsEnding) DestroyTree(*object);
    } else if (auto* component = dynamic_cast<Component*>(target)) {
        if (component->m_IsEnding) return;
        component->m_IsEnding = true;
        // Stays valid even if a callback below destroys the owner, since dead objects are not
        // freed before DestroyQueued.
        SceneObject& self = component->Owner();
        RefreshEnabled(*component); // calls OnDisable
        CallOnDestroy(*component);
        std::erase(self.m_Components, component);
        Release(*component);
    } else {
        throw ArgumentError("only scene objects and components can be destroyed");
    }
}

void Lifecycle::DestroyQueued() {
    static std::vector<Ref<Object>> toDestroy; // what their callbacks destroy waits for the next frame
    toDestroy.swap(s_ToDestroy);
    for (const Ref<Object>& target : toDestroy) {
        if (auto* scene = dynamic_cast<Scene*>(target.Get()))
            DestroyScene(*scene);
        else
            DestroyNow(target.Get());
    }
    toDestroy.clear();
    static std::vector<Object*> toFree;
    while (!s_ToFree.empty()) { // a destructor may destroy others
        Routines::EndDead();    // their local variables may still use the component
        // This reads the components, so the lists must be cleared of dead ones before the
        // deletion. Erasing keeps the order that MergeNew relies on.
        const auto isDead = [](const Component* component) { return !component->IsAlive(); };
        for (auto* list : {&s_ToStart, &s_Frames, &s_LateFrames, &s_NewFrames, &s_NewLateFrames})
            std::erase_if(*list, isDead);
        // Swapped out because a destructor may add to s_ToFree, which would disturb the loop; the
        // next round frees those.
        toFree.swap(s_ToFree);
        for (Object* dead : toFree) delete dead;
        toFree.clear();
    }
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    Check();
#endif
}

// --- Self-checks

static void Expect(bool isTrue, const SceneObject& object, const char* what) {
    if (isTrue) return;
    Log::Error("the scene hierarchy is inconsistent: " + object.Name() + ": " + what);
    std::abort();
}

// Compares each object with what the traversal knows of its parent and scene, so a child listed
// under the wrong parent is found from above.
void Lifecycle::CheckTree(const SceneObject& object, const SceneObject* parent, const Scene* scene) {
    Expect(object.IsAlive(), object, "it is dead");
    Expect(object.m_Parent == parent, object, "it belongs to another parent");
    Expect(object.m_Scene == scene, object, "it belongs to another scene");
    Expect(object.m_IsActiveInHierarchy == (object.m_IsActive && (!parent || parent->m_IsActiveInHierarchy)),
           object, "its active flag contradicts its parents'");
    for (const Component* component : object.m_Components) {
        Expect(component->IsAlive(), object, "a component is dead");
        Expect(component->m_Owner == &object, object, "a component belongs to another object");
        Expect(!component->m_IsOn || (component->m_IsCreated && component->IsActiveAndEnabled()), object,
               "an inactive component is enabled");
    }
    for (const SceneObject* child : object.m_Children) CheckTree(*child, &object, scene);
}

// Holds only when nothing dead waits to be freed: between DestroyNow and the end of DestroyQueued,
// the frame lists may contain dead components, and this would abort.
void Lifecycle::Check() {
    for (const Scene* scene : Scenes::All())
        for (const SceneObject* root : scene->m_Roots) CheckTree(*root, nullptr, scene);
    for (const auto* list : {&s_ToStart, &s_Frames, &s_LateFrames, &s_NewFrames, &s_NewLateFrames})
        for (const Component* component : *list)
            Expect(component->IsAlive(), component->Owner(), "the frame would call a dead component");
}

// Leaves the callbacks to DestroyQueued, whereas DestroyNow runs them before it returns.
void Destroy(Object* target) { Lifecycle::QueueDestroy(target); }
void DestroyNow(Object* target) { Lifecycle::DestroyNow(target); }

} // namespace engine
