#pragma once
// The base classes of the gates' questions. Each challenge creates a question, shows it on the panel, and checks answers:
//
//     challenge->Reset();                         creates a new question and its texts
//     challenge->Attempt("7305", done);           calls done(SUCCESS, RETRY or FAIL), unless the answer is incomplete
//
// After a wrong answer there is a new question, and the second wrong answer fails the gate, so that children can't try out all
// answers.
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
    using Callback = std::function<void(eResponse)>;

    virtual ~AgeGateChallenge();

    virtual int MaxRetryCount() const { return m_MaxRetryCount; } // wrong answers that fail the gate
    void SetMaxRetryCount(int count) { m_MaxRetryCount = count; }
    virtual bool EnableResetInputButton() const { return false; }
    virtual bool EnableOkButton() const { return false; }
    virtual bool ChallengeOnButtonPress() const { return true; } // each key press is an attempt
    virtual int MaxInputLength() const { return -1; }            // -1: no limit
    virtual void Attempt(const std::string& value, const Callback& done);
    virtual void Reset() = 0;
    virtual bool IsValidResponse(const std::string& input) { return !m_Answer.empty() && input == m_Answer; }

    int FailedAttemptsCount() const { return m_FailedAttemptsCount; }
    float MessageDisplayDelayDuration() const { return m_MessageDisplayDelayDuration; } // -1: the gate's own
    std::string Prompt, Title, TopTitle, MiddleTitle;

protected:
    AgeGateChallenge();
    void AttemptComplete(const std::string& value, size_t length, const Callback& done);

    std::string m_Answer; // while it is empty, every answer is wrong
    int m_AttemptsCount = 0, m_FailedAttemptsCount = 0, m_MaxRetryCount = 2;
    float m_MessageDisplayDelayDuration = -1;

private:
    void LogAttempt(eResponse response);
    double m_StartTime; // Unix seconds
};

// A question that is answered by tapping one of the panel's pictures.
class TappedChallenge : public AgeGateChallenge {
public:
    int MaxRetryCount() const override { return 2; }
    void Attempt(const std::string& value, const Callback& done) override;

protected:
    explicit TappedChallenge(AgeGateViewUI& ui)
        : m_UI(&ui) {}
    void ShowKeys(const engine::Ref<engine::SceneObject>& keys) const; // in place of the digits
    void RaiseBackground() const;
    std::vector<PLUIButton*> VisibleButtons() const; // in the keypad's order
    // Shows the picture of an application. Returns false if the parameters have no texture for it.
    static bool SetPicture(PLUIImage* image, const engine::Table& parameters);
    engine::Ref<AgeGateViewUI> m_UI;
};

} // namespace PlumoStudios::AgeGates
