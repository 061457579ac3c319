/*
 * Prepares a second canvas and fills it completely, to show the finished picture over the painted
 * one. Initialize has to come first: it sets up the copy and remembers the alpha of its colour,
 * which later decides on the fade. InitiateCanvasAutofill then draws the whole filling within one
 * call; only the fade takes time. Without a second canvas both still run, but only the evaluation
 * is prepared.
 */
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
    // Looked up at the first use and kept. The Initialize methods use the result unchecked, so the
    // object needs an evaluation.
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
    // With any other alpha the canvas was already visible in its colour, so the filling simply
    // appears.
    if (m_DefaultAutofillCanvasTransparency != 0 || !surface) return;
    surface->SetAlpha(0);
    engine::Tweens::Fade(*surface, 1, FADE_TIME).Ease(engine::eEase::LINEAR);
}

// Two points start in the bottom left corner and move to the top right one, one along the bottom and the right edge, the other
// along the left and the top edge. They move in turns, and after each step a stroke joins them: a zigzag over everything.
void CanvasProgressionHelper::FillCanvas() {
    const auto& texture = *m_AutofillCanvas->CanvasTexture();
    const auto& brush = m_AutofillCanvas->BrushTexture();
    const Vector2 corner(float(texture.Width()), float(texture.Height()));
    // At least 1 pixel, or a missing brush would leave both points in the corner forever.
    const float step = std::max(1.0f, m_AutofillCanvas->BrushScale() * float(brush ? brush->Width() : 0) *
                                          AUTOFILL_INCREMENT_OVERLAP);
    struct EdgePoint {
        Vector2 Point{0};
        int Axis;
    } next{.Axis = 0}, last{.Axis = 1};

    m_AutofillCanvas->RenderLine(last.Point, next.Point);
    do {
        float& coordinate = next.Point[next.Axis];
        coordinate += step;
        if (coordinate > corner[next.Axis]) { // around the corner
            coordinate = corner[next.Axis];
            next.Axis = 1 - next.Axis;
            // The step is also taken along the new edge. On 100 by 100 pixels at a step of 40, the
            // lower point goes (40, 0), (80, 0), (100, 40), (100, 80), (100, 100). Coordinates are
            // cut to the corner's own values, so the exact comparison that ends the loop is met.
            next.Point[next.Axis] = std::min(next.Point[next.Axis] + step, corner[next.Axis]);
        }
        m_AutofillCanvas->RenderLine(last.Point, next.Point);
        std::swap(next, last);
    } while (last.Point != corner);
}

} // namespace Plumo
