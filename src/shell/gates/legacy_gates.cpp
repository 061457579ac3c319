/*
 * Lets scenes with sprite buttons and text meshes run the shared challenges. When a view is
 * created, it adds adapters for the keys, the texts and the panel to its own object, then an
 * AgeGate that works through them. Button notifications become the events of the gate interfaces,
 * and the gate's result comes back to the view, which calls the matching virtual method. The setup
 * order matters: the adapters come before the gate, and the settings before the question is
 * initialised.
 */
#include "shell/gates/legacy_gates.h"

#include "engine/graphics/text_mesh.h"
#include "shell/gates/typed_challenges.h"

namespace PlumoStudios::AgeGates::Legacy {

using engine::Ref;
using engine::SceneObject;
using engine::Value;
using Plumo::ISubject;
using Plumo::UIButton;

// NumberAgeGateView isn't listed, because it is abstract; its concrete subclasses are.
REGISTER_TYPE(LegacyAgeGateKeypad)
REGISTER_TYPE(LegacyAgeGateLabels)
REGISTER_TYPE(LegacyAgeGateViewUI)
REGISTER_TYPE(BirthYearAgeGateView)
REGISTER_TYPE(MultiplicationAgeGateView)
REGISTER_TYPE(SequenceAgeGateView)
REGISTER_TYPE(YearsAgeOldGateView)

// --- Keys

void LegacyAgeGateKeypad::SetButtons(std::vector<Ref<UIButton>> buttons) {
    // Leaves the former buttons before the list is replaced; otherwise they would go on notifying
    // this keypad. An empty list therefore disconnects it completely.
    for (const Ref<UIButton>& button : m_Buttons)
        if (button) button->UnregisterObserver(this);
    m_Buttons = std::move(buttons);
    for (const Ref<UIButton>& button : m_Buttons)
        if (button) button->RegisterObserver(this);
}

void LegacyAgeGateKeypad::OnNotify(ISubject* subject, const Value& args) {
    SubjectObserver::OnNotify(subject, args);
    const auto* button = dynamic_cast<const UIButton*>(subject);
    // Buttons also notify about things other than a completed tap, and those must not enter a
    // digit.
    if (!button || !button->IsFired(subject, args)) return;
    // The digit is the button's id, not its position in the list. It serves as value and label
    // alike, since these keys have no text.
    const std::string digit = std::to_string(button->ButtonId());
    ButtonReleased(digit, digit);
}

void LegacyAgeGateKeypad::SetIsInteractable(bool isInteractable) {
    for (const Ref<UIButton>& button : m_Buttons)
        if (button) button->SetEnabled(isInteractable);
}

// Here buttonId is a position in m_Buttons, and the digit that gets sent is the ButtonId of the
// button found there. A position outside the list or an empty slot is ignored.
void LegacyAgeGateKeypad::PressButton(size_t buttonId) const {
    if (buttonId >= m_Buttons.size() || !m_Buttons[buttonId]) return;
    UIButton& button = *m_Buttons[buttonId];
    button.OnButtonDown();
    button.OnButtonUp();
    button.OnButtonFire();
}

// --- Texts

void LegacyAgeGateLabels::SetLabel(eLabel label, const std::string& text) {
    const Ref<engine::TextMesh>& mesh = label == eLabel::CHALLENGE_PROMPT ? m_ChallengePromptText
                                        : label == eLabel::TITLE          ? m_TitleText
                                                                          : m_UserInputText;
    // The choice above falls back to the input text for every other label. Without this test, a
    // TOP_TITLE would overwrite what the player has typed.
    const bool isSupported =
        label == eLabel::CHALLENGE_PROMPT || label == eLabel::TITLE || label == eLabel::USER_INPUT;
    if (!isSupported || !mesh) return;
    mesh->Owner().SetActive(!text.empty());
    mesh->SetText(text);
}

// --- Panel

void LegacyAgeGateViewUI::SetCloseButtons(UIButton* close, UIButton* fullScreen) {
    // Meant to be called once, as OnCreate does: unlike SetButtons, it doesn't unregister from
    // earlier buttons.
    m_CloseButton = close;
    m_FullScreenCloseButton = fullScreen;
    for (UIButton* button : {close, fullScreen})
        if (button) button->RegisterObserver(this);
}

void LegacyAgeGateViewUI::OnNotify(ISubject* subject, const Value& args) {
    Observer::OnNotify(subject, args);
    const auto* button = dynamic_cast<const UIButton*>(subject);
    // Both buttons end in the same event, and only when they fire.
    if (button && button->IsFired(subject, args)) CloseButtonAction();
}

void LegacyAgeGateViewUI::SetShowChallengeMessage(bool shows) { SetActive(m_ChallengeMessage, shows); }
void LegacyAgeGateViewUI::SetShowLeavingAppDisclaimer(bool shows) {
    SetActive(m_LeavingAppDisclaimerText, shows);
}
void LegacyAgeGateViewUI::SetShowTitle(bool shows) { SetActive(m_TitleText, shows); }
void LegacyAgeGateViewUI::SetShowCloseButton(bool shows) { SetActive(m_CloseButton, shows); }
void LegacyAgeGateViewUI::SetFullScreenCloseButtonEnabled(bool isEnabled) {
    if (m_FullScreenCloseButton)
        m_FullScreenCloseButton->SetEnabled(isEnabled); // the component alone still takes taps
}

// --- The views

void NumberAgeGateView::Describe(engine::Type<NumberAgeGateView>& type) {
    type.Inherits<AgeGateView>();
    type.Field("m_CloseButton", &NumberAgeGateView::m_CloseButton);
    type.Field("m_FullScreenCloseButton", &NumberAgeGateView::m_FullScreenCloseButton);
    type.Field("m_LeavingNote", &NumberAgeGateView::m_LeavingNote);
    type.Field("m_CodeText", &NumberAgeGateView::m_CodeText);
    type.Field("m_InputText", &NumberAgeGateView::m_InputText);
    type.Field("m_NumberPadButtons", &NumberAgeGateView::m_NumberPadButtons);
    type.Field("m_NbFailsAllowed", &NumberAgeGateView::m_NbFailsAllowed);
}

// AgeGate looks for the keypad and the labels when it is created, so they are added first.
void NumberAgeGateView::OnCreate() {
    Owner().AddComponent<LegacyAgeGateKeypad>().SetButtons(m_NumberPadButtons);
    auto& labels = Owner().AddComponent<LegacyAgeGateLabels>();
    labels.m_ChallengePromptText = m_CodeText;
    labels.m_UserInputText = m_InputText;
    auto& ui = Owner().AddComponent<LegacyAgeGateViewUI>();
    ui.SetCloseButtons(m_CloseButton.Get(), m_FullScreenCloseButton.Get());
    ui.m_LeavingAppDisclaimerText = m_LeavingNote;
    m_AgeGate = &Owner().AddComponent<AgeGate>();
    // The type has to be set before the challenge is fetched, as it decides which challenge the
    // gate uses.
    m_AgeGate->SetChallengeType(GetChallengeType());
    if (AgeGateChallenge* challenge = m_AgeGate->Challenge()) {
        // The retry count comes first, so ConfigureChallenge can still override it.
        challenge->SetMaxRetryCount(m_NbFailsAllowed);
        ConfigureChallenge(*challenge);
        m_AgeGate->InitializeChallenge(); // applies the changed settings
    }
    // Runs last, when m_AgeGate and the components are in place.
    AgeGateView::OnCreate();
}

// Relies on OnCreate having set m_AgeGate, which is used here without a check.
void NumberAgeGateView::OnEnable() {
    AgeGateView::OnEnable();
    m_AgeGate->ResultReceived.Replace(this, &NumberAgeGateView::OnResult);
    Plumo::ILocalizationService::LocaleUpdated.Replace(this, &NumberAgeGateView::OnLocaleUpdated);
}

void NumberAgeGateView::OnLocaleUpdated(const Plumo::Localization::Services::LocalePtr&) {
    // Initialises the question again, so that its texts are taken from the new language.
    if (m_AgeGate) m_AgeGate->InitializeChallenge();
}

void NumberAgeGateView::OnDisable() {
    // The event belongs to the localisation service and not to this view, so the view has to sign
    // off itself. The gate is checked next because it may already be gone.
    Plumo::ILocalizationService::LocaleUpdated.Remove(this, &NumberAgeGateView::OnLocaleUpdated);
    if (m_AgeGate) m_AgeGate->ResultReceived.Remove(this, &NumberAgeGateView::OnResult);
    AgeGateView::OnDisable();
}

// Hands the result to the subclass; the default handlers do nothing.
void NumberAgeGateView::OnResult(eResult result) {
    switch (result) {
    case eResult::SUCCESS: return OnSuccess();
    case eResult::FAILED: return OnFailed();
    case eResult::CANCELLED: return OnCancelled();
    }
}

void SequenceAgeGateView::Describe(engine::Type<SequenceAgeGateView>& type) {
    type.Inherits<NumberAgeGateView>();
    type.Field("m_InputLength", &SequenceAgeGateView::m_InputLength);
}

void SequenceAgeGateView::ConfigureChallenge(AgeGateChallenge& challenge) const {
    // Only stores the length; the InitializeChallenge call that follows in OnCreate puts it to
    // use. A challenge of another class is left alone.
    if (auto* sequence = dynamic_cast<SequenceChallenge*>(&challenge)) sequence->Length = m_InputLength;
}

void YearsAgeOldGateView::Describe(engine::Type<YearsAgeOldGateView>& type) {
    type.Inherits<NumberAgeGateView>();
    type.Field("m_MinimumAge", &YearsAgeOldGateView::m_MinimumAge);
}

void YearsAgeOldGateView::ConfigureChallenge(AgeGateChallenge& challenge) const {
    // Works like the sequence's length: the minimum age must be stored before the challenge is
    // initialised.
    if (auto* age = dynamic_cast<MixedAudienceChallenge*>(&challenge)) age->MinAge = m_MinimumAge;
}

} // namespace PlumoStudios::AgeGates::Legacy
