// Rewarded advertisements.
#include "ads/ad_requests.h"
#include "ads/ad_telemetry.h"
#include "services/telemetry/plumo_telemetry.h"
#include "services/validated_time.h"
#include "user/network_service.h"
#include "user/network_user.h"

using Plumo::ValidatedTime;
using Plumo::PlumoNetwork::PlumoNetworkService;
using PlumoStudios::Telemetry::PlumoTelemetry;
using eReward = AdRewardInfo::eRewardResult;

namespace {

// Plays rewarded advertisements from preload to reward on a fake network and checks the order of
// events as one line of text. The two callbacks write into the same s_Network log that holds the
// load and show entries, so Take() returns everything in the order it happened and leaves the log
// empty for the next check. The fixture registers the callbacks. A test then calls Start() with
// its entries, preloads, shows, and runs the runtime for as long as the network needs. Settings of
// s_Network, such as Reward or Broken, have to be made before the step they should influence.
void OnRewardLoaded(bool success, const std::string& location) {
    s_Network.Log((success ? "reward-ready:" : "reward-refused:") + location);
}
void OnReward(eReward result, const AdRewardInfo&) { s_Network.Log(std::string(engine::NameOf(result))); }

class Rewards : public AdRequests {
protected:
    // IsAdsSDK has to be true for rewards: with false, the last test gets no answer at all to a
    // preload.
    Rewards() {
        m_User.LoadProfile();
        AdvertisementHelper::OnRewardPreloadResult.Add(&OnRewardLoaded);
        AdvertisementHelper::OnAdRewardResult.Add(&OnReward);
        s_Network.IsAdsSDK = true;
    }
    // The limit of two a day is what HaveADailyLimit counts on. Star("a", 3) is an entry worth 3
    // Coins.
    static std::string Star(const std::string& id, int coins) {
        return Entry(id,
                     R"("Type": "Reward", "MaxAdsPerDay": 2, "CurrencyType": "Coins", "CurrencyValue": )" +
                         std::to_string(coins));
    }
    // Shows in the same frame as the preload, then allows 1.5 seconds, long enough for the fake
    // advertisement to end and report.
    std::string Play() {
        AdvertisementHelper::PreloadRewardAdvertisement("Payoff");
        AdvertisementHelper::ShowRewardAdvertisement("Payoff");
        m_Runtime.RunFor(1.5);
        return s_Network.Take();
    }
    // A place without a reward gives "0 None".
    static std::string Promised(const std::string& place) {
        return std::to_string(AdvertisementHelper::GetRewardCurrencyValue(place)) + " " +
               AdvertisementHelper::GetRewardCurrencyType(place);
    }
    static std::string Record() { // loaded, seen, earned
        const auto& record = PlumoNetworkService::User()->UserTelemetry();
        return std::to_string(record.TotalRewardedAdsCached) + " " +
               std::to_string(record.TotalRewardedAdsViewed) + " " +
               std::to_string(record.TotalCurrencyFromRewardedAds);
    }

    PlumoNetworkService m_User;
};

} // namespace

