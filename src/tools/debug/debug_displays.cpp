/*
 * Draws small status texts and one button with the immediate GUI, and fills one text object of a
 * scene. The components don't depend on each other. ShowFPS measures in OnFrame and only draws the
 * finished text in OnGui, whereas ValidatedTimeDebugGUI asks for its state each time it draws.
 * InternalDeviceText decides once, when it is created, whether its object stays visible.
 */
#include "tools/debug/debug_displays.h"

#include "core/patterns/display_debug_buttons.h"
#include "core/texts/text.h"
#include "engine/host/device.h"
#include "engine/objects/clock.h"
#include "platform/hardware_device.h"
#include "services/saving/save_manager.h"
#include "services/validated_time.h"
#include "ui/texts/plui_text.h"
#include "ui/views/dialog_builder.h"

#include <cmath>

namespace Plumo {

using engine::Screen;

REGISTER_TYPE(ShowFPS)
REGISTER_TYPE(InternalDeviceText)
REGISTER_TYPE(PLNCloudStorageDebugButtons)

// These do nothing. They are still registered because scenes may contain them.
class FPSDisplay final : public engine::Component {};
class TelemetryConsole final : public engine::Component {};
class ToggleTelemetryConsoleButton final : public engine::Component {};
class GUITelemetryTest final : public engine::Component {};
class CloudStorageDebugButtons final : public engine::Component {};
REGISTER_TYPE(FPSDisplay)
REGISTER_TYPE(TelemetryConsole)
REGISTER_TYPE(ToggleTelemetryConsoleButton)
REGISTER_TYPE(GUITelemetryTest)
REGISTER_TYPE(CloudStorageDebugButtons)

void ShowFPS::Describe(engine::Type<ShowFPS>& type) {
    type.Inherits<GuiBehaviour>();
    type.Field("m_ShowFPS", &ShowFPS::m_ShowFPS);
}

void ShowFPS::OnFrame() {
    const float seconds = engine::Clock::UnscaledDelta();
    // A duration of zero would make the rate infinite, and the total, which is never reset, would
    // not recover from it.
    if (seconds <= 0) return;
    const float rate = engine::Clock::Scale() / seconds;
    m_TimeLeft -= seconds;
    // The result is the mean of the rates of single frames, not frames divided by time. At a clock
    // scale of 1, frames of 0.01 and 0.03 seconds count as 100 and 33.33 and give 66.67, although
    // two frames in 0.04 seconds would be 50.
    m_AccumulatedTime += rate;
    m_TotalAccumulated += rate;
    ++m_Frames;
    ++m_TotalFrames;
    if (m_TimeLeft > 0) return;
    m_OutputText = Format("{0:F2} fps {1:F2} avg fps", m_AccumulatedTime / float(m_Frames),
                          m_TotalAccumulated / m_TotalFrames);
    m_AccumulatedTime = 0;
    m_Frames = 0;
    // Set anew instead of increased, so time beyond the interval is dropped: a single frame of 0.8
    // seconds ends one interval, and the next again lasts 0.5.
    m_TimeLeft = UPDATE_INTERVAL;
}

void ShowFPS::OnGui() {
    // The text is empty until the first interval has passed.
    if (!m_ShowFPS || m_OutputText.empty()) return;
    // A copy, so that the anchor of the shared skin stays as it is.
    GuiStyle style = Gui::Skin.m_Box;
    style.m_Anchor = engine::eTextAnchor::UPPER_CENTER;
    Gui::Text({0, 0, float(Screen::Width()), float(Screen::Height())}, m_OutputText, style);
}

void InternalDeviceText::Describe(engine::Type<InternalDeviceText>& type) {
    type.Inherits<Component>();
    type.Field("m_Text", &InternalDeviceText::m_Text);
}

bool InternalDeviceText::IsInternalDevice() { return Hardware::Device::IsInternal(); }

std::string InternalDeviceText::GetDeviceInfo() const {
    return IsInternalDevice() ? "This is an internal device" : "";
}

void InternalDeviceText::OnCreate() {
    if (!m_Text) return;
    m_Text->SetValue(GetDeviceInfo());
    // Without a text component the function has already returned and the object stays active.
    if (m_Text->Value().empty()) Owner().SetActive(false);
}

void PLNCloudStorageDebugButtons::Describe(engine::Type<PLNCloudStorageDebugButtons>& type) {
    type.Inherits<GuiBehaviour>();
    type.Field("m_ShowOnProdBuild", &PLNCloudStorageDebugButtons::m_ShowOnProdBuild);
}

void PLNCloudStorageDebugButtons::OnCreate() {
    // The lower left corner, since y counts from the top: a height of 1080 gives y = 1030. The
    // height is read only here.
    m_ButtonRect = {0, float(Screen::Height()) - BUTTON_HEIGHT, BUTTON_WIDTH, BUTTON_HEIGHT};
}

void PLNCloudStorageDebugButtons::OnGui() {
    // Both conditions are needed, and m_ShowOnProdBuild is false unless a scene sets it.
    if (!m_ShowOnProdBuild || !DisplayDebugButtons::DisplayDebugButton()) return;
    // This call draws the button and also reports the press, so it has to run even when nothing is
    // pressed.
    if (!Gui::Button(m_ButtonRect, "Reset Cloud Account")) return;
    SaveManager::Instance().DebugClearCloudStorage();
    // The texts are literal English and not localisation keys, hence false.
    ShowMessageBox("Please close the application Immediately", "Cloud Account Reset", false);
}

void PLNCloudStorageDebugButtons::ShowMessageBox(const std::string& message, const std::string& title,
                                                 bool isLocalized) {
    PlumoStudios::PlumoUI::DialogBuilder dialog;
    dialog.IsLocalized = isLocalized;
    dialog.ConfirmButtonText = "OK";
    dialog.TitleText = title;
    dialog.MessageText = message;
    dialog.OnConfirmed(PlumoStudios::PlumoUI::TriggerCloseFlowAction); // the close button needs no handler
    dialog.ShowDialog();
}

} // namespace Plumo

