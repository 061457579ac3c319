#include "activities/care/paint/canvas_progression_helper.h"

#include "engine/animation/tween.h"
#include "engine/graphics/renderer.h"

#include <algorithm>
#include <utility>

namespace Plumo {

using engine::Vector2;

REGISTER_TYPE(CanvasProgressionHelper)

void CanvasProgressionHelper::Describe(engine::Type<CanvasProgressionHelper>& type) {
    type.Field("m_AutofillCanvas", &CanvasProgressionHelper::m_AutofillCanvas);
}

CanvasEvaluation* CanvasProgressionHelper::Evaluation() {
    if (!m_CanvasEvaluation) m_CanvasEvaluation = FindComponent<CanvasEvaluation>();
    return m_CanvasEvaluation.Get();
}

void CanvasProgressionHelper::Initialize(const engine::Color& defaultAutofillColor, float completeRatio,
                                         bool forceTestHits, bool generateCheckpoints) {
    Evaluation()->SetCompleteRatio(completeRatio);
    Evaluation()->SetForceTestHits(forceTestHits);
    Initialize(defaultAutofillColor, generateCheckpoints);
}

void CanvasProgressionHelper::Initialize(const engine::Color& defaultAutofillColor,
                                         bool generateCheckpoints) {
    if (generateCheckpoints) Evaluation()->GenerateReadableTextureCheckpoints();
    m_DefaultAutofillCanvasTransparency = defaultAutofillColor.a;
    if (!m_AutofillCanvas) return;
    m_AutofillCanvas->ApplyCanvasProperties(*Evaluation()->GetCanvas());
    m_AutofillCanvas->Clear(defaultAutofillColor);
}

void CanvasProgressionHelper::InitiateCanvasAutofill() {
    if (!m_AutofillCanvas) return;
    SimulateDrawing();
    engine::Renderer* surface = m_AutofillCanvas->Surface();
    if (m_DefaultAutofillCanvasTransparency != 0 || !surface) return;
    surface->SetAlpha(0);
    engine::Tweens::Fade(*surface, 1, FADE_TIME).Ease(engine::eEase::LINEAR);
}

// Two walkers leave the bottom left corner, one along the bottom and up the right side, the other up the left side and
// along the top. By turns each makes a step, and a stroke joins them: a zigzag over everything.
void CanvasProgressionHelper::FillCanvas() {
    const auto& texture = *m_AutofillCanvas->CanvasTexture();
    const auto& brush = m_AutofillCanvas->BrushTexture();
    const Vector2 corner(float(texture.Width()), float(texture.Height()));
    const float step = std::max(1.0f, m_AutofillCanvas->BrushScale() * float(brush ? brush->Width() : 0) *
                                          AUTOFILL_INCREMENT_OVERLAP);
    struct Walker {
        Vector2 Place{0};
        int Axis;
    } here{.Axis = 0}, there{.Axis = 1};

    m_AutofillCanvas->RenderLine(there.Place, here.Place);
    do {
        float& way = here.Place[here.Axis];
        way += step;
        if (way > corner[here.Axis]) { // around the corner
            way = corner[here.Axis];
            here.Axis = 1 - here.Axis;
            here.Place[here.Axis] = std::min(here.Place[here.Axis] + step, corner[here.Axis]);
        }
        m_AutofillCanvas->RenderLine(there.Place, here.Place);
        std::swap(here, there);
    } while (there.Place != corner);
}

} // namespace Plumo
