#pragma once
// One way of filling one place with an advertisement: what may be shown there, in which order, how often, and what the
// save file must say first. An ad service's configuration lists them. A plain value: copied wherever it goes.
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
    std::string LocationPrefix; // empty: serves every one
    std::string Location = "Default";
    std::string Id;             // the unit that the service is asked for
    std::string Type = "Video"; // of AdType
    int32_t Orientation = 0;
    int32_t CloseButtonTimer = 5; // seconds until a video can be closed
    int32_t Priority = 0;         // smaller ones are tried first
    bool UseAgeGate = false, ShowRewardGate = true;
    bool ShowExitGate = true; // a gate for grown-ups before the store
    bool ShowCloseButton = true, CloseAutomatically = true, UseBumperPage = false;
    int32_t ConfigLocation = 1;
    bool CanSmallClick = true;
    bool IsWhiteListed = false;              // shown although the user wants no advertisements
    int32_t PaidFrequency = 0;               // with every n-th attempt at the place; 0: never
    int32_t SecondsBetweenInterstitials = 0; // between two requests for the place
    bool Enabled = false;
    std::string EntryPoint = "Default"; // for telemetry
    engine::Table RequiredKeys;         // what must be saved
    int32_t CurrencyValue = 0;
    std::string CurrencyType = "None"; // of eCurrencyType
    int32_t MaxAdsPerDay = 0;          // of rewarded ones; 0: no limit

    bool operator==(const AdEntry&) const = default;

    // Members that the table lacks keep their defaults; a text that is none becomes empty. A truth that is none, and a
    // number that can't be one, throw InvalidCast.
    static AdEntry FromHashtable(const engine::Table& table);
    engine::Table ToHashtable() const;
    std::vector<engine::Table::Member> ToList() const; // the same members, in their order
    static engine::List JsonData();                    // "Locations" as a document may begin with them
    bool CheckRequiredKeys() const;
};

} // namespace AdConfig

namespace AdExtensions {
AdConfig::AdType AdType(const AdConfig::AdEntry& entry); // None for a name that is none
} // namespace AdExtensions

} // namespace Plumo::Advertisements
