#include "shell/gates/challenges.h"

#include "ads/advertisement_helper.h"
#include "core/texts/text.h"
#include "core/time/date_time.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/numbers.h"
#include "engine/objects/random.h"
#include "services/saving/save_manager.h"
#include "shell/gates/access_code.h"
#include "shell/gates/gate_ui.h"
#include "user/age_gate_telemetry.h"

#include <algorithm>
#include <array>

namespace PlumoStudios::AgeGates {

using engine::Random;
using Plumo::Telemetry::AgeGateTelemetry;

AgeGateChallenge::AgeGateChallenge()
    : m_Begin(engine::Clock::Utc()) {}
AgeGateChallenge::~AgeGateChallenge() = default;

void AgeGateChallenge::Attempt(const std::string& value, const Answer& answer) {
    ++m_AttemptsCount;
    eResponse response = eResponse::SUCCESS;
    if (!IsValidResponse(value))
        response = ++m_FailedAttemptsCount < MaxRetryCount() ? eResponse::RETRY : eResponse::FAIL;
    LogAttempt(response);
    if (answer) answer(response);
}

// Half an answer isn't one.
void AgeGateChallenge::AttemptWhole(const std::string& value, size_t length, const Answer& answer) {
    if (length > 0 && value.size() == length) AgeGateChallenge::Attempt(value, answer);
}

void AgeGateChallenge::LogAttempt(eResponse response) {
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::Duration,
                                  std::to_string(int64_t(engine::Clock::Utc()) - int64_t(m_Begin)));
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::Attempts, std::to_string(m_AttemptsCount));
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::AttemptResult,
                                  response == eResponse::SUCCESS ? "Succeed" : "Failed");
    AgeGateTelemetry::AttemptAgeGate();
}

// --- Typed ones

SequenceChallenge::SequenceChallenge() {
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::GateType, "Sequence");
}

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
    return localized.empty() ? std::to_string(number) : localized;
}

void MultiplicationChallenge::Reset() {
    static constexpr std::array FIRST{2, 3, 4, 6, 7, 8, 9};
    static constexpr std::array SECOND{2, 10};
    constexpr int MOST_DRAWS = 200;
    const std::string before = m_Answer;
    int a = 0, b = 0;
    for (int draw = 0; draw < MOST_DRAWS && (draw == 0 || m_Answer == before); ++draw) {
        a = Random::Pick(FIRST);
        b = Random::Pick(SECOND);
        m_Answer = std::to_string(a * b);
    }
    if (Random::Int(0, 2) == 0) std::swap(a, b);
    Prompt = LocalizeNumber(a) + " x " + LocalizeNumber(b) + " = ?";
    Title = GetLocalizedText("AGEGATE_MULTIPLICATION");
}

static int ThisYear() { return Plumo::DateTime::ToDate(Plumo::DateTime::ToLocal(engine::Clock::Utc())).Year; }

static void SaveBirthYear(int year) {
    Plumo::SaveManager::Instance().Save("BIRTHYEAR", year);
    Plumo::Advertisements::AdvertisementHelper::UpdateUnderageStatus();
}

BirthYearChallenge::BirthYearChallenge(const AgeGateViewUI* ui) {
    if (ui && ui->m_ChallengePromptText) ui->m_ChallengePromptText->SetActive(false);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::GateType, "BirthYear");
}

void BirthYearChallenge::Reset() { Title = GetLocalizedText("AGEGATE_YOB"); }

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

void MixedAudienceChallenge::Attempt(const std::string& value, const Answer& answer) {
    int age = 0;
    if (!IsValidResponse(value) || !engine::ReadNumber(value, age)) return;
    const bool isAge = age >= MinAge && age <= MaxAge;
    if (isAge) SaveBirthYear(ThisYear() - age);
    if (answer) answer(isAge ? eResponse::SUCCESS : eResponse::FAIL);
}

// --- The maker's code

void AccessCodeChallenge::Reset() {
    m_AttemptsCount = 1;
    const AccessCodeAgeGate* gate = AccessCodeAgeGate::Instance();
    m_Answer = gate ? gate->AccessCode() : "";
    Title = "Please Enter Access Code";
}

void AccessCodeChallenge::Attempt(const std::string& value, const Answer& answer) {
    constexpr size_t LENGTH = 5;
    AttemptWhole(value, m_Answer.empty() ? LENGTH : m_Answer.size(), answer);
}

