/*
 * Judges answers to a gate's question and reports them to telemetry. Attempt counts the answer,
 * asks the virtual IsValidResponse, logs, and then hands the response to the callback.
 * TappedChallenge puts a check in front of this and arranges the panel for answers that are
 * pictures. The default check compares with m_Answer, so a question needs one before an answer can
 * be right.
 */
#include "shell/gates/challenges.h"

#include "engine/objects/clock.h"
#include "user/age_gate_telemetry.h"

namespace PlumoStudios::AgeGates {

using Plumo::Telemetry::AgeGateTelemetry;

AgeGateChallenge::AgeGateChallenge()
    : m_StartTime(engine::Clock::Utc()) {}
AgeGateChallenge::~AgeGateChallenge() = default;

void AgeGateChallenge::Attempt(const std::string& value, const Callback& done) {
    ++m_AttemptsCount;
    eResponse response = eResponse::SUCCESS;
    // With a limit of 2, the first wrong answer gives 1 < 2, so RETRY, and the second 2 < 2, so
    // FAIL. A right answer leaves the failure count alone.
    if (!IsValidResponse(value))
        response = ++m_FailedAttemptsCount < MaxRetryCount() ? eResponse::RETRY : eResponse::FAIL;
    // Logged before the callback, which may ask a new question and so change the telemetry
    // properties.
    LogAttempt(response);
    if (done) done(response);
}

// Ignores incomplete answers.
void AgeGateChallenge::AttemptComplete(const std::string& value, size_t length, const Callback& done) {
    // The qualified name bypasses the virtual call, so an override of Attempt can use this method
    // without calling itself endlessly.
    if (length > 0 && value.size() == length) AgeGateChallenge::Attempt(value, done);
}

void AgeGateChallenge::LogAttempt(eResponse response) {
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::Duration,
                                  std::to_string(int64_t(engine::Clock::Utc()) - int64_t(m_StartTime)));
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::Attempts, std::to_string(m_AttemptsCount));
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::AttemptResult,
                                  response == eResponse::SUCCESS ? "Succeed" : "Failed");
    AgeGateTelemetry::AttemptAgeGate();
}

// --- Tapped answers

void TappedChallenge::Attempt(const std::string& value, const Callback& done) {
    // A tap before an answer has been set is dropped without counting as a failure.
    if (!m_Answer.empty() && !value.empty()) AgeGateChallenge::Attempt(value, done);
}

void TappedChallenge::ShowKeys(const engine::Ref<engine::SceneObject>& keys) const {
    for (const auto& part :
         {m_UI->m_ChallengePromptText, m_UI->m_UserInputField, m_UI->m_KeypadNumbers, m_UI->m_InputLayout})
        SetActive(part, false);
    SetActive(keys, true);
    SetActive(m_UI->m_TopSectionBackground, false);
}

void TappedChallenge::RaiseBackground() const {
    if (!m_UI->m_Background) return;
    const engine::Vector2 min = m_UI->m_Background->AnchorMin(), max = m_UI->m_Background->AnchorMax();
    m_UI->m_Background->SetAnchors({min.x, 0.16f}, {max.x, 0.84f});
}

std::vector<PLUIButton*> TappedChallenge::VisibleButtons() const {
    std::vector<PLUIButton*> shown;
    if (m_UI && m_UI->m_Keypad)
        for (const auto& button : m_UI->m_Keypad->Buttons())
            if (button && button->Owner().IsActive()) shown.push_back(button.Get());
    return shown;
}

// The result tells whether there is a picture, not whether it was shown: a null image with a
// picture still gives true.
bool TappedChallenge::SetPicture(PLUIImage* image, const engine::Table& parameters) {
    const auto picture = parameters["IMAGE_SHAPE_GATE"].Or<std::shared_ptr<engine::Texture>>(nullptr);
    const auto mask = parameters["MASK_SHAPE_GATE"].Or<std::shared_ptr<engine::Texture>>(nullptr);
    if (!image || !picture) return picture != nullptr;
    image->SetTexture(picture);
    const auto& material = image->OwnMaterial();
    if (mask && material->HasProperty("_SrcTex")) material->SetTexture("_SrcTex", mask);
    image->Owner().SetActive(true);
    return true;
}

} // namespace PlumoStudios::AgeGates
