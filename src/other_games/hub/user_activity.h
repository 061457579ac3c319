/*
 * Names the values that describe a visit to the hub and declares the calls that gather and report
 * them. The members are static, so callers share one collection and need no object. A caller
 * stores texts under the key constants, then calls the method for what happened. Order matters: a
 * value has to be added before the event that should carry it, and one meant for a closing event
 * has to be there before that call, since closing empties the collection.
 */
#pragma once
// Collects telemetry for one opening of the hub, as an interstitial or with the hub button. Any code may add values; each
// event sends some of them, and the closing event clears them.
//
//     UserActivity::AddToHubTelemery(UserActivity::EntryPoint, "MainMenu");
//     UserActivity::OpenHub();
#include <string>
#include <string_view>

namespace Plumo::PlumoNetwork {

// Declared only, because this header passes just a pointer to it; files that include this one
// don't pull in the download code.
class CachedDownloadRequest;

class UserActivity {
public:
    // These texts, not the constants' names, are the keys under which values are stored and looked
    // up.
    static constexpr const char* OpenReason = "open_reason"; // "Player" or "Automatic"
    static constexpr const char* IconButtonTapped = "icon_button_tapped";
    static constexpr const char* EntryPoint = "entry_point";
    static constexpr const char* EntryPointDetails = "entry_point_details";
    static constexpr const char* NbIconsDisplayed = "nb_icons_displayed";
    static constexpr const char* HubType = "hub_type"; // the layout's name
    static constexpr const char* CloseReason = "close_reason";
    static constexpr const char* TotalDuration = "total_duration";
    static constexpr const char* NBDownloadTapped = "nb_download_tapped";
    static constexpr const char* ListGamesDisplayed = "list_games_displayed";
    static constexpr const char* ListCreativesDisplayed = "list_creatives_displayed";
    static constexpr const char* ListDownloadTapped = "list_download_tapped";
    // The text says "creatives" while the constant says "Creative", so search for both when
    // tracing this value.
    static constexpr const char* ListCreativeTapped = "list_creatives_tapped";
    static constexpr const char* NBIconsTappedOwned = "nb_icons_tapped_owned";
    static constexpr const char* ConnectionStatus = "connection_status";
    static constexpr const char* ConnectionType = "connection_type";
    static constexpr const char* AppName = "app_name";
    static constexpr const char* AppPosition = "app_postion"; // the servers expect this spelling
    // The key reads "video_skipped_after", unlike the constant's name.
    static constexpr const char* VideoSkippedTime = "video_skipped_after";
    static constexpr const char* StoreActionType = "cross_promo_type";
    static constexpr const char* ButtonAnimation = "button_animation";
    static constexpr const char* CampaignName = "campaign_name";
    static constexpr const char* EarlyConceptResponse = "early_concept_response"; // "like" or "dislike"
    static constexpr const char* CreativeFormat = "creative_format";
    static constexpr const char* POSITION_NUMBER_SESSION = "position_number_session";
    static constexpr const char* POSITION_GAME_TAPPED = "position_game_tapped";
    static constexpr const char* LoadedFromCache = "loaded_from_cache";
    static constexpr const char* ResponseTime = "response_time";
    static constexpr const char* DownloadTime = "download_time";
    static constexpr const char* KBTransferred = "KB_size";
    static constexpr const char* KBps = "KB_speed";
    static constexpr const char* ServingInfo = "serving_info";

    // Values are texts, so a caller turns numbers and durations into text first.
    static void AddToHubTelemery(std::string_view key, std::string_view value);
    // An empty result doesn't tell an absent value from one that was added empty.
    static std::string GetValueForKey(std::string_view key); // empty if it wasn't added
    static void CreativesTapped(std::string_view appName, std::string_view assetName); // replaces the last
    static void CreativesDisplayed(std::string_view creativeName, std::string_view assetName,
                                   bool clearFirst);
    static void PromptStore(std::string_view campaignToken);
    static void AddHubButtonAppTappedPosition(std::string_view position);
    static void SetCDNAnalytics(const CachedDownloadRequest* request); // null: nothing was downloaded
    static std::string GetCurrentSessionInterstitialCount();

    static void OpenHub();
    static void OpenInterstitial();
    static void TapCTAPLNHub();
    static void CloseInterstitial();
    static void CloseHub();
};

} // namespace Plumo::PlumoNetwork
