/*
 * Turns a JSON document into the list of apps and their creatives, and picks creatives by weight.
 * LoadFromJsonFile reads the tiers before the apps, because ReadApp already rewrites the video
 * names for the tier of the user's country. The result is kept in one Content for the run, which
 * the static getters read. The weighted lists below work on their own data and need no loaded
 * document, except that building addresses needs the network's configuration.
 */
#include "other_games/downloads/creatives_configuration.h"

#include "core/documents/json_file.h"
#include "core/texts/text.h"
#include "engine/objects/random.h"
#include "services/configuration/data_server_client.h"
#include "user/network_service.h"
#include "user/network_utilities.h"

#include <algorithm>

namespace Plumo::PlumoNetwork {

using engine::Random;
using engine::Table;
using PlumoStudios::Configurations::JSONFile;
using PlumoStudios::Configurations::Read;
using PlumoStudios::DataServerClientModule::DataServerClient;

namespace {

struct Tier {
    std::string Resolution;
    std::vector<std::string> Countries;
    void ApplyQualityTier(ConfigURIs& videos) const;
};

struct Content {
    PlumoNetworkCreativesConfiguration::Apps Apps;
    std::string HubUIAssetPath;
    std::vector<std::pair<std::string, Tier>> Tiers; // each document adds to them until the run ends
};
engine::RuntimeScoped<Content> s_Content;

// If several tiers list the country, the first in the vector wins. The pointer is valid only until
// Tiers changes, so it shouldn't be stored.
const Tier* TierOfThisCountry() {
    const std::string& country = DataServerClient::ClientCountryCode();
    const auto found = std::ranges::find_if(s_Content.Tiers, [&](const auto& tier) {
        return std::ranges::count(tier.second.Countries, country) > 0;
    });
    return found == s_Content.Tiers.end() ? nullptr : &found->second;
}

// The resolution is the last part before the file extension: "Clip_720.mp4". All its occurrences in the name are replaced.
void Tier::ApplyQualityTier(ConfigURIs& videos) const {
    if (Resolution.empty()) return;
    for (CreativeInfo& creative : videos.Creatives) {
        // In "Clip_720.mp4" end is 8, the dot, and begin is 5, after the underscore, so old is
        // "720"; the resolution "480" gives "Clip_480.mp4".
        const size_t end = creative.URI.find_last_of("_.");
        // With end at 0, end - 1 would wrap around and the next search would cover the whole name.
        if (end == std::string::npos || end == 0) continue;
        const size_t begin = creative.URI.find_last_of("_.", end - 1) + 1; // 0 if there is no separator
        const std::string old = creative.URI.substr(begin, end - begin);
        // Nothing is replaced in a name like "Clip_.mp4", where the part between the separators is
        // empty.
        if (!old.empty()) creative.URI = ReplaceAll(creative.URI, old, Resolution);
    }
}

ConfigURIs ReadUris(const Table& app, std::string_view key) {
    return ConfigURIs::FromArrayList(Read(app, key, engine::List()));
}

// Missing keys get defaults, so an incomplete entry still yields an app.
std::shared_ptr<AppMetadata> ReadApp(const std::string& code, const Table& app) {
    auto data = std::make_shared<AppMetadata>();
    data->Name = code;
    data->Brand = Read(app, "Brand", "");
    data->StoreKey = Read(app, "StoreKey", "");
    data->EndCardText = Read(app, "EndCardText", "");
    data->VideoURIInfo = ReadUris(app, "VideoURI");
    // Only the videos depend on the tier; the other lists keep their names.
    if (const Tier* tier = TierOfThisCountry()) tier->ApplyQualityTier(data->VideoURIInfo);
    data->IconURIInfo = ReadUris(app, "IconURI");
    data->ImageURIInfo = ReadUris(app, "ImageURI");
    data->BannerURIInfo = ReadUris(app, "BannerURI");
    data->LogoURIInfo = ReadUris(app, "LogoURI");
    data->ScreenshotURIInfo = ReadUris(app, "ScreenshotURI");
    data->CheckUserInterest = Read(app, "CheckUserInterest", false);
    data->HidoRizuvBranding = Read(app, "HidoRizuvBranding", false);
    data->AppNameLine1 = Read(app, "AppNameLine1", "");
    data->AppNameLine2 = Read(app, "AppNameLine2", "");
    data->Url = Read(app, "Url", "");
    return data;
}

} // namespace

void PlumoNetworkCreativesConfiguration::LoadFromJsonFile(const JSONFile& file) {
    // A document that fails this test leaves the apps and tiers loaded earlier as they are.
    if (!ContainsContent(&file)) return;
    const PlumoNetworkSettings* settings = PlumoNetworkInitializer::Settings();
    const std::string address = settings ? settings->m_ContentUrl : "";
    // The document's value has priority; the fallback is built from the content address in the
    // settings, and is empty without one.
    s_Content.HubUIAssetPath =
        Read(file, "HubUIAssetPath", address.empty() ? "" : address + "/PlumoNetworkHub/");

    for (const auto& [name, tier] : Read(file, "Tiers", Table())) {
        if (!tier.IsTable()) continue;
        const Tier read{Read(tier.Members(), "Resolution", ""),
                        Read(tier.Members(), "Countries", std::vector<std::string>())};
        // A known tier is overwritten where it stands, so it keeps its rank in TierOfThisCountry;
        // a new one goes to the end. Fields that the new document omits become empty instead of
        // keeping their old values.
        const auto known = std::ranges::find(s_Content.Tiers, name, &std::pair<std::string, Tier>::first);
        if (known != s_Content.Tiers.end())
            known->second = read;
        else
            s_Content.Tiers.emplace_back(name, read);
    }
    // Unlike the tiers, the apps are replaced as a whole. Whoever still holds an AppMetadata keeps
    // the old one alive.
    s_Content.Apps.clear();
    for (const auto& [code, app] : Read(file, "Creatives", Table()))
        if (app.IsTable()) s_Content.Apps[code] = ReadApp(code, app.Members());
}

std::shared_ptr<AppMetadata> PlumoNetworkCreativesConfiguration::GetAppMetadata(std::string_view appName) {
    const auto found = s_Content.Apps.find(appName);
    return found == s_Content.Apps.end() ? nullptr : found->second;
}
const PlumoNetworkCreativesConfiguration::Apps& PlumoNetworkCreativesConfiguration::AppNames() {
    // A reference to the live map: the next document that is loaded clears it, so don't keep
    // iterators across a load.
    return s_Content.Apps;
}
const std::string& PlumoNetworkCreativesConfiguration::HubUIAssetPath() { return s_Content.HubUIAssetPath; }

// --- Weighted lists

ConfigURIs ConfigURIs::FromArrayList(const engine::List& entries) {
    ConfigURIs uris;
    for (const engine::Value& entry : entries) {
        if (!entry.IsTable()) continue;
        CreativeInfo creative = FromHashtable(entry.Members());
        // Entries without an address are dropped, so they take no share of the weights.
        if (!creative.URI.empty()) uris.Creatives.push_back(std::move(creative));
    }
    return uris;
}

CreativeInfo ConfigURIs::FromHashtable(const Table& table) {
    // If no entry of a list has a weight, each gets 100 and all are equally likely.
    return {Read(table, "URI", ""), float(Read(table, "Weight", 100))};
}

const CreativeInfo* ConfigURIs::GetRandomWeightedIndex() const {
    float sum = 0;
    for (const CreativeInfo& creative : Creatives) sum += creative.Weight;
    // The negated test also covers an empty list and a NaN sum, and it keeps the division below
    // from dividing by zero.
    if (!(sum > 0)) return nullptr;
    const float random = Random::Float(0, 1);
    float cumulative = 0;
    for (const CreativeInfo& creative : Creatives) {
        // Weights of 100 and 300 give the limits 0.25 and 1.0, so a random number of 0.6 picks the
        // second entry.
        cumulative += creative.Weight / sum;
        if (cumulative >= random) return &creative;
    }
    // Reached when rounding leaves the last limit slightly below the random number, so callers
    // must expect null even with valid weights.
    return nullptr;
}

void ConfigURIs::CalculateWeightedCreative() {
    // Without a pick, the earlier WeightSelectedURI stays.
    if (const CreativeInfo* picked = GetRandomWeightedIndex()) WeightSelectedURI = picked->URI;
}

void URIExtensions::BuildAssetURI(const ConfigURIs& config, std::vector<std::string>& uris) {
    if (!PlumoNetworkService::Configuration()) return;
    // Appends the addresses of all creatives, not just the picked one, and keeps what uris already
    // holds.
    for (const CreativeInfo& creative : config.Creatives) uris.push_back(BuildAssetURI(creative.URI));
}

} // namespace Plumo::PlumoNetwork
