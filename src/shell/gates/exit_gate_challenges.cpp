/*
 * Builds the T-shirt question and checks the tap. The constructor prepares the list of pictures,
 * Create arranges the panel, and Reset deals shuffled pictures to the visible buttons and picks
 * the right one. Attempt records the shown pictures before the base class judges and logs the
 * answer. The image variant reuses this and replaces the wording and parts of the panel, using the
 * caller's parameters.
 */
#include "shell/gates/exit_gate_challenges.h"

#include "core/texts/text.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "user/age_gate_telemetry.h"

#include <algorithm>

namespace PlumoStudios::AgeGates {

using engine::Random;
using Plumo::Telemetry::AgeGateTelemetry;

// Turns the given names into a list of distinct, known pictures in upper case. For example, star,
// Star and CAT leave STAR, which is then filled up with APPLE, CLOUD and FLOWER to reach four.
ExitGateChallenge::ExitGateChallenge(AgeGateViewUI& ui, std::vector<std::string> images)
    : TappedChallenge(ui) {
    static constexpr std::string_view IMAGES[] = {"APPLE", "CLOUD",    "FLOWER", "HEART", "HOUSE",
                                                  "LEAF",  "AIRPLANE", "STAR",   "SUN"};
    for (const std::string& image : images) {
        const std::string name = Plumo::ToUpper(image);
        if (std::ranges::find(IMAGES, name) == std::end(IMAGES))
            engine::Log::Warning("unknown picture for a T-shirt: " + image);
        else if (std::ranges::find(m_Images, name) == m_Images.end())
            m_Images.push_back(name);
    }
    constexpr size_t MIN_IMAGES = 4; // with fewer, several shirts would be right
    for (const std::string_view name : IMAGES)
        if (m_Images.size() < MIN_IMAGES && std::ranges::find(m_Images, name) == m_Images.end())
            m_Images.emplace_back(name);
}

std::shared_ptr<AgeGateChallenge> ExitGateChallenge::Create(AgeGateViewUI& ui,
                                                            std::vector<std::string> images) {
    // The constructor is protected, so std::make_shared can't call it.
    std::shared_ptr<ExitGateChallenge> challenge(new ExitGateChallenge(ui, std::move(images)));
    challenge->SetupUICommon();
    challenge->RaiseBackground();
    return challenge;
}

void ExitGateChallenge::SetupUICommon() {
    SetActive(m_UI->m_BackgroundGrayscaleImage, false);
    m_UI->SetShowCloseButton(false);
    ShowKeys(m_UI->m_KeypadTShirt);
    SetActive(m_UI->m_ExitGateContent, true);
}

void ExitGateChallenge::Reset() {
    const auto buttons = VisibleButtons();
    // Leaves the former question in place if there is nothing to show a new one with.
    if (buttons.empty() || m_Images.empty()) return;
    std::vector<std::string> images = m_Images;
    Random::Shuffle(images);
    // Drawn below the smaller count, so that the right index has both a button and a picture: 6
    // buttons and 4 pictures give 0 to 3.
    const size_t answer = size_t(Random::Int(0, int(std::min(buttons.size(), images.size()))));
    m_ImagesShown.clear();
    for (size_t i = 0; i < buttons.size(); ++i) {
        const std::string& name = images[std::min(i, images.size() - 1)]; // the last one repeats
        if (i == answer) {
            m_Answer = name;
            SetLocalizedChallengeGraphicQuestion(name);
        }
        // The text carries the same upper-case name as m_Answer, the form in which IsValidResponse
        // compares an input.
        if (buttons[i]->Text()) buttons[i]->Text()->SetValue(name);
        auto* shirt = buttons[i]->FindInChildren<ExitGateShirtGraphic>(true);
        if (!shirt) continue;
        shirt->SetSprite(engine::Sprite::LoadResource("Sprites/ExitGate/" + name));
        m_ImagesShown += (m_ImagesShown.empty() ? "" : ",") + name;
    }
    const auto addProperty = [](const char* key, const std::string& value) {
        AgeGateTelemetry::AddProperty(key, value);
    };
    // m_AttemptsCount is 0 for the first question and 1 after one answer. The NoAttempt values
    // stand until a second question overwrites them, so a gate passed at once still reports them.
    if (m_AttemptsCount == 0) {
        addProperty(AgeGateTelemetry::FirstAttemptCorrectAnswer, m_Answer);
        addProperty(AgeGateTelemetry::FirstAttemptImagesShown, m_ImagesShown);
        addProperty(AgeGateTelemetry::SecondAttemptCorrectAnswer, "NoAttempt");
        addProperty(AgeGateTelemetry::SecondAttemptImagesShown, "NoAttempt");
    } else if (m_AttemptsCount == 1) {
        addProperty(AgeGateTelemetry::SecondAttemptCorrectAnswer, m_Answer);
        addProperty(AgeGateTelemetry::SecondAttemptImagesShown, m_ImagesShown);
    }
}

void ExitGateChallenge::SetLocalizedChallengeGraphicQuestion(const std::string& graphic) {
    Title = GetLocalizedText("AGEGATE_TSHIRT_" + graphic);
}

// Repeats the guard of TappedChallenge so that an ignored tap sets no properties. They must be set
// before the base call, which logs the attempt.
void ExitGateChallenge::Attempt(const std::string& value, const Callback& done) {
    if (m_Answer.empty() || value.empty()) return;
    if (!m_ImagesShown.empty()) AgeGateTelemetry::AddProperty(AgeGateTelemetry::ImageAttempts, m_ImagesShown);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::CorrectImage, m_Answer);
    AgeGateChallenge::Attempt(value, done);
}

