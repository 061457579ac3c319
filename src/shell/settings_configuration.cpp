/*
 * Loads the settings configuration at launch, keeps the single instance and answers questions
 * about sections, links and documents from it. OnEnable has to come before Load, because it
 * creates the documents that Load uses. Credits and help are loaded together with the settings,
 * while the three long documents wait until an accessor asks for them. A change in a document
 * counts as a change of the settings, and updates of the instance are passed on through
 * SettingsInitializer::ConfigurationUpdated, to which the settings view listens.
 */
#include "shell/settings_configuration.h"

#include "ads/advertisement_helper.h"
#include "core/documents/json_file.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "services/saving/user_preferences.h"
#include "ui/views/dialog_builder.h"

namespace PlumoStudios::Settings {

using PlumoStudios::Configurations::DynamicConfiguration;
using PlumoStudios::Configurations::Read;

namespace Configurations {

REGISTER_TYPE(SettingsConfiguration)

void SettingsConfiguration::Describe(engine::Type<SettingsConfiguration>& type) {
    type.Inherits<SwrveDynamicConfiguration>();
    type.Field("m_AgeGateFlowAction", &SettingsConfiguration::m_AgeGateFlowAction);
    type.Field("m_HomeButtonFlowAction", &SettingsConfiguration::m_HomeButtonFlowAction);
    type.Field("m_MobileDataPreferenceKey", &SettingsConfiguration::m_MobileDataPreferenceKey);
    type.Field("m_MusicPreferenceKey", &SettingsConfiguration::m_MusicPreferenceKey);
    type.Field("m_SoundEffectsPreferenceKey", &SettingsConfiguration::m_SoundEffectsPreferenceKey);
    type.Field("m_VoiceoversPreferenceKey", &SettingsConfiguration::m_VoiceoversPreferenceKey);
    type.Field("m_CustomButtons", &SettingsConfiguration::m_CustomButtons);
    // Credits and help are not described, because OnEnable creates them every time. These three
    // may come from the asset, and OnEnable fills those left empty.
    type.Field("m_PrivacyPolicyConfiguration", &SettingsConfiguration::m_PrivacyPolicyConfiguration);
    type.Field("m_UserAgreementConfiguration", &SettingsConfiguration::m_UserAgreementConfiguration);
    type.Field("m_HelpAndFaqConfiguration", &SettingsConfiguration::m_HelpAndFaqConfiguration);
}

// The long documents are loaded when they are first opened, not at launch.
template <class T> static const T& LoadIfNeeded(const engine::Ref<T>& text) {
    // The reference is used unchecked, which relies on OnEnable having filled it. The const
    // accessors can call this because loading changes the document and not the reference to it.
    if (!text->Content()) text->Load();
    return *text;
}
const PrivacyPolicyConfiguration& SettingsConfiguration::PrivacyPolicy() const {
    return LoadIfNeeded(m_PrivacyPolicyConfiguration);
}
const UserAgreementConfiguration& SettingsConfiguration::UserAgreement() const {
    return LoadIfNeeded(m_UserAgreementConfiguration);
}
std::string SettingsConfiguration::HelpAndFaq() const {
    // No separator is added between the two. The URL comes from the help document, which Load has
    // already loaded.
    return LoadIfNeeded(m_HelpAndFaqConfiguration).Text() + GetUrl(eUrlType::MORE_FAQ);
}

std::vector<DynamicConfiguration*> SettingsConfiguration::Documents() const {
    return {m_CreditsConfiguration.get(), m_HelpConfiguration.get(), m_PrivacyPolicyConfiguration.Get(),
            m_UserAgreementConfiguration.Get(), m_HelpAndFaqConfiguration.Get()};
}

void SettingsConfiguration::OnEnable() {
    SwrveDynamicConfiguration::OnEnable();
    m_CreditsConfiguration = DynamicConfiguration::Create<CreditsConfiguration>();
    m_HelpConfiguration = DynamicConfiguration::Create<HelpConfiguration>();
    const auto createMissing = [this]<class T>(engine::Ref<T>& document) {
        if (document) return;
        const auto created = DynamicConfiguration::Create<T>();
        document = created.get();
        // The reference was set from a plain pointer and doesn't keep the document alive; without
        // this shared pointer it would be destroyed when the lambda returns.
        m_CreatedDocuments.push_back(created);
    };
    createMissing(m_PrivacyPolicyConfiguration);
    createMissing(m_UserAgreementConfiguration);
    createMissing(m_HelpAndFaqConfiguration);
    // Needs all five documents, so it follows their creation. OnConfigurationUpdated raises the
    // settings' own Updated event, so listeners don't have to follow each document.
    for (DynamicConfiguration* document : Documents())
        document->Updated.Add(this, &SettingsConfiguration::OnConfigurationUpdated);
}

void SettingsConfiguration::Load() {
    SwrveDynamicConfiguration::Load();
    m_CreditsConfiguration->Load();
    m_HelpConfiguration->Load();
    // Filled by position, so the order of these keys must match the members of Keys.
    UserPreferences::Keys = {m_MobileDataPreferenceKey, m_MusicPreferenceKey, m_SoundEffectsPreferenceKey,
                             m_VoiceoversPreferenceKey};
}

void SettingsConfiguration::LoadFromJsonFile(const JSONFile& file) {
    m_PrivacyPolicyUrl.Load(file.Values()["PrivacyPolicyUrl"]);
    m_UserAgreementUrl.Load(file.Values()["UserAgreementUrl"]);
    m_PlumoUrl.Load(file.Values()["PlumoUrl"]);
    m_MoreAppsUrl.Load(file.Values()["MoreAppsUrl"]);
    // A missing link keeps its present value, whereas the two switches below go back to true, so
    // the age gate stays on unless the file turns it off.
    m_FacebookUrl = Read(file, "FacebookUrl", m_FacebookUrl);
    m_YoutubeUrl = Read(file, "YoutubeUrl", m_YoutubeUrl);
    m_ShouldUseAgeGate = Read(file, "ShouldUseAgeGate", true);
    m_ShowESRB = Read(file, "ShowESRB", true);
    m_ESRBLogo = ExternalLogo::FromText(Read(file, "ESRB", ""), {});
    // If the list has the wrong type, sections that were disabled stay disabled.
    const bool hasList = file.Values().Contains("DisabledSections");
    const std::vector<std::string> previous(m_DisabledSectionIds.begin(), m_DisabledSectionIds.end());
    // Suppose "ADVERTISEMENTS" was disabled before. A file without the key gives an empty list and
    // enables it again, a number under the key keeps it disabled, and a proper list replaces the
    // old one entirely.
    const auto disabled = Read(file, "DisabledSections", hasList ? previous : std::vector<std::string>());
    m_DisabledSectionIds = {disabled.begin(), disabled.end()};
}

bool SettingsConfiguration::IsSectionEnabled(const std::string& id) const {
    // A section without an id can't be disabled. Otherwise one of the two sets is enough, and
    // loading a file changes only the first, so what the game disabled stays disabled.
    return id.empty() || (!m_DisabledSectionIds.contains(id) && !CustomDisabledSectionIds.contains(id));
}

std::string SettingsConfiguration::GetUrl(eUrlType type) const {
    switch (type) {
    case eUrlType::PLUMO: return m_PlumoUrl.GetUrl();
    case eUrlType::FACEBOOK: return m_FacebookUrl;
    case eUrlType::MORE_APPS: return m_MoreAppsUrl.GetUrl();
    case eUrlType::MORE_FAQ: return m_HelpConfiguration->HelpAndFaqUrl();
    case eUrlType::PRIVACY_POLICY: return m_PrivacyPolicyUrl.GetUrl();
    case eUrlType::USER_AGREEMENT: return m_UserAgreementUrl.GetUrl();
    case eUrlType::YOUTUBE: return m_YoutubeUrl;
    case eUrlType::NONE: break;
    }
    return {};
}

void ResetHandler::ShowConfirmationPrompt() {
    PlumoUI::DialogBuilder dialog;
    dialog.IsLocalized = true;
    dialog.MessageText = "RESET_ALL_CONFIRM_MSG";
    dialog.CancelButtonText = "CANCEL_BUTTON_MSG";
    dialog.ConfirmButtonText = "CONFIRM_BUTTON_MSG";
    dialog.OnCancelled(&PlumoUI::TriggerCloseFlowAction);
    // The callbacks are captured by value, so confirming doesn't need this handler any more;
    // mutable is there because the captured copy would otherwise be const. The close action is
    // triggered before they run.
    dialog.OnConfirmed([actions = Actions]() mutable {
        PlumoUI::TriggerCloseFlowAction();
        actions();
    });
    dialog.ShowDialog();
}

} // namespace Configurations

// --- The only instance

using Configurations::SettingsConfiguration;

static engine::RuntimeScoped<std::shared_ptr<SettingsConfiguration>> s_Configuration;

static void OnApplicationLaunch() {
    // The callback uses its argument because s_Configuration is not assigned until Load returns.
    s_Configuration = DynamicConfiguration::Load<SettingsConfiguration>(
        SettingsInitializer::OVERRIDE_CONFIG_PATH,
        [](auto& updated) { SettingsInitializer::ConfigurationUpdated(updated); });
    // Set after the configuration, which the lambda uses without a null check. It asks anew at
    // each call, so sections disabled later count too.
    Plumo::Advertisements::AdvertisementHelper::IsToggleOffered = [] {
        return s_Configuration->IsSectionEnabled("ADVERTISEMENTS");
    };
}
LOAD_HOOK(10, OnApplicationLaunch)

const SettingsConfiguration* SettingsInitializer::Configuration() { return s_Configuration.get(); }

} // namespace PlumoStudios::Settings
