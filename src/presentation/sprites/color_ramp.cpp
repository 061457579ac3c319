/*
 * Draws a gradient into a texture and puts that texture on a material. ColorRampResource samples
 * its gradient once per column and keeps the texture for the next call. DynamicColorRamp fetches
 * that texture when it is created and sets it on a copy of its renderer's shared material, so that
 * others using the original are not affected. It remembers the original beside the copy, and
 * disabling puts the original back and forgets both.
 */
#include "presentation/sprites/color_ramp.h"

#include "engine/graphics/renderer.h"

#include <algorithm>

namespace PlumoStudios::Rendering::ColorRamps {

REGISTER_TYPE(ColorRampResource)
REGISTER_TYPE(DynamicColorRamp)

void ColorRampResource::Describe(engine::Type<ColorRampResource>& type) {
    type.Inherits<Asset>();
    type.Field("m_Gradient", &ColorRampResource::m_Gradient);
    type.Field("m_TextureWidth", &ColorRampResource::m_TextureWidth);
    type.Field("m_TextureHeight", &ColorRampResource::m_TextureHeight);
}

std::shared_ptr<engine::Texture> ColorRampResource::Texture() {
    if (m_Gradient.Keys.empty()) return nullptr;
    // The limits apply to the picture alone: a width of 1 is drawn as 2 and one of 5000 as 2048,
    // while the fields keep what was set.
    engine::Picture picture(std::clamp(m_TextureWidth, 2, 2048), std::clamp(m_TextureHeight, 1, 2048));
    for (int x = 0; x < picture.Width; ++x) {
        // The divisor is the width, not the last index, so column 0 of 256 samples 0 and column
        // 255 samples 255/256, just short of the gradient's end.
        const engine::Color32 color = engine::ToColor32(m_Gradient.At(float(x) / float(picture.Width)));
        for (int y = 0; y < picture.Height; ++y) picture.Edit(x, y) = color;
    }
    // With an unchanged size the texture object stays the same, so whoever holds it needs no new
    // pointer. After a change of size, holders of the old one must fetch the new one.
    if (m_Texture && m_Texture->Width() == picture.Width && m_Texture->Height() == picture.Height)
        m_Texture->SetPixels(std::move(picture));
    else
        m_Texture = engine::Texture::Create(std::move(picture), Name());
    return m_Texture;
}

void DynamicColorRamp::Describe(engine::Type<DynamicColorRamp>& type) {
    type.Inherits<Component>();
    type.Field("m_Resource", &DynamicColorRamp::m_Resource);
    type.Field("m_TexturePropertyName", &DynamicColorRamp::m_TexturePropertyName);
    type.Field("m_Renderer", &DynamicColorRamp::m_Renderer);
}

std::shared_ptr<engine::Texture> DynamicColorRamp::Texture() const {
    return m_Resource ? m_Resource->Texture() : nullptr;
}

void DynamicColorRamp::OnCreate() {
    if (!m_Renderer) m_Renderer = FindComponent<engine::Renderer>();
    UpdateMaterial();
}

void DynamicColorRamp::UpdateMaterial() {
    if (!IsEnabled() || !m_Renderer || m_TexturePropertyName.empty() || !m_Renderer->SharedMaterial()) return;
    // The copy is made once; as long as it exists, later calls only set the texture on it.
    if (!m_NewMaterial) {
        m_SourceMaterial = m_Renderer->SharedMaterial();
        m_NewMaterial = m_SourceMaterial->Copy();
        m_Renderer->SetSharedMaterial(m_NewMaterial);
    }
    if (m_NewMaterial->HasProperty(m_TexturePropertyName))
        m_NewMaterial->SetTexture(m_TexturePropertyName, Texture());
}

void DynamicColorRamp::OnDisable() {
    // Nothing is to be undone when no copy was made or the renderer already has the original
    // again.
    if (!m_Renderer || !m_SourceMaterial || m_Renderer->SharedMaterial() == m_SourceMaterial) return;
    m_Renderer->SetSharedMaterial(m_SourceMaterial);
    m_SourceMaterial = m_NewMaterial = nullptr;
}

} // namespace PlumoStudios::Rendering::ColorRamps
