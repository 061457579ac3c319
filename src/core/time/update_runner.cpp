/*
 * Provides the one UpdateRunner, made by the load hook or, failing that, on the first call of
 * Instance.
 */
#include "core/time/update_runner.h"

#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"

namespace Plumo {

REGISTER_TYPE(UpdateRunner)

engine::Ref<UpdateRunner> UpdateRunner::m_Instance;

void UpdateRunner::CreateInstance() {
    if (m_Instance) return;
    // A runner that already exists is adopted, since a second one would call the shared events
    // twice a frame.
    m_Instance = engine::Scenes::FindFirst<UpdateRunner>();
    if (m_Instance) return;
    engine::SceneObject& object = engine::SceneObject::Create(GAMEOBJECT_NAME);
    m_Instance = &object.AddComponent<UpdateRunner>();
    object.Persist();
}

UpdateRunner& UpdateRunner::Instance() {
    CreateInstance();
    return *m_Instance;
}

LOAD_HOOK(-100, UpdateRunner::CreateInstance)

} // namespace Plumo
