/*
 * Gathers what happens while the hub or an interstitial is open and logs it as telemetry events.
 * Callers store single values and report displayed and tapped creatives; all of it collects in one
 * shared session. Each event first derives its lists and counts from that session, then logs a
 * chosen set of keys. Opening and tapping leave the session in place, whereas closing takes it
 * out, so the next one starts empty. A value must therefore be stored before the event that lists
 * it.
 */
#include "other_games/hub/user_activity.h"

#include "core/texts/text.h"
#include "engine/objects/runtime_scoped.h"
#include "other_games/downloads/cached_download_request.h"
#include "services/telemetry/event_parameters.h"
#include "user/network_utilities.h"

#include <algorithm>

namespace Plumo::PlumoNetwork {

using PlumoStudios::Telemetry::EventParameters;
using PlumoStudios::Telemetry::StoredParameters;

// Logged where a list of taps is empty at closing, to tell "nothing was tapped" from a missing
// value.
static constexpr const char* NO_TAP = "NoTap";

namespace {
// Everything here is discarded when the hub or an interstitial closes; what has to last longer
// belongs in State.
struct Session {
    EventParameters Values;
    StoredParameters Displayed, Tapped; // names of apps with the file names of their pictures
    std::string CampaignTokens;         // joined by ","
};
// The positions outlast the closing of an interstitial and are taken by CloseHub. The count isn't
// reset by either.
struct State {
    Session Current;
    std::string TappedPositions; // in the hub that the button opens
    int InterstitialCount = 0;
};
engine::RuntimeScoped<State> s_State;

// KEPT lists the file names as they are; STRIPPED lists only the creative's name and stores the
// format apart, as CreativeFormat.
enum class eFormats { KEPT, STRIPPED };

// An empty text is replaced by the default, so with no default given the key is stored with an
// empty value.
void Set(const char* key, std::string_view text, const char* defaultValue = "") {
    s_State.Current.Values.Set(key, text.empty() ? defaultValue : text);
}

std::string Apps(const StoredParameters& creatives) {
    std::string names;
    for (const auto& [app, asset] : creatives) Join(names, app);
    return names;
}

// "AAA_Boat_1920x1080.png" is the creative "AAA_Boat" in the format "1920x1080.png". Shorter names are ignored.
void SplitAssetName(std::string_view asset, std::string& creatives) {
    // Splitting at both "_" and "." gives AAA, Boat, 1920x1080 and png, which is the minimum of
    // four parts. "Boat_1920x1080.png" gives three and is left out of the list.
    std::vector<std::string_view> parts = Split(asset, "_.");
    if (parts.size() < 4) return;
    const std::string_view type = parts.back(), size = parts[parts.size() - 2];
    if (type.empty() || size.empty()) return;
    // Size and type are views copied out of the vector, so they stay valid while erase shifts its
    // elements. What remains, here AAA and Boat, is joined again with "_".
    for (const std::string_view part : {type, size}) parts.erase(std::ranges::find(parts, part));
    std::string creative;
    for (const std::string_view part : parts) Join(creative, part, "_");
    Join(creatives, creative);
    // Each creative overwrites the format, so the last one processed decides. SetAppLists handles
    // the tapped creative after the displayed ones, which lets the tapped one win.
    Set(UserActivity::CreativeFormat, Format("{0}.{1}", size, type));
}

// With STRIPPED, names that SplitAssetName ignores are dropped, so this list can be shorter than
// that of Apps and the two can't be matched by position.
std::string Creatives(const StoredParameters& creatives, eFormats formats) {
    std::string names;
    for (const auto& [app, asset] : creatives) {
        if (formats == eFormats::STRIPPED)
            SplitAssetName(asset, names);
        else
            Join(names, asset);
    }
    return names;
}

void CountDisplayed() {
    const auto& displayed = s_State.Current.Displayed;
    Set(UserActivity::NbIconsDisplayed, std::to_string(std::distance(displayed.begin(), displayed.end())));
}

// Sets the lists of displayed and tapped apps.
void SetAppLists(eFormats formats) {
    // The binding goes by position: a field added to Session or moved in it has to be followed
    // here. The names are references, and the calls below change only the stored values, not the
    // lists being read.
    const auto& [parameters, displayed, tapped, tokens] = s_State.Current;
    const auto isOwned = [](const auto& creative) { return AppFilter::IsAppInstalled(creative.first); };
    CountDisplayed();
    Set(UserActivity::ListGamesDisplayed, Apps(displayed), "Unknown");
    Set(UserActivity::ListCreativesDisplayed, Creatives(displayed, formats), "Unknown");
    Set(UserActivity::ListDownloadTapped, Apps(tapped), NO_TAP);
    Set(UserActivity::ListCreativeTapped, Creatives(tapped, formats), NO_TAP);
    // Since CreativesTapped keeps a single entry, the result is 0 or 1.
    Set(UserActivity::NBIconsTappedOwned,
        std::to_string(std::count_if(tapped.begin(), tapped.end(), isOwned)));
}

// The response and the close reason go through SetMissing instead of Set, because a caller may
// have stored its own before closing.
void SetSummary(eFormats formats) {
    Set(UserActivity::CampaignName, s_State.Current.CampaignTokens, NO_TAP);
    s_State.Current.Values.SetMissing(UserActivity::EarlyConceptResponse, "N/A");
    s_State.Current.Values.SetMissing(UserActivity::CloseReason, "Play");
    SetAppLists(formats);
}
} // namespace

// --- Collecting

void UserActivity::AddToHubTelemery(std::string_view key, std::string_view value) {
    s_State.Current.Values.Set(key, value);
}
std::string UserActivity::GetValueForKey(std::string_view key) { return s_State.Current.Values.Get(key); }

// Only the latest tap is kept, whereas campaign tokens and positions accumulate. After taps on two
// apps the lists name the second one, while CampaignName can hold the tokens of both.
void UserActivity::CreativesTapped(std::string_view appName, std::string_view assetName) {
    s_State.Current.Tapped.Clear();
    s_State.Current.Tapped.Set(appName, assetName);
}
// Pass clearFirst with the first creative of a new screen; without it the creative joins those
// already displayed.
void UserActivity::CreativesDisplayed(std::string_view creativeName, std::string_view assetName,
                                      bool clearFirst) {
    if (clearFirst) s_State.Current.Displayed.Clear();
    s_State.Current.Displayed.Set(creativeName, assetName);
}
void UserActivity::PromptStore(std::string_view campaignToken) {
    Join(s_State.Current.CampaignTokens, campaignToken);
}
void UserActivity::AddHubButtonAppTappedPosition(std::string_view position) {
    Join(s_State.TappedPositions, position);
}

// A null request stands for content that needed no download: the figures are "0", the server is
// "Local" and it counts as loaded from the cache.
void UserActivity::SetCDNAnalytics(const CachedDownloadRequest* request) {
    Set(KBTransferred, request ? std::to_string(request->KBsDownloaded()) : "0");
    Set(KBps, request ? GeneralText(request->DataTransferSpeed()) : "0");
    Set(DownloadTime, request ? GeneralText(request->DownloadTime()) : "0");
    Set(ServingInfo, request ? request->SeverInfo() : "Local");
    Set(ResponseTime, request ? GeneralText(request->ResponseTime()) : "0");
    Set(LoadedFromCache, ToText(!request || request->LoadedFromCache()));
}

std::string UserActivity::GetCurrentSessionInterstitialCount() {
    return std::to_string(s_State.InterstitialCount);
}

// --- Events

void UserActivity::OpenInterstitial() {
    // Raised before anything else, so the handler that reads the count after this call gets the
    // number of the interstitial now open.
    ++s_State.InterstitialCount;
    CountDisplayed();
    s_State.Current.Values.Log("OpenInterstitial", {OpenReason, IconButtonTapped, NbIconsDisplayed,
                                                    EntryPoint, EntryPointDetails, HubType});
}

void UserActivity::OpenHub() {
    CountDisplayed();
    s_State.Current.Values.Log("OpenHub", {OpenReason, IconButtonTapped, ButtonAnimation, NbIconsDisplayed,
                                           EntryPoint, EntryPointDetails, HubType});
}

// The session stays in place, so the same lists are derived again when the hub closes.
void UserActivity::TapCTAPLNHub() {
    SetAppLists(eFormats::KEPT);
    s_State.Current.Values.Log("TapCTAPLNHub",
                               {OpenReason, IconButtonTapped, EntryPoint, HubType, AppName, AppPosition,
                                ListDownloadTapped, ListCreativesDisplayed, ListCreativeTapped,
                                ListGamesDisplayed, NbIconsDisplayed, NBIconsTappedOwned, ButtonAnimation});
}

// Formats are stripped here because this event logs CreativeFormat, which SplitAssetName sets;
// CloseHub doesn't log it and keeps whole file names.
void UserActivity::CloseInterstitial() {
    SetSummary(eFormats::STRIPPED);
    Set(POSITION_NUMBER_SESSION, GetCurrentSessionInterstitialCount());
    // The session is moved out and logged from the temporary, so the shared one is already empty
    // during the call. Everything above must be set before this line.
    std::exchange(s_State.Current, {})
        .Values.Log("CloseInterstitial", {NBIconsTappedOwned,
                                          CreativeFormat,
                                          EntryPoint,
                                          EntryPointDetails,
                                          HubType,
                                          CloseReason,
                                          EarlyConceptResponse,
                                          TotalDuration,
                                          NBDownloadTapped,
                                          ListGamesDisplayed,
                                          ListCreativesDisplayed,
                                          ListDownloadTapped,
                                          ListCreativeTapped,
                                          CampaignName,
                                          ConnectionStatus,
                                          ConnectionType,
                                          POSITION_NUMBER_SESSION,
                                          LoadedFromCache,
                                          ResponseTime,
                                          DownloadTime,
                                          KBTransferred,
                                          KBps,
                                          ServingInfo});
}

void UserActivity::CloseHub() {
    SetSummary(eFormats::KEPT);
    // The positions lie outside Session, so they are cleared separately. The exchanged string
    // lives until Set returns, which keeps the view passed to it valid. Taps at 3 and then 1 are
    // logged in that order.
    Set(POSITION_GAME_TAPPED, std::exchange(s_State.TappedPositions, {}), NO_TAP);
    std::exchange(s_State.Current, {})
        .Values.Log("CloseHub", {NBIconsTappedOwned, IconButtonTapped, ButtonAnimation, EntryPoint,
                                 EntryPointDetails, HubType, CloseReason, EarlyConceptResponse, TotalDuration,
                                 NbIconsDisplayed, NBDownloadTapped, ListGamesDisplayed,
                                 ListCreativesDisplayed, ListDownloadTapped, ListCreativeTapped, CampaignName,
                                 POSITION_GAME_TAPPED, ConnectionStatus, ConnectionType});
}

} // namespace Plumo::PlumoNetwork
