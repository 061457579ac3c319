#pragma once
// The layouts of the hub's screen for each type of advertisement. A layout is a list of sections.
#include "ads/ad_entry.h"

#include <span>
#include <string>
#include <vector>

namespace Plumo::PlumoNetwork {

enum class eLayout { VideoPopup, ImagePopup, LargeIcons };
ENUM_NAMES(eLayout, VideoPopup, ImagePopup, LargeIcons)

class PlumoNetworkHubLayoutConfiguration {
public:
    using AdEntry = Advertisements::AdConfig::AdEntry;
    using AdType = Advertisements::AdConfig::AdType;

    struct Layout {
        eLayout Name;
        std::vector<std::string> Sections; // names of templates
    };
    // Layouts that replace the default ones at one location.
    struct TargetedLocation {
        std::string Location;
        std::vector<eLayout> SupportedLayouts;
    };

    Layout GetRandomLayout(const AdEntry& entry, AdType type) const;
    static bool IsValidLayout(eLayout layout, AdType type);
    static Layout GetLayoutFromType(eLayout layout);
    std::vector<eLayout> FilterByLocationTargetedLayout(const AdEntry& entry,
                                                        std::vector<eLayout> layouts) const;

    std::vector<TargetedLocation> m_TargetedLocations;
};

} // namespace Plumo::PlumoNetwork
