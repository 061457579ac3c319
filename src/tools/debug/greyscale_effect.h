#pragma once
// Shows the game in greyscale, to check that important things also stand out by their brightness.
// GrayscaleContrastRendering::Toggle adds a camera with the effect above all others, or removes it.
#include "engine/objects/component.h"
#include "engine/objects/runtime_scoped.h"

#include <memory>

namespace engine {
class Camera;
class Material;
class Shader;
class Template;
} // namespace engine

namespace PlumoStudios::Cameras::DebugTools::GrayscaleContrast {

// Applies the shader to everything that was drawn up to and including its camera.
class GrayscaleContrastEffect : public engine::Component {
public:
    static constexpr const char* VALUE_CONTRAST_SHADER = "Plumo Studios/Value Contrast";
    static void Describe(engine::Type<GrayscaleContrastEffect>& type);
    void OnEnable() override;
    void OnDisable() override;

private:
    std::shared_ptr<const engine::Shader> m_Shader;
};

class GrayscaleContrastRendering {
public:
    static constexpr const char* CAMERA_PREFAB_PATH = "Prefabs/GrayscaleContrastCamera";
    static void Toggle();
    static void Activate();
    static void Deactivate();

private:
    inline static engine::RuntimeScoped<std::shared_ptr<engine::Template>> m_CameraPrefab;
    inline static engine::RuntimeScoped<engine::Ref<engine::Camera>> m_ValueContrastCamera;
};

} // namespace PlumoStudios::Cameras::DebugTools::GrayscaleContrast
