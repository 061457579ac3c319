#include "activities/care/dinner/eating_canvas.h"

#include "activities/care/dinner/crumbs.h"
#include "engine/objects/random.h"
#include "engine/picture/renderer.h"

namespace Plumo {

REGISTER_TYPE(EatingCanvas)

static constexpr engine::Color EATEN{1, 1, 1, 1};

void EatingCanvas::Describe(engine::Type<EatingCanvas>& type) {
    type.Inherits<TouchableCanvas>();
    type.Field("m_Food", &EatingCanvas::m_Food);
    type.Field("m_EatingBrushes", &EatingCanvas::m_EatingBrushes);
    type.Field("m_Evaluation", &EatingCanvas::m_Evaluation);
    type.Field("m_Crumbs", &EatingCanvas::m_Crumbs);
    type.Field("m_CrumbsColour", &EatingCanvas::m_CrumbsColour);
}

void EatingCanvas::OnCreate() {
    TouchableCanvas::OnCreate();
    Surface()->OwnMaterial()->SetTexture("_SrcTex", m_Food);
    SetTakesTouches(false);
}

void EatingCanvas::OnStart() {
    TouchableCanvas::OnStart();
    m_TouchableComponent->getTouchHandler().m_HandleMultipleTouch = true;
    Clear();
}

bool EatingCanvas::Enable() {
    m_Evaluation->Reset();
    m_Evaluation->GenerateReadableTextureCheckpoints();
    SetTakesTouches(true);
    return m_Evaluation->CheckPointCount() > 0;
}

void EatingCanvas::Disable() {
    Clear(EATEN);
    SetTakesTouches(false);
}

bool EatingCanvas::OnTouchBegan(const TouchEvent& evt) {
    if (!TakesTouches()) return false;
    if (!m_EatingBrushes.empty()) SetBrushTexture(engine::Random::Pick(m_EatingBrushes));
    const engine::Vector3 bite = evt.WorldPoint();
    if (!m_Evaluation->TestHits(engine::Vector2(bite), engine::Vector2(bite))) return false;

    m_LastBite = bite;
    Tell(eEatingStates::EATING);
    if (m_Crumbs) {
        m_Crumbs->Self().SetPosition({bite.x, bite.y, m_Crumbs->Self().Position().z});
        m_Crumbs->Explode(m_CrumbsColour);
    }
    const bool isClaimed = TouchableCanvas::OnTouchBegan(evt);
    if (m_Evaluation->IsCompleted()) {
        Clear(EATEN);
        Tell(eEatingStates::EATING_COMPLETE);
    }
    return isClaimed;
}

void EatingCanvas::Tell(eEatingStates state) {
    m_CurrentEatingState = state;
    NotifyObservers(state);
}

} // namespace Plumo
