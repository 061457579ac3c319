// The rules for advertisements: configuration, saved values, time, location and attempt decide the result.
#include "ads/advertisement_configuration.h"
#include "ads/fake_ad_network.h"
#include "engine/objects/clock.h"
#include "platform/desktop_platform.h"
#include "services/saving/user_preferences.h"
#include "shell/settings_configuration.h"

#include <gmock/gmock.h>

using namespace Plumo::Advertisements;
using engine::Clock;
using Plumo::SaveManager;
using PlumoStudios::Settings::Configurations::SettingsConfiguration;
using PlumoStudios::Settings::Configurations::UserPreferences;

namespace {

// Asks the network whether it may show an interstitial and compares both the reason and the
// entries that remain. Each Case carries its entries and further members as JSON text, which
// ReturnTheReason pastes into the helper's and the network's documents. Its Before function then
// changes the clock, the saved values, the preferences or the connection, and one frame later
// CanShowInterstitial is asked. All these functions work on global state, which is why plain
// function pointers are enough, and the numbers are template arguments because the pointer takes
// none.
struct Case {
    const char* Name;
    // Flags, which can be combined: OffAndOffline expects two of them at once.
    int Result;
    // A refusal doesn't imply an empty list. Off and TwoToday refuse and leave a, while a failed
    // frequency or key check removes the entry.
    const char* Left; // ids of the entries that may be shown
    std::string Entries;
    void (*Before)() = nullptr;
    const char* Network = ""; // further members of its document
    const char* Helper = "";  // and of the helper's
    // Compared with an entry's PaidFrequency. With 3, attempt 6 passes and attempt 4 doesn't. With
    // 0 the entry is never shown, not even at attempt 0. Entries without a frequency pass.
    int Attempt = 1;
    // Entries without a LocationPrefix fit every prefix asked for here: "Day" keeps a, which has
    // none, and c, but drops b, which wants "Night".
    const char* Prefix = "";
    // Skips the wait before the first advertisement: TimeIgnored succeeds with THREE_MINUTES and
    // no play time saved.
    bool IgnoreTimers = false;
};

AdWrapper& Network() { return *AdvertisementHelper::GetAdWrapper<fake_ads::Wrapper>(); }

// Makes a request in the past and returns to the present, so that the network remembers one from
// that many seconds ago. With 120 seconds required between two, 60 are too few and exactly 120 are
// enough.
template <int Seconds> void AskedBefore() {
    Clock::SetUtc(EVENING - Seconds);
    Network().ShowAd("Payoff", 0, {});
    Clock::SetUtc(EVENING);
}
// Lets the session last that long, as the clock stood at EVENING before. Of the 30 seconds
// required, 29 fail and 31 pass.
template <int Seconds> void Later() { Clock::SetUtc(EVENING + Seconds); }
// The saved value is in minutes. Reaching the limit is enough: 3 of 3 pass, 2 don't.
template <int Minutes> void Played() { SaveManager::Instance().Save("TotalPlayTime", Minutes); }
// Presets the network's own counter for today. A count equal to the limit refuses, so 2 of 2 is
// too many. In FirstOneIsFree the first entry has no limit, and even a count of 9 neither refuses
// nor removes the limited b behind it.
template <int Count> void Rewarded() {
    SaveManager::Instance().Save(AdWrapper::ADS_SHOWN_TODAY_COUNT, Count);
}
// Has an effect only if the configuration has CanToggleAdvertisement. Entries with IsWhiteListed
// stay even then.
void SwitchOff() { UserPreferences::SetAdvertisementsEnabled(false); }
// The preference is off, but its section is hidden from the settings. The expected result is
// SUCCESS: a switch that can't be reached doesn't count.
void HideSwitch() {
    SwitchOff();
    SettingsConfiguration::CustomDisabledSectionIds.insert("ADVERTISEMENTS");
}
// One value of each type that RequiredKeys can be compared with. The text "3" matches the number
// 3, but false doesn't match a saved true. A key that was never saved fails even if 0 is required,
// and so does null. That leaves a, b and c of the six entries in EnoughOfAll.
void SaveSome() {
    SaveManager& saved = SaveManager::Instance();
    saved.Save("Stars", 3);
    saved.Save("Name", "Mirra");
    saved.Save("Ratio", 0.5f);
    saved.Save("Night", true);
}

class Rules : public Advertising, public testing::WithParamInterface<Case> {};

} // namespace

