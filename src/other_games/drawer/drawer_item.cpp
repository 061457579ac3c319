/*
 * Handles a tap on an app's icon, from the button to the store page, and collects the icons that
 * the scroll list shows. OnTapped raises ButtonFired and records telemetry, then takes one of
 * three ways: a popup for planned apps, an exit gate, or the product page directly. The gate's
 * callbacks can run after the icon is gone, so they work on copies and not on members. SetApp has
 * to give an item its code before RefreshComponentList can match it with the configuration.
 */
#include "other_games/drawer/drawer_item.h"

#include "core/texts/text.h"
#include "engine/graphics/material.h"
#include "engine/graphics/renderer.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/drawer/drawer.h"
#include "other_games/drawer/drawer_configuration.h"
#include "other_games/drawer/drawer_user_activity.h"
#include "other_games/hub/hub_gate.h"
#include "other_games/hub/user_interest.h"
#include "platform/store_localization.h"
#include "platform/utils.h"
#include "presentation/widgets/ui_button.h"
#include "services/telemetry/plumo_telemetry.h"
#include "shell/gates/age_gate_builder.h"
#include "user/age_gate_telemetry.h"
#include "user/network_configuration.h"
#include "user/network_service.h"
#include "user/network_user.h"
#include "user/network_utilities.h"
#include "user/store_pages.h"