TEST_F(Rewards, AreGivenForWatchedAdvertisements) {
    Start(Star("a", 3) + "," + Star("b", 5));
    EXPECT_EQ(Promised("Payoff"), "3 Coins");
    EXPECT_EQ(Promised("Launch"), "0 None");
    // Loading falls through to b, and the promise changes from the first entry's 3 coins to the 5
    // of b.
    s_Network.Broken = {"a"};
    s_Network.Reward = eReward::REWARD_SUCCESS;
    AdvertisementHelper::PreloadRewardAdvertisement("Payoff");
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(s_Network.Take(), "load:a load:b reward-ready:Payoff");
    EXPECT_EQ(Promised("Payoff"), "5 Coins") << "the loaded one";
    EXPECT_EQ(Record(), "1 0 0");

    // With a working again, the show goes to a, so the coins earned rise by 3 and not by the 5 of
    // b.
    s_Network.Broken.clear();
    AdvertisementHelper::ShowRewardAdvertisement("Payoff");
    m_Runtime.RunFor(0.5);
    EXPECT_TRUE(AdvertisementHelper::IsAdBeingDisplayed());
    m_Runtime.RunFor(1);
    EXPECT_EQ(s_Network.Take(), "show:a REWARD_SUCCESS success result");
    EXPECT_FALSE(AdvertisementHelper::IsAdBeingDisplayed());
    EXPECT_EQ(AdvertisementHelper::LastSuccessfullAdService()->ServiceName(), "COLOUR");
    EXPECT_EQ(Record(), "1 1 3");
    std::string reported;
    PlumoTelemetry::EventReported.Add(
        {&m_Server, [&](std::string_view event, std::string_view) { reported = event; }});
    AdvertisementHelper::OnAdPromptShown("Payoff");
    EXPECT_EQ(reported, "ADPROMPT.UNKNOWN.PAYOFF.COLOUR");

    // A mediated network is reported with the next event only.
    AdvertisementHelper::SecondaryAdService = "PINK";
    // The first event uses up the mediated network: PINK is the provider and COLOUR the mediation
    // service. The second has COLOUR as provider and an empty mediation service, hence the space
    // at the end.
    for (const char* provider : {"PINK COLOUR", "COLOUR "}) {
        const auto event = AdvertisementTelemetry::GetTelemetryEvent({"StartAd", {}, "COLOUR", true});
        const auto value = [&](const char* key) {
            const std::string* found = event.GetParameters().Find(key);
            return found ? *found : "";
        };
        EXPECT_EQ(value("provider") + " " + value("mediationService"), provider);
    }

    // The display counts as a success although the reward is refused: these are two separate
    // results.
    s_Network.Reward = eReward::NONE;
    EXPECT_EQ(Play(), "load:a reward-ready:Payoff show:a REWARD_FAILED success result") << "closed too early";
    ExpectIdle();
}

TEST_F(Rewards, AreNotLoadedAfterOneFailedToShow) {
    Start(Star("a", 3));
    // The refusal comes before the network is asked, as there is no load:a in the log.
    AdvertisementHelper::RewardedAdFailedToShow = true;
    AdvertisementHelper::PreloadRewardAdvertisement("Payoff");
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(s_Network.Take(), "reward-refused:Payoff");
}

TEST_F(Rewards, HaveADailyLimit) {
    Start(Star("a", 3));
    const std::string shown = "load:a reward-ready:Payoff show:a REWARD_FAILED success result";
    const std::string refused = "reward-refused:Payoff failure result";
    // Advertisements without a reward count towards the limit, too. The third is refused at the
    // preload, and showing it then ends with a failure.
    for (const std::string& expected : {shown, shown, refused}) EXPECT_EQ(Play(), expected);
    // After 23 hours the limit still holds, after 25 the count starts again.
    ValidatedTime::SetUtcTime(EVENING + 23 * 3600);
    EXPECT_EQ(Play(), refused);
    ValidatedTime::SetUtcTime(EVENING + 25 * 3600);
    for (const std::string& expected : {shown, shown, refused}) EXPECT_EQ(Play(), expected);
}

TEST_F(Rewards, EndWithoutTheNetworksCallback) {
    Start(Star("a", 3));
    s_Network.Showing = fake_ads::eBehaviour::FAILS_DELAYED;
    EXPECT_EQ(Play(), "load:a reward-ready:Payoff show:a REWARD_FAILED failure result");

    // The network never reports the end.
    s_Network.Showing = fake_ads::eBehaviour::IMMEDIATE;
    s_Network.IsEndless = true;
    // There is no load:a this time, because the advertisement that failed to show is still loaded.
    EXPECT_EQ(Play(), "reward-ready:Payoff show:a");
    // From here the clean-up waits about 30 seconds: nothing happens within 29, and by 31 the
    // missing end is replaced by a successful one.
    AdvertisementHelper::GetAdWrapper<fake_ads::Wrapper>()->TriggerTimedCleanUp();
    m_Runtime.RunFor(29);
    EXPECT_EQ(s_Network.Take(), "");
    m_Runtime.RunFor(2);
    EXPECT_EQ(s_Network.Take(), "REWARD_SUCCESS success result");
    ExpectIdle();

    // House advertisements have no rewards.
    s_Network.IsAdsSDK = false;
    AdvertisementHelper::PreloadRewardAdvertisement("Payoff");
    m_Runtime.Frame();
    EXPECT_EQ(s_Network.Take(), "");
}
