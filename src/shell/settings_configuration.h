#pragma once
// The configuration of the settings screen: its sections, gates and links ("Configs/Settings", which the data server may
// replace), and the documents that it shows. There is one instance:
//
//     if (const auto* settings = SettingsInitializer::Configuration())
//         page = settings->GetUrl(SettingsConfiguration::eUrlType::FACEBOOK);
#include "engine/objects/runtime_scoped.h"
#include "shell/settings_texts.h"

#include <set>

namespace engine {
class Template;
}

namespace PlumoStudios::Settings::Configurations {

// Callbacks that are run in order when the user triggers them.
class SettingsFunctionHandler {
public:
    engine::Event<> Actions;
    void InvokeActions() { Actions(); }
};

// Resets the game, for games that support it, after a confirmation.
class ResetHandler final : public SettingsFunctionHandler {
public:
    void ShowConfirmationPrompt();
};

class SettingsConfiguration final : public SwrveDynamicConfiguration {
public:
    enum class eUrlType {
        NONE,
        PLUMO,
        FACEBOOK,
        MORE_APPS,
        MORE_FAQ,
        PRIVACY_POLICY,
        USER_AGREEMENT,
        YOUTUBE
    };

    using ExternalLogo = PlumoStudios::Configurations::JSON::ExternalLogo;

    static void Describe(engine::Type<SettingsConfiguration>& type);
    std::string Key() const override { return "Settings"; }
    void Load() override;
    void LoadFromJsonFile(const JSONFile& file) override;
    void OnEnable() override;

    // Sections are disabled by the configuration, or by the game while it runs.
    bool IsSectionEnabled(const std::string& id) const;
    inline static engine::RuntimeScoped<std::set<std::string>> CustomDisabledSectionIds;
    // Null: the game can't be reset.
    inline static engine::RuntimeScoped<std::shared_ptr<Configurations::ResetHandler>> ResetHandler;

    std::string GetUrl(eUrlType type) const;
    const std::string& AgeGateFlowAction() const { return m_AgeGateFlowAction; }
    const std::string& HomeButtonFlowAction() const { return m_HomeButtonFlowAction; }
    void SetHomeButtonFlowAction(std::string action) { m_HomeButtonFlowAction = std::move(action); }
    bool ShouldUseAgeGate() const { return m_ShouldUseAgeGate; }
    bool ShowESRB() const { return m_ShowESRB; }
    const ExternalLogo& ESRBLogo() const { return m_ESRBLogo; }
    const std::vector<std::shared_ptr<engine::Template>>& CustomButtons() const { return m_CustomButtons; }

    // --- Documents; empty when there is none
    const HelpConfiguration::Questions& HowToPlay() const { return m_HelpConfiguration->HowToPlay(); }
    std::string Credits() const { return m_CreditsConfiguration->Content(); }
    const PrivacyPolicyConfiguration& PrivacyPolicy() const;
    const UserAgreementConfiguration& UserAgreement() const;
    std::string HelpAndFaqTitle() const { return m_HelpAndFaqConfiguration->Title(); }
    std::string HelpAndFaq() const; // the text, followed by the URL of the help page

private:
    std::vector<DynamicConfiguration*> Documents() const;
    void OnConfigurationUpdated(DynamicConfiguration& document) { Updated(document); }

    std::string m_AgeGateFlowAction = "GO_TO_AGE_GATE", m_HomeButtonFlowAction = "CLOSE";
    std::string m_MobileDataPreferenceKey = "MobileDataEnabled", m_MusicPreferenceKey = "MusicEnabled";
    std::string m_SoundEffectsPreferenceKey = "SoundEffectsEnabled",
                m_VoiceoversPreferenceKey = "VoiceoversEnabled";
    std::vector<std::shared_ptr<engine::Template>> m_CustomButtons;
    engine::Ref<PrivacyPolicyConfiguration> m_PrivacyPolicyConfiguration;
    engine::Ref<UserAgreementConfiguration> m_UserAgreementConfiguration;
    engine::Ref<HelpAndFaqConfiguration> m_HelpAndFaqConfiguration;
    std::shared_ptr<CreditsConfiguration> m_CreditsConfiguration; // always created here
    std::shared_ptr<HelpConfiguration> m_HelpConfiguration;
    // For those references above that the asset leaves empty.
    std::vector<std::shared_ptr<SwrveDynamicConfiguration>> m_CreatedDocuments;

    PlumoStudios::Configurations::JSON::PlatformSpecificUrl m_MoreAppsUrl, m_PlumoUrl;
    PlumoStudios::Configurations::JSON::LocalizedUrl m_PrivacyPolicyUrl, m_UserAgreementUrl;
    std::string m_FacebookUrl, m_YoutubeUrl;
    bool m_ShouldUseAgeGate = true, m_ShowESRB = true;
    ExternalLogo m_ESRBLogo;
    std::set<std::string> m_DisabledSectionIds;
};

ENUM_NAMES(SettingsConfiguration::eUrlType, NONE, PLUMO, FACEBOOK, MORE_APPS, MORE_FAQ, PRIVACY_POLICY,
           USER_AGREEMENT, YOUTUBE)

} // namespace PlumoStudios::Settings::Configurations

namespace PlumoStudios::Settings {

class SettingsInitializer {
public:
    // An optional asset.
    static constexpr const char* OVERRIDE_CONFIG_PATH = "DynamicConfigs/Settings";
    static const Configurations::SettingsConfiguration* Configuration(); // null before the launch
    inline static engine::RuntimeScoped<engine::Event<const Configurations::SettingsConfiguration&>>
        ConfigurationUpdated;
};

} // namespace PlumoStudios::Settings
