#pragma once
// The controller of a parental gate: passes the input to the challenge, shows for a moment whether it was right, and then asks
// a new question or reports the result.
//
// The type of question comes from the scene. The configuration overrides it, then the location from which the gate was
// opened, then the caller. The view sets it before the first question, since each type changes the panel.
#include "core/time/timer.h"
#include "shell/gates/challenges.h"
#include "shell/gates/gate_ui.h"

namespace PlumoStudios::AgeGates {

class AgeGate : public engine::Component {
public:
    static void Describe(engine::Type<AgeGate>& type);

    engine::Event<eResult> ResultReceived;
    eChallengeType ChallengeType() const { return m_ChallengeType; }
    void SetChallengeType(eChallengeType type);              // a new question, even of the same type
    void CheckOverrideLocation(const std::string& location); // the location's type, unless it is set already
    eResult Result() const { return m_Result; }
    AgeGateChallenge* Challenge() const { return m_Challenge.get(); }
    IAgeGateLabels* Labels() const { return m_Labels.Get(); }
    void SetSaveBirthYear(bool saves) { m_SaveBirthYear = saves; }
    void SetShowResultMessage(bool shows) { m_ShowResultMessage = shows; }
    void InitializeChallenge(); // with a new question
    void SetChallengeParameters(engine::Table parameters) { m_ChallengeParameters = std::move(parameters); }

    void OnCreate() override;
    void OnEnable() override { ListenToButtons(true); }
    void OnDisable() override { ListenToButtons(false); }
    void OnFrame() override;
    void OnDestroy() override;

protected:
    virtual void ListenToButtons(bool isListening);
    virtual void OnChallengeFailed();
    virtual void OnChallengeRetry();
    virtual void OnChallengeSucceeded();
    virtual void OnButtonReleased(const std::string& value, const std::string& localizedValue);
    virtual void Backspace();
    virtual std::shared_ptr<AgeGateChallenge> CreateChallenge(eChallengeType type);

    void AttemptChallenge(const std::string& value);
    void ClearUserInput();
    void ShowInput(const std::string& text);
    void SetKeypadInteractable(bool isInteractable);
    bool IsAnswered() const { return m_Next != nullptr; } // and the message about it is still shown

    engine::Ref<AgeGateConfiguration> m_Configuration;
    engine::Ref<IAgeGateKeypad> m_Keypad;
    std::string m_UserInput, m_LocalizedUserInput; // the second with the digits of the game's language

private:
    void OnOkButtonPressed() { AttemptChallenge(m_UserInput); }
    void OnConfigurationUpdated(AgeGateConfiguration* configuration);
    void DisplayMessage(const std::string& key, void (AgeGate::*next)());
    void OnMessageShown();
    void SignalResult() { ResultReceived(m_Result); }

    engine::Ref<IAgeGateLabels> m_Labels;
    engine::Ref<AgeGateViewUI> m_AgeGateViewUI;
    eChallengeType m_ChallengeType = eChallengeType::SEQUENCE;
    float m_MessageDisplayDelayDuration = 1;
    bool m_SaveBirthYear = false, m_ShowResultMessage = true;
    eResult m_Result = eResult::CANCELLED;
    Plumo::Timer m_WaitTimer{0, true};
    void (AgeGate::*m_Next)() = nullptr;
    std::shared_ptr<AgeGateChallenge> m_Challenge;
    engine::Table m_ChallengeParameters;
};

// Asks for an age of up to three digits. The button that confirms it lights up once the input may be an age.
class MixedAudienceAgeGate : public AgeGate {
public:
    static void Describe(engine::Type<MixedAudienceAgeGate>& type);
    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

protected:
    void ListenToButtons(bool isListening) override;
    void OnChallengeSucceeded() override;
    void OnButtonReleased(const std::string& value, const std::string& localizedValue) override;
    void Backspace() override;
    std::shared_ptr<AgeGateChallenge> CreateChallenge(eChallengeType type) override;

private:
    void OnKeyboardRelease(const std::string& value, const std::string& localizedValue);
    void OnClearButtonReleased(IPLUIButton& button);
    void OnValidateButtonReleased(IPLUIButton&) { AttemptChallenge(m_UserInput); }
    void SetValidateButtonActive() { ShowValidateButton(true); }
    void ShowValidateButton(bool isReady);

    engine::Ref<PLUIButton> m_ClearButton, m_ValidateButton;
    engine::Ref<PLUIImage> m_ValidateButtonImage;
    std::shared_ptr<engine::Sprite> m_ValidatedCheckmarkSpriteUnpressed, m_CheckmarkSpriteUnpressed;
    engine::Color m_ValidatedCheckmarkSpritePressedColor, m_CheckmarkSpriteUnPressedColor;
    Plumo::Timer m_ValidAgeTimer;
    bool m_HasSucceededGate = false;
};

} // namespace PlumoStudios::AgeGates
