/*
 * Decides which sections of the settings appear and connects their controls to what they change.
 * SetConfiguration stores the configuration, asks the virtual IsSectionEnabled and either
 * initialises the section or hides its container. Switches load a preference on creation and save
 * it when the user flips them, and the reset section hands its button on to a global handler. Text
 * sections hold their text in m_Content until it is shown, and OnFrame then does their scrolling
 * and layout updates. Event subscriptions made in OnEnable are undone in OnDisable.
 */
#include "shell/settings/settings_sections.h"

#include "ads/advertisement_helper.h"
#include "core/texts/text.h"
#include "engine/animation/tween.h"
#include "engine/canvas/scroll_view.h"
#include "engine/objects/clock.h"
#include "localization/localized_text_utility.h"
#include "services/cloud/cloud_saving.h"
#include "services/saving/user_preferences.h"
#include "shell/settings/link_effects.h"
#include "ui/layout/navigation.h"

#include <algorithm>

namespace PlumoStudios::Settings {

using Configurations::UserPreferences;

REGISTER_TYPE(SettingsSection)
REGISTER_TYPE(MusicSection)
REGISTER_TYPE(SoundEffectsSection)
REGISTER_TYPE(VoiceoversSection)
REGISTER_TYPE(AdvertisementsSection)
REGISTER_TYPE(ResetSection)
REGISTER_TYPE(CreditsSection)
REGISTER_TYPE(HowToPlaySection)

void SettingsSection::Describe(engine::Type<SettingsSection>& type) {
    type.Inherits<PLUIExpandableSection>();
    type.Field("m_Background", &SettingsSection::m_Background);
    type.Field("m_Label", &SettingsSection::m_Label);
    type.Field("m_SectionContainer", &SettingsSection::m_SectionContainer);
    type.Field("m_SectionId", &SettingsSection::m_SectionId);
}

// A section with links is shown only if at least one of them has a page to open.
bool SettingsSection::IsSectionEnabled() const {
    // A missing configuration counts as disabled. SetConfiguration relies on this when it
    // dereferences its argument.
    if (!m_Configuration || !m_Configuration->IsSectionEnabled(m_SectionId)) return false;
    // Sections without links pass. One with two plain links is hidden if both addresses are empty
    // and shown if either is set; document links report a page in any case, since they have a
    // dialog to fall back on.
    const auto links = Owner().FindAllInChildren<ButtonEffects::OpenUrlButtonEffect>(true);
    return links.empty() ||
           std::ranges::any_of(links, [&](const auto* link) { return link->HasPage(*m_Configuration); });
}

void SettingsSection::UpdateEnabledStatus() { SetActive(m_SectionContainer, IsSectionEnabled()); }

void SettingsSection::SetConfiguration(const SettingsConfiguration* configuration) {
    // Stored before the test below, because IsSectionEnabled reads the member and not the
    // argument.
    m_Configuration = configuration;
    if (IsSectionEnabled())
        Initialize(*configuration);
    else
        UpdateEnabledStatus();
}

void SettingsSection::SetStyle(PLUIStyleResource* style) {
    // Without a style the present colours stay.
    if (!style) return;
    if (m_Background) m_Background->SetColor(ToColor(style->NeutralColor()));
    if (m_Label) m_Label->SetColor(style->ButtonTextColors().m_NormalColor);
}

// --- Switches

void ToggleSwitchSection::Describe(engine::Type<ToggleSwitchSection>& type) {
    type.Inherits<SettingsSection>();
    type.Field("m_ToggleSwitch", &ToggleSwitchSection::m_ToggleSwitch);
}

void ToggleSwitchSection::OnCreate() {
    ShowState(); // before OnEnable subscribes to the switch, so nothing is saved
    com::plumo::saving::cloud::CloudSaving::ReadComplete.Add(this, &ToggleSwitchSection::ShowState);
}

void ToggleSwitchSection::ShowState() {
    // After a cloud sync the section may be enabled and subscribed. If the switch then reports the
    // change, SaveState only stores the value that was just loaded.
    if (m_ToggleSwitch) m_ToggleSwitch->SetIsOn(LoadState());
}

void ToggleSwitchSection::OnEnable() {
    SettingsSection::OnEnable();
    if (m_ToggleSwitch) m_ToggleSwitch->ValueChanged.Replace(this, &ToggleSwitchSection::SaveState);
}

void ToggleSwitchSection::OnDisable() {
    // Unsubscribed before the base class is disabled, the reverse of the order in OnEnable.
    if (m_ToggleSwitch) m_ToggleSwitch->ValueChanged.Remove(this, &ToggleSwitchSection::SaveState);
    SettingsSection::OnDisable();
}

bool MusicSection::LoadState() const { return UserPreferences::MusicEnabled(); }
void MusicSection::SaveState(bool isOn) { UserPreferences::SetMusicEnabled(isOn); }
bool SoundEffectsSection::LoadState() const { return UserPreferences::SoundEffectsEnabled(); }
void SoundEffectsSection::SaveState(bool isOn) { UserPreferences::SetSoundEffectsEnabled(isOn); }
bool VoiceoversSection::LoadState() const { return UserPreferences::VoiceoversEnabled(); }
void VoiceoversSection::SaveState(bool isOn) { UserPreferences::SetVoiceoversEnabled(isOn); }

bool AdvertisementsSection::IsSectionEnabled() const {
    return ToggleSwitchSection::IsSectionEnabled() &&
           Plumo::Advertisements::AdvertisementHelper::CanToggleAdvertisement();
}
bool AdvertisementsSection::LoadState() const { return UserPreferences::AdvertisementsEnabled(); }
void AdvertisementsSection::SaveState(bool isOn) { UserPreferences::SetAdvertisementsEnabled(isOn); }

// --- Reset

void ResetSection::Describe(engine::Type<ResetSection>& type) {
    type.Inherits<SettingsSection>();
    type.Field("m_ResetButton", &ResetSection::m_ResetButton);
}

bool ResetSection::IsSectionEnabled() const {
    // The handler is global and is looked at when the configuration arrives, so a game has to set
    // it before that for the section to be initialised.
    return SettingsSection::IsSectionEnabled() && SettingsConfiguration::ResetHandler != nullptr;
}

void ResetSection::OnEnable() {
    SettingsSection::OnEnable();
    if (m_ResetButton) m_ResetButton->Released.Replace(this, &ResetSection::OnResetButtonReleased);
}

void ResetSection::OnDisable() {
    if (m_ResetButton) m_ResetButton->Released.Remove(this, &ResetSection::OnResetButtonReleased);
    SettingsSection::OnDisable();
}

void ResetSection::OnResetButtonReleased(PlumoUI::IPLUIButton&) {
    // Tested again, as the handler may have been cleared since the section was shown.
    if (SettingsConfiguration::ResetHandler) SettingsConfiguration::ResetHandler->ShowConfirmationPrompt();
}

// --- Texts

void TextSection::Describe(engine::Type<TextSection>& type) {
    type.Inherits<SettingsSection>();
    type.Field("m_ContentDisplay", &TextSection::m_ContentDisplay);
}

void TextSection::OnCreate() {
    // Subscribed once on creation, unlike the locale event, which is followed only while the
    // section is enabled.
    if (m_Expandable) m_Expandable->OpenStarted.Add(this, &TextSection::OnOpenStarted);
    if (m_ContentDisplay) m_ContentDisplay->LayoutCompleted.Add(this, &TextSection::OnLayoutCompleted);
}

void TextSection::OnEnable() {
    SettingsSection::OnEnable();
    Plumo::ILocalizationService::LocaleUpdated.Replace(this, &TextSection::OnLocaleUpdated);
}

void TextSection::OnDisable() {
    Plumo::ILocalizationService::LocaleUpdated.Remove(this, &TextSection::OnLocaleUpdated);
    SettingsSection::OnDisable();
}

void TextSection::OnLocaleUpdated(const Plumo::Localization::Services::LocalePtr&) {
    if (!m_Configuration) return;
    // Initialize puts the text in the new language into m_Content, and it is shown at once,
    // without waiting for the section to be opened.
    Initialize(*m_Configuration);
    ShowContent();
}

void TextSection::OnOpenStarted() {
    constexpr double SECONDS = 0.6; // longer than it takes to open
    // Lays out the text on the first opening. Later ones find m_Content empty and keep what is
    // displayed.
    ShowContent();
    // Climbs from this object through its parents to the nearest scroll view. The result is kept,
    // so later openings skip the search.
    for (engine::SceneObject* object = &Owner(); object && !m_View; object = object->Parent())
        m_View = object->FindComponent<engine::ScrollView>();
    // ScrollToHeader uses the view and its content unchecked. Returning here leaves m_ScrollEnd
    // unset, so OnFrame does not start it.
    if (!m_View || !m_View->Content()) return;
    // Keyboard navigation may have started to scroll to the header
    engine::Tweens::Kill(m_View->FindComponent<PlumoUI::PLUIAutoScroller>());
    // Unscaled time lets the scrolling go on while the game's clock is paused or slowed.
    m_ScrollEnd = engine::Clock::UnscaledNow() + SECONDS;
}

void TextSection::ScrollToHeader() {
    const auto* rect = FindComponent<engine::RectTransform>();
    if (!rect || m_View->IsDragged()) { // the user is dragging the page
        // Ends the scrolling until the section is opened again, so the page does not pull against
        // the user's finger.
        m_ScrollEnd = 0;
        return;
    }
    // Measured anew on each frame, because the page grows while the section opens. Only ratios are
    // used, so the scale of the world units cancels out.
    const auto page = m_View->Content()->WorldCorners(), header = rect->WorldCorners();
    const float height = page[1].y - page[0].y,
                scrollable = 1 - m_View->Viewport().Height() / m_View->Content()->Height();
    // A page that fits its viewport has nothing to scroll, and the divisions below would be by
    // zero.
    if (height <= 0 || scrollable <= 0) return;
    constexpr float SPEED = 12; // a second
    // Position 1 is the page's top and 0 its end. With a page of 3000 and a viewport of 1000, two
    // thirds can scroll. A header 500 below the top gives 500 / 3000 / (2/3) = 0.25, so the target
    // is 0.75. One at 2500 gives 1.25, which is cut to 1: the page stops at its end.
    const float target = 1 - std::min((page[1].y - header[1].y) / height / scrollable, 1.0f),
                now = m_View->NormalizedPosition().y;
    // Covers a share of the remaining distance on each frame: 0.2 at 60 frames a second, so the
    // movement slows towards the target. The limit of 1 keeps a frame longer than 1/12 second from
    // overshooting.
    m_View->SetNormalizedPosition(
        engine::HEIGHT, now + (target - now) * std::min(SPEED * float(engine::Clock::UnscaledDelta()), 1.0f));
}

void TextSection::ShowContent() {
    // An empty text does not clear the display.
    if (m_ContentDisplay && !m_Content.empty()) m_ContentDisplay->SetContent(m_Content);
    m_Content.clear(); // the displayed text stays
}

void TextSection::OnFrame() {
    if (engine::Clock::UnscaledNow() < m_ScrollEnd) ScrollToHeader();
    // The layout event only sets a flag, so several layouts between two frames cost one update.
    // The exchange stands first, so the flag is cleared even without an expandable.
    if (std::exchange(m_IsConstraintsUpdateRequested, false) && m_Expandable)
        m_Expandable->UpdateConstraints();
}

// Each group of the credits ends with a blank line, also the last one.
void CreditsSection::Initialize(const SettingsConfiguration& configuration) {
    SetContent(std::string(Plumo::Trimmed(configuration.Credits())));
}

std::string HowToPlaySection::ToString(const HelpConfiguration::Questions& questions) {
    const auto localized = [](const std::string& key) {
        return key.empty() ? "" : Plumo::LocalizedTextUtility::GetLocalizedText(key, "");
    };
    std::string text;
    for (const auto& [questionKey, answerKey] : questions) {
        const std::string question = localized(questionKey), answer = localized(answerKey);
        // Bold is closed and reopened at each line break, so every line of a question carries its
        // own pair of tags.
        if (!question.empty() && !answer.empty())
            text += "<b>" + Plumo::ReplaceAll(question, "\n", "</b>\n<b>") + "</b>\n" + answer + "\n";
        // Added for entries that were left out as well. An empty entry between two questions thus
        // widens the gap from one blank line to two.
        text += "\n";
    }
    // Cuts the line breaks at both ends, among them those of empty entries; blank lines inside
    // stay. If nothing else is left, begin is npos, and substr would throw on it, hence the test.
    const size_t begin = text.find_first_not_of('\n'), end = text.find_last_not_of('\n');
    return begin == text.npos ? "" : text.substr(begin, end - begin + 1);
}

} // namespace PlumoStudios::Settings
