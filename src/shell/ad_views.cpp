// Views between the landing page and the title: one warns of advertisements, one shows an advertisement, one only continues.
// Each continues to the next view by itself, whether an advertisement was shown or not. The configuration decides whether
// they are used.
#include "shell/ad_views.h"

#include "ads/advertisement_configuration.h"
#include "core/time/pause_manager.h"
#include "engine/objects/runtime.h"
#include "flow/flow_manager.h"
#include "services/saving/save_manager.h"
#include "shell/gates/age_gate_builder.h"
#include "ui/views/dialog_builder.h"

namespace Plumo::Advertisements {

using AdvertisementAdConfig::eWarningViewAction;
using PlumoStudios::AgeGates::AgeGateBuilder;
using PlumoStudios::AgeGates::AgeGateInitializer;
using PlumoStudios::AgeGates::eChallengeType;
using PlumoStudios::AgeGates::eResult;
using PlumoStudios::PlumoUI::DialogBuilder;

REGISTER_TYPE(AdvertisementWarningView)
REGISTER_TYPE(AdvertisementIntroView)
REGISTER_TYPE(AdvertisementAgeGate)

static constexpr const char* PASSED_AGEGATE_KEY = "PASSED_ADVERTISEMENT_AGEGATE";
static constexpr const char* INTRO_VIDEO = AdvertisementLocationName::INTRO_VIDEO;

// Asks only whether a year is saved, not which one; IsUnderage is asked separately where the age
// matters.
static bool HasBirthYear() { return SaveManager::Instance().ContainsKey("BIRTHYEAR"); }

// --- Warning

void AdvertisementWarningView::Describe(engine::Type<AdvertisementWarningView>& type) {
    type.Inherits<View>();
    type.Field("m_NextSceneActionKey", &AdvertisementWarningView::m_NextSceneActionKey);
    type.Field("m_SceneLoadingMode", &AdvertisementWarningView::m_SceneLoadingMode);
    type.Field("m_DialogMessageKey", &AdvertisementWarningView::m_DialogMessageKey);
}

// Each branch ends in TriggerNextSceneFlowAction, at once or from the callback of the dialog or
// gate, unless a failed gate quits the application.
void AdvertisementWarningView::OnViewOpened() {
    View::OnViewOpened();
    const bool isDue = AdvertisementHelper::ShouldShowAdvertisementWarning();
    const eWarningViewAction action = AdvertisementHelper::Configuration().WarningViewAction;
    // A warning that isn't due is treated as NONE, so the view continues whatever action is
    // configured.
    switch (isDue ? action : eWarningViewAction::NONE) {
    case eWarningViewAction::MESSAGE_BOX:
    case eWarningViewAction::MESSAGE_BOX_AGE_GATE: return ShowAdvertisementMessageBox(action);
    case eWarningViewAction::AGE_GATE:
    case eWarningViewAction::AGE_GATE_MESSAGE_BOX:
        // A saved year keeps the gate from asking again each time the view opens.
        if (AdvertisementHelper::IsAdvertisementMixedAudienceGateEnabledByCountry() && !HasBirthYear())
            return ShowAdvertisementAgeGate();
        // The gate is skipped here, so an underage player gets just the message. MESSAGE_BOX is
        // passed instead of the configured action, so that closing the dialog continues to the
        // next view.
        if (AdvertisementHelper::IsUnderage())
            return ShowAdvertisementMessageBox(eWarningViewAction::MESSAGE_BOX);
        break;
    case eWarningViewAction::NONE: break;
    }
    // Reached for NONE, and for the gate actions when there is neither a question to ask nor an
    // underage player to warn.
    TriggerNextSceneFlowAction();
}

// The action decides what follows the dialog: MESSAGE_BOX_AGE_GATE opens the gate if no year is
// saved, anything else continues.
void AdvertisementWarningView::ShowAdvertisementMessageBox(eWarningViewAction action) {
    DialogBuilder dialog;
    dialog.IsLocalized = true;
    dialog.MessageText = m_DialogMessageKey;
    dialog.ConfirmButtonText = "CONFIRM_BUTTON_MSG";
    dialog.TextSizeOverride = 32;
    // Confirming only closes the dialog. The next step is left to OnClosed, so that it is taken in
    // one place.
    dialog.OnConfirmed(&PlumoStudios::PlumoUI::TriggerCloseFlowAction);
    // The dialog can outlast the view, so the callback holds a Ref and does nothing if the view is
    // gone.
    dialog.OnClosed([self = engine::Ref<AdvertisementWarningView>(this), action] {
        if (!self) return;
        if (action == eWarningViewAction::MESSAGE_BOX_AGE_GATE && !HasBirthYear())
            self->ShowAdvertisementAgeGate();
        else
            self->TriggerNextSceneFlowAction();
    });
    dialog.ShowDialog();
}

void AdvertisementWarningView::ShowAdvertisementAgeGate() {
    const AdvertisementHelperConfiguration& configuration = AdvertisementHelper::Configuration();
    const auto* gates = AgeGateInitializer::Configuration();
    AgeGateBuilder gate;
    gate.ChallengeType = configuration.ChallengeType;
    // This type has a panel of its own, which is reached by another flow action than the builder's
    // default.
    if (gate.ChallengeType == eChallengeType::CUSTOM_MIXED_AUDIENCE_GATE)
        gate.FlowAction = "GO_TO_MIXED_AUDIENCE_AGE_GATE";
    // Without a configuration of the gates, a tap beside the panel closes it.
    gate.FullScreenCloseButtonEnabled = !gates || gates->FullScreenCloseButtonEnabled;
    gate.MaxAttempts = 1;
    gate.SaveBirthYear = true;
    gate.ShowResultMessage = gate.ShowLeavingAgeGate = false;
    // The title is left out only for an AGE question whose action has MESSAGE_BOX in its name. AGE
    // with AGE_GATE_MESSAGE_BOX has no title, while AGE with AGE_GATE has one. The test reads the
    // enumerator's name, so renaming an action can change the panel.
    gate.ShowTitle =
        gate.ChallengeType != eChallengeType::AGE ||
        engine::NameOf(configuration.WarningViewAction).find("MESSAGE_BOX") == std::string_view::npos;
    gate.OnClosed([self = engine::Ref<AdvertisementWarningView>(this)](eResult result) {
        if (self) self->OnAgeGateClosed(result);
    });
    gate.ShowAgeGate();
}

void AdvertisementWarningView::OnAgeGateClosed(eResult result) {
    const AdvertisementHelperConfiguration& configuration = AdvertisementHelper::Configuration();
    const bool hasPassed = result == eResult::SUCCESS;
    // Cancelling leaves an earlier answer as it was; only a success or a failure overwrites it.
    if (result != eResult::CANCELLED) SaveManager::Instance().Save(PASSED_AGEGATE_KEY, hasPassed);
    // A cancelled gate counts as not passed here, so it quits, too, if the configuration asks for
    // that.
    if (!hasPassed && configuration.ShouldExitOnAgeGateFailure()) return engine::Runtime::Quit();
    // The message is for players who are underage or whose age is still unknown. An adult with a
    // saved year goes straight on.
    const bool showsMessage = hasPassed && configuration.ShouldShowMessageBoxAfterAgeGate() &&
                              (!HasBirthYear() || AdvertisementHelper::IsUnderage());
    // MESSAGE_BOX is passed, not the configured action: with MESSAGE_BOX_AGE_GATE and no saved
    // year, closing the dialog would open the gate again.
    if (showsMessage)
        ShowAdvertisementMessageBox(eWarningViewAction::MESSAGE_BOX);
    else
        TriggerNextSceneFlowAction();
}

void AdvertisementWarningView::TriggerNextSceneFlowAction() {
    // Listeners are told before the flow action starts, while this view is still the current step.
    OnDidPassAdWarningView();
    FlowManager::Instance().TriggerAction(m_NextSceneActionKey, {}, nullptr, m_SceneLoadingMode);
}

// --- Intro

void AdvertisementIntroView::Describe(engine::Type<AdvertisementIntroView>& type) {
    type.Inherits<View>();
    type.Field("m_ActionKey", &AdvertisementIntroView::m_ActionKey);
}

AdvertisementIntroView::AdvertisementIntroView() {
    // A timeout leaves by the same way as a finished advertisement, so GoToNextScene has to cope
    // with being called twice.
    m_TimeoutTimer.m_OnDone.Add(this, &AdvertisementIntroView::GoToNextScene);
}

void AdvertisementIntroView::OnViewOpened() {
    View::OnViewOpened();
    if (!AdvertisementHelper::CanShowAdvertisement(INTRO_VIDEO)) return GoToNextScene();
    // Both callbacks and the timer are set up before the preload starts, so that an answer given
    // during that call isn't missed.
    AdvertisementStatusHandler::RegisterAdvertisementCallbacks(
        {this, &AdvertisementIntroView::OnAdStatusReceived});
    AdvertisementHelper::OnPreloadResult.Replace(this, &AdvertisementIntroView::PreloadResult);
    m_TimeoutTimer.Start(float(AdvertisementHelper::Configuration().IntroAdvertisementTimeOutTime));
    AdvertisementHelper::PreloadAdvertisement(INTRO_VIDEO);
}

void AdvertisementIntroView::OnFrame() {
    // Time spent in a pause doesn't count towards the timeout.
    if (!PauseManager::Instance().IsPaused()) m_TimeoutTimer.Update();
}

// The timer goes on after a successful preload and stops only when the advertisement is displayed,
// so one that loads but never appears still can't hold the player here.
void AdvertisementIntroView::PreloadResult(bool success, const std::string& location) {
    if (success)
        AdvertisementHelper::ShowAdvertisement(INTRO_VIDEO);
    else
        GoToNextSceneError(location);
}

void AdvertisementIntroView::GoToNextSceneError(const std::string& location) {
    // Failures of other locations are ignored. The name only has to occur within the reported
    // text.
    if (location.find(INTRO_VIDEO) != location.npos) GoToNextScene();
}

void AdvertisementIntroView::OnAdStatusReceived(AdStatusListener& listener) {
    using enum eAdvertisementServiceStatus;
    switch (listener.Status()) {
    case AD_DISPLAYED:
    // Once the advertisement is on the screen, its length mustn't count towards the timeout.
    case AD_PAUSED: return m_TimeoutTimer.Stop();
    case AD_CLOSED_BY_USER:
    case AD_DISMISSED: return GoToNextScene();
    case AD_DISPLAY_FAILED: return GoToNextSceneError(listener.AdInfo().LastShownLocation);
    default: return;
    }
}

void AdvertisementIntroView::GoToNextScene() {
    // A timeout, a failure and a dismissal can follow each other; the first one leaves and the
    // others do nothing.
    if (std::exchange(m_IsLeaving, true)) return;
    // A preload that ends after the timeout must not show an advertisement while the view is
    // leaving.
    AdvertisementHelper::OnPreloadResult.Remove(this, &AdvertisementIntroView::PreloadResult);
    StartRoutine(ContinueWhenIdle());
}

// Waits for the answer, too, if a question of the advertisement is still open: the title would take it away.
engine::Routine AdvertisementIntroView::ContinueWhenIdle() {
    // Looks again in each frame until the flow is idle and this view is the current one.
    while (FlowManager::Instance().IsBusy() || FlowManager::Instance().CurrentView() != this)
        co_await engine::NextFrame();
    // Statuses that arrive during the wait still reach the view, but m_IsLeaving makes them
    // harmless to the flow.
    AdvertisementStatusHandler::UnRegisterAdvertisementCallbacks(
        {this, &AdvertisementIntroView::OnAdStatusReceived});
    FlowManager::Instance().TriggerAction(m_ActionKey);
}

// --- A gate that always passes

void AdvertisementAgeGate::Describe(engine::Type<AdvertisementAgeGate>& type) {
    type.Inherits<BirthYearAgeGateView>();
    type.Field("m_AgeGateObject", &AdvertisementAgeGate::m_AgeGateObject);
    type.Field("m_MessageBox", &AdvertisementAgeGate::m_MessageBox);
}

void AdvertisementAgeGate::OnCreate() {
    BirthYearAgeGateView::OnCreate();
    AdvertisementHelper::IncreaseAttempt();
    // Both parts of the inherited panel are hidden, so that no question appears before the view is
    // left.
    for (const auto& part : {m_AgeGateObject, m_MessageBox}) SetActive(part, false);
}

// No input is needed. Nothing here remembers that the action was triggered, so both steps are
// repeated in each late frame that the view still gets.
void AdvertisementAgeGate::OnLateFrame() {
    SaveManager::Instance().Save(PASSED_AGEGATE_KEY, true);
    FlowManager::Instance().TriggerAction("GO_TO_MAIN_MENU");
}

} // namespace Plumo::Advertisements
