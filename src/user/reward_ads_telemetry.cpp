/*
 * Turns the steps of a rewarded advertisement into telemetry events and keeps the user's running
 * totals. The show, tap and CTA events share one path, which also remembers the button's data in
 * s_LastButton. CloseRewardedAd reads that back, so a button event has to come first if the close
 * is to name its entry point. The totals go through Count, which changes the network user's
 * record, reports the new total as a user property and saves the record.
 */
#include "user/reward_ads_telemetry.h"

#include "core/texts/text.h"
#include "engine/objects/runtime_scoped.h"
#include "services/telemetry/plumo_telemetry.h"
#include "user/network_service.h"
#include "user/network_user.h"

#include <string>

namespace Plumo::PlumoNetwork::Telemetry {

using PlumoStudios::Telemetry::PlumoTelemetry;

static constexpr const char* TYPE = "ThirdParty";

namespace {
// With no button event logged yet, CloseRewardedAd reports these defaults: "Unknown" twice and a
// quantity of 0.
struct Button {
    std::string EntryPoint = "Unknown", EntryPointDetails = "Unknown";
    int CurrencyValueRewarded = 0;
};
engine::RuntimeScoped<Button> s_LastButton;
} // namespace

// Each call replaces the remembered button, so a close describes whichever of the three events
// came last. The texts are copied into strings because the views may not outlive the call.
static void LogRewardedAdButtonEvent(std::string_view eventName, std::string_view entryPoint,
                                     std::string_view entryPointDetails, int currencyValueRewarded) {
    s_LastButton = Button{std::string(entryPoint), std::string(entryPointDetails), currencyValueRewarded};
    PlumoTelemetry::LogEvent(eventName, {{"entry_point", entryPoint},
                                         {"entry_point_details", entryPointDetails},
                                         {"currency_given_qty", std::to_string(currencyValueRewarded)},
                                         {"type", TYPE}});
}

// Adds to one of the user's totals, and reports it.
static void Count(int32_t PlumoNetworkTracking::* total, int amount, const char* property) {
    // Without a network user the amount is neither counted nor reported, and it isn't added later.
    // With a stored total of 7 and an amount of 1, the property becomes "8" and the record is
    // saved with 8.
    PlumoNetworkUser* user = PlumoNetworkService::User();
    if (!user) return;
    int32_t& count = user->UserTelemetry().*total;
    count += amount;
    PlumoTelemetry::SetUserProperty(property, std::to_string(count));
    user->SaveTelemetry();
}

void RewardAdsTelemetry::CacheRewardedAd(std::string_view adResult, std::string_view adType) {
    PlumoTelemetry::LogEvent("CacheRewardedAd", {{"result", adResult}, {"type", adType}});
}

void RewardAdsTelemetry::ShowRewardedAdButton(std::string_view entryPoint, std::string_view entryPointDetails,
                                              int currencyValueRewarded) {
    LogRewardedAdButtonEvent("ShowRewardedAdButton", entryPoint, entryPointDetails, currencyValueRewarded);
}
void RewardAdsTelemetry::TapRewardedAdButton(std::string_view entryPoint, std::string_view entryPointDetails,
                                             int currencyValueRewarded) {
    LogRewardedAdButtonEvent("TapRewardedAdButton", entryPoint, entryPointDetails, currencyValueRewarded);
    Count(&PlumoNetworkTracking::TotalRewardedAdButtonTaps, 1, "AD_REWARDED_TOTAL_TAPS");
}
void RewardAdsTelemetry::TapRewardedAdCTA(std::string_view entryPoint, std::string_view entryPointDetails,
                                          int currencyValueRewarded) {
    LogRewardedAdButtonEvent("TapRewardedAdCTA", entryPoint, entryPointDetails, currencyValueRewarded);
}

// REWARD_FAILED gives Skipped whatever isSkippable says; REWARD_SUCCESS gives NotSkippable when
// the advertisement couldn't be skipped; the rest, NONE included, stays NotSkipped. The duration
// loses its fraction: 12.9 is sent as "12".
void RewardAdsTelemetry::CloseRewardedAd(eRewardResult rewardResult, double duration, bool isSkippable) {
    eSkipResult skipped = eSkipResult::NotSkipped;
    if (rewardResult == eRewardResult::REWARD_FAILED) skipped = eSkipResult::Skipped;
    if (rewardResult == eRewardResult::REWARD_SUCCESS && !isSkippable) skipped = eSkipResult::NotSkippable;
    PlumoTelemetry::LogEvent("CloseRewardedAd",
                             {{"entry_point", s_LastButton.EntryPoint},
                              {"entry_point_details", s_LastButton.EntryPointDetails},
                              {"currency_given_qty", std::to_string(s_LastButton.CurrencyValueRewarded)},
                              {"type", TYPE},
                              {"skippable_result", engine::NameOf(skipped)},
                              {"total_duration", std::to_string(int64_t(duration))},
                              {"exit_reason", "ReturnGame"}});
}

void RewardAdsTelemetry::UpdateTotalRewardedAdsCached() {
    Count(&PlumoNetworkTracking::TotalRewardedAdsCached, 1, "AD_REWARDED_TOTAL_CACHE");
}
void RewardAdsTelemetry::UpdateTotalRewardedAdsViewed() {
    Count(&PlumoNetworkTracking::TotalRewardedAdsViewed, 1, "AD_REWARDED_TOTAL_VIEWS");
}
void RewardAdsTelemetry::UpdateTotalCurrencyFromRewardedAds(int currencyValue) {
    Count(&PlumoNetworkTracking::TotalCurrencyFromRewardedAds, currencyValue, "AD_REWARDED_TOTAL_CURRENCY");
}

// Eligibility replaces the stored flag instead of adding to it, so it doesn't use Count, but it
// keeps the same order: change, report, save.
void RewardAdsTelemetry::UpdateRewardedAdsEligibility(bool isEligible) {
    PlumoNetworkUser* user = PlumoNetworkService::User();
    if (!user) return;
    user->UserTelemetry().RewardedAdsEligible = isEligible;
    PlumoTelemetry::SetUserProperty("AD_REWARDED_ELIGIBLE", ToText(isEligible));
    user->SaveTelemetry();
}

} // namespace Plumo::PlumoNetwork::Telemetry