TEST_P(Rules, ReturnTheReason) {
    const Case& test = GetParam();
    Start(R"("Enabled": true, "ListOfAdServices": ["Colour"])" + std::string(test.Helper),
          R"("PreloadRequired": false, "Locations": [)" + test.Entries + "]" + test.Network);
    // Has to follow Start: AskedBefore needs a configured network, and Later moves the clock of a
    // session that has already begun.
    if (test.Before) test.Before();
    m_Runtime.Frame();
    AdWrapper::Entries entries;
    EXPECT_EQ(Network().CanShowInterstitial("Payoff", test.Prefix, entries, test.Attempt, test.IgnoreTimers),
              test.Result);
    // The ids are single letters, so "ac" means a and c, in the order of the configuration.
    std::string left;
    for (const auto& entry : entries) left += entry.Id;
    EXPECT_EQ(left, test.Left);
}

using enum AdWrapper::eShowInterstitialResult;
// Each begins with a comma because it is appended to members that are already there. Enabled and
// the first run have to be switched on explicitly: NothingThereEither passes neither and is
// refused for both reasons.
constexpr const char
    *IS_ON = R"(, "Enabled": true, "InterstitialsFirstRun": true)",
    *ON_LATER = R"(, "Enabled": true, "InterstitialsFirstRun": false)",
    *THREE_MINUTES = R"(, "Enabled": true, "IntersitialsFirstRun": true, "MinutesBeforeFirstAd": 3)",
    *THIRTY_SECONDS =
        R"(, "Enabled": true, "InterstitialsFirstRun": true, "SecondsBeforeFirstAdForSession": 30)",
    *MAY_SWITCH_OFF = R"(, "CanToggleAdvertisement": true)";
