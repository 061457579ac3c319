/*
 * Turns the reports of tools and dirt into the steps of the washing sequence. A touched tool is
 * stored in the slot of its kind and receives the dirt controller. Other reports from tools, and
 * those from the dirt, lead to a check of how far all pieces have come. The progress itself is
 * kept by the dirt pieces; the flags here only remember which steps were already announced. A
 * reset clears those flags, shows fresh dirt and stops the drops.
 */
#include "activities/care/grooming/grooming_controller.h"

#include "activities/care/grooming/grooming_tool.h"
#include "engine/animation/clip.h"

namespace Plumo {

REGISTER_TYPE(GroomingActivityController)

void GroomingActivityController::Describe(engine::Type<GroomingActivityController>& type) {
    using Controller = GroomingActivityController;
    type.Inherits<SubjectObserver>();
    type.Field("m_ToolMode", &Controller::m_ToolMode);
    type.Field("m_GroomingToolBounds", &Controller::m_GroomingToolBounds);
    type.Field("m_Shampoo", &Controller::m_Shampoo);
    type.Field("m_Shower", &Controller::m_Shower);
    type.Field("m_HairDryer", &Controller::m_HairDryer);
    type.Field("m_DirtFadeInAnimation", &Controller::m_DirtFadeInAnimation);
    type.Field("m_DirtFadeOutAnimation", &Controller::m_DirtFadeOutAnimation);
    type.Field("m_WaterFadeInAnimation", &Controller::m_WaterFadeInAnimation);
    type.Field("m_WaterFadeOutAnimation", &Controller::m_WaterFadeOutAnimation);
    type.Field("m_DirtController", &Controller::m_DirtController);
}

void GroomingActivityController::OnCreate() {
    if (m_GroomingToolBounds) m_GroomingToolBounds->RegisterObserver(this);
    if (m_DirtController) ObserveDirt();
    for (GroomingActivityTool* tool : Tools()) tool->RegisterObserver(this);
}

void GroomingActivityController::OnStart() {
    SubjectObserver::OnStart();
    FindAndObserveTools<GroomingActivityTool>(Owner(), *this);
    // Comes last because it needs the dirt pieces, which ObserveDirt has set up in OnCreate if a
    // dirt controller was configured.
    ResetGroomingSequence();
}

void GroomingActivityController::OnDestroy() {
    if (m_DirtController) m_DirtController->UnregisterObserver(this);
    if (m_GroomingToolBounds) m_GroomingToolBounds->UnregisterObserver(this);
    for (GroomingActivityTool* tool : Tools()) tool->UnregisterObserver(this);
    SubjectObserver::OnDestroy();
}

std::vector<GroomingActivityTool*> GroomingActivityController::Tools() const {
    std::vector<GroomingActivityTool*> tools;
    if (m_Shampoo) tools.push_back(m_Shampoo.Get());
    if (m_Shower) tools.push_back(m_Shower.Get());
    if (m_HairDryer) tools.push_back(m_HairDryer.Get());
    return tools;
}

// --- The dirt

void GroomingActivityController::SetDirtController(GroomingActivityDirtController* dirt) {
    if (!dirt) throw engine::ArgumentNull("dirt");
    // Otherwise the former character's dirt would go on triggering checks of the new one's
    // progress.
    if (m_DirtController) m_DirtController->UnregisterObserver(this);
    m_DirtController = dirt;
    ObserveDirt();
}

void GroomingActivityController::ObserveDirt() {
    m_DirtController->RegisterObserver(this);
    // The tools get the controller first, then its pieces are collected anew. Initialize also sets
    // each piece back to unsoaped and invisible, so changing the character loses earlier progress.
    AssignDirt();
    m_DirtController->Initialize(
        {m_DirtFadeInAnimation, m_DirtFadeOutAnimation, m_WaterFadeInAnimation, m_WaterFadeOutAnimation});
}

void GroomingActivityController::AssignDirt() {
    if (!m_DirtController) return;
    for (GroomingActivityTool* tool : Tools()) tool->SetDirtController(m_DirtController.Get());
}

void GroomingActivityController::SetAllRinsed() {
    if (m_DirtController) m_DirtController->SetAllRinsed();
}

// --- The sequence

void GroomingActivityController::ResetGroomingSequence() {
    m_IsSequenceDirtCleaned = m_IsSoaped = m_IsShowered = false;
    if (m_DirtController) {
        // Hiding first makes DisplayDirt take its slow path, which resets the pieces and fades
        // them in. If they still counted as shown, it would only set their alpha and they would
        // stay soaped or rinsed.
        m_DirtController->DisplayDirtPieces(false, false);
        m_DirtController->DisplayDirt();
    }
    RemoveAllDrops();
}

bool GroomingActivityController::SetTool(eTools type, GroomingActivityTool* tool) {
    const bool isAnother = std::exchange(m_CurrentTool, type) != type;
    // A null tool, or one of another class than the type says, empties the slot. The other two
    // slots keep their tools, so these still get the dirt and have their drops stopped.
    if (type == eTools::DRYER) m_HairDryer = dynamic_cast<GroomingActivityHairdryer*>(tool);
    if (type == eTools::SHAMPOO) m_Shampoo = dynamic_cast<GroomingActivityShampoo*>(tool);
    if (type == eTools::SHOWER) m_Shower = dynamic_cast<GroomingActivityShower*>(tool);
    if (m_GroomingToolBounds) m_GroomingToolBounds->SetGroomingTool(tool);
    // Has to follow the slots, since AssignDirt reaches only the tools stored there.
    AssignDirt();
    if (tool) {
        tool->RegisterObserver(this);
        tool->SetMode(m_ToolMode);
    }
    return isAnother;
}

void GroomingActivityController::OnNotify(ISubject* subject, const engine::Value& args) {
    SubjectObserver::OnNotify(subject, args);
    auto* tool = dynamic_cast<GroomingActivityTool*>(subject);
    // Notifications from other subjects, such as the tool bounds, go no further than the base
    // class.
    if (!tool && !dynamic_cast<GroomingActivityDirtController*>(subject)) return;
    if (tool && args.Is(GroomingActivityTool::eTouch::TouchBegan)) {
        if (dynamic_cast<GroomingActivityShower*>(tool))
            SetTool(eTools::SHOWER, tool);
        else if (dynamic_cast<GroomingActivityShampoo*>(tool))
            SetTool(eTools::SHAMPOO, tool);
        else if (dynamic_cast<GroomingActivityHairdryer*>(tool))
            SetTool(eTools::DRYER, tool);
        // Grabbing a tool changes no dirt, so there is nothing to verify yet.
        return;
    }
    if (m_DirtController && m_CurrentTool == eTools::DRYER && tool) m_DirtController->RefreshDirtBubbles();
    VerifySequenceCompleted();
}

void GroomingActivityController::VerifySequenceCompleted() {
    // The checks go from the earliest step to the latest. With all of four pieces soaped and three
    // rinsed, the soaped step is reported again and ignored; the fourth rinsed piece leads to
    // RINSED.
    if (!m_DirtController || !m_DirtController->IsAllDirtSoaped()) return;
    if (!m_DirtController->IsAllDirtShowered())
        OnCharacterAllSoaped();
    else if (!m_DirtController->IsAllDirtDryed())
        OnCharacterAllShowered();
    else
        OnCharacterAllDryed();
}

void GroomingActivityController::OnCharacterAllSoaped() {
    // The flag is set before the observers are called, so a check that they trigger in turn can't
    // announce the step twice. The two steps below work the same way.
    if (!std::exchange(m_IsSoaped, true)) NotifyObservers(eState::SOAPED);
}

void GroomingActivityController::OnCharacterAllShowered() {
    if (!std::exchange(m_IsShowered, true)) NotifyObservers(eState::RINSED);
}

void GroomingActivityController::OnCharacterAllDryed() {
    if (std::exchange(m_IsSequenceDirtCleaned, true)) return;
    // The drops are stopped before the observers hear of CLEAN.
    RemoveAllDrops();
    NotifyObservers(eState::CLEAN);
}

void GroomingActivityController::RemoveAllDrops() {
    for (GroomingActivityTool* tool : Tools()) tool->StopAllDrops();
}

} // namespace Plumo