// Has visible effects besides its result: a wrong answer starts the fail feedback, and the visible
// shirts are set to an alpha of 0.3 whether it was right or wrong. Call it once per attempt.
bool ExitGateChallenge::IsValidResponse(const std::string& input) {
    if (input != m_Answer && m_UI) m_UI->DoFailFeedback();
    for (const PLUIButton* button : VisibleButtons())
        if (auto* shirt = button->FindInChildren<ExitGateShirtGraphic>(true)) shirt->SetAlpha(0.3f);
    return input == m_Answer;
}

static void ChangeLayers(AgeGateViewUI& ui, const std::string& layer) {
    const int index = engine::Layers::Index(layer);
    // An unknown layer is logged and leaves the panel on its present one.
    if (index < 0)
        engine::Log::Error("\"" + layer +
                           "\" can't be found at the correct position in your list of layers. Please add it "
                           "at position 31.");
    else
        ui.Owner().SetLayer(index, true);
}

std::shared_ptr<AgeGateChallenge> ExitGateImageChallenge::Create(AgeGateViewUI& ui,
                                                                 std::vector<std::string> images,
                                                                 const engine::Table& parameters) {
    std::shared_ptr<ExitGateImageChallenge> challenge(new ExitGateImageChallenge(ui, std::move(images)));
    challenge->m_AppName = parameters["APP_NAME"].Or<std::string>("");
    challenge->m_MessageDisplayDelayDuration = parameters["MESSAGE_DISPLAY_DELAY_DURATION"].Or(-1.0f);
    if (parameters["ShouldChangeLayer"].Or(false)) ChangeLayers(ui, "PlumoNetworkHub");
    challenge->SetupUICommon();
    if (!SetPicture(ui.m_ExitGateAppImage.Get(), parameters)) ui.ShowEmptyExitGateAppImage();
    // Comes after SetPicture so that a web link hides whatever was set above. Filling m_TapAction
    // here also keeps the download wording from being put in later.
    if (parameters.Contains("EXTERNAL_URL")) {
        ui.HideExitGateAppImage();
        challenge->m_TapAction = GetLocalizedText("AGEGATE_TOCONTINUE");
    }
    SetActive(ui.m_TitleBackground, false);
    ui.SetShowLeavingAppDisclaimer(false);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::GateType, "Images");
    return challenge;
}

void ExitGateImageChallenge::SetLocalizedChallengeGraphicQuestion(const std::string& graphic) {
    // Runs from Reset for a new question; the wording is looked up once and then kept. Title stays
    // untouched, as the sentence goes straight to the panel's own text.
    if (m_TapAction.empty()) m_TapAction = GetLocalizedText("EXIT_GATE_TO_DOWNLOAD");
    if (!m_UI || !m_UI->m_ExitGateTitleText) return;
    m_UI->m_ExitGateTitleText->SetText(m_TapAction, m_AppName, GetLocalizedText("EXIT_GATE_TAP_THE_BLURB"),
                                       GetLocalizedText("EXIT_GATE_WITH") +
                                           GetLocalizedText("EXIT_GATE_" + graphic));
    m_UI->m_ExitGateTitleText->Owner().SetActive(true);
}

} // namespace PlumoStudios::AgeGates
