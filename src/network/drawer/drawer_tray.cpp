/*
 * Shows, hides and places the tray at the upper or lower edge of the screen. It has two panels,
 * the tray itself and the tab with the tray button, which can stay when the tray is gone.
 * m_IsTrayOpen and m_CanClose decide which buttons can be seen; m_CurrentPosition and m_TrayScale
 * decide where things lie. UpdateTrayScale does the placing and runs again after a new
 * configuration, anchor or screen size. The time the tray is out is added up for telemetry.
 */
#include "network/drawer/drawer_tray.h"

#include "core/texts/dorizuv.h"
#include "engine/host/device.h"
#include "engine/objects/layers.h"
#include "engine/picture/camera.h"
#include "engine/picture/material.h"
#include "engine/picture/renderer.h"
#include "localization/localized_text.h"
#include "media/audio_manager.h"
#include "network/drawer/drawer.h"
#include "network/drawer/drawer_user_activity.h"
#include "presentation/screen/screen_fit.h"
#include "presentation/sprites/colors.h"
#include "presentation/widgets/ui_button.h"
#include "presentation/widgets/ui_panel.h"
#include "ui/styles/style_resource.h"

#include <cmath>

namespace Plumo::CrossPromo {

using engine::SceneObject;
using engine::Screen;
using engine::Vector3;

REGISTER_TYPE(CrossPromoUI)

// Distances from the sides of the screen, in the tray's own units.
static constexpr float BUTTON_MARGIN = 46, TEXT_MARGIN = 22, TEXT_MARGIN_WITH_BUTTON = 96;
// Added to the whole width and height, so half of it shows on each side: a text of 200 by 30 gets
// a background of 225 by 40.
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
    type.Field("m_BeginScrollLimit", &CrossPromoUI::m_BeginScrollLimit);
    type.Field("m_EndScrollLimit", &CrossPromoUI::m_EndScrollLimit);
    type.Field("m_TrayHeight", &CrossPromoUI::m_TrayHeight);
}

// The panels are initialized before anything hides them. SetToAnchor already moves the buttons,
// limits and text, so these references must be set by now.
void CrossPromoUI::OnCreate() {
    m_TimeSpentInView.m_OnDone.Add(this, &CrossPromoUI::OnTimerDone);
    Screen::OnResized().Add(this, &CrossPromoUI::UpdateTrayScale);
    for (const auto& panel : {m_Panel, m_TrayButtonPanel})
        panel->Initialize(); // they stand displayed in the template
    m_Panel->SetPanelAnimationComplete({this, &CrossPromoUI::OnPanelAnimationComplete});
    SetToAnchor(m_CurrentPosition);
    m_TrayButtonPanel->HideImmediate(true);
}

