#pragma once
namespace engine {
class Camera;
}

namespace Plumo {

// The camera that draws the interface and nothing of the world; the main one while there is none. May be
// null.
engine::Camera* GuiCamera();

} // namespace Plumo