// --- Panels of the tapped ones

static void Show(const engine::Ref<engine::SceneObject>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}
template <class T> static void ShowPart(const engine::Ref<T>& part, bool isShown) {
    if (part) part->Self().SetActive(isShown);
}

static void RaiseBackground(const AgeGateViewUI& ui) {
    if (!ui.m_Background) return;
    const engine::Vector2 min = ui.m_Background->AnchorMin(), max = ui.m_Background->AnchorMax();
    ui.m_Background->SetAnchors({min.x, 0.16f}, {max.x, 0.84f});
}

// Those that can be seen, in the keypad's order.
static std::vector<PLUIButton*> ShownButtons(const AgeGateViewUI* ui) {
    std::vector<PLUIButton*> shown;
    if (ui && ui->m_Keypad)
        for (const auto& button : ui->m_Keypad->Buttons())
            if (button && button->Self().IsActive()) shown.push_back(button.Get());
    return shown;
}

// False when there is no picture: anything else than a texture counts as none.
static bool SetPicture(PLUIImage* image, const engine::Table& parameters) {
    const auto picture = parameters["IMAGE_SHAPE_GATE"].Or<std::shared_ptr<engine::Texture>>(nullptr);
    const auto mask = parameters["MASK_SHAPE_GATE"].Or<std::shared_ptr<engine::Texture>>(nullptr);
    if (!image || !picture) return picture != nullptr;
    image->SetTexture(picture);
    const auto& material = image->OwnMaterial();
    if (mask && material->HasProperty("_SrcTex")) material->SetTexture("_SrcTex", mask);
    image->Self().SetActive(true);
    return true;
}

// --- Shapes

std::shared_ptr<AgeGateChallenge> ShapeChallenge::Create(AgeGateViewUI& ui) {
    std::shared_ptr<ShapeChallenge> challenge(new ShapeChallenge(ui));
    challenge->SetupUICommon();
    RaiseBackground(ui);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::GateType, "Shape");
    return challenge;
}

void ShapeChallenge::SetupUICommon() {
    for (const auto& part :
         {m_UI->m_ChallengePromptText, m_UI->m_UserInputField, m_UI->m_KeypadNumbers, m_UI->m_InputLayout})
        Show(part, false);
    Show(m_UI->m_KeypadShapes, true);
    ShowPart(m_UI->m_TopSectionBackground, false);
}

void ShapeChallenge::Reset() {
    static constexpr const char* SHAPES[][2] = {{"TRIANGLE", "Sprites/Triangle"},
                                                {"SQUARE", "Sprites/Square"},
                                                {"CIRCLE", "Sprites/Circle"},
                                                {"HEART", "Sprites/Heart"}};
    static constexpr std::pair<const char*, engine::Color32> COLORS[] = {
        {"WHITE", {255, 255, 255, 255}}, {"GREY", {153, 153, 153, 255}}, {"BLACK", {0, 0, 0, 255}}};
    const auto buttons = ShownButtons(m_UI.Get());
    if (buttons.empty()) return;
    std::vector<size_t> shapes, colors;
    const size_t answer = size_t(Random::Int(0, int(buttons.size())));
    for (size_t i = 0; i < buttons.size(); ++i) {
        // Each shape once, and each colour, before one comes again.
        if (shapes.empty()) shapes = {0, 1, 2, 3}, Random::Shuffle(shapes);
        if (colors.empty()) colors = {0, 1, 2}, Random::Shuffle(colors);
        const auto& shape = SHAPES[shapes.back()];
        const auto& color = COLORS[colors.back()];
        shapes.pop_back();
        colors.pop_back();
        const std::string name = std::string(color.first) + shape[0];
        if (i == answer) {
            m_Answer = name;
            SetLocalizedShapeQuestion(name);
        }
        if (buttons[i]->Text()) buttons[i]->Text()->SetValue(name);
        auto* image = dynamic_cast<engine::Image*>(buttons[i]->TargetGraphic());
        if (!image) continue;
        image->SetSprite(engine::Sprite::LoadResource(shape[1]));
        image->SetColor(ToColor(color.second));
    }
}

void ShapeChallenge::SetLocalizedShapeQuestion(const std::string& colorShape) {
    Title = GetLocalizedText("AGEGATE_SHAPE_" + colorShape);
}

