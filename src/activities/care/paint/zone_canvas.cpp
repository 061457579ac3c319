/*
 * Confines colouring to one zone at a time. The green value under the point where a finger lands
 * becomes the canvas's current zone, which goes to the brush material and is also what the
 * evaluation compares with a checkpoint's zone, so painting and scoring go by the same number. For
 * autofill, the helper asks the evaluation which zones occur and runs one fill for each, setting
 * the canvas's current zone before it.
 */
#include "activities/care/paint/zone_canvas.h"

#include "engine/graphics/renderer.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

REGISTER_TYPE(ZoneCanvas)
REGISTER_TYPE(ZoneCanvasEvaluation)
REGISTER_TYPE(ZoneCanvasProgressionHelper)

void ZoneCanvas::Describe(engine::Type<ZoneCanvas>& type) {
    type.Inherits<TouchableCanvas>();
    type.Field("m_Zones", &ZoneCanvas::m_Zones);
    type.Field("m_ZonesRenderer", &ZoneCanvas::m_ZonesRenderer);
    type.Field("m_OutlineShader", &ZoneCanvas::m_OutlineShader);
}

void ZoneCanvas::OnCreate() {
    TouchableCanvas::OnCreate();
    if (m_Zones) SetDrawingZones(m_Zones);
}

void ZoneCanvas::SetDrawingZones(std::shared_ptr<engine::Texture> zones) {
    m_Zones = std::move(zones);
    // Blending would invent zones: between greens of 100 and 200 a filtered sample could be 150,
    // which may belong to another zone.
    if (m_Zones) m_Zones->SetFiltered(false);
    if (m_ZonesRenderer && m_OutlineShader)
        m_ZonesRenderer->SetSharedMaterial(engine::Material::Create(m_OutlineShader->Name(), m_Zones));
    engine::Material& brush = Camera().BrushMaterial();
    // A brush with another shader is left alone, though the outline material above has been set by
    // then.
    if (brush.ShaderName() != ZONE_BRUSH_SHADER_NAME) return;
    brush.SetTexture("_SrcTex", m_Zones);
    // The picture lies over the whole canvas, whichever is larger.
    brush.SetFloat("_TexWidth", float(CanvasTexture()->Width()));
    brush.SetFloat("_TexHeight", float(CanvasTexture()->Height()));
}

void ZoneCanvas::SetCurrentZoneGreenValue(float green) {
    m_CurrentZoneGreenValue = green;
    Camera().BrushMaterial().SetFloat("_CurrentZone", green);
}

void ZoneCanvas::OnStrokeBegan(engine::Vector2 point) {
    if (!m_Zones) return;
    const engine::Picture& zones = m_Zones->Pixels();
    // Goes through 0 to 1 because the picture and the canvas may differ in size: x = 300 on a
    // canvas 1024 wide is about 0.293, which is pixel 150 of a picture 512 wide. A green of 51
    // there gives zone 0.2.
    const engine::Vector2 uv = point / engine::Vector2(CanvasTexture()->Width(), CanvasTexture()->Height());
    SetCurrentZoneGreenValue(
        float(zones.At(int(uv.x * float(zones.Width)), int(uv.y * float(zones.Height))).g) / 255);
}

void ZoneCanvas::ApplyCanvasProperties(const Canvas& source) {
    TouchableCanvas::ApplyCanvasProperties(source);
    if (const auto* zones = dynamic_cast<const ZoneCanvas*>(&source)) {
        // The renderer and the shader must be in place before SetDrawingZones, which builds the
        // outline material from them.
        m_ZonesRenderer = zones->m_ZonesRenderer;
        m_OutlineShader = zones->m_OutlineShader;
        SetDrawingZones(zones->m_Zones);
    }
}

// A checkpoint without a zone counts wherever the finger landed, as does any checkpoint on a
// canvas without zones. Otherwise the values must agree within the epsilon: greens 100 and 101 are
// 0.3922 and 0.3961, about 0.0039 apart, and so remain different zones.
bool ZoneCanvasEvaluation::IsCheckpointAValidHit(const CanvasEvaluationCheckpoint& checkpoint) const {
    const auto* canvas = dynamic_cast<const ZoneCanvas*>(GetCanvas());
    return !canvas || checkpoint.Zone == CanvasEvaluationCheckpoint::NO_ZONE ||
           std::abs(checkpoint.Zone - canvas->CurrentZoneGreenValue()) < ZONE_GREEN_VALUE_EPSILON;
}

// Divided by 255 as in OnStrokeBegan, so that the two values can be compared.
float ZoneCanvasEvaluation::DefaultZone() const {
    const auto picture = ShapeTexture();
    return picture ? float(picture->Pixels().At(0, 0).g) / 255 : CanvasEvaluationCheckpoint::NO_ZONE;
}

std::vector<float> ZoneCanvasEvaluation::AllZoneGreenValues() const {
    std::vector<float> values;
    for (const CanvasEvaluationCheckpoint& checkpoint : Checkpoints())
        if (checkpoint.Zone != CanvasEvaluationCheckpoint::NO_ZONE &&
            std::ranges::find(values, checkpoint.Zone) == values.end())
            values.push_back(checkpoint.Zone);
    return values;
}

void ZoneCanvasProgressionHelper::SimulateDrawing() {
    auto* canvas = dynamic_cast<ZoneCanvas*>(AutofillCanvas());
    const auto* evaluation = dynamic_cast<ZoneCanvasEvaluation*>(Evaluation());
    const std::vector<float> zones =
        canvas && evaluation ? evaluation->AllZoneGreenValues() : std::vector<float>();
    // No zones, or a canvas or evaluation of another kind: a single fill with the brush as it is.
    if (zones.empty()) return FillCanvas();
    for (const float zone : zones) {
        canvas->SetCurrentZoneGreenValue(zone);
        FillCanvas();
    }
}

} // namespace Plumo