// Members inside an entry, so without the leading comma.
constexpr const char* TWO_MINUTES_APART = R"("SecondsBetweenInterstitials": 120)";
constexpr const char* TWO_A_DAY = R"("Type": "Reward", "MaxAdsPerDay": 2)";
// The names become part of the test names, so they have to be unique and free of spaces and
// punctuation. Most refusals stand beside a case that differs in one value and succeeds, which
// shows where the limit lies. A new rule needs both, or a check that refuses everything would
// pass.
INSTANTIATE_TEST_SUITE_P(
    Advertising, Rules,
    testing::Values(
        Case{"NothingAgainstIt", SUCCESS, "ab", Entry("a") + "," + Entry("b"), nullptr, IS_ON},
        Case{"Off", ADVERTISEMENT_DISABLED, "a", Entry("a"), nullptr, R"(, "InterstitialsFirstRun": true)"},
        Case{"OffAndOffline", ADVERTISEMENT_DISABLED | INTERNET_UNREACHABLE, "a", Entry("a"),
             [] { Plumo::SetReachability(engine::eReachability::NONE); },
             R"(, "InterstitialsFirstRun": true)"},
        Case{"NothingThereEither",
             ADVERTISEMENT_DISABLED | FIRST_LAUNCH_CHECK_FAILED | NO_ADS_IN_LOCATION_ENABLED, "", ""},
        Case{"FirstRun", FIRST_LAUNCH_CHECK_FAILED, "a", Entry("a"), nullptr, ON_LATER},
        Case{"ButtonInFirstRun", SUCCESS, "a", Entry("a"),
             [] { AdvertisementHelper::SetCurrentAdType(AdConfig::AdType::HubButton); }, ON_LATER},
        Case{"PlayedTooLittle", SHOW_MINUTES_BEFORE_FIRST_AD_FAILED, "a", Entry("a"), &Played<2>,
             THREE_MINUTES},
        Case{"PlayedEnough", SUCCESS, "a", Entry("a"), &Played<3>, THREE_MINUTES},
        Case{"JustStarted", SESSION_PLAY_TIME_BEFORE_FIRST_AD_FAILED, "a", Entry("a"), &Later<29>,
             THIRTY_SECONDS},
        Case{"StartedLongAgo", SUCCESS, "a", Entry("a"), &Later<31>, THIRTY_SECONDS},
        Case{"TimeIgnored", SUCCESS, "a", Entry("a"), nullptr, THREE_MINUTES, "", 1, "", true},
        Case{"OnlyOtherPlaces", NO_ADS_IN_LOCATION_ENABLED, "",
             Entry("a", R"("Enabled": false)") + "," + Entry("b", "", "payoff"), nullptr, IS_ON},
        Case{"OnePrefix", SUCCESS, "ac",
             Entry("a") + "," + Entry("b", R"("LocationPrefix": "Night")") + "," +
                 Entry("c", R"("LocationPrefix": "Day")"),
             nullptr, IS_ON, "", 1, "Day"},
        Case{"OtherPrefix", LOCATION_PREFIX_UNDEFINED, "", Entry("a", R"("LocationPrefix": "Night")"),
             nullptr, IS_ON, "", 1, "Day"},
        Case{"SwitchedOff", PROMO_TOGGLE_DISABLED, "", Entry("a"), &SwitchOff, IS_ON, MAY_SWITCH_OFF},
        Case{"AllowedAllTheSame", SUCCESS, "b", Entry("a") + "," + Entry("b", R"("IsWhiteListed": true)"),
             &SwitchOff, IS_ON, MAY_SWITCH_OFF},
        Case{"NoSuchSwitch", SUCCESS, "a", Entry("a"), &SwitchOff, IS_ON},
        Case{"SwitchIsHidden", SUCCESS, "a", Entry("a"), &HideSwitch, IS_ON, MAY_SWITCH_OFF},
        Case{"EveryThird", SUCCESS, "ab", Entry("a", R"("PaidFrequency": 3)") + "," + Entry("b"), nullptr,
             IS_ON, "", 6},
        Case{"NotThisTime", FREQUENCY_CHECK_FAILED, "", Entry("a", R"("PaidFrequency": 3)"), nullptr, IS_ON,
             "", 4},
        Case{"Never", FREQUENCY_CHECK_FAILED, "", Entry("a", R"("PaidFrequency": 0)"), nullptr, IS_ON, "", 0},
        Case{"AskedAMinuteAgo", AD_TIMER_FAILED, "", Entry("a", TWO_MINUTES_APART), &AskedBefore<60>, IS_ON},
        Case{"AskedTwoMinutesAgo", SUCCESS, "a", Entry("a", TWO_MINUTES_APART), &AskedBefore<120>, IS_ON},
        Case{"AskedWhenever", SUCCESS, "a", Entry("a", TWO_MINUTES_APART), &AskedBefore<60>,
             R"(, "Enabled": true, "InterstitialsFirstRun": true, "IgnoreTimeLocations": ["Payoff"])"},
        Case{"TwoToday", MAX_ADS_SHOWN_TODAY, "a", Entry("a", TWO_A_DAY), &Rewarded<2>, IS_ON},
        Case{"OneToday", SUCCESS, "a", Entry("a", TWO_A_DAY), &Rewarded<1>, IS_ON},
        Case{"FirstOneIsFree", SUCCESS, "ab", Entry("a") + "," + Entry("b", TWO_A_DAY), &Rewarded<9>, IS_ON},
        Case{"TooFewStars", REQUIRED_KEY_CHECK_FAILED, "", Entry("a", R"("RequiredKeys": {"Stars": 4})"),
             &SaveSome, IS_ON},
        Case{"EnoughOfAll", SUCCESS, "abc",
             Entry("a", R"("RequiredKeys": {"Stars": 3, "Name": "Mirra"})") + "," +
                 Entry("b", R"("RequiredKeys": {"Stars": "3", "Ratio": 0.5})") + "," +
                 Entry("c", R"("RequiredKeys": {"Night": true})") + "," +
                 Entry("d", R"("RequiredKeys": {"Night": false})") + "," +
                 Entry("e", R"("RequiredKeys": {"Moon": 0})") + "," +
                 Entry("f", R"("RequiredKeys": {"Stars": null})"),
             &SaveSome, IS_ON}),
    [](const auto& info) { return info.param.Name; });
