/*
 * Turns the points of a stroke into quads of the brush picture and draws them into the render
 * texture in one call. The brush material holds the state between calls: the setters for colour
 * and erasing write to it, and RenderLine uses it as it is. Choosing a colour also switches the
 * rotation, so a different choice of rotation has to be made after the colour.
 */
#include "activities/care/paint/canvas_camera.h"

#include <cmath>
#include <numbers>

namespace Plumo {

using engine::Color;
using engine::Vector2;

// Half transparent red (1, 0, 0, 0.5) becomes (0.5, 0, 0, 0.5).
static Color Premultiply(const Color& color) {
    return {color.r * color.a, color.g * color.a, color.b * color.a, color.a};
}

CanvasCamera::CanvasCamera(const engine::Material* customBrush)
    : m_BrushMaterial(customBrush ? customBrush->Copy() : engine::Material::Create(DRAWING_BRUSH_SHADER))
    , m_IsCustomBrush(customBrush) {}

void CanvasCamera::UseShader(const char* name) {
    if (!m_IsCustomBrush) m_BrushMaterial->SetShader(name);
}

// The brushes' colours are premultiplied: painting adds them as they are, erasing uses only their alpha.
void CanvasCamera::SetErasing(bool isErasing) {
    m_BrushMaterial->SetInt("_SrcBlend", int(isErasing ? engine::eBlend::ZERO : engine::eBlend::ONE));
}

void CanvasCamera::SetBrushColor(const Color& color) {
    UseShader(DRAWING_BRUSH_SHADER);
    m_BrushMaterial->SetMainColor(color);
    m_RotateBrush = false;
}

void CanvasCamera::SetBrushColor(const Color& highlight, const Color& base, const Color& outline) {
    UseShader(GLITTER_BRUSH_SHADER);
    m_BrushMaterial->SetMainColor({1, 1, 1, 1}); // an earlier plain colour would tint all three
    m_BrushMaterial->SetColor("_HighlightColor", Premultiply(highlight));
    m_BrushMaterial->SetColor("_BaseColor", Premultiply(base));
    m_BrushMaterial->SetColor("_OutlineColor", Premultiply(outline));
    m_RotateBrush = true;
}

void CanvasCamera::Clear(const Color& color) const {
    if (m_RenderTexture) m_RenderTexture->Clear(Premultiply(color));
}

static float PseudoRandomAngle(Vector2 position) {
    // The sine is moved from -1..1 to 0..1 and spread over a full turn: at (0, 0) it is 0, which
    // gives 0.5 and so half a turn.
    return (std::sin(glm::dot(position, Vector2(12.9898f, 78.233f))) * 0.5f + 0.5f) * 2 *
           std::numbers::pi_v<float>;
}

void CanvasCamera::RenderLine(std::span<const Vector2> stamps, float brushScale) const {
    const auto& brush = m_BrushMaterial->MainTexture();
    if (!brush || !m_RenderTexture) return;
    const Vector2 half = Vector2(float(brush->Width()), float(brush->Height())) * brushScale * 0.5f;
    static std::vector<engine::QuadCorner> corners; // for all canvases: nothing is allocated while painting
    corners.clear();
    for (const Vector2 position : stamps) {
        const float angle = m_RotateBrush ? PseudoRandomAngle(position) : 0;
        const Vector2 turn(std::cos(angle), std::sin(angle));
        for (const Vector2 uv : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
            // With a half width of 10, u = 0 lies at +10 and u = 1 at -10, which is the half turn
            // of the picture. With rotation on the sign flips, and the angle alone turns the
            // stamp.
            const Vector2 out = (1.0f - 2.0f * uv) * half * (m_RotateBrush ? -1.0f : 1.0f);
            corners.push_back(
                {position + Vector2(turn.x * out.x - turn.y * out.y, turn.y * out.x + turn.x * out.y), uv});
        }
    }
    m_RenderTexture->DrawQuads(*m_BrushMaterial, corners);
}

} // namespace Plumo