void ShapeChallenge::Attempt(const std::string& value, const Answer& answer) {
    if (!m_Answer.empty() && !value.empty()) AgeGateChallenge::Attempt(value, answer);
}

std::shared_ptr<AgeGateChallenge> ShapeImageChallenge::Create(AgeGateViewUI& ui,
                                                              const engine::Table& parameters) {
    std::shared_ptr<ShapeImageChallenge> challenge(new ShapeImageChallenge(ui));
    challenge->SetupUICommon();
    challenge->TopTitle = GetLocalizedText("AGEGATE_SHAPE_TITLE");
    challenge->MiddleTitle = GetLocalizedText("AGEGATE_SHAPE_TITLE_2");
    challenge->m_MessageDisplayDelayDuration = parameters["MESSAGE_DISPLAY_DELAY_DURATION"].Or(-1.0f);
    ShowPart(ui.m_TitleBackground, false);
    SetPicture(ui.m_AppImage.Get(), parameters);
    ShowPart(ui.m_KeypadBackground, true);
    if (ui.m_BackgroundGrayscaleImage)
        PlumoUI::PLUIStyleResource::SetColor(ui.m_BackgroundGrayscaleImage->OwnMaterial().get(),
                                             "_GrayscaleBaseColor", {});
    const auto* style = PlumoUI::PLUIStyle::Style();
    if (ui.m_KeypadBackground && style)
        PlumoUI::PLUIStyleResource::SetColor(ui.m_KeypadBackground->OwnMaterial().get(),
                                             "_GrayscaleBaseColor",
                                             ToColor(style->GrayscaleColors().BaseColor));
    if (ui.m_Labels) {
        PLUIText* title = ui.m_Labels->Find(IAgeGateLabels::eLabel::TITLE);
        PLUIText* topTitle = ui.m_Labels->Find(IAgeGateLabels::eLabel::TOP_TITLE);
        if (title) title->SetStyle(engine::eFontStyle::BOLD);
        if (topTitle && ui.m_LeavingAppDisclaimerText)
            ui.m_LeavingAppDisclaimerText->SetColor(topTitle->GetColor());
    }
    ui.SetShowLeavingAppDisclaimer(true);
    if (ui.m_CloseButtonGraphic) ui.m_CloseButtonGraphic->SetAnchoredPosition({-25, -25});
    return challenge;
}

void ShapeImageChallenge::SetLocalizedShapeQuestion(const std::string& colorShape) {
    Title = GetLocalizedText("AGEGATE_SHAPE_" + colorShape + "_2");
}

// --- T-shirts

ExitGateChallenge::ExitGateChallenge(AgeGateViewUI& ui, std::vector<std::string> images)
    : m_UI(&ui) {
    static constexpr std::string_view KNOWN[] = {"APPLE", "CLOUD",    "FLOWER", "HEART", "HOUSE",
                                                 "LEAF",  "AIRPLANE", "STAR",   "SUN"};
    for (const std::string& image : images) {
        const std::string name = Plumo::ToUpper(image);
        if (std::ranges::find(KNOWN, name) == std::end(KNOWN))
            engine::Log::Warning("no picture for a T-shirt: " + image);
        else if (std::ranges::find(m_Images, name) == m_Images.end())
            m_Images.push_back(name);
    }
}

std::shared_ptr<AgeGateChallenge> ExitGateChallenge::Create(AgeGateViewUI& ui,
                                                            std::vector<std::string> images) {
    std::shared_ptr<ExitGateChallenge> challenge(new ExitGateChallenge(ui, std::move(images)));
    challenge->SetupUICommon();
    RaiseBackground(ui);
    return challenge;
}

void ExitGateChallenge::SetupUICommon() {
    ShowPart(m_UI->m_BackgroundGrayscaleImage, false);
    m_UI->SetShowCloseButton(false);
    for (const auto& part :
         {m_UI->m_ChallengePromptText, m_UI->m_UserInputField, m_UI->m_KeypadNumbers, m_UI->m_InputLayout})
        Show(part, false);
    Show(m_UI->m_KeypadTShirt, true);
    Show(m_UI->m_ExitGateContent, true);
    ShowPart(m_UI->m_TopSectionBackground, false);
}

