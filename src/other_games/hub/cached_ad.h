#pragma once
// The state of one house advertisement, from loading to closing.
#include "ads/ad_entry.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/hub/hub_campaigns.h"
#include "other_games/hub/hub_layouts.h"
#include "other_games/hub/hub_widgets.h"

#include <memory>
#include <optional>

namespace PlumoStudios::Videos::VideoResources {
class VideoResource;
}

namespace Plumo::PlumoNetwork {

struct CachedAd {
    struct sVideo {
        std::string Path;
        std::shared_ptr<PlumoStudios::Videos::VideoResources::VideoResource> VideoResource; // may be null
    };
    struct sImage {
        std::string Path;
        TexturePtr Texture;
    };
    sVideo Video;
    sImage Image;
    Advertisements::AdConfig::AdEntry AdEntry;
    std::shared_ptr<AppMetadata> App; // the app that is shown; may be null
    std::optional<UIIcon::IconMetadata> TappedIcon;
    std::shared_ptr<PlumoNetworkHubCampaignConfiguration::LocationEntry> CurrentServingRequest;
    int NbDownloadTapped = 0;
    std::optional<PlumoNetworkHubLayoutConfiguration::Layout> Layout;

    bool HasUrl() const { return App && !App->Url.empty(); } // its app opens a URL instead of the store
};
using CachedAdPtr = std::shared_ptr<CachedAd>;

} // namespace Plumo::PlumoNetwork
