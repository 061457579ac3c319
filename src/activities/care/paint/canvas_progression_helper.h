#pragma once
// Completes a picture automatically: a second canvas, a copy of the one that is painted on, is filled by sweeping a brush
// over it from the bottom left to the top right, and fades in. Sits on the evaluation's object.
#include "activities/care/paint/canvas_evaluation.h"

namespace Plumo {

class CanvasProgressionHelper : public engine::Component {
public:
    static constexpr float AUTOFILL_INCREMENT_OVERLAP = 0.6f; // from line to line, in brush widths
    static constexpr float FADE_TIME = 0.12f;

    static void Describe(engine::Type<CanvasProgressionHelper>& type);

    CanvasEvaluation* Evaluation(); // it has the percentage and the hits
    Canvas* AutofillCanvas() const { return m_AutofillCanvas.Get(); }

    // Both canvases ready for a new picture. The filling fades in when the colour is fully transparent.
    void Initialize(const engine::Color& defaultAutofillColor, bool generateCheckpoints);
    void Initialize(const engine::Color& defaultAutofillColor, float completeRatio, bool forceTestHits,
                    bool generateCheckpoints);
    void InitiateCanvasAutofill();

protected:
    virtual void SimulateDrawing() { FillCanvas(); }
    void FillCanvas();

private:
    engine::Ref<Canvas> m_AutofillCanvas; // may be missing
    engine::Ref<CanvasEvaluation> m_CanvasEvaluation;
    float m_DefaultAutofillCanvasTransparency = 0;
};

} // namespace Plumo
