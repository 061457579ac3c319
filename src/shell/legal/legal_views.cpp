// The legal notice in the flow: a view that shows it if it is due, and the dialog with its links. Links open web pages over the
// dialog; only the dialog's own buttons close it.
#include "flow/flow_manager.h"
#include "platform/internet_reachability.h"
#include "services/telemetry/plumo_telemetry.h"
#include "shell/gates/age_gate_builder.h"
#include "shell/legal/legal_popup.h"
#include "shell/links/native_web_view.h"
#include "ui/controls/button_effects.h"
#include "ui/controls/images.h"
#include "ui/views/dialog_prompt_view.h"

#include <utility>

namespace Plumo::LegalRequirements::Popup {

using PlumoStudios::PlumoUI::IPLUIButton;
using PlumoStudios::PlumoUI::PLUIText;
using PlumoStudios::Telemetry::PlumoTelemetry;

// --- The view in the flow

class LegalView final : public View {
public:
    // The settings are loaded before ShouldShowPopup, which reads the same object. m_ActionKey is
    // set before the branch because OnClose needs it, at once if no notice is due. That way the
    // flow goes on with or without a dialog.
    void OnViewOpened() override {
        View::OnViewOpened();
        LegalPopupConfiguration& notice = LegalRequirementsInitializer::Configuration();
        notice.Load(); // it may have changed since the launch
        m_ActionKey = GetParameter("NEXT_ACTION").Or<std::string>("");
        if (LegalRequirementsManager::ShouldShowPopup())
            Show(notice);
        else
            OnClose();
    }

private:
    void Show(const LegalPopupConfiguration& notice) {
        PlumoStudios::PlumoUI::DialogBuilder dialog;
        dialog.FlowAction = "GO_TO_LEGAL_PROMPT";
        dialog.IsLocalized = true;
        dialog.TitleText = notice.TitleKey;
        dialog.MessageText = notice.MessageKey;
        dialog.ConfirmButtonText = "LEGAL_CONFIRM";
        dialog.IsCloseButtonActive = notice.ShowCloseButton;
        // The dialog gets a reference to the shared settings, not a copy, so the notice must be
        // the long-lived object from Configuration().
        dialog.FlowParameters["LEGAL_CONFIG"] = engine::Ref<const LegalPopupConfiguration>(&notice);
        const engine::Ref<LegalView> self = this;
        dialog.OnClosed([self] {
            if (self) self->OnClose();
        });
        // Saving doesn't depend on the view, so a confirmation is kept even if the view is gone by
        // then.
        dialog.OnConfirmed([self] {
            LegalRequirementsManager::SaveLastShown();
            if (self) self->OnClose();
        });
        PlumoTelemetry::LogEvent("LegalPopup.PopupShown");
        dialog.ShowDialog();
    }
    // Called twice for a confirmed dialog, which also closes.
    void OnClose() {
        // std::exchange returns the old value: the first call gets false and triggers the action,
        // the second gets true and does nothing. Without it a confirmed dialog would trigger the
        // action twice.
        if (!std::exchange(m_HasContinued, true)) FlowManager::Instance().TriggerAction(m_ActionKey);
    }

