#pragma once
// What the questions of the gates have in common. Each makes up a question, has the panel show it, and judges answers:
//
//     challenge->Reset();                         a new question; its texts are there then
//     challenge->Attempt("7305", response);       tells SUCCESS, RETRY or FAIL, or nothing for half an answer
//
// What can be learned by trying isn't a gate: a wrong answer brings a new question, the second one ends it.
#include "shell/gates/gate_configuration.h"
#include "shell/gates/gate_ui.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace PlumoStudios::AgeGates {

class AgeGateChallenge {
public:
    enum class eResponse { NONE, FAIL, SUCCESS, RETRY };
    using Answer = std::function<void(eResponse)>;

    virtual ~AgeGateChallenge();

    virtual int MaxRetryCount() const { return m_MaxRetryCount; } // so many wrong answers end it
    void SetMaxRetryCount(int count) { m_MaxRetryCount = count; }
    virtual bool EnableResetInputButton() const { return false; }
    virtual bool EnableOkButton() const { return false; }
    virtual bool ChallengeOnButtonPress() const { return true; } // each key is an attempt
    virtual int MaxInputLength() const { return -1; }            // -1: no limit
    virtual void Attempt(const std::string& value, const Answer& answer);
    virtual void Reset() = 0;
    virtual bool IsValidResponse(const std::string& input) { return !m_Answer.empty() && input == m_Answer; }

    int FailedAttemptsCount() const { return m_FailedAttemptsCount; }
    float MessageDisplayDelayDuration() const { return m_MessageDisplayDelayDuration; } // -1: the gate's
    std::string Prompt, Title, TopTitle, MiddleTitle;

protected:
    AgeGateChallenge();
    void AttemptWhole(const std::string& value, size_t length, const Answer& answer);

    std::string m_Answer; // without one nothing passes
    int m_AttemptsCount = 0, m_FailedAttemptsCount = 0, m_MaxRetryCount = 2;
    float m_MessageDisplayDelayDuration = -1;

private:
    void LogAttempt(eResponse response);
    double m_Begin; // Unix seconds
};

// Is answered by tapping one of the panel's pictures.
class TappedChallenge : public AgeGateChallenge {
public:
    int MaxRetryCount() const override { return 2; }
    void Attempt(const std::string& value, const Answer& answer) override;

protected:
    explicit TappedChallenge(AgeGateViewUI& ui)
        : m_UI(&ui) {}
    void ShowKeys(const engine::Ref<engine::SceneObject>& keys) const; // in place of the digits
    void RaiseBackground() const;
    std::vector<PLUIButton*> ShownButtons() const; // in the keypad's order
    // The application's. False when there is none: anything else than a texture counts as none.
    static bool SetPicture(PLUIImage* image, const engine::Table& parameters);
    engine::Ref<AgeGateViewUI> m_UI;
};

} // namespace PlumoStudios::AgeGates
