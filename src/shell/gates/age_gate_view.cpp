/*
 * Runs a parental gate as a view, from the parameters it is opened with to the result it hands
 * back. OnViewLoaded reseeds the random generator, configures the AgeGate and its UI, picks the
 * question type and subscribes to their events. A result or the close button triggers a flow
 * action; CloseView unsubscribes, logs and passes the stored result to the caller. Single-touch
 * mode and the saved random state sit in optionals that are emptied on the way out. Two helper
 * components serve keyboard selection.
 */
#include "shell/gates/age_gate_view.h"

#include "core/texts/text.h"
#include "engine/objects/clock.h"
#include "flow/flow_manager.h"
#include "presentation/touch/touch_manager.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"

namespace PlumoStudios::AgeGates {

using Telemetry::PlumoTelemetry;

REGISTER_TYPE(AgeGateEventSystemInitializer)
REGISTER_TYPE(AgeGateView)
REGISTER_TYPE(AgeGateNavigationLayout)

void AgeGateView::Describe(engine::Type<AgeGateView>& type) {
    type.Inherits<PLUIView>();
    type.Field("m_AgeGate", &AgeGateView::m_AgeGate);
    type.Field("m_EventSystemInitializer", &AgeGateView::m_EventSystemInitializer);
}

void AgeGateView::OnCreate() {
    PLUIView::OnCreate();
    m_UI = FindInChildren<IAgeGateViewUI>(true);
    // Holding this object is what limits the input to one finger, so the limit lasts until
    // CloseView or RestoreInputAndRandom empties the optional.
    m_SingleTouchMode.emplace();
    Plumo::TouchManager::Instance().CancelAllTouches();
}

// Runs from OnViewClosed and again from OnDestroy. Emptying m_RandomState after the restore makes
// the second call do nothing; otherwise it would rewind random numbers the game has drawn since
// the close.
void AgeGateView::RestoreInputAndRandom() {
    m_SingleTouchMode.reset();
    if (m_RandomState) engine::Random::Restore(*m_RandomState);
    m_RandomState.reset();
}

// Needs m_AgeGate, which OnViewLoaded checks first. A switch whose key is missing keeps its
// present setting, and Or(true) makes true the fallback for a key that is present.
void AgeGateView::ApplyParameters(const engine::Table& parameters) {
    const auto apply = [&](std::string_view key, auto set) {
        if (parameters.Contains(key)) set(parameters[key].Or(true));
    };
    apply("SAVE_BIRTHYEAR", [&](bool saves) { m_AgeGate->SetSaveBirthYear(saves); });
    apply("SHOW_RESULT_MESSAGE", [&](bool shows) { m_AgeGate->SetShowResultMessage(shows); });
    if (m_UI) {
        apply("SHOW_CHALLENGE_MESSAGE", [&](bool shows) { m_UI->SetShowChallengeMessage(shows); });
        apply("SHOW_CLOSE_MESSAGE", [&](bool shows) { m_UI->SetShowCloseButton(shows); });
        apply("FULL_SCREEN_CLOSE_BUTTON",
              [&](bool closes) { m_UI->SetFullScreenCloseButtonEnabled(closes); });
        apply("SHOW_NOTE_MESSAGE", [&](bool shows) { m_UI->SetShowLeavingAppDisclaimer(shows); });
        apply("SHOW_TITLE", [&](bool shows) { m_UI->SetShowTitle(shows); });
    }
    // Upper case matches the keys under which AgeGateConfiguration stores its location overrides.
    m_FiringLocation = Plumo::ToUpper(parameters["AGE_GATE_FIRING_LOCATION"].Or<std::string>(""));
    const engine::Value& challenge = parameters["CHALLENGE_PARAMETERS"];
    m_AgeGate->SetChallengeParameters(challenge.IsTable() ? challenge.Members() : engine::Table());
    // There are two fallbacks: a missing parameter gives the key AGEGATE_LEAVING_APP, and a key
    // without a translation gives that key's text.
    const std::string note = parameters["NOTE_MESSAGE"].Or<std::string>("AGEGATE_LEAVING_APP");
    if (m_AgeGate->Labels())
        m_AgeGate->Labels()->SetLabel(IAgeGateLabels::eLabel::BOTTOM_TITLE,
                                      GetLocalizedText(note, GetLocalizedText("AGEGATE_LEAVING_APP", "")));
}

static eChallengeType ParseChallengeType(const engine::Value& value) {
    return value.IsText() ? GetChallengeType(value.Text()) : value.Or(eChallengeType::DEFAULT);
}

void AgeGateView::OnViewLoaded(const engine::Table& parameters) {
    PLUIView::OnViewLoaded(parameters);
    // Saved before seeding, or the restore would bring back the gate's own sequence.
    m_RandomState = engine::Random::Save();
    // The scaled clock is cut to its low 32 bits, so openings a fraction of a second apart get
    // different seeds. The step through int64_t is needed because converting a double beyond the
    // range of uint32_t directly is undefined.
    engine::Random::Seed(uint32_t(int64_t(engine::Clock::Utc() * 1e7)));
    // The table holds pointers to the callbacks; copying the functions lets the view call them
    // after the caller's own objects are gone.
    if (const auto* opened = parameters["OPENED_ACTION"].As<const std::function<void()>*>())
        m_Opened = *opened;
    if (const auto* closed = parameters["CLOSED_ACTION"].As<const std::function<void(eResult)>*>())
        m_Closed = *closed;
    m_ViewLoadedParameters = parameters["PARAMETER"];
    m_IsOpenedByKeys = parameters["IS_OPENED_BY_KEYS"].Or(false);
    if (!m_AgeGate) return;
    ApplyParameters(parameters);
    const eChallengeType type = ParseChallengeType(parameters["CHALLENGE_TYPE"]);
    if (type != eChallengeType::DEFAULT)
        m_AgeGate->SetChallengeType(type);
    else if (!m_FiringLocation.empty() || !m_AgeGate->Challenge()) // older panels have set their own type
        m_AgeGate->CheckOverrideLocation(m_FiringLocation);
    const int attempts = parameters["MAX_ATTEMPTS"].Or(0);
    // Set after the type is chosen, because the limit is stored in the challenge object.
    // TappedChallenge overrides MaxRetryCount with 2, whatever is set here.
    if (attempts > 0 && m_AgeGate->Challenge()) m_AgeGate->Challenge()->SetMaxRetryCount(attempts);

    // With the location SHOP an event is named SHOP.AgeGate.SHAPE.Open, and without a location
    // AgeGate.SHAPE.Open.
    const std::string prefix = m_FiringLocation.empty() ? "" : m_FiringLocation + ".";
    PlumoTelemetry::LogEvent(prefix + "AgeGate." + std::string(engine::NameOf(m_AgeGate->ChallengeType())) +
                             ".Open");
    m_AgeGate->ResultReceived.Replace(this, &AgeGateView::OnAgeGateResultReceived);
    if (m_UI) m_UI->CloseButtonAction.Replace(this, &AgeGateView::OnCloseButtonReleased);
}

void AgeGateView::OpenView(const engine::Table& parameters) {
    PLUIView::OpenView(parameters);
    if (m_Opened) m_Opened();
}

// If the gate was opened with the keyboard, selects a control as soon as the view accepts keys. Touches need no selection.
void AgeGateView::OnLateFrame() {
    if (!m_IsOpenedByKeys || State() != eStateId::OPENED) return;
    m_IsOpenedByKeys = false;
    if (m_EventSystemInitializer && m_AgeGate)
        m_EventSystemInitializer->Initialize(m_AgeGate->ChallengeType());
}

// --- Closing

void AgeGateView::CountSuccess() const {
    Plumo::SaveManager& saved = Plumo::SaveManager::Instance();
    const std::string key = "AGE_GATE_SUCCESSES_" + m_FiringLocation;
    // Counts before loading, so that the reported property includes this success. For SHOP the key
    // is AGE_GATE_SUCCESSES_SHOP and the property SHOP_AgeGateSuccess.
    saved.Count(key);
    PlumoTelemetry::SetUserProperty(m_FiringLocation + "_AgeGateSuccess", std::to_string(saved.Load(key, 0)));
}

// Keeps the result for CloseView, which passes it to m_Closed. Anything but SUCCESS takes the
// CLOSE action; the RESULT parameter still tells the cases apart.
void AgeGateView::OnAgeGateResultReceived(eResult result) {
    m_Result = result;
    if (result == eResult::SUCCESS && !m_FiringLocation.empty()) CountSuccess();
    Plumo::TriggerFlowAction(result == eResult::SUCCESS ? "SUCCESS" : "CLOSE",
                             {{"PARAMETER", m_ViewLoadedParameters}, {"RESULT", result}});
}

void AgeGateView::OnCloseButtonReleased() { Plumo::TriggerFlowAction("CLOSE"); }

void AgeGateView::CloseView(const engine::Table& parameters) {
    if (m_AgeGate) m_AgeGate->ResultReceived.Remove(this, &AgeGateView::OnAgeGateResultReceived);
    if (m_UI) m_UI->CloseButtonAction.Remove(this, &AgeGateView::OnCloseButtonReleased);
    if (auto* object = dynamic_cast<engine::SceneObject*>(m_ViewLoadedParameters.GetObject()))
        object->SendMessage("OnAgeGateClosed", parameters["ACTION"]);
    PLUIView::CloseView(parameters);
    if (m_AgeGate) {
        const AgeGateChallenge* challenge = m_AgeGate->Challenge();
        const std::string failed = std::to_string(challenge ? challenge->FailedAttemptsCount() : 0);
        PlumoTelemetry::LogEvent("AgeGate",
                                 {{"result", engine::NameOf(m_AgeGate->Result())},
                                  {"type", engine::NameOf(m_AgeGate->ChallengeType())},
                                  {"location", m_FiringLocation.empty() ? FromViewKey() : m_FiringLocation},
                                  {"failedAttempts", failed}});
    }
    m_SingleTouchMode.reset(); // before the callback, which may open a web page that sets it again
    // The local copy keeps the function alive if the callback replaces m_Closed or destroys this
    // view. If no result has ever arrived, it gets the initial CANCELLED.
    if (const auto closed = m_Closed) closed(m_Result);
}

void AgeGateView::OnViewClosed() {
    PLUIView::OnViewClosed();
    RestoreInputAndRandom();
}

void AgeGateView::OnDestroy() {
    RestoreInputAndRandom(); // if it is destroyed without having been closed
    PLUIView::OnDestroy();
}

// --- Keyboard navigation

void AgeGateEventSystemInitializer::Describe(engine::Type<AgeGateEventSystemInitializer>& type) {
    type.Inherits<Component>();
    type.Field("m_EventSystem", &AgeGateEventSystemInitializer::m_EventSystem);
    type.Field("m_DefaultFirstSelected", &AgeGateEventSystemInitializer::m_DefaultFirstSelected);
    type.Field("m_ShapeGateFirstSelected", &AgeGateEventSystemInitializer::m_ShapeGateFirstSelected);
}

void AgeGateEventSystemInitializer::Initialize(eChallengeType type) {
    // Only SHAPE has its own first control; the other types, EXIT_SHAPE_IMAGE included, share the
    // default.
    const auto& first = type == eChallengeType::SHAPE ? m_ShapeGateFirstSelected : m_DefaultFirstSelected;
    if (m_EventSystem && first) m_EventSystem->Select(first.Get());
}

void AgeGateNavigationLayout::Describe(engine::Type<AgeGateNavigationLayout>& type) {
    type.Inherits<NavigationLayout>();
    type.Field("m_NavigationGroups", &AgeGateNavigationLayout::m_NavigationGroups);
    type.Field("m_CloseButton", &AgeGateNavigationLayout::m_CloseButton);
    type.Field("m_ExitGateBackButton", &AgeGateNavigationLayout::m_ExitGateBackButton);
}

// Links the close button, or the exit gate's back button while that is active, with the controls.
// Each active group overwrites the down link, so the last one in the list decides it.
void AgeGateNavigationLayout::UpdateNavigationLinks() {
    const bool isExitGate = m_ExitGateBackButton && m_ExitGateBackButton->Owner().IsActive();
    engine::Selectable* closeButton = isExitGate ? m_ExitGateBackButton.Get() : m_CloseButton.Get();
    for (const auto& group : m_NavigationGroups) {
        if (!group || !group->Owner().IsActive()) continue;
        // The group links its own controls first, because the loop below gives the close button to
        // controls whose up link is still empty and leaves the others alone.
        group->UpdateNavigationLinks();
        if (!closeButton) continue;
        const auto controls = group->Selectables();
        engine::Navigation links = closeButton->GetNavigation();
        links.m_Mode = engine::Navigation::eMode::EXPLICIT;
        links.m_SelectOnDown = PlumoUI::SelectableExtensions::FindNearestSelectable(*closeButton, controls);
        closeButton->SetNavigation(links);
        for (engine::Selectable* control : controls) {
            links = control->GetNavigation();
            if (links.m_SelectOnUp) continue;
            links.m_SelectOnUp = closeButton;
            control->SetNavigation(links);
        }
    }
}

} // namespace PlumoStudios::AgeGates
