#pragma once
// One entry of an ad service's configuration: an ad unit, the location in the game where it may be shown, its priority and
// frequency, and the saved values that it requires. A plain value type.
#include "engine/objects/names.h"
#include "engine/objects/value.h"

#include <string>
#include <vector>

namespace Plumo::Advertisements {

namespace AdConfig {

enum class AdType { None, Interstitial, Video, Banner, Reward, HubButton };
ENUM_NAMES(AdType, None, Interstitial, Video, Banner, Reward, HubButton)
enum class eCurrencyType { None, Coins, Time };
ENUM_NAMES(eCurrencyType, None, Coins, Time)

struct AdEntry {
    std::string LocationPrefix; // empty: matches every prefix
    std::string Location = "Default";
    std::string Id;             // the ad unit's id at the service
    std::string Type = "Video"; // the name of an AdType
    int32_t Orientation = 0;
    int32_t CloseButtonTimer = 5; // seconds until a video can be closed
    int32_t Priority = 0;         // smaller ones are tried first
    bool UseAgeGate = false, ShowRewardGate = true;
    bool ShowExitGate = true; // a parental gate before the store opens
    bool ShowCloseButton = true, CloseAutomatically = true, UseBumperPage = false;
    int32_t ConfigLocation = 1;
    bool CanSmallClick = true;
    bool IsWhiteListed = false;              // shown even if the user has disabled advertisements
    int32_t PaidFrequency = 0;               // shown at every n-th attempt at its location; 0: never
    int32_t SecondsBetweenInterstitials = 0; // between two requests for the location
    bool Enabled = false;
    std::string EntryPoint = "Default"; // for telemetry
    engine::Table RequiredKeys;         // values that the save file must hold
    int32_t CurrencyValue = 0;
    std::string CurrencyType = "None"; // the name of an eCurrencyType
    int32_t MaxAdsPerDay = 0;          // limit for rewarded advertisements; 0: none

    bool operator==(const AdEntry&) const = default;

    // Members that the table lacks keep their defaults. A value of the wrong type makes a string empty; for a bool or a
    // number it throws InvalidCast.
    static AdEntry FromHashtable(const engine::Table& table);
    engine::Table ToHashtable() const;
    std::vector<engine::Table::Member> ToList() const; // the same members, in their order
    static engine::List JsonData();                    // a template for a document's "Locations"
    bool CheckRequiredKeys() const;
};

} // namespace AdConfig

namespace AdExtensions {
AdConfig::AdType AdType(const AdConfig::AdEntry& entry); // None for an unknown name
} // namespace AdExtensions

} // namespace Plumo::Advertisements
