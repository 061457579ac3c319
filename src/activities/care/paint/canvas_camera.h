#pragma once
// Draws the brush of a canvas into its render texture, immediately at each call; without a texture it does nothing. Places
// and sizes are the texture's pixels, from the bottom left.
//
// Brush pictures are rotated by 180 degrees. While rotation is on, each stamp is turned further, by an angle that depends
// on its place alone: a stroke drawn again gives the same picture.
#include "engine/graphics/material.h"
#include "engine/graphics/render_texture.h"

#include <span>

namespace Plumo {

class CanvasCamera {
public:
    static constexpr const char* DRAWING_BRUSH_SHADER = "Plumo Studios/Drawing Brushes/Standard";
    static constexpr const char* GLITTER_BRUSH_SHADER = "Plumo Studios/Drawing Brushes/Highlighted Color";

    // Paints with a copy of the custom brush, which keeps its shader whatever colour it gets; null: a plain one.
    explicit CanvasCamera(const engine::Material* customBrush);

    engine::Material& BrushMaterial() const { return *m_BrushMaterial; }
    const std::shared_ptr<engine::RenderTexture>& RenderTexture() const { return m_RenderTexture; }
    void UpdateCanvasRenderTexture(std::shared_ptr<engine::RenderTexture> texture) {
        m_RenderTexture = std::move(texture);
    }

    void SetErasing(bool isErasing);
    void EnableBrushRotation(bool enabled) { m_RotateBrush = enabled; }
    void SetBrushColor(const engine::Color& color); // ends the rotation
    void SetBrushColor(const engine::Color& highlight, const engine::Color& base,
                       const engine::Color& outline); // glitters, and begins the rotation

    void Clear(const engine::Color& color) const;
    void RenderLine(std::span<const engine::Vector2> stamps, float brushScale) const;

private:
    void UseShader(const char* name);

    std::shared_ptr<engine::RenderTexture> m_RenderTexture;
    std::shared_ptr<engine::Material> m_BrushMaterial;
    bool m_IsCustomBrush;
    bool m_RotateBrush = false;
};

} // namespace Plumo
