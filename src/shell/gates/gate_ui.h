#pragma once
// The panel of a gate: the controls that its controller (AgeGate) and its challenges show, hide and listen to. The scene
// assigns them; missing ones are skipped.
#include "media/sound_clip.h"
#include "ui/controls/images.h"
#include "ui/controls/plui_button.h"
#include "ui/styles/stylers.h"

#include <vector>

namespace engine {
class Column;
}

namespace PlumoStudios::AgeGates {

using PlumoUI::IPLUIButton;
using PlumoUI::PLUIButton;
using PlumoUI::PLUIImage;
using PlumoUI::PLUIText;

// --- Interfaces that the older panels implement, too (legacy_gates.h)

class IAgeGateViewUI {
public:
    virtual ~IAgeGateViewUI() = default;
    engine::Event<> CloseButtonAction; // sent by every control that closes the gate
    virtual void SetShowChallengeMessage(bool shows) = 0;
    virtual void SetShowCloseButton(bool shows) = 0;
    virtual void SetShowLeavingAppDisclaimer(bool shows) = 0;
    virtual void SetFullScreenCloseButtonEnabled(bool isEnabled) = 0;
    virtual void SetShowTitle(bool shows) = 0;
};

class IAgeGateKeypad {
public:
    virtual ~IAgeGateKeypad() = default;
    // The key's value, and its text in the game's language.
    engine::Event<const std::string&, const std::string&> ButtonReleased;
    engine::Event<> OKButtonReleased, ResetInputButtonReleased;
    virtual void SetIsInteractable(bool isInteractable) = 0;
    virtual void SetEnableResetInputButton(bool isEnabled) = 0;
    virtual void SetEnableOkButton(bool isEnabled) = 0;
    virtual bool HasOkButton() const { return true; }
    virtual const std::vector<engine::Ref<PLUIText>>& ButtonDigitTexts() const = 0;
};

class IAgeGateLabels {
public:
    enum class eLabel { CHALLENGE_PROMPT, TITLE, TOP_TITLE, MIDDLE_TITLE, BOTTOM_TITLE, USER_INPUT };
    virtual ~IAgeGateLabels() = default;
    virtual void SetLabel(eLabel label, const std::string& text) = 0; // an empty text hides the label
};

// --- The panel

class AgeGateKeypadButton : public PLUIButton {
public:
    static void Describe(engine::Type<AgeGateKeypadButton>& type);
    int ButtonNumber() const { return m_ButtonNumber; }

private:
    int m_ButtonNumber = 0;
};

class AgeGateKeypad : public engine::Component, public IAgeGateKeypad {
public:
    static void Describe(engine::Type<AgeGateKeypad>& type);
    const std::vector<engine::Ref<PLUIButton>>& Buttons() const { return m_Buttons; }
    const std::vector<engine::Ref<PLUIText>>& ButtonDigitTexts() const override { return m_ButtonDigitTexts; }
    void SetIsInteractable(bool isInteractable) override;
    void SetEnableResetInputButton(bool isEnabled) override;
    void SetEnableOkButton(bool isEnabled) override;
    void PressButton(int buttonId); // simulates a tap

    void OnEnable() override { ListenToButtons(true); }
    void OnDisable() override { ListenToButtons(false); }

private:
    void ListenToButtons(bool isListening);
    void OnKeyReleased(IPLUIButton& button);
    void OnOkReleased(IPLUIButton&) { OKButtonReleased(); }
    void OnResetReleased(IPLUIButton&) { ResetInputButtonReleased(); }

    std::vector<engine::Ref<PLUIButton>> m_Buttons; // digits, shapes and T-shirts alike
    std::vector<engine::Ref<PLUIText>> m_ButtonDigitTexts;
    engine::Ref<PLUIButton> m_ResetInputButton, m_OKButton;
};

class AgeGateLabels : public engine::Component, public IAgeGateLabels {
public:
    static void Describe(engine::Type<AgeGateLabels>& type);
    PLUIText* Find(eLabel label) const { return m_Texts[size_t(label)].Get(); }
    void SetLabel(eLabel label, const std::string& text) override;

private:
    engine::Ref<PLUIText> m_Texts[6];
    template <int LABEL> const engine::Ref<PLUIText>& Get() const { return m_Texts[LABEL]; }
    template <int LABEL> void Set(const engine::Ref<PLUIText>& text) { m_Texts[LABEL] = text; }
};

// The question of the exit gate in four texts: "To install [APP_NAME]", the name, what to do, and with which picture. A scene
// that has only the first text shows all of them in it.
class ExitGateTitleText : public engine::Component {
public:
    static void Describe(engine::Type<ExitGateTitleText>& type);
    void SetText(const std::string& firstPart, const std::string& appName, const std::string& middlePart,
                 const std::string& endPart);
    std::string Text() const; // all of its texts

private:
    engine::Ref<engine::Text> m_FirstPartText, m_AppName, m_MiddlePart, m_EndPart;
};

class ExitGateShirtGraphic : public engine::Component {
public:
    static void Describe(engine::Type<ExitGateShirtGraphic>& type);
    void SetSprite(const std::shared_ptr<engine::Sprite>& sprite); // also makes it opaque
    void SetAlpha(float alpha);

private:
    engine::Ref<PLUIImage> m_TargetImage;
};

class AgeGateViewUI : public engine::Component, public IAgeGateViewUI {
public:
    static void Describe(engine::Type<AgeGateViewUI>& type);

    void SetShowChallengeMessage(bool shows) override;
    void SetShowCloseButton(bool shows) override;
    void SetShowLeavingAppDisclaimer(bool shows) override;
    void SetFullScreenCloseButtonEnabled(bool isEnabled) override;
    void SetShowTitle(bool shows) override;
    void SetShowExitGateESRBLogo(bool shows);
    void HideExitGateAppImage();
    void ShowEmptyExitGateAppImage();
    void DoFailFeedback(); // shakes the panel and plays a sound

    void OnEnable() override { ListenToButtons(true); }
    void OnDisable() override { ListenToButtons(false); }

    // Used by the challenges.
    engine::Ref<AgeGateKeypad> m_Keypad;
    engine::Ref<AgeGateLabels> m_Labels;
    engine::Ref<engine::SceneObject> m_ChallengeMessage, m_TitleText, m_ChallengePromptText, m_UserInputField,
        m_KeypadNumbers, m_KeypadShapes, m_KeypadTShirt, m_InputLayout, m_ExitGateContent, m_ExitGateESRBLogo;
    engine::Ref<engine::RectTransform> m_Background, m_CloseButtonGraphic;
    engine::Ref<PLUIImage> m_TopSectionBackground, m_TitleBackground, m_AppImage, m_ExitGateAppImage,
        m_ExitGateAppImageOutline;
    engine::Ref<PlumoUI::PLUIGrayscaleImage> m_BackgroundGrayscaleImage, m_KeypadBackground;
    engine::Ref<engine::Column> m_VerticalLayout, m_RightTextVerticalLayout;
    engine::Ref<ExitGateTitleText> m_ExitGateTitleText;
    engine::Ref<PLUIText> m_LeavingAppDisclaimerText;

private:
    void ListenToButtons(bool isListening);
    void OnCloseButtonReleased(IPLUIButton&) { CloseButtonAction(); }

    engine::Ref<PLUIButton> m_CloseButton, m_FullScreenCloseButton, m_ExitGateBackButton;
    Plumo::SoundClip m_ExitGateFailSFX;
};

} // namespace PlumoStudios::AgeGates
