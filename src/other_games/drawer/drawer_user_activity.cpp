/*
 * Gathers the drawer's telemetry in one shared session and logs it as events. Callers fill the
 * session through AddTelemetry and the tap methods, so a value must be there before the event that
 * lists its key. The two open events log some of the keys and leave the session filled.
 * ClosePLNLandingPage turns the recorded taps into values, adds defaults, logs and starts an empty
 * session.
 */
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
// Values holds keys as they are sent. The other fields are raw tap data that ClosePLNLandingPage
// converts.
struct Session {
    EventParameters Values;
    std::string TappedApp, TappedIcon;           // empty before the first tap
    std::string CampaignTokens, TappedPositions; // joined by ","
};
engine::RuntimeScoped<Session> s_Session;
} // namespace

static std::string OrDefault(const std::string& text, const char* defaultValue) {
    return text.empty() ? defaultValue : text;
}

void DrawerUserActivity::AddTelemetry(std::string_view key, std::string_view value) {
    s_Session.Values.Set(key, value);
}
void DrawerUserActivity::IconTapped(std::string_view appCode, std::string_view iconPath) {
    s_Session.TappedApp = appCode;
    s_Session.TappedIcon = iconPath;
}
void DrawerUserActivity::PromptStore(std::string_view campaignToken) {
    Join(s_Session.CampaignTokens, campaignToken);
}
void DrawerUserActivity::AddDrawerAppTappedPosition(std::string_view position) {
    Join(s_Session.TappedPositions, position);
}

static void SetNoIconsDisplayed() {
    s_Session.Values.Set(DrawerUserActivity::ListIconsDisplayed, NO_APPS);
    s_Session.Values.Set(DrawerUserActivity::NbIconsDisplayed, "0");
}
// The count and the list come from the same string, read anew for each event, so they describe the
// same moment.
static void SetAppsOwned() {
    const std::string apps = AppFilter::ListOfInstalledApps();
    s_Session.Values.Set(DrawerUserActivity::NbAppsOwned, std::to_string(Split(apps, ",").size()));
    s_Session.Values.Set(DrawerUserActivity::ListAppsOwned, OrDefault(apps, NO_APPS));
}

void DrawerUserActivity::OpenPLNDrawer() {
    // Icons recorded before the drawer opens are kept; the "no icons" values fill in if there is
    // no list yet.
    if (!s_Session.Values.Find(ListIconsDisplayed)) SetNoIconsDisplayed();
    SetAppsOwned();
    s_Session.Values.Log("OpenPLNDrawer",
                         {EntryPoint, ListIconsDisplayed, NbIconsDisplayed, NbAppsOwned, ListAppsOwned},
                         nullptr);
}

void DrawerUserActivity::OpenPLNPromptDrawer() {
    // AppName must have been added by now, because the installed state is looked up from it.
    s_Session.Values.Set(AppCurrentlyInstalled,
                         AgeGateTelemetry::IsAppInstalled(s_Session.Values.Get(AppName)));
    s_Session.Values.Log("OpenPLNPromptDrawer",
                         {EntryPoint, AppName, AppNameDetails, AppPosition, ListIconsDisplayed,
                          NbIconsDisplayed, AppCurrentlyInstalled},
                         nullptr);
}

void DrawerUserActivity::ClosePLNLandingPage() {
    SetAppsOwned();
    const bool isTapped = !s_Session.TappedApp.empty();
    // After taps on app A at position 2 and app B at position 5, the positions are "2,5", the
    // tapped app is "B" and the number of icons is "1".
    s_Session.Values.Set(POSITION_GAME_TAPPED, OrDefault(s_Session.TappedPositions, NO_TAP));
    s_Session.Values.Set(NbIconsTapped, isTapped ? "1" : "0");
    s_Session.Values.Set(ListIconsTapped, OrDefault(s_Session.TappedApp, NO_TAP));
    s_Session.Values.Set(ListIconsTappedDetails, OrDefault(s_Session.TappedIcon, NO_TAP));
    s_Session.Values.Set(CampaignName, OrDefault(s_Session.CampaignTokens, NO_TAP));
    s_Session.Values.Set(NbIconsTappedOwned, AppFilter::IsAppInstalled(s_Session.TappedApp) ? "1" : "0");
    s_Session.Values.SetMissing(CloseReason, "Play");
    s_Session.Values.SetMissing(EarlyConceptResponse, "N/A");
    s_Session.Values.SetMissing(Duration, "0");
    s_Session.Values.SetMissing(DrawerDisplayed, "false");
    // This must follow the defaults above: a drawer that was not reported as displayed counts as
    // "false" here, and a list recorded for it is replaced by "NoApps" and "0".
    if (!s_Session.Values.Find(ListIconsDisplayed) || s_Session.Values.Get(DrawerDisplayed) == "false")
        SetNoIconsDisplayed();
    PlumoNetworkTelemetry::SetConnectionStatus(s_Session.Values);
    // The copy is logged after the reset, so a value added from then on belongs to the next
    // session.
    const Session session = s_Session;
    s_Session = Session(); // starts the next session
    session.Values.Log("CloseLandingPage",
                       {ListAppsOwned, EntryPoint, NbIconsTapped, ListIconsDisplayed, NbIconsDisplayed,
                        NbAppsOwned, ListIconsTapped, ListIconsTappedDetails, CampaignName,
                        NbIconsTappedOwned, Duration, DrawerDisplayed, CloseReason, EarlyConceptResponse,
                        POSITION_GAME_TAPPED, ConnectionStatus, ConnectionType},
                       nullptr);
}

} // namespace Plumo::CrossPromo
