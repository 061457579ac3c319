#pragma once
// Whether there are advertisements, from which services, and at which locations. This comes from the data server only: without
// its response, or without a value there, they are disabled.
#include "services/configuration/filterable_configuration.h"
#include "user/gate_types.h"

#include <string>
#include <vector>

namespace Plumo::Advertisements {

namespace AdvertisementAdConfig {

// What is shown before an advertisement: a message, a parental gate or both, in this order.
enum class eWarningViewAction { NONE, AGE_GATE, MESSAGE_BOX, MESSAGE_BOX_AGE_GATE, AGE_GATE_MESSAGE_BOX };
ENUM_NAMES(eWarningViewAction, NONE, AGE_GATE, MESSAGE_BOX, MESSAGE_BOX_AGE_GATE, AGE_GATE_MESSAGE_BOX)

// Once one of the services has shown an advertisement at one of the checked locations, only white-listed entries are shown
// at the skipped ones.
struct ConditionalRule {
    std::vector<std::string> LocationsCheckedForCondition{"LocationName1"};
    std::vector<std::string> SkipDisplayForTheseLocations{"LocationName2"};
    std::vector<std::string> ServicesToCheck{"DefaultService1", "DefaultService2"};
    static ConditionalRule FromHashtable(const engine::Table& table);
};

} // namespace AdvertisementAdConfig

class AdvertisementHelperConfiguration final
    : public PlumoStudios::Configurations::SwrveDynamicConfiguration {
public:
    enum class PriorityType { NONE, CYCLE, WATERFALL };
    using Texts = std::vector<std::string>;

    std::string Key() const override { return "AdvertisementHelper"; }
    bool IsCacheEnabled() const override { return false; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;

    bool Enabled = false;
    Texts AdServices; // names in upper case, in the order in which they are tried
    PriorityType AdPriorityType = PriorityType::WATERFALL;
    int32_t SecondsBetweenInterstitials = 0, TimedAdInterval = 60;
    Texts ListOfDisabledLocations = DefaultDisabledLocations();
    Texts ListOfEnabledTelemetryLocations; // events that request an advertisement
    engine::Table FilterActions;           // name to {"Countries": [...]}
    std::vector<AdvertisementAdConfig::ConditionalRule> ConditionalLocations;

    // --- Warnings and parental gates
    bool CanToggleAdvertisement = false;
    bool AdvertisementWarningEnabled = false, AdvertisementWarningShowOnce = false;
    int32_t AdvertisementWarningFrequency = 1;
    AdvertisementAdConfig::eWarningViewAction WarningViewAction =
        AdvertisementAdConfig::eWarningViewAction::NONE;
    PlumoStudios::AgeGates::eChallengeType ChallengeType = PlumoStudios::AgeGates::eChallengeType::DEFAULT;
    bool ExitOnAdvertisementAgeGateFail = false, RemoveAdvertisementOnAgeGateFail = false;
    bool RemoveStoreAdvertisementText = true;
    std::string RemoveAdsBannerOverrideKey;
    int32_t AdulthoodAge = 14;
    int32_t IntroAdvertisementTimeOutTime = 5; // seconds

    bool ShouldShowMessageBox() const {
        return WarningViewAction == AdvertisementAdConfig::eWarningViewAction::MESSAGE_BOX;
    }
    bool ShouldShowAgeGateAfterMessageBox() const {
        return WarningViewAction == AdvertisementAdConfig::eWarningViewAction::MESSAGE_BOX_AGE_GATE;
    }
    bool ShouldShowMessageBoxAfterAgeGate() const {
        return WarningViewAction == AdvertisementAdConfig::eWarningViewAction::AGE_GATE_MESSAGE_BOX;
    }
    bool ShouldExitOnAgeGateFailure() const { return ExitOnAdvertisementAgeGateFail; }
    bool ShouldRemoveAdvertisementOnAgeGateFail() const { return RemoveAdvertisementOnAgeGateFail; }
    bool ShouldShowStoreBanner() const { return RemoveStoreAdvertisementText; }

    // --- For services that refresh their cache themselves
    bool CheckCacheStatusEverySession = false;
    double HourlyIntervalToCheckCacheStatus = 0;

private:
    static Texts DefaultDisabledLocations();
    void LoadIntervals(const PlumoStudios::Configurations::JSONFile& file);
};
ENUM_NAMES(AdvertisementHelperConfiguration::PriorityType, NONE, CYCLE, WATERFALL)

} // namespace Plumo::Advertisements
