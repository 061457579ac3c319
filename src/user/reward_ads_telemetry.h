#pragma once
// Telemetry of rewarded advertisements: each step from the button to the reward, and totals that the network's user
// keeps.
#include "engine/objects/names.h"

#include <string_view>

namespace Plumo::PlumoNetwork::Telemetry {

enum class eRewardResult { NONE, REWARD_SUCCESS, REWARD_FAILED };
ENUM_NAMES(eRewardResult, NONE, REWARD_SUCCESS, REWARD_FAILED)

class RewardAdsTelemetry {
public:
    enum class eSkipResult { Unknown, Skipped, NotSkipped, NotSkippable };

    static void CacheRewardedAd(std::string_view adResult, std::string_view adType); // "success" or "failure"

    static void ShowRewardedAdButton(std::string_view entryPoint, std::string_view entryPointDetails,
                                     int currencyValueRewarded);
    static void TapRewardedAdButton(std::string_view entryPoint, std::string_view entryPointDetails,
                                    int currencyValueRewarded);
    static void TapRewardedAdCTA(std::string_view entryPoint, std::string_view entryPointDetails,
                                 int currencyValueRewarded);
    // With the button's last entry point.
    static void CloseRewardedAd(eRewardResult rewardResult, double duration, bool isSkippable);

    static void UpdateTotalRewardedAdsCached();
    static void UpdateTotalRewardedAdsViewed();
    static void UpdateTotalCurrencyFromRewardedAds(int currencyValue);
    static void UpdateRewardedAdsEligibility(bool isEligible);
};
ENUM_NAMES(RewardAdsTelemetry::eSkipResult, Unknown, Skipped, NotSkipped, NotSkippable)

} // namespace Plumo::PlumoNetwork::Telemetry
