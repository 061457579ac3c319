/*
 * Searches all cameras for the first whose layers include GUI but not DEFAULT, and otherwise
 * returns the engine's main camera.
 */
#include "presentation/screen/gui_camera.h"

#include "engine/objects/scenes.h"
#include "engine/picture/camera.h"

namespace Plumo {

engine::Camera* GuiCamera() {
    for (engine::Camera* camera : engine::Scenes::FindAll<engine::Camera>())
        if (camera->Layers().Has(engine::Layers::GUI) && !camera->Layers().Has(engine::Layers::DEFAULT))
            return camera;
    return engine::Camera::Main();
}

} // namespace Plumo
