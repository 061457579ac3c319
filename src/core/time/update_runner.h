#pragma once
// The frame for objects that are no components. The runner lives on a persistent object of its own, made
// before the first scene, so that its calls come before those of the scenes' components.
//
//     UpdateRunner::UpdateCallback.Add(this, &Download::Poll);
//
// A callback added during a call of the list is first called in the next frame. What one throws is logged and
// ends the list's call for this frame.
#include "engine/objects/component.h"
#include "engine/objects/per_run.h"

namespace Plumo {

class UpdateRunner final : public engine::Component {
public:
    static constexpr const char* GAMEOBJECT_NAME = "Update Runner";

    inline static engine::PerRun<engine::Event<>> UpdateCallback;     // every frame
    inline static engine::PerRun<engine::Event<>> LateUpdateCallback; // after all components had theirs

    static void CreateInstance();
    // Also the owner of routines that plain objects start.
    static UpdateRunner& Instance();

    void OnFrame() override { UpdateCallback(); }
    void OnLateFrame() override { LateUpdateCallback(); }

private:
    static engine::Ref<UpdateRunner> m_Instance;
};

} // namespace Plumo
