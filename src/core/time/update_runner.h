#pragma once
// Calls objects that aren't components each frame. The runner lives on a persistent object of its own, made before
// the first scene, so its callbacks run before the scenes' components.
//
//     UpdateRunner::UpdateCallback.Add(this, &Download::Poll);
//
// A callback that is added while the list is called runs from the next frame on. An exception is logged and skips the
// remaining callbacks of that frame.
#include "engine/objects/component.h"
#include "engine/objects/runtime_scoped.h"

namespace Plumo {

class UpdateRunner final : public engine::Component {
public:
    static constexpr const char* GAMEOBJECT_NAME = "Update Runner";

    inline static engine::RuntimeScoped<engine::Event<>> UpdateCallback; // every frame
    inline static engine::RuntimeScoped<engine::Event<>>
        LateUpdateCallback; // after all components had theirs

    static void CreateInstance();
    // Also the owner of routines that plain objects start.
    static UpdateRunner& Instance();

    void OnFrame() override { UpdateCallback(); }
    void OnLateFrame() override { LateUpdateCallback(); }

private:
    static engine::Ref<UpdateRunner> m_Instance;
};

} // namespace Plumo
