/*
 * Chooses the hub's layout for an ad. Each ad type has a default list, a targeted location may
 * replace it, and one layout is drawn from the result and turned into its template sections. The
 * default lists hold one layout each, so the draw can vary only where a location offers several.
 */
#include "other_games/hub/hub_layouts.h"

#include "engine/objects/random.h"

#include <algorithm>

namespace Plumo::PlumoNetwork {

using Configuration = PlumoNetworkHubLayoutConfiguration;

static std::vector<eLayout> LayoutsFor(Configuration::AdType type) {
    switch (type) {
    case Configuration::AdType::HubButton: return {eLayout::LargeIcons};
    case Configuration::AdType::Interstitial: return {eLayout::ImagePopup};
    default: return {eLayout::VideoPopup};
    }
}

Configuration::Layout Configuration::GetLayoutFromType(eLayout layout) {
    switch (layout) {
    case eLayout::ImagePopup: return {layout, {"ImagePopup"}};
    case eLayout::LargeIcons: return {layout, {"LargeIcons"}};
    default: return {eLayout::VideoPopup, {"VideoPopupTrigger"}};
    }
}

std::vector<eLayout> Configuration::FilterByLocationTargetedLayout(const AdEntry& entry,
                                                                   std::vector<eLayout> layouts) const {
    // The targeted list replaces the default and isn't merged with it; the last match wins.
    for (const TargetedLocation& targeted : m_TargetedLocations)
        if (targeted.Location == entry.Location) layouts = targeted.SupportedLayouts;
    return layouts;
}

Configuration::Layout Configuration::GetRandomLayout(const AdEntry& entry, AdType type) const {
    const std::vector<eLayout> layouts = FilterByLocationTargetedLayout(entry, LayoutsFor(type));
    // A location with an empty list gets VideoPopup, so Pick isn't called without choices.
    return GetLayoutFromType(layouts.empty() ? eLayout::VideoPopup : engine::Random::Pick(layouts));
}

bool Configuration::IsValidLayout(eLayout layout, AdType type) {
    return std::ranges::count(LayoutsFor(type), layout) > 0;
}

} // namespace Plumo::PlumoNetwork
