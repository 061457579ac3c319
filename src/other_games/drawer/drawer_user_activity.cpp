#include "other_games/drawer/drawer_user_activity.h"

#include "core/texts/text.h"
#include "engine/objects/runtime_scoped.h"
#include "services/telemetry/telemetry_facts.h"
#include "user/age_gate_telemetry.h"
#include "user/network_telemetry.h"
#include "user/network_utilities.h"

namespace Plumo::CrossPromo {

namespace AppFilter = PlumoNetwork::AppFilter;
using Plumo::Telemetry::AgeGateTelemetry;
using PlumoNetwork::Telemetry::PlumoNetworkTelemetry;
using PlumoStudios::Telemetry::TelemetryFacts;

static constexpr const char* NO_TAP = "NoTap";
static constexpr const char* NO_APPS = "NoApps";

namespace {
struct Visit {
    TelemetryFacts Facts;
    std::string TappedApp, TappedIcon;           // empty before the first tap
    std::string CampaignTokens, TappedPositions; // joined by ","
};
engine::RuntimeScoped<Visit> s;
} // namespace

static std::string Or(const std::string& text, const char* defaultValue) {
    return text.empty() ? defaultValue : text;
}

void DrawerUserActivity::AddTelemetry(std::string_view key, std::string_view value) {
    s.Facts.Set(key, value);
}
void DrawerUserActivity::IconTapped(std::string_view appCode, std::string_view iconPath) {
    s.TappedApp = appCode;
    s.TappedIcon = iconPath;
}
void DrawerUserActivity::PromptStore(std::string_view campaignToken) {
    Join(s.CampaignTokens, campaignToken);
}
void DrawerUserActivity::AddDrawerAppTappedPosition(std::string_view position) {
    Join(s.TappedPositions, position);
}

static void SetNoIconsDisplayed() {
    s.Facts.Set(DrawerUserActivity::ListIconsDisplayed, NO_APPS);
    s.Facts.Set(DrawerUserActivity::NbIconsDisplayed, "0");
}
static void SetAppsOwned() {
    const std::string apps = AppFilter::ListOfInstalledApps();
    s.Facts.Set(DrawerUserActivity::NbAppsOwned, std::to_string(Split(apps, ",").size()));
    s.Facts.Set(DrawerUserActivity::ListAppsOwned, Or(apps, NO_APPS));
}

void DrawerUserActivity::OpenPLNDrawer() {
    if (!s.Facts.Find(ListIconsDisplayed)) SetNoIconsDisplayed();
    SetAppsOwned();
    s.Facts.Log("OpenPLNDrawer",
                {EntryPoint, ListIconsDisplayed, NbIconsDisplayed, NbAppsOwned, ListAppsOwned}, nullptr);
}

void DrawerUserActivity::OpenPLNPromptDrawer() {
    s.Facts.Set(AppCurrentlyInstalled, AgeGateTelemetry::IsAppInstalled(s.Facts.Get(AppName)));
    s.Facts.Log("OpenPLNPromptDrawer",
                {EntryPoint, AppName, AppNameDetails, AppPosition, ListIconsDisplayed, NbIconsDisplayed,
                 AppCurrentlyInstalled},
                nullptr);
}

void DrawerUserActivity::ClosePLNLandingPage() {
    SetAppsOwned();
    const bool isTapped = !s.TappedApp.empty();
    s.Facts.Set(POSITION_GAME_TAPPED, Or(s.TappedPositions, NO_TAP));
    s.Facts.Set(NbIconsTapped, isTapped ? "1" : "0");
    s.Facts.Set(ListIconsTapped, Or(s.TappedApp, NO_TAP));
    s.Facts.Set(ListIconsTappedDetails, Or(s.TappedIcon, NO_TAP));
    s.Facts.Set(CampaignName, Or(s.CampaignTokens, NO_TAP));
    s.Facts.Set(NbIconsTappedOwned, AppFilter::IsAppInstalled(s.TappedApp) ? "1" : "0");
    s.Facts.SetMissing(CloseReason, "Play");
    s.Facts.SetMissing(EarlyConceptResponse, "N/A");
    s.Facts.SetMissing(Duration, "0");
    s.Facts.SetMissing(DrawerDisplayed, "false");
    if (!s.Facts.Find(ListIconsDisplayed) || s.Facts.Get(DrawerDisplayed) == "false") SetNoIconsDisplayed();
    PlumoNetworkTelemetry::SetConnectionStatus(s.Facts);
    const Visit visit = s;
    s = Visit(); // the next one begins
    visit.Facts.Log("CloseLandingPage",
                    {ListAppsOwned, EntryPoint, NbIconsTapped, ListIconsDisplayed, NbIconsDisplayed,
                     NbAppsOwned, ListIconsTapped, ListIconsTappedDetails, CampaignName, NbIconsTappedOwned,
                     Duration, DrawerDisplayed, CloseReason, EarlyConceptResponse, POSITION_GAME_TAPPED,
                     ConnectionStatus, ConnectionType},
                    nullptr);
}

} // namespace Plumo::CrossPromo
