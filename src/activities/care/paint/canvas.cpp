/*
 * Paints brush strokes into a render texture and shows it on a renderer's material. The drawing
 * itself is done by the CanvasCamera, which OnCreate makes; the setters pass the brush settings on
 * to it and need it to exist. WorldPositionToTexturePosition turns a point in the world into a
 * pixel of the texture. RenderLine covers a straight stretch with stamps, and RenderSmoothLine
 * bends turns into short stretches that it draws through RenderLine.
 */
#include "activities/care/paint/canvas.h"

#include "engine/graphics/renderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Plumo {

using engine::Color;
using engine::RenderTexture;
using engine::Vector2;

REGISTER_TYPE(Canvas)

void Canvas::Describe(engine::Type<Canvas>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Renderer", &Canvas::m_Renderer);
    type.Field("m_TexturePropertyName", &Canvas::m_TexturePropertyName);
    type.Field("m_CreateCanvasTexture", &Canvas::m_CreateCanvasTexture);
    type.Field("m_CanvasColor", &Canvas::m_CanvasColor);
    type.Field("m_CanvasSize", &Canvas::m_CanvasSize);
    type.Field("m_Height", &Canvas::m_Height);
    type.Field("m_BrushMode", &Canvas::m_BrushMode);
    type.Field("m_BrushTexture", &Canvas::m_BrushTexture);
    type.Field("m_BrushColor", &Canvas::m_BrushColor);
    type.Field("m_BrushScale", &Canvas::m_BrushScale);
    type.Field("m_BrushPixelStep", &Canvas::m_BrushPixelStep);
    type.Field("m_CustomBrush", &Canvas::m_CustomBrush);
    type.Field("m_RotateBrush", &Canvas::m_RotateBrush);
}

void Canvas::OnCreate() {
    m_Camera = std::make_unique<CanvasCamera>(m_CustomBrush.get());
    // A custom brush keeps its own look: the colour and texture set on this canvas are not applied
    // to it here.
    if (!m_CustomBrush) {
        m_Camera->SetBrushColor(m_BrushColor);
        SetBrushTexture(m_BrushTexture);
    }
    // A height of 0 makes the texture square: size 512 with height 0 gives 512 x 512.
    if (m_CreateCanvasTexture)
        m_Camera->UpdateCanvasRenderTexture(
            RenderTexture::Create(m_CanvasSize, m_Height ? m_Height : m_CanvasSize));
    if (CanvasTexture() && m_Renderer && m_Renderer->OwnMaterial())
        m_Renderer->OwnMaterial()->SetTexture(m_TexturePropertyName, CanvasTexture());
    Clear();
    SwitchBrushMode(m_BrushMode);
    EnableBrushRotation(m_RotateBrush);
}

// The system may discard textures while the app is in the background. A picture that was read back before is restored.
void Canvas::OnPause(bool paused) {
    // The result is dropped on purpose; the call is made for the reading back alone.
    if (paused && m_Camera && CanvasTexture()) CanvasTexture()->Pixels();
}

// --- The texture

void Canvas::SetCanvasTexture(std::shared_ptr<RenderTexture> texture) {
    // The canvas is cleared below, so a picture already in the given texture is lost.
    m_Camera->UpdateCanvasRenderTexture(std::move(texture));
    if (m_Renderer && m_Renderer->OwnMaterial()) m_Renderer->OwnMaterial()->SetMainTexture(CanvasTexture());
    Clear();
}

void Canvas::Clear(const Color& color) {
    if (m_Camera) m_Camera->Clear(color);
}

// Takes over the material, scale and texture size of another canvas, but neither its picture nor
// its brush. The material is copied because each canvas puts its own texture into it, and it is
// replaced before SetCanvasTexture so that the new texture goes into the new material.
void Canvas::ApplyCanvasProperties(const Canvas& source) {
    if (m_Renderer && source.m_Renderer && source.m_Renderer->SharedMaterial()) {
        m_Renderer->SetSharedMaterial(source.m_Renderer->SharedMaterial()->Copy());
        m_Renderer->Owner().SetLocalScale(source.m_Renderer->Owner().LocalScale());
    }
    if (!source.CanvasTexture()) return;
    const RenderTexture& size = *source.CanvasTexture();
    SetCanvasTexture(RenderTexture::Create(size.Width(), size.Height()));
}

// --- The brush

void Canvas::SetBrushTexture(std::shared_ptr<engine::Texture> texture) {
    m_BrushTexture = std::move(texture);
    // Uses the member, since the parameter has been moved from.
    m_Camera->BrushMaterial().SetMainTexture(m_BrushTexture);
}

void Canvas::SetBrushColor(const Color& color) {
    m_BrushColor = color;
    m_Camera->SetBrushColor(color);
}

void Canvas::SwitchBrushMode(eBrushMode mode) {
    m_BrushMode = mode;
    m_Camera->SetErasing(mode == eBrushMode::ERASE);
}

void Canvas::EnableBrushRotation(bool enabled) {
    m_RotateBrush = enabled;
    m_Camera->EnableBrushRotation(enabled);
}