namespace Plumo::CrossPromo {

using namespace PlumoNetwork;
using Plumo::Telemetry::AgeGateTelemetry;
using PlumoStudios::AgeGates::AgeGateBuilder;
using PlumoStudios::AgeGates::eResult;
using PlumoStudios::Telemetry::PlumoTelemetry;

REGISTER_TYPE(CrossPromoItem)
REGISTER_TYPE(CrossPromoScrollData)

void CrossPromoItem::Describe(engine::Type<CrossPromoItem>& type) {
    type.Inherits<Component>();
    type.Field("m_Button", &CrossPromoItem::m_Button);
    type.Field("m_Image", &CrossPromoItem::m_Image);
    type.Field("m_Highlight", &CrossPromoItem::m_Highlight);
}

engine::Vector3 CrossPromoItem::GetButtonResolution() {
    return PlumoNetworkHardwareSettings::ButtonResolution(
        CrossPromoDrawer::Instance().Configuration().StandardImageResolution);
}

std::string CrossPromoItem::GetStoreRegionCode() { return ToLower(StoreLocalization::Locale().CountryCode); }

void CrossPromoItem::SetApp(const std::string& app) {
    m_App = app;
    // RefreshComponentList compares this id with the configured apps, so an entry without it would
    // be missing from the list.
    if (auto* entry = Owner().FindComponent<ScrollDataItem>()) entry->SetItemId(app);
}

void CrossPromoItem::OnStart() {
    // An item without a button is displayed but doesn't react to taps.
    if (m_Button) m_Button->ButtonFiredResponse.Add(this, &CrossPromoItem::OnTapped);
}

void CrossPromoItem::SetTextures(std::shared_ptr<engine::Texture> icon, std::shared_ptr<engine::Texture> mask,
                                 std::shared_ptr<engine::Texture> highlight) {
    // Keeping the icon also marks it as loaded: OnTapped tests m_Icon, and the popup and the gate
    // reuse it as their picture.
    if (icon) m_Image->OwnMaterial()->SetMainTexture(m_Icon = std::move(icon));
    if (mask) m_Image->OwnMaterial()->SetTexture("_SrcTex", std::move(mask));
    if (!highlight || !m_Highlight) return;
    m_Highlight->OwnMaterial()->SetMainTexture(std::move(highlight));
    // The highlight's object is switched on here, once it has a texture to show.
    m_Highlight->Owner().SetActive(true);
}

// --- Opening the store

// The campaign parameters tell the store from where the page was opened.
static void OpenProductPage(const std::string& app, const std::string& storeKey,
                            const std::string& location) {
    const PlumoNetworkUser* user = PlumoNetworkService::User();
    IAppDistributor* store = PlumoNetworkService::Distributer();
    // Without a user or a store nothing is opened, and no prompt is recorded either.
    if (!user || !store) return;
    // With prefix "X", tiers 2 and 1 and location "menu" the token is "X_2_1_Ico_Dra_menu".
    const std::string token =
        Format("{0}_{1}_{2}_Ico_Dra_{3}", PlumoNetworkConfiguration::CampaignTokenPrefix(),
               user->PlayerTierByLocale(), user->PlayerSpendingTier(), location);
    DrawerUserActivity::PromptStore(token);
    DrawerUserActivity::OpenPLNPromptDrawer();
    if (storeKey.empty()) { // the app has a web page
        const auto metadata = PlumoNetworkCreativesConfiguration::GetAppMetadata(app);
        // An app with neither a store key nor a web address opens nothing, although the prompt was
        // recorded above.
        if (metadata && !metadata->Url.empty()) Utils::OpenUrl(metadata->Url);
        return;
    }
    engine::Table parameters{{"utm_campaign", token}, {"utm_medium", "Ico"}, {"utm_source", "Drawer"}};
    store->OpenProductPage(storeKey, parameters);
}

void CrossPromoItem::OnTapped() {
    CrossPromoDrawer& drawer = CrossPromoDrawer::Instance();
    const CrossPromoConfiguration& configuration = drawer.Configuration();
    // If the configuration doesn't ask for this, a tap also works before the icon has arrived.
    if (configuration.DisableAppButtonUntilLoaded && !m_Icon) return;
    if (drawer.CurrentState() != CrossPromoController::eState::SHOW) return; // closed during the touch
    // Raised first, so that the controller has noted the app and its position before the tap is
    // reported below.
    ButtonFired(m_App);

    const auto app = PlumoNetworkCreativesConfiguration::GetAppMetadata(m_App);
    const std::string iconPath = app ? app->IconURI() : "";
    // The name is the part before the first underscore: "puzzle_blue_1" gives "puzzle". Without an
    // underscore find returns npos and the whole path is kept; without metadata it is empty.
    DrawerUserActivity::AddTelemetry(DrawerUserActivity::AppName, iconPath.substr(0, iconPath.find('_')));
    DrawerUserActivity::AddTelemetry(DrawerUserActivity::AppNameDetails, iconPath);
    PlumoTelemetry::LogEvent("TapIconCrossPromoDrawer", {{"app", m_App}});
    DrawerUserActivity::IconTapped(m_App, iconPath);
    // Checked before the gate, because such an app has no store page to lead to.
    if (app && app->CheckUserInterest) // a planned app, which isn't in the store
        return PlumoNetworkHubUserInterestService::PresentPopup(
            m_Icon, PlumoNetworkHubUserInterestView::eLocation::Drawer, TappableHubAsset::eType::Ico);
    if (configuration.ShowAgeGate && !drawer.SuppressExitGate)
        ShowExitGate(app ? app->EndCardText : "", iconPath);
    else
        OpenProductPage(m_App, m_StoreKey, drawer.CurrentLocationName());
}

// The drawer and this icon may be destroyed before the gate closes.
void CrossPromoItem::ShowExitGate(const std::string& title, const std::string& iconPath) const {
    const CrossPromoConfiguration& configuration = CrossPromoDrawer::Instance().Configuration();
    // Both are copied into local strings, which the success callback then copies again, so it
    // needs neither the drawer nor this item.
    const std::string location = CrossPromoDrawer::Instance().CurrentLocationName(), storeKey = m_StoreKey;
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::EntryPoint, "Drawer");
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::EntryPointDetails, location);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::CreativeName, iconPath);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::AppName, m_App);
    AgeGateTelemetry::AddProperty(AgeGateTelemetry::HubType, "Drawer");

    // Shared, because the close callback needs the session after this function has returned.
    const auto session = std::make_shared<ExitGateSession>();
    AgeGateBuilder gate;
    // By default the gate asks for one of four pictures. The configuration may set a question that is harder to guess.
    const auto* gates = PlumoStudios::AgeGates::AgeGateInitializer::Configuration();
    if (!gates || !gates->HasLocationOverride(ToUpper(location)))
        gate.ChallengeType = PlumoStudios::AgeGates::eChallengeType::EXIT_SHAPE_IMAGE;
    gate.ChallengeParameters = {{"APP_NAME", title},
                                {"MESSAGE_DISPLAY_DELAY_DURATION", configuration.AgeGateMessageDisplayDelay}};
    // The picture is added only if it was loaded; otherwise the gate gets no image parameter.
    if (configuration.ShowAgeGateImage && m_Icon)
        gate.ChallengeParameters.Set("IMAGE_SHAPE_GATE", engine::Value::Record(m_Icon));
    gate.FlowParameters = {{"AGE_GATE_FIRING_LOCATION", location}};
    // m_App is copied under a new name on purpose: using the member inside the lambda would
    // capture the pointer to this item, which may be destroyed by then.
    gate.OnSucceeded([=, app = m_App] {
        OpenProductPage(app, storeKey, location);
        // Instance is used only after this check, as the drawer may have been destroyed while the
        // gate was open.
        if (!CrossPromoDrawer::IsInstanceNull()) CrossPromoDrawer::Instance().ShouldSuppressExitGate();
    });
    gate.OnClosed([session](eResult result) {
        // Runs for each result, so the back button is restored whether the gate was passed or not.
        session->RestoreBackButton();
        session->End(result);
    });
    if (gate.ShowAgeGate()) session->Begin(); // else the flow is busy with another view
}

// --- The list

void CrossPromoScrollData::RefreshComponentList() {
    const auto& apps = CrossPromoDrawer::Instance().Configuration().AppDetails;
    // Rebuilt from nothing, otherwise a second refresh would list the same items twice.
    m_ComponentList.clear();
    // Items of removed apps still exist below this object, so each one is checked against the
    // current configuration.
    for (ScrollDataItem* item : Owner().FindAllInChildren<ScrollDataItem>(false))
        if (item->IsEnabled() && Contains(apps, item->ItemId())) m_ComponentList.emplace_back(item);
}

} // namespace Plumo::CrossPromo
