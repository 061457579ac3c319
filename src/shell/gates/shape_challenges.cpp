/*
 * Builds questions in which one of several coloured shapes has to be tapped. The two Create
 * functions prepare the panel and report the gate type, but draw no question; that is left to
 * Reset. Reset deals a shape and a colour to the visible buttons, takes one button as the answer
 * and hands its name to the virtual SetLocalizedShapeQuestion. The variant with a picture
 * therefore changes the panel and the wording, while the drawing of shapes is shared.
 */
#include "shell/gates/shape_challenges.h"

#include "engine/objects/random.h"
#include "user/age_gate_telemetry.h"

namespace PlumoStudios::AgeGates {

using engine::Random;
using Plumo::Telemetry::AgeGateTelemetry;

std::shared_ptr<AgeGateChallenge> ShapeChallenge::Create(AgeGateViewUI& ui) {
    std::shared_ptr<ShapeChallenge> challenge(new ShapeChallenge(ui));
    challenge->ShowKeys(ui.m_KeypadShapes);
    challenge->RaiseBackground();
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::GateType, "Shape");
    return challenge;
}

void ShapeChallenge::Reset() {
    // The first text becomes part of the name and of the localisation key, the second is the
    // sprite's resource path. Reset reaches the rows by the indices it shuffles, so a new row
    // needs its index there as well.
    static constexpr const char* SHAPES[][2] = {{"TRIANGLE", "Sprites/Triangle"},
                                                {"SQUARE", "Sprites/Square"},
                                                {"CIRCLE", "Sprites/Circle"},
                                                {"HEART", "Sprites/Heart"}};
    static constexpr std::pair<const char*, engine::Color32> COLORS[] = {
        {"WHITE", {255, 255, 255, 255}}, {"GREY", {153, 153, 153, 255}}, {"BLACK", {0, 0, 0, 255}}};
    const auto buttons = VisibleButtons();
    // Without a visible button the previous title and answer stay, and no index is drawn from an
    // empty range.
    if (buttons.empty()) return;
    std::vector<size_t> shapes, colors;
    // The upper bound is exclusive: with 6 buttons the answer is one of 0 to 5.
    const size_t answer = size_t(Random::Int(0, int(buttons.size())));
    for (size_t i = 0; i < buttons.size(); ++i) {
        // Uses each shape and each colour once before any is repeated.
        if (shapes.empty()) {
            // Indices are taken from the back. Buttons 0 to 3 get four different shapes and button
            // 4 starts a new shuffle, while the colours already start again at button 3.
            shapes = {0, 1, 2, 3};
            Random::Shuffle(shapes);
        }
        if (colors.empty()) {
            colors = {0, 1, 2};
            Random::Shuffle(colors);
        }
        const auto& shape = SHAPES[shapes.back()];
        const auto& color = COLORS[colors.back()];
        shapes.pop_back();
        colors.pop_back();
        // "GREY" and "HEART" give "GREYHEART", which serves as the button's text, as the answer
        // and as the end of the localisation key, so the three must stay the same string.
        const std::string name = std::string(color.first) + shape[0];
        if (i == answer) {
            m_Answer = name;
            SetLocalizedShapeQuestion(name);
        }
        if (buttons[i]->Text()) buttons[i]->Text()->SetValue(name);
        auto* image = dynamic_cast<engine::Image*>(buttons[i]->TargetGraphic());
        // The text and the answer are set by now, so a button without an image still takes part in
        // the question.
        if (!image) continue;
        image->SetSprite(engine::Sprite::LoadResource(shape[1]));
        image->SetColor(ToColor(color.second));
    }
}

void ShapeChallenge::SetLocalizedShapeQuestion(const std::string& colorShape) {
    Title = GetLocalizedText("AGEGATE_SHAPE_" + colorShape);
}

std::shared_ptr<AgeGateChallenge> ShapeImageChallenge::Create(AgeGateViewUI& ui,
                                                              const engine::Table& parameters) {
    std::shared_ptr<ShapeImageChallenge> challenge(new ShapeImageChallenge(ui));
    challenge->ShowKeys(ui.m_KeypadShapes);
    challenge->TopTitle = GetLocalizedText("AGEGATE_SHAPE_TITLE");
    challenge->MiddleTitle = GetLocalizedText("AGEGATE_SHAPE_TITLE_2");
    // A table without this entry gives -1.
    challenge->m_MessageDisplayDelayDuration = parameters["MESSAGE_DISPLAY_DELAY_DURATION"].Or(-1.0f);
    SetActive(ui.m_TitleBackground, false);
    SetPicture(ui.m_AppImage.Get(), parameters);
    SetActive(ui.m_KeypadBackground, true);
    if (ui.m_BackgroundGrayscaleImage)
        PlumoUI::PLUIStyleResource::SetColor(ui.m_BackgroundGrayscaleImage->OwnMaterial().get(),
                                             "_GrayscaleBaseColor", {});
    const auto* style = PlumoUI::PLUIStyle::Style();
    // Without a style the material keeps the colour it has.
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
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::GateType, "Shape");
    return challenge;
}

void ShapeImageChallenge::SetLocalizedShapeQuestion(const std::string& colorShape) {
    // The suffix selects a second set of texts: "GREYHEART" is looked up as
    // "AGEGATE_SHAPE_GREYHEART_2".
    Title = GetLocalizedText("AGEGATE_SHAPE_" + colorShape + "_2");
}

} // namespace PlumoStudios::AgeGates
