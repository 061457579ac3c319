#pragma once
// Colouring in: a picture of zones, each with its own green value, lies over the canvas. A finger paints only in the zone in
// which it came down, and only that zone's checkpoints are hit.
//
// Zone pictures are drawn without soft edges, or the blended pixels at their borders would belong to no zone. Black and
// transparent pixels lie outside every zone.
#include "activities/care/paint/canvas_progression_helper.h"
#include "activities/care/paint/touchable_canvas.h"

namespace Plumo {

class ZoneCanvas final : public TouchableCanvas {
public:
    static constexpr const char* ZONE_BRUSH_SHADER_NAME = "Plumo Studios/Drawing Brushes/Zones";

    static void Describe(engine::Type<ZoneCanvas>& type);

    void SetDrawingZones(std::shared_ptr<engine::Texture> zones);
    float CurrentZoneGreenValue() const { return m_CurrentZoneGreenValue; }
    void SetCurrentZoneGreenValue(float green); // for the brush too
    void ApplyCanvasProperties(const Canvas& source) override;

    void OnCreate() override;

protected:
    void OnStrokeBegan(engine::Vector2 canvasPosition) override;

private:
    std::shared_ptr<engine::Texture> m_Zones;
    engine::Ref<engine::Renderer> m_ZonesRenderer; // shows their outlines; may be missing
    std::shared_ptr<const engine::Shader> m_OutlineShader;
    float m_CurrentZoneGreenValue = 0;
};

class ZoneCanvasEvaluation final : public CanvasEvaluation {
public:
    static constexpr float ZONE_GREEN_VALUE_EPSILON = 0.0038f; // a step of 8 bits is a little more

    static void Describe(engine::Type<ZoneCanvasEvaluation>& type) { type.Inherits<CanvasEvaluation>(); }
    std::vector<float> AllZoneGreenValues() const; // in the order in which they are met

protected:
    bool IsValidTexturePixel(engine::Color32 pixel) const override { return pixel.g > 0 && pixel.a > 0; }
    bool IsCheckpointAValidHit(const CanvasEvaluationCheckpoint& checkpoint) const override;
    float DefaultZone() const override; // that of its corner
};

// Fills zone after zone.
class ZoneCanvasProgressionHelper final : public CanvasProgressionHelper {
public:
    static void Describe(engine::Type<ZoneCanvasProgressionHelper>& type) {
        type.Inherits<CanvasProgressionHelper>();
    }

protected:
    void SimulateDrawing() override;
};

} // namespace Plumo
