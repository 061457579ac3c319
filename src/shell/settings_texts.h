#pragma once
// The documents that the settings screen shows: credits, instructions, help, privacy policy and user agreement. Each is a
// configuration of its own and may be replaced while the game runs.
#include "services/configuration/configuration_urls.h"
#include "services/configuration/filterable_configuration.h"

#include <string>
#include <utility>
#include <vector>

namespace PlumoStudios::Settings {

using PlumoStudios::Configurations::JSONFile;
using PlumoStudios::Configurations::SwrveDynamicConfiguration;

// "Credits": [{"Name": ..., "Children": [...], "Entries": ["a name", ...]}, ...]; names and entries may be localisation keys
class CreditsConfiguration final : public SwrveDynamicConfiguration {
public:
    std::string Key() const override { return "Credits"; }
    void LoadFromJsonFile(const JSONFile& file) override;
    std::string Content() const { return Parse(m_Credits); } // in the language of the game
    static std::string Parse(const engine::List& nodes);

private:
    engine::List m_Credits;
};

// "HelpAndFaqUrl": addresses by language, "HowToPlay": [{"Question": ..., "Answer": ..., "Platforms":
// ["ANDROID"]}, ...]
class HelpConfiguration final : public SwrveDynamicConfiguration {
public:
    // Questions with their answers, all as localisation keys.
    using Questions = std::vector<std::pair<std::string, std::string>>;

    std::string Key() const override { return "Help"; }
    void LoadFromJsonFile(const JSONFile& file) override;
    const Questions& HowToPlay() const { return m_HowToPlay; }
    std::string HelpAndFaqUrl() const { return m_HelpAndFaqUrl.GetUrl(); }

private:
    Questions m_HowToPlay;
    PlumoStudios::Configurations::JSON::LocalizedUrl m_HelpAndFaqUrl;
};

// {"fr-CA": {"Content": ["a line", ...]}, ...}. Languages that are missing get the English text. A document without English
// replaces only the languages that it has: the others keep the texts that came with the game.
class LocalizedTextFileConfiguration : public SwrveDynamicConfiguration {
public:
    void LoadFromJsonFile(const JSONFile& file) override;
    std::string Title() const;
    std::string Text() const;

protected:
    virtual const char* TitleLocalizationKey() const = 0;

private:
    void Add(const JSONFile& file); // only languages that aren't there yet
    engine::Table m_Content;
};

class HelpAndFaqConfiguration final : public LocalizedTextFileConfiguration {
public:
    std::string Key() const override { return "HelpAndFaq"; }
    const char* TitleLocalizationKey() const override { return "SETTINGS_HELP_BUTTON"; }
};
class PrivacyPolicyConfiguration final : public LocalizedTextFileConfiguration {
public:
    std::string Key() const override { return "PrivacyPolicy"; }
    const char* TitleLocalizationKey() const override { return "SETTINGS_PRIVACY_POLICY_BUTTON"; }
};
class UserAgreementConfiguration final : public LocalizedTextFileConfiguration {
public:
    std::string Key() const override { return "UserAgreement"; }
    const char* TitleLocalizationKey() const override { return "SETTINGS_USER_AGREEMENT_BUTTON"; }
};

} // namespace PlumoStudios::Settings
