#pragma once
// The settings screen, and the small button on the title that opens it behind a parental gate.
#include "presentation/widgets/ui_button.h"
#include "shell/gates/gate_configuration.h"
#include "shell/settings/settings_sections.h"
#include "ui/controls/button_effects.h"
#include "ui/layout/navigation.h"
#include "ui/views/plui_view.h"

namespace PlumoStudios::Settings {

class SettingsView : public PlumoUI::PLUIView {
public:
    static void Describe(engine::Type<SettingsView>& type);
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewOpened() override;
    void OnFocusGain() override;
    void OnViewClosed() override;
    void OnDestroy() override;

private:
    void OnConfigurationUpdated(const SettingsConfiguration& configuration);
    void ApplyCustomButtons(const SettingsConfiguration& configuration);
    void UpdateEnabledSections();
    void SetOtherCamerasEnabled(bool isEnabled); // the settings need only the GUI camera

    engine::Ref<engine::SceneObject> m_Content; // the parent of the rows
    std::vector<engine::Ref<engine::SceneObject>> m_CustomButtons;
    bool m_HasSwitchedCameras = false;
};

class SettingsHeader : public engine::Component, public PlumoUI::IPLUIStylable, public ISettingsConfigurable {
public:
    static void Describe(engine::Type<SettingsHeader>& type);
    void OnCreate() override;
    void SetStyle(PLUIStyleResource* style) override;
    void SetConfiguration(const SettingsConfiguration* configuration) override;

private:
    engine::Ref<PlumoUI::PLUIImage> m_Background;
    engine::Ref<PlumoUI::PLUIText> m_TitleText;
    std::string m_LandscapeLocalizationKey = "SETTINGS_TITLE_LABEL";
    std::string m_PortraitLocalizationKey = "SETTINGS_TITLE_LABEL_PORTRAIT";
    engine::Ref<PlumoUI::FlowButtonEffect> m_HomeButtonFlowEffect;
};

// Shows the section again when the view regains the focus; the section then hides itself if it is disabled.
class AdvertisementsSectionViewComponent : public Plumo::ViewComponent {
public:
    static void Describe(engine::Type<AdvertisementsSectionViewComponent>& type);
    void OnFocusGain() override;

private:
    engine::Ref<engine::RectTransform> m_SectionContainer;
};

// Removes itself: the settings' layout already respects the screen's safe area.
class SettingsNotchDodger : public engine::Component {
public:
    static void Describe(engine::Type<SettingsNotchDodger>& type);
    void OnCreate() override { engine::Destroy(this); }

private:
    engine::Ref<engine::LayoutGroup> m_LayoutGroup;
};

// Hides its text, which would name the test environment: this build has none.
class SwrveSandboxText : public engine::Component {
public:
    static void Describe(engine::Type<SwrveSandboxText>& type);
    void OnCreate() override;

private:
    engine::Ref<PlumoUI::PLUIText> m_Text;
};

// Shows the version and the build number: "1.0 1".
class SettingsVersionText : public engine::Component {
public:
    static constexpr float PORTRAIT_FONT_SIZE = 28;
    static void Describe(engine::Type<SettingsVersionText>& type);
    void OnCreate() override;

private:
    engine::Ref<PlumoUI::PLUIText> m_Text;
};

// Keyboard navigation between the rows, including those of open sections.
class PlumoSettingsNavigationLayout : public PlumoUI::NavigationLayout {
public:
    static void Describe(engine::Type<PlumoSettingsNavigationLayout>& type);
    void Initialize(PlumoUI::CanvasElementEvents* canvasElementEvents) override;
    void UpdateNavigationLinks() override;

private:
    std::vector<engine::Ref<PlumoUI::NavigationGroup>> m_NavigationGroups; // from the top
    engine::Ref<engine::Selectable> m_LeftNavigationSelectable, m_RightNavigationSelectable;
};

class InfoMenuButton : public Plumo::UIButton {
public:
    static void Describe(engine::Type<InfoMenuButton>& type);
    void OnButtonFire() override;
    void OnMoreAppsTapped() { m_IsMoreAppsNotOpened = false; }
    void OnMoreAppsClosed() { m_IsMoreAppsNotOpened = true; }

private:
    AgeGates::eChallengeType m_AgeGateChallengeType = AgeGates::eChallengeType::DEFAULT;
    bool m_ShowLeavingAgeGate = true, m_IsMoreAppsNotOpened = true;
};

} // namespace PlumoStudios::Settings
