/*
 * Runs the settings screen, its small helper components and the button that leads to it. On
 * loading, the view subscribes to configuration updates and applies the current configuration if
 * there is one: custom buttons are copied into the rows, the configurable parts receive the
 * configuration, and the style is applied again. Sections update their status on loading and at
 * each focus gain, and the other cameras are off from opening until closing. The navigation layout
 * links the active groups of controls, and the button triggers its flow action directly or after
 * an age gate.
 */
#include "shell/settings/settings_view.h"

#include "ads/advertisement_helper.h"
#include "engine/objects/numbers.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "platform/hardware_manager.h"
#include "platform/utils.h"
#include "presentation/screen/camera_manager.h"
#include "shell/gates/age_gate_builder.h"
#include "user/age_gate_telemetry.h"

namespace PlumoStudios::Settings {

REGISTER_TYPE(SettingsView)
REGISTER_TYPE(SettingsHeader)
REGISTER_TYPE(AdvertisementsSectionViewComponent)
REGISTER_TYPE(SettingsNotchDodger)
REGISTER_TYPE(SwrveSandboxText)
REGISTER_TYPE(SettingsVersionText)
REGISTER_TYPE(PlumoSettingsNavigationLayout)
REGISTER_TYPE(InfoMenuButton)

void SettingsView::Describe(engine::Type<SettingsView>& type) {
    type.Inherits<PLUIView>();
    type.Field("m_Content", &SettingsView::m_Content);
}

void SettingsNotchDodger::Describe(engine::Type<SettingsNotchDodger>& type) {
    type.Inherits<Component>();
    type.Field("m_LayoutGroup", &SettingsNotchDodger::m_LayoutGroup);
}

void SwrveSandboxText::Describe(engine::Type<SwrveSandboxText>& type) {
    type.Inherits<Component>();
    type.Field("m_Text", &SwrveSandboxText::m_Text);
}

void SwrveSandboxText::OnCreate() {
    if (m_Text) m_Text->Owner().SetActive(false);
}

void SettingsView::OnViewLoaded(const engine::Table& parameters) {
    PLUIView::OnViewLoaded(parameters);
    // The event is static and outlives the view, so OnViewClosed unsubscribes.
    SettingsInitializer::ConfigurationUpdated.Replace(this, &SettingsView::OnConfigurationUpdated);
    // Null before the launch; then only the event can supply a configuration.
    if (const auto* configuration = SettingsInitializer::Configuration())
        OnConfigurationUpdated(*configuration);
    UpdateEnabledSections();
}

void SettingsView::OnConfigurationUpdated(const SettingsConfiguration& configuration) {
    // The copies must exist before the search below, or their configurable parts would miss the
    // configuration. The style comes last, when the new rows are in place.
    ApplyCustomButtons(configuration);
    for (ISettingsConfigurable* part : Owner().FindAllInChildren<ISettingsConfigurable>(true))
        part->SetConfiguration(&configuration);
    SetStyle(Style());
}

// A button named "Row07" becomes child 7, and the rows after it are renumbered. Buttons with other names are inserted before
// the last row.
void SettingsView::ApplyCustomButtons(const SettingsConfiguration& configuration) {
    // The previous copies go first, so repeated updates don't pile up buttons, and at once,
    // because the child counts and indexes below must not include them.
    for (const auto& earlier : m_CustomButtons) engine::DestroyNow(earlier.Get());
    m_CustomButtons.clear();
    if (!m_Content) return;
    for (const auto& original : configuration.CustomButtons()) {
        if (!original) continue;
        engine::SceneObject& copy = engine::Instantiate(*original, m_Content.Get());
        copy.SetLocalScale(engine::Vector3(1));
        copy.SetLayer(m_Content->Layer(), true);
        m_CustomButtons.push_back(&copy);
        size_t index = 0;
        // "Row07" gives the two characters "07" and so index 7. The length is tested first, since
        // a substring that starts past the end would throw.
        if (copy.Name().size() >= 5 &&
            engine::ReadNumber(std::string_view(copy.Name()).substr(3, 2), index)) {
            copy.SetSiblingIndex(index);
            // Starts after the place that the copy really got: with the copy at 8, the next
            // children become "Row09", "Row10" and so on.
            for (size_t i = copy.SiblingIndex() + 1; i < m_Content->Children().size(); ++i)
                m_Content->Children()[i]->SetName("Row" + std::string(i < 10 ? "0" : "") + std::to_string(i));
        } else if (m_Content->Children().size() >= 2) {
            // The copy is already counted as the last child: 5 rows have become 6, so it moves to
            // index 4 and the former last row to 5. An only child stays where it is.
            copy.SetSiblingIndex(m_Content->Children().size() - 2);
        }
    }
}

void SettingsView::UpdateEnabledSections() {
    for (SettingsSection* section : Owner().FindAllInChildren<SettingsSection>(true))
        section->UpdateEnabledStatus();
}

void SettingsView::SetOtherCamerasEnabled(bool isEnabled) {
    // The flag is true while this view keeps the other cameras off, so asking for the state that
    // already holds does nothing. That covers OnDestroy after a normal close, or on a view that
    // never opened. Without a camera manager the flag stays unchanged, so a later call can still
    // switch.
    if (m_HasSwitchedCameras == !isEnabled || Plumo::CameraManager::IsInstanceNull()) return;
    m_HasSwitchedCameras = !isEnabled;
    Plumo::CameraManager::Instance().SetAllCamerasEnabled(isEnabled, {Plumo::CameraManager::GUI_CAMERA});
}

void SettingsView::OnViewOpened() {
    PLUIView::OnViewOpened();
    SetOtherCamerasEnabled(false);
}

void SettingsView::OnFocusGain() {
    PLUIView::OnFocusGain();
    // The game can change CustomDisabledSectionIds while it runs, so the sections are checked
    // again whenever the focus returns.
    UpdateEnabledSections();
}

void SettingsView::OnViewClosed() {
    PLUIView::OnViewClosed();
    SetOtherCamerasEnabled(true);
    SettingsInitializer::ConfigurationUpdated.Remove(this, &SettingsView::OnConfigurationUpdated);
}

void SettingsView::OnDestroy() {
    SetOtherCamerasEnabled(true); // if it is destroyed without having been closed
    PLUIView::OnDestroy();
}

// --- Header and version

void SettingsHeader::Describe(engine::Type<SettingsHeader>& type) {
    type.Inherits<Component>();
    type.Field("m_Background", &SettingsHeader::m_Background);
    type.Field("m_TitleText", &SettingsHeader::m_TitleText);
    type.Field("m_LandscapeLocalizationKey", &SettingsHeader::m_LandscapeLocalizationKey);
    type.Field("m_PortraitLocalizationKey", &SettingsHeader::m_PortraitLocalizationKey);
    type.Field("m_HomeButtonFlowEffect", &SettingsHeader::m_HomeButtonFlowEffect);
}

void SettingsHeader::OnCreate() {
    // The orientation is read once, on creation. An empty key leaves the title text as it is.
    const std::string& key =
        Plumo::HardwareManager::IsPortrait() ? m_PortraitLocalizationKey : m_LandscapeLocalizationKey;
    if (m_TitleText && !key.empty()) m_TitleText->SetLocalizationKey(key);
}

void SettingsHeader::SetStyle(PLUIStyleResource* style) {
    if (!style) return;
    if (m_Background) m_Background->SetColor(ToColor(style->NeutralColor()));
    if (m_TitleText) m_TitleText->SetColor(ToColor(style->PrimaryColor()));
}

void SettingsHeader::SetConfiguration(const SettingsConfiguration* configuration) {
    if (configuration && m_HomeButtonFlowEffect)
        m_HomeButtonFlowEffect->SetAction(configuration->HomeButtonFlowAction());
}

void AdvertisementsSectionViewComponent::Describe(engine::Type<AdvertisementsSectionViewComponent>& type) {
    type.Inherits<ViewComponent>();
    type.Field("m_SectionContainer", &AdvertisementsSectionViewComponent::m_SectionContainer);
}

void AdvertisementsSectionViewComponent::OnFocusGain() {
    ViewComponent::OnFocusGain();
    // Doesn't ask whether the section is enabled; SettingsView::OnFocusGain has the sections
    // update their own status.
    SetActive(m_SectionContainer, true);
}

void SettingsVersionText::Describe(engine::Type<SettingsVersionText>& type) {
    type.Inherits<Component>();
    type.Field("m_Text", &SettingsVersionText::m_Text);
}

void SettingsVersionText::OnCreate() {
    if (!m_Text) return;
    m_Text->SetValue(Plumo::Utils::GetVersionLabelString());
    if (!Plumo::HardwareManager::IsPortrait()) return;
    // The font data is a copy that is written back, so only the size changes.
    engine::FontData font = m_Text->GetFontData();
    font.m_Size = PORTRAIT_FONT_SIZE;
    m_Text->SetFontData(std::move(font));
}

// --- Keyboard navigation

void PlumoSettingsNavigationLayout::Describe(engine::Type<PlumoSettingsNavigationLayout>& type) {
    type.Inherits<NavigationLayout>();
    type.Field("m_NavigationGroups", &PlumoSettingsNavigationLayout::m_NavigationGroups);
    type.Field("m_LeftNavigationSelectable", &PlumoSettingsNavigationLayout::m_LeftNavigationSelectable);
    type.Field("m_RightNavigationSelectable", &PlumoSettingsNavigationLayout::m_RightNavigationSelectable);
}

void PlumoSettingsNavigationLayout::Initialize(PlumoUI::CanvasElementEvents* canvasElementEvents) {
    NavigationLayout::Initialize(canvasElementEvents);
    // Opening or closing an element changes which controls can be reached, so both events rebuild
    // the links.
    for (auto* element : Owner().FindAllInChildren<PlumoUI::PLUIExpandableLayoutElement>()) {
        element->Opened.Replace(this, &PlumoSettingsNavigationLayout::UpdateNavigationLinks);
        element->Closed.Replace(this, &PlumoSettingsNavigationLayout::UpdateNavigationLinks);
    }
}

void PlumoSettingsNavigationLayout::UpdateNavigationLinks() {
    std::vector<std::vector<engine::Selectable*>> groups;
    for (const auto& group : m_NavigationGroups) {
        // Inactive groups are left out so that neighbours in the list are neighbours on the
        // screen: if the middle one of three is inactive, the first and third link to each other.
        if (!group || !group->Owner().IsActiveSelf()) continue;
        group->UpdateNavigationLinks();
        groups.push_back(group->Selectables());
    }
    using PlumoUI::SelectableExtensions::FindNearestSelectable;
    for (size_t i = 0; i < groups.size(); ++i)
        for (engine::Selectable* control : groups[i]) {
            // Links that the group made between its own controls win; only empty directions are
            // filled here. The first group gets no link up and the last none down, while left and
            // right fall back to the two fixed controls. The links are a copy, which SetNavigation
            // must write back.
            engine::Navigation links = control->GetNavigation();
            if (i > 0 && !links.m_SelectOnUp)
                links.m_SelectOnUp = FindNearestSelectable(*control, groups[i - 1]);
            if (i + 1 < groups.size() && !links.m_SelectOnDown)
                links.m_SelectOnDown = FindNearestSelectable(*control, groups[i + 1]);
            if (!links.m_SelectOnLeft) links.m_SelectOnLeft = m_LeftNavigationSelectable;
            if (!links.m_SelectOnRight) links.m_SelectOnRight = m_RightNavigationSelectable;
            control->SetNavigation(links);
        }
}

// --- The settings button on the title

void InfoMenuButton::Describe(engine::Type<InfoMenuButton>& type) {
    type.Inherits<UIButton>();
    type.Field("m_AgeGateChallengeType", &InfoMenuButton::m_AgeGateChallengeType);
    type.Field("m_ShowLeavingAgeGate", &InfoMenuButton::m_ShowLeavingAgeGate);
    type.Method("OnMoreAppsTapped", &InfoMenuButton::OnMoreAppsTapped);
    type.Method("OnMoreAppsClosed", &InfoMenuButton::OnMoreAppsClosed);
}

void InfoMenuButton::OnButtonFire() {
    using Plumo::Telemetry::AgeGateTelemetry;
    UIButton::OnButtonFire();
    // The base class still handles the press while More Apps is open or an ad is being attempted;
    // only the flow action and the gate are held back.
    if (!m_IsMoreAppsNotOpened || Plumo::Advertisements::AdvertisementHelper::IsAttemptingToShowAd()) return;
    const auto* configuration = SettingsInitializer::Configuration();
    // Only a configuration that turns the gate off skips it; with no configuration, the gate is
    // shown.
    if (configuration && !configuration->ShouldUseAgeGate()) {
        Plumo::TriggerFlowAction(ActionKey());
        return;
    }
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::EntryPoint, AgeGateTelemetry::SETTINGS_NAME);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::AppName, AgeGateTelemetry::SETTINGS_NAME);
    AgeGates::AgeGateBuilder gate;
    gate.ChallengeType = m_AgeGateChallengeType;
    gate.ShowLeavingAgeGate = m_ShowLeavingAgeGate;
    // Captures the action key by value and not the button, so the callback doesn't need the button
    // to exist any more. Any result other than SUCCESS triggers nothing.
    gate.OnClosed([action = ActionKey()](AgeGates::eResult result) {
        if (result == AgeGates::eResult::SUCCESS) Plumo::TriggerFlowAction(action);
    });
    gate.ShowAgeGate();
}

} // namespace PlumoStudios::Settings
