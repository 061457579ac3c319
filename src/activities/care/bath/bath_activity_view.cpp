/*
 * Leads through soaping, rinsing and drying, driven by what the grooming controller reports.
 * SOAPED, RINSED and CLEAN each close a step and disable its tools; the first two also enable the
 * next tools and start their hints and voice line. PlayHints works out the current step from the
 * shower's usability and the number of completed steps, so both must be up to date before it is
 * called. Touching a tool only affects pulsing and the place of the tools, never the progress.
 */
#include "activities/care/bath/bath_activity_view.h"

#include "activities/care/bath/bath_toy.h"
#include "activities/care/grooming/custom_tools.h"
#include "flow/pickups.h"
#include "media/vo_constants.h"
#include "presentation/animation/animation_components.h"

#include <algorithm>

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
    type.Field("m_CompletionStars", &BathActivityView::m_CompletionStars);
    type.Field("m_Finale", &BathActivityView::m_Finale);
}

struct BathActivityView::StepLines {
    sVOLine Soap, Rinse, Towel;
};

const BathActivityView::StepLines& BathActivityView::Lines() const {
    using namespace VOConstants;
    static constexpr StepLines TOBIK{BATH_TOBIK_SOAP_SCENE, BATH_TOBIK_RINSE_SCENE, BATH_TOBIK_TOWEL_SCENE},
        MIRRA{BATH_MIRRA_SOAP_SCENE, BATH_MIRRA_RINSE_SCENE, BATH_MIRRA_TOWEL_SCENE};
    // The reference stays valid because both sets are static. Any character but MIRRA gets TOBIK's
    // lines.
    return CurrentCharacter() == GameEnums::eCharacters::MIRRA ? MIRRA : TOBIK;
}

// --- Lifecycle

void BathActivityView::OnViewLoaded(const engine::Table& parameters) {
    m_ActivityController = FindComponent<GroomingActivityController>();
    m_ActivityController->RegisterObserver(this);
    m_Soaps = FindAndObserveTools<CustomSoap>(Owner(), *this);
    // There must be at least one shower below this object: at(0) throws on an empty list. Further
    // ones are observed but not used here.
    m_ShowerHead = FindAndObserveTools<CustomActivityShower>(Owner(), *this).at(0);
    m_Towels = FindAndObserveTools<CustomTowel>(Owner(), *this);
    m_Reminder.m_OnRemind.Add(this, &BathActivityView::PlayHints);

    // Leaves the soaps as the only usable tools for the first step.
    m_ShowerHead->DisableShowerHead();
    for (const auto& towel : m_Towels) towel->DisableTowel();
    ActivityView::OnViewLoaded(parameters);
}

void BathActivityView::ToggleCharacter() {
    ActivityView::ToggleCharacter();
    // Until OnViewLoaded has found the controller, only the base class's part takes place.
    if (!m_ActivityController) return;
    const bool isTobik = CurrentCharacter() == GameEnums::eCharacters::TOBIK;
    const auto& dirt = isTobik ? m_TobikDirtController : m_MirraDirtController;
    // The new dirt is set before the sequence is reset. If the character has none, the controller
    // keeps its previous dirt, but the reset still happens.
    if (dirt) m_ActivityController->SetDirtController(dirt.Get());
    m_ActivityController->ResetGroomingSequence();
}

void BathActivityView::OnGameBegin() {
    ActivityView::OnGameBegin();
    PlayHints();
    m_Reminder.Say(Lines().Soap);
}

// --- Notifications of the tools and the dirt

void BathActivityView::OnNotify(ISubject* subject, const Value& args) {
    ActivityView::OnNotify(subject, args);
    if (args.Is(eTouch::TouchBegan) || args.Is(eTouch::TouchEnded)) OnToolTouched(subject);
    if (args.Is(eState::SOAPED)) OnSoaped();
    if (args.Is(eState::RINSED)) OnRinsed();
    if (args.Is(eState::CLEAN)) OnClean();
}

void BathActivityView::OnToolTouched(const ISubject* tool) {
    if (dynamic_cast<const CustomSoap*>(tool)) {
        Pickups::StopPulsing(m_Soaps);
        Pickups::ReturnToStart(m_Soaps);
    } else if (dynamic_cast<const CustomTowel*>(tool)) {
        Pickups::StopPulsing(m_Towels);
        Pickups::ReturnToStart(m_Towels);
    } else {
        // Reached for the shower, the only other kind of tool observed here. It isn't sent back on
        // a touch; OnRinsed does that once its step is over.
        Pickups::StopPulsing(*m_ShowerHead);
    }
}

// Makes the usable tools pulse, unless one is held.
void BathActivityView::PlayHints() {
    const auto isTouched = [](const auto& tool) { return tool->IsTouched(); };
    if (std::ranges::any_of(m_Soaps, isTouched) || std::ranges::any_of(m_Towels, isTouched) ||
        m_ShowerHead->IsTouched())
        return;
    // The shower is usable only during rinsing, so it is asked first. Before that no step is
    // completed and the soaps pulse; afterwards the shower is disabled, two steps are completed
    // and the towels pulse.
    if (m_ShowerHead->IsUsable())
        Pickups::Pulse(*m_ShowerHead);
    else if (NumberOfStepsCompleted() == 0)
        Pickups::PulseWithoutPause(m_Soaps);
    else
        Pickups::PulseInTurn(m_Towels);
}

void BathActivityView::OnSoaped() {
    FinishStep();
    for (const auto& soap : m_Soaps) soap->DisableSoap();
    Pickups::ReturnToStart(m_Soaps);
    // Has to precede PlayHints, which would otherwise find the shower unusable and, with one step
    // completed, make the towels pulse.
    m_ShowerHead->EnableShowerHead();
    PlayHints();
    m_Reminder.Say(Lines().Rinse);
    SingleAnimationWrapper::PlayOrSkip(m_CompletionStars);
}

void BathActivityView::OnRinsed() {
    FinishStep();
    // Disabled before PlayHints for the same reason: a usable shower would go on pulsing instead
    // of the towels.
    m_ShowerHead->DisableShowerHead();
    m_ShowerHead->MoveBackToStartPosition();
    for (const auto& soap : m_Soaps) soap->StopAllDrops();
    for (const auto& towel : m_Towels) towel->EnableTowel();
    PlayHints();
    m_Reminder.Say(Lines().Towel);
    SingleAnimationWrapper::PlayOrSkip(m_CompletionStars);
}

void BathActivityView::OnClean() {
    CountStep(); // without praise: the closing line has it
    for (const auto& towel : m_Towels) towel->DisableTowel();
    Pickups::ReturnToStart(m_Towels);
    // Otherwise the towel line and the hints would go on into the ending.
    m_Reminder.Stop();
    for (auto* toy : Owner().FindAllInChildren<BathAimelessInteractions>()) toy->m_Mute = true;
    // Without a finale of its own, the view ends with the stars that follow the other steps.
    FinishGame(m_Finale ? m_Finale.Get() : m_CompletionStars.Get());
}

} // namespace Plumo
