#pragma once
// The creatives (icons, pictures, films) of each of the maker's apps, and their file names on the content server:
//
//     {"HubUIAssetPath": "https://cdn/PlumoNetworkHub/",
//      "Tiers": {"Small": {"Resolution": "480", "Countries": ["IN"]}},
//      "Creatives": {"AAA": {"StoreKey": "com.plumo.aaa", "AppNameLine1": "Boat", "AppNameLine2": "Bath",
//                            "IconURI": [{"URI": "AAA_Boat_Icon_256x256.png", "Weight": 300}, ...]}}}
//
// There may be several creatives of one type. SetWeightSelectedURI picks one at random by weight and keeps that choice. A tier
// sets the resolution of films in some countries: "AAA_Film_720.mp4" becomes "AAA_Film_480.mp4".
#include "services/configuration/filterable_configuration.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Plumo::PlumoNetwork {

struct CreativeInfo {
    std::string URI; // a file name on the content server
    float Weight = 100;
};

struct ConfigURIs {
    std::vector<CreativeInfo> Creatives;
    std::string WeightSelectedURI; // empty until one was picked

    static ConfigURIs FromArrayList(const engine::List& entries); // ignores entries without a URI
    static CreativeInfo FromHashtable(const engine::Table& table);

    const CreativeInfo* GetRandomWeightedIndex() const; // null if all weights are 0
    void CalculateWeightedCreative();
};

struct AppMetadata {
    ConfigURIs ImageURIInfo, BannerURIInfo, ScreenshotURIInfo, VideoURIInfo, LogoURIInfo, IconURIInfo;
    std::string Brand, StoreKey;
    std::string Name;        // its three-letter code
    std::string EndCardText; // its full title
    std::string AppNameLine1, AppNameLine2;
    bool CheckUserInterest = false; // a planned app: users are asked whether they like the idea
    bool HidoRizuvBranding = false;
    std::string Url; // opened in place of the store

    const std::string& ImageURI() const { return ImageURIInfo.WeightSelectedURI; }
    const std::string& BannerURI() const { return BannerURIInfo.WeightSelectedURI; }
    const std::string& ScreenshotURI() const { return ScreenshotURIInfo.WeightSelectedURI; }
    const std::string& VideoURI() const { return VideoURIInfo.WeightSelectedURI; }
    const std::string& LogoURI() const { return LogoURIInfo.WeightSelectedURI; }
    const std::string& IconURI() const { return IconURIInfo.WeightSelectedURI; }
    static const std::string& SetWeightSelectedURI(ConfigURIs& configURI) {
        configURI.CalculateWeightedCreative();
        return configURI.WeightSelectedURI;
    }
};

class PlumoNetworkCreativesConfiguration final
    : public PlumoStudios::Configurations::FilterableConfiguration {
public:
    using Apps = std::map<std::string, std::shared_ptr<AppMetadata>, std::less<>>; // by code

    std::string Key() const override { return "PlumoNetworkCreatives"; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;

    // The content that any instance has loaded last. Returned apps stay valid after an update.
    static std::shared_ptr<AppMetadata> GetAppMetadata(std::string_view appName); // null for an unknown code
    static const Apps& AppNames();
    static const std::string& HubUIAssetPath(); // URL of the folder with the hub's own pictures
};

namespace URIExtensions {
// Appends the URLs of all creatives.
void BuildAssetURI(const ConfigURIs& config, std::vector<std::string>& uris);
} // namespace URIExtensions

} // namespace Plumo::PlumoNetwork
