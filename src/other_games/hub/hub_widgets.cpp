/*
 * Implements the small parts of the hub: icons, logos, banners, and helpers that fade, resize or
 * move things. The setup methods store an app's data in m_IconMetadata and put its textures on the
 * images. A later tap reads that data, reports it, and then either asks about the user's interest
 * or raises ButtonTapped, so setup has to come before taps. The fade, the text background and the
 * menu offset each work from a colour or position read earlier or on the spot, not from fixed
 * values.
 */
#include "other_games/hub/hub_widgets.h"

#include "engine/graphics/texture.h"
#include "engine/objects/clock.h"
#include "engine/objects/scenes.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/hub/user_activity.h"
#include "other_games/hub/user_interest.h"
#include "presentation/widgets/ui_panel.h"
#include "ui/texts/plui_text.h"
#include "user/age_gate_telemetry.h"

#include <cmath>

namespace Plumo::PlumoNetwork {

using engine::Image;
using engine::Sprite;
using engine::Vector2;
using Plumo::Telemetry::AgeGateTelemetry;
using eAsset = TappableHubAsset::eType;

REGISTER_TYPE(UIIcon)
REGISTER_TYPE(UILogo)
REGISTER_TYPE(UIBanner)
REGISTER_TYPE(UIContentContainer)
REGISTER_TYPE(UIImageAlpha)
REGISTER_TYPE(UILocalizedAdText)
REGISTER_TYPE(MoreAppsMainMenu)

static void Show(const engine::Ref<Image>& image, const TexturePtr& texture) {
    // If either is null, the image keeps the sprite it had.
    if (image && texture) image->SetSprite(Sprite::Whole(texture));
}

// Callers run this before they open the question or raise ButtonTapped, so that the app and its
// creative are already recorded when the tap is acted on.
static void ReportTap(const UIIcon::IconMetadata& app, eAsset type) {
    UserActivity::AddToHubTelemery(UserActivity::StoreActionType, engine::NameOf(type));
    UserActivity::CreativesTapped(app.AppAcronym, app.AppAssetName);
    UserActivity::AddToHubTelemery(UserActivity::AppName, app.AppAcronym);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::CreativeName, app.AppAssetName);
}

static void AskForInterest(const TexturePtr& picture, eAsset type) {
    PlumoNetworkHubUserInterestService::PresentPopup(picture, PlumoNetworkHubUserInterestView::eLocation::Hub,
                                                     type);
}

// --- Icons

void UIIcon::Describe(engine::Type<UIIcon>& type) {
    type.Inherits<Component>();
    type.Field("m_IconImage", &UIIcon::m_IconImage);
    type.Field("m_UserInterestSupported", &UIIcon::m_UserInterestSupported);
    // Registered as "SplitTitle", without the prefix that the neighbouring names have.
    type.Field("SplitTitle", &UIIcon::m_SplitTitle);
    type.Field("m_AssetType", &UIIcon::m_AssetType);
    type.Field("m_AppNameLine1", &UIIcon::m_AppNameLine1);
    type.Field("m_AppNameLine2", &UIIcon::m_AppNameLine2);
    type.Field("m_SingleLineAppName", &UIIcon::m_SingleLineAppName);
    type.Method("OnIconClicked", &UIIcon::OnIconClicked);
}

void UIIcon::SetupIcon(TexturePtr texture, const std::string& storeKey, const std::string& appNameLine1,
                       const std::string& appNameLine2, const std::string& appName,
                       const std::string& assetName, int iconPosition) {
    EnableUI();
    // Filled by position, so the order has to match the fields of IconMetadata. The app's name
    // becomes AppAcronym, the key by which OnIconClicked finds the app.
    m_IconMetadata = {appNameLine1, appNameLine2,       storeKey,    appName,
                      assetName,    std::move(texture), iconPosition};
    SetupIcon();
}

// Without a texture neither the picture nor the titles change. A split title needs both text
// fields, and if one is absent it does not fall back to the single line, which is used only when
// m_SplitTitle is off.
void UIIcon::SetupIcon() {
    const IconMetadata& app = m_IconMetadata;
    if (!app.IconTexture) return;
    Show(m_IconImage, app.IconTexture);
    if (m_SplitTitle && m_AppNameLine1 && m_AppNameLine2) {
        m_AppNameLine1->SetValue(app.AppNameLine1);
        m_AppNameLine2->SetValue(app.AppNameLine2);
    } else if (!m_SplitTitle && m_SingleLineAppName) {
        m_SingleLineAppName->SetValue(app.AppNameLine1 + " " + app.AppNameLine2);
    }
}

