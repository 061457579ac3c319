#include "other_games/drawer/drawer_user_activity.h"

#include "core/texts/text.h"
#include "engine/objects/runtime_scoped.h"
#include "services/telemetry/event_parameters.h"
#include "user/age_gate_telemetry.h"
#include "user/network_telemetry.h"
#include "user/network_utilities.h"

namespace Plumo::CrossPromo {

namespace AppFilter = PlumoNetwork::AppFilter;
using Plumo::Telemetry::AgeGateTelemetry;
using PlumoNetwork::Telemetry::PlumoNetworkTelemetry;
using PlumoStudios::Telemetry::EventParameters;

static constexpr const char* NO_TAP = "NoTap";
static constexpr const char* NO_APPS = "NoApps";

namespace {
struct Session {
    EventParameters Values;
    std::string TappedApp, TappedIcon;           // empty before the first tap
    std::string CampaignTokens, TappedPositions; // joined by ","
};
engine::RuntimeScoped<Session> s;
} // namespace

static std::string OrDefault(const std::string& text, const char* defaultValue) {
    return text.empty() ? defaultValue : text;
}

void DrawerUserActivity::AddTelemetry(std::string_view key, std::string_view value) {
    s.Values.Set(key, value);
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
    s.Values.Set(DrawerUserActivity::ListIconsDisplayed, NO_APPS);
    s.Values.Set(DrawerUserActivity::NbIconsDisplayed, "0");
}
static void SetAppsOwned() {
    const std::string apps = AppFilter::ListOfInstalledApps();
    s.Values.Set(DrawerUserActivity::NbAppsOwned, std::to_string(Split(apps, ",").size()));
    s.Values.Set(DrawerUserActivity::ListAppsOwned, OrDefault(apps, NO_APPS));
}

void DrawerUserActivity::OpenPLNDrawer() {
    if (!s.Values.Find(ListIconsDisplayed)) SetNoIconsDisplayed();
    SetAppsOwned();
    s.Values.Log("OpenPLNDrawer",
                 {EntryPoint, ListIconsDisplayed, NbIconsDisplayed, NbAppsOwned, ListAppsOwned}, nullptr);
}

void DrawerUserActivity::OpenPLNPromptDrawer() {
    s.Values.Set(AppCurrentlyInstalled, AgeGateTelemetry::IsAppInstalled(s.Values.Get(AppName)));
    s.Values.Log("OpenPLNPromptDrawer",
                 {EntryPoint, AppName, AppNameDetails, AppPosition, ListIconsDisplayed, NbIconsDisplayed,
                  AppCurrentlyInstalled},
                 nullptr);
}

void DrawerUserActivity::ClosePLNLandingPage() {
    SetAppsOwned();
    const bool isTapped = !s.TappedApp.empty();
    s.Values.Set(POSITION_GAME_TAPPED, OrDefault(s.TappedPositions, NO_TAP));
    s.Values.Set(NbIconsTapped, isTapped ? "1" : "0");
    s.Values.Set(ListIconsTapped, OrDefault(s.TappedApp, NO_TAP));
    s.Values.Set(ListIconsTappedDetails, OrDefault(s.TappedIcon, NO_TAP));
    s.Values.Set(CampaignName, OrDefault(s.CampaignTokens, NO_TAP));
    s.Values.Set(NbIconsTappedOwned, AppFilter::IsAppInstalled(s.TappedApp) ? "1" : "0");
    s.Values.SetMissing(CloseReason, "Play");
    s.Values.SetMissing(EarlyConceptResponse, "N/A");
    s.Values.SetMissing(Duration, "0");
    s.Values.SetMissing(DrawerDisplayed, "false");
    if (!s.Values.Find(ListIconsDisplayed) || s.Values.Get(DrawerDisplayed) == "false") SetNoIconsDisplayed();
    PlumoNetworkTelemetry::SetConnectionStatus(s.Values);
    const Session session = s;
    s = Session(); // starts the next session
    session.Values.Log("CloseLandingPage",
                       {ListAppsOwned, EntryPoint, NbIconsTapped, ListIconsDisplayed, NbIconsDisplayed,
                        NbAppsOwned, ListIconsTapped, ListIconsTappedDetails, CampaignName,
                        NbIconsTappedOwned, Duration, DrawerDisplayed, CloseReason, EarlyConceptResponse,
                        POSITION_GAME_TAPPED, ConnectionStatus, ConnectionType},
                       nullptr);
}

} // namespace Plumo::CrossPromo
