/*
 * Chooses the brush from the pots, tests the painted page for completion and fills in the rest.
 * The page, the pots and the finish button all report to OnNotify, which tells them apart, and
 * both ways of finishing meet in Finish.
 */
#include "tools/galleries/paint_gallery.h"

#include "engine/objects/log.h"
#include "presentation/widgets/ui_button.h"
#include "presentation/widgets/ui_toggle_button.h"

namespace Plumo {

REGISTER_TYPE(PaintGallery)

void PaintGallery::Describe(engine::Type<PaintGallery>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_Page", &PaintGallery::m_Page);
    type.Field("m_Helper", &PaintGallery::m_Helper);
    type.Field("m_Night", &PaintGallery::m_Night);
    type.Field("m_FinishButton", &PaintGallery::m_FinishButton);
    type.Field("m_Pots", &PaintGallery::m_Pots);
    type.Field("m_Colours", &PaintGallery::m_Colours);
}

void PaintGallery::RegisterSubjectsList() {
    m_SubjectsList = {m_Page, m_FinishButton};
    for (const auto& pot : m_Pots) m_SubjectsList.emplace_back(pot);
    SubjectObserver::RegisterSubjectsList();
}

void PaintGallery::OnStart() {
    SubjectObserver::OnStart();
    m_Night->SetBrushColor({1, 1, 0.9f, 1}, {1, 0.8f, 0.4f, 1}, {0.9f, 0.5f, 0.2f, 1});
    ChooseColour();
}

void PaintGallery::OnNotify(ISubject* subject, const engine::Value& args) {
    if (m_FinishButton->IsFired(subject, args)) return Finish();
    // What is neither the fired finish button nor the page counts as a change of pots. A needless
    // call does no harm, since ChooseColour reads the pots afresh.
    if (subject != static_cast<ISubject*>(m_Page.Get())) return ChooseColour();
    CanvasEvaluation& evaluation = *m_Helper->Evaluation();
    const engine::Vector2 finger(m_Page->LastTouchPositionOfSelectedCamera());
    evaluation.TestHits(finger, finger);
    if (evaluation.IsCompleted()) Finish();
}

void PaintGallery::ChooseColour() {
    // The first pot that is on wins, and its index picks the colour: with off, on, on it is
    // m_Colours[1]. Each pot therefore needs a colour at its own index.
    for (size_t i = 0; i < m_Pots.size(); ++i) {
        if (!m_Pots[i]->IsButtonOn()) continue;
        m_Page->SwitchBrushMode(Canvas::eBrushMode::BLEND);
        return m_Page->SetBrushColor(m_Colours.at(i));
    }
    m_Page->SwitchBrushMode(Canvas::eBrushMode::ERASE);
}

void PaintGallery::Finish() {
    // The exchange returns the old value, so only the first call goes on. The page may still
    // report touches after completion, and the button may be pressed as well.
    if (std::exchange(m_IsFinished, true)) return;
    m_Helper->Initialize({0, 0, 0, 0}, m_Helper->Evaluation()->CompleteRatio(), true, false);
    // The fill takes the page's colour of this moment, so it is set before the fill begins.
    m_Helper->AutofillCanvas()->SetBrushColor(m_Page->BrushColor());
    m_Helper->InitiateCanvasAutofill();
    engine::Log::Info("the page is finished");
}

} // namespace Plumo
