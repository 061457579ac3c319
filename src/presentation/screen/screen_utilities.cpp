/*
 * Tells the window which orientations it may take, fits a texture's tiling to the shape of its
 * object, and keeps a replacement shader and colour on an object. Orientation and tiling change
 * when their methods are called, while ShaderSwitcher switches at its start and then checks in
 * every late frame whether it has to switch again.
 */
#include "presentation/screen/screen_utilities.h"

#include "engine/graphics/renderer.h"
#include "engine/graphics/window.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/log.h"
#include "presentation/sprites/object_hierarchy.h"

#include <array>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(OrientationSetup)
REGISTER_TYPE(RendererRatioToUV)
REGISTER_TYPE(ShaderSwitcher)

// --- Allowed orientations

void OrientationSetup::Describe(Type<OrientationSetup>& type) {
    type.Inherits<Component>();
    type.Field("m_AllowedOrientation", &OrientationSetup::m_AllowedOrientation);
}

void OrientationSetup::SetAllowedOrientation(Orientation allowedOrientation) {
    m_AllowedOrientation = allowedOrientation;
    UpdateOrientation();
}

void OrientationSetup::UpdateOrientation() const {
    // The value of the Orientation is the index, so the order must follow that enum. One entry may
    // allow several orientations, separated by spaces; a value beyond the list makes at() throw
    // std::out_of_range.
    static constexpr std::array NAMES = {"LandscapeLeft LandscapeRight",
                                         "Portrait PortraitUpsideDown",
                                         "LandscapeLeft LandscapeRight Portrait PortraitUpsideDown",
                                         "LandscapeLeft",
                                         "LandscapeRight",
                                         "Portrait",
                                         "PortraitUpsideDown"};
    Window::AllowOrientations(NAMES.at(size_t(m_AllowedOrientation)));
}

int OrientationSetup::GetScreenOrientation() {
    return CallPlatform("com.Core.OrientationInfo", "GetScreenOrientation").As<int>();
}

// --- A texture's proportions

void RendererRatioToUV::Describe(Type<RendererRatioToUV>& type) {
    type.Inherits<Component>();
    type.Field("m_TexturePropertyName", &RendererRatioToUV::m_TexturePropertyName);
    type.Field("m_UseScaleInsteadOfBounds", &RendererRatioToUV::m_UseScaleInsteadOfBounds);
}

void RendererRatioToUV::ApplyTiling() const {
    // Only the main texture can be tiled. Another name is reported in the log, an empty one is
    // passed over silently.
    if (m_TexturePropertyName != "_MainTex") {
        if (!m_TexturePropertyName.empty())
            Log::Warning("\"" + Owner().Name() + "\": materials have no texture \"" + m_TexturePropertyName +
                         "\"");
        return;
    }
    auto* renderer = FindComponent<Renderer>();
    if (!renderer || !renderer->SharedMaterial()) return;
    const Vector2 size(m_UseScaleInsteadOfBounds ? Owner().Scale() : renderer->WorldBounds().Size());
    // The longer side shows the whole texture and the shorter one a matching part: 200 x 100 gives
    // (1, 0.5), 100 x 200 gives (0.5, 1). A size of 0 x 0 gives (1, 1) instead of a division by
    // zero.
    renderer->OwnMaterial()->SetTextureScale(size.x > size.y ? Vector2(1, size.y / size.x)
                                                             : Vector2(size.y > 0 ? size.x / size.y : 1, 1));
}

// --- Shader replacement

void ShaderSwitcher::Describe(Type<ShaderSwitcher>& type) {
    type.Inherits<Component>();
    type.Field("m_OriginalShaderName", &ShaderSwitcher::m_OriginalShaderName);
    type.Field("m_NewShaderName", &ShaderSwitcher::m_NewShaderName);
    type.Field("m_MainColor", &ShaderSwitcher::m_MainColor);
}

void ShaderSwitcher::SwitchShader() const {
    ReplaceShader(Owner(), m_OriginalShaderName, m_NewShaderName);
    ChangeShaderMainColor(Owner(), m_MainColor);
}

void ShaderSwitcher::OnStart() {
    // Found once and kept, as OnLateFrame needs it every frame.
    m_Renderer = FindComponent<Renderer>();
    SwitchShader();
}

void ShaderSwitcher::OnLateFrame() {
    const Material* material = m_Renderer ? m_Renderer->SharedMaterial().get() : nullptr;
    // Replaces the shader again only if the material's shader or colour differs from the wanted
    // one, for instance after another material was assigned. Without a renderer or material
    // nothing happens.
    if (material && (material->ShaderName() != m_NewShaderName || material->MainColor() != m_MainColor))
        SwitchShader();
}

} // namespace Plumo
