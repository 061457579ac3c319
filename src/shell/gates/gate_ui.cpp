/*
 * Implements the canvas panel of a gate, between the scene's controls and the code that runs the
 * challenge. Taps arrive as Released events of the buttons; the keypad and the panel listen to
 * them only between OnEnable and OnDisable and pass them on as events of their interfaces. In the
 * other direction, the setters show, hide or fill the controls. The Describe methods tie the
 * members to the names under which a scene assigns them, and since a scene may leave controls out,
 * the code checks references before it uses them.
 */
#include "shell/gates/gate_ui.h"

#include "core/texts/text.h"
#include "engine/animation/tween.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/layout_element.h"
#include "media/audio_manager.h"

namespace PlumoStudios::AgeGates {

REGISTER_TYPE(AgeGateKeypadButton)
REGISTER_TYPE(AgeGateKeypad)
REGISTER_TYPE(AgeGateLabels)
REGISTER_TYPE(ExitGateTitleText)
REGISTER_TYPE(ExitGateShirtGraphic)
REGISTER_TYPE(AgeGateViewUI)

// --- Keypad

void AgeGateKeypadButton::Describe(engine::Type<AgeGateKeypadButton>& type) {
    // The string is the name that scene data uses for the field, so it has to stay in step with
    // the scenes, even if the member is renamed.
    type.Inherits<PLUIButton>();
    type.Field("m_ButtonNumber", &AgeGateKeypadButton::m_ButtonNumber);
}

void AgeGateKeypad::Describe(engine::Type<AgeGateKeypad>& type) {
    type.Inherits<Component>();
    type.Field("m_Buttons", &AgeGateKeypad::m_Buttons);
    type.Field("m_ButtonDigitTexts", &AgeGateKeypad::m_ButtonDigitTexts);
    type.Field("m_ResetInputButton", &AgeGateKeypad::m_ResetInputButton);
    type.Field("m_OKButton", &AgeGateKeypad::m_OKButton);
}

// Locks or unlocks the whole keypad, with OK and reset. It doesn't change which buttons are
// visible; that is up to the two methods below.
void AgeGateKeypad::SetIsInteractable(bool isInteractable) {
    for (const auto& button : m_Buttons)
        if (button) button->SetInteractable(isInteractable);
    for (const auto& button : {m_OKButton, m_ResetInputButton})
        if (button) button->SetInteractable(isInteractable);
}

void AgeGateKeypad::SetEnableOkButton(bool isEnabled) { SetActive(m_OKButton, isEnabled); }
void AgeGateKeypad::SetEnableResetInputButton(bool isEnabled) { SetActive(m_ResetInputButton, isEnabled); }

// Connects or disconnects with the same pairs of object and method, so that OnDisable removes
// exactly what OnEnable added. A new kind of button has to be added here to be heard.
void AgeGateKeypad::ListenToButtons(bool isListening) {
    const auto listen = [&](const engine::Ref<PLUIButton>& button, auto method) {
        if (button) button->Released.Listen(isListening, {this, method});
    };
    for (const auto& button : m_Buttons) listen(button, &AgeGateKeypad::OnKeyReleased);
    listen(m_OKButton, &AgeGateKeypad::OnOkReleased);
    listen(m_ResetInputButton, &AgeGateKeypad::OnResetReleased);
}

// A digit key sends its number as the value and its text as the label: key 7 sends "7" and
// whatever is written on it. Another key, such as a shape, has no number, so its text becomes the
// value and the label stays empty. A key without a text sends an empty string in its place.
void AgeGateKeypad::OnKeyReleased(IPLUIButton& released) {
    const auto& button = dynamic_cast<PLUIButton&>(released);
    const std::string label = button.Text() ? button.Text()->Value() : "";
    if (const auto* digit = dynamic_cast<const AgeGateKeypadButton*>(&button))
        ButtonReleased(std::to_string(digit->ButtonNumber()), label);
    else
        ButtonReleased(label, "");
}

// buttonId is a position in m_Buttons, not the digit on the key. A negative or too large position,
// or an empty slot, does nothing.
void AgeGateKeypad::PressButton(int buttonId) {
    using engine::Control, engine::EventSystem, engine::Pointer;
    PLUIButton* button =
        buttonId >= 0 && size_t(buttonId) < m_Buttons.size() ? m_Buttons[size_t(buttonId)].Get() : nullptr;
    if (!button) return;
    // Selecting the button is optional: without a current event system the tap still goes through.
    if (EventSystem* events = EventSystem::Current()) events->Select(button);
    const Pointer pointer;
    // The order is that of a real pointer, which enters, presses and lets go, so the button runs
    // through its usual handlers.
    for (const auto call : {&Control::OnPointerEnter, &Control::OnPointerDown, &Control::OnPointerUp})
        EventSystem::Send<const Pointer&>(*button, call, pointer);
}

// --- Labels

void AgeGateLabels::Describe(engine::Type<AgeGateLabels>& type) {
    type.Inherits<Component>();
    // The template numbers are the positions in eLabel: 0 is CHALLENGE_PROMPT and 5 is USER_INPUT.
    // SetLabel finds a text by the same position, so reordering the enum without these lines would
    // send texts to the wrong labels. They are properties because the texts are elements of one
    // array, not members of their own.
    type.Property("m_ChallengePromptText", &AgeGateLabels::Get<0>, &AgeGateLabels::Set<0>);
    type.Property("m_TitleText", &AgeGateLabels::Get<1>, &AgeGateLabels::Set<1>);
    type.Property("m_TopTitleText", &AgeGateLabels::Get<2>, &AgeGateLabels::Set<2>);
    type.Property("m_MiddleTitleText", &AgeGateLabels::Get<3>, &AgeGateLabels::Set<3>);
    type.Property("m_BottomTitleText", &AgeGateLabels::Get<4>, &AgeGateLabels::Set<4>);
    type.Property("m_UserInputText", &AgeGateLabels::Get<5>, &AgeGateLabels::Set<5>);
}

// A label that the scene lacks is skipped. An empty value hides the label and also clears it, so
// no old text is left when it is shown again.
void AgeGateLabels::SetLabel(eLabel label, const std::string& value) {
    PLUIText* text = Find(label);
    if (!text) return;
    text->Owner().SetActive(!value.empty());
    text->SetValue(value);
}

void ExitGateTitleText::Describe(engine::Type<ExitGateTitleText>& type) {
    type.Inherits<Component>();
    type.Field("m_FirstPartText", &ExitGateTitleText::m_FirstPartText);
    type.Field("m_AppName", &ExitGateTitleText::m_AppName);
    type.Field("m_MiddlePart", &ExitGateTitleText::m_MiddlePart);
    type.Field("m_EndPart", &ExitGateTitleText::m_EndPart);
}

void ExitGateTitleText::SetText(const std::string& firstPart, const std::string& appName,
                                const std::string& middlePart, const std::string& endPart) {
    // Each part is optional, so a missing text is passed over without affecting the others.
    const auto set = [](const engine::Ref<engine::Text>& text, std::string value) {
        if (text) text->SetValue(std::move(value));
    };
    const std::string first = Plumo::ReplaceAll(firstPart, "[APP_NAME]", appName);
    const bool isOneText = !m_AppName && !m_MiddlePart && !m_EndPart; // so that it wraps as one sentence
    // The name is added only if the placeholder didn't bring it in already. With the name
    // "Blocks", "To install [APP_NAME]" becomes "To install Blocks" and differs from firstPart, so
    // nothing is added; "To install " comes back unchanged and gets "Blocks" appended. No spaces
    // are inserted, so the parts must contain their own.
    if (isOneText)
        return set(m_FirstPartText, first + (first == firstPart ? appName : "") + middlePart + endPart);
    set(m_FirstPartText, first);
    set(m_AppName, appName);
    set(m_MiddlePart, middlePart);
    set(m_EndPart, endPart);
}

// Joins the texts in reading order, without separators. The rehearsal step "answer" relies on the
// picture's words coming last, because it compares the end of this string.
std::string ExitGateTitleText::Text() const {
    std::string words;
    for (const auto& text : {m_FirstPartText, m_AppName, m_MiddlePart, m_EndPart})
        if (text) words += text->Value();
    return words;
}

void ExitGateShirtGraphic::Describe(engine::Type<ExitGateShirtGraphic>& type) {
    type.Inherits<Component>();
    type.Field("m_TargetImage", &ExitGateShirtGraphic::m_TargetImage);
}

// Without a new sprite the old picture stays, but it becomes opaque all the same.
void ExitGateShirtGraphic::SetSprite(const std::shared_ptr<engine::Sprite>& sprite) {
    if (m_TargetImage && sprite) m_TargetImage->SetSprite(sprite);
    SetAlpha(1);
}

void ExitGateShirtGraphic::SetAlpha(float alpha) {
    if (m_TargetImage) m_TargetImage->SetAlpha(alpha);
}

// --- Panel

void AgeGateViewUI::Describe(engine::Type<AgeGateViewUI>& type) {
    using Ui = AgeGateViewUI;
    type.Inherits<Component>();
    type.Field("m_CloseButton", &Ui::m_CloseButton);
    type.Field("m_CloseButtonGraphic", &Ui::m_CloseButtonGraphic);
    type.Field("m_FullScreenCloseButton", &Ui::m_FullScreenCloseButton);
    type.Field("m_LeavingAppDisclaimerText", &Ui::m_LeavingAppDisclaimerText);
    type.Field("m_ChallengeMessage", &Ui::m_ChallengeMessage);
    type.Field("m_TitleText", &Ui::m_TitleText);
    type.Field("m_TopSectionBackground", &Ui::m_TopSectionBackground);
    type.Field("m_ChallengePromptText", &Ui::m_ChallengePromptText);
    type.Field("m_UserInputField", &Ui::m_UserInputField);
    type.Field("m_KeypadNumbers", &Ui::m_KeypadNumbers);
    type.Field("m_InputLayout", &Ui::m_InputLayout);
    type.Field("m_Background", &Ui::m_Background);
    type.Field("m_BackgroundGrayscaleImage", &Ui::m_BackgroundGrayscaleImage);
    type.Field("m_VerticalLayout", &Ui::m_VerticalLayout);
    type.Field("m_RightTextVerticalLayout", &Ui::m_RightTextVerticalLayout);
    type.Field("m_Keypad", &Ui::m_Keypad);
    type.Field("m_Labels", &Ui::m_Labels);
    type.Field("m_KeypadShapes", &Ui::m_KeypadShapes);
    type.Field("m_KeypadBackground", &Ui::m_KeypadBackground);
    type.Field("m_AppImage", &Ui::m_AppImage);
    type.Field("m_TitleBackground", &Ui::m_TitleBackground);
    type.Field("m_KeypadTShirt", &Ui::m_KeypadTShirt);
    type.Field("m_ExitGateContent", &Ui::m_ExitGateContent);
    type.Field("m_ExitGateTitleText", &Ui::m_ExitGateTitleText);
    type.Field("m_ExitGateBackButton", &Ui::m_ExitGateBackButton);
    type.Field("m_ExitGateAppImage", &Ui::m_ExitGateAppImage);
    type.Field("m_ExitGateAppImageOutline", &Ui::m_ExitGateAppImageOutline);
    type.Field("m_ExitGateESRBLogo", &Ui::m_ExitGateESRBLogo);
    type.Field("m_ExitGateFailSFX", &Ui::m_ExitGateFailSFX);
}

void AgeGateViewUI::SetShowChallengeMessage(bool shows) { SetActive(m_ChallengeMessage, shows); }
void AgeGateViewUI::SetShowTitle(bool shows) { SetActive(m_TitleText, shows); }
void AgeGateViewUI::SetShowExitGateESRBLogo(bool shows) { SetActive(m_ExitGateESRBLogo, shows); }

void AgeGateViewUI::SetShowCloseButton(bool shows) { SetActive(m_CloseButton, shows); }

// Switches the parent of the text, so that everything grouped with the text goes with it. The
// check comes first because the parent is reached through the text.
void AgeGateViewUI::SetShowLeavingAppDisclaimer(bool shows) {
    if (m_LeavingAppDisclaimerText) SetActive(m_LeavingAppDisclaimerText->Owner().Parent(), shows);
}

// Switches only the button component; its object and whatever else is on it stay active.
void AgeGateViewUI::SetFullScreenCloseButtonEnabled(bool isEnabled) {
    if (m_FullScreenCloseButton) m_FullScreenCloseButton->SetEnabled(isEnabled);
}

// Turns off the drawing of both images and leaves their objects as they are. Unless the scene has
// both the image and its outline, nothing changes.
void AgeGateViewUI::HideExitGateAppImage() {
    if (!m_ExitGateAppImage || !m_ExitGateAppImageOutline) return;
    m_ExitGateAppImage->SetEnabled(false);
    m_ExitGateAppImageOutline->SetEnabled(false);
}

// Here the image's object is made active while its picture stays off, so the object is present but
// shows nothing. The outline's object is switched off as a whole.
void AgeGateViewUI::ShowEmptyExitGateAppImage() {
    if (!m_ExitGateAppImage || !m_ExitGateAppImageOutline) return;
    m_ExitGateAppImage->Owner().SetActive(true);
    m_ExitGateAppImage->SetEnabled(false);
    m_ExitGateAppImageOutline->Owner().SetActive(false);
}

// The shake is sideways only, as y and z are 0. Shake and sound don't depend on each other: a
// panel without a background still plays the sound.
void AgeGateViewUI::DoFailFeedback() {
    if (m_Background) engine::Tweens::PunchPosition(m_Background->Owner(), {30, 0, 0}, 0.7f, 10, 0.3f);
    if (m_ExitGateFailSFX) Plumo::AudioManager::Instance().PlaySFX(m_ExitGateFailSFX);
}

// All three buttons share one handler, so whoever receives CloseButtonAction can't tell which of
// them was used.
void AgeGateViewUI::ListenToButtons(bool isListening) {
    for (const auto& button : {m_CloseButton, m_ExitGateBackButton, m_FullScreenCloseButton})
        if (button) button->Released.Listen(isListening, {this, &AgeGateViewUI::OnCloseButtonReleased});
}

} // namespace PlumoStudios::AgeGates