namespace PlumoStudios::Utilities {

using Plumo::Gui;

REGISTER_TYPE(ValidatedTimeDebugGUI)

void ValidatedTimeDebugGUI::Describe(engine::Type<ValidatedTimeDebugGUI>& type) {
    type.Inherits<GuiBehaviour>();
}

Plumo::GuiStyle ValidatedTimeDebugGUI::CreateBoxStyle() {
    Plumo::GuiStyle style = Gui::Skin.m_Box;
    style.m_Anchor = engine::eTextAnchor::LOWER_CENTER;
    // A fiftieth of the height as a whole number: 1080 / 50 = 21.6 becomes 22. BoxStyle keeps the
    // result, so the height at first use decides.
    style.m_FontSize = std::nearbyint(float(engine::Screen::Height()) / 50);
    style.m_IsBold = style.m_IsRichText = true;
    return style;
}

const Plumo::GuiStyle& ValidatedTimeDebugGUI::BoxStyle() {
    if (!m_BoxStyle) m_BoxStyle = CreateBoxStyle();
    return *m_BoxStyle;
}

void ValidatedTimeDebugGUI::OnGui() {
    // The colour changes with the state of the time, so it is set on a copy and the kept style
    // stays neutral.
    Plumo::GuiStyle style = BoxStyle();
    style.m_TextColor =
        Plumo::ValidatedTime::IsTrusted() ? engine::Color{0, 1, 0, 1} : engine::Color{1, 0, 0, 1};
    Gui::Text({0, 0, float(engine::Screen::Width()), float(engine::Screen::Height())},
              Plumo::ValidatedTime::ToText(), style);
}

} // namespace PlumoStudios::Utilities
