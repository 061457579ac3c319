/*
 * Moves, scales and labels the drawer's tray and its buttons, and turns button presses into events
 * for the controller, which decides what happens. Show and Hide slide or jump the two panels and
 * keep the open flag, the buttons, the sounds and the timer in step with them. SetToAnchor puts
 * the tray at the top or bottom of the screen, and UpdateTrayScale derives its size and the
 * positions of its parts from the camera and the configuration. Layout waits until OnStart has
 * run, so earlier calls only store their values.
 */
#include "other_games/drawer/drawer_tray.h"

#include "core/texts/dorizuv.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/material.h"
#include "engine/graphics/renderer.h"
#include "engine/host/device.h"
#include "engine/objects/layers.h"
#include "media/audio_manager.h"
#include "other_games/drawer/drawer.h"
#include "other_games/drawer/drawer_user_activity.h"
#include "presentation/sprites/colors.h"
#include "presentation/texts/localized_text.h"
#include "presentation/widgets/ui_button.h"
#include "presentation/widgets/ui_panel.h"
#include "ui/styles/style_resource.h"
#include "user/hardware_settings.h"

#include <algorithm>
#include <cmath>

namespace Plumo::CrossPromo {

using engine::SceneObject;
using engine::Screen;
using engine::Vector3;

REGISTER_TYPE(ResettableRepositionToResizeCam)
REGISTER_TYPE(CrossPromoUI)

// The position of the advertising label on a screen of 1024 units, with and without a close button beside it.
static constexpr float AD_TEXT_WITH_BUTTON = 416, AD_TEXT_NO_BUTTON = 490;
// Added to the whole size and not to each side: a text of 200 by 30 gets a background of 225 by
// 40.
static constexpr engine::Vector2 TEXT_BACKGROUND_PADDING{25, 10};

void CrossPromoUI::Describe(engine::Type<CrossPromoUI>& type) {
    type.Inherits<Observer>();
    type.Field("m_Root", &CrossPromoUI::m_Root);
    type.Field("m_Panel", &CrossPromoUI::m_Panel);
    type.Field("m_TrayButtonPanel", &CrossPromoUI::m_TrayButtonPanel);
    type.Field("m_TrayButton", &CrossPromoUI::m_TrayButton);
    type.Field("m_HideButton", &CrossPromoUI::m_HideButton);
    type.Field("m_TrayButtonArrow", &CrossPromoUI::m_TrayButtonArrow);
    type.Field("m_Background", &CrossPromoUI::m_Background);
    type.Field("m_DarkenedBackgrounds", &CrossPromoUI::m_DarkenedBackgrounds);
    type.Field("m_AdvertisementText", &CrossPromoUI::m_AdvertisementText);
    type.Field("m_AdvertisementTextBackground", &CrossPromoUI::m_AdvertisementTextBackground);
    type.Field("m_AdvertisementTextResize", &CrossPromoUI::m_AdvertisementTextResize);
    type.Field("m_HideButtonResize", &CrossPromoUI::m_HideButtonResize);
    type.Field("m_BeginScrollLimit", &CrossPromoUI::m_BeginScrollLimit);
    type.Field("m_EndScrollLimit", &CrossPromoUI::m_EndScrollLimit);
    type.Field("m_TrayHeight", &CrossPromoUI::m_TrayHeight);
}

void CrossPromoUI::OnCreate() {
    m_TimeSpentInView.m_OnDone.Add(this, &CrossPromoUI::OnTimerDone);
    Screen::OnResized().Add(this, &CrossPromoUI::UpdateTrayScale);
    for (const auto& panel : {m_Panel, m_TrayButtonPanel})
        panel->Initialize(); // in the template they are at their visible position
    m_Panel->SetPanelAnimationComplete({this, &CrossPromoUI::OnPanelAnimationComplete});
    // Sets the hidden offset for the default position. The scaling at its end is skipped, since
    // OnStart hasn't run yet.
    SetToAnchor(m_CurrentPosition);
    m_TrayButtonPanel->HideImmediate(true);
}

void CrossPromoUI::OnStart() {
    Observer::OnStart();
    m_TrayButton->ButtonFiredResponse.Add(this, [this] { TrayButtonFired(); });
    m_HideButton->ButtonFiredResponse.Add(this, [this] { HideButtonFired(); });
    SetupBackground();
    // Must be set before the call below, which would otherwise return without doing anything.
    m_HasStarted = true;
    UpdateTrayScale();
}

void CrossPromoUI::SetupBackground() {
    const auto* style = PlumoStudios::PlumoUI::PLUIStyle::Style();
    // Without a style the materials keep the colours they have.
    if (!style)
        return Dorizuv::LogWarning("CrossPromoDrawer",
                                   "There currently is no Style set to choose material colours with for your "
                                   "tray. Is your PLUIStyle scriptable asset missing a reference?");
    const engine::Color color = engine::ToColor(style->PrimaryColor());
    if (m_Background) m_Background->OwnMaterial()->SetColor("_Color", color);
    for (const auto& background : m_DarkenedBackgrounds)
        if (background) background->OwnMaterial()->SetColor("_Color", ColorExtensions::Darken(color, 0.5f));
}

void CrossPromoUI::OnConfigurationUpdated() {
    const float duration = CrossPromoDrawer::Instance().Configuration().TrayPopUpTime;
    // Both panels get the same duration so that they move together.
    for (const auto& panel : {m_Panel, m_TrayButtonPanel}) panel->SetAnimationDuration(duration);
    UpdateTrayScale();
}

// --- Showing and hiding

void CrossPromoUI::Show(bool canClose) {
    // Stored first, because the buttons and the position of the advertising label depend on it.
    m_CanClose = canClose;
    // If the tray is already open only the buttons are updated, so the event, the sound and the
    // telemetry are not repeated.
    if (!m_Panel->IsHidden()) return UpdateButtons();
    m_IsTrayOpen = true;
    TrayOpened();
    DrawerUserActivity::OpenPLNDrawer();
    DrawerUserActivity::AddTelemetry(DrawerUserActivity::DrawerDisplayed, "true");
    UpdateAdvertisementText();
    UpdateButtons();
    AudioManager::Instance().PlaySFX(TRAY_SHOW_SFX);
    for (const auto& panel : {m_Panel, m_TrayButtonPanel}) panel->Show();
    m_TimeSpentInView.Start();
}

void CrossPromoUI::Hide(bool hideImmediately, bool hideTrayButton, bool trayHasContent) {
    // Read before the panel is hidden. Hiding a closed tray again then raises no event and plays
    // no sound.
    const bool wasOpen = !m_Panel->IsHidden();
    if (wasOpen) TrayClosed();
    m_IsTrayOpen = false;
    m_TimeSpentInView.Stop();
    // Comes after the open flag is cleared, so that the tray button becomes active again and its
    // arrow turns back.
    UpdateButtons();
    if (hideImmediately) {
        m_Panel->HideImmediate(true);
        // Called directly, so that the hide button is switched off at once in the immediate case
        // too.
        OnPanelAnimationComplete(true);
        if (hideTrayButton) return m_TrayButtonPanel->HideImmediate(true);
    } else {
        if (wasOpen) AudioManager::Instance().PlaySFX(TRAY_HIDE_SFX);
        m_Panel->Hide();
        if (hideTrayButton) return m_TrayButtonPanel->Hide();
    }
    // Reached only if the tray button may stay. Without content it is left as it is, since there
    // would be nothing to open.
    if (trayHasContent) m_TrayButtonPanel->Show();
}

// The hide button is on the tray's edge and would still be visible.
void CrossPromoUI::OnPanelAnimationComplete(bool isHidden) {
    if (isHidden) m_HideButton->Owner().SetActive(false);
}

void CrossPromoUI::SetVisible(bool visible, bool instant) {
    m_IsVisible = visible;
    // Puts the panels in their hidden position first, so that the tray slides in when the Visible
    // event makes the controller apply its state again.
    if (visible && !instant)
        for (const auto& panel : {m_Panel, m_TrayButtonPanel}) panel->HideImmediate(true);
    // The flag and the root are set before the event is raised, because the controller's handler
    // checks IsVisible before it rebuilds the list.
    m_Root->SetActive(visible);
    (visible ? Visible : Invisible)(instant);
}

void CrossPromoUI::OnTimerDone() {
    // The total is not reset between runs: two runs of 5 report 5 and then 10. The conversion to
    // int cuts off decimals, so 12.9 is sent as 12.
    m_TotalTimeSpent += m_TimeSpentInView.TimeSpent();
    DrawerUserActivity::AddTelemetry(DrawerUserActivity::Duration, std::to_string(int(m_TotalTimeSpent)));
    m_TimeSpentInView.Start();
}

// --- Positions

static void Move(SceneObject& object, float x, float y) {
    // The depth is kept, so moving a part doesn't change what it is in front of.
    object.SetLocalPosition({x, y, object.LocalPosition().z});
}

void CrossPromoUI::SetToAnchor(eScreenPosition position) {
    // Stored before anything else, as UpdateTrayScale and PlaceOnEdge read it.
    m_CurrentPosition = position;
    const bool isTop = position == eScreenPosition::TOP;
    // The tray leaves the screen towards its own edge: upwards at the top, downwards at the
    // bottom.
    m_Panel->SetHiddenPositionDiff({0, isTop ? HIDDEN_POS_DIFFERENCE : -HIDDEN_POS_DIFFERENCE, 0});
    // Changing the anchor closes the panel without an animation, so a caller that wants it open
    // has to show it afterwards.
    m_Panel->HideImmediate(true);
    OnPanelAnimationComplete(true);
    m_TrayButtonPanel->Owner().Parent()->SetLocalAngles({0, 0, isTop ? 180.0f : 0.0f});
    UpdateTrayScale();
}

// Scales the tray up on wide screens (phones), so that icons are large enough to tap. Uses the aspect ratio of the game's part
// of the screen, without black bars.
void CrossPromoUI::UpdateTrayScale() {
    if (!m_HasStarted) return; // the parts aren't initialised yet
    const engine::Camera* camera = engine::Camera::ForLayer(engine::Layers::GUI);
    const float height = camera ? camera->Size() : 384;
    const float ratio = camera ? camera->Aspect() : PlumoNetwork::PlumoNetworkHardwareSettings::ScreenRatio();
    const CrossPromoConfiguration& configuration = CrossPromoDrawer::Instance().Configuration();
    // If either value is 0 the tray keeps its present scale, which also avoids a division by zero.
    if (configuration.TrayScaler != 0 && configuration.TrayTargetAspectRatio != 0)
        m_TrayScale =
            configuration.TrayScaler * std::max(ratio, 1 / ratio) / configuration.TrayTargetAspectRatio;
    // The tray's centre lies half its scaled height inside the edge: with height 384, a tray of
    // 200 and scale 1.2 that is 384 - 120 = 264. The scroll limits scale with the root, so their
    // distance is divided by the scale: 384 * 1.5 / 1.2 = 480 at ratio 1.5.
    const float edge = height - m_TrayScale * m_TrayHeight / 2, side = height * ratio / m_TrayScale;
    const bool isTop = m_CurrentPosition == eScreenPosition::TOP;
    m_Root->SetLocalScale({m_TrayScale, m_TrayScale, 1});
    Move(*m_Root, 0, isTop ? edge : -edge);
    Move(*m_BeginScrollLimit, -side, 0);
    Move(*m_EndScrollLimit, side, 0);
    PlaceOnEdge(*m_HideButtonResize, m_HideButtonResize->StartPosition());
    UpdateAdvertisementText();
    // Raised last, when the scroll limits are in place, because the controller rebuilds the list
    // in response.
    TrayScaleChange(m_TrayScale);
}

// On the tray's edge towards the middle of the screen.
void CrossPromoUI::PlaceOnEdge(ResettableRepositionToResizeCam& part, Vector3 position) const {
    // Sets the sign instead of flipping it. The result becomes the new start position, so a plain
    // negation would move the part to the other side at each call: 150 becomes -150 at the top and
    // stays there.
    position.y = std::copysign(position.y, m_CurrentPosition == eScreenPosition::TOP ? -1.0f : 1.0f);
    part.SetStartPosition(position);
    part.SetScaler({1 / m_TrayScale, 1});
    part.Refresh(true);
}

void CrossPromoUI::UpdateAdvertisementText() {
    if (!m_AdvertisementText) return;
    const CrossPromoConfiguration& configuration = CrossPromoDrawer::Instance().Configuration();
    const bool isRight = configuration.AdTextPosition == eAdTextPosition::RIGHT;
    m_AdvertisementText->FindComponent<engine::TextMesh>()->SetAnchor(
        isRight ? engine::eTextAnchor::MIDDLE_RIGHT : engine::eTextAnchor::MIDDLE_LEFT);
    Vector3 position = m_AdvertisementTextResize->StartPosition();
    // On the right the label moves inwards from 490 to 416 to make room for the close button; on
    // the left it needs no room.
    position.x = isRight ? (m_CanClose ? AD_TEXT_WITH_BUTTON : AD_TEXT_NO_BUTTON) : -AD_TEXT_NO_BUTTON;
    PlaceOnEdge(*m_AdvertisementTextResize, position);
    m_AdvertisementText->m_DefaultText = configuration.AdText;
    m_AdvertisementText->SetKey(configuration.AdTextLocalizationKey);
    // Comes after both the default text and the key are set, so that the refresh uses the new
    // values.
    m_AdvertisementText->RefreshText();
}

void CrossPromoUI::FitAdvertisementTextBackground() {
    if (!m_IsTrayOpen || !m_AdvertisementText || !m_AdvertisementTextBackground) return;
    const SceneObject& word = m_AdvertisementText->Owner();
    const engine::Bounds bounds = word.FindComponent<engine::TextMesh>()->LocalBounds();
    // The text is anchored at one side, so its middle is not at its own position: a right-aligned
    // text of width 200 at 490 has its middle at 390.
    const Vector3 middle = word.LocalPosition() + bounds.Center();
    SceneObject& background = m_AdvertisementTextBackground->Owner();
    Move(background, middle.x, middle.y);
    background.SetLocalScale(Vector3(engine::Vector2(bounds.Size()) + TEXT_BACKGROUND_PADDING, 1));
}

void CrossPromoUI::UpdateButtons() {
    // On closing, the hide button is left alone so that it slides out with the tray;
    // OnPanelAnimationComplete switches it off afterwards.
    if (m_IsTrayOpen) m_HideButton->Owner().SetActive(m_CanClose);
    // A closed tray can be opened with this button, but an open one keeps it only if it may be
    // closed.
    m_TrayButton->Owner().SetActive(!m_IsTrayOpen || m_CanClose);
    m_TrayButtonArrow->SetLocalAngles({0, 0, m_IsTrayOpen ? 180.0f : 0.0f});
}

} // namespace Plumo::CrossPromo