void CrossPromoUI::OnStart() {
    Observer::OnStart();
    m_TrayButton->ButtonFiredResponse.Add(this, [this] { TrayButtonFired(); });
    m_HideButton->ButtonFiredResponse.Add(this, [this] { HideButtonFired(); });
    SetupBackground();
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

// Both panels get the same duration, so tab and tray move together. The scale and the text also
// come from the configuration, and UpdateTrayScale renews both.
void CrossPromoUI::OnConfigurationUpdated() {
    const float duration = CrossPromoDrawer::Instance().Configuration().TrayPopUpTime;
    for (const auto& panel : {m_Panel, m_TrayButtonPanel}) panel->SetAnimationDuration(duration);
    UpdateTrayScale();
}

// --- In and out

void CrossPromoUI::Show(bool canClose) {
    m_CanClose = canClose;
    // A tray that is already out only gets its buttons updated: no second sound, telemetry or
    // start of the timer.
    if (!m_Panel->IsHidden()) return UpdateButtons();
    // Set before the text and buttons are updated: FitAdvertisementBackground does nothing while
    // this is false, and UpdateButtons reads it too.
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
    // Read before the panel is hidden. TrayClosed and the sound are only for a tray that was out,
    // so Hide can be called repeatedly.
    const bool wasOpen = !m_Panel->IsHidden();
    if (wasOpen) TrayClosed();
    m_IsTrayOpen = false;
    m_TimeSpentInView.Stop();
    UpdateButtons();
    if (hideImmediately) {
        m_Panel->HideImmediate(true);
        // Called by hand, so that the hide button goes whether or not HideImmediate reports its
        // end.
        OnPanelAnimationComplete(true);
        if (hideTrayButton) return m_TrayButtonPanel->HideImmediate(true);
    } else {
        if (wasOpen) AudioManager::Instance().PlaySFX(TRAY_HIDE_SFX);
        m_Panel->Hide();
        if (hideTrayButton) return m_TrayButtonPanel->Hide();
    }
    // Hiding the tab wins over content, as both branches above return first. With neither asked
    // for, the tab stays as it was.
    if (trayHasContent) m_TrayButtonPanel->Show();
}

// The button on its edge would look out like the tab does.
void CrossPromoUI::OnPanelAnimationComplete(bool isHidden) {
    if (isHidden) m_HideButton->Self().SetActive(false);
}

void CrossPromoUI::SetVisible(bool visible, bool instant) {
    m_IsVisible = visible;
    // Done before the root becomes active, so that the panels don't flash up where they last
    // stood. With instant they come back as they were left.
    if (visible && !instant)
        for (const auto& panel : {m_Panel, m_TrayButtonPanel}) panel->HideImmediate(true);
    m_Root->SetActive(visible);
    (visible ? Visible : Invisible)(instant);
}

void CrossPromoUI::OnTimerDone() {
    // The sum keeps its fractions and only the report is cut: two periods of 10.5 give 10 and then
    // 21. Restarting the timer makes the reports go on while the tray is out.
    m_TotalTimeSpent += m_TimeSpentInView.TimeSpent();
    DrawerUserActivity::AddTelemetry(DrawerUserActivity::Duration, std::to_string(int(m_TotalTimeSpent)));
    m_TimeSpentInView.Start();
}

// --- Places

static void Move(SceneObject& object, float x, float y) {
    // Keeps z, so that placing an object doesn't change its depth.
    object.SetLocalPosition({x, y, object.LocalPosition().z});
}

// Half of what the camera shows, in units: on an upright screen it leaves bars.
static engine::Vector2 HalfScreen() {
    const engine::Camera* camera = engine::Camera::Showing(engine::Layers::GUI);
    // The camera's size is half its height. Without a camera, a 4:3 view of 512 by 384 is assumed.
    const float height = camera ? camera->Size() : 384;
    return {height * (camera ? camera->Aspect() : 4.0f / 3), height};
}
// The same between notches, for what is read or touched at the sides.
static float HalfSafeWidth() { return HalfScreen().x * RepositionToResizeCam::GetSafeAreaRatiosForSymmetricInsets().x; }

void CrossPromoUI::SetToAnchor(eScreenPosition position) {
    m_CurrentPosition = position;
    const bool isTop = position == eScreenPosition::TOP;
    // Must come before HideImmediate, so that the panel goes to the hidden place of the new edge:
    // above it at the top, below it at the bottom.
    m_Panel->SetHiddenPositionDiff({0, isTop ? HIDDEN_POS_DIFFERENCE : -HIDDEN_POS_DIFFERENCE, 0});
    m_Panel->HideImmediate(true);
    OnPanelAnimationComplete(true);
    // Turns the tab over at the top, so that it points into the screen there too.
    m_TrayButtonPanel->Self().Parent()->SetLocalAngles({0, 0, isTop ? 180.0f : 0.0f});
    UpdateTrayScale();
}

// Wide screens are those of phones: there the tray is larger, for the same fingers.
void CrossPromoUI::UpdateTrayScale() {
    const CrossPromoConfiguration& configuration = CrossPromoDrawer::Instance().Configuration();
    const engine::Vector2 half = HalfScreen();
    // A zero in either value keeps the last scale and avoids dividing by zero. The longer side is
    // divided by the shorter, so turning the screen changes nothing: 768 by 384 gives 2, and with
    // a scaler of 1 and a target of 1.5 the scale is 1.33.
    if (configuration.TrayScaler != 0 && configuration.TrayTargetAspectRatio != 0)
        m_TrayScale = configuration.TrayScaler * std::max(half.x / half.y, half.y / half.x) /
                      configuration.TrayTargetAspectRatio;
    // The tray's outer side touches the screen's edge: for half a height of 384, a scale of 1.33
    // and a tray height of 150, its middle lies at 384 - 100 = 284. Places inside the root are
    // divided by the scale, because the root multiplies them again.
    const float edge = half.y - m_TrayScale * m_TrayHeight / 2, side = half.x / m_TrayScale;
    m_Root->SetLocalScale({m_TrayScale, m_TrayScale, 1});
    Move(*m_Root, 0, m_CurrentPosition == eScreenPosition::TOP ? edge : -edge);
    Move(*m_BeginScrollLimit, -side, 0);
    Move(*m_EndScrollLimit, side, 0);
    // The absolute value drops the sign that an earlier call set; otherwise repeated calls could
    // swap the button's side. It sits on the side facing the middle of the screen.
    const float corner = std::abs(m_HideButton->Self().LocalPosition().y);
    Move(m_HideButton->Self(), HalfSafeWidth() / m_TrayScale - BUTTON_MARGIN,
         m_CurrentPosition == eScreenPosition::TOP ? -corner : corner);
    // The text's place depends on the new scale. Listeners are told last, when everything is in
    // its place.
    UpdateAdvertisementText();
    TrayScaleChange(m_TrayScale);
}

void CrossPromoUI::UpdateAdvertisementText() {
    if (!m_AdvertisementText) return;
    const CrossPromoConfiguration& configuration = CrossPromoDrawer::Instance().Configuration();
    const bool isRight = configuration.AdTextPosition == eAdTextPosition::RIGHT;
    SceneObject& object = m_AdvertisementText->Self();
    auto& mesh = *object.FindComponent<engine::TextMesh>();
    mesh.SetAnchor(isRight ? engine::eTextAnchor::MIDDLE_RIGHT : engine::eTextAnchor::MIDDLE_LEFT);
    // Only text on the right makes room for the hide button. If half the safe width is 576 in tray
    // units, it ends at 480 with the button and at 554 without.
    const float side =
        HalfSafeWidth() / m_TrayScale - (m_CanClose && isRight ? TEXT_MARGIN_WITH_BUTTON : TEXT_MARGIN);
    Move(object, isRight ? side : -side, object.LocalPosition().y);
    m_AdvertisementText->m_DefaultText = configuration.AdText;
    m_AdvertisementText->SetKey(configuration.AdTextLocalizationKey);
    m_AdvertisementText->RefreshText();
    // Comes after RefreshText, because the background is measured from the new text.
    FitAdvertisementBackground();
}

void CrossPromoUI::FitAdvertisementBackground() {
    if (!m_IsTrayOpen || !m_AdvertisementText || !m_AdvertisementTextBackground) return;
    SceneObject& object = m_AdvertisementText->Self();
    const engine::Bounds bounds = object.FindComponent<engine::TextMesh>()->LocalBounds();
    SceneObject& background = m_AdvertisementTextBackground->Self();
    // The bounds are relative to the text object, whose anchor is at its side, so their centre is
    // added to find the middle. The background must have the same parent.
    const Vector3 middle = object.LocalPosition() + bounds.Center();
    Move(background, middle.x, middle.y);
    background.SetLocalScale(Vector3(engine::Vector2(bounds.Size()) + TEXT_BACKGROUND_PADDING, 1));
}

void CrossPromoUI::UpdateButtons() {
    // When the tray closes, the hide button is left alone here, so that it slides out with the
    // panel; OnPanelAnimationComplete then switches it off.
    if (m_IsTrayOpen) m_HideButton->Self().SetActive(m_CanClose);
    // Gone only while an open tray can't be closed.
    m_TrayButton->Self().SetActive(!m_IsTrayOpen || m_CanClose);
    m_TrayButtonArrow->SetLocalAngles({0, 0, m_IsTrayOpen ? 180.0f : 0.0f});
}

} // namespace Plumo::CrossPromo
