// The player's age and country, which values are deleted in another country, and invalid values in the two configurations.
#include "ads/advertisement_configuration.h"
#include "ads/fake_ad_network.h"
#include "engine/objects/clock.h"
#include "engine/objects/template.h"
#include "presentation/texts/localized_text.h"
#include "services/configuration/data_server_cache.h"

#include <gmock/gmock.h>

using namespace Plumo::Advertisements;
using Plumo::SaveManager;
using PlumoStudios::DataServerClientModule::DataServerClientLocale;

namespace {
// Adds nothing to the base; it gives these tests a suite name of their own.
class Audience : public Advertising {};
} // namespace

TEST_F(Audience, IsUnderageByBirthYear) {
    Start(R"("ChallengeType": "AGE", "CanToggleAdvertisement": true)", "");
    SaveManager& saved = SaveManager::Instance();
    // An unknown age counts as underage, which is the cautious choice.
    EXPECT_TRUE(AdvertisementHelper::IsUnderage()) << "without a birth year";
    // The game's clock stands in January 2026 and the age of adulthood is 14 by default. Born in
    // 2012 gives 2026 - 2012 = 14, which is old enough; 2013 gives 13, which isn't.
    for (const auto& [year, isUnderage] : {std::pair{2012, false}, {2013, true}, {1985, false}}) {
        saved.Save("BIRTHYEAR", year);
        AdvertisementHelper::UpdateUnderageStatus();
        // The default is the opposite of the expected value, so the check also fails if nothing
        // was saved.
        EXPECT_EQ(saved.Load("UNDERAGE", !isUnderage), isUnderage) << year;
        EXPECT_EQ(AdvertisementHelper::CanToggleAdvertisement(), !isUnderage) << year;
    }
}

TEST_F(Audience, IsResetInAnotherCountry) {
    Start("", "");
    SaveManager& saved = SaveManager::Instance();
    // Saves both values anew, reports the country and tells whether they survived. They have to be
    // kept or deleted together.
    const auto kept = [&](const char* country) {
        saved.Save("BIRTHYEAR", 1985);
        saved.Save("UNDERAGE", false);
        AdvertisementHelper::CheckCountryChange(country);
        EXPECT_EQ(saved.ContainsKey("BIRTHYEAR"), saved.ContainsKey("UNDERAGE"));
        return saved.ContainsKey("BIRTHYEAR");
    };
    EXPECT_TRUE(kept("US")) << "the first one";
    // Neither XX nor an empty code counts as another country, and neither replaces the remembered
    // US, which is still accepted two lines below.
    EXPECT_TRUE(kept("XX"));
    EXPECT_TRUE(kept(""));
    EXPECT_TRUE(kept("US"));
    // A real change deletes the values and remembers CA, so the same country keeps them the next
    // time.
    EXPECT_FALSE(kept("CA"));
    EXPECT_TRUE(kept("CA")) << "once";
}

TEST_F(Audience, HasItsGateByCountry) {
    Start("", "");
    // Without filters the gate is asked for. A list of enabled countries decides alone, even if
    // the other list names the same country; otherwise the disabled list excludes its members. In
    // the last case both filters have the wrong type and count as absent.
    const struct {
        const char *Filters, *Country;
        bool IsAsked;
    } CASES[] = {
        {R"({})", "FR", true},
        {R"({"EnabledMixedAudienceAgeGate": {"Countries": ["US"]}, "DisabledMixedAudienceAgeGate": {"Countries": ["US"]}})",
         "US", true},
        {R"({"EnabledMixedAudienceAgeGate": {"Countries": ["US"]}})", "FR", false},
        {R"({"DisabledMixedAudienceAgeGate": {"Countries": ["US"]}})", "US", false},
        {R"({"DisabledMixedAudienceAgeGate": {"Countries": ["US"]}})", "FR", true},
        {R"({"EnabledMixedAudienceAgeGate": 7, "DisabledMixedAudienceAgeGate": {"Countries": "US"}})", "US",
         true},
    };
    for (const auto& c : CASES) {
        // The country is set first, then the answer replaces the filters of the case before.
        DataServerClientLocale::Instance().SetCountryCode(c.Country);
        m_Server.Answer("AdvertisementHelper", std::string(R"({"FilterActions": )") + c.Filters + "}");
        EXPECT_EQ(AdvertisementHelper::IsAdvertisementMixedAudienceGateEnabledByCountry(), c.IsAsked)
            << c.Filters << " in " << c.Country;
    }
}