void ExitGateChallenge::Reset() {
    const auto buttons = ShownButtons(m_UI.Get());
    if (buttons.empty() || m_Images.empty()) return;
    std::vector<std::string> images = m_Images;
    Random::Shuffle(images);
    const size_t answer = size_t(Random::Int(0, int(std::min(buttons.size(), images.size()))));
    m_ImagesShown.clear();
    for (size_t i = 0; i < buttons.size(); ++i) {
        const std::string& name = images[std::min(i, images.size() - 1)]; // the last one repeats
        if (i == answer) {
            m_Answer = name;
            SetLocalizedChallengeGraphicQuestion(name);
        }
        if (buttons[i]->Text()) buttons[i]->Text()->SetValue(name);
        auto* shirt = buttons[i]->FindInChildren<ExitGateShirtGraphic>(true);
        if (!shirt) continue;
        shirt->SetSprite(engine::Sprite::LoadResource("Sprites/ExitGate/" + name));
        m_ImagesShown += (m_ImagesShown.empty() ? "" : ",") + name;
    }
    const auto tell = [](const char* key, const std::string& value) {
        AgeGateTelemetry::AddProperty(key, value);
    };
    if (m_AttemptsCount == 0) {
        tell(AgeGateTelemetry::FirstAttemptCorrectAnswer, m_Answer);
        tell(AgeGateTelemetry::FirstAttemptImagesShown, m_ImagesShown);
        tell(AgeGateTelemetry::SecondAttemptCorrectAnswer, "NoAttempt");
        tell(AgeGateTelemetry::SecondAttemptImagesShown, "NoAttempt");
    } else if (m_AttemptsCount == 1) {
        tell(AgeGateTelemetry::SecondAttemptCorrectAnswer, m_Answer);
        tell(AgeGateTelemetry::SecondAttemptImagesShown, m_ImagesShown);
    }
}

void ExitGateChallenge::SetLocalizedChallengeGraphicQuestion(const std::string& graphic) {
    Title = GetLocalizedText("AGEGATE_TSHIRT_" + graphic);
}

void ExitGateChallenge::Attempt(const std::string& value, const Answer& answer) {
    if (m_Answer.empty() || value.empty()) return;
    if (!m_ImagesShown.empty()) AgeGateTelemetry::AddProperty(AgeGateTelemetry::ImageAttempts, m_ImagesShown);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::CorrectImage, m_Answer);
    AgeGateChallenge::Attempt(value, answer);
}

bool ExitGateChallenge::IsValidResponse(const std::string& input) {
    if (input != m_Answer && m_UI) m_UI->DoFailFeedback();
    for (const PLUIButton* button : ShownButtons(m_UI.Get()))
        if (auto* shirt = button->FindInChildren<ExitGateShirtGraphic>(true)) shirt->SetAlpha(0.3f);
    return input == m_Answer;
}

static void ChangeLayers(AgeGateViewUI& ui, const std::string& layer) {
    const int index = engine::Layers::Index(layer);
    if (index < 0)
        engine::Log::Error("\"" + layer +
                           "\" can't be found at the correct position in your list of layers. Please add it "
                           "at position 31.");
    else
        ui.Self().SetLayer(index, true);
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
    if (parameters.Contains("EXTERNAL_URL")) {
        ui.HideExitGateAppImage();
        challenge->m_TapAction = GetLocalizedText("AGEGATE_TOCONTINUE");
    }
    ShowPart(ui.m_TitleBackground, false);
    ui.SetShowLeavingAppDisclaimer(false);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::GateType, "Images");
    return challenge;
}

void ExitGateImageChallenge::SetLocalizedChallengeGraphicQuestion(const std::string& graphic) {
    if (m_TapAction.empty()) m_TapAction = GetLocalizedText("EXIT_GATE_TO_DOWNLOAD");
    if (!m_UI || !m_UI->m_ExitGateTitleText) return;
    m_UI->m_ExitGateTitleText->SetText(m_TapAction, m_AppName, GetLocalizedText("EXIT_GATE_TAP_THE_BLURB"),
                                       GetLocalizedText("EXIT_GATE_WITH") +
                                           GetLocalizedText("EXIT_GATE_" + graphic));
    m_UI->m_ExitGateTitleText->Self().SetActive(true);
}

} // namespace PlumoStudios::AgeGates
