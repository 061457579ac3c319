/*
 * Keeps the list of scenes, the active one and the loads asked for with LoadAsync. The persistent
 * scene has to be at the front from Lifecycle::Begin until Lifecycle::End, since many functions
 * tell it apart by that place alone. Unloading marks a scene as ending and queues it; it leaves
 * the list only in DestroyScene. An asynchronous load passes through RunLoads, FinishLoads and
 * RemoveFinishedLoads in that order, driven by flags in its SceneLoad.
 */
#include "engine/objects/scenes.h"

#include "engine/objects/content.h"
#include "engine/objects/lifecycle.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"

#include <algorithm>

namespace engine {

static std::vector<Scene*> s_Scenes; // the persistent one first
static Ref<Scene> s_Active;
static std::vector<std::unique_ptr<SceneLoad>> s_Loads;

// --- Scenes

Scene& Scenes::Create(std::string name) {
    auto* scene = new Scene;
    scene->m_Name = std::move(name);
    s_Scenes.push_back(scene);
    // The size check keeps the persistent scene, the first in the list, from becoming active here.
    // The next scene does if none is active.
    if (!s_Active && s_Scenes.size() > 1) s_Active = scene;
    return *scene;
}

bool Scenes::Exists(const std::string& name) {
    // An empty name would look for "scenes/.json", so it is ruled out first.
    return !name.empty() && !Resources::FindFile("scenes/" + name + ".json").empty();
}

Scene& Scenes::Load(const std::string& name, eSceneMode mode) {
    // Reading comes before any unloading: when it throws, the list and the active scene are still
    // untouched.
    std::vector<SceneObject*> roots = ContentFile::ReadScene(name);
    if (mode == eSceneMode::SINGLE)
        for (Scene* scene : std::vector<Scene*>(s_Scenes.begin() + 1, s_Scenes.end())) Unload(*scene);
    Scene& scene = Create(name);
    // Create picks the new scene only if none is active, which is not so after SetActive with the
    // persistent one.
    if (mode == eSceneMode::SINGLE) s_Active = &scene;
    Lifecycle::AddAllToScene(roots, scene);
    return scene;
}

Ref<SceneLoad> Scenes::LoadAsync(const std::string& name, eSceneMode mode) {
    auto load = std::make_unique<SceneLoad>();
    load->m_Name = name;
    load->m_Mode = mode;
    const Ref<SceneLoad> result = load.get();
    s_Loads.push_back(std::move(load));
    return result;
}

void Scenes::RunLoads() {
    const size_t count = s_Loads.size(); // loads requested by a loaded scene come in the next frame
    for (size_t i = 0; i < count; ++i) {
        // The reference stays valid when a callback calls LoadAsync and the vector grows, because
        // the SceneLoad itself is on the heap.
        SceneLoad& load = *s_Loads[i];
        if (load.m_HasRun) continue;
        // Set before loading, so a load that throws is not tried again; it still becomes done,
        // with a null result.
        load.m_HasRun = true;
        CatchAndLog("scene " + load.m_Name, [&] { load.m_Scene = &Load(load.m_Name, load.m_Mode); });
    }
}

void Scenes::FinishLoads() {
    for (const auto& load : s_Loads) load->m_IsDone |= load->m_HasRun;
}

void Scenes::RemoveFinishedLoads() {
    std::erase_if(s_Loads, [](const auto& load) {
        // The exchange returns the old flag: false in the first pass after the load is done, which
        // keeps it, and true in the second, which erases it.
        return load->m_IsDone && std::exchange(load->m_IsReported, true); // routines read the result first
    });
}

void Scenes::Unload(Scene& scene) {
    if (scene.m_IsEnding || &scene == s_Scenes.front()) return;
    scene.m_IsEnding = true;
    Lifecycle::QueueDestroy(&scene);
    if (s_Active != &scene) return;
    s_Active = nullptr;
    // The oldest remaining scene takes over: with P, A, B, C and A active, unloading A makes B
    // active. If none remains, Active falls back to P, the persistent one.
    for (Scene* other : s_Scenes)
        if (other != s_Scenes.front() && !other->m_IsEnding && !s_Active) s_Active = other;
}

bool Scenes::Unload(std::string_view name) {
    for (Scene* scene : s_Scenes) {
        if (scene->m_Name != name || scene->m_IsEnding || scene == s_Scenes.front()) continue;
        Unload(*scene);
        return true;
    }
    return false;
}

Scene& Scenes::Active() {
    if (Scene* active = s_Active.Get()) return *active;
    if (s_Scenes.empty()) throw InvalidOperation("no engine is running");
    return *s_Scenes.front();
}

void Scenes::SetActive(Scene& scene) { s_Active = &scene; }

Scene* Scenes::Find(std::string_view name) {
    for (Scene* scene : s_Scenes)
        if (scene->m_Name == name && !scene->m_IsEnding) return scene;
    return nullptr;
}

std::span<Scene* const> Scenes::All() { return s_Scenes; }

static SceneObject* FindActive(SceneObject& object, std::string_view name) {
    // IsActive covers the parents too, so nothing below an inactive object can match and the whole
    // branch is skipped.
    if (!object.IsActive()) return nullptr;
    if (object.Name() == name) return &object;
    for (SceneObject* child : object.Children())
        if (SceneObject* found = FindActive(*child, name)) return found;
    return nullptr;
}

SceneObject* Scenes::FindObject(std::string_view name) {
    for (Scene* scene : s_Scenes)
        for (SceneObject* root : scene->m_Roots)
            if (SceneObject* found = FindActive(*root, name)) return found;
    return nullptr;
}

void SendMessage(std::string_view object, std::string_view method, const Value& argument) {
    if (SceneObject* found = Scenes::FindObject(object)) found->SendMessage(method, argument);
}

void SceneObject::Persist() {
    // Only roots are moved between scenes here, so the climb takes the whole tree along.
    SceneObject* root = this;
    while (root->m_Parent) root = root->m_Parent;
    if (root->m_Scene != s_Scenes.front()) Lifecycle::AddToScene(*root, s_Scenes.front(), nullptr);
}

// --- The functions of Lifecycle that change the list of scenes

void Lifecycle::Begin() {
    s_IsOver = false;
    Scenes::Create("Persistent");
}

void Lifecycle::AddAllToScene(const std::vector<SceneObject*>& roots, Scene& scene) {
    // The callbacks below may destroy other roots of the list; a Ref then turns null and that root
    // is skipped. All roots are listed in the scene before the first callback, and all are created
    // before the first is enabled.
    std::vector<Ref<SceneObject>> added;
    for (SceneObject* root : roots) {
        scene.m_Roots.push_back(root);
        UpdateActive(*root, &scene);
        added.push_back(root);
    }
    for (const auto& root : added)
        if (root) CreateTree(*root);
    for (const auto& root : added)
        if (root) EnableTree(*root);
}

void Lifecycle::DestroyScene(Scene& scene) {
    while (!scene.m_Roots.empty()) {
        SceneObject& root = *scene.m_Roots.front();
        if (root.m_IsEnding) break; // called by a callback of that root's destruction
        DestroyTree(root);
    }
    // After the break above the scene still has roots, so it stays in the list and is not released
    // in this call.
    if (!scene.m_Roots.empty()) return;
    std::erase(s_Scenes, &scene);
    Release(scene);
}

void Lifecycle::End() {
    s_IsOver = true;
    // Going from the back destroys the persistent scene last. An unchanged count means that
    // DestroyScene gave up early, and the loop stops instead of running forever.
    while (!s_Scenes.empty()) {
        const size_t count = s_Scenes.size();
        DestroyScene(*s_Scenes.back());
        if (s_Scenes.size() == count) break;
    }
    s_Loads.clear();
    s_Active = nullptr;
    for (int i = 0; i < 3; ++i) DestroyQueued(); // OnDestroy may have destroyed further objects
}

void Lifecycle::ForEachCreated(void (*call)(Component&, bool), bool flag) {
    const std::vector<Component*> found = Scenes::FindAll<Component>(true);
    const std::vector<Ref<Component>> all(found.begin(), found.end()); // callbacks may change everything
    for (const Ref<Component>& component : all)
        if (component && component->m_IsCreated)
            CatchAndLog(component->Name(), [&] { call(*component, flag); });
}

} // namespace engine
