/*
 * Turns key presses into answers and answers into the result of a gate. CreateChallenge picks the
 * question, InitializeChallenge resets it and the panel, and OnButtonReleased collects the input
 * that AttemptChallenge passes on. The reply goes to DisplayMessage, which locks the keypad and
 * keeps the next step in m_Next until m_WaitTimer is done; that step is a new question or the
 * event ResultReceived. While m_Next is set, further answers are dropped. MixedAudienceAgeGate
 * changes the input and the buttons for typed ages but keeps this path.
 */
#include "shell/gates/age_gate.h"

#include "ads/advertisement_helper.h"
#include "core/texts/text.h"
#include "engine/objects/numbers.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"
#include "shell/gates/exit_gate_challenges.h"
#include "shell/gates/shape_challenges.h"
#include "shell/gates/typed_challenges.h"

#include <utility>

namespace PlumoStudios::AgeGates {

REGISTER_TYPE(AgeGate)
REGISTER_TYPE(MixedAudienceAgeGate)

void AgeGate::Describe(engine::Type<AgeGate>& type) {
    type.Inherits<Component>();
    type.Field("m_ChallengeType", &AgeGate::m_ChallengeType);
    type.Field("m_MessageDisplayDelayDuration", &AgeGate::m_MessageDisplayDelayDuration);
    type.Field("m_AgeGateViewUI", &AgeGate::m_AgeGateViewUI);
    // Backspace is virtual, so this entry also reaches the override in MixedAudienceAgeGate.
    type.Method("Backspace", &AgeGate::Backspace);
}

// --- Life cycle

void AgeGate::OnCreate() {
    m_Keypad = FindInChildren<IAgeGateKeypad>(true);
    m_Labels = FindInChildren<IAgeGateLabels>(true);
    m_Configuration = AgeGateInitializer::Configuration();
    AgeGateInitializer::ConfigurationUpdated.Add(this, &AgeGate::OnConfigurationUpdated);
    m_WaitTimer.m_OnDone.Add(this, &AgeGate::OnMessageShown);
}

void AgeGate::OnDestroy() {
    AgeGateInitializer::ConfigurationUpdated.Remove(this, &AgeGate::OnConfigurationUpdated);
}

void AgeGate::OnConfigurationUpdated(AgeGateConfiguration* configuration) {
    // An empty update keeps the last configuration. The question that is already open keeps its
    // limits, as they are copied when it is created.
    if (configuration) m_Configuration = configuration;
}

void AgeGate::ListenToButtons(bool isListening) {
    // A panel without a keypad is allowed; the other uses of m_Keypad check for it, too.
    if (!m_Keypad) return;
    m_Keypad->ButtonReleased.Listen(isListening, {this, &AgeGate::OnButtonReleased});
    m_Keypad->OKButtonReleased.Listen(isListening, {this, &AgeGate::OnOkButtonPressed});
    m_Keypad->ResetInputButtonReleased.Listen(isListening, {this, &AgeGate::ClearUserInput});
}

void AgeGate::OnFrame() { m_WaitTimer.Update(); }

// --- Questions

std::shared_ptr<AgeGateChallenge> AgeGate::CreateChallenge(eChallengeType type) {
    using enum eChallengeType;
    AgeGateViewUI* ui = m_AgeGateViewUI.Get();
    const AgeGateConfiguration* configuration = m_Configuration.Get();
    const std::vector<std::string> images =
        configuration ? configuration->ExitGateImages : std::vector<std::string>();
    // Without a configuration, the challenge keeps the age limits that it was created with.
    const auto limit = [&](auto challenge) {
        if (configuration) {
            challenge->MaxAge = configuration->MaximumAge;
            challenge->MinAge = configuration->MinimumAge;
        }
        return challenge;
    };
    switch (type) {
    case AGE: {
        auto challenge = std::make_shared<MixedAudienceChallenge>();
        if (m_Keypad && !m_Keypad->HasOkButton()) challenge->NbDigits = 2; // as an adult's age has
        return limit(challenge);
    }
    case BIRTH_YEAR: {
        auto challenge = std::make_shared<BirthYearChallenge>(ui);
        // The flag is read only when the question is created, so SetSaveBirthYear has to be called
        // before SetChallengeType.
        challenge->IsMixedAudience = m_SaveBirthYear;
        challenge->AdultAge = Plumo::Advertisements::AdvertisementHelper::AdulthoodAge();
        return limit(challenge);
    }
    case MULTIPLICATION: return std::make_shared<MultiplicationChallenge>();
    case ACCESS_CODE: return std::make_shared<AccessCodeChallenge>();
    default: break;
    }
    // These types draw into the panel's own UI. Without it they fall through to the sequence at
    // the end.
    if (ui && type == SHAPE) return ShapeChallenge::Create(*ui);
    if (ui && type == SHAPE_IMAGE) return ShapeImageChallenge::Create(*ui, m_ChallengeParameters);
    if (ui && type == EXIT_GATE) return ExitGateChallenge::Create(*ui, images);
    if (ui && type == EXIT_SHAPE_IMAGE) {
        auto challenge = ExitGateImageChallenge::Create(*ui, images, m_ChallengeParameters);
        ui->SetShowExitGateESRBLogo(configuration && configuration->ShowESRBLogoInExitGate);
        return challenge;
    }
    // Also the answer to types that have no case above. ChallengeType() still reports the
    // requested type: SHAPE without a UI asks for a sequence but is reported as SHAPE.
    return std::make_shared<SequenceChallenge>();
}

// DEFAULT is replaced before it is stored or compared, so m_ChallengeType doesn't become DEFAULT
// through SetChallengeType.
static eChallengeType ResolveDefault(eChallengeType type) {
    return type == eChallengeType::DEFAULT ? eChallengeType::SEQUENCE : type;
}

void AgeGate::SetChallengeType(eChallengeType type) {
    m_ChallengeType = ResolveDefault(type);
    m_Challenge = CreateChallenge(m_ChallengeType);
    InitializeChallenge();
}

void AgeGate::CheckOverrideLocation(const std::string& location) {
    const eChallengeType type =
        m_Configuration ? m_Configuration->GetLocationOverride(location) : m_ChallengeType;
    // Comparing resolved types avoids a needless new question: if the location gives DEFAULT and a
    // SEQUENCE is open, it stays. Without a challenge, one is created in any case.
    if (!m_Challenge || ResolveDefault(type) != m_ChallengeType) SetChallengeType(type);
}

// Also runs as the step after the "try again" message, so it has to undo all that DisplayMessage
// did to the panel.
void AgeGate::InitializeChallenge() {
    if (m_Challenge) {
        // Comes first, because the buttons and labels below are set from the state of the
        // challenge.
        m_Challenge->Reset();
        if (m_Keypad) {
            m_Keypad->SetEnableOkButton(m_Challenge->EnableOkButton());
            m_Keypad->SetEnableResetInputButton(m_Challenge->EnableResetInputButton());
            // The position in the list is the digit. A missing text is still counted, so the third
            // entry gets AGEGATE_DIGIT_2 even if the second is empty.
            int digit = 0;
            for (const auto& text : m_Keypad->ButtonDigitTexts()) {
                if (text) text->SetLocalizationKey("AGEGATE_DIGIT_" + std::to_string(digit));
                ++digit;
            }
        }
        if (m_Labels) {
            using enum IAgeGateLabels::eLabel;
            m_Labels->SetLabel(CHALLENGE_PROMPT, m_Challenge->Prompt);
            m_Labels->SetLabel(TITLE, m_Challenge->Title);
            m_Labels->SetLabel(TOP_TITLE, m_Challenge->TopTitle);
            m_Labels->SetLabel(MIDDLE_TITLE, m_Challenge->MiddleTitle);
        }
    }
    ClearUserInput();
    // Lifts the lock that DisplayMessage put on the keypad.
    SetKeypadInteractable(true);
}

// --- Answers

void AgeGate::SetKeypadInteractable(bool isInteractable) {
    if (m_Keypad) m_Keypad->SetIsInteractable(isInteractable);
}

void AgeGate::ShowInput(const std::string& text) {
    if (m_Labels) m_Labels->SetLabel(IAgeGateLabels::eLabel::USER_INPUT, text);
}

void AgeGate::ClearUserInput() {
    m_UserInput.clear();
    m_LocalizedUserInput.clear();
    ShowInput("");
}

void AgeGate::OnButtonReleased(const std::string& value, const std::string& localizedValue) {
    const int maxLength = m_Challenge ? m_Challenge->MaxInputLength() : -1;
    // A negative length means no limit. With a limit of 2 and "41" entered, a third key is
    // ignored.
    if (value.empty() || (maxLength >= 0 && int(m_UserInput.size()) >= maxLength)) return;
    m_UserInput += value;
    m_LocalizedUserInput += localizedValue;
    ShowInput(m_LocalizedUserInput.empty() ? m_UserInput : m_LocalizedUserInput);
    // Other challenges wait for the OK button.
    if (!m_Challenge || !m_Challenge->ChallengeOnButtonPress()) return;
    // Copied first, since the next line may empty the input. Digits stay in it, so pressing 4 and
    // then 1 tries "4" and then "41".
    const std::string answer = m_UserInput;
    if (localizedValue.empty()) m_UserInput.clear(); // a picture is an answer by itself
    AttemptChallenge(answer);
}

// Removes a whole UTF-8 character: first the continuation bytes (10xxxxxx), then the byte that
// leads them. For the Arabic digit three, D9 A3, the loop drops A3 and the last line drops D9.
static void RemoveLastCharacter(std::string& text) {
    while (!text.empty() && (uint8_t(text.back()) & 0xC0) == 0x80) text.pop_back();
    if (!text.empty()) text.pop_back();
}

void AgeGate::Backspace() {
    if (m_UserInput.empty() && m_LocalizedUserInput.empty()) return;
    // Both texts lose a character, so that the shown digits keep matching those that are tried.
    RemoveLastCharacter(m_UserInput);
    RemoveLastCharacter(m_LocalizedUserInput);
    ShowInput(m_LocalizedUserInput.empty() ? m_UserInput : m_LocalizedUserInput);
}

void AgeGate::AttemptChallenge(const std::string& value) {
    // An answer given while the message about the last one is shown would replace the pending
    // step.
    if (!m_Challenge || value.empty() || IsAnswered()) return;
    // Keeps the challenge alive during the call, even if a new one takes its place in m_Challenge.
    const auto challenge = m_Challenge;
    challenge->Attempt(value, [this](AgeGateChallenge::eResponse response) {
        if (response == AgeGateChallenge::eResponse::SUCCESS) OnChallengeSucceeded();
        if (response == AgeGateChallenge::eResponse::FAIL) OnChallengeFailed();
        if (response == AgeGateChallenge::eResponse::RETRY) OnChallengeRetry();
    });
}

void AgeGate::OnChallengeSucceeded() {
    // Stored at once, but listeners of ResultReceived hear of it only after the message.
    m_Result = eResult::SUCCESS;
    DisplayMessage("AGEGATE_VALID", &AgeGate::SignalResult);
}

void AgeGate::OnChallengeFailed() {
    m_Result = eResult::FAILED;
    DisplayMessage("AGEGATE_FAIL", &AgeGate::SignalResult);
}

// m_Result isn't touched, since the gate stays open for another question.
void AgeGate::OnChallengeRetry() { DisplayMessage("AGEGATE_TRY", &AgeGate::InitializeChallenge); }

void AgeGate::DisplayMessage(const std::string& key, void (AgeGate::*next)()) {
    SetKeypadInteractable(false);
    if (m_ShowResultMessage) {
        // The message uses the same label as the input. Clearing empties m_UserInput as well, so
        // whoever needs the answer has to read it before this.
        ClearUserInput();
        ShowInput(GetLocalizedText(key));
    }
    // From here until the timer is done, IsAnswered() is true. Without a message the wait still
    // takes place.
    m_Next = next;
    // -1 leaves the duration to the gate; 0 is a duration of its own.
    const float challengeDelay = m_Challenge ? m_Challenge->MessageDisplayDelayDuration() : -1;
    m_WaitTimer.Start(challengeDelay == -1 ? m_MessageDisplayDelayDuration : challengeDelay);
}

void AgeGate::OnMessageShown() {
    // Emptied before the call, so that the step finds the gate ready for answers and can set
    // another step itself.
    if (const auto next = std::exchange(m_Next, nullptr)) (this->*next)();
}

// --- Mixed audiences

void MixedAudienceAgeGate::Describe(engine::Type<MixedAudienceAgeGate>& type) {
    using Gate = MixedAudienceAgeGate;
    type.Inherits<AgeGate>();
    type.Field("m_ClearButton", &Gate::m_ClearButton);
    type.Field("m_ValidateButton", &Gate::m_ValidateButton);
    type.Field("m_ValidateButtonImage", &Gate::m_ValidateButtonImage);
    type.Field("m_ValidatedCheckmarkSpriteUnpressed", &Gate::m_ValidatedCheckmarkSpriteUnpressed);
    type.Field("m_ValidatedCheckmarkSpritePressedColor", &Gate::m_ValidatedCheckmarkSpritePressedColor);
}

std::shared_ptr<AgeGateChallenge> MixedAudienceAgeGate::CreateChallenge(eChallengeType) {
    return AgeGate::CreateChallenge(eChallengeType::AGE); // the only type that this panel supports
}

void MixedAudienceAgeGate::OnCreate() {
    AgeGate::OnCreate();
    if (m_ValidateButtonImage) {
        // The look from the scene is kept, so that ShowValidateButton(false) can restore it.
        m_CheckmarkSpriteUnpressed = m_ValidateButtonImage->GetSprite();
        m_CheckmarkSpriteUnPressedColor = m_ValidateButtonImage->GetColor();
    }
    // The delay is read once here; a later update of the configuration doesn't change it.
    m_ValidAgeTimer.SetStartTime(m_Configuration ? m_Configuration->AgeEnteredDelay : 0);
    m_ValidAgeTimer.m_OnDone.Add(this, &MixedAudienceAgeGate::SetValidateButtonActive);
}

void MixedAudienceAgeGate::ListenToButtons(bool isListening) {
    using Gate = MixedAudienceAgeGate;
    // Comes first, since OnKeyboardRelease checks the input to which OnButtonReleased, connected
    // by the base class, adds the digit.
    AgeGate::ListenToButtons(isListening);
    if (m_Keypad) m_Keypad->ButtonReleased.Listen(isListening, {this, &Gate::OnKeyboardRelease});
    if (m_ClearButton) m_ClearButton->Released.Listen(isListening, {this, &Gate::OnClearButtonReleased});
    if (m_ValidateButton)
        m_ValidateButton->Released.Listen(isListening, {this, &Gate::OnValidateButtonReleased});
}

void MixedAudienceAgeGate::OnFrame() {
    AgeGate::OnFrame();
    m_ValidAgeTimer.Update();
}

void MixedAudienceAgeGate::OnDestroy() {
    AgeGate::OnDestroy();
    // Logged however the gate ends; without a successful answer the result is false.
    Telemetry::PlumoTelemetry::LogEvent("AgeGate.UserType", {{"result", Plumo::ToText(m_HasSucceededGate)}});
}

void MixedAudienceAgeGate::OnButtonReleased(const std::string& value, const std::string&) {
    constexpr size_t MAX_DIGITS = 3;
    if (value.empty() || m_UserInput.size() >= MAX_DIGITS) return;
    m_UserInput += value;
    ShowInput(m_UserInput);
    // With three digits the keypad is locked. The clear button or Backspace unlocks it.
    if (m_UserInput.size() >= MAX_DIGITS) SetKeypadInteractable(false);
}

void MixedAudienceAgeGate::OnKeyboardRelease(const std::string&, const std::string&) {
    if (!Challenge() || m_UserInput.empty() || !Challenge()->IsValidResponse(m_UserInput)) return;
    // Each valid key starts the delay anew, so it counts from the last one.
    m_ValidAgeTimer.Reset();
    // Three digits can't grow any more, so the button lights up at once. After "12" another digit
    // may follow, so it waits for the delay.
    if (m_UserInput.size() >= 3)
        SetValidateButtonActive();
    else
        m_ValidAgeTimer.Start();
}

// Changes only the look of the button.
void MixedAudienceAgeGate::ShowValidateButton(bool isReady) {
    if (!m_ValidateButton || !m_ValidateButtonImage) return;
    m_ValidateButtonImage->SetSprite(isReady ? m_ValidatedCheckmarkSpriteUnpressed
                                             : m_CheckmarkSpriteUnpressed);
    m_ValidateButtonImage->SetColor(isReady ? m_ValidatedCheckmarkSpritePressedColor
                                            : m_CheckmarkSpriteUnPressedColor);
}

void MixedAudienceAgeGate::OnClearButtonReleased(IPLUIButton&) {
    // Clearing now would wipe the message and unlock the keypad before the next step.
    if (IsAnswered()) return;
    ClearUserInput();
    m_ValidAgeTimer.Reset();
    ShowValidateButton(false);
    SetKeypadInteractable(true);
}

void MixedAudienceAgeGate::Backspace() {
    AgeGate::Backspace();
    // Going from three digits to two makes room for another key.
    if (m_UserInput.size() < 3) SetKeypadInteractable(true);
    if (!m_UserInput.empty()) return;
    m_ValidAgeTimer.Reset(); // there is no age left to confirm
    ShowValidateButton(false);
}

void MixedAudienceAgeGate::OnChallengeSucceeded() {
    int age = 0;
    // Has to come before the base class's method, which may clear m_UserInput to show its message.
    engine::ReadNumber(m_UserInput, age);
    AgeGate::OnChallengeSucceeded();
    Plumo::SaveManager::Instance().Save("PASSED_MIXED_AUDIENCE_AGE_GATE", true);
    m_HasSucceededGate = age > Plumo::Advertisements::AdvertisementHelper::AdulthoodAge();
}

} // namespace PlumoStudios::AgeGates