    std::string m_ActionKey;
    bool m_HasContinued = false;
};
REGISTER_TYPE(LegalView)

// --- Links

class OpenLinkButtonEffect : public PlumoStudios::PlumoUI::PLUIButtonEffect {
public:
    static void Describe(engine::Type<OpenLinkButtonEffect>& type) {
        type.Inherits<PLUIButtonEffect>();
        type.Field("m_Text", &OpenLinkButtonEffect::m_Text);
    }
    // Must be called before Open, which uses both values. LegalLink calls it once when the dialog
    // is built, ESRBButtonEffect at each tap that it accepts.
    void Set(std::string url, bool usesAgeGate) {
        m_URL = std::move(url);
        m_UseAgeGate = usesAgeGate;
    }

protected:
    void OnButtonPressed(IPLUIButton&) override { Open(); }
    // Connectivity is checked first, so that no age gate is shown for a page that can't load. With
    // an age gate, opening is left to the gate's callback, so a gate that isn't passed opens
    // nothing.
    void Open() {
        if (!PlumoStudios::PlumoUI::NetworkReachabilityDialog::EvaluateConnectivity(nullptr, nullptr)) return;
        if (!m_UseAgeGate) return OpenURL();
        PlumoStudios::AgeGates::AgeGateBuilder gate;
        gate.OnSucceeded([self = engine::Ref<OpenLinkButtonEffect>(this)] {
            // The button may be gone with its dialog by the time the gate is passed.
            if (self) self->OpenURL();
        });
        gate.ShowAgeGate();
    }
    virtual void LogTelemetry() {
        // The text is optional: without it the link is logged with an empty name.
        PlumoTelemetry::LogEvent("Link", {{"Link", m_Text ? m_Text->Value() : ""}});
    }

private:
    // Runs only after the checks in Open, so the telemetry leaves out links that were stopped by
    // them.
    void OpenURL() {
        LogTelemetry();
        PlumoStudios::NativeUtilities::NativeWebView::NativeWebViewManager::Instance().OpenNativeWebView(
            m_URL);
    }
    engine::Ref<PLUIText> m_Text;
    std::string m_URL;
    bool m_UseAgeGate = false;
};
REGISTER_TYPE(OpenLinkButtonEffect)

// The link of the rating board's logo.
class ESRBButtonEffect final : public OpenLinkButtonEffect {
protected:
    // The logo's settings are read at the tap rather than when the dialog is built, so the link
    // follows the latest load. Open then applies the same checks as for the other links.
    void OnButtonPressed(IPLUIButton&) override {
        const LegalPopupConfiguration::ExternalLogo& logo =
            LegalRequirementsInitializer::Configuration().ESRBLogo;
        if (!logo.CanTap) return;
        Set(logo.Url, logo.UseAgeGate);
        Open();
    }
    void LogTelemetry() override { PlumoTelemetry::LogEvent("Logo", {{"Logo", "ESRB"}}); }
};
REGISTER_TYPE(ESRBButtonEffect)

class TelemetryEventButtonEffect final : public PlumoStudios::PlumoUI::PLUIButtonEffect {
protected:
    // Only logs. What a confirmation does is up to the callbacks that LegalView gives the dialog.
    void OnButtonReleased(IPLUIButton&) override { PlumoTelemetry::LogEvent("LegalPopup.ConfirmPressed"); }
};
REGISTER_TYPE(TelemetryEventButtonEffect)

class LegalLink final : public engine::Component {
public:
    static void Describe(engine::Type<LegalLink>& type) {
        type.Inherits<Component>();
        type.Field("m_Text", &LegalLink::m_Text);
        type.Field("m_ButtonEffect", &LegalLink::m_ButtonEffect);
    }
    // The prefab must have set both fields, as neither is tested for null. The URL is resolved
    // once, here, and kept by the button effect.
    void Setup(const LegalPopupConfiguration::PopupItem& item) {
        Owner().SetName(item.TextKey);
        m_Text->SetLocalizationKey(item.TextKey);
        m_ButtonEffect->Set(item.UrlMap.GetUrl(), item.UseAgeGate);
    }

private:
    engine::Ref<PLUIText> m_Text;
    engine::Ref<OpenLinkButtonEffect> m_ButtonEffect;
};
REGISTER_TYPE(LegalLink)

// --- The dialog

class LegalPromptView final : public PlumoStudios::PlumoUI::DialogPromptView {
public:
    static void Describe(engine::Type<LegalPromptView>& type) {
        type.Inherits<DialogPromptView>();
        type.Field("m_LinkParent", &LegalPromptView::m_LinkParent);
        type.Field("m_LinkAnchor", &LegalPromptView::m_LinkAnchor);
        type.Field("m_LinkPrefab", &LegalPromptView::m_LinkPrefab);
        type.Field("m_ESRBLogo", &LegalPromptView::m_ESRBLogo);
    }

    void OnViewLoaded(const engine::Table& parameters) override {
        // The cast gives null if the parameter holds an object of another type; the shared
        // settings are used then.
        const auto* configured =
            dynamic_cast<const LegalPopupConfiguration*>(parameters["LEGAL_CONFIG"].GetObject());
        const LegalPopupConfiguration& notice =
            configured ? *configured : LegalRequirementsInitializer::Configuration();
        SetActive(m_LinkParent, !notice.Links.empty());
        if (m_LinkPrefab && m_LinkAnchor)
            for (const LegalPopupConfiguration::PopupItem& item : notice.Links) {
                engine::SceneObject& link = engine::Instantiate(*m_LinkPrefab, m_LinkAnchor.Get());
                link.SetLayer(Owner().Layer(), true);
                if (auto* part = link.FindInChildren<LegalLink>(true)) part->Setup(item);
            }
        SetActive(m_ESRBLogo, notice.ESRBLogo.Show);
        DialogPromptView::OnViewLoaded(parameters); // styles the links, too
    }

protected:
    // Saves nothing, so a notice that is closed this way is due again the next time.
    void OnCloseButtonReleased(IPLUIButton&) override {
        FlowManager::Instance().TriggerAction("CLOSE_LEGAL_PROMPT");
    }

private:
    // m_LinkParent is hidden if there are no links; m_LinkAnchor is where the copies of the prefab
    // go.
    engine::Ref<engine::SceneObject> m_LinkParent, m_LinkAnchor;
    std::shared_ptr<engine::Template> m_LinkPrefab;
    engine::Ref<PlumoStudios::PlumoUI::PLUIImage> m_ESRBLogo;
};
REGISTER_TYPE(LegalPromptView)

} // namespace Plumo::LegalRequirements::Popup
