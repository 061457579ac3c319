#include "activities/care/bath/bath_activity_view.h"

#include "activities/care/bath/bath_toy.h"
#include "activities/care/grooming/custom_tools.h"
#include "media/vo_controller.h"
#include "presentation/motion/animation_components.h"

namespace Plumo {

using engine::Value;
using eState = GroomingActivityController::eState;
using eTouch = GroomingActivityTool::eTouch;

REGISTER_TYPE(BathActivityView)

void BathActivityView::Describe(engine::Type<BathActivityView>& type) {
    type.Inherits<ActivityView>();
    type.Requires<GroomingActivityController>();
    type.Field("m_TobikDirtController", &BathActivityView::m_TobikDirtController);
    type.Field("m_MirraDirtController", &BathActivityView::m_MirraDirtController);
    type.Field("m_Soaps", &BathActivityView::m_Soaps);
    type.Field("m_ShowerHead", &BathActivityView::m_ShowerHead);
    type.Field("m_Towels", &BathActivityView::m_Towels);
    type.Field("m_CompletionStars", &BathActivityView::m_CompletionStars);
    type.Field("m_Aimless", &BathActivityView::m_Aimless);
}

struct BathActivityView::CharacterWords {
    sVOLine Soap, Rinse, Towel;
};

const BathActivityView::CharacterWords& BathActivityView::Words() const {
    using namespace VOConstants;
    static constexpr CharacterWords TOBIK{BATH_TOBIK_SOAP_SCENE, BATH_TOBIK_RINSE_SCENE,
                                          BATH_TOBIK_TOWEL_SCENE};
    static constexpr CharacterWords MIRRA{BATH_MIRRA_SOAP_SCENE, BATH_MIRRA_RINSE_SCENE,
                                          BATH_MIRRA_TOWEL_SCENE};
    return CurrentCharacter() == GameEnums::eCharacters::MIRRA ? MIRRA : TOBIK;
}

// --- The activity's way

void BathActivityView::OnViewLoaded(const engine::Table& parameters) {
    m_ActivityController = FindComponent<GroomingActivityController>();
    m_ShowerHead->DisableShowerHead();
    for (const auto& towel : m_Towels) towel->DisableTowel();
    ActivityView::OnViewLoaded(parameters);
}

void BathActivityView::ToggleCharacter() {
    ActivityView::ToggleCharacter();
    if (!m_ActivityController) return;
    const bool isTobik = CurrentCharacter() == GameEnums::eCharacters::TOBIK;
    const auto& dirt = isTobik ? m_TobikDirtController : m_MirraDirtController;
    if (dirt) m_ActivityController->SetDirtController(dirt.Get());
    m_ActivityController->ResetGroomingSequence();
}

void BathActivityView::OnGameBegin() {
    ActivityView::OnGameBegin();
    PlaySoapHints();
    PlaySoapVO();
}

// --- What the tools and the dirt tell

void BathActivityView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    if (args.Is(eTouch::TouchBegan) || args.Is(eTouch::TouchEnded))
        OnToolTouched(subject, args.Is(eTouch::TouchBegan));
    if (args.Is(eState::SOAPED)) OnSoaped();
    if (args.Is(eState::RINSED)) OnRinsed();
    if (args.Is(eState::CLEAN)) OnClean();
}

void BathActivityView::OnToolTouched(ISubject* tool, bool isTaken) {
    if (auto* soap = dynamic_cast<CustomSoap*>(tool)) {
        StopSoapHints();
        MoveBackAllSoapsExceptDragOne(isTaken ? soap : nullptr);
    } else if (auto* towel = dynamic_cast<CustomTowel*>(tool)) {
        StopTowelHints();
        MoveBackAllTowelsExceptDragOne(isTaken ? towel : nullptr);
    } else if (auto* shower = dynamic_cast<CustomActivityShower*>(tool)) {
        shower->FindInChildren<PulseHint>()->StopHint();
    }
}

void BathActivityView::OnSoaped() {
    FinishStep();
    for (const auto& soap : m_Soaps) soap->DisableSoap();
    MoveBackAllSoapsExceptDragOne(nullptr);
    m_ShowerHead->FindInChildren<PulseHint>()->StartHint(0);
    m_ShowerHead->EnableShowerHead();
    PlayRinseVO();
    SingleAnimationWrapper::PlayOrSkip(m_CompletionStars);
}

void BathActivityView::OnRinsed() {
    FinishStep();
    m_ShowerHead->DisableShowerHead();
    m_ShowerHead->MoveBackToStartPosition();
    for (const auto& soap : m_Soaps) soap->StopAllDrops();
    PlayTowelHints();
    for (const auto& towel : m_Towels) towel->EnableTowel();
    PlayTowelVO();
    SingleAnimationWrapper::PlayOrSkip(m_CompletionStars);
}

void BathActivityView::OnClean() {
    FinishStep();
    for (const auto& towel : m_Towels) towel->DisableTowel();
    MoveBackAllTowelsExceptDragOne(nullptr);
    m_HintTimer.m_OnDone.Clear();
    for (const auto& toy : m_Aimless) toy->m_Mute = true;
    FinishGame(m_CompletionStars.Get());
}

// --- Hints

void BathActivityView::PlaySoapHints() {
    float delay = 0;
    for (const auto& soap : m_Soaps) {
        if (!soap->Self().IsActive()) continue;
        auto* hint = soap->FindInChildren<PulseHint>();
        hint->SetInactivityDelay(hint->Length());
        hint->StartHint(delay);
        delay += hint->Length(); // one after another
    }
}

void BathActivityView::StopSoapHints() {
    for (const auto& soap : m_Soaps) soap->FindInChildren<PulseHint>(true)->StopHint();
}

void BathActivityView::PlayTowelHints() {
    float delay = 0;
    for (const auto& towel : m_Towels)
        if (towel->Self().IsActive()) towel->FindInChildren<PulseHint>()->StartHint(delay++);
}

void BathActivityView::StopTowelHints() {
    for (const auto& towel : m_Towels) towel->FindInChildren<PulseHint>(true)->StopHint();
}

void BathActivityView::MoveBackAllSoapsExceptDragOne(const CustomSoap* dragged) {
    for (const auto& soap : m_Soaps)
        if (soap.Get() != dragged) soap->MoveBackToStartPosition();
}

void BathActivityView::MoveBackAllTowelsExceptDragOne(const CustomTowel* dragged) {
    for (const auto& towel : m_Towels)
        if (towel.Get() != dragged) towel->MoveBackToStartPosition();
}

// --- What is said

void BathActivityView::PlaySoapVO() { PlayStepVO(Words().Soap, &BathActivityView::PlaySoapVO); }
void BathActivityView::PlayRinseVO() { PlayStepVO(Words().Rinse, &BathActivityView::PlayRinseVO); }
void BathActivityView::PlayTowelVO() { PlayStepVO(Words().Towel, &BathActivityView::PlayTowelVO); }

void BathActivityView::PlayStepVO(const sVOLine& line, void (BathActivityView::*again)()) {
    m_HintTimer.m_OnDone.Clear();
    m_HintTimer.m_OnDone.Add(this, again);
    m_HintTimer.Restart();
    VOController::Instance().PlayVO(line);
}

} // namespace Plumo
