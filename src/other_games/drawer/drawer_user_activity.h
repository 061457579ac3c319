#pragma once
// Collects telemetry about the drawer during one visit of the landing page. Any code may add values. Three events send them;
// the last one, when the page closes, also clears them.
//
//     DrawerUserActivity::AddTelemetry(DrawerUserActivity::EntryPoint, "LandingPage");
//     DrawerUserActivity::OpenPLNDrawer();
#include <string>
#include <string_view>

namespace Plumo::CrossPromo {

class DrawerUserActivity {
public:
    static constexpr const char* EntryPoint = "entry_point";
    static constexpr const char* NbIconsTapped = "nb_icons_tapped";
    static constexpr const char* ListIconsTapped = "list_icons_tapped";
    static constexpr const char* ListIconsTappedDetails = "list_icons_tapped_details";
    static constexpr const char* CampaignName = "campaign_name";
    static constexpr const char* NbIconsTappedOwned = "nb_icons_tapped_owned";
    static constexpr const char* Duration = "duration";
    static constexpr const char* CloseReason = "close_reason";
    static constexpr const char* DrawerDisplayed = "drawer_displayed";
    static constexpr const char* ConnectionStatus = "connection_status";
    static constexpr const char* ConnectionType = "connection_type";
    static constexpr const char* AppName = "app_name";
    static constexpr const char* AppNameDetails = "app_name_details";
    static constexpr const char* NbIconsDisplayed = "nb_icons_displayed";
    static constexpr const char* ListIconsDisplayed = "list_icons_displayed";
    static constexpr const char* AppPosition = "app_position";
    static constexpr const char* AppCurrentlyInstalled = "app_currently_installed";
    static constexpr const char* ListAppsOwned = "list_apps_owned";
    static constexpr const char* NbAppsOwned = "nb_apps_owned";
    static constexpr const char* EarlyConceptResponse = "early_concept_response";
    static constexpr const char* POSITION_GAME_TAPPED = "position_game_tapped";

    static void AddTelemetry(std::string_view key, std::string_view value);
    static void IconTapped(std::string_view appCode, std::string_view iconPath); // overwrites the last one
    static void PromptStore(std::string_view campaignToken);
    static void AddDrawerAppTappedPosition(std::string_view position); // appends to a list

    static void OpenPLNDrawer();
    static void OpenPLNPromptDrawer(); // call this when an icon opens a store page
    static void ClosePLNLandingPage();
};

} // namespace Plumo::CrossPromo
