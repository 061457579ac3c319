#pragma once
// A gradient as a texture, and a component that applies it to a material.
#include "engine/graphics/gradient.h"
#include "engine/objects/asset.h"
#include "engine/objects/component.h"

#include <memory>
#include <string>

namespace engine {
class Material;
class Renderer;
class Texture;
} // namespace engine

namespace PlumoStudios::Rendering::ColorRamps {

class ColorRampResource : public engine::Asset {
public:
    static void Describe(engine::Type<ColorRampResource>& type);

    const engine::Gradient& Gradient() const { return m_Gradient; }
    void SetGradient(engine::Gradient gradient) { m_Gradient = std::move(gradient); }
    int Width() const { return m_TextureWidth; }
    void SetWidth(int width) { m_TextureWidth = width; }
    int Height() const { return m_TextureHeight; }
    void SetHeight(int height) { m_TextureHeight = height; }

    // Drawn anew at each call, into the same texture while the size stays. Null without a gradient.
    std::shared_ptr<engine::Texture> Texture();

private:
    engine::Gradient m_Gradient;
    int m_TextureWidth = 256, m_TextureHeight = 1;
    std::shared_ptr<engine::Texture> m_Texture;
};

// Puts the ramp on a copy of the renderer's material while it is enabled.
class DynamicColorRamp : public engine::Component {
public:
    static void Describe(engine::Type<DynamicColorRamp>& type);

    ColorRampResource* Resource() const { return m_Resource.Get(); }
    std::shared_ptr<engine::Texture> Texture() const;

    void OnCreate() override;
    void OnDisable() override;

private:
    void UpdateMaterial();

    engine::Ref<ColorRampResource> m_Resource;
    std::string m_TexturePropertyName = "_RampTex";
    engine::Ref<engine::Renderer> m_Renderer; // the object's own when not given
    std::shared_ptr<engine::Material> m_NewMaterial, m_SourceMaterial;
};

} // namespace PlumoStudios::Rendering::ColorRamps