// The frame is the parent object of the image, so hiding it hides the image as well.
void UIIcon::ShowFrame(bool isShown) {
    if (m_IconImage && m_IconImage->Owner().Parent()) m_IconImage->Owner().Parent()->SetActive(isShown);
}

void UIIcon::ToggleTouch(bool enable) {
    if (m_IconImage) m_IconImage->SetAcceptsTouches(enable);
}

// A store key or a URL is enough for a tap to count, so an app with a store key goes through even
// if its metadata is not found. The question appears only if both the app and this icon allow it,
// and then ButtonTapped is not raised here.
void UIIcon::OnIconClicked() {
    if (m_IconMetadata.AppAcronym.empty()) return; // not set up yet
    const auto app = PlumoNetworkCreativesConfiguration::GetAppMetadata(m_IconMetadata.AppAcronym);
    if (m_IconMetadata.StoreKey.empty() && (!app || app->Url.empty())) return; // there is nothing to open
    ReportTap(m_IconMetadata, m_AssetType);
    if (app && app->CheckUserInterest && m_UserInterestSupported)
        AskForInterest(m_IconMetadata.IconTexture, m_AssetType);
    else
        ButtonTapped(m_IconMetadata);
}

void UILogo::SetupIcon(TexturePtr iconTexture, TexturePtr logoTexture, const std::string& storeKey,
                       const std::string& appName, const std::string& assetName) {
    // The metadata holds the icon, not the logo, so a question opened from the logo shows the
    // icon. The title lines stay empty because a logo sets no titles.
    m_IconMetadata = {"", "", storeKey, appName, assetName, std::move(iconTexture), 1};
    m_LogoTexture = std::move(logoTexture);
    SetupIcon();
}

// Replaces the icon's version: the image shows the logo, and no texts are filled in.
void UILogo::SetupIcon() {
    EnableUI();
    Show(m_IconImage, m_LogoTexture);
}

// --- Banners

void UIBanner::Describe(engine::Type<UIBanner>& type) {
    type.Inherits<Component>();
    type.Field("m_IconImage", &UIBanner::m_IconImage);
    type.Field("m_BannerImage", &UIBanner::m_BannerImage);
    type.Field("m_AssetType", &UIBanner::m_AssetType);
    type.Method("OnIconClicked", &UIBanner::OnIconClicked);
}

void UIBanner::SetupBanner(TexturePtr icon, TexturePtr banner, const std::string& storeKey,
                           const std::string& bannerName, const std::string& assetName) {
    m_IconMetadata = {"", "", storeKey, bannerName, assetName, std::move(icon), 1};
    // Kept apart from the metadata, which has room for the icon only; OnIconClicked shows the
    // banner with the question.
    m_BannerTextureToAssign = std::move(banner);
    Show(m_IconImage, m_IconMetadata.IconTexture);
    Show(m_BannerImage, m_BannerTextureToAssign);
}

void UIBanner::OnIconClicked() {
    ReportTap(m_IconMetadata, m_AssetType);
    const auto app = PlumoNetworkCreativesConfiguration::GetAppMetadata(m_IconMetadata.AppAcronym);
    if (app && app->CheckUserInterest)
        AskForInterest(m_BannerTextureToAssign, m_AssetType);
    else
        ButtonTapped(m_IconMetadata);
}

// --- Other parts of the screen

void UIContentContainer::Describe(engine::Type<UIContentContainer>& type) {
    type.Inherits<Component>();
    type.Field("m_PanelTransform", &UIContentContainer::m_PanelTransform);
    type.Field("m_BlurbTransform", &UIContentContainer::m_BlurbTransform);
}

void UIContentContainer::Grow(engine::RectTransform* rect, float height) {
    // Works from the current size, so repeated calls add up. A negative height shrinks the
    // rectangle: -308 turns a height of 1000 into 692.
    if (rect) rect->SetSizeDelta(rect->SizeDelta() + Vector2(0, height));
}

void UIImageAlpha::Describe(engine::Type<UIImageAlpha>& type) {
    type.Inherits<Component>();
    type.Field("m_TargetImage", &UIImageAlpha::m_TargetImage);
    type.Field("m_StartAlpha", &UIImageAlpha::m_StartAlpha);
    type.Field("m_EndAlpha", &UIImageAlpha::m_EndAlpha);
    type.Field("m_Speed", &UIImageAlpha::m_Speed);
}

