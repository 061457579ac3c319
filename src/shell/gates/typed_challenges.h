#pragma once
// Questions that are answered with digits.
#include "shell/gates/challenges.h"

namespace PlumoStudios::AgeGates {

// "three, nine, zero, four"
class SequenceChallenge final : public AgeGateChallenge {
public:
    SequenceChallenge();
    int Length = 4; // number of digits in the next question
    void Reset() override;
    void Attempt(const std::string& value, const Callback& done) override {
        AttemptComplete(value, m_Answer.size(), done);
    }
};

class MultiplicationChallenge final : public AgeGateChallenge {
public:
    void Reset() override;
    void Attempt(const std::string& value, const Callback& done) override {
        AttemptComplete(value, m_Answer.size(), done);
    }
    static std::string LocalizeNumber(int number);
};

class BirthYearChallenge final : public AgeGateChallenge {
public:
    explicit BirthYearChallenge(const AgeGateViewUI* ui); // null on older panels
    int AdultAge = 14, MaxAge = 114, MinAge = 0;
    bool IsMixedAudience = false; // any age passes, and is saved
    int MaxInputLength() const override { return 4; }
    void Reset() override;
    void Attempt(const std::string& value, const Callback& done) override { AttemptComplete(value, 4, done); }
    bool IsValidResponse(const std::string& input) override;
};

// Asks for an age, which a button or the last digit confirms. There is no second attempt.
class MixedAudienceChallenge final : public AgeGateChallenge {
public:
    int MinAge = 0, MaxAge = 114;
    size_t NbDigits = 0; // after so many digits the age is confirmed; 0: by the button
    bool EnableResetInputButton() const override { return true; }
    bool EnableOkButton() const override { return true; }
    bool ChallengeOnButtonPress() const override { return NbDigits > 0; }
    int MaxInputLength() const override { return 3; }
    void Reset() override;
    void Attempt(const std::string& value, const Callback& done) override;
    bool IsValidResponse(const std::string& input) override { return !input.empty() && input.size() < 4; }
};

// Asks for the application's access code; without one, no answer passes. There is no second attempt.
class AccessCodeChallenge final : public AgeGateChallenge {
public:
    int MaxRetryCount() const override { return 0; }
    void Reset() override;
    void Attempt(const std::string& value, const Callback& done) override;
};

} // namespace PlumoStudios::AgeGates
