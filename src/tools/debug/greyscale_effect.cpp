/*
 * Shows a camera's picture in shades of grey, by way of a material that weighs red, green and blue
 * differently: pure green becomes 0.587, pure red 0.299, and white stays white because the weights
 * add up to 1. The component sets the effect while it is enabled; the functions at the end create
 * and destroy a camera from a template.
 */
#include "tools/debug/greyscale_effect.h"

#include "engine/graphics/camera.h"
#include "engine/graphics/material.h"
#include "engine/objects/log.h"
#include "engine/objects/scenes.h"

namespace PlumoStudios::Cameras::DebugTools::GrayscaleContrast {

using namespace engine;

REGISTER_TYPE(GrayscaleContrastEffect)

static const Shader::Data SHADER(GrayscaleContrastEffect::VALUE_CONTRAST_SHADER, "",
                                 "color = Picture();\n"
                                 "color.rgb = vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114)));");

void GrayscaleContrastEffect::Describe(Type<GrayscaleContrastEffect>& type) {
    type.Inherits<Component>();
    // OnEnable and OnDisable use the camera without a check and depend on this.
    type.Requires<Camera>();
    type.Field("m_Shader", &GrayscaleContrastEffect::m_Shader);
}

void GrayscaleContrastEffect::OnEnable() {
    // A shader that the scene has assigned takes precedence.
    if (!m_Shader) m_Shader = Shader::Find(VALUE_CONTRAST_SHADER);
    if (!m_Shader) return Log::Error("Could not create value-contrast material.");
    FindComponent<Camera>()->SetEffect(Material::Create(m_Shader->Name()));
}
void GrayscaleContrastEffect::OnDisable() { FindComponent<Camera>()->SetEffect(nullptr); }

void GrayscaleContrastRendering::Activate() {
    if (!m_CameraPrefab) m_CameraPrefab = Template::LoadResource(CAMERA_PREFAB_PATH);
    if (!m_CameraPrefab) return;
    m_ValueContrastCamera = Instantiate<Camera>(*m_CameraPrefab);
    if (m_ValueContrastCamera) m_ValueContrastCamera->Owner().Persist();
}
void GrayscaleContrastRendering::Deactivate() {
    if (m_ValueContrastCamera) DestroyNow(&m_ValueContrastCamera->Owner());
}
// If Activate fails, the reference stays empty and the next call tries again. After Deactivate it
// has to read as empty too, since nothing resets it explicitly.
void GrayscaleContrastRendering::Toggle() { m_ValueContrastCamera ? Deactivate() : Activate(); }

} // namespace PlumoStudios::Cameras::DebugTools::GrayscaleContrast