void UIImageAlpha::OnCreate() {
    // Read here too, so that OnDisable has a colour to restore even if no fade was started.
    if (m_TargetImage) m_StartColor = m_TargetImage->GetColor();
}

void UIImageAlpha::OnDisable() {
    if (m_TargetImage) m_TargetImage->SetColor(m_StartColor);
}

void UIImageAlpha::StartFadeIn() {
    // A fade that is still running would go on writing its own alpha to the same image.
    StopAllRoutines();
    if (!m_TargetImage) return;
    m_StartColor = m_TargetImage->GetColor();
    StartRoutine(FadeIn());
}

// Covers a share of the remaining distance in each frame, so the fade starts fast and slows down.
// With a frame of 0.02, a speed of 0.5 and alpha going from 0 to 1, the share is sin(0.04), about
// 0.04: alpha becomes 0.04, then about 0.078. A larger m_Speed makes the fade slower. If
// m_StartAlpha is not below m_EndAlpha, the image is not changed.
engine::Routine UIImageAlpha::FadeIn() {
    engine::Color color = m_StartColor;
    color.a = m_StartAlpha;
    while (color.a < m_EndAlpha) {
        const float step = std::sin(engine::Clock::Delta() / m_Speed);
        color.a = engine::Lerp(color.a, m_EndAlpha, step);
        if (m_EndAlpha - color.a < 1 / 255.0f) color.a = m_EndAlpha; // it is never reached exactly
        m_TargetImage->SetColor(color);
        co_await engine::NextFrame();
    }
}

void UILocalizedAdText::Describe(engine::Type<UILocalizedAdText>& type) {
    type.Inherits<Component>();
    type.Field("m_AdText", &UILocalizedAdText::m_AdText);
    type.Field("m_AdTextColorFill", &UILocalizedAdText::m_AdTextColorFill);
}

// The distance of a rectangle's left side from its anchor.
static float LeftOffset(const engine::RectTransform& rect) {
    // The pivot is a fraction of the width: at position 10 with width 100 and pivot 0.5, the left
    // side is at -40.
    return rect.AnchoredPosition().x - rect.SizeDelta().x * rect.Pivot().x;
}

void UILocalizedAdText::OnCreate() {
    // Remembers the original left side, before UpdateAdText changes the rectangle.
    if (m_AdTextColorFill) m_RectLength = LeftOffset(m_AdTextColorFill->GetRect());
}

// Moves the left side of the fill to make room for the text while the right side stays in place.
// With pivot 0.5, position 0, width 100 and a measured width of 80 that exceeds the reference, the
// left side goes from -50 to -130: the width becomes 180, the position -40, and the right side
// stays at 50. The target is counted from the original left side, so a second call with the same
// text changes nothing, and a shorter text shrinks the fill again.
void UILocalizedAdText::UpdateAdText() {
    if (!m_AdText || !m_AdTextColorFill) return;
    // Measures the text, since its width depends on the script and the font.
    const float left =
        m_RectLength - std::max(m_AdText->Measure(engine::WIDTH).Preferred, REFERENCE_FILL_WIDTH);
    engine::RectTransform& fill = m_AdTextColorFill->GetRect();
    const float growth = LeftOffset(fill) - left;
    const Vector2 position = fill.AnchoredPosition();
    fill.SetSizeDelta(fill.SizeDelta() + Vector2(growth, 0));
    fill.SetAnchoredPosition(position - Vector2(growth * (1 - fill.Pivot().x), 0));
}

// --- In the game's main menu

void MoreAppsMainMenu::Describe(engine::Type<MoreAppsMainMenu>& type) { type.Inherits<Component>(); }

// Shifts this object once. The search for the bar is repeated each frame until its panel is found,
// and the shift then waits until the panel is no longer hidden.
void MoreAppsMainMenu::OnFrame() {
    if (!m_Flag) return;
    if (!m_Panel)
        if (const engine::SceneObject* bar = engine::Scenes::FindObject("StoreBar"))
            m_Panel = bar->FindComponent<UIPanel>();
    if (!m_Panel || m_Panel->IsHidden()) return;
    Owner().SetLocalPosition(Owner().LocalPosition() - m_Panel->HiddenPositionDiff());
    // Without this the offset would be subtracted again in each frame and the object would drift
    // away.
    m_Flag = false;
}

} // namespace Plumo::PlumoNetwork
