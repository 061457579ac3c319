/*
 * Declares the adapters and the base view for gates built from sprites. A scene uses one of the
 * concrete views, which names its challenge type and may adjust the challenge; the base view does
 * the wiring when it is created. Taps then run from the buttons through the adapters to the gate,
 * and the result returns through OnSuccess, OnFailed or OnCancelled.
 */
#pragma once
// Gates in older scenes: their keys are sprite buttons, their texts are meshes. They use the same challenges and the same
// controller as the canvas panel (gate_ui.h), and implement its three interfaces.
//
//     class ShopGate final : public BirthYearAgeGateView {
//         void OnSuccess() override { ... }
//     };
#include "localization/localization_service.h"
#include "presentation/widgets/ui_button.h"
#include "shell/gates/age_gate_view.h"

namespace engine {
// Declared only, since this header just holds references to it; code that uses a mesh includes
// text_mesh.h.
class TextMesh;
}

namespace PlumoStudios::AgeGates::Legacy {

// Observes the scene's buttons and repeats each fired one as ButtonReleased. It never sends
// OKButtonReleased or ResetInputButtonReleased.
class LegacyAgeGateKeypad final : public Plumo::SubjectObserver, public IAgeGateKeypad {
public:
    void SetButtons(std::vector<engine::Ref<Plumo::UIButton>> buttons);
    void PressButton(size_t buttonId) const; // simulates a tap
    void OnNotify(Plumo::ISubject* subject, const engine::Value& args) override;

    void SetIsInteractable(bool isInteractable) override;
    // Does nothing, so that callers can treat both kinds of keypad alike.
    void SetEnableResetInputButton(bool) override {} // there are only digits
    void SetEnableOkButton(bool) override {}
    // Overrides the default of true: callers must not wait for an OK here.
    bool HasOkButton() const override { return false; }
    const std::vector<engine::Ref<PLUIText>>& ButtonDigitTexts() const override { return m_DigitTexts; }

private:
    std::vector<engine::Ref<Plumo::UIButton>> m_Buttons;
    // Stays empty, so callers of ButtonDigitTexts must not expect one text for each key.
    std::vector<engine::Ref<PLUIText>> m_DigitTexts; // none: the sprites show them
};

class LegacyAgeGateLabels final : public engine::Component, public IAgeGateLabels {
public:
    // Public because the view fills them in. Of the six labels only these three have a mesh; the
    // others are ignored, and so is one whose mesh wasn't assigned.
    engine::Ref<engine::TextMesh> m_ChallengePromptText, m_TitleText, m_UserInputText;
    void SetLabel(eLabel label, const std::string& text) override;
};

// Registers as an observer of both close buttons and turns either one into CloseButtonAction.
class LegacyAgeGateViewUI final : public Plumo::Observer, public IAgeGateViewUI {
public:
    engine::Ref<engine::SceneObject> m_LeavingAppDisclaimerText, m_TitleText, m_ChallengeMessage;
    void SetCloseButtons(Plumo::UIButton* close, Plumo::UIButton* fullScreen); // either may be missing
    void OnNotify(Plumo::ISubject* subject, const engine::Value& args) override;

    void SetShowChallengeMessage(bool shows) override;
    void SetShowCloseButton(bool shows) override;
    void SetShowLeavingAppDisclaimer(bool shows) override;
    void SetFullScreenCloseButtonEnabled(bool isEnabled) override;
    void SetShowTitle(bool shows) override;

private:
    engine::Ref<Plumo::UIButton> m_CloseButton, m_FullScreenCloseButton;
};

// Subclasses supply the type of challenge and override the handlers they need. One that overrides
// OnCreate, OnEnable or OnDisable has to call the version here, or the gate isn't built or its
// results don't arrive.
class NumberAgeGateView : public AgeGateView {
public:
    static void Describe(engine::Type<NumberAgeGateView>& type);
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

protected:
    // Called while OnCreate is still running, so the answer must not depend on the gate.
    virtual eChallengeType GetChallengeType() const = 0;
    // Called between setting the retry count and initialising the question, and only if there is a
    // challenge. Changes made later need another InitializeChallenge.
    virtual void ConfigureChallenge(AgeGateChallenge& challenge) const {}
    virtual void OnSuccess() {}
    virtual void OnFailed() {}
    virtual void OnCancelled() {}

private:
    void OnResult(eResult result);
    // Translates the question: the view may be created before the localisation is loaded.
    void OnLocaleUpdated(const Plumo::Localization::Services::LocalePtr&);
    engine::Ref<Plumo::UIButton> m_CloseButton, m_FullScreenCloseButton;
    engine::Ref<engine::SceneObject> m_LeavingNote;
    engine::Ref<engine::TextMesh> m_CodeText, m_InputText;
    std::vector<engine::Ref<Plumo::UIButton>> m_NumberPadButtons;
    // Handed to the challenge as its maximum retry count; a scene can set another value.
    int m_NbFailsAllowed = 1;
};

class BirthYearAgeGateView : public NumberAgeGateView {
    eChallengeType GetChallengeType() const override { return eChallengeType::BIRTH_YEAR; }
};

class MultiplicationAgeGateView : public NumberAgeGateView {
    eChallengeType GetChallengeType() const override { return eChallengeType::MULTIPLICATION; }
};

class SequenceAgeGateView : public NumberAgeGateView {
public:
    static void Describe(engine::Type<SequenceAgeGateView>& type);

private:
    eChallengeType GetChallengeType() const override { return eChallengeType::SEQUENCE; }
    void ConfigureChallenge(AgeGateChallenge& challenge) const override;
    // Applies unless the scene assigns another length.
    int m_InputLength = 4;
};

class YearsAgeOldGateView : public NumberAgeGateView {
public:
    static void Describe(engine::Type<YearsAgeOldGateView>& type);

private:
    eChallengeType GetChallengeType() const override { return eChallengeType::AGE; }
    void ConfigureChallenge(AgeGateChallenge& challenge) const override;
    // Replaces the challenge's own MinAge, even if the scene assigns nothing.
    int m_MinimumAge = 13;
};

} // namespace PlumoStudios::AgeGates::Legacy
