/*
 * Runs what happens when a button that leads out of the game is released. AgeGateButtonEffect sets
 * the order: preconditions, then the gate if one is used, then one of three virtual outcomes, of
 * which success does the button's work. For pages, success passes the configured address to
 * OpenUrl, which picks the native web view or the general way of opening. Documents branch off
 * before all this when they have no address, and show their text in a dialog. The rating board's
 * logo takes its address and its use of the gate from its own configuration entry.
 */
#include "shell/settings/link_effects.h"

#include "core/texts/dorizuv.h"
#include "engine/host/device.h"
#include "platform/utils.h"
#include "shell/gates/age_gate_builder.h"
#include "shell/links/native_web_view.h"
#include "shell/links/rate_this_app.h"
#include "ui/views/dialog_builder.h"
#include "ui/views/ui_configuration.h"

namespace PlumoStudios::Settings::ButtonEffects {

REGISTER_TYPE(AgeGateButtonEffect)
REGISTER_TYPE(OpenUrlButtonEffect)
REGISTER_TYPE(PrivacyPolicyButtonEffect)
REGISTER_TYPE(UserAgreementButtonEffect)
REGISTER_TYPE(HelpAndFaqOpenUrlButtonEffect)
REGISTER_TYPE(ESRBButtonEffect)
REGISTER_TYPE(MoreAppsButtonEffect)
REGISTER_TYPE(RateThisAppButtonEffect)

static bool IsOnline() { return PlumoUI::NetworkReachabilityDialog::EvaluateConnectivity(nullptr, nullptr); }

// --- The gate

void AgeGateButtonEffect::Describe(engine::Type<AgeGateButtonEffect>& type) {
    type.Inherits<PLUIButtonEffect>();
    type.Field("m_ChallengeType", &AgeGateButtonEffect::m_ChallengeType);
    type.Field("m_ShowLeavingAgeGate", &AgeGateButtonEffect::m_ShowLeavingAgeGate);
    type.Field("m_UseAgeGate", &AgeGateButtonEffect::m_UseAgeGate);
}

void AgeGateButtonEffect::SetConfiguration(const SettingsConfiguration* configuration) {
    // Null keeps the earlier configuration and flow action.
    if (!configuration) return;
    m_Configuration = configuration;
    // Also written by OnConfigurationUpdated, so the later of the two calls decides. There, an
    // empty action leaves this one in place.
    m_AgeGateFlowAction = configuration->AgeGateFlowAction();
}

void AgeGateButtonEffect::OnConfigurationUpdated(PlumoUI::PlumoUIConfiguration* configuration) {
    PLUIButtonEffect::OnConfigurationUpdated(configuration);
    const auto* settings = configuration ? configuration->FindButtonEffect(m_ConfigID) : nullptr;
    if (!settings) return;
    if (!settings->FlowAction.empty()) m_AgeGateFlowAction = settings->FlowAction;
    settings->UseAgeGate(m_UseAgeGate);
}

void AgeGateButtonEffect::OnButtonReleased(PlumoUI::IPLUIButton& button) {
    PLUIButtonEffect::OnButtonReleased(button);
    // Checked before the gate, so that nobody solves it only to learn that the page can't be
    // opened.
    if (!ArePreconditionsSatisfied()) return;
    if (!m_UseAgeGate) return OnAgeGateSuccess();
    AgeGates::AgeGateBuilder gate;
    gate.FlowAction = m_AgeGateFlowAction;
    gate.ChallengeType = m_ChallengeType;
    gate.ShowLeavingAgeGate = m_ShowLeavingAgeGate;
    gate.OnClosed([self = engine::Ref<AgeGateButtonEffect>(this)](AgeGates::eResult result) {
        if (!self) return; // the settings were closed meanwhile
        if (result == AgeGates::eResult::SUCCESS)
            self->OnAgeGateSuccess();
        else if (result == AgeGates::eResult::FAILED)
            self->OnAgeGateFailure();
        else
            self->OnAgeGateCancellation();
    });
    // Comes last, since the gate's settings and the handler for its result must be in place when
    // it opens.
    gate.ShowAgeGate();
}

// --- Pages

void OpenUrlButtonEffect::Describe(engine::Type<OpenUrlButtonEffect>& type) {
    type.Inherits<AgeGateButtonEffect>();
    type.Field("m_UrlType", &OpenUrlButtonEffect::m_UrlType);
    type.Field("m_UseNativeWebView", &OpenUrlButtonEffect::m_UseNativeWebView);
    type.Field("m_JavascriptSource", &OpenUrlButtonEffect::m_JavascriptSource);
}

bool OpenUrlButtonEffect::ArePreconditionsSatisfied() { return IsOnline(); }

void OpenUrlButtonEffect::OpenUrl(const std::string& url, bool useNativeView) {
    using namespace NativeUtilities::NativeWebView;
    // Reached without a configuration too, as Url() is then empty; nothing opens.
    if (url.empty()) return;
    // The script belongs to the native view only. On this way m_JavascriptSource is not used.
    if (!useNativeView) return Plumo::Utils::OpenUrl(url);
    std::vector<NativeWebViewOption> options;
    if (!m_JavascriptSource.empty())
        options.push_back(NativeWebViewOption::Javascript(ProcessJavascript(m_JavascriptSource)));
    NativeWebViewManager::Instance().OpenNativeWebView(url, options);
}

// --- Documents

void UrlAltPopupButtonEffect::Describe(engine::Type<UrlAltPopupButtonEffect>& type) {
    type.Inherits<OpenUrlButtonEffect>();
    type.Field("m_IsMessageTextScrollable", &UrlAltPopupButtonEffect::m_IsMessageTextScrollable);
}

void UrlAltPopupButtonEffect::OnButtonReleased(PlumoUI::IPLUIButton& button) {
    // The popup skips the base class altogether, and with it the connection check and the gate.
    if (Url().empty())
        OpenAlternatePopup();
    else
        OpenUrlButtonEffect::OnButtonReleased(button);
}

void UrlAltPopupButtonEffect::OpenAlternatePopup() const {
    // Title() and Text() of the derived classes use m_Configuration unchecked, so this test has to
    // come before both. An empty text opens no dialog, which also covers the missing
    // configuration.
    const std::string text = m_Configuration ? Text() : "";
    if (text.empty()) return;
    PlumoUI::DialogBuilder dialog;
    dialog.TitleText = Title();
    (m_IsMessageTextScrollable ? dialog.ScrollMessageText : dialog.MessageText) = text;
    dialog.ShowDialog(); // has no buttons but the close button
}

// Escapes a text for a string literal in a script. Without it, a quote in the device's name would end the literal.
static std::string EscapedForScript(const std::string& text) {
    // Meant for literals in single quotes, since double quotes pass unchanged. For example, it's
    // becomes it\'s and a<b becomes a\x3Cb, which the script reads as the original again.
    std::string escaped;
    for (const char c : text) {
        // A raw line break would end the literal, so it becomes a space.
        if (c == '\n' || c == '\r')
            escaped += ' ';
        else if (c == '<')
            escaped += "\\x3C";
        else
            escaped += (c == '\'' || c == '\\' ? "\\" : "") + std::string(1, c);
    }
    return escaped;
}

std::string HelpAndFaqOpenUrlButtonEffect::GetDeviceInfo() {
    const engine::DeviceProfile& device = engine::Device::Profile();
    // The separator is added after the escaping, as a backslash and an n, which the script turns
    // into a line break. Escaped with the rest, its backslash would be doubled and show up as
    // text.
    return EscapedForScript(device.OperatingSystem) + "\\n" + EscapedForScript(device.Model);
}

std::string HelpAndFaqOpenUrlButtonEffect::ProcessJavascript(const std::string& source) const {
    // The variable is declared ahead of the page's script, so that the script can read it. OpenUrl
    // calls this only when there is such a script.
    return "var plumoFormData='" + GetDeviceInfo() + "';\n" + source;
}

// --- The rating board

static SettingsConfiguration::ExternalLogo Logo() {
    // Read from the initializer and not from m_Configuration, so OnCreate does not depend on
    // SetConfiguration having run. Without a configuration the logo is hidden and can't be tapped.
    const auto* configuration = SettingsInitializer::Configuration();
    return configuration ? configuration->ESRBLogo()
                         : SettingsConfiguration::ExternalLogo{false, false, "", false};
}

void ESRBButtonEffect::OnCreate() {
    OpenUrlButtonEffect::OnCreate();
    Owner().SetActive(Logo().Show);
}

void ESRBButtonEffect::OnButtonReleased(PlumoUI::IPLUIButton& button) {
    const auto logo = Logo();
    if (!logo.CanTap) return;
    // Must be set before the base class runs, which reads it to decide whether to open the gate.
    m_UseAgeGate = logo.UseAgeGate;
    OpenUrlButtonEffect::OnButtonReleased(button);
}

void ESRBButtonEffect::OpenUrl(const std::string&, bool useNativeView) {
    // The address passed in comes from m_UrlType and is dropped in favour of the logo's own.
    OpenUrlButtonEffect::OpenUrl(Logo().Url, useNativeView);
}

// --- Other games, and the store

bool MoreAppsButtonEffect::ArePreconditionsSatisfied() { return IsOnline(); }
void MoreAppsButtonEffect::OnAgeGateSuccess() {
    Plumo::Dorizuv::LogWarning("PlumoSettings", "MOREAPPS is undefined.");
}
// The base class for gated buttons has no connection check, and this class does not derive from
// the page buttons, so it brings its own.
bool RateThisAppButtonEffect::ArePreconditionsSatisfied() { return IsOnline(); }
void RateThisAppButtonEffect::OnAgeGateSuccess() {
    RateThisApp::RateThisAppManager::Instance().HandleRateItPressed();
}

} // namespace PlumoStudios::Settings::ButtonEffects