TEST_F(Audience, IgnoresInvalidConfigurationValues) {
    Start("", "");
    // A reference suffices for the whole test, because later answers change this same object.
    const AdvertisementHelperConfiguration& helper = AdvertisementHelper::Configuration();
    EXPECT_FALSE(helper.Enabled);
    EXPECT_THAT(helper.AdServices, testing::IsEmpty());
    // An unknown priority type leads to WATERFALL, and the text for the age leaves the default of
    // 14. Names of services are turned into capitals. The 7 among the conditions keeps its place,
    // so the valid one is at index 1.
    m_Server.Answer("AdvertisementHelper",
                    R"({"Enabled": true, "ListOfAdServices": ["Colour"], "PriorityType": "random",
        "CooldownIntervals": {"3": 45, "abc": 10}, "AdulthoodAge": "old", "ConditionalLocations": [7, {"ServicesToCheck": ["a"]}]})");
    EXPECT_THAT(helper.AdServices, testing::ElementsAre("COLOUR"));
    EXPECT_EQ(helper.AdPriorityType, AdvertisementHelperConfiguration::PriorityType::WATERFALL);
    EXPECT_EQ(helper.SecondsBetweenInterstitials, 10);
    EXPECT_EQ(helper.TimedAdInterval, 70);
    EXPECT_EQ(helper.AdulthoodAge, 14);
    EXPECT_THAT(helper.ConditionalLocations.at(1).ServicesToCheck, testing::ElementsAre("A"));

    const AdWrapperConfiguration& network =
        *AdvertisementHelper::GetAdWrapper<fake_ads::Wrapper>()->Configuration();
    // The expected entry below starts with the defaults: the numeric id and the empty priority are
    // ignored, while the text "3" is read as a number. The 5 isn't an object but still yields an
    // entry, hence two.
    m_Server.Answer(
        "COLOUR",
        R"({"Enabled": true, "IgnoreTimeLocations": ["Payoff"], "Locations": [{"Id": 12, "Priority": "",
        "PaidFrequency": 2.5, "MaxAdsPerDay": "3", "EntryPoint": "Mine"}, 5]})");
    ASSERT_EQ(network.Locations.size(), 2u);
    AdConfig::AdEntry entry;
    entry.PaidFrequency = 2; // halves are rounded to even numbers
    entry.MaxAdsPerDay = 3;
    entry.EntryPoint = "Interstitial";
    EXPECT_EQ(network.Locations.front(), entry);
    EXPECT_EQ(AdConfig::AdEntry::FromHashtable(entry.ToHashtable()).MaxAdsPerDay, 3);
    // The number and order of the members are fixed here, so a new member of the entry has to be
    // reflected in these lines.
    ASSERT_EQ(entry.ToList().size(), 22u);
    EXPECT_EQ(entry.ToList().at(20).Key, "MaxAdsPerDay");
    // The sample must describe a default entry, or reading it back would give a different one.
    const engine::List sample = AdConfig::AdEntry::JsonData();
    EXPECT_EQ(AdConfig::AdEntry::FromHashtable(sample.at(0).Members()), AdConfig::AdEntry());

    // The list is rejected as a whole, but Enabled from the same answer is still applied.
    m_Server.Answer("COLOUR", R"({"Enabled": false, "Locations": [{"Enabled": "yes"}]})");
    EXPECT_FALSE(network.Enabled);
    EXPECT_EQ(network.Locations.size(), 2u) << "a broken list changes nothing";
    DataServerClientLocale::Instance().SetCountryCode("CA");
    // The player is in CA. With "fr" listed the video stays; with "ca" it becomes an interstitial,
    // so the case of the code doesn't matter.
    for (const char* country : {"fr", "ca"}) {
        m_Server.Answer(
            "COLOUR",
            R"({"Enabled": true, "Locations": [{"Type": "Video"}], "ShowStaticInterstitialsOnly": [")" +
                std::string(country) + "\"]}");
        EXPECT_EQ(network.Locations.at(0).Type, *country == 'c' ? "Interstitial" : "Video");
    }
    // Null gives a single default entry, unlike the broken list above. IgnoreTimeLocations wasn't
    // mentioned since the first answer and has kept its value.
    m_Server.Answer("COLOUR", R"({"Enabled": true, "Locations": null})");
    EXPECT_EQ(network.Locations, std::vector{AdConfig::AdEntry()});
    EXPECT_THAT(network.IgnoreTimeLocations, testing::ElementsAre("Payoff"));
}

TEST_F(Audience, ReadsHowToRemoveAdvertisements) {
    m_Installation.AddContent("resources/Shop.json", R"({"name": "Shop", "children": [
        {"name": "Text", "components": [{"type": "TextMesh"}, {"type": "LocalizedText"}, {"type": "AdStoreText"}]},
        {"name": "Never", "components": [{"type": "AdRemoval"}]}]})");
    // Makes a new shop for each call, so its text is chosen under the current configuration. The
    // object with AdRemoval is inactive from the start, and when activated it is inactive again
    // one frame later.
    const auto key = [&] {
        auto& shop = engine::Instantiate(*engine::Resources::Load<engine::Template>("Shop"));
        EXPECT_FALSE(shop.Child("Never")->IsActive());
        shop.Child("Never")->SetActive(true);
        m_Runtime.Frame();
        EXPECT_FALSE(shop.Child("Never")->IsActive());
        return shop.FindInChildren<Plumo::LocalizedText>()->Key();
    };
    EXPECT_EQ(key(), "ADVERTISEMENT_REMOVES_ADS");
    Start(R"("CanToggleAdvertisement": true)", "");
    EXPECT_EQ(key(), "ADVERTISEMENT_TOGGLE_REMOVES_ADS");
    // The override wins over the key for toggling, although this answer doesn't mention
    // CanToggleAdvertisement.
    m_Server.Answer("AdvertisementHelper", R"({"RemoveAdsBannerOverrideKey": "OK"})");
    EXPECT_EQ(key(), "OK");
}
