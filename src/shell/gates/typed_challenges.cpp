/*
 * Asks questions that are answered with digits: a row of spoken numbers, a product, a birth year,
 * an age or an access code. Reset prepares the texts and, where there is one right answer,
 * m_Answer; Attempt then judges the input, so Reset has to come first. The two questions about age
 * have no stored answer and test a range instead. They can save a birth year, which also refreshes
 * the advertising status.
 */
#include "shell/gates/typed_challenges.h"

#include "ads/advertisement_helper.h"
#include "core/time/date_time.h"
#include "engine/objects/clock.h"
#include "engine/objects/numbers.h"
#include "engine/objects/random.h"
#include "services/saving/save_manager.h"
#include "shell/gates/access_code.h"
#include "user/age_gate_telemetry.h"

#include <array>

namespace PlumoStudios::AgeGates {

using engine::Random;
using Plumo::Telemetry::AgeGateTelemetry;

SequenceChallenge::SequenceChallenge() {
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::GateType, "Sequence");
}

// Digits may repeat. Drawing 3, 9, 0 and 4 gives the answer "3904" and a prompt of four localised
// words. As a digit adds one character, the answer's size is the number of digits to type.
void SequenceChallenge::Reset() {
    m_Answer.clear();
    Prompt.clear();
    for (int i = 0; i < Length; ++i) {
        const std::string digit = std::to_string(Random::Int(0, 10));
        m_Answer += digit;
        Prompt += (i ? ", " : "") + GetLocalizedText("AGEGATE_" + digit);
    }
    Title = GetLocalizedText("AGEGATE_NUMBERS");
}

std::string MultiplicationChallenge::LocalizeNumber(int number) {
    std::string localized;
    for (const char digit : std::to_string(number))
        localized += GetLocalizedText(std::string("AGEGATE_DIGIT_") + digit, "");
    // The plain number appears when no digit has a localised text.
    return localized.empty() ? std::to_string(number) : localized;
}

void MultiplicationChallenge::Reset() {
    static constexpr std::array FIRST{2, 3, 4, 6, 7, 8, 9};
    static constexpr std::array SECOND{2, 10};
    constexpr int MAX_DRAWS = 200;
    const std::string before = m_Answer;
    int a = 0, b = 0;
    // Draws again while the product equals the previous answer, with a limit so that the loop
    // ends. The 14 pairs have 14 different products, so a new answer also means a new question.
    for (int draw = 0; draw < MAX_DRAWS && (draw == 0 || m_Answer == before); ++draw) {
        a = Random::Pick(FIRST);
        b = Random::Pick(SECOND);
        m_Answer = std::to_string(a * b);
    }
    // Swapping the factors after the product is stored changes the prompt, "10 x 7" for "7 x 10",
    // but not the answer.
    if (Random::Int(0, 2) == 0) std::swap(a, b);
    Prompt = LocalizeNumber(a) + " x " + LocalizeNumber(b) + " = ?";
    Title = GetLocalizedText("AGEGATE_MULTIPLICATION");
}

static int ThisYear() { return Plumo::DateTime::ToDate(Plumo::DateTime::ToLocal(engine::Clock::Utc())).Year; }

// The update receives no year, so the year is stored before it runs.
static void SaveBirthYear(int year) {
    Plumo::SaveManager::Instance().Save("BIRTHYEAR", year);
    Plumo::Advertisements::AdvertisementHelper::UpdateUnderageStatus();
}

BirthYearChallenge::BirthYearChallenge(const AgeGateViewUI* ui) {
    if (ui) SetActive(ui->m_ChallengePromptText, false);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::GateType, "BirthYear");
}

void BirthYearChallenge::Reset() { Title = GetLocalizedText("AGEGATE_YOB"); }

// Compares calendar years, not birthdays. If this is 2024 and AdultAge is 14, 2010 passes and 2011
// fails; 1910 gives 114 and still passes. For a mixed audience this test also saves the year, so
// calling it has a side effect.
bool BirthYearChallenge::IsValidResponse(const std::string& input) {
    int year = 0;
    if (!engine::ReadNumber(input, year)) return false;
    const int age = ThisYear() - year;
    if (age > MaxAge || age < (IsMixedAudience ? MinAge : AdultAge)) return false;
    if (IsMixedAudience) SaveBirthYear(year);
    return true;
}

void MixedAudienceChallenge::Reset() {
    Title = GetLocalizedText("AGEGATE_DISABLE_ADS");
    Prompt = GetLocalizedText("AGEGATE_AGE");
}

void MixedAudienceChallenge::Attempt(const std::string& value, const Callback& done) {
    int age = 0;
    // Input that is too short or unreadable returns without calling done, so typing can go on.
    if (!IsValidResponse(value) || value.size() < NbDigits || !engine::ReadNumber(value, age)) return;
    const bool isAge = age >= MinAge && age <= MaxAge;
    // Saved before done runs, so the callback finds the year in place. An age of 30 in 2024 is
    // stored as 1994; an age out of range saves nothing.
    if (isAge) SaveBirthYear(ThisYear() - age);
    if (done) done(isAge ? eResponse::SUCCESS : eResponse::FAIL);
}

// --- The access code

void AccessCodeChallenge::Reset() {
    m_AttemptsCount = 1;
    const AccessCodeAgeGate* gate = AccessCodeAgeGate::Instance();
    m_Answer = gate ? gate->AccessCode() : "";
    Title = "Please Enter Access Code";
}

void AccessCodeChallenge::Attempt(const std::string& value, const Callback& done) {
    constexpr size_t LENGTH = 5;
    // Without a code the length passed on is 5 instead of 0.
    AttemptComplete(value, m_Answer.empty() ? LENGTH : m_Answer.size(), done);
}

} // namespace PlumoStudios::AgeGates