// --- Strokes

void Canvas::RenderLine(Vector2 start, Vector2 end) {
    static std::vector<Vector2> stamps; // for all canvases: nothing is allocated while painting
    const Vector2 delta = end - start;
    // Rounded up, so stamps are never further apart than the step: a length of 10 with a step of 4
    // gives 3 stamps, at 0, 1/3 and 2/3 of the way. The end gets none, because a following line
    // starts there and would stamp it twice. A line of no length still leaves one stamp.
    const int count = std::max(int(std::ceil(glm::length(delta) / float(std::max(m_BrushPixelStep, 1)))), 1);
    stamps.clear();
    for (int i = 0; i < count; ++i) stamps.push_back(start + delta * (float(i) / float(count)));
    m_Camera->RenderLine(stamps, m_BrushScale);
}

// The direction halfway between two, along the shorter arc.
static Vector2 Halfway(Vector2 a, Vector2 b) {
    const float from = std::atan2(a.y, a.x), to = std::atan2(b.y, b.x);
    // The remainder brings the difference into the range from -180 to 180 degrees. From 170 to
    // -170 it is 20 rather than -340, so the result is 180; a plain average would point the
    // opposite way, to 0.
    const float angle = from + std::remainder(to - from, 2 * std::numbers::pi_v<float>) * 0.5f;
    return {std::cos(angle), std::sin(angle)};
}

static Vector2 Bezier(Vector2 start, Vector2 control, Vector2 end, float t) {
    return glm::mix(glm::mix(start, control, t), glm::mix(control, end, t), t);
}

void Canvas::RenderSmoothLine(Vector2 start, Vector2 end, StrokeDirections& directions) {
    // References, so what is stored here carries over to the next call for the same stroke.
    auto& [lastCurve, lastDirection] = directions;
    const float distance = glm::length(end - start);
    const Vector2 direction = distance > 0 ? (end - start) / distance : Vector2(0);
    // Zero marks a new stroke. Its first stretch is compared with itself and therefore stays
    // straight.
    if (lastCurve == Vector2(0)) lastCurve = lastDirection = direction;

    // Only turns become curves. Strokes that go straight on or turn back stay straight.
    const float turn = glm::dot(lastDirection, direction);
    // The turn is the cosine of the angle between the stretches, so curves are drawn for angles
    // between about 10 and 107 degrees.
    if (distance < AVERAGE_BEZIER_SEGMENT_LENGTH || turn <= -0.3f || turn >= 0.985f) {
        RenderLine(start, end);
        // Very short moves don't count as a change of direction; their angle is mostly jitter of
        // the finger.
        if (distance >= MIN_DIRECTION_DISTANCE) lastCurve = lastDirection = direction;
        return;
    }
    const Vector2 control = start + Halfway(direction, lastCurve) * distance * BEZIER_EXTRAPOLATION_RATIO;
    // At least 1, because shorter distances have returned above. The division below relies on
    // that.
    const int pieces = int(distance / AVERAGE_BEZIER_SEGMENT_LENGTH);
    Vector2 from = start;
    for (int i = 1; i <= pieces; ++i) {
        const Vector2 to = Bezier(start, control, end, float(i) / float(pieces));
        RenderLine(from, to);
        from = to;
    }
    // A quadratic curve arrives at its end along the line from the control point. The next curve
    // takes up this direction and joins without a kink, while the turn is measured against the
    // straight direction.
    lastCurve = glm::normalize(end - control);
    lastDirection = direction;
}

Vector2 Canvas::WorldPositionToTexturePosition(Vector2 world, bool& isInside) const {
    isInside = true;
    // Without a renderer or texture the answer is the origin, and isInside stays true.
    if (!m_Renderer || !CanvasTexture()) return Vector2(0);
    const Vector2 size(float(CanvasTexture()->Width()), float(CanvasTexture()->Height()));
    const Vector2 scale =
        m_Renderer->SharedMaterial() ? m_Renderer->SharedMaterial()->TextureScale() : Vector2(1);
    return DrawingHelper::WorldPositionToTexturePosition(world, isInside, size, scale, *m_Renderer);
}

Vector2 DrawingHelper::WorldPositionToTexturePosition(Vector2 world, bool& isInside, Vector2 size,
                                                      Vector2 scale, const engine::Renderer& renderer) {
    const engine::Bounds bounds = renderer.WorldBounds(), surface = renderer.LocalBounds();
    isInside = bounds.ContainsXY(world);
    const Vector2 position(renderer.Owner().ToLocal({world, bounds.Center().z}));
    const Vector2 uv = (position - Vector2(surface.Min)) / glm::max(Vector2(surface.Size()), Vector2(1e-6f));
    // Points outside are clamped to the edge. On a surface from -1 to 1, a local x of 0.5 gives
    // 0.75 and, with 512 pixels and a scale of 1, pixel 384. The far edge itself gives 512, one
    // past the last pixel.
    return glm::floor(scale * glm::clamp(uv, 0.0f, 1.0f) * size);
}

} // namespace Plumo
