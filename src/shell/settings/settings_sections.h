#pragma once
// The sections of the settings screen. Each has an id, and is shown only while the configuration enables that id.
#include "shell/settings_configuration.h"
#include "ui/controls/plui_toggle.h"
#include "ui/layout/expandable.h"
#include "ui/texts/text_content.h"

namespace PlumoStudios::Settings {

using Configurations::SettingsConfiguration;
using PlumoUI::PLUIStyleResource;

// Gets the settings' configuration when the screen opens and whenever it changes.
class ISettingsConfigurable {
public:
    virtual ~ISettingsConfigurable() = default;
    virtual void SetConfiguration(const SettingsConfiguration* configuration) = 0;
};

class SettingsSection : public PlumoUI::PLUIExpandableSection,
                        public ISettingsConfigurable,
                        public PlumoUI::IPLUIStylable {
public:
    static void Describe(engine::Type<SettingsSection>& type);
    void SetConfiguration(const SettingsConfiguration* configuration) override;
    void SetStyle(PLUIStyleResource* style) override;
    void UpdateEnabledStatus();
    virtual bool IsSectionEnabled() const;

protected:
    virtual void Initialize(const SettingsConfiguration& configuration) {}
    engine::Ref<const SettingsConfiguration> m_Configuration;

private:
    engine::Ref<PlumoUI::PLUIImage> m_Background;
    engine::Ref<PlumoUI::PLUIText> m_Label;
    engine::Ref<engine::RectTransform> m_SectionContainer;
    std::string m_SectionId;
};

// A switch for a saved preference.
class ToggleSwitchSection : public SettingsSection {
public:
    static void Describe(engine::Type<ToggleSwitchSection>& type);
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual bool LoadState() const = 0;
    virtual void SaveState(bool isOn) = 0;

private:
    void ShowState(); // called again after a cloud sync, which may change the preference
    engine::Ref<PlumoUI::PLUIToggleSwitch> m_ToggleSwitch;
};

class MusicSection final : public ToggleSwitchSection {
    bool LoadState() const override;
    void SaveState(bool isOn) override;
};
class SoundEffectsSection final : public ToggleSwitchSection {
    bool LoadState() const override;
    void SaveState(bool isOn) override;
};
class VoiceoversSection final : public ToggleSwitchSection {
    bool LoadState() const override;
    void SaveState(bool isOn) override;
};

// Shown only if the configuration lets parents switch advertisements off.
class AdvertisementsSection final : public ToggleSwitchSection {
public:
    bool IsSectionEnabled() const override;

private:
    bool LoadState() const override;
    void SaveState(bool isOn) override;
};

// Shown only in games that can be reset.
class ResetSection final : public SettingsSection {
public:
    static void Describe(engine::Type<ResetSection>& type);
    bool IsSectionEnabled() const override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnResetButtonReleased(PlumoUI::IPLUIButton& button);
    engine::Ref<PlumoUI::PLUIButton> m_ResetButton;
};

// A long text, which follows changes of the game's language. It is laid out when it is first opened. Opening it scrolls its
// header to the top of the page.
class TextSection : public SettingsSection {
public:
    static void Describe(engine::Type<TextSection>& type);
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

protected:
    void SetContent(std::string content) { m_Content = std::move(content); }

private:
    void OnOpenStarted();
    void ShowContent();
    void ScrollToHeader();
    void OnLayoutCompleted() { m_IsConstraintsUpdateRequested = true; }
    void OnLocaleUpdated(const Plumo::Localization::Services::LocalePtr&);

    engine::Ref<PlumoUI::PLUITextContent> m_ContentDisplay;
    std::string m_Content; // not shown yet
    bool m_IsConstraintsUpdateRequested = false;
    engine::Ref<engine::ScrollView> m_View; // of the page
    double m_ScrollEnd = 0;                 // until then the page scrolls to the header
};

class CreditsSection final : public TextSection {
    void Initialize(const SettingsConfiguration& configuration) override;
};

class HowToPlaySection final : public TextSection {
public:
    // "<b>question</b>" and its answer for each question; those without a localised text are left out.
    static std::string ToString(const HelpConfiguration::Questions& questions);

private:
    void Initialize(const SettingsConfiguration& configuration) override {
        SetContent(ToString(configuration.HowToPlay()));
    }
};

} // namespace PlumoStudios::Settings
