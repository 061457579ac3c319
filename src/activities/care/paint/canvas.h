#pragma once
// A surface to paint on. It shows a render texture of its own, which keeps the paint; a stroke is a row of stamps of the brush,
// drawn immediately:
//
//     canvas.RenderLine({10, 10}, {90, 40});      in the texture's pixels, from the bottom left
//     canvas.Clear();                             all in the canvas's own colour
//
// A stroke stamps its first point but not its last one, because the next stroke begins there; a stroke from a point to itself
// stamps it once. So a finger's path has neither gaps nor double stamps.
#include "activities/care/paint/canvas_camera.h"
#include "core/patterns/observer.h"

namespace engine {
class Renderer;
}

namespace Plumo {

// The directions of the last segment of a stroke, for a smooth join with the next one. Zero: a new stroke.
struct StrokeDirections {
    engine::Vector2 m_BezierLastDirection{0}; // in which the last curve ended
    engine::Vector2 m_LastDirection{0};       // of the last piece, as if it had been straight
};

class Canvas : public SubjectObserver {
public:
    static constexpr float BEZIER_EXTRAPOLATION_RATIO = 0.5f; // from the beginning to the control point
    static constexpr float MIN_DIRECTION_DISTANCE = 2; // shorter pieces say nothing about the direction
    static constexpr float AVERAGE_BEZIER_SEGMENT_LENGTH = 10; // shorter pieces are never bent
    enum class eBrushMode { BLEND, ERASE };

    static void Describe(engine::Type<Canvas>& type);

    // --- The texture: its own one, or none until it is given one. Another is cleared and shown in place of the old one.
    const std::shared_ptr<engine::RenderTexture>& CanvasTexture() const { return m_Camera->RenderTexture(); }
    void SetCanvasTexture(std::shared_ptr<engine::RenderTexture> texture);
    void Clear() { Clear(m_CanvasColor); }
    void Clear(const engine::Color& color);
    // The same surface, size and picture as another canvas, on a texture of its own.
    virtual void ApplyCanvasProperties(const Canvas& source);

    // --- The brush
    const std::shared_ptr<engine::Texture>& BrushTexture() const { return m_BrushTexture; }
    void SetBrushTexture(std::shared_ptr<engine::Texture> texture);
    float BrushScale() const { return m_BrushScale; }
    void SetBrushScale(float scale) { m_BrushScale = scale; }
    const engine::Color& BrushColor() const { return m_BrushColor; }
    void SetBrushColor(const engine::Color& color);
    void SetBrushColor(const engine::Color& highlight, const engine::Color& base,
                       const engine::Color& outline) {
        m_Camera->SetBrushColor(highlight, base, outline);
    }
    void SwitchBrushMode(eBrushMode mode);
    void EnableBrushRotation(bool enabled);

    // --- Strokes
    void RenderLine(engine::Vector2 start, engine::Vector2 end);
    // Fast fingers leave few points: a piece that turns off the last one is drawn as a curve.
    void RenderSmoothLine(engine::Vector2 start, engine::Vector2 end, StrokeDirections& directions);

    // The pixel below a point of the world; for one beside the surface the nearest, and `isInside` is false.
    engine::Vector2 WorldPositionToTexturePosition(engine::Vector2 world, bool& isInside) const;
    engine::Renderer* Surface() const { return m_Renderer.Get(); }

    void OnCreate() override;
    void OnPause(bool paused) override;

protected:
    CanvasCamera& Camera() const { return *m_Camera; }

private:
    engine::Ref<engine::Renderer> m_Renderer; // the surface
    std::string m_TexturePropertyName{engine::Material::MAIN_TEXTURE};
    bool m_CreateCanvasTexture = true;
    engine::Color m_CanvasColor;
    int m_CanvasSize = 512, m_Height = 0; // in pixels; height 0: as high as wide
    eBrushMode m_BrushMode = eBrushMode::BLEND;
    std::shared_ptr<engine::Texture> m_BrushTexture;
    engine::Color m_BrushColor{1, 0, 0, 1};
    float m_BrushScale = 1;
    int m_BrushPixelStep = 3;                        // from stamp to stamp
    std::shared_ptr<engine::Material> m_CustomBrush; // may be missing
    bool m_RotateBrush = false;
    std::unique_ptr<CanvasCamera> m_Camera; // from OnCreate on
};
ENUM_NAMES(Canvas::eBrushMode, BLEND, ERASE)

namespace DrawingHelper {
// The pixel of a picture `size` large that a renderer shows, `scale` times over its width and height.
engine::Vector2 WorldPositionToTexturePosition(engine::Vector2 world, bool& isInside, engine::Vector2 size,
                                               engine::Vector2 scale, const engine::Renderer& renderer);
} // namespace DrawingHelper

} // namespace Plumo
