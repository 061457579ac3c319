#pragma once
// Buttons that lead out of the game: to web pages, the game's documents, the store's rating, the maker's other games. Each
// opens a parental gate first, and acts only when that was passed.
#include "shell/gates/gate_configuration.h"
#include "shell/settings/settings_sections.h"
#include "ui/controls/button_effects.h"

namespace PlumoStudios::Settings::ButtonEffects {

class AgeGateButtonEffect : public PlumoUI::PLUIButtonEffect, public ISettingsConfigurable {
public:
    static void Describe(engine::Type<AgeGateButtonEffect>& type);
    void SetConfiguration(const SettingsConfiguration* configuration) override;

protected:
    void OnButtonReleased(PlumoUI::IPLUIButton& button) override;
    void OnConfigurationUpdated(PlumoUI::PlumoUIConfiguration* configuration) override;
    virtual bool ArePreconditionsSatisfied() { return true; } // if false, not even the gate opens
    virtual void OnAgeGateCancellation() {}
    virtual void OnAgeGateFailure() {}
    virtual void OnAgeGateSuccess() {}

    engine::Ref<const SettingsConfiguration> m_Configuration;
    bool m_UseAgeGate = true;

private:
    std::string m_AgeGateFlowAction = "GO_TO_AGE_GATE";
    AgeGates::eChallengeType m_ChallengeType = AgeGates::eChallengeType::DEFAULT;
    bool m_ShowLeavingAgeGate = true;
};

class OpenUrlButtonEffect : public AgeGateButtonEffect {
public:
    static void Describe(engine::Type<OpenUrlButtonEffect>& type);
    virtual bool HasPage(const SettingsConfiguration& configuration) const {
        return !configuration.GetUrl(m_UrlType).empty();
    }

protected:
    bool ArePreconditionsSatisfied() override; // without internet, a dialog says so
    void OnAgeGateSuccess() override { OpenUrl(Url(), m_UseNativeWebView); }
    virtual void OpenUrl(const std::string& url, bool useNativeView);
    virtual std::string ProcessJavascript(const std::string& source) const { return source; }
    std::string Url() const { return m_Configuration ? m_Configuration->GetUrl(m_UrlType) : ""; }

private:
    SettingsConfiguration::eUrlType m_UrlType = SettingsConfiguration::eUrlType::NONE;
    bool m_UseNativeWebView = false;
    std::string m_JavascriptSource; // for the page that is opened
};

// Opens a document: its web page if one is configured, else the text that comes with the game, in a dialog. The latter needs
// no gate and no internet.
class UrlAltPopupButtonEffect : public OpenUrlButtonEffect {
public:
    static void Describe(engine::Type<UrlAltPopupButtonEffect>& type);
    bool HasPage(const SettingsConfiguration&) const override { return true; }

protected:
    void OnButtonReleased(PlumoUI::IPLUIButton& button) override;
    void OpenAlternatePopup() const;
    // Called only with a configuration.
    virtual std::string Title() const = 0;
    virtual std::string Text() const = 0;

private:
    bool m_IsMessageTextScrollable = true;
};

class PrivacyPolicyButtonEffect final : public UrlAltPopupButtonEffect {
    std::string Title() const override { return m_Configuration->PrivacyPolicy().Title(); }
    std::string Text() const override { return m_Configuration->PrivacyPolicy().Text(); }
};

class UserAgreementButtonEffect final : public UrlAltPopupButtonEffect {
    std::string Title() const override { return m_Configuration->UserAgreement().Title(); }
    std::string Text() const override { return m_Configuration->UserAgreement().Text(); }
};

// Passes the device's data to the page by a script, for the contact form there.
class HelpAndFaqOpenUrlButtonEffect final : public UrlAltPopupButtonEffect {
public:
    static std::string GetDeviceInfo(); // escaped for a string literal in a script

protected:
    std::string ProcessJavascript(const std::string& source) const override;
    std::string Title() const override { return m_Configuration->HelpAndFaqTitle(); }
    std::string Text() const override { return m_Configuration->HelpAndFaq(); }
};

// The rating board's logo. The configuration says whether it is shown and whether it is a link.
class ESRBButtonEffect final : public OpenUrlButtonEffect {
public:
    bool HasPage(const SettingsConfiguration&) const override { return true; }
    void OnCreate() override;

protected:
    void OnButtonReleased(PlumoUI::IPLUIButton& button) override;
    void OpenUrl(const std::string& url, bool useNativeView) override;
};

class MoreAppsButtonEffect final : public AgeGateButtonEffect {
    bool ArePreconditionsSatisfied() override;
    void OnAgeGateSuccess() override;
};

class RateThisAppButtonEffect final : public AgeGateButtonEffect {
    bool ArePreconditionsSatisfied() override;
    void OnAgeGateSuccess() override;
};

} // namespace PlumoStudios::Settings::ButtonEffects
