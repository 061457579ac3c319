#pragma once
// The questions of the gates. Each makes up a question, has the panel show it, and judges answers:
//
//     challenge->Reset();                         a new question; its texts are there then
//     challenge->Attempt("7305", response);       tells SUCCESS, RETRY or FAIL, or nothing for half an answer
//
// What can be learned by trying isn't a gate: a wrong answer brings a new question, the second one ends it.
#include "engine/canvas/graphic.h"
#include "engine/objects/value.h"
#include "shell/gates/gate_configuration.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace PlumoStudios::AgeGates {

class AgeGateViewUI;

class AgeGateChallenge {
public:
    enum class eResponse { NONE, FAIL, SUCCESS, RETRY };
    using Answer = std::function<void(eResponse)>;

    virtual ~AgeGateChallenge();

    virtual int MaxRetryCount() const { return m_MaxRetryCount; } // wrong answers allowed
    void SetMaxRetryCount(int count) { m_MaxRetryCount = count; }
    virtual bool EnableResetInputButton() const { return false; }
    virtual bool EnableOkButton() const { return false; }
    virtual bool ChallengeOnButtonPress() const { return true; } // each key is an attempt
    virtual int MaxInputLength() const { return -1; }            // -1: no limit
    virtual void Attempt(const std::string& value, const Answer& answer);
    virtual void Reset() = 0;
    virtual bool IsValidResponse(const std::string& input) = 0;

    int FailedAttemptsCount() const { return m_FailedAttemptsCount; }
    float MessageDisplayDelayDuration() const { return m_MessageDisplayDelayDuration; } // -1: the gate's
    std::string Prompt, Title, TopTitle, MiddleTitle;

protected:
    AgeGateChallenge();
    void AttemptWhole(const std::string& value, size_t length, const Answer& answer);

    int m_AttemptsCount = 0, m_FailedAttemptsCount = 0, m_MaxRetryCount = 2;
    float m_MessageDisplayDelayDuration = -1;

private:
    void LogAttempt(eResponse response);
    double m_Begin; // Unix seconds
};

// --- Typed ones

// "three, nine, zero, four"
class SequenceChallenge final : public AgeGateChallenge {
public:
    SequenceChallenge();
    int Length = 4; // of the next question
    void Reset() override;
    void Attempt(const std::string& value, const Answer& answer) override {
        AttemptWhole(value, m_Answer.size(), answer);
    }
    bool IsValidResponse(const std::string& input) override { return input == m_Answer; }

private:
    std::string m_Answer;
};

class MultiplicationChallenge final : public AgeGateChallenge {
public:
    void Reset() override;
    void Attempt(const std::string& value, const Answer& answer) override {
        AttemptWhole(value, m_Answer.size(), answer);
    }
    bool IsValidResponse(const std::string& input) override { return input == m_Answer; }
    static std::string LocalizeNumber(int number);

private:
    std::string m_Answer;
};

class BirthYearChallenge final : public AgeGateChallenge {
public:
    explicit BirthYearChallenge(const AgeGateViewUI* ui); // null on older panels
    int AdultAge = 14, MaxAge = 114, MinAge = 0;
    bool IsMixedAudience = false; // any age passes, and is saved
    int MaxInputLength() const override { return 4; }
    void Reset() override;
    void Attempt(const std::string& value, const Answer& answer) override { AttemptWhole(value, 4, answer); }
    bool IsValidResponse(const std::string& input) override;
};

// An age, confirmed by a button. A wrong one ends it at once.
class MixedAudienceChallenge final : public AgeGateChallenge {
public:
    int MinAge = 0, MaxAge = 114;
    bool EnableResetInputButton() const override { return true; }
    bool EnableOkButton() const override { return true; }
    bool ChallengeOnButtonPress() const override { return false; }
    int MaxInputLength() const override { return 3; }
    void Reset() override;
    void Attempt(const std::string& value, const Answer& answer) override;
    bool IsValidResponse(const std::string& input) override { return !input.empty() && input.size() < 4; }
};

// The code that the application's maker has set; without one nothing passes. A wrong one is the last.
class AccessCodeChallenge final : public AgeGateChallenge {
public:
    int MaxRetryCount() const override { return 0; }
    void Reset() override;
    void Attempt(const std::string& value, const Answer& answer) override;
    bool IsValidResponse(const std::string& input) override { return !m_Answer.empty() && input == m_Answer; }

private:
    std::string m_Answer;
};

// --- Tapped ones

// Four shapes in black, grey and white.
class ShapeChallenge : public AgeGateChallenge {
public:
    static std::shared_ptr<AgeGateChallenge> Create(AgeGateViewUI& ui);
    int MaxRetryCount() const override { return 2; }
    void Reset() override;
    void Attempt(const std::string& value, const Answer& answer) override;
    bool IsValidResponse(const std::string& input) override { return input == m_Answer; }

protected:
    explicit ShapeChallenge(AgeGateViewUI& ui)
        : m_UI(&ui) {}
    void SetupUICommon();
    virtual void SetLocalizedShapeQuestion(const std::string& colorShape);
    engine::Ref<AgeGateViewUI> m_UI;

private:
    std::string m_Answer;
};

// The same beside the picture of an application.
class ShapeImageChallenge final : public ShapeChallenge {
public:
    static std::shared_ptr<AgeGateChallenge> Create(AgeGateViewUI& ui, const engine::Table& parameters);

protected:
    using ShapeChallenge::ShapeChallenge;
    void SetLocalizedShapeQuestion(const std::string& colorShape) override;
};

// T-shirts with pictures.
class ExitGateChallenge : public AgeGateChallenge {
public:
    static std::shared_ptr<AgeGateChallenge> Create(AgeGateViewUI& ui, std::vector<std::string> images);
    int MaxRetryCount() const override { return 2; }
    void Reset() override;
    void Attempt(const std::string& value, const Answer& answer) override;
    bool IsValidResponse(const std::string& input) override;

protected:
    ExitGateChallenge(AgeGateViewUI& ui, std::vector<std::string> images);
    void SetupUICommon();
    virtual void SetLocalizedChallengeGraphicQuestion(const std::string& graphic);
    engine::Ref<AgeGateViewUI> m_UI;

private:
    std::vector<std::string> m_Images;
    std::string m_Answer, m_ImagesShown;
};

// The same beside the picture and name of an application.
class ExitGateImageChallenge final : public ExitGateChallenge {
public:
    static std::shared_ptr<AgeGateChallenge> Create(AgeGateViewUI& ui, std::vector<std::string> images,
                                                    const engine::Table& parameters);

protected:
    using ExitGateChallenge::ExitGateChallenge;
    void SetLocalizedChallengeGraphicQuestion(const std::string& graphic) override;

private:
    std::string m_AppName, m_TapAction;
};

} // namespace PlumoStudios::AgeGates
