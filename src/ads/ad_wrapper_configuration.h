#pragma once
// The configuration of one ad service: whether it is enabled, its time limits and its locations. Each service derives a class
// with its key. It comes from the data server only, never from a cached copy or the application's own files: without
// a response the service is off.
#include "ads/ad_entry.h"
#include "services/configuration/filterable_configuration.h"

#include <string>
#include <vector>

namespace Plumo::Advertisements {

class AdWrapperConfiguration : public PlumoStudios::Configurations::SwrveDynamicConfiguration {
public:
    bool IsCacheEnabled() const override { return false; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;
    // Adds an entry from code, unless its location has one already.
    void AddLocation(const AdConfig::AdEntry& entry);

    bool Enabled = false;
    std::string SDKPrimaryID, SDKSecondaryID;
    bool TestModeEnabled = false;
    bool PreloadRequired = true; // only advertisements that are loaded already are shown
    bool PreloadOnInitialize = false;
    bool UseAdvertisementButton = false;
    bool InterstitialsFirstRun = false; // whether advertisements may be shown in the application's first run
    int32_t AdHandlerWaitTime = 10;     // timeout in seconds, for loading and for appearing
    int32_t AdHandlerCleanupTimer = 30; // seconds
    int32_t MinutesBeforeFirstAd = 0;   // of total play time
    int32_t SecondsBeforeFirstAdForSession = 0;
    std::vector<AdConfig::AdEntry> Locations{AdConfig::AdEntry()};
    std::vector<std::string> AlwaysShowLocations, IgnoreTimeLocations, IgnoreFrequencies, Parameters;
    bool ShowExitGate = true;
};

} // namespace Plumo::Advertisements
